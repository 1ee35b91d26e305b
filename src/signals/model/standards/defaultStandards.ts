import { keepValues } from "../../../foundations/model/editing/keptValues";
import type {
  ConnectorDef,
  Direction,
  FormatCable,
  Id,
  PortTemplate,
  SchematicStandards,
  SignalClass,
  SignalFormat,
} from "../../../foundations/model/scene";

/**
 * Signals: what a wire carries, and what it may be plugged into. Classes, formats and connectors
 * are tables that each project may change; all other domains look up here what a jack is.
 */

/**
 * The standards that every project starts with. Order matters in all four tables: menus and
 * pickers list classes, formats and connectors as they stand here.
 */

/** The format of a jack position without a jack. It is in no list and connects to nothing. */
export const blankFormatId = "blank";
/** The connector of a jack whose type the list lacks: the jack then carries its own caption. */
export const otherConnectorId = "other";
/** Colour of a signal that the project's standards do not hold. */
export const unknownSignalColor = "#5a6a85";
/** Colours handed in turn to the signal classes that the user adds. */
export const signalClassColors = [
  "#e8590c",
  "#0ca678",
  "#7048e8",
  "#c2255c",
  "#1098ad",
  "#5c940d",
  "#d6336c",
  "#495057",
] as const;

/** A fresh copy of the built-in standards; the caller owns it and may change it. */
export function defaultStandards(): SchematicStandards {
  return structuredClone(builtInStandards);
}

/**
 * What every look-up reads: where the user has emptied a list, the built-in one stands in for it. The
 * same standards give the same record, so that callers can cache by identity. Read-only.
 */
export function completeStandards(standards: SchematicStandards): SchematicStandards {
  if (Object.values(standards).every((list) => list.length > 0)) return standards;
  const filled = Object.entries(standards).filter(([, list]) => list.length > 0);
  return keepComplete(standards, { key: "", inputs: filled.flat() }, () => ({
    ...builtInStandards,
    ...Object.fromEntries(filled),
  }));
}

const keepComplete = keepValues<SchematicStandards>();

export const defaultSignalClasses: SignalClass[] = [
  { id: "video", name: "Video", color: "#2f7bff", labelPrefix: "V" },
  { id: "audio", name: "Audio", color: "#2ecc71", labelPrefix: "A" },
  { id: "control", name: "Control", color: "#e0b341", labelPrefix: "C" },
  { id: "network", name: "Network", color: "#9b59b6", labelPrefix: "N" },
  { id: "power", name: "Power", color: "#ff6b6b", labelPrefix: "P" },
  { id: "usb", name: "USB", color: "#00bcd4", labelPrefix: "U" },
  { id: "speaker", name: "Speaker", color: "#e67e22", labelPrefix: "S" },
].map(signalClass);

/** SFP cages take modules for both kinds of cable, so they stand in neither list. */
export const copperConnectors: readonly Id[] = ["rj45", "ethercon"];
export const fiberConnectors: readonly Id[] = [
  "lc-fiber",
  "sc-fiber",
  "st-fiber",
  "opticalcon-duo",
  "opticalcon-quad",
  "opticalcon-mtp",
];
const fiberJacks = ["sfp", "sfp-plus", "sfp28", "qsfp-plus", "qsfp28", ...fiberConnectors];
const ipJacks = [...copperConnectors, ...fiberJacks, "rj45-sfp-plus-combo"];
const dsubJacks = [
  "dsub-9",
  "dsub-9-female",
  "dsub-9-male",
  "dsub-15",
  "dsub-15-female",
  "dsub-15-male",
  "dsub-25",
];

/** What digital audio formats share: one dark blue, and the cable letter D. */
const digitalAudio = { color: "#1a5276", labelPrefix: "D" };

