// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import {
  control,
  mount,
  passThrough,
  press,
  pressKey,
  typeText,
} from "../../../../tests/fixtures/mount";
import { jack } from "../../../../tests/fixtures/schematicPage";
import type { Id } from "../../../foundations/model/scene";
import { setChoiceHandler } from "../../../foundations/services/questions";
import { userSchematicProduct } from "../../../library/model/userLibrary";
import { libraryState } from "../../../library/services/libraryState";
import { updateUserSchematicProduct } from "../../../library/services/userLibraryEditing";
import { editorStore } from "../../../store/editorStore";
import { findSchematicDevice } from "../../model/devices/deviceLookups";
import { patchSchematicPage, withSchematicPage } from "../../model/pages/schematicPages";
import { SchematicInspector } from "./SchematicInspector";

/**
 * The getter itself, not a state: each store() reads afresh, so a check after an edit sees the new
 * scene.
 */
const store = editorStore.getState;
const device = (id: Id) => findSchematicDevice(store().scene, id);
/**
 * The number of steps in the history, compared before and after an edit to see how many it added.
 */
const steps = () => store().past.length;

let source: Id;
let display: Id;

// An id that is missing becomes an empty string, which keeps the variables plain strings for the
// tests.
beforeEach(() => {
  store().newProject("Hall");
  source = store().addSchematicDevice("legacy:source") ?? "";
  display = store().addSchematicDevice("legacy:display") ?? "";
});

/**
 * The event has to bubble because React listens at the root and not on the select itself.
 */
function choose(name: string, value: string): void {
  const select = control<HTMLSelectElement>(name);
  act(() => {
    select.value = value;
    select.dispatchEvent(new Event("change", { bubbles: true }));
  });
}

test("whoever only passes through the fields changes nothing", () => {
  store().selectSchematic(source);
  mount(<SchematicInspector />);
  // Opens a port group so that its fields are among those passed through.
  press("Expand HDMI Out");
  const before = steps();
  const fields = [...document.querySelectorAll<HTMLInputElement>("input[type=text]")];
  // Without this check the loop would also pass on an empty list.
  expect(fields.length).toBeGreaterThan(5);
  for (const field of fields) {
    // Focus and blur are flushed separately, so that whatever focusing sets is rendered before the
    // field is left.
    act(() => field.focus());
    act(() => field.blur());
  }
  expect(steps()).toBe(before);
});

test("an id that another device shows is refused, and the old one stands in the field again", () => {
  store().selectSchematic(source);
  mount(<SchematicInspector />);
  passThrough("Device ID", "tv-1");
  expect(store().userMessage).toBe("“tv-1” is already used in this project.");
  expect(control<HTMLInputElement>("Device ID").value).toBe("SRC-1");
  // After a refusal the field must still accept another id.
  passThrough("Device ID", "PC");
  expect(device(source)?.refId).toBe("PC");
});

test("Escape leaves a field as it was", () => {
  store().selectSchematic(source);
  mount(<SchematicInspector />);
  const field = control<HTMLInputElement>("Manufacturer");
  act(() => field.focus());
  typeText(field, "Brevik");
  pressKey(field, "Escape");
  // Both the field and the scene are checked: the manufacturer must stay undefined and not become
  // an empty text.
  expect(field.value).toBe("");
  expect(device(source)?.manufacturer).toBeUndefined();
});

test("a port group stays open and marked when an edit makes another kind of it", () => {
  store().selectSchematic(source);
  mount(<SchematicInspector />);
  press("Expand LAN");
  press("LANBiDIR · 1");
  // The connector is part of what identifies a group in the markup, so this edit replaces the
  // identity under which the group was open and marked.
  choose("Connector", "ethercon");
  // Finds the group by a part of its new attribute value. The dataset then gives
  // data-port-group-open as portGroupOpen.
  const card = document.querySelector<HTMLElement>('[data-port-group*="ethercon"]');
  expect(card?.dataset).toMatchObject({ portGroupOpen: "true", portGroupSelected: "true" });
});

