/*
 * Supplies the two pointer drags of a plate, moving items and selecting by a frame, and the lookup
 * of the item at a point. Each drag is an object whose move returns what to show meanwhile and
 * whose end acts on the result that the last move left in the closure. While items are dragged, a
 * copy of the plate is shown and the store stays as it was until end.
 */
import {
  isClickSizedBox,
  marqueeFromDrag,
  marqueeHits,
} from "../../foundations/model/canvas/marquee";
import type { Box } from "../../foundations/model/geometry/boxes";
import type { Id, Point, UvPoint, Wallplate } from "../../foundations/model/scene";
import type {
  CanvasGesture,
  GestureFeedback,
} from "../../foundations/views/canvas/useCanvasGesture";
import { editorStore } from "../../store/editorStore";
import { plateConnectionHitBox } from "../model/connectionPlacement";
import { snappedPlateMove } from "../model/plateCanvas";
import { movePlateItemsBy, travelOnPlate } from "../model/plateItemPlaces";
import { platePixelsPerInch } from "../model/plateTypes";

/** Drags on a plate. Places are plate pixels; the plate changes only when a drag ends. */

type PlateGesture = CanvasGesture<PlateFeedback>;

export interface PlateFeedback extends GestureFeedback {
  /** What the marquee takes */
  hits?: readonly ItemBox[];
  /** The plate with its items where the drag has taken them */
  shownPlate?: Wallplate;
}

interface ItemBox extends Box {
  id: Id;
}

// ── Moving ───────────────────────────────────────────────────────────────────

interface HeldItems {
  /** The one under the pointer, which keeps to the grid */
  id: Id;
  ids: readonly Id[];
  at: UvPoint;
}

/** Inches: a shorter way is none. */
const MIN_TRAVEL = 0.001;

export function plateItemsDrag(plate: Wallplate, { id, ids, at: press }: HeldItems): PlateGesture {
  // An insert's place is already in inches, but markup is kept in plate pixels and has to be
  // converted before snapping. An id found in neither list counts as lying at 0, 0.
  const insert = plate.connections.find((item) => item.id === id);
  const from = insert ?? inInches(plate.annotations.find((item) => item.id === id));
  // Stays zero until the first move, so a press that ends without one commits nothing.
  let travel = { dx: 0, dy: 0 };
  return {
    isEdit: false,
    move({ at, shift }) {
      // Measured from the press, not from the previous move, so snapping errors can't add up over
      // a long drag.
      const dx = (at.u - press.u) / platePixelsPerInch;
      const dy = (at.v - press.v) / platePixelsPerInch;
      // Read at every move, so switching the snap setting during a drag takes effect at once.
      const { snapEnabled: snaps } = editorStore.getState();
      const move = { from, face: insert?.face, dx, dy };
      travel = travelOnPlate(plate, ids, snappedPlateMove(plate, move, { snaps, shift }));
      return { shownPlate: withTravel(plate, ids, travel) };
    },
    end() {
      // Compares the straight distance: 0.0008 inch on both axes is about 0.0011 together and
      // counts as a move.
      if (Math.hypot(travel.dx, travel.dy) <= MIN_TRAVEL) return;
      editorStore.getState().movePlateItems(plate.id, ids, travel);
    },
  };
}

function inInches({ x, y }: Point = { x: 0, y: 0 }): Point {
  return { x: x / platePixelsPerInch, y: y / platePixelsPerInch };
}

function withTravel(
  plate: Wallplate,
  ids: readonly Id[],
  travel: { dx: number; dy: number },
): Wallplate {
  // Held items are copied because movePlateItemsBy works on the plate it is given, and its changes
  // must not reach the plate in the store. Items that stay put are shared with the original.
  const copy = <T extends { id: Id }>(items: readonly T[]) =>
    items.map((item) => (ids.includes(item.id) ? { ...item } : item));
  const moved = {
    ...plate,
    connections: copy(plate.connections),
    annotations: copy(plate.annotations),
  };
  movePlateItemsBy(
    moved,
    ids.map((id) => ({ id, ...travel })),
  );
  return moved;
}

// ── Selecting by a frame ─────────────────────────────────────────────────────

export function plateMarqueeDrag(
  plate: Wallplate,
  press: UvPoint,
  onTake: (ids: readonly Id[]) => void,
): PlateGesture {
  // Measured once at the start, as the plate doesn't change while the frame is drawn.
  const boxes = plateItemBoxes(plate);
  let ids: Id[] = [];
  return {
    isEdit: false,
    move({ at, scale }) {
      const marquee = marqueeFromDrag(press.u, press.v, at.u, at.v);
      // A frame no larger than a click takes nothing, so end then reports an empty list.
      ids = isClickSizedBox(marquee.box, scale) ? [] : marqueeHits(boxes, marquee);
      return { marquee, hits: boxes.filter(({ id }) => ids.includes(id)) };
    },
    end: () => onTake(ids),
  };
}

/** The uppermost item there */
export function plateItemAt(plate: Wallplate, { u: x, v: y }: UvPoint): Id | undefined {
  const point = { box: { x, y, w: 0, h: 0 }, leftToRight: false };
  return marqueeHits(plateItemBoxes(plate), point).at(-1);
}

/** As they lie upon one another: inserts are always above markup. */
function plateItemBoxes(plate: Wallplate): ItemBox[] {
  // The order matters to plateItemAt, which takes the last hit as the uppermost.
  const inserts = plate.connections.map((connection) => plateConnectionHitBox(plate, connection));
  return [...plate.annotations.map(({ id, x, y, w, h }) => ({ id, x, y, w, h })), ...inserts];
}
