import {
  isTextEntryTarget,
  shortcutLabel,
} from "../../../../src/foundations/model/editing/keyboard";
import type { DrawnMenuItem, PageSettings } from "../linkMessages";
import { element, styleSheet } from "./elements";
import barStyles from "./menuBar.css?inline";

type MenuEntry = Extract<DrawnMenuItem, { kind: "menu" }>;

interface MenuRow {
  element: HTMLElement;
  /** Its place among the items of the menu, which also has separators */
  itemIndex: number;
  label: string;
}

/** The menu that hangs from the bar */
interface OpenMenu {
  menuIndex: number;
  list: HTMLElement;
  rows: MenuRow[];
  /** The row that Enter would choose; -1 while there is none. */
  active: number;
}

/** Keeps the bar's height free above the page and its dialogs, except on paper. */
const roomForBar = `
  @media screen {
    html { --dialog-top: 48px; box-sizing: border-box; padding-top: 28px !important; }
  }`;

/**
 * Draws the application menu at the top of the page, apart from the page's own elements and styles.
 *
 * The keyboard focus stays where it is: "Paste" must go to the field in which the user was typing,
 * and a field that loses the focus may end its editing. So the menu takes the keys itself while it
 * is open, and tells screen readers what it stands on.
 */
export class MenuBar {
  private readonly host = document.createElement("lumora-menu");
  private readonly root = this.host.attachShadow({ mode: "closed" });
  private readonly bar = element("div", "bar", {
    role: "menubar",
    "aria-label": "Application menu",
  });
  private readonly spoken = element("div", "spoken", { "aria-live": "assertive" });
  private menus: MenuEntry[] = [];
  private titles: HTMLElement[] = [];
  private opened: OpenMenu | null = null;

  constructor(
    private readonly settings: Pick<PageSettings, "menus" | "menuBar" | "platform">,
    private readonly choose: (path: number[]) => void,
  ) {
    this.root.adoptedStyleSheets = [styleSheet(barStyles.replaceAll(":root", ":host"))];
    this.root.append(this.bar, this.spoken);
    this.redraw();
    this.listen();
    this.host.hidden = settings.menuBar === "hidden";
    if (settings.menuBar === "shown") document.adoptedStyleSheets.push(styleSheet(roomForBar));
    whenBodyStands(() => document.documentElement.append(this.host));
  }

  /** Follows the settings, whose menus have changed. */
  redraw(): void {
    this.menus = this.settings.menus.filter((menu): menu is MenuEntry => menu.kind === "menu");
    this.titles = this.menus.map((menu, index) => {
      const title = element("button", "title", { role: "menuitem", "aria-haspopup": "menu" });
      title.tabIndex = -1;
      title.textContent = menu.label;
      title.addEventListener("pointerdown", () => {
        if (this.opened?.menuIndex === index) this.close();
        else this.open(index);
      });
      title.addEventListener("pointerenter", () => this.opened && this.open(index));
      return title;
    });
    this.bar.replaceChildren(...this.titles);
  }

  openByKey(menuIndex: number): void {
    this.open(menuIndex);
    this.bar.classList.add("letters");
    this.activate(0);
  }

  private listen(): void {
    const takeKey = (event: KeyboardEvent) => {
      if (!this.opened) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      if (event.type === "keydown") this.runKey(event.key, this.opened);
    };
    addEventListener("keydown", takeKey, { capture: true });
    addEventListener("keyup", takeKey, { capture: true });

    // Keeps the focus in the page's field.
    this.root.addEventListener("mousedown", (event) => event.preventDefault());
    const closeFromOutside = (event: Event) => {
      if (event.target !== this.host) this.close();
    };
    addEventListener("pointerdown", closeFromOutside, { capture: true });
    addEventListener("blur", closeFromOutside);
    // Text fields have the editing commands at the pointer too.
    addEventListener("contextmenu", (event) => {
      const editing = this.menus.findIndex(({ label }) => label === "Edit");
      if (!event.defaultPrevented && isTextEntryTarget(event.target)) this.open(editing, event);
    });
  }

