import {
  Fragment,
  type KeyboardEvent,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  type RefObject,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { clamp } from "../../model/geometry/clamp";
import { useKeys } from "../canvas/useKeys";
import { confirmByEnter, keepFocusInside } from "../dialogs/dialogKeys";
import type { ButtonIcon } from "./buttons";
import { entryForKey } from "./listKeys";
import styles from "./PopupMenu.module.css";
import { renderInPageBody } from "./pageBody";

const WINDOW_MARGIN = 8;
const ANCHOR_GAP = 4;
const SIDE_GAP = 8;
/** Of the window's height: what was pressed stays in sight, and so does the menu bar. */
const CONTEXT_MENU_SHARE = 0.7;
/** Of a list that is cut short to stay under its button */
const LEAST_LIST_HEIGHT = 160;
/** A heading and half an entry tell that a menu goes on. */
const PEEK = 38;
const LONG_REST = 160;

export interface ContextMenuItem {
  label: string;
  onClick: () => void;
  shortcut?: string;
  disabled?: boolean;
  title?: string;
  icon?: ButtonIcon;
  /** Neighbours of one section stand under one heading. */
  section?: string;
  /** An entry that destroys something. */
  danger?: boolean;
}

type Opener = RefObject<HTMLElement | null>;

/** Where a menu opens: at a point of the window, or beside the button that opens it. */
type MenuPlace =
  { x: number; y: number } | { under: Opener; align?: "start" | "end" } | { leftOf: Opener };

/**
 * The frame of every menu: places itself inside the window, keeps presses and keys from the
 * drawing below, and closes on a press outside, on Escape and when the window loses focus.
 */
export function PopupMenu({
  at,
  onClose,
  label,
  minWidth,
  closeOnScroll = false,
  staysOpen = false,
  role = "menu",
  children,
}: {
  at: MenuPlace;
  onClose: () => void;
  label?: string;
  /** A CSS length. */
  minWidth?: string;
  closeOnScroll?: boolean;
  /** The user may go on beside it, here and in other windows. Escape still closes it. */
  staysOpen?: boolean;
  /** "dialog" for a popover that holds fields instead of entries. */
  role?: "menu" | "dialog";
  children: ReactNode;
}) {
  const menu = useRef<HTMLDivElement>(null);

  // After every drawing: the place or the entries, and with them the size, may have changed.
  useLayoutEffect(() => {
    if (menu.current) placeInWindow(menu.current, at);
  });
  useFollowedOpener(menu, at);
  useKeyboardFocus(menu);
  useCloseEvents({ menu, at, closeOnScroll, staysOpen, onClose });

  return renderInPageBody(
    // What lies over the page is a part of it with a name, too.
    <section aria-label={label ?? "Menu"}>
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: a menu and a dialog both have a name */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: both roles take keys and presses */}
      <div
        ref={menu}
        role={role}
        aria-label={label}
        tabIndex={-1}
        data-popup=""
        data-ground="raised"
        className={styles.menu}
        style={{ minWidth }}
        onPointerDown={stop}
        onMouseDown={stop}
        onClick={stop}
        onDoubleClick={stop}
        onWheel={stop}
        onContextMenu={(event) => {
          event.preventDefault();
          event.stopPropagation();
        }}
        onKeyDown={(event) => {
          event.stopPropagation();
          if (role === "menu") moveFocusByKey(event, onClose);
          else {
            keepFocusInside(event);
            confirmByEnter(event);
          }
        }}
      >
        {children}
      </div>
    </section>,
  );
}

/** The menu of a right click. */
export function ContextMenu({
  at,
  items,
  onClose,
  closeOnScroll,
  minWidth = "14rem",
}: {
  at: MenuPlace;
  items: readonly ContextMenuItem[];
  onClose: () => void;
  closeOnScroll?: boolean;
  minWidth?: string;
}) {
  return (
    <PopupMenu at={at} onClose={onClose} closeOnScroll={closeOnScroll} minWidth={minWidth}>
      {items.map((item, index) => (
        <Fragment key={index}>
          <SectionStart item={item} previous={items[index - 1]} />
          <MenuEntry item={item} onClose={onClose} />
        </Fragment>
      ))}
    </PopupMenu>
  );
}

