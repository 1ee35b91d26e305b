/*
 * Runs a script of device pairs through connectCandidate and checks which jacks it picks for each.
 * The script doubles as the expected result: only the device names are read from a line, and the
 * jack names are compared with what was drawn. All lines share one scene, and each wire is really
 * created there, so later pairs meet the jacks that earlier ones have taken. The order of the
 * lines is therefore part of the test. Devices are added from the catalogue when a line first
 * names them.
 */
import { expect, test } from "vitest";
import { sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import type { Scene, SchematicDevice } from "../../../foundations/model/scene";
import { productInstancePorts } from "../../../library/model/deviceProducts";
import { findBuiltInProduct } from "../../../library/model/products";
import { schematicLayoutContext } from "../devices/deviceLookups";
import { editedSchematicPage } from "../pages/schematicPages";
import { connectCandidate } from "./autoConnect";
import { createLink } from "./wireEdits";

/** Clicks on devices, one pair after the other, with the jacks that anybody would wire. */
const rooms = `
generic-laptop-hdmi: HDMI Out > atlona-at-ome-ms42: HDMI In 1
barco-clickshare-cx-50: HDMI Out > atlona-at-ome-ms42: HDMI In 2
samsung-qb75c: HDMI In 1 > atlona-at-ome-ms42: HDMI Out
atlona-at-ome-ms42: HDBaseT Out > lightware-hdmi-tps-rx95: TPS In
lightware-hdmi-tps-rx95: HDMI Out > samsung-qb75c#2: HDMI In 1
source-apple-tv-4k: HDMI Out > samsung-qb75c#2: HDMI In 2
atlona-at-ome-ms42: Audio Out > biamp-tesiraforte-dan-vt: Mic/Line In 1
biamp-tesiraforte-dan-vt: Output 1 > lea-connect-354: Analog In 1
lea-connect-354: Analog In 2 > biamp-tesiraforte-dan-vt: Output 2
lea-connect-354: SPK Out 1 > jbl-control-26ct: SPK In
jbl-control-26ct: SPK Link > jbl-control-26ct#2: SPK In
jbl-control-26ct#3: SPK In > lea-connect-354: SPK Out 2
crestron-cp4: COM 1 > samsung-qb75c: RS-232C In
crestron-cp4: COM 2 > samsung-qb75c#2: RS-232C In

shure-mxa920-s: Dante (PoE) > netgear-m4250-26g4f-poe-p: Port 1 (PoE+)
biamp-tesiraforte-dan-vt: Dante > netgear-m4250-26g4f-poe-p: Port 2 (PoE+)
crestron-cp4: LAN > netgear-m4250-26g4f-poe-p: Port 3 (PoE+)
crestron-tsw-1070: LAN (PoE+) > netgear-m4250-26g4f-poe-p: Port 4 (PoE+)
lea-connect-354: LAN > netgear-m4250-26g4f-poe-p: Port 5 (PoE+)
samsung-qb75c: LAN > netgear-m4250-26g4f-poe-p: Port 6 (PoE+)
netgear-m4250-26g4f-poe-p: Port 7 (PoE+) > atlona-at-ome-ms42: LAN
barco-clickshare-cx-50: LAN 1 > netgear-m4250-26g4f-poe-p: Port 8 (PoE+)
ubiquiti-u7-pro: LAN 2.5G (PoE+) > netgear-m4250-26g4f-poe-p: Port 9 (PoE+)
qsys-core-8-flex: LAN A > netgear-m4250-26g4f-poe-p: Port 10 (PoE+)
qsys-core-8-flex: LAN B > netgear-m4250-26g4f-poe-p: Port 11 (PoE+)
qsys-cx-q-4k8: LAN A > netgear-m4250-26g4f-poe-p: Port 12 (PoE+)
qsys-nv-32-h: LAN A (PoE++) > netgear-m4250-26g4f-poe-p: Port 13 (PoE+)
crestron-dm-nvx-360: Ethernet 1 (PoE+) > netgear-m4250-26g4f-poe-p: Port 14 (PoE+)
crestron-dm-nvx-e30: Ethernet 1 (PoE+) > crestron-dm-nvx-d30: Ethernet 1 (PoE+)
qsys-core-8-flex: Flex 1 > qsys-cx-q-4k8: Mic/Line In 1
qsys-cx-q-4k8: SPK Out A > qsys-ad-s10t: SPK In

behringer-s16: AES50 A > behringer-x32: AES50 A
behringer-x32: AES50 B > behringer-s16#2: AES50 A
shure-ua874: RF Out > shure-ua844-swb: Antenna A In
shure-ua874#2: RF Out > shure-ua844-swb: Antenna B In
shure-ulxd4q: Antenna A In > shure-ua844-swb: RF A Out 1
shure-ulxd4q: Antenna B In > shure-ua844-swb: RF B Out 1
shure-ulxd4q: XLR Out 1 > behringer-s16: Input 1
shure-ulxd4q: XLR Out 2 > behringer-s16: Input 2
shure-slxd4: XLR Out > behringer-s16: Input 3
behringer-s16: Output 1 > crown-xti-2002: Input 1
crown-xti-2002: Input 2 > behringer-s16: Output 2
crown-xti-2002: SPK Out 1 > jbl-vrx918s: SPK In
crown-xti-2002: SPK Out 2 > jbl-vrx918s#2: SPK In
jbl-vrx918s: SPK Link > jbl-vrx932la-1: SPK In
behringer-s16: Output 3 > electro-voice-zlx-15p: Input 1
electro-voice-zlx-15p: Link Out > electro-voice-zlx-15p#2: Input 1
behringer-s16: Output 4 > sennheiser-sr-iem-g4: AF In L
behringer-s16: Output 5 > sennheiser-sr-iem-g4: AF In R
behringer-x32: Output 1 > tascam-ss-r250n: Balanced In L
behringer-x32: Output 2 > tascam-ss-r250n: Balanced In R
bss-blu-800: BLU link Out > bss-blu-160: BLU link In

sony-srg-x400: HDMI Out > blackmagic-atem-mini-extreme: HDMI In 1
sony-srg-x400#2: HDMI Out > blackmagic-atem-mini-extreme: HDMI In 2
apple-mac-mini-2023: HDMI Out > blackmagic-atem-mini-extreme: HDMI In 3
blackmagic-atem-mini-extreme: HDMI Out 1 > panasonic-pt-mz680: HDMI In 1
behringer-x32: Output 3 > blackmagic-atem-mini-extreme: Mic In 1
panasonic-pt-rz990: SDI In > blackmagic-videohub-20x20-12g: SDI Out 1
kramer-tp-580t: HDBT Out > kramer-tp-580r: HDBT In
`;

test("two clicks on devices draw the wire that anybody would draw", () => {
  const scene = sceneWithDevices();
  // Drops the empty lines that separate the groups and those at both ends of the template string.
  const wanted = rooms.split("\n").filter(Boolean);
  // One line's result depends on those above it: the first wire into atlona-at-ome-ms42 takes HDMI
  // In 1, so the next source has to get HDMI In 2. Moving or removing a line can change what later
  // ones draw.
  const drawn = wanted.map((line) => {
    // Cuts "barco-clickshare-cx-50: HDMI Out" down to "barco-clickshare-cx-50", so the expected
    // jack never reaches the code under test.
    const [fromDev, toDev] = line.split(" > ").map((end) => deviceOn(scene, end.split(": ")[0]));
    if (!fromDev || !toDev) return line;
    // Made anew for each pair, after deviceOn has added its devices, so that it is built from a
    // scene with these devices and all wires drawn so far.
    const context = schematicLayoutContext(scene);
    const wire = connectCandidate({ kind: "devices", fromDev, toDev }, context);
    // Keeps the list as long as the script, so a pair without a wire shows up as a difference at
    // its own line.
    if (!wire) return "nothing";
    createLink(scene, wire);
    // A wire runs from the jack that sends, which may belong to the device clicked second.
    // Compares the device objects themselves, so the wire has to hold the same records that were
    // passed in.
    const jackOf = (device: SchematicDevice) =>
      wire.fromDev === device ? wire.fromPort : wire.toPort;
    // Written in the order of the clicks: "samsung-qb75c: HDMI In 1 > atlona-at-ome-ms42: HDMI
    // Out" stays that way round although the picture flows from the second device to the first.
    return [fromDev, toDev].map((device) => `${device.label}: ${jackOf(device).name}`).join(" > ");
  });
  expect(drawn).toEqual(wanted);
});

/** "jbl-control-26ct#2" is a second device of that product. */
function deviceOn(scene: Scene, label = ""): SchematicDevice {
  const { devices } = editedSchematicPage(scene);
  // Compares the whole label with its "#2", so a later line with the same label gets the same
  // device, with its wires.
  const known = devices.find((device) => device.label === label);
  if (known) return known;
  // Both "jbl-control-26ct" and "jbl-control-26ct#2" look up the product "jbl-control-26ct".
  const product = findBuiltInProduct(label.replace(/#\d+$/, ""));
  if (!product) throw new Error(`The catalogue lacks ${label}`);
  const { id: productId, role } = product;
  // Sets each new device 400 further right than the one before; with two devices on the page, the
  // next stands at x 800.
  const position = { x: devices.length * 400, y: 0 };
  const ports = productInstancePorts(product, label);
  // The label serves as the id too, and the ports above were made for that same id.
  const device = { id: label, productId, role, label, position, ports };
  // Goes into the page's own list, where the next lookup and the next layout context find it.
  devices.push(device);
  return device;
}
