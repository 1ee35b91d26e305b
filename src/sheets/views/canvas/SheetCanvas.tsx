import { type DragEvent, type PointerEvent, useMemo, useRef, useState } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { nudgeStep, sheetNudgeSteps } from "../../../foundations/model/canvas/nudging";
import { sheetViewportMime } from "../../../foundations/model/editing/dragTypes";
import { modKeyLabel } from "../../../foundations/model/editing/keyboard";
import type { Box } from "../../../foundations/model/geometry/boxResize";
import { isAnnotationTool } from "../../../foundations/model/markup/annotationTools";
import { sheetMarkup } from "../../../foundations/model/markup/markupGestures";
import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { Id, SheetPage } from "../../../foundations/model/scene";
import { makeGridSnapper } from "../../../foundations/services/pasteTargets";
import { FrameButton } from "../../../foundations/views/canvas/FrameButton";
import { ScaledDrawing } from "../../../foundations/views/canvas/ScaledDrawing";
import { useArrowNudge } from "../../../foundations/views/canvas/useArrowNudge";
import { usePasteTarget } from "../../../foundations/views/canvas/usePasteTarget";
import { useSteadyHandlers } from "../../../foundations/views/canvas/useSteadyHandlers";
import { useContextMenu } from "../../../foundations/views/controls/PopupMenu";
import { useStableSelector, useStableValue } from "../../../foundations/views/controls/stableValue";
import { AnnotationHandles } from "../../../foundations/views/markup/AnnotationHandles";
import { DrawingPreview } from "../../../foundations/views/markup/DrawingPreview";
import { AnnotationTextEditor } from "../../../foundations/views/markup/InlineTextEditor";
import { useMarkupGestures } from "../../../foundations/views/markup/useMarkupGestures";
import { useCanvasGesture } from "../../../physical/views/canvas/useCanvasGesture";
import { useShell } from "../../../shell/services/shellState";
import { editorStore, useEditor } from "../../../store/editorStore";
import { selectedSheetItemIds } from "../../../store/model/selection";
import type { PaneEditorProps } from "../../../store/views/paneEditor";
import { groupMenuItems, useArrangeMenu } from "../../../store/views/useArrangeMenu";
import { readPickedDrawing } from "../../model/droppedDrawing";
import { sheetSnapStep } from "../../model/paperCanvas";
import { defaultSheetBook, sheetPaperInches } from "../../model/sheetBook";
import { type ItemBox, sheetItemBoxes } from "../../model/sheetMarquee";
import {
  emptySheetHint,
  sheetPageHasContent,
  sheetPageOrActive,
  viewportBeingEdited,
} from "../../model/sheetPages";
import { tableSourceOf } from "../../model/tables/tableContent";
import { sheetTableSize } from "../../model/tables/tableLayout";
import { defaultSheetTableScale } from "../../model/tables/tableSeries";
import { viewportFrame } from "../../model/viewportViewModel";
import styles from "./SheetCanvas.module.css";
import { SheetHandles, SheetMarquee } from "./SheetHandles";
import { SheetPageDrawing, type SheetPageDrawingProps } from "./SheetPageDrawing";
import { sheetMarqueeDrag } from "./sheetDrags";
import { sheetPresses } from "./sheetPresses";
import { insideViewDrag, useInsideView } from "./useInsideView";
import { useSheetView } from "./useSheetView";

/** The editor of one sheet: paper on a desk. */
export function SheetCanvas(props: PaneEditorProps) {
  const stored = useEditor(({ scene }) => scene.sheet);
  const projectName = useEditor(({ scene }) => scene.projectName);
  const book = useMemo(() => stored ?? defaultSheetBook(projectName), [stored, projectName]);
  const paper = useStableValue(sheetPaperInches(book));
  const page = sheetPageOrActive(book, props.pageId);
  return page ? <SheetSurface {...props} {...{ page, paper }} /> : null;
}

