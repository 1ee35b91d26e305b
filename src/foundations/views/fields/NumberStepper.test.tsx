// @vitest-environment happy-dom
import { act, useState } from "react";
import { expect, test, vi } from "vitest";
import {
  chooseOption,
  control,
  mount,
  passThrough,
  press,
  pressKey,
  typeText,
} from "../../../../tests/fixtures/mount";
import { undoesTyping } from "../../model/editing/keyboard";
import { LengthUnits } from "./lengthUnits";
import { NumberStepper } from "./NumberStepper";
import { LostRefusals } from "./Refusal";
import { ScalePicker } from "./ScalePicker";

/** A field that keeps what it reports, as an inspector does. */
function Height({
  start,
  onCommit,
  step = 1,
}: {
  /**
   * Only the first value: later ones live in the state below, so changing this prop would not move
   * the field.
   */
  start: number;
  onCommit: (value: number | null) => void;
  step?: number;
}) {
  // Feeding the commit back as the value matters: the stepper drops its draft on leaving and would
  // otherwise show the old number again.
  const [value, setValue] = useState<number | null>(start);
  return (
    <NumberStepper
      ariaLabel="Height"
      value={value}
      min={0}
      max={100}
      step={step}
      onCommit={(next) => {
        onCommit(next);
        setValue(next);
      }}
    />
  );
}

const field = () => control<HTMLInputElement>("Height");

// With whole steps 12.534 reads "13". Leaving the untouched field must not report that 13, or each
// visit would round the stored value. The unreadable "abc" is dropped too, and the last good
// number returns.
test("passing through a field changes nothing, typing changes the value once", () => {
  const onCommit = vi.fn();
  mount(<Height start={12.534} onCommit={onCommit} />);
  expect(field().value).toBe("13");

  passThrough("Height");
  expect(onCommit).not.toHaveBeenCalled();

  passThrough("Height", "20");
  expect(onCommit.mock.calls).toEqual([[20]]);

  passThrough("Height", "abc");
  expect(onCommit).toHaveBeenCalledTimes(1);
  expect(field().value).toBe("20");
});

// Inches are multiplied by 25.4 for showing: 38.12 gives 968.248, which has more than one decimal
// and is rounded to 968. 75.5 / 25.4 comes back as 75.5, which one decimal holds exactly, so it
// stays as typed.
test.each([
  [38.12, "968"],
  [21.95, "558"],
  [75.5 / 25.4, "75.5"],
])("%d inches read %s in millimetres", (inches, text) => {
  mount(
    <LengthUnits value="mm">
      <NumberStepper
        {...{ ariaLabel: "Width", value: inches, min: 0, max: 999, step: 1, parseFeet: true }}
        onCommit={vi.fn()}
      />
    </LengthUnits>,
  );
  expect(control<HTMLInputElement>("Width").value).toBe(text);
});

// Focusing the field again clears the refusal, and leaving it empty raises none, since blank text
// is not an invalid number here.
test("a text that is no number is said to be none, until the field is used again", () => {
  const refusal = () => document.querySelector("[role=alert]")?.textContent;
  mount(<Height start={5} onCommit={vi.fn()} />);
  passThrough("Height", "5'x");
  expect(refusal()).toBe("Not a number");
  expect(field().getAttribute("aria-invalid")).toBe("true");
  passThrough("Height", "");
  expect(refusal()).toBeUndefined();
  expect(field().getAttribute("aria-invalid")).toBeNull();
});

// The press changes the key, so the field is unmounted right after it refused its text. The
// cleanup in useRefusal then passes the message to LostRefusals, as the refusal is younger than a
// second. The "5" read afterwards belongs to the new field.
test("the window says what a field can't, as the press that left it has taken it away", () => {
  const say = vi.fn();
  function Inspector() {
    const [item, setItem] = useState("A");
    return (
      <LostRefusals value={say}>
        <button type="button" onPointerDown={() => setItem("B")}>
          Next
        </button>
        <Height key={item} start={5} onCommit={vi.fn()} />
      </LostRefusals>
    );
  }
  mount(<Inspector />);
  act(() => field().focus());
  typeText(field(), "5-6");
  act(() => {
    control("Next").dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  });
  expect(field().value).toBe("5");
  expect(say.mock.calls).toEqual([["“5-6”: Not a number"]]);
});

