import type { Box } from "../../../foundations/model/geometry/boxes";
import type { UvBounds, UvPoint } from "../../../foundations/model/scene";

/**
 * Writes a drawing as an ASCII DXF file in inches. The file is of the AutoCAD 2007 format, whose
 * texts are UTF-8. Every record needs a handle of its own and the handle of its owner, or readers
 * offer to repair the file.
 */

interface DxfText {
  /** Both ends of its baseline */
  from: UvPoint;
  to: UvPoint;
  /** Of the capitals */
  height: number;
  /** Degrees, counter-clockwise */
  rotation: number;
  /** One line */
  value: string;
}

interface DxfArc {
  center: UvPoint;
  radius: number;
  /** Degrees; the arc runs counter-clockwise from start to end. */
  start: number;
  end: number;
}

const FIT_BETWEEN_POINTS = 5;
/** How much narrower the drawing font is: for readers that don't fit a text themselves. */
const ARIAL_NARROWING = 0.87;

export class DxfWriter {
  /** The entities of each layer. A file lists them layer by layer. */
  private readonly layers = new Map<string, { color: number; entities: string[] }>();
  private activeLayer = "0";
  private nextHandle = FIRST_FREE_HANDLE;

  addLayer(name: string, color: number): void {
    if (!this.layers.has(name)) this.layers.set(name, { color, entities: [] });
  }

  /** All that is written from now on goes to this layer, which was added before. */
  useLayer(name: string): void {
    this.activeLayer = name;
  }

  line(from: UvPoint, to: UvPoint): void {
    this.write("LINE", "AcDbLine", [...point(10, from), ...point(11, to)]);
  }

  rect({ x, y, w, h }: Box): void {
    const corners = [
      { u: x, v: y },
      { u: x, v: y + h },
      { u: x + w, v: y + h },
      { u: x + w, v: y },
    ];
    const vertices = corners.flatMap(({ u, v }) => [real(10, u), real(20, v)]);
    const isClosed = pair(70, 1);
    this.write("LWPOLYLINE", "AcDbPolyline", [pair(90, corners.length), isClosed, ...vertices]);
  }

  arc({ center, radius, start, end }: DxfArc): void {
    const circle = [...point(10, center), real(40, radius)];
    const angles = [pair(100, "AcDbArc"), real(50, start), real(51, end)];
    this.write("ARC", "AcDbCircle", [...circle, ...angles]);
  }

  text({ from, to, height, rotation, value }: DxfText): void {
    this.write("TEXT", "AcDbText", [
      ...point(10, from),
      real(40, height),
      pair(1, plainText(value)),
      real(50, rotation),
      real(41, ARIAL_NARROWING),
      pair(72, FIT_BETWEEN_POINTS),
      ...point(11, to),
      pair(100, "AcDbText"),
    ]);
  }

  private write(type: string, subclass: string, groups: readonly string[]): void {
    const layer = this.layers.get(this.activeLayer);
    if (!layer) throw new Error(`Unknown layer: ${this.activeLayer}`);
    const head = [...record(type, this.newHandle(), MODEL_SPACE), pair(100, "AcDbEntity")];
    layer.entities.push(...head, pair(8, this.activeLayer), pair(100, subclass), ...groups);
  }

  private newHandle(): number {
    return this.nextHandle++;
  }

  /** The finished file. `view` is what a reader shows first. */
  fileText(view: UvBounds): string {
    const layers = [...this.layers].map(([name, { color }]) =>
      layerRecord(name, color, this.newHandle()),
    );
    const entities = [...this.layers.values()].flatMap((layer) => layer.entities);
    return [
      ...section("HEADER", header(view, this.nextHandle)),
      ...section("TABLES", tables(view, layers)),
      ...section("BLOCKS", blocks()),
      ...section("ENTITIES", entities),
      ...section("OBJECTS", objects()),
      pair(0, "EOF"),
    ].join("");
  }
}

// ── Groups: a code on one line, its value on the next ────────────────────────

function pair(code: number, value: string | number): string {
  return `${code}\n${value}\n`;
}

/** Millionths of an inch are enough, and exponents are not allowed. */
function real(code: number, value: number): string {
  const digits = value.toFixed(6).replace(/0+$/, "");
  return pair(code, digits.endsWith(".") ? `${digits}0` : digits);
}

function point(code: number, { u, v }: UvPoint): string[] {
  return [real(code, u), real(code + 10, v), real(code + 20, 0)];
}

