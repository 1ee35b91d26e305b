import type {
  Band,
  Rect4,
  TemplateLine,
  TemplateRevisionTable,
} from "../../../foundations/model/scene";
import { revisionGridLines, type TemplateSegment } from "../revisionGrid";
import type { TitleBlockFinding } from "../titleBlockDraft";
import { type RevisionColumn, revisionColumnOf } from "./labelWords";
import type { PlacedText } from "./placedTexts";
import {
  boundsOfPoints,
  drawnTolerance,
  isSameLength,
  type PlanePoint,
  rectHolds,
} from "./rectangles";
import { type RuleSpan, type Rules, ruleCovers } from "./rules";

/** The table of revisions is found by the words at its head and the rules over or under them. */

interface FoundRevisionTable {
  table: TemplateRevisionTable;
  /** The words at its head, and the revisions that one project had */
  used: ReadonlySet<PlacedText>;
  findings: TitleBlockFinding[];
}

interface RevisionSearch {
  region: Rect4;
  rules: Rules;
  texts: readonly PlacedText[];
  attributes: readonly PlacedText[];
}

const ROWS_WITHOUT_RULES = 3;
const MOST_ROWS = 30;
/** Evenly spaced rows may be off by this much in all. */
const ROW_TOLERANCE = 0.016;

export function findRevisionTable(search: RevisionSearch): FoundRevisionTable | null {
  const words = findHeaderWords(search);
  const columns = headerColumns(words);
  const [first] = columns;
  if (!first) return null;

  const [left, bottom, , top] = first.word.cell;
  const right = columns.at(-1)?.word.cell[2] ?? left;
  const dividers = columns.slice(1).map(({ word }) => word.cell[0]);
  const rowsOf = (direction: 1 | -1) =>
    findRows(search.rules, { header: [bottom, top], sides: [left, right], dividers, direction });
  const [above, below] = [rowsOf(1), rowsOf(-1)];
  const isUp = above.isDivided === below.isDivided ? above.count >= below.count : above.isDivided;
  const { count, height: ruledHeight } = isUp ? above : below;
  const findings: TitleBlockFinding[] = [];
  if (count === 0) {
    findings.push({
      level: "check",
      text: "No revision rows were drawn. The table shows 3 rows above its header.",
    });
  }
  const rows = count || ROWS_WITHOUT_RULES;
  const rowHeight = count > 0 ? ruledHeight : top - bottom;
  const reach = rows * rowHeight;
  const rowsArea: Rect4 = isUp
    ? [left, top, right, top + reach]
    : [left, bottom - reach, right, bottom];

  const heads = new Set(columns.map(({ word }) => word));
  const samples = [...search.texts, ...search.attributes].filter(
    (text) => !heads.has(text) && rectHolds(rowsArea, text.centre),
  );
  if (samples.length > 0) {
    const entries = samples.length === 1 ? "entry" : "entries";
    findings.push({
      level: "note",
      text: `Left out ${samples.length} sample revision ${entries}.`,
    });
  }
  return {
    table: {
      header: [bottom, top],
      rowHeight,
      rows: Math.min(MOST_ROWS, rows),
      direction: isUp ? "up" : "down",
      height: Math.max(...words.map((word) => word.height)),
      columns: columns.map(({ bind, word }) => ({
        bind,
        x0: word.cell[0],
        x1: word.cell[2],
        align: word.align,
        label: word.text.trim(),
      })),
    },
    used: new Set([...heads, ...samples]),
    findings,
  };
}

/** The first row of cells that holds two such words, one of them for the description */
function findHeaderWords({ region, texts }: RevisionSearch): PlacedText[] {
  const rows = new Map<string, PlacedText[]>();
  for (const text of texts) {
    if (!revisionColumnOf(text.text) || !rectHolds(region, text.centre)) continue;
    const row = `${text.cell[1].toFixed(4)} ${text.cell[3].toFixed(4)}`;
    rows.set(row, [...(rows.get(row) ?? []), text]);
  }
  // Words in one cell head no columns: there the rows would be the whole title block.
  const isHeader = (words: PlacedText[]) =>
    words.some(({ text }) => revisionColumnOf(text) === "description") &&
    words.some(({ cell }) => cell[0] !== words[0]?.cell[0]);
  return [...rows.values()].find(isHeader) ?? [];
}

