import type { Box } from "../../../foundations/model/geometry/boxes";
import type { RackZone } from "../../../foundations/model/scene";
import {
  isSectionalSeries,
  type RackSeries,
  rackOpeningInches,
  rackUnitInches,
  sectionalBaseRu,
  sectionalTopRu,
  sectionalTotalRu,
} from "../../../library/model/parts/rackCatalogue";
import { rackSeriesData } from "../../../library/model/parts/rackModels";
import type { SceneBox } from "../solver/boxGeometry";

/** One rack unit of a rack's front, y up. Sectional racks count anew in each zone. */
export interface RuSlot extends Box {
  ru: number;
  zone?: RackZone;
}

/** The left and right edge of something in a rack's front */
export interface Span {
  left: number;
  right: number;
}

// ── Across the front ─────────────────────────────────────────────────────────
// A front may be drawn narrower or wider than the rack is; what is in it keeps its share.

export function rackOpening(front: Box, series: RackSeries): Span {
  const width = (rackOpeningInches / rackSeriesData[series].width) * front.w;
  const left = front.x + (front.w - width) / 2;
  return { left, right: left + width };
}

export function rackRailWidth(front: Box, series: RackSeries): number {
  return Math.max(0.35, (0.75 / rackSeriesData[series].width) * front.w);
}

export function railInnerEdges(front: Box, series: RackSeries, railWidth: number): Span {
  const { left, right } = rackOpening(front, series);
  return { left: left + railWidth, right: right - railWidth };
}

// ── Up the front ─────────────────────────────────────────────────────────────

/** The part of the front that holds the rack units, between its two end bands. */
export function rackRuBand(
  front: Box,
  ru: number,
): { bottom: number; top: number; height: number } {
  const height = ru * rackUnitInches;
  const bottom = front.y + Math.max(0, (front.h - height) / 2);
  return { bottom, top: bottom + height, height };
}

/**
 * A sectional rack, seen from the front. The margins are equal:
 *
 *   ┌──────────┐
 *   ├──────────┤ topTop
 *   │ top      │
 *   ├──────────┤ topBottom
 *   ├──────────┤ centerTop
 *   │ center   │
 *   ├──────────┤ centerBottom
 *   ├──────────┤ baseTop
 *   │ base     │
 *   ├──────────┤ baseBottom
 *   └──────────┘
 */
interface SectionalZoneLayout {
  margin: number;
  baseBottom: number;
  baseTop: number;
  baseH: number;
  centerBottom: number;
  centerTop: number;
  centerH: number;
  topBottom: number;
  topTop: number;
  topH: number;
}

export function sectionalZoneLayout(front: Box, centerRu: number): SectionalZoneLayout {
  const baseH = sectionalBaseRu * rackUnitInches;
  const centerH = centerRu * rackUnitInches;
  const topH = sectionalTopRu * rackUnitInches;
  const margin = Math.max(0, front.h - (baseH + centerH + topH)) / 4;
  const baseBottom = front.y + margin;
  const baseTop = baseBottom + baseH;
  const centerBottom = baseTop + margin;
  const centerTop = centerBottom + centerH;
  const topBottom = centerTop + margin;
  const topTop = topBottom + topH;
  return {
    margin,
    baseBottom,
    baseTop,
    baseH,
    centerBottom,
    centerTop,
    centerH,
    topBottom,
    topTop,
    topH,
  };
}

interface SectionalZone {
  zone: RackZone;
  bottom: number;
  ru: number;
  height: number;
}

/** From the floor up */
export function sectionalZones(centerRu: number, layout: SectionalZoneLayout): SectionalZone[] {
  return [
    { zone: "base", bottom: layout.baseBottom, ru: sectionalBaseRu, height: layout.baseH },
    { zone: "center", bottom: layout.centerBottom, ru: centerRu, height: layout.centerH },
    { zone: "top", bottom: layout.topBottom, ru: sectionalTopRu, height: layout.topH },
  ];
}

interface RackFront {
  series: RackSeries;
  totalRu: number;
  /** Sectional racks only */
  centerRu?: number;
}

/** All rack units of a front, from the bottom up. */
export function rackRuSlots(front: Box, { series, totalRu, centerRu }: RackFront): RuSlot[] {
  const inner = railInnerEdges(front, series, rackRailWidth(front, series));
  const stack = (bottom: number, count: number, zone?: RackZone): RuSlot[] =>
    Array.from({ length: count }, (_, i) => ({
      ru: i + 1,
      ...(zone && { zone }),
      x: inner.left,
      y: bottom + i * rackUnitInches,
      w: inner.right - inner.left,
      h: rackUnitInches,
    }));

  if (!isSectionalSeries(series)) return stack(rackRuBand(front, totalRu).bottom, totalRu);
  const center = centerRu ?? totalRu - sectionalTotalRu(0);
  return sectionalZones(center, sectionalZoneLayout(front, center)).flatMap(
    ({ zone, bottom, ru }) => stack(bottom, ru, zone),
  );
}

// ── Depth ────────────────────────────────────────────────────────────────────

/** The top zone of a sectional rack is shallower than the rest. */
export const sectionalTopDepth = 8;

/** How far the rails stand behind the rack's front, as a share of its depth. */
export function railInset(series: RackSeries): number {
  return series === "wrk" ? 0.08 : 0.06;
}

/** The plane that the fronts of mounted items lie in */
export function railFrontY(box: SceneBox, series: RackSeries, zone?: RackZone): number {
  const depth = box.max.y - box.min.y;
  const isShallow = zone === "top" && isSectionalSeries(series) && depth > sectionalTopDepth;
  const reach = isShallow ? sectionalTopDepth / depth : 1;
  return box.min.y + depth * (reach - railInset(series));
}
