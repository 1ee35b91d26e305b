import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { Vec3 } from "../../../foundations/model/scene";
import { makeBox, type SceneBox } from "./boxGeometry";
import { obstacleClearance } from "./conduitObstacles";

/**
 * Conduits of a plan run over the floor. They find their way as on a wall, in a room tipped over
 * onto its back: there the floor is the wall, and what leads away from the wall leads up. Tipped
 * once more, it stands as before.
 */
export function tipped({ x, y, z }: Vec3): Vec3 {
  return { x, y: z, z: y };
}

const keepBox = keepValues<SceneBox>();

/** From above, a line through a box reads as ending there, unless it runs well over or under it. */
const HEIGHT_APART = 36;

/** What a component takes on the floor, for conduits that run near its height. */
export function boxOnPlan(box: SceneBox, rotationDeg = 0): SceneBox {
  return keepBox(box, { key: "plan", inputs: [rotationDeg] }, () => {
    const angle = (rotationDeg * Math.PI) / 180;
    const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
    const { w, d, h } = box.size;
    const near = h + 2 * (HEIGHT_APART - obstacleClearance);
    return makeBox(tipped(box.center), { w: w * cos + d * sin, h: w * sin + d * cos, d: near });
  });
}
