/*
 * Draws one schematic page with its tool row, design checks and canvas, and connects keys, presses
 * and pasting to the page. One pane state, made from the props, is handed to the press handling,
 * the highlights and the gesture preview, so all of them work from the same mode, pointer and
 * camera. Presses and keys change the mode or the store, and the next render derives hints,
 * crosshair, preview and highlights from that. Selection is read from the editor store, while the
 * open state of the checks panel is local to this component.
 */
import { useMemo, useState } from "react";
import { makeGridSnapper } from "../../../foundations/model/geometry/gridRounding";
import { isAnnotationTool } from "../../../foundations/model/markup/annotationTools";
import { FrameButton } from "../../../foundations/views/canvas/FrameButton";
import { useMenuKey } from "../../../foundations/views/canvas/useMenuKey";
import { usePasteTarget } from "../../../foundations/views/canvas/usePasteTarget";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { PaneEditorProps } from "../../../store/views/paneEditorProps";
import { checkCounts } from "../../model/checks/designIssues";
import { wireStartPicks } from "../../model/editor/portPicks";
import { rewireHint } from "../../model/editor/rewireState";
import {
  hasEndInHand,
  isWiringMode,
  rewireOf,
  wireFromElsewhereHint,
} from "../../model/editor/toolMode";
import { schematicGrid } from "../../model/geometry/schematicGrid";
import { useEditorPresses } from "../gestures/useEditorPresses";
import { DesignChecksPanel } from "../signals/DesignChecksPanel";
import { CanvasNote, EmptyPageHint, JumpButton } from "./CanvasOverlays";
import type { CanvasHighlights } from "./canvasContract";
import { EditorCanvas } from "./EditorCanvas";
import { EditorToolRow } from "./EditorToolRow";
import { GesturePreview } from "./GesturePreview";
import styles from "./SchematicEditor.module.css";
import { useDesignChecks } from "./useDesignChecks";
import { useEditorKeys } from "./useEditorKeys";
import { type PaneState, useEditorState } from "./useEditorState";

/** The editor of one schematic page. */
export function SchematicEditor(props: PaneEditorProps) {
  const { paneIndex } = props;
  const pane = useEditorState(props);
  const { mode, drawing, camera, reveal, gesture, arrows } = pane;
  const editing = useEditorPresses(pane);
  const { presses, markup, menu, wireTool } = editing;
  const highlights = useHighlights(pane);
  const checks = useDesignChecks(drawing);
  const { errors, warnings } = useMemo(() => checkCounts(checks.issues), [checks.issues]);
  const [checksOpen, setChecksOpen] = useState(false);
  // Null unless a wire end is being rewired. The key handling, the crosshair and the hint on the
  // canvas all depend on this one value.
  const rewire = rewireOf(mode);
  const wireHint = wireFromElsewhereHint(mode, drawing.page);

  useEditorKeys({
    isRewiring: rewire !== null,
    isUnderWay: arrows.moved !== null || hasEndInHand(mode),
    tool: mode.tool,
    onTool: pane.takeTool,
    // The store is read when the key is pressed, so choosing another product in the palette needs
    // no render here. With nothing chosen, Enter adds nothing.
    onEnter() {
      const { selectedPaletteProductId: chosen, addSchematicDevice } = editorStore.getState();
      if (chosen) addSchematicDevice(chosen);
    },
    onNudge: arrows.move,
    // Escape goes back to the select tool and also cancels a move by arrow keys, whichever tool
    // was active.
    onEscape() {
      pane.takeTool("select");
      arrows.cancel();
    },
    onRewireEscape: () => pane.rewire({ type: "escape" }),
    onSpaceTap: wireTool.makeFlag,
    // Unlike Escape this keeps the tool. A move by arrow keys is cancelled in any case; then a
    // rewire takes precedence, and only without one is the portable tool taken anew. With other
    // tools nothing more happens.
    onTakeBack() {
      arrows.cancel();
      if (rewire) pane.rewire({ type: "escape" });
      else if (mode.tool === "portable") pane.takeTool(mode.tool);
    },
  });
  useMenuKey(camera.containerRef, editing.openMenuOfSelection);
  usePasteTarget(true, () => ({
    element: camera.containerRef.current,
    // Pointer positions arrive in client coordinates and have to pass through the camera, or
    // pasted items would land off the pointer once the page is panned or zoomed.
    toPage: (clientX, clientY) => camera.pointAt({ clientX, clientY }),
    plane: "schematic",
    pageId: drawing.page.id,
    snap: editorStore.getState().schematicSnap ? makeGridSnapper(schematicGrid) : null,
  }));

  const { devices, links, annotations } = drawing.page;
  // Devices, links and annotations all count, so a page that holds a single annotation no longer
  // shows the hint.
  const isEmpty = devices.length + links.length + annotations.length === 0;
  const { jump } = reveal;
  return (
    <div className={styles.editor} data-schematic-pane="">
      <EditorToolRow
        helpIds={paneIndex === 0}
        page={drawing.page}
        standards={drawing.standards}
        tool={mode.tool}
        onTool={pane.takeTool}
        force={pane.force}
        onForce={pane.setForce}
        {...{ errors, warnings, checksOpen }}
        onChecks={setChecksOpen}
      />
      {checksOpen && (
        <DesignChecksPanel
          issues={checks.issues}
          documents={checks.pages}
          onReveal={reveal.reveal}
          onClose={() => setChecksOpen(false)}
        />
      )}
      <EditorCanvas
        {...{ paneIndex, drawing, camera, presses, highlights }}
        hasCrosshair={mode.tool !== "select" || rewire !== null}
        drawsMarkup={isAnnotationTool(mode.tool)}
        preview={
          // An overlay moves with every pan, also an empty one.
          (isWiringMode(mode) || gesture.feedback.marquee) && <GesturePreview pane={pane} />
        }
      >
        {isEmpty && <EmptyPageHint drawing={drawing} camera={camera} />}
        {markup.element}
        {rewire && <CanvasNote data-rewire-hint="">{rewireHint(rewire)}</CanvasNote>}
        {wireHint && <CanvasNote>{wireHint}</CanvasNote>}
        {jump && (
          <JumpButton
            offer={jump}
            transform={camera.transform}
            onJump={() => reveal.jumpToOtherEnd(jump)}
          />
        )}
        <FrameButton
          title="Frame all devices"
          id={paneIndex === 0 ? "frame-all-devices" : undefined}
          onClick={camera.frameAllDevices}
        />
        {menu.element}
      </EditorCanvas>
    </div>
  );
}

