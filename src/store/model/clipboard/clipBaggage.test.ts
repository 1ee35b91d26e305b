/*
 * Checks by random trial that pasted devices, jacks, plates and wires keep their meaning. For each
 * seed, `makeProject` fills the shared store, some devices are copied, and a second `makeProject`
 * replaces the project before they are pasted twice. `readPage` turns devices into a flat list of
 * texts and words, and `saysTheSame` compares two such lists place by place. Both projects draw
 * from one row of numbers, so an added or removed draw changes everything after it in that case.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import { seededNumbers } from "../../../../tests/fixtures/seededNumbers";
import type { Id, Scene, SchematicDevice } from "../../../foundations/model/scene";
import { deviceProduct } from "../../../library/model/productLookup";
import { deviceNameParts } from "../../../library/model/productNames";
import { emptyLibraryState, setLibraryState } from "../../../library/services/libraryState";
import { type JackPick, linkEndPorts } from "../../../schematic/model/wires/wireEnds";
import { connectorLabelOf, linkCableType } from "../../../signals/model/standards/connectorLookups";
import { defaultStandards } from "../../../signals/model/standards/defaultStandards";
import { formatLabel, signalClassName } from "../../../signals/model/standards/signalLookups";
import { isIdOfOne } from "../../../signals/model/standards/standardsIds";
import { editorStore } from "../../editorStore";
import { installStoreWiring } from "../../storeWiring";

/** Random selections pasted into projects with other standards mean there what they meant before. */

const store = editorStore.getState;

beforeAll(installStoreWiring);
// What one seed leaves in the library must not reach the next. Between the two projects of one
// seed it is not emptied.
beforeEach(() => setLibraryState(emptyLibraryState()));

/**
 * So few names that both projects often use the same one for different things.
 */
const names = ["Fibre link", "Light", "Intercom", "Wordclock"];
const roles = ["dsp", "display", "network", "amplifier", "speaker", "source"];

/** Another company: the same ids, and other things under them. */
function makeStandards(random: (count: number) => number): void {
  // Read before anything is added, so the renaming further down draws from what the project had at
  // first.
  const { schematicStandards: before = defaultStandards() } = store().scene;
  // Each project adds its own under these same two names and renames them afterwards. "Fibre link"
  // can so end as "Light" in one project and as "Intercom" in the other.
  for (const first of ["Fibre link", "Tally"]) {
    const id = store().addSignalClass(first);
    const name = names[random(names.length)] ?? "";
    store().updateSignalClass(id, { name, labelPrefix: name.slice(0, 2).toUpperCase() });
    // The id of the class serves for a format too. On a 0 the label is left alone here, so class
    // and format can bear different names.
    if (random(2)) store().updateFormat(id, { label: name });
    store().setFormatCableType(id, `Cable ${random(3)}`);
    const plug = store().addConnectorDef("Beam", "Fibre");
    store().updateConnectorDef(plug, { label: `Beam ${names[random(names.length)]}` });
  }
  const { formats, signalClasses } = before;
  const renamed = signalClasses[random(signalClasses.length)]?.id ?? "";
  if (random(2)) store().updateSignalClass(renamed, { name: names[random(names.length)] ?? "" });
  for (let i = 0; i < 4; i++) {
    const id = formats[random(formats.length)]?.id ?? "";
    if (random(2)) store().updateFormat(id, { label: names[random(names.length)] ?? "" });
    else store().setFormatCableType(id, `Cable ${random(3)}`);
  }
}

function makeProject(random: (count: number) => number): void {
  const devices = Array.from({ length: 5 }, (_, i) =>
    roleDevice(`D${i}`, roles[random(roles.length)] ?? "dsp", { x: i * 200, y: 0 }),
  );
  // The order matters: loading replaces the scene, and the standards must be in it before the
  // jacks below pick their formats and connectors from them.
  store().loadScene(sceneWithDevices(...devices));
  makeStandards(random);
  for (const { id } of devices) {
    const { formats, connectors } = store().scene.schematicStandards;
    for (let i = 0; i < 2; i++) {
      // Half of the draws take one of the last two formats, the others any. With 12 formats, the
      // first kind gives index 11 or 10, the second 0 to 11.
      const format = formats[random(2) ? formats.length - 1 - random(2) : random(formats.length)];
      const connector = connectors[random(2) ? connectors.length - 1 : random(connectors.length)];
      store().addPortType(id, format?.id ?? "", { count: 2, connector: connector?.id ?? null });
    }
    // Three makers and a single part number: both projects can save different devices under the
    // same product name. This `names` hides the list above within the loop.
    const names = { manufacturer: `Maker ${random(3)}`, partNumber: "Box" };
    if (random(2))
      store().saveDeviceAsNewProduct(id, { ...names, category: "A", subcategory: "B" });
  }
  const plate = store().createWallplate(true, `Plate ${"AB"[random(2)]}`);
  // A draw of 0 keeps both faces, 1 only the male one, so no plate is without a connection.
  for (const face of ["xlr-3-female", "xlr-3-male"].slice(random(2))) {
    store().addWallplateConnection(plate, face);
  }
  // Read from the store again, since the devices made above do not have the jacks that were added
  // there.
  const page = store().scene.schematic?.devices ?? [];
  for (const from of page) {
    const to = page[random(page.length)];
    // For a device without jacks this draws from one instead of none; index 0 then finds nothing,
    // and the check below passes over the pair.
    const [start, end] = [from, to].map(
      (device) => device?.ports[random(device.ports.length || 1)],
    );
    if (!to || !start || !end) continue;
    const jacks = [start, end].map(({ id }, i) => ({ deviceId: (i ? to : from).id, portId: id }));
    store().linkSchematicPorts(jacks[0] as JackPick, jacks[1] as JackPick, true);
  }
}

