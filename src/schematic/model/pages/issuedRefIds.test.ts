/*
 * Drives the real editor store through whole user actions and compares the ids that devices show,
 * page by page, as one short string. Each test starts from speakers A, B and C on one page,
 * counted SPK-1 to SPK-3. A page is then sent out in one of several ways, after which devices are
 * removed, moved, copied or given another role. Actions work on the open page and the present
 * selection, so the order of the calls matters.
 */
import { beforeEach, expect, test } from "vitest";
import { roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import type { Id } from "../../../foundations/model/scene";
import { parseProjectFile, serializeProject } from "../../../project/model/projectFile";
import { editorStore } from "../../../store/editorStore";
import { refIdsOnPages } from "../devices/deviceLabels";

/**
 * This is the getter, not a snapshot: calling it anew after an action reads the state which that
 * action left.
 */
const store = editorStore.getState;
const pages = () => store().scene.schematicDocuments ?? [];
/** "A1 C3": each device with its number, page by page */
const shown = () => {
  const refIds = refIdsOnPages(pages());
  // The fixture's ids are single letters, so a longer id belongs to a device added during the
  // test. Only the speaker prefix is cut off; other roles keep theirs, as in "CAMP-1" for device C
  // with AMP-1.
  const textOf = (id: Id) => `${id.length > 1 ? "new " : id}${refIds.get(id)?.replace("SPK-", "")}`;
  return pages().map(({ devices }) => devices.map(({ id }) => textOf(id)).join(" "));
};
const open = (page: number) => store().setActiveSchematicId(pages()[page]?.id ?? "");
const add = () => store().addSchematicDevice("legacy:speaker") ?? "";
const cut = (...ids: Id[]) => {
  store().selectSchematicDevices(ids);
  store().cutSelection();
};

beforeEach(() => {
  store().loadScene(sceneWithDevices(...["A", "B", "C"].map((id) => roleDevice(id, "speaker"))));
});

/**
 * The sheet view must be open while the sheet is filled, and the version is added last so that it
 * holds what was put there. Going back to the schematic lets the test edit devices again.
 */
const issueSheet = (fill: () => void) => {
  store().setActiveView("sheet");
  fill();
  store().addSheetPageVersion(store().scene.sheet?.pages[0]?.id ?? "");
  store().setActiveView("schematic");
};
/**
 * The names are kept in different places: in versions of the schematic, or in the page's
 * issuedNames when just a table or a wall has named the devices.
 */
const sendOut = {
  "with a version of its own": () => store().addSchematicVersion(),
  "on a sheet": () => issueSheet(() => store().addSheetViewport("schematic")),
  "in a table alone": () =>
    issueSheet(() => {
      const id = store().addSheetTable({ x: 2, y: 15 }) ?? "";
      // A table without a type counts as a sheet index, which names no devices. As a cable
      // schedule it makes the page remember its ids.
      store().updateSheetTable(id, { type: "cableSchedule" });
    }),
  "on a wall alone": () => {
    // A view of a room names just the devices that have components placed, so all three go on the
    // wall first.
    for (const id of ["A", "B", "C"]) store().placeSchematicOnElevation(id);
    issueSheet(() => store().addSheetViewport("elevation"));
  },
};

test.each(Object.entries(sendOut))(
  "once a page went out %s, its devices keep their ids, and no other gets them",
  (_, send) => {
    send();
    store().removeSchematicDevice("B");
    expect(shown()).toEqual(["A1 C3"]);
    add();
    // SPK-2 is free on the page but went out with B, so the new device gets 4.
    expect(shown()).toEqual(["A1 C3 new 4"]);
    store().updateSchematicDevice("A", { refId: "CAM" });
    expect(shown()).toEqual(["ACAM C3 new 4"]);
    // The former id has to survive in the file: once the typed one is cleared, A goes back to 1,
    // not on to 5.
    store().loadScene(parseProjectFile(serializeProject(store().scene)).scene);
    store().updateSchematicDevice("A", { refId: "" });
    expect(shown()).toEqual(["A1 C3 new 4"]);
    const steps = store().past.length;
    store().undo();
    store().redo();
    expect([shown(), store().past.length]).toEqual([["A1 C3 new 4"], steps]);
  },
);

// The counterpart to the tests above: nothing went out, so B and C move up and no refId is written
// to a device.
test("while a page is drawn, its devices are counted, and nothing is stored", () => {
  store().removeSchematicDevice("A");
  expect(shown()).toEqual(["B1 C2"]);
  expect(pages()[0]?.devices.some(({ refId }) => refId)).toBe(false);
});

test("a device that went out is called otherwise on a page that sent out its id, too, and the user hears of it", () => {
  store().addSchematicDocument();
  add();
  issueSheet(() => {
    // Each viewport takes the schematic that is open, so both pages go out on one sheet, and both
    // have issued an SPK-1.
    for (const page of [0, 1]) {
      open(page);
      store().addSheetViewport("schematic");
    }
  });
  open(0);
  cut("A");
  open(1);
  store().pasteClipboard();
  // Page two keeps its own SPK-1, so A gets the next id there. B and C don't move up on the page
  // it left.
  expect(shown()).toEqual(["B2 C3", "new 1 A2"]);
  expect(store().userMessage).toContain("SPK-1 is SPK-2 here");
});

test("a device that went out takes its id to another page and back", () => {
  store().addSchematicDocument();
  open(0);
  sendOut["on a sheet"]();
  cut("B");
  open(1);
  store().pasteClipboard();
  expect(shown()).toEqual(["A1 C3", "B2"]);
  cut("B");
  open(0);
  // Added while B is away, this device must not get SPK-2, or B could not have it again on its
  // return.
  add();
  store().pasteClipboard();
  expect(shown()).toEqual(["A1 C3 new 4 B2", ""]);
});

test("an older version that is edited keeps its ids; one that work goes on from has those of then", () => {
  const first = pages()[0]?.currentVersionId ?? "";
  store().addSchematicVersion();
  store().removeSchematicDevice("A");
  store().setSchematicVersion(first);
  // Removing A from the newer version leaves the first one whole, so it shows all three devices.
  expect(shown()).toEqual(["A1 B2 C3"]);
  store().removeSchematicDevice("B");
  expect(shown()).toEqual(["A1 C3"]);
  store().undo();
  store().addSchematicVersion();
  expect(shown()).toEqual(["A1 B2 C3"]);
});

const goBack = {
  "the last version is deleted": () =>
    store().removeSchematicVersion(pages()[0]?.versions.at(-1)?.id ?? ""),
  "work goes on from the first": () => {
    store().setSchematicVersion(pages()[0]?.versions[0]?.id ?? "");
    store().addSchematicVersion();
  },
};

test.each(Object.entries(goBack))(
  "a device stands on another page by now, and %s: the others are called as they went out",
  (_, comeBack) => {
    sendOut["on a sheet"]();
    cut("A");
    store().addSchematicDocument();
    store().pasteClipboard();
    open(0);
    comeBack();
    // The version that comes back still had A, but A now stands on page two and is not drawn
    // twice. Counted anew, B and C would be 1 and 2.
    expect(shown()).toEqual(["B2 C3", "A1"]);
  },
);

test("a device that is drawn on two pages has one id, whichever version becomes work", () => {
  sendOut["on a sheet"]();
  store().addSchematicDocument();
  for (let count = 0; count < 3; count++) add();
  store().addSchematicVersion();
  const copyId = store().addSchematicDeviceImpersonation("B") ?? "";
  // The last device is the copy of B and goes by its id. Page two has sent out an SPK-2 of its
  // own, so two devices there share the id and the user is told.
  const both = ["A1 B2 C3", "new 1 new 2 new 3 new 2"];
  expect(shown()).toEqual(both);
  expect(store().userMessage).toContain("another SPK-2");
  open(0);
  store().removeSchematicDevice("C");
  goBack["work goes on from the first"]();
  expect(shown()).toEqual(both);
  // The copy is still the same device, not one made anew under an equal label.
  expect(pages()[1]?.devices.at(-1)?.id).toBe(copyId);
});

test("on a page to which devices were moved, no new one gets an id that went out with them", () => {
  sendOut["on a sheet"]();
  cut("A", "B");
  store().addSchematicDocument();
  store().pasteClipboard();
  // With the first page go its versions, so the second must have taken over the names by now. That
  // includes SPK-3 of C, which was never on it: the new device gets 4.
  store().removeSchematicDocument(pages()[0]?.id ?? "");
  store().removeSchematicDevice("A");
  store().loadScene(parseProjectFile(serializeProject(store().scene)).scene);
  add();
  expect(shown()).toEqual(["B2 new 4"]);
});

test.each(["on a sheet", "on a wall alone"] as const)(
  "a copy of a device that went out %s and moved away doesn't get its id there",
  (issue) => {
    store().addSchematicDocument();
    open(0);
    sendOut[issue]();
    open(0);
    cut("B");
    open(1);
    store().pasteClipboard();
    // The pasted device is still selected, so this copies B itself. Pasted on the first page it is
    // a new device, and SPK-2 stays with B.
    store().copySelection();
    open(0);
    store().pasteClipboard();
    expect(shown()).toEqual(["A1 C3 new 4", "B2"]);
  },
);

test("back from a page where its id was taken, a device is called as it went out", () => {
  store().addSchematicDocument();
  for (let count = 0; count < 3; count++) add();
  open(0);
  sendOut["on a sheet"]();
  cut("B");
  open(1);
  store().pasteClipboard();
  expect(shown()).toEqual(["A1 C3", "new 1 new 2 new 3 B4"]);
  cut("B");
  open(0);
  store().pasteClipboard();
  // The cut knows B as SPK-4, its id on page two, but the first page sent it out as SPK-2, and
  // that one counts. B comes last because it was cut from another page and has no former place
  // here.
  expect(shown()).toEqual(["A1 C3 B2", "new 1 new 2 new 3"]);
});

test("another role gets an id of its own, and with the former one comes the former id", () => {
  store().addSchematicVersion();
  store().removeSchematicDevice("A");
  store().setSchematicDeviceRole("C", "amplifier");
  expect(shown()).toEqual(["B2 CAMP-1"]);
  store().setSchematicDeviceRole("C", "speaker");
  // SPK-1 is free since A was removed, yet C gets back the 3 with which it went out.
  expect(shown()).toEqual(["B2 C3"]);
});

test("drawn on two pages, a device with another role or without its typed id is called the same on both", () => {
  add();
  // This happens before anything goes out, so ids are still counted: the added speaker moves up
  // from 4 to 3.
  store().setSchematicDeviceRole("C", "dsp");
  store().addSchematicDocument();
  add();
  store().addSchematicDeviceImpersonation("A");
  open(0);
  sendOut["on a sheet"]();
  store().setSchematicDeviceRole("A", "dsp");
  // DSP-1 belongs to C, so A becomes DSP-2, and its copy on page two follows. The speakers keep 2
  // and 3 although SPK-1 is no longer in use on their page.
  expect(shown()).toEqual(["ADSP-2 B2 CDSP-1 new 3", "new 1 new DSP-2"]);
  store().updateSchematicDevice("A", { refId: "MAIN" });
  // Clearing the typed id must lead back to DSP-2 on both pages, not to the SPK-1 that A had in
  // its former role.
  store().updateSchematicDevice("A", { refId: "" });
  expect(shown()).toEqual(["ADSP-2 B2 CDSP-1 new 3", "new 1 new DSP-2"]);
});