  private open(menuIndex: number, pointer?: { x: number; y: number }): void {
    const menu = this.menus[menuIndex];
    if (!menu || menuIndex === this.opened?.menuIndex) return;
    this.close();
    this.host.hidden = false;
    const title = this.titles[menuIndex];
    title?.classList.add("open");
    this.spoken.textContent = `${menu.label} menu`;
    const { list, rows } = this.drawList(menu);
    this.root.append(list);
    list.style.left = `${title?.offsetLeft ?? 0}px`;
    if (pointer) {
      // Beside the pointer, or letting go of its button would choose the first item.
      list.style.left = `${Math.min(pointer.x + 2, innerWidth - list.offsetWidth)}px`;
      list.style.top = `${Math.min(pointer.y + 2, innerHeight - list.offsetHeight)}px`;
    }
    this.opened = { menuIndex, list, rows, active: -1 };
  }

  private drawList({ label, items }: MenuEntry): Pick<OpenMenu, "list" | "rows"> {
    const look = { role: "menu", "aria-label": label, "data-ground": "raised" };
    const list = element("div", "menu", look);
    const rows: MenuRow[] = [];
    for (const [itemIndex, item] of items.entries()) {
      // Not at the top, and not after another whose items are hidden.
      const mayDivide = list.lastElementChild?.className === "item";
      if (item.kind === "separator" && mayDivide) {
        list.append(element("div", "separator", { role: "separator" }));
      }
      if (item.kind !== "item") continue;
      const key = item.accelerator
        ? keyText(item.accelerator, this.settings.platform === "darwin")
        : "";
      const row = element("button", "item", { role: "menuitem" }, item.label);
      row.append(element("span", "key", {}, key));
      row.tabIndex = -1;
      const position = rows.length;
      row.addEventListener("pointerenter", () => this.activate(position));
      row.addEventListener("pointerup", () => this.run(position));
      rows.push({ element: row, itemIndex, label: `${item.label} ${key}` });
      list.append(row);
    }
    return { list, rows };
  }

  private close(): void {
    if (!this.opened) return;
    this.opened.list.remove();
    this.titles[this.opened.menuIndex]?.classList.remove("open");
    this.opened = null;
    this.bar.classList.remove("letters");
    if (this.settings.menuBar === "hidden") this.host.hidden = true;
  }

  private activate(position: number): void {
    if (!this.opened) return;
    this.opened.active = position;
    for (const [at, row] of this.opened.rows.entries()) {
      row.element.classList.toggle("active", at === position);
    }
    const row = this.opened.rows[position];
    row?.element.scrollIntoView({ block: "nearest" });
    if (row) this.spoken.textContent = row.label;
  }

  /** Closes the menu and does what the row says; without one, it only closes. */
  private run(position: number): void {
    if (!this.opened) return;
    const { menuIndex, rows } = this.opened;
    const row = rows[position];
    const menu = this.menus[menuIndex];
    this.close();
    if (row && menu) this.choose([this.settings.menus.indexOf(menu), row.itemIndex]);
  }

  private runKey(key: string, { menuIndex, rows, active }: OpenMenu): void {
    const actions: Record<string, () => void> = {
      Escape: () => this.close(),
      Alt: () => this.close(),
      F10: () => this.close(),
      ArrowDown: () => this.activate(step(active, 1, rows.length)),
      ArrowUp: () => this.activate(active < 0 ? rows.length - 1 : step(active, -1, rows.length)),
      Home: () => this.activate(0),
      End: () => this.activate(rows.length - 1),
      ArrowRight: () => this.openByKey(step(menuIndex, 1, this.menus.length)),
      ArrowLeft: () => this.openByKey(step(menuIndex, -1, this.menus.length)),
      Enter: () => this.run(active),
      " ": () => this.run(active),
    };
    if (actions[key]) actions[key]();
    else if (key.length === 1) this.activateByLetter(key.toLowerCase());
  }

  /** The next row that begins with the letter */
  private activateByLetter(letter: string): void {
    if (!this.opened) return;
    const { rows, active } = this.opened;
    const after = [...rows.keys()].map((at) => step(at, active + 1, rows.length));
    const found = after.find((at) => rows[at]?.label.toLowerCase().startsWith(letter));
    if (found !== undefined) this.activate(found);
  }
}

/** Round a list: behind the last place comes the first. */
function step(from: number, by: number, count: number): number {
  return (from + by + count) % count;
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
