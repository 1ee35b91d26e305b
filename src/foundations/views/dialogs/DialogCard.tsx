import {
  type ReactNode,
  type RefObject,
  type SyntheticEvent,
  useEffect,
  useId,
  useRef,
  useState,
} from "react";
import { type HistoryStep, historyStepOf, undoesTyping } from "../../model/editing/keyboard";
import { useKeys } from "../canvas/useKeys";
import { TextButton } from "../controls/buttons";
import { focusBehindMenu } from "../controls/PopupMenu";
import { renderInPageBody } from "../controls/pageBody";
import styles from "./DialogCard.module.css";
import { confirmByEnter, keepFocusInside } from "./dialogKeys";

/**
 * The frame of every dialog: a card over the dimmed window. The keyboard stays inside it, and
 * goes back to where it was when the dialog closes.
 */
export function DialogCard({
  id,
  title,
  titleEnd,
  message,
  smallMessage = false,
  actions,
  onCancel,
  alert = false,
  large = false,
  escapeCancels = true,
  onHistory,
  children,
}: {
  /** The guide points at some dialogs. */
  id?: string;
  title: string;
  /** A help button. It is no part of the dialog's name. */
  titleEnd?: ReactNode;
  message?: string;
  /** The message only explains what the fields below say. */
  smallMessage?: boolean;
  /** The buttons, the primary one last. */
  actions: ReactNode;
  /** Escape, or a press on the dimmed window. */
  onCancel: () => void;
  /** A question or a notice: it lies above all other dialogs. */
  alert?: boolean;
  /** Almost as large as the window, with the buttons beside the title. */
  large?: boolean;
  escapeCancels?: boolean;
  /** Undo and Redo, for dialogs that have something to take back */
  onHistory?: (step: HistoryStep) => void;
  children?: ReactNode;
}) {
  const titleId = useId();
  const card = useRef<HTMLDivElement>(null);
  const pressedBeside = useRef(false);
  /** Until then, a second press of a double one was meant for the button that opened the dialog. */
  const wasPressed = useRef(false);
  useReturnedFocus(card);
  useEscape(card, escapeCancels ? onCancel : null);
  useHistoryKeys(card, onHistory);

  return renderInPageBody(
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape does the same for the keyboard
    <div
      className={`${styles.backdrop} ${alert ? styles.top : ""} ondrel-no-export`}
      onPointerDown={(event) => {
        event.stopPropagation();
        pressedBeside.current = event.target === event.currentTarget;
      }}
      onClick={(event) => {
        event.stopPropagation();
        // Selecting text may end beside the card: only a whole click there cancels. The second click
        // of a double one was meant for the button that has opened the dialog.
        const isBeside = pressedBeside.current && event.target === event.currentTarget;
        if (isBeside && event.detail < 2) onCancel();
      }}
      onMouseDown={(event) => {
        event.stopPropagation();
        // The dialog's field keeps the keyboard when the press is beside the card, or the second of
        // a double one.
        const isBeside = event.target === event.currentTarget;
        if (isBeside || (event.detail > 1 && !wasPressed.current)) event.preventDefault();
        wasPressed.current = true;
      }}
      onDoubleClick={stop}
      onWheel={stop}
      onContextMenu={stop}
      onKeyDown={stop}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: both roles hold controls */}
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: both roles can be modal */}
      <div
        ref={card}
        id={id}
        role={alert ? "alertdialog" : "dialog"}
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        data-ground="raised"
        className={`${styles.card} ${large ? styles.large : ""}`}
        onKeyDown={(event) => {
          keepFocusInside(event);
          // A large dialog is a place to work in, and a question has its own answer to begin with.
          if (escapeCancels && !large && !alert) confirmByEnter(event);
        }}
      >
        <div className={styles.title}>
          <h2 id={titleId}>{title}</h2>
          {titleEnd}
        </div>
        {message && (
          <p className={`${styles.message} ${smallMessage ? styles.small : ""}`}>{message}</p>
        )}
        {!large && children}
        <div data-actions="" className={styles.actions}>
          {actions}
        </div>
        {large && <div className={styles.body}>{children}</div>}
      </div>
    </div>,
  );
}

