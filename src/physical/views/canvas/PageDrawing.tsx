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
import type { ElementSize } from "../../../foundations/views/canvas/useElementSize";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { useEditor } from "../../../store/editorStore";
import { useToolInHand } from "../../../store/services/toolInHand";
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
  size,
  ...canvas
}: HandleProps & { presses: Partial<ShapeContext>; size: ElementSize }) {
  const { page, transform } = canvas;
  const selectedIds = useEditor((state) => state.selectedIds);
  const powerWireSourceId = useEditor(powerWireSource);
  const selectedTagId = useEditor((state) => state.selectedPlanWallTagId);
  const pieceIds = openModulePieces(page);
  const layers = useShapeRuns(page.shapes, SHAPES_IN_LAYER);
  const room = useMemo(() => seenBounds(transform, size), [transform, size]);
  const pendingConnectId = useToolInHand(
    ({ conduitSource, stubSource }) => conduitSource ?? stubSource,
  );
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

/** What the surface shows of the page, but for its outermost pixels */
function seenBounds({ toWorld }: ViewTransform, { width, height }: ElementSize): UvBounds {
  const [start, end] = [toWorld(1, 1), toWorld(width - 1, height - 1)];
  return { minU: start.u, minV: end.v, maxU: end.u, maxV: start.v };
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
