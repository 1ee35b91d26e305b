import {
  normalizeAngle,
  rotateAboutPoint,
} from "../../../foundations/model/geometry/planeGeometry";
import type { AnchorName, SceneComponent, Size, Vec3 } from "../../../foundations/model/scene";

/**
 * The room as the physical views see it, in inches:
 *
 *   z  up, 0 is the finished floor
 *   │
 *   └── x  along the wall, to the right in an elevation
 *    ╲
 *     y  out of the wall, 0 is its face
 */
export interface SceneBox {
  center: Vec3;
  size: Size;
  min: Vec3;
  max: Vec3;
  /** What stands there is turned: its front looks to this end of the wall. */
  facing?: WallEnd;
}

export type WallEnd = NonNullable<SceneComponent["sideways"]>;

export const origin: Readonly<Vec3> = { x: 0, y: 0, z: 0 };

export function makeBox(center: Vec3, size: Size): SceneBox {
  const half = { x: size.w / 2, y: size.d / 2, z: size.h / 2 };
  return {
    center: { ...center },
    size: { ...size },
    min: subtractVec3(center, half),
    max: addVec3(center, half),
  };
}

export function isSameSize(a: Size, b: Size): boolean {
  return a.w === b.w && a.d === b.d && a.h === b.h;
}

/** That of a display when it hangs upright, and when it is put back */
export function turnedSize({ w, d, h }: Size): Size {
  return { w: h, d, h: w };
}

/** A panel is as large as its rack units, and a drawn module as its pieces: not as the device. */
export function hasBodyOfDevice({
  kind,
  modulePieces = [],
}: Pick<SceneComponent, "kind" | "modulePieces">): boolean {
  return kind !== "rackItem" && modulePieces.length === 0;
}

/** As large as it is when it doesn't hang upright: that is no matter of its model. */
export function sizeOfBody({ size, portrait }: Pick<SceneComponent, "size" | "portrait">): Size {
  return portrait ? turnedSize(size) : { ...size };
}

/** A box with more room on all sides. It keeps the centre and size of what stands in it. */
export function growSceneBox(box: SceneBox, margin: number): SceneBox {
  const reach = { x: margin, y: margin, z: margin };
  return { ...box, min: subtractVec3(box.min, reach), max: addVec3(box.max, reach) };
}

// ── Points ───────────────────────────────────────────────────────────────────

export function addVec3(a: Vec3, b: Vec3): Vec3 {
  return { x: a.x + b.x, y: a.y + b.y, z: a.z + b.z };
}

export function subtractVec3(a: Vec3, b: Vec3): Vec3 {
  return { x: a.x - b.x, y: a.y - b.y, z: a.z - b.z };
}

export function scaleVec3(a: Vec3, factor: number): Vec3 {
  return { x: a.x * factor, y: a.y * factor, z: a.z * factor };
}

export function nearlyEqual(a: number, b: number): boolean {
  return Math.abs(a - b) < 1e-4;
}

export function isSamePlace(a: Vec3, b: Vec3): boolean {
  return a.x === b.x && a.y === b.y && a.z === b.z;
}

export function isNearlySamePlace(a: Vec3, b: Vec3): boolean {
  return nearlyEqual(a.x, b.x) && nearlyEqual(a.y, b.y) && nearlyEqual(a.z, b.z);
}

export function isZeroVec3(a: Vec3): boolean {
  return a.x === 0 && a.y === 0 && a.z === 0;
}

// ── Anchors ──────────────────────────────────────────────────────────────────

/** Which way an anchor lies from the centre of its box; -1, 0 or 1 along each axis. */
const ANCHOR_SIDES: Record<AnchorName, Vec3> = {
  center: { x: 0, y: 0, z: 0 },
  top: { x: 0, y: 0, z: 1 },
  bottom: { x: 0, y: 0, z: -1 },
  left: { x: -1, y: 0, z: 0 },
  right: { x: 1, y: 0, z: 0 },
  front: { x: 0, y: 1, z: 0 },
  back: { x: 0, y: -1, z: 0 },
  topFront: { x: 0, y: 1, z: 1 },
  topBack: { x: 0, y: -1, z: 1 },
  bottomFront: { x: 0, y: 1, z: -1 },
  bottomBack: { x: 0, y: -1, z: -1 },
};

