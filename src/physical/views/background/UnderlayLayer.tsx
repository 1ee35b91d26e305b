import { memo, type ReactNode, useDeferredValue, useId, useMemo } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { isImageDataUrl } from "../../../foundations/model/files/bridgeContract";
import { clamp } from "../../../foundations/model/geometry/clamp";
import { type Matrix2x3, multiplyMatrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { Similarity } from "../../../foundations/model/geometry/paths";
import type {
  DxfUnderlay,
  PlanUnderlay,
  Point,
  UnderlayTransform,
  UvBounds,
} from "../../../foundations/model/scene";
import { SvgPicture } from "../../../foundations/views/shapes/SvgPicture";
import { similarityMatrix } from "../../model/pdf/pieceHandles";
import { activeRasterPage } from "../../model/plans/underlays";
import { underlayToPlan } from "../../model/plans/underlayTransforms";
import type { SurfaceArea } from "./drawPdfVector";
import { CanvasPdfVector, matrixText, PdfVectorSelection, SvgPdfVector } from "./PdfVectorViews";

interface UnderlayLayerProps {
  underlay: PlanUnderlay;
  tf: Pick<ViewTransform, "toScreen">;
  /** The part of the screen that the view takes; without it, lines are drawn as on paper. */
  clip?: SurfaceArea;
  /** For paper: lines instead of pixels, and no selection */
  print?: boolean;
  /** How far a drag has moved the whole background, in plan inches */
  offset?: { du: number; dv: number };
  selectedIds?: readonly number[];
  /** How far a drag has moved the selected pieces, in units of the page */
  selectionOffset?: { dx: number; dy: number };
  /** How a drag has scaled or turned the selected pieces */
  selectionMap?: Similarity;
  /** In place of the background's own */
  opacity?: number;
  /** The paper of the plan, in plan inches */
  page?: UvBounds;
  /** Whether the background ends at the paper or goes on faintly beyond it. */
  pageOutside?: "crop" | "fade";
}

/**
 * The background of a plan, to stand in an svg that is drawn anew on every pan and zoom. It never
 * takes a press.
 */
export function UnderlayLayer(props: UnderlayLayerProps) {
  const { underlay, tf, clip, print = false, offset, selectedIds = [], page } = props;
  if (underlay.visible === false) return null;
  const opacity = clamp(props.opacity ?? underlay.opacity, 0.05, 1);
  const place = (transform: UnderlayTransform) =>
    underlayScreenMatrix(movedTransform(transform, offset), tf);
  const grayscale = underlay.grayscale === true;
  const framed = (content: ReactNode) => (
    <PageFrame page={page && screenBox(page, tf)} outside={props.pageOutside ?? "crop"}>
      {content}
    </PageFrame>
  );

  if (underlay.kind === "pdfVector") {
    const vector = underlay.pdfVector;
    if (!vector) return null;
    const matrix = place(underlay.transform);
    const look = { vector, matrix, opacity, grayscale };
    return (
      <>
        {framed(
          clip && !print ? (
            <CanvasPdfVector {...look} clip={clip} />
          ) : (
            <SvgPdfVector {...look} medium={print ? "paper" : "screen"} />
          ),
        )}
        {!print && selectedIds.length > 0 && (
          <PdfVectorSelection
            vector={vector}
            ids={selectedIds}
            matrix={multiplyMatrix2x3(matrix, draggedBy(props))}
          />
        )}
      </>
    );
  }
  if (underlay.kind === "dxf") {
    const matrix = place(underlay.transform);
    const isAtOnce = print || !clip;
    return framed(<DxfLines {...{ underlay, matrix, opacity, isAtOnce }} />);
  }
  const picture = activeRasterPage(underlay);
  if (!picture || !isImageDataUrl(picture.imageDataUrl)) return null;
  const { imageWidth, imageHeight, imageDataUrl, transform } = picture;
  // Rows of a picture run down, the units of a background up.
  const fromPixels: Matrix2x3 = [1, 0, 0, -1, 0, imageHeight];
  return framed(
    <SvgPicture
      href={imageDataUrl}
      width={imageWidth}
      height={imageHeight}
      preserveAspectRatio="none"
      transform={matrixText(multiplyMatrix2x3(place(transform), fromPixels))}
      opacity={opacity}
      pointerEvents="none"
      style={grayscale ? { filter: "grayscale(1)" } : undefined}
    />,
  );
}

function movedTransform(
  transform: UnderlayTransform,
  offset: UnderlayLayerProps["offset"],
): UnderlayTransform {
  if (!offset) return transform;
  const { originX, originY } = transform;
  return { ...transform, originX: originX + offset.du, originY: originY + offset.dv };
}

function draggedBy({ selectionMap, selectionOffset }: UnderlayLayerProps): Matrix2x3 {
  if (selectionMap) return similarityMatrix(selectionMap);
  return [1, 0, 0, 1, selectionOffset?.dx ?? 0, selectionOffset?.dy ?? 0];
}

/** Far enough apart that rounding of the screen points does not count */
const PROBE = 1000;

/** From the units of a background to pixels of the view */
export function underlayScreenMatrix(
  transform: UnderlayTransform,
  tf: Pick<ViewTransform, "toScreen">,
): Matrix2x3 {
  const at = (x: number, y: number): Point => tf.toScreen(underlayToPlan(transform, x, y));
  const [origin, right, up] = [at(0, 0), at(PROBE, 0), at(0, PROBE)];
  return [
    (right.x - origin.x) / PROBE,
    (right.y - origin.y) / PROBE,
    (up.x - origin.x) / PROBE,
    (up.y - origin.y) / PROBE,
    origin.x,
    origin.y,
  ];
}

// ── Line drawings ────────────────────────────────────────────────────────────

function DxfLines({
  underlay: { vectors, hiddenLayers },
  matrix,
  opacity,
  isAtOnce,
}: {
  underlay: DxfUnderlay;
  matrix: Matrix2x3;
  opacity: number;
  isAtOnce: boolean;
}) {
  const parts = useMemo(() => partsOfLines(vectors, hiddenLayers), [vectors, hiddenLayers]);
  const origin = parts[0]?.[0]?.points[0] ?? { x: 0, y: 0 };
  const placed = multiplyMatrix2x3(matrix, [1, 0, 0, 1, origin.x, origin.y]);
  return (
    <g
      transform={matrixText(placed)}
      fill="none"
      stroke="#64748b"
      strokeWidth={1}
      opacity={opacity}
      pointerEvents="none"
    >
      {parts.map((lines, i) => (
        <DxfPart key={i} {...{ lines, isAtOnce }} x={origin.x} y={origin.y} />
      ))}
    </g>
  );
}

type Lines = NonNullable<DxfUnderlay["vectors"]>;

/** Written and read by the browser in a few milliseconds */
const LINES_IN_PART = 10_000;

function partsOfLines(vectors: Lines = [], hiddenLayers: readonly string[] = []): Lines[] {
  const hidden = new Set(hiddenLayers);
  const shown = vectors.filter(({ layer, points }) => points.length > 1 && !hidden.has(layer));
  return Array.from({ length: Math.ceil(shown.length / LINES_IN_PART) }, (_, part) =>
    shown.slice(part * LINES_IN_PART, (part + 1) * LINES_IN_PART),
  );
}

const noLines: Lines = [];

/**
 * Counted from the first point of the drawing: surveyors draw millions of units from the origin,
 * where the browser no longer tells neighbouring points apart. A whole site takes a second, so that
 * the lines come while the window goes on, but for pictures that are taken at once.
 */
const DxfPart = memo(function DxfPart({
  lines,
  x,
  y,
  isAtOnce,
}: Point & { lines: Lines; isAtOnce: boolean }) {
  const settled = useDeferredValue(lines, noLines);
  const drawn = isAtOnce ? lines : settled;
  const path = useMemo(() => {
    const pathOf = ({ points }: Lines[number]) =>
      `M${points.map((point) => `${point.x - x} ${point.y - y}`).join("L")}`;
    return drawn.map(pathOf).join("");
  }, [drawn, x, y]);
  return <path d={path} vectorEffect="non-scaling-stroke" />;
});

// ── The paper ────────────────────────────────────────────────────────────────

function screenBox(page: UvBounds, tf: Pick<ViewTransform, "toScreen">): SurfaceArea {
  const [a, b] = [
    tf.toScreen({ u: page.minU, v: page.maxV }),
    tf.toScreen({ u: page.maxU, v: page.minV }),
  ];
  return {
    x: Math.min(a.x, b.x),
    y: Math.min(a.y, b.y),
    w: Math.abs(b.x - a.x),
    h: Math.abs(b.y - a.y),
  };
}

const FAR = 1_000_000;

function PageFrame({
  page,
  outside,
  children,
}: {
  page: SurfaceArea | undefined;
  outside: "crop" | "fade";
  children: ReactNode;
}) {
  const id = useId();
  if (!page) return children;
  const { x, y, w, h } = page;
  if (outside === "crop") {
    return (
      <>
        <clipPath id={id}>
          <rect x={x} y={y} width={w} height={h} />
        </clipPath>
        <g clipPath={`url(#${id})`}>{children}</g>
      </>
    );
  }
  const surroundings = `M${x - FAR} ${y - FAR}H${x + w + FAR}V${y + h + FAR}H${x - FAR}Z`;
  return (
    <>
      {children}
      <path
        d={`${surroundings}M${x} ${y}H${x + w}V${y + h}H${x}Z`}
        fill="#e5e7eb"
        fillOpacity={0.7}
        fillRule="evenodd"
        pointerEvents="none"
      />
    </>
  );
}