/** The buttons of a dialog that does one thing. */
export function CancelAndConfirm({
  label,
  disabled,
  onCancel,
  onConfirm,
}: {
  label: string;
  disabled?: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}) {
  return (
    <>
      <TextButton size="dialog" onClick={onCancel}>
        Cancel
      </TextButton>
      <TextButton size="dialog" tone="primary" disabled={disabled} onClick={onConfirm}>
        {label}
      </TextButton>
    </>
  );
}

/** One of several answers, drawn as a card with a radio button. */
export function DialogOptions<Value extends string>({
  caption,
  options,
  value,
  onChange,
}: {
  caption: string;
  options: readonly { value: Value; label: string; detail: string }[];
  value: Value;
  onChange: (value: Value) => void;
}) {
  const name = useId();
  return (
    <fieldset>
      <legend className={styles.caption}>{caption}</legend>
      <div className={styles.options}>
        {options.map((option) => (
          <label key={option.value} className={styles.option}>
            <input
              type="radio"
              name={name}
              checked={option.value === value}
              onChange={() => onChange(option.value)}
            />
            <span>
              {option.label}
              <span className={styles.detail}>
                <br />
                {option.detail}
              </span>
            </span>
          </label>
        ))}
      </div>
    </fieldset>
  );
}

/** The drawing or row that opened a dialog must not take what happens inside it for its own. */
function stop(event: SyntheticEvent): void {
  event.stopPropagation();
}

/** What stood in front before has the keyboard again afterwards. */
function useReturnedFocus(card: RefObject<HTMLDivElement | null>): void {
  // While drawing for the first time: later a field or button of the dialog has the focus.
  const [before] = useState(() => [document.activeElement, focusBehindMenu()]);
  useEffect(() => {
    if (!card.current?.contains(document.activeElement)) card.current?.focus();
    return () => {
      // A dialog that opened over this one, and still is open, keeps the keyboard.
      if (frontDialog()?.contains(document.activeElement)) return;
      // The entry of a menu that opened the dialog is gone, but not the menu's button.
      const present = before.find((element) => element?.isConnected);
      if (present instanceof HTMLElement) present.focus();
    };
  }, [card, before]);
}

/** Menus and pickers opened inside a dialog close first. */
const openPopups = "[data-popup], [data-color-popover]";

/** Nothing else may act on the Escape that closes a dialog. */
function useEscape(card: RefObject<HTMLDivElement | null>, onEscape: (() => void) | null): void {
  useFirstKeys(card, (event) => {
    if (event.key !== "Escape" || !onEscape || document.querySelector(openPopups)) return false;
    onEscape();
    return true;
  });
}

/**
 * Text fields undo their own typing. Anywhere else the browser would take back the last typing of
 * the whole window, in fields behind the dialog.
 */
function useHistoryKeys(
  card: RefObject<HTMLDivElement | null>,
  onHistory: ((step: HistoryStep) => void) | undefined,
): void {
  useFirstKeys(card, (event) => {
    const step = historyStepOf(event);
    if (!step || undoesTyping(event.target)) return false;
    onHistory?.(step);
    return true;
  });
}

/** Takes keys of the dialog in front before all other handlers. True: the key is done with. */
function useFirstKeys(
  card: RefObject<HTMLDivElement | null>,
  take: (event: globalThis.KeyboardEvent) => boolean,
): void {
  useKeys("dialog", true, (event) => card.current === frontDialog() && take(event));
}

/** Questions and notices lie above all other dialogs, and later ones above earlier ones. */
function frontDialog(): Element | undefined {
  const alerts = document.querySelectorAll('[role="alertdialog"]');
  const dialogs = document.querySelectorAll('[role="dialog"][aria-modal="true"]');
  return [...dialogs, ...alerts].at(-1);
}
