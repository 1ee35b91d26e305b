/*
 * Opens message boxes and file choosers in windows of their own and turns what their page answers
 * into a promise. The public methods build the content, and one shared step opens the window and
 * gives its page a message registry that lists folders, makes them and looks at paths. The page
 * ends the dialog with a notice; this stores the answer and destroys the window, and only the
 * closing of the window resolves the promise. A window that closes without a notice therefore
 * resolves as well, with null.
 */
import { existsSync } from "node:fs";
import { mkdir, stat } from "node:fs/promises";
import { basename, dirname, isAbsolute, join } from "node:path";
import { setTimeout } from "node:timers/promises";
import type {
  DesktopDialogs,
  DesktopWindow,
  Display,
  FileFilter,
  MessageBoxOptions,
} from "../desktopShell";
import { DESKTOP_ORIGIN } from "./appFiles";
import type { WindowParts } from "./chromiumWindow";
import type { DialogContent, DialogRequests, ExaminedPath } from "./dialogMessages";
import { listFolder, typedPath, withExtension } from "./folderListing";
import { MessageRegistry } from "./pageBridge";
import type { PageWindows } from "./pageWindows";
import { centred } from "./windowPlace";

interface DialogParts {
  windows: PageWindows;
  home: string;
  /**
   * The work area of the first one is where a dialog without an owner is centred.
   */
  displays: () => Display[];
  page: (content: DialogContent) => WindowParts["page"];
}

const GROUND = "#181f2d";
const MESSAGE_SIZE = { width: 400, height: 168 };
const FILE_SIZE = { width: 760, height: 520 };

type Answer = string | number | null;

/** The system's dialogs, drawn in windows of their own, so that they also work when a page is dead. */
export class DrawnDialogs implements DesktopDialogs {
  constructor(private readonly parts: DialogParts) {}

  async openFile(
    parent: DesktopWindow | null,
    { title, filters }: { title: string; filters: FileFilter[] },
  ): Promise<string | null> {
    return this.chooseFile(parent, { purpose: "open", title, filters, folder: null, name: "" });
  }

  async saveFile(
    parent: DesktopWindow | null,
    options: { title: string; defaultPath: string; filter: FileFilter },
  ): Promise<string | null> {
    const { title, defaultPath, filter } = options;
    // On Linux, "/work/Hall.lumo" gives the folder "/work" and the name "Hall.lumo". A bare
    // "Hall.lumo" is not absolute, so the folder is null and the page picks its own start.
    return this.chooseFile(parent, {
      purpose: "save",
      title,
      filters: [filter],
      folder: isAbsolute(defaultPath) ? dirname(defaultPath) : null,
      name: basename(defaultPath),
    });
  }

  async message(parent: DesktopWindow | null, options: MessageBoxOptions): Promise<number> {
    const answer = await this.show(parent, MESSAGE_SIZE, { kind: "message", ...options }, {});
    // The type is tested, not the truth of the value, because 0 is the index of the first button.
    // Null, from a window that was just closed, becomes cancelId.
    return typeof answer === "number" ? answer : options.cancelId;
  }

  private async chooseFile(
    parent: DesktopWindow | null,
    choice: Omit<Extract<DialogContent, { kind: "file" }>, "kind" | "home" | "places">,
  ): Promise<string | null> {
    const { home } = this.parts;
    const content = { kind: "file", ...choice, home, places: await places(home) } as const;
    // The index comes from the page as an unknown value. One that fits no filter falls back to the
    // first, and an empty filter list gives undefined, which admits every file.
    const filterAt = (index: unknown) => choice.filters[Number(index)] ?? choice.filters[0];
    const answer = await this.show(parent, FILE_SIZE, content, {
      list: (folder, filter) => listFolder(String(folder), filterAt(filter)),
      createFolder: (folder, name) => createFolder(String(folder), String(name)),
      examine: (text, folder, filter) =>
        examine(typedPath(String(text), String(folder), home), choice.purpose, filterAt(filter)),
    });
    return typeof answer === "string" ? answer : null;
  }

