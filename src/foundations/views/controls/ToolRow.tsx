import { ChevronLeft, ChevronRight } from "lucide-react";
import {
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useCallback,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { isFormFieldTarget } from "../../model/editing/keyboard";
import { pressWithoutFocus } from "./buttons";
import styles from "./ToolRow.module.css";

/**
 * The row of tools over a drawing. Where it is too narrow for all of them, an arrow covers its end
 * and scrolls it. For the Tab key the row is one stop; the arrow keys go through it.
 */
export function ToolRow({
  label,
  className = "",
  chosen,
  children,
}: {
  label: string;
  /** For a row that is lower than that of the tools, or no wider than it must be */
  className?: string;
  /** Given where one of them is always chosen: it comes into sight whenever it is another one. */
  chosen?: string;
  children: ReactNode;
}) {
  const row = useRef<HTMLDivElement>(null);
  const [hidden, measure] = useHiddenEnds(row);
  useOneTabStop(row);
  useLayoutEffect(() => {
    if (chosen === undefined) return;
    const entry = row.current?.querySelector('[aria-pressed="true"]');
    entry?.scrollIntoView?.({ block: "nearest", inline: "nearest" });
  }, [chosen]);

  function scroll(direction: 1 | -1): void {
    const { current } = row;
    // What stood last stands first afterwards, beside the other arrow.
    const distance = Math.max(32, (current?.clientWidth ?? 0) - 96);
    current?.scrollBy({ left: direction * distance, behavior: "smooth" });
  }

  return (
    <div className={`${styles.frame} ${className}`}>
      <div
        ref={row}
        role="toolbar"
        aria-label={label}
        className={styles.row}
        onScroll={measure}
        onMouseDown={pressWithoutFocus}
        onKeyDown={moveByKey}
      >
        {children}
      </div>
      {hidden.start && <ScrollArrow end="start" onClick={() => scroll(-1)} />}
      {hidden.end && <ScrollArrow end="end" onClick={() => scroll(1)} />}
    </div>
  );
}

function ScrollArrow({ end, onClick }: { end: "start" | "end"; onClick: () => void }) {
  const Arrow = end === "start" ? ChevronLeft : ChevronRight;
  const name = end === "start" ? "Scroll tools left" : "Scroll tools right";
  return (
    <button
      type="button"
      // The arrow keys scroll the row as they go through it.
      tabIndex={-1}
      className={`${styles.more} ${styles[end]}`}
      title={name}
      aria-label={name}
      onMouseDown={pressWithoutFocus}
      onClick={onClick}
    >
      <Arrow size={16} strokeWidth={2} />
    </button>
  );
}

/** At which ends tools are out of sight; `measure` looks again after a scroll. */
function useHiddenEnds(row: RefObject<HTMLDivElement | null>) {
  const [hidden, setHidden] = useState({ start: false, end: false });
  const measure = useCallback(() => {
    if (!row.current) return;
    const { scrollLeft, scrollWidth, clientWidth } = row.current;
    // Places between two pixels are rounded.
    const next = { start: scrollLeft > 1, end: scrollLeft + clientWidth < scrollWidth - 1 };
    setHidden((now) => (now.start === next.start && now.end === next.end ? now : next));
  }, [row]);
  useLayoutEffect(measure, [measure]);
  // Tools come and go with the kind of page, and grow with what they say. To measure them here and
  // now, the browser would lay out the whole drawing in the middle of a step of a drag.
  useLayoutEffect(() => {
    if (!row.current) return;
    const observer = new ResizeObserver(measure);
    for (const element of [row.current, ...row.current.children]) observer.observe(element);
    return () => observer.disconnect();
  });
  return [hidden, measure] as const;
}

// ── Keyboard ────────────────────────────────────────────────────────────────

function toolsOf(row: HTMLElement): HTMLElement[] {
  const controls = row.querySelectorAll<HTMLElement>("button, input, select, a[href]");
  return [...controls].filter((control) => !control.matches(":disabled"));
}

/** Tab stops at the tool in hand. */
function useOneTabStop(row: RefObject<HTMLDivElement | null>): void {
  useLayoutEffect(() => {
    if (!row.current) return;
    const tools = toolsOf(row.current);
    const stop =
      tools.find((tool) => tool === document.activeElement) ??
      tools.find((tool) => tool.ariaPressed === "true") ??
      tools[0];
    for (const tool of tools) {
      const tabIndex = tool === stop ? 0 : -1;
      if (tool.tabIndex !== tabIndex) tool.tabIndex = tabIndex;
    }
  });
}

function moveByKey(event: KeyboardEvent<HTMLDivElement>): void {
  if (isFormFieldTarget(event.target)) return;
  const tools = toolsOf(event.currentTarget);
  const at = tools.indexOf(document.activeElement as HTMLElement);
  const next = { ArrowLeft: at - 1, ArrowRight: at + 1, Home: 0, End: -1 }[event.key];
  if (next === undefined || at < 0) return;
  event.preventDefault();
  const tool = tools.at(next % tools.length);
  if (!tool) return;
  for (const each of tools) each.tabIndex = each === tool ? 0 : -1;
  tool.focus();
}