/** The first connector of a format is also the one that its new jacks get. */
export const defaultFormats: SignalFormat[] = [
  format("hdmi", "HDMI", "video", ["hdmi"]),
  format("hdbaset", "HDBaseT", "video", ["rj45", "ethercon"]),
  format("displayport", "DisplayPort", "video", ["displayport", "mini-displayport"]),
  format("dvi", "DVI", "video", ["dvi"]),
  format("vga", "VGA", "video", ["vga"]),
  format("sdi", "SDI", "video", ["bnc"], { compatibleWith: ["hd-sdi", "3g-sdi", "12g-sdi"] }),
  format("hd-sdi", "HD-SDI", "video", ["bnc"], { compatibleWith: ["sdi", "3g-sdi", "12g-sdi"] }),
  format("3g-sdi", "3G-SDI", "video", ["bnc"], { compatibleWith: ["sdi", "hd-sdi", "12g-sdi"] }),
  format("12g-sdi", "12G-SDI", "video", ["bnc"], { compatibleWith: ["sdi", "hd-sdi", "3g-sdi"] }),
  format("ndi", "NDI", "video", ipJacks, {
    compatibleWith: ["ethernet"],
    color: "#1a5276",
    lineStyle: "dashed",
    labelPrefix: "ND",
  }),
  format("smpte-2110", "SMPTE 2110", "video", ipJacks, {
    compatibleWith: ["ethernet"],
    color: "#1a5276",
    lineStyle: "dotted",
    labelPrefix: "ST",
  }),
  format("sdvoe", "SDVoE", "video", ipJacks, { compatibleWith: ["ethernet"] }),
  format("dm-nvx", "DM NVX", "video", ipJacks, { compatibleWith: ["ethernet"] }),
  format("ipbaset", "IPBaseT", "video", ["rj45", "ethercon"], { compatibleWith: ["ethernet"] }),
  format("analog-audio", "Analog", "audio", [
    "phoenix",
    "xlr",
    "xlr-3-female",
    "xlr-3-male",
    "xlr-quarter-inch-combo",
    "quarter-inch",
    "3-5mm",
    "rca",
  ]),
  format(
    "aes3",
    "AES3",
    "audio",
    ["xlr", "xlr-3-female", "xlr-3-male", "rca", "phoenix", "bnc"],
    digitalAudio,
  ),
  format("spdif", "S/PDIF", "audio", ["rca", "toslink", "bnc"], digitalAudio),
  format("adat", "ADAT", "audio", ["toslink"], digitalAudio),
  format("madi", "MADI", "audio", ["bnc", ...fiberJacks], digitalAudio),
  // Network cable and plugs, but no network
  format("aes50", "AES50", "audio", ["ethercon", "rj45"], digitalAudio),
  format("ultranet", "Ultranet", "audio", ["rj45", "ethercon"], digitalAudio),
  format("blu-link", "BLU link", "audio", ["rj45"], digitalAudio),
  format("ydif", "YDIF", "audio", ["rj45"], digitalAudio),
  format("dsnake", "dSnake", "audio", ["ethercon", "rj45"], digitalAudio),
  format("slink", "SLink", "audio", ["ethercon", "rj45"], digitalAudio),
  format("dmp-expansion", "DMP Expansion", "audio", ["rj45"], digitalAudio),
  format("dante", "Dante", "audio", ipJacks, {
    compatibleWith: ["aes67", "ethernet"],
    color: "#6c3483",
    labelPrefix: "DA",
  }),
  format("aes67", "AES67", "audio", ipJacks, {
    compatibleWith: ["dante", "ethernet"],
    color: "#5b2c6f",
    labelPrefix: "A6",
  }),
  format("avb", "AVB", "audio", ipJacks, {
    compatibleWith: ["ethernet"],
    color: "#7d3c98",
    labelPrefix: "AV",
  }),
  format("coax-rf", "Coax RF", "audio", ["bnc"]),
  format("rs232", "RS-232", "control", ["phoenix", "rj45", "3-5mm", ...dsubJacks, "rj11"]),
  format("rs485", "RS-485", "control", ["phoenix", "rj45", "xlr", ...dsubJacks]),
  format("ir", "IR", "control", ["phoenix", "3-5mm"]),
  format("gpio", "GPIO", "control", ["phoenix", ...dsubJacks]),
  format("relay", "Relay", "control", ["phoenix", ...dsubJacks]),
  format("cresnet", "Cresnet", "control", ["phoenix"]),
  format("sync", "Sync", "control", ["bnc"]),
  { id: "other", label: "Other", signalId: "control" },
  format("ethernet", "Ethernet", "network", ipJacks),
  format("usb", "USB", "usb", [
    "usb-a",
    "usb-b",
    "usb-c",
    "usb-micro-b",
    "usb-micro-ab",
    "usb-mini-b",
    "usb3-a",
    "usb3-b",
  ]),
  format("speaker", "Speaker", "speaker", [
    "phoenix",
    "nl2",
    "nl4",
    "nl8",
    "binding-post",
    "barrier-strip",
    "terminal-strip",
  ]),
  format("power", "Power", "power", [
    "iec-c14",
    "phoenix",
    "iec",
    "iec-c20",
    "iec-c8",
    "iec-c6",
    "powercon",
    "powercon-32",
    "powercon-true1",
    "dc-barrel",
    "nema-5-15",
  ]),
];

