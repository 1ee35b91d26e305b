/*
 * Tests which devices, wires and extents a view of a schematic page shows, and that making a view
 * leaves the page alone. Small pages are built by `device` and `wire`, then go through
 * `networkSubset` or the whole view model. Most fixtures are shared by the tests, so a change to
 * the devices or wires shifts several expectations at once.
 */
import { expect, test } from "vitest";
import { roleDevice } from "../../../../tests/fixtures/schematicPage";
import { newSheetAnnotation } from "../../../foundations/model/markup/annotation";
import type { DevicePort, SchematicDevice, SchematicLink } from "../../../foundations/model/scene";
import { newSchematicPage } from "../pages/schematicPages";
import { networkSubset } from "./networkSubset";
import { schematicViewModel } from "./viewportSchematic";

function device(id: string, y: number, ...formats: string[]): SchematicDevice {
  const ports = formats.map((format, i): DevicePort => {
    return {
      id: `${id}-${i}`,
      name: format,
      direction: "bidirectional",
      signal: "network",
      format,
    };
  });
  return { ...roleDevice(id, "dsp", { x: 0, y }), ports };
}

/**
 * The first character of a port id is taken as its device id, so devices here need ids of one
 * letter. Each wire says "dante", whatever its jacks carry.
 */
function wire(id: string, [from, to]: [string, string]): SchematicLink {
  const end = (portId: string) => ({ deviceId: portId.slice(0, 1), portId });
  const carried = { signal: "network", format: "dante", renderMode: "line" } as const;
  return { id, from: end(from), to: end(to), ...carried };
}

const devices = [
  device("a", 0, "dante"),
  device("b", 300, "aes67", "ndi"),
  device("s", 600, "ethernet"),
  device("x", 900, "ndi"),
];
/**
 * Wire 2 joins two "ndi" jacks. The subset goes by the formats of the jacks and not by that of the
 * link, so a Dante diagram leaves it out.
 */
const links = [wire("1", ["a-0", "s-0"]), wire("2", ["b-1", "x-0"])];

// Device s has only an "ethernet" jack and comes in through wire 1, as the network end opposite a
// chosen jack. Device b has an "aes67" jack, which counts as related to "dante", but no wire on
// it: it shows by its port, and not when a wire is needed.
test.each([
  { mode: "with-port", shown: ["a", "b", "s"] },
  { mode: "when-wired", shown: ["a", "s"] },
] as const)("a Dante diagram ($mode) shows the devices $shown", ({ mode, shown }) => {
  const subset = networkSubset({ devices, links }, ["dante"], mode);
  expect(subset.devices.map(({ id }) => id)).toEqual(shown);
  expect(subset.links.map(({ id }) => id)).toEqual(["1"]);
});

test("hiding unused jacks in a view closes the gap there, and moves nothing on the page", () => {
  // No wire is on this page, so all twenty jacks are unused and hiding them makes the block much
  // lower.
  const tall = { ...roleDevice("m", "switcher"), position: { x: 0, y: 0 } };
  tall.ports = Array.from({ length: 20 }, (_, i) => ({
    ...(tall.ports[0] as DevicePort),
    id: `m-${i}`,
  }));
  const below = roleDevice("n", "display", { x: 0, y: 400 });
  const page = { ...newSchematicPage(), devices: [tall, below] };
  const whole = schematicViewModel(page);
  const hidden = schematicViewModel(page, { hideUnusedDeviceIds: ["m"] });
  const placeOf = (view: typeof whole) => view.page.blocks.get("n")?.y ?? 0;
  expect(placeOf(whole)).toBe(400);
  expect(placeOf(hidden)).toBeLessThan(400);
  expect(below.position.y).toBe(400);
  expect(page.devices[0]?.hideUnusedPorts).toBeUndefined();
});

test("a device keeps its reference id in a view that shows only some devices", () => {
  const page = { ...newSchematicPage(), devices, links };
  const { refIds } = schematicViewModel(page, { formats: ["ndi"] }).page;
  // Of the four devices only b and x are shown, yet x keeps the number of its place among all
  // four.
  expect(refIds.get("x")).toBe("DSP-4");
});

test("a view of a missing page is a small empty square", () => {
  // An empty page counts as a square from 0 to 1. Turned upwards, its v runs from -1 to 0, and the
  // margin of 48 then gives -49 and 48.
  expect(schematicViewModel(null).bounds).toEqual({ minU: -48, maxU: 49, minV: -49, maxV: 48 });
});

test("a view takes in notes, free cable ends and whole flags, and devices keep their middle", () => {
  const page = { ...newSchematicPage(), devices: [device("a", 0, "dante")] };
  const bare = schematicViewModel(page);
  const note = newSheetAnnotation({ id: "n", type: "text", x: 0, y: 700, w: 60, h: 20 });
  const noted = schematicViewModel({ ...page, annotations: [note] });
  // The note ends at y = 700 + 20 = 720, which is v = -720, and the margin lies below that.
  expect(noted.bounds.minV).toBeCloseTo(-720 - 48);
  // The middle comes from blocks and lines alone, so notes must not shift it.
  expect(noted.middle).toEqual(bare.middle);

  // Device x is not on this page, so only the end at a has a place here.
  const link = wire("1", ["a-0", "x-0"]);
  const portable = { ...link, portable: true, freeAt: { x: 900, y: 30 } };
  expect(schematicViewModel({ ...page, links: [portable] }).bounds.maxU).toBeCloseTo(900 + 48);
  const flagged = { ...link, renderMode: "tag", tag: "A" } as const;
  const width = ({ bounds }: typeof bare) => bounds.maxU - bounds.minU;
  // Both widths include the same margins, so the difference is what the flag itself adds.
  expect(width(schematicViewModel({ ...page, links: [flagged] }))).toBeGreaterThan(
    width(bare) + 40,
  );
});
