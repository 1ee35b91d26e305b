import { RotateCcw, RotateCw } from "lucide-react";
import {
  type ComponentType,
  type FocusEvent,
  type MouseEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { clamp } from "../../model/geometry/clamp";
import styles from "./buttons.module.css";
import { renderInPageBody } from "./pageBody";

/** Any icon of the icon set, or one of the program's own. */
export type ButtonIcon = ComponentType<{ size?: number; strokeWidth?: number }>;

const TOOLTIP_DELAY_MS = 100;
const TOOLTIP_GAP = 4;
const WINDOW_MARGIN = 4;

export type TooltipSide = "bottom" | "right" | "bottom-start" | "bottom-end";

/** The 32 px square button of toolbars, palettes and the header. */
export function IconButton({
  icon: Icon,
  title,
  shortcut,
  onClick,
  disabled = false,
  active = false,
  tone = "accent",
  tooltipSide = "bottom",
  surface = "plain",
  toggle = false,
  expanded,
  id,
}: {
  icon: ButtonIcon;
  title: string;
  shortcut?: string;
  onClick?: () => void;
  disabled?: boolean;
  active?: boolean;
  /** "accent" for the tool in hand, "soft" for lasting settings. */
  tone?: "accent" | "soft";
  tooltipSide?: TooltipSide;
  /** "panel" floats over a drawing. */
  surface?: "plain" | "panel";
  toggle?: boolean;
  /** Given when the button opens a menu: whether it is open. */
  expanded?: boolean;
  id?: string;
}) {
  const button = useRef<HTMLButtonElement>(null);
  const tooltip = useTooltip(button, title, tooltipSide);
  const look = active ? tone : surface;
  return (
    <>
      <button
        {...tooltip.handlers}
        ref={button}
        type="button"
        id={id}
        className={`${styles.icon} ${styles[look]}`}
        aria-label={shortcut ? `${title} (${shortcut})` : title}
        aria-pressed={toggle ? active : undefined}
        aria-haspopup={expanded === undefined ? undefined : "menu"}
        aria-expanded={expanded}
        disabled={disabled}
        onClick={onClick}
      >
        <Icon size={16} strokeWidth={2} />
        {/* A hint, drawn by the styles: as a text it would count as the label of the button. */}
        {shortcut && <span className={styles.shortcut} data-keys={shortcut} />}
      </button>
      {tooltip.element}
    </>
  );
}

/** A small icon without a frame, for rows and headers of lists: rename, delete, fold. */
export function RowIconButton({
  icon: Icon,
  label,
  title = label,
  onClick,
  tone = "plain",
  disabled = false,
  id,
}: {
  icon: ButtonIcon;
  /** Accessible name, and the tooltip without a `title` */
  label: string;
  title?: string;
  onClick?: () => void;
  tone?: "plain" | "danger";
  disabled?: boolean;
  id?: string;
}) {
  return (
    <button
      type="button"
      id={id}
      className={`${styles.rowIcon} ${tone === "danger" ? styles.rowIconDanger : ""}`}
      title={title}
      aria-label={label}
      disabled={disabled}
      onClick={onClick}
    >
      <Icon size={14} strokeWidth={2} />
    </button>
  );
}

type TextButtonTone = "neutral" | "primary" | "quiet" | "caution" | "danger";

/** A button with a word on it: 24 px in panels, 32 px in the header and in dialogs. */
export function TextButton({
  children,
  onClick,
  tone = "neutral",
  size = "control",
  wide = false,
  active,
  type = "button",
  disabled = false,
  autoFocus = false,
  expanded,
  title,
  label,
  id,
  ref,
}: {
  children: ReactNode;
  onClick?: () => void;
  tone?: TextButtonTone;
  size?: "control" | "dialog";
  /** Fills the width of its container. */
  wide?: boolean;
  /** A lasting setting that is on, such as an open window. */
  active?: boolean;
  type?: "button" | "submit";
  disabled?: boolean;
  autoFocus?: boolean;
  /** Given when the button opens a menu: whether it is open. */
  expanded?: boolean;
  title?: string;
  /** The accessible name, where the words on the button say too little. */
  label?: string;
  id?: string;
  ref?: RefObject<HTMLButtonElement | null>;
}) {
  const look = active ? "soft" : tone;
  return (
    <button
      ref={ref}
      type={type}
      id={id}
      // What Enter presses in a dialog.
      data-main={tone === "primary" || undefined}
      aria-pressed={active}
      className={`${styles.text} ${styles[look]} ${styles[size]} ${wide ? styles.wide : ""}`}
      title={title}
      aria-label={label}
      aria-haspopup={expanded === undefined ? undefined : "menu"}
      aria-expanded={expanded}
      disabled={disabled}
      // biome-ignore lint/a11y/noAutofocus: the button that Enter presses when a dialog opens
      autoFocus={autoFocus}
      onClick={onClick}
    >
      {children}
    </button>
  );
}

/** One choice of a group such as the layout switch; the caller marks the chosen one. */
export function PillButton({
  id,
  active,
  title,
  onClick,
  children,
}: {
  id?: string;
  active: boolean;
  title?: string;
  onClick: () => void;
  children: ReactNode;
}) {
  return (
    <button
      type="button"
      id={id}
      title={title}
      aria-pressed={active}
      className={`${styles.pill} ${active ? styles.chosen : ""}`}
      onClick={onClick}
    >
      {children}
    </button>
  );
}

/** The narrower pill of the view tabs; it shrinks with its pane. */
export function SmallPillButton({
  id,
  active,
  onClick,
  children,
}: {
  id?: string;
  active: boolean;
  onClick: () => void;
  children: ReactNode;
}) {
  return (
    <button
      type="button"
      id={id}
      aria-pressed={active}
      className={`${styles.pill} ${styles.smallPill} ${active ? styles.chosen : ""}`}
      onClick={onClick}
    >
      {children}
    </button>
  );
}

/** An entry of a menu that a button opens; see PopupMenu. */
export function MenuItemButton({
  id,
  label,
  onClick,
  disabled = false,
  isCurrent = false,
}: {
  id?: string;
  label: string;
  onClick?: () => void;
  disabled?: boolean;
  /** The choice that holds now. */
  isCurrent?: boolean;
}) {
  return (
    <button
      type="button"
      role="menuitem"
      aria-current={isCurrent || undefined}
      tabIndex={-1}
      id={id}
      className={styles.menuItem}
      disabled={disabled}
      onClick={onClick}
    >
      {label}
    </button>
  );
}

/**
 * The small "?" beside a title or a field. It only names its topic, a page of the guide with an
 * optional "#anchor": one listener of the window opens the guide for everything that does so.
 */
export function HelpButton({ topic, id }: { topic: string; id?: string }) {
  return (
    <button
      type="button"
      id={id}
      data-help={topic}
      className={styles.help}
      title="Open the guide"
      aria-label="Help"
    >
      <span aria-hidden="true">?</span>
    </button>
  );
}

/**
 * For buttons that are used between strokes of the pointer: a click leaves the focus to nobody.
 * Otherwise Space would press the button again instead of panning the drawing.
 */
export function pressWithoutFocus(event: MouseEvent): void {
  event.preventDefault();
  // A field that is being edited commits now, as with any other press outside it.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

/**
 * The same for an area full of buttons, such as an inspector: what they change is in the drawing, and
 * so is what the next Delete or arrow key means.
 */
export function pressButtonsWithoutFocus(event: MouseEvent<HTMLElement>): void {
  const button = (event.target as Element).closest("button:not([draggable=true])");
  // Events of menus and dialogs come here too, though they stand elsewhere.
  const isOwn = event.currentTarget.contains(button);
  if (isOwn && !event.defaultPrevented) pressWithoutFocus(event);
}

/** Separates groups of tool buttons. */
export function ToolbarDivider() {
  return <span className={styles.divider} aria-hidden="true" />;
}

/**
 * The name of an icon button, shown beside it while the pointer rests there or the keyboard
 * focus does. Drawn in the page body: tool rows scroll sideways and would cut it off.
 */
function useTooltip(button: RefObject<HTMLButtonElement | null>, text: string, side: TooltipSide) {
  const [shown, setShown] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  function show(delay: number): void {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setShown(true), delay);
  }
  function hide(): void {
    clearTimeout(timer.current);
    setShown(false);
  }
  useEffect(() => () => clearTimeout(timer.current), []);

  const handlers = {
    onPointerEnter: () => show(TOOLTIP_DELAY_MS),
    onPointerLeave: hide,
    onPointerDown: hide,
    onFocus: (event: FocusEvent<HTMLButtonElement>) => {
      if (event.currentTarget.matches(":focus-visible")) show(0);
    },
    onBlur: hide,
  };
  const element = shown && <Tooltip button={button} text={text} side={side} />;
  return { handlers, element };
}

function Tooltip({
  button,
  text,
  side,
}: {
  button: RefObject<HTMLButtonElement | null>;
  text: string;
  side: TooltipSide;
}) {
  const tip = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const target = button.current?.getBoundingClientRect();
    if (!target || !tip.current) return;
    const { width, height } = tip.current.getBoundingClientRect();
    const left = {
      bottom: target.left + (target.width - width) / 2,
      "bottom-start": target.left,
      "bottom-end": target.right - width,
      right: target.right + TOOLTIP_GAP,
    }[side];
    const top =
      side === "right" ? target.top + (target.height - height) / 2 : target.bottom + TOOLTIP_GAP;
    const farthest = window.innerWidth - width - WINDOW_MARGIN;
    tip.current.style.left = `${Math.round(clamp(left, WINDOW_MARGIN, farthest))}px`;
    tip.current.style.top = `${Math.round(top)}px`;
  }, [button, side]);
  return renderInPageBody(
    <div ref={tip} role="tooltip" className={styles.tooltip}>
      {text}
    </div>,
  );
}

/** Turns the selection by a quarter turn. */
export function RotateButton({
  label,
  icon,
  onClick,
}: {
  label: string;
  icon: "ccw" | "cw";
  onClick: () => void;
}) {
  return (
    <IconButton icon={icon === "ccw" ? RotateCcw : RotateCw} title={label} onClick={onClick} />
  );
}
