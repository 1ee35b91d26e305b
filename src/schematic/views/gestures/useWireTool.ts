/*
 * Runs the tools for wires and portable cables on top of the editor's tool mode, whose `start`
 * remembers the device or jacks where the next wire begins. One press sets the start, and a later
 * press on a target creates the link through the store and clears it. Picked jacks can also be
 * dragged: `pressJack` opens the drag, `movePicks` notes that the pointer has really moved, and
 * `releasePicks` wires the picks to the jack below. The handlers ask `currentMode()` at the time
 * of the event, since the start can change between press and release.
 */
import { useEffect, useEffectEvent } from "react";
import { hasModKey } from "../../../foundations/model/editing/keyboard";
import type { Id, Point } from "../../../foundations/model/scene";
import { dragThreshold } from "../../../foundations/views/canvas/dragThreshold";
import { useLiveState } from "../../../foundations/views/canvas/useLiveState";
import { editorStore } from "../../../store/editorStore";
import { documentOfDevice } from "../../model/devices/deviceLookups";
import {
  extendPicks,
  orderPortPicks,
  type PortPick,
  pairPicksToRun,
  samePick,
  sidePortOrder,
  type WireStart,
  wireStartFromPicks,
  wireStartPicks,
} from "../../model/editor/portPicks";
import { selectMode } from "../../model/editor/toolMode";
import { type PageGeometry, pageGeometry } from "../../model/geometry/pageGeometry";
import { gridSnap } from "../../model/geometry/schematicGrid";
import type { JackPick } from "../../model/wires/wireEnds";
import type { Press } from "../editor/canvasContract";
import type { PaneState } from "../editor/useEditorState";

/**
 * `sources` is settled at the press and does not follow later changes of the start.
 */
interface PickDrag {
  sources: readonly PortPick[];
  drags: ReturnType<typeof dragThreshold>;
  /**
   * Stays true once set, so a pointer that returns to its starting place doesn't turn the drag
   * into a click.
   */
  hasMoved: boolean;
  /** The press that picked the jack; a click on one picked before lets it go. */
  isFirstPress: boolean;
}

/** Turns presses on jacks and devices into wires and portable cables. */
export function useWireTool({
  drawing,
  currentMode,
  setMode,
  force,
}: Pick<PaneState, "drawing" | "currentMode" | "setMode" | "force">) {
  const [pickDrag, setPickDrag, latestDrag] = useLiveState<PickDrag | null>(null);
  // Drops the drag without making wires. The window comes last when an event bubbles, so a handler
  // further in can call `releasePicks` before this runs.
  useReleaseAnywhere(pickDrag !== null, () => setPickDrag(null));

  function wireStart(): WireStart | null {
    const mode = currentMode();
    return mode.tool === "wire" ? mode.start : null;
  }

  function setStart(start: WireStart | null): void {
    setMode({ tool: "wire", start });
  }

  // A target on the starting device is ignored and the start is kept. After an attempt the start
  // is cleared even if the store returned no id; tagging needs a real one.
  function completeWire(target: WireTarget): void {
    const start = wireStart();
    if (!start || start.deviceId === target.deviceId) return;
    const linkId = addWire(start, target, force);
    if (linkId && start.flag) editorStore.getState().tagSchematicLinkOnPages(linkId);
    setStart(null);
  }

  /** From the top jack to the target, and from the others to the jacks below it. */
  function wirePicksToRun(picks: readonly PortPick[], target: PortPick): void {
    const { geometry } = drawing;
    // The target has to stand on the page shown; otherwise nothing is wired and the picks remain.
    const device = geometry.blocks.get(target.deviceId)?.device;
    if (!device) return;
    const order = sidePortOrder(device, target.side, geometry);
    const sources = orderPortPicks(picks, pageOfPicks(picks, drawing));
    const pairs = pairPicksToRun(sources, target, order);
    const options = { force, asFlags: wireStart()?.flag };
    editorStore.getState().linkSchematicPortPairs(pairs, options);
    setStart(null);
  }

  function pressWireJack(jack: PortPick, press: Press): void {
    const start = wireStart();
    const picks = wireStartPicks(start);
    const mode = hasModKey(press) ? "toggle" : press.shiftKey ? "range" : null;
    // Without a modifier key `extended` is null, and the press goes on below as a first pick, a
    // drag or a target.
    const extended = mode && extendPicks(picks, { pick: jack, mode }, drawing.geometry);
    if (extended) {
      const next = wireStartFromPicks(extended);
      // The new start is built from the picks alone, so the flag has to be carried over from the
      // old one.
      setStart(next && { ...next, flag: start?.flag });
      return;
    }
    const isPicked = picks.some((pick) => samePick(pick, jack));
    // With p1 and p2 picked, a press on p2 opens a drag of both, while a press on p3 opens none
    // and counts as the target.
    if (isPicked || !start) {
      const sources = isPicked ? picks : [jack];
      const drags = dragThreshold(press);
      setPickDrag({ sources, drags, hasMoved: false, isFirstPress: !isPicked });
    }
    if (isPicked) return;
    if (!start) {
      setStart({ ...jack });
      editorStore.getState().selectSchematic(jack.deviceId);
    } else if (picks.length > 1) wirePicksToRun(picks, jack);
    else completeWire(jack);
  }

  /** A portable cable ends where the user clicks, on whatever that is. */
  function endPortable(point: Point): boolean {
    // False means that no cable was waiting for its end, which `pressJack` takes as its cue to
    // begin one.
    const mode = currentMode();
    if (mode.tool !== "portable" || !mode.start) return false;
    const store = editorStore.getState();
    store.addPortableCable(mode.start, gridSnap(point, store.schematicSnap));
    setMode(selectMode);
    return true;
  }

  return {
    endPortable,

    pressDevice(deviceId: Id, point: Point): void {
      if (currentMode().tool === "portable") {
        endPortable(point);
        return;
      }
      const start = wireStart();
      if (start) {
        // Several picked jacks need a jack as their target, so a press on a device leaves them as
        // they are.
        if (!start.picks) completeWire({ deviceId });
        return;
      }
      setStart({ deviceId });
      editorStore.getState().selectSchematic(deviceId);
    },

    pressJack(jack: PortPick, press: Press, point: Point): void {
      if (currentMode().tool === "wire") {
        pressWireJack(jack, press);
      } else if (!endPortable(point)) {
        setMode({ tool: "portable", start: jack });
        editorStore.getState().selectSchematic(jack.deviceId);
      }
    },

    /** Jacks that a marquee has caught. */
    pickJacks: (picks: readonly PortPick[]) => setStart(wireStartFromPicks(picks)),

    /** A tap of the Space bar: the wire will be drawn as flags. */
    makeFlag(): void {
      const start = wireStart();
      // Works only from a start that names a jack. A second tap changes nothing.
      if (start?.portId && !start.flag) setStart({ ...start, flag: true });
    },

    movePicks(event: Press): void {
      const now = latestDrag.current;
      if (now && !now.hasMoved && now.drags(event)) setPickDrag({ ...now, hasMoved: true });
    },

    /** `target` is the jack under the pointer. */
    releasePicks(target: PortPick | null): void {
      const now = latestDrag.current;
      if (!now) return;
      setPickDrag(null);
      // Escape may have dropped the picks meanwhile.
      if (!wireStart()) return;
      const { sources, hasMoved, isFirstPress } = now;
      // A drag let go over no jack, or over one of its own sources, keeps the picks. Without
      // movement the release is a click, which clears the start only if its single jack was picked
      // before this press; otherwise the first click would undo its own pick.
      if (hasMoved) {
        const isSource = target && sources.some((pick) => samePick(pick, target));
        if (target && !isSource) wirePicksToRun(sources, target);
      } else if (sources.length === 1 && !isFirstPress) setStart(null);
    },
  };
}

