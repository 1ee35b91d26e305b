import type { DimensionPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import type { Box } from "../../../foundations/model/geometry/boxResize";
import type {
  Ceiling,
  PerView,
  PhysicalView,
  SceneComponent,
  UvBounds,
} from "../../../foundations/model/scene";
import { formatWholeInches } from "../../../foundations/model/text/lengths";
import { componentDimShown } from "../components/componentVisibility";
import { keepDrawings } from "./keptDrawings";

/**
 * Dimension lines of elevations and sections. Each stands upright beside what it measures; where it
 * doesn't cross it, level witness lines lead there.
 *
 *     ┌───────┐ ─ ─ ┬
 *     │ lo  hi│     │ 5'-0" AFF
 *     └───────┘     │
 *   ────────────────┴── finished floor
 */
export interface DimensionLine {
  id: string;
  /** Where the line stands until the user moves it. */
  u: number;
  /** How far the user has moved it. */
  offset: number;
  owner: DimensionPrimitive["dimOwner"];
  /** Left and right edge of what is measured */
  item: { lo: number; hi: number };
}

/** The height of something above the finished floor. */
function verticalDimension(line: DimensionLine, height: number): DimensionPrimitive {
  const dimension = uprightDimension(line, { bottom: 0, top: height });
  const text = `${formatWholeInches(height)} AFF`;
  const witness = witnessU(line);
  if (witness === null) return { ...dimension, text };
  return { ...dimension, text, witnessTo: { u: witness, v: height } };
}

/** The height of something from its bottom to its top. */
function spanDimension(
  line: DimensionLine,
  span: { bottom: number; top: number },
): DimensionPrimitive {
  const dimension = uprightDimension(line, span);
  const text = formatWholeInches(span.top - span.bottom);
  const witness = witnessU(line);
  if (witness === null) return { ...dimension, text };
  return {
    ...dimension,
    text,
    witnessFrom: { u: witness, v: span.bottom },
    witnessTo: { u: witness, v: span.top },
  };
}

function uprightDimension(
  { id, u, offset, owner }: DimensionLine,
  { bottom, top }: { bottom: number; top: number },
): Omit<DimensionPrimitive, "text"> {
  return {
    kind: "dimension",
    id,
    layer: "DIMENSION",
    orientation: "vertical",
    from: { u: u + offset, v: bottom },
    to: { u: u + offset, v: top },
    interactive: true,
    offsetU: offset,
    dimOwner: owner,
  };
}

/** The edge of the item that the line stands beside; nothing when it crosses the item. */
function witnessU({ u, offset, item: { lo, hi } }: DimensionLine): number | null {
  if (u + offset < lo) return lo;
  return u + offset > hi ? hi : null;
}

// ── Which dimensions a view has ──────────────────────────────────────────────

/** What a view can say about the heights of one component */
export function componentDimensions(
  component: SceneComponent,
  rect: Box,
  view: PhysicalView,
): DimensionPrimitive[] {
  if (view === "plan") return [];
  const line = lineBeside(component, rect, view);
  switch (component.kind) {
    case "display":
      return displayDimensions(component, rect, line);
    case "gang":
    case "outlet":
    case "junction":
      return boxDimension(component, rect, line);
    case "rack":
      return rackDimensions(component, rect, line);
    default:
      return [];
  }
}

interface MeasuredComponent {
  component: SceneComponent;
  dimensions: readonly DimensionPrimitive[];
}

/** Of several displays only the last has dimensions: a video wall would be full of them. */
export function shownDimensions(measured: readonly MeasuredComponent[]): DimensionPrimitive[] {
  const display = measured.findLast(({ component }) => component.kind === "display");
  const shown = [...(display?.dimensions ?? [])];
  const racks: DimensionPrimitive[] = [];
  for (const { component, dimensions } of measured) {
    if (component.kind === "rack") racks.push(...dimensions);
    else if (component.kind !== "display") shown.push(...dimensions);
  }
  return [...shown, ...racks];
}

type LineAtDistance = (id: string, distance: number) => DimensionLine;

function displayDimensions(component: SceneComponent, rect: Box, line: LineAtDistance) {
  const dimensions: DimensionPrimitive[] = [];
  if (componentDimShown(component, "showBottomDim")) {
    dimensions.push(verticalDimension(line("dim-disp-bottom", 10), rect.y));
  }
  if (componentDimShown(component, "showCenterDim")) {
    dimensions.push(verticalDimension(line("dim-disp-center", 18), rect.y + rect.h / 2));
  }
  return dimensions;
}

function boxDimension(component: SceneComponent, rect: Box, line: LineAtDistance) {
  if (!componentDimShown(component, "showCenterDim")) return [];
  return [verticalDimension(line(`dim-${component.id}`, 5), rect.y + rect.h / 2)];
}

function rackDimensions(component: SceneComponent, rect: Box, line: LineAtDistance) {
  const dimensions: DimensionPrimitive[] = [];
  if (componentDimShown(component, "showBottomDim")) {
    dimensions.push(verticalDimension(line(`dim-${component.id}-bottom`, 10), rect.y));
  }
  if (componentDimShown(component, "showRackHeightDim")) {
    const span = { bottom: rect.y, top: rect.y + rect.h };
    dimensions.push(spanDimension(line(`dim-${component.id}-height`, 18), span));
  }
  return dimensions;
}

function lineBeside(
  { id: ownerId, dimOffset }: SceneComponent,
  rect: Box,
  view: PhysicalView,
): LineAtDistance {
  return (id, distance) => ({
    id,
    u: rect.x - distance,
    offset: dimensionOffset(dimOffset, view, id),
    owner: { kind: "component", id: ownerId },
    item: { lo: rect.x, hi: rect.x + rect.w },
  });
}

function dimensionOffset(
  offsets: PerView<Record<string, number>> | undefined,
  view: PhysicalView,
  dimensionId: string,
): number {
  return offsets?.[view]?.[dimensionId] ?? 0;
}

const keepCeilingDimension = keepDrawings<Ceiling, DimensionPrimitive>();

/** The height of the ceiling, to the left of everything else. */
export function ceilingDimension(
  ceiling: Ceiling,
  view: PhysicalView,
  { drawing: { minU, maxU }, lo }: { drawing: UvBounds; lo: number },
): DimensionPrimitive {
  const id = "dim-ceiling";
  return keepCeilingDimension(ceiling, { key: view, inputs: [minU, maxU, lo] }, () => {
    const line: DimensionLine = {
      id,
      u: minU - 6,
      offset: dimensionOffset(ceiling.dimOffset, view, id),
      owner: { kind: "ceiling", id: "ceiling" },
      item: { lo, hi: maxU },
    };
    return verticalDimension(line, ceiling.height);
  });
}

/** The room that a dimension takes with its text. */
export function dimensionBox({ to }: DimensionPrimitive): Box {
  return { x: to.u - 9, y: 0, w: 13, h: Math.max(0, to.v) };
}
