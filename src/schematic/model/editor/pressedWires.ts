import { distanceToSegment } from "../../../foundations/model/geometry/planeGeometry";
import type { Id, Point } from "../../../foundations/model/scene";
import type { PillPose } from "../drawing/cableLabels";
import type { DrawnWires } from "../drawing/drawnWires";
import type { DrawnFlag } from "../drawing/flags/flagGroups";
import { pillArea, pillHeight, placedLabels, showsLabels } from "../drawing/labelPlaces";
import { lineId, portableId } from "../drawing/pieceIds";
import type { WireLayout } from "../drawing/wireLayout";
import type { PageGeometry } from "../geometry/pageGeometry";
import type { RouteSegment } from "../geometry/routePoints";
import { holds } from "../routing/areas";
import type { EndName } from "../wires/wireEnds";

/**
 * Which wire a press means. Wires may lie closer together than they are wide for the pointer: the
 * topmost one is just any of those under it.
 */

interface PageWires {
  geometry: PageGeometry;
  wires: DrawnWires;
}

/** The wire whose number is at a point; with its flag, if it stands on one. */
export function numberAt(
  point: Point,
  { geometry, wires }: PageWires,
): { linkId: Id; flag?: DrawnFlag } | null {
  if (!showsLabels(wires)) return null;
  const isHere = (pose: PillPose | null | undefined) => pose && holds(pillArea(pose), point);
  // Those of flags are drawn over the others.
  const flag = wires.flags.findLast(
    ({ pill, members }) => isHere(pill) || members.some((member) => isHere(member.pill)),
  );
  if (flag) return { linkId: flag.link.id, flag };
  const labels = placedLabels(geometry, wires).findLast(({ poses }) => poses.some(isHere));
  return labels ? { linkId: labels.layout.link.id } : null;
}

/** The wire that runs nearest to a point; of several on one line, the one that the pointer met. */
export function nearestWire(point: Point, metId: Id, { geometry, wires }: PageWires): Id {
  const distanceTo = (id: Id) => {
    const { routes } = wires;
    return distanceToRoute(point, routes.get(lineId(id)) ?? routes.get(portableId(id)) ?? []);
  };
  let nearest = metId;
  let shortest = distanceTo(metId);
  // A flag has no route: whatever runs beside it is not meant.
  if (shortest === Number.POSITIVE_INFINITY) return metId;
  for (const { id } of geometry.links) {
    const distance = distanceTo(id);
    if (distance >= shortest) continue;
    nearest = id;
    shortest = distance;
  }
  return nearest;
}

function distanceToRoute({ x: u, y: v }: Point, route: readonly Point[]): number {
  const distances = route.slice(1).map((b, i) => {
    const a = route[i] as Point;
    return distanceToSegment({ u, v }, { u: a.x, v: a.y }, { u: b.x, v: b.y });
  });
  return Math.min(...distances);
}

// ── By what a selected wire is dragged ───────────────────────────────────────

/** A run between two bends, or the level one at a jack, which takes that end of the wire along */
export type WireHandle = Pick<RouteSegment, "kind" | "x0" | "y0" | "x1" | "y1"> &
  ({ segment: RouteSegment } | { end: EndName });

/** The runs of a cable are dragged on the wire that the others follow. */
export function wireHandles({
  link,
  combined,
  segments,
  fromHoriz,
  toHoriz,
}: WireLayout): WireHandle[] {
  const follows = combined !== undefined && combined.leadLinkId !== link.id;
  const runs = follows ? [] : segments.filter(({ isPinStub }) => !isPinStub);
  const ends = [
    { end: "from", run: fromHoriz },
    { end: "to", run: toHoriz },
  ] as const;
  return [
    ...runs.map((segment) => ({ ...segment, segment })),
    ...ends.flatMap(({ end, run }) => {
      return run ? { end, kind: "h" as const, x0: run.x0, x1: run.x1, y0: run.y, y1: run.y } : [];
    }),
  ];
}

/** A number is as high as this, and its run is dragged by it too. */
export const handleWidth = pillHeight;

export function wireHandleAt(point: Point, layout: WireLayout): WireHandle | null {
  let nearest: WireHandle | null = null;
  let shortest = handleWidth / 2;
  for (const handle of wireHandles(layout)) {
    const { x0, y0, x1, y1 } = handle;
    const distance = distanceToRoute(point, [
      { x: x0, y: y0 },
      { x: x1, y: y1 },
    ]);
    if (distance > shortest) continue;
    nearest = handle;
    shortest = distance;
  }
  return nearest;
}