  private show(
    parent: DesktopWindow | null,
    size: { width: number; height: number },
    content: DialogContent,
    requests: {
      [Name in keyof DialogRequests]?: (...values: unknown[]) => unknown;
    },
  ): Promise<Answer> {
    const { windows, page } = this.parts;
    // A parent that is no longer among the open windows is dropped: the dialog then stands alone
    // and is not modal.
    const owner = windows.has(parent) ? parent : null;
    // Only this dialog's page is answered: no other may list folders.
    const messages = new MessageRegistry();
    for (const [name, handler] of Object.entries(requests)) {
      messages.onRequest(`dialog:${name}`, (_sender, ...values) => handler?.(...values));
    }
    // Nothing here rejects once the window is open; callers wait until it has closed.
    return new Promise((resolve) => {
      const window = windows.openWindow({
        options: {
          ...size,
          ...centred(size, owner?.bounds() ?? this.parts.displays()[0]?.workArea),
          title: content.kind === "file" ? content.title : "Lumora",
          background: GROUND,
          sizeIsContent: true,
          resizable: content.kind === "file",
          ...(owner ? { parent: owner, modal: true } : {}),
        },
        page: { ...page(content), messages },
        isDialog: true,
      });
      let answer: Answer = null;
      // The answer is stored before the window is destroyed, since the closing handler resolves
      // with whatever is held at that moment.
      messages.onNotice("dialog:settle", (_sender, value) => {
        answer = value as Answer;
        window.destroy();
      });
      window.onClosed(() => resolve(answer));
      // Loading comes last, when the handlers for the page's messages and for the closing are in
      // place.
      window.page.load(`${DESKTOP_ORIGIN}/dialog`).catch(() => {});
    });
  }
}

/**
 * Tells the page what a full path means for this purpose. When saving with a "lumo" filter,
 * "/work/Hall" is first looked at as it stands, so that a folder of that name is entered.
 * Otherwise it becomes "/work/Hall.lumo", which is "taken" if it exists, "chosen" if only its
 * folder does, and "refused" if neither is there.
 */
async function examine(
  path: string,
  purpose: "open" | "save",
  filter: FileFilter | undefined,
): Promise<ExaminedPath> {
  // Every failure of stat counts as "not there", a missing permission included.
  const found = await stat(path).catch(() => null);
  if (found?.isDirectory()) return { is: "folder", path };
  if (purpose === "open") {
    if (found) return { is: "chosen", path };
    return { is: "refused", reason: `“${basename(path)}” does not exist.` };
  }
  // The extension comes first: the question must be about the file that will be written.
  const target = filter ? withExtension(path, filter) : path;
  const existing = await stat(target).catch(() => null);
  if (existing?.isDirectory()) return { is: "folder", path: target };
  if (existing) return { is: "taken", path: target, name: basename(target) };
  if (await stat(dirname(target)).catch(() => null)) return { is: "chosen", path: target };
  return { is: "refused", reason: `The folder “${dirname(target)}” does not exist.` };
}

async function createFolder(
  folder: string,
  name: string,
): Promise<{ path?: string; error?: string }> {
  // A slash would make the name a path into some other folder; blank names are refused with the
  // same message.
  if (!name.trim() || /[/\\]/.test(name))
    return { error: "Give the folder a name without slashes." };
  const path = join(folder, name.trim());
  try {
    // Without the recursive option, mkdir fails on a name that exists, which is what the EEXIST
    // case below relies on.
    await mkdir(path);
    return { path };
  } catch (error) {
    const exists = (error as NodeJS.ErrnoException).code === "EEXIST";
    return { error: exists ? "This name is taken." : "The folder can't be made here." };
  }
}

/** A drive that is slow to answer, such as a server that is gone, must not hold the dialog up. */
const SLOW_DRIVE_MS = 300;

async function places(home: string): Promise<{ name: string; path: string }[]> {
  const ofUser = ["Desktop", "Documents", "Downloads"].map((name) => ({
    name,
    path: join(home, name),
  }));
  const all = [{ name: "Home", path: home }, ...ofUser, ...drives()];
  // All places are looked at side by side, so the wait is about that of the slowest one, capped by
  // the timer. A place that loses the race counts as false and is left out, even if it would have
  // answered later.
  const found = await Promise.all(
    all.map(({ path }) => Promise.race([isFolder(path), setTimeout(SLOW_DRIVE_MS, false)])),
  );
  return all.filter((_place, index) => found[index]);
}

/**
 * Only candidates: on Windows each letter from C to Z is offered, and the caller drops those that
 * don't answer as folders.
 */
function drives(): { name: string; path: string }[] {
  if (process.platform === "win32") {
    return [..."CDEFGHIJKLMNOPQRSTUVWXYZ"].map((letter) => ({
      name: `Drive ${letter}:`,
      path: `${letter}:\\`,
    }));
  }
  const attached = ["/Volumes", "/media", "/mnt"].find((path) => existsSync(path));
  return [
    { name: "Computer", path: "/" },
    ...(attached ? [{ name: "Drives", path: attached }] : []),
  ];
}

async function isFolder(path: string): Promise<boolean> {
  return (await stat(path).catch(() => null))?.isDirectory() ?? false;
}
