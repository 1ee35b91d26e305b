/*
 * Exercises the edits to signals, formats and connectors through the store, with the same small
 * scene loaded before each test. That scene uses some of the built-in standards in jacks, a wire
 * and a plate, so the tests can show what blocks a deletion and what follows when something is
 * moved or removed. Results are read back from the scene, from `userMessage` and from `past`,
 * which tells whether an edit was recorded. Many expected ids, labels and orders come from the
 * built-in standards, so a change to those can alter the results.
 */
import { beforeAll, beforeEach, describe, expect, test } from "vitest";
import type { Scene } from "../../foundations/model/scene";
import { defaultStandards } from "../../signals/model/standards/defaultStandards";
import { editorStore } from "../../store/editorStore";
import { createNewScene } from "../../store/model/newScene";
import { installStoreWiring } from "../../store/storeWiring";

const store = editorStore.getState;
/**
 * A function and not a value, because an edit may replace the scene: each call looks at the
 * current one.
 */
const standards = () => store().scene.schematicStandards;
const formatOf = (id: string) => standards().formats.find((format) => format.id === id);

/**
 * One HDMI wire between two devices, a loose "other" jack, and a wall plate with an XLR, which had a
 * BNC in an older version.
 */
function wiredScene(): Scene {
  const scene = createNewScene();
  const hdmi = { signal: "video", format: "hdmi", connector: "hdmi", name: "HDMI" };
  const loose = { signal: "control", format: "other", connector: "other", name: "Loose" };
  // The direction goes to both jacks: a has only outputs, b only inputs.
  const device = (id: string, direction: "in" | "out") => ({
    id,
    productId: "custom",
    role: "source",
    label: id,
    position: { x: 0, y: 0 },
    ports: [
      { id: `${id}-1`, direction, ...hdmi },
      { id: `${id}-2`, direction, ...loose },
    ],
  });
  scene.schematic?.devices.push(device("a", "out"), device("b", "in"));
  // The wire joins the HDMI jacks alone, so "other" is in use through jacks and not through a
  // wire.
  scene.schematic?.links.push({
    id: "w",
    from: { deviceId: "a", portId: "a-1" },
    to: { deviceId: "b", portId: "b-1" },
    signal: "video",
    format: "hdmi",
    renderMode: "line",
  });
  const xlr = { id: "c", name: "Mic", signal: "audio", format: "analog-audio", x: 1, y: 1 };
  // Stands only in the version "old", so a search of the current plate alone would not find SDI in
  // use.
  const bnc = { ...xlr, signal: "video", format: "sdi", face: "bnc" };
  const plateType = "1-gang";
  const today = { plateType, connections: [{ ...xlr, face: "xlr-3-female" }], annotations: [] };
  scene.wallplates = [
    {
      id: "plate",
      name: "Plate",
      ...today,
      versions: [
        { id: "old", ...today, connections: [bnc] },
        { id: "now", ...today },
      ],
      currentVersionId: "now",
    },
  ];
  return scene;
}

beforeAll(installStoreWiring);
// Loading also leaves `past` empty, which the counts of undo steps below rely on.
beforeEach(() => store().loadScene(wiredScene()));

test("a new signal comes with a format and the next free colour", () => {
  // The id is made from the name: outer blanks fall away and the inner one becomes a hyphen.
  expect(store().addSignalClass(" Stage Box ")).toBe("stage-box");
  // Seven classes exist before this one, so it takes legend place 8 and the colour at index 7 of
  // the list, counted round if the list is shorter.
  expect(standards().signalClasses.at(-1)).toEqual({
    id: "stage-box",
    name: "Stage Box",
    color: "#495057",
    lineStyle: "solid",
    lineWeight: 1,
    legendOrder: 8,
  });
  expect(formatOf("stage-box")).toEqual({
    id: "stage-box",
    label: "Stage Box",
    signalId: "stage-box",
  });
  // "hdmi" is free among the signals but taken by a format. The new signal needs an id that is
  // free in both lists, hence the 2.
  expect(store().addSignalClass("HDMI")).toBe("hdmi-2");
  // Class and format are added in one step, so two calls make two entries.
  expect(store().past).toHaveLength(2);
});

describe("what the project uses can't be deleted", () => {
  test.each([
    [
      "a signal",
      () => store().deleteSignalClass("video"),
      "“Video” is still in use. Pick a signal to move its formats to first.",
    ],
    [
      "a signal of a plate",
      () => store().deleteSignalClass("audio"),
      "“Audio” is still in use. Pick a signal to move its formats to first.",
    ],
    [
      "a format",
      () => store().deleteFormat("hdmi"),
      "HDMI is still in use. Change those ports first.",
    ],
    [
      "a format of an older plate",
      () => store().deleteFormat("sdi"),
      "SDI is still in use. Change those ports first.",
    ],
    [
      "a connector",
      () => store().deleteConnectorDef("other"),
      "Ports still use Other. Change them first.",
    ],
    [
      "a plate's connector",
      () => store().deleteConnectorDef("xlr-3-female"),
      "Ports still use XLR 3F. Change them first.",
    ],
  ])("%s", (_what, remove, message) => {
    const before = standards();
    remove();
    expect(store().userMessage).toBe(message);
    expect(store().past).toHaveLength(0);
    // Compared by identity: a refusal has to leave the very same object in place, not an equal
    // copy.
    expect(standards()).toBe(before);
  });
});

