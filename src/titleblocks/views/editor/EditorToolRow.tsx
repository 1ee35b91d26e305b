/*
 * Shows the buttons for undo, redo, snapping, the drawing tools and zoom. The snap setting is read
 * from and written to the editor store directly, while the other state comes in as props and
 * changes leave through callbacks. The row itself keeps no state.
 */
import { Minus, MousePointer2, Plus, Redo2, Undo2 } from "lucide-react";
import { memo } from "react";
import { isMacPlatform, shortcutLabel } from "../../../foundations/model/editing/keyboard";
import {
  annotationToolInfo,
  drawingToolShortcutLabel,
} from "../../../foundations/model/markup/annotationTools";
import { IconButton, ToolbarDivider } from "../../../foundations/views/controls/buttons";
import { ToolRow } from "../../../foundations/views/controls/ToolRow";
import { annotationToolIcons, SnapIcon } from "../../../foundations/views/markup/toolIcons";
import { useEditor } from "../../../store/editorStore";
import styles from "./TitleBlockEditorDialog.module.css";
import { type EditorTool, editorTools } from "./useEditorGestures";
import type { TemplateEditing } from "./useTemplateEditing";

interface EditorToolRowProps extends Pick<TemplateEditing, "canUndo" | "canRedo"> {
  onUndo: () => void;
  onRedo: () => void;
  tool: EditorTool;
  onTool: (tool: EditorTool) => void;
  /** Nothing can be drawn on other paper. */
  onDesignPaper: boolean;
  /**
   * 1 zooms in and -1 zooms out; the size of the step is up to the caller.
   */
  onZoom: (direction: 1 | -1) => void;
}

/** Not drawn again with each move of a drag: the row measures itself. */
export const EditorToolRow = memo(function EditorToolRow(props: EditorToolRowProps) {
  const { canUndo, canRedo, onUndo, onRedo, tool, onTool, onDesignPaper, onZoom } = props;
  // A change of this setting draws the row again even when its props are the same.
  const snaps = useEditor((state) => state.snapEnabled);
  const setSnap = useEditor((state) => state.setSnap);
  const undoKey = shortcutLabel({ key: "z", mod: true });
  // Redo is labelled with Shift and Z on a Mac and with Y elsewhere. These are labels only: no key
  // is listened for here.
  const redoKey = shortcutLabel(
    isMacPlatform() ? { key: "z", mod: true, shift: true } : { key: "y", mod: true },
  );
  // On other paper all the tools are disabled, selecting included, but undo, snapping and zoom
  // stay usable.
  return (
    <ToolRow label="Title block tools">
      <IconButton icon={Undo2} title={`Undo (${undoKey})`} disabled={!canUndo} onClick={onUndo} />
      <IconButton icon={Redo2} title={`Redo (${redoKey})`} disabled={!canRedo} onClick={onRedo} />
      <ToolbarDivider />
      <IconButton
        icon={SnapIcon}
        title={
          snaps
            ? "Snap on: lines up with nearby lines and boxes, else moves in ⅛″ steps"
            : "Snap off"
        }
        tone="soft"
        toggle
        active={snaps}
        onClick={() => setSnap(!snaps)}
      />
      <ToolbarDivider />
      {editorTools.map((id) => (
        <IconButton
          key={id}
          {...(id === "select"
            ? { icon: MousePointer2, title: "Select / move" }
            : { icon: annotationToolIcons[id], title: annotationToolInfo(id).label })}
          shortcut={drawingToolShortcutLabel(id)}
          toggle
          active={tool === id}
          disabled={!onDesignPaper}
          onClick={() => onTool(id)}
        />
      ))}
      <ToolbarDivider />
      <span className={styles.caption}>Zoom</span>
      <IconButton icon={Minus} title="Zoom out" onClick={() => onZoom(-1)} />
      <IconButton icon={Plus} title="Zoom in" onClick={() => onZoom(1)} />
    </ToolRow>
  );
});
