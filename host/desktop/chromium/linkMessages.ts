/**
 * What the host and its scripts in the pages say to each other. The browser lets a page call one
 * function of the host, with a text, and lets the host run code in the page.
 */

/** The global name of the host's function; the page's script takes it away before other code runs. */
export const HOST_FUNCTION = "__lumoraHost";
/** The global name, hidden from listings, under which the host reaches its script in the page. */
export const PAGE_RECEIVER = "__lumoraPage";
/** The global name of the settings, which stand in front of the script and go away with it. */
export const PAGE_SETTINGS = "__lumoraSettings";

export type FromPage =
  | { kind: "request"; id: number; channel: string; values: unknown[] }
  | { kind: "notice"; channel: string; values: unknown[] }
  /**
   * A request of any length, whose text the host fetches from the page. The first line is the
   * message; what follows is the `content` of its first value, as it is.
   */
  | { kind: "long"; id: number };

/** From this length on, requests and answers take the ways of files. */
export const LONG_TEXT = 200_000;

/** Notices of the scripts themselves; all other channels belong to the program. */
export interface DesktopNotices {
  "desktop:focus": (focused: boolean) => void;
  "desktop:newWindow": (address: string) => void;
  /** The page wants to go to an address that is no web page, such as a mail address. */
  "desktop:navigate": (address: string) => void;
  "desktop:displays": (screens: PageScreen[]) => void;
  /** A choice in the drawn menu, or its key; the path leads through the menus to the item. */
  "desktop:menu": (path: number[]) => void;
  "desktop:dialog": (message: unknown) => void;
}

/** A display as the browser tells it to a page. */
export interface PageScreen {
  label: string;
  isPrimary: boolean;
  isInternal: boolean;
  left: number;
  top: number;
  width: number;
  height: number;
  availLeft: number;
  availTop: number;
  availWidth: number;
  availHeight: number;
}

export interface PageReceiver {
  /** Settles a request; `failure` is the sentence of an error, or null. */
  answer(id: number, failure: string | null, value: unknown): void;
  /** A file field into which the host puts the answer to a request, when it is long. */
  fieldFor(id: number): HTMLInputElement;
  /** Settles the request from its field. */
  readAnswer(id: number): Promise<void>;
  push(channel: string, values: unknown[]): void;
  openWindow(address: string, features: string): void;
  /** A file whose path the page asks for, or the packed text of a long request. */
  object(id: number): object | Promise<object> | undefined;
  /** The host has decided that the page may go: it leaves without asking. */
  letGo(): void;
  /** A dialog waits in front of the page, or no more. */
  block(blocked: boolean): void;
  /** Looks up the connected displays; the browser wants a user's gesture for it. */
  findDisplays(): void;
}

export interface PageSettings {
  platform: "darwin" | "win32" | "linux";
  menuBar: "shown" | "hidden" | "none";
  menus: DrawnMenuItem[];
  /** What a dialog's page draws. */
  dialog?: unknown;
}

/** The menu as a page draws it; what an item does stays with the host. */
export type DrawnMenuItem =
  | {
      kind: "item";
      label: string;
      accelerator?: string;
      /** The browser itself does what the key says, such as copying; the menu only names it. */
      keyIsNative?: boolean;
    }
  | { kind: "separator" }
  /** Holds the place of an item that this platform does not show. */
  | { kind: "hidden" }
  | { kind: "menu"; label: string; items: DrawnMenuItem[] };
