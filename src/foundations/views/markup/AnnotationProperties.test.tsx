// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { control, mount, passThrough, press } from "../../../../tests/fixtures/mount";
import type { PictureFile } from "../../services/pageFiles";
import { AnnotationProperties, type AnnotationValue } from "./AnnotationProperties";

/**
 * An aspect is width over height: with 2, a box of 10 by 10 becomes 10 by 5.
 */
const picture: PictureFile = { dataUrl: "data:image/png;base64,AA", aspect: 2 };
// Vitest lifts this call above the imports. That works because `picture` is read when a file is
// taken, long after it has its value.
vi.mock("../../services/pageFiles", () => ({
  readProjectPicture: async ({ name }: File) => {
    if (!name.endsWith(".png")) throw new Error(`${name} is no picture.`);
    return picture;
  },
}));

/**
 * The patches are recorded but not fed back, so the panel goes on showing the value it was mounted
 * with.
 */
function inspect(value: AnnotationValue, box = { w: 10, h: 10 }) {
  const onChange = vi.fn();
  mount(<AnnotationProperties value={value} box={box} onChange={onChange} />);
  return onChange;
}

const rowNames = () => [...document.querySelectorAll(".vdr-label")].map((row) => row.textContent);

// The box is 4 by 2, so a radius of 5 is cut to 1, half the shorter side. An end size of 9 stops
// at the maximum of 8.
test.each([
  ["Text size in points", "12.345", { annotationType: "text" }, { textSize: 12.35 }],
  ["Corner radius", "5", { annotationType: "rect" }, { cornerRadius: 1 }],
  ["End size", "9", { annotationType: "line" }, { capScale: 8 }],
] as const)("%s: %s becomes what the item can have", (name, typed, value, patch) => {
  const onChange = inspect(value, { w: 4, h: 2 });
  passThrough(name, typed);
  expect(onChange.mock.calls).toEqual([[patch]]);
});

async function choosePicture(name: string): Promise<void> {
  const input = control<HTMLInputElement>("Graphic image");
  // An input's files can't be assigned from a plain array. `configurable` lets the second choice
  // define them again on the same element.
  Object.defineProperty(input, "files", { value: [new File([], name)], configurable: true });
  // The async act waits until the picture is read and the panel has drawn the result.
  await act(async () => void input.dispatchEvent(new Event("change", { bubbles: true })));
}

test("a chosen picture brings its proportions to the box; what is none is refused by name", async () => {
  const onChange = inspect({ annotationType: "graphic" });
  await choosePicture("notes.txt");
  const refusal = () => document.querySelector('[role="alert"]')?.textContent;
  expect(refusal()).toBe("notes.txt is no picture.");
  expect(onChange).not.toHaveBeenCalled();

  await choosePicture("stage.png");
  // No alert is left, as taking a new file clears the old refusal first.
  expect(refusal()).toBeUndefined();
  expect(onChange).toHaveBeenCalledWith({
    imageDataUrl: picture.dataUrl,
    imageFileName: "stage.png",
    imageAspect: 2,
    frame: { w: 10, h: 5 },
  });
});

test("a text without a colour of its own has that of its line, whose field is off", () => {
  // Without textColor and textOpacity, Color falls back to the stroke and its opacity of 0.5, the
  // same pair that Line shows.
  inspect({ annotationType: "text", strokeStyle: "none", stroke: "#2f7bff", strokeOpacity: 0.5 });
  expect(control<HTMLButtonElement>("Line").disabled).toBe(true);
  expect(control("Color").title).toBe(control("Line").title);
});

test("each type has its own ends, and a tag key without tags says so", () => {
  inspect({ annotationType: "arrow" });
  expect(rowNames()).toContain("Head");
  expect(rowNames()).not.toContain("Start");
  const value = { annotationType: "tagKey" } as const;
  // Both the entries and the note handler must be given, or the legend part isn't drawn at all.
  mount(
    <AnnotationProperties
      value={value}
      onChange={() => {}}
      legendEntries={[]}
      onTagKeyNote={() => {}}
    />,
  );
  expect(document.body.textContent).toContain("No tags in this view yet.");
});

test("a text style is turned off by the button that turned it on", () => {
  const onChange = inspect({ annotationType: "callout", textBold: true });
  press("Bold");
  press("Italic");
  // Italic was not set, and its negation is true. Each patch names just the style that was
  // pressed.
  expect(onChange.mock.calls).toEqual([[{ textBold: false }], [{ textItalic: true }]]);
});
