/*
 * Shows one wall plate for editing and turns pointer, key, paste and drop input into store
 * actions. The stored plate flows down into the drawing; during a drag the gesture's feedback may
 * supply a changed copy, which is drawn in its place. Item drags, the marquee and the markup tools
 * start through the same surface gesture, and the markup tools have the first say on a press
 * beside the items. The plate lies in a scaled group, while handles and marquee are placed over it
 * with the same transform.
 */
import { type CSSProperties, type DragEvent, type PointerEvent, useRef, useState } from "react";
import type { ViewTransform } from "../../foundations/model/canvas/camera";
import type { Marquee } from "../../foundations/model/canvas/marquee";
import { nudgeStep, plateNudgeSteps } from "../../foundations/model/canvas/nudging";
import { plateFaceMime } from "../../foundations/model/editing/dragTypes";
import { makeGridSnapper } from "../../foundations/model/geometry/gridRounding";
import { plateMarkup } from "../../foundations/model/markup/markupSurfaces";
import type { Id, Wallplate } from "../../foundations/model/scene";
import { acceptDrops } from "../../foundations/views/canvas/acceptDrops";
import { CanvasOverlay } from "../../foundations/views/canvas/CanvasOverlay";
import { FrameButton } from "../../foundations/views/canvas/FrameButton";
import { gridLines } from "../../foundations/views/canvas/gridLines";
import {
  MarqueeFrame,
  MarqueeItemHighlight,
} from "../../foundations/views/canvas/MarqueeHighlights";
import { useMenuKey } from "../../foundations/views/canvas/useMenuKey";
import { usePasteTarget } from "../../foundations/views/canvas/usePasteTarget";
import { type MenuEvent, useContextMenu } from "../../foundations/views/controls/PopupMenu";
import { useStableSelector } from "../../foundations/views/controls/stableValue";
import { AnnotationHandles } from "../../foundations/views/markup/AnnotationHandles";
import { DrawingPreview } from "../../foundations/views/markup/DrawingPreview";
import { DrawToolbar } from "../../foundations/views/markup/DrawToolbar";
import { useMarkupGestures } from "../../foundations/views/markup/useMarkupGestures";
import { AnnotationMarkupLayer } from "../../foundations/views/shapes/PrimitiveLayer";
import { ScaledDrawing } from "../../foundations/views/shapes/ScaledDrawing";
import { pressBeside } from "../../store/commands/itemPresses";
import { editorStore, useEditor } from "../../store/editorStore";
import type { PaneEditorProps } from "../../store/views/paneEditorProps";
import { groupMenuItems, useArrangeMenu } from "../../store/views/useArrangeMenu";
import { useArrowSteps } from "../../store/views/useArrowSteps";
import { useSurfaceGesture } from "../../store/views/useSurfaceGesture";
import { plateSnapStep, snappedPlateMove } from "../model/plateCanvas";
import { selectedPlateIds } from "../model/plateSelection";
import { platePixelsPerInch } from "../model/plateTypes";
import { activeWallplate, wallplateById } from "../model/plateVersions";
import { NewPlateButton } from "./NewPlateButton";
import { PlateConnectionItem } from "./PlateConnectionItem";
import styles from "./PlateEditorCanvas.module.css";
import { PlateOutline, platePixels } from "./PlateFace";
import { PlateTextEditor } from "./PlateTextEditor";
import { type PlateFeedback, plateItemAt, plateItemsDrag, plateMarqueeDrag } from "./plateDrags";
import { platePresses } from "./platePresses";
import { usePlateView } from "./usePlateView";

