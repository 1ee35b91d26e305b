// @vitest-environment happy-dom
import { act, useState } from "react";
import { expect, test } from "vitest";
import { control, mount, passThrough, press, typeText } from "../../../../tests/fixtures/mount";
import type { TemplateField, TemplateText } from "../../../foundations/model/scene";
import { changedCopy } from "../../model/editing/templateEdits";
import { FieldStyleFields, TextStyleFields } from "./templateStyleFields";

let field: TemplateField;
let text: TemplateText;

function FieldStyle({ start }: { start: Partial<TemplateField> }) {
  // The start values are spread last, so a test can override the 0.1 in height or any other
  // default.
  const [value, setValue] = useState<TemplateField>({
    ...{ id: "a", bind: "sheet.title", box: [0, 0, 2, 1], height: 0.1 },
    ...start,
  });
  // Written on every render, so after an event a test reads the state that the change left, not
  // the one it mounted with.
  field = value;
  return (
    <FieldStyleFields field={value} onChange={(change) => setValue(changedCopy(value, change))} />
  );
}

function TextStyle({ start }: { start: Partial<TemplateText> }) {
  // Two paragraphs by default, which is what brings up the check box for the first paragraph while
  // the text is not bold.
  const [value, setValue] = useState<TemplateText>({
    text: "A\nB",
    x: 1,
    y: 1,
    height: 0.1,
    ...start,
  });
  text = value;
  return <TextStyleFields text={value} onChange={setValue} />;
}

const shown = (name: string) => control<HTMLInputElement>(name).value;

// The columns are the control, the text it shows at first, the text typed and what is stored. 0
// and an empty text leave the height at 0.1; 9.6 lines round to 10 and are then held at 8; 1 pt is
// raised to 3.
test.each([
  ["Font size (pt)", "10.1", "10", { height: expect.closeTo(0.0987, 4) }],
  ["Cap height (in)", "0.1", "0", { height: 0.1 }],
  ["Cap height (in)", "0.1", "", { height: 0.1 }],
  ["Cap height (in)", "0.1", "1/4", { height: 0.25 }],
  ["Cap height (in)", "0.1", "2.54 mm", { height: expect.closeTo(0.1, 9) }],
  ["Cap height (in)", "0.1", "0,25", { height: 0.25 }],
  ["Wraps onto (lines)", "1", "9.6", { lines: 8 }],
  ["Smallest (pt)", "5", "1", { minPt: 3 }],
])("%s reads %s; then %s is typed", (name, before, typed, expected) => {
  mount(<FieldStyle start={{}} />);
  expect(shown(name)).toBe(before);
  typeText(control(name), typed);
  expect(field).toMatchObject(expected);
  // The typed text stays in place until the field is left, even where the stored value was
  // limited: 9.6 is still shown while lines is 8.
  expect(shown(name)).toBe(typed);
});

test("a field that is left shows the value that holds", () => {
  mount(<FieldStyle start={{ height: 0.123456 }} />);
  // Once left, the field formats the stored height to four decimals, so 0.123456 reads 0.1235 and
  // the minus is gone.
  passThrough("Cap height (in)", "-");
  expect(shown("Cap height (in)")).toBe("0.1235");
});

test("a border has some sides, all of them without a list, or is none", () => {
  mount(<FieldStyle start={{ border: { lineWidth: 0.02 } }} />);
  press("Top");
  // Without a list all four sides count as drawn, so the first press takes top away and the others
  // keep their fixed order.
  expect(field.border).toEqual({ lineWidth: 0.02, sides: ["right", "bottom", "left"] });
  press("Top");
  expect(field.border).toEqual({ lineWidth: 0.02 });
  // Taking away the last side must remove the property itself, not leave an empty list.
  for (const side of ["Top", "Right", "Bottom", "Left"]) press(side);
  expect(field).not.toHaveProperty("border");
});

test("a bold first paragraph joins the other bold ones, and a bold text has no list", () => {
  mount(<TextStyle start={{ boldParagraphs: [1] }} />);
  // Found by their order in the form: the first box is Bold, the second the first paragraph's.
  const boxes = document.querySelectorAll<HTMLInputElement>('input[type="checkbox"]');
  expect(boxes[1]?.parentElement?.textContent).toBe("First paragraph bold (also paragraph 2)");
  act(() => boxes[1]?.click());
  expect(text.boldParagraphs).toEqual([0, 1]);
  act(() => boxes[0]?.click());
  expect(text).toMatchObject({ bold: true });
  expect(text).not.toHaveProperty("boldParagraphs");
});
