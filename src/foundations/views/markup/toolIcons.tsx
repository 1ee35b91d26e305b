/*
 * Supplies the icons for the markup tools, the drawing surfaces and the arrange commands, partly
 * from lucide and partly drawn here. Own shapes go through IconFrame, mostly by way of
 * `strokeIcon`, which turns a shape into a component with the size and stroke props of a button
 * icon. Two icons are components of their own because parts of them depend on the stroke width.
 * The lookup tables at module level then join ids to icons.
 */
import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignHorizontalDistributeCenter,
  AlignHorizontalSpaceBetween,
  AlignStartHorizontal,
  AlignStartVertical,
  AlignVerticalDistributeCenter,
  AlignVerticalJustifyCenter,
  AlignVerticalJustifyEnd,
  AlignVerticalJustifyStart,
  AlignVerticalSpaceBetween,
  Bold,
  Cloud,
  Ellipse,
  Image,
  Italic,
  MoveUpRight,
  RectangleHorizontal,
  Slash,
  Strikethrough,
  TextAlignCenter,
  TextAlignEnd,
  TextAlignStart,
  Type,
  Underline,
} from "lucide-react";
import type { ReactNode, SVGAttributes } from "react";
import type { ArrangeIcon } from "../../model/editing/arrangeMenu";
import type { AnnotationToolId } from "../../model/markup/annotationTools";
import type { ButtonIcon } from "../controls/buttons";

/**
 * Both are optional; each icon drawn here falls back to its own usual size and a stroke width of
 * 2.
 */
interface IconProps {
  size?: number;
  strokeWidth?: number;
}

type LineEnds = Pick<SVGAttributes<SVGSVGElement>, "strokeLinecap" | "strokeLinejoin">;
const roundEnds: LineEnds = { strokeLinecap: "round", strokeLinejoin: "round" };
/**
 * For shapes with corners, which `roundEnds` would soften.
 */
const sharpEnds: LineEnds = { strokeLinecap: "square", strokeLinejoin: "miter" };

/** A line icon of the program's own: a 24 by 24 box, drawn in the colour of the text. */
export function strokeIcon(
  shape: ReactNode,
  { size: usualSize = 24, ends = roundEnds }: { size?: number; ends?: LineEnds } = {},
): ButtonIcon {
  // The size given to `strokeIcon` is only the default, and a size from the button wins. The
  // stroke width counts in units of the 24-unit box and shrinks with it: 2 at size 15 is 2 × 15 /
  // 24 = 1.25 pixels.
  return function StrokeIcon({ size = usualSize, strokeWidth = 2 }: IconProps) {
    return (
      <IconFrame size={size} strokeWidth={strokeWidth} {...ends}>
        {shape}
      </IconFrame>
    );
  };
}

/**
 * `lines` holds the stroke width and line ends. Set on the svg, they pass down to each shape that
 * has none of its own. The icon is hidden from screen readers, so the button around it has to
 * carry the name.
 */
function IconFrame({
  size,
  children,
  ...lines
}: { size: number; strokeWidth: number; children: ReactNode } & LineEnds) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      aria-hidden="true"
      {...lines}
    >
      {children}
    </svg>
  );
}

// ── Markup tools: the plain shape that they draw ─────────────────────────────

const PolylineToolIcon = strokeIcon(<path d="M3 16 9 7l5 6 7-9" />, { ends: sharpEnds });

/**
 * The closing "z" sets it apart from the polyline, which stays open.
 */
const PolyshapeToolIcon = strokeIcon(<path d="M5 18 4 8l8-4 8 5-2 9z" />, {
  ends: sharpEnds,
});

/**
 * The ends lie about 16.6 units apart, less than the diameter of 18, so the radius of 9 holds; SVG
 * would enlarge a radius that is too small.
 */
const ArcToolIcon = strokeIcon(<path d="M5 16A9 9 0 0 1 19 7" />);

const CalloutToolIcon = strokeIcon(
  <>
    <rect x="9" y="4" width="12" height="9" rx="1" />
    <path d="m9 13-6 7M3 15.5V20h4.5" />
  </>,
);

/**
 * The Record type makes the compiler ask for an icon when a tool is added to AnnotationToolId.
 */
export const annotationToolIcons: Record<AnnotationToolId, ButtonIcon> = {
  annLine: Slash,
  annArrow: MoveUpRight,
  annPolyline: PolylineToolIcon,
  annPolygon: PolyshapeToolIcon,
  annArc: ArcToolIcon,
  annRect: RectangleHorizontal,
  annEllipse: Ellipse,
  annCloud: Cloud,
  annCallout: CalloutToolIcon,
  annText: Type,
  annGraphic: Image,
};

export const textHAlignIcons: Record<"left" | "center" | "right", ButtonIcon> = {
  left: TextAlignStart,
  center: TextAlignCenter,
  right: TextAlignEnd,
};

export const textVAlignIcons: Record<"top" | "center" | "bottom", ButtonIcon> = {
  top: AlignVerticalJustifyStart,
  center: AlignVerticalJustifyCenter,
  bottom: AlignVerticalJustifyEnd,
};

export const textStyleIcons: Record<
  "textBold" | "textItalic" | "textUnderline" | "textStrike",
  ButtonIcon
