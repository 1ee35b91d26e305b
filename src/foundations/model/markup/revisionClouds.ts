import { clamp } from "../geometry/clamp";
import type { CloudArc } from "../geometry/paths";
import type { UvPoint } from "../scene";

interface CloudBump extends CloudArc {
  /** Half the distance from `a` to `b`. */
  r: number;
}

const MOST_BUMPS = 48;
/** In a drawing, narrower clouds are as small as on paper. */
const WIDEST_PAPER_CLOUD = 4;

/** Outward bumps along the four sides of a box, all of about the same size. */
export function cloudBumps(
  x: number,
  y: number,
  w: number,
  h: number,
  isOnPaper = false,
): CloudBump[] {
  const width = Math.max(Math.abs(w), 0.01);
  const height = Math.max(Math.abs(h), 0.01);
  const [across, up] = bumpCounts(width, height, isOnPaper || width <= WIDEST_PAPER_CLOUD);
  const corners = [
    { u: x, v: y },
    { u: x + width, v: y },
    { u: x + width, v: y + height },
    { u: x, v: y + height },
  ] as const;
  return [
    ...bumpsAlong(corners[0], corners[1], across),
    ...bumpsAlong(corners[1], corners[2], up),
    ...bumpsAlong(corners[2], corners[3], across),
    ...bumpsAlong(corners[3], corners[0], up),
  ];
}

/** The counts whose bumps differ least between the sides and come nearest to the wanted size. */
function bumpCounts(
  width: number,
  height: number,
  isOnPaper: boolean,
): [across: number, up: number] {
  const shorter = Math.min(width, height);
  const wanted = Math.max(shorter / 4, Math.min(shorter, isOnPaper ? 0.35 : 18));
  const most = (length: number) =>
    clamp(Math.ceil(length / Math.max(0.45 * wanted, 0.01)), 1, MOST_BUMPS);
  let best: [number, number] = [1, 1];
  let least = Number.POSITIVE_INFINITY;
  for (let across = 1; across <= most(width); across++) {
    for (let up = 1; up <= most(height); up++) {
      const [wide, high] = [width / across, height / up];
      const cost = Math.abs(wide - high) + 0.15 * Math.abs((wide + high) / 2 - wanted);
      if (cost >= least) continue;
      least = cost;
      best = [across, up];
    }
  }
  return best;
}

/** Bumps to the right of the way: outward on a box that is walked round counter-clockwise. */
function bumpsAlong(from: UvPoint, to: UvPoint, count: number): CloudBump[] {
  const at = (i: number) => ({
    u: from.u + ((to.u - from.u) * i) / count,
    v: from.v + ((to.v - from.v) * i) / count,
  });
  return Array.from({ length: count }, (_, i) => {
    const [a, b] = [at(i), at(i + 1)];
    const [halfU, halfV] = [(b.u - a.u) / 2, (b.v - a.v) / 2];
    const crown = { u: (a.u + b.u) / 2 + halfV, v: (a.v + b.v) / 2 - halfU };
    return { a, b, r: Math.hypot(halfU, halfV), crown };
  });
}

/** The cloud as a polygon, for its extent and for readers that know no bumps. */
export function cloudOutline(bumps: readonly CloudBump[]): UvPoint[] {
  return bumps.flatMap(({ a, b, crown }, index) => {
    const middle = { u: (a.u + b.u) / 2, v: (a.v + b.v) / 2 };
    const samples = Array.from({ length: 7 }, (_, k) => {
      const [cos, sin] = [Math.cos((Math.PI * k) / 6), Math.sin((Math.PI * k) / 6)];
      return {
        u: middle.u + cos * (a.u - middle.u) + sin * (crown.u - middle.u),
        v: middle.v + cos * (a.v - middle.v) + sin * (crown.v - middle.v),
      };
    });
    return index === 0 ? samples : samples.slice(1);
  });
}

interface DegreeArc {
  cx: number;
  cy: number;
  r: number;
  /** Degrees from 0 up to 360; the arc runs counter-clockwise from start to end. */
  start: number;
  end: number;
}

export function cloudBumpArc({ a, b, crown, r }: CloudBump): DegreeArc | null {
  if (!(r > 0)) return null;
  const [cx, cy] = [(a.u + b.u) / 2, (a.v + b.v) / 2];
  const angleOf = (p: UvPoint) => ((Math.atan2(p.v - cy, p.u - cx) * 180) / Math.PI + 360) % 360;
  const [atA, atB, atCrown] = [angleOf(a), angleOf(b), angleOf(crown)];
  const crownFollowsA =
    atA <= atB ? atA <= atCrown && atCrown <= atB : atCrown >= atA || atCrown <= atB;
  const [start, end] = crownFollowsA ? [atA, atB] : [atB, atA];
  return { cx, cy, r, start, end };
}