/**
 * Gathers what the canvas has to emphasise. Each part is memoized by itself and then the whole, so
 * the canvas gets the same object until one of the parts really changes.
 */
function useHighlights(pane: PaneState): CanvasHighlights {
  const { mode, pointer, focusedJacks, hoveredJack } = pane;
  const selectedId = useEditor((state) => state.selectedSchematicId);
  const itemIds = useEditor((state) => state.selectedSchematicIds);
  const linkIds = useEditor((state) => state.selectedSchematicLinkIds);
  const portGroup = useEditor((state) => state.selectedSchematicPortGroup);
  // A set, because the single selected id may also be in the list of ids. Items and links share
  // it: a lookup by id doesn't tell which kind was selected.
  const selected = useMemo(
    () => new Set([...itemIds, ...linkIds, ...(selectedId ? [selectedId] : [])]),
    [itemIds, linkIds, selectedId],
  );

  const { hits } = pane.gesture.feedback;
  // Null when the gesture catches something other than jacks. An empty list of picks is not null,
  // so it still replaces the start of a wire below.
  const caught = useStableValue(hits?.kind === "jacks" ? hits.picks : null);
  const jacks = useMemo(() => {
    const start = mode.tool === "portable" ? mode.start : null;
    const picked = caught ?? (mode.tool === "wire" ? wireStartPicks(mode.start) : []);
    // Both ends of a jack react to the pointer.
    const hovered = hoveredJack && { deviceId: hoveredJack.deviceId, portId: hoveredJack.portId };
    // Start and hovered jack may each be missing, and flatMap drops the missing ones. Two focused
    // jacks, one picked, no start and one hovered give four entries. Duplicates are kept, so a
    // jack that is both focused and hovered appears twice.
    return [...focusedJacks, ...picked, ...[start, hovered].flatMap((jack) => jack ?? [])];
  }, [mode, caught, focusedJacks, hoveredJack]);

  const lift = rewireOf(mode)?.lift;
  // Stays null until the pointer has a position, so a lifted end is drawn only where there is a
  // place to draw it.
  const liftedEnd = useMemo(
    () => (lift && pointer ? { ...lift, at: pointer } : null),
    [lift, pointer],
  );
  const isWiring = isWiringMode(mode);
  return useMemo(
    () => ({ isWiring, selected, portGroup, jacks, liftedEnd }),
    [isWiring, selected, portGroup, jacks, liftedEnd],
  );
}
