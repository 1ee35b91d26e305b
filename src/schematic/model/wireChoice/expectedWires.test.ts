/*
 * Replays the rows of a table against connectCandidate: each row names two devices, and the jacks
 * that may be joined between them. Devices come into being when a row first names them, and each
 * wire is put into the scene, so a row's outcome depends on the rows before it. A wrong wire is
 * noted and replaced by a right one where there is one, so that one miss doesn't upset the rows
 * that follow. The misses are compared with an empty list only after the last row, which shows
 * them all in one run.
 */
import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import type {
  DevicePort,
  Id,
  LinkEnd,
  Scene,
  SchematicDevice,
} from "../../../foundations/model/scene";
import { readProducts } from "../../../library/model/catalogue/productRows";
import { productInstancePorts } from "../../../library/model/deviceProducts";
import { findBuiltInProduct, productOfItem } from "../../../library/model/products";
import { schematicLayoutContext } from "../devices/deviceLookups";
import { editedSchematicPage } from "../pages/schematicPages";
import { type ConnectCandidate, connectCandidate } from "../wires/autoConnect";
import { orientLinkPorts } from "../wires/portUpdates";

/**
 * Clicks pairs of devices one after the other, and compares the wires with those that an engineer
 * would draw. The head of the table explains its lines.
 */
const lines = readFileSync(new URL("expectedWires.tsv", import.meta.url), "utf8").split("\n");

const emptyPage = sceneWithDevices();
const ownText = lines.flatMap((line) => (line.startsWith("!") ? [line.slice(2)] : [])).join("\n");
const ownProducts = new Map(readProducts(ownText).map((item) => [item.id, productOfItem(item)]));

test("two clicks draw the wire that an engineer draws", () => {
  const misses: string[] = [];
  let scene = emptyPage;
  let isOnePage = false;
  for (const line of lines) {
    // From an "@" line up to the next empty one, rows share a page whatever their number.
    // Elsewhere a row with number 1 starts on a fresh page, and a row with number 2 adds to what
    // is drawn already.
    if (line.startsWith("@") || line === "") isOnePage = line !== "";
    const [firstName = "", secondName = "", nth, firstJacks = "", secondJacks] = line.split("\t");
    // Devices and links are pushed into the scene itself, so without a copy they would turn up on
    // later pages.
    if (line.startsWith("@") || (!isOnePage && nth === "1")) scene = structuredClone(emptyPage);
    if (!secondJacks) continue;

    const [fromDev, toDev] = [deviceOn(scene, firstName), deviceOn(scene, secondName)];
    const choices = choicesOf([fromDev, toDev], [firstJacks, secondJacks]);
    const context = schematicLayoutContext(scene);
    const wire = connectCandidate({ kind: "devices", fromDev, toDev }, context);
    // The wire may lead against the order of the clicks. Its jacks are put back into that order,
    // as the table lists them.
    const jackOf = (device: SchematicDevice) =>
      wire?.fromDev === device ? wire.fromPort : wire?.toPort;
    const drawn = wire ? [jackOf(fromDev), jackOf(toDev)] : null;
    // Jacks are compared as objects, not by name. A null choice is met only when no wire came
    // back.
    const isRight = choices.some((choice) =>
      choice ? choice.every((jacks, i) => jacks.includes(drawn?.[i] as DevicePort)) : !drawn,
    );
    if (isRight) {
      if (wire) draw(scene, wire);
      continue;
    }

    const names = drawn?.map((jack) => jack?.name).join(" > ") ?? "nothing";
    misses.push(
      `${firstName} > ${secondName} (${nth}): ${names}, not ${firstJacks} > ${secondJacks}`,
    );
    // The user sets it right before he goes on.
    const [fromPort, toPort] = choices.find(Boolean)?.map(([jack]) => jack) ?? [];
    // When "none" is the only choice, there is nothing to put in place of the wrong wire, and the
    // page stays as it was.
    if (!fromPort || !toPort) continue;
    const request = { kind: "explicit", fromDev, fromPort, toDev, toPort } as const;
    const mended = connectCandidate(request, context);
    if (mended) draw(scene, mended);
  }
  expect(misses).toEqual([]);
});

function deviceOn(scene: Scene, label: string): SchematicDevice {
  const { devices } = editedSchematicPage(scene);
  const known = devices.find((device) => device.label === label);
  if (known) return known;

  // A label such as "Mixer#2" is looked up as "Mixer" but keeps its number, so one page can hold
  // several devices of one product.
  const productId = label.replace(/#\d+$/, "");
  const product = ownProducts.get(productId) ?? findBuiltInProduct(productId);
  if (!product) throw new Error(`The table names no product: ${label}`);
  const id: Id = `device${devices.length}`;
  const isPlate = product.role === "plate";
  const device: SchematicDevice = {
    id,
    productId,
    role: isPlate ? "source" : product.role,
    label,
    position: { x: devices.length * 400, y: 0 },
    ports: productInstancePorts(product, id),
    ...(isPlate && { wallplateId: productId }),
  };
  // The next row with this label finds the same device again, along with its wires.
  devices.push(device);
  return device;
}

function draw(scene: Scene, { signal, format, ...wire }: ConnectCandidate): void {
  const from = endOf(wire.fromDev, wire.fromPort, wire.fromSide);
  const to = endOf(wire.toDev, wire.toPort, wire.toSide);
  const { links } = editedSchematicPage(scene);
  links.push({ id: `wire${links.length}`, from, to, signal, format, renderMode: "line" });
  orientLinkPorts(scene, from, to);
}

function endOf({ id }: SchematicDevice, port: DevicePort, side?: LinkEnd["side"]): LinkEnd {
  return { deviceId: id, portId: port.id, ...(side && { side }) };
}

/** The pairs of jacks that are right; null when nothing is to be wired. */
function choicesOf(devices: SchematicDevice[], texts: string[]): (DevicePort[][] | null)[] {
  // Alternatives pair up by position: "A || B" beside "C || D" allows A with C or B with D, but
  // not A with D.
  const [first = [], second = []] = texts.map((text) => text.split(" || "));
  if (first.length !== second.length) throw new Error(`Choices don't pair: ${texts.join(" / ")}`);
  return first.map((choice, i) =>
    choice === "none"
      ? null
      : [choice, second[i] ?? ""].map((names, end) => jacksOf(devices[end], names)),
  );
}

/** Jacks of a device that one choice allows: "Port 1..24 (PoE+)|Port 25..26|SFP *" */
function jacksOf(device: SchematicDevice | undefined, choice: string): DevicePort[] {
  const found = choice.split("|").flatMap((name) => {
    // "Port 1..24 (PoE+)" splits into "Port ", 1, 24 and " (PoE+)"; a name without a range leaves
    // all of these empty.
    const [, before = "", first, last, after = ""] = /^(.*?)(\d+)\.\.(\d+)(.*)$/.exec(name) ?? [];
    const isNamed = (jack: string) => {
      if (name.endsWith("*")) return jack.startsWith(name.slice(0, -1));
      if (!first) return jack === name;
      const number = Number(jack.slice(before.length, jack.length - after.length));
      const isInRow = number >= Number(first) && number <= Number(last);
      // Building the name anew rejects jacks that merely have a number in the same place: "Port 7"
      // doesn't pass for "Port 7 (PoE+)".
      return isInRow && jack === `${before}${number}${after}`;
    };
    return device?.ports.filter((port) => isNamed(port.name)) ?? [];
  });
  // A misspelt jack stops the test at once, as it would otherwise look like a wrong wire.
  if (found.length === 0) throw new Error(`The table names no jack of the device: ${choice}`);
  return found;
}
