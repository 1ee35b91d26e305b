import type { Scene } from "../scene";

/** How the project shows its lengths and reads typed ones. The model itself is always in inches. */
export type DisplayUnits = "ftIn" | "mm";

export const mmPerInch = 25.4;

export const unitOptions: readonly { value: DisplayUnits; label: string }[] = [
  { value: "ftIn", label: "Feet and inches" },
  { value: "mm", label: "Millimeters" },
];

export function displayUnits(scene: Pick<Scene, "sheet">): DisplayUnits {
  return scene.sheet?.titleBlock?.units === "mm" ? "mm" : "ftIn";
}

// ── Lengths as text ──────────────────────────────────────────────────────────

export function formatLength(inches: number, units: DisplayUnits): string {
  return units === "mm" ? `${Math.round(inches * mmPerInch)} mm` : formatFeetInches(inches);
}

/** Feet and inches to the nearest eighth: `12'-6 1/2"`. */
function formatFeetInches(length: number): string {
  // Rounding first lets 11.95" carry over into a full foot.
  const total = Math.round(Math.abs(length) * 8);
  if (total === 0) return '0"';
  const sign = length < 0 ? "-" : "";
  const feet = Math.floor(total / 96);
  const inches = Math.floor((total % 96) / 8);
  const eighths = total % 8;
  const inchText = inchesWithFraction(inches, eighths, feet > 0);
  return feet > 0 ? `${sign}${feet}'-${inchText}"` : `${sign}${inchText}"`;
}

function inchesWithFraction(inches: number, eighths: number, afterFeet: boolean): string {
  if (eighths === 0) return String(inches);
  // "1'-0 1/2"" keeps its zero; half an inch alone is "1/2"".
  const showInches = inches > 0 || afterFeet;
  return showInches ? `${inches} ${eighthsFraction(eighths)}` : eighthsFraction(eighths);
}

/** The reduced fraction of 1 to 7 eighths: 4 gives "1/2". */
function eighthsFraction(eighths: number): string {
  let numerator = eighths;
  let denominator = 8;
  while (numerator % 2 === 0 && denominator > 1) {
    numerator /= 2;
    denominator /= 2;
  }
  return `${numerator}/${denominator}`;
}

/** Heights above the floor and in racks: to the whole inch, and without feet below one foot. */
export function formatWholeInches(length: number, units: DisplayUnits = "ftIn"): string {
  if (units === "mm") return formatLength(length, units);
  const total = Math.round(Math.abs(length));
  const sign = length < 0 && total > 0 ? "-" : "";
  const feet = Math.floor(total / 12);
  const inches = total % 12;
  return feet > 0 ? `${sign}${feet}'-${inches}"` : `${sign}${inches}"`;
}

export function formatArea(squareInches: number, units: DisplayUnits): string {
  if (units === "mm") {
    const squareMetres = (squareInches * mmPerInch * mmPerInch) / 1_000_000;
    return `${squareMetres.toFixed(2)} m²`;
  }
  return `${(squareInches / 144).toFixed(2)} sq ft`;
}

// ── Typed lengths ────────────────────────────────────────────────────────────

const NUMBER = String.raw`\d+(?:\.\d+)?|\.\d+`;
const METRIC = new RegExp(`^(${NUMBER}) ?(mm|cm|m)$`);
const BARE_NUMBER = new RegExp(`^(?:${NUMBER})$`);
const FEET = new RegExp(`^(${NUMBER}) ?(?:'|ft|feet|foot) ?-? ?(.*)$`);
/**
 * Whole inches, a fraction, or both. Between both stands a blank or a hyphen: "11/2" is eleven
 * halves, not one and a half. A hyphen in front of everything would be a sign, and is refused.
 */
const INCHES = new RegExp(
  String.raw`^(?:(${NUMBER})(?:(?: ?- ?| )(\d+/\d+))?|(\d+/\d+)) ?("|inches|inch|in)?$`,
);
const MM_PER_METRIC_UNIT: Record<string, number> = { mm: 1, cm: 10, m: 1000 };

/**
 * Reads a typed length such as `12'-6 1/2"`, `3.81 m` or a bare number, which means feet or
 * millimetres by the project's units. Gives inches, unrounded, or null when it is no length.
 */
