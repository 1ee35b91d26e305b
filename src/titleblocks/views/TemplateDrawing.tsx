/*
 * Draws one laid-out title block as SVG. Positions and lengths arrive in inches on the sheet, and
 * small helpers made on each render turn them into surface pixels from the page's corner and the
 * zoom. SVG paints in document order, so the white ground comes first, then border, fills, lines,
 * logo and texts, and a later item covers an earlier one. The component is memoized: it draws
 * again when a prop changes by identity.
 */
import { memo } from "react";
import { capHeightRatio } from "../../foundations/model/text/drawingFont";
import { BaselineText } from "../../foundations/views/shapes/BaselineText";
import type { SheetBox, TitleBlockLayout, TitleBlockLayoutLine } from "../model/templateLayout";
import { titleBlockInkColor } from "../model/titleBlockDefaults";
import { LogoPicture, type SurfaceBox, type TitleBlockDrawingProps } from "./titleBlockPieces";

const PLACEHOLDER = "#9aa3ad";
/** Surface pixels; thinner lines come and go while the sheet moves. */
const THINNEST_LINE = 0.5;

interface TemplateDrawingProps extends Pick<TitleBlockDrawingProps, "pageScreen" | "pxPerInch"> {
  /** Keep it while it holds the same: there may be thousands of lines. */
  layout: TitleBlockLayout;
  /**
   * Without it the logo's box stays blank, or shows a placeholder where those are wanted.
   */
  logoDataUrl?: string;
  showPlaceholders: boolean;
  /** Some items alone, to lie over the others */
  isPart?: boolean;
}

/** A title block that was drawn elsewhere, as it is laid out on one sheet. */
export const TemplateDrawing = memo(function TemplateDrawing({
  layout: { border, region, fills, lines, logo, texts },
  logoDataUrl,
  pageScreen,
  pxPerInch,
  showPlaceholders,
  isPart = false,
}: TemplateDrawingProps) {
  // With the page's corner at pixel 40 and 100 pixels per inch, 2.5 inches lands at 290.
  const x = (inches: number) => pageScreen.x + inches * pxPerInch;
  const y = (inches: number) => pageScreen.y + inches * pxPerInch;
  // SVG takes no negative sizes, so a box squeezed to less than nothing gets a size of 0 and isn't
  // painted.
  const boxOnSurface = (box: SheetBox): SurfaceBox => ({
    x: x(box.x),
    y: y(box.y),
    width: Math.max(0, box.width * pxPerInch),
    height: Math.max(0, box.height * pxPerInch),
  });
  // At 20 pixels per inch a line of 0.01 inch would be 0.2 pixels wide and is drawn at 0.5; at 100
  // it keeps its own 1 pixel.
  const strokeWidth = (inches: number) => Math.max(THINNEST_LINE, inches * pxPerInch);
  const pointsOf = ({ points }: TitleBlockLayoutLine) =>
    points.map((point) => `${x(point[0])},${y(point[1])}`).join(" ");

  return (
    <g>
      {!isPart && <rect {...boxOnSurface(region)} fill="#ffffff" />}
      {border && !isPart && (
        <rect
          {...boxOnSurface(border)}
          fill="none"
          stroke={titleBlockInkColor}
          strokeWidth={strokeWidth(border.lineWidth)}
        />
      )}
      {fills.map((fill, i) => (
        <rect key={i} {...boxOnSurface(fill)} fill={fill.color} />
      ))}
      <g fill="none" stroke={titleBlockInkColor} strokeLinecap="square" strokeLinejoin="miter">
        {lines.map((line, i) => {
          // A polygon joins its last point to the first by itself, so a closed line needn't repeat
          // its start.
          const Shape = line.closed ? "polygon" : "polyline";
          return (
            <Shape key={i} points={pointsOf(line)} strokeWidth={strokeWidth(line.lineWidth)} />
          );
        })}
      </g>
      {logo && logoDataUrl && <LogoPicture href={logoDataUrl} box={boxOnSurface(logo)} />}
      {logo && !logoDataUrl && showPlaceholders && (
        <LogoPlaceholder box={boxOnSurface(logo)} pxPerInch={pxPerInch} />
      )}
      {texts.map((text, i) => (
        <BaselineText
          key={i}
          x={x(text.x)}
          y={y(text.y)}
          size={text.size * pxPerInch}
          weight={text.weight}
          italic={text.italic}
          anchor={text.anchor}
          fill={titleBlockInkColor}
        >
          {text.text}
        </BaselineText>
      ))}
    </g>
  );
});

/**
 * The word takes 0.12 inch or 30% of the box's height, whichever is less: in a box 20 pixels high
 * at 100 pixels per inch that is 6, not 12. Its baseline lies half a capital's height below the
 * middle, which centres the capital.
 */
function LogoPlaceholder({ box, pxPerInch }: { box: SurfaceBox; pxPerInch: number }) {
  const size = Math.min(0.12 * pxPerInch, 0.3 * box.height);
  return (
    <>
      <rect {...box} fill="none" stroke={PLACEHOLDER} strokeWidth={1} strokeDasharray="4 3" />
      <BaselineText
        x={box.x + box.width / 2}
        y={box.y + box.height / 2 + (size * capHeightRatio) / 2}
        size={size}
        anchor="middle"
        fill={PLACEHOLDER}
      >
        Logo
      </BaselineText>
    </>
  );
}
