// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { mount } from "../../../tests/fixtures/mount";
import { jack, roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import type { BridgeResult, DrawingBridge } from "../../foundations/model/files/bridgeContract";
import { editedSchematicPage } from "../../schematic/model/pages/schematicPages";
import { editorStore } from "../../store/editorStore";
import { setShellState, shellState } from "../services/shellState";
import { SheetExportSurface } from "../views/SheetExportSurface";
import { runSheetOutput, sheetSurfaceClass } from "./sheetOutput";

/**
 * This is the getter, not a state: store() reads afresh each time, so changes made by a call
 * before it are seen.
 */
const store = editorStore.getState;
const pages = () => store().scene.sheet?.pages ?? [];
const ids = () => pages().map(({ id }) => id);
const written: BridgeResult = { ok: true, canceled: false, path: "/home/ana/Hall.pdf" };
const surfaceText = () => document.querySelector(`.${sheetSurfaceClass}`)?.textContent;

// A new project already has one sheet, so the two added here make three: AV100, AV101 and AV102.
beforeEach(() => {
  store().newProject("Hall");
  store().addSheetPage();
  store().addSheetPage();
  setShellState({ projectShown: true, notice: null });
  mount(<SheetExportSurface />);
  // The output waits for what React draws, so React must not wait for the test.
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false });
});
afterEach(() => {
  // The last test needs a page without a bridge, so none may stay behind.
  delete window.ondrel;
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
});

/** A host that asks for all sheets, and keeps what it was shown. */
function startHost(result = written) {
  const shown: (string | undefined)[] = [];
  const exportSheetPdf = vi.fn<DrawingBridge["exportSheetPdf"]>(async ({ pageCount }) => {
    for (let index = 0; index < pageCount; index += 1) {
      // A plain false ends the output as cancelled, before the sheet is noted in shown. With no
      // function on the window the result is undefined, and the loop goes on.
      if ((await window.__ondrelPrepareSheetExport?.(index)) === false) {
        return { ok: true, canceled: true, path: null };
      }
      // Read only after the wait above, so it is the sheet that was drawn for this index and not
      // the one before.
      shown.push(surfaceText()?.match(/AV\d+/)?.[0]);
    }
    return result;
  });
  window.ondrel = { isDesktop: true, exportSheetPdf } as unknown as DrawingBridge;
  return { exportSheetPdf, shown };
}

test("sheets go out in their order, one output at a time", async () => {
  const { exportSheetPdf, shown } = startHost();
  // Kept to compare by identity at the end: an output that changed anything in the store, even for
  // a moment, would leave another state object.
  const before = store();
  // Not awaited, so the next call meets an output that is still running. The ids are reversed to
  // show that the sheets follow the order of the project and not that of the call.
  const output = runSheetOutput(ids().reverse(), "pdf");
  // Ends without reaching the host, which is why exportSheetPdf is counted once.
  await runSheetOutput(ids(), "pdf");
  await output;
  expect(exportSheetPdf).toHaveBeenCalledOnce();
  expect(exportSheetPdf.mock.lastCall?.[0]).toMatchObject({
    defaultPath: "Hall-sheet.pdf",
    pageWidthInches: 24,
    pageHeightInches: 18,
  });
  expect(shown).toEqual(["AV100", "AV101", "AV102"]);
  expect(store()).toBe(before);
  expect(surfaceText()).toBeUndefined();
  expect(document.getElementById("ondrel-sheet-pdf-page")).toBeNull();
});

test.each([
  ["The disk is full.", "The disk is full."],
  [undefined, "Could not export sheet PDF."],
])("a host that fails with %j is quoted, and the next try works", async (error, message) => {
  startHost({ ok: false, canceled: false, path: null, error });
  await runSheetOutput(ids(), "pdf");
  expect(shellState().notice).toEqual({ message });
  // A second run shows two things: the failed output no longer blocks the next one, and its notice
  // is taken away.
  startHost();
  await runSheetOutput(ids(), "pdf");
  expect(shellState().notice).toBeNull();
});

