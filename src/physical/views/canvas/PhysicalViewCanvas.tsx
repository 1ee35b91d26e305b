import {
  type DragEvent,
  type MouseEvent,
  type PointerEvent,
  useEffect,
  useRef,
  useState,
} from "react";
import { partMime } from "../../../foundations/model/editing/dragTypes";
import { isToggleSelectKey } from "../../../foundations/model/editing/keyboard";
import { isAnnotationTool } from "../../../foundations/model/markup/annotationTools";
import type { PhysicalView, UvPoint } from "../../../foundations/model/scene";
import { makeGridSnapper } from "../../../foundations/services/pasteTargets";
import { FrameButton } from "../../../foundations/views/canvas/FrameButton";
import { ScaledDrawing } from "../../../foundations/views/canvas/ScaledDrawing";
import { useArrowNudge } from "../../../foundations/views/canvas/useArrowNudge";
import { usePasteTarget } from "../../../foundations/views/canvas/usePasteTarget";
import { useContextMenu } from "../../../foundations/views/controls/PopupMenu";
import { DrawingPreview } from "../../../foundations/views/markup/DrawingPreview";
import { useShell } from "../../../shell/services/shellState";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { PaneEditorProps } from "../../../store/views/paneEditor";
import { groupMenuItems, useArrangeMenu } from "../../../store/views/useArrangeMenu";
import {
  BackgroundHandles,
  PlanBackground,
  pickTextPiece,
  piecesInMarquee,
  pressBackground,
  selectForMenu,
  useEditedBackground,
} from "./backgroundGestures";
import { CalibrationDialog, CalibrationPoints, Magnifier, UnscaledPlanBanner } from "./Calibration";
import { EmptyPageHint, GestureOverlay, PaperSheet, ZoomReadout } from "./CanvasOverlays";
import { itemAroundPoint } from "./canvasItems";
import { useCanvasMarkup } from "./canvasMarkup";
import { moduleMenuItems, planBackgroundMenuItems, selectedOnPage } from "./canvasMenus";
import { marqueeDrag, nudgeSelection } from "./dragMoves";
import { InPlaceEditors, type OpenEditor, OpenModuleBanner } from "./InPlaceEditors";
import { PageDrawing } from "./PageDrawing";
import styles from "./PhysicalViewCanvas.module.css";
import { WallTagDraft } from "./PlanWallTagMarker";
import { type PressedCanvas, pressedByTool, pressHandlers } from "./pressHandlers";
import { SelectionHandles } from "./SelectionHandles";
import { useCanvasGesture } from "./useCanvasGesture";
import { useCanvasPage } from "./useCanvasPage";
import { useCanvasView } from "./useCanvasView";
import { MeasureDraft, SnapMarker } from "./useMeasureTool";
import { usePointPicking } from "./usePointPicking";

const frameButtons = {
  plan: { title: "Frame sheet", helpId: "frame-plan-sheet" },
  section: { title: "Frame section", helpId: "frame-section" },
  elevation: { title: "Frame elevation", helpId: "frame-elevation" },
} as const;

