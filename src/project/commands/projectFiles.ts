import type { BridgeResult, OpenResult } from "../../foundations/model/files/bridgeContract";
import {
  copyPathForNewerFile,
  defaultProjectFileName,
  downloadProjectFileName,
  withProjectExtension,
} from "../../foundations/model/files/projectFileNames";
import type { Scene } from "../../foundations/model/scene";
import { errorText } from "../../foundations/model/text/errorText";
import { desktopBridge } from "../../foundations/services/desktopBridge";
import { downloadTextFile } from "../../foundations/services/pageFiles";
import { textInSlices } from "../../foundations/services/slices";
import { standardsInOwnColors } from "../../signals/services/signalColors";
import { parseProjectFile, projectPieces, serializeProject } from "../model/projectFile";

/** A project that was read but is not on screen yet: the user may still have to confirm it. */
export interface OpenedProject {
  scene: Scene;
  /** Missing when the page can't write to where the text came from. */
  path?: string | null;
  /** The file is from a newer release. */
  warning?: string;
}

/** Its message is a sentence for the user. */
class ProjectFileError extends Error {
  readonly filePath?: string;
  readonly code?: BridgeResult["code"];

  constructor(message: string, details: Pick<ProjectFileError, "filePath" | "code"> = {}) {
    super(message);
    this.filePath = details.filePath;
    this.code = details.code;
  }
}

const OPEN_FAILED = "Could not open the project file.";
const SAVE_FAILED = "Could not save the project file.";

/** Files of a newer release, opened in this run: a plain Save must not write over them. */
const newerFormatPaths = new Set<string>();

export function isNewerFormatPath(path: string): boolean {
  return newerFormatPaths.has(path);
}

export function loadProjectText(text: string): OpenedProject {
  const { scene, newerVersionWarning } = parseProjectFile(text, standardsInOwnColors());
  return { scene, ...(newerVersionWarning && { warning: newerVersionWarning }) };
}

/** Hears of the file's text before it is taken apart, which may take a while. */
type OnRead = (text: string) => Promise<void>;

/** Null when the user dismissed the dialog, and in a plain browser. */
export async function openProjectWithDialog(onRead?: OnRead): Promise<OpenedProject | null> {
  const reply = await desktopBridge()?.openProject();
  return reply ? openedProject(reply, onRead) : null;
}

export async function openProjectFromPath(
  path: string,
  onRead?: OnRead,
): Promise<OpenedProject | null> {
  const reply = await desktopBridge()?.openProjectAt(path);
  return reply ? openedProject(reply, onRead) : null;
}

async function openedProject(
  { ok, canceled, path, content, error, code }: OpenResult,
  onRead?: OnRead,
): Promise<OpenedProject | null> {
  if (!ok) throw new ProjectFileError(error || OPEN_FAILED, { code });
  // An empty file is no cancel: reading its text says what is wrong.
  if (canceled || content === null || !path) return null;
  await onRead?.(content);
  return openedProjectFromText(content, path);
}

function openedProjectFromText(text: string, path: string): OpenedProject {
  try {
    const opened = loadProjectText(text);
    if (opened.warning) newerFormatPaths.add(path);
    else newerFormatPaths.delete(path);
    return { ...opened, path };
  } catch (error) {
    throw new ProjectFileError(errorText(error, OPEN_FAILED), { filePath: path });
  }
}

type FilePicker = (options: object) => Promise<{ getFile(): Promise<File> }[]>;

/** Null in a browser that has no file picker. A dismissed picker fails: see `isPickerCancel`. */
export async function openProjectInBrowser(): Promise<OpenedProject | null> {
  const { showOpenFilePicker: pick } = window as { showOpenFilePicker?: FilePicker };
  if (!pick) return null;
  const accept = { "application/json": [".lumo", ".krn"] };
  const types = [{ description: "Lumora project", accept }];
  const [handle] = await pick({ multiple: false, types });
  const file = await handle?.getFile();
  return file ? loadProjectText(await file.text()) : null;
}

