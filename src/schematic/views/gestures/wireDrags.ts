/*
 * Builds the gestures for dragging parts of wires. During a drag, `move` returns changed copies of
 * the links as feedback and writes nothing to the store; `end` then hands over the last result in
 * one call. What happens in between is kept in variables of the closure, so a gesture object
 * serves one drag. Builders that find nothing to drag answer null. Flags, their stubs and free
 * ends share `pointDrag`, differing in how a point is shown and kept.
 */
import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Point, SchematicLink, UvPoint } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import type { DrawnFlag } from "../../model/drawing/flags/flagGroups";
import { flagTurnRange } from "../../model/drawing/flags/flagLayout";
import type { WireLayout } from "../../model/drawing/wireLayout";
import { assignEndRuns } from "../../model/editor/draggedEnds";
import { portsOnSide } from "../../model/geometry/jackSides";
import {
  dragRouteSegments,
  grabParallelSegments,
  type RouteSegment,
} from "../../model/geometry/routePoints";
import { gridSnap, snapValue } from "../../model/geometry/schematicGrid";
import { setCustomPoints } from "../../model/wires/manualRoutes";
import { type PortMove, portMovesFit } from "../../model/wires/portMoves";
import type { EndName } from "../../model/wires/wireEnds";
import type { PageDrawing } from "../editor/usePageDrawing";
import type { SchematicFeedback, SchematicGesture } from "./itemDrags";

/** Drags of wires: of their runs, their ends and their flags. */

// ── Runs and ends ────────────────────────────────────────────────────────────

/** The runs beside the pressed one move with it; the pressed wire is the first of the list. */
export function wireRunDrag(wires: readonly WireLayout[], segment: RouteSegment): SchematicGesture {
  // Taken once, so every move starts from the routes as they were at the press and not from the
  // last preview.
  const grabbed = grabParallelSegments(wires, segment);
  // A run of kind "v" follows the pointer along `u`, any other along `v`; the second coordinate is
  // ignored.
  const axis = segment.kind === "v" ? "u" : "v";
  let place: number | null = null;
  let routes: ReturnType<typeof dragRouteSegments> = [];
  let feedback: SchematicFeedback = {};
  return {
    isEdit: false,
    move({ at }) {
      const snap = editorStore.getState().schematicSnap;
      const next = snapValue(at[axis], snap);
      // While the snapped value stays the same, the same feedback object is returned and no route
      // is computed. `place` begins as null so that a first value of 0 still counts as a change.
      if (next === place) return feedback;
      place = next;
      routes = dragRouteSegments(grabbed, next, snap);
      feedback = changedWires(wires, (link) => {
        const route = routes.find(({ id }) => id === link.id);
        if (route) setCustomPoints(link, route.points);
      });
      return feedback;
    },
    end: () => editorStore.getState().setSchematicLinksCustomPoints(routes),
  };
}

interface PressedEnd {
  end: EndName;
  at: UvPoint;
  drawing: PageDrawing;
  /** Force Connect is on. */
  force: boolean;
}

/** Moves the ends of wires at one device to other jacks of the same side. */
export function wireEndDrag(
  wires: readonly WireLayout[],
  { end, at: press, drawing, force }: PressedEnd,
): SchematicGesture | null {
  // The pressed wire settles the device and the side for the whole list. There is no drag if its
  // end has no device, or if that device has no block in the geometry.
  const [pressed] = wires;
  const deviceId = pressed?.link[end]?.deviceId;
  const block = drawing.geometry.blocks.get(deviceId ?? "");
  if (!pressed || !block) return null;
  const side = end === "from" ? pressed.fromSide : pressed.toSide;
  const taken = drawing.takenPorts.get(block.device.id);
  // Taken jacks are not offered. Rows are measured from the block: a block at 100 with a row at 20
  // puts the jack at 120.
  const jacks = portsOnSide(block.device, side, drawing.geometry)
    .filter(({ id }) => !taken?.has(id))
    .map(({ id }) => ({ portId: id, y: block.y + (block.rowYs.get(id) ?? 0) }));
  // Wires that lack a run at this end, or end at another device, drop out through the empty array.
  const ends = wires.flatMap(({ link, fromHoriz, toHoriz }) => {
    const run = end === "from" ? fromHoriz : toHoriz;
    const linkEnd = link[end];
    if (!run || !linkEnd || linkEnd.deviceId !== deviceId) return [];
    return { linkId: link.id, end, portId: linkEnd.portId, y: run.y };
  });
  // Holds the last set of moves that was accepted. When a later one doesn't fit, the preview and
  // `end` both stay with this set.
  let moves: readonly PortMove[] = [];
  return {
    isEdit: false,
    move({ at }) {
      // Measured from the press, not from the previous move: an end at 120, pressed at 118 with
      // the pointer now at 158, comes to 160.
      const dragged = ends.map((item) => ({ ...item, y: item.y + at.v - press.v }));
      const next = assignEndRuns(dragged, jacks);
      // Jacks that don't fit are passed over, unless the user forces the wires onto them.
      if (force || portMovesFit(drawing.page, next, drawing.project)) moves = next;
      return changedWires(wires, (link) => {
        const linkEnd = link[end];
        const move = moves.find(({ linkId }) => linkId === link.id);
        if (move && linkEnd) link[end] = { ...linkEnd, portId: move.newPortId };
      });
    },
    end() {
      if (moves.length > 0) editorStore.getState().reassignSchematicLinkPorts(moves);
    },
  };
}