/** The editor of one elevation, section or plan. */
export function PhysicalViewCanvas(props: PaneEditorProps) {
  const { paneIndex, pageId, cameraKey, isActive } = props;
  const view = props.view as PhysicalView;
  const container = useRef<HTMLDivElement>(null);
  const page = useCanvasPage(view, pageId);
  const isPaper = page.plan?.paper !== undefined;
  const { bounds, shapes, underlay } = page;
  const looking = useCanvasView({
    ...{ view, cameraKey, isPaper, bounds, underlay },
    containerRef: container,
  });
  const { transform, pointAt, camera, size } = looking;
  const { scale } = transform;
  const tool = useShell((state) => state.tool);
  const [openEditor, setOpenEditor] = useState<OpenEditor | null>(null);
  const menu = useContextMenu();
  const arrangeItems = useArrangeMenu(view, pageId);
  const store = editorStore.getState();

  const background = useEditedBackground(page);
  const gesture = useCanvasGesture(container, (event) => {
    return { at: pointAt(event), scale, shift: event.shiftKey, alt: event.altKey };
  });
  const picking = usePointPicking({ page, tool, scale, pointAt });
  const markup = useCanvasMarkup({
    ...{ page, tool, pointAt, scale, containerRef: container },
    snappedPointAt: (event) => picking.snappedCorner(event).at,
  });
  const wallTag = useWallTagCursor(view, pointAt);
  const hasTool = isAnnotationTool(tool) || picking.isPicking;
  const pressed: PressedCanvas = {
    ...{ page, pointAt },
    start: gesture.start,
    isSequenceOpen: markup.sequenceOpen,
    editText: (id) => setOpenEditor({ kind: "text", id }),
    editLength: (id) => afterPress(() => setOpenEditor({ kind: "length", id })),
  };
  const presses = pressHandlers(pressed);

  function pressCanvas(event: PointerEvent<Element>): void {
    const at = pointAt(event);
    const around = isAnnotationTool(tool) ? null : itemAroundPoint(shapes, at);
    if (around) presses.onComponentPointerDown(around, event as PointerEvent<SVGElement>);
    if (event.isPropagationStopped()) return;
    if (pressedByTool(pressed, event) || markup.press(event)) return;
    const taken = background && pressBackground(event, { page, background, transform, at });
    if (taken === "selected") return;
    if (taken) {
      gesture.start(event, taken);
      return;
    }
    const isAdditive = isToggleSelectKey(event);
    if (!isAdditive) {
      store.select(null);
      store.selectPlanWallTag(null);
    }
    const marquee = marqueeDrag(page, { at, isAdditive }, (frame) =>
      piecesInMarquee(background, frame),
    );
    gesture.start(event, marquee);
  }

  function movePointer(event: PointerEvent<Element>): void {
    if (gesture.move(event) || markup.move(event)) return;
    if (!picking.hover(event)) wallTag.follow(event);
  }

  function doubleClick(event: MouseEvent): void {
    if (picking.doubleClick(event) || markup.doubleClick(event) || hasTool || !background) return;
    const { selectedIds, selectedPlanWallTagId } = editorStore.getState();
    // The clicks were on an item.
    if (selectedIds.length > 0 || selectedPlanWallTagId) return;
    const piece = pickTextPiece(background, pointAt(event), transform);
    if (piece !== null) setOpenEditor({ kind: "pieceText", piece });
  }

  function openMenu(event: MouseEvent): void {
    if (isAnnotationTool(tool)) return;
    if (background?.vector && !background.movesWhole) {
      const hasPieces = selectForMenu(background, pointAt(event), transform);
      const { selectedIds } = editorStore.getState();
      if (hasPieces || selectedOnPage(page, selectedIds).length === 0) {
        menu.open(event, planBackgroundMenuItems(hasPieces));
        return;
      }
    }
    const moduleItems = moduleMenuItems(page, () => setOpenEditor({ kind: "createModule" }));
    menu.open(event, [...arrangeItems(), ...groupMenuItems(), ...moduleItems]);
  }

  function dropPart(event: DragEvent): void {
    const partId = event.dataTransfer.getData(partMime);
    if (!partId) return;
    event.preventDefault();
    // The part goes into the drawing in front, and the inspector shows it.
    store.focusPane(paneIndex);
    store.addComponentFromPartAt(partId, { view, ...pointAt(event) });
  }

  const isBusy = gesture.isRunning || markup.isDragging || openEditor !== null;
  useArrowNudge(isActive && !isBusy, (direction, shift) => nudgeSelection(page, direction, shift));
  useDropAnchor(isActive, view, transform.toWorld(size.width / 2, size.height / 2));
  const snaps = useEditor((state) => state.snapEnabled);
  usePasteTarget(pageId !== null, () => ({
    element: container.current,
    toPage: (clientX, clientY) => {
      const { u, v } = pointAt({ clientX, clientY });
      return { x: u, y: v };
    },
    ...{ plane: "model", view, pageId },
    snap: snaps ? makeGridSnapper(1) : null,
  }));

  const handles = { page, transform, pointAt, onStart: gesture.start };
  const { feedback } = gesture;
  const marqueePieces = feedback.marquee ? piecesInMarquee(background, feedback.marquee) : [];
  return (
    <div
      ref={container}
      role="application"
      aria-label={view}
      className={styles.canvas}
      data-paper={isPaper}
      data-picks={usePicksPoints(view) || hasTool}
      data-moves-background={background?.movesWhole}
      data-hand={camera.isPanning ? "closed" : camera.spacePan ? "open" : undefined}
      {...camera.pointerGuard}
      onPointerDown={pressCanvas}
      onPointerMove={movePointer}
      onPointerUp={(event) => gesture.finish(event) || markup.release(event)}
      onPointerCancel={gesture.finish}
      onLostPointerCapture={gesture.finish}
      onPointerLeave={picking.leave}
      onDoubleClick={doubleClick}
      onContextMenu={openMenu}
      onDragOver={acceptPart}
      onDrop={dropPart}
    >
      <div className={styles.drawing} onPointerDownCapture={picking.press}>
        <svg className={styles.overlay} aria-hidden="true">
          {isPaper && <PaperSheet {...{ bounds, transform }} />}
          <PlanBackground
            {...{ page, background, marqueePieces, transform, size }}
            preview={feedback.background}
          />
        </svg>
        <ScaledDrawing transform={transform}>
          {(drawn) => <PageDrawing {...handles} transform={drawn} presses={presses} />}
        </ScaledDrawing>
        <svg className={styles.overlay} aria-hidden="true">
          <EmptyPageHint page={page} />
          {background && (
            <BackgroundHandles
              {...{ background, transform }}
              hasTool={hasTool || openEditor !== null}
              preview={feedback.background}
            />
          )}
          {!markup.sequence && !picking.isPicking && openEditor?.kind !== "text" && (
            <SelectionHandles
              {...handles}
              surface={markup.surface}
              angle={feedback.angle}
              onGrip={(event, { id, item, grip }) => markup.grabHandle(event, id, item, grip)}
            />
          )}
          {wallTag.start && <WallTagDraft {...{ transform }} {...wallTag} start={wallTag.start} />}
          <DrawingPreview sequence={markup.sequence} draft={markup.draft} transform={transform} />
          <MeasureDraft
            {...{ transform, units: page.units, textScale: page.textScale }}
            kind={picking.measureKind}
            points={picking.measure.points}
            cursor={picking.measure.cursor}
          />
          {picking.isCalibrating && (
            <CalibrationPoints cursor={picking.hovered?.at ?? null} transform={transform} />
          )}
          {picking.hovered?.snap && (
            <SnapMarker snap={picking.hovered.snap} transform={transform} />
          )}
          <GestureOverlay {...{ feedback, shapes, transform }} />
        </svg>
      </div>
      {picking.isCalibrating && picking.hovered && (
        <Magnifier {...{ page, transform, size }} pointer={picking.hovered.at} />
      )}
      {picking.isCalibrating && isActive && <CalibrationDialog page={page} />}
      {picking.isPicking && !picking.isCalibrating && isActive && (
        <UnscaledPlanBanner page={page} />
      )}
      <OpenModuleBanner page={page} onDone={() => setOpenEditor({ kind: "finishModule" })} />
      <InPlaceEditors
        open={openEditor}
        onOpen={setOpenEditor}
        {...{ page, background, transform }}
      />
      {view === "plan" && <ZoomReadout zoom={camera.zoom} />}
      <FrameButton
        title={frameButtons[view].title}
        id={paneIndex === 0 ? frameButtons[view].helpId : undefined}
        onClick={looking.frameAll}
      />
      {menu.element}
    </div>
  );
}

