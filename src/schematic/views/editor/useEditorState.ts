/*
 * Joins the state of one pane: its mode, what the pointer is over, the gestures, the drawing, the
 * camera and what is to be brought into view. Feedback of the gestures goes into the drawing, the
 * drawing into the camera, and both into the reveal. Some callbacks reach the other way, to a
 * camera or reveal that is set further down in the same render, so they may run only after that.
 * Effects drop from the mode what the page no longer holds.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import type { Id, Point } from "../../../foundations/model/scene";
import type { PaneEditorProps } from "../../../store/views/paneEditorProps";
import { useSurfaceGesture } from "../../../store/views/useSurfaceGesture";
import { isPickDrawn, isWiringTool, type PortPick } from "../../model/editor/portPicks";
import { type RewireEvent, rewireReducer } from "../../model/editor/rewireState";
import {
  type EditorTool,
  modeOnOtherPage,
  modeWithTool,
  rewireOf,
  type ToolMode,
  withoutLostItems,
} from "../../model/editor/toolMode";
import type { SchematicFeedback } from "../gestures/itemDrags";
import { useArrowMoves } from "../gestures/useArrowMoves";
import { useEditorCamera } from "./useEditorCamera";
import { usePageDrawing } from "./usePageDrawing";
import { useFocusedJacks, useReveal } from "./useReveal";
import { useToolMode } from "./useToolMode";

export type PaneState = ReturnType<typeof useEditorState>;

/** What a pane knows of its page and of the gestures under way. Nothing of it is saved. */
export function useEditorState({ paneIndex, pageId, cameraKey }: PaneEditorProps) {
  const { mode, currentMode, setMode } = useToolMode();
  const [force, setForce] = useState(false);
  /** Only followed while something hangs on it. */
  const [pointer, setPointer] = useState<Point | null>(null);
  const [hoveredJack, hoverJack] = useState<PortPick | null>(null);
  const [hoveredDeviceId, hoverDevice] = useState<Id | null>(null);

  const containerRef = useRef<HTMLDivElement>(null);
  const held = useSurfaceGesture<SchematicFeedback>(containerRef, (event) => {
    const { x: u, y: v } = camera.pointAt(event);
    return { at: { u, v }, scale: camera.zoom };
  });
  const arrows = useArrowMoves(containerRef);
  // Moves by arrow keys are settled before a drag starts, so that the two are not under way
  // together.
  const gesture = {
    ...held,
    start(...press: Parameters<typeof held.start>) {
      arrows.settle();
      held.start(...press);
    },
  };
  const moved = gesture.feedback.moved ?? arrows.moved;
  const { links = null } = gesture.feedback;
  const focused = useFocusedJacks();
  // Undefined for the aimed device means that no wire is being drawn or moved; null means that one
  // is, with no device under the pointer. Devices with hidden jacks are fanned out for null too,
  // so the two must stay apart.
  const drawing = usePageDrawing(pageId, {
    moved,
    links,
    revealedDeviceIds: useRevealedDevices(mode, hoveredDeviceId, focused.deviceIds),
    aimedDeviceId: isWiringTool(mode.tool) || rewireOf(mode) ? hoveredDeviceId : undefined,
  });
  const camera = useEditorCamera({
    containerRef,
    drawing,
    paneIndex,
    cameraKey,
    onPanStart: () => reveal.offerJump(null),
  });
  const reveal = useReveal({ drawing, camera, paneIndex, focusJacks: focused.focus });

  const { offerJump } = reveal;
  const takeTool = useCallback(
    (tool: EditorTool) => {
      offerJump(null);
      setPointer(null);
      setMode(modeWithTool(tool));
    },
    [offerJump, setMode],
  );

  const { page, project, geometry } = drawing;
  // A dot that a wire takes away from under the pointer never says that it was left.
  if (hoveredJack && !isPickDrawn(hoveredJack, geometry)) hoverJack(null);
  useEffect(() => {
    setMode((now) =>
      withoutLostItems(now, {
        // Looked up among all devices of the project, while a wire has to be on this page.
        device: (id) => project.allDevices.some((device) => device.id === id),
        link: (id) => page.links.some((link) => link.id === id),
      }),
    );
  }, [page, project, setMode]);
  useEffect(() => setMode(modeOnOtherPage), [pageId, setMode]);

  return {
    mode,
    currentMode,
    setMode,
    force,
    setForce,
    pointer,
    setPointer,
    hoveredJack,
    hoverJack,
    hoverDevice,
    gesture,
    arrows,
    focusedJacks: focused.jacks,
    drawing,
    camera,
    reveal,
    /** Devices, markup or wires are on their way, by hand or by arrow keys. */
    isMoving: moved !== null || links !== null,
    takeTool,

    rewire(event: RewireEvent): void {
      // Whatever tool was in hand gives way to the select tool.
      setMode({ tool: "select", rewire: rewireReducer(rewireOf(currentMode()), event) });
    },
  };
}

/** Hidden jacks show while they may be wanted for a wire. */
function useRevealedDevices(
  mode: ToolMode,
  hoveredId: Id | null,
  focusedIds: ReadonlySet<Id>,
): ReadonlySet<Id> | "all" {
  const isRewiring = rewireOf(mode) !== null;
  const isWiring = isWiringTool(mode.tool);
  const startId = "start" in mode ? mode.start?.deviceId : undefined;
  // Hangs on single ids and not on the mode, since a new set has the geometry at rest worked out
  // again. With d3 focused, d2 under the pointer and a wire begun at d1, the set holds d3, d2 and
  // d1; a missing id adds nothing.
  return useMemo(() => {
    if (isRewiring) return "all";
    const wanted = isWiring ? [hoveredId, startId] : [];
    return new Set([...focusedIds, ...wanted.flatMap((id) => id ?? [])]);
  }, [isRewiring, isWiring, hoveredId, startId, focusedIds]);
}
