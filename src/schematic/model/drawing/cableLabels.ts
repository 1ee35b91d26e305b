import { clamp } from "../../../foundations/model/geometry/clamp";
import type { CableLabelPlacement, Point } from "../../../foundations/model/scene";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import { schematicGrid } from "../geometry/schematicGrid";
import { cablePillWidth, labelEndOffset } from "./cableTexts";
import type { WireLayout } from "./wireLayout";
import { isUprightNear, pointFromPathEnd } from "./wirePaths";

/** The small labels on wires: what they say, and where there is room for them. */

/** A label by its centre. On an upright run it reads upwards. */
export interface PillPose extends Point {
  text: string;
  vertical: boolean;
}

/** The places where a label may stand, the best one first. */
type LabelSpots = Iterable<PillPose>;

/** For each label of a wire, which is called `name`. */
export function wireLabels(
  layout: WireLayout,
  placement: CableLabelPlacement,
  name: string,
): LabelSpots[] {
  if (placement === "none" || layout.mode === "tag") return [];
  const isChained = isSpeakerLinkThrough(layout);
  const text = wireLabelText(layout, isChained ? "ends" : placement, name);
  if (!text) return [];
  const { points } = layout;
  if (isChained || placement === "center") return [spotsInMiddle(points, text)];
  return [true, false].map((fromStart) => spotsNearEnd(points, text, fromStart));
}

function wireLabelText(
  { link, showLabel, combinedLabel }: WireLayout,
  placement: CableLabelPlacement,
  name: string,
): string | null {
  const ownNumber = link.cableId?.trim();
  if (placement === "none") return null;
  if (placement === "ends" && ownNumber) return ownNumber;
  if (!showLabel) return null;
  return (placement === "center" && combinedLabel) || name;
}

/** A wire from speaker to speaker: it is short, so one label has to do. */
function isSpeakerLinkThrough({ endPorts: { from, to } }: WireLayout): boolean {
  return [from, to].every((port) => port && isSpeakerPort(port) && port.direction !== "out");
}

export function labelPoseNearEnd(
  points: readonly Point[],
  text: string,
  fromStart: boolean,
  distance = labelEndOffset,
): PillPose | null {
  const point = pointFromPathEnd(points, distance, fromStart);
  return point && { ...point, text, vertical: isUprightNear(points, point) };
}

/** How far a label slides to its next place. */
const SLIDE = schematicGrid;

function* spotsNearEnd(points: readonly Point[], text: string, fromStart: boolean): LabelSpots {
  const runs = labelRuns(points);
  const [atJack, next] = fromStart ? runs : runs.toReversed();
  let farthest = (atJack?.len ?? 0) - cablePillWidth(text) / 2;
  // Where the wire turns off before its label ends, the label may stand anywhere behind the bend.
  if (farthest < labelEndOffset) farthest += next?.len ?? 0;
  for (let distance = labelEndOffset; ; distance += SLIDE) {
    const pose = labelPoseNearEnd(points, text, fromStart, distance);
    if (pose) yield pose;
    if (!pose || distance + SLIDE > farthest) return;
  }
}

// ── In the middle ────────────────────────────────────────────────────────────

/** A level or upright run of a route. */
interface LabelRun {
  a: Point;
  b: Point;
  len: number;
  /** The length of the route up to `a`. */
  start: number;
  vertical: boolean;
}

function labelRuns(points: readonly Point[]): LabelRun[] {
  const runs: LabelRun[] = [];
  let start = 0;
  for (let i = 1; i < points.length; i++) {
    const a = points[i - 1] as Point;
    const b = points[i] as Point;
    const len = Math.hypot(b.x - a.x, b.y - a.y);
    if (len < 0.5) continue;
    const vertical = Math.abs(a.x - b.x) < 0.5;
    if (vertical || Math.abs(a.y - b.y) < 0.5) runs.push({ a, b, len, start, vertical });
    start += len;
  }
  return runs;
}

/** Free length on each side of a label on its run. */
const RUN_MARGIN = 8;
const TOLERANCE = 1e-6;

/** In the middle of the wire, if the label fits on the run there; else on the longest one. */
export function placeCableLabel(points: readonly Point[], text: string): PillPose | null {
  const [best = null] = spotsInMiddle(points, text);
  return best;
}

/** The best place, then others along the run to both sides, and then along the other runs. */
function* spotsInMiddle(points: readonly Point[], text: string): LabelSpots {
  const runs = labelRuns(points);
  const last = runs.at(-1);
  if (!last) return;

  const width = cablePillWidth(text);
  const middle = (last.start + last.len) / 2;
  const middleRun = runs.find(
    ({ start, len }) => middle >= start - 0.01 && middle <= start + len + 0.01,
  );
  const fitting = runs
    .filter((run) => run.len + TOLERANCE >= width + 2 * RUN_MARGIN)
    .toSorted((a, b) => Number(b === middleRun) - Number(a === middleRun) || b.len - a.len);
  const longest = runs.toSorted((a, b) => b.len - a.len).slice(0, 1);
  for (const run of fitting.length > 0 ? fitting : longest) {
    const wanted = run === middleRun ? middle - run.start : run.len / 2;
    yield* spotsAlong(run, { text, width, wanted });
  }
}

function* spotsAlong(
  { a, b, len, vertical }: LabelRun,
  { text, width, wanted }: { text: string; width: number; wanted: number },
): LabelSpots {
  const low = Math.min(len / 2, RUN_MARGIN + width / 2);
  const high = Math.max(len / 2, len - RUN_MARGIN - width / 2);
  const best = clamp(wanted, low, high);
  const poseAt = (offset: number): PillPose => {
    const x = a.x + ((b.x - a.x) * offset) / len;
    const y = a.y + ((b.y - a.y) * offset) / len;
    return { x, y, text, vertical };
  };
  yield poseAt(best);
  for (let slide = SLIDE; best + slide <= high || best - slide >= low; slide += SLIDE) {
    if (best + slide <= high) yield poseAt(best + slide);
    if (best - slide >= low) yield poseAt(best - slide);
  }
}
