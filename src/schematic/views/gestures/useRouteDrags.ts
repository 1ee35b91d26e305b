/*
 * Keeps one drag of wire runs or wire ends at a time, from press to release. A press stores what
 * was grabbed, each move works out new routes or jacks from that starting state, and the release
 * writes the result to the store. In between the stored wires stay untouched and `links` carries
 * changed copies for the drawing. Handlers read `latest` rather than `held`, because several
 * events can arrive before the next render.
 */
import { useMemo } from "react";
import type { Id, Point, SchematicLink } from "../../../foundations/model/scene";
import { dragThreshold } from "../../../foundations/views/canvas/dragThreshold";
import { useLiveState } from "../../../foundations/views/canvas/useLiveState";
import { editorStore } from "../../../store/editorStore";
import type { WireLayout } from "../../model/drawing/wireLayout";
import { assignEndRuns, type DraggedEnd } from "../../model/editor/draggedEnds";
import { portsOnSide } from "../../model/geometry/jackSides";
import {
  dragRouteSegments,
  type GrabbedSegment,
  grabParallelSegments,
  type RouteSegment,
} from "../../model/geometry/routePoints";
import { setCustomPoints } from "../../model/wires/manualRoutes";
import { type PortMove, portMovesFit } from "../../model/wires/rewiring";
import type { EndName } from "../../model/wires/wireEnds";
import type { Press } from "../editor/canvasContract";
import type { PageDrawing } from "../editor/usePageDrawing";

/**
 * What the press recorded stays fixed for the whole drag; moves replace only `routes` or `moves`.
 */
type Held = {
  drags: ReturnType<typeof dragThreshold>;
  /** The dragged wires as they are stored. */
  links: readonly SchematicLink[];
} & (
  | { kind: "runs"; axis: "x" | "y"; grabbed: GrabbedSegment[]; routes: Route[] }
  | {
      kind: "ends";
      pressedY: number;
      ends: DraggedEnd[];
      jacks: JackRow[];
      /** Jacks that don't fit are passed over, unless the user forces the wires onto them. */
      canMove: (moves: readonly PortMove[]) => boolean;
      moves: PortMove[];
    }
);

interface EndPress {
  press: Press;
  at: Point;
  drawing: PageDrawing;
  /** Force Connect is on. */
  force: boolean;
}

type Route = { id: Id; points: readonly Point[] };
type JackRow = { portId: Id; y: number };

/**
 * Drags of runs of selected wires, and of their ends to other jacks of the same side. Each is one
 * undo step; until then only `links` tells how the wires run.
 */
