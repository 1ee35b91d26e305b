import { create } from "zustand";
import type { AppInfo, RecentProject } from "../../foundations/model/files/bridgeContract";
import type { Id } from "../../foundations/model/scene";

/** The window's own dialogs; one is open at a time. */
export type ShellDialog =
  "newProject" | "saveProject" | "cableSchedule" | "sheetPdf" | "print" | null;

/** Sheets on their way to a PDF file or to paper. */
export interface SheetOutput {
  mode: "pdf" | "print";
  pageIds: readonly Id[];
  /** Position of the sheet that is being captured; null while dialogs of the system are open. */
  shownIndex: number | null;
  isCanceled: boolean;
}

interface Notice {
  /** "Notice" when there is none. */
  title?: string;
  message: string;
}

/** A recent project whose file is gone. */
export interface MissingProject {
  name: string;
  path: string;
}

/** State of the window's frame: it is no part of the project and lives as long as the page. */
interface ShellState {
  /** False on the welcome screen, which never comes back. */
  projectShown: boolean;
  notice: Notice | null;
  /** Warnings of the user's libraries stay until dismissed, also when a project opens meanwhile. */
  libraryNotices: string[];
  appInfo: AppInfo | null;
  /** Null until the host has told them. */
  recentProjects: RecentProject[] | null;
  missingProject: MissingProject | null;
  dialog: ShellDialog;
  /** A project takes its time to come. */
  isOpening: boolean;
  /** One output at a time. */
  sheetOutput: SheetOutput | null;
  /** Open requests of the desktop wait until the question about unsaved work is answered. */
  autosaveStarted: boolean;
  /** The version whose news are shown; `afterUpdate` when nobody asked for them. */
  whatsNew: { version: string; afterUpdate: boolean } | null;
}

export const useShell = create<ShellState>(() => ({
  projectShown: false,
  notice: null,
  libraryNotices: [],
  appInfo: null,
  recentProjects: null,
  missingProject: null,
  dialog: null,
  isOpening: false,
  sheetOutput: null,
  autosaveStarted: false,
  whatsNew: null,
}));

export const shellState = useShell.getState;
export const setShellState = useShell.setState;

/**
 * Leaves the welcome screen, or marks that another project took the place of the last. An open
 * dialog goes: it spoke of that one, and "New project" would now throw this one away unasked.
 */
export function markProjectShown(): void {
  setShellState({ projectShown: true, dialog: null });
}

/** Shows the news of a version; without a version they close. */
export function showWhatsNew(version: string | undefined, afterUpdate = false): void {
  setShellState({ whatsNew: version ? { version, afterUpdate } : null });
}

export function clearNotice(): void {
  setShellState({ notice: null });
}