export function parseLength(text: string, units: DisplayUnits): number | null {
  const typed = plainMarks(text);
  const inches =
    readMetric(typed) ?? readBareNumber(typed, units) ?? readFeetAndInches(typed) ?? null;
  return inches !== null && Number.isFinite(inches) ? inches : null;
}

/**
 * Typographic marks become ' and ", fractions of one sign "1/2", and blanks single. A comma is a decimal one, but
 * not before three digits: "2,500" may be two and a half, or thousands.
 */
function plainMarks(text: string): string {
  return text
    .toLowerCase()
    .replace(/[¼-¾⅐-⅞]/g, (fraction) => ` ${fraction.normalize("NFKD").replace("⁄", "/")}`)
    .replace(/(\d),(\d{1,2}|\d{4,})(?![\d,])/g, "$1.$2")
    .replace(/[’′‘]/g, "'")
    .replace(/[”″“]/g, '"')
    .replace(/''/g, '"')
    .replace(/\s+/g, " ")
    .trim();
}

function readMetric(typed: string): number | null {
  const match = METRIC.exec(typed);
  if (!match) return null;
  return (Number(match[1]) * (MM_PER_METRIC_UNIT[match[2] ?? ""] ?? 1)) / mmPerInch;
}

function readBareNumber(typed: string, units: DisplayUnits): number | null {
  if (!BARE_NUMBER.test(typed)) return null;
  return units === "mm" ? Number(typed) / mmPerInch : Number(typed) * 12;
}

function readFeetAndInches(typed: string): number | null {
  const feetMatch = FEET.exec(typed);
  if (!feetMatch) return readInches(typed, true);
  const feetInches = Number(feetMatch[1]) * 12;
  const rest = feetMatch[2] ?? "";
  if (rest === "") return feetInches;
  const inches = readInches(rest, false);
  return inches === null ? null : feetInches + inches;
}

function readInches(typed: string, unitRequired: boolean): number | null {
  const match = INCHES.exec(typed);
  if (!match || (unitRequired && match[4] === undefined)) return null;
  const [numerator = 0, denominator = 1] = (match[2] ?? match[3] ?? "0/1").split("/").map(Number);
  if (denominator === 0) return null;
  return Number(match[1] ?? 0) + numerator / denominator;
}

/** What a field says under "Not a length." */
export function lengthHint(units: DisplayUnits): string {
  return units === "mm"
    ? `Type a length like 3810 mm, 3.81 m, or 12'-6".`
    : `Type a length like 12'-6", 12.5, or 3810 mm.`;
}

/**
 * Reads a field that holds inches: as `parseLength`, but without millimetres, a number alone is
 * inches, also one with a fraction. Places left of a wall's middle have a minus, which counts for
 * feet and inches together.
 */
export function parseInchField(text: string, units: DisplayUnits = "ftIn"): number | null {
  const length = text.replace(/^\s*-/, "");
  const bare = units === "mm" ? length : `${length}"`;
  const inches = parseLength(bare, units) ?? parseLength(length, units);
  return inches !== null && length !== text ? 0 - inches : inches;
}

/** Cables and the like are counted in whole units, whatever the room is measured in. */
export type LongUnit = "ft" | "m";

const INCHES_IN: Readonly<Record<LongUnit, number>> = { ft: 12, m: 1000 / mmPerInch };

export function longUnitOf(units: DisplayUnits): LongUnit {
  return units === "mm" ? "m" : "ft";
}

/** Reads a field that counts such units: "25", "25 m" and "82'" alike. */
export function parseLongField(text: string, unit: LongUnit): number | null {
  const length = text.replace(/^\s*-/, "");
  const hasUnit = /\D\s*$/.test(length);
  const inches = parseLength(hasUnit ? length : `${length} ${unit}`, "ftIn");
  if (inches === null) return null;
  return roundHundredths(inches / INCHES_IN[unit]) * (length === text ? 1 : -1);
}

export function feetIn(unit: LongUnit): number {
  return INCHES_IN[unit] / 12;
}

export function roundHundredths(value: number): number {
  return Math.round(value * 100) / 100;
}
