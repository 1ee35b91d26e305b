import { useLayoutEffect, useMemo, useRef, useSyncExternalStore } from "react";
import { isImageDataUrl } from "../../../foundations/model/files/bridgeContract";
import {
  type Matrix2x3,
  matrixScale,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import type { PdfVector, VectorStyle } from "../../../foundations/model/scene";
import { drawnPicture } from "../../../foundations/services/pictureTrial";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { picturePieceBox, picturePieceMatrix, textPieceBox } from "../../model/pdf/pdfVector";
import {
  type ParsedPiece,
  type PieceRun,
  runPathData,
  vectorIndex,
} from "../../model/pdf/pdfVectorIndex";
import {
  canvasFontText,
  onPdfAssetLoaded,
  pdfAssetGeneration,
  pdfTextFont,
  registerPdfFonts,
} from "../../services/pdfAssets";
import { type SurfaceArea, textFitFactor, textPieceMatrix } from "./drawPdfVector";
import { VectorPainter } from "./vectorPainter";

interface PdfVectorProps {
  vector: PdfVector;
  /** From units of the page to pixels of the view */
  matrix: Matrix2x3;
  opacity: number;
  grayscale: boolean;
}

const noColours = { filter: "grayscale(1)" };

// ── On screen ────────────────────────────────────────────────────────────────

const MOST_PIXELS = 3;
/** Bitmaps grow in such steps, and the clip hides what is too much: a new one at every zoom is slow. */
const BITMAP_STEP = 256;

function bitmapPixelRatio(): number {
  return Math.min(window.devicePixelRatio || 1, MOST_PIXELS);
}

/** It changes with the window's zoom, and when the window moves to another display. */
function onPixelRatioChange(listener: () => void): () => void {
  let query = watch();
  function watch(): MediaQueryList {
    // A query tells only that its own ratio holds no longer, so each ratio needs one of its own.
    const next = window.matchMedia(`(resolution: ${window.devicePixelRatio}dppx)`);
    next.addEventListener("change", tell, { once: true });
    return next;
  }
  function tell(): void {
    query = watch();
    listener();
  }
  return () => query.removeEventListener("change", tell);
}

/** Draws a page on a bitmap that fills the clip: pans and zooms move what is drawn already. */
export function CanvasPdfVector({
  vector,
  matrix,
  clip,
  opacity,
  grayscale,
}: PdfVectorProps & { clip: SurfaceArea }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const painter = useRef<VectorPainter | null>(null);
  const generation = useSyncExternalStore(onPdfAssetLoaded, pdfAssetGeneration);
  const pixelRatio = useSyncExternalStore(onPixelRatioChange, bitmapPixelRatio);
  const [w, h] = [Math.max(1, Math.round(clip.w)), Math.max(1, Math.round(clip.h))];
  const [width = 0, height = 0] = [w, h].map(
    (side) => Math.ceil((side * pixelRatio) / BITMAP_STEP) * BITMAP_STEP,
  );
  const [a, b, c, d, e, f] = multiplyMatrix2x3(
    [pixelRatio, 0, 0, pixelRatio, -clip.x * pixelRatio, -clip.y * pixelRatio],
    matrix,
  );

  // The generation counts too: a font or picture that arrived shows.
  useLayoutEffect(() => {
    if (!canvas.current) return;
    painter.current ??= new VectorPainter(canvas.current);
    painter.current.show({
      vector,
      matrix: [a, b, c, d, e, f],
      width,
      height,
      pixelRatio,
    });
  }, [vector, a, b, c, d, e, f, width, height, pixelRatio, generation]);
  useLayoutEffect(() => () => painter.current?.stop(), []);

  return (
    <foreignObject x={clip.x} y={clip.y} width={w} height={h} pointerEvents="none">
      <canvas
        ref={canvas}
        style={{
          display: "block",
          width: width / pixelRatio,
          height: height / pixelRatio,
          opacity,
          ...(grayscale && noColours),
        }}
      />
    </foreignObject>
  );
}

// ── On paper ─────────────────────────────────────────────────────────────────

const PX_PER_MM = 96 / 25.4;
/** On the screen a finer line would fade away; a printer can draw it. */
const THINNEST_LINE_PX = { screen: 0.5, paper: 0.05 * PX_PER_MM };

/** Draws a page as lines and texts, which stay sharp at any scale. */
export function SvgPdfVector({
  vector,
  matrix,
  opacity,
  grayscale,
  medium,
}: PdfVectorProps & { medium: keyof typeof THINNEST_LINE_PX }) {
  const generation = useSyncExternalStore(onPdfAssetLoaded, pdfAssetGeneration);
  useLayoutEffect(() => registerPdfFonts(vector), [vector]);
  const thinnest = THINNEST_LINE_PX[medium] / matrixScale(matrix);
  // The generation counts too: the widths of texts follow the fonts that arrived.
  const content = useMemo(
    () =>
      vectorIndex(vector).runs.map((run) => (
        <VectorRun key={run.start} vector={vector} run={run} thinnest={thinnest} />
      )),
    [vector, thinnest, generation],
  );
  return (
    <g opacity={opacity} pointerEvents="none" style={grayscale ? noColours : undefined}>
      <g
        transform={matrixText(matrix)}
        strokeLinecap="round"
        strokeLinejoin="round"
        strokeMiterlimit={10}
      >
        {content}
      </g>
    </g>
  );
}

interface VectorRunProps {
  vector: PdfVector;
  run: PieceRun;
  /** Least width of a line in units */
  thinnest: number;
}

function VectorRun({ vector, run, thinnest }: VectorRunProps) {
  const index = vectorIndex(vector);
  const style = vector.styles[run.style] ?? {};
  const pieces = index.pieces.slice(run.start, run.end);
  if (run.kind === "image") {
    const pictures = pieces.map((piece, i) => pictureElement(vector, piece, i));
    return (
      <g opacity={style.fillOpacity} style={mixing(style)}>
        {pictures}
      </g>
    );
  }
  const look = strokeAttributes(style, vector.unitsPerPt, thinnest);
  if (run.kind === "text") {
    return <TextRun vector={vector} style={style} pieces={pieces} look={look} />;
  }
  if (!style.fill) return <path d={runPathData(index, run)} fill="none" {...look} />;
  return pieces.map(({ d }, i) => (
    <path
      key={i}
      d={d}
      fill={style.fill}
      fillOpacity={style.fillOpacity}
      fillRule={style.evenOdd ? "evenodd" : undefined}
      {...look}
    />
  ));
}

function strokeAttributes(style: VectorStyle, unitsPerPt: number, thinnest: number) {
  const { stroke, strokeOpacity, width = 0, dash, cap, join } = style;
  if (!stroke) return { style: mixing(style) };
  return {
    style: mixing(style),
    stroke,
    strokeOpacity,
    strokeLinecap: cap,
    strokeLinejoin: join,
    strokeWidth: Math.max(width * unitsPerPt, thinnest),
    strokeDasharray: dash?.map((length) => length * unitsPerPt).join(" "),
  };
}

function mixing({ blend }: VectorStyle) {
  return blend && { mixBlendMode: blend };
}

function pictureElement({ images }: PdfVector, { image }: ParsedPiece, key: number) {
  const href = image && images?.[image.key];
  if (!image || !isImageDataUrl(href)) return null;
  return (
    <image
      key={key}
      href={drawnPicture(href)}
      width={1}
      height={1}
      preserveAspectRatio="none"
      transform={matrixText(picturePieceMatrix(image))}
    />
  );
}

let scratch: CanvasRenderingContext2D | null | undefined;

function TextRun({
  vector,
  style,
  pieces,
  look,
}: {
  vector: PdfVector;
  style: VectorStyle;
  pieces: readonly ParsedPiece[];
  look: ReturnType<typeof strokeAttributes>;
}) {
  const font = pdfTextFont(vector, style);
  scratch ??= document.createElement("canvas").getContext("2d");
  return pieces.map(({ text }, i) => {
    if (!text) return null;
    if (scratch) scratch.font = canvasFontText(font, text.size);
    const fit = scratch ? textFitFactor(scratch, text, style) : 1;
    return (
      <text
        key={i}
        transform={matrixText(textPieceMatrix(text, fit))}
        fontSize={text.size}
        fontFamily={font.family}
        fontWeight={font.weight === 400 ? undefined : font.weight}
        fontStyle={font.italic ? "italic" : undefined}
        letterSpacing={style.spacing && style.spacing * text.size}
        fill={style.fill ?? (style.stroke ? "none" : "#000000")}
        fillOpacity={style.fillOpacity}
        {...look}
      >
        {text.str}
      </text>
    );
  });
}

/** Nine digits: a large page has so many units that fewer would move its far edge. */
export function matrixText(matrix: Matrix2x3): string {
  return `matrix(${matrix.map((n) => Number(n.toPrecision(9))).join(" ")})`;
}

// ── Selected pieces ──────────────────────────────────────────────────────────

/** Rings the selected pieces; the ring keeps its width on screen. */
export function PdfVectorSelection({
  vector,
  ids,
  matrix,
}: {
  vector: PdfVector;
  ids: readonly number[];
  matrix: Matrix2x3;
}) {
  const selected = useStableValue(ids);
  const path = useMemo(() => outlineOf(vector, selected), [vector, selected]);
  if (!path) return null;
  const look = {
    fill: "none",
    strokeLinejoin: "round",
    vectorEffect: "non-scaling-stroke",
  } as const;
  return (
    <g transform={matrixText(matrix)} pointerEvents="none">
      <path d={path} {...look} stroke="#ffffff" strokeWidth={4} strokeOpacity={0.8} />
      <path d={path} {...look} stroke="#0ea5e9" strokeWidth={2} />
    </g>
  );
}

function outlineOf(vector: PdfVector, ids: readonly number[]): string {
  const { pieces } = vectorIndex(vector);
  return ids
    .map((id) => {
      const { d = "", text, image } = pieces[id] ?? {};
      const corners = (text && textPieceBox(text)) ?? (image && picturePieceBox(image));
      return corners ? `M${corners.map(({ x, y }) => `${x} ${y}`).join("L")}Z` : d;
    })
    .join("");
}
