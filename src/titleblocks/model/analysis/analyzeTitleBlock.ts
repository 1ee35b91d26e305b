/*
 * Turns the text of a DXF drawing into a title block draft: a template, findings for the user and
 * sample values. The drawing is read, refused if it is empty or too large, and brought to inches;
 * then border, region, revision table, fields and logo box are looked for in that order. Texts
 * used by the revision table are kept from the fields, and texts used by either are kept from the
 * logo search and the fixed texts. Positions stay in drawing coordinates until the nearly finished
 * template is moved onto its paper.
 */
import type { TitleBlockTemplate } from "../../../foundations/model/scene";
import type { DxfText } from "../dxf/dxfText";
import { type DxfReadResult, readDxfDrawing, tooLargeText } from "../dxf/readDxfDrawing";
import type { TitleBlockDraft, TitleBlockFinding } from "../titleBlockDraft";
import { templateFileVersion, templateSchemaPath } from "../validateTemplate";
import { placeBlockOnPaper, placeSheetOnPaper } from "./designPaper";
import { drawingInInches } from "./drawingUnits";
import { findFields } from "./fields";
import { findLogoBox } from "./logoBox";
import { fixedText, isTurned, type PlacedText, placeTexts } from "./placedTexts";
import { rectHolds } from "./rectangles";
import { findRegion } from "./region";
import { findRevisionTable, takeRevisionGrid } from "./revisionTable";
import { findRules } from "./rules";
import { findBorder, findFrames } from "./sheetFrames";
import { findStretchBands } from "./stretchBands";
import { boundsOfLines, templateLines, withoutPaperEdge } from "./templateLines";
import { movedTemplate } from "./templateMove";

/** Fails with a sentence for the user. */
export function importTitleBlockDxf(text: string, name: string): TitleBlockDraft {
  const drawing = readDxfDrawing(text);
  if (drawing.lines.length === 0) {
    throw new Error(
      "No lines were found in this DXF. Check that the title block is not on a frozen or off layer.",
    );
  }
  // Checked before the analysis, so that its searches work on a bounded number of texts, letters
  // and points.
  if (isTooLarge(drawing)) throw new Error(tooLargeText);
  const draft = analyzeTitleBlock(drawing, name);
  const [width, height] = drawnSize(draft.template);
  // Measured on the template because its lengths are in inches by now. A block drawn 36,000 mm
  // wide comes out at 1,417 inches and is refused; exactly 100 inches still passes.
  if (Math.max(width, height) > LARGEST_SHEET) {
    const size = `${Math.round(width)} × ${Math.round(height)} inches`;
    throw new Error(`This drawing measures ${size}. Scale it to the size of its sheet first.`);
  }
  return draft;
}

/** In inches. Title blocks in a model stand there as large as the building. */
const LARGEST_SHEET = 100;

/**
 * The border counts when there is one, since the region covers only the title block within it.
 */
function drawnSize({ border, region }: TitleBlockTemplate): [width: number, height: number] {
  const [left, bottom, right, top] = border?.rect ?? region.rect;
  return [right - left, top - bottom];
}

/** Several times what a template may hold; the user can still delete what is too much. */
const MOST_TEXTS = 5_000;
const MOST_LETTERS = 200_000;
/**
 * Limits the points of all lines together and, separately, the number of logo marks, whatever
 * number of points each mark has.
 */
const MOST_POINTS = 50_000;

/**
 * Passing one limit is enough to refuse the drawing. A count equal to its limit is accepted: 5,000
 * texts are read, 5,001 are not.
 */
function isTooLarge({ lines, texts, attribs, logoMarks }: DxfReadResult): boolean {
  const written = [...texts, ...attribs];
  return (
    written.length > MOST_TEXTS ||
    written.reduce((count, { text }) => count + text.length, 0) > MOST_LETTERS ||
    lines.reduce((count, { points }) => count + points.length, 0) > MOST_POINTS ||
    logoMarks.length > MOST_POINTS
  );
}

