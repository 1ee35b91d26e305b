import { useCallback, useEffect, useMemo } from "react";
import { useLiveState } from "../../../foundations/views/canvas/useLiveState";
import { editorStore, useEditor } from "../../../store/editorStore";
import { selectMode, type ToolMode } from "../../model/editor/toolMode";

/** The tool of a pane, and what it has under way. The wire tool is in hand in all panes, or in none. */
export function useToolMode() {
  const [own, setOwn, latestOwn] = useLiveState<ToolMode>(selectMode);
  const isWiring = useEditor((state) => state.isWireToolInHand);
  const start = useEditor((state) => state.wireStart);
  const mode = useMemo(
    (): ToolMode => (isWiring ? { tool: "wire", start } : own),
    [isWiring, own, start],
  );
  // Another pane may have taken it: what this one had in hand does not come back after it.
  useEffect(() => {
    if (isWiring) setOwn(selectMode);
  }, [isWiring, setOwn]);
  // A pane that closes puts it down: the wire may have begun there.
  useEffect(() => () => editorStore.getState().setWireTool(null), []);

  /** For event handlers: several events can arrive between two drawings. */
  const currentMode = useCallback((): ToolMode => {
    const { isWireToolInHand, wireStart } = editorStore.getState();
    return isWireToolInHand ? { tool: "wire", start: wireStart } : latestOwn.current;
  }, [latestOwn]);

  const setMode = useCallback(
    (next: ToolMode | ((now: ToolMode) => ToolMode)) => {
      const now = currentMode();
      const mode = next instanceof Function ? next(now) : next;
      if (mode === now) return;
      const { setWireTool } = editorStore.getState();
      if (mode.tool === "wire") setWireTool(mode);
      else {
        if (now.tool === "wire") setWireTool(null);
        setOwn(mode);
      }
    },
    [currentMode, setOwn],
  );
  return { mode, currentMode, setMode };
}
