/*
 * Shows the handles of the one selected item and turns a press on a handle into a gesture. The id
 * is looked up among the viewports, tables and tags of the page, and each kind gets its own set of
 * handles. Positions on paper go through the sheet transform to get screen frames for drawing,
 * while the press itself is read with pointAt and handed to a drag builder. The resulting gesture
 * goes to onStart, so no drag state is kept here. Tag lines are the exception in one way: their
 * drags write to the editor store through the setLength callback given to them.
 */
import type { PointerEvent } from "react";
import type { Id, SheetPage, SheetViewport, UvPoint } from "../../../foundations/model/scene";
import { editorStore, useSceneInWork } from "../../../store/editorStore";
import { croppableEdges, type FrameCorner } from "../../model/frameResize";
import { paperRectToScreen, paperToScreen, type SheetTransform } from "../../model/paperCanvas";
import { sheetTableSize } from "../../model/tables/tableLayout";
import {
  type DrawnTag,
  sheetTag,
  viewportTag,
  viewportTagLayout,
} from "../../model/viewports/viewportTags";
import { viewportFrame } from "../../model/viewports/viewportViewModel";
import { useTableSource } from "../tables/useTableSource";
import { FrameCornerHandles, FrameEdgeHandles } from "./FrameHandles";
import {
  type SheetGesture,
  tableResizeDrag,
  tagLineDrag,
  viewportCropDrag,
  viewportResizeDrag,
} from "./sheetDrags";
import { TagLineHandle } from "./ViewportTag";

interface SheetHandlesProps {
  page: SheetPage;
  /** The one selected item */
  itemId: Id;
  sheet: SheetTransform;
  pointAt: (event: { clientX: number; clientY: number }) => UvPoint;
  onStart: (event: PointerEvent<Element>, gesture: SheetGesture) => void;
}

/** Handles of a viewport, table or tag. Those of markup are the shared ones. */
export function SheetHandles(props: SheetHandlesProps) {
  // Hooks are called only in the components rendered below, so the early returns here can't change
  // the order of hooks between renders.
  const { page, itemId } = props;
  const viewport = page.viewports.find(({ id }) => id === itemId);
  if (viewport) return <ViewportHandles {...props} viewport={viewport} />;
  if (page.tables.some(({ id }) => id === itemId)) return <TableHandles {...props} />;
  const tag = page.tags.find(({ id }) => id === itemId);
  // An id that is none of the three, such as that of an annotation, draws nothing.
  if (!tag) return null;
  const { sheet } = props;
  const size = { pxPerInch: sheet.sheetPxPerInch, isSelected: true };
  return (
    <LineHandle
      {...props}
      tag={sheetTag(tag, paperToScreen(sheet, tag), size)}
      snapsToFrame={false}
      setLength={(length) => {
        // A free tag has no frame to snap to, so a null length is ignored and the tag keeps the
        // one it has.
        if (length !== null)
          editorStore.getState().updateSheetTagLive(itemId, { lineLength: length });
      }}
    />
  );
}

function ViewportHandles({ viewport, ...props }: SheetHandlesProps & { viewport: SheetViewport }) {
  const { sheet, pointAt, onStart } = props;
  const scene = useSceneInWork((inWork) => inWork);
  const { visible, followsTag } = viewportFrame(scene, viewport);
  // The handles stand on the visible part of the viewport, and its tag is laid out from this same
  // frame, so both follow a crop.
  const frame = paperRectToScreen(sheet, visible);
  const tag = viewportTag(viewport, frame, { pxPerInch: sheet.sheetPxPerInch });
  return (
    <>
      {tag && (
        <LineHandle
          {...props}
          tag={tag}
          snapsToFrame
          setLength={(length) => {
            // Unlike on a free tag, null counts here: it reaches the store as undefined.
            const lineLength = length ?? undefined;
            editorStore.getState().updateSheetViewportLive(viewport.id, { lineLength });
          }}
        />
      )}
      <FrameCornerHandles
        frame={frame}
        onPress={(event, corner) =>
          onStart(event, viewportResizeDrag(viewport, corner, pointAt(event)))
        }
      />
      <FrameEdgeHandles
        frame={frame}
        edges={croppableEdges(followsTag)}
        onPress={(event, edge) => onStart(event, viewportCropDrag(viewport, edge, pointAt(event)))}
      />
    </>
  );
}

function LineHandle({
  tag,
  snapsToFrame,
  setLength,
  pointAt,
  onStart,
}: Pick<SheetHandlesProps, "pointAt" | "onStart"> & {
  tag: DrawnTag;
  snapsToFrame: boolean;
  setLength: (length: number | null) => void;
}) {
  const { lineStartX, lineEndX } = viewportTagLayout(tag);
  // Right edge of the frame on screen: with x 100 and w 300 it is 400. A free tag passes
  // undefined.
  const frameRightX = snapsToFrame ? tag.frame.x + tag.frame.w : undefined;
  return (
    <TagLineHandle
      {...{ tag, snapsToFrame }}
      onPress={(event) => {
        const line = { lineStartX, lineEndX, frameRightX };
        onStart(event, tagLineDrag(line, pointAt(event), setLength));
      }}
    />
  );
}

function TableHandles({ page, itemId, sheet, pointAt, onStart }: SheetHandlesProps) {
  const source = useTableSource();
  const table = page.tables.find(({ id }) => id === itemId);
  if (!table) return null;
  const { width: w, height: h } = sheetTableSize(table, source);
  // This box stays in paper units for the drag; only the drawn frame is converted to the screen.
  const box = { x: table.x, y: table.y, w, h };
  const resize = (event: PointerEvent<Element>, corner: FrameCorner) =>
    onStart(event, tableResizeDrag(table, box, { corner, at: pointAt(event) }));
  return <FrameCornerHandles frame={paperRectToScreen(sheet, box)} onPress={resize} />;
}
