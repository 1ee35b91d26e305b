import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Rect4, TextAlign } from "../../../foundations/model/scene";
import { isLabelText, isShortLine, kindOfLabel } from "./labelWords";
import type { PlacedText } from "./placedTexts";
import { boundsOfPoints, drawnTolerance, rectCentre, rectCorners, rectHolds } from "./rectangles";

/**
 * A title block is a form: its rules make cells, a cell has a label, and what else stands there is
 * the value that one project had.
 *
 *   ┌──────────────┬───────┐
 *   │ DRAWN BY:    │ SHEET:│   label
 *   │     J. Weber │ AV101 │   value, which becomes a field
 *   └──────────────┴───────┘
 */

export interface FormCell {
  cell: Rect4;
  label: PlacedText | undefined;
  /** Highest first */
  values: readonly PlacedText[];
  /** Nobody knows what these are: they stay as they were drawn. */
  others: readonly PlacedText[];
}

export interface FormTexts {
  region: Rect4;
  /** Texts that are filled in anew for each sheet */
  attributes: readonly PlacedText[];
  /** All other texts, labels among them */
  texts: readonly PlacedText[];
}

/** The cells to fill in, from the top down and in each row from the left */
export function findFormCells({ region, attributes, texts }: FormTexts): FormCell[] {
  return textsByCell([...attributes, ...texts])
    .filter(([cell]) => rectHolds(region, rectCentre(cell)))
    .flatMap(([cell, contents]) => {
      const labels = contents.filter(({ kind, text }) => kind !== "ATTRIB" && isLabelText(text));
      const heads = new Set(withoutPlaceholders(labels));
      const parts = divideCell(cell, [...heads]);
      for (const text of contents) {
        if (heads.has(text)) continue;
        const part = parts.find(({ box }) => rectHolds(box, text.centre)) ?? parts[0];
        part?.contents.push(text);
      }
      const cells = parts.map(readPart);
      return parts.length > 1 ? cells.map(withDrawnPlace) : cells;
    });
}

/** Without attributes the texts under a known label are the values. */
function readPart({ label, box, contents }: CellPart): FormCell {
  const attributes = contents.filter(({ kind }) => kind === "ATTRIB");
  const isKnown = label !== undefined && kindOfLabel(label.text) !== undefined;
  const values = attributes.length === 0 && isKnown ? contents : attributes;
  return {
    ...{ cell: box, label },
    values: values.toSorted((a, b) => b.y - a.y),
    others: contents.filter((text) => !values.includes(text)),
  };
}

interface BoxedText {
  text: string;
  height: number;
  bounds: Rect4;
}

/** As multiples of a label's height: what it keeps from the line above it, and leaves to a value */
const MOST_ABOVE = 2;
const LEAST_BELOW = 2;

/**
 * In every language the short text at the top of a box is its label, if another one stands below it
 * or could.
 */
export function labelByPlace<T extends BoxedText>(cell: Rect4, texts: readonly T[]): T | undefined {
  const [label, ...others] = texts.toSorted((a, b) => b.bounds[3] - a.bounds[3]);
  if (!label || !isShortLine(label.text)) return undefined;
  const { height, bounds } = label;
  const isAtTop = cell[3] - bounds[3] <= MOST_ABOVE * height;
  const namesOther = others.some(
    (other) => other.bounds[3] <= bounds[1] && other.height >= height - drawnTolerance,
  );
  const hasRoom = others.length === 0 && bounds[1] - cell[1] >= LEAST_BELOW * height;
  return isAtTop && (namesOther || hasRoom) ? label : undefined;
}

// ── Cells ────────────────────────────────────────────────────────────────────

/** From the top down and in each row from the left */
export function textsByCell<T extends Pick<PlacedText, "cell">>(
  texts: readonly T[],
): [cell: Rect4, texts: T[]][] {
  const cells = new Map<string, [Rect4, T[]]>();
  for (const text of texts) {
    const key = text.cell.map((edge) => edge.toFixed(4)).join(" ");
    const known = cells.get(key);
    if (known) known[1].push(text);
    else cells.set(key, [text.cell, [text]]);
  }
  return [...cells.values()].sort(([a], [b]) => b[3] - a[3] || a[0] - b[0]);
}

/**
 * Many blocks are filled in with words such as PROJECT NAME, right below the label PROJECT. Of two
 * labels for the same value the smaller one is the label.
 */
function withoutPlaceholders(labels: readonly PlacedText[]): PlacedText[] {
  const smallestFirst = labels.toSorted((a, b) => a.height - b.height);
  return labels.filter((label) => {
    const kind = kindOfLabel(label.text);
    return !kind || smallestFirst.find(({ text }) => kindOfLabel(text) === kind) === label;
  });
}

interface CellPart {
  label: PlacedText | undefined;
  box: Rect4;
  /** All other texts in it */
  contents: PlacedText[];
}

/**
 * Not every form has a rule between its labels: then each label has the room beside and below it,
 * up to the next one.
 *
 *   ┌─────────────────────┐
 *   │ DRAWN: JW ┊ SCALE:  │
 *   │┄┄┄┄┄┄┄┄┄┄┄┄┄┄┄┄┄┄┄┄┄│
 *   │ DATE: ...           │
 *   └─────────────────────┘
 */
