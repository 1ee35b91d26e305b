// @vitest-environment happy-dom
import { afterEach, expect, test } from "vitest";
import type { DrawingBridge } from "../../foundations/model/files/bridgeContract";
import { setChoiceHandler } from "../../foundations/services/questions";
import { serializeProject } from "../../project/model/projectFile";
import { editorStore } from "../../store/editorStore";
import { createNewScene } from "../../store/model/newScene";
import { installStoreWiring } from "../../store/storeWiring";
import { openProjectCommand } from "./projectCommands";

installStoreWiring();

afterEach(() => {
  setChoiceHandler(null);
  window.ondrel = undefined;
});

test("no change is lost that comes just before another project shows", async () => {
  editorStore.getState().newProject("Foyer");
  const questions: string[] = [];
  // Answers with the cancel choice, so the command has to leave the open project in place.
  setChoiceHandler(async ({ title, cancelChoice }) => {
    questions.push(title);
    return cancelChoice;
  });
  const content = serializeProject(createNewScene("Hall"));
  const host: Partial<DrawingBridge> = {
    isDesktop: true,
    openProject: async () => ({ ok: true, canceled: false, path: "/Hall.lumo", content }),
    // Renames the project while the opening is already under way. A look for unsaved changes made
    // only before this moment would find none and let Hall replace the renamed project.
    async readPageViews() {
      editorStore.getState().setProjectName("Foyer and bar");
      return {};
    },
  };
  window.ondrel = host as DrawingBridge;

  await openProjectCommand();
  expect(questions).toEqual(["Do you want to save the changes to this project?"]);
  // The name shows both that the rename ran and that cancelling kept Hall out.
  expect(editorStore.getState().scene.projectName).toBe("Foyer and bar");
});
