import { frameTransform, type ViewTransform } from "../../../foundations/model/canvas/camera";
import { clamp } from "../../../foundations/model/geometry/clamp";
import { paperDimensions } from "../../../foundations/model/paper/paperSizes";
import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { Band, PaperSizeId, TitleBlockTemplate } from "../../../foundations/model/scene";
import { TemplateStretchMap } from "../stretchMap";
import type { SheetBox } from "../templateLayout";

/** The paper on which the editor shows a template, and the part of it that is seen at first. */

export const previewPaperSizes = ["TABLOID", "ARCH-C", "ARCH-D", "ARCH-E1", "ARCH-E"] as const;

/** "design" is the paper that the template was drawn for. */
export type PreviewPaper = "design" | (typeof previewPaperSizes)[number];

export function previewPaperSize(
  { designPaper }: Pick<TitleBlockTemplate, "designPaper">,
  choice: PreviewPaper,
): FrameSize {
  return choice === "design" ? designPaper : paperLikeDesign(designPaper, choice);
}

/** A paper size that lies or stands as the drawn one does */
export function paperLikeDesign(design: FrameSize, id: PaperSizeId): FrameSize {
  return paperDimensions(id, design.width >= design.height ? "landscape" : "portrait");
}

/** Inches of paper that show round the title block */
const MARGIN = 0.35;

/** Measured as the layout is: from the top left corner of the paper, y down. */
export function openingArea(region: SheetBox, paper: FrameSize): SheetBox {
  const x = Math.max(0, region.x - MARGIN);
  const y = Math.max(0, region.y - MARGIN);
  return {
    x,
    y,
    width: Math.min(paper.width, region.x + region.width + MARGIN) - x,
    height: Math.min(paper.height, region.y + region.height + MARGIN) - y,
  };
}

// ── Zoom: pixels for one inch of paper ───────────────────────────────────────

export const startPreviewZoom = 90;
const SMALLEST_ZOOM = 20;
const LARGEST_ZOOM = 400;
const ZOOM_STEP = 1.25;
/** Above it a strip would only lose its neighbours from sight. */
const LARGEST_STRIP_ZOOM = 120;

function withinZoomRange(zoom: number): number {
  return clamp(zoom, SMALLEST_ZOOM, LARGEST_ZOOM);
}

export function steppedPreviewZoom(zoom: number, direction: 1 | -1): number {
  return withinZoomRange(zoom * ZOOM_STEP ** direction);
}

/** A long strip fills the room across, and is scrolled along. */
export function fittedPreviewZoom(
  area: SheetBox,
  anchor: TitleBlockTemplate["region"]["anchor"],
  room: FrameSize,
): number {
  const across = room.width / area.width;
  const up = room.height / area.height;
  const whole = Math.min(across, up);
  const alongStrip = { right: across, bottom: up, "bottom-right": whole }[anchor];
  return withinZoomRange(Math.max(whole, Math.min(alongStrip, LARGEST_STRIP_ZOOM)));
}

type DrawnPaper = Pick<TitleBlockTemplate, "designPaper" | "border" | "stretch">;

/**
 * From inches of the template, y up, to pixels of the preview on the paper that it was drawn for.
 * A border closer to the edge of the paper than printers reach is drawn further in, and what stands
 * beside it with it.
 */
export function templateTransform(template: DrawnPaper, zoom: number): ViewTransform {
  const { width, height } = template.designPaper;
  const frame = {
    origin: { x: 0, y: 0 },
    scale: { x: 1, y: -1 },
    anchor: { x: 0, y: height },
  };
  const onPaper = frameTransform(frame, { zoom, pan: { x: 0, y: 0 } });
  const map = new TemplateStretchMap(template, width, height);
  if (map.frame.every((edge, i) => edge === map.src[i])) return onPaper;
  return {
    ...onPaper,
    toScreen: ({ u, v }) => onPaper.toScreen({ u: map.x(u), v: map.y(v) }),
    toWorld(x, y) {
      const { u, v } = onPaper.toWorld(x, y);
      return {
        u: placeBeforeStretch(u, map.band.x, (value) => map.x(value)),
        v: placeBeforeStretch(v, map.band.y, (value) => map.y(value)),
      };
    },
  };
}

/** The map has three straight pieces: before, in and behind the band. */
function placeBeforeStretch(place: number, [from, to]: Band, mapped: (value: number) => number) {
  const [start, end] = [mapped(from), mapped(to)];
  const scale = mapped(to + 1) - end;
  if (place <= start) return from - (start - place) / scale;
  if (place >= end) return to + (place - end) / scale;
  return from + ((place - start) / (end - start)) * (to - from);
}
