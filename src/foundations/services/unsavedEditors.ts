/**
 * Dialogs that hold work of their own, which is no part of the project before it is saved. Whatever
 * leaves the page, or takes such a dialog away, asks here first.
 */
interface UnsavedEditor {
  isChanged(): boolean;
  /** Closes the editor, after a question if it is changed. False: the user goes on editing. */
  leave(): Promise<boolean>;
  /** Puts the work into the project and closes the editor. False when it can't be saved as it is. */
  save(): Promise<boolean>;
}

const open = new Set<UnsavedEditor>();

/** Editors register while they are shown; the returned function takes the editor out. */
export function registerUnsavedEditor(editor: UnsavedEditor): () => void {
  open.add(editor);
  return () => void open.delete(editor);
}

export function hasUnsavedEditor(): boolean {
  return [...open].some((editor) => editor.isChanged());
}

/** False when the user wants to go on editing: the command that asked must stop. */
export async function leaveUnsavedEditors(): Promise<boolean> {
  for (const editor of open) if (!(await editor.leave())) return false;
  return true;
}

export async function saveUnsavedEditors(): Promise<boolean> {
  for (const editor of open) if (editor.isChanged() && !(await editor.save())) return false;
  return true;
}
