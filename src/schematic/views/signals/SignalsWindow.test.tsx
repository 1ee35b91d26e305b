// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import { control, mount, press, pressKey, typeText } from "../../../../tests/fixtures/mount";
import { setChoiceHandler } from "../../../foundations/services/questions";
import { revealShowMeTarget } from "../../../foundations/services/showMeReveals";
import { formatById, signalClassById } from "../../../signals/model/standards/signalLookups";
import { editorStore } from "../../../store/editorStore";
import { SignalsButton } from "./SignalsButton";

const standards = () => editorStore.getState().scene.schematicStandards;
const isOpen = () => document.getElementById("signalsWindow") !== null;

beforeEach(() => {
  editorStore.getState().newProject("Hall");
  mount(<SignalsButton id="sch-tool-signals" />);
  press("Signals");
});

test("Escape closes the list of connectors first, then the window", () => {
  press("Add a common connector for HDMI");
  pressKey(control("Search connectors to add to HDMI"), "Escape");
  expect(document.querySelector("[data-popup]")).toBeNull();
  expect(isOpen()).toBe(true);
  pressKey(document.body, "Escape");
  expect(isOpen()).toBe(false);
});

test("closing the window keeps what is being typed", () => {
  const field = control<HTMLInputElement>("HDMI Cable Type");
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
  act(() => editorStore.getState().setProjectName("Theatre"));
  press("Signals");
  const before = standards();
  act(() => void editorStore.getState().addSignalClass("Motion"));
  for (const _ of [1, 2]) undo();
  expect(standards()).toEqual(before);
  expect(editorStore.getState().scene.projectName).toBe("Theatre");
});

test("a wire number prefix takes four letters and digits", () => {
  const field = control<HTMLInputElement>("Video wire # prefix");
  let typed = "";
  for (const key of "A-1 b2c") {
    typeText(field, typed + key);
    typed = field.value;
  }
  expect(signalClassById("video", standards())?.labelPrefix).toBe("A1b2");
});

