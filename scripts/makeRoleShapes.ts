/**
 * Reads the icons that picture the roles of devices out of the icon set lucide-react and writes
 * the table of lines with which drawings show them, and the set's licence beside it. Run by hand
 * when the set changes or `roleIcons.tsx` names another icon:
 *
 *   npx tsx scripts/makeRoleShapes.ts
 */
import { execFileSync } from "node:child_process";
import { copyFileSync, readFileSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { drawSvgPath, grayscale } from "pdf-lib";

const iconNames = [
  ...["antenna", "arrow-left-right", "box", "cpu", "laptop", "layout-grid", "log-in", "log-out"],
  ...["merge", "monitor", "network", "projector", "router", "shuffle", "sliders-vertical"],
  ...["speaker", "split", "wifi"],
];

/** The set draws its icons with lines this wide. */
const LINE_WIDTH = 2;

/** The steps of a path as the PDF library writes them, and as SVG does. */
const pathLetters: Record<string, string> = { m: "M", l: "L", c: "C", v: "Q", h: "Z" };

type IconElement = [kind: string, attributes: Record<string, string>];

const licenceFile = fromRoot("node_modules/lucide-react/LICENSE");
const tableFile = fromRoot("src/schematic/views/drawing/roleShapes.ts");

const icons = await Promise.all(iconNames.map(readIcon));
writeFileSync(tableFile, tableSource());
const formatter = fromRoot("node_modules/@biomejs/biome/bin/biome");
execFileSync(process.execPath, [formatter, "format", "--write", tableFile]);
copyFileSync(licenceFile, fromRoot("src/schematic/views/drawing/roleShapes.license.txt"));

function fromRoot(path: string): string {
  return fileURLToPath(new URL(`../${path}`, import.meta.url));
}

async function readIcon(name: string): Promise<{ component: string; shape: string[] }> {
  const icon = await import(`lucide-react/icons/${name}`);
  const elements: IconElement[] = icon.__iconData.node;
  const paths = elements.map((element) => absolutePath(pathOf(element)));
  return { component: icon.default.displayName, shape: joinApart(paths) };
}

function pathOf([kind, attributes]: IconElement): string {
  const number = (name: string) => Number(attributes[name]);
  switch (kind) {
    case "path":
      return `${attributes.d}`;
    case "polyline":
      return `M${attributes.points}`;
    case "line":
      return `M${attributes.x1} ${attributes.y1}L${attributes.x2} ${attributes.y2}`;
    case "circle": {
      const r = number("r");
      const half = `a${r} ${r} 0 0 1`;
      return `M${number("cx") - r} ${attributes.cy}${half} ${2 * r} 0${half} ${-2 * r} 0z`;
    }
    case "rect": {
      const r = number("rx");
      const across = number("width") - 2 * r;
      const down = number("height") - 2 * r;
      const corner = (x: number, y: number) => `a${r} ${r} 0 0 1 ${x} ${y}`;
      return [
        `M${number("x") + r} ${attributes.y}`,
        `h${across}${corner(r, r)}v${down}${corner(-r, r)}`,
        `h${-across}${corner(-r, -r)}v${-down}${corner(r, -r)}z`,
      ].join("");
    }
    default:
      throw new Error(`No path is known for <${kind}>`);
  }
}

/** PDF knows neither relative steps nor arcs: its library turns them into points and curves. */
function absolutePath(d: string): string {
  const look = { color: undefined, borderColor: grayscale(0), borderWidth: LINE_WIDTH };
  const steps = drawSvgPath(d, { x: 0, y: 0, scale: 1, ...look }).map((step) => {
    const words = String(step).split(" ");
    const letter = pathLetters[words.pop() ?? ""];
    return letter ? letter + words.map((word) => Number(Number(word).toFixed(3))).join(" ") : "";
  });
  const path = steps.join("");
  if (/NaN|-/.test(path)) throw new Error(`A drawing cannot place ${path}`);
  return path;
}

/**
 * Joins lines that stand apart into one path: the fewer there are, the quicker a drawing moves.
 * Lines that touch stay paths of their own: in a faint colour, their crossings are darker.
 */
function joinApart(paths: readonly string[]): string[] {
  const groups: string[][] = [];
  for (const path of paths) {
    const group = groups.find((others) => others.every((other) => standApart(path, other)));
    if (group) group.push(path);
    else groups.push([path]);
  }
  return groups.map((group) => group.join(""));
}

function standApart(one: string, other: string): boolean {
  return [0, 1].some((axis) => {
    const a = along(axis, one);
    const b = along(axis, other);
    const gap = Math.max(Math.min(...a) - Math.max(...b), Math.min(...b) - Math.max(...a));
    return gap > LINE_WIDTH;
  });
}

function along(axis: number, path: string): number[] {
  return (path.match(/[\d.]+/g) ?? []).map(Number).filter((_, i) => i % 2 === axis);
}

function tableSource(): string {
  const copyright = readFileSync(licenceFile, "utf8").match(/^Copyright.*/m)?.[0];
  return `// Written by scripts/makeRoleShapes.ts from the icon set lucide-react. Do not edit.
// ${copyright}. Licences: see roleShapes.license.txt.
import { ${icons.map(({ component }) => component).join(", ")} } from "lucide-react";
import type { ButtonIcon } from "../../../foundations/views/controls/buttons";

/**
 * The lines of each icon that pictures a role, in a box of 24 by 24. All points are absolute pairs
 * "x y", so that a drawing can place and scale them.
 */
export const roleShapes: ReadonlyMap<ButtonIcon, readonly string[]> = new Map([
${icons.map(({ component, shape }) => `[${component}, ${JSON.stringify(shape)}],`).join("\n")}
]);
`;
}
