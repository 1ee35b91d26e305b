/*
 * Puts one pane together: it loads the page, derives the view of it, turns pointer input into
 * gestures, and stacks background, shapes, handles, editors and buttons. The hooks feed each other
 * in order, since the view needs the page and the presses need both. Gestures report back as
 * feedback, which the background and the handle layer draw before the store changes. The pane's
 * own state is the open editor, set by presses, the menu and the module banner. Two small hooks
 * tell the rest of the program where new and pasted items land in this pane.
 */
import { use, useEffect, useRef, useState } from "react";
import { makeGridSnapper } from "../../../foundations/model/geometry/gridRounding";
import type { PhysicalView, UvPoint } from "../../../foundations/model/scene";
import { CanvasOverlay, ZoomReadout } from "../../../foundations/views/canvas/CanvasOverlay";
import { FrameButton } from "../../../foundations/views/canvas/FrameButton";
import { ActivePane } from "../../../foundations/views/canvas/paneContext";
import { useMenuKey } from "../../../foundations/views/canvas/useMenuKey";
import { usePasteTarget } from "../../../foundations/views/canvas/usePasteTarget";
import { type MenuEvent, useContextMenu } from "../../../foundations/views/controls/PopupMenu";
import { ScaledDrawing } from "../../../foundations/views/shapes/ScaledDrawing";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { PaneEditorProps } from "../../../store/views/paneEditorProps";
import { useArrowSteps } from "../../../store/views/useArrowSteps";
import { CalibrationDialog, UnscaledPlanBanner } from "../measuring/Calibration";
import { Magnifier } from "../measuring/Magnifier";
import { EmptyPageHint, PaperSheet } from "./CanvasOverlays";
import { useCanvasMenu } from "./canvasMenus";
import { nudgeSelection } from "./dragMoves";
import { HandleLayer } from "./HandleLayer";
import { InPlaceEditors, type OpenEditor, OpenModuleBanner } from "./InPlaceEditors";
import { PageDrawing } from "./PageDrawing";
import styles from "./PhysicalViewCanvas.module.css";
import { PlanBackground } from "./PlanBackground";
import { useCanvasPage } from "./useCanvasPage";
import { partDropHandlers, useCanvasPresses } from "./useCanvasPresses";
import { type CanvasView, useCanvasView } from "./useCanvasView";

/**
 * Every view needs an entry, as the button below reads its title without a check. The helpId goes
 * to the first pane alone, so the same id does not occur twice when two panes show the same view.
 */
const frameButtons = {
  plan: { title: "Frame sheet", helpId: "frame-plan-sheet" },
  section: { title: "Frame section", helpId: "frame-section" },
  elevation: { title: "Frame elevation", helpId: "frame-elevation" },
} as const;

