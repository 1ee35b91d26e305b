/*
 * Decides whether an unknown value is a title-block template that this version can use, and makes
 * the copy that is handed on. The value passes the format version, then the schema, then the
 * geometry and naming rules; a failed stage ends the check, because the next one relies on the
 * shape that was just proved. Only an accepted value is copied. The same check, remembered per
 * template object, decides whether a project's template may be drawn. Problems travel as pairs of
 * field path and message until they are joined into a sentence.
 */
import { oncePerRecord } from "../../foundations/model/editing/keptValues";
import { checkLmtbV1 } from "../../foundations/model/files/schemaChecks.generated";
import {
  type FieldProblem,
  newerFileProblem,
  schemaProblems,
} from "../../foundations/model/files/schemaProblems";
import { newRecord } from "../../foundations/model/files/storedRecords";
import { recordOf } from "../../foundations/model/files/unknownValues";
import type {
  Band,
  Rect4,
  SheetTitleBlock,
  TemplateField,
  TemplateRevisionTable,
  TemplateText,
  TitleBlockTemplate,
} from "../../foundations/model/scene";
import { slugText } from "../../foundations/model/text/textRules";
import { isCustomBinding } from "./templateBindings";

export const templateFileVersion = 1;
export const templateSchemaPath = "schemas/lmtb-v1.schema.json";
export const templateFileExtension = ".lmtb.json";

/** CAD drawings are a little off: that much may stand over the edge of the paper, in inches. */
const templateGeometryTolerance = 0.01;

type TemplateValidation =
  { ok: true; template: TitleBlockTemplate } | { ok: false; errors: FieldProblem[] };

/** The template in a title-block file, or the places at which the file is wrong. */
export function parseTemplateText(text: string): TemplateValidation {
  let value: unknown;
  // Only the parsing stands inside the try, so an error thrown by the validation is not reported
  // as bad JSON.
  try {
    value = JSON.parse(text);
  } catch {
    return { ok: false, errors: [{ field: "(file)", message: "is not valid JSON" }] };
  }
  return validateTemplate(value);
}

/** Accepts a value as a template and copies it, without anything that the format doesn't define. */
export function validateTemplate(value: unknown): TemplateValidation {
  // The version goes first, since a later format may fail this schema in many places, and one
  // clear reason helps more. A missing `lmtb` becomes NaN, which is not greater than 1, so such a
  // value goes on to the schema.
  if (Number(recordOf(value).lmtb) > templateFileVersion) {
    return { ok: false, errors: [newerFileProblem] };
  }
  if (!checkLmtbV1(value)) {
    return { ok: false, errors: schemaProblems(checkLmtbV1.errors, "is not a title block file") };
  }
  // Only the id may be missing, which the copy gets.
  const accepted = value as TitleBlockTemplate;
  const errors = geometryProblems(accepted);
  // The copy trims the name, so one made of spaces would end up empty.
  if (accepted.name.trim() === "") errors.push({ field: "name", message: "must not be blank" });
  return errors.length > 0 ? { ok: false, errors } : { ok: true, template: readTemplate(accepted) };
}

/** The sentence for a refused file; it names the first three problems. */
export function templateImportFailureText(errors: readonly FieldProblem[]): string {
  const named = errors.slice(0, 3).map(({ field, message }) => `${field} ${message}`);
  const others = errors.length > 3 ? ` (and ${errors.length - 3} more)` : "";
  return `This title block file was not imported: ${named.join("; ")}${others}.`;
}

/** Unique enough for one user's list: the name, and the moment at which it was made. */
export function newTemplateId(name: string): string {
  // An empty slug is a string, hence `||` and not `??`: a name without usable characters still
  // gets the fallback.
  const slug = slugText(name).slice(0, 40) || "title-block";
  return `tb-${slug}-${Date.now().toString(36)}`;
}

/** The template of a title block, unless it is damaged: then the sheet has its built-in style. */
export function validTemplateOf(
  titleBlock: Pick<SheetTitleBlock, "template"> | undefined,
): TitleBlockTemplate | null {
  // The caller gets this very object back, not the cleaned copy, so its identity stays stable
  // between redraws.
  const template = titleBlock?.template;
  // A damaged project may hold anything here, and only records can be remembered.
  return typeof template === "object" && template !== null && isValid(template) ? template : null;
}

/** Templates are replaced, never edited: a sheet can ask at every redraw. */
const isValid = oncePerRecord((template: TitleBlockTemplate) => validateTemplate(template).ok);

// ── Geometry ─────────────────────────────────────────────────────────────────

function geometryProblems(template: TitleBlockTemplate): FieldProblem[] {
  const { designPaper, border, region, stretch, fields, logo, revisionTable } = template;
  const paper: Rect4 = [0, 0, designPaper.width, designPaper.height];
  // Rectangles run left, bottom, right, top. Bands are measured against the border if there is
  // one: with its top at 23.5, a band up to 23.52 is refused although it lies on the paper.
  const [left, bottom, right, top] = border?.rect ?? paper;
  // The order here is the order of the report, and the import sentence names only the first three.
  return [
    ...(border ? rectProblems("border.rect", border.rect, paper) : []),
    ...rectProblems("region.rect", region.rect, paper),
    ...bandProblems("stretch.x", stretch.x, [left, right]),
    ...bandProblems("stretch.y", stretch.y, [bottom, top]),
    ...fields.flatMap((_, index) => fieldProblems(fields, index, paper)),
    ...(logo ? rectProblems("logo.box", logo.box, paper) : []),
    ...(revisionTable ? revisionTableProblems(revisionTable) : []),
  ];
}

