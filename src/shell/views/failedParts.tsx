/*
 * Supplies what the user sees when rendering fails, at two levels: a panel's boundary replaces
 * just that panel, the window's boundary the whole window. Both rely on ErrorBoundary, which hands
 * its fallback a retry function. A failed panel also retries by itself when the project's scene
 * changes, while the window waits for the user and offers saving first.
 */
import { type ReactNode, useEffect } from "react";
import { TextButton } from "../../foundations/views/controls/buttons";
import { DialogCard } from "../../foundations/views/dialogs/DialogCard";
import { editorStore, useEditor } from "../../store/editorStore";
import { isDirty } from "../../store/services/sceneRevisions";
import { saveProjectCommand } from "../commands/projectCommands";
import { useShell } from "../services/shellState";
import { ErrorBoundary, type Retry } from "./ErrorBoundary";
import styles from "./failedParts.module.css";

/** Round one drawing or panel: the others go on working. */
export function PanelBoundary({ shows, children }: { shows: string; children: ReactNode }) {
  return (
    <ErrorBoundary fallback={(retry) => <FailedPanel shows={shows} retry={retry} />}>
      {children}
    </ErrorBoundary>
  );
}

/** Any change of the project may have mended it: undo, another page, another version. */
function FailedPanel({ shows, retry }: { shows: string; retry: Retry }) {
  // The subscription's own unsubscribe function is the cleanup, so a panel that is gone no longer
  // retries.
  useEffect(
    () =>
      editorStore.subscribe(({ scene }, previous) => {
        // Compares by identity: only a replaced scene object triggers a retry, and other changes
        // in the store are passed over.
        if (scene !== previous.scene) retry();
      }),
    [retry],
  );
  return (
    <div role="alert" className={styles.panel}>
      <p>Lumora can't show {shows}.</p>
      <p>The rest of the project still works and can be saved.</p>
      <TextButton onClick={retry}>Try Again</TextButton>
    </div>
  );
}

/** The last one: what fails here would leave an empty window. */
export function WindowBoundary({ children }: { children: ReactNode }) {
  return (
    <ErrorBoundary fallback={(retry) => <FailedWindow retry={retry} />}>{children}</ErrorBoundary>
  );
}

export function FailedWindow({ retry }: { retry: Retry }) {
  // Decides whether Save Project is offered; without a shown project just the two other buttons
  // remain.
  const projectShown = useShell((state) => state.projectShown);
  // Picks the message: unsaved changes call for saving before the reload, which would drop what is
  // only in memory.
  const dirty = useEditor(isDirty);
  const actions = (
    <>
      <TextButton size="dialog" onClick={retry}>
        Try Again
      </TextButton>
      <TextButton size="dialog" onClick={() => location.reload()}>
        Reload Window
      </TextButton>
      {projectShown && (
        <TextButton size="dialog" tone="primary" onClick={() => void saveProjectCommand()}>
          Save Project
        </TextButton>
      )}
    </>
  );
  // Cancelling means trying again, as there is no working window behind this dialog to go back to.
  return (
    <DialogCard
      title="Lumora can't draw this window."
      message={
        dirty
          ? "Your project is still open, with changes that are not saved. Save it before you reload the window."
          : "Nothing is lost. Reload the window to go on."
      }
      actions={actions}
      onCancel={retry}
    />
  );
}
