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
