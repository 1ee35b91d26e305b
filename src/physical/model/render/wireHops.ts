import type { LineJump } from "../../../foundations/model/geometry/paths";
import type { UvPoint } from "../../../foundations/model/scene";

const HOP_RADIUS = 0.4;
const TOUCH = 0.0001;
const MOST_HOPS = 32;

interface HoppedLine {
  points: UvPoint[];
  jumps: LineJump[];
}

/**
 * Where a level run crosses an upright one of another line, it hops over it:
 *
 *            │
 *   ───────╭─┼─╮───────
 *            │
 *
 * Under a hop the line gets two points more, so that readers without hops still see a straight run.
 */
export function addCrossingHops(lines: readonly UvPoint[][]): HoppedLine[] {
  return lines.map((line) => {
    const others = lines.filter((other) => other !== line);
    const upright = others.flatMap((other) => runsOf(other).filter(isUpright));
    const hopped: HoppedLine = { points: [...line], jumps: [] };
    while (hopped.jumps.length < MOST_HOPS && addHop(hopped, upright));
    return hopped;
  });
}

interface Run {
  from: UvPoint;
  to: UvPoint;
}

function runsOf(points: readonly UvPoint[]): Run[] {
  return points.flatMap((to, i) => {
    const from = points[i - 1];
    return from ? [{ from, to }] : [];
  });
}

function isUpright({ from, to }: Run): boolean {
  return Math.abs(to.u - from.u) < TOUCH && Math.abs(to.v - from.v) > TOUCH;
}

function isLevel({ from, to }: Run): boolean {
  return Math.abs(to.v - from.v) < TOUCH && Math.abs(to.u - from.u) > TOUCH;
}

/** Adds the first hop that fits; false when there is none. */
function addHop({ points, jumps }: HoppedLine, upright: readonly Run[]): boolean {
  for (const [i, run] of runsOf(points).entries()) {
    const { from, to } = run;
    if (!isLevel(run)) continue;
    const v = from.v;
    const forward = Math.sign(to.u - from.u);
    const u = upright
      .filter((other) => isBetween(v, other.from.v, other.to.v))
      .map((other) => other.from.u)
      .filter((at) => isBetween(at, from.u, to.u))
      .sort((a, b) => (b - a) * forward)
      .find((at) => isBetween(at, from.u, to.u, HOP_RADIUS));
    if (u === undefined) continue;
    const gap = HOP_RADIUS * forward;
    points.splice(i + 1, 0, { u: u - gap, v }, { u: u + gap, v });
    jumps.push({ u, v, r: HOP_RADIUS });
    return true;
  }
  return false;
}

/** Whether a value lies inside a range, with some room on both sides. */
function isBetween(value: number, a: number, b: number, room = 0): boolean {
  return value - room > Math.min(a, b) + TOUCH && value + room < Math.max(a, b) - TOUCH;
}
