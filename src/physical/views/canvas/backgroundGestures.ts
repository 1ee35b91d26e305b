/*
 * Decides what presses, drags, frames and right clicks do to a plan's background.
 * useEditedBackground first settles whether it can be edited at all, and the other functions work
 * on the result. A press either changes the selection or returns a gesture whose move reports a
 * preview and whose end writes to the store once, so a drag changes no stored geometry until it
 * ends. Hit tests take place in the underlay's own units, except for handles, which are tested on
 * the screen.
 */
import type { PointerEvent } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { Marquee } from "../../../foundations/model/canvas/marquee";
import { isToggleSelectKey } from "../../../foundations/model/editing/keyboard";
import { multiplyMatrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { Similarity } from "../../../foundations/model/geometry/paths";
import type { PlanUnderlay, UvPoint } from "../../../foundations/model/scene";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { ContentBox } from "../../model/pdf/pdfBoxes";
import { vectorIndex } from "../../model/pdf/pdfVectorIndex";
import {
  hitPieceHandle,
  type PieceHandles,
  pieceHandles,
  scalePiecesMap,
  selectedPiecesBounds,
  similarityMatrix,
  turnPiecesMap,
} from "../../model/pdf/pieceHandles";
import { pieceAtPoint, piecesInRect } from "../../model/pdf/pieceSearch";
import { hasScaledPaper, planSheetFrame } from "../../model/plans/planPaper";
import {
  isVectorUnderlay,
  underlayHasContent,
  underlayWorldBounds,
  type VectorUnderlay,
} from "../../model/plans/underlays";
import { planToUnderlay } from "../../model/plans/underlayTransforms";
import { snapBackgroundToPage } from "../../model/snapping/boxSnapping";
import { underlayScreenMatrix } from "../background/UnderlayLayer";
import type { PageGesture } from "./pageGestures";
import type { CanvasPage } from "./useCanvasPage";

/**
 * Reach and snap distance are in screen pixels and are divided by the scale before use, so they
 * feel the same at any zoom.
 */
const PIECE_REACH_PX = 5;
const PAGE_SNAP_PX = 8;
const TURN_STEP = 15;

/** The background of a plan, as far as the user may change it here. */
export interface EditedBackground {
  underlay: PlanUnderlay;
  /** Its pieces can be edited one by one. */
  vector: VectorUnderlay | null;
  /** A drag moves all of it. */
  movesWhole: boolean;
  selectedPieces: readonly number[];
}

/**
 * Gives null for a background that is missing, empty, hidden or locked, or on a view other than
 * the plan. Callers can take a result as permission to edit.
 */
export function useEditedBackground({ view, underlay }: CanvasPage): EditedBackground | null {
  const movesWhole = useEditor((state) => state.planBackgroundMoveMode);
  const selection = useEditor((state) => state.planBackgroundSelection);
  const isEditable =
    view === "plan" &&
    underlay &&
    underlayHasContent(underlay) &&
    underlay.visible !== false &&
    !underlay.locked;
  if (!isEditable) return null;
  const vector = isVectorUnderlay(underlay) ? underlay : null;
  // The stored selection holds piece numbers, which mean nothing without their drawing. It counts
  // only while it refers to this very pdfVector object; otherwise the selection is empty.
  const isSelectedHere = vector !== null && selection?.vector === vector.pdfVector;
  return { underlay, vector, movesWhole, selectedPieces: isSelectedHere ? selection.ids : [] };
}

// ── Presses and drags ────────────────────────────────────────────────────────

interface BackgroundPress {
  page: CanvasPage;
  background: EditedBackground;
  transform: ViewTransform;
  at: UvPoint;
}

/**
 * What a press on the bare canvas does to the background: "selected" when the press is done with
 * it, null when it meant something else.
 */
export function pressBackground(
  event: PointerEvent<Element>,
  press: BackgroundPress,
): PageGesture | "selected" | null {
  const { page, background, transform, at } = press;
  const { vector, selectedPieces } = background;
  // Move mode goes first and takes the press wherever it lands, so pieces and handles are out of
  // reach while it is on.
  if (background.movesWhole) return wholeDrag(page, background.underlay, at);
  if (!vector) return null;
  // Handles are tried before pieces, as one may lie on top of a piece that would otherwise take
  // the press.
  const handles = shownPieceHandles(background, transform);
  const handle = handles && hitPieceHandle(handles.places, transform.toScreen(at));
  if (handles && handle !== null) return pieceHandleDrag(vector, handles.box, { handle, at });

  const { selectPlanBackgroundPieces, selectPlanWallTag } = editorStore.getState();
  const piece = pieceUnderPointer(vector, at, transform);
  const isToggling = isToggleSelectKey(event);
  // Bare ground clears the selection, unless the toggle key is held to add to it. Null leaves the
  // press to the caller.
  if (piece < 0) {
    if (!isToggling) selectPlanBackgroundPieces(null);
    return null;
  }
  // A toggle finishes the press, so no drag starts from it.
  if (isToggling) {
    selectPlanBackgroundPieces([piece], "toggle");
    return "selected";
  }
  // A piece that is already selected keeps the selection, so all of it can be dragged: with 3 and
  // 7 selected, pressing 7 moves both, while pressing 9 selects 9 alone.
  if (!selectedPieces.includes(piece)) selectPlanBackgroundPieces([piece]);
  selectPlanWallTag(null);
  return piecesDrag(at);
}

function pieceUnderPointer(
  { pdfVector, transform }: VectorUnderlay,
  { u, v }: UvPoint,
  { scale }: ViewTransform,
): number {
  // Pixels become underlay units through both scales: at a view scale of 4 and an underlay scale
  // of 0.5, 5 pixels reach 2.5 units.
  const reach = PIECE_REACH_PX / (scale * transform.scale);
  return pieceAtPoint(pdfVector, planToUnderlay(transform, u, v), reach);
}

function piecesDrag(from: UvPoint): PageGesture {
  let travel = { du: 0, dv: 0 };
  return {
    isEdit: false,
    move({ at }) {
      // The distance from the press, not from the last move, so steps do not add up and end can
      // pass it on as it is.
      travel = { du: at.u - from.u, dv: at.v - from.v };
      return { background: { pieces: travel } };
    },
    end: () => editorStore.getState().movePlanBackgroundPieces(travel.du, travel.dv),
  };
}

/** The whole background catches the edges and the middle of its page, but not with Alt. */
function wholeDrag({ plan }: CanvasPage, underlay: PlanUnderlay, from: UvPoint): PageGesture {
  // Taken once at the press. Each move snaps from this place plus the full travel, so an earlier
  // snap does not shift the next one.
  const bounds = underlayWorldBounds(underlay);
  const paper = plan && hasScaledPaper(plan) && planSheetFrame(plan);
  let travel = { du: 0, dv: 0 };
  return {
    isEdit: false,
    move({ at, alt, scale }) {
      travel = { du: at.u - from.u, dv: at.v - from.v };
      // Alt, a background without bounds and a page without scaled paper all leave the drag free.
      if (alt || !bounds || !paper) return { background: { whole: travel } };
      const tolerance = PAGE_SNAP_PX / scale;
      const { guides, du, dv } = snapBackgroundToPage(bounds, paper, { ...travel, tolerance });
      // The snapped travel replaces the raw one, so the end stores the place that was last shown.
      travel = { du, dv };
      return { guides, background: { whole: travel } };
    },
    end: () => editorStore.getState().movePlanBackground(travel.du, travel.dv),
  };
}

function pieceHandleDrag(
  { transform }: VectorUnderlay,
  box: ContentBox,
  { handle, at: press }: { handle: number | "rotate"; at: UvPoint },
): PageGesture {
  // The box and the map are in underlay units, so the pointer must be brought there too.
  const onPage = ({ u, v }: UvPoint) => planToUnderlay(transform, u, v);
  const start = onPage(press);
  let map: Similarity | null = null;
  return {
    isEdit: false,
    move({ at, shift }) {
      const pointer = onPage(at);
      // Worked out afresh from the box and the press on every move. A turn depends on where the
      // pointer stands now, a scaling on how far it has come.
      map =
        handle === "rotate"
          ? turnPiecesMap(box, { start, pointer, step: shift ? TURN_STEP : 0 }).map
          : scalePiecesMap(box, handle, { x: pointer.x - start.x, y: pointer.y - start.y });
      return { background: { map } };
    },
    end() {
      // A press on a handle without a move leaves map null and the store untouched.
      if (map) editorStore.getState().transformPlanBackgroundPieces(map);
    },
  };
}

/** The pieces that a frame takes while the background is edited */
export function piecesInMarquee(
  background: EditedBackground | null,
  { box: { x, y, w, h }, leftToRight }: Marquee,
): number[] {
  // The empty object lets a null background fall out at the next check.
  const { vector, movesWhole } = background ?? {};
  if (!vector || movesWhole) return [];
  // The direction of the frame matters: drawn left to right it takes pieces inside it, the other
  // way also those it touches.
  return piecesInRect(vector.pdfVector, vector.transform, {
    rect: { minU: x, maxU: x + w, minV: y, maxV: y + h },
    mode: leftToRight ? "inside" : "touching",
  });
}

/** Selects the piece under a right click; says whether the menu has something to work on. */
export function selectForMenu(
  { vector, selectedPieces }: EditedBackground,
  at: UvPoint,
  transform: ViewTransform,
): boolean {
  const piece = vector ? pieceUnderPointer(vector, at, transform) : -1;
  // A right click on a selected piece keeps the whole selection, so the menu can work on all of
  // it.
  if (piece >= 0 && !selectedPieces.includes(piece)) {
    editorStore.getState().selectPlanBackgroundPieces([piece]);
  }
  return piece >= 0 || selectedPieces.length > 0;
}

/** The text piece at a point, selected for editing; null when there is none. */
export function pickTextPiece(
  { vector, movesWhole }: EditedBackground,
  at: UvPoint,
  transform: ViewTransform,
): number | null {
  if (!vector || movesWhole) return null;
  const piece = pieceUnderPointer(vector, at, transform);
  // With no piece under the pointer the index is -1, which finds nothing and gives null as well.
  // The selection changes only after text has been found.
  if (!vectorIndex(vector.pdfVector).pieces[piece]?.text) return null;
  editorStore.getState().selectPlanBackgroundPieces([piece]);
  return piece;
}

/** The handles of the selected pieces on the screen, and the box on the page that they stand round. */
export function shownPieceHandles(
  { vector, movesWhole, selectedPieces }: EditedBackground,
  transform: ViewTransform,
  map?: Similarity,
): { box: ContentBox; places: PieceHandles } | null {
  if (!vector || movesWhole || selectedPieces.length === 0) return null;
  const box = selectedPiecesBounds(vector.pdfVector, selectedPieces);
  if (!box) return null;
  // The map applies to the page and is joined with the way to the screen, so the handles follow a
  // running preview. The box comes back without the map, as a new drag starts from the stored
  // pieces.
  const onScreen = underlayScreenMatrix(vector.transform, transform);
  const matrix = map ? multiplyMatrix2x3(onScreen, similarityMatrix(map)) : onScreen;
  return { box, places: pieceHandles(box, matrix) };
}
