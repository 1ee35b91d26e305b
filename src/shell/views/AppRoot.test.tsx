// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { control, mount, passThrough, press, typeText } from "../../../tests/fixtures/mount";
import type {
  BridgeResult,
  DrawingBridge,
  MenuAction,
  RecentProject,
} from "../../foundations/model/files/bridgeContract";
import { serializeProject } from "../../project/model/projectFile";
import { editorStore } from "../../store/editorStore";
import { createNewScene } from "../../store/model/newScene";
import { installStoreWiring } from "../../store/storeWiring";
import { useShell } from "../services/shellState";
import { AppRoot } from "./AppRoot";
import * as program from "./ProgramWindow";

// The tests mount AppRoot with the program module already loaded and never call openProgram, so
// the wiring it would install is put in place here, once for all tests.
installStoreWiring();

// Both stores live at module level and would carry one test's project and dialogs into the next.
// The `true` replaces the whole shell state instead of merging into it.
beforeEach(() => {
  useShell.setState(useShell.getInitialState(), true);
  editorStore.getState().newProject();
});

/**
 * Work that was never saved to a file: its path is null, so after a restore only the content and
 * the name can identify it.
 */
const recovery = {
  content: serializeProject(createNewScene("Hall")),
  projectName: "Hall",
  projectPath: null,
  savedAt: null,
};

test("a project that the desktop hands over waits for the question about unsaved work", async () => {
  const host = await start({ readRecovery: async () => ({ ok: true, recovery }) });
  expect(dialogText()).toContain("Restore unsaved work?");
  // The subscription itself is held back: the host is not asked for open requests until the
  // question is answered.
  expect(host.onOpenFileRequest).not.toHaveBeenCalled();

  await pressAndSettle("Restore");
  expect(projectName()).toBe("Hall");
  expect(headerText()).toContain("EDITED");
  expect(host.onOpenFileRequest).toHaveBeenCalledOnce();
  // Restored work is not on the disk yet, so its copy has to outlive the restore.
  expect(host.clearRecovery).not.toHaveBeenCalled();
});

// The last column counts the calls to keepRecovery. A failed read gives nothing to put aside,
// hence 0; the content "{" is read but is no complete JSON, so that copy is put aside once.
test.each([
  ["can't be read for now", { ok: false, recovery: null, error: "The disk is full." }, 0],
  ["isn't whole", { ok: true, recovery: { ...recovery, content: "{" } }, 1],
])("a copy of unsaved work that %s is not written over", async (_what, reply, timesPutAside) => {
  const keepRecovery = vi.fn(async () => ({ ok: true }));
  await start({ readRecovery: async () => reply, keepRecovery });
  // Only the copy that was read leads to the question. The failed read shows its message straight
  // away, with no Restore button to press.
  if (dialogText()?.includes("Restore unsaved work?")) await pressAndSettle("Restore");
  expect(dialogText()).toContain("Could not restore the autosaved copy.");
  expect(keepRecovery).toHaveBeenCalledTimes(timesPutAside);
});

test("restored work does not make way for a new project that was begun before the question", async () => {
  // The promise's executor runs at once, so readCopy is the real resolver before the program
  // starts. The test thereby decides when the copy arrives.
  let readCopy = () => {};
  const copy = new Promise<void>((resolve) => {
    readCopy = resolve;
  });
  await start({ readRecovery: () => copy.then(() => ({ ok: true, recovery })) });
  // Opens the dialog for a new project while the copy is still unread.
  await pressAndSettle("New");
  await act(async () => readCopy());
  await pressAndSettle("Restore");
  expect(projectName()).toBe("Hall");
  // `control` throws when it finds no match, so this proves that the new project dialog went away
  // with the restore.
  expect(() => control("Start")).toThrow();
});

test("what is changed while another project is being read is asked about", async () => {
  let readFile = () => {};
  const opened = { ...dismissed, canceled: false, path: "/Hall.lumo", content: recovery.content };
  await start({
    openProject: () =>
      new Promise((resolve) => {
        // Every call to openProject makes a new promise and replaces readFile, so the second call
        // to readFile below answers the second request.
        readFile = () => resolve(opened);
      }),
  });
  await startProject();
  await pressAndSettle("Open project");
  // The edit falls between the request and its answer. A check made only before the file dialog
  // would miss it, and the name "Foyer" would be lost.
  passThrough("Project name", "Foyer");
  await act(async () => readFile());
  await pressAndSettle("Cancel");
  expect(projectName()).toBe("Foyer");

  await pressAndSettle("Open project");
  // This time the project is already edited, so the question comes before the file is read.
  // Nothing changes afterwards, and the file then opens without a second question.
  await pressAndSettle("Don't Save");
  await act(async () => readFile());
  expect(projectName()).toBe("Hall");
});

