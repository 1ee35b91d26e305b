/*
 * Moves, resizes, restyles, removes, copies and pastes the items of a title block template. Items
 * are named by keys: fields by their id, texts and lines by their place in the list, so a removal
 * shifts the keys of the texts and lines behind it. Edits rebuild only the lists they touch and
 * share the rest with the old template, so nothing in a template may be changed in place. Region
 * and stretch pass through as the same objects, which withFreeBand reads as a sign that the user
 * did not set them. Copying gives a detached clip, and pasting appends its items under new keys.
 */
import { firstFreeId } from "../../../foundations/model/editing/ids";
import { patchRecord } from "../../../foundations/model/editing/recordPatches";
import type {
  Rect4,
  TemplateField,
  TemplateLine,
  TemplateText,
  TitleBlockTemplate,
} from "../../../foundations/model/scene";
import { boundsOfPoints, type PlanePoint, rectCentre, rectCorners } from "../analysis/rectangles";
import { templateTextBounds } from "../templateText";
import {
  fieldKey,
  findTemplateItem,
  lineKey,
  type TemplateItemKey,
  textKey,
} from "./templateItems";

/**
 * Edits of a template. Each gives a new template and leaves the old one alone: the editor keeps old
 * ones as its undo steps. All lengths are inches on the paper that the template was drawn for, y up.
 */

/** A move, in inches; up is positive. */
export interface TemplateOffset {
  dx: number;
  dy: number;
}

// ── Moving ───────────────────────────────────────────────────────────────────

export function moveTemplateItems(
  template: TitleBlockTemplate,
  keys: readonly TemplateItemKey[],
  offset: TemplateOffset,
): TitleBlockTemplate {
  // Works on a whole selection at once; keys that name nothing in the template have no effect.
  const { dx, dy } = offset;
  // Without a real move the same object comes back, so a caller can tell by identity that nothing
  // changed.
  if (keys.length === 0 || (dx === 0 && dy === 0)) return template;
  const moved = new Set(keys);
  const { fields, texts, lines, logo, revisionTable } = template;
  // Logo and table are spread in only when they exist and are selected, so a template without them
  // does not gain an empty key. The header and the column edges of the table are positions and
  // move; its row height and text height are lengths and stay.
  return {
    ...template,
    fields: fields.map((field) =>
      moved.has(fieldKey(field.id)) ? movedField(field, offset) : field,
    ),
    texts: texts.map((text, place) => (moved.has(textKey(place)) ? movedText(text, offset) : text)),
    lines: lines.map((line, place) => (moved.has(lineKey(place)) ? movedLine(line, offset) : line)),
    ...(logo && moved.has("logo") && { logo: { box: movedBox(logo.box, offset) } }),
    ...(revisionTable &&
      moved.has("table") && {
        revisionTable: {
          ...revisionTable,
          header: [revisionTable.header[0] + dy, revisionTable.header[1] + dy],
          columns: revisionTable.columns.map((column) => ({
            ...column,
            x0: column.x0 + dx,
            x1: column.x1 + dx,
          })),
        },
      }),
  };
}

function movedBox([left, bottom, right, top]: Rect4, { dx, dy }: TemplateOffset): Rect4 {
  return [left + dx, bottom + dy, right + dx, top + dy];
}

function movedField(field: TemplateField, offset: TemplateOffset): TemplateField {
  return { ...field, box: movedBox(field.box, offset) };
}

function movedText(text: TemplateText, { dx, dy }: TemplateOffset): TemplateText {
  return { ...text, x: text.x + dx, y: text.y + dy };
}

function movedLine(line: TemplateLine, { dx, dy }: TemplateOffset): TemplateLine {
  // The points are made anew, because the old line may still belong to an earlier template.
  return { ...line, points: line.points.map(([x, y]) => [x + dx, y + dy]) };
}

// ── Resizing and reshaping ───────────────────────────────────────────────────

export type BoxCorner = "nw" | "ne" | "sw" | "se";

/** Smallest side of a box that is resized by hand */
const SMALLEST_SIDE = 0.05;
/**
 * Least text height that scaleTemplateText gives, in inches.
 */
const SMALLEST_TEXT = 0.02;

/** Moves one corner; it stops short of the sides that stay. */
export function resizeTemplateBox(
  [left, bottom, right, top]: Rect4,
  corner: BoxCorner,
  { dx, dy, smallest = SMALLEST_SIDE }: TemplateOffset & { smallest?: number },
): Rect4 {
  // The corner names the two sides that move; the other two come back exactly as they were.
  const isLeft = corner === "nw" || corner === "sw";
  const isLow = corner === "sw" || corner === "se";
  // Only the moving side is held back, so a box never turns inside out. With "ne" on [1, 1, 2, 2]
  // and dx = -3 the right side would go to -1 and stops at 1.05.
  return [
    isLeft ? Math.min(left + dx, right - smallest) : left,
    isLow ? Math.min(bottom + dy, top - smallest) : bottom,
    isLeft ? right : Math.max(right + dx, left + smallest),
    isLow ? top : Math.max(top + dy, bottom + smallest),
  ];
}