// A good number blurs the field on Enter and is committed by the blur. A refused one keeps both
// focus and draft, so Escape can still put the 20 back without a second commit.
test("Enter commits and leaves the field; a text that is no number waits there to be mended", () => {
  const onCommit = vi.fn();
  mount(<Height start={5} onCommit={onCommit} />);
  act(() => field().focus());
  typeText(field(), "20");
  expect(undoesTyping(field())).toBe(true);
  pressKey(field(), "Enter");
  expect(onCommit.mock.calls).toEqual([[20]]);
  // The next letter is for a tool.
  expect(document.activeElement).toBe(document.body);

  act(() => field().focus());
  // Nothing is typed yet: Undo is for the project.
  expect(undoesTyping(field())).toBe(false);
  // The letter o, not a zero, makes this text unreadable.
  typeText(field(), "2o");
  pressKey(field(), "Enter");
  expect(field().value).toBe("2o");
  expect(control("Not a number")).toBeTruthy();
  expect(document.activeElement).toBe(field());
  pressKey(field(), "Escape");
  expect(field().value).toBe("20");
  expect(onCommit).toHaveBeenCalledTimes(1);
});

// A value that four decimals hold exactly is shown in full with fractional steps: 5.0625. Others
// get three, so 60.43515480233 reads 60.435 and the float noise in 12.700000000000001 disappears.
// With whole steps, two decimals decide: 75.5 stays, 60.435… becomes 60.
test.each([
  [60.43515480233, 0.25, "60.435"],
  [5.0625, 0.25, "5.0625"],
  [12.700000000000001, 0.25, "12.7"],
  [75.5, 1, "75.5"],
  [60.43515480233, 1, "60"],
])("%s in steps of %s reads %s", (start, step, shown) => {
  mount(<Height start={start} step={step} onCommit={vi.fn()} />);
  expect(field().value).toBe(shown);
});

test("the first press selects the whole number, the next one sets the caret", () => {
  mount(<Height start={86} onCommit={vi.fn()} />);
  // Repeats the order of events in a real press. The field compares the active element at
  // mousedown, before focus moves, and looks at the caret at click.
  const pressAt = (caret: number) =>
    act(() => {
      field().dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
      field().focus();
      field().setSelectionRange(caret, caret);
      field().click();
    });
  const selected = () => [field().selectionStart, field().selectionEnd];
  // Focus was elsewhere at mousedown and the caret is collapsed, so the click selects both digits
  // of 86.
  pressAt(2);
  expect(selected()).toEqual([0, 2]);
  pressAt(1);
  expect(selected()).toEqual([1, 1]);
});

// The arrow reads the uncommitted 1.3 and commits 1.3 + 0.25 = 1.55, dropping the draft. Enter
// then leaves a field whose text equals the shown value, so nothing is reported again.
test("steps start from what is typed and are committed once", () => {
  const onCommit = vi.fn();
  mount(<Height start={1} step={0.25} onCommit={onCommit} />);
  act(() => field().focus());
  typeText(field(), "1.3");
  pressKey(field(), "ArrowUp");
  pressKey(field(), "Enter");
  expect(onCommit.mock.calls).toEqual([[1.55]]);
});

// Typed numbers are held to the range of 0 to 100 when the field is left. Empty text parses to
// null, which is not reported unless allowEmpty is set.
test("a value beyond the range is held at its end; an emptied field gets its value back", () => {
  const onCommit = vi.fn();
  mount(<Height start={5} onCommit={onCommit} />);
  passThrough("Height", "1000");
  expect(field().value).toBe("100");
  passThrough("Height", "");
  expect(field().value).toBe("100");
  expect(onCommit.mock.calls).toEqual([[100]]);
});

// A null value stands for differing values. The arrow reports just its direction, -1, and leaves
// the sum to the caller; a commit would give all items one number.
test("a mixed field steps every item from its own value", () => {
  const onEmptyStep = vi.fn();
  const onCommit = vi.fn();
  mount(
    <NumberStepper
      ariaLabel="Height"
      value={null}
      min={0}
      max={9}
      step={1}
      onCommit={onCommit}
      onEmptyStep={onEmptyStep}
    />,
  );
  press("Decrease");
  expect(onEmptyStep.mock.calls).toEqual([[-1]]);
  expect(onCommit).not.toHaveBeenCalled();
});

