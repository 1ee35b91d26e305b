// @vitest-environment happy-dom
import { act, useState } from "react";
import { expect, test, vi } from "vitest";
import { control, mount } from "../../../../tests/fixtures/mount";
import { ContextMenu } from "../controls/PopupMenu";
import { DialogCard, DialogOptions } from "./DialogCard";

test("Tab stays inside a dialog that begins with options", () => {
  // "page" comes first but is not the chosen option, so a focus trap that counted every radio
  // button would take it for the first stop.
  const options = ["page", "all"].map((value) => ({ value, label: value, detail: "" }));
  mount(
    <DialogCard title="Print" actions={<button type="button">OK</button>} onCancel={() => {}}>
      <DialogOptions caption="Sheets" options={options} value="all" onChange={() => {}} />
    </DialogCard>,
  );
  // A group of options is one stop of the keyboard: the chosen one.
  const chosen = document.querySelector<HTMLInputElement>("input:checked");
  const ok = control("OK");
  const pressTab = (shiftKey: boolean) =>
    act(() => {
      // A dispatched key event does not move the focus by itself, so any move seen below comes
      // from a handler. It has to bubble from the focused element to reach one on the dialog.
      const event = new KeyboardEvent("keydown", { key: "Tab", shiftKey, bubbles: true });
      document.activeElement?.dispatchEvent(event);
    });
  act(() => chosen?.focus());
  // Backwards from the first stop goes round to the last, and the next Tab forwards returns to the
  // first.
  pressTab(true);
  expect(document.activeElement).toBe(ok);
  pressTab(false);
  expect(document.activeElement).toBe(chosen);
});

test("a dialog that a menu opened gives the keyboard back to the menu's button", () => {
  const opener = document.body.appendChild(document.createElement("button"));
  // Focused before the menu is mounted, so that there is an element outside it to return to.
  opener.focus();
  function Commands() {
    const [shown, show] = useState("menu");
    const items = ["New part", "New folder"].map((label) => {
      return { label, onClick: () => show("dialog") };
    });
    // One state switches between the two, so the menu goes away in the same update that brings the
    // dialog.
    if (shown === "menu")
      return <ContextMenu at={{ x: 0, y: 0 }} items={items} onClose={() => {}} />;
    if (shown !== "dialog") return null;
    return <DialogCard title="New folder" actions={null} onCancel={() => show("nothing")} />;
  }
  mount(<Commands />);
  // The focus now lies on a menu item that disappears with the menu; giving it back to that item
  // later would lead nowhere.
  act(() => control("New folder").focus());
  act(() => control("New folder").click());
  expect(document.activeElement?.getAttribute("role")).toBe("dialog");
  act(() => window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" })));
  expect(document.activeElement).toBe(opener);
});

test("the second click of a double one, meant for the button behind, leaves a dialog open and its field the keyboard", () => {
  const onCancel = vi.fn();
  mount(<DialogCard title="New project" actions={null} onCancel={onCancel} />);
  const backdrop = document.querySelector('[role="dialog"]')?.parentElement;
  // detail is the browser's count of clicks in a row: 2 marks the second click of a double one.
  const click = (detail: number) =>
    act(() => {
      backdrop?.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
      backdrop?.dispatchEvent(new MouseEvent("click", { detail, bubbles: true }));
    });
  click(2);
  expect(onCancel).not.toHaveBeenCalled();
  // A browser takes the focus away unless the press is prevented. It may lie on the dialog, too.
  const press = new MouseEvent("mousedown", { detail: 2, bubbles: true, cancelable: true });
  backdrop?.firstElementChild?.dispatchEvent(press);
  expect(press.defaultPrevented).toBe(true);
  // The same press with a count of 1 does cancel, which shows that the count alone kept the dialog
  // open before.
  click(1);
  expect(onCancel).toHaveBeenCalled();
});
