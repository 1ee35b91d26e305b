import { beforeEach, expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import type { SchematicLink } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";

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
  store().setSchematicLinksRenderMode([...ids].reverse(), "tag");
  expect(links().map(({ tag }) => tag)).toEqual(["A", "C", "B"]);
  const { past } = store();
  store().setSchematicLinksRenderMode(ids, "tag");
  expect(store().past).toBe(past);
  store().setSchematicLinksRenderMode(ids, "line");
  for (const link of links()) expect(link).not.toHaveProperty("tag");
});

test("the flags of one cable are moved as one", () => {
  const pair = (from: string, to: string) => ({ from: jack("X", from), to: jack("D", to) });
  const ids = store().linkSchematicPortPairs([pair("p4", "p1"), pair("p5", "p2")], {
    asFlags: true,
  });
  const [first = ""] = ids;
  const ends = () => links().map(({ to }) => [to?.flagAt?.x, to?.flagTurnX]);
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
  store().reassignSchematicLinkPorts([{ linkId: first, end: "to", newPortId: "X-p2" }]);
  expect(jacks()).toEqual(["X-p2", "X-p1"]);
  store().reassignSchematicLinkPorts([
    { linkId: first, end: "to", newPortId: "X-p3" },
    { linkId: second, end: "to", newPortId: "X-p2" },
  ]);
  expect(jacks()).toEqual(["X-p3", "X-p2"]);
});

test("a flag from another page that stands in the way changes its jack there too", () => {
  const line = wire(jack("S", "p1"), jack("X", "p1"));
  const first = store().scene.schematic?.id ?? "";
  store().addSchematicDocument();
  const player = store().addSchematicDevice("legacy:source") ?? "";
  const flag = wire(jack(player, "p1"), jack("X", "p2"));
  store().setActiveSchematicId(first);
  store().reassignSchematicLinkPorts([{ linkId: line, end: "to", newPortId: "X-p2" }]);
  const records = store().scene.schematicDocuments?.flatMap(({ links }) =>
    links.filter(({ id }) => id === flag),
  );
  expect(records?.map(({ to }) => to?.portId)).toEqual(["X-p1", "X-p1"]);
});

test("letters that follow from the drawing are set without an undo step", () => {
  const id = wire(jack("S", "p1"), jack("D", "p1"));
  const { past } = store();
  store().syncSchematicFlagTags([id]);
  expect(linkById(id)).toMatchObject({ renderMode: "line", tag: "A" });
  const { scene } = store();
  store().syncSchematicFlagTags([id]);
  expect(store().scene).toBe(scene);
  store().syncSchematicFlagTags([]);
  expect(linkById(id)).not.toHaveProperty("tag");
  expect(store().past).toBe(past);
});
