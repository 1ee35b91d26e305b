import type {
  DrawingBridge,
  PageCameras,
  RecoveryRecord,
} from "../../foundations/model/files/bridgeContract";
import type { Scene } from "../../foundations/model/scene";
import { errorText } from "../../foundations/model/text/errorText";
import { desktopBridge } from "../../foundations/services/desktopBridge";
import { askChoice } from "../../foundations/services/questions";
import { isNewerFormatPath, loadProjectText } from "../../project/commands/projectFiles";
import {
  type RecoveryAutosave,
  startRecoveryAutosave,
} from "../../project/commands/recoveryAutosave";
import { projectPieces } from "../../project/model/projectFile";
import { editorStore } from "../../store/editorStore";
import { isDirty } from "../../store/services/sceneRevisions";
import { markProjectShown, setShellState } from "../services/shellState";
import { tryProjectPictures } from "./foreignPictures";
import { confirmSaveChanges, pageCamerasOf, rememberProject } from "./projectCommands";

/**
 * Offers back the work of a run that ended without saving, then starts keeping copies of this
 * run's. Returns what stops it.
 */
export function offerRecoveryThenAutosave(): () => void {
  const bridge = desktopBridge();
  if (!bridge) return () => {};
  let stopped = false;

  const offerThenStart = async () => {
    let recovery: RecoveryRecord | null = null;
    let isAnswered = true;
    try {
      const reply = await bridge.readRecovery();
      if (!reply.ok) throw new Error(reply.error);
      recovery = reply.recovery;
      if (recovery && !stopped) await offerRecovery(recovery);
    } catch (error) {
      // A file that another program holds can be read at the next start. Until then, new copies
      // would take the place of the one that nobody has seen.
      isAnswered = recovery !== null && (await isPutAside(bridge));
      const message = sentences(RESTORE_FAILED, errorText(error), isAnswered ? "" : COPY_FAILED);
      setShellState({ notice: { message } });
    }
    if (stopped) return;
    setShellState({ autosaveStarted: true });
    if (!isAnswered) return;
    autosave = startRecoveryAutosave({
      api: bridge,
      getSnapshot() {
        const state = editorStore.getState();
        const { scene, projectPath } = state;
        // Restored work must never point at a file that a newer release wrote.
        const isNewer = projectPath !== null && isNewerFormatPath(projectPath);
        return { scene, dirty: isDirty(state), projectPath: isNewer ? null : projectPath };
      },
      subscribe: editorStore.subscribe,
      // Nobody reads the copy, so it can be short.
      piecesOf: (scene) => projectPieces(scene, ""),
      pageEvents: window,
      onFailure: (reason) => setShellState({ notice: { message: sentences(COPY_FAILED, reason) } }),
    });
  };

  void offerThenStart();
  return () => {
    stopped = true;
    autosave?.stop();
    autosave = null;
  };
}

let autosave: RecoveryAutosave | null = null;

/** While the user is asked about leaving, the system may end the program. */
export function keepUnsavedWork(): void {
  autosave?.writeNow();
}

const RESTORE_FAILED = "Could not restore the autosaved copy.";
const COPY_FAILED = "Lumora can't keep copies of your unsaved work now, so save it often.";

const sentences = (...texts: string[]) => texts.filter(Boolean).join(" ");

async function isPutAside(bridge: DrawingBridge): Promise<boolean> {
  try {
    return (await bridge.keepRecovery()).ok;
  } catch {
    return false;
  }
}

/** Fails when the user wants the copy back and it can't be read. */
async function offerRecovery(recovery: RecoveryRecord): Promise<void> {
  const name = recovery.projectName || "Untitled project";
  const available = recovery.savedAt
    ? `An autosaved copy from ${momentText(recovery.savedAt)} is available.`
    : "";
  const choice = await askChoice({
    title: "Restore unsaved work?",
    message: sentences(
      `Lumora closed before your changes to “${name}” were saved.`,
      available,
      othersSaveText(recovery),
    ),
    choices: [
      { id: "discard", label: "Discard", primary: false },
      { id: "restore", label: "Restore", primary: true },
    ],
    defaultChoice: "restore",
    cancelChoice: "restore",
  });
  if (choice === "discard") {
    await desktopBridge()?.clearRecovery();
    return;
  }
  const cameras = await pageCamerasOf(recovery.projectPath);
  // A large copy takes its time to come, and the user may have begun something new.
  const { scene } = loadProjectText(recovery.content);
  const blankPictures = await tryProjectPictures(scene);
  if (!(await confirmSaveChanges())) return offerRecovery(recovery);
  restoreRecovery(scene, recovery.projectPath, cameras);
  if (blankPictures) setShellState({ notice: { message: blankPictures } });
}

/** Which work is newer, when the file was saved too: by somebody else, or by this user in a later run */
function othersSaveText({ othersSave, savedAt }: RecoveryRecord): string {
  if (!othersSave) return "";
  const others = othersSave.savedAt;
  const isLater = others && savedAt && Date.parse(others) > Date.parse(savedAt);
  const order = isLater ? "after" : "before";
  const when = others ? `, saved on ${momentText(others)}, ${order} these changes` : "";
  return `The project's file has another version${when}. Saving restored work asks which to keep.`;
}

const momentText = (time: string) =>
  new Date(time).toLocaleString([], { dateStyle: "medium", timeStyle: "short" });

function restoreRecovery(scene: Scene, projectPath: string | null, cameras: PageCameras): void {
  editorStore.getState().loadScene(scene, projectPath ?? undefined, cameras);
  // No scene has this revision, so the project stays unsaved until it is saved.
  editorStore.setState({ cleanRevision: -1 });
  markProjectShown();
  if (projectPath) rememberProject(projectPath);
}
