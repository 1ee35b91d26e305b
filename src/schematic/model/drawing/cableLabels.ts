import type { CableLabelPlacement, Point } from "../../../foundations/model/scene";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import { cablePillWidth, cableText, labelEndOffset, type WireLayout } from "./wireLayout";
import { pointFromPathEnd, segmentOrientationNear } from "./wirePaths";

/** The small labels on wires: what they say, and where there is room for them. */

/** A label by its centre. On an upright run it is turned, to be read along the wire. */
export interface PillPose extends Point {
  text: string;
  vertical: boolean;
  downward: boolean;
}

export function wireLabels(layout: WireLayout, placement: CableLabelPlacement): PillPose[] {
  if (placement === "none" || layout.mode === "tag") return [];
  const isChained = isSpeakerLinkThrough(layout);
  const text = wireLabelText(layout, isChained ? "ends" : placement);
  if (!text) return [];
  if (isChained || placement === "center") {
    const pose = placeCableLabel(layout.points, text);
    return pose ? [pose] : [];
  }

  const start = labelPoseNearEnd(layout.points, text, true);
  const end = labelPoseNearEnd(layout.points, text, false);
  return start && end ? [start, end] : [];
}

function wireLabelText(
  { link, showLabel, combinedLabel }: WireLayout,
  placement: CableLabelPlacement,
): string | null {
  const ownNumber = link.cableId?.trim();
  if (placement === "none") return null;
  if (placement === "ends" && ownNumber) return ownNumber;
  if (!showLabel) return null;
  return (placement === "center" && combinedLabel) || cableText(link);
}

/** A wire from speaker to speaker: it is short, so one label has to do. */
function isSpeakerLinkThrough({ endPorts: { from, to } }: WireLayout): boolean {
  return [from, to].every((port) => port && isSpeakerPort(port) && port.direction !== "out");
}

export function labelPoseNearEnd(
  points: readonly Point[],
  text: string,
  fromStart: boolean,
): PillPose | null {
  const point = pointFromPathEnd(points, labelEndOffset, fromStart);
  return point && { ...point, text, ...segmentOrientationNear(points, point) };
}

// ── In the middle ────────────────────────────────────────────────────────────

/** A level or upright run of a route. */
export interface LabelRun {
  a: Point;
  b: Point;
  len: number;
  /** The length of the route up to `a`. */
  start: number;
  vertical: boolean;
}

export function labelRuns(points: readonly Point[]): LabelRun[] {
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
  const runs = labelRuns(points);
  const last = runs.at(-1);
  if (!last) return null;

  const width = cablePillWidth(text);
  const middle = (last.start + last.len) / 2;
  const fits = (run: LabelRun) => run.len + TOLERANCE >= width + 2 * RUN_MARGIN;
  const middleRun = runs.find(
    ({ start, len }) => middle >= start - 0.01 && middle <= start + len + 0.01,
  );
  const hasRoom = middleRun && fits(middleRun);
  const run = hasRoom ? middleRun : (longestRun(runs.filter(fits)) ?? longestRun(runs));
  if (!run) return null;

  const { a, b, len, start, vertical } = run;
  const low = Math.min(len / 2, RUN_MARGIN + width / 2);
  const high = Math.max(len / 2, len - RUN_MARGIN - width / 2);
  const wanted = run === middleRun ? middle - start : len / 2;
  const share = Math.min(high, Math.max(low, wanted)) / len;
  const x = a.x + (b.x - a.x) * share;
  const y = a.y + (b.y - a.y) * share;
  return { x, y, text, vertical, downward: b.y > a.y };
}

function longestRun(runs: readonly LabelRun[]): LabelRun | undefined {
  return runs.reduce<LabelRun | undefined>(
    (longest, run) => (longest && longest.len >= run.len ? longest : run),
    undefined,
  );
}
