/** Schematic pages of catalogue devices, as designers lay them out: in columns, wide or narrow. */
import type { DevicePort, SchematicDevice, SchematicLink } from "../../src/foundations/model/scene";
import { productInstancePorts } from "../../src/library/model/deviceProducts";
import { schematicProducts } from "../../src/library/model/schematicProducts";
import { libraryState } from "../../src/library/services/libraryState";
import { pageGeometry } from "../../src/schematic/model/geometry/pageGeometry";

/** The products of each column from the top down, each with how many stand there. */
type Columns = readonly (readonly [product: string, count: number])[][];

/** From all devices of a product to all of another, as long as there are jacks. */
type Wiring = readonly [from: string, to: string, format: string, how?: number | "flag"][];

interface Room {
  /**
   * A product may stand only once in a room's columns: device ids count from 0 within each entry,
   * so a second entry would repeat them.
   */
  columns: Columns;
  /**
   * The order counts. Earlier rows take their jacks first, so in both rooms the flags, which come
   * last, go without when the switch is full.
   */
  wiring: Wiring;
}

export interface CataloguePage {
  name: string;
  devices: SchematicDevice[];
  links: SchematicLink[];
}

/**
 * 38 devices in five columns.
 */
const boardroom: Room = {
  columns: [
    [
      ["generic-laptop-hdmi", 2],
      ["apple-mac-mini-2024", 1],
      ["barco-clickshare-cx-30", 1],
      ["panasonic-aw-ue50", 2],
      ["shure-mxa920-s", 2],
      ["shure-ulxd4d", 1],
    ],
    [
      ["kramer-tp-580t", 4],
      ["netgear-m4250-26g4f-poe-p", 1],
      ["crestron-mc4", 1],
    ],
    [
      ["extron-dtp-crosspoint-84-4k", 1],
      ["qsys-core-8-flex", 1],
    ],
    [
      ["kramer-tp-580r", 4],
      ["lea-connect-704-adsp", 2],
      ["crestron-ts-1070", 2],
    ],
    [
      ["lg-75uh5n", 4],
      ["epson-eb-pu1007", 1],
      ["jbl-control-26ct", 8],
    ],
  ],
  wiring: [
    ["generic-laptop-hdmi", "kramer-tp-580t", "hdmi"],
    ["apple-mac-mini-2024", "kramer-tp-580t", "hdmi"],
    ["barco-clickshare-cx-30", "kramer-tp-580t", "hdmi"],
    ["kramer-tp-580t", "extron-dtp-crosspoint-84-4k", "hdbaset"],
    ["panasonic-aw-ue50", "extron-dtp-crosspoint-84-4k", "hdmi"],
    ["extron-dtp-crosspoint-84-4k", "kramer-tp-580r", "hdbaset"],
    ["extron-dtp-crosspoint-84-4k", "kramer-tp-580r", "hdmi"],
    ["kramer-tp-580r", "lg-75uh5n", "hdmi"],
    ["shure-ulxd4d", "qsys-core-8-flex", "analog-audio", 2],
    ["qsys-core-8-flex", "lea-connect-704-adsp", "analog-audio", 4],
    ["lea-connect-704-adsp", "jbl-control-26ct", "speaker"],
    ["crestron-mc4", "extron-dtp-crosspoint-84-4k", "rs232"],
    ["crestron-mc4", "kramer-tp-580r", "rs232"],
    ["netgear-m4250-26g4f-poe-p", "qsys-core-8-flex", "ethernet"],
    ["netgear-m4250-26g4f-poe-p", "crestron-mc4", "ethernet"],
    ["netgear-m4250-26g4f-poe-p", "crestron-ts-1070", "ethernet"],
    ["shure-mxa920-s", "netgear-m4250-26g4f-poe-p", "ethernet"],
    ["panasonic-aw-ue50", "netgear-m4250-26g4f-poe-p", "ethernet", "flag"],
    ["lg-75uh5n", "netgear-m4250-26g4f-poe-p", "ethernet", "flag"],
    ["epson-eb-pu1007", "netgear-m4250-26g4f-poe-p", "ethernet", "flag"],
    ["lea-connect-704-adsp", "netgear-m4250-26g4f-poe-p", "ethernet", "flag"],
    ["extron-dtp-crosspoint-84-4k", "netgear-m4250-26g4f-poe-p", "ethernet", "flag"],
  ],
};

/**
 * 90 devices in six columns, 44 of them in the last, which makes a far taller page than the
 * boardroom.
 */
