/*
 * Drives the wire actions through the editor store and checks what they leave in the scene, the
 * selection, the undo history and the user message. A test loads a scene of fixture devices, draws
 * or edits wires by jack, and then reads them back from the active page or from both pages. The
 * tests share one store, so it gets a new project before each of them. The helpers that read the
 * scene are functions, because an edit calls for a fresh look at the state.
 */
import { beforeEach, expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import type {
  LinkEnd,
  Point,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
} from "../../foundations/model/scene";
import { portGroupKey } from "../../signals/model/ports/portGroups";
import { commitScene } from "../../store/commit";
import { editorStore } from "../../store/editorStore";
import { newDeviceCopy } from "../model/devices/deviceCopies";
import { findSchematicDevice } from "../model/devices/deviceLookups";
import { pageGeometry } from "../model/geometry/pageGeometry";
import { editedSchematicPage } from "../model/pages/schematicPages";
import { linkEndpointPoint } from "../model/wires/manualRoutes";

/**
 * Holds the getter, not a state: `store()` gives the current state at each call, while a value
 * taken out of it, such as `past`, stays for a later comparison.
 */
const store = editorStore.getState;
const source = roleDevice("S", "source", { x: 42, y: 42 });
const display = roleDevice("D", "display", { x: 217, y: 42 });

function open(...devices: Parameters<typeof sceneWithDevices>) {
  store().loadScene(sceneWithDevices(...devices));
}
const links = () => store().scene.schematic?.links ?? [];
const linkById = (id: string | null) => links().find((link) => link.id === id) as SchematicLink;
const portOf = (deviceId: string, suffix: string) =>
  findSchematicDevice(store().scene, deviceId)?.ports.find(
    ({ id }) => id === `${deviceId}-${suffix}`,
  );

beforeEach(() => store().newProject("Hall"));

// Only devices are named here, so the action picks the jacks: HDMI on the first call, and the LAN
// jacks on the second, when that HDMI pair is in use.
test("two clicks wire what belongs together, and the next two what comes after it", () => {
  open(source, display);
  const first = store().linkSchematicDevices("S", "D");
  expect(linkById(first)).toMatchObject({
    from: jack("S", "p1"),
    to: jack("D", "p1"),
    cableId: "V-001",
    reason: "HDMI Out → HDMI In 1 (HDMI, video)",
  });
  expect(store().selectedSchematicLinkIds).toEqual([first]);

  const lan = store().linkSchematicDevices("S", "D");
  expect(linkById(lan).cableId).toBe("N-001");
  // A bidirectional jack takes a direction from its wire: out at S, where the wire starts, and in
  // at D.
  const ports = [portOf("S", "p4"), portOf("D", "p3")];
  expect(ports).toMatchObject([
    { direction: "out", facesPeer: true },
    { direction: "in", facesPeer: true },
  ]);
  // The group key leaves that borrowed direction out, so a wired LAN jack still counts as
  // bidirectional.
  for (const port of ports) {
    expect(port && portGroupKey(port)).toBe("ethernet::rj45::bidirectional");
  }

  // Changing the direction of the ports belongs to the step of the wire, so two wires make two
  // steps.
  expect(store().past).toHaveLength(2);

  store().removeSchematicLink(lan ?? "");
  for (const port of [portOf("S", "p4"), portOf("D", "p3")]) {
    expect(port).toMatchObject({ direction: "bidirectional" });
    expect(port).not.toHaveProperty("facesPeer");
  }
});

test("a wire to another page is a flag on both, and makes room for it", () => {
  const scene = sceneWithDevices(source, roleDevice("X", "dsp", { x: 217, y: 42 }));
  store().loadScene(scene);
  store().linkSchematicPorts(jack("S", "p3"), jack("X", "p2"));
  store().addSchematicDocument();
  addToActivePage(roleDevice("P", "amplifier"));
  // X stands on the first page and P on the second, which is active now, so no page holds both
  // devices of this wire.
  const flag = store().linkSchematicPorts(jack("X", "p3"), jack("P", "p1"));

  const [first, second] = store().scene.schematicDocuments ?? [];
  expect(first?.links.map(({ cableId, renderMode, tag }) => [cableId, renderMode, tag])).toEqual([
    ["A-001", "line", undefined],
    ["A-002", "tag", "A"],
  ]);
  expect(second?.links).toEqual([first?.links[1]]);
  expect(rowsOf("X", first)).toEqual({ rows: [49, 70, 91, 105], height: 140 });
  const end = first?.links[0]?.to as LinkEnd;
  // X stands at y 42 and the row of p2 is 70 below its top, which puts the wire end at 42 + 70 =
  // 112.
  expect(linkEndpointPoint(store().scene, end)).toEqual({ x: 217, y: 112 });
  expect(rowsOf("P", second)?.rows.slice(0, 2)).toEqual([56, 77]);

  // A line could be drawn on neither page.
  store().setSchematicLinkRenderMode(flag ?? "", "line");
  expect(linkById(flag)).toMatchObject({ renderMode: "tag", tag: "A" });
  store().setSchematicLinkCableId(flag ?? "", " Tie 7 ");
  expect(store().scene.schematicDocuments?.map((page) => page.links.at(-1)?.cableId)).toEqual([
    "Tie 7",
    "Tie 7",
  ]);
});

test("flags of one cable share their letter, until it is taken apart", () => {
  open(roleDevice("X", "switcher"), display);
  const steps = store().past.length;
  const pair = (from: string, to: string) => ({ from: jack("X", from), to: jack("D", to) });
  // The third pair asks for p4 and p2, which the first two pairs have just taken, so four pairs
  // give three wires.
  const cable = store().linkSchematicPortPairs(
    [pair("p4", "p1"), pair("p5", "p2"), pair("p4", "p2"), pair("p7", "p4")],
    { asFlags: true },
  );
  expect(links().map(({ cableId, tag }) => `${cableId} ${tag}`)).toEqual([
    "V-001 A",
    "V-002 A",
    "C-001 A",
  ]);
  expect(new Set(links().map(({ combineId }) => combineId)).size).toBe(1);
  expect(store().past).toHaveLength(steps + 1);
  expect(store().selectedSchematicLinkIds).toEqual(cable);
  // A skipped pair is not reported when other pairs were wired.
  expect(store().userMessage).toBeNull();

  const [lan = ""] = store().linkSchematicPortPairs([pair("p6", "p3")], { asFlags: true });
  expect(linkById(lan).tag).toBe("B");
  expect(store().setSchematicLinkTag(lan, "A")).toBe("Another flag already uses that label.");
  expect(store().setSchematicLinkTag(cable[1] ?? "", " AV1 ")).toBeNull();
  expect(links().map(({ tag }) => tag)).toEqual(["AV1", "AV1", "AV1", "B"]);

  // Naming one wire of the cable is enough to take all three apart.
  expect(store().uncombineSchematicLinks(cable.slice(2))).toBe(true);
  // The first flag keeps AV1, the second takes the free A, and the third has to skip B, which the
  // LAN flag holds, and gets C.
  expect(links().map(({ tag }) => tag)).toEqual(["AV1", "A", "C", "B"]);
  expect(store().combineSchematicLinks([...cable, lan])).toBe(true);
  expect(new Set(links().map(({ tag }) => tag))).toEqual(new Set(["AV1"]));
});

test("a cable of flags between two pages has one letter on both", () => {
  open(roleDevice("X", "switcher"));
  store().addSchematicDocument();
  addToActivePage(display);
  const pairs = [
    { from: jack("X", "p4"), to: jack("D", "p1") },
    { from: jack("X", "p5"), to: jack("D", "p2") },
  ];
  // These wires would be flags without `asFlags` too, as their ends lie on different pages;
  // combining them is what gives the two a common letter.
  store().linkSchematicPortPairs(pairs, { asFlags: true });
  const [first, second] = store().scene.schematicDocuments ?? [];
  expect(first?.links).toMatchObject([{ tag: "A" }, { tag: "A" }]);
  expect(first?.links[0]?.combineId).toBeDefined();
  expect(second?.links).toEqual(first?.links);
});

test("a portable cable lies on the page of its jack", () => {
  open(source);
  // The new page is active from here on and does not hold S, so the jack is not found and no cable
  // is made.
  store().addSchematicDocument();
  expect(store().addPortableCable(jack("S", "p1"), { x: 0, y: 0 })).toBeNull();
});

test("a jack with a portable cable is taken, on whichever side it was clicked", () => {
  open({ ...source, label: "Player" }, display);
  store().addPortableCable(jack("S", "p1", "right"), { x: 0, y: 0 });
  expect(store().linkSchematicPorts(jack("S", "p1"), jack("D", "p1"))).toBeNull();
  expect(store().userMessage).toBe("HDMI Out on Player is already connected.");
});

test("a refused wire leaves no undo step, and says why", () => {
  const copy = newDeviceCopy(source, "S2", { x: 42, y: 300 });
  open(source, copy, display);
  // The array itself is kept, so `toBe` at the end proves that no refusal replaced the history,
  // not even with an equal one.
  const { past } = store();
  expect(store().linkSchematicPorts(jack("S", "p1"), jack("S2", "p4"))).toBeNull();
  expect(store().userMessage).toBe("Cannot wire a device to another view of itself.");
  const misfit = { from: jack("S", "p1"), to: jack("D", "p3") };
  expect(store().linkSchematicPortPairs([misfit])).toEqual([]);
  expect(store().userMessage).toBe("Those pins are not compatible (HDMI vs Ethernet).");
  expect(store().past).toBe(past);
});

test("a moved wire end keeps the rest of its hand-drawn route", () => {
  open(source, { ...display, position: { x: 420, y: 42 } });
  const id = store().linkSchematicDevices("S", "D") ?? "";
  store().setSchematicLinkManualRoute(id, true);
  const before = linkById(id).customPoints as Point[];
  expect(before.length).toBeGreaterThanOrEqual(2);

  const move = { end: "to", target: jack("D", "p2") } as const;
  expect(store().rewireSchematicLinkEnd(id, move)).toBe(true);
  const after = linkById(id).customPoints as Point[];
  expect(after[0]).toEqual(before[0]);
  // p2 lies one row of 14 below p1, so the last point goes down by 14 and keeps its x.
  expect(after.at(-1)).toEqual({ x: before.at(-1)?.x, y: (before.at(-1)?.y ?? 0) + 14 });

  const { past } = store();
  expect(store().rewireSchematicLinkEnd(id, move)).toBe(false);
  expect(store().rewireSchematicLinkEnd(id, { end: "to", target: jack("S", "p1") })).toBe(false);
  expect(store().userMessage).toBe("A wire cannot connect a jack to itself.");
  expect(store().past).toBe(past);
});

test("a re-wired cable carries the signal of its new jacks, and keeps its number", () => {
  open(roleDevice("X", "dsp"), roleDevice("N", "network"), source, display);
  const id = store().linkSchematicPorts(jack("X", "p1"), jack("N", "p1")) ?? "";
  const { cableId } = linkById(id);
  expect(linkById(id)).toMatchObject({ signal: "audio", format: "dante", cableId: "DA-001" });
  // p4 is a LAN jack: signal, format and reason follow it, while the number stays DA-001 although
  // LAN wires are otherwise numbered with an N.
  store().rewireSchematicLinkEnd(id, { end: "from", target: jack("X", "p4") });
  expect(linkById(id)).toMatchObject({ signal: "network", format: "ethernet", cableId });
  expect(linkById(id).reason).toBe("LAN → Port 1 (Ethernet, network)");

  const forced = store().linkSchematicPorts(jack("S", "p1"), jack("D", "p3"), true) ?? "";
  expect(linkById(forced).forced).toBe(true);
  store().rewireSchematicLinkEnd(forced, { end: "to", target: jack("D", "p1"), force: true });
  expect(linkById(forced).forced).toBe(true);
});

test("a wire that goes to another device leaves its cable, and its flags the letter", () => {
  open(roleDevice("X", "switcher"), display, roleDevice("E", "display"));
  const pairs = ["1", "2"].map((n, i) => ({
    from: jack("X", `p${i + 4}`),
    to: jack("D", `p${n}`),
  }));
  const [stays = "", goes = ""] = store().linkSchematicPortPairs(pairs, { asFlags: true });
  store().rewireSchematicLinkEnd(goes, { end: "to", target: jack("E", "p1") });
  expect([stays, goes].map((id) => linkById(id).tag)).toEqual(["A", "B"]);
  // One wire alone is no cable, so the mark goes from the one left behind as well.
  for (const link of links()) expect(link).not.toHaveProperty("combineId");
});

function addToActivePage(device: SchematicDevice): void {
  commitScene(editorStore.setState, store, "front", (scene) => {
    editedSchematicPage(scene).devices.push(device);
  });
}

/**
 * Reads the laid-out rows of a device, measured from its top, and its height. The set counts a row
 * once when several jacks share it. The result is undefined without a page, or when the device is
 * not on it.
 */
function rowsOf(deviceId: string, page: SchematicDocument | undefined) {
  const block = page && pageGeometry(page).blocks.get(deviceId);
  return block && { rows: [...new Set(block.rowYs.values())], height: block.h };
}