/** The picked jacks may stand on another page than the one where their wires end. */
function pageOfPicks(
  [first]: readonly PortPick[],
  { geometry, project }: Pick<PaneState["drawing"], "geometry" | "project">,
): PageGeometry {
  // The first pick decides the page for all of them. Its geometry is built only when the device
  // isn't on the page shown.
  if (!first || geometry.blocks.has(first.deviceId)) return geometry;
  const page = documentOfDevice(editorStore.getState().scene, first.deviceId);
  return page ? pageGeometry({ ...page, ...project }) : geometry;
}

/** Without a port, the rules find the jack. */
type WireTarget = Pick<JackPick, "deviceId" | "side"> & { portId?: Id };

/**
 * Whether each side names a jack selects one of four store commands: from a jack to a bare device
 * it is `linkSchematicFromPort`. Only the first pick is used here, as several picks go through
 * `wirePicksToRun`.
 */
function addWire(start: WireStart, target: WireTarget, force: boolean): Id | null {
  const store = editorStore.getState();
  const [from] = wireStartPicks(start);
  if (hasPort(target)) {
    return from
      ? store.linkSchematicPorts(from, target, force)
      : store.linkSchematicToPort(start.deviceId, target, force);
  }
  return from
    ? store.linkSchematicFromPort(from, target.deviceId, force)
    : store.linkSchematicDevices(start.deviceId, target.deviceId, force);
}

function hasPort(target: WireTarget): target is JackPick {
  return target.portId !== undefined;
}

/** The pointer is not captured, as the jack under it counts: its release may come from elsewhere. */
function useReleaseAnywhere(isHeld: boolean, onRelease: () => void): void {
  // The effect event calls the callback of the latest render, so the listeners needn't be attached
  // again while the drag lasts.
  const release = useEffectEvent(onRelease);
  useEffect(() => {
    if (!isHeld) return;
    const takeRelease = () => release();
    window.addEventListener("pointerup", takeRelease);
    window.addEventListener("pointercancel", takeRelease);
    return () => {
      window.removeEventListener("pointerup", takeRelease);
      window.removeEventListener("pointercancel", takeRelease);
    };
  }, [isHeld]);
}