const hall: Room = {
  columns: [
    [
      ["shure-ulxd4q", 4],
      ["panasonic-aw-ue100", 4],
      ["apple-mac-mini-2024", 3],
      ["tascam-bd-mp4k", 1],
    ],
    [
      ["yamaha-rio1608-d2", 2],
      ["extron-dtp-hdmi-4k-230-tx", 4],
      ["netgear-m4350-24g4xf", 1],
    ],
    [
      ["yamaha-ql1", 1],
      ["blackmagic-videohub-20x20-12g", 1],
      ["extron-dtp-crosspoint-108-4k", 1],
    ],
    [
      ["dsp-qsc-core-110f", 1],
      ["roland-v-8hd", 1],
      ["crestron-pro4", 1],
      ["extron-dtp-hdmi-4k-230-rx", 6],
    ],
    [
      ["lea-connect-704-adsp", 10],
      ["epson-eb-pu1007", 2],
      ["crestron-ts-1070", 3],
    ],
    [
      ["jbl-control-26ct", 38],
      ["lg-75uh5n", 6],
    ],
  ],
  wiring: [
    ["shure-ulxd4q", "yamaha-rio1608-d2", "analog-audio", 4],
    ["apple-mac-mini-2024", "extron-dtp-hdmi-4k-230-tx", "hdmi"],
    ["tascam-bd-mp4k", "extron-dtp-hdmi-4k-230-tx", "hdmi"],
    ["extron-dtp-hdmi-4k-230-tx", "extron-dtp-crosspoint-108-4k", "hdbaset"],
    ["panasonic-aw-ue100", "blackmagic-videohub-20x20-12g", "12g-sdi"],
    ["panasonic-aw-ue100", "blackmagic-videohub-20x20-12g", "3g-sdi"],
    ["blackmagic-videohub-20x20-12g", "roland-v-8hd", "12g-sdi"],
    ["roland-v-8hd", "extron-dtp-crosspoint-108-4k", "hdmi"],
    ["extron-dtp-crosspoint-108-4k", "extron-dtp-hdmi-4k-230-rx", "hdbaset"],
    ["extron-dtp-crosspoint-108-4k", "roland-v-8hd", "hdmi"],
    ["extron-dtp-hdmi-4k-230-rx", "lg-75uh5n", "hdmi"],
    ["yamaha-ql1", "lea-connect-704-adsp", "analog-audio"],
    ["yamaha-rio1608-d2", "lea-connect-704-adsp", "analog-audio"],
    ["lea-connect-704-adsp", "jbl-control-26ct", "speaker"],
    ["crestron-pro4", "epson-eb-pu1007", "rs232"],
    ["crestron-pro4", "lg-75uh5n", "rs232"],
    ["netgear-m4350-24g4xf", "yamaha-ql1", "ethernet"],
    ["netgear-m4350-24g4xf", "crestron-pro4", "ethernet"],
    ["crestron-ts-1070", "netgear-m4350-24g4xf", "ethernet"],
    ["lea-connect-704-adsp", "netgear-m4350-24g4xf", "ethernet", "flag"],
    ["panasonic-aw-ue100", "netgear-m4350-24g4xf", "ethernet", "flag"],
    ["epson-eb-pu1007", "netgear-m4350-24g4xf", "ethernet", "flag"],
  ],
};

/**
 * The keys become the first word of each page's name.
 */
const rooms = { boardroom, hall };
/**
 * Column and row gaps are all multiples of 7, the step that column starts and untidy shifts also
 * keep to.
 */
const columnGaps = [56, 84, 112, 168, 224, 280];
const rowGaps = [28, 49, 84];

/** Each room in wide and in narrow columns, with its devices in line or not quite. */
export function cataloguePages(): CataloguePage[] {
  // Two rooms, six column gaps, three row gaps, tidy or not: 72 pages. Devices are made anew for
  // each page, since roomPage writes their positions.
  return Object.entries(rooms).flatMap(([name, room]) =>
    columnGaps.flatMap((columnGap) =>
      rowGaps.flatMap((rowGap) =>
        [true, false].map((isTidy) => ({
          name: `${name}, columns ${columnGap} and rows ${rowGap} apart${isTidy ? "" : ", untidy"}`,
          ...roomPage(room, { columnGap, rowGap, isTidy }),
        })),
      ),
    ),
  );
}

/**
 * Makes the devices, then the wires, then measures the blocks, and only then places them, because
 * the stacking needs heights and widths that depend on the wires.
 */
