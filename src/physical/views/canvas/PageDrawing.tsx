import { memo, useMemo } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import {
  type DrawPrimitive,
  inertPrimitiveContext,
} from "../../../foundations/model/drawing/drawPrimitives";
import type { Id, UvBounds } from "../../../foundations/model/scene";
import {
  PrimitiveLayer,
  useShapeRuns,
  useSteadyContext,
} from "../../../foundations/views/canvas/PrimitiveLayer";
import type { ShapeContext } from "../../../foundations/views/canvas/PrimitiveShape";
import { DrawingLayer } from "../../../foundations/views/canvas/ScaledDrawing";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { useShell } from "../../../shell/services/shellState";
import { useEditor } from "../../../store/editorStore";
import { powerWireSource } from "../../model/racks/rackPower";
import type { HandleProps } from "../handles/MarkupItemHandles";
import { PlanWallTagMarker } from "../handles/PlanWallTagMarker";
import { highlightedIds } from "./canvasItems";
import styles from "./PhysicalViewCanvas.module.css";
import { openModulePieces } from "./useCanvasPage";

/** Few layers cost little each time the drawing moves, small ones when something in them does. */
const SHAPES_IN_LAYER = 64;

/** The shapes of the page over the wall tags of its plan. */
export function PageDrawing({
  presses,
  ...canvas
}: HandleProps & { presses: Partial<ShapeContext> }) {
  const { page, transform } = canvas;
  const selectedIds = useEditor((state) => state.selectedIds);
  const powerWireSourceId = useEditor(powerWireSource);
  const selectedTagId = useEditor((state) => state.selectedPlanWallTagId);
  const pieceIds = openModulePieces(page);
  const layers = useShapeRuns(page.shapes, SHAPES_IN_LAYER);
  const room = useStableValue(roomRound(page.bounds));
  const pendingConnectId = useShell(({ conduitSource, stubSource }) => conduitSource ?? stubSource);
  const selectedSet = useStableValue(
    useMemo(
      () => highlightedIds(selectedIds, page.connections, powerWireSourceId),
      [selectedIds, page.connections, powerWireSourceId],
    ),
  );
  const context = useSteadyContext({
    ...inertPrimitiveContext,
    ...presses,
    selectedSet,
    pendingConnectId,
    powerWireSourceId,
  });
  return (
    <>
      <DrawingLayer>
        {page.plan?.wallTags.map((tag) => (
          <PlanWallTagMarker
            key={tag.id}
            {...canvas}
            {...{ tag, transform }}
            isSelected={tag.id === selectedTagId}
          />
        ))}
        {pieceIds && <OpenModule shapes={page.shapes} {...{ pieceIds, transform, context }} />}
      </DrawingLayer>
      {!pieceIds &&
        layers.map((shapes, place) => (
          <ShapeLayer
            key={place === 0 ? "first" : shapes[0]?.id}
            {...{ shapes, transform, context, room }}
          />
        ))}
    </>
  );
}

interface ShapesProps {
  shapes: readonly DrawPrimitive[];
  transform: ViewTransform;
  context: ShapeContext;
}

/** A step of a drag passes over all layers but those that hold what changes. */
const ShapeLayer = memo(function ShapeLayer({ shapes, ...look }: ShapesProps & { room: UvBounds }) {
  return (
    <DrawingLayer>
      <PrimitiveLayer primitives={shapes} {...look} />
    </DrawingLayer>
  );
});

/** Inches: a drawing that grows while something is dragged out of it outgrows its room seldom. */
const ROOM_STEP = 120;

function roomRound({ minU, minV, maxU, maxV }: UvBounds): UvBounds {
  const below = (place: number) => Math.floor(place / ROOM_STEP) * ROOM_STEP;
  return { minU: below(minU), minV: below(minV), maxU: -below(-maxU), maxV: -below(-maxV) };
}

/** While a drawing module is open, all but its pieces is faint and lets presses through. */
function OpenModule({
  shapes,
  pieceIds,
  transform,
  context,
}: ShapesProps & { pieceIds: readonly Id[] }) {
  const isPiece = (shape: DrawPrimitive) => pieceIds.includes(shapeOwnerId(shape) ?? "");
  return (
    <>
      <g className={styles.frozen}>
        <PrimitiveLayer
          primitives={shapes.filter((shape) => !isPiece(shape))}
          transform={transform}
        />
      </g>
      <PrimitiveLayer primitives={shapes.filter(isPiece)} {...{ transform, context }} />
    </>
  );
}

function shapeOwnerId({ componentId, highlightId, owner }: DrawPrimitive): Id | undefined {
  return componentId ?? highlightId ?? owner?.id;
}