// 12 / 47 is shown as 0.2553, and reading that back would give about 47.004. Typed texts are
// turned round the same way: 12 / (3/64) = 256 and 12 / (1/7) = 84.
test("passing through a custom scale does not round it", () => {
  const onChange = vi.fn();
  mount(<ScalePicker scale={47} onChange={onChange} />);
  const name = "Paper inches per foot";
  expect(control<HTMLInputElement>(name).value).toBe("0.2553");
  passThrough(name);
  expect(onChange).not.toHaveBeenCalled();
  passThrough(name, "3/64");
  passThrough(name, "1/7");
  expect(onChange.mock.calls).toEqual([
    [256, { custom: true }],
    [84, { custom: true }],
  ]);
});

test("a press that selects another item leaves the number typed for this one with this one", () => {
  const onCommit = vi.fn();
  /** Drawings act on the press itself, while the field still has the focus. */
  function Inspector() {
    const [item, setItem] = useState("A");
    // Switches the item for presses on the div itself, not for those that bubble up from the
    // stepper.
    return (
      <div onPointerDown={(event) => event.target === event.currentTarget && setItem("B")}>
        <NumberStepper
          ariaLabel="Height"
          value={item === "A" ? 1 : 2}
          min={0}
          max={100}
          step={1}
          onCommit={(height) => onCommit(item, height)}
        />
      </div>
    );
  }
  mount(<Inspector />);
  // The field's parent is the stepper's own span; the one above it is the div that switches the
  // item.
  const drawing = field().parentElement?.parentElement;
  const pressOn = (target: Element | null | undefined) =>
    act(() => {
      target?.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    });

  act(() => field().focus());
  typeText(field(), "20");
  // Neither a press on the stepper's own arrow nor one on the root element counts as leaving the
  // field.
  pressOn(control("Increase"));
  pressOn(document.documentElement);
  expect(onCommit).not.toHaveBeenCalled();
  // The number must be reported during this press, while onCommit still names item A. The later
  // blur finds no draft and adds no second commit, and the field shows B's 2.
  pressOn(drawing);
  act(() => field().blur());
  expect(onCommit.mock.calls).toEqual([["A", 20]]);
  expect(field().value).toBe("2");
});

// Once text is there the field is no longer blank, so the arrow commits 5 + 1 = 6 for all items
// and onEmptyStep stays out of it.
test("a number typed into a mixed field is what its arrows step from", () => {
  const onEmptyStep = vi.fn();
  const onCommit = vi.fn();
  const edits = { onEmptyStep, onCommit };
  mount(<NumberStepper ariaLabel="Height" value={null} min={0} max={9} step={1} {...edits} />);
  act(() => field().focus());
  typeText(field(), "5");
  pressKey(field(), "ArrowUp");
  expect(onCommit.mock.calls).toEqual([[6]]);
  expect(onEmptyStep).not.toHaveBeenCalled();
});

// A null scale shows an empty text. Unreadable text is refused without a report, while 1/8 inch
// per foot gives 12 / (1/8) = 96.
test("an unset scale reports nothing until a scale is typed", () => {
  const onChange = vi.fn();
  mount(<ScalePicker scale={null} onChange={onChange} />);
  passThrough("Paper inches per foot", "no scale");
  expect(onChange).not.toHaveBeenCalled();
  passThrough("Paper inches per foot", "1/8");
  expect(onChange.mock.calls).toEqual([[96, { custom: true }]]);
});

// Choosing "custom" opens the text field but reports no scale. The refused "1:50" keeps that field
// open with its message; entering and leaving it unchanged then returns the list to the preset for
// 48, a quarter inch per foot.
test("a scale stays a usual one until another is typed", () => {
  const onChange = vi.fn();
  mount(<ScalePicker scale={48} onChange={onChange} />);
  const name = "Paper inches per foot";
  chooseOption("Scale", "custom");
  expect(document.activeElement).toBe(control(name));
  passThrough(name, "1:50");
  expect(control("Not a scale")).toBeTruthy();
  passThrough(name);
  expect(control<HTMLSelectElement>("Scale").value).toBe("1/4=1ft");
  expect(onChange).not.toHaveBeenCalled();
});
