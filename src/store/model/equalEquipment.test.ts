/*
 * Puts the same loudspeaker model on the schematic and on the wall, places one of them on the
 * other drawing, and checks whether the last device and a component there become one. Each row
 * gives the names on both sides and the index of the component to be tied, or undefined. Both
 * directions must agree, so each runs in a project of its own.
 */
import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../editorStore";

const store = editorStore.getState;
const devices = () => store().scene.schematic?.devices ?? [];
const links = () => devices().map(({ elevationComponentId }) => elevationComponentId);
const loudspeaker = "jbl-control-26ct";

beforeEach(() => store().newProject());

/** Loudspeakers on the schematic and on the wall, each with its name */
function equalLoudspeakers(refIds: readonly string[], labels: readonly string[]) {
  const ids = refIds.map((refId) => {
    const id = store().addSchematicDevice(loudspeaker) ?? "";
    store().updateSchematicDevice(id, { refId });
    return id;
  });
  store().setActiveView("elevation");
  const onWall = labels.map((label) => {
    const id = store().addComponentFromPart(loudspeaker) ?? "";
    store().updateComponent(id, { label });
    return id;
  });
  return { ids, onWall };
}

test.each([
  ["the only one", ["SPK-R"], ["Right"], 0],
  ["the one of its name", ["SPK-L", "SPK-R"], ["", "SPK-R"], 1],
  ["none of two", ["SPK-L", "SPK-R"], ["", ""], undefined],
  ["not the one that is called SPK-L", ["SPK-L", "SPK-R"], ["SPK-L"], undefined],
])("SPK-R that is placed on the wall is %s there", (_, refIds, labels, expected) => {
  for (const placed of ["device", "component"]) {
    store().newProject();
    const { ids, onWall } = equalLoudspeakers(refIds, labels);
    expect(links().filter(Boolean)).toEqual([]);
    // Where no tie is expected, the first component is tried and must not become that of the last
    // device: of two nameless ones either could be meant, and the one called SPK-L is the other
    // device's.
    const component = onWall[expected ?? 0] ?? "";
    if (placed === "device") store().placeSchematicOnElevation(ids.at(-1) ?? "");
    else store().placeComponentOnSchematic(component);
    const isOne = devices()[ids.length - 1]?.elevationComponentId === component;
    expect(isOne).toBe(expected !== undefined);
    const shown = devices().map(({ refId }) => refId);
    expect(shown.slice(0, ids.length)).toEqual(refIds);
  }
});