/** The editor of one wall plate. */
export function PlateEditorCanvas(props: PaneEditorProps) {
  const { paneIndex, pageId } = props;
  // A page id that names no plate falls back to the active plate, and only without either does the
  // empty hint show.
  const plate = useEditor(({ scene }) => wallplateById(scene, pageId) ?? activeWallplate(scene));
  const tool = useEditor((state) => state.tool);
  const snapEnabled = useEditor((state) => state.snapEnabled);
  const setSnap = useEditor((state) => state.setSnap);
  // The plate id is the key of the surface, so another plate mounts it afresh. Otherwise the id of
  // a text being edited would carry over to a plate that does not have it.
  return (
    <div className={styles.editor}>
      <DrawToolbar
        kind="plate"
        helpIds={paneIndex === 0}
        {...{ tool, snapEnabled }}
        onTool={editorStore.getState().setTool}
        onSnap={setSnap}
      />
      {plate ? <PlateSurface key={plate.id} plate={plate} {...props} /> : <NoPlate />}
    </div>
  );
}

function NoPlate() {
  return (
    <div className={styles.empty}>
      <p className={styles.hint}>
        Use + NEW to create a plate, then add connectors from the left palette
      </p>
      <NewPlateButton />
    </div>
  );
}

/**
 * Joins the view, the gesture and the markup tools of one plate. The view turns pointer events
 * into plate positions, the gesture holds the running drag, and the finished changes go to the
 * store under this plate's id.
 */
