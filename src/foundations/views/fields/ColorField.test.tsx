// @vitest-environment happy-dom
import { act, type ComponentProps } from "react";
import { expect, test, vi } from "vitest";
import { control, mount, press, pressKey, typeText } from "../../../../tests/fixtures/mount";
import { droppedColorText } from "../../services/colorDrag";
import { ColorField } from "./ColorField";

/**
 * The options are spread last and replace the defaults; with an onChange among them, the returned
 * spy would hear nothing.
 */
function openPicker(options: Partial<ComponentProps<typeof ColorField>> = {}) {
  const onChange = vi.fn();
  mount(<ColorField label="Line" color="#2f7bff" alpha={1} onChange={onChange} {...options} />);
  press("Line");
  return { onChange, code: control<HTMLInputElement>("Hex color") };
}

/**
 * The picker listens for this on the document: it blurs its focused code field, which commits
 * typed text, and then closes.
 */
function pressOutside(): void {
  act(() => {
    document.body.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  });
}

test("a typed code shows at once and is reported once, on Enter", () => {
  const { onChange, code } = openPicker();
  // Five digits are no whole code, so nothing is previewed until the sixth.
  typeText(code, "00ff0");
  typeText(code, "00ff00");
  expect(control("Line").title).toBe("#00ff00");
  expect(onChange).not.toHaveBeenCalled();
  pressKey(code, "Enter");
  // Enter has cleared the typed mark, so the blur caused by this press reports nothing more.
  pressOutside();
  expect(onChange.mock.calls).toEqual([["#00ff00", 1]]);
});

test("a code that was typed before a press elsewhere is not lost", () => {
  const { onChange, code } = openPicker();
  // Three digits give no preview while typing, but the commit on blur still parses them: #f00
  // becomes #ff0000.
  typeText(code, "#f00");
  pressOutside();
  expect(onChange.mock.calls).toEqual([["#ff0000", 1]]);
});

test("Escape takes a typed code back", () => {
  const { onChange, code } = openPicker();
  typeText(code, "#ff0000");
  // Escape clears the typed mark before it blurs the field; otherwise the blur would commit the
  // code.
  pressKey(code, "Escape");
  expect(control("Line").title).toBe("#2f7bff");
  expect(onChange).not.toHaveBeenCalled();
});

test("no key of the picker reaches the drawing, and Escape gives the swatch the focus back", () => {
  const takeKey = vi.fn();
  window.addEventListener("keydown", takeKey);
  openPicker();
  // Escape comes last because it removes the picker, and the hue strip with it.
  for (const key of ["Backspace", "r", "Escape"]) pressKey(control("Hue"), key);
  expect(takeKey).not.toHaveBeenCalled();
  expect(document.querySelector("[data-color-popover]")).toBeNull();
  expect(document.activeElement).toBe(control("Line"));
  window.removeEventListener("keydown", takeKey);
});

test("a colour whose field is gone before the drag ends is no longer being dragged", () => {
  const { redraw } = mount(<ColorField label="Line" color="#f00" alpha={1} onChange={() => {}} />);
  const start = new Event("dragstart", { bubbles: true });
  Object.assign(start, { dataTransfer: { setData: () => {} } });
  act(() => {
    control("Line").dispatchEvent(start);
  });
  expect(droppedColorText(() => "")).toBe("#ff0000");
  // The field unmounts without a dragend, so the cleanup of its effect has to end the drag.
  redraw(null);
  expect(droppedColorText(() => "")).toBe("");
});

test("a pasted code is applied at once; a field without opacity drops its last two digits", () => {
  const { onChange, code } = openPicker({ showOpacity: false });
  // The input type marks a paste, which is reported without Enter; 44 is dropped and the opacity
  // is 1.
  typeText(code, "#11223344", "insertFromPaste");
  expect(onChange.mock.calls).toEqual([["#112233", 1]]);
  expect(code.value).toBe("#112233");
});

test("looking at the picker of a mixed field changes no item; picking the shown colour does", () => {
  const { onChange, code } = openPicker({ placeholder: true });
  act(() => code.blur());
  expect(onChange).not.toHaveBeenCalled();
  // Enter commits even untyped text, and a placeholder skips the comparison with the last reported
  // colour.
  pressKey(code, "Enter");
  expect(onChange.mock.calls).toEqual([["#2f7bff", 1]]);
});

test("a slid opacity is reported without the colour, which several items may not share", () => {
  const onPart = vi.fn();
  const { onChange } = openPicker({ placeholder: true, onPart });
  // No pointer is down, so the slider reports this change directly instead of waiting for a
  // release: 50 percent becomes 0.5.
  typeText(control<HTMLInputElement>("Line opacity"), "50");
  expect(onPart.mock.calls).toEqual([[{ alpha: 0.5 }]]);
  expect(onChange).not.toHaveBeenCalled();
});