function acceptPart(event: DragEvent): void {
  if (!event.dataTransfer.types.includes(partMime)) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = "copy";
}

/** A press gives the focus away when it ends: a field that it opens must wait for that. */
function afterPress(open: () => void): void {
  window.addEventListener("pointerup", () => setTimeout(open), { once: true });
}

/** New items that are placed without a pointer land in the middle of the active pane. */
function useDropAnchor(isActive: boolean, view: PhysicalView, { u, v }: UvPoint): void {
  useEffect(() => {
    if (isActive) editorStore.getState().setViewDropAnchor(view, u, v);
  }, [isActive, view, u, v]);
}

/** Whether a press now picks a component or a place instead of selecting. */
function usePicksPoints(view: PhysicalView): boolean {
  const tool = useShell((state) => state.tool);
  const isWiring = useEditor((state) => state.powerWireSourceId !== null);
  const isPlacing = useEditor((state) => state.pendingPlaceSchematicId !== null);
  const picksOnPlan = view === "plan" && (isPlacing || tool === "wallTag");
  return picksOnPlan || isWiring || tool === "conduit" || tool === "stub";
}

/** The second end of a wall follows the pointer until it is clicked. */
function useWallTagCursor(view: PhysicalView, pointAt: (event: PointerEvent<Element>) => UvPoint) {
  const draft = useShell((state) => state.wallTagDraft);
  const [cursor, setCursor] = useState<UvPoint | null>(null);
  const start = view === "plan" ? draft : null;
  if (!start && cursor) setCursor(null);
  return {
    start,
    cursor,
    follow(event: PointerEvent<Element>): void {
      if (start) setCursor(pointAt(event));
    },
  };
}
