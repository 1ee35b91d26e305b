import { useMemo } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import {
  type DrawPrimitive,
  inertPrimitiveContext,
} from "../../../foundations/model/drawing/drawPrimitives";
import type { Id } from "../../../foundations/model/scene";
import { PrimitiveLayer } from "../../../foundations/views/canvas/PrimitiveLayer";
import type { ShapeContext } from "../../../foundations/views/canvas/PrimitiveShape";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { useShell } from "../../../shell/services/shellState";
import { useEditor } from "../../../store/editorStore";
import { powerWireSource } from "../../model/racks/rackPower";
import type { HandleProps } from "../handles/MarkupItemHandles";
import { PlanWallTagMarker } from "../handles/PlanWallTagMarker";
import { highlightedIds } from "./canvasItems";
import styles from "./PhysicalViewCanvas.module.css";
import { openModulePieces } from "./useCanvasPage";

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
  const pendingConnectId = useShell(({ conduitSource, stubSource }) => conduitSource ?? stubSource);
  const selectedSet = useStableValue(
    useMemo(
      () => highlightedIds(selectedIds, page.connections, powerWireSourceId),
      [selectedIds, page.connections, powerWireSourceId],
    ),
  );
  const context = {
    ...inertPrimitiveContext,
    ...presses,
    selectedSet,
    pendingConnectId,
    powerWireSourceId,
  };
  return (
    <>
      {page.plan?.wallTags.map((tag) => (
        <PlanWallTagMarker
          key={tag.id}
          {...canvas}
          {...{ tag, transform }}
          isSelected={tag.id === selectedTagId}
        />
      ))}
      {pieceIds ? (
        <OpenModule shapes={page.shapes} {...{ pieceIds, transform, context }} />
      ) : (
        <PrimitiveLayer primitives={page.shapes} {...{ transform, context }} />
      )}
    </>
  );
}

/** While a drawing module is open, all but its pieces is faint and lets presses through. */
function OpenModule({
  shapes,
  pieceIds,
  transform,
  context,
}: {
  shapes: readonly DrawPrimitive[];
  pieceIds: readonly Id[];
  transform: ViewTransform;
  context: ShapeContext;
}) {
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
