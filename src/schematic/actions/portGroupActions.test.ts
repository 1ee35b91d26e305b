/*
 * Tests the actions on groups of jacks through the editor store, with an amplifier that is drawn
 * twice. Each test starts from a scene with one wire at the amplifier itself and one at its copy.
 * Edits are made through either drawing and checked on the other, because jacks and wires must
 * agree on both. The length of `past` shows whether a call left a step to undo, which refused
 * calls must not do.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import type { DevicePort, LinkEnd, SchematicDevice } from "../../foundations/model/scene";
import { maxPortGroupSize, newPort } from "../../signals/model/ports/portKinds";
import { builtInStandards } from "../../signals/model/standards/defaultStandards";
import { editorStore } from "../../store/editorStore";
import { createNewScene } from "../../store/model/newScene";
import { installStoreWiring } from "../../store/storeWiring";
import { newDeviceCopy } from "../model/devices/deviceCopies";

const store = editorStore.getState;
/**
 * Looks on the pages of the whole project, so it finds a device wherever it is drawn.
 */
const deviceWith = (id: string) =>
  store()
    .scene.schematicDocuments?.flatMap((page) => page.devices)
    .find((item) => item.id === id);
const names = (id = "amp") => deviceWith(id)?.ports.map(({ name }) => name);
const wires = () => store().scene.schematic?.links.map(({ id }) => id);
/**
 * A group is named by format, connector and direction, joined by "::". The `jack` helper below
 * takes the same form apart.
 */
const speakerKey = "speaker::nl4::out";
const inputKey = "analog-audio::xlr::in";

function device(id: string, role: string, ports: DevicePort[]): SchematicDevice {
  return { id, productId: "custom", role, label: id, position: { x: 0, y: 0 }, ports };
}

const jack = (id: string, name: string, kind: string): DevicePort => {
  const [format = "", connector, direction] = kind.split("::");
  // The cast is there for the type checker alone: the direction of "speaker::nl4::out" is still
  // "out".
  return {
    id,
    ...newPort({ name, format, connector, direction: direction as "in" }, builtInStandards),
  };
};

/** An amplifier with a copy, wired at its third input and at the second output of the copy. */
beforeAll(installStoreWiring);
beforeEach(() => {
  const scene = createNewScene();
  // The jacks stand out of order on purpose. As plain text "In 10" comes before "In 2", so these
  // names show whether numbers are compared as numbers.
  const amp = device("amp", "amplifier", [
    jack("amp-s2", "Out 2", speakerKey),
    jack("amp-s1", "Out 1", speakerKey),
    jack("amp-i10", "In 10", inputKey),
    jack("amp-i2", "In 2", inputKey),
    jack("amp-i1", "In 1", inputKey),
  ]);
  const dsp = device("dsp", "dsp", [jack("dsp-o", "Line Out", "analog-audio::xlr::out")]);
  const speaker = device("spk", "speaker", [jack("spk-i", "In", "speaker::nl4::in")]);
  const wire = (id: string, cableId: string, [from, to]: [from: string, to: string]) => {
    // The device is read from the jack's id: "amp-i10" belongs to "amp", and "copy-s2" to "copy".
    const end = (portId: string): LinkEnd => ({ deviceId: portId.split("-")[0] ?? "", portId });
    const signal = { signal: "audio", format: "analog-audio", renderMode: "line" as const };
    return { id, cableId, from: end(from), to: end(to), ...signal };
  };
  // The copy is made from the finished amplifier, so its jacks have the same endings under its own
  // prefix, such as "copy-s2". The second wire relies on that.
  scene.schematic?.devices.push(amp, newDeviceCopy(amp, "copy", { x: 9, y: 9 }), dsp, speaker);
  scene.schematic?.links.push(
    wire("line", "A-001", ["dsp-o", "amp-i10"]),
    wire("load", "S-001", ["copy-s2", "spk-i"]),
  );
  store().loadScene(scene);
});

test("a smaller group loses its last names, with their wires, on all drawings", () => {
  // Counted up, the inputs are 1, 2 and 10. The size of 2 therefore takes In 10, with the wire
  // A-001 that ends at the amplifier, though the call names the copy.
  store().setPortGroupQuantity("copy", inputKey, 2);
  expect(names()).toEqual(["Out 2", "Out 1", "In 2", "In 1"]);
  expect(names("copy")).toEqual(names());
  expect(wires()).toEqual(["load"]);
  expect(store().userMessage).toBe("A-001 lost its jack and was deleted. Undo brings it back.");
  // This time the call names the amplifier, and the wire that goes stands at the copy.
  store().setPortGroupQuantity("amp", speakerKey, 0);
  expect(wires()).toEqual([]);
  expect(store().past).toHaveLength(2);
});

test("of jacks with names of their own, those without a wire go first", () => {
  // "TX" breaks the row of numbers, and it is the one wired input. By name it would sort last and
  // go first.
  store().setPortName("amp", "amp-i10", "TX");
  store().setPortGroupQuantity("copy", inputKey, 4);
  const quantities = [3, 2, 1].map((count) => {
    store().setPortGroupQuantity("copy", inputKey, count);
    // Leaves out the two speaker outputs, which stand before the inputs.
    return names()?.slice(2);
  });
  expect(quantities).toEqual([["TX", "In 2", "In 1"], ["TX", "In 1"], ["TX"]]);
  expect(wires()).toEqual(["line", "load"]);
});

