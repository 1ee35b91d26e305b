import type { DesktopPlatform, MenuItem, MenuRole } from "../desktopShell";
import type { ChromiumWindow } from "./chromiumWindow";
import type { DrawnMenuItem } from "./linkMessages";

/** What a standard item is called, and its key where it has one. */
interface RoleItem {
  label: string;
  accelerator?: string;
  /** The browser itself obeys the key. */
  keyIsNative?: boolean;
}

/** Null for items of macOS' own application menu, which the browser's one already holds. */
const ROLE_ITEMS: Record<MenuRole, RoleItem | null> = {
  services: null,
  hide: null,
  hideOthers: null,
  unhide: null,
  about: { label: "About Lumora" },
  quit: { label: "Quit", accelerator: "CmdOrCtrl+Q" },
  close: { label: "Close Window", accelerator: "CmdOrCtrl+W" },
  undo: { label: "Undo", accelerator: "CmdOrCtrl+Z", keyIsNative: true },
  redo: { label: "Redo", accelerator: "CmdOrCtrl+Shift+Z", keyIsNative: true },
  cut: { label: "Cut", accelerator: "CmdOrCtrl+X", keyIsNative: true },
  copy: { label: "Copy", accelerator: "CmdOrCtrl+C", keyIsNative: true },
  paste: { label: "Paste", accelerator: "CmdOrCtrl+V", keyIsNative: true },
  selectAll: { label: "Select All", accelerator: "CmdOrCtrl+A", keyIsNative: true },
  resetZoom: { label: "Actual Size", accelerator: "CmdOrCtrl+0", keyIsNative: true },
  zoomIn: { label: "Zoom In", accelerator: "CmdOrCtrl+Plus", keyIsNative: true },
  zoomOut: { label: "Zoom Out", accelerator: "CmdOrCtrl+-", keyIsNative: true },
  toggleFullScreen: { label: "Toggle Full Screen", accelerator: "F11" },
  minimize: { label: "Minimize", accelerator: "CmdOrCtrl+M" },
  zoom: { label: "Zoom" },
  front: { label: "Bring All to Front" },
};

/** What the items do that concern more than the window they were chosen in. */
interface MenuEffects {
  quit(): void;
  showAbout(window: ChromiumWindow): void;
  allWindows(): ChromiumWindow[];
  changeZoom(window: ChromiumWindow, step: -1 | 0 | 1): void;
}

/** The menu as pages draw it. Every item keeps its place, by which a choice names it. */
export function drawnMenu(menus: MenuItem[], platform: DesktopPlatform): DrawnMenuItem[] {
  return menus.map((item) => drawnItem(item, platform));
}

function drawnItem(item: MenuItem, platform: DesktopPlatform): DrawnMenuItem {
  if (item.kind === "separator") return item;
  if (item.kind === "menu") {
    return { kind: "menu", label: item.label, items: drawnMenu(item.items, platform) };
  }
  if (item.kind === "command") {
    const { label, accelerator } = item;
    return { kind: "item", label, ...(accelerator ? { accelerator } : {}) };
  }
  const roleItem = ROLE_ITEMS[item.role];
  if (!roleItem) return { kind: "hidden" };
  const isMacFullScreen = item.role === "toggleFullScreen" && platform === "darwin";
  return {
    kind: "item",
    ...roleItem,
    ...(isMacFullScreen ? { accelerator: "Ctrl+CmdOrCtrl+F" } : {}),
  };
}

/** Does what the item at the end of the path says, in the window in which it was chosen. */
export function runMenuItem(
  menus: MenuItem[],
  path: number[],
  window: ChromiumWindow,
  effects: MenuEffects,
): void {
  let items = menus;
  for (const index of path) {
    const item = items[index];
    if (item?.kind === "menu") items = item.items;
    else if (item?.kind === "command") item.click();
    else if (item?.kind === "role") runRole(item.role, window, effects);
    else if (item?.kind === "edit") {
      void item.obeyed().then((obeyed) => obeyed || window.runEditCommand(item.role));
    }
  }
}

const EDIT_COMMANDS = ["cut", "copy", "paste"];

function runRole(role: MenuRole, window: ChromiumWindow, effects: MenuEffects): void {
  if (EDIT_COMMANDS.includes(role)) {
    window.runEditCommand(role);
    return;
  }
  const actions: Partial<Record<MenuRole, () => void>> = {
    about: () => effects.showAbout(window),
    quit: () => effects.quit(),
    close: () => window.close(),
    resetZoom: () => effects.changeZoom(window, 0),
    zoomIn: () => effects.changeZoom(window, 1),
    zoomOut: () => effects.changeZoom(window, -1),
    toggleFullScreen: () => window.toggleFullScreen(),
    minimize: () => window.minimize(),
    zoom: () => window.toggleMaximized(),
    front: () => {
      for (const other of effects.allWindows()) other.raise();
      window.raise();
    },
  };
  actions[role]?.();
}
