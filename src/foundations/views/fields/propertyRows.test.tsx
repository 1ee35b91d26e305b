// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { control, mount, typeText } from "../../../../tests/fixtures/mount";
import { undoesTyping } from "../../model/editing/keyboard";
import { Select, TextInput } from "./propertyRows";

// Neither Select nor the test stores anything: each drawing passes a new value to the same select
// element.
test("a stored value that no option has shows as nothing, not as the first option", () => {
  const options = [
    { value: "hdmi", label: "HDMI" },
    { value: "sdi", label: "SDI" },
  ];
  const select = (value: string) => (
    <Select label="Format" value={value} options={options} onChange={vi.fn()} />
  );
  // "composite" matches neither option, so Select's layout effect sets selectedIndex to -1.
  const { redraw } = mount(select("composite"));
  expect(control<HTMLSelectElement>("Format").selectedIndex).toBe(-1);
  redraw(select("sdi"));
  expect(control<HTMLSelectElement>("Format").selectedIndex).toBe(1);
  // Going back from a matching value shows that the effect runs on every drawing and not just on
  // the first.
  redraw(select("composite"));
  expect(control<HTMLSelectElement>("Format").selectedIndex).toBe(-1);
});

test("a field leaves Undo to the project until something is typed in it", () => {
  mount(<TextInput aria-label="Title" value="" onChange={vi.fn()} />);
  const field = control<HTMLInputElement>("Title");
  // The mark for an untyped field goes with the first change event. The value stays "" here, since
  // onChange is a mock.
  expect(undoesTyping(field)).toBe(false);
  typeText(field, "Hall");
  expect(undoesTyping(field)).toBe(true);
});