test("a click on the first screen waits for the program that loads behind it", async () => {
  const { redraw } = mount(<AppRoot program={null} />);
  press("New");
  // The redraw keeps the component's state, in which the early click is stored, and the command
  // runs once the program is there.
  await act(async () => redraw(<AppRoot program={program} />));
  expect(control("Start")).toBeTruthy();
});

test("a save holds the name that is still being typed, and no change made while it runs", async () => {
  const host = await start();
  await startProject();
  const written = holdBack(host.saveProjectAs);
  const field = control<HTMLInputElement>("Project name");
  act(() => field.focus());
  typeText(field, "Hall");
  // The field still has the focus here, so the save must commit the typed name itself before it
  // collects the content.
  await chooseInMenu("save");
  expect(JSON.parse(written.content()).scene.projectName).toBe("Hall");

  // The content is already with the host, so this edit is not in the file. The header must show
  // the new file name and EDITED together.
  passThrough("Schematic name", "Signals");
  await written.finish();
  expect(headerText()).toMatch(/Hall\.lumo.*EDITED/);
});

test("a window that is closed right after Save asks nothing", async () => {
  const host = await start();
  await startProject();
  const written = holdBack(host.saveProjectAs);
  passThrough("Project name", "Hall");
  await chooseInMenu("save");
  // Not awaited yet: the answer depends on the save, which is held back until the next line.
  // Awaiting it here would block the test.
  const state = window.__ondrelLeaveState?.();
  await written.finish();
  expect(await state).toMatchObject({ dirty: false });
});

test("the window stays open for what was changed during its last save", async () => {
  const host = await start();
  await startProject();
  const written = holdBack(host.saveProjectAs);
  let mayLeave: Promise<boolean> | undefined;
  act(() => {
    // Only the promise is kept, so that the project can be changed while the save for quitting is
    // still running.
    mayLeave = window.__ondrelSaveForQuit?.();
  });
  passThrough("Project name", "Hall");
  await written.finish();
  // The save itself succeeded; false comes from the name that was changed after its content was
  // handed over.
  expect(await mayLeave).toBe(false);
});

test("a project that can't be saved is not replaced by another", async () => {
  const full = { ok: false, canceled: false, path: null, error: "The disk is full." };
  const host = await start({ saveProjectAs: async () => full });
  await startProject();
  passThrough("Project name", "Hall");
  await pressAndSettle("Open project");
  await pressAndSettle("Save");
  expect(dialogText()).toContain("The disk is full.");
  expect(host.openProject).not.toHaveBeenCalled();
  expect(projectName()).toBe("Hall");
});

test("a recent project whose file went away can be taken off the list", async () => {
  const gone: RecentProject = {
    path: "/home/ana/Hall.lumo",
    name: "Hall",
    folder: "/home/ana",
    kind: "lumo",
    openedAt: 0,
    missing: false,
  };
  // The host reads this variable on each call, so a list fetched after the removal comes back
  // empty.
  let recents = [gone];
  const host = await start({
    recentProjects: async () => recents,
    openProjectAt: async () => ({ ...dismissed, ok: false, code: "missing", content: null }),
    forgetRecentProject: vi.fn(async () => {
      recents = [];
      return true;
    }),
  });
  await act(async () => document.querySelector<HTMLElement>("#welcomeRecent button")?.click());
  expect(dialogText()).toContain("Can't find Hall");
  await pressAndSettle("Remove from list");
  expect(host.forgetRecentProject).toHaveBeenCalledWith(gone.path);
  expect(document.body.textContent).toContain("No recent projects yet");
});

test("a name being typed stays with its drawing when another pane is pressed", async () => {
  await start();
  await startProject();
  press("Double");
  const field = control<HTMLInputElement>("Schematic name");
  act(() => field.focus());
  typeText(field, "Signals");
  act(() => {
    // Only a pointerdown is sent, without moving the focus by hand. The typed name must reach the
    // schematic before the pane's switch puts the elevation's name in the field.
    control("Pane 2").dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  });
  expect(control("Elevation name")).toBeTruthy();
  expect(editorStore.getState().scene.schematic?.name).toBe("Signals");
});