/** Turns a drawn title block into a template; what had to be guessed is told in the findings. */
function analyzeTitleBlock(read: DxfReadResult, name: string): TitleBlockDraft {
  // The later steps append to this same array, so what was found out about the units comes first.
  const { drawing: whole, findings } = drawingInInches(read);
  const drawing = withoutPaperEdge(whole);
  findings.push(...readingNotes(read));

  const rules = findRules(drawing.lines);
  const extents = boundsOfLines(drawing.lines);
  const border = findBorder(findFrames(rules, extents), [...drawing.texts, ...drawing.attribs]);
  // Without a border the extents of the lines stand in for the sheet, so the logo search and the
  // fixed texts have a rectangle either way.
  const sheet = border?.rect ?? extents;
  const place = (texts: readonly DxfText[]) => placeTexts(texts, rules, extents);
  const [texts, attributes] = [place(drawing.texts), place(drawing.attribs)];
  const region = findRegion({ border, extents, rules, texts: [...texts, ...attributes] });

  const revisions = findRevisionTable({ region: region.rect, rules, texts, attributes });
  findings.push(...(revisions?.findings ?? []));
  // Compares by object identity, so the texts must be placed once and shared by all steps. Without
  // a revision table the lookup gives undefined and every text counts as left.
  const isLeft = (text: PlacedText) => !revisions?.used.has(text);
  const form = findFields({
    region: region.rect,
    attributes: attributes.filter(isLeft),
    texts: texts.filter(isLeft),
  });
  findings.push(...form.findings);

  // Attributes are not among these words: one that reached neither the revision table nor a field
  // does not become fixed text.
  const words = texts.filter((text) => isLeft(text) && !form.used.has(text));
  const logoBox = findLogoBox({ marks: drawing.logoMarks, rules, extents: sheet, texts: words });
  if (logoBox) {
    findings.push({
      level: "note",
      text: "Found the logo artwork and made its box the logo box. The artwork is not imported; upload the logo in Lumora.",
    });
  }
  findings.push(...turnedTextFindings(words));
  // A text whose centre lies outside the drawn lines is dropped here. The finding about turned
  // texts is made before this filter, so it counts such texts too.
  const fixedTexts = words
    .filter(({ centre }) => rectHolds(extents, centre))
    .map((text) => fixedText(text, sheet));

  const allLines = templateLines(drawing.lines, border?.rect);
  // Table and lines come from one call and belong together: once a table is found, the template
  // takes the lines returned here in place of allLines.
  const { table, lines } = revisions
    ? takeRevisionGrid(revisions.table, allLines, rules)
    : { table: undefined, lines: allLines };

  // Both ways get the extents of all lines, not the border, so that lines outside the border count
  // too. With a border from x = 100 to 134, centred on paper 36 wide, dx is (36 − 34) / 2 − 100 =
  // −99.
  const { paper, dx, dy, finding } = border
    ? placeSheetOnPaper(extents, drawing.limits)
    : placeBlockOnPaper(extents, region.anchor);
  findings.push(finding, regionNote(region.anchor));

  // Still in drawing coordinates. The zero stretch only fills the type until the move is done.
  // Border, revision table and logo are spread in so that their keys are absent when nothing was
  // found.
  const drawn: TitleBlockTemplate = {
    $schema: templateSchemaPath,
    lmtb: templateFileVersion,
    id: "",
    name: name.trim() || "Imported title block",
    units: "inches",
    designPaper: paper,
    ...(border && { border }),
    region,
    stretch: { x: [0, 0], y: [0, 0] },
    lines,
    texts: fixedTexts,
    fields: form.fields,
    ...(table && { revisionTable: table }),
    ...(logoBox && { logo: { box: logoBox } }),
  };
  // The move comes before the stretch bands are computed, because the bands must be in the same
  // coordinates as the template that carries them.
  const template = movedTemplate(drawn, dx, dy);
  return {
    template: { ...template, stretch: findStretchBands(template) },
    findings,
    samples: form.samples,
    source: "dxf",
  };
}

// ── Findings ─────────────────────────────────────────────────────────────────

function readingNotes({ paperSpace, skippedLayers, ignored }: DxfReadResult): TitleBlockFinding[] {
  const notes: string[] = [];
  if (paperSpace) notes.push("Read from the paper space layout.");
  if (skippedLayers.length > 0) {
    notes.push(`Left out frozen or hidden layers: ${skippedLayers.join(", ")}.`);
  }
  if (ignored.size > 0) {
    const types = [...ignored].map(([type, count]) => `${type} ×${count}`).join(", ");
    notes.push(`Left out shapes Lumora does not draw: ${types}.`);
  }
  return notes.map((text) => ({ level: "note", text }));
}

function turnedTextFindings(texts: readonly PlacedText[]): TitleBlockFinding[] {
  // However many texts are turned, they share one finding, which quotes the start of the first.
  const turned = texts.filter(isTurned);
  const [first] = turned;
  if (!first) return [];
  const subject = turned.length === 1 ? "text is" : "texts are";
  const text = `${turned.length} turned ${subject} drawn level, such as “${first.text.slice(0, 30)}”.`;
  return [{ level: "check", text }];
}

function regionNote(anchor: TitleBlockTemplate["region"]["anchor"]): TitleBlockFinding {
  const text =
    anchor === "bottom-right"
      ? "Found a title block in the bottom-right corner."
      : `Found a title block strip along the ${anchor} edge.`;
  return { level: "note", text };
}
