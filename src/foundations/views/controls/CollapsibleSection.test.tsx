// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { control, mount, press } from "../../../../tests/fixtures/mount";
import { CollapsibleSection, usePersistentSet } from "./CollapsibleSection";

const key = "test.section.v1";
const isOpen = () => control("Scene").getAttribute("aria-expanded") === "true";

// The tests share one key, so a value left by one would decide how the next one starts.
beforeEach(() => localStorage.clear());

// "yes" is no readable flag and null stores nothing, so both fall back to `defaultOpen`.
test.each([
  ["1", true],
  ["true", true],
  ["0", false],
  ["yes", true],
  [null, true],
])("a section that starts open and stored %j", (stored, open) => {
  if (stored !== null) localStorage.setItem(key, stored);
  mount(
    <CollapsibleSection title="Scene" persistKey={key} defaultOpen>
      Content
    </CollapsibleSection>,
  );
  expect(isOpen()).toBe(open);
  press("Scene");
  expect(isOpen()).toBe(!open);
  // A toggle writes "1" or "0", even where "true" was read before.
  expect(localStorage.getItem(key)).toBe(open ? "0" : "1");
});

test("a section whose caller holds the state stores nothing", () => {
  const onOpenChange = vi.fn();
  mount(
    <CollapsibleSection title="Scene" persistKey={key} open={false} onOpenChange={onOpenChange}>
      Content
    </CollapsibleSection>,
  );
  press("Scene");
  // The click only reports the wanted state; as `open` stays false here, the section stays closed.
  expect(onOpenChange.mock.calls).toEqual([[true]]);
  expect(isOpen()).toBe(false);
  expect(localStorage.getItem(key)).toBeNull();
});

function Folders() {
  const [open, setOpen] = usePersistentSet(key, () => new Set(["start"]));
  return (
    <button
      type="button"
      aria-label="Folders"
      onClick={() => setOpen((now) => new Set([...now, "new"]))}
    >
      {[...open].join()}
    </button>
  );
}

// The number 7 is dropped from the array. An object is no list and bare a,b is no JSON, so both
// give the initial set.
test.each([
  ['["a",7,"b"]', "a,b"],
  ['{"a":1}', "start"],
  ["a,b", "start"],
])("open folders stored as %s", (stored, shown) => {
  localStorage.setItem(key, stored);
  mount(<Folders />);
  expect(control("Folders").textContent).toBe(shown);
});

test("a storage that takes nothing does not keep folders from opening", () => {
  // The hook redraws only after its write has returned, so the new folder shows only if the error
  // is caught on the way.
  const refuse = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new Error("full");
  });
  mount(<Folders />);
  press("Folders");
  expect(control("Folders").textContent).toBe("start,new");
  refuse.mockRestore();
});