function roomPage(
  { columns, wiring }: Room,
  { columnGap, rowGap, isTidy }: { columnGap: number; rowGap: number; isTidy: boolean },
): Omit<CataloguePage, "name"> {
  const inColumns = columns.map((column) =>
    column.flatMap(([product, count]) =>
      Array.from({ length: count }, (_, i) => catalogueDevice(product, `${product}-${i}`)),
    ),
  );
  // Flattening keeps the same device objects, so positions set through the columns below also show
  // in the returned list.
  const devices = inColumns.flat();
  const links = wiresOf(devices, wiring);
  // Their sizes hang on their wires, but not on their places.
  const { blocks } = pageGeometry({ devices, links });
  let x = 0;
  for (const column of inColumns) {
    let y = 0;
    column.forEach((device, i) => {
      // Untidy devices step right by 0, 7, 14, 21 and then 0 again. The shift is not part of the
      // column's width, so it can eat up to 21 of the gap to the next column.
      const shift = isTidy ? 0 : 7 * ((i * 5) % 4);
      device.position = { x: x + shift, y: y + (isTidy ? 0 : 7 * ((i * 3) % 5)) };
      // Counts on from the shifted place, so the untidy shifts down (0, 21, 7, 28, 14) add up.
      // With a row gap of 28, the second device starts 28 + 21 = 49 below the end of the first.
      y = device.position.y + (blocks.get(device.id)?.h ?? 0) + rowGap;
    });
    // Needs at least one device in the column; the maximum of none is -Infinity, which would spoil
    // every later x.
    const widest = Math.max(...column.map(({ id }) => blocks.get(id)?.w ?? 0));
    // Rounds up so that each column starts on a multiple of 7: a widest block of 200 and a gap of
    // 56 make 256, which becomes 259.
    x += Math.ceil((widest + columnGap) / 7) * 7;
  }
  return { devices, links };
}

/**
 * Built once, when the module loads, and shared by all pages.
 */
const products = new Map(schematicProducts(libraryState()).map((product) => [product.id, product]));

/**
 * Every device starts at 0, 0 until roomPage places it. An unknown product throws here, whereas a
 * wiring row that names a product not in the room just draws no wire.
 */
function catalogueDevice(productId: string, id: string): SchematicDevice {
  const product = products.get(productId);
  if (!product) throw new Error(`The catalogue has no ${productId}.`);
  return {
    id,
    productId,
    role: product.role,
    label: product.displayName,
    position: { x: 0, y: 0 },
    ports: productInstancePorts(product, id),
    hideUnusedPorts: true,
  };
}

/**
 * Goes through the rows in order and joins each source to each target while both have a free jack
 * of the format. A jack carries one wire at most.
 */
function wiresOf(devices: readonly SchematicDevice[], wiring: Wiring): SchematicLink[] {
  const links: SchematicLink[] = [];
  // Holds the port objects themselves, not their ids, so each device must bring ports of its own.
  const used = new Set<DevicePort>();
  // Takes the first match in port order. It rules out just the one direction, so a port that is
  // neither "in" nor "out" could serve at either end.
  const freeJack = (device: SchematicDevice, format: string, not: DevicePort["direction"]) =>
    device.ports.find(
      (port) => port.format === format && port.direction !== not && !used.has(port),
    );
  for (const [from, to, format, how = 1] of wiring) {
    const isFlag = how === "flag";
    const targets = devices.filter(({ productId }) => productId === to);
    for (const source of devices.filter(({ productId }) => productId === from)) {
      // Repeats each target as often as the row allows wires between a pair: with 4 and two
      // targets, a source tries the first four times, then the second four times. A flag tries
      // each target once.
      for (const target of targets.flatMap((each) => Array(isFlag ? 1 : how).fill(each))) {
        const output = freeJack(source, format, "in");
        const input = freeJack(target, format, "out");
        // Skips this pair but not the rest. Where sources and targets have one jack each, the
        // second source finds the first target taken and goes on to the second. Nothing is marked
        // as used unless both ends were found.
        if (!output || !input) continue;
        used.add(output).add(input);
        // Ids count from 0 and cable numbers from 1, through all formats together: if the third
        // wire is ethernet, it is wire-002 with cable E-003.
        links.push({
          id: `wire-${String(links.length).padStart(3, "0")}`,
          from: { deviceId: source.id, portId: output.id },
          to: { deviceId: target.id, portId: input.id },
          signal: output.signal,
          format,
          cableId: `${format[0]?.toUpperCase()}-${String(links.length + 1).padStart(3, "0")}`,
          renderMode: isFlag ? "tag" : "line",
          ...(isFlag && { tag: "LAN" }),
        });
      }
    }
  }
  return links;
}