function divideCell(cell: Rect4, labels: readonly PlacedText[]): CellPart[] {
  if (labels.length < 2) return [{ label: labels[0], box: cell, contents: [] }];
  const rows: PlacedText[][] = [];
  for (const label of labels.toSorted((a, b) => b.centre[1] - a.centre[1])) {
    const row = rows.at(-1);
    const isLevel = row?.[0] && row[0].centre[1] - label.centre[1] < label.height;
    if (isLevel) row.push(label);
    else rows.push([label]);
  }
  const tops = rows.map(([first]) => (first ? first.bounds[3] + first.height / 2 : cell[3]));
  const aboveLabels: CellPart = {
    label: undefined,
    box: [cell[0], tops[0] ?? cell[3], cell[2], cell[3]],
    contents: [],
  };
  const labelled = rows.flatMap((row, i) => {
    const inOrder = row.toSorted((a, b) => a.bounds[0] - b.bounds[0]);
    const edges = inOrder.map(({ bounds }, k) => (k === 0 ? cell[0] : bounds[0]));
    return inOrder.map((label, k): CellPart => {
      const [left = cell[0], right = cell[2]] = edges.slice(k, k + 2);
      const [top = cell[3], bottom = cell[1]] = tops.slice(i, i + 2);
      return { label, box: [left, bottom, right, top], contents: [] };
    });
  });
  return [...labelled, aboveLabels];
}

/** Room for an empty value, as a multiple of its label's height */
const EMPTY_ROOM = 4;

/**
 * A value stands in the middle of its cell, but with no rules around it, it has to stay where it
 * was drawn: the cell shrinks until that is its middle, or its edge for a value that begins there.
 */
function withDrawnPlace(form: FormCell): FormCell {
  const { cell, label, values } = form;
  const [first] = values;
  const [left, bottom, right, top] = cell;
  if (!label) return form;
  if (!first) {
    const end = label.bounds[1] - EMPTY_ROOM * label.height;
    return { ...form, cell: [left, Math.max(bottom, end), right, top] };
  }
  const drawn = boundsOfPoints(values.flatMap(({ bounds }) => rectCorners(bounds)));
  const [x, y] = rectCentre(drawn);
  const isBeside = standsBeside(label, values);
  const up = isBeside ? drawn[3] - y + first.height / 2 + EDGE_INSET : label.bounds[1] - y;
  const reach = Math.min(x - left, right - x);
  const sides: Readonly<Record<TextAlign, [left: number, right: number]>> = {
    left: [drawn[0] - SIDE_INSET, right],
    center: [x - reach, x + reach],
    right: [left, drawn[2] + SIDE_INSET],
  };
  const [from, to] = sides[first.align];
  return { ...form, cell: [from, y - up, to, isBeside ? y + up : top] };
}

// ── Boxes ────────────────────────────────────────────────────────────────────

const SIDE_INSET = 0.04;
const EDGE_INSET = 0.03;
const LABEL_GAP = 0.015;
const SMALLEST_SIDE = 0.05;

/** The part of a cell that its values may fill: beside the label when they stood there. */
export function fieldBox({ cell, label, values }: Omit<FormCell, "others">): Rect4 {
  if (!label) return boxInCell(cell);
  if (!standsBeside(label, values)) return boxInCell(cell, label.bounds[1]);
  const [left, bottom, right, top] = cell;
  return boxInCell([Math.max(left, label.bounds[2]), bottom, right, top]);
}

/** The room for a value between the lines of its cell, and below a label that ends there */
export function boxInCell([left, bottom, right, top]: Rect4, labelBottom = Infinity): Rect4 {
  const highest = Math.min(top - EDGE_INSET, labelBottom - LABEL_GAP);
  return withRoom([left + SIDE_INSET, bottom + EDGE_INSET, right - SIDE_INSET, highest]);
}

/** Whether a value stands in the line of its label; all others stand below. */
function standsBeside({ bounds: label }: PlacedText, values: readonly PlacedText[]): boolean {
  return values.some(
    ({ bounds }) =>
      bounds[1] < label[3] && bounds[3] > label[1] && bounds[0] >= label[2] - drawnTolerance,
  );
}

/** A box must have two sides: with no room for it, it stands over the lines of its cell. */
function withRoom([left, bottom, right, top]: Rect4): Rect4 {
  return [
    left,
    bottom,
    right > left ? right : left + SMALLEST_SIDE,
    top > bottom ? top : bottom + SMALLEST_SIDE,
  ];
}

/** Values below each other share the box: they meet halfway between their middles. */
export function valueSlices(
  [left, bottom, right, top]: Rect4,
  values: readonly PlacedText[],
): Rect4[] {
  const within = (y: number) => clamp(y, bottom, top);
  const edges = values
    .slice(1)
    .map(({ centre }, i) => within((centre[1] + (values[i]?.centre[1] ?? top)) / 2));
  return values.map((_, i) => withRoom([left, edges[i] ?? bottom, right, edges[i - 1] ?? top]));
}
