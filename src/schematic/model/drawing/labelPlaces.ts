import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import { hasSameFields } from "../../../foundations/model/editing/recordCopies";
import type { CableLabelPlacement, Point } from "../../../foundations/model/scene";
import type { DeviceBlock, PageGeometry } from "../geometry/pageGeometry";
import type { PageWiring } from "../geometry/pageWiring";
import { AreaColumns } from "../routing/areaColumns";
import type { Area } from "../routing/areas";
import { mostFollowedWires } from "../routing/pageRouting";
import { type PillPose, wireLabels } from "./cableLabels";
import { cablePillWidth, cableText } from "./cableTexts";
import type { DrawnFlag } from "./flags/flagGroups";
import { flagArea } from "./flags/flagLayout";
import { keepWhileEqual } from "./steadyRecords";
import { isCrossedIn, type StraightRuns } from "./wireCrossings";
import type { WireLayout } from "./wireLayout";

/**
 * The cable labels of a page, each at the best place that is still free: clear of the labels before
 * it, of flags, of devices and of all wires that cross its own one. Only where its wire has no such
 * place it covers a crossing, and only where it has none of these either it touches another label.
 */

/** The labels of one wire: the same record while they stay as they are. */
export interface PlacedLabels {
  layout: WireLayout;
  poses: readonly PillPose[];
}

export const pillHeight = 13;

/** To find places for ten thousand labels takes long, and nobody can act on them. */
export function showsLabels({ lines }: { lines: readonly unknown[] }): boolean {
  return lines.length <= mostFollowedWires;
}

/** `DrawnWires`, as far as labels hang on it. */
interface LabelledWires {
  routed: readonly WireLayout[];
  placement: CableLabelPlacement;
  flags: readonly DrawnFlag[];
  /** The runs of all lines. */
  crossed: StraightRuns;
}

/** Of the lines; flags hold their own ones. */
export function placedLabels(
  page: PageGeometry,
  { routed, placement, flags, crossed }: LabelledWires,
): readonly PlacedLabels[] {
  const blocks = [...page.blocks.values()];
  const occupied = new AreaColumns([...blocks.flatMap(blockAreas), ...flags.flatMap(flagAreas)]);
  const labels: PlacedLabels[] = [];
  for (const place of placesById(page.wiring)) {
    const layout = routed[place] as WireLayout;
    const text = cableText(layout.link, page.standards);
    const poses = wireLabels(layout, placement, text).flatMap(
      (spots) => bestSpot(spots, layout.points, { occupied, crossed }) ?? [],
    );
    occupied.add(poses.map(pillArea));
    labels[place] = steadyLabels(layout, { layout, poses });
  }
  return labels;
}

/**
 * The places of the wires in the page's list, in the order of their ids: that of the list must not
 * decide where a label stands.
 */
const placesById = oncePerRecord(({ wires }: PageWiring): readonly number[] => {
  const inList = wires.map(({ index }) => index).sort((a, b) => a - b);
  const places = new Map(inList.map((index, place) => [index, place]));
  return wires.map(({ index }) => places.get(index) ?? 0);
});

/** What labels keep clear of. */
interface Obstacles {
  occupied: AreaColumns;
  crossed: StraightRuns;
}

function bestSpot(
  spots: Iterable<PillPose>,
  route: readonly Point[],
  { occupied, crossed }: Obstacles,
): PillPose | undefined {
  const faultsAt = (area: Area) =>
    occupied.overlap(area) ? 2 : Number(isCrossedIn(area, route, crossed));
  let best: { pose: PillPose; faults: number } | undefined;
  for (const pose of spots) {
    const faults = faultsAt(pillArea(pose));
    if (!best || faults < best.faults) best = { pose, faults };
    if (faults === 0) break;
  }
  return best?.pose;
}

const steadyLabels = keepWhileEqual<PlacedLabels>((a, b) =>
  hasSameFields(a.poses, b.poses, isSamePose),
);

function isSamePose(a: unknown, b: unknown): boolean {
  return hasSameFields(a as PillPose, b as PillPose);
}

export function pillArea({ x, y, text, vertical }: PillPose): Area {
  const length = cablePillWidth(text);
  const [w, h] = vertical ? [pillHeight, length] : [length, pillHeight];
  return { x0: x - w / 2, y0: y - h / 2, x1: x + w / 2, y1: y + h / 2 };
}

// ── What labels keep clear of ────────────────────────────────────────────────

const JACK_RADIUS = 3;

/** With its jacks, and the id below it. */
export const blockAreas = oncePerRecord(({ x, y, w, h, label }: DeviceBlock): Area[] => {
  const block = { x0: x - JACK_RADIUS, y0: y, x1: x + w + JACK_RADIUS, y1: y + h };
  if (!label) return [block];
  return [block, { x0: label.x, y0: label.y, x1: label.x + label.w, y1: label.y + label.h }];
});

export const flagAreas = oncePerRecord(({ layout, pill, members }: DrawnFlag): Area[] => {
  const pills = [pill, ...members.map((member) => member.pill)];
  return [flagArea(layout), ...pills.flatMap((pose) => (pose ? pillArea(pose) : []))];
});