function SectionStart({ item, previous }: { item: ContextMenuItem; previous?: ContextMenuItem }) {
  if (item.section === previous?.section) return null;
  if (item.section) return <MenuHeading>{item.section}</MenuHeading>;
  return <hr className={styles.separator} />;
}

export function MenuHeading({ children }: { children: ReactNode }) {
  return <div className={styles.heading}>{children}</div>;
}

function MenuEntry({ item, onClose }: { item: ContextMenuItem; onClose: () => void }) {
  const Icon = item.icon;
  return (
    <button
      type="button"
      role="menuitem"
      tabIndex={-1}
      className={`${styles.entry} ${item.danger ? styles.danger : ""}`}
      title={item.title}
      // Not `disabled`: a disabled button would hide the tooltip that says why.
      aria-disabled={item.disabled || undefined}
      onClick={() => {
        if (item.disabled) return;
        onClose();
        item.onClick();
      }}
    >
      {Icon && <Icon size={15} strokeWidth={2} />}
      <span className={styles.label}>{item.label}</span>
      {item.shortcut && <span className={styles.shortcut}>{item.shortcut}</span>}
    </button>
  );
}

interface ContextMenuControl {
  /** Opens the menu at the pointer; with nothing to choose it closes and leaves the event alone. */
  open: (event: MenuEvent, items: readonly ContextMenuItem[]) => boolean;
  close: () => void;
  element: ReactElement | null;
  isOpen: boolean;
}

/** A right click of React or of the page itself. */
export type MenuEvent = Pick<MouseEvent, "clientX" | "clientY" | "preventDefault">;

/** The right-click menu of a drawing surface or a list. */
export function useContextMenu(): ContextMenuControl {
  const [menu, setMenu] = useState<{
    at: { x: number; y: number };
    items: readonly ContextMenuItem[];
  } | null>(null);
  const close = () => setMenu(null);

  function open(event: MenuEvent, items: readonly ContextMenuItem[]): boolean {
    if (items.every(({ disabled }) => disabled)) {
      close();
      return false;
    }
    event.preventDefault();
    setMenu({ at: { x: event.clientX, y: event.clientY }, items });
    return true;
  }

  const element = menu && <ContextMenu at={menu.at} items={menu.items} onClose={close} />;
  return { open, close, element, isOpen: menu !== null };
}

/** Moves the laid-out menu so that it stays inside the window. */
function placeInWindow(menu: HTMLElement, at: MenuPlace): void {
  const { width } = menu.getBoundingClientRect();
  const content = menu.scrollHeight + menu.offsetHeight - menu.clientHeight;
  const isContextMenu = "x" in at && menu.role === "menu";
  const most = isContextMenu ? Math.floor(CONTEXT_MENU_SHARE * window.innerHeight) : Infinity;
  const whole = Math.min(content, most, window.innerHeight - 2 * WINDOW_MARGIN);
  const wanted = "x" in at ? at : placeAtOpener(at, width);
  const room = window.innerHeight - WINDOW_MARGIN - wanted.y;
  const height = shownHeight(menu, at, { whole, room });
  menu.style.maxHeight = height < content ? `${height}px` : "";
  menu.style.left = `${keepInside(wanted.x, width, window.innerWidth)}px`;
  menu.style.top = `${keepInside(wanted.y, height, window.innerHeight)}px`;
}

/** What finds no place is scrolled. */
function shownHeight(
  menu: HTMLElement,
  at: MenuPlace,
  { whole, room }: { whole: number; room: number },
): number {
  // A long list would cover its button.
  if ("under" in at) return whole > room && room >= LEAST_LIST_HEIGHT ? room : whole;
  const last = usableEntries(menu).at(-1);
  if ("leftOf" in at || !last) return whole;
  // A long row of greyed entries at the end would only hide the drawing.
  const usable = last.offsetTop + last.offsetHeight + PEEK;
  return whole - usable > LONG_REST ? usable : whole;
}

function placeAtOpener(
  at: Exclude<MenuPlace, { x: number }>,
  width: number,
): { x: number; y: number } {
  const button = openerOf(at)?.getBoundingClientRect();
  if (!button) return { x: 0, y: 0 };
  if ("leftOf" in at) return { x: button.left - width - SIDE_GAP, y: button.top };
  const x = at.align === "end" ? button.right - width : button.left;
  return { x, y: button.bottom + ANCHOR_GAP };
}

