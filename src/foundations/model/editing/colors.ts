import { clamp } from "../geometry/clamp";

/** Channels from 0 to 255; an `a` of 255 is opaque. */
interface Rgb {
  r: number;
  g: number;
  b: number;
}
interface Rgba extends Rgb {
  a: number;
}
/** Hue in degrees from 0 to below 360; saturation and value from 0 to 1. */
export interface Hsv {
  h: number;
  s: number;
  v: number;
}
/** What a colour field edits: "#rrggbb" in lower case, and an opacity from 0 to 1. */
export interface ColorAlpha {
  color: string;
  alpha: number;
}

/** Stands for colours that cannot be read. */
export const fallbackColor = "#111827";

// ── Reading colour texts ─────────────────────────────────────────────────────

const CSS_RGB = /^rgba?\(\s*([\d.]+)\s*,\s*([\d.]+)\s*,\s*([\d.]+)\s*(?:,\s*([\d.]+)(%?)\s*)?\)$/i;

/** Reads what users type and paste: #rgb, #rgba, #rrggbb, #rrggbbaa, rgb(), rgba(), transparent. */
export function parseCssColor(value: unknown): Rgba | null {
  const text = String(value ?? "").trim();
  if (text.toLowerCase() === "transparent") return { r: 0, g: 0, b: 0, a: 0 };
  const hex = readHex(text, [3, 4, 6, 8]);
  if (hex) return hex;
  const channels = readChannels(CSS_RGB.exec(text));
  if (!channels || !Number.isFinite(channels.alpha)) return null;
  return { ...channels.rgb, a: clampByte(channels.alpha * 255) };
}

const SHAPE_RGB = /^rgba?\(\s*([\d.]+)[\s,]+([\d.]+)[\s,]+([\d.]+)(?:[\s,/]+([\d.]+)(%?))?\s*\)$/;

/**
 * Reads the colour of a drawn shape for vector output. Also takes blanks and a slash between the
 * channels; "none" and "transparent" are no colour at all.
 */
export function parseShapeColor(
  value: string | undefined | null,
): { hex: string; alpha: number } | null {
  const text = (value ?? "").trim().toLowerCase();
  const hex = readHex(text, [3, 6, 8]);
  if (hex) return { hex: rgbToHex(hex), alpha: hex.a / 255 };
  const channels = readChannels(SHAPE_RGB.exec(text));
  if (!channels) return null;
  const alpha = Number.isFinite(channels.alpha) ? Math.min(1, channels.alpha) : 1;
  return { hex: rgbToHex(channels.rgb), alpha };
}

function readHex(text: string, lengths: readonly number[]): Rgba | null {
  const digits = /^#([0-9a-f]+)$/i.exec(text)?.[1] ?? "";
  if (!lengths.includes(digits.length)) return null;
  const pairs = digits.length < 6 ? Array.from(digits, (d) => d + d) : digits.match(/../g);
  const [r = 0, g = 0, b = 0, a = 255] = (pairs ?? []).map((pair) => Number.parseInt(pair, 16));
  return { r, g, b, a };
}

function readChannels(match: RegExpExecArray | null): { rgb: Rgb; alpha: number } | null {
  if (!match) return null;
  const [, red, green, blue, opacity, percent] = match;
  const [r, g, b] = [Number(red), Number(green), Number(blue)];
  if (![r, g, b].every(Number.isFinite)) return null;
  const alpha = opacity === undefined ? 1 : Number(opacity) / (percent ? 100 : 1);
  return { rgb: { r: clampByte(r), g: clampByte(g), b: clampByte(b) }, alpha };
}

/** Reads a typed colour; the "#" may be missing. `opaque` drops its opacity. */
export function parseColorText(
  value: unknown,
  { opaque = false }: { opaque?: boolean } = {},
): ColorAlpha | null {
  const text = String(value ?? "").trim();
  const rgba = parseCssColor(/^[0-9a-f]{3,8}$/i.test(text) ? `#${text}` : text);
  return rgba && rgbaToColorAlpha(rgba, opaque);
}

