/*
 * Turns presses, drags and right clicks on a plan's background into edits, and draws that
 * background with its outline, handles and text editor. useEditedBackground reduces the page's
 * underlay to what may be changed now, or null, and the other functions work from that result. A
 * drag comes back as a PageGesture: its move only returns a preview to draw, and its end writes
 * the last travel or map to the store. Pointer places arrive in plan coordinates, while pieces,
 * their box and their maps live in the underlay's own coordinates, so points are converted before
 * pieces are searched or changed.
 */
import { type PointerEvent, useEffect } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { Marquee } from "../../../foundations/model/canvas/marquee";
import type { ContentBox } from "../../../foundations/model/canvas/navigation";
import {
  hasAnyModifier,
  isFormFieldTarget,
  isToggleSelectKey,
} from "../../../foundations/model/editing/keyboard";
import { type Matrix2x3, multiplyMatrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { Similarity } from "../../../foundations/model/geometry/paths";
import type {
  PdfUnderlay,
  PdfVector,
  PhysicalView,
  PlanUnderlay,
  Point,
  UvPoint,
} from "../../../foundations/model/scene";
import { InlineTextEditor } from "../../../foundations/views/markup/InlineTextEditor";
import { editorStore, useEditor } from "../../../store/editorStore";
import { cleanPieceText } from "../../model/pdf/pdfVector";
import { vectorIndex } from "../../model/pdf/pdfVectorIndex";
import { planDeltaToUnderlay } from "../../model/pdf/pieceEdits";
import {
  hitPieceHandle,
  type PieceHandles,
  pieceHandleSize,
  pieceHandles,
  scalePiecesMap,
  selectedPiecesBounds,
  similarityMatrix,
  turnPiecesMap,
} from "../../model/pdf/pieceHandles";
import { pieceAtPoint, piecesInRect } from "../../model/pdf/pieceSearch";
import { planSheetFrame } from "../../model/plans/planPaper";
import {
  underlayHasContent,
  underlayOutline,
  underlayWorldBounds,
} from "../../model/plans/underlays";
import { planToUnderlay, underlayToPlan } from "../../model/plans/underlayTransforms";
import { snapBackgroundToPage } from "../../model/snapping/boxSnapping";
import { measurePdfText, pdfTextFont } from "../../services/pdfAssets";
import { UnderlayLayer, underlayScreenMatrix } from "../background/UnderlayLayer";
import styles from "./backgroundGestures.module.css";
import type { BackgroundPreview, PageGesture } from "./pageGestures";
import type { CanvasPage } from "./useCanvasPage";

/**
 * In screen pixels. Both are divided by the current scale before use, so that they feel the same
 * at every zoom.
 */
const PIECE_REACH_PX = 5;
const PAGE_SNAP_PX = 8;
/**
 * Given to turnPiecesMap while Shift is held; without Shift the step is 0.
 */
const TURN_STEP = 15;

/**
 * An underlay whose pdfVector is known to be there. isVectorPage is the check that earns this
 * type, and code that takes it reads pdfVector without testing again.
 */
type VectorUnderlay = PdfUnderlay & { pdfVector: PdfVector };

/** The background of a plan, as far as the user may change it here. */
export interface EditedBackground {
  underlay: PlanUnderlay;
  /** Its pieces can be edited one by one. */
  vector: VectorUnderlay | null;
  /** A drag moves all of it. */
  movesWhole: boolean;
  /**
   * Indexes into the pieces of vector, and empty whenever vector is null.
   */
  selectedPieces: readonly number[];
}

/**
 * Null stands for a background that can't be changed now: another view, no content, hidden or
 * locked. A missing visible flag counts as shown, since only false hides it.
 */
export function useEditedBackground({ view, underlay }: CanvasPage): EditedBackground | null {
  // Both hooks stand before the early return because React needs the same hooks in the same order
  // on each render.
  const movesWhole = useEditor((state) => state.planBackgroundMoveMode);
  const selection = useEditor((state) => state.planBackgroundSelection);
  const isEditable =
    view === "plan" &&
    underlay &&
    underlayHasContent(underlay) &&
    underlay.visible !== false &&
    !underlay.locked;
  if (!isEditable) return null;
  const vector = isVectorPage(underlay) ? underlay : null;
  // Compared by identity, because piece numbers mean something only in the vector they were picked
  // on. With pieces 4 and 7 selected on another vector, this one reports no selection instead of
  // its own unrelated pieces 4 and 7.
  const isSelectedHere = vector !== null && selection?.vector === vector.pdfVector;
  return { underlay, vector, movesWhole, selectedPieces: isSelectedHere ? selection.ids : [] };
}

/** Escape ends what is under way on the background, one thing at a time. */
export function useBackgroundEscape(view: PhysicalView): void {
  useEffect(() => {
    if (view !== "plan") return;
    const takeKey = (event: KeyboardEvent) => {
      // Escape typed into a form field belongs to that field, so it doesn't also change the
      // background's state.
      if (event.key !== "Escape" || hasAnyModifier(event) || isFormFieldTarget(event.target))
        return;
      // Read when the key comes, not when the effect runs. The listener is only renewed when the
      // view changes, so values captured earlier would be stale.
      const store = editorStore.getState();
      if (store.planCalibrateMode) store.cancelPlanCalibrate();
      if (store.planBackgroundMoveMode) store.setPlanBackgroundMoveMode(false);
      else if (store.planBackgroundSelection) store.selectPlanBackgroundPieces(null);
    };
    window.addEventListener("keydown", takeKey);
    // Without this, each change of view would leave another listener behind on the window.
    return () => window.removeEventListener("keydown", takeKey);
  }, [view]);
}

function isVectorPage(underlay: PlanUnderlay): underlay is VectorUnderlay {
  return underlay.kind === "pdfVector" && underlay.pdfVector !== undefined;
}

// ── Presses and drags ────────────────────────────────────────────────────────

interface BackgroundPress {
  page: CanvasPage;
  background: EditedBackground;
  transform: ViewTransform;
  /**
   * In plan coordinates; transform gives the screen place where one is needed.
   */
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
  // Moving the whole comes first: in that mode neither handles nor pieces can be hit.
  if (background.movesWhole) return wholeDrag(page, background.underlay, at);
  if (!vector) return null;
  // Computed afresh from the selection, by the same function that draws the handles, so that a
  // press meets them where they are seen.
  const handles = shownPieceHandles(background, transform);
  const handle = handles && hitPieceHandle(handles.places, transform.toScreen(at));
  // Compared with null because a handle may be the number 0, which a plain truth test would take
  // for a miss. Handles go before pieces, or a piece lying under a handle would catch the press.
  if (handles && handle !== null) return pieceHandleDrag(vector, handles.box, { handle, at });

  const { selectPlanBackgroundPieces, selectPlanWallTag } = editorStore.getState();
  const piece = pieceUnderPointer(vector, at, transform);
  const isToggling = isToggleSelectKey(event);
  // A negative number is a miss. It clears the selection unless the toggle key is held, so a slip
  // while adding pieces keeps what was gathered. The null lets the press go on to mean something
  // else.
  if (piece < 0) {
    if (!isToggling) selectPlanBackgroundPieces(null);
    return null;
  }
  // Toggling completes the press, so no drag starts from it.
  if (isToggling) {
    selectPlanBackgroundPieces([piece], "toggle");
    return "selected";
  }
  // A press on a piece that is already selected keeps the whole selection, so the drag takes all
  // of it: with 3 and 5 selected, pressing 5 moves both, while pressing 8 selects and moves 8
  // alone. This has to precede the drag, whose end names no pieces and relies on the selection in
  // the store.
  if (!selectedPieces.includes(piece)) selectPlanBackgroundPieces([piece]);
  selectPlanWallTag(null);
  return piecesDrag(at);
}

function pieceUnderPointer(
  { pdfVector, transform }: VectorUnderlay,
  { u, v }: UvPoint,
  { scale }: ViewTransform,
): number {
  // From screen pixels to underlay units through both scales. At a view scale of 2 and an underlay
  // scale of 0.25 the reach is 5 / (2 * 0.25) = 10 units.
  const reach = PIECE_REACH_PX / (scale * transform.scale);
  return pieceAtPoint(pdfVector, planToUnderlay(transform, u, v), reach);
}

/**
 * The travel stays in plan units and is kept here between move and end, so that end commits what
 * was last previewed.
 */
function piecesDrag(from: UvPoint): PageGesture {
  let travel = { du: 0, dv: 0 };
  return {
    isEdit: false,
    move({ at }) {
      // Measured from the press, not from the previous move, so that errors don't add up.
      travel = { du: at.u - from.u, dv: at.v - from.v };
      return { background: { pieces: travel } };
    },
    end: () => editorStore.getState().movePlanBackgroundPieces(travel.du, travel.dv),
  };
}

/** The whole background catches the edges and the middle of its page, but not with Alt. */
function wholeDrag({ plan }: CanvasPage, underlay: PlanUnderlay, from: UvPoint): PageGesture {
  // Taken once at the press. The store keeps the background in place until the end, so these
  // bounds remain the start from which each travel is counted.
  const bounds = underlayWorldBounds(underlay);
  const paper = plan && planSheetFrame(plan);
  let travel = { du: 0, dv: 0 };
  return {
    isEdit: false,
    move({ at, alt, scale }) {
      travel = { du: at.u - from.u, dv: at.v - from.v };
      // Without bounds or a sheet there is nothing to catch on, so the travel stays free, as it
      // does with Alt.
      if (alt || !bounds || !paper) return { background: { whole: travel } };
      // At a scale of 4 pixels per plan unit, 8 pixels make a tolerance of 2 units.
      const tolerance = PAGE_SNAP_PX / scale;
      const { guides, du, dv } = snapBackgroundToPage(bounds, paper, { ...travel, tolerance });
      // The caught travel replaces the raw one, or the background would jump off the guide when
      // the drag ends.
      travel = { du, dv };
      return { guides, background: { whole: travel } };
    },
    end: () => editorStore.getState().movePlanBackground(travel.du, travel.dv),
  };
}

/**
 * Scales or turns the selected pieces. The box is their bounds in underlay coordinates as they
 * were at the press.
 */
function pieceHandleDrag(
  { transform }: VectorUnderlay,
  box: ContentBox,
  { handle, at: press }: { handle: number | "rotate"; at: UvPoint },
): PageGesture {
  const onPage = ({ u, v }: UvPoint) => planToUnderlay(transform, u, v);
  const start = onPage(press);
  // Stays null until the first move, so a mere click on a handle writes nothing to the store.
  let map: Similarity | null = null;
  return {
    isEdit: false,
    move({ at, shift }) {
      const pointer = onPage(at);
      // Each move works out the map anew from the box at the press, so maps replace one another
      // and don't pile up.
      map =
        handle === "rotate"
          ? turnPiecesMap(box, { start, pointer, step: shift ? TURN_STEP : 0 }).map
          : scalePiecesMap(box, handle, pointer);
      return { background: { map } };
    },
    end() {
      if (map) editorStore.getState().transformPlanBackgroundPieces(map);
    },
  };
}

/** The pieces that a frame takes where it takes no item */
export function piecesInMarquee(
  background: EditedBackground | null,
  { box: { x, y, w, h }, leftToRight }: Marquee,
): number[] {
  // The empty object lets a null background fall through to the empty answer below.
  const { vector, movesWhole } = background ?? {};
  if (!vector || movesWhole) return [];
  // The rectangle is in plan units: x 10 and w 30 become minU 10 and maxU 40. A frame drawn to the
  // right takes only pieces wholly inside it, one drawn to the left also those it touches.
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
  if (piece >= 0 && !selectedPieces.includes(piece)) {
    editorStore.getState().selectPlanBackgroundPieces([piece]);
  }
  // selectedPieces is still the selection from before the call, so a piece selected just now
  // counts through its number. A click beside all pieces can still use an earlier selection.
  return piece >= 0 || selectedPieces.length > 0;
}

// ── Drawing ──────────────────────────────────────────────────────────────────

/** The background under the page's shapes. */
export function PlanBackground({
  page,
  background,
  preview = {},
  marqueePieces,
  transform,
  size,
}: {
  page: CanvasPage;
  background: EditedBackground | null;
  preview: BackgroundPreview | undefined;
  /** What a running marquee would take */
  marqueePieces: readonly number[];
  /**
   * The same transform has to reach PlanBackground and BackgroundHandles, or the handles would
   * stand off the drawn pieces.
   */
  transform: ViewTransform;
  size: { width: number; height: number };
}) {
  const { plan, underlay } = page;
  if (!underlay) return null;
  const moved = preview.pieces;
  // The pieces' travel is converted to the underlay's own units and turn, whereas the travel of
  // the whole is passed on in plan units.
  const offset = moved && planDeltaToUnderlay(underlay.transform, moved.du, moved.dv);
  return (
    <UnderlayLayer
      underlay={underlay}
      tf={transform}
      clip={{ x: 0, y: 0, w: size.width, h: size.height }}
      offset={preview.whole}
      page={(plan && planSheetFrame(plan)) ?? undefined}
      // While it is worked on, it is seen whole and in full strength.
      pageOutside={background ? "fade" : "crop"}
      opacity={background ? 1 : underlay.opacity}
      selectedIds={[...(background?.selectedPieces ?? []), ...marqueePieces]}
      selectionOffset={offset && { dx: offset.x, dy: offset.y }}
      selectionMap={preview.map}
    />
  );
}

const OUTLINE_MARGIN_PX = 3;

/** The outline of an editable background, and the handles of its selected pieces. */
export function BackgroundHandles({
  background,
  preview = {},
  hasTool,
  transform,
}: {
  background: EditedBackground;
  preview: BackgroundPreview | undefined;
  /** A markup or measuring tool is in hand. */
  hasTool: boolean;
  transform: ViewTransform;
}) {
  // Only a move of the whole shifts the outline; dragging pieces leaves the page where it is.
  const { du = 0, dv = 0 } = preview.whole ?? {};
  const outline = underlayOutline(background.underlay, OUTLINE_MARGIN_PX / transform.scale);
  const corners = outline?.map(({ u, v }) => transform.toScreen({ u: u + du, v: v + dv }));
  // Handles disappear during a move, but a scale or turn sets only preview.map, so they stay and
  // follow the pointer.
  const isMoving = preview.whole !== undefined || preview.pieces !== undefined;
  const handles = !hasTool && !isMoving && shownPieceHandles(background, transform, preview.map);
  return (
    <>
      {corners && <polygon className={styles.outline} points={pointList(corners)} />}
      {handles && <PieceHandleMarks places={handles.places} />}
    </>
  );
}

/**
 * Builds the value of an SVG points attribute: (1, 2) and (3, 4) give "1,2 3,4".
 */
function pointList(points: readonly Point[]): string {
  return points.map(({ x, y }) => `${x},${y}`).join(" ");
}

/**
 * Serves both the press, which passes no map, and the drawing, which passes the running one. The
 * returned box is never mapped, since a drag needs the original bounds to scale or turn from.
 */
function shownPieceHandles(
  { vector, movesWhole, selectedPieces }: EditedBackground,
  transform: ViewTransform,
  map?: Similarity,
): { box: ContentBox; places: PieceHandles } | null {
  if (!vector || movesWhole || selectedPieces.length === 0) return null;
  const box = selectedPiecesBounds(vector.pdfVector, selectedPieces);
  if (!box) return null;
  const onScreen = underlayScreenMatrix(vector.transform, transform);
  // The map works in underlay units, so it has to act before the step to the screen; hence the
  // order of the two factors.
  const matrix: Matrix2x3 = map ? multiplyMatrix2x3(onScreen, similarityMatrix(map)) : onScreen;
  return { box, places: pieceHandles(box, matrix) };
}

/** They take no presses: a press looks for them before it looks for pieces. */
function PieceHandleMarks({ places: { corners, top, knob } }: { places: PieceHandles }) {
  const half = pieceHandleSize / 2;
  return (
    <g className={styles.handles}>
      <polygon className={styles.box} points={pointList(corners)} />
      <line x1={top.x} y1={top.y} x2={knob.x} y2={knob.y} />
      <circle cx={knob.x} cy={knob.y} r={5} />
      {corners.map(({ x, y }, index) => (
        <rect
          key={index}
          x={x - half}
          y={y - half}
          width={pieceHandleSize}
          height={pieceHandleSize}
        />
      ))}
    </g>
  );
}

// ── Texts of the page ────────────────────────────────────────────────────────

/** The text piece at a point, selected for editing; null when there is none. */
export function pickTextPiece(
  { vector, movesWhole }: EditedBackground,
  at: UvPoint,
  transform: ViewTransform,
): number | null {
  if (!vector || movesWhole) return null;
  // May be -1 on a miss. No piece is found under that index, so the next test answers null, as it
  // does for a piece with no text or an empty one.
  const piece = pieceUnderPointer(vector, at, transform);
  if (!vectorIndex(vector.pdfVector).pieces[piece]?.text) return null;
  editorStore.getState().selectPlanBackgroundPieces([piece]);
  return piece;
}

/** Of the font size: the line's height, and how far its middle stands above the baseline */
const LINE_HEIGHT = 1.4;
/**
 * This and TEXT_MIDDLE differ by 1, so on the screen the distance between the two heights is one
 * font size. PieceTextEditor reads its fontPx from that.
 */
const TEXT_TOP = 1.3;
const TEXT_MIDDLE = 0.3;
/** Width of a letter, where it can't be measured */
const LETTER_WIDTH = 0.55;
/**
 * The field starts this much further left and is padded by the same amount, so the letters stay
 * over the drawn text.
 */
const INSET_PX = 2;

/** Edits a text of the page where it stands, in its own font. */
export function PieceTextEditor({
  underlay,
  piece,
  transform,
  onEnd,
}: {
  underlay: VectorUnderlay;
  piece: number;
  transform: ViewTransform;
  onEnd: () => void;
}) {
  const { pdfVector } = underlay;
  const parsed = vectorIndex(pdfVector).pieces[piece];
  const style = parsed && pdfVector.styles[parsed.style];
  // The piece may have no text or no style, and then there is nothing to edit.
  if (!parsed?.text || !style) return null;
  const { x, y, rot, size, str } = parsed.text;
  // A width of 0 is estimated as well: 4 letters at size 10 give 4 * 10 * 0.55 = 22.
  const width = parsed.text.width || str.length * size * LETTER_WIDTH;
  const turn = (rot * Math.PI) / 180;

  /** A place along the text and above its baseline, on the screen */
  function onScreen(along: number, above: number): Point {
    const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
    // Steps along the direction of the text, then at a right angle to it. With rot 90, a place 5
    // along and 2 above lies at x - 2, y + 5.
    const at = { x: x + along * cos - above * sin, y: y + along * sin + above * cos };
    return transform.toScreen(underlayToPlan(underlay.transform, at.x, at.y));
  }
  const left = onScreen(0, TEXT_MIDDLE * size);
  const right = onScreen(width, TEXT_MIDDLE * size);
  const top = onScreen(0, TEXT_TOP * size);
  const fontPx = Math.hypot(top.x - left.x, top.y - left.y);
  // Taken from points on the screen, so it holds the turn of the underlay as well as the text's
  // own.
  const angle = (Math.atan2(right.y - left.y, right.x - left.x) * 180) / Math.PI;
  const { family, weight, italic } = pdfTextFont(pdfVector, style);

  function commit(typed: string): void {
    const text = cleanPieceText(typed);
    // Measured at the text's own size, not at fontPx, so the stored width doesn't depend on the
    // zoom.
    const measured = measurePdfText(pdfVector, style as (typeof pdfVector.styles)[number], {
      sizePx: size,
      text,
    });
    // Only a failed measurement falls back to the estimate; a measured 0 is kept.
    const newWidth = measured ?? text.length * size * LETTER_WIDTH;
    editorStore.getState().editPlanBackgroundText(piece, text, newWidth);
    onEnd();
  }
  return (
    <InlineTextEditor
      singleLine
      growRight
      text={str}
      x={left.x - INSET_PX}
      y={left.y - (LINE_HEIGHT * fontPx) / 2}
      width={Math.hypot(right.x - left.x, right.y - left.y) + 2 * INSET_PX}
      height={LINE_HEIGHT * fontPx}
      rotateDeg={Math.abs(angle) > 0.05 ? angle : undefined}
      typography={{
        ...{ fontPx, italic, fontFamily: family, fontWeight: weight },
        ...{ align: "left", vAlign: "center", padX: INSET_PX, padY: 0 },
        color: style.fill ?? "#000000",
      }}
      onCommit={commit}
      onCancel={onEnd}
    />
  );
}
