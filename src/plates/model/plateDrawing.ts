import { platePixelsPerInch } from "./plateTypes";

/**
 * The drawings of connectors, embedded as text. Each is a front view in millimetres on the common
 * D-size flange, so all of them fit the same box.
 */
const files = import.meta.glob<string>("../../assets/plate-symbols/symbols/*.svg", {
  query: "?raw",
  import: "default",
  eager: true,
});

/** Text of a drawing by the name of its file. */
export const plateSymbolTable: ReadonlyMap<string, string> = new Map(
  Object.entries(files).map(([path, text]) => [
    path.slice(path.lastIndexOf("/") + 1).replace(/\.svg$/, ""),
    text,
  ]),
);

/** The hole in the plate behind every connector. */
export const plateCutoutSymbol = "d-cutout";

/** Markup that draws a connector at the origin of a plate drawing, as large as its box. */
export function plateSymbolSvg(
  symbol: string,
  { width, height, blackShell }: { width: number; height: number; blackShell?: boolean },
): string | undefined {
  const text = plateSymbolTable.get(symbol);
  return text?.replace(/^<\?xml.*?\?>\s*/i, "").replace(/<svg\b[^>]*>/, (root) => {
    const place = `x="0" y="0" width="${width}" height="${height}" overflow="visible"`;
    const shell = blackShell ? "shell-black " : "";
    return root
      .replace(/\s(?:width|height)="[^"]*"/g, "")
      .replace(/\sclass="/, ` class="${shell}`)
      .replace(/>$/, ` ${place}>`);
  });
}

// ── Names beside inserts ─────────────────────────────────────────────────────

interface PlateLabelPosition {
  x: number;
  y: number;
  anchor: "start" | "middle" | "end";
  /** Missing: the letters stand on y. */
  baseline?: "middle";
}

/** Where the name of an insert stands around its turned box. Names are never turned. */
export function plateLabelPosition(
  outline: { left: number; top: number; right: number; bottom: number },
  side: string | undefined,
  size: number,
): PlateLabelPosition {
  const gap = Math.max(4, 0.35 * size);
  const x = (outline.left + outline.right) / 2;
  const y = (outline.top + outline.bottom) / 2;
  switch (side) {
    case "top":
      return { x, y: outline.top - gap, anchor: "middle" };
    case "right":
      return { x: outline.right + gap, y, anchor: "start", baseline: "middle" };
    case "left":
      return { x: outline.left - gap, y, anchor: "end", baseline: "middle" };
    default:
      return { x, y: outline.bottom + size + 2, anchor: "middle" };
  }
}

/** Dashes and gaps of lines that show what lies behind the plate. */
export const plateGuideDash = `${0.15 * platePixelsPerInch} ${0.1 * platePixelsPerInch}`;
