// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { control, mount } from "../../../../tests/fixtures/mount";
import { DialogCard, DialogOptions } from "./DialogCard";

test("Tab stays inside a dialog that begins with options", () => {
  const options = ["page", "all"].map((value) => ({ value, label: value, detail: "" }));
  mount(
    <DialogCard title="Print" actions={<button type="button">OK</button>} onCancel={() => {}}>
      <DialogOptions caption="Sheets" options={options} value="all" onChange={() => {}} />
    </DialogCard>,
  );
  // A group of options is one stop of the keyboard: the chosen one.
  const chosen = document.querySelector<HTMLInputElement>("input:checked");
  // The only action, and so the last stop of the dialog.
  const ok = control("OK");
  const pressTab = (shiftKey: boolean) =>
    act(() => {
      // A dispatched key event moves no focus by itself, so any change comes from the dialog's own
      // handler, which the event reaches by bubbling.
      const event = new KeyboardEvent("keydown", { key: "Tab", shiftKey, bubbles: true });
      document.activeElement?.dispatchEvent(event);
    });
  act(() => chosen?.focus());
  // "all" is the second option but the first stop, so going back from it must wrap round to OK.
  pressTab(true);
  expect(document.activeElement).toBe(ok);
  pressTab(false);
  expect(document.activeElement).toBe(chosen);
});