function changedWires(
  wires: readonly WireLayout[],
  change: (link: SchematicLink) => void,
): SchematicFeedback {
  const links = wires.map((wire) => {
    // A shallow copy: `change` may replace fields of the link, but objects inside it are still
    // shared with the layout. That is why `wireEndDrag` puts a new end in place instead of
    // altering the old one.
    const link = { ...wire.link };
    change(link);
    return link;
  });
  return { links: new Map(links.map((link) => [link.id, link])) };
}

// ── Flags and free ends ──────────────────────────────────────────────────────

export function flagDrag(
  { link, end }: DrawnFlag,
  onClick: SchematicGesture["click"],
): SchematicGesture {
  const drag = pointDrag({
    shown: (flagAt) => withEnd(link, end, { flagAt }),
    keep: (at) => editorStore.getState().setSchematicLinkFlagAt(link.id, end, at),
  });
  return { ...drag, click: onClick };
}

/** Moves the upright part of a flag's stub. */
export function flagTurnDrag({ link, end, anchor, side }: DrawnFlag): SchematicGesture | null {
  const flagPoint = link[end]?.flagAt;
  const range = flagPoint && flagTurnRange(anchor, flagPoint, side);
  if (!range) return null;
  // Used for the preview and the stored value alike, so both agree. With a range from 40 to 80, a
  // pointer at 95 gives 80.
  const within = ({ x }: Point) => clamp(x, range.min, range.max);
  return pointDrag({
    shown: (at) => withEnd(link, end, { flagTurnX: within(at) }),
    keep: (at) => editorStore.getState().setSchematicLinkFlagTurn(link.id, end, within(at)),
  });
}

/** Moves the free end of a portable cable. */
export function freeEndDrag(link: SchematicLink): SchematicGesture {
  return pointDrag({
    shown: (freeAt) => ({ ...link, freeAt }),
    keep: (at) => editorStore.getState().setSchematicLinkFreeAt(link.id, at),
  });
}

/** The pointer gives one point of a wire a new place. */
function pointDrag({
  shown,
  keep,
}: {
  shown: (at: Point) => SchematicLink;
  keep: (at: Point) => void;
}): SchematicGesture {
  // Null until the first move, so a press that never moves stores nothing.
  let place: Point | null = null;
  let feedback: SchematicFeedback = {};
  return {
    isEdit: false,
    move({ at: { u: x, v: y } }) {
      const next = gridSnap({ x, y }, editorStore.getState().schematicSnap);
      if (next.x === place?.x && next.y === place.y) return feedback;
      place = next;
      const link = shown(next);
      feedback = { links: new Map([[link.id, link]]) };
      return feedback;
    },
    end() {
      if (place) keep(place);
    },
  };
}

function withEnd(
  link: SchematicLink,
  end: EndName,
  patch: Partial<NonNullable<SchematicLink[EndName]>>,
): SchematicLink {
  // A link without this end comes back unchanged, as the patch alone would make an end with no
  // device.
  const stored = link[end];
  return stored ? { ...link, [end]: { ...stored, ...patch } } : link;
}
