import type { Point } from "../../../../foundations/model/scene";
import { outwardSign } from "../../geometry/jackSides";
import type { PageGeometry } from "../../geometry/pageGeometry";
import { schematicGrid } from "../../geometry/schematicGrid";
import { AreaColumns } from "../../routing/areaColumns";
import { type Area, areaBetween, grownBy, holds, overlaps } from "../../routing/areas";
import type { Side } from "../../wires/connectionRules";
import { blockAreas, flagAreas, pillArea } from "../labelPlaces";
import { placedWires } from "../placedWires";
import { keepWhileEqual } from "../steadyRecords";
import type { DrawnFlag } from "./flagGroups";
import { flagArea, flagGeometry, flagLayout, flagPointDefault } from "./flagLayout";

/**
 * Flags stand straight out of their jacks. Where a device or another flag covers one there, nobody
 * finds the partner of its letter: it moves to the nearest place on the paper at which it can be
 * read.
 *
 *          ┌────            ┌────
 *   ●──┤ A │         ●──┐   │
 *          │            ├ A ▷
 *          └────            └────
 */
export function readableFlags(
  flags: readonly DrawnFlag[],
  page: PageGeometry,
): readonly DrawnFlag[] {
  const taken = new AreaColumns([...page.blocks.values()].flatMap(blockAreas));
  const hidden = new Set<DrawnFlag>();
  for (const flag of flags) {
    if (!isPlaced(flag) && areOnAny(taken, flagAreas(flag))) hidden.add(flag);
    else taken.add(flagAreas(flag));
  }
  if (hidden.size === 0) return flags;

  const lines = flags.flatMap(({ members }) =>
    members.flatMap(({ branch }) => uprightRuns(branch)),
  );
  const rows = new AreaColumns(rowsOfWires(page));
  const ownRows = new Map(
    [...hidden].map((flag) => [flag, flag.members.map(({ pin }) => rowOf(pin, flag.side))]),
  );
  const jackRows = new AreaColumns([...ownRows.values()].flat());
  const { paper } = page;
  return flags.map((flag) => {
    if (!hidden.has(flag)) return flag;
    const isInLine = (body: Area) => jackRows.overlap(body, ownRows.get(flag));
    const found =
      nearestReadable(flag, { taken, rows, lines, paper, isInLine }, page) ??
      nearestReadable(flag, { taken, rows, lines, paper }, page) ??
      nearestReadable(flag, { taken, rows, lines: [], paper }, page) ??
      nearestReadable(flag, { taken, rows, lines: [] }, page) ??
      nearestReadable(flag, { taken, rows: nowhere, lines: [] }, page);
    const moved = steadyFlag(flag, found ?? flag);
    taken.add(flagAreas(moved));
    lines.push(...uprightRuns(moved.stubPoints));
    return moved;
  });
}

const nowhere = new AreaColumns([]);

/** Where wires leave their jacks, past the flags on both sides: else they find no way out. */
function rowsOfWires(page: PageGeometry): Area[] {
  return placedWires(page).flatMap(({ link, fromA, toA, fromSide, toSide }) => {
    return link.renderMode === "tag" ? [] : [rowOf(fromA, fromSide), rowOf(toA, toSide)];
  });
}

const ROW_LENGTH = 16 * schematicGrid;

function rowOf(jack: Point, side: Side): Area {
  return grownBy(1, areaBetween(jack, { x: jack.x + outwardSign(side) * ROW_LENGTH, y: jack.y }));
}

/** As wide as a line: one without width overlaps nothing that runs along it. */
function uprightRuns(points: readonly Point[]): Area[] {
  return points.slice(1).flatMap((b, i) => {
    const a = points[i] as Point;
    return a.x === b.x ? [grownBy(1, areaBetween(a, b))] : [];
  });
}

const steadyFlag = keepWhileEqual<DrawnFlag>();

/** The user may put a flag wherever it suits them. */
function isPlaced({ link, end }: DrawnFlag): boolean {
  return Boolean(link[end]?.flagAt);
}

function areOnAny(taken: AreaColumns, areas: readonly Area[]): boolean {
  return areas.some((area) => taken.overlap(area));
}

interface TakenPlaces {
  taken: AreaColumns;
  /** Stubs may cross them. */
  rows: AreaColumns;
  /** Upright wires of flags: a stub along one of them would seem to be joined to it. */
  lines: readonly Area[];
  /** What lies beside it is on no sheet. */
  paper?: Area;
  /** Whether a flag here would seem to belong to the jack of another one. */
  isInLine?: (body: Area) => boolean;
}

function nearestReadable(
  flag: DrawnFlag,
  { taken, rows, lines, paper, isInLine }: TakenPlaces,
  page: PageGeometry,
): DrawnFlag | undefined {
  const cableText = flag.pill?.text;
  for (const place of placesAround(flag)) {
    // Most places fail by this alone, and to lay the stub takes much longer.
    const body = flagArea(flagLayout({ ...flag, ...place, cableText }));
    if (taken.overlap(body) || rows.overlap(body) || isInLine?.(body)) continue;
    if (paper && !isOn(paper, body)) continue;
    const moved = { ...flag, ...flagGeometry({ ...flag, ...place, cableText }, page) };
    // The first run leaves its own device.
    const stub = moved.stubPoints
      .slice(2)
      .map((b, i) => areaBetween(moved.stubPoints[i + 1] as Point, b));
    // On the row of its jack, a label just fits between the flags beside it.
    const areas = flagAreas(moved).map((area) => grownBy(-1, area));
    const isReadable =
      !areOnAny(taken, [...areas, ...stub]) &&
      !areOnAny(rows, areas) &&
      !uprightRuns(moved.stubPoints).some((run) => lines.some((line) => overlaps(line, run))) &&
      !(moved.pill && overlaps(body, pillArea(moved.pill)));
    if (isReadable) return moved;
  }
  return undefined;
}

function isOn(paper: Area, { x0, y0, x1, y1 }: Area): boolean {
  return holds(paper, { x: x0, y: y0 }) && holds(paper, { x: x1, y: y1 });
}

const FARTHEST = 40;

interface FlagPlace {
  flagAt: Point;
  turnX: number;
}

/** The nearest first. */
function placesAround({ anchor, side, pill, layout }: DrawnFlag): FlagPlace[] {
  const { x, y } = flagPointDefault(anchor, side, pill?.text);
  const step = outwardSign(side) * schematicGrid;
  const places: (FlagPlace & { distance: number })[] = [];
  // The last ones are past a flag that stands straight out of the jack beside it.
  const last = Math.abs(x - anchor.x) + layout.flagW + 2 * schematicGrid;
  for (let out = 2; out <= last / schematicGrid; out++) {
    for (let down = -FARTHEST; down <= FARTHEST; down++) {
      const flagAt = { x: anchor.x + out * step, y: y + down * schematicGrid };
      const distance = Math.abs(x - flagAt.x) + Math.abs(y - flagAt.y);
      places.push({ flagAt, turnX: flagAt.x - step, distance });
    }
  }
  return places.sort((a, b) => a.distance - b.distance);
}
