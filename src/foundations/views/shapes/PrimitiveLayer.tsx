import {
  memo,
  startTransition,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import type { ViewTransform } from "../../model/canvas/camera";
import {
  type DrawPrimitive,
  identityViewTransform,
  inertPrimitiveContext,
  type PrimitivePart,
  pixelSurfaceOptions,
  primitiveState,
} from "../../model/drawing/drawPrimitives";
import { isSameTree } from "../../model/editing/recordCopies";
import { drawAnnotation } from "../../model/markup/drawAnnotation";
import type { Id, SheetAnnotation, UvBounds } from "../../model/scene";
import { defaultLabelHeight } from "../../model/text/textSizes";
import { useStableValue } from "../controls/stableValue";
import { renderPrimitive } from "./PrimitiveShape";
import type { ShapeContext, ShapePress, ShapeSurface } from "./shapeParts";

/**
 * Shapes are drawn once, at this many units for one unit of the drawing, and the browser scales
 * and moves the finished picture. So neither a pan nor a zoom draws a shape again.
 */
const DRAWN_SCALE = 64;

const drawnTransform: ViewTransform = {
  scale: DRAWN_SCALE,
  offsetX: 0,
  offsetY: 0,
  toScreen: ({ u, v }) => ({ x: u * DRAWN_SCALE, y: -v * DRAWN_SCALE }),
  toWorld: (x, y) => ({ u: x / DRAWN_SCALE, v: -y / DRAWN_SCALE }),
  toWorldDelta: (dx, dy) => ({ u: dx / DRAWN_SCALE, v: -dy / DRAWN_SCALE }),
};

interface PrimitiveLayerProps {
  primitives: readonly DrawPrimitive[];
  transform: ViewTransform;
  /** Without one the drawing only shows. Keep its selected set while the selection is the same. */
  context?: ShapeContext;
  /**
   * Where its shapes may move to. Chromium sorts the whole page into layers anew whenever the
   * outermost shape of a drawing moves; inside of an area that stays as it is, nothing is outermost.
   */
  room?: UvBounds;
}

/**
 * The shapes of a view in inches with v up. Stands in a `ScaledDrawing`, which spares the browser
 * their texts while the user zooms.
 */
export function PrimitiveLayer({ primitives, transform, context, room }: PrimitiveLayerProps) {
  const { scale, offsetX, offsetY } = transform;
  const steady = useSteadyContext(context ?? inertPrimitiveContext);
  const surface = useMemo<ShapeSurface>(
    () => ({ transform: drawnTransform, context: steady, pixelStrokes: true }),
    [steady],
  );
  const pixelSize = useSettled(DRAWN_SCALE / scale);
  return (
    <g
      transform={`translate(${offsetX} ${offsetY}) scale(${scale / DRAWN_SCALE})`}
      pointerEvents={context ? undefined : "none"}
    >
      {room && (
        <rect
          {...drawnTransform.toScreen({ u: room.minU, v: room.maxV })}
          width={(room.maxU - room.minU) * DRAWN_SCALE}
          height={(room.maxV - room.minV) * DRAWN_SCALE}
          fill="none"
          pointerEvents="none"
        />
      )}
      <ShapeList
        primitives={primitives}
        surface={surface}
        pixelSize={pixelSize}
        takesPresses={context !== undefined}
      />
    </g>
  );
}

const SETTLE_MS = 120;

/**
 * A number that changes with every step of a zoom, once the zoom has paused. Ticks and the
 * smallest texts count screen pixels; meanwhile they scale with the drawing.
 */
function useSettled(value: number): number {
  const [settled, setSettled] = useState(value);
  useEffect(() => {
    if (value === settled) return;
    const timer = setTimeout(() => startTransition(() => setSettled(value)), SETTLE_MS);
    return () => clearTimeout(timer);
  }, [value, settled]);
  return settled;
}

/** A context whose handlers stay the same, so that new ones do not draw every shape again. */
export function useSteadyContext(context: ShapeContext): ShapeContext {
  const latest = useRef(context);
  useLayoutEffect(() => {
    latest.current = context;
  });
  const { selectedSet, pendingConnectId, powerWireSourceId } = context;
  return useMemo(
    () => ({
      selectedSet,
      pendingConnectId,
      powerWireSourceId,
      onComponentPointerDown: (...press) => latest.current.onComponentPointerDown(...press),
      onConduitPointerDown: (...press) => latest.current.onConduitPointerDown(...press),
      onLabelPointerDown: (...press) => latest.current.onLabelPointerDown(...press),
      onDimPointerDown: (...press) => latest.current.onDimPointerDown(...press),
    }),
    [selectedSet, pendingConnectId, powerWireSourceId],
  );
}

// ── One shape at a time ─────────────────────────────────────────────────────

interface ShapeListProps {
  primitives: readonly DrawPrimitive[];
  surface: ShapeSurface;
  takesPresses: boolean;
  pixelSize?: number;
}

/**
 * A full drawing is drawn in runs of shapes: a step of a drag changes a few shapes, and the runs
 * without one of them are passed over as a whole.
 */
const ShapeList = memo(function ShapeList({ primitives, ...look }: ShapeListProps) {
  return useShapeRuns(primitives, SHAPES_IN_RUN).map((run, place) => (
    <ShapeRun key={place === 0 ? "first" : run[0]?.id} primitives={run} {...look} />
  ));
});

const SHAPES_IN_RUN = 32;

type ShapeRuns = readonly (readonly DrawPrimitive[])[];

/**
 * Parts a drawing into runs of about so many shapes. A run goes on beginning with the same shape: so
 * one that comes or goes changes its own run, and not those that follow. As long as a run draws the
 * same, it stays the same list.
 */
export function useShapeRuns(primitives: readonly DrawPrimitive[], shapesInRun: number): ShapeRuns {
  const latest = useRef<{ primitives: readonly DrawPrimitive[]; runs: ShapeRuns } | null>(null);
  if (latest.current?.primitives !== primitives) {
    const runs = partIntoRuns(primitives, shapesInRun, latest.current?.runs ?? []);
    latest.current = { primitives, runs };
  }
  return latest.current.runs;
}

function partIntoRuns(
  primitives: readonly DrawPrimitive[],
  shapesInRun: number,
  before: ShapeRuns,
): ShapeRuns {
  const known = new Map(before.map((run) => [run[0]?.id, run]));
  // A run may grow to twice its length before it parts.
  const most = known.size === 0 ? shapesInRun : 2 * shapesInRun;
  const runs: DrawPrimitive[][] = [];
  let run: DrawPrimitive[] = [];
  for (const primitive of primitives) {
    const { length } = run;
    const begins = length >= shapesInRun / 2 && known.has(primitive.id);
    if (length === 0 || begins || length === most) {
      run = [];
      runs.push(run);
    }
    run.push(primitive);
  }
  return runs.map((made) => {
    const kept = known.get(made[0]?.id);
    return kept && isSameTree(kept, made) ? kept : made;
  });
}

const ShapeRun = memo(function ShapeRun(props: ShapeListProps) {
  const { primitives, surface, takesPresses, pixelSize = 1 } = props;
  return primitives.map((primitive) => (
    <Shape
      key={primitive.id}
      primitive={primitive}
      surface={surface}
      takesPresses={takesPresses}
      pixelSize={countsPixels(primitive, pixelSize) ? pixelSize : 0}
    />
  ));
});

/** Whether a shape holds something that keeps its size on screen; outlines do that by themselves. */
function countsPixels(primitive: DrawPrimitive, pixelSize: number): boolean {
  if (primitive.kind !== "label") return primitive.kind === "dimension";
  const height = (primitive.heightIn ?? defaultLabelHeight) * DRAWN_SCALE;
  return height < (primitive.minFontPx ?? 4) * pixelSize;
}

interface ShapeProps {
  primitive: DrawPrimitive;
  surface: ShapeSurface;
  takesPresses: boolean;
  pixelSize: number;
}

/** A shape with its pointer target right above it: what is seen on top also takes the press. */
const Shape = memo(function Shape({ primitive, takesPresses, ...look }: ShapeProps) {
  const surface = { ...look.surface, pixelSize: look.pixelSize };
  return (
    <>
      {renderPrimitive(primitive, surface, "visual")}
      {takesPresses && renderPrimitive(primitive, surface, "hits")}
    </>
  );
}, looksTheSame);

/**
 * A view makes its shapes anew after every edit, most of them as they were; and a new selection
 * concerns only the shapes that it marks or no longer marks.
 */
function looksTheSame(a: ShapeProps, b: ShapeProps): boolean {
  if (a.pixelSize !== b.pixelSize || a.takesPresses !== b.takesPresses) return false;
  if (a.primitive === b.primitive && a.surface === b.surface) return true;
  const stateOf = ({ primitive, surface }: ShapeProps) =>
    primitiveState(primitive, surface.context);
  return stateOf(a) === stateOf(b) && isSameTree(a.primitive, b.primitive);
}

// ── Flat markup of schematic pages and wall plates ──────────────────────────

interface AnnotationMarkupLayerProps {
  annotations: readonly SheetAnnotation[];
  /** Drawing units for one inch of paper. */
  textScale: number;
  selectedId?: Id | null;
  selectedIds?: readonly Id[];
  /** Without it the markup only shows. */
  onPointerDown?: (id: Id, event: ShapePress, part?: PrimitivePart) => void;
}

/** Draws in the page's own pixels with y down: the surface scales and moves the whole page. */
export const AnnotationMarkupLayer = memo(function AnnotationMarkupLayer({
  annotations,
  textScale,
  selectedId,
  selectedIds,
  onPointerDown,
}: AnnotationMarkupLayerProps) {
  const selectedSet = useStableValue([...(selectedIds ?? []), ...(selectedId ? [selectedId] : [])]);
  const context = useSteadyContext({
    ...inertPrimitiveContext,
    selectedSet: useMemo(() => new Set(selectedSet), [selectedSet]),
    onComponentPointerDown: (id, event, part) => onPointerDown?.(id, event, part),
  });
  const surface = useMemo<ShapeSurface>(
    () => ({ ...pixelSurfaceOptions, transform: identityViewTransform, context }),
    [context],
  );
  return annotations.map((annotation) => (
    <MarkupShapes
      key={annotation.id}
      annotation={annotation}
      textScale={textScale}
      surface={surface}
      takesPresses={onPointerDown !== undefined}
    />
  ));
});

interface MarkupShapesProps {
  annotation: SheetAnnotation;
  textScale: number;
  surface: ShapeSurface;
  takesPresses: boolean;
}

const MarkupShapes = memo(function MarkupShapes(props: MarkupShapesProps) {
  const { textScale, surface, takesPresses } = props;
  const annotation = useStableValue(props.annotation);
  const primitives = useMemo(
    () =>
      drawAnnotation({
        ...annotation,
        // Measurements belong to the physical views.
        measure: undefined,
        ownerId: annotation.id,
        view: "elevation",
        yDown: true,
        textScale,
      }),
    [annotation, textScale],
  );
  return (
    <g data-sch-item="markup">
      <ShapeList primitives={primitives} surface={surface} takesPresses={takesPresses} />
    </g>
  );
});
