// @vitest-environment happy-dom
import { expect, onTestFinished, test } from "vitest";
import { type KeyTurn, takeKeys } from "./keyTurns";

/** Who hears the key, in order. Those in capitals use it. */
function press(turns: readonly string[], selector: string, init: KeyboardEventInit): string[] {
  const heard: string[] = [];
  for (const name of turns) {
    const turn = name.toLowerCase() as KeyTurn;
    const isUsed = name !== turn;
    const take = () => heard.push(turn) > 0 && isUsed;
    onTestFinished(takeKeys(turn, take));
  }
  const event = new KeyboardEvent("keydown", { bubbles: true, cancelable: true, ...init });
  document.querySelector(selector)?.dispatchEvent(event);
  return heard;
}

const all = ["window", "drawing", "begun", "hand", "dialog"];

test.each([
  { turns: all, hear: ["dialog", "hand", "begun", "drawing", "window"] },
  { turns: [...all, "HAND"], hear: ["dialog", "hand"] },
  { turns: all, on: "input", hear: ["dialog", "hand"] },
  // It has no typing to take back.
  { turns: ["begun", "window"], on: "input", key: "z", ctrlKey: true, hear: [] },
  {
    turns: ["begun", "window"],
    on: "[data-untyped]",
    key: "z",
    ctrlKey: true,
    hear: ["begun", "window"],
  },
  // A list needs letters and arrows, and no commands.
  { turns: ["drawing"], on: "select", hear: [] },
  { turns: ["window"], on: "select", key: "c", ctrlKey: true, hear: ["window"] },
  { turns: all, inDialog: true, hear: ["dialog", "hand"] },
  // Held, it would place one device after the other.
  { turns: all, key: "Enter", repeat: true, hear: [] },
  { turns: ["dialog"], on: "textarea", key: "Enter", repeat: true, hear: ["dialog"] },
])("a key goes to those whose turn it is: %o", ({ turns, on = "main", inDialog, hear, ...key }) => {
  document.body.innerHTML = `
    <main><input><input data-untyped><textarea></textarea><select></select></main>
    ${inDialog ? '<div aria-modal="true"></div>' : ""}`;
  expect(press(turns, on, { key: "l", ...key })).toEqual(hear);
});
