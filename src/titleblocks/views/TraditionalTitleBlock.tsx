/*
 * Draws a box of fixed size in inches, set off from the sheet's right and bottom edges by a
 * margin. Four rows divide it: the upper two are one cell wide, the lower two are split in the
 * middle. The ruled lines and the cells are placed by the same row tops, so they can't drift
 * apart. Each cell then gets a label and a value, the value shortened to the cell's width and the
 * whole clipped to its box.
 */
import { useId } from "react";
import { capHeightRatio, truncateToWidth } from "../../foundations/model/text/drawingFont";
import { BaselineText } from "../../foundations/views/shapes/BaselineText";
import { titleBlockInkColor, traditionalTitleBlock } from "../model/titleBlockDefaults";
import type { SurfaceBox, TitleBlockDrawingProps } from "./titleBlockPieces";

const LABEL_COLOR = "#444444";

/** A small box of labelled cells in the bottom right corner of the sheet */
export function TraditionalTitleBlock({
  titleBlock,
  page,
  pageScreen,
  pxPerInch,
}: TitleBlockDrawingProps) {
  // A window can show several sheets at once: each cuts its cells by rectangles of its own.
  const surface = useId().replaceAll(":", "");
  const width = traditionalTitleBlock.width * pxPerInch;
  const height = traditionalTitleBlock.height * pxPerInch;
  const margin = traditionalTitleBlock.margin * pxPerInch;
  // Counted back from the far edges: on paper 2400 pixels wide, a margin of 25 and a width of 370
  // put the left side at 2005.
  const left = pageScreen.x + pageScreen.width - margin - width;
  const top = pageScreen.y + pageScreen.height - margin - height;
  // 1.2 pixels at 100 pixels per inch; below about 83 it stays at 1, so the outline doesn't fade
  // when zoomed out.
  const lineWidth = Math.max(1, 0.012 * pxPerInch);

  // Shares of the height at which the rows begin: they take 34, 24, 21 and 21 percent.
  const rowTops = [0, 0.34, 0.58, 0.79].map((part) => top + part * height);
  const bottom = top + height;
  const middle = left + width / 2;
  // A cell reaches down to the next row's top, and in the last row, which has none after it, to
  // the bottom of the box.
  const cell = (row: number, part: "whole" | "left" | "right" = "whole"): SurfaceBox => {
    const y = rowTops[row] ?? top;
    return {
      x: part === "right" ? middle : left,
      y,
      width: part === "whole" ? width : width / 2,
      height: (rowTops[row + 1] ?? bottom) - y,
    };
  };
  // The labels double as React keys, so each must be unique. A scale that is missing or blank
  // reads "As noted".
  const cells = [
    { box: cell(0), label: "PROJECT", value: titleBlock.projectName },
    { box: cell(1), label: "SHEET TITLE", value: page.title },
    { box: cell(2, "left"), label: "SHEET", value: page.sheetNumber },
    { box: cell(2, "right"), label: "DATE", value: titleBlock.date },
    {
      box: cell(3, "left"),
      label: "SCALE",
      value: titleBlock.defaultScaleLabel?.trim() || "As noted",
    },
    { box: cell(3, "right"), label: "DRAWN BY", value: titleBlock.drawnBy },
  ];

  return (
    <g>
      <rect
        x={left}
        y={top}
        width={width}
        height={height}
        fill="#ffffff"
        stroke={titleBlockInkColor}
        strokeWidth={lineWidth}
      />
      <g stroke={titleBlockInkColor} strokeWidth={0.7 * lineWidth}>
        {rowTops.slice(1).map((y) => (
          <line key={y} x1={left} x2={left + width} y1={y} y2={y} />
        ))}
        <line x1={middle} x2={middle} y1={rowTops[2]} y2={bottom} />
      </g>
      {cells.map(({ box, label, value }, i) => {
        const clipId = `trad-tb-cell-${i}-${surface}`;
        const { pad, labelY, labelSize, valueY, valueSize } = traditionalCellLayout(box, pxPerInch);
        return (
          <g key={label} clipPath={`url(#${clipId})`}>
            <clipPath id={clipId}>
              <rect {...box} />
            </clipPath>
            <BaselineText x={box.x + pad} y={labelY} size={labelSize} fill={LABEL_COLOR}>
              {label}
            </BaselineText>
            <BaselineText
              x={box.x + pad}
              y={valueY}
              size={valueSize}
              weight={600}
              fill={titleBlockInkColor}
            >
              {truncateToWidth(value ?? "", box.width - 2 * pad, { size: valueSize, weight: 600 })}
            </BaselineText>
          </g>
        );
      })}
    </g>
  );
}

/** A small label at the top of its cell; the value stands in the middle of what is left. */
function traditionalCellLayout({ y, height }: SurfaceBox, pxPerInch: number) {
  const labelSize = 0.075 * pxPerInch;
  const labelY = y + 0.05 * pxPerInch + labelSize * capHeightRatio;
  // What is left between the label's baseline and the bottom of the cell.
  const rest = y + height - labelY;
  // Height of the value's capitals, at most 0.12 inch and 45% of the rest. At 100 pixels per inch
  // with 40 left, 18 is cut to 12; the baseline then lies 26 below the label's, with 14 free above
  // the capitals and 14 below. Dividing by the ratio turns the height into a font size.
  const valueCap = Math.min(0.12 * pxPerInch, 0.45 * rest);
  return {
    pad: 0.07 * pxPerInch,
    labelY,
    labelSize,
    valueY: labelY + (rest + valueCap) / 2,
    valueSize: valueCap / capHeightRatio,
  };
}