/** Only fields and the logo have a box of their own. */
export function resizeTemplateItem(
  template: TitleBlockTemplate,
  key: TemplateItemKey,
  { corner, ...offset }: TemplateOffset & { corner: BoxCorner },
): TitleBlockTemplate {
  // The key is looked up first, so one that finds nothing, or a text, line or table, falls through
  // to the unchanged template.
  const item = findTemplateItem(template, key);
  if (item?.kind === "logo") {
    return { ...template, logo: { box: resizeTemplateBox(item.box, corner, offset) } };
  }
  if (item?.kind !== "field") return template;
  const { id, box } = item.field;
  return updateTemplateField(template, id, { box: resizeTemplateBox(box, corner, offset) });
}

/** A record with other values; a value that the changes name without one is removed. */
export function changedCopy<T extends object>(record: T, changes: Partial<T>): T {
  // patchRecord changes the record it is given, so it gets a shallow copy; nested values such as a
  // box are still shared with the original.
  const copy = { ...record };
  patchRecord(copy, changes);
  return copy;
}

/**
 * Other fields keep their identity. An id that no field has still gives a new template object,
 * with the same fields in it. A change given as undefined takes that property off the field, as
 * changedCopy does.
 */
export function updateTemplateField(
  template: TitleBlockTemplate,
  id: string,
  changes: Partial<TemplateField>,
): TitleBlockTemplate {
  const fields = template.fields.map((field) =>
    field.id === id ? changedCopy(field, changes) : field,
  );
  return { ...template, fields };
}

export function replaceTemplateText(
  template: TitleBlockTemplate,
  place: number,
  text: TemplateText,
): TitleBlockTemplate {
  // The array method "with" throws for a place outside the list, and counts a negative one from
  // the end; this check turns both into no change.
  if (!template.texts[place]) return template;
  return { ...template, texts: template.texts.with(place, text) };
}

export function replaceTemplateLine(
  template: TitleBlockTemplate,
  place: number,
  line: TemplateLine,
): TitleBlockTemplate {
  if (!template.lines[place]) return template;
  return { ...template, lines: template.lines.with(place, line) };
}

/**
 * Moves one corner of a line through replaceTemplateLine; whether the line is closed and its other
 * properties stay as they are.
 */
export function setLinePoint(
  template: TitleBlockTemplate,
  { line: place, point }: { line: number; point: number },
  to: PlanePoint,
): TitleBlockTemplate {
  const line = template.lines[place];
  // Covers a missing line as well as a missing point.
  if (!line?.points[point]) return template;
  return replaceTemplateLine(template, place, { ...line, points: line.points.with(point, to) });
}

/**
 * Scales a text about the point at which it is held, since x and y stay. The widths at which it
 * wraps or is limited go along, so that its lines keep breaking at the same words.
 */
export function scaleTemplateText(
  template: TitleBlockTemplate,
  place: number,
  factor: number,
): TitleBlockTemplate {
  const text = template.texts[place];
  // Written as a negation so that NaN is turned away too, along with zero and negative factors.
  if (!text || !(factor > 0)) return template;
  const height = Math.max(SMALLEST_TEXT, text.height * factor);
  // Taken from the height that results, not from the factor, as the two differ at the limit. A
  // text of 0.04 scaled by 0.25 stops at 0.02, so a wrap width of 3 is halved to 1.5 instead of
  // shrinking to 0.75.
  const ratio = height / text.height;
  const { wrapWidth, maxWidth } = text;
  return replaceTemplateText(template, place, {
    ...text,
    height,
    ...(wrapWidth !== undefined && { wrapWidth: wrapWidth * ratio }),
    ...(maxWidth !== undefined && { maxWidth: maxWidth * ratio }),
  });
}

/** Another alignment moves the point at which a text is held, not the text. */
export function restyleTextInPlace(
  text: TemplateText,
  changes: Partial<Pick<TemplateText, "align" | "vAlign">>,
): TemplateText {
  const restyled = { ...text, ...changes };
  // The text is measured before and after, and its point is shifted by the difference of the upper
  // left corners. A text 1 wide held by its left edge at x = 10 would, aligned right, reach from 9
  // to 10; 10 + 10 - 9 puts the point at 11, and the text covers 10 to 11 again.
  const [left, , , top] = templateTextBounds(text);
  const [newLeft, , , newTop] = templateTextBounds(restyled);
  return { ...restyled, x: text.x + left - newLeft, y: text.y + top - newTop };
}

export function removeTemplateItems(
  template: TitleBlockTemplate,
  keys: readonly TemplateItemKey[],
): TitleBlockTemplate {
  const removed = new Set(keys);
  return filterTemplateItems(template, (key) => !removed.has(key));
}

/** The template with these items alone */
export function keepTemplateItems(
  template: TitleBlockTemplate,
  keys: readonly TemplateItemKey[],
): TitleBlockTemplate {
  const kept = new Set(keys);
  return filterTemplateItems(template, (key) => kept.has(key));
}

/**
 * Shared by removing and keeping, which differ only in the answer of the predicate.
 */