function rectProblems(field: string, rect: Rect4, paper: Rect4): FieldProblem[] {
  const [left, bottom, right, top] = rect;
  // Equal edges are refused too. Returning here keeps a reversed rectangle from being reported a
  // second time as outside the paper.
  if (!(left < right && bottom < top)) {
    return [{ field, message: "must have left below right and bottom below top" }];
  }
  const isInside =
    liesWithin([left, right], [paper[0], paper[2]]) &&
    liesWithin([bottom, top], [paper[1], paper[3]]);
  return isInside ? [] : [{ field, message: "must lie inside the paper" }];
}

function bandProblems(field: string, band: Band, frame: Band): FieldProblem[] {
  return band[0] < band[1] && liesWithin(band, frame)
    ? []
    : [{ field, message: "must run forward and lie inside the border or paper" }];
}

/**
 * The tolerance widens both ends: within 0 to 36, a span from -0.01 to 36.01 passes. It doesn't
 * check that `from` comes before `to`; the callers do.
 */
function liesWithin([from, to]: Band, [low, high]: Band): boolean {
  return from >= low - templateGeometryTolerance && to <= high + templateGeometryTolerance;
}

function fieldProblems(
  fields: readonly TemplateField[],
  index: number,
  paper: Rect4,
): FieldProblem[] {
  const field = fields[index];
  if (!field) return [];
  const place = `fields[${index}]`;
  const problems = rectProblems(`${place}.box`, field.box, paper);
  // The first holder of an id finds itself, so only later ones are reported: for the ids a, b, a,
  // the problem is at `fields[2].id`.
  if (fields.findIndex(({ id }) => id === field.id) < index) {
    problems.push({ field: `${place}.id`, message: "is used by another field" });
  }
  if (isCustomBinding(field.bind) && !field.label?.trim()) {
    problems.push({ field: `${place}.label`, message: "is required for a custom field" });
  }
  return problems;
}

function revisionTableProblems({ header, columns }: TemplateRevisionTable): FieldProblem[] {
  const problems: FieldProblem[] = [];
  if (!(header[0] < header[1])) {
    problems.push({ field: "revisionTable.header", message: "must have bottom below top" });
  }
  // Each column is judged by itself, and one with equal edges has no width and is refused.
  for (const [index, { x0, x1 }] of columns.entries()) {
    if (x0 < x1) continue;
    problems.push({
      field: `revisionTable.columns[${index}]`,
      message: "must have x0 left of x1",
    });
  }
  return problems;
}

// ── Copying ──────────────────────────────────────────────────────────────────

function readTemplate(file: TitleBlockTemplate): TitleBlockTemplate {
  const { designPaper, region, stretch, border, revisionTable, logo } = file;
  const name = file.name.trim();
  // The schema path, version and units are written afresh rather than copied. A blank id counts as
  // missing.
  return newRecord<TitleBlockTemplate>({
    $schema: templateSchemaPath,
    lmtb: templateFileVersion,
    id: file.id?.trim() || newTemplateId(name),
    name,
    units: "inches",
    designPaper: pick(designPaper, ["width", "height"]),
    region: pick(region, ["anchor", "rect"]),
    stretch: pick(stretch, ["x", "y"]),
    lines: file.lines.map((line) => pick(line, ["points", "lineWidth", "closed"])),
    texts: file.texts.map(readText),
    fields: file.fields.map(readField),
    border: border && pick(border, ["rect", "lineWidth"]),
    revisionTable: revisionTable && readRevisionTable(revisionTable),
    logo: logo && pick(logo, ["box"]),
  });
}

function readText(text: TemplateText): TemplateText {
  const copy = pick(text, [
    ...(["text", "x", "y", "height", "align", "vAlign", "bold", "italic"] as const),
    ...(["wrapWidth", "maxWidth", "lineSpacing", "boldParagraphs"] as const),
  ]);
  // A text that is bold throughout needs no list of bold paragraphs, and an empty list says
  // nothing.
  if (copy.bold || copy.boldParagraphs?.length === 0) delete copy.boldParagraphs;
  return copy;
}

/**
 * The border is taken out because `pick` copies lists but passes nested records on as they are; it
 * needs a `pick` of its own.
 */
function readField({ border, ...field }: TemplateField): TemplateField {
  const copy: TemplateField = pick(field, [
    ...(["id", "bind", "height", "box", "label", "scope", "align", "lines"] as const),
    ...(["bold", "italic", "minPt", "fill"] as const),
  ]);
  if (border) copy.border = pick(border, ["sides", "lineWidth"]);
  return copy;
}

function readRevisionTable({
  columns,
  grid,
  lineWidth,
  ...table
}: TemplateRevisionTable): TemplateRevisionTable {
  return {
    ...pick(table, ["header", "rowHeight", "rows", "direction", "height"]),
    columns: columns.map((column) => pick(column, ["bind", "x0", "x1", "align", "label"])),
    ...pick({ grid, lineWidth }, ["grid", "lineWidth"]),
  };
}

/** The fields that have a value, in this order, which must name them all; lists are copied. */
function pick<T extends object, K extends keyof T>(
  record: T,
  keys: readonly K[] & (keyof T extends K ? unknown : { misses: Exclude<keyof T, K> }),
): T {
  // A key that is added to a template type stops its `pick` call from compiling until it is listed
  // there. Null counts as a value and is kept; undefined is left out.
  const present = keys.filter((key) => record[key] !== undefined);
  return Object.fromEntries(present.map((key) => [key, copyOfList(record[key])])) as T;
}

/**
 * Goes down through lists in lists, but a record inside a list stays shared with the source.
 */
function copyOfList(value: unknown): unknown {
  return Array.isArray(value) ? value.map(copyOfList) : value;
}
