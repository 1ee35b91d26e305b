import type { PageCameras } from "../../foundations/model/files/bridgeContract";
import {
  isProjectFileName,
  pathsIgnoreCase,
  sameProjectPath,
} from "../../foundations/model/files/projectFileNames";
import { errorText } from "../../foundations/model/text/errorText";
import { desktopBridge, isDesktopApp } from "../../foundations/services/desktopBridge";
import { nextFrames } from "../../foundations/services/frames";
import { askChoice, askConfirm } from "../../foundations/services/questions";
import { settledWithin } from "../../foundations/services/settledWithin";
import { endTyping, storeTypedText } from "../../foundations/services/typedText";
import { hasUnsavedEditor, leaveUnsavedEditors } from "../../foundations/services/unsavedEditors";
import { pageViewCache } from "../../project/commands/pageViewCache";
import {
  downloadProjectAs,
  isPickerCancel,
  loadProjectText,
  type OpenedProject,
  openProjectFromPath,
  openProjectInBrowser,
  openProjectWithDialog,
  saveProjectFile,
} from "../../project/commands/projectFiles";
import { editorStore } from "../../store/editorStore";
import { isDirty, sceneRevision } from "../../store/services/sceneRevisions";
import { openErrorText } from "../model/shellTexts";
import { clearNotice, markProjectShown, setShellState, shellState } from "../services/shellState";
import { refreshRecentProjects } from "../services/welcomeFacts";
import { tryProjectPictures } from "./foreignPictures";

/** The state of the project that the user has last agreed to lose. */
let discardedRevision: number | null = null;

/**
 * Asks about unsaved changes, about each once. False: the command that asked must stop. One that
 * reads a file asks again when it has it: that can take a while, in which the user draws on.
 */
export async function confirmSaveChanges(): Promise<boolean> {
  if (hasUnsavedEditor() && !(await leaveUnsavedEditors())) return false;
  // Who has just saved has answered the question already.
  await settledWithin(LONGEST_WAIT_MS, saveUnderWay());
  endTyping();
  const { scene } = editorStore.getState();
  if (!isDirty(editorStore.getState())) return true;
  const choice = await askChoice({
    title: "Do you want to save the changes to this project?",
    message: "Your changes will be lost if you don't save them.",
    choices: [
      { id: "discard", label: "Don't Save", primary: false },
      { id: "cancel", label: "Cancel", primary: false },
      { id: "save", label: "Save", primary: true },
    ],
    defaultChoice: "save",
    cancelChoice: "cancel",
  });
  // What the user changed while the file was being written is asked about again.
  if (choice === "save") return (await saveProjectCommand()) && confirmSaveChanges();
  if (choice === "discard") discardedRevision = sceneRevision(scene);
  return choice === "discard";
}

/** Whether nothing has changed that the user was not asked about, or may go as well. */
async function confirmLaterChanges(): Promise<boolean> {
  endTyping();
  const isAnswered = sceneRevision(editorStore.getState().scene) === discardedRevision;
  return isAnswered || confirmSaveChanges();
}

export async function startNewProject(): Promise<void> {
  if (await confirmSaveChanges()) setShellState({ dialog: "newProject" });
}

export function createProject(name: string): void {
  const { newProject, setTool } = editorStore.getState();
  newProject(name);
  setTool("select");
  clearNotice();
  markProjectShown();
}

/** In letters: it takes a second or more, for which the window can't answer. */
const LONG_PROJECT = 10_000_000;

/** What comes within this time needs no word. */
const UNNOTICED_MS = 400;

async function tellLongOpening(text: string): Promise<void> {
  if (text.length < LONG_PROJECT) return;
  setShellState({ isOpening: true });
  await nextFrames(2);
}

/** The one way in which a project that was read from a file comes on screen. */
async function showOpenedProject(opened: OpenedProject): Promise<boolean> {
  if (opened.warning) {
    const confirmed = await askConfirm({
      title: "Open a file from a newer Lumora?",
      message: opened.warning,
      confirmLabel: "Open Anyway",
    });
    if (!confirmed) return false;
  }
  const cameras = await pageCamerasOf(opened.path);
  const slow = setTimeout(() => setShellState({ isOpening: true }), UNNOTICED_MS);
  const blankPictures = await tryProjectPictures(opened.scene);
  clearTimeout(slow);
  // Asked last: whatever is drawn between the answer and the new project would be lost.
  if (!(await confirmLaterChanges())) return false;
  editorStore.getState().loadScene(opened.scene, opened.path, cameras);
  markProjectShown();
  if (opened.path) rememberProject(opened.path);
  if (blankPictures) setShellState({ notice: { message: blankPictures } });
  return true;
}

/** The file that is opened may be the one on screen, whose last cameras are still to be written. */
export async function pageCamerasOf(path: string | null | undefined): Promise<PageCameras> {
  await pageViewCache.flush();
  return pageViewCache.read(path ?? null);
}

export async function openProjectCommand(): Promise<void> {
  if (!(await confirmSaveChanges())) return;
  clearNotice();
  try {
    const opened = isDesktopApp()
      ? await openProjectWithDialog(tellLongOpening)
      : await openProjectInBrowser();
    if (opened) await showOpenedProject(opened);
    // A browser without a file picker still has the plain file input.
    else if (!isDesktopApp()) document.getElementById(PROJECT_INPUT_ID)?.click();
  } catch (error) {
    if (!isPickerCancel(error)) showOpenError(error);
  } finally {
    setShellState({ isOpening: false });
  }
}

