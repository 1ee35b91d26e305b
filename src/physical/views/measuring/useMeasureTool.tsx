import { useEffect, useEffectEvent, useMemo, useRef } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { drawMeasurement } from "../../../foundations/model/drawing/drawMeasurement";
import type { MeasureToolId } from "../../../foundations/model/markup/annotationTools";
import { clickTolerancePx, type PathBox } from "../../../foundations/model/markup/drawnPaths";
import type { MeasureSpec, UvPoint } from "../../../foundations/model/scene";
import type { DisplayUnits } from "../../../foundations/model/text/lengths";
import { textHeightInches } from "../../../foundations/model/text/textSizes";
import { useAnnotationDraw } from "../../../foundations/views/markup/useAnnotationDraw";
import { PrimitiveLayer } from "../../../foundations/views/shapes/PrimitiveLayer";
import { vectorSnapSegments } from "../../model/pdf/pieceSearch";
import {
  buildSnapTargets,
  type SnapHit,
  type SnappedPoint,
  type SnapTargets,
  snapPoint,
  snapTolerancePx,
  wallLines,
} from "../../model/snapping/snapTargets";
import type { CanvasPage } from "../canvas/useCanvasPage";
import styles from "./useMeasureTool.module.css";

/** A measurement is clicked like a path: a length like a polyline, an area like a polyshape. */
const pathTools = { measure: "annPolyline", measureArea: "annPolygon" } as const;

interface MeasureToolOptions {
  tool: MeasureToolId | null;
  scale: number;
  commit: (kind: MeasureSpec["kind"], box: PathBox) => void;
}

/** Measures by clicks: points come in snapped, and Shift has done its work on them. */
export function useMeasureTool({ tool, scale, commit }: MeasureToolOptions) {
  const draw = useAnnotationDraw({
    tool: tool ? pathTools[tool] : "",
    calloutSize: { w: 0, h: 0 },
    commit: (item) => {
      if ("points" in item) commit(item.type === "polygon" ? "area" : "length", item);
    },
  });
  const tolerance = clickTolerancePx / Math.max(scale, 0.05);
  const forget = useEffectEvent(() => draw.cancel());
  // A length does not become an area halfway, as a polyline may become a polyshape.
  useEffect(() => () => forget(), [tool]);

  const points = draw.sequence?.kind === "path" ? draw.sequence.points : [];
  return {
    points,
    cursor: draw.sequence?.cursor ?? null,
    isOpen: draw.sequenceOpen,
    /** From it Shift runs level or plumb. */
    anchor: points.at(-1) ?? null,
    click(
      at: UvPoint,
      { detail, timeStamp }: { detail: number; timeStamp: number },
      pointer: UvPoint,
    ): void {
      const press = { detail, timeStamp, shiftKey: false };
      if (tool) draw.click(pathTools[tool], at, { press, pointer, tolerance });
    },
    doubleClick: draw.finish,
    hover: ({ at }: SnappedPoint) => draw.hover(at, false),
    cancel: draw.cancel,
  };
}

/**
 * Gathers what can be snapped to when it is first asked for, which may be all lines of a big
 * background. A drag goes on with what it began with: it changes nothing but its own item.
 */
export function useSnapTargets({
  marksWall,
}: {
  marksWall: boolean;
}): (page: CanvasPage, isDragging?: boolean) => SnapTargets {
  const gathered = useRef<{ page: CanvasPage; marksWall: boolean; targets: SnapTargets }>(null);
  return (page, isDragging = false) => {
    const known = gathered.current;
    const isKnown = known?.marksWall === marksWall && (isDragging || known.page === page);
    if (isKnown) return known.targets;
    const shapes = marksWall ? wallLines(page.shapes) : page.shapes;
    const targets = buildSnapTargets(shapes, page.underlay, vectorSnapSegments);
    gathered.current = { page, marksWall, targets };
    return targets;
  };
}

/** The point that a press or move of a measuring tool means. */
export function pickedPoint(
  at: UvPoint,
  { shiftKey, altKey }: { shiftKey: boolean; altKey: boolean },
  {
    targets,
    anchor,
    scale,
  }: {
    targets: SnapTargets | null;
    anchor: UvPoint | null;
    scale: number;
  },
): SnappedPoint {
  return snapPoint(at, {
    targets: altKey ? null : targets,
    tolerance: snapTolerancePx / Math.max(scale, 1e-9),
    anchor,
    ortho: shiftKey,
  });
}

const SNAP_MARK_PX = 6;

/** A square on an end, a triangle on the middle of a line, a bow tie elsewhere on it. */
export function SnapMarker({
  snap: { at, kind },
  transform,
}: {
  snap: SnapHit;
  transform: ViewTransform;
}) {
  const { x, y } = transform.toScreen(at);
  const [left, right, top, low] = [
    x - SNAP_MARK_PX,
    x + SNAP_MARK_PX,
    y - SNAP_MARK_PX,
    y + SNAP_MARK_PX,
  ];
  const outlines = {
    endpoint: `${left},${top} ${right},${top} ${right},${low} ${left},${low}`,
    midpoint: `${x},${top} ${right},${y + 0.8 * SNAP_MARK_PX} ${left},${y + 0.8 * SNAP_MARK_PX}`,
    edge: `${left},${top} ${right},${top} ${left},${low} ${right},${low}`,
  };
  return <polygon className={styles.snap} points={outlines[kind]} />;
}

/** The measurement being clicked, with its value so far. */
export function MeasureDraft({
  kind,
  points,
  cursor,
  transform,
  units,
  textScale,
}: {
  kind: MeasureSpec["kind"];
  points: readonly UvPoint[];
  cursor: UvPoint | null;
  transform: ViewTransform;
  units: DisplayUnits;
  textScale: number;
}) {
  const { scale } = transform;
  const shapes = useMemo(() => {
    const drawn = cursor ? [...points, cursor] : points;
    if (points.length === 0 || drawn.length < 2) return [];
    return drawMeasurement({
      id: "draft",
      ownerId: "measure-draft",
      points: drawn,
      measure: { kind },
      units,
      textScale: Math.max(textScale, readableTextScale(scale)),
      box: { x: 0, y: 0, w: 0, h: 0 },
    });
  }, [kind, points, cursor, units, textScale, scale]);
  if (shapes.length === 0) return null;
  return (
    <g className={styles.draft}>
      <PrimitiveLayer primitives={shapes} transform={transform} />
      {points.map((point, index) => {
        const { x, y } = transform.toScreen(point);
        return <circle key={index} className={styles.point} cx={x} cy={y} r={3} />;
      })}
    </g>
  );
}

/** A length is read while it is measured, also with the whole page in view. */
const LEAST_TEXT_PX = 13;

function readableTextScale(pxPerInch: number): number {
  return LEAST_TEXT_PX / Math.max(pxPerInch, 1e-9) / textHeightInches(undefined, 1);
}
