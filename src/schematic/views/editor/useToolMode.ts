import { useCallback, useEffect, useMemo } from "react";
import { useLiveState } from "../../../foundations/views/canvas/useLiveState";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { WireStart } from "../../model/editor/portPicks";
import { modeWithWire, selectMode, type ToolMode } from "../../model/editor/toolMode";

/** The tool of a pane, and what it has under way. A wire that was begun in another pane counts too. */
export function useToolMode() {
  const [own, setOwn, latestOwn] = useLiveState<ToolMode>(selectMode);
  const start = useEditor((state) => state.wireStart);
  const mode = useMemo(() => modeWithWire(own, start), [own, start]);
  // When the pane closes: the wire may have begun in it.
  useEffect(() => () => shareWire(null), []);

  /** For event handlers: several events can arrive between two drawings. */
  const currentMode = useCallback(
    () => modeWithWire(latestOwn.current, editorStore.getState().wireStart),
    [latestOwn],
  );

  const setMode = useCallback(
    (next: ToolMode | ((now: ToolMode) => ToolMode)) => {
      const now = currentMode();
      const mode = next instanceof Function ? next(now) : next;
      if (mode === now) return;
      if (mode.tool === "wire") shareWire(mode.start);
      else if (now.tool === "wire") shareWire(null);
      setOwn(mode.tool === "wire" ? { tool: "wire", start: null } : mode);
    },
    [currentMode, setOwn],
  );
  return { mode, currentMode, setMode };
}

function shareWire(start: WireStart | null): void {
  const { wireStart, setToolPick } = editorStore.getState();
  if (start !== wireStart) setToolPick(start && { kind: "wire", start });
}