function openerOf(at: MenuPlace): HTMLElement | null {
  if ("x" in at) return null;
  return ("leftOf" in at ? at.leftOf : at.under).current;
}

function keepInside(start: number, length: number, available: number): number {
  return clamp(start, WINDOW_MARGIN, available - WINDOW_MARGIN - length);
}

/** A menu stays beside its button when the panel around that is scrolled. */
function useFollowedOpener(menu: RefObject<HTMLDivElement | null>, at: MenuPlace): void {
  const follow = useEffectEvent(() => {
    if (menu.current && openerOf(at)) placeInWindow(menu.current, at);
  });
  useEffect(() => {
    const onMove = () => follow();
    window.addEventListener("scroll", onMove, true);
    window.addEventListener("resize", onMove);
    return () => {
      window.removeEventListener("scroll", onMove, true);
      window.removeEventListener("resize", onMove);
    };
  }, []);
}

/** What had the keyboard before each menu took it */
const focusedBefore = new WeakMap<Element, Element | null>();

/** What gets the keyboard back when the menu closes that has it now. */
export function focusBehindMenu(): Element | null {
  const menu = document.activeElement?.closest("[data-popup]");
  return (menu && focusedBefore.get(menu)) ?? null;
}

/**
 * Arrow keys belong to an open menu, not to the drawing. Focus goes back where it was, unless
 * the chosen entry has moved it elsewhere by then.
 */
function useKeyboardFocus(menu: RefObject<HTMLDivElement | null>): void {
  // While drawing for the first time: later a field of the menu may have the focus.
  const [before] = useState(() => document.activeElement);
  useLayoutEffect(() => {
    const element = menu.current;
    if (element) focusedBefore.set(element, before);
    if (!element?.contains(document.activeElement)) {
      const current = element?.querySelector<HTMLElement>('[aria-current="true"]');
      if (current) current.focus();
      else element?.focus({ preventScroll: true });
    }
    return () => {
      if (!element?.contains(document.activeElement)) return;
      if (before instanceof HTMLElement) before.focus({ preventScroll: true });
    };
  }, [menu, before]);
}

function useCloseEvents({
  menu,
  at,
  closeOnScroll,
  staysOpen,
  onClose,
}: {
  menu: RefObject<HTMLDivElement | null>;
  at: MenuPlace;
  closeOnScroll: boolean;
  staysOpen: boolean;
  onClose: () => void;
}): void {
  const latest = useRef({ at, onClose });
  latest.current = { at, onClose };
  useKeys("menu", true, ({ key }) => {
    if (key === "Escape") onClose();
    return key === "Escape";
  });

  useEffect(() => {
    if (staysOpen) return;
    const close = () => latest.current.onClose();
    const closeOutside = (event: Event) => {
      const target = event.target as Node | null;
      // The button beside which the menu hangs closes it by its own click.
      const opener = openerOf(latest.current.at);
      if (!menu.current?.contains(target) && !opener?.contains(target)) close();
    };
    document.addEventListener("pointerdown", closeOutside, true);
    window.addEventListener("blur", close);
    if (closeOnScroll) window.addEventListener("scroll", closeOutside, true);
    return () => {
      document.removeEventListener("pointerdown", closeOutside, true);
      window.removeEventListener("blur", close);
      window.removeEventListener("scroll", closeOutside, true);
    };
  }, [menu, closeOnScroll, staysOpen]);
}

function moveFocusByKey(event: KeyboardEvent<HTMLElement>, onClose: () => void): void {
  if (event.key === "Tab") {
    event.preventDefault();
    onClose();
    return;
  }
  const entry = entryForKey(event, usableEntries(event.currentTarget));
  if (!entry) return;
  event.preventDefault();
  entry.focus();
}

function usableEntries(menu: HTMLElement): HTMLElement[] {
  const entries = [...menu.querySelectorAll<HTMLElement>('[role^="menuitem"]')];
  return entries.filter((entry) => !entry.matches(":disabled, [aria-disabled='true']"));
}

function stop(event: SyntheticEvent): void {
  event.stopPropagation();
}