test("a drawing that can't be drawn leaves the rest at work, and the project to be saved", async () => {
  // React logs errors that a boundary catches; the mock keeps this expected one out of the output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  const host = await start();
  await startProject();
  const { scene } = editorStore.getState();
  // A schematic document with nothing but an id makes drawing fail. The cast is needed because the
  // scene's type forbids such a value.
  const broken = { ...scene, schematic: undefined, schematicDocuments: [{ id: "schem-1" }] };
  act(() => editorStore.setState({ scene: broken as unknown as typeof scene }));
  expect(document.body.textContent).toContain("Lumora can't show this drawing.");
  // The hook for leaving the window is still there, so the failure did not take down the part that
  // registers it.
  expect(window.__ondrelLeaveState).toBeDefined();

  // Whatever mends the project brings the drawing back.
  act(() => editorStore.setState({ scene }));
  expect(document.body.textContent).not.toContain("Lumora can't show");
  passThrough("Project name", "Hall");
  await chooseInMenu("save");
  expect(host.saveProjectAs).toHaveBeenCalled();
});

// ── A host that answers from a script ────────────────────────────────────────

const dismissed: BridgeResult = { ok: true, canceled: true, path: null };

/**
 * Builds the host, puts it on the window and mounts the app. By default nothing is recovered, no
 * news are shown and file dialogs come back dismissed; `answers` is spread last and so replaces
 * any of these.
 */
async function start(answers: Partial<DrawingBridge> = {}) {
  let menuListener: (action: MenuAction) => void = () => {};
  const host = {
    isDesktop: true,
    appInfo: async () => ({ version: "1.4.0", platform: "linux", home: "/home/ana" }),
    recentProjects: async () => [],
    rememberRecentProject: async () => true,
    readPageViews: async () => ({}),
    writePageViews: async () => true,
    writePageViewsNow: () => {},
    openProject: vi.fn(async () => ({ ...dismissed, content: null })),
    saveProjectAs: vi.fn<DrawingBridge["saveProjectAs"]>(async () => dismissed),
    readStandardLogo: async () => ({ ok: true, dataUrl: null }),
    readStandardSheetLayout: async () => ({ ok: true, layout: null }),
    readStandardTitleBlockSettings: async () => ({ ok: true, settings: null }),
    readRecovery: async () => ({ ok: true, recovery: null }),
    writeRecovery: async () => ({ ok: true }),
    writeRecoveryNow: () => {},
    clearRecovery: vi.fn(async () => ({ ok: true })),
    whatsNewOnLaunch: async () => ({ show: false, version: "" }),
    onOpenFileRequest: vi.fn(() => () => {}),
    onHelpShow: () => () => {},
    onMenuAction: (listener: typeof menuListener) => {
      menuListener = listener;
      return () => {};
    },
    ...answers,
  };
  // The host must be in place before the mount, because the app's effects already ask it for
  // facts.
  window.ondrel = host as unknown as DrawingBridge;
  // Bound to this host's listener, so a menu choice reaches the app mounted last. It works only
  // after `start`.
  chooseInMenu = (action) => act(async () => menuListener(action));
  await act(async () => void mount(<AppRoot program={program} />));
  return host;
}

let chooseInMenu: (action: MenuAction) => Promise<void>;

/** Keeps the host's answer to Save As back until `finish`. */
function holdBack(saveProjectAs: unknown) {
  // vi.mocked changes the type only. The function passed in must already be a mock, as the default
  // saveProjectAs is.
  const request = vi.mocked(saveProjectAs as DrawingBridge["saveProjectAs"]);
  let answer: (result: BridgeResult) => void = () => {};
  request.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  return {
    // Takes the content of the latest call, whether it is one string or a list of pieces. Before
    // any call it is an empty string.
    content: () => [request.mock.lastCall?.[0].content ?? ""].flat().join(""),
    async finish() {
      // The save may reach the host some steps later. Answering before that would call the empty
      // placeholder, and the save would never end.
      await vi.waitFor(() => expect(request).toHaveBeenCalled());
      await act(async () => answer({ ok: true, canceled: false, path: "/home/ana/Hall.lumo" }));
    },
  };
}

async function startProject(): Promise<void> {
  await pressAndSettle("New");
  await pressAndSettle("Start");
}

/**
 * The async act lets the promises and renders that a click sets off settle before the next check.
 */
const pressAndSettle = (name: string) => act(async () => control(name).click());
const projectName = () => control<HTMLInputElement>("Project name").value;
const headerText = () => document.querySelector("header")?.textContent;
const dialogText = () => document.querySelector('[role="alertdialog"]')?.textContent;
