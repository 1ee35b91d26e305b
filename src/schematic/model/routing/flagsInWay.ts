import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import type { Id, Point } from "../../../foundations/model/scene";
import { gridCeil, gridFloor } from "../geometry/schematicGrid";
import { AreaColumns } from "./areaColumns";
import { type Area, areaBetween, extentOf, grownBy, overlaps } from "./areas";
import type { CrowdedGap } from "./crowdedGaps";
import type { LaidWire } from "./nudging/wireNudging";

/**
 * Flags stand for wires that are not drawn. A wire through a flag reads as if it ended there, so the
 * others go round it. Where a gap has no room for that, they cross its stub.
 *
 *          │                          │
 *   ●──────┼──┤ A ▷   and not   ●─────┼┤ A ▷ │
 */
export interface FlagInWay {
  /** Of its wire. */
  id: Id;
  body: Area;
  /** On its stub: a wire that has to cross this keeps clear of them. */
  labels: readonly Area[];
  /** Its stub and its branches. */
  lines: readonly (readonly Point[])[];
}

const MARGIN = 4;

export const flagBody = oncePerRecord(({ body }: FlagInWay) => onGrid(grownBy(MARGIN, body)));

export const flagLabels = oncePerRecord(({ labels }: FlagInWay) => labels.map(onGrid));

/** Wires may run along the border. */
function onGrid({ x0, y0, x1, y1 }: Area): Area {
  return { x0: gridFloor(x0), y0: gridFloor(y0), x1: gridCeil(x1), y1: gridCeil(y1) };
}

/** The flag up to its jack. One that the user moved may have a stub right across the page. */
const wholeFlag = oncePerRecord((flag: FlagInWay): Area => {
  const body = flagBody(flag);
  const [stub = []] = flag.lines;
  if (stub.length > 2) return body;
  const { x0, x1 } = extentOf([body, ...stub.map(({ x }) => ({ ...body, x0: x, x1: x }))]);
  return { ...body, x0, x1 };
});

/** Needed beside a flag so that wires can go round it. */
const ROOM_BEYOND = 56;

export function flagObstacles(flags: readonly FlagInWay[], devices: readonly Area[]): Area[] {
  if (flags.length === 0) return [];
  const taken = new AreaColumns(devices);
  const rightward = new AreaColumns(flags.filter((flag) => !isTipAtLeft(flag)).map(flagBody));
  const leftward = new AreaColumns(flags.filter(isTipAtLeft).map(flagBody));
  return flags.map((flag) => {
    const body = flagBody(flag);
    const whole = wholeFlag(flag);
    const isAtLeft = isTipAtLeft(flag);
    const y0 = whole.y0 - ROOM_BEYOND;
    const y1 = whole.y1 + ROOM_BEYOND;
    const beyond = isAtLeft
      ? { x0: whole.x0 - ROOM_BEYOND, y0, x1: whole.x0, y1 }
      : { x0: whole.x1, y0, x1: whole.x1 + ROOM_BEYOND, y1 };
    const facing = isAtLeft ? rightward : leftward;
    return taken.overlap(beyond) || facing.overlap(beyond) ? body : whole;
  });
}

function isTipAtLeft({ body, lines: [stub] }: FlagInWay): boolean {
  return body.x0 < (stub?.[0]?.x ?? body.x0);
}

/** Stubs take room as hand-made routes do. */
export const flagLines = oncePerRecord(({ id, lines }: FlagInWay): LaidWire[] =>
  lines.map((points) => ({ wire: { key: id, fixed: points, reach: 0 }, points })),
);

// ── Flags without room ───────────────────────────────────────────────────────

interface LaidPage {
  devices: readonly Area[];
  wires: readonly { id: Id; path: readonly Point[] }[];
}

/** Where a gap is too narrow for a flag, it lies over a device or another flag, or under a wire. */
export function gapsWithoutRoomForFlags(
  flags: readonly FlagInWay[],
  { devices, wires }: LaidPage,
): CrowdedGap[] {
  if (flags.length === 0) return [];
  const bodies = flags.map(({ body }) => body);
  const laid = new AreaColumns([
    ...bodies,
    ...devices,
    ...wires.flatMap(({ path }) => runAreas(path)),
  ]);
  return flags.flatMap((flag) => {
    // Most have room.
    if (!laid.overlap(flag.body, [flag.body])) return [];
    const isOver = (area: Area) => overlaps(area, flag.body);
    const others = [
      ...flags.filter((other) => other !== flag && isOver(other.body)),
      ...wires.filter(({ path }) => runAreas(path).some(isOver)),
    ];
    const depth = others.length + Number(devices.some(isOver)) + 1;
    const ids = [...new Set([flag.id, ...others.map(({ id }) => id)])].sort();
    const key = `flag ${ids.join(" ")}`;
    return { key, depth, lanes: depth - 1, wires: ids, flagOf: flag.id };
  });
}

const runAreas = oncePerRecord((path: readonly Point[]): Area[] =>
  path.slice(1).map((point, i) => areaBetween(path[i] as Point, point)),
);
