// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import type { DrawingBridge } from "../../foundations/model/files/bridgeContract";
import { setChoiceHandler } from "../../foundations/services/questions";
import { registerUnsavedEditor } from "../../foundations/services/unsavedEditors";
import { serializeProject } from "../../project/model/projectFile";
import { editorStore } from "../../store/editorStore";
import { createNewScene } from "../../store/model/newScene";
import { isDirty } from "../../store/services/sceneRevisions";
import { installStoreWiring } from "../../store/storeWiring";
import { markProjectShown, shellState } from "../services/shellState";
import { leaveStateForQuit } from "./menuCommands";
import {
  openDroppedFile,
  openProjectCommand,
  openRequestedPath,
  saveProjectAsCommand,
  saveProjectCommand,
} from "./projectCommands";

installStoreWiring();

// The choice handler and the bridge are global, so one left behind would answer for the next test.
afterEach(() => {
  setChoiceHandler(null);
  window.ondrel = undefined;
});

test("no change is lost that comes just before another project shows", async () => {
  editorStore.getState().newProject("Foyer");
  const questions: string[] = [];
  setChoiceHandler(async ({ title, cancelChoice }) => {
    questions.push(title);
    // Cancelling makes showOpenedProject return before loadScene, so the name checked at the end
    // is still that of the project on screen.
    return cancelChoice;
  });
  const content = serializeProject(createNewScene("Hall"));
  const host: Partial<DrawingBridge> = {
    isDesktop: true,
    openProject: async () => ({ ok: true, canceled: false, path: "/Hall.lumo", content }),
    // The rename comes while the cameras are read: after the first check, which found nothing
    // unsaved and asked nothing, and before the new scene is loaded. Only the second check, just
    // before loadScene, can catch it, hence exactly one question.
    async readPageViews() {
      editorStore.getState().setProjectName("Foyer and bar");
      return {};
    },
  };
  window.ondrel = host as DrawingBridge;

  await openProjectCommand();
  expect(questions).toEqual(["Do you want to save the changes to this project?"]);
  expect(editorStore.getState().scene.projectName).toBe("Foyer and bar");
});

test("a dropped file that is no project is refused without a question about changes", async () => {
  editorStore.getState().newProject("Foyer");
  // Makes the project dirty. Without this no question would come in any case, and the test could
  // not tell that the file name is looked at first.
  editorStore.getState().setProjectName("Foyer and bar");
  const ask = vi.fn(async ({ cancelChoice }: { cancelChoice: string }) => cancelChoice);
  setChoiceHandler(ask);
  await openDroppedFile(new File(["%PDF-1.7"], "Level 1.pdf"));
  expect(ask).not.toHaveBeenCalled();
  expect(shellState().notice?.message).toBe("Open a .lumo drawing, or an older .krn.");
});

test("an editor with work of its own is asked before a project from outside takes its place", async () => {
  editorStore.getState().newProject("Foyer");
  const openProjectAt = vi.fn();
  window.ondrel = { isDesktop: true, openProjectAt } as Partial<DrawingBridge> as DrawingBridge;
  // Answering false ends confirmSaveChanges at its first step, before it looks at the project
  // itself, so the path never reaches the bridge.
  const leave = vi.fn(async () => false);
  const editor = { isChanged: () => true, leave, save: async () => true };
  const forget = registerUnsavedEditor(editor);
  await openRequestedPath("/Hall.lumo");
  const library = { flush: async () => {}, saveState: () => "saved" as const };
  // The project has no changes of its own, so dirty can only come from the registered editor.
  // After forget() the same call reports false. The single call of leave counted below is the one
  // from openRequestedPath, so this check asks nobody.
  expect(await leaveStateForQuit(library)).toEqual({ dirty: true, library: "saved" });
  forget();
  expect(leave).toHaveBeenCalledOnce();
  expect(openProjectAt).not.toHaveBeenCalled();
  expect(await leaveStateForQuit(library)).toEqual({ dirty: false, library: "saved" });
});

// Say the slow Save is turn 1 and the Save As turn 2. If the Save As writes, newestWritten becomes
// 2, and turn 1 then returns true without touching path or revision. If it is cancelled,
// newestWritten is not raised, so turn 1 still records its own file.
test.each([
  ["has written", "/New.lumo", "/New.lumo"],
  ["was cancelled", null, "/Slow/Hall.lumo"],
])("a slow Save ends after a Save As that %s", async (_what, chosen, file) => {
  const { newProject, setProjectName, setProjectPath } = editorStore.getState();
  newProject("Hall");
  setProjectPath("/Slow/Hall.lumo");
  // saveProject returns false at once while no project is shown.
  markProjectShown();
  let folderAnswers: (() => void) | undefined;
  const host: Partial<DrawingBridge> = {
    isDesktop: true,
    // Stays pending until the test calls folderAnswers, so the second save can begin and end while
    // this one is still being written.
    saveProject: ({ path }) =>
      new Promise((resolve) => {
        folderAnswers = () => resolve({ ok: true, canceled: false, path });
      }),
    saveProjectAs: async () => ({ ok: true, canceled: chosen === null, path: chosen }),
    rememberRecentProject: async () => true,
  };
  window.ondrel = host as DrawingBridge;

  setProjectName("Hall, first");
  const slow = saveProjectCommand();
  // The bridge is reached some steps after the command is called. Going on earlier would leave
  // folderAnswers undefined, and the slow save would never end.
  await vi.waitUntil(() => folderAnswers);
  // Gives the Save As a newer scene than the slow Save holds. If the late answer marked its older
  // revision as saved, the project would count as dirty again. In the cancelled row nothing else
  // would write this name, so the rename is left out.
  if (chosen) setProjectName("Hall, second");
  expect(await saveProjectAsCommand()).toBe(chosen !== null);
  folderAnswers?.();
  expect(await slow).toBe(true);
  expect(editorStore.getState().projectPath).toBe(file);
  expect(isDirty(editorStore.getState())).toBe(false);
});
