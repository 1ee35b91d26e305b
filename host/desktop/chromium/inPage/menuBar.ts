import {
  isTextEntryTarget,
  shortcutLabel,
} from "../../../../src/foundations/model/editing/keyboard";
import type { DrawnMenuItem, PageSettings } from "../linkMessages";
import { element, styleSheet } from "./elements";
import barStyles from "./menuBar.css?inline";

export interface MenuBar {
  /** Opens a menu by the keyboard. */
  open(menuIndex: number): void;
  /** Follows the settings, whose menus have changed. */
  redraw(): void;
}

type MenuEntry = Extract<DrawnMenuItem, { kind: "menu" }>;

/** Keeps the bar's height free above the page, except on paper. */
const roomForBar = `
  @media screen { html { box-sizing: border-box; padding-top: 28px !important; } }`;

/**
 * Draws the application menu at the top of the page, apart from the page's own elements and styles.
 *
 * The keyboard focus stays where it is: "Paste" must go to the field in which the user was typing,
 * and a field that loses the focus may end its editing. So the menu takes the keys itself while it
 * is open, and tells screen readers what it stands on.
 */
export function drawMenuBar(
  settings: Pick<PageSettings, "menus" | "menuBar" | "platform">,
  choose: (path: number[]) => void,
): MenuBar {
  const host = document.createElement("lumora-menu");
  const root = host.attachShadow({ mode: "closed" });
  root.adoptedStyleSheets = [styleSheet(barStyles.replaceAll(":root", ":host"))];
  const { menuBar } = settings;
  const isMac = settings.platform === "darwin";
  let entries: MenuEntry[] = [];
  let titles: HTMLElement[] = [];

  const bar = element("div", "bar", { role: "menubar", "aria-label": "Application menu" });
  const spoken = element("div", "spoken", { "aria-live": "assertive" });
  root.append(bar, spoken);
  const redraw = () => {
    entries = settings.menus.filter((menu): menu is MenuEntry => menu.kind === "menu");
    titles = entries.map((menu, index) => {
      const title = element("button", "title", { role: "menuitem", "aria-haspopup": "menu" });
      title.tabIndex = -1;
      title.textContent = menu.label;
      title.addEventListener("pointerdown", () => (openIndex === index ? close() : open(index)));
      title.addEventListener("pointerenter", () => openIndex >= 0 && open(index));
      return title;
    });
    bar.replaceChildren(...titles);
  };

  let openIndex = -1;
  let activeItem = -1;
  let list: HTMLElement | null = null;
  let rows: { element: HTMLElement; index: number; label: string }[] = [];

  const close = () => {
    list?.remove();
    list = null;
    titles[openIndex]?.classList.remove("open");
    bar.classList.remove("letters");
    openIndex = -1;
    if (menuBar === "hidden") host.hidden = true;
  };
  const activate = (position: number) => {
    activeItem = position;
    for (const [at, row] of rows.entries()) row.element.classList.toggle("active", at === position);
    const row = rows[position];
    row?.element.scrollIntoView({ block: "nearest" });
    if (row) spoken.textContent = row.label;
  };
  const run = (position: number) => {
    const row = rows[position];
    const path = [settings.menus.indexOf(entries[openIndex] as MenuEntry), row?.index ?? -1];
    close();
    if (row) choose(path);
  };
  const open = (index: number, pointer?: { x: number; y: number }) => {
    const menu = entries[index];
    if (!menu || index === openIndex) return;
    close();
    host.hidden = false;
    openIndex = index;
    titles[index]?.classList.add("open");
    spoken.textContent = `${menu.label} menu`;
    list = element("div", "menu", {
      role: "menu",
      "aria-label": menu.label,
      "data-ground": "raised",
    });
    rows = [];
    for (const [itemIndex, item] of menu.items.entries()) {
      if (item.kind === "separator") {
        // Not at the top, and not after another whose items are hidden.
        const last = list.lastElementChild;
        if (last?.className === "item")
          list.append(element("div", "separator", { role: "separator" }));
      }
      if (item.kind !== "item") continue;
      const row = element("button", "item", { role: "menuitem" });
      row.tabIndex = -1;
      const key = element("span", "key", {});
      key.textContent = item.accelerator ? keyText(item.accelerator, isMac) : "";
      row.append(item.label, key);
      const position = rows.length;
      row.addEventListener("pointerenter", () => activate(position));
      row.addEventListener("pointerup", () => run(position));
      rows.push({ element: row, index: itemIndex, label: `${item.label} ${key.textContent}` });
      list.append(row);
    }
    root.append(list);
    list.style.left = `${titles[index]?.offsetLeft ?? 0}px`;
    if (pointer) {
      // Beside the pointer, or letting go of its button would choose the first item.
      list.style.left = `${Math.min(pointer.x + 2, innerWidth - list.offsetWidth)}px`;
      list.style.top = `${Math.min(pointer.y + 2, innerHeight - list.offsetHeight)}px`;
    }
    activeItem = -1;
  };

  const step = (from: number, by: number, count: number) => (from + by + count) % count;
  const keys: Record<string, () => void> = {
    Escape: close,
    Alt: close,
    F10: close,
    ArrowDown: () => activate(step(activeItem, 1, rows.length)),
    ArrowUp: () => activate(activeItem < 0 ? rows.length - 1 : step(activeItem, -1, rows.length)),
    Home: () => activate(0),
    End: () => activate(rows.length - 1),
    ArrowRight: () => openByKey(step(openIndex, 1, entries.length)),
    ArrowLeft: () => openByKey(step(openIndex, -1, entries.length)),
    Enter: () => run(activeItem),
    " ": () => run(activeItem),
  };
  const openByKey = (index: number) => {
    open(index);
    bar.classList.add("letters");
    activate(0);
  };
  const findByLetter = (letter: string) => {
    const after = [...rows.keys()].map((at) => step(at, activeItem + 1, rows.length));
    const found = after.find((at) => rows[at]?.label.toLowerCase().startsWith(letter));
    if (found !== undefined) activate(found);
  };
  const ownKeys = (event: KeyboardEvent) => {
    if (openIndex < 0) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.type !== "keydown") return;
    if (keys[event.key]) keys[event.key]?.();
    else if (event.key.length === 1) findByLetter(event.key.toLowerCase());
  };
  addEventListener("keydown", ownKeys, { capture: true });
  addEventListener("keyup", ownKeys, { capture: true });

  // Keeps the focus in the page's field.
  root.addEventListener("mousedown", (event) => event.preventDefault());
  const closeFromOutside = (event: Event) => {
    if (openIndex >= 0 && event.target !== host) close();
  };
  addEventListener("pointerdown", closeFromOutside, { capture: true });
  addEventListener("blur", closeFromOutside);
  // Text fields have the editing commands at the pointer too.
  addEventListener("contextmenu", (event) => {
    const editing = entries.findIndex(({ label }) => label === "Edit");
    if (!event.defaultPrevented && isTextEntryTarget(event.target)) open(editing, event);
  });

  redraw();
  host.hidden = menuBar === "hidden";
  if (menuBar === "shown") document.adoptedStyleSheets.push(styleSheet(roomForBar));
  whenBodyStands(() => document.documentElement.append(host));
  return { open: openByKey, redraw };
}

function keyText(accelerator: string, isMac: boolean): string {
  const parts = accelerator.replace("Plus", "=").split("+");
  const [mod, shift, alt] = ["CmdOrCtrl", "Shift", "Alt"].map((part) => parts.includes(part));
  const label = shortcutLabel({ key: parts.at(-1) ?? "", mod, shift, alt }, isMac);
  // Only macOS has commands on both of its keys.
  return parts.includes("Ctrl") ? `⌃${label}` : label;
}

/** This script runs before the page's first element exists. */
function whenBodyStands(run: () => void): void {
  if (document.body) {
    run();
    return;
  }
  const observer = new MutationObserver(() => {
    if (!document.body) return;
    observer.disconnect();
    run();
  });
  observer.observe(document, { childList: true, subtree: true });
}
