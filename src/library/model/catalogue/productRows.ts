import { firstFreeId } from "../../../foundations/model/editing/ids";
import type { Direction, ProductPort, RackWidth } from "../../../foundations/model/scene";
import { slugText } from "../../../foundations/model/text/textRules";
import { defaultFormats } from "../../../signals/model/standards/defaultStandards";
import type { LibraryProductItem } from "../libraryFile";
import { rackUnitInches } from "../parts/rackCatalogue";

/**
 * Reads the form in which the catalogue is written, which says what a data sheet says:
 *
 *   Audio / DSPs / Q-SYS: dsp
 *     qsys-core-8-flex | Core 8 Flex | ½ RU, 8.6 x 11 | Processor with 8 flex channels
 *     qsys-core-24f    | Core 24f    | 1 RU, 19 x 11  | Processor with 24 flex channels
 *       both LAN {A,B}: ethernet rj45
 *       in AC Power In: power iec-c14
 *
 * A heading names folder, manufacturer and role. Below it stand the devices, each with id, model,
 * size and description, and below them the jacks of their rear panel: devices in neighbouring lines
 * share it. An empty line ends the heading.
 *
 * The size is width, depth and height in inches, as the device hangs or stands; that of rack
 * equipment begins with its units, from which the height follows. Projects hold the ids: never
 * change that of a product that was released.
 *
 * A jack is direction, name, format and connector; one whose connector is unknown ends after the
 * format. "{1-8}" stands for eight jacks, as does "{A-H}", and "{L,R}" for two. Jacks stand in the
 * order of the device block: audio, video, digital audio, USB, control, network audio and video,
 * network, speaker, power. Network switches begin with their ports.
 */
export function readProducts(text: string): LibraryProductItem[] {
  return text
    .trim()
    .split(/\n{2,}/)
    .flatMap(readHeading);
}

function readHeading(block: string): LibraryProductItem[] {
  const [title = "", ...lines] = block.split("\n");
  const [, path = "", role = ""] = /^(.+): (\S+)$/.exec(title) ?? unreadable(title);
  const heading = { category: path.split(" / "), role };

  const products: LibraryProductItem[] = [];
  let panel: Panel = { lines: [] };
  for (const line of lines) {
    if (!line.includes(" | ")) {
      panel.lines.push(line);
      continue;
    }
    // A device below jacks begins the next panel.
    if (panel.lines.length > 0) panel = { lines: [] };
    products.push(readDevice(line, heading, panel));
  }
  return products;
}

function readDevice(
  line: string,
  { category, role }: Pick<LibraryProductItem, "category" | "role">,
  panel: Panel,
): LibraryProductItem {
  const [id = "", model = "", size = "", description = ""] = line.trim().split(/ +\| /);
  const make = category.at(-1) ?? "";
  return {
    id,
    name: `${make} ${model}`,
    category,
    role,
    manufacturer: make,
    model,
    description,
    ...readSize(size),
    get ports() {
      return portsOf(panel);
    },
  };
}

// ── Size ─────────────────────────────────────────────────────────────────────

/** Equipment narrower than a rack is one unit high. */
const partWidths = new Map<string, RackWidth>([
  ["½", "half"],
  ["⅓", "third"],
  ["¼", "quarter"],
]);

/** "10.5 x 0.77 x 6.54", "2 RU, 19 x 12" or "½ RU, 8.6 x 11" */
function readSize(size: string): Partial<LibraryProductItem> {
  const [, units, lengths = ""] = /^(?:(\S+) RU, )?([\d. x]+)$/.exec(size) ?? unreadable(size);
  const [widthIn, depthIn, heightIn] = lengths.split(" x ").map(Number);
  if (!units) return { rackMountable: false, widthIn, depthIn, heightIn };

  const rackWidth = partWidths.get(units);
  const rackUnits = rackWidth ? 1 : Number(units);
  return {
    rackMountable: true,
    rackUnits,
    ...(rackWidth && { rackWidth }),
    widthIn,
    depthIn,
    heightIn: rackUnits * rackUnitInches,
  };
}

// ── Jacks ────────────────────────────────────────────────────────────────────

const directions = new Map<string, Direction>([
  ["in", "in"],
  ["out", "out"],
  ["both", "bidirectional"],
]);
const signalOfFormat = new Map(defaultFormats.map(({ id, signalId }) => [id, signalId]));

/** The jacks that neighbouring devices share */
interface Panel {
  lines: string[];
  ports?: ProductPort[];
}

/** Read when first asked for: the program starts sooner without thousands of jacks. */
function portsOf(panel: Panel): ProductPort[] {
  panel.ports ??= readPanel(panel.lines);
  return panel.ports;
}

function readPanel(lines: readonly string[]): ProductPort[] {
  const taken = new Set<string>();
  return lines.flatMap((line) => {
    const [, way = "", names = "", format = "", connector] =
      /^ *(\w+) (.+): (\S+)(?: (\S+))?$/.exec(line) ?? unreadable(line);
    const direction = directions.get(way) ?? unreadable(line);
    const signal = signalOfFormat.get(format) ?? unreadable(line);
    return namesOf(names).map((name) => {
      // Two jacks of a panel may bear one name.
      const id = firstFreeId(slugText(name) || "port", (other) => taken.has(other));
      taken.add(id);
      return { id, name, direction, signal, format, ...(connector && { connector }) };
    });
  });
}

/** "ST {1-2} {L,R}" gives ST 1 L, ST 1 R, ST 2 L and ST 2 R. */
function namesOf(pattern: string): string[] {
  const [braces, choices] = /\{(.+?)\}/.exec(pattern) ?? [];
  if (!braces || !choices) return [pattern];
  return choicesOf(choices).flatMap((choice) => namesOf(pattern.replace(braces, choice)));
}

function choicesOf(choices: string): string[] {
  const [, first, last] = /^(\d+|[A-Z])-(\d+|[A-Z])$/.exec(choices) ?? [];
  if (!first || !last) return choices.split(",");
  if (/\d/.test(first)) return countUp(Number(first), Number(last)).map(String);
  return countUp(first.charCodeAt(0), last.charCodeAt(0)).map((code) => String.fromCharCode(code));
}

function countUp(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, i) => first + i);
}

function unreadable(text: string): never {
  throw new Error(`The catalogue has an unreadable entry: ${text.trim()}`);
}