> = { textBold: Bold, textItalic: Italic, textUnderline: Underline, textStrike: Strikethrough };

// ── Tools of the drawing surfaces ────────────────────────────────────────────

export const WireToolIcon = strokeIcon(
  <>
    <circle cx="5" cy="6" r="2" />
    <circle cx="19" cy="18" r="2" />
    <path d="M7 6h3a2 2 0 0 1 2 2v8a2 2 0 0 0 2 2h3" />
  </>,
);

export const PortableCableIcon = strokeIcon(
  <>
    <circle cx="4" cy="8" r="2" />
    <path d="M6 8h2c3.5 0 2.5 8 5.5 8s2-6 4.5-6 1.5 4 4 4" />
  </>,
);

/**
 * Used for both x and y, which gives 3 × 3 places; the middle one, (12, 12), is skipped and left
 * to the plus. Each dot is a line of 0.01 units that only its round ends make visible, so these
 * dots need `roundEnds`.
 */
const dotPlaces = [4, 12, 20];

/** Nine dots of the grid; the middle one is the plus that snaps to it. */
export const SnapIcon = strokeIcon(
  <>
    {dotPlaces.flatMap((x) =>
      dotPlaces.map((y) =>
        x === 12 && y === 12 ? null : <path key={`${x} ${y}`} d={`M${x} ${y}h.01`} />,
      ),
    )}
    <path d="M12 9.5v5M9.5 12h5" />
  </>,
);

export const FrameAllIcon = strokeIcon(
  <>
    <path d="M3 7V5a2 2 0 0 1 2-2h2M17 3h2a2 2 0 0 1 2 2v2M21 17v2a2 2 0 0 1-2 2h-2M7 21H5a2 2 0 0 1-2-2v-2" />
    <rect x="8" y="8" width="8" height="8" rx="1" />
  </>,
);

/** The mark of a wall elevation on a plan: a bubble with the arrow that shows where it looks. */
export function ElevationMarkerIcon({ size = 24, strokeWidth = 2 }: IconProps) {
  // The stroke never goes below 1.5. The inner edge of the arrow is an arc of radius 9 around
  // nearly the same centre as the ring. At stroke width 2 the ring reaches out to 6.5 + 1 = 7.5,
  // which leaves a gap of 1.5 units.
  return (
    <IconFrame size={size} strokeWidth={Math.max(1.5, strokeWidth)} {...roundEnds}>
      {/* The arrow ends where the ring begins: the right part of the kite is never drawn. */}
      <path d="M0 12 11 3.5A9 9 0 0 0 11 20.5z" fill="currentColor" stroke="none" />
      <circle cx="14" cy="12" r="6.5" />
    </IconFrame>
  );
}

/**
 * The dimension line inside is half a unit thinner than the outline but never under 1: a stroke of
 * 2 gives 1.5, and one of 1.25 gives 1.
 */
export function MeasureAreaIcon({ size = 24, strokeWidth = 2 }: IconProps) {
  return (
    <IconFrame size={size} strokeWidth={strokeWidth} {...roundEnds}>
      <path d="M4 20V9l8-5 8 5v11z" fill="currentColor" fillOpacity={0.18} />
      <path d="M8 15h8M8 13v4M16 13v4" strokeWidth={Math.max(1, strokeWidth - 0.5)} />
    </IconFrame>
  );
}

// ── Arranging ────────────────────────────────────────────────────────────────

const faded = 0.45;

/** Two sheets on each other; the one that the command moves is drawn in full. */
function stackedSheets(moved: "upper" | "lower"): ReactNode {
  // SVG paints in document order, so the lower sheet has to come first. The sheet that is not
  // moved gets the opacity of `faded`.
  return (
    <>
      <rect x="5" y="9" width="12" height="10" rx="1" opacity={moved === "lower" ? 1 : faded} />
      <rect x="8" y="5" width="12" height="10" rx="1" opacity={moved === "upper" ? 1 : faded} />
    </>
  );
}

/**
 * Applies only to the icons made by `strokeIcon` below; those from lucide keep their own default
 * size unless the caller passes one.
 */
const menuSize = { size: 15 };

/**
 * lucide names these icons after the line that things align to, not after the direction they move:
 * left edges meet on a vertical line, so `left` takes AlignStartVertical and `top` takes
 * AlignStartHorizontal.
 */
export const arrangeIcons: Record<ArrangeIcon, ButtonIcon> = {
  left: AlignStartVertical,
  centerX: AlignCenterVertical,
  right: AlignEndVertical,
  spaceX: AlignHorizontalSpaceBetween,
  top: AlignStartHorizontal,
  centerY: AlignCenterHorizontal,
  bottom: AlignEndHorizontal,
  spaceY: AlignVerticalSpaceBetween,
  distCenterX: AlignHorizontalDistributeCenter,
  distCenterY: AlignVerticalDistributeCenter,
  front: strokeIcon(stackedSheets("upper"), menuSize),
  forward: strokeIcon(<path d="M12 19V5M6 11l6-6 6 6" />, menuSize),
  backward: strokeIcon(<path d="M12 5v14M6 13l6 6 6-6" />, menuSize),
  back: strokeIcon(stackedSheets("lower"), menuSize),
};
