/*
 * Tests which device ids stand beside the names of components, both in the map from
 * componentRefIds and in the labels drawn with it. A shared helper builds a wall of three
 * amplifiers, each tied to a device on one schematic page. Most tests then alter that scene, by
 * moving a device, marking plans or renaming components, before they read the ids. Another helper
 * renders the elevation and returns the label texts.
 */
import { expect, test } from "vitest";
import { drawnScene } from "../../../../tests/fixtures/drawnScene";
import type {
  PlanDocument,
  Scene,
  SceneComponent,
  SchematicDocument,
} from "../../../foundations/model/scene";
import { renderSceneView } from "../../../physical/model/render/renderScene";
import { elevationVersions } from "../../../physical/model/walls/wallElevations";
import { componentRefIds } from "./componentRefIds";

/**
 * Without a label of its own, an amplifier is called by make and model, so "a" and "b" read alike.
 */
const amplifier = (id: string, x: number, label?: string): SceneComponent => ({
  id,
  kind: "generic",
  make: "Extron",
  model: "XPA 1002",
  label: label ?? "Extron XPA 1002",
  size: { w: 9, d: 8, h: 2 },
  placement: { type: "absolute", pos: { x, y: 4, z: 40 } },
});

/**
 * A position without a typed id leaves its device to be counted, as in AMP-1.
 */
function sceneOf(refIds: readonly (string | undefined)[]): Scene {
  const components = [amplifier("a", 0), amplifier("b", 100), amplifier("c", 200, "Spare")];
  const devices = ["a", "b", "c"].map((id, i) => {
    return { id: `device-${id}`, role: "amplifier", refId: refIds[i], elevationComponentId: id };
  });
  const page = { id: "page", devices, links: [] } as unknown as SchematicDocument;
  const wall = { id: "wall", name: "Wall", tag: "A", components, connections: [], versions: [] };
  const elevation = { ...wall, currentVersionId: "" };
  // componentRefIds reads the components of a wall through elevationVersions, so the record is
  // loaded there first.
  elevationVersions.load(elevation);
  return drawnScene("elevation", components, {
    schematicDocuments: [page],
    wallElevations: [elevation],
    activeWallElevationId: "wall",
  });
}

/**
 * Takes only labels that have an owner. Passing another map shows how the drawing reacts to ids
 * that are missing.
 */
function namesIn(scene: Scene, refIds = componentRefIds(scene)): string[] {
  const { shapes } = renderSceneView(scene, "elevation", { refIds });
  return shapes.flatMap((shape) => (shape.kind === "label" && shape.owner ? shape.text : []));
}

test("equal products are told apart by the ids of their devices, typed names stay", () => {
  const scene = sceneOf(["AMP-7", undefined, undefined]);
  // "Spare" has a device with an id as well, but its name is unique and stays bare.
  expect(namesIn(scene)).toEqual(["Extron XPA 1002 AMP-7", "Extron XPA 1002 AMP-1", "Spare"]);
  const onWallAlone = new Map([...componentRefIds(scene)].filter(([id]) => id !== "b"));
  expect(namesIn(scene, onWallAlone).slice(0, 2)).toEqual([
    "Extron XPA 1002 AMP-7",
    "Extron XPA 1002",
  ]);
});

test("where pages count to the same id, a wall says which page is meant", () => {
  const scene = sceneOf([]);
  const [page] = scene.schematicDocuments ?? [];
  // Moves the second device to a page of its own. Both pages then count from AMP-1, while both
  // amplifiers still hang on one wall.
  const devices = page?.devices.splice(1, 1) ?? [];
  scene.schematicDocuments?.push({
    ...page,
    id: "foyer",
    name: "Foyer",
    devices,
  } as SchematicDocument);
  expect(namesIn(scene).slice(0, 2)).toEqual([
    "Extron XPA 1002 AMP-1 (Schematic 1)",
    "Extron XPA 1002 AMP-1 (Foyer)",
  ]);
});

test.each([
  [
    "the twin at the only marker of its wall has the id, too",
    ["first"],
    ["AMP-1", "AMP-1", undefined],
  ],
  [
    "where rooms share a wall, only the thing itself",
    ["first", "second"],
    ["AMP-1", undefined, undefined],
  ],
])("%s", (_, marked, ids) => {
  const scene = sceneOf([]);
  const [device] = scene.schematicDocuments?.[0]?.devices ?? [];
  const wallTags = marked.map((planComponentId) => ({
    wallElevationId: "wall",
    componentLinks: [{ elevComponentId: "a", planComponentId }],
  }));
  const planDocuments = [{ components: [], wallTags }] as unknown as PlanDocument[];
  // Unties the device from the wall, so "a" can get an id only through a marker that links it to
  // "first". With two markers for the wall, that link is ignored.
  Object.assign(device ?? {}, { elevationComponentId: undefined, planComponentId: "first" });
  const refIds = componentRefIds({ ...scene, planDocuments });
  expect(["first", "a", "second"].map((id) => refIds.get(id))).toEqual(ids);
});

test("a component that somebody drew, and called as its device is, says so once", () => {
  const scene = sceneOf(["LEC-1", undefined, undefined]);
  const named = { partId: "own-lectern", label: "LEC-1" };
  // All three now share the label LEC-1, which is also the typed id of the first device; only the
  // other two get an id added.
  const components = scene.components.map((component) => ({ ...component, ...named }));
  const names = namesIn({ ...scene, components }, componentRefIds(scene));
  expect(names).toEqual(["LEC-1", "LEC-1 AMP-1", "LEC-1 AMP-2"]);
});

test("panels in a rack always show the id of their device, whatever they are called", () => {
  const scene = sceneOf([]);
  for (const [i, item] of scene.components.entries()) {
    Object.assign(item, { kind: "rackItem", labelLines: [i === 0 ? "Extron XPA 1002" : "Left"] });
  }
  // The map is made by hand and leaves out "c", which therefore reads plain "Left" beside "Left
  // AMP-2".
  const refIds = new Map([
    ["a", "AMP-1"],
    ["b", "AMP-2"],
  ]);
  const { shapes } = renderSceneView(scene, "elevation", { refIds });
  const texts = shapes.flatMap((shape) => (shape.kind === "label" ? shape.text : []));
  // Other texts may be drawn too, and the order is left open.
  expect(texts).toEqual(expect.arrayContaining(["Extron XPA 1002 AMP-1", "Left AMP-2", "Left"]));
});
