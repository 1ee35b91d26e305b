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
  ["to the left follows up", "left", { x: -90, y: 0, z: 48 }, { x: -90, y: 5, z: 60 }],
  ["that bends stays where it is", "top", { x: 40, y: 20, z: 120 }, { x: 40, y: 20, z: 120 }],
  ["that bends comes out of the wall", "top", { x: 40, y: 0, z: 120 }, { x: 40, y: 5, z: 120 }],
])("the free end of a conduit %s", (_, anchor, toPoint, expected) => {
  const conduit = {
    id: "c",
    kind: "conduit",
    from: { component: "box", anchor },
    toPoint,
  } as SceneConnection;
  const before = { components: [boxAt({ x: 0, y: 0, z: 48 })], connections: [conduit] };
  const after = { components: [boxAt({ x: 30, y: 5, z: 60 })], connections: [conduit] };
  carryFreeEnds(before, after);
  expect(after.connections[0]?.toPoint).toEqual(expected);
  expect(conduit.toPoint).toBe(toPoint);
});

test.each([
  ["among the things that moved with its box goes along", { x: 40, y: 30, z: 18 }, 63],
  ["beside them stays", { x: 40, y: 90, z: 18 }, 90],
])("on a plan, the free end of a bent conduit %s", (_, toPoint, expected) => {
  const from = { component: "box", anchor: "front" } as const;
  const connections: SceneConnection[] = [{ id: "c", kind: "conduit", from, toPoint }];
  const room = { ...boxAt({ x: 0, y: 30, z: 0 }), id: "room", size: { w: 100, d: 60, h: 1 } };
  const other = { ...boxAt({ x: 300, y: 0, z: 18 }), id: "other" };
  const drawing = (by: number) => ({
    components: [boxAt({ x: 0, y: by, z: 18 }), moved(room, by), other],
    connections,
  });
  const after = drawing(33);
  carryFreeEnds(drawing(0), after, { isPlan: true });
  expect(after.connections[0]?.toPoint?.y).toBe(expected);
});

function moved(item: SceneComponent, by: number): SceneComponent {
  if (item.placement.type !== "absolute") return item;
  const { pos } = item.placement;
  return { ...item, placement: { type: "absolute", pos: { ...pos, y: pos.y + by } } };
}

test("on a plan, conduits from a side wall follow along it", () => {
  const turned = (y: number) => ({ ...boxAt({ x: 120, y, z: 18 }), rotationDeg: 90 });
  const from = { component: "box", anchor: "front" } as const;
  const ends = [-1.5, 40].map((y) => ({ x: 60, y, z: 18 }));
  const connections = ends.map(
    (toPoint, i): SceneConnection => ({ id: `c${i}`, kind: "conduit", from, toPoint }),
  );
  const after = { components: [turned(10)], connections };
  carryFreeEnds({ components: [turned(0)], connections }, after, { isPlan: true });
  expect(after.connections.map(({ toPoint }) => toPoint?.y)).toEqual([8.5, 40]);
});