// The source is not selected itself, just its copy, yet three ids are checked: source, copy and
// display must all show the new value, with one step in the history for the whole edit.
test("with several devices selected, an edit of a copy reaches the device itself, in one step", () => {
  const copy = store().addSchematicDeviceImpersonation(source) ?? "";
  store().selectSchematicDevices([copy, display]);
  mount(<SchematicInspector />);
  const before = steps();
  passThrough("Manufacturer", "Okton");
  expect([source, copy, display].map((id) => device(id)?.manufacturer)).toEqual(
    Array(3).fill("Okton"),
  );
  expect(steps()).toBe(before + 1);
});

test("a wire whose far device is gone can still be edited", () => {
  const wire = store().linkSchematicPorts(jack(source, "p1"), jack(display, "p1")) ?? "";
  const { scene } = store();
  const page = scene.schematic;
  if (!page) throw new Error("no page");
  // The device is filtered out of the page directly in the state, so the wire stays behind with an
  // end that no device answers to.
  const devices = page.devices.filter(({ id }) => id !== display);
  editorStore.setState({ scene: withSchematicPage(scene, patchSchematicPage(page, { devices })) });
  store().selectSchematicLinks([wire]);
  mount(<SchematicInspector />);
  expect(document.querySelector("h2")?.textContent).toBe("Source (legacy) → ?");
  passThrough("Cable", "");
  // Emptying the field removes the cable id instead of storing an empty text.
  expect(store().scene.schematic?.links[0]?.cableId).toBeUndefined();
});

test("wires that are combined into one tag offer its letter", () => {
  const mixer = store().addSchematicDevice("legacy:dsp") ?? "";
  const wires = ["p1", "p2"].map(
    (port) => store().linkSchematicPorts(jack(source, port), jack(mixer, port), true) ?? "",
  );
  store().setSchematicLinksRenderMode(wires, "tag");
  store().selectSchematicLinks(wires);
  mount(<SchematicInspector />);
  // Two tagged wires that are not yet combined have no common flag, so the field must be absent at
  // first.
  expect(document.querySelector("[aria-label='Flag label']")).toBeNull();
  // void drops the action's result, so act gets nothing back that it could wait for.
  act(() => void store().combineSchematicLinks(wires));
  passThrough("Flag label", "AV");
  // The field is given one wire's id, yet the letter must reach both.
  expect(store().scene.schematic?.links.map(({ tag }) => tag)).toEqual(["AV", "AV"]);
});

test("a device saved from another project gives way only when its user says so", async () => {
  // The handler takes one answer out for each question, so the number left over tells whether a
  // question was asked.
  const answers = ["cancel", "ok"];
  setChoiceHandler(async () => answers.shift() ?? "");
  const saved = () => userSchematicProduct("custom-zeta-cp4n", libraryState());
  const jacks: unknown[] = [];
  // The first two rounds save without a question and leave 33 ports and 2 answers. In the last two
  // the saved product is first stripped of its ports: "cancel" leaves it at 0 ports with 1 answer
  // left, and "ok" brings back 33 with none left.
  for (const isOther of [false, false, true, true]) {
    act(() => {
      if (isOther) updateUserSchematicProduct("custom-zeta-cp4n", { ports: [] });
      store().newProject("Hall");
      store().selectSchematic(store().addSchematicDevice("crestron-cp4n") ?? "");
    });
    mount(<SchematicInspector />);
    passThrough("Manufacturer", "Zeta");
    // The save waits for an answer, so act is awaited before the result is read.
    await act(async () => press("Save to library"));
    jacks.push([saved()?.ports.length, answers.length]);
  }
  // The handler is set outside the component and would outlast this test.
  setChoiceHandler(null);
  expect(jacks).toEqual([
    [33, 2],
    [33, 2],
    [0, 1],
    [33, 0],
  ]);
});
