/** A connector, or the lack of one, that can be put into a wall plate. */
interface PlateFaceType {
  id: string;
  label: string;
  /** The signal format of a new insert; a decora opening has none. */
  format?: string;
  /** The drawing of the connector, by the name of its file. */
  symbol?: string;
}

/** An opening for a switch or another device in decorator style: no jack, no name, no signal. */
const DECORA = "decora";
/** A connector position that is left free. */
export const blankFaceId = "blank";

/** In the order in which they are offered. The ids of connectors are those of the standards too. */
export const plateFaces: readonly PlateFaceType[] = [
  connector("xlr-3-female", "XLR 3F", "analog-audio"),
  connector("xlr-3-male", "XLR 3M", "analog-audio"),
  connector("xlr-4-female", "XLR 4F", "analog-audio"),
  connector("xlr-4-male", "XLR 4M", "analog-audio"),
  connector("xlr-5-female", "XLR 5F", "analog-audio"),
  connector("xlr-5-male", "XLR 5M", "analog-audio"),
  connector("xlr-6-female", "XLR 6F", "analog-audio"),
  connector("xlr-6-male", "XLR 6M", "analog-audio"),
  connector("xlr-7-female", "XLR 7F", "analog-audio"),
  connector("xlr-7-male", "XLR 7M", "analog-audio"),
  connector("ethercon", "etherCON", "ethernet", "ethercon-rj45"),
  connector("hdmi", "HDMI", "hdmi", "hdmi-a"),
  connector("usb-a", "USB-A", "usb"),
  connector("usb-b", "USB-B", "usb"),
  connector("usb3-a", "USB3-A", "usb"),
  connector("usb3-b", "USB3-B", "usb"),
  connector("usb-c", "USB-C", "usb"),
  connector("bnc", "BNC", "sdi"),
  connector("rca", "RCA", "analog-audio"),
  connector("dsub-9-female", "D-sub 9F", "rs232"),
  connector("dsub-9-male", "D-sub 9M", "rs232"),
  connector("dsub-15-female", "D-sub 15F", "rs232"),
  connector("dsub-15-male", "D-sub 15M", "rs232"),
  connector("nl4", "NL4", "speaker", "speakon-4"),
  connector("nl2", "NL2", "speaker", "speakon-2"),
  connector("opticalcon-duo", "opticalCON DUO", "ethernet"),
  connector("opticalcon-quad", "opticalCON QUAD", "ethernet"),
  connector("opticalcon-mtp", "opticalCON MTP", "ethernet"),
  { id: DECORA, label: "Decora" },
  { id: blankFaceId, label: "Blank", format: "blank" },
];

function connector(id: string, label: string, format: string, symbol = id): PlateFaceType {
  return { id, label, format, symbol };
}

const facesById = new Map(plateFaces.map((face) => [face.id, face]));

export function plateFaceById(id: string): PlateFaceType | undefined {
  return facesById.get(id);
}

export function isPlateFaceId(id: unknown): id is string {
  return typeof id === "string" && facesById.has(id);
}

export function isDecoraInsert(face: string): boolean {
  return face === DECORA;
}

export function plateFaceSymbol(face: string): string | undefined {
  return facesById.get(face)?.symbol;
}

/** speakON connectors are black anyway, and have no other shell. */
export function faceUsesBlackShell(symbol: string | undefined, shell: string | undefined): boolean {
  return shell === "black" && symbol !== undefined && !symbol.startsWith("speakon");
}

/** The opening of a decora insert in inches. All other faces take the size of their drawing. */
export function decoraFaceSize(face: string, rotation = 0): { w: number; h: number } | undefined {
  if (!isDecoraInsert(face)) return undefined;
  const [across, along] = [33.3 / 25.4, 66.8 / 25.4];
  return rotation === 90 || rotation === 270 ? { w: along, h: across } : { w: across, h: along };
}

// ── Families ─────────────────────────────────────────────────────────────────

interface PlateInsertGroup {
  name: string;
  faces: PlateFaceType[];
}

const groupPatterns: readonly [name: string, ids: RegExp][] = [
  ["Audio", /^xlr|^(rca|nl4|nl2)$/],
  ["Video", /^(hdmi|bnc)$/],
  ["Network", /^ethercon$|^opticalcon/],
  ["Control", /^dsub/],
  ["USB", /^usb/],
  ["Misc", /^(blank|decora)$/],
];

/** The faces by family, as the palette lists them. */
export function plateInsertGroups(): PlateInsertGroup[] {
  return groupPatterns.map(([name, ids]) => ({
    name,
    faces: plateFaces.filter((face) => ids.test(face.id)),
  }));
}
