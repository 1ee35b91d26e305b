/*
 * Tests which sides of a block a jack shows, when a look is reused, and which jacks a copy of a
 * device finds taken. `lookOf` builds a whole page from devices and links on each call, so looks
 * can be compared across pages. Only `takenPortsOf` works from a plain project context, without
 * page geometry.
 */
import { expect, test } from "vitest";
import { jack, roleDevice } from "../../../../tests/fixtures/schematicPage";
import type { SchematicDevice, SchematicLink } from "../../../foundations/model/scene";
import { builtInStandards } from "../../../signals/model/standards/defaultStandards";
import { pageGeometry } from "../geometry/pageGeometry";
import { deviceLook, takenPortsOf } from "./deviceLook";

const dsp = roleDevice("X", "dsp");
const amplifier = roleDevice("P", "amplifier", { x: 300, y: 0 });
const network: SchematicLink = {
  id: "w",
  from: jack("X", "p4"),
  to: jack("P", "p3"),
  signal: "network",
  format: "ethernet",
  renderMode: "line",
};

function lookOf(id: string, devices: SchematicDevice[], links: SchematicLink[]) {
  const page = pageGeometry({ devices, links });
  const block = page.blocks.get(id);
  if (!block) throw new Error(`No device ${id}`);
  return deviceLook(block, page);
}

test("a two-way jack has a dot on both sides until it is wired, then one towards the other device", () => {
  const lanOf = (look: ReturnType<typeof lookOf>) =>
    look.jacks.find(({ port }) => port.format === "ethernet");
  expect(lanOf(lookOf("X", [dsp, amplifier], []))).toMatchObject({
    isCentred: true,
    sides: ["left", "right"],
    wiredSides: [],
  });

  // The id comes from the look of the unwired device, so the link ends at the jack being tested.
  const lan = lanOf(lookOf("X", [dsp, amplifier], []))?.port.id ?? "";
  const links = [{ ...network, from: { deviceId: "X", portId: lan } }];
  const side = { isCentred: false, sides: ["right"], wiredSides: ["right"] };
  const wired = lookOf("X", [dsp, amplifier], links);
  expect(lanOf(wired)).toMatchObject(side);

  // The device itself did not change, but the other one was dragged past it.
  const beyond = { ...amplifier, position: { x: -300, y: 0 } };
  expect(lanOf(lookOf("X", [dsp, beyond], links))?.sides).toEqual(["left"]);
});

test("a device that nothing happened to keeps its look while others move", () => {
  // Both calls need this one array and the same `dsp` record: a look is kept only for the links it
  // was made with. The moved amplifier stays to the right, so the network jack doesn't turn, and
  // `toBe` demands the very same record.
  const links = [network];
  const before = lookOf("X", [dsp, amplifier], links);
  const moved = { ...amplifier, position: { x: 307, y: 14 } };
  expect(lookOf("X", [dsp, moved], links)).toBe(before);
});

test("a jack that is wired on another drawing of its device is taken", () => {
  const copy = { ...roleDevice("Y", "dsp"), impersonatesId: "X" };
  const taken = takenPortsOf([copy, amplifier], {
    allDevices: [dsp, copy, amplifier],
    allLinks: [network],
    standards: builtInStandards,
  });
  // The wire ends at X, yet the jack is listed under the copy's own id. The amplifier's jack is
  // wired directly, which doesn't count, and a device without taken jacks gets no entry.
  expect([...taken].map(([id, ports]) => [id, [...ports]])).toEqual([["Y", ["Y-p4"]]]);
});
