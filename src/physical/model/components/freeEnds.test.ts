/*
 * Checks where the free end of a conduit lands when its box goes from (0, 0, 48) to (30, 5, 60).
 * Each row gives an anchor, an end before the edit and the end expected after it.
 */
import { expect, test } from "vitest";
import type {
  AnchorName,
  SceneComponent,
  SceneConnection,
  Vec3,
} from "../../../foundations/model/scene";
import { carryFreeEnds } from "./freeEnds";

const boxAt = (pos: Vec3): SceneComponent => ({
  id: "box",
  kind: "gang",
  size: { w: 4, d: 2, h: 4 },
  placement: { type: "absolute", pos },
});

test.each<[string, AnchorName, Vec3, Vec3]>([
  [
    "straight up follows sideways, and still ends at the ceiling",
    "top",
    { x: 1, y: 0, z: 120 },
    { x: 31, y: 5, z: 120 },
  ],
  ["to the left stays where it is", "left", { x: -90, y: 0, z: 48 }, { x: -90, y: 0, z: 48 }],
  ["that bends stays where it is", "top", { x: 40, y: 20, z: 120 }, { x: 40, y: 20, z: 120 }],
  ["that bends comes out of the wall", "top", { x: 40, y: 0, z: 120 }, { x: 40, y: 5, z: 120 }],
])("the free end of a conduit %s", (_, anchor, toPoint, expected) => {
  const conduit = {
    id: "c",
    kind: "conduit",
    from: { component: "box", anchor },
    toPoint,
  } as SceneConnection;
  // Both drawings share one conduit record, so its end counts as untouched by the edit and may be
  // carried.
  const before = { components: [boxAt({ x: 0, y: 0, z: 48 })], connections: [conduit] };
  const after = { components: [boxAt({ x: 30, y: 5, z: 60 })], connections: [conduit] };
  carryFreeEnds(before, after);
  expect(after.connections[0]?.toPoint).toEqual(expected);
  // The moved end belongs to a copy; the shared record keeps its own point.
  expect(conduit.toPoint).toBe(toPoint);
});
