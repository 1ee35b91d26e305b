import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { Vec3 } from "../../../foundations/model/scene";
import { makeBox, type SceneBox } from "./boxGeometry";
import { type RouteOptions, routeConnection } from "./conduitRoutes";

/**
 * Conduits of a plan run over the floor. They find their way as on a wall, in a room tipped over
 * onto its back: there the floor is the wall, and what leads away from the wall leads up.
 */
export function routeOnPlan(a: Vec3, b: Vec3, options: RouteOptions): Vec3[] {
  const { fromDir, toDir } = options;
  const directions = { fromDir: tipped(fromDir), ...(toDir && { toDir: tipped(toDir) }) };
  return routeConnection(tipped(a), tipped(b), { ...options, ...directions }).map(tipped);
}

function tipped({ x, y, z }: Vec3): Vec3 {
  return { x, y: z, z: y };
}

const keepBox = keepValues<SceneBox>();

/** What a component takes on the floor. From above nobody sees that a conduit runs over or under it. */
export function boxOnPlan(box: SceneBox, rotationDeg = 0): SceneBox {
  return keepBox(box, { key: "plan", inputs: [rotationDeg] }, () => {
    const angle = (rotationDeg * Math.PI) / 180;
    const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
    const { w, d } = box.size;
    const size = { w: w * cos + d * sin, h: w * sin + d * cos, d: Number.POSITIVE_INFINITY };
    return makeBox({ ...tipped(box.center), y: 0 }, size);
  });
}