function SheetSurface({
  page,
  paper,
  paneIndex,
  cameraKey,
  isActive,
}: PaneEditorProps & { page: SheetPage; paper: FrameSize }) {
  const container = useRef<HTMLDivElement>(null);
  const inside = useInsideView(page);
  const view = useSheetView({ page, paper, cameraKey, inside, containerRef: container });
  const { sheet, transform, pointAt, camera, fittedScale } = view;
  const { scale } = transform;
  const tool = useShell((state) => state.tool);
  const snaps = useEditor((state) => state.snapEnabled);
  const openId = useEditor(viewportBeingEdited);
  const selected = useSelectedItems();
  const [editedTextId, setEditedTextId] = useState<Id | null>(null);
  const [marqueeBoxes, setMarqueeBoxes] = useState<readonly ItemBox[]>([]);
  const menu = useContextMenu();
  const arrangeItems = useArrangeMenu("sheet", page.id);
  const store = editorStore.getState();

  const gesture = useCanvasGesture(container, (event) => {
    return { at: pointAt(event), scale, shift: event.shiftKey, alt: event.altKey };
  });
  const markup = useMarkupGestures({
    ...{ surface: sheetMarkup, containerRef: container, tool, snaps, pointAt, scale },
    beginChange: store.beginChange,
    cancelChange: store.cancelChange,
    onPlace: store.addSheetAnnotation,
    onDrag: store.updateSheetAnnotationLive,
  });
  const placesItem = tool === "sheetTag" || tool === "sheetTable";
  const hasTool = placesItem || isAnnotationTool(tool);
  const presses = useSteadyHandlers(
    sheetPresses({
      ...{ page, pointAt, hasTool },
      isSequenceOpen: markup.sequenceOpen,
      start: gesture.start,
      editText: setEditedTextId,
      lookAround(event, viewportId) {
        if (inside.viewport?.id !== viewportId) return false;
        gesture.start(event, insideViewDrag(inside.viewport, { at: pointAt(event), sheet }));
        return true;
      },
      enterViewport: inside.enter,
    }),
  );

  function pressCanvas(event: PointerEvent<Element>): void {
    if (openId) {
      store.select(null);
      return;
    }
    if (markup.press(event)) return;
    const at = pointAt(event);
    if (tool === "sheetTag") {
      store.addSheetTag({ x: at.u, y: at.v });
    } else if (tool === "sheetTable") {
      const { width, height } = newTableSize();
      store.addSheetTable({ x: at.u - width / 2, y: at.v - height / 2 });
    } else {
      store.selectSheetItems([]);
      if (inside.viewport) return;
      const boxes = itemBoxes(page, (camera.zoom || 1) / scale);
      setMarqueeBoxes(boxes);
      gesture.start(event, sheetMarqueeDrag(page, boxes, at));
    }
  }

  function dropDrawing(event: DragEvent): void {
    const drawing = readPickedDrawing(event.dataTransfer.getData(sheetViewportMime));
    if (!drawing) return;
    event.preventDefault();
    // New viewports go onto the page in front, and a drop is no press that would bring it there.
    store.focusPane(paneIndex);
    const { u: x, v: y } = pointAt(event);
    const { view: kind, ...source } = drawing;
    store.addSheetViewport(kind, { ...source, center: { x, y } });
  }

  const isBusy = gesture.isRunning || markup.isDragging || editedTextId !== null;
  const canNudge = isActive && !isBusy && !inside.viewport && !openId;
  useArrowNudge(canNudge, ({ x, y }, shift) => {
    const step = nudgeStep(sheetNudgeSteps, snaps, shift);
    return store.nudgeSheetSelection(x * step, y * step);
  });
  usePasteTarget(true, () => ({
    element: container.current,
    toPage(clientX, clientY) {
      const { u: x, v: y } = pointAt({ clientX, clientY });
      return { x, y };
    },
    plane: "sheet",
    pageId: page.id,
    snap: snaps ? makeGridSnapper(sheetSnapStep) : null,
  }));

  const only = selected.size === 1 ? [...selected][0] : undefined;
  const hasHandles = only !== undefined && only !== inside.viewport?.id && !openId;
  const onlyMark = page.annotations.find(({ id }) => id === only);
  const editedMark = page.annotations.find(({ id }) => id === editedTextId);
  const { marquee } = gesture.feedback;
  return (
    <div
      ref={container}
      role="application"
      aria-label={page.sheetNumber}
      className={styles.canvas}
      data-draws={hasTool}
      data-hand={camera.isPanning ? "closed" : camera.spacePan ? "open" : undefined}
      {...camera.pointerGuard}
      onPointerDown={pressCanvas}
      onPointerMove={(event) => gesture.move(event) || markup.move(event)}
      onPointerUp={(event) => gesture.finish(event) || markup.release(event)}
      onPointerCancel={gesture.finish}
      onLostPointerCapture={gesture.finish}
      onDoubleClick={(event) => markup.doubleClick(event)}
      onContextMenu={(event) => {
        if (inside.viewport || hasTool) return;
        menu.open(event, [...arrangeItems(), ...groupMenuItems()]);
      }}
      onDragOver={acceptDrawing}
      onDrop={dropDrawing}
    >
      <ScaledDrawing transform={transform}>
        {(drawn) => (
          <PagePicture
            {...{ page, paper, presses, openId }}
            transform={drawn}
            live={transform}
            surface={view.size}
            zoom={drawn.scale / fittedScale}
            mode="screen"
            selectedIds={selected}
            insideId={inside.viewport?.id}
          />
        )}
      </ScaledDrawing>
      <svg className={styles.overlay} aria-hidden="true">
        {!sheetPageHasContent(page) && (
          <text
            className={styles.hint}
            {...transform.toScreen({ u: paper.width / 2, v: paper.height / 2 })}
          >
            {emptySheetHint}
          </text>
        )}
        {hasHandles && !onlyMark && (
          <SheetHandles
            itemId={only}
            {...{ page, sheet, pointAt }}
            zoom={scale / fittedScale}
            onStart={gesture.start}
          />
        )}
        {hasHandles && onlyMark && !editedMark && !markup.sequence && (
          <AnnotationHandles
            item={onlyMark}
            surface={sheetMarkup}
            transform={transform}
            onPress={(grip, event) => markup.grab(event, onlyMark.id, onlyMark, grip)}
          />
        )}
        <DrawingPreview sequence={markup.sequence} draft={markup.draft} transform={transform} />
        {marquee && <SheetMarquee {...{ marquee, sheet }} boxes={marqueeBoxes} />}
      </svg>
      {editedMark && (
        <AnnotationTextEditor
          key={editedMark.id}
          item={editedMark}
          yDown={false}
          textScale={1}
          transform={transform}
          onCommit={(text) => {
            store.updateSheetAnnotation(editedMark.id, { text });
            setEditedTextId(null);
          }}
          onCancel={() => setEditedTextId(null)}
        />
      )}
      <div className={styles.readout}>
        {inside.viewport
          ? `Inside view · scale ${inside.viewport.scale} · Esc`
          : `Zoom ${camera.zoom.toFixed(camera.zoom >= 10 ? 0 : 1)}× · ${modKeyLabel()}+scroll · Space+drag pan`}
      </div>
      <FrameButton
        title="Frame sheet"
        id={paneIndex === 0 ? "frame-page-sheet" : undefined}
        onClick={view.framePage}
      />
      {menu.element}
    </div>
  );
}

