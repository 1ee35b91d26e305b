import type { DrawnMenuItem, PageSettings } from "../linkMessages";

interface MenuKeyActions {
  /** A menu item's key was pressed; the path leads through the menus to the item. */
  choose(path: number[]): void;
  /** The user reaches for the menu bar: for one menu by its letter, or for the first. */
  openBar(menuIndex: number): void;
}

/**
 * Gives the menu's keys to the menu, after the page: a key that the page cancels does not reach it.
 *
 * The browser has commands of its own on many keys, such as closing the window on Ctrl+W, and it
 * obeys unless the key is cancelled at once. So these keys are cancelled before the page sees them,
 * and the page is told what it would see without that.
 */
export function installMenuKeys(
  settings: Pick<PageSettings, "platform" | "menus" | "menuBar">,
  actions: MenuKeyActions,
  afterPage: (action: () => void) => void,
): void {
  const isMac = settings.platform === "darwin";
  const hasBar = settings.menuBar !== "none";
  let shortcuts: Shortcut[] = [];
  let readMenus: DrawnMenuItem[] | null = null;
  const { takeFromBrowser, cancelledByPage } = separateCancelling();
  /** Alt alone reaches for the menu bar; with another key or the mouse it belongs to the page. */
  let altAlone = false;
  /** In the middle of a drag, Alt is for that: it lets go of what things snap to. */
  let isMouseDown = false;

  addEventListener(
    "keydown",
    (event) => {
      const hasOtherKey = event.ctrlKey || event.metaKey || event.shiftKey;
      altAlone = event.key === "Alt" && !hasOtherKey && !isMouseDown;
      if (readMenus !== settings.menus) {
        readMenus = settings.menus;
        shortcuts = findShortcuts(readMenus, isMac);
      }
      const shortcut = shortcuts.find((entry) => entry.matches(event));
      const menuIndex = !isMac && hasBar ? barLetter(settings.menus, event) : -1;
      if (shortcut?.isNative) return;
      if (!shortcut && menuIndex < 0 && !isBrowserKey(event, isMac)) return;
      takeFromBrowser(event);
      afterPage(() => {
        if (cancelledByPage(event) || event.repeat) return;
        if (shortcut) actions.choose(shortcut.path);
        else if (menuIndex >= 0) actions.openBar(menuIndex);
      });
    },
    { capture: true },
  );
  addEventListener(
    "keyup",
    (event) => {
      if (event.key !== "Alt" || !altAlone || isMac || !hasBar) return;
      takeFromBrowser(event);
      actions.openBar(0);
    },
    { capture: true },
  );
  const otherUse = () => {
    altAlone = false;
  };
  for (const kind of ["pointerdown", "wheel", "blur"]) {
    addEventListener(kind, otherUse, { capture: true, passive: true });
  }
  // A release outside the window is only known from the next move.
  for (const kind of ["pointerdown", "pointermove", "pointerup"] as const) {
    addEventListener(
      kind,
      ({ buttons }) => {
        isMouseDown = buttons !== 0;
      },
      { capture: true, passive: true },
    );
  }
}

/**
 * Runs an action once every listener of the page has had its turn with an event, and before the
 * next event: a busy page takes input first and timers later. It must listen before all others.
 */
export function createLastTurn(): (action: () => void) => void {
  let waiting: (() => void) | null = null;
  const run = () => {
    const action = waiting;
    waiting = null;
    action?.();
  };
  addEventListener("keydown", run, { capture: true });
  addEventListener("pointerdown", run, { capture: true });
  return (action) => {
    waiting = action;
    setTimeout(run);
  };
}

interface Shortcut {
  path: number[];
  matches(event: KeyboardEvent): boolean;
  /** The browser obeys the key by itself. */
  isNative: boolean;
}

