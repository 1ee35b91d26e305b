import { type PointerEvent, useId } from "react";
import {
  dashArrayForStyle,
  highlightColor,
} from "../../../foundations/model/drawing/primitiveStyles";
import type { Box } from "../../../foundations/model/geometry/boxes";
import { clampCornerRadius } from "../../../foundations/model/markup/annotationGeometry";
import type { Id, Scene, SheetViewport } from "../../../foundations/model/scene";
import { boldTextWidth } from "../../../foundations/model/text/drawingFont";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { viewportEffectiveScale } from "../../../physical/model/walls/drawingScales";
import { paperToScreen, type SheetTransform } from "../../model/paperCanvas";
import { availableVersionLabel, isViewportStale } from "../../model/viewports/versionPins";
import { viewportScale } from "../../model/viewports/viewportContent";
import { borderColorHex, borderWidthPx, viewportFill } from "../../model/viewports/viewportStyle";
import { viewportTag } from "../../model/viewports/viewportTags";
import { viewportViewModel } from "../../model/viewports/viewportViewModel";
import styles from "./ViewportDrawing.module.css";
import { ViewportPicture } from "./ViewportPicture";
import { ViewportTag } from "./ViewportTag";

/** What the user is doing with a viewport; "rest" also when it is selected. */
type ViewportWork =
  | "rest"
  /** He looks around in it. */
  | "inside"
  /** He shows and hides its items one by one. */
  | "open";

interface ViewportDrawingProps {
  viewport: SheetViewport;
  scene: Scene;
  sheet: SheetTransform;
  isPrint: boolean;
  isSelected: boolean;
  work: ViewportWork;
  near?: Box;
  /** For the title, up to the next tag */
  titleRoom?: number;
  /** Without it the viewport only shows. */
  onPress?: (event: PointerEvent<Element>, id: Id) => void;
  /** A press on the note of a newer version */
  onUpdate?: (event: PointerEvent<Element>, id: Id) => void;
}

/** A framed drawing on its sheet, with its tag. */
export function ViewportDrawing(props: ViewportDrawingProps) {
  const { viewport, scene, sheet, isPrint, isSelected, work, near, titleRoom, onPress } = props;
  const { id } = viewport;
  const model = viewportViewModel(scene, viewport, sheet);
  const { x, y, w, h } = model.screen;
  const bounds = useStableValue(model.printedBounds);
  const { sheetPxPerInch: pxPerInch } = sheet;
  const radius =
    clampCornerRadius(viewport.cornerRadius, model.visible.w, model.visible.h) * pxPerInch;
  const frame: FrameShape = { width: w, height: h, rx: radius || undefined };
  const isStale = !isPrint && isViewportStale(scene, viewport);
  const frameBox = { x: 0, y: 0, w, h };
  const tag = work === "inside" ? null : viewportTag(viewport, frameBox, { pxPerInch, titleRoom });
  // The note stands on the paper, also where the corner of the frame doesn't.
  const paper = paperToScreen(sheet, { x: 0, y: sheet.pageHeight });
  const press = onPress && ((event: PointerEvent<Element>) => onPress(event, id));
  const nearFrame = near && { ...near, x: near.x - x, y: near.y - y };
  return (
    <g data-sheet-viewport={id} transform={`translate(${x} ${y})`}>
      <Fill {...{ viewport, frame }} />
      <RoundedClip viewportId={id} frame={frame}>
        <ViewportPicture
          content={model.content}
          {...{ bounds, pxPerInch, isPrint }}
          width={w}
          height={h}
          scale={viewportScale(viewport)}
          textScale={viewportEffectiveScale(scene, viewport)}
          isOpen={work === "open"}
          // Of interest to the backgrounds of plans alone, which are drawn as bitmaps.
          near={useStableValue(viewport.view === "plan" ? nearFrame : null)}
        />
      </RoundedClip>
      <Border {...{ viewport, frame, isStale }} isLifted={isSelected || isStale} work={work} />
      {press && work !== "open" && (
        <rect {...frame} className={styles.target} onPointerDown={press} />
      )}
      {isStale && (
        <g transform={`translate(${Math.max(0, paper.x - x)} ${Math.max(0, paper.y - y)})`}>
          <StaleNote {...props} />
        </g>
      )}
      {work === "open" && (
        <text className={styles.openNote} x={6} y={isStale ? 34 : 14}>
          Editing visibilities
        </text>
      )}
      {work === "inside" && <InsideNote {...frame} />}
      {tag && <ViewportTag tag={tag} selected={isSelected} onPress={press} />}
    </g>
  );
}