test("sheets on which something is cut, covered or missing are named", async () => {
  const [first, second, third] = ids();
  store().setActiveSheetPage(second ?? "");
  // At x 23 the table runs over the right edge of the drawing area, and it is the only thing on
  // AV101.
  store().addSheetTable({ x: 23, y: 3 });
  store().setActiveSheetPage(third ?? "");
  // One step apart at the same height, so the second table lies partly on the first.
  for (const x of [5, 6]) store().addSheetTable({ x, y: 3 });
  const plan = store().addPlanDocument();
  store().addSheetViewport("plan", { documentId: plan });
  // The viewport stays on the sheet after its drawing is gone, which leaves the empty frame.
  store().removePlanDocument(plan);
  startHost();
  await runSheetOutput(ids(), "pdf");
  expect(shellState().notice?.message).toBe(
    "Something leaves the drawing area on AV101. Things overlap on AV102. " +
      "A deleted drawing leaves an empty frame on AV102.",
  );
  startHost();
  // AV101 and AV102 still have their faults, but only sheets that go out are reported, so the
  // notice is empty.
  await runSheetOutput([first ?? ""], "pdf");
  expect(shellState().notice).toBeNull();
});

test("a sheet whose older version is still open is named", async () => {
  const [page] = pages();
  store().addSheetPageVersion(page?.id ?? "");
  startHost();
  await runSheetOutput(ids(), "pdf");
  expect(shellState().notice).toBeNull();
  // The page was read before the new version was added, so its versions[0] is the older one. Until
  // this line the new version was open, and the first output had nothing to report.
  store().setSheetPageVersion(page?.id ?? "", page?.versions[0]?.id ?? "");
  startHost();
  await runSheetOutput(ids(), "pdf");
  expect(shellState().notice?.message).toBe("What went out is an older version of AV100.");
});

test("sheets that share their number are named, also when only one of them goes out", async () => {
  // The space at the end is deliberate: "AV100 " must still count as the same number as "AV100".
  store().updateSheetPage(ids()[2] ?? "", { sheetNumber: "AV100 " });
  startHost();
  // Sends out AV100 and AV101 only. The third sheet, which now shares the number, stays behind and
  // must be found all the same.
  await runSheetOutput(ids().slice(0, 2), "pdf");
  expect(shellState().notice?.message).toBe("Another sheet has the number of AV100.");
});

test("a sheet on which two cables have one number is named", async () => {
  const scene = sceneWithDevices(roleDevice("S", "source"), roleDevice("D", "display"));
  const cable = { signal: "video", format: "hdmi", cableId: "V-001", renderMode: "line" } as const;
  const wire = (port: string) => ({ id: port, from: jack("S", port), to: jack("D", port) });
  for (const port of ["p1", "p2"]) {
    // Both links carry the cable number V-001 but join different jacks, p1 to p1 and p2 to p2, so
    // they are two cables and not one drawn twice.
    editedSchematicPage(scene).links.push({ ...cable, ...wire(port) });
  }
  // Keeps the sheets made in beforeEach, since the loaded scene would otherwise bring its own and
  // the numbers expected below would not hold.
  store().loadScene({ ...scene, sheet: store().scene.sheet });
  store().setActiveSheetPage(ids()[1] ?? "");
  store().addSheetViewport("schematic");
  startHost();
  await runSheetOutput(ids(), "pdf");
  expect(shellState().notice?.message).toBe("Two cables have the same number on AV101.");
});

test("a sheet that can't be drawn ends the output instead of leaving an empty page", async () => {
  // React reports the failed drawing on the console, which would clutter the test output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { scene } = store();
  const [first, second] = pages();
  const versions = second?.versions.map((version) => ({ ...version, viewports: undefined }));
  const broken = { ...second, versions, viewports: undefined };
  // Set past the store's own actions, with a cast, because the types do not allow a page without
  // viewports. Drawing the second sheet then throws.
  editorStore.setState({
    scene: { ...scene, sheet: { ...scene.sheet, pages: [first, broken] } } as typeof scene,
  });
  const { shown } = startHost();
  await runSheetOutput(ids(), "pdf");
  // The host stops at index 1 before noting anything, so neither the broken sheet nor the sound
  // third one goes out.
  expect(shown).toEqual(["AV100"]);
  expect(shellState().notice?.message).toBe("Lumora can't draw sheet AV101.");
});

test("a plain web page prints the first of the chosen sheets", async () => {
  const printed: (string | undefined)[] = [];
  // Takes the text at the moment of printing, when the surface still holds the sheet.
  window.print = () => printed.push(surfaceText());
  // AV101 and AV102 are chosen, yet a single print with AV101 is expected.
  await runSheetOutput(ids().slice(1), "print");
  expect(printed).toEqual([expect.stringContaining("AV101")]);
});