export const anchorKinds = Object.keys(ANCHOR_SIDES) as AnchorName[];

/** Where a conduit may leave a component. */
export const anchorSideOptions: readonly { value: AnchorName; label: string }[] = [
  { value: "top", label: "Top" },
  { value: "bottom", label: "Bottom" },
  { value: "left", label: "Left" },
  { value: "right", label: "Right" },
  { value: "front", label: "Front (out of wall)" },
  { value: "back", label: "Back (into wall)" },
];

/** The same for a box that may be seen from its side */
export function anchorSide(anchor: AnchorName, facing: WallEnd | undefined): Vec3 {
  return quarterTurn(ANCHOR_SIDES[anchor], facing);
}

export function anchorPoint(box: SceneBox, anchor: AnchorName): Vec3 {
  const side = anchorSide(anchor, box.facing);
  const along = (axis: "x" | "y" | "z") => {
    if (side[axis] === 0) return box.center[axis];
    return side[axis] > 0 ? box.max[axis] : box.min[axis];
  };
  return { x: along("x"), y: along("y"), z: along("z") };
}

/** The direction out of the face that an anchor lies on. Edges belong to the top or bottom. */
export function faceNormal(anchor: AnchorName): Vec3 {
  const side = ANCHOR_SIDES[anchor];
  return side.z === 0 ? { ...side } : { x: 0, y: 0, z: side.z };
}

export function isFrontOrBackAnchor(anchor: AnchorName): boolean {
  return ANCHOR_SIDES[anchor].y !== 0;
}

// ── Turns in plan ────────────────────────────────────────────────────────────

/** Components turn in steps of 45 degrees unless the user turns them freely. */
export function snapAngle(deg: number, free: boolean): number {
  return normalizeAngle(free ? deg : Math.round(deg / 45) * 45);
}

/** What looks out of the wall looks to this end of it instead, if one is given. */
export function quarterTurn({ x, y, z }: Vec3, facing: WallEnd | undefined): Vec3 {
  if (!facing) return { x, y, z };
  return facing === "right" ? { x: y, y: -x, z } : { x: -y, y: x, z };
}

export function rotatePointInPlan(point: Vec3, center: Vec3, deg: number): Vec3 {
  if (deg === 0) return { ...point };
  const { u, v } = rotateAboutPoint(point.x, point.y, center.x, center.y, deg);
  return { x: u, y: v, z: point.z };
}

export function rotateDirectionInPlan(direction: Vec3, deg: number): Vec3 {
  return rotatePointInPlan(direction, origin, deg);
}

// ── Paths ────────────────────────────────────────────────────────────────────

/** The path without repeated points and without points on a straight run along an axis. */
export function simplifyPath(points: readonly Vec3[]): Vec3[] {
  const distinct: Vec3[] = [];
  for (const point of points) {
    const last = distinct.at(-1);
    if (!last || !isNearlySamePlace(last, point)) distinct.push(point);
  }
  if (distinct.length <= 2) return distinct;

  const kept: Vec3[] = [];
  distinct.forEach((point, i) => {
    const previous = kept.at(-1);
    const next = distinct[i + 1];
    if (!previous || !next || !isOnAxisRun(previous, point, next)) kept.push(point);
  });
  return kept;
}

function isOnAxisRun(a: Vec3, b: Vec3, c: Vec3): boolean {
  const agrees = (axis: "x" | "y" | "z") =>
    nearlyEqual(a[axis], b[axis]) && nearlyEqual(b[axis], c[axis]);
  return Number(agrees("x")) + Number(agrees("y")) + Number(agrees("z")) >= 2;
}
