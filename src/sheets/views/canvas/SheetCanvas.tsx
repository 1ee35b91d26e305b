/*
 * Shows one page of the sheet book in a pane and joins up the ways to edit it. SheetCanvas finds
 * the book, paper and page; SheetSurface takes coordinates, camera and the entered viewport from
 * useSheetView and builds the pointer handling of useSheetPresses on top of them. Pictures,
 * overlay and text editor share that view. Edits go to the store and come back through its hooks,
 * while the id of the text being edited is kept here.
 */
import { type DragEvent, useMemo, useRef, useState } from "react";
import { nudgeStep, sheetNudgeSteps } from "../../../foundations/model/canvas/nudging";
import { sheetViewportMime } from "../../../foundations/model/editing/dragTypes";
import { makeGridSnapper } from "../../../foundations/model/geometry/gridRounding";
import { sheetMarkup } from "../../../foundations/model/markup/markupSurfaces";
import { sheetSnapStep } from "../../../foundations/model/paper/paperGrid";
import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { Id, SheetPage } from "../../../foundations/model/scene";
import { acceptDrops } from "../../../foundations/views/canvas/acceptDrops";
import { ZoomReadout } from "../../../foundations/views/canvas/CanvasOverlay";
import { FrameButton } from "../../../foundations/views/canvas/FrameButton";
import { useMenuKey } from "../../../foundations/views/canvas/useMenuKey";
import { usePasteTarget } from "../../../foundations/views/canvas/usePasteTarget";
import { type MenuEvent, useContextMenu } from "../../../foundations/views/controls/PopupMenu";
import { useStableSelector, useStableValue } from "../../../foundations/views/controls/stableValue";
import { AnnotationTextEditor } from "../../../foundations/views/markup/InlineTextEditor";
import { editorStore, useEditor } from "../../../store/editorStore";
import { selectedSheetItemIds } from "../../../store/model/selection";
import type { PaneEditorProps } from "../../../store/views/paneEditorProps";
import { groupMenuItems, useArrangeMenu } from "../../../store/views/useArrangeMenu";
import { useArrowSteps } from "../../../store/views/useArrowSteps";
import { readPickedDrawing } from "../../model/droppedDrawing";
import { defaultSheetBook, sheetPaperInches } from "../../model/sheetBook";
import { sheetPageOrActive, viewportBeingEdited } from "../../model/sheetPages";
import styles from "./SheetCanvas.module.css";
import { SheetOverlay } from "./SheetOverlay";
import { SheetPictures } from "./SheetPictures";
import { useSheetPresses } from "./useSheetPresses";
import { type SheetView, useSheetView } from "./useSheetView";

/** The editor of one sheet: paper on a desk. */
export function SheetCanvas(props: PaneEditorProps) {
  const stored = useEditor(({ scene }) => scene.sheet);
  const projectName = useEditor(({ scene }) => scene.projectName);
  // Without a stored book a default one is shown. It is memoized, so that its page stays the same
  // object from one render to the next.
  const book = useMemo(() => stored ?? defaultSheetBook(projectName), [stored, projectName]);
  const paper = useStableValue(sheetPaperInches(book));
  const page = sheetPageOrActive(book, props.pageId);
  return page ? <SheetSurface {...props} {...{ page, paper }} /> : null;
}