type ConnectorRow = [id: string, label: string, ...aliases: string[]];

const connectorGroups: [group: string, rows: ConnectorRow[]][] = [
  [
    "Network",
    [
      ["rj45", "RJ45", "8P8C", "Ethernet jack"],
      ["ethercon", "etherCON"],
      ["sfp", "SFP"],
      ["sfp-plus", "SFP+"],
      ["sfp28", "SFP28"],
      ["qsfp-plus", "QSFP+"],
      ["qsfp28", "QSFP28"],
      ["lc-fiber", "LC", "LC fiber"],
      ["sc-fiber", "SC", "SC fiber"],
      ["st-fiber", "ST", "ST fiber"],
      ["opticalcon-duo", "opticalCON DUO"],
      ["opticalcon-quad", "opticalCON QUAD"],
      ["opticalcon-mtp", "opticalCON MTP"],
      ["rj45-sfp-plus-combo", "RJ45/SFP+ combo", "RJ-45/SFP+ combo", "combo port"],
    ],
  ],
  [
    "Audio",
    [
      ["xlr", "XLR"],
      ["xlr-3-female", "XLR 3F"],
      ["xlr-3-male", "XLR 3M"],
      ["xlr-4-female", "XLR 4F"],
      ["xlr-4-male", "XLR 4M"],
      ["xlr-5-female", "XLR 5F"],
      ["xlr-5-male", "XLR 5M"],
      ["xlr-6-female", "XLR 6F"],
      ["xlr-6-male", "XLR 6M"],
      ["xlr-7-female", "XLR 7F"],
      ["xlr-7-male", "XLR 7M"],
      ["xlr-quarter-inch-combo", 'XLR/¼" combo', "XLR/TRS combo", "combo jack", "Neutrik Combo"],
      [
        "quarter-inch",
        '¼"',
        "1/4 in",
        "1/4 inch",
        "6.35 mm",
        "TRS",
        "TS",
        "phone jack",
        "instrument jack",
      ],
      ["3-5mm", "3.5 mm", "3.5 mm TRS", "3.5 mm TRRS", "TRRS", "mini jack", "1/8 in"],
      ["rca", "RCA", "phono", "cinch"],
      [
        "phoenix",
        "Phoenix",
        "Euroblock",
        "terminal block",
        "Combicon",
        "captive screw",
        "Amphenol Anytek",
      ],
      ["toslink", "Toslink", "optical", "TOSLINK"],
    ],
  ],
  [
    "Speaker",
    [
      ["nl2", "NL2", "speakON 2"],
      ["nl4", "NL4", "speakON", "speakON 4"],
      ["nl8", "NL8", "speakON 8"],
      ["binding-post", "Binding post", "5-way binding post"],
      ["barrier-strip", "Barrier strip", "barrier", "screw terminal strip"],
      ["terminal-strip", "Terminal strip"],
    ],
  ],
  [
    "Video",
    [
      ["hdmi", "HDMI", "HDMI Type A"],
      ["displayport", "DP", "DisplayPort"],
      ["mini-displayport", "Mini DP", "Mini DisplayPort"],
      ["dvi", "DVI", "DVI-D", "DVI-I"],
      ["vga", "VGA", "HD15", "DE-15"],
      ["bnc", "BNC"],
    ],
  ],
  [
    "Control",
    [
      ["dsub-9", "D-sub 9", "DB9", "DE-9"],
      ["dsub-9-female", "D-sub 9F"],
      ["dsub-9-male", "D-sub 9M"],
      ["dsub-15", "D-sub 15", "DB15"],
      ["dsub-15-female", "D-sub 15F"],
      ["dsub-15-male", "D-sub 15M"],
      ["dsub-25", "D-sub 25", "DB25"],
      ["rj11", "RJ11", "6P4C", "RJ12"],
    ],
  ],
  [
    "USB",
    [
      ["usb-a", "USB-A"],
      ["usb-b", "USB-B"],
      ["usb-c", "USB-C"],
      ["usb-micro-b", "USB Micro-B"],
      ["usb-micro-ab", "USB Micro-AB"],
      ["usb-mini-b", "USB Mini-B"],
      ["usb3-a", "USB3-A", "USB 3 Type A"],
      ["usb3-b", "USB3-B", "USB 3 Type B"],
    ],
  ],
  [
    "Power",
    [
      ["iec", "IEC", "IEC inlet, type not stated"],
      ["iec-c14", "IEC C14", "IEC inlet, 10 A"],
      ["iec-c20", "IEC C20", "IEC inlet, 16 A"],
      ["iec-c8", "IEC C8", "figure-8"],
      ["iec-c6", "IEC C6", "cloverleaf", "Mickey Mouse"],
      ["powercon", "powerCON", "powerCON 20 A", "NAC3"],
      ["powercon-32", "powerCON 32", "powerCON 32 A", "NAC3PX"],
      ["powercon-true1", "powerCON TRUE1", "TRUE1", "NAC3FPX/MPX"],
      ["dc-barrel", "DC barrel", "coaxial power jack", "5.5 x 2.1 mm"],
      ["nema-5-15", "NEMA 5-15", "Edison", "US mains plug, fixed cord"],
    ],
  ],
  ["Other", [[otherConnectorId, "Other"]]],
];