interface FrameShape {
  width: number;
  height: number;
  /** Radius of its corners */
  rx: number | undefined;
}

function Fill({ viewport, frame }: { viewport: SheetViewport; frame: FrameShape }) {
  const fill = viewportFill(viewport);
  return fill && <rect {...frame} fill={fill.color} fillOpacity={fill.alpha} />;
}

function RoundedClip({
  viewportId,
  frame,
  children,
}: {
  viewportId: Id;
  frame: FrameShape;
  children: React.ReactNode;
}) {
  // The same sheet can stand in two panes, and beside its own print.
  const clipId = `sheet-vp-clip-${viewportId}-${useId()}`;
  return (
    <>
      {frame.rx && (
        <clipPath id={clipId}>
          <rect {...frame} />
        </clipPath>
      )}
      <g clipPath={frame.rx ? `url(#${clipId})` : undefined}>{children}</g>
    </>
  );
}

const STALE_WIDTH = 2;
const LIFTED_BY = 0.75;

function Border({
  viewport,
  frame,
  isStale,
  isLifted,
  work,
}: {
  viewport: SheetViewport;
  frame: FrameShape;
  isStale: boolean;
  /** Stands out a little, as it is selected or out of date. */
  isLifted: boolean;
  work: ViewportWork;
}) {
  if (viewport.showBorder === false) return null;
  const isOpen = work === "open";
  const width = Math.max(borderWidthPx(viewport), isStale ? STALE_WIDTH : 0);
  const ownColor = isOpen ? highlightColor : borderColorHex(viewport);
  return (
    <rect
      {...frame}
      className={isStale ? styles.staleBorder : undefined}
      fill="none"
      stroke={ownColor}
      strokeWidth={width + (isLifted || isOpen ? LIFTED_BY : 0)}
      strokeDasharray={isOpen ? "6,4" : dashArrayForStyle(viewport.borderStyle ?? "solid")}
      pointerEvents="none"
    />
  );
}

// ── Notes on the frame ───────────────────────────────────────────────────────

/** Says that the drawing has moved on; a press brings the viewport up to date. */
function StaleNote({ scene, viewport, onUpdate }: ViewportDrawingProps) {
  const label = availableVersionLabel(scene, viewport);
  if (label === null) return null;
  return (
    <g
      className={styles.note}
      data-stale-viewport={viewport.id}
      onPointerDown={(event) => onUpdate?.(event, viewport.id)}
    >
      <title>{`Update to ${label}`}</title>
      <NoteOnFrame text={`${label} available`} />
    </g>
  );
}

/** Between a note and the edges of what it stands on */
const NOTE_GAP = 4;

export function NoteOnFrame({ text }: { text: string }) {
  const width = noteWidth(text) - 2 * NOTE_GAP;
  return (
    <>
      <rect x={NOTE_GAP} y={NOTE_GAP} width={width} height={16} rx={3} />
      <text x={11} y={15}>
        {text}
      </text>
    </>
  );
}

/** With its distance to both sides */
export function noteWidth(text: string): number {
  return Math.max(36, boldTextWidth(text, 10) + 14) + 2 * NOTE_GAP;
}

function InsideNote({ width, height }: FrameShape) {
  return (
    <g className={styles.inside}>
      <rect className={styles.insideFrame} x={-3} y={-3} width={width + 6} height={height + 6} />
      <rect x={8} y={height - 26} width={132} height={18} rx={3} />
      <text x={16} y={height - 13}>
        Inside view · Esc
      </text>
    </g>
  );
}