export const PROJECT_INPUT_ID = "projectFileInput";

export async function openPickedFile(input: HTMLInputElement): Promise<void> {
  const file = input.files?.[0];
  // Choosing the same file again must count as a change.
  input.value = "";
  if (file) await openFileText(file);
}

async function openFileText(file: File): Promise<void> {
  try {
    const text = await file.text();
    await tellLongOpening(text);
    const opened = loadProjectText(text);
    clearNotice();
    await showOpenedProject(opened);
  } catch (error) {
    showOpenError(error, file.name);
  } finally {
    setShellState({ isOpening: false });
  }
}

export async function openRecentProject(path: string): Promise<void> {
  if (!(await confirmSaveChanges())) return;
  await refreshRecentProjects();
  const entry = shellState().recentProjects?.find((project) => project.path === path);
  const name = entry?.name ?? (path.split(/[\\/]/).at(-1) || path);
  if (!entry || entry.missing) {
    setShellState({ missingProject: { name, path } });
    return;
  }
  clearNotice();
  try {
    const opened = await openProjectFromPath(path, tellLongOpening);
    if (opened && (await showOpenedProject(opened))) return;
  } catch (error) {
    if (errorCode(error) === "missing") setShellState({ missingProject: { name, path } });
    else showOpenError(error, path);
  } finally {
    setShellState({ isOpening: false });
  }
  await refreshRecentProjects();
}

export async function removeRecentProject(path: string): Promise<void> {
  await desktopBridge()
    ?.forgetRecentProject(path)
    .catch(() => false);
  if (shellState().missingProject?.path === path) setShellState({ missingProject: null });
  await refreshRecentProjects();
}

export async function keepMissingProject(): Promise<void> {
  setShellState({ missingProject: null });
  await refreshRecentProjects();
}

/** A project that the desktop asks to open: a double-clicked file, or a second launch. */
export async function openRequestedPath(path: string): Promise<void> {
  const { projectPath } = editorStore.getState();
  const ignoreCase = pathsIgnoreCase(navigator.userAgent);
  const isShown =
    shellState().projectShown && projectPath && sameProjectPath(projectPath, path, ignoreCase);
  if (isShown || !(await confirmSaveChanges())) return;
  await openPath(path);
}

async function openPath(path: string): Promise<void> {
  clearNotice();
  try {
    const opened = await openProjectFromPath(path, tellLongOpening);
    if (opened) await showOpenedProject(opened);
  } catch (error) {
    showOpenError(error, path);
  } finally {
    setShellState({ isOpening: false });
  }
}

export async function openDroppedFile(file: File): Promise<void> {
  if (!isProjectFileName(file.name)) {
    showOpenError(undefined, file.name);
    return;
  }
  if (!(await confirmSaveChanges())) return;
  const path = await desktopBridge()
    ?.pathForFile(file)
    .catch(() => "");
  if (path) await openPath(path);
  else await openFileText(file);
}

export const saveProjectCommand = () => startSave(false);
export const saveProjectAsCommand = () => startSave(true);

/** A drive that does not answer must not hold up a question for good. */
export const LONGEST_WAIT_MS = 3000;

let lastSave: Promise<unknown> = Promise.resolve();

/** Saves are counted as they begin: a slow folder may answer after a later one has written. */
let savesBegun = 0;
let newestWritten = 0;

function startSave(saveAs: boolean): Promise<boolean> {
  savesBegun += 1;
  const save = saveProject(saveAs, savesBegun);
  lastSave = save;
  return save;
}

export const saveUnderWay = () => lastSave;

/** True when the project file was written. */
async function saveProject(saveAs: boolean, turn: number): Promise<boolean> {
  if (!shellState().projectShown) return false;
  storeTypedText();
  clearNotice();
  if (!isDesktopApp()) {
    setShellState({ dialog: "saveProject" });
    return false;
  }
  const { scene, projectPath, projectsOpened } = editorStore.getState();
  try {
    const path = await saveProjectFile(scene, projectPath, saveAs);
    if (!path) return false;
    rememberProject(path);
    // While this one was being written, another project may have opened, which keeps its own file,
    // or a later save may have ended.
    const store = editorStore.getState();
    if (store.projectsOpened !== projectsOpened || turn < newestWritten) return true;
    newestWritten = turn;
    store.setProjectPath(path);
    // Only what was written counts as saved, not what the user changed meanwhile.
    store.markDocumentSaved(sceneRevision(scene));
    return true;
  } catch (error) {
    setShellState({ notice: { message: errorText(error, "Could not save the project.") } });
    return false;
  }
}

/** The plain web page's Save: the browser downloads the file. */
export function downloadProjectCommand(name: string): void {
  downloadProjectAs(editorStore.getState().scene, name);
  editorStore.getState().markDocumentSaved();
  setShellState({ dialog: null, notice: null });
}

export function rememberProject(path: string): void {
  desktopBridge()
    ?.rememberRecentProject(path)
    .catch(() => false);
}

function showOpenError(error: unknown, name?: string): void {
  const file = name ?? (error as { filePath?: unknown } | undefined)?.filePath;
  setShellState({ notice: openErrorText(typeof file === "string" ? file : "", error) });
}

function errorCode(error: unknown): unknown {
  return (error as { code?: unknown } | undefined)?.code;
}