/**
 * A line break within a value would shift all that follows it. What readers take for a code is
 * written so that they show it as it stands: %%d is their degree sign, ^R a control letter, and
 * \U+0042 a B.
 */
function plainText(value: string): string {
  const line = value
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must not get through
    .replace(/[\u0000-\u001f\u007f\u0085\u2028\u2029]/g, " ")
    .replace(/%%+/g, (signs) => "%%%".repeat(signs.length))
    .replaceAll("^", "^ ")
    .replace(/\\(?=[UM]\+)/gi, "\\U+005C");
  return line || " ";
}

const hex = (handle: number) => handle.toString(16).toUpperCase();

function record(type: string, handle: number, owner: number): string[] {
  return [pair(0, type), pair(5, hex(handle)), pair(330, hex(owner))];
}

function section(name: string, groups: readonly string[]): string[] {
  return [pair(0, "SECTION"), pair(2, name), ...groups, pair(0, "ENDSEC")];
}

// ── What every file holds ────────────────────────────────────────────────────

const NO_OWNER = 0;
const MODEL_SPACE = 0x1a;
const PAPER_SPACE = 0x1b;
const ROOT_DICTIONARY = 0x30;
const GROUP_DICTIONARY = 0x31;
const FIRST_FREE_HANDLE = 0x100;

function header({ minU, minV, maxU, maxV }: UvBounds, handleSeed: number): string[] {
  return [
    ...variable("$ACADVER", pair(1, "AC1021")),
    // Some readers look for the version's UTF-8 only in files that name a code page too.
    ...variable("$DWGCODEPAGE", pair(3, "ANSI_1252")),
    ...variable("$HANDSEED", pair(5, hex(handleSeed))),
    ...variable("$INSUNITS", pair(70, 1)),
    ...variable("$EXTMIN", ...point(10, { u: minU, v: minV })),
    ...variable("$EXTMAX", ...point(10, { u: maxU, v: maxV })),
  ];
}

function variable(name: string, ...value: string[]): string[] {
  return [pair(9, name), ...value];
}

function tables(view: UvBounds, layers: readonly string[][]): string[] {
  return [
    ...table("VPORT", [activeView(view)]),
    ...table("LTYPE", [
      lineType("ByBlock", 0x10),
      lineType("ByLayer", 0x11),
      lineType("CONTINUOUS", 0x12, { description: "Solid line" }),
      lineType("DASHED", 0x13, { description: "__ __ __", dashes: [0.5, -0.25] }),
      lineType("DOTTED", 0x14, { description: ". . .", dashes: [0, -0.25] }),
    ]),
    ...table("LAYER", [layerRecord("0", 7, 0x15), ...layers]),
    ...table("STYLE", [textStyle()]),
    ...table("VIEW", []),
    ...table("UCS", []),
    ...table("APPID", [[...tableRecord("APPID", "ACAD", 0x17), pair(70, 0)]]),
    ...table("DIMSTYLE", [dimensionStyle()]),
    ...table("BLOCK_RECORD", [
      tableRecord("BLOCK_RECORD", "*Model_Space", MODEL_SPACE),
      tableRecord("BLOCK_RECORD", "*Paper_Space", PAPER_SPACE),
    ]),
  ];
}

/** The handle of each table, and the class of its records */
const tableTypes = {
  VPORT: { handle: 0x1, recordClass: "AcDbViewportTableRecord" },
  LTYPE: { handle: 0x2, recordClass: "AcDbLinetypeTableRecord" },
  LAYER: { handle: 0x3, recordClass: "AcDbLayerTableRecord" },
  STYLE: { handle: 0x4, recordClass: "AcDbTextStyleTableRecord" },
  VIEW: { handle: 0x5, recordClass: "AcDbViewTableRecord" },
  UCS: { handle: 0x6, recordClass: "AcDbUCSTableRecord" },
  APPID: { handle: 0x7, recordClass: "AcDbRegAppTableRecord" },
  DIMSTYLE: { handle: 0x8, recordClass: "AcDbDimStyleTableRecord" },
  BLOCK_RECORD: { handle: 0x9, recordClass: "AcDbBlockTableRecord" },
} as const;
type TableName = keyof typeof tableTypes;

