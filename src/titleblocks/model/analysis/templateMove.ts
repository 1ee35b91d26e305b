/*
 * Shifts a whole title block template by one offset and rounds its measures to four decimals.
 * Positions go through the x and y helpers, which add the offset first, while sizes such as
 * heights and line widths are only rounded. The result is a new object; the template passed in is
 * left as it was.
 */
import type { Band, Rect4, TitleBlockTemplate } from "../../../foundations/model/scene";

/** The template at its place on the paper, with lengths that read well in a file. */
export function movedTemplate(
  template: TitleBlockTemplate,
  dx: number,
  dy: number,
): TitleBlockTemplate {
  const { designPaper, border, region, stretch, revisionTable, logo } = template;
  // Rounding comes after the shift, so the sum lands on the grid: 1.00004 moved by 0.00003 gives
  // 1.0001, not 1.00003.
  const x = (value: number) => rounded(value + dx);
  const y = (value: number) => rounded(value + dy);
  const rect = ([left, bottom, right, top]: Rect4): Rect4 => [x(left), y(bottom), x(right), y(top)];
  // A band doesn't tell its direction, so the caller passes the helper for its axis.
  const bandOf = (axis: (value: number) => number, [from, to]: Band): Band => [
    axis(from),
    axis(to),
  ];
  // The spread comes first so that the moved members below override it; an absent optional member
  // adds no key.
  return {
    ...template,
    designPaper: { width: rounded(designPaper.width), height: rounded(designPaper.height) },
    ...(border && {
      border: {
        rect: rect(border.rect),
        ...(border.lineWidth !== undefined && { lineWidth: rounded(border.lineWidth) }),
      },
    }),
    region: { anchor: region.anchor, rect: rect(region.rect) },
    stretch: { x: bandOf(x, stretch.x), y: bandOf(y, stretch.y) },
    lines: template.lines.map((line) => ({
      ...line,
      points: line.points.map(([px, py]) => [x(px), y(py)]),
      ...(line.lineWidth !== undefined && { lineWidth: rounded(line.lineWidth) }),
    })),
    texts: template.texts.map((text) => ({
      ...text,
      x: x(text.x),
      y: y(text.y),
      height: rounded(text.height),
      ...(text.wrapWidth !== undefined && { wrapWidth: rounded(text.wrapWidth) }),
      ...(text.maxWidth !== undefined && { maxWidth: rounded(text.maxWidth) }),
    })),
    fields: template.fields.map((field) => ({
      ...field,
      box: rect(field.box),
      height: rounded(field.height),
    })),
    ...(revisionTable && {
      revisionTable: {
        ...revisionTable,
        header: bandOf(y, revisionTable.header),
        rowHeight: rounded(revisionTable.rowHeight),
        height: rounded(revisionTable.height),
        columns: revisionTable.columns.map((column) => ({
          ...column,
          x0: x(column.x0),
          x1: x(column.x1),
        })),
        ...(revisionTable.lineWidth !== undefined && {
          lineWidth: rounded(revisionTable.lineWidth),
        }),
      },
    }),
    ...(logo && { logo: { box: rect(logo.box) } }),
  };
}

/**
 * Rounding cannot close a band from findStretchBands: the narrowest, 0.005 after the margins of
 * widestGap, still spans fifty steps.
 */
export function roundedBand([from, to]: Band): Band {
  return [rounded(from), rounded(to)];
}

/** To a ten-thousandth of an inch */
function rounded(length: number): number {
  // Zero has a sign of its own, which a file would keep.
  return Math.round(length * 10_000) / 10_000 || 0;
}