test("a deleted signal hands its formats, jacks, wires and plate connectors to another", () => {
  store().deleteSignalClass("video", "usb");
  store().deleteSignalClass("audio", "control");
  const { schematic, wallplates } = store().scene;
  expect(schematic?.links[0]?.signal).toBe("usb");
  expect(schematic?.devices.map(({ ports }) => ports[0]?.signal)).toEqual(["usb", "usb"]);
  expect(formatOf("hdmi")?.signalId).toBe("usb");
  // The connector was audio, so it follows the second deletion and not the first.
  expect(wallplates?.[0]?.connections[0]?.signal).toBe("control");

  // Nothing in the scene uses this signal, so it needs no heir and its formats go with it.
  store().deleteSignalClass("speaker");
  expect(formatOf("speaker")).toBeUndefined();
});

test("the jacks of a wall plate stand in the order of their new signal, as after opening", () => {
  // The plate has a device on the page, the last in the list, whose jacks are read below.
  const plateId = store().createWallplate(true);
  for (const face of ["xlr-3-female", "hdmi"]) store().addWallplateConnection(plateId, face);
  const jacks = () =>
    store()
      .scene.schematic?.devices.at(-1)
      ?.ports.map(({ format }) => format);
  expect(jacks()).toEqual(["analog-audio", "hdmi"]);
  // Audio stands before video, and control after it. Handing the audio jack to control therefore
  // swaps the two jacks.
  store().deleteSignalClass("audio", "control");
  expect(jacks()).toEqual(["hdmi", "analog-audio"]);
});

test("a deleted format or connector leaves no trace in the others", () => {
  store().deleteFormat("ethernet");
  expect(formatOf("dante")?.compatibleWith).toEqual(["aes67"]);
  expect(standards().portTemplates.some(({ formatId }) => formatId === "ethernet")).toBe(false);
  store().deleteConnectorDef("rj45");
  // The default is taken away as a property, not set to `undefined`, and the connector that is
  // left isn't made the new default.
  expect(formatOf("ipbaset")).not.toHaveProperty("defaultConnector");
  expect(formatOf("ipbaset")?.connectors).toEqual(["ethercon"]);
});

test("a reset keeps what jacks still use, with its signal and connectors", () => {
  const intercom = store().addSignalClass("Intercom");
  store().addSignalClass("Unused");
  const partyLine = store().addFormat(intercom, "Party line");
  const plug = store().addConnectorDef("XLR 6", "Audio");
  store().updateFormat(partyLine, { defaultConnector: plug });
  store().updateFormat("hdmi", { label: "H" });
  // This jack is what puts the new format, and through it the Intercom signal, in use. "Unused"
  // has no jack and has to go.
  store().addPortType("a", partyLine);
  store().resetSchematicStandards();
  const { signalClasses, formats, connectors } = standards();
  const fresh = defaultStandards();
  // Built-in records come first, so what lies beyond their count is what the reset carried over.
  expect(signalClasses.slice(fresh.signalClasses.length).map(({ id }) => id)).toEqual([intercom]);
  // The format that was made along with Intercom is dropped, because no jack uses it.
  expect(formats.slice(fresh.formats.length).map(({ id }) => id)).toEqual([partyLine]);
  expect(connectors.slice(fresh.connectors.length).map(({ id }) => id)).toEqual([plug]);
  // HDMI is in use as well, but the built-in list already has that id, so the built-in record wins
  // over the renamed one.
  expect(formatOf("hdmi")?.label).toBe("HDMI");
});

test("changes reach one record, and what is cleared is gone", () => {
  // The cast lets `id` and `signalId` through, which the type forbids. Both have to be ignored,
  // while the undefined colour removes that field.
  store().updateFormat("dante", {
    color: undefined,
    label: "DANTE",
    id: "x",
    signalId: "usb",
  } as object);
  expect(formatOf("dante")).toMatchObject({ label: "DANTE", signalId: "audio", labelPrefix: "DA" });
  expect(formatOf("dante")).not.toHaveProperty("color");

  // Each kind fills a field of its own, so the second call keeps the part number of the first.
  store().setFormatCableType("hdmi", " Belden 1 ");
  store().setFormatCableType("hdmi", "OM4", "fiber");
  expect(formatOf("hdmi")?.cable).toEqual({ partNumber: "Belden 1", fiberType: "OM4" });
  // A text of blanks counts as empty, and once the last field is cleared the whole `cable` goes.
  store().setFormatCableType("hdmi", "");
  store().setFormatCableType("hdmi", " ", "fiber");
  expect(formatOf("hdmi")).not.toHaveProperty("cable");

  const steps = store().past.length;
  // An unknown id changes nothing, so no undo step may appear.
  store().updateSignalClass("nothing", { name: "x" });
  expect(store().past).toHaveLength(steps);
});
