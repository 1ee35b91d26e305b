import type { FrameSize } from "../../foundations/model/paper/viewports";
import type {
  Band,
  ColorHex,
  Rect4,
  TemplateField,
  TemplateLine,
  TemplateRevisionTable,
  TemplateText,
  TitleBlockTemplate,
} from "../../foundations/model/scene";
import { capHeightRatio } from "../../foundations/model/text/drawingFont";
import { revisionGridLines, revisionRowBottom, type TemplateSegment } from "./revisionGrid";
import { TemplateStretchMap } from "./stretchMap";
import {
  alignedX,
  blockHeight,
  firstBaselineY,
  fitFieldText,
  layoutTemplateText,
  pointsToInches,
  rowFont,
  type TextAnchor,
  templateLinePitch,
  templateMinFontPt,
  textAnchorForAlign,
} from "./templateText";
import type { TitleBlockValueSource } from "./titleBlockValues";

/**
 * Title blocks: the frame round every sheet, drawn in Lumora or read from a CAD drawing, with
 * fields that the project fills in. A template fits every size of paper.
 */

/** Inches; thinner lines vanish in print. */
const templateMinLineWidth = 0.006;
/** Inches, for grids and field borders without a weight of their own */
export const defaultTemplateLineWidth = 0.01;
/** Inches between a column of the revision table and its text */
const REVISION_CELL_INSET = 0.04;

