import type { CableLabelPlacement, Point, SchematicLink } from "../../../foundations/model/scene";
import type { PageGeometry } from "../geometry/pageGeometry";
import { isPortableCable } from "../wires/portableCables";
import type { EndName } from "../wires/wireEnds";
import { type FlagGroup, flagCableText, flagGroups } from "./flagGroups";
import { flagGeometry, flagStubRoute } from "./flagLayout";
import { placedEnd, type WireLayout } from "./wireLayout";
import { crossedRoutes, type StraightRuns, wirePathData } from "./wirePaths";

/** Every drawn line of a page's wires, so that each hops over all others that it crosses. */
export interface WirePathItem {
  /**
   * "line:<wire>", "portable:<wire>", "stub:<wire>:<end>" for the stub of a flag, and
   * "branch:<wire>:<end>" for one wire of a combined flag.
   */
  id: string;
  points: readonly Point[];
  portable?: true;
}

export interface WirePiecesRequest {
  page: PageGeometry;
  routed: readonly WireLayout[];
  placement: CableLabelPlacement;
  /** The flags, where the caller has them already. */
  flags?: readonly FlagGroup[];
  /**
   * Places during a drag. Without an answer the stored place holds; null stands for a flag that
   * has none.
   */
  flagAt?: (link: SchematicLink, end: EndName) => Point | null | undefined;
  turnX?: (link: SchematicLink, end: EndName) => number | null | undefined;
  freeAt?: (link: SchematicLink) => Point | undefined;
}

export function wirePathItems(request: WirePiecesRequest): WirePathItem[] {
  const { page, routed, placement, flags = flagGroups(page, routed, placement) } = request;
  const lines = routed
    .filter(({ mode }) => mode === "line")
    .map(({ link, points }) => ({ id: `line:${link.id}`, points }));
  const items = [
    ...lines,
    ...flags.flatMap((group) => flagItems(group, request)),
    ...page.links.flatMap((link) => portableItem(link, request)),
  ];
  return items.filter(({ points }) => points.length > 1);
}

function flagItems(group: FlagGroup, request: WirePiecesRequest): WirePathItem[] {
  const { link, end, anchor, side, label, members } = group;
  const stored = link[end];
  const liveFlagAt = request.flagAt?.(link, end);
  const liveTurnX = request.turnX?.(link, end);
  const { stubPoints } = flagGeometry(
    {
      anchor,
      side,
      label,
      cableText: flagCableText(group, request.placement),
      flagAt: liveFlagAt === undefined ? stored?.flagAt : liveFlagAt,
      turnX: liveTurnX === undefined ? stored?.flagTurnX : liveTurnX,
      end,
    },
    request.page,
  );
  return [
    { id: `stub:${link.id}:${end}`, points: stubPoints },
    ...members.map((member) => ({
      id: `branch:${member.link.id}:${member.end}`,
      points: member.branch,
    })),
  ];
}

function portableItem(link: SchematicLink, request: WirePiecesRequest): WirePathItem[] {
  const { page } = request;
  const device = page.blocks.get(link.from.deviceId)?.device;
  const flagPoint = request.freeAt?.(link) ?? link.freeAt;
  if (!isPortableCable(link) || !device || !flagPoint) return [];
  const placed = placedEnd(device, link.from, page);
  const side = link.from.side ?? placed.side;
  const points = flagStubRoute({ anchor: placed.anchor, flagPoint, side }, page);
  return [{ id: `portable:${link.id}`, points, portable: true }];
}

/** The path text of each piece, by its id. */
export function wirePathMap(items: readonly WirePathItem[]): Map<string, string> {
  const crossed = crossedRoutes(items.map(({ points }) => points));
  return new Map(
    items.map(({ id, points, portable }) => [
      id,
      portable ? portableWavePath(points, crossed) : wirePathData(points, crossed),
    ]),
  );
}

// ── Portable cables ──────────────────────────────────────────────────────────

/** The loose end of a portable cable is drawn as a wave. */
const WAVE_LENGTH = 28;
const WAVE_HEIGHT = 2.25;
const WAVE_COUNT = 2;
const WAVE_STEPS = 24;

export function portableWavePath(points: readonly Point[], crossed?: StraightRuns): string {
  const { ortho, waveFrom, tip } = splitPortableTail(points);
  if (!waveFrom || !tip) return "";
  const start =
    ortho.length > 1 ? wirePathData(ortho, crossed, points) : `M ${waveFrom.x} ${waveFrom.y}`;
  return start + waveTail(waveFrom, tip);
}

export interface PortableTail {
  /** The part that runs like any other wire. */
  ortho: Point[];
  waveFrom?: Point;
  tip?: Point;
}

export function splitPortableTail(points: readonly Point[], length = WAVE_LENGTH): PortableTail {
  const ortho = [...points];
  const tip = ortho.at(-1);
  let rest = length;
  while (ortho.length > 1) {
    const end = ortho.pop() as Point;
    const start = ortho.at(-1) as Point;
    const run = Math.hypot(end.x - start.x, end.y - start.y);
    if (run > rest + 0.01) {
      const share = rest / run;
      ortho.push({
        x: end.x + (start.x - end.x) * share,
        y: end.y + (start.y - end.y) * share,
      });
      break;
    }
    rest -= run;
  }
  return { ortho, waveFrom: ortho.at(-1), tip };
}

export function waveTail(from: Point, tip: Point): string {
  const length = Math.hypot(tip.x - from.x, tip.y - from.y);
  if (length < 0.5) return "";
  const along = { x: (tip.x - from.x) / length, y: (tip.y - from.y) / length };
  let path = "";
  for (let step = 1; step <= WAVE_STEPS; step++) {
    const share = step / WAVE_STEPS;
    const offset = step < WAVE_STEPS ? Math.sin(share * WAVE_COUNT * 2 * Math.PI) * WAVE_HEIGHT : 0;
    const x = from.x + along.x * share * length - along.y * offset;
    const y = from.y + along.y * share * length + along.x * offset;
    path += ` L ${x} ${y}`;
  }
  return path;
}
