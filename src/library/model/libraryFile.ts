import type { FieldProblem } from "../../foundations/model/files/schemaProblems";
import type {
  AnnotationModulePiece,
  ComponentKind,
  Id,
  ProductPort,
  RackWidth,
  SchematicStandards,
} from "../../foundations/model/scene";

/**
 * Library: what can be bought. Products have jacks and go onto schematics, parts have sizes and go
 * into rooms; the built-in catalogue and the users' own libraries hold both.
 */

/**
 * Library files carry products and parts between installations, and to and from an assistant. The
 * built-in catalogue and the user's own libraries have the same form. Every record may carry
 * fields that this version does not know; they survive reading and writing.
 */
export type LibraryFile = LibraryFileOf<ProductLibraryKind> | LibraryFileOf<PartLibraryKind>;
type ProductLibraryKind = "schematic-products";
type PartLibraryKind = "elevation-parts";
export type LibraryKind = LibraryFile["kind"];
export type LibraryItem = LibraryProductItem | LibraryPartItem;
export type LibraryItemOf<Kind extends LibraryKind> = Kind extends ProductLibraryKind
  ? LibraryProductItem
  : LibraryPartItem;

interface LibraryFileOf<Kind extends ProductLibraryKind | PartLibraryKind> {
  $schema: typeof librarySchemaId;
  lmlib: 2;
  kind: Kind;
  name: string;
  units: "inches";
  items: (Kind extends ProductLibraryKind ? LibraryProductItem : LibraryPartItem)[];
}

/** The face that an elevation or section draws in the place of the plain body. */
interface FaceDrawing {
  moduleView?: "elevation" | "section";
  modulePieces?: AnnotationModulePiece[];
}

/** What tells an item from all others, whatever its id is in another library. */
export interface ItemNames {
  name: string;
  make?: string;
  manufacturer?: string;
  model?: string;
}

/**
 * What the ids of the ports mean: the standards that not every project has from the start. In files a
 * jack with a connector of the user's own has the connector "other".
 */
export interface ItemStandards extends SchematicStandards {
  /** Own connectors, by the ids of their ports */
  ownConnectors: Record<Id, Id>;
}

export interface LibraryProductItem extends FaceDrawing {
  id: Id;
  name: string;
  /** From the main folder down */
  category: string[];
  role: string;
  description?: string;
  manufacturer?: string;
  model?: string;
  rackUnits?: number;
  rackMountable?: boolean;
  rackWidth?: RackWidth;
  widthIn?: number;
  depthIn?: number;
  heightIn?: number;
  /** The part that draws this product on elevations, sections and plans */
  moduleId?: Id;
  ports: ProductPort[];
  standards?: ItemStandards;
}

export interface LibraryPartItem extends FaceDrawing {
  id: Id;
  name: string;
  kind: Exclude<ComponentKind, "ceiling" | "annotation">;
  category?: string[];
  make?: string;
  model?: string;
  widthIn: number;
  depthIn: number;
  heightIn: number;
  rackUnits?: number;
  railSpan?: number;
  /** For a rack: without it, it has no rails */
  rackSeries?: string;
  /** The product that this part draws */
  schematicId?: Id;
  role?: string;
}

export type LibraryValidation =
  { ok: true; file: LibraryFile; convertedFromV1?: true } | { ok: false; errors: LibraryProblem[] };

export interface LibraryProblem extends FieldProblem {
  /** What a user calls the item at fault: its name in quotes, else its place in the file */
  item?: string;
}

export const librarySchemaId = "schemas/lmlib-v2.schema.json";
export const libraryFileExtension = ".lmlib.json";

export function newLibraryFile<Kind extends LibraryKind>(
  kind: Kind,
  name: string,
): Extract<LibraryFile, { kind: Kind }> {
  const file = { $schema: librarySchemaId, lmlib: 2, kind, name, units: "inches", items: [] };
  return file as unknown as Extract<LibraryFile, { kind: Kind }>;
}

export function serializeLibrary(file: LibraryFile): string {
  return `${JSON.stringify(file, null, 2)}\n`;
}

/** "Room A / Rack 1" becomes "Room-A-Rack-1.lmlib.json". */
export function libraryFileName(name: string): string {
  const safe = name
    .trim()
    .replace(/[^A-Za-z0-9._-]+/g, "-")
    .replace(/^-+|-+$/g, "");
  return `${safe || "library"}${libraryFileExtension}`;
}

export function otherLibraryKind(kind: LibraryKind): LibraryKind {
  return kind === "schematic-products" ? "elevation-parts" : "schematic-products";
}
