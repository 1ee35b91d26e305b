// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import { control, mount, press, pressKey, typeText } from "../../../../tests/fixtures/mount";
import { revealShowMeTarget } from "../../../foundations/services/showMeReveals";
import { formatById, signalClassById } from "../../../signals/model/standards/signalLookups";
import { editorStore } from "../../../store/editorStore";
import { SignalsButton } from "./SignalsButton";

/**
 * Reads the raw standards of the scene, not the completed ones that the window shows, so a test
 * sees what was really stored.
 */
const standards = () => editorStore.getState().scene.schematicStandards;
const isOpen = () => document.getElementById("signalsWindow") !== null;

// The store lives as long as the module, so each test starts over with a new project before the
// window opens on it.
beforeEach(() => {
  editorStore.getState().newProject("Hall");
  mount(<SignalsButton id="sch-tool-signals" />);
  press("Signals");
});

test("Escape closes the list of connectors first, then the window", () => {
  press("Add a common connector for HDMI");
  // The popup is open inside the window, so this key press has to stop at the popup. The next one
  // goes to the body, with only the window left to close.
  pressKey(control("Search connectors to add to HDMI"), "Escape");
  expect(document.querySelector("[data-popup]")).toBeNull();
  expect(isOpen()).toBe(true);
  pressKey(document.body, "Escape");
  expect(isOpen()).toBe(false);
});

test("closing the window keeps what is being typed", () => {
  const field = control<HTMLInputElement>("HDMI Cable Type");
  // Closing blurs the active element to make it commit, so the field needs real focus before the
  // typing starts.
  act(() => field.focus());
  typeText(field, "HDMI-48");
  pressKey(field, "Escape");
  expect(formatById("hdmi", standards())?.cable).toEqual({ partNumber: "HDMI-48" });
});

test("undo takes back what was done in the window, and nothing that lies behind it", () => {
  const undo = () => {
    const press = { key: "z", ctrlKey: true, bubbles: true, cancelable: true };
    const event = new KeyboardEvent("keydown", press);
    act(() => void document.body.dispatchEvent(event));
    // Left to the browser, it would take back the last typing of the whole window.
    expect(event.defaultPrevented).toBe(true);
  };
  press("Close");
  // Happens while the window is closed, so this change lies before the next opening and has to
  // survive the undo keys.
  act(() => editorStore.getState().setProjectName("Theatre"));
  press("Signals");
  const before = standards();
  act(() => void editorStore.getState().addSignalClass("Motion"));
  // One change and two undos: the first takes back Motion, the second finds nothing done in the
  // window and must leave the project name alone.
  for (const _ of [1, 2]) undo();
  expect(standards()).toEqual(before);
  expect(editorStore.getState().scene.projectName).toBe("Theatre");
});

test("whoever deletes all signals has the built-in ones, and can delete these too", () => {
  const names = () => standards().signalClasses.map(({ name }) => name);
  // The names are read once, before the first press, so the loop runs once per signal although the
  // list shrinks meanwhile.
  for (const _ of names()) press("Delete signal");
  expect(names()).toEqual([]);
  press("Delete signal");
  expect(names()).toHaveLength(6);
});

test("a wire number prefix takes four letters and digits", () => {
  const field = control<HTMLInputElement>("Video wire # prefix");
  let typed = "";
  // Types key by key and goes on from what the field kept: A, then "A-" falls back to A, then A1,
  // A1b and A1b2. The final c would be a fifth character and is dropped.
  for (const key of "A-1 b2c") {
    typeText(field, typed + key);
    typed = field.value;
  }
  expect(signalClassById("video", standards())?.labelPrefix).toBe("A1b2");
});

test("a name holds while it is typed, also when it is empty or another signal has it", () => {
  const field = control<HTMLInputElement>("Video name");
  for (const name of ["", "Audio"]) {
    typeText(field, name);
    expect(signalClassById("video", standards())?.name).toBe(name);
    expect(field.value).toBe(name);
  }
});

test("a format that gives up its own look takes the signal's prefix too", () => {
  const own = control("HDMI format name").closest("tr")?.querySelector("input[type=checkbox]");
  // Typing a prefix is enough to give the format a look of its own, which is why the box is
  // expected to be ticked without a click.
  typeText(control("HDMI wire # prefix"), "H");
  expect((own as HTMLInputElement).checked).toBe(true);
  act(() => (own as HTMLInputElement).click());
  expect(formatById("hdmi", standards())?.labelPrefix).toBeUndefined();
});

test("the guide opens the tab that holds its target, and closes the window for all others", () => {
  // The window stands on its first tab here, so the target exists only once the reveal has
  // switched tabs.
  act(() => void revealShowMeTarget("connectorAdd"));
  expect(document.getElementById("connectorAdd")).not.toBeNull();
  act(() => void revealShowMeTarget("sch-tool-wire"));
  expect(isOpen()).toBe(false);
});
