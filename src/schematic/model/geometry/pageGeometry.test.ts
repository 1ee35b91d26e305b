/*
 * Checks page geometry from small device lists and wires: at what height jack rows stand, which
 * jacks stay visible, on which side a two-way jack is wired, and how its label reads. Most tests
 * build a page with `pageGeometry` and read its blocks, or hand the page on to the functions that
 * place jacks and wire ends. No state is shared between tests, as each makes its own devices.
 */
import { expect, test } from "vitest";
import { roleDevice } from "../../../../tests/fixtures/schematicPage";
import type { DevicePort, SchematicDevice, SchematicLink } from "../../../foundations/model/scene";
import { shortPortLabel } from "./jackPositions";
import { isCentredPort, placedEnd, portAnchor } from "./jackSides";
import { pageGeometry } from "./pageGeometry";

function wire(id: string, [from, to]: [string, string], more?: Partial<SchematicLink>) {
  // The device id is the first character of the jack id, so "d-7" belongs to "d"; devices in these
  // tests need ids of one character.
  const end = (portId: string) => ({ deviceId: portId.slice(0, 1), portId });
  const link: SchematicLink = {
    id,
    from: end(from),
    to: end(to),
    signal: "audio",
    format: "analog-audio",
    renderMode: "line",
  };
  // Spread last, so that `more` can turn the line into a flag.
  return { ...link, ...more };
}

function withJacks(device: SchematicDevice, count: number): SchematicDevice {
  const format = { signal: "audio", format: "analog-audio" };
  const ports = Array.from({ length: count }, (_, i): DevicePort => {
    return { id: `${device.id}-${i + 1}`, name: `In ${i + 1}`, direction: "in", ...format };
  });
  return { ...device, ports };
}

// With one jack, the rows need 2 × 14 = 28 of the 77 below the header of 35. Half of the spare 49,
// in whole steps of 7, is 21, so the row stands at 35 + 14 + 21 = 70. A flag widens the gap beside
// its row from 14 to 21. Six jacks need 98, more than 77, and the block grows to 133.
test.each([
  { jacks: 1, tagged: false, rows: [70], height: 112 },
  { jacks: 2, tagged: false, rows: [63, 77], height: 112 },
  { jacks: 2, tagged: true, rows: [63, 84], height: 112 },
  { jacks: 6, tagged: false, rows: [49, 63, 77, 91, 105, 119], height: 133 },
])("a DSP with $jacks inputs (flag: $tagged) has its rows at $rows", (expected) => {
  const device = withJacks(roleDevice("d", "dsp"), expected.jacks);
  // Device "s" is not on the page: a flag makes room at its jack even when the other end is
  // elsewhere.
  const flag = wire("w", ["s-p3", "d-1"], { renderMode: "tag" });
  const page = pageGeometry({ devices: [device], links: expected.tagged ? [flag] : [] });
  const block = page.blocks.get("d");
  expect([...(block?.rowYs.values() ?? [])]).toEqual(expected.rows);
  expect(block?.h).toBe(expected.height);
});

test("a wire ends at a jack that its device still shows when it hides the unused ones", () => {
  const device = { ...withJacks(roleDevice("d", "dsp"), 8), hideUnusedPorts: true };
  const links = [wire("w", ["s-p3", "d-7"])];
  const page = pageGeometry({ devices: [device], links });
  // The block's device carries only the visible jacks; its single row therefore stands at 70, as
  // if the device had one jack.
  const shown = page.blocks.get("d")?.device as SchematicDevice;
  expect(shown.ports.map(({ id }) => id)).toEqual(["d-7"]);
  expect(portAnchor(shown, { portId: "d-7" }, page)).toEqual({ x: 0, y: 70 });

  const revealed = pageGeometry({ devices: [device], links, revealedDeviceIds: new Set(["d"]) });
  // Identity matters here: with nothing to hide, the device is passed on without being copied.
  expect(revealed.blocks.get("d")?.device).toBe(device);
});

test("a jack that is wired on another page stays visible", () => {
  const master = { ...withJacks(roleDevice("d", "dsp"), 3), hideUnusedPorts: true };
  const copy = { ...withJacks(roleDevice("e", "dsp"), 3), impersonatesId: "d" };
  // The wire ends at the copy's jack "e-2" and is only in `allLinks`, yet it keeps the master's
  // "d-2" visible.
  const page = pageGeometry({
    devices: [master],
    links: [],
    allDevices: [master, copy],
    allLinks: [wire("w", ["s-p3", "e-2"])],
  });
  expect(page.devices[0]?.ports.map(({ id }) => id)).toEqual(["d-2"]);
});

test("a two-way jack turns to the device that it is wired to", () => {
  const devices = [
    roleDevice("a", "source", { x: 400, y: 0 }),
    roleDevice("b", "display", { x: 0, y: 0 }),
  ] as const;
  const [source, display] = devices;
  const alone = pageGeometry({ devices, links: [] });
  expect(
    source.ports.filter((port) => isCentredPort(source, port, alone)).map(({ name }) => name),
  ).toContain("LAN");

  const page = pageGeometry({ devices, links: [wire("w", ["a-p4", "b-p3"])] });
  expect(placedEnd(source, { deviceId: "a", portId: "a-p4" }, page).side).toBe("left");
  expect(placedEnd(display, { deviceId: "b", portId: "b-p3" }, page).side).toBe("right");
});

// Equal centres give no direction to turn to, so the end of the wire decides: "from" goes right,
// "to" goes left.
test("between devices right above each other a wire goes out on the right and in on the left", () => {
  const [upper, lower] = [roleDevice("a", "source"), roleDevice("b", "source", { x: 0, y: 300 })];
  const page = pageGeometry({ devices: [upper, lower], links: [wire("w", ["b-p4", "a-p4"])] });
  expect(placedEnd(lower, { deviceId: "b", portId: "b-p4" }, page).side).toBe("right");
  expect(placedEnd(upper, { deviceId: "a", portId: "a-p4" }, page).side).toBe("left");
});

test("a block follows an edit that changes its device in place", () => {
  const device = roleDevice("d", "dsp");
  const width = () => pageGeometry({ devices: [device], links: [] }).blocks.get("d")?.w ?? 0;
  const before = width();
  // The record stays the same, so the kept block is renewed only because the changed field is
  // among its inputs.
  device.partNumber = "A part number that needs a wide block";
  expect(width()).toBeGreaterThan(before);
  expect(width() % 7).toBe(0);
});

test.each([
  ["hdmi", "In 1", "HDMI In 1"],
  ["hdbaset", "HDBaseT Output 1", "HDBT Output 1"],
  ["hdmi", "Programme output A", "HDMI Programme output A"],
  ["ethernet", "LAN (PoE+", "LAN (PoE+)"],
])("a jack of format %s named %s is labelled %s", (format, name, label) => {
  expect(shortPortLabel({ format, name })).toBe(label);
});
