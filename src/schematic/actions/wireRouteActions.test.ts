/*
 * Checks the actions on wires that are already drawn: switching between lines and flags, placing
 * flags, fixing routes by hand, and dragging ends from jack to jack. The tests start from four
 * devices on one page, unless they load a scene of their own, and draw their wires with the
 * ordinary wire action. The flags of a cable are expected to act as one, and a drag may push
 * another wire to the jack that it leaves.
 */
import { beforeEach, expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import type { DevicePort, SchematicDevice, SchematicLink } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { isDirty } from "../../store/services/sceneRevisions";
import { schematicLayoutContext } from "../model/devices/deviceLookups";
import { portMovesFit } from "../model/wires/portMoves";

const store = editorStore.getState;
const links = () => store().scene.schematic?.links ?? [];
const linkById = (id: string) => links().find((link) => link.id === id) as SchematicLink;

beforeEach(() => {
  const devices = [
    roleDevice("X", "switcher", { x: 42, y: 42 }),
    roleDevice("S", "source", { x: 420, y: 42 }),
    roleDevice("T", "source", { x: 420, y: 420 }),
    roleDevice("D", "display", { x: 840, y: 42 }),
  ];
  store().loadScene(sceneWithDevices(...devices));
});

/**
 * Throws with the user message when no wire comes of it, so a mistake in the set-up shows here and
 * not in a later expectation.
 */
function wire(from: ReturnType<typeof jack>, to: ReturnType<typeof jack>): string {
  const id = store().linkSchematicPorts(from, to);
  if (!id) throw new Error(store().userMessage ?? "No such jacks");
  return id;
}

test("wires that become flags together take free letters in turn, and give them back", () => {
  const ids = [
    wire(jack("S", "p1"), jack("X", "p1")),
    wire(jack("T", "p1"), jack("X", "p2")),
    wire(jack("X", "p4"), jack("D", "p1")),
  ];
  store().setSchematicLinksRenderMode(ids.slice(0, 1), "tag");
  // The first wire has A already and keeps it. The list is reversed, so the third wire is served
  // next and gets B, and the second gets C; in page order that reads A, C, B.
  store().setSchematicLinksRenderMode([...ids].reverse(), "tag");
  expect(links().map(({ tag }) => tag)).toEqual(["A", "C", "B"]);
  const { past } = store();
  // All three are flags already, so asking again adds no undo step.
  store().setSchematicLinksRenderMode(ids, "tag");
  expect(store().past).toBe(past);
  store().setSchematicLinksRenderMode(ids, "line");
  for (const link of links()) expect(link).not.toHaveProperty("tag");
});

test("a line that joined a cable of flags has the letter of the cable, also when that changes", () => {
  const ids = [
    ["p4", "p1"],
    ["p5", "p2"],
    ["p7", "p4"],
  ].map(([from = "", to = ""]) => wire(jack("X", from), jack("D", to)));
  store().setSchematicLinksRenderMode(ids.slice(1), "tag");
  // The first wire is still a line when it joins the two flags, and takes their letter all the
  // same.
  store().combineSchematicLinks(ids);
  expect(links().map(({ tag }) => tag)).toEqual(["A", "A", "A"]);
  store().setSchematicLinkTag(ids[1] ?? "", "Z");
  expect(links().map(({ tag }) => tag)).toEqual(["Z", "Z", "Z"]);
});

test("the flags of one cable are moved as one", () => {
  const pair = (from: string, to: string) => ({ from: jack("X", from), to: jack("D", to) });
  const ids = store().linkSchematicPortPairs([pair("p4", "p1"), pair("p5", "p2")], {
    asFlags: true,
  });
  const [first = ""] = ids;
  const ends = () => links().map(({ to }) => [to?.flagAt?.x, to?.flagTurnX]);
  // A turn needs a flag that has been placed, so this one changes nothing yet.
  store().setSchematicLinkFlagTurn(first, "to", 70);
  expect(ends()).toEqual([
    [undefined, undefined],
    [undefined, undefined],
  ]);
  store().setSchematicLinkFlagAt(first, "to", { x: 700, y: 84 });
  store().setSchematicLinkFlagTurn(first, "to", 770);
  expect(ends()).toEqual([
    [700, 770],
    [700, 770],
  ]);
  // Null takes the placing back, and the turn goes with it.
  store().setSchematicLinkFlagAt(first, "to", null);
  expect(ends()).toEqual([
    [undefined, undefined],
    [undefined, undefined],
  ]);
  expect(links()[0]?.from).not.toHaveProperty("flagAt");
});

test("a fixed route is the one that was drawn, until the router has the wire back", () => {
  const id = wire(jack("S", "p1"), jack("D", "p1"));
  store().setSchematicLinkManualRoute(id, true);
  const { customPoints = [] } = linkById(id);
  expect(customPoints.length).toBeGreaterThanOrEqual(2);
  // A single point makes no route, so the stored one stays.
  store().setSchematicLinksCustomPoints([{ id, points: customPoints.slice(0, 1) }]);
  expect(linkById(id).customPoints).toEqual(customPoints);
  store().setSchematicLinksCustomMidX([id], 700);
  expect(linkById(id)).toMatchObject({ manualLineRoute: true, customMidX: 700 });
  store().setSchematicLinkManualRoute(id, false);
  for (const key of ["manualLineRoute", "customPoints", "customMidX"]) {
    expect(linkById(id)).not.toHaveProperty(key);
  }
});

test("ends dragged along a device push the wires in their way to the jack that is left", () => {
  const first = wire(jack("S", "p1"), jack("X", "p1"));
  const second = wire(jack("T", "p1"), jack("X", "p2"));
  const jacks = () => [first, second].map((id) => linkById(id).to?.portId);
  // The first wire moves onto p2, which the second holds, so the second goes to the p1 that has
  // come free.
  store().reassignSchematicLinkPorts([{ linkId: first, end: "to", newPortId: "X-p2" }]);
  expect(jacks()).toEqual(["X-p2", "X-p1"]);
  // Both ends move in one call: the first wire gives up p2 and the second takes it, so neither is
  // pushed elsewhere.
  store().reassignSchematicLinkPorts([
    { linkId: first, end: "to", newPortId: "X-p3" },
    { linkId: second, end: "to", newPortId: "X-p2" },
  ]);
  expect(jacks()).toEqual(["X-p3", "X-p2"]);
});

test("dragged ends, and the wires in their way, only go to jacks that they fit", () => {
  const [camera, mixer, core] = [
    ["C", "ndi"],
    ["M", "dante"],
    ["K", "ethernet"],
  ].map(([id = "", format = ""]) => ({
    ...roleDevice(id, "source"),
    ports: [
      { id: `${id}-p1`, name: "LAN", direction: "bidirectional", signal: "network", format },
      {
        id: `${id}-p2`,
        name: "Dante",
        direction: "bidirectional",
        signal: "audio",
        format: "dante",
      },
    ] satisfies DevicePort[],
  })) as [SchematicDevice, SchematicDevice, SchematicDevice];
  store().loadScene(sceneWithDevices(camera, mixer, core, roleDevice("D", "display")));
  // The camera holds K-p1, so a drag of the mixer's wire from K-p2 to K-p1 would send the camera's
  // wire to K-p2.
  wire(jack("C", "p1"), jack("K", "p1"));
  const audio = wire(jack("M", "p1"), jack("K", "p2"));
  const video = wire(jack("D", "p3"), jack("M", "p2"));
  const fits = (linkId: string, newPortId: string, end: "from" | "to" = "to") => {
    const { schematic } = store().scene;
    const context = schematicLayoutContext(store().scene);
    return schematic && portMovesFit(schematic, [{ linkId, end, newPortId }], context);
  };
  // The camera does not speak Dante.
  expect(fits(audio, "K-p1")).toBe(false);
  // D-p1 is an HDMI input, which does not fit the Dante jack at the other end, though no wire is
  // in the way.
  expect(fits(video, "D-p1", "from")).toBe(false);
  store().removeSchematicLink(links()[0]?.id ?? "");
  // With the camera's wire gone nothing has to move to K-p2, and the mixer's own jack does fit
  // K-p1.
  expect(fits(audio, "K-p1")).toBe(true);
});

test("a flag from another page that stands in the way changes its jack there too", () => {
  const line = wire(jack("S", "p1"), jack("X", "p1"));
  const first = store().scene.schematic?.id ?? "";
  store().addSchematicDocument();
  const player = store().addSchematicDevice("legacy:source") ?? "";
  const flag = wire(jack(player, "p1"), jack("X", "p2"));
  // The drag is made on the first page, which has one record of the flag; the record on the other
  // page must follow.
  store().setActiveSchematicId(first);
  store().reassignSchematicLinkPorts([{ linkId: line, end: "to", newPortId: "X-p2" }]);
  const records = store().scene.schematicDocuments?.flatMap(({ links }) =>
    links.filter(({ id }) => id === flag),
  );
  expect(records?.map(({ to }) => to?.portId)).toEqual(["X-p1", "X-p1"]);
});

test("flags have their letters before anybody looks, and the project stays saved", () => {
  const cable = [wire(jack("X", "p4"), jack("D", "p1")), wire(jack("X", "p5"), jack("D", "p2"))];
  store().combineSchematicLinks(cable);
  // The copy keeps the change below out of the scene that the store still holds.
  const loaded = structuredClone(store().scene);
  const links = loaded.schematicDocuments?.[0]?.links ?? [];
  expect(links).toHaveLength(2);
  // As an older file has them: the wire that leads the cable is a flag, and none has a letter.
  Object.assign(links[0] ?? {}, { renderMode: "tag" });
  store().loadScene(loaded);
  expect(cable.map((id) => linkById(id)?.tag)).toEqual(["A", "A"]);
  // Letters given on loading are no edit by the user, so the project does not count as changed.
  expect(isDirty(store())).toBe(false);
  store().setSchematicLinksRenderMode(cable, "line");
  expect(cable.map((id) => linkById(id)?.tag)).toEqual([undefined, undefined]);
});