test("the network jacks of a switch have the direction of their wires, and no other", () => {
  const id = store().addSchematicDevice("netgear-m4250-10g2f-poe-p") ?? "";
  const directions = () => new Set(deviceWith(id)?.ports.map(({ direction }) => direction));
  const key = "ethernet::rj45::bidirectional";
  const { scene } = store();
  store().setPortGroupDirection(id, key, "out");
  // The same scene object means that nothing was committed at all.
  expect(store().scene).toBe(scene);
  const before = directions();
  // The wanted direction is passed over here, and the new jack is a two-way one like the others.
  store().addPortType(id, "ethernet", { direction: "out" });
  expect(directions()).toEqual(before);
});

test("a larger group counts on, beside the jacks that it has", () => {
  store().setPortGroupQuantity("amp", speakerKey, 4);
  // The new outputs follow the last jack of their own group instead of going to the end of the
  // device.
  expect(names()).toEqual(["Out 2", "Out 1", "Out 3", "Out 4", "In 10", "In 2", "In 1"]);
  store().setPortGroupQuantity("amp", speakerKey, 1000);
  const ids = deviceWith("amp")?.ports.map(({ id }) => id) ?? [];
  // The group stops at its limit. The three inputs are added to the sum.
  expect(ids).toHaveLength(maxPortGroupSize + 3);
  expect(new Set(ids).size).toBe(ids.length);

  store().setPortGroupQuantity("amp", speakerKey, Number.NaN);
  // The call with NaN left no step, so there are still the two from above.
  expect(store().past).toHaveLength(2);
});

test("a group beyond the most jacks loses only those that the user takes away", () => {
  for (const _ of [1, 2]) store().addPortType("amp", "hdmi", { count: 100 });
  const hdmi = () => deviceWith("amp")?.ports.filter(({ format }) => format === "hdmi").length;
  // A limit holds for one call, not for the sum: each call for 100 adds 64.
  expect(hdmi()).toBe(128);
  store().setPortGroupQuantity("amp", "hdmi::hdmi::in", 127);
  // One jack goes, although the group is still above the size that it could grow to.
  expect(hdmi()).toBe(127);
});

test("another format keeps the wires that still meet", () => {
  store().setPortGroupFormat("amp", inputKey, "aes3");
  expect(deviceWith("copy")?.ports[2]).toMatchObject({ format: "aes3", connector: "xlr" });
  // The analog output of the other device no longer fits the new format, so that wire goes. The
  // speaker wire is not touched.
  expect(wires()).toEqual(["load"]);
  store().setPortGroupFormat("amp", speakerKey, "nonsense");
  expect(store().past).toHaveLength(1);
});

test("new jacks are named by their number, and their ids are free", () => {
  store().addPortType("amp", "ethernet", { name: "LAN", direction: "bidirectional" });
  store().addPortType("amp", "ethernet", { name: "LAN", direction: "bidirectional", count: 2 });
  store().addPortType("amp", "ethernet", { connector: null, direction: "bidirectional", count: 2 });
  store().addPortType("amp", "ethernet", { name: "Control", direction: "bidirectional" });
  // A lone jack has the bare name, and later ones count from the size of their group. The jacks
  // without connector form a group of their own and start at 1. "Control" is the fourth in the
  // first group, hence "Control 4".
  expect(names()?.slice(5)).toEqual([
    ...["LAN", "LAN 2", "LAN 3", "Ethernet 1", "Ethernet 2"],
    "Control 4",
  ]);
  expect(new Set(deviceWith("copy")?.ports.map(({ id }) => id)).size).toBe(11);
});

test("groups change their places as a whole", () => {
  store().reorderSchematicPortGroup("copy", inputKey, 0);
  expect(names()).toEqual(["In 10", "In 2", "In 1", "Out 2", "Out 1"]);
  store().reorderSchematicPortGroup("copy", inputKey, -3);
  // The group is in front already, so a place before the first one changes nothing.
  expect(store().past).toHaveLength(1);
});

test("a jack is renamed through any drawing, but never to nothing", () => {
  store().setPortName("copy", "copy-i1", " Mic ");
  store().setPortName("amp", "amp-i2", "  ");
  expect(names()?.slice(3)).toEqual(["In 2", "Mic"]);
});

test("bridging moves the one wire of a pair onto both outputs, and back onto the plus", () => {
  const load = () => store().scene.schematic?.links.find(({ id }) => id === "load")?.from;
  const pair = { plus: "amp-s1", return: "amp-s2" };
  store().setAmplifierBridge("amp", pair, true);
  // The wire was at "copy-s2". It now has the plus as its jack and the old one as its return,
  // under the ids of the drawing where it ends.
  expect(load()).toEqual({ deviceId: "copy", portId: "copy-s1", bridgeReturnPortId: "copy-s2" });
  expect(deviceWith("copy")?.bridgedSpeakerPairs).toEqual([["copy-s1", "copy-s2"]]);
  store().setAmplifierBridge("amp", pair, false);
  // Parting does not restore the first jack: the wire stays at the plus.
  expect(load()).toEqual({ deviceId: "copy", portId: "copy-s1" });
  expect(deviceWith("amp")).not.toHaveProperty("bridgedSpeakerPairs");

  // With plus and return swapped this is no pair of the amplifier, so the call is refused.
  store().setAmplifierBridge("amp", { plus: "amp-s2", return: "amp-s1" }, true);
  expect(store().past).toHaveLength(2);
});