function PlateSurface(props: PaneEditorProps & { plate: Wallplate }) {
  const { plate, paneIndex, cameraKey } = props;
  const containerRef = useRef<HTMLDivElement>(null);
  const view = usePlateView(plate, { containerRef, cameraKey });
  const { transform, pointAt, inchesAt } = view;
  const { scale } = transform;
  const tool = useEditor((state) => state.tool);
  const snaps = useEditor((state) => state.snapEnabled);
  const selected = useEditor(useStableSelector(selectedPlateIds));
  const [editedId, setEditedId] = useState<Id | null>(null);
  const menu = useContextMenu();
  const arrangeItems = useArrangeMenu("plate", plate.id);
  // Used for its actions only. Values that must redraw the surface come through useEditor, because
  // this read does not subscribe to anything.
  const store = editorStore.getState();

  // A drag gets the plate position of the pointer together with the scale.
  const gesture = useSurfaceGesture<PlateFeedback>(containerRef, (event) => {
    return { at: pointAt(event), scale };
  });
  // A feedback without a shownPlate leaves the stored plate on view, and one without hits
  // highlights no items.
  const { marquee, draft, hits = [], shownPlate = plate } = gesture.feedback;
  // Drawing starts through the same gesture.start as moving items, so its draft arrives in the
  // same feedback as the marquee.
  const markup = useMarkupGestures({
    ...{ surface: plateMarkup, tool, snaps, pointAt, scale },
    start: gesture.start,
    onPlace: (item) => store.addWallplateAnnotation(plate.id, item),
    onEditText: setEditedId,
    onDrag: (id, patch) => store.updateWallplateAnnotationLive(plate.id, id, patch),
  });
  const { isToolInHand } = markup;
  const presses = platePresses({
    ...{ plate, markup },
    onEdit: setEditedId,
    // The press names the ids to carry, which can be more than the one under the pointer. Its
    // click stands after the spread, so it replaces one that the drag object might bring along.
    onHold: (event, id, { held: ids, click }) =>
      gesture.start(event, { ...plateItemsDrag(plate, { id, ids, at: pointAt(event) }), click }),
  });

  usePasteTarget(true, () => ({
    element: containerRef.current,
    // This gives inches, the unit in which connections are stored, and not the pointAt position
    // that the gestures use.
    toPage: (clientX, clientY) => inchesAt({ clientX, clientY }),
    plane: "plate",
    pageId: plate.id,
    snap: snaps ? makeGridSnapper(plateSnapStep) : null,
  }));
  // Arrow keys move items only while something is selected and no text is open, so the text editor
  // keeps its arrow keys for the caret.
  useArrowSteps(selected.length > 0 && editedId === null, ({ x, y }, shift) => {
    const step = nudgeStep(plateNudgeSteps, snaps, shift);
    // The vertical sign changes between the arrow and the move on the plate: with a step of 0.125,
    // an arrow of y = 1 gives dy = -0.125.
    store.movePlateItems(plate.id, selected, { dx: x * step, dy: -y * step });
    return true;
  });

  function openMenu(event: MenuEvent): void {
    // While a drawing tool is in hand neither the right click nor the menu key opens a menu.
    if (!isToolInHand) menu.open(event, [...arrangeItems(), ...groupMenuItems()]);
  }
  // The key opens the menu for the selection as it stands; the hit test of a right click has no
  // part in it.
  useMenuKey(containerRef, openMenu);

  /** A press beside all items */
  function pressPlate(event: PointerEvent<Element>): void {
    // A press that the markup tool takes ends here. Without this return the same press would also
    // start a marquee.
    if (markup.press(event)) return;
    gesture.start(event, plateMarqueeDrag(plate, pointAt(event), pressBeside("plate", event)));
  }

  /** A right click means the item under it, unless that is selected together with others. */
  function selectForMenu(event: { clientX: number; clientY: number }): void {
    // With A and B selected, a right click on B keeps both and one on C selects C alone. Where no
    // item is hit, the selection stays as it is.
    const item = plateItemAt(plate, pointAt(event));
    if (item && !selected.includes(item)) store.selectPlateItems([item], item);
  }

  // Handles need exactly one selected item, and it must be an annotation. A single connector is
  // not found in this list and so gets none.
  const onlyMark =
    selected.length === 1 ? plate.annotations.find(({ id }) => id === selected[0]) : undefined;
  // A pointer move reaches the hover of the markup tool only when the gesture has not used it. The
  // handlers written after the pointerGuard spread replace those of the same name in it, so their
  // order matters.
  return (
    <div
      ref={containerRef}
      role="application"
      aria-label={plate.name}
      className={styles.canvas}
      style={gridStyle(transform)}
      data-drawing={isToolInHand}
      data-draws-markup={isToolInHand}
      {...view.camera.pointerGuard}
      onPointerDown={pressPlate}
      onPointerMove={(event) => gesture.move(event) || markup.hover(event)}
      onPointerUp={gesture.release}
      onDoubleClick={markup.doubleClick}
      {...faceDropHandlers(plate, paneIndex, inchesAt)}
      onContextMenu={(event) => {
        // The selection is settled before the menu opens, because the rows are built in openMenu
        // and act on what is selected.
        if (!isToolInHand) selectForMenu(event);
        openMenu(event);
      }}
    >
      <ScaledDrawing transform={transform}>
        {({ offsetX, offsetY, scale: drawnScale }) => (
          <g transform={`translate(${offsetX} ${offsetY}) scale(${drawnScale})`}>
            <PlateDrawing {...{ plate, selected, presses, editedId }} shownPlate={shownPlate} />
          </g>
        )}
      </ScaledDrawing>
      <CanvasOverlay>
        {onlyMark && !editedId && !isToolInHand && (
          <AnnotationHandles
            item={onlyMark}
            surface={plateMarkup}
            transform={transform}
            onPress={(grip, event) => markup.grab(event, { id: onlyMark.id, item: onlyMark, grip })}
          />
        )}
        <DrawingPreview sequence={markup.sequence} {...{ draft, transform }} />
        {marquee && <MarqueeShapes {...{ transform, marquee }} items={hits} />}
      </CanvasOverlay>
      {plate.connections.length + plate.annotations.length === 0 && (
        <p className={styles.blankHint}>Add connectors from the left palette</p>
      )}
      <PlateTextEditor {...{ plate, transform }} id={editedId} onEnd={() => setEditedId(null)} />
      <FrameButton
        title="Frame plate"
        id={paneIndex === 0 ? "frame-plate" : undefined}
        onClick={view.frameAll}
      />
      {menu.element}
    </div>
  );
}

/** Lines every eighth of an inch, which move with the plate; its own face hides them. */
function gridStyle({ scale, offsetX, offsetY }: ViewTransform): CSSProperties {
  // Spacing follows the scale and the offset follows the pan, so the lines stay in step with the
  // plate's corner. An eighth of an inch at 120 pixels an inch is 15 pixels at scale 1.
  return {
    ...gridLines(plateSnapStep * platePixelsPerInch, scale),
    backgroundPosition: `${offsetX}px ${offsetY}px`,
  };
}