function useSelectedItems(): ReadonlySet<Id> {
  const ids = useEditor(useStableSelector(selectedSheetItemIds));
  return useMemo(() => new Set(ids), [ids]);
}

function itemBoxes(page: SheetPage, tagPx: number): ItemBox[] {
  const { scene } = editorStore.getState();
  const source = tableSourceOf(scene);
  return sheetItemBoxes(page, {
    visibleBoxOf: (viewport) => viewportFrame(scene, viewport).visible,
    sizeOfTable: (table) => sheetTableSize(table, source),
    tagPx,
    insideViewportId: null,
  });
}

/** Of the index of all sheets that the table tool places */
function newTableSize(): FrameSize {
  const table = { id: "", type: "sheetIndex", x: 0, y: 0, scale: defaultSheetTableScale } as const;
  return sheetTableSize(table, tableSourceOf(editorStore.getState().scene));
}

function acceptDrawing(event: DragEvent): void {
  if (!event.dataTransfer.types.includes(sheetViewportMime)) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = "copy";
}

// ── The picture of the page ──────────────────────────────────────────────────

function PagePicture({
  live,
  surface,
  ...drawing
}: SheetPageDrawingProps & {
  /** How the sheet lies at the moment; the picture may still be on its way there. */
  live: ViewTransform;
  surface: FrameSize;
}) {
  const near = useStableValue(areaNearView(drawing.transform, live, surface));
  return <SheetPageDrawing {...drawing} near={near} />;
}

/** What the user sees of a picture, in steps of whole surfaces: most pans stay within one. */
function areaNearView(
  drawn: ViewTransform,
  live: ViewTransform,
  { width, height }: FrameSize,
): Box {
  const corner = drawn.toScreen(live.toWorld(0, 0));
  const [column, row] = [Math.floor(corner.x / width), Math.floor(corner.y / height)];
  return { x: column * width, y: row * height, w: 2 * width, h: 2 * height };
}
