/*
 * Builds the shapes of racks and of the items mounted in them, from the front and from the side,
 * within the box that each takes in the view. For a rack, its component is first boiled down to a
 * few facts; view and series then pick one of four drawings, which share one maker of shapes for
 * ids, layer and highlight. Items go a shorter way and need only their box, id and texts. Shapes
 * are listed from the bottom up, so fills come before the lines and numbers that must stay visible
 * on them.
 */
import type {
  DrawPrimitive,
  LabelPrimitive,
  PolylinePrimitive,
  RectPrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type {
  Id,
  PhysicalView,
  RackZone,
  SceneComponent,
  UvPoint,
} from "../../../foundations/model/scene";
import { textWidth } from "../../../foundations/model/text/drawingFont";
import { drawnName } from "../../../foundations/model/text/textRules";
import {
  isSectionalSeries,
  type RackSeries,
  rackOpeningInches,
  rackSeriesOf,
  rackTotalRu,
  rackUnitCount,
  rackUnitInches,
  sectionalTotalRu,
} from "../../../library/model/parts/rackCatalogue";
import { rackSeriesData } from "../../../library/model/parts/rackModels";
import {
  rackOpening,
  rackRailWidth,
  rackRuBand,
  railInnerEdges,
  railInset,
  sectionalTopDepth,
  sectionalZoneLayout,
  sectionalZones,
} from "../racks/rackGeometry";
import { fitLabelLines } from "../racks/rackItems";

const INK = "#374151";
const RACK_FILL = "#f8fafc";
const BAND = "#eef2f7";
const RAIL = "#e5e7eb";
const DOT = "#9ca3af";
const SEPARATOR = "#94a3b8";
const UNIT_NUMBER = "#6b7280";
const zoneFills: Record<RackZone, string> = { base: "#f1f5f9", center: "#ffffff", top: "#e2e8f0" };

/** Share of a box: left edge, lower edge, width, height */
export type BoxShare = [x: number, y: number, w: number, h: number];

/**
 * Shares count from the lower left corner: in a box at (10, 0) of 20 by 80, the share [0, 0.9, 1,
 * 0.1] is the strip at (10, 72) of 20 by 8.
 */
export function partOfBox(box: Box, [x, y, w, h]: BoxShare): Box {
  return { x: box.x + x * box.w, y: box.y + y * box.h, w: w * box.w, h: h * box.h };
}

export function pointInBox(box: Box, [u, v]: [u: number, v: number]): UvPoint {
  return { u: box.x + u * box.w, v: box.y + v * box.h };
}

/** What the drawing of a rack needs to know; null for racks that are drawn as plain boxes. */
interface RackDrawInfo {
  componentId: Id;
  /**
   * Leads the id of every shape of the rack, which keeps two racks in one drawing apart.
   */
  prefix: string;
  /**
   * For sectional racks this takes in the units of the base and top zones too.
   */
  ruCount: number;
  series: RackSeries;
  /** Only for sectional racks */
  centerRu?: number;
}

export function rackDrawInfo(rack: SceneComponent): RackDrawInfo | null {
  const series = rackSeriesOf(rack);
  if (!series) return null;
  return {
    componentId: rack.id,
    prefix: `rack-${rack.id}`,
    ruCount: rackTotalRu(rack),
    series,
    ...(isSectionalSeries(series) && { centerRu: rackUnitCount(rack) }),
  };
}

/** A rack as its elevation shows it, or from the side. */
export function rackDrawing(view: PhysicalView, rect: Box, info: RackDrawInfo): DrawPrimitive[] {
  const drawing = new RackDrawing(rect, info);
  const isSectional = isSectionalSeries(info.series);
  // Any view other than the elevation gets the side drawing.
  if (view === "elevation") return isSectional ? sectionalFront(drawing) : plainFront(drawing);
  return isSectional ? sectionalSide(drawing) : plainSide(drawing);
}

/** Makes the shapes of one rack. */
class RackDrawing {
  constructor(
    readonly rect: Box,
    readonly info: RackDrawInfo,
  ) {}

  /**
   * If the count is missing, the units of a rack with an empty centre, thus those of base and top,
   * are taken off the total.
   */
  get centerRu(): number {
    return this.info.centerRu ?? this.info.ruCount - sectionalTotalRu(0);
  }

  area(key: string, box: Box, fill: string, stroke = INK): RectPrimitive {
    return { kind: "rect", ...this.common(key), ...box, style: "solid", stroke, fill };
  }

  outline(key: string, points: UvPoint[]): PolylinePrimitive {
    return { kind: "polyline", ...this.common(key), points, style: "solid", stroke: INK };
  }

  /** A level line across the whole rack */
  separator(key: string, y: number): PolylinePrimitive {
    const { x, w } = this.rect;
    const points = [
      { u: x, v: y },
      { u: x + w, v: y },
    ];
    return { kind: "polyline", ...this.common(key), points, style: "dashed", stroke: SEPARATOR };
  }

  unitNumber(key: string, ru: number, at: UvPoint): LabelPrimitive {
    return {
      kind: "label",
      ...this.common(key),
      text: String(ru),
      at,
      anchor: "middle",
      color: UNIT_NUMBER,
      heightIn: 0.66,
    };
  }

  /**
   * The key alone tells the shapes of one rack apart, so it has to be unique there: sides, zones
   * and unit numbers all go into it.
   */
  private common(key: string) {
    const { prefix, componentId } = this.info;
    return { id: `${prefix}-${key}`, layer: "RACK" as const, highlightId: componentId };
  }
}

// ── Front ────────────────────────────────────────────────────────────────────

/** Rack units that are numbered together: all of a rack, or a zone of a sectional one. */
interface UnitRun {
  zone?: RackZone;
  /**
   * The lower edge of unit 1, in the coordinates of the view
   */
  bottom: number;
  ru: number;
  height: number;
}

function plainFront(drawing: RackDrawing): DrawPrimitive[] {
  const { rect, info } = drawing;
  const { bottom, height } = rackRuBand(rect, info.ruCount);
  return [
    ...shellFront(drawing, bottom),
    ...unitRunFront(drawing, { bottom, ru: info.ruCount, height }, info.ruCount),
  ];
}

function sectionalFront(drawing: RackDrawing): DrawPrimitive[] {
  const { rect, centerRu } = drawing;
  const layout = sectionalZoneLayout(rect, centerRu);
  // All zones get the count of the centre, so that they are numbered in the same step. The
  // separators come last, or the fills of the zones would cover them.
  return [
    ...shellFront(drawing, layout.baseBottom),
    ...sectionalZones(centerRu, layout).flatMap((run) => unitRunFront(drawing, run, centerRu)),
    drawing.separator("zone-sep-base", layout.baseTop),
    drawing.separator("zone-sep-top", layout.centerTop),
  ];
}

function shellFront(drawing: RackDrawing, unitsBottom: number): DrawPrimitive[] {
  const { rect, info } = drawing;
  // The room below the lowest unit, as a share of the height, serves for the bands at both ends.
  // With units that start 4 above the foot of a rack 50 high it is 0.08, which leaves 0.84 for the
  // stiles. A box without height gets 0 instead of a division by zero.
  const band = rect.h > 0 ? Math.max(0, (unitsBottom - rect.y) / rect.h) : 0;
  const stile = stileShare(info.series);
  const part = (key: string, share: BoxShare, fill = BAND) =>
    drawing.area(key, partOfBox(rect, share), fill);
  return [
    part("shell", [0, 0, 1, 1], RACK_FILL),
    part("top-cap", [0, 0, 1, band]),
    part("base", [0, 1 - band, 1, band]),
    part("stile-l", [0, band, stile, 1 - 2 * band]),
    part("stile-r", [1 - stile, band, stile, 1 - 2 * band]),
  ];
}

/** The posts beside the opening, as a share of the rack's width */
function stileShare(series: RackSeries): number {
  const { width } = rackSeriesData[series];
  // Were a rack 23 wide and its opening 19, each side would have 2, and 2 / 23 * 0.85 makes about
  // 0.074. The lower limit keeps a thin post where the opening takes nearly the whole width.
  return Math.max(0.03, ((width - rackOpeningInches) / 2 / width) * 0.85);
}

/** `countedRu` decides whether every unit gets its number: in tall racks every other one does. */
function unitRunFront(drawing: RackDrawing, run: UnitRun, countedRu: number): DrawPrimitive[] {
  const { rect, info } = drawing;
  const { zone, bottom, ru, height } = run;
  // Units start at 1 in every zone, so without the tag the ids of a sectional rack would clash.
  const tag = zone ? `-${zone}` : "";
  const railWidth = rackRailWidth(rect, info.series);
  const opening = rackOpening(rect, info.series);
  const inner = railInnerEdges(rect, info.series, railWidth);
  // Both are left edges: one rail starts where the opening does, the other where the clear room
  // between the rails ends.
  const rails = { l: opening.left, r: inner.right };
  const shapes: DrawPrimitive[] = [];

  const frame = { x: inner.left, y: bottom, w: inner.right - inner.left, h: height };
  if (zone) shapes.push(drawing.area(`zone${tag}`, frame, zoneFills[zone]));
  for (const [side, x] of Object.entries(rails)) {
    const rail = { x, y: bottom, w: railWidth, h: height };
    shapes.push(drawing.area(`rail-${side}${tag}`, rail, RAIL));
  }
  // A rail 0.4 wide gets dots 0.14 high; from a width of about 0.57 on they stay at 0.2.
  const dotHeight = Math.min(0.35 * railWidth, 0.2);
  // Dots mark the borders between units, centred on them, so there is one fewer than there are
  // units: three units have them at 1.75 and 3.5 above the bottom.
  for (let unit = 1; unit < ru; unit++) {
    const y = bottom + unit * rackUnitInches - dotHeight / 2;
    for (const [side, x] of Object.entries(rails)) {
      const dot = { x, y, w: railWidth, h: dotHeight };
      shapes.push(drawing.area(`slot-dot-${side}${tag}-${unit}`, dot, DOT, DOT));
    }
  }

  // From 31 counted units on, only even numbers are drawn, besides the first and the last: 45
  // units show 1, 2, 4 and so on up to 44, then 45.
  const step = countedRu > 30 ? 2 : 1;
  // Numbers stand in the middle of the left stile, each half a unit above the lower edge of its
  // unit.
  const u = rect.x + (stileShare(info.series) * rect.w) / 2;
  for (let unit = 1; unit <= ru; unit++) {
    if (unit !== 1 && unit !== ru && unit % step !== 0) continue;
    const at = { u, v: bottom + (unit - 0.5) * rackUnitInches };
    shapes.push(drawing.unitNumber(`ru${tag}-${unit}`, unit, at));
  }
  // Drawn last, so that the fills and dots don't hide it.
  shapes.push(drawing.outline(`opening${tag}`, closedOutline(frame)));
  return shapes;
}

/**
 * The first corner comes again at the end, since a polyline doesn't close by itself.
 */
function closedOutline(box: Box): UvPoint[] {
  const corners: [number, number][] = [
    [0, 0],
    [1, 0],
    [1, 1],
    [0, 1],
    [0, 0],
  ];
  return corners.map((corner) => pointInBox(box, corner));
}

// ── Side ─────────────────────────────────────────────────────────────────────
// The wall is on the left. The strip ends where the fronts of the mounted items are.

const RAIL_STRIP = 0.04;

function plainSide(drawing: RackDrawing): DrawPrimitive[] {
  const { rect, info } = drawing;
  const { bottom, height } = rackRuBand(rect, info.ruCount);
  const rail = sideRail(rect, railFront(info.series), { bottom, height });
  return [drawing.area("side-shell", rect, RACK_FILL), drawing.area("side-rail", rail, RAIL)];
}

/** Its top zone is less deep than the rest. */
function sectionalSide(drawing: RackDrawing): DrawPrimitive[] {
  const { rect, info, centerRu } = drawing;
  const layout = sectionalZoneLayout(rect, centerRu);
  const { baseBottom, baseTop, baseH, centerTop, centerH, topBottom, topH } = layout;
  // In a box narrower than the top zone is deep, the step in the outline vanishes instead of
  // reaching out of the box.
  const topDepth = Math.min(sectionalTopDepth, rect.w);
  const [left, front, right] = [rect.x, rect.x + topDepth, rect.x + rect.w];
  const [bottom, top] = [rect.y, rect.y + rect.h];
  const lowerRail = { bottom: baseBottom, height: baseH + centerH };
  const upperRail = { bottom: topBottom, height: topH };
  // Shares are always of the full depth: a top 20 deep in a rack 30 deep has its front at 0.67.
  // Taking the same inset off it puts the upper rail as far behind its front as the lower rail is
  // behind the full one.
  const topShare = rect.w > 0 ? topDepth / rect.w : 1;
  // Runs round from the lower left corner and steps back at the upper edge of the centre, where
  // the shallower top begins.
  return [
    drawing.outline("side-outline", [
      { u: left, v: bottom },
      { u: right, v: bottom },
      { u: right, v: centerTop },
      { u: front, v: centerTop },
      { u: front, v: top },
      { u: left, v: top },
      { u: left, v: bottom },
    ]),
    drawing.separator("side-sep-base", baseTop),
    drawing.separator("side-sep-top", centerTop),
    drawing.area("side-rail", sideRail(rect, railFront(info.series), lowerRail), RAIL, RAIL),
    drawing.area(
      "side-rail-top",
      sideRail(rect, topShare - railInset(info.series), upperRail),
      RAIL,
      RAIL,
    ),
  ];
}

function railFront(series: RackSeries): number {
  return 1 - railInset(series);
}

/**
 * The share given is where the strip ends, not where it starts: 0.9 in a rack 30 deep gives a
 * strip from 25.8 to 27.
 */
function sideRail(
  rect: Box,
  frontShare: number,
  { bottom, height }: { bottom: number; height: number },
): Box {
  const x = rect.x + (frontShare - RAIL_STRIP) * rect.w;
  return { x, y: bottom, w: RAIL_STRIP * rect.w, h: height };
}

// ── Rack items ───────────────────────────────────────────────────────────────

const PANEL_STROKE = "#6b7280";
/**
 * With units of 1.75 this is about 0.96, which leaves room between the texts of neighbouring rows.
 */
const PANEL_TEXT_HEIGHT = 0.55 * rackUnitInches;
const PANEL_TEXT_MARGIN = 0.2;

interface RackPanel {
  componentId: Id;
  ruCount: number;
  labelLines: readonly string[];
}

/** The panel of a mounted item with its texts, one row for each rack unit. */
export function rackItemFront(box: Box, panel: RackPanel): DrawPrimitive[] {
  const { componentId } = panel;
  const labels = panelRows(box, panel).map(
    ({ row, text, v }): LabelPrimitive => ({
      kind: "label",
      id: `rackitem-${componentId}-line-${row}`,
      layer: "RACK",
      text,
      at: { u: box.x + box.w / 2, v },
      anchor: "middle",
      color: INK,
      heightIn: panelTextHeight(text, box.w),
      // Seen from afar, the name still stays on its panel.
      minFontPx: 1,
      highlightId: componentId,
    }),
  );
  return [panelRect("panel", box, componentId), ...labels];
}

/** A long name on a narrow panel is drawn smaller, so that it does not run into its neighbours. */
function panelTextHeight(text: string, panelWidth: number): number {
  // A panel 6.4 wide has room for 6, so a text that would be 12 wide at full height is drawn at
  // half of it. Short texts are never enlarged.
  const room = panelWidth - 2 * PANEL_TEXT_MARGIN;
  return PANEL_TEXT_HEIGHT * Math.min(1, room / textWidth(text, PANEL_TEXT_HEIGHT));
}

export function rackItemSide(box: Box, componentId: Id): DrawPrimitive[] {
  return [panelRect("side", box, componentId)];
}

function panelRect(key: "panel" | "side", box: Box, componentId: Id): RectPrimitive {
  return {
    kind: "rect",
    id: `rackitem-${componentId}-${key}`,
    layer: "RACK",
    style: "solid",
    stroke: PANEL_STROKE,
    fill: "#ffffff",
    ...box,
    highlightId: componentId,
  };
}

/** The rows from the first text to the last stand in the middle of the panel, as one block. */
function panelRows(
  box: Box,
  { labelLines, ruCount }: RackPanel,
): { row: number; text: string; v: number }[] {
  // Rows get their numbers before the blank ones are dropped, or a gap between two texts would
  // close.
  const rows = fitLabelLines(labelLines, ruCount).map((line, row) => {
    return { row, text: drawnName(line).trim() };
  });
  const written = rows.filter(({ text }) => text !== "");
  // The zeros are only for a panel without texts, where no row is left to place.
  const first = written[0]?.row ?? 0;
  const last = written.at(-1)?.row ?? 0;
  const middle = box.y + box.h / 2;
  // Rows count downwards while v grows upwards, hence the subtraction. In a panel of four units, 7
  // high, texts in rows 0 and 1 have their mean at 0.5 and stand at 4.375 and 2.625, either side
  // of the middle at 3.5.
  return written.map(({ row, text }) => ({
    row,
    text,
    v: middle + ((first + last) / 2 - row) * rackUnitInches,
  }));
}