function findShortcuts(items: DrawnMenuItem[], isMac: boolean, above: number[] = []): Shortcut[] {
  return items.flatMap((item, index) => {
    const path = [...above, index];
    if (item.kind === "menu") return findShortcuts(item.items, isMac, path);
    if (item.kind !== "item" || !item.accelerator) return [];
    const matches = acceleratorTest(item.accelerator, isMac);
    return [{ path, matches, isNative: item.keyIsNative === true }];
  });
}

/** Reads an accelerator such as "CmdOrCtrl+Shift+S". */
function acceleratorTest(accelerator: string, isMac: boolean): (event: KeyboardEvent) => boolean {
  const parts = accelerator.split("+");
  const key = (parts.at(-1) ?? "").toLowerCase();
  const wants = (name: string) => parts.slice(0, -1).includes(name);
  const ctrl = wants("Ctrl") || (!isMac && wants("CmdOrCtrl"));
  const meta = wants("Cmd") || (isMac && wants("CmdOrCtrl"));
  // The same key gives another character with Shift, and letters of other scripts on some keyboards.
  const characters: Record<string, string[]> = {
    "/": ["/", "?"],
    plus: ["+", "="],
    "-": ["-", "_"],
  };
  const keys = characters[key] ?? [key];
  const code = /^[a-z]$/.test(key) ? `Key${key.toUpperCase()}` : null;
  return (event) => {
    const pressed = event.key.toLowerCase();
    const isKey = keys.includes(pressed) || (event.code === code && !/^[a-z]$/.test(pressed));
    const shiftFits = event.shiftKey === wants("Shift") || (key === "plus" && event.shiftKey);
    return (
      isKey &&
      shiftFits &&
      event.ctrlKey === ctrl &&
      event.metaKey === meta &&
      event.altKey === wants("Alt")
    );
  };
}

/** The menu that F10, or Alt with its first letter, opens; -1 for another key. */
function barLetter(menus: DrawnMenuItem[], event: KeyboardEvent): number {
  if (event.ctrlKey || event.metaKey || event.shiftKey) return -1;
  if (event.key === "F10" && !event.altKey) return 0;
  if (!event.altKey || event.key.length !== 1) return -1;
  const letter = event.key.toLowerCase();
  return menus.findIndex((menu) => "label" in menu && menu.label.toLowerCase().startsWith(letter));
}

/** Keys on which the browser would close the window, open another, reload, search or go back. */
function isBrowserKey(event: KeyboardEvent, isMac: boolean): boolean {
  if (/^(F\d+|Browser\w+)$/.test(event.key)) return true;
  if (event.key === "Escape") return event.shiftKey;
  if (event.altKey && !isMac) return /^(Arrow(Left|Right)|Home|[a-z])$/i.test(event.key);
  if (!(isMac ? event.metaKey : event.ctrlKey)) return false;
  const isEditing = event.shiftKey ? /^[vz]$/i : /^[acvxyz]$/i;
  return /^(.|Tab|Page(Up|Down))$/.test(event.key) && !isEditing.test(event.key);
}

/** Lets a key be cancelled for the browser without the page taking notice. */
function separateCancelling() {
  const taken = new WeakSet<Event>();
  const cancelled = new WeakSet<Event>();
  const prototype = Event.prototype;
  const cancel = prototype.preventDefault;
  const readCancelled = Object.getOwnPropertyDescriptor(prototype, "defaultPrevented")?.get;
  prototype.preventDefault = function preventDefault(this: Event) {
    if (taken.has(this)) cancelled.add(this);
    cancel.call(this);
  };
  Object.defineProperty(prototype, "defaultPrevented", {
    configurable: true,
    enumerable: true,
    get(this: Event) {
      return taken.has(this) ? cancelled.has(this) : readCancelled?.call(this);
    },
  });
  return {
    takeFromBrowser(event: Event) {
      // One that was cancelled before, by a listener of the page that came first, stays cancelled.
      if (event.defaultPrevented) cancelled.add(event);
      taken.add(event);
      cancel.call(event);
    },
    cancelledByPage: (event: Event) => cancelled.has(event),
  };
}
