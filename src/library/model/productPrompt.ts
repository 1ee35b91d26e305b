/*
 * Builds one long text that tells an assistant how to write a library file. The caller supplies
 * only the folders; sizes, roles, signals and connectors are read from tables on each call, and
 * every section returns lines that are joined at the end. Folder paths are first cleaned, made
 * distinct and sorted, then worded either as sentences per main folder or as a plain list. The
 * schema and an example item close the text as JSON.
 */
import librarySchema from "../../../schemas/lmlib-v2.schema.json";
import { compareNames } from "../../foundations/model/text/textRules";
import { connectorsOfFormat } from "../../signals/model/standards/connectorLookups";
import { defaultStandards } from "../../signals/model/standards/defaultStandards";
import { formatsOfSignal } from "../../signals/model/standards/signalLookups";
import { deviceRoles } from "./deviceRoles";
import type { LibraryProductItem } from "./libraryFile";
import { type FolderPath, folderPathKey } from "./libraryFolders";
import { cleanFolderPath } from "./libraryItems";
import { rackUnitInches } from "./parts/rackCatalogue";
import { fileLines, portLines } from "./promptLines";
import { rackSizeOptions } from "./rackSizes";

/**
 * What a user gives to an assistant that is to write a library file for him. Folders, roles,
 * formats and jacks come from the program's own tables, so that it never asks for a file that the
 * import refuses. The standards are the built-in ones: a library outlives the open project.
 */
export function productPrompt(folders: readonly FolderPath[]): string {
  // The request to ask and wait stands first, ahead of all the format rules. Empty strings become
  // blank lines that set the schema and the example apart. The test cuts the example out between
  // "Example item:" and "Write one", so those words and the blank line have to stay.
  return [
    "Before writing the file, ask which folder each product should go in, and wait. The user may pick a folder listed below, create a new folder, or describe a new folder structure. Also ask for the manufacturer if they have one. Then write the file.",
    ...folderSection(folders),
    ...fileLines,
    ...rackSizeSection(),
    ...portLines,
    ...roleSection(),
    'An elevation part may set role to one of those ids. It is the same "Icon" list that a schematic device uses.',
    ...signalSection(),
    ...connectorSection(),
    "Unknown fields are ignored. A validation error names the field that failed.",
    "",
    "JSON Schema:",
    JSON.stringify(librarySchema, null, 2),
    "",
    "Example item:",
    JSON.stringify(exampleItem, null, 2),
    "",
    "Write one complete library file for this one product. Include $schema, lmlib, kind, name, units, and items.",
  ].join("\n");
}

// ── Folders ──────────────────────────────────────────────────────────────────

function folderSection(folders: readonly FolderPath[]): string[] {
  // Without folders the two sentences still appear, with nothing listed under them.
  return [
    "Library folders that exist now. Copy a chosen folder's names exactly, from broad to specific.",
    "There is no People folder.",
    ...promptFolderLines(distinctFolderPaths(folders)),
  ];
}

/** Each path once, without blank names, in order. */
export function distinctFolderPaths(folders: readonly FolderPath[]): FolderPath[] {
  // Cleaning comes before the filter, because a path of blank names has a length until those names
  // are removed.
  const paths = folders.map(cleanFolderPath).filter((path) => path.length > 0);
  // The map is keyed by the path's text, since two arrays with equal names would count as
  // different. Of paths with the same key the last one stays. Sorting compares the keys, so the
  // result does not depend on the order in which the folders came.
  return [...new Map(paths.map((path) => [folderPathKey(path), path]))]
    .sort(([a], [b]) => compareNames(a, b))
    .map(([, path]) => path);
}

/** More folders than this are listed one by one. */
const mostGroupedFolders = 24;

/**
 * Expects paths that distinctFolderPaths has prepared: a path given twice would be named twice,
 * and the order of the lines is that of the input.
 */
export function promptFolderLines(paths: readonly FolderPath[]): string[] {
  // Counts all paths, not main folders: 24 are still grouped, 25 are listed. The list then needs
  // its own sentence about the slash, which the grouped form does without.
  if (paths.length > mostGroupedFolders) {
    return [
      "Each line is one folder. A slash separates names from broad to specific.",
      ...paths.map((path) => path.join(" / ")),
    ];
  }
  // A set keeps the order of first appearance, so the main folders stay sorted as the paths were.
  const mainFolders = new Set(paths.map(([main = ""]) => main));
  return [...mainFolders].flatMap((main) => {
    const group = paths.filter((path) => path[0] === main);
    // A sentence has room for two levels only, so one deeper path switches its whole main folder
    // to full paths. Other main folders keep their sentence: Audio / Loudspeakers / Ceiling does
    // not affect Racks.
    if (group.some((path) => path.length > 2)) return group.map((path) => `- ${path.join(" / ")}`);
    // A path that is only the main folder has no second name and adds nothing: Audio and Audio /
    // DSPs give just "DSPs".
    const inside = group.flatMap((path) => path[1] ?? []);
    // The sentence is the same whether or not the main folder is itself among the paths, as it is
    // named in any case.
    return inside.length > 0 ? `- ${main}, with ${joinWithAnd(inside)} under it.` : `- ${main}.`;
  });
}

/** "A", "A and B", or "A, B, and C" */
function joinWithAnd(names: readonly string[]): string {
  // A single name comes back unchanged, since join puts its separator only between names.
  if (names.length < 3) return names.join(" and ");
  return `${names.slice(0, -1).join(", ")}, and ${names.at(-1)}`;
}

