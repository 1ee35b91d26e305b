import { BrowserWindow, Menu, type MenuItemConstructorOptions } from "electron";
import type { EditRole, MenuItem } from "../desktopShell";

/** The application menu as Electron takes it. */
export function nativeMenu(items: MenuItem[]): MenuItemConstructorOptions[] {
  return items.map(nativeItem);
}

function nativeItem(item: MenuItem): MenuItemConstructorOptions {
  switch (item.kind) {
    case "separator":
      return { type: "separator" };
    case "role":
      return { role: item.role === "toggleFullScreen" ? "togglefullscreen" : item.role };
    case "edit":
      return editItem(item.role, item.obeyed);
    case "command":
      return {
        label: item.label,
        click: () => item.click(),
        ...(item.accelerator ? { accelerator: item.accelerator } : {}),
      };
    case "menu":
      return {
        label: item.label,
        submenu: nativeMenu(item.items),
        ...(item.system ? { role: item.system } : {}),
      };
  }
}

const EDIT_ITEMS: Record<EditRole, { label: string; accelerator: string }> = {
  undo: { label: "Undo", accelerator: "CmdOrCtrl+Z" },
  redo: { label: "Redo", accelerator: "Shift+CmdOrCtrl+Z" },
  selectAll: { label: "Select All", accelerator: "CmdOrCtrl+A" },
};

/** Electron obeys a role without asking anyone, so this item only looks like one. */
function editItem(role: EditRole, obeyed: () => Promise<boolean>): MenuItemConstructorOptions {
  return {
    ...EDIT_ITEMS[role],
    // The page obeys the key itself. On macOS it comes here when the page had no use for it.
    registerAccelerator: false,
    click: async () => {
      if (await obeyed()) return;
      if (process.platform === "darwin") Menu.sendActionToFirstResponder(`${role}:`);
      else BrowserWindow.getFocusedWindow()?.webContents[role]();
    },
  };
}
