import type { MenuAction } from "../../src/foundations/model/files/bridgeContract";
import type {
  DesktopPlatform,
  DesktopShell,
  DesktopWindow,
  EditRole,
  MenuItem,
  MenuRole,
} from "../desktop/desktopShell";
import { type HostState, hasChosenToLeave } from "../hostState";
import { versionAnchor } from "../stores/whatsNew";
import { helpMenuUpdateItems, macApplicationSubmenu } from "../updates/updateDialogs";

/** What the menu's commands do. */
interface MenuCommands {
  /** Hands an action to the drawing page. */
  send(action: MenuAction): void;
  /** Whether the drawing has obeyed. */
  editDrawing(command: EditRole): Promise<boolean>;
  /** Opens the guide, at the page shown last when none is named. */
  openHelp(page?: string, anchor?: string): void;
  checkForUpdates(): void;
}

/** Builds the application menu, once: no item ever changes. */
export function buildMenu(
  { shell, state }: { shell: DesktopShell; state: HostState },
  commands: Omit<MenuCommands, "send" | "editDrawing">,
): void {
  const ofPage: Pick<MenuCommands, "send" | "editDrawing"> = {
    send: (action) => sendMenu(state, action),
    editDrawing: (command) => editDrawing(shell.focusedWindow(), state, command),
  };
  shell.setMenu(menuTemplate(shell, { ...commands, ...ofPage }));
}

/**
 * Sends an action to the main window's page, also while the guide has the focus. Without a main
 * window, and while the program is leaving, the click does nothing.
 */
function sendMenu(state: HostState, action: MenuAction): void {
  if (!hasChosenToLeave(state)) state.mainWindow?.page.send("ondrel:menu", action);
}

/** Only with the drawing in front: the guide and dialogs have text fields of their own. */
async function editDrawing(
  focused: DesktopWindow | null,
  { mainWindow }: HostState,
  command: EditRole,
): Promise<boolean> {
  if (!focused || focused !== mainWindow) return false;
  const answer = focused.page.evaluate(`globalThis.__ondrelEditCommand?.("${command}")`);
  return (await answer.catch(() => false)) === true;
}

/** The menus in order. */
function menuTemplate(
  { platform, version }: { platform: DesktopPlatform; version: string },
  commands: MenuCommands,
): MenuItem[] {
  const isMac = platform === "darwin";
  const { openHelp, checkForUpdates } = commands;
  const send = (label: string, action: MenuAction, accelerator?: string): MenuItem =>
    command(label, () => commands.send(action), accelerator);
  const edit = (role: EditRole): MenuItem => ({
    kind: "edit",
    role,
    obeyed: () => commands.editDrawing(role),
  });
  const applicationMenu: MenuItem[] = isMac
    ? [{ kind: "menu", label: "Lumora", items: macApplicationSubmenu(checkForUpdates) }]
    : [];
  return [
    ...applicationMenu,
    {
      kind: "menu",
      label: "File",
      items: [
        send("New Project…", "new", "CmdOrCtrl+N"),
        send("Open…", "open", "CmdOrCtrl+O"),
        send("Save", "save", "CmdOrCtrl+S"),
        send("Save As…", "saveAs", "CmdOrCtrl+Shift+S"),
        separator,
        send("Export DXF Elevation…", "exportElevation"),
        send("Export DXF Section…", "exportSection"),
        send("Export DXF Plan…", "exportPlan"),
        ...sheetFileMenuItems(commands.send),
        separator,
        role(isMac ? "close" : "quit"),
      ],
    },
    {
      kind: "menu",
      label: "Edit",
      items: [
        edit("undo"),
        edit("redo"),
        separator,
        ...roles("cut", "copy", "paste"),
        edit("selectAll"),
      ],
    },
    {
      kind: "menu",
      label: "View",
      items: [...roles("resetZoom", "zoomIn", "zoomOut"), separator, role("toggleFullScreen")],
    },
    {
      kind: "menu",
      label: "Window",
      system: "window",
      items: [
        role("minimize"),
        // Windows has no such item: its user double-clicks the title bar.
        ...(platform === "win32" ? [] : [role("zoom")]),
        ...(isMac ? [separator, role("front")] : []),
      ],
    },
    {
      kind: "menu",
      label: "Help",
      system: "help",
      items: [
        command("Lumora Help", () => openHelp(), "Shift+CmdOrCtrl+/"),
        command("Quickstart", () => openHelp("quickstart")),
        command("Keyboard Shortcuts", () => openHelp("keyboard-shortcuts")),
        separator,
        send("What's New…", "whatsNew"),
        command("What's New in This Version", () => openHelp("whats-new", versionAnchor(version))),
        ...helpMenuUpdateItems(checkForUpdates, platform),
      ],
    },
  ];
}

/** The two ways in which sheets leave the program. Neither is a save. */
function sheetFileMenuItems(send: (action: MenuAction) => void): MenuItem[] {
  return [
    command("PDF Sheet Set…", () => send("exportSheetPdf")),
    command("Print…", () => send("printSheet"), "CmdOrCtrl+P"),
  ];
}

const separator: MenuItem = { kind: "separator" };

function command(label: string, click: () => void, accelerator?: string): MenuItem {
  return { kind: "command", label, click, ...(accelerator ? { accelerator } : {}) };
}

function role(name: MenuRole): MenuItem {
  return { kind: "role", role: name };
}

function roles(...names: MenuRole[]): MenuItem[] {
  return names.map(role);
}
