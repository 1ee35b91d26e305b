import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import { hasSameFields } from "../../../foundations/model/editing/recordCopies";
import type { CableLabelPlacement, Point } from "../../../foundations/model/scene";
import type { DeviceBlock, PageGeometry } from "../geometry/pageGeometry";
import type { PageWiring } from "../geometry/pageWiring";
import { AreaColumns } from "../routing/areaColumns";
import { type Area, areaBetween, extentOf, grownBy } from "../routing/areas";
import { differences } from "../routing/pageMemory";
import { mostFollowedWires } from "../routing/pageRouting";
import { type PillPose, wireLabels } from "./cableLabels";
import { cablePillWidth, cableText } from "./cableTexts";
import type { DrawnFlag } from "./flags/flagGroups";
import { flagArea } from "./flags/flagLayout";
import { keepWhileEqual } from "./steadyRecords";
import { hopRadius, isCrossedIn, type Route, type StraightRuns } from "./wireCrossings";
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

/** Where the labels of a wire stand, and all that this hangs on. */
interface Choice {
  labels: PlacedLabels;
  placement: CableLabelPlacement;
  /** What the wire is called: where it has no number, its format may get another name. */
  text: string;
  areas: readonly Area[];
  /** Around all places that were tried: the choice holds until something changes there. */
  tried: Area;
}

/** `DrawnWires`, as far as labels hang on it. */
interface LabelledWires {
  routed: readonly WireLayout[];
  placement: CableLabelPlacement;
  flags: readonly DrawnFlag[];
  /** The runs of all lines. */
  crossed: StraightRuns;
}

interface LatestLabels {
  taken: readonly Area[];
  routes: readonly Route[];
  choices: readonly Choice[];
}

const noLabels = (): LatestLabels => ({ taken: [], routes: [], choices: [] });

/** Of the lines; flags hold their own ones. */
export function placedLabels(
  page: PageGeometry,
  { routed, placement, flags, crossed }: LabelledWires,
): readonly PlacedLabels[] {
  const taken = [...[...page.blocks.values()].flatMap(blockAreas), ...flags.flatMap(flagAreas)];
  const routes = [...routed.map(({ points }) => points), ...flags.flatMap(flagRoutes)];
  const latest = page.memory.part(noLabels);
  const changes = new AreaColumns([
    ...allDifferences(latest.taken, taken),
    ...allDifferences(latest.routes, routes).flatMap(runAreas),
  ]);
  const occupied = new AreaColumns(taken);
  const choices: Choice[] = [];
  const labels: PlacedLabels[] = [];
  // A label only makes way for those before it, so each change reaches the ones behind it in time.
  placesById(page.wiring).forEach((place, i) => {
    const layout = routed[place] as WireLayout;
    const text = cableText(layout.link, page.standards);
    const known = latest.choices[i];
    const holds =
      known?.labels.layout === layout &&
      known.placement === placement &&
      known.text === text &&
      !changes.overlap(known.tried);
    const choice = holds ? known : choosePlaces(layout, { placement, text }, { occupied, crossed });
    if (choice !== known) changes.add([...choice.areas, ...(known?.areas ?? [])]);
    choices.push(choice);
    occupied.add(choice.areas);
    labels[place] = choice.labels;
  });
  Object.assign(latest, { taken, routes, choices });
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

function choosePlaces(
  layout: WireLayout,
  { placement, text }: Pick<Choice, "placement" | "text">,
  { occupied, crossed }: Obstacles,
): Choice {
  const tried: Area[] = [];
  const areas: Area[] = [];
  const faultsAt = (area: Area) => {
    if (occupied.overlap(area)) return 2;
    return Number(isCrossedIn(area, layout.points, crossed));
  };
  const poses = wireLabels(layout, placement, text).flatMap((spots) => {
    let chosen: { pose: PillPose; area: Area; faults: number } | undefined;
    for (const pose of spots) {
      const area = pillArea(pose);
      tried.push(area);
      const faults = faultsAt(area);
      if (!chosen || faults < chosen.faults) chosen = { pose, area, faults };
      if (faults === 0) break;
    }
    if (!chosen) return [];
    areas.push(chosen.area);
    return chosen.pose;
  });
  const labels = steadyLabels(layout, { layout, poses });
  return { labels, placement, text, areas, tried: grownBy(hopRadius, extentOf(tried)) };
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

const flagRoutes = oncePerRecord(({ stubPoints, members }: DrawnFlag): Route[] => [
  stubPoints,
  ...members.map(({ branch }) => branch),
]);

const runAreas = oncePerRecord((route: Route): Area[] =>
  route.slice(1).map((point, i) => areaBetween(route[i] as Point, point)),
);

function allDifferences<Item>(before: readonly Item[], after: readonly Item[]): Item[] {
  const { gone, come } = differences(before, after);
  return [...gone, ...come];
}

export const flagAreas = oncePerRecord(({ layout, pill, members }: DrawnFlag): Area[] => {
  const pills = [pill, ...members.map((member) => member.pill)];
  return [flagArea(layout), ...pills.flatMap((pose) => (pose ? pillArea(pose) : []))];
});
