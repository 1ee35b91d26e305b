// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import type { DrawingBridge } from "../../foundations/model/files/bridgeContract";
import { setChoiceHandler } from "../../foundations/services/questions";
import { registerUnsavedEditor } from "../../foundations/services/unsavedEditors";
import { serializeProject } from "../../project/model/projectFile";
import { editorStore } from "../../store/editorStore";
import { createNewScene } from "../../store/model/newScene";
import { installStoreWiring } from "../../store/storeWiring";
import { leaveStateForQuit } from "./menuCommands";
import { openProjectCommand, openRequestedPath } from "./projectCommands";

installStoreWiring();

afterEach(() => {
  setChoiceHandler(null);
  window.ondrel = undefined;
});

test("no change is lost that comes just before another project shows", async () => {
  editorStore.getState().newProject("Foyer");
  const questions: string[] = [];
  setChoiceHandler(async ({ title, cancelChoice }) => {
    questions.push(title);
    return cancelChoice;
  });
  const content = serializeProject(createNewScene("Hall"));
  const host: Partial<DrawingBridge> = {
    isDesktop: true,
    openProject: async () => ({ ok: true, canceled: false, path: "/Hall.lumo", content }),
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

test("an editor with work of its own is asked before a project from outside takes its place", async () => {
  editorStore.getState().newProject("Foyer");
  const openProjectAt = vi.fn();
  window.ondrel = { isDesktop: true, openProjectAt } as Partial<DrawingBridge> as DrawingBridge;
  const leave = vi.fn(async () => false);
  const editor = { isChanged: () => true, leave, save: async () => true };
  const forget = registerUnsavedEditor(editor);
  await openRequestedPath("/Hall.lumo");
  const library = { flush: async () => {}, saveState: () => "saved" as const };
  expect(await leaveStateForQuit(library)).toEqual({ dirty: true, library: "saved" });
  forget();
  expect(leave).toHaveBeenCalledOnce();
  expect(openProjectAt).not.toHaveBeenCalled();
  expect(await leaveStateForQuit(library)).toEqual({ dirty: false, library: "saved" });
});