/** Exactly six digits, with or without "#". */
export function hexToRgb(text: string): Rgb | null {
  const digits = text.trim().replace(/^#/, "");
  const rgba = readHex(`#${digits}`, [6]);
  return rgba && { r: rgba.r, g: rgba.g, b: rgba.b };
}

// ── Writing colour texts ─────────────────────────────────────────────────────

function clampByte(value: number): number {
  return clamp(Math.round(value), 0, 255);
}

function hexByte(value: number): string {
  return clampByte(value).toString(16).padStart(2, "0");
}

export function rgbToHex({ r, g, b }: Rgb): string {
  return `#${hexByte(r)}${hexByte(g)}${hexByte(b)}`;
}

function rgbaToColorAlpha(rgba: Rgba, opaque = false): ColorAlpha {
  return { color: rgbToHex(rgba), alpha: opaque ? 1 : rgba.a / 255 };
}

/** "#rrggbb", or "#rrggbbaa" when the colour is not opaque; empty when it cannot be read. */
export function colorToHex(color: string, alpha = 1): string {
  const rgba = parseCssColor(color);
  if (!rgba) return "";
  const opacity = clampByte(alpha * 255);
  return opacity === 255 ? rgbToHex(rgba) : rgbToHex(rgba) + hexByte(opacity);
}

/** The CSS form "rgba(r,g,b,alpha)" of a six-digit colour; other texts stay as they are. */
function hexToRgba(color: string, alpha: number): string {
  const rgb = hexToRgb(color);
  return rgb ? `rgba(${rgb.r},${rgb.g},${rgb.b},${alpha})` : color;
}

/** As `hexToRgba`, but an opaque colour keeps its text. */
export function colorWithOpacity(color: string, opacity?: number): string {
  return opacity !== undefined && opacity < 0.999 ? hexToRgba(color, opacity) : color;
}

// ── Colour values ────────────────────────────────────────────────────────────

export function normalizeColorAlpha(color: string, alpha: number): ColorAlpha {
  return {
    color: parseColorText(color)?.color ?? fallbackColor,
    alpha: clamp(alpha, 0, 1),
  };
}

/** Opacities that are stored as the same byte are the same. */
export function sameColorAlpha(a: ColorAlpha, b: ColorAlpha, ignoreAlpha = false): boolean {
  if (a.color.toLowerCase() !== b.color.toLowerCase()) return false;
  return ignoreAlpha || clampByte(a.alpha * 255) === clampByte(b.alpha * 255);
}

export function alphaToPercent(alpha: number): number {
  return Math.round(clamp(alpha, 0, 1) * 100);
}

export function percentToAlpha(percent: number): number {
  return clamp(percent, 0, 100) / 100;
}

// ── Hue, saturation, value ───────────────────────────────────────────────────

export function rgbToHsv(rgb: Rgb): Hsv {
  const [r, g, b] = [rgb.r / 255, rgb.g / 255, rgb.b / 255];
  const max = Math.max(r, g, b);
  const range = max - Math.min(r, g, b);
  const s = max === 0 ? 0 : range / max;
  if (range === 0) return { h: 0, s, v: max };
  let sextant = (r - g) / range + 4;
  if (max === r) sextant = ((g - b) / range) % 6;
  else if (max === g) sextant = (b - r) / range + 2;
  return { h: sextant < 0 ? sextant * 60 + 360 : sextant * 60, s, v: max };
}

export function hsvToRgb({ h, s, v }: Hsv): Rgb {
  const strongest = v * s;
  const sextant = h / 60;
  const middle = strongest * (1 - Math.abs((sextant % 2) - 1));
  const channel = (value: number) => Math.round((value + v - strongest) * 255);
  const [c, x, o] = [channel(strongest), channel(middle), channel(0)];
  if (sextant < 1) return { r: c, g: x, b: o };
  if (sextant < 2) return { r: x, g: c, b: o };
  if (sextant < 3) return { r: o, g: c, b: x };
  if (sextant < 4) return { r: o, g: x, b: c };
  if (sextant < 5) return { r: x, g: o, b: c };
  return { r: c, g: o, b: x };
}