export function useRouteDrags() {
  const [held, hold, latest] = useLiveState<Held | null>(null);
  const links = useMemo(() => held && draggedLinks(held), [held]);

  return {
    /** The wires as they are at the moment, for the drawing. */
    links,
    // Nothing has reached the store yet, so letting go of the state is enough to put the wires
    // back.
    cancel: () => hold(null),

    /** The runs beside the pressed one move with it; the pressed wire is the first of the list. */
    pressRun(segment: RouteSegment, wires: readonly WireLayout[], press: Press): void {
      const grabbed = grabParallelSegments(wires, segment);
      // With nothing grabbed no drag begins, and `move` will answer false.
      if (grabbed.length === 0) return;
      // An upright run moves along x, a level one along y. The routes start out with the very
      // arrays of `grabbed`, by which `wasDragged` later knows a click.
      hold({
        kind: "runs",
        drags: dragThreshold(press),
        links: wires.map(({ link }) => link),
        axis: segment.kind === "v" ? "x" : "y",
        grabbed,
        routes: grabbed.map(({ id, points }) => ({ id, points })),
      });
    },

    pressEnd(
      end: EndName,
      wires: readonly WireLayout[],
      { press, at, drawing, force }: EndPress,
    ): void {
      const [pressed] = wires;
      const deviceId = pressed?.link[end]?.deviceId;
      const block = drawing.geometry.blocks.get(deviceId ?? "");
      // An empty list, or an end without a block in the drawing, starts no drag.
      if (!pressed || !block) return;
      const side = end === "from" ? pressed.fromSide : pressed.toSide;
      const taken = drawing.takenPorts.get(block.device.id);
      // The rows that the ends can go to, in page units: a block at y 100 with a row at 30 gives
      // 130. Ports in `takenPorts` are left out.
      const jacks = portsOnSide(block.device, side, drawing.geometry)
        .filter(({ id }) => !taken?.has(id))
        .map(({ id }) => ({ portId: id, y: block.y + (block.rowYs.get(id) ?? 0) }));
      // Wires without a run at this end, or ending at another device, take no part; they stay in
      // `links` unchanged.
      const ends = wires.flatMap(({ link, fromHoriz, toHoriz }) => {
        const run = end === "from" ? fromHoriz : toHoriz;
        const linkEnd = link[end];
        if (!run || !linkEnd || linkEnd.deviceId !== deviceId) return [];
        return { linkId: link.id, end, portId: linkEnd.portId, y: run.y };
      });
      hold({
        kind: "ends",
        drags: dragThreshold(press),
        links: wires.map(({ link }) => link),
        pressedY: at.y,
        ends,
        jacks,
        // With `force` on, the check for fit is skipped altogether.
        canMove: (moves) => force || portMovesFit(drawing.page, moves, drawing.project),
        moves: [],
      });
    },

    /** Answers whether something is held. */
    move(event: Press, point: Point): boolean {
      const now = latest.current;
      if (!now) return false;
      // Short of the threshold nothing moves yet, but the event still counts as taken.
      if (!now.drags(event)) return true;
      if (now.kind === "runs") {
        const snap = editorStore.getState().schematicSnap;
        // Worked out from the grabbed runs, not from the last routes, so that snapping doesn't add
        // up from move to move.
        hold({ ...now, routes: dragRouteSegments(now.grabbed, point[now.axis], snap) });
        return true;
      }
      // The ends keep their distances: a run at y 120, pressed at 118 with the pointer now at 150,
      // is taken to be at 152.
      const ends = now.ends.map((end) => ({ ...end, y: end.y + point.y - now.pressedY }));
      const moves = assignEndRuns(ends, now.jacks);
      // Moves that don't fit are dropped and the last ones that did stay, so the release stores
      // what the drawing shows.
      if (now.canMove(moves)) hold({ ...now, moves });
      return true;
    },

    release(): void {
      const now = latest.current;
      if (!now) return;
      // Ends the drag before the store changes; `now` still has the result.
      hold(null);
      const store = editorStore.getState();
      if (now.kind === "ends") {
        if (now.moves.length > 0) store.reassignSchematicLinkPorts(now.moves);
      } else if (wasDragged(now)) {
        store.setSchematicLinksCustomPoints(now.routes);
      }
    },
  };
}

/** A click leaves the routes to the router. */
function wasDragged({ grabbed, routes }: Extract<Held, { kind: "runs" }>): boolean {
  // Compares arrays by identity, not by their points. Routes and grabbed runs are paired by index,
  // so both lists must keep the same order.
  return routes.some(({ points }, i) => points !== grabbed[i]?.points);
}

/**
 * Each wire is copied before it is changed, since the originals belong to the store. The copy is
 * shallow, so an end gets a new object instead of a new `portId` in the shared one.
 */
function draggedLinks(held: Held): ReadonlyMap<Id, SchematicLink> {
  const changed = held.links.map((stored): SchematicLink => {
    const link = { ...stored };
    if (held.kind === "runs") {
      const route = held.routes.find(({ id }) => id === link.id);
      if (route) setCustomPoints(link, route.points);
      return link;
    }
    // A wire without a move keeps its jack but is still in the map.
    for (const { linkId, end, newPortId } of held.moves) {
      const linkEnd = link[end];
      if (linkId === link.id && linkEnd) link[end] = { ...linkEnd, portId: newPortId };
    }
    return link;
  });
  return new Map(changed.map((link) => [link.id, link]));
}