/** Connectors come from the palette. */
function faceDropHandlers(
  plate: Wallplate,
  paneIndex: number,
  inchesAt: ReturnType<typeof usePlateView>["inchesAt"],
) {
  return {
    ...acceptDrops(plateFaceMime),
    // This stands after the acceptDrops spread, so it is the drop handler that counts even if the
    // spread has one.
    onDrop(event: DragEvent): void {
      const face = event.dataTransfer.getData(plateFaceMime);
      // getData gives an empty string when the drag carries no face, for instance a file. Such a
      // drop is left alone before preventDefault is called.
      if (!face) return;
      event.preventDefault();
      // Read at the moment of the drop, so the snap setting is the current one and not that of the
      // last render.
      const { focusPane, addWallplateConnection, snapEnabled: snaps } = editorStore.getState();
      // The panel shows what was placed, so its pane comes to the front.
      focusPane(paneIndex);
      const from = inchesAt(event);
      // A move of zero from the drop point returns just the correction to the grid. A drop at x =
      // 1.3 with a dx of 0.075 puts the connector at 1.375.
      const snap = snappedPlateMove(plate, { from, face, dx: 0, dy: 0 }, { snaps, shift: false });
      addWallplateConnection(plate.id, face, { x: from.x + snap.dx, y: from.y + snap.dy });
    },
  };
}

interface PlateDrawingProps {
  plate: Wallplate;
  /** The same one, with its items where a drag has taken them */
  shownPlate: Wallplate;
  /**
   * Ids of connectors and annotations together; each layer picks out its own.
   */
  selected: readonly Id[];
  /** An editor stands in the place of its text. */
  editedId: Id | null;
  presses: ReturnType<typeof platePresses>;
}

/**
 * The order is the paint order: outline, then annotations, then connectors, so a connector covers
 * a note that it overlaps. Positions come from shownPlate, while the name and the size are those
 * of the stored plate.
 */
function PlateDrawing(props: PlateDrawingProps) {
  const { plate, shownPlate, selected, editedId, presses } = props;
  const standards = useEditor((state) => state.scene.schematicStandards);
  const { w, h } = platePixels(plate.plateType);
  return (
    <>
      <PlateOutline plate={shownPlate} />
      <AnnotationMarkupLayer
        annotations={shownPlate.annotations}
        textScale={platePixelsPerInch}
        selectedIds={selected}
        onPointerDown={presses.pressMarkup}
      />
      {/* Connectors are cut off at the plate's edge. Notes may stand beside it, as on paper. */}
      <svg width={w} height={h}>
        <title>{plate.name}</title>
        {shownPlate.connections.map((connection) => (
          <PlateConnectionItem
            key={connection.id}
            {...{ plate, connection, standards }}
            selected={selected.includes(connection.id)}
            isRenamed={connection.id === editedId}
            onPress={(event, part) => presses.pressConnection(connection.id, event, part)}
          />
        ))}
      </svg>
    </>
  );
}

/**
 * Corners go through toScreen, which includes the pan, but widths and heights need only the scale.
 * At scale 2 a box 60 wide becomes 120 wide, wherever the view has been moved.
 */
function MarqueeShapes({
  marquee: { box, leftToRight },
  items,
  transform: { toScreen, scale },
}: {
  marquee: Marquee;
  items: readonly { id: Id; x: number; y: number; w: number; h: number }[];
  transform: ViewTransform;
}) {
  const corner = toScreen({ u: box.x, v: box.y });
  return (
    <>
      <MarqueeFrame {...{ leftToRight, ...corner }} width={box.w * scale} height={box.h * scale} />
      {items.map(({ id, x, y, w, h }) => (
        <MarqueeItemHighlight
          key={id}
          id={id}
          {...toScreen({ u: x, v: y })}
          w={w * scale}
          h={h * scale}
        />
      ))}
    </>
  );
}