function table(name: TableName, records: readonly string[][]): string[] {
  return [
    pair(0, "TABLE"),
    pair(2, name),
    pair(5, hex(tableTypes[name].handle)),
    pair(330, NO_OWNER),
    pair(100, "AcDbSymbolTable"),
    pair(70, records.length),
    ...(name === "DIMSTYLE" ? [pair(100, "AcDbDimStyleTable"), pair(71, 0)] : []),
    ...records.flat(),
    pair(0, "ENDTAB"),
  ];
}

/** The beginning that all records of tables have */
function tableRecord(table: TableName, name: string, handle: number): string[] {
  const { handle: owner, recordClass } = tableTypes[table];
  return [
    ...record(table, handle, owner),
    pair(100, "AcDbSymbolTableRecord"),
    pair(100, recordClass),
    pair(2, name),
  ];
}

function layerRecord(name: string, color: number, handle: number): string[] {
  const head = tableRecord("LAYER", name, handle);
  return [...head, pair(70, 0), pair(62, color), pair(6, "CONTINUOUS")];
}

interface LineTypeLook {
  description?: string;
  /** Lengths of lines, and of the gaps between them as negative numbers */
  dashes?: readonly number[];
}

function lineType(
  name: string,
  handle: number,
  { description = "", dashes = [] }: LineTypeLook = {},
): string[] {
  const length = dashes.reduce((sum, dash) => sum + Math.abs(dash), 0);
  return [
    ...tableRecord("LTYPE", name, handle),
    pair(70, 0),
    pair(3, description),
    pair(72, 65),
    pair(73, dashes.length),
    real(40, length),
    ...dashes.flatMap((dash) => [real(49, dash), pair(74, 0)]),
  ];
}

function textStyle(): string[] {
  return [
    ...tableRecord("STYLE", "Standard", 0x16),
    pair(70, 0),
    real(40, 0),
    real(41, 1),
    real(50, 0),
    pair(71, 0),
    real(42, 2.5),
    pair(3, "arial.ttf"),
    pair(4, ""),
  ];
}

/** No dimension uses it, but strict readers look for it. Its handle has a code of its own. */
function dimensionStyle(): string[] {
  const [type = "", handle = "", ...rest] = tableRecord("DIMSTYLE", "Standard", 0x19);
  return [type, handle.replace(/^5\n/, "105\n"), ...rest, pair(70, 0)];
}

/** Opens the file with the whole drawing in sight. */
function activeView({ minU, minV, maxU, maxV }: UvBounds): string[] {
  const [width, height] = [maxU - minU, maxV - minV];
  const aspect = 1.6;
  const place = (code: number, u: number, v: number) => [real(code, u), real(code + 10, v)];
  return [
    ...tableRecord("VPORT", "*Active", 0x18),
    pair(70, 0),
    ...place(10, 0, 0),
    ...place(11, 1, 1),
    ...place(12, minU + width / 2, minV + height / 2),
    ...place(16, 0, 0),
    real(36, 1),
    ...point(17, { u: 0, v: 0 }),
    real(40, Math.max(height, width / aspect)),
    real(41, aspect),
  ];
}

function blocks(): string[] {
  return [
    ...block("*Model_Space", { owner: MODEL_SPACE, handle: 0x1c }),
    ...block("*Paper_Space", { owner: PAPER_SPACE, handle: 0x1e }),
  ];
}

/** Empty: what the file shows stands among its entities. */
function block(name: string, { owner, handle }: { owner: number; handle: number }): string[] {
  return [
    ...record("BLOCK", handle, owner),
    pair(100, "AcDbEntity"),
    pair(8, "0"),
    pair(100, "AcDbBlockBegin"),
    pair(2, name),
    pair(70, 0),
    ...point(10, { u: 0, v: 0 }),
    pair(3, name),
    pair(1, ""),
    ...record("ENDBLK", handle + 1, owner),
    pair(100, "AcDbEntity"),
    pair(8, "0"),
    pair(100, "AcDbBlockEnd"),
  ];
}

function objects(): string[] {
  return [
    ...record("DICTIONARY", ROOT_DICTIONARY, NO_OWNER),
    pair(100, "AcDbDictionary"),
    pair(281, 1),
    pair(3, "ACAD_GROUP"),
    pair(350, hex(GROUP_DICTIONARY)),
    ...record("DICTIONARY", GROUP_DICTIONARY, ROOT_DICTIONARY),
    pair(100, "AcDbDictionary"),
    pair(281, 1),
  ];
}
