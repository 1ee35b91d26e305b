import { dxfPlaneMatrix, dxfPointAt } from "../../../foundations/model/dxf/dxfGeometry";
import {
  type DxfEntity,
  dxfGroupNumber,
  dxfGroupText,
  dxfHasGroup,
} from "../../../foundations/model/dxf/dxfPairs";
import type { DxfPoint } from "../../../foundations/model/dxf/dxfTables";
import { clamp } from "../../../foundations/model/geometry/clamp";
import {
  applyMatrix2x3,
  type Matrix2x3,
  matrixScale,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import type { TextAlign } from "../../../foundations/model/scene";

export interface DxfText {
  kind: "TEXT" | "ATTRIB" | "MTEXT";
  /** A line feed between paragraphs */
  text: string;
  /** What `align` and `vAlign` name lies here. */
  x: number;
  y: number;
  /** Height of the capitals */
  height: number;
  align: TextAlign;
  /** "bottom" is that of the letters that reach below the line. */
  vAlign: "baseline" | "bottom" | "middle" | "top" | "lastBaseline";
  /** 0 for a text that doesn't wrap */
  wrapWidth: number;
  bold: boolean;
  /** Only when some paragraphs are bold and others are not */
  boldParagraphs?: number[];
  /** Only when it isn't 1 */
  lineSpacing?: number;
  /** Degrees, counter-clockwise */
  rotation: number;
  /** The name of an attribute */
  tag?: string;
  layer: string;
  style: string;
}

const horizontalAligns: readonly TextAlign[] = [
  "left",
  "center",
  "right",
  // Stretched between two points, or in the middle of one
  "center",
  "center",
  "center",
];
const verticalAligns = ["baseline", "bottom", "middle", "top"] as const;
const mtextVerticalAligns = ["top", "middle", "lastBaseline"] as const;

/** Codes of a text that is stretched from its insertion point to its alignment point */
const STRETCHED = [3, 5];
const MIDDLE = 4;

// ── TEXT and ATTRIB ──────────────────────────────────────────────────────────

/** Null for an empty text; an empty attribute still marks a place to fill in. */
export function readDxfText(entity: DxfEntity, outer: Matrix2x3, layer: string): DxfText | null {
  const matrix = multiplyMatrix2x3(outer, dxfPlaneMatrix(entity));
  const isAttribute = entity.type === "ATTRIB";
  const written = entity.groups.find(({ code }) => code === 1)?.value ?? "";
  const text = decodeDxfSpecials(written);
  if (text === "" && !isAttribute) return null;

  const horizontal = dxfGroupNumber(entity, 72);
  const vertical = dxfGroupNumber(entity, isAttribute ? 74 : 73);
  const anchor = textAnchor(entity, horizontal, vertical);
  return {
    kind: isAttribute ? "ATTRIB" : "TEXT",
    text,
    ...applyMatrix2x3(matrix, ...anchor),
    height: dxfGroupNumber(entity, 40) * matrixScale(matrix),
    align: alignIn(matrix, horizontalAligns[horizontal]),
    vAlign: horizontal === MIDDLE ? "middle" : (verticalAligns[vertical] ?? "baseline"),
    wrapWidth: 0,
    bold: isBoldStyle(entity),
    rotation: rotationIn(matrix, dxfGroupNumber(entity, 50)),
    ...(isAttribute && { tag: dxfGroupText(entity, 2) }),
    layer,
    style: styleOf(entity),
  };
}

function textAnchor(entity: DxfEntity, horizontal: number, vertical: number): DxfPoint {
  const start = dxfPointAt(entity, 10);
  if (!dxfHasGroup(entity, 11) || (horizontal === 0 && vertical === 0)) return start;
  const end = dxfPointAt(entity, 11);
  return STRETCHED.includes(horizontal) ? [(start[0] + end[0]) / 2, start[1]] : end;
}

const specialSigns: Readonly<Record<string, string>> = { d: "°", c: "⌀", p: "±", "%": "%" };

/**
 * Signs that CAD writes with two percent signs, and a caret, which it writes with a blank behind it;
 * marks for lines under and over a text go.
 */
function decodeDxfSpecials(text: string): string {
  return text
    .replaceAll("^ ", "^")
    .replace(/%%([dcpuok%])/gi, (_, sign: string) => specialSigns[sign.toLowerCase()] ?? "")
    .trim();
}

// ── MTEXT ────────────────────────────────────────────────────────────────────

/** Null when no paragraph holds a letter. */
export function readMtext(entity: DxfEntity, matrix: Matrix2x3, layer: string): DxfText | null {
  const paragraphs = mtextParagraphs(mtextContent(entity));
  if (paragraphs.length === 0) return null;

  const attachment = clamp(Math.trunc(dxfGroupNumber(entity, 71, 1)), 1, 9) - 1;
  const hasBoldStyle = isBoldStyle(entity);
  const filled = [...paragraphs.keys()].filter((i) => paragraphs[i]?.text !== "");
  const boldParagraphs = filled.filter((i) => hasBoldStyle || paragraphs[i]?.bold);
  const bold = boldParagraphs.length === filled.length;
  const spacing = dxfGroupNumber(entity, 44);
  const scale = matrixScale(matrix);
  return {
    kind: "MTEXT",
    text: paragraphs.map(({ text }) => text).join("\n"),
    ...applyMatrix2x3(matrix, ...dxfPointAt(entity, 10)),
    height: dxfGroupNumber(entity, 40) * scale,
    align: alignIn(matrix, horizontalAligns[attachment % 3]),
    vAlign: mtextVerticalAligns[Math.floor(attachment / 3)] ?? "top",
    wrapWidth: dxfGroupNumber(entity, 41) * scale,
    bold,
    ...(!bold && boldParagraphs.length > 0 && { boldParagraphs }),
    ...(spacing > 0 && Math.abs(spacing - 1) > 0.001 && { lineSpacing: spacing }),
    rotation: rotationIn(matrix, mtextRotation(entity)),
    layer,
    style: styleOf(entity),
  };
}

/** Long texts come in pieces, of which the last has a code of its own. */
function mtextContent({ groups }: DxfEntity): string {
  const pieces = groups.filter(({ code }) => code === 3);
  const last = groups.find(({ code }) => code === 1);
  return [...pieces, ...(last ? [last] : [])].map(({ value }) => value).join("");
}

/** A direction goes before an angle. */
function mtextRotation(entity: DxfEntity): number {
  if (!dxfHasGroup(entity, 11)) return dxfGroupNumber(entity, 50);
  const [x, y] = dxfPointAt(entity, 11);
  return degrees(Math.atan2(y, x));
}

/**
 * The marks of formatted text: the end of a paragraph, a setting up to its semicolon, an escaped
 * letter, a brace round a group; all else is text.
 */
const mtextTokens = /\\P|\\[fFHWQTACcpaS][^;]*;?|\\.|[{}\\]|[^\\{}]+/gs;

interface MtextParagraph {
  text: string;
  /** Most of its letters are. */
  bold: boolean;
}

/** The paragraphs of a formatted text, without empty ones before and after. */
function mtextParagraphs(content: string): MtextParagraph[] {
  const paragraphs: MtextParagraph[] = [];
  const outerBold: boolean[] = [];
  let isBold = false;
  let written = "";
  let letters = { all: 0, bold: 0 };
  const endParagraph = () => {
    paragraphs.push({ text: stripMtextCodes(written), bold: letters.bold * 2 > letters.all });
    written = "";
    letters = { all: 0, bold: 0 };
  };
  for (const [token] of content.matchAll(mtextTokens)) {
    if (token === "\\P") {
      endParagraph();
      continue;
    }
    written += token;
    if (/^\\f/i.test(token)) isBold = /\|b1/i.test(token);
    else if (token === "{") outerBold.push(isBold);
    else if (token === "}") isBold = outerBold.pop() ?? isBold;
    const count = visibleLetters(token);
    letters.all += count;
    if (isBold) letters.bold += count;
  }
  endParagraph();
  const first = paragraphs.findIndex(({ text }) => text !== "");
  const last = paragraphs.findLastIndex(({ text }) => text !== "");
  return first < 0 ? [] : paragraphs.slice(first, last + 1);
}

function visibleLetters(token: string): number {
  if (/^\\[\\{}]$/.test(token)) return 1;
  return /^[\\{}]/.test(token) ? 0 : token.replace(/\s/g, "").length;
}

/** The words of one formatted paragraph */
function stripMtextCodes(text: string): string {
  return decodeDxfSpecials(text.replace(mtextTokens, plainToken));
}

function plainToken(token: string): string {
  if (token === "{" || token === "}") return "";
  if (token === "\\~") return " ";
  if (/^\\[\\{}]$/.test(token)) return token.slice(1);
  // A fraction: what stands above, a sign for the line between, what stands below
  const stack = /^\\S([^^#/]*)[\^#/](.*);$/s.exec(token);
  if (stack) return `${stack[1]}/${stack[2]}`;
  const isSetting = /^\\[fFHWQTACcpa].*;$/s.test(token) || /^\\[LlOoKkNX]$/.test(token);
  return isSetting ? "" : token;
}

// ── Both ─────────────────────────────────────────────────────────────────────

function styleOf(entity: DxfEntity): string {
  return dxfGroupText(entity, 7) || "STANDARD";
}

function isBoldStyle(entity: DxfEntity): boolean {
  return /bold/i.test(styleOf(entity));
}

/** A mirrored text stays readable: it takes the same place, from its other end. */
function rotationIn(matrix: Matrix2x3, rotation: number): number {
  const turn = degrees(Math.atan2(matrix[1], matrix[0]));
  return isMirrored(matrix) ? turn - 180 - rotation : turn + rotation;
}

function alignIn(matrix: Matrix2x3, align: TextAlign = "left"): TextAlign {
  if (align === "center" || !isMirrored(matrix)) return align;
  return align === "left" ? "right" : "left";
}

function isMirrored([a, b, c, d]: Matrix2x3): boolean {
  return a * d - b * c < 0;
}

function degrees(angle: number): number {
  return (angle * 180) / Math.PI;
}