// ── The program's tables ─────────────────────────────────────────────────────

function rackSizeSection(): string[] {
  // The labels come from the table, but the rules below are fixed text by kind of size: none,
  // numbered and fraction. A size of another kind would need a sentence of its own.
  const labels = rackSizeOptions.map(({ label }) => label).join(", ");
  // For 3 RU the rules ask for rackUnits 3 and a heightIn of three times rackUnitInches. A
  // fraction divides the width and never the height, which is why ½ RU still has rackUnits 1.
  return [
    `Rack sizes. 1 RU = ${rackUnitInches} in. None for non-rack items. The sizes are ${labels}.`,
    "None sets rackMountable to false and leaves out rackUnits.",
    `A numbered size sets rackUnits to that count and rackWidth to full; heightIn is the count times ${rackUnitInches}.`,
    `½ RU, ⅓ RU and ¼ RU stay one unit tall: rackUnits 1 and heightIn ${rackUnitInches}, with rackWidth half, third or quarter.`,
  ];
}

function roleSection(): string[] {
  // The role lines follow the table and its order. The badges named as examples and the four
  // sentences after the list are written out, so a role renamed in the table has to be changed
  // here by hand.
  return [
    "Roles. Write the id in parentheses. The badge is the schematic device ID prefix. The first device of that role is badge-1, such as RX-1, TX-1, TxRx-1, DIST-1, SPL-1, and BP-1. The badge is not a JSON field.",
    ...[...deviceRoles.values()].map(
      ({ id, label, badge, description }) => `- ${label} (${id}) badge ${badge}. ${description}`,
    ),
    "Receiver, Transmitter, and Transceiver apply to any signal.",
    "Distribution feeds any signal to many outputs.",
    "Splitter / Combiner splits or combines any signal.",
    "Button Panel is a keypad.",
  ];
}

function signalSection(): string[] {
  // One set of standards serves the classes and both lookups, so the ids in this section belong
  // together.
  const standards = defaultStandards();
  // Formats are indented by two blanks to stand under their signal. The sentence promises the
  // default jack first, which holds only as long as connectorsOfFormat returns the jacks in that
  // order.
  return [
    "Signals and their formats. Write the ids. Each format lists what it also meets and its usual jacks, default first.",
    ...standards.signalClasses.flatMap((signal) => [
      `- signal ${signal.id} (${signal.name})`,
      ...formatsOfSignal(signal.id, standards).map(({ id, label, compatibleWith = [] }) => {
        const jacks = connectorsOfFormat(id, standards).map((connector) => connector.id);
        // An empty list drops its whole clause, so a format without relatives or jacks ends after
        // its label instead of with a dangling "also meets".
        const meets = compatibleWith.length > 0 ? `; also meets ${compatibleWith.join(", ")}` : "";
        const usual = jacks.length > 0 ? `; jacks ${jacks.join(", ")}` : "";
        return `  - format ${id} (${label})${meets}${usual}`;
      }),
    ]),
  ];
}

function connectorSection(): string[] {
  const { connectors } = defaultStandards();
  // Group names are gathered first, in order of first appearance. Connectors of one group need not
  // stand together in the table to share a line.
  const groups = new Set(connectors.map(({ group }) => group));
  return [
    "Connector ids, the physical jacks. Write the id.",
    ...[...groups].map((name) => {
      // Other names are given in the parentheses, apart from the id in front, because only the id
      // may be written into the file.
      const members = connectors
        .filter(({ group }) => group === name)
        .map(({ id, label, aliases = [] }) =>
          aliases.length > 0
            ? `${id} (${label}; also called ${aliases.join(", ")})`
            : `${id} (${label})`,
        );
      return `- ${name}: ${members.join(", ")}`;
    }),
  ];
}

// ── Example ──────────────────────────────────────────────────────────────────

const exampleItem: LibraryProductItem = {
  id: "house-dsp-1",
  name: "House DSP 1",
  category: ["Audio", "DSP", "House"],
  role: "dsp",
  manufacturer: "House",
  model: "DSP-1",
  description: "1 RU DSP with Dante and analog I/O",
  rackUnits: 1,
  rackMountable: true,
  rackWidth: "full",
  widthIn: 19,
  depthIn: 12,
  heightIn: rackUnitInches,
  ports: (
    [
      ["mic-1", "Mic 1", "in", "audio", "analog-audio", "xlr-3-female"],
      ["mic-2", "Mic 2", "in", "audio", "analog-audio", "xlr-3-female"],
      ["line-in-1", "Line In 1", "in", "audio", "analog-audio", "phoenix"],
      ["line-in-2", "Line In 2", "in", "audio", "analog-audio", "phoenix"],
      ["line-in-10", "Line In 10", "in", "audio", "analog-audio", "phoenix"],
      ["aes", "AES3", "bidirectional", "audio", "aes3", "xlr-3-female"],
      ["rs485", "RS485", "bidirectional", "control", "rs485", "phoenix"],
      ["dante", "Dante", "bidirectional", "audio", "dante", "ethercon"],
      ["lan", "LAN", "bidirectional", "network", "ethernet", "rj45"],
      ["spk", "Speaker", "out", "speaker", "speaker", "phoenix"],
      ["power", "AC Power In", "in", "power", "power", "iec-c14"],
    ] as const
  ).map(([id, name, direction, signal, format, connector]) => ({
    ...{ id, name, direction, signal, format, connector },
  })),
};
