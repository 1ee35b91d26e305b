import type { FileFilter, MessageBoxOptions } from "../desktopShell";
import type { FolderListing } from "./folderListing";

/** What the host and the page of a drawn dialog say to each other. */
export type DialogContent =
  | ({ kind: "message" } & MessageBoxOptions)
  | {
      kind: "file";
      purpose: "open" | "save";
      title: string;
      filters: FileFilter[];
      /** Where the dialog starts; null leaves it to the folder used last. */
      folder: string | null;
      home: string;
      name: string;
      places: { name: string; path: string }[];
    };

export interface DialogRequests {
  list: (folder: string, filterIndex: number) => FolderListing;
  createFolder: (folder: string, name: string) => { path?: string; error?: string };
  /** Looks at a path that the user typed or picked. */
  examine: (text: string, folder: string, filterIndex: number) => ExaminedPath;
  /** Ends the dialog: with a path, a button's index, or null when it was dismissed. */
  settle: (answer: string | number | null) => void;
}

export type ExaminedPath =
  | { is: "folder"; path: string }
  /** A file to open, or a free place to save at. */
  | { is: "chosen"; path: string }
  /** A file that saving would replace. */
  | { is: "taken"; path: string; name: string }
  | { is: "refused"; reason: string };