// ── What a drawing says ──────────────────────────────────────────────────────

/** A word of the standards: its id counts where everybody has it, and its name where not. */
interface Word {
  id: Id;
  name: string;
}

/** Whatever a project calls them, they are wired in a way of their own. */
const wordsOfTheProgram = [
  ...["network", "ethernet", "dante", "aes67", "avb", "ndi", "smpte-2110", "sdvoe", "dm-nvx"],
  ...["ipbaset", "speaker", "power"],
];

/** Every device with its jacks, and every wire, as words and texts */
function readPage({ schematic, ...scene }: Scene, ids: readonly Id[]): (string | Word)[] {
  const standards = scene.schematicStandards;
  // The list follows the order of `ids`, not that of the page, which is what lets two pages be
  // compared by position. An id that is not found drops out silently and makes the list shorter.
  const devices = ids.flatMap((id) => schematic?.devices.find((device) => device.id === id) ?? []);
  // Only wires with both ends among the devices count; one that leads out of the selection is left
  // out.
  const links = schematic?.links.filter(({ from, to }) =>
    [from, to].every((end) => ids.includes(end?.deviceId ?? "")),
  );
  const words = (item: { signal: Id; format: Id }): Word[] => [
    { id: item.format, name: formatLabel(item.format, standards) },
    ...(wordsOfTheProgram.includes(item.format)
      ? []
      : [{ id: item.signal, name: signalClassName(item.signal, standards) }]),
  ];
  // The number at the end is cut off, so "Plate A 2" and "Plate A" read the same. The names of
  // devices below are treated likewise.
  const plateName = (device: SchematicDevice) =>
    scene.wallplates?.find(({ id }) => id === device.wallplateId)?.name.replace(/ \d+$/, "") ?? "";
  return [
    ...devices.flatMap((device) => [
      deviceNameParts(device, deviceProduct(device, scene.productOverrides)).full.replace(
        / \d+$/,
        "",
      ),
      plateName(device),
      ...device.ports.flatMap((port) => [
        ...[port.name, connectorLabelOf(port, standards)],
        ...words(port),
      ]),
    ]),
    ...(links ?? []).flatMap((link) => {
      const { from, to } = linkEndPorts(link, (id) => devices.find((device) => device.id === id));
      const cable = linkCableType(link, [from, to], standards);
      return [from?.name ?? "", to?.name ?? "", cable, ...words(link)];
    }),
  ];
}

const { signalClasses, formats } = defaultStandards();
/**
 * Formats come after classes: where both have the same id, the label of the format is the one
 * kept.
 */
const builtIn = new Map([
  ...signalClasses.map(({ id, name }) => [id, name] as const),
  ...formats.map(({ id, label }) => [id, label] as const),
]);

function saysTheSame(before: string | Word, after: string | Word | undefined): boolean {
  if (typeof before === "string" || typeof after !== "object") {
    // Only where nothing was said does the other project have a say.
    return before === after || before === "";
  }
  const { id, name } = before;
  // Being fixed lets the same id pass under another name. "dante" called "Light" before and
  // "Dante" after says the same, as the program knows that id. A built-in id outside that list
  // counts only if it still had its built-in name where it was copied.
  const isFixed = builtIn.get(id) === name || wordsOfTheProgram.includes(id);
  // An own one that was renamed is known by the name that made its id.
  const isRenamed = !builtIn.has(id) && isIdOfOne([name, after.name], id);
  return name === after.name || (id === after.id && (isFixed || isRenamed));
}

test.each(Array.from({ length: 40 }, (_, seed) => seed))(
  "random selections keep their meaning: %i",
  (seed) => {
    const random = seededNumbers(seed);
    makeProject(random);
    // Keeps about two of three devices, in the order of the page. If none is left, the pasting
    // below is skipped and only the project's own devices are compared.
    const copied = (store().scene.schematic?.devices ?? [])
      .map(({ id }) => id)
      .filter(() => random(3) > 0);
    store().selectSchematicDevices(copied);
    store().copySelection();
    // Has to be read now, as the next project replaces the scene.
    const before = readPage(store().scene, copied);

    makeProject(random);
    const own = (store().scene.schematic?.devices ?? []).map(({ id }) => id);
    const ownBefore = readPage(store().scene, own);
    // The second paste meets what the first has already brought into the project.
    for (let i = 0; i < 2 && copied.length > 0; i++) {
      expect(store().pasteClipboard()).toBe(true);
      // Relies on the paste selecting what it has added, in the order in which it was copied.
      const after = readPage(store().scene, store().selectedSchematicIds);
      expect(before.filter((said, at) => !saysTheSame(said, after[at]))).toEqual([]);
      // The comparison above walks through `before` only, so entries added at the end would go
      // unnoticed without this.
      expect(after).toHaveLength(before.length);
    }
    // Strict equality here, with ids and names: pasting must not change what the project's own
    // devices say.
    expect(readPage(store().scene, own)).toEqual(ownBefore);
  },
);
