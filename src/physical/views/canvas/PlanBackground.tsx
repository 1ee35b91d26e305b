/*
 * Draws a plan's underlay, and separately the outline and handles shown while it can be edited.
 * Both take the same preview from the running gesture: whole shifts everything, pieces shifts the
 * selected pieces, and map scales or turns them. The underlay itself is left unchanged during a
 * drag, so the preview must be applied here to be seen. The two are separate components because
 * the underlay lies below the page's shapes and the handles above them.
 */
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { Point } from "../../../foundations/model/scene";
import { planDeltaToUnderlay } from "../../model/pdf/pieceEdits";
import { type PieceHandles, pieceHandleSize } from "../../model/pdf/pieceHandles";
import { planSheetFrame } from "../../model/plans/planPaper";
import { underlayOutline } from "../../model/plans/underlays";
import { UnderlayLayer } from "../background/UnderlayLayer";
import { type EditedBackground, shownPieceHandles } from "./backgroundGestures";
import styles from "./PlanBackground.module.css";
import type { BackgroundPreview } from "./pageGestures";
import type { CanvasPage } from "./useCanvasPage";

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
  transform: ViewTransform;
  size: { width: number; height: number };
}) {
  const { plan, underlay } = page;
  if (!underlay) return null;
  const moved = preview.pieces;
  // The travel is measured on the plan, while the selection is shifted in the underlay's own
  // units, so it has to be converted first.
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
  // Without a drag of the whole background the shift is zero and the outline stands at its stored
  // place.
  const { du = 0, dv = 0 } = preview.whole ?? {};
  // Dividing by the scale keeps the margin at 3 pixels: at 6 pixels per unit it is half a unit.
  const outline = underlayOutline(background.underlay, OUTLINE_MARGIN_PX / transform.scale);
  const corners = outline?.map(({ u, v }) => transform.toScreen({ u: u + du, v: v + dv }));
  // Scaling and turning do not count as moving: they come as preview.map, and the handles stay
  // visible and follow it.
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
 * Builds the points attribute of an SVG polygon: (1, 2) and (3, 4) become "1,2 3,4".
 */
function pointList(points: readonly Point[]): string {
  return points.map(({ x, y }) => `${x},${y}`).join(" ");
}

/** They take no presses: a press looks for them before it looks for pieces. */
function PieceHandleMarks({ places: { corners, top, knob } }: { places: PieceHandles }) {
  // Half the size is taken off x and y so that each square is centred on its corner.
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
