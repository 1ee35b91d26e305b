import type { MenuItemConstructorOptions } from "electron";
import type { MenuItem } from "../desktopShell";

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