/** The editor of one elevation, section or plan. */
export function PhysicalViewCanvas(props: PaneEditorProps) {
  const { paneIndex, pageId } = props;
  const isActive = use(ActivePane);
  // The cast is a precondition: for a view other than plan, section or elevation,
  // frameButtons[view] would be undefined and reading its title would throw.
  const view = props.view as PhysicalView;
  const containerRef = useRef<HTMLDivElement>(null);
  const page = useCanvasPage(view, pageId);
  const looking = useCanvasView({ page, cameraKey: props.cameraKey, containerRef });
  const { transform, pointAt, camera, size } = looking;
  // One value for all editors, so opening one replaces another that was open.
  const [openEditor, setOpenEditor] = useState<OpenEditor | null>(null);
  const presses = useCanvasPresses({ page, looking, containerRef, onOpen: setOpenEditor });
  const { gesture, picking, markup, background } = presses;
  const menu = useContextMenu();
  const menuItems = useCanvasMenu(page, pageId, () => setOpenEditor({ kind: "createModule" }));

  // Arrow steps run while no editor is open; in an open text field the arrows belong to the caret.
  useArrowSteps(openEditor === null, (direction, shift) => nudgeSelection(page, direction, shift));
  // The middle of the pane in page units: in a pane of 800 by 600 pixels, the page point under
  // pixel (400, 300). It moves with every pan and zoom.
  useDropAnchor(isActive, view, transform.toWorld(size.width / 2, size.height / 2));
  usePastes(props, containerRef, pointAt);

  // A right click brings the page point under it; the menu key has no place and brings null. While
  // a markup tool is in hand, neither opens the menu.
  function openMenu(event: MenuEvent, at: UvPoint | null): void {
    if (!markup.isToolInHand) menu.open(event, menuItems(background, at, transform));
  }
  useMenuKey(containerRef, (event) => openMenu(event, null));

  // The empty list matters because PlanBackground spreads marqueePieces. The gesture's background
  // is renamed to preview, as background already names the editable underlay.
  const { marqueePieces = [], background: preview } = gesture.feedback;
  // The magnifier needs a hovered point but no active pane. The calibration dialog and the
  // unscaled plan banner wait for the active pane, so they do not show up in several panes at
  // once.
  const { isCalibrating, hovered } = picking;
  const isPaper = page.plan?.paper !== undefined;
  // A pane can be so low that its tools fill it.
  const hasRoom = transform.scale > 0;
  // Spread order counts: a handler in a later spread replaces one of the same name before it, so
  // pointerGuard, the press handlers and the drop handlers must not share event names.
  // pressBeforeItems listens in the capture phase and thus sees a press before the shapes inside
  // do.
  return (
    <div
      ref={containerRef}
      role="application"
      aria-label={view}
      className={styles.canvas}
      data-paper={isPaper}
      data-picks={presses.picksPlaces || presses.hasTool}
      data-draws-markup={markup.isToolInHand}
      data-moves-background={background?.movesWhole}
      data-on-face={presses.hoveredFace !== null}
      {...camera.pointerGuard}
      {...presses.handlers}
      {...partDropHandlers({ paneIndex, page }, pointAt)}
      onContextMenu={(event) => openMenu(event, pointAt(event))}
    >
      {hasRoom && (
        <div className={styles.drawing} onPointerDownCapture={presses.pressBeforeItems}>
          <CanvasOverlay>
            {isPaper && <PaperSheet bounds={page.bounds} transform={transform} />}
            <PlanBackground {...{ page, background, preview, marqueePieces, transform, size }} />
          </CanvasOverlay>
          <ScaledDrawing transform={transform} inLayers>
            {(drawn) => (
              <PageDrawing
                {...{ page, pointAt, size }}
                transform={drawn}
                onStart={gesture.start}
                presses={presses.itemPresses}
              />
            )}
          </ScaledDrawing>
          <EmptyPageHint page={page} />
          <HandleLayer {...{ page, looking, presses }} openEditor={openEditor?.kind} />
        </div>
      )}
      {isCalibrating && hovered && (
        <Magnifier {...{ page, transform, size }} pointer={hovered.at} />
      )}
      {isCalibrating && isActive && <CalibrationDialog page={page} />}
      {picking.isPicking && !isCalibrating && isActive && <UnscaledPlanBanner page={page} />}
      <OpenModuleBanner page={page} onDone={() => setOpenEditor({ kind: "finishModule" })} />
      <InPlaceEditors
        {...{ page, background, transform }}
        open={openEditor}
        onOpen={setOpenEditor}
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

/** New items that are placed without a pointer land in the middle of the active pane. */
function useDropAnchor(isActive: boolean, view: PhysicalView, { u, v }: UvPoint): void {
  // The effect depends on u and v as plain numbers, so a new point object with the same values
  // does not write to the store again.
  useEffect(() => {
    if (isActive) editorStore.getState().setViewDropAnchor(view, u, v);
  }, [isActive, view, u, v]);
}

/** Inches: pasted items keep to whole ones while snapping is on. */
const PASTE_GRID = 1;

function usePastes(
  { view, pageId }: PaneEditorProps,
  containerRef: React.RefObject<HTMLElement | null>,
  pointAt: CanvasView["pointAt"],
): void {
  const snaps = useEditor((state) => state.snapEnabled);
  // Pasting needs a page: with pageId null the first argument is false.
  usePasteTarget(pageId !== null, () => ({
    element: containerRef.current,
    // Turns a place in the browser window into page units; u and v are just renamed to x and y,
    // with no scaling.
    toPage: (clientX, clientY) => {
      const { u, v } = pointAt({ clientX, clientY });
      return { x: u, y: v };
    },
    plane: "model",
    view,
    pageId,
    snap: snaps ? makeGridSnapper(PASTE_GRID) : null,
  }));
}