/** Inches from the top left corner of the sheet, y down. */
export interface SheetBox {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface TitleBlockLayoutLine {
  points: [number, number][];
  closed: boolean;
  lineWidth: number;
}

interface TitleBlockLayoutText {
  /** One line */
  text: string;
  x: number;
  /** The baseline */
  y: number;
  /** Font size in inches */
  size: number;
  anchor: TextAnchor;
  weight: 400 | 700;
  italic: boolean;
}

/** A title block as it is drawn on one sheet, all lengths in inches of that sheet. */
export interface TitleBlockLayout {
  /** Size of everything that doesn't stretch: 1 as drawn, less on small paper. */
  scale: number;
  border: (SheetBox & { lineWidth: number }) | null;
  region: SheetBox;
  lines: TitleBlockLayoutLine[];
  fills: (SheetBox & { color: ColorHex })[];
  texts: TitleBlockLayoutText[];
  logo: SheetBox | null;
  /** Ids of the fields whose value had to be cut */
  overflow: string[];
}

/** Lays a template out on a sheet and fills it in. */
export function layoutTitleBlockTemplate(
  template: TitleBlockTemplate,
  { width, height }: FrameSize,
  values: TitleBlockValueSource,
): TitleBlockLayout {
  const sheet: Sheet = { map: new TemplateStretchMap(template, width, height), height };
  const { fields, revisionTable, border, logo } = template;
  const lines = [
    ...template.lines,
    ...(revisionTable ? revisionTableLines(revisionTable) : []),
    ...fields.flatMap(fieldBorderLines),
  ];
  const fieldValues = fields.map((field) => ({
    id: field.id,
    ...placeFieldValue(sheet, field, values.value(field.bind)),
  }));
  return {
    scale: sheet.map.scale,
    border: border ? borderOnSheet(sheet, border.lineWidth) : null,
    region: boxOnSheet(sheet, template.region.rect),
    lines: lines.map((line) => lineOnSheet(sheet, line)),
    fills: fields.flatMap(({ fill, box }) =>
      fill ? [{ ...boxOnSheet(sheet, box), color: fill }] : [],
    ),
    texts: [
      ...template.texts.flatMap((text) => placeFixedText(sheet, text)),
      ...fieldValues.flatMap(({ texts }) => texts),
      ...(revisionTable ? placeRevisions(sheet, revisionTable, values.revisions) : []),
    ],
    logo: logo ? boxOnSheet(sheet, logo.box) : null,
    overflow: fieldValues.filter(({ overflow }) => overflow).map(({ id }) => id),
  };
}

// ── Onto the sheet: y turns from up to down ──────────────────────────────────

interface Sheet {
  map: TemplateStretchMap;
  height: number;
}

function boxOnSheet({ map, height }: Sheet, rect: Rect4): SheetBox {
  const [left, bottom, right, top] = map.rect(rect);
  return { x: left, y: height - top, width: right - left, height: top - bottom };
}

function borderOnSheet({ map, height }: Sheet, lineWidth: number | undefined) {
  const [left, bottom, right, top] = map.frame;
  return {
    x: left,
    y: height - top,
    width: right - left,
    height: top - bottom,
    lineWidth: sheetLineWidth(map, lineWidth),
  };
}

function lineOnSheet({ map, height }: Sheet, line: TemplateLine): TitleBlockLayoutLine {
  return {
    points: line.points.map(([x, y]) => [map.x(x), height - map.y(y)]),
    closed: line.closed === true,
    lineWidth: sheetLineWidth(map, line.lineWidth),
  };
}

function sheetLineWidth({ scale }: TemplateStretchMap, lineWidth = 0): number {
  return Math.max(templateMinLineWidth, lineWidth * scale);
}

// ── Texts ────────────────────────────────────────────────────────────────────

function placeFixedText({ map, height }: Sheet, text: TemplateText): TitleBlockLayoutText[] {
  const { rows, bold, size, cap, pitch, italic } = layoutTemplateText(text, map.scale);
  const block = { cap, pitch, lineCount: rows.length };
  const firstBaseline = firstBaselineY(text.vAlign, map.y(text.y), block);
  return rows.flatMap((row, i) =>
    row === ""
      ? []
      : [
          {
            text: row,
            x: map.x(text.x),
            y: height - (firstBaseline - i * pitch),
            size,
            anchor: textAnchorForAlign(text.align),
            ...rowFont(bold[i] === true, italic),
          },
        ],
  );
}

/** The value stands in the middle of its box, line under line. */
function placeFieldValue(
  { map, height }: Sheet,
  field: TemplateField,
  value: string,
): { texts: TitleBlockLayoutText[]; overflow: boolean } {
  const [left, bottom, right, top] = map.rect(field.box);
  const font = rowFont(field.bold === true, field.italic === true);
  const { lines, size, overflow } = fitFieldText(value, {
    width: right - left,
    height: top - bottom,
    capHeight: field.height * map.scale,
    maxLines: Math.max(1, field.lines ?? 1),
    // What is legible doesn't depend on the size of the sheet.
    smallest: pointsToInches(field.minPt ?? templateMinFontPt),
    font,
  });
  const cap = size * capHeightRatio;
  const firstBaseline = (bottom + top + blockHeight(size, lines.length)) / 2 - cap;
  const texts = lines.map((text, i) => ({
    text,
    x: alignedX(field.align, left, right),
    y: height - (firstBaseline - i * cap * templateLinePitch),
    size,
    anchor: textAnchorForAlign(field.align),
    ...font,
  }));
  return { texts, overflow };
}

// ── Field borders ────────────────────────────────────────────────────────────

export const fieldBorderSides = ["top", "right", "bottom", "left"] as const;

/** The outline that a field draws round its own box. */
function fieldBorderLines({ box, border }: TemplateField): TemplateLine[] {
  if (!border) return [];
  const [left, bottom, right, top] = box;
  const segments: Record<(typeof fieldBorderSides)[number], TemplateSegment> = {
    top: [
      [left, top],
      [right, top],
    ],
    right: [
      [right, bottom],
      [right, top],
    ],
    bottom: [
      [left, bottom],
      [right, bottom],
    ],
    left: [
      [left, bottom],
      [left, top],
    ],
  };
  const { sides = fieldBorderSides, lineWidth = defaultTemplateLineWidth } = border;
  return fieldBorderSides
    .filter((side) => sides.includes(side))
    .map((side) => ({ points: segments[side], lineWidth }));
}

// ── Revision table ───────────────────────────────────────────────────────────

/** None for a table whose lines stand among those of the template. */
function revisionTableLines(table: TemplateRevisionTable): TemplateLine[] {
  const { grid, lineWidth = defaultTemplateLineWidth } = table;
  return grid ? revisionGridLines(table).map((points) => ({ points, lineWidth })) : [];
}

/** The header words, then the newest revisions, of which the oldest stands at the header. */
function placeRevisions(
  sheet: Sheet,
  table: TemplateRevisionTable,
  revisions: TitleBlockValueSource["revisions"],
): TitleBlockLayoutText[] {
  const { header, columns, rowHeight, rows } = table;
  const headerRow: Band = [header[0], header[1] - header[0]];
  return [
    ...columns.flatMap((column) =>
      placeCell(sheet, table, { column, text: column.label, row: headerRow }),
    ),
    ...revisions.slice(-rows).flatMap((revision, i) =>
      columns.flatMap((column) =>
        placeCell(sheet, table, {
          column,
          text: revision[column.bind],
          row: [revisionRowBottom(table, i), rowHeight],
        }),
      ),
    ),
  ];
}

interface RevisionCell {
  column: TemplateRevisionTable["columns"][number];
  text: string | undefined;
  row: [bottom: number, height: number];
}

function placeCell(
  { map, height }: Sheet,
  table: TemplateRevisionTable,
  { column, text, row: [bottom, rowHeight] }: RevisionCell,
): TitleBlockLayoutText[] {
  const inset = REVISION_CELL_INSET * map.scale;
  const left = map.x(column.x0) + inset;
  const right = map.x(column.x1) - inset;
  const { lines, size } = fitFieldText(text ?? "", {
    width: right - left,
    height: rowHeight * map.scale,
    capHeight: table.height * map.scale,
    maxLines: 1,
    smallest: pointsToInches(templateMinFontPt),
    font: 400,
  });
  const align = column.align ?? (column.bind === "description" ? "left" : "center");
  return lines.map((line) => ({
    text: line,
    x: alignedX(align, left, right),
    y: height - map.y(bottom + rowHeight / 2) + (size * capHeightRatio) / 2,
    size,
    anchor: textAnchorForAlign(align),
    weight: 400,
    italic: false,
  }));
}
