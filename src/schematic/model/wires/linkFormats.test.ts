/*
 * Rebuilds a project whose AES50 and Ultranet jacks are still plain Ethernet, loads it into the
 * editor store, and checks which jacks and wires have today's formats afterwards. Each test starts
 * from the same three devices and two wires: one wire joins two such jacks, the other runs from
 * such a jack to a network switch. The tests act and read through the store alone, so loading the
 * scene has to do the whole conversion.
 */
import { beforeEach, expect, test } from "vitest";
import { jack } from "../../../../tests/fixtures/schematicPage";
import type { Id, LinkEnd, SchematicDevice, SchematicLink } from "../../../foundations/model/scene";
import { productInstancePorts } from "../../../library/model/deviceProducts";
import { findBuiltInProduct } from "../../../library/model/products";
import { editorStore } from "../../../store/editorStore";
import { editedSchematicPage } from "../pages/schematicPages";

const store = editorStore.getState;

function newDevice(id: Id, productId: Id, x: number): SchematicDevice {
  const product = findBuiltInProduct(productId);
  if (!product) throw new Error(`No product ${productId}`);
  const { role, displayName: label } = product;
  const ports = productInstancePorts(product, id);
  return { id, productId, role, label, position: { x, y: 0 }, ports };
}

/** As it was placed when its links were plain Ethernet */
function formerDevice(...args: Parameters<typeof newDevice>): SchematicDevice {
  const device = newDevice(...args);
  for (const port of device.ports) {
    // All other jacks keep the format that the catalogue gives them.
    if (!["aes50", "ultranet"].includes(port.format)) continue;
    Object.assign(port, { signal: "network", format: "ethernet" });
  }
  return device;
}

function ethernetWire(id: Id, from: LinkEnd, to: LinkEnd): SchematicLink {
  return { id, from, to, signal: "network", format: "ethernet", renderMode: "line", cableId: id };
}

/** A project from before there were such formats */
function openFormerProject(devices: SchematicDevice[], links: SchematicLink[]): void {
  // A new project supplies a complete scene, of which a copy is then aged and loaded back.
  store().newProject("Hall");
  const scene = structuredClone(store().scene);
  const { formats } = scene.schematicStandards;
  // Without this entry the project doesn't know AES50, so the first test can tell that loading
  // adds it.
  scene.schematicStandards.formats = formats.filter(({ id }) => id !== "aes50");
  const page = editedSchematicPage(scene);
  page.devices.push(...devices);
  page.links.push(...links);
  store().loadScene(scene);
}

/**
 * Reads the store at each call, so it shows the state after the latest action; the copy keeps the
 * store's own scene out of reach.
 */
const page = () => editedSchematicPage(structuredClone(store().scene));
const formatAt = (deviceId: Id, suffix: string, devices = page().devices) =>
  devices
    .find(({ id }) => id === deviceId)
    ?.ports.find(({ id }) => id === jack(deviceId, suffix).portId)?.format;

beforeEach(() => {
  const devices = [
    formerDevice("X", "behringer-x32", 0),
    formerDevice("S", "behringer-s16", 600),
    newDevice("N", "cisco-cbs350-24p-4g", 1200),
  ];
  // N-001 can change at both ends. N-002 can't, as its switch port stays Ethernet, and that holds
  // back aes50-b of the stage box.
  openFormerProject(devices, [
    ethernetWire("N-001", jack("X", "aes50-a"), jack("S", "aes50-a")),
    ethernetWire("N-002", jack("S", "aes50-b"), jack("N", "port-1-poe")),
  ]);
});

test("consoles of older projects take today's stage boxes", () => {
  expect(store().scene.schematicStandards.formats.map(({ id }) => id)).toContain("aes50");
  const box = store().addSchematicDevice("midas-dl16") ?? "";
  // Names devices only, so the jacks are chosen by the store: N-001 occupies aes50-a of the
  // console, which leaves aes50-b.
  const wire = store().linkSchematicDevices("X", box);
  expect(page().links.find(({ id }) => id === wire)).toMatchObject({
    from: jack("X", "aes50-b"),
    to: jack(box, "aes50-a"),
    format: "aes50",
  });
});

test("wires between such jacks carry the link; all others keep their jacks as they are", () => {
  // An array has to match in length and order too, so no wire may be lost or added.
  expect(page().links).toMatchObject([
    { cableId: "N-001", signal: "audio", format: "aes50" },
    { cableId: "N-002", signal: "network", format: "ethernet" },
  ]);
  // The catalogue has a newer format for this jack, but N-002 ties it to the switch.
  expect(formatAt("S", "aes50-b")).toBe("ethernet");
  // No wire holds this jack back; it stays because its format in the catalogue isn't one for
  // digital audio.
  expect(formatAt("X", "remote")).toBe("ethernet");
});