/** From the left; a second word for the same column, or in the same cell, stays a text. */
function headerColumns(words: readonly PlacedText[]) {
  const columns = new Map<RevisionColumn, PlacedText>();
  let end = -Infinity;
  for (const word of words.toSorted((a, b) => a.cell[0] - b.cell[0])) {
    const bind = revisionColumnOf(word.text);
    if (!bind || columns.has(bind) || word.cell[0] < end) continue;
    columns.set(bind, word);
    end = word.cell[2];
  }
  return [...columns].map(([bind, word]) => ({ bind, word }));
}

interface HeaderRow {
  header: Band;
  sides: Band;
  /** Positions of the lines between its columns */
  dividers: readonly number[];
  direction: 1 | -1;
}

/** As a multiple of the header: what is higher is a box of the title block beside the table. */
const HIGHEST_ROW = 3;

/** The rules that follow the header at even steps, and whether its columns run on between them. */
function findRows(rules: Rules, { header, sides, dividers, direction }: HeaderRow) {
  const edge = direction > 0 ? header[1] : header[0];
  const distances = rules.horizontal
    .filter((rule) => ruleCovers(rule, ...sides))
    .map(({ c }) => (c - edge) * direction)
    .filter((distance) => distance > drawnTolerance)
    .sort((a, b) => a - b);
  const height = distances[0] ?? 0;
  if (height === 0 || height > HIGHEST_ROW * (header[1] - header[0])) {
    return { count: 0, height, isDivided: false };
  }
  const countWhile = (holds: (distance: number, row: number) => boolean) => {
    const end = distances.findIndex((distance, row) => !holds(distance, row));
    return end < 0 ? distances.length : end;
  };
  const even = countWhile((reach, row) => Math.abs(reach - (row + 1) * height) <= ROW_TOLERANCE);
  const divided = countWhile((reach) => {
    const rows: Band = direction > 0 ? [edge, edge + reach] : [edge - reach, edge];
    return dividers.length > 0 && dividers.every((x) => hasRule(rules.vertical, x, rows));
  });
  return { count: divided > 0 ? Math.min(even, divided) : even, height, isDivided: divided > 0 };
}

// ── Its lines ────────────────────────────────────────────────────────────────

/**
 * A table whose whole grid is drawn draws it itself from now on, so that it stays with its rows.
 * Returns the table, and the lines that are none of its own.
 */
export function takeRevisionGrid(
  table: TemplateRevisionTable,
  lines: readonly TemplateLine[],
  rules: Rules,
): { table: TemplateRevisionTable; lines: TemplateLine[] } {
  const grid = revisionGridLines(table);
  const isDrawn = (segment: TemplateSegment) => {
    const [[x0, y0], [x1, y1]] = segment;
    return x0 === x1
      ? hasRule(rules.vertical, x0, [y0, y1])
      : hasRule(rules.horizontal, y0, [x0, x1]);
  };
  const box = boundsOfPoints(grid.flat());
  const isOwn = ({ points }: TemplateLine) =>
    points.every((point) => rectHolds(box, point)) &&
    points.every((point, i) => i === 0 || runsAlong(grid, points[i - 1] as PlanePoint, point));
  const own = lines.filter(isOwn);
  if (own.length === 0 || !grid.every(isDrawn)) return { table, lines: [...lines] };

  const widths = own.map(({ lineWidth = 0 }) => lineWidth).sort((a, b) => a - b);
  const lineWidth = widths[Math.floor(widths.length / 2)];
  return {
    table: { ...table, grid: true, ...(lineWidth !== undefined && { lineWidth }) },
    lines: lines.filter((line) => !isOwn(line)),
  };
}

function hasRule(rules: readonly RuleSpan[], at: number, [from, to]: Band): boolean {
  return rules.some((rule) => isSameLength(rule.c, at) && ruleCovers(rule, from, to));
}

function runsAlong(grid: readonly TemplateSegment[], a: PlanePoint, b: PlanePoint): boolean {
  return grid.some(([[x0, y0], [x1, y1]]) =>
    x0 === x1
      ? isSameLength(a[0], x0) && isSameLength(b[0], x0)
      : y0 === y1 && isSameLength(a[1], y0) && isSameLength(b[1], y0),
  );
}
