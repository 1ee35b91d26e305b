import { useCallback, useEffect, useMemo } from "react";
import { useLiveState } from "../../../foundations/views/canvas/useLiveState";
import { modeWithWire, selectMode, type ToolMode } from "../../model/editor/toolMode";
import { useSharedWire } from "../../services/sharedWire";

/** The tool of a pane, and what it has under way. A wire that was begun in another pane counts too. */
export function useToolMode() {
  const [own, setOwn, latestOwn] = useLiveState<ToolMode>(selectMode);
  const start = useSharedWire((state) => state.start);
  const mode = useMemo(() => modeWithWire(own, start), [own, start]);
  // When the pane closes: the wire may have begun in it.
  useEffect(() => dropWire, []);

  /** For event handlers: several events can arrive between two drawings. */
  const currentMode = useCallback(
    () => modeWithWire(latestOwn.current, useSharedWire.getState().start),
    [latestOwn],
  );

  const setMode = useCallback(
    (next: ToolMode | ((now: ToolMode) => ToolMode)) => {
      const now = currentMode();
      const mode = next instanceof Function ? next(now) : next;
      if (mode === now) return;
      if (mode.tool === "wire") useSharedWire.setState({ start: mode.start });
      else if (now.tool === "wire") dropWire();
      setOwn(mode.tool === "wire" ? { tool: "wire", start: null } : mode);
    },
    [currentMode, setOwn],
  );
  return { mode, currentMode, setMode };
}

function dropWire(): void {
  useSharedWire.setState({ start: null });
}