export function isPickerCancel(error: unknown): boolean {
  return error instanceof DOMException && error.name === "AbortError";
}

/**
 * The path that was written, or null when the user dismissed the dialog. The host writes without a
 * dialog only where this run opened or saved a project before.
 */
export async function saveProjectFile(
  scene: Scene,
  path: string | null,
  saveAs = false,
): Promise<string | null> {
  const bridge = desktopBridge();
  if (!bridge) return null;
  const content = await textInSlices(projectPieces(scene));
  const target = path && withProjectExtension(path);
  // The file beside an old one may be of a newer release too.
  const isNewer = path !== null && [path, target].some((file) => file && isNewerFormatPath(file));

  if (target && !saveAs && !isNewer) {
    const reply = await bridge.saveProject({ path: target, content });
    if (reply.code !== "not-allowed") return writtenPath(reply, SAVE_FAILED);
  }

  const proposal = isNewer
    ? {
        defaultPath: copyPathForNewerFile(path),
        title: "Save a copy. The original is from a newer Lumora.",
      }
    : {
        defaultPath: target || defaultProjectFileName(scene.projectName),
        title: saveAs ? "Save project as" : "Save project",
      };
  const written = writtenPath(await bridge.saveProjectAs({ content, ...proposal }), SAVE_FAILED);
  if (written) newerFormatPaths.delete(written);
  return written;
}

function writtenPath({ ok, canceled, path, error }: BridgeResult, failure: string): string | null {
  if (!ok) throw new ProjectFileError(error || failure);
  return canceled ? null : path;
}

/** A plain browser saves by downloading. */
export function downloadProjectAs(scene: Scene, typedName: string): void {
  downloadTextFile(downloadProjectFileName(typedName), serializeProject(scene), "application/json");
}

export async function saveDxfFile(
  dxf: string,
  fileName: string,
  title: string,
): Promise<string | null> {
  const bridge = desktopBridge();
  if (!bridge) return null;
  const defaultPath = fileName.endsWith(".dxf") ? fileName : `${fileName}.dxf`;
  const reply = await bridge.exportDxf({ content: dxf, defaultPath, title });
  return writtenPath(reply, "Could not export the DXF file.");
}

export function downloadDxf(fileName: string, dxf: string): void {
  downloadTextFile(fileName, dxf, "application/dxf");
}

/**
 * Takes files dropped anywhere on the window. Drags inside the page carry no files and pass
 * untouched. Returns what ends it.
 */
export function installFileDrop(target: Window, receive: (files: FileList) => void): () => void {
  const acceptFiles = (event: DragEvent) => {
    if (event.dataTransfer?.types.includes("Files")) event.preventDefault();
  };
  const takeFiles = (event: DragEvent) => {
    if (!event.dataTransfer?.types.includes("Files")) return;
    event.preventDefault();
    receive(event.dataTransfer.files);
  };
  // A quick drop is asked about only as the pointer comes in.
  target.addEventListener("dragenter", acceptFiles, { capture: true });
  target.addEventListener("dragover", acceptFiles, { capture: true });
  target.addEventListener("drop", takeFiles, { capture: true });
  return () => {
    target.removeEventListener("dragenter", acceptFiles, { capture: true });
    target.removeEventListener("dragover", acceptFiles, { capture: true });
    target.removeEventListener("drop", takeFiles, { capture: true });
  };
}

/** Runs one task at a time. Of the arguments that arrive meanwhile, only the newest is run next. */
export function latestOnlyRunner<T>(
  task: (argument: T) => Promise<unknown>,
): (argument: T) => void {
  let waiting: { argument: T } | null = null;
  let running = false;

  async function runWaiting(): Promise<void> {
    running = true;
    while (waiting) {
      const { argument } = waiting;
      waiting = null;
      // The task tells the user of its own failures; the next one must run in any case.
      await task(argument).catch(() => {});
    }
    running = false;
  }

  return (argument) => {
    waiting = { argument };
    if (!running) void runWaiting();
  };
}