function filterTemplateItems(
  template: TitleBlockTemplate,
  stays: (key: TemplateItemKey) => boolean,
): TitleBlockTemplate {
  // The places passed to the predicate are those in the old lists, even when earlier items drop
  // out, so they match keys taken from the old template.
  const rest: TitleBlockTemplate = {
    ...template,
    fields: template.fields.filter(({ id }) => stays(fieldKey(id))),
    texts: template.texts.filter((_, place) => stays(textKey(place))),
    lines: template.lines.filter((_, place) => stays(lineKey(place))),
  };
  // Deleting touches only the fresh copy above. The key goes entirely, instead of staying with the
  // value undefined.
  if (!stays("logo")) delete rest.logo;
  if (!stays("table")) delete rest.revisionTable;
  return rest;
}

// ── Copying ──────────────────────────────────────────────────────────────────

/** What the drawing showed in its fields, by their ids */
export type FieldSamples = Readonly<Record<string, string>>;

/** Copied items. The logo box and the revision table are never among them: a template has one each. */
export interface TitleBlockClip {
  fields: readonly TemplateField[];
  texts: readonly TemplateText[];
  lines: readonly TemplateLine[];
  /**
   * Keyed by the ids that the fields had when they were copied; pasting translates them to the new
   * ids.
   */
  samples: FieldSamples;
}

/**
 * Items come out in the order of the template, not of the selection. Null tells the caller that
 * the keys named nothing that can be copied, as when only the logo or the table is selected.
 */
export function copyTemplateItems(
  template: TitleBlockTemplate,
  keys: readonly TemplateItemKey[],
  samples: FieldSamples,
): TitleBlockClip | null {
  const copied = new Set(keys);
  const fields = template.fields.filter(({ id }) => copied.has(fieldKey(id)));
  const texts = template.texts.filter((_, place) => copied.has(textKey(place)));
  const lines = template.lines.filter((_, place) => copied.has(lineKey(place)));
  if (fields.length + texts.length + lines.length === 0) return null;
  const copiedSamples = fields.flatMap(({ id }) => {
    const sample = samples[id];
    // Only a missing sample is left out; an empty string is a sample too and is kept.
    return sample === undefined ? [] : [[id, sample] as const];
  });
  // A deep copy shares no arrays with the template, so the clip stays as it is whatever happens to
  // its source.
  return structuredClone({ fields, texts, lines, samples: Object.fromEntries(copiedSamples) });
}

/** The middle of all copied items */
export function clipAnchor({ fields, texts, lines }: TitleBlockClip): { x: number; y: number } {
  const corners = [
    ...fields.flatMap(({ box }) => rectCorners(box)),
    ...texts.flatMap((text) => rectCorners(templateTextBounds(text))),
    ...lines.flatMap(({ points }) => points),
  ];
  // With nothing to measure there is no middle, and the origin takes its place.
  if (corners.length === 0) return { x: 0, y: 0 };
  // The middle of the common bounds, not the average of the corners, so a line with many points
  // weighs no more than one with two. Items from 0 to 2 and from 9 to 10 have their middle at 5.
  const [x, y] = rectCentre(boundsOfPoints(corners));
  return { x, y };
}

/** Pasted fields go on showing the same values, under ids of their own. */
export function pasteTemplateItems(
  template: TitleBlockTemplate,
  clip: TitleBlockClip,
  offset: TemplateOffset,
): { template: TitleBlockTemplate; keys: TemplateItemKey[]; samples: FieldSamples } {
  // Grows while pasting, so that two fields of one clip with the same base do not end up with one
  // id.
  const taken = new Set(template.fields.map(({ id }) => id));
  const samples: Record<string, string> = {};
  const fields = clip.fields.map((field) => {
    // A number from an earlier copy is cut off, so copies of copies do not pile up endings;
    // "project-line1" has no hyphen before its digit and stays whole.
    const base = field.id.replace(/-\d+$/, "");
    // The base itself is reported as taken even when no field has it, which keeps the bare id from
    // being given to a pasted field.
    const id = firstFreeId(base, (candidate) => candidate === base || taken.has(candidate));
    taken.add(id);
    const sample = clip.samples[field.id];
    // Read under the old id and stored under the new one. The result holds samples of the pasted
    // fields alone.
    if (sample !== undefined) samples[id] = sample;
    return { ...movedField(field, offset), id };
  });
  const { lines, texts } = template;
  // Pasted items go to the end of each list, so keys of older items stay valid. The new keys count
  // on from the old lengths: with three lines before, two pasted ones are at places 3 and 4. They
  // are returned so that the caller can address just what was pasted.
  return {
    template: {
      ...template,
      fields: [...template.fields, ...fields],
      texts: [...texts, ...clip.texts.map((text) => movedText(text, offset))],
      lines: [...lines, ...clip.lines.map((line) => movedLine(line, offset))],
    },
    keys: [
      ...clip.lines.map((_, i) => lineKey(lines.length + i)),
      ...clip.texts.map((_, i) => textKey(texts.length + i)),
      ...fields.map(({ id }) => fieldKey(id)),
    ],
    samples,
  };
}