function SheetSurface(props: PaneEditorProps & { page: SheetPage; paper: FrameSize }) {
  const { page, paper, paneIndex, cameraKey } = props;
  const containerRef = useRef<HTMLDivElement>(null);
  const view = useSheetView({ page, paper, cameraKey, containerRef });
  const { camera, inside, pointAt } = view;
  const [editedTextId, setEditedTextId] = useState<Id | null>(null);
  const presses = useSheetPresses({ page, view, containerRef, onEditText: setEditedTextId });
  const openId = useEditor(viewportBeingEdited);
  const selectedIds = useSelectedItems();
  const snaps = useEditor((state) => state.snapEnabled);
  const menu = useContextMenu();
  const arrangeItems = useArrangeMenu("sheet", page.id);

  // Arrow keys move the selection only while nothing else has a use for them: no text is being
  // typed, no viewport is entered and none is open for editing.
  const canNudge = !editedTextId && !inside.viewport && !openId;
  useArrowSteps(canNudge, ({ x, y }, shift) => {
    const step = nudgeStep(sheetNudgeSteps, snaps, shift);
    return editorStore.getState().nudgeSheetSelection(x * step, y * step);
  });
  usePasteTarget(true, () => ({
    element: containerRef.current,
    // The view names its coordinates u and v, a paste expects x and y. The values are the same.
    toPage(clientX, clientY) {
      const { u: x, v: y } = pointAt({ clientX, clientY });
      return { x, y };
    },
    plane: "sheet",
    pageId: page.id,
    snap: snaps ? makeGridSnapper(sheetSnapStep) : null,
  }));

  // No menu while a viewport is entered or a markup tool draws; the right button and the menu key
  // both obey this.
  const hasMenu = !inside.viewport && !presses.draws;
  function openMenu(event: MenuEvent): void {
    if (hasMenu) menu.open(event, [...arrangeItems(), ...groupMenuItems()]);
  }
  useMenuKey(containerRef, openMenu);

  return (
    <div
      ref={containerRef}
      role="application"
      aria-label={page.sheetNumber}
      className={styles.canvas}
      data-draws={presses.hasTool}
      data-draws-markup={presses.draws}
      {...camera.pointerGuard}
      {...presses.handlers}
      {...drawingDropHandlers(paneIndex, pointAt)}
      onContextMenu={(event) => {
        // Has to come before the menu opens, because the entries are built at that moment and
        // should fit what was clicked. The menu key skips this step and takes the selection as it
        // is.
        if (hasMenu) presses.selectForMenu(pointAt(event));
        openMenu(event);
      }}
    >
      <SheetPictures {...{ page, view, presses, selectedIds, openId }} />
      <SheetOverlay
        {...{ page, view, presses, selectedIds }}
        hasHandles={!openId && !editedTextId}
      />
      <NoteEditor {...{ page, view }} id={editedTextId} onEnd={() => setEditedTextId(null)} />
      <ZoomReadout
        zoom={camera.zoom}
        instead={
          inside.viewport && `Inside view · scale ${shortNumber(inside.viewport.scale)} · Esc`
        }
      />
      <FrameButton
        title="Frame sheet"
        id={paneIndex === 0 ? "frame-page-sheet" : undefined}
        onClick={view.framePage}
      />
      {menu.element}
    </div>
  );
}

/** Zooming leaves a scale such as 84.84855496154049. */
function shortNumber(value: number): string {
  // Going back through Number drops trailing zeros: 84.84855 becomes "84.85", and 12 stays "12"
  // rather than "12.00".
  return String(Number(value.toFixed(2)));
}

function useSelectedItems(): ReadonlySet<Id> {
  // The stable selector and the memo keep the same Set until the ids change, which spares the
  // pictures and the overlay a new prop on each render.
  const ids = useEditor(useStableSelector(selectedSheetItemIds));
  return useMemo(() => new Set(ids), [ids]);
}

/** Drawings come from the palette. */
function drawingDropHandlers(paneIndex: number, pointAt: SheetView["pointAt"]) {
  return {
    ...acceptDrops(sheetViewportMime),
    onDrop(event: DragEvent) {
      const drawing = readPickedDrawing(event.dataTransfer.getData(sheetViewportMime));
      // Data that cannot be read as a drawing is left alone, before the event is claimed or a pane
      // is focused.
      if (!drawing) return;
      event.preventDefault();
      const { focusPane, addSheetViewport } = editorStore.getState();
      // New viewports go onto the page in front, and a drop is no press that would bring it there.
      focusPane(paneIndex);
      const { u: x, v: y } = pointAt(event);
      const { view, ...source } = drawing;
      // The drawing is centred on the point of the drop: let go over (12, 9), its frame has its
      // middle there.
      addSheetViewport(view, { ...source, center: { x, y } });
    },
  };
}

/** The text of a note, edited where it stands. */
function NoteEditor({
  page,
  view,
  id,
  onEnd,
}: {
  page: SheetPage;
  view: SheetView;
  id: Id | null;
  onEnd: () => void;
}) {
  // Finds nothing while no text is edited, and also once the edited mark is gone from the page,
  // for instance after an undo. The editor then disappears without a commit from here.
  const mark = page.annotations.find((item) => item.id === id);
  if (!mark) return null;
  return (
    <AnnotationTextEditor
      key={mark.id}
      item={mark}
      surface={sheetMarkup}
      transform={view.transform}
      onCommit={(text) => editorStore.getState().updateSheetAnnotation(mark.id, { text })}
      onClose={onEnd}
    />
  );
}