test("what can't be a prefix or a name leaves the old one, and the user reads why", () => {
  typeText(control("Video wire # prefix"), "В");
  expect(signalClassById("video", standards())?.labelPrefix).toBe("V");
  expect(editorStore.getState().userMessage).toMatch(/^A wire # prefix has /);

  const name = control<HTMLInputElement>("HDMI format name");
  act(() => name.focus());
  typeText(name, "USB");
  expect(formatById("hdmi", standards())?.label).toBe("HDMI");
  act(() => name.blur());
  expect(editorStore.getState().userMessage).toBe("“USB” is already used in this project.");
  act(() => name.focus());
  typeText(name, "USB video");
  expect(formatById("hdmi", standards())?.label).toBe("USB video");

  const { length } = standards()?.signalClasses ?? [];
  typeText(control("New signal name"), "audio ");
  press("+ Signal");
  expect(standards()?.signalClasses).toHaveLength(length);
});

test("wires get their numbers once the prefix is typed, and a signal in use goes only when asked", async () => {
  const store = editorStore.getState;
  act(() => void store().updateSignalClass("video", { labelPrefix: "" }));
  const [source, display] = ["source", "display"].map((role) =>
    store().addSchematicDevice(`legacy:${role}`),
  );
  act(() => void store().linkSchematicDevices(source ?? "", display ?? ""));
  const wire = () => store().scene.schematic?.links[0];
  expect(wire()?.cableId).toBeUndefined();
  const field = control<HTMLInputElement>("Video wire # prefix");
  act(() => field.focus());
  typeText(field, "VID");
  act(() => field.blur());
  expect(wire()?.cableId).toBe("VID-001");

  const asked: unknown[] = [];
  setChoiceHandler(async ({ message, cancelChoice }) => {
    asked.push(message);
    return cancelChoice;
  });
  press("Delete signal");
  await act(async () => {});
  expect(asked).toEqual([expect.stringMatching(/^1 wire and \d+ jacks will be Audio\.$/)]);
  expect(signalClassById("video", standards())).toBeDefined();
});

test("numbers that were typed are only replaced when the user agrees", async () => {
  const store = editorStore.getState;
  const [source = "", display = ""] = ["source", "display"].map(
    (role) => store().addSchematicDevice(`legacy:${role}`) ?? "",
  );
  act(() => void store().linkSchematicDevices(source, display));
  const wire = () => store().scene.schematic?.links[0];
  const questions: (string | undefined)[] = [];
  let agrees = false;
  setChoiceHandler(async ({ message, choices, cancelChoice }) => {
    questions.push(message);
    return agrees ? (choices.find(({ id }) => id !== cancelChoice)?.id ?? "") : cancelChoice;
  });
  const renumber = async () => {
    press("Renumber wires");
    await act(async () => {});
    return wire()?.cableId;
  };
  act(() => store().setSchematicLinkCableId(wire()?.id ?? "", "TIE-17"));
  expect(await renumber()).toBe("TIE-17");
  agrees = true;
  expect(await renumber()).toBe("V-001");
  expect(questions).toEqual(Array(2).fill(expect.stringContaining("TIE-17")));
  await renumber();
  expect(questions).toHaveLength(2);
});

test("numbers that went out on a sheet are only replaced when the user agrees", async () => {
  const store = editorStore.getState;
  const asked: unknown[] = [];
  setChoiceHandler(async ({ message, cancelChoice }) => {
    asked.push(message);
    return cancelChoice;
  });
  act(() => {
    const wires = [1, 2].map(() => {
      const ends = ["source", "display"].map((role) =>
        store().addSchematicDevice(`legacy:${role}`),
      );
      return store().linkSchematicDevices(ends[0] ?? "", ends[1] ?? "");
    });
    store().addSheetViewport("schematic");
    store().addSheetPageVersion(store().scene.sheet?.activePageId ?? "");
    store().removeSchematicLink(wires[0] ?? "");
  });
  press("Renumber wires");
  await act(async () => {});
  expect(asked).toEqual([expect.stringContaining("gone out on sheets: V-002")]);
  expect(store().scene.schematic?.links).toMatchObject([{ cableId: "V-002" }]);
});

test("wires and their typed numbers count while an older version without them is open", async () => {
  const asked: unknown[] = [];
  setChoiceHandler(async ({ message, cancelChoice }) => {
    asked.push(message);
    return cancelChoice;
  });
  act(() => {
    const store = editorStore.getState;
    const issued = store().scene.schematic?.currentVersionId ?? "";
    store().addSchematicVersion();
    const [source = "", display = ""] = ["source", "display"].map(
      (role) => store().addSchematicDevice(`legacy:${role}`) ?? "",
    );
    store().setSchematicLinkCableId(store().linkSchematicDevices(source, display) ?? "", "TIE-17");
    store().setSchematicVersion(issued);
  });
  for (const button of ["Renumber wires", "Delete signal"]) {
    press(button);
    await act(async () => {});
  }
  expect(asked).toEqual([expect.stringContaining("TIE-17"), expect.stringMatching(/^1 wire/)]);
});

test("a format that gives up its own look takes the signal's prefix too", () => {
  const own = control("HDMI format name").closest("tr")?.querySelector("input[type=checkbox]");
  typeText(control("HDMI wire # prefix"), "H");
  expect((own as HTMLInputElement).checked).toBe(true);
  act(() => (own as HTMLInputElement).click());
  expect(formatById("hdmi", standards())?.labelPrefix).toBeUndefined();
});

test("the guide opens the tab that holds its target, and closes the window for all others", () => {
  act(() => void revealShowMeTarget("connectorAdd"));
  expect(document.getElementById("connectorAdd")).not.toBeNull();
  act(() => void revealShowMeTarget("sch-tool-wire"));
  expect(isOpen()).toBe(false);
});