export const defaultConnectors: ConnectorDef[] = connectorGroups.flatMap(([group, rows]) =>
  rows.map(([id, label, ...aliases]) =>
    aliases.length > 0 ? { id, label, group, aliases } : { id, label, group },
  ),
);

export const defaultPortTemplates: PortTemplate[] = [
  template("hdmi", "HDMI", "in", ["HDMI In", "HDMI Out", "HDMI In"]),
  template("hdbaset", "HDBaseT", "in", ["HDBaseT In", "HDBaseT Out", "HDBaseT In"]),
  template("sdi", "SDI", "in", ["SDI In", "SDI Out", "SDI In"]),
  template("displayport", "DisplayPort", "in", ["DP In", "DP Out", "DP In"]),
  template("usb", "USB", "bidirectional", ["USB In", "USB Out", "USB"]),
  template("ethernet", "Ethernet", "bidirectional", ["LAN", "LAN", "LAN"]),
  template("speaker", "Speaker", "bidirectional", ["SPK", "SPK", "SPK"]),
  template("rs232", "RS-232", "bidirectional", ["RS-232", "RS-232 Out", "RS-232"]),
  template("ir", "IR", "bidirectional", ["IR", "IR", "IR"]),
  template("gpio", "GPIO", "bidirectional", ["GPIO", "GPIO", "GPIO"]),
  template("analog-audio", "Analog audio", "in", ["Line In", "Line Out", "Line In"]),
  template("dante", "Dante", "bidirectional", ["Dante", "Dante", "Dante"]),
];

/** They stand in this order in the legend too. */
function signalClass(
  { id, name, color, labelPrefix }: Pick<SignalClass, "id" | "name" | "color" | "labelPrefix">,
  index: number,
): SignalClass {
  const legendOrder = index + 1;
  return { id, name, color, lineStyle: "solid", lineWeight: 1, labelPrefix, legendOrder };
}

type FormatExtras = Pick<SignalFormat, "compatibleWith" | "color" | "lineStyle" | "labelPrefix"> & {
  cable?: FormatCable;
};

function format(
  id: string,
  label: string,
  signalId: string,
  connectors: string[],
  extras: FormatExtras = {},
): SignalFormat {
  // Own list per format: several rows name the same jacks, and a project may change one of them.
  return {
    id,
    label,
    signalId,
    defaultConnector: connectors[0],
    connectors: [...connectors],
    ...extras,
  };
}

/** The id of a built-in template is the format it is for. */
function template(
  formatId: string,
  label: string,
  defaultDirection: Direction,
  [input, output, both]: [input: string, output: string, both: string],
): PortTemplate {
  return {
    id: formatId,
    label,
    formatId,
    defaultDirection,
    names: { in: input, out: output, bidirectional: both },
  };
}

export const builtInStandards: SchematicStandards = {
  signalClasses: defaultSignalClasses,
  formats: defaultFormats,
  connectors: defaultConnectors,
  portTemplates: defaultPortTemplates,
};
