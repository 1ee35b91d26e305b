import { type MouseEvent, useEffect, useEffectEvent } from "react";
import { arrowKeyVector } from "../../model/canvas/canvasRules";
import { hasAnyModifier, isFormFieldTarget, isModalOpen } from "../../model/editing/keyboard";
import type { Id, Point } from "../../model/scene";
import { type PasteTargetReader, registerPasteTarget } from "../../services/pasteTargets";
import { IconButton } from "../controls/buttons";
import { FrameAllIcon } from "../markup/toolIcons";
import styles from "./CanvasExtras.module.css";

/** Floats in the upper right corner of a drawing surface and shows its content whole. */
export function FrameButton({
  title,
  onClick,
  id,
}: {
  title: string;
  onClick: () => void;
  /** Only in the first pane: ids must not repeat in the page. */
  id?: string;
}) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the button inside is the control
    <div
      className={styles.frame}
      onMouseDown={pressWithoutFocus}
      // The tool in hand would draw under the button.
      onPointerDown={(event) => event.stopPropagation()}
      onDoubleClick={(event) => event.stopPropagation()}
    >
      <IconButton
        icon={FrameAllIcon}
        title={title}
        id={id}
        surface="panel"
        tooltipSide="bottom-end"
        onClick={onClick}
      />
    </div>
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

// ── What a marquee is about to select ───────────────────────────────────────

export function MarqueeItemHighlight({
  id,
  x,
  y,
  w,
  h,
  pad = 3,
}: {
  id: Id;
  x: number;
  y: number;
  w: number;
  h: number;
  pad?: number;
}) {
  return (
    <rect
      className={styles.hitItem}
      data-marquee-hit="item"
      data-marquee-id={id}
      x={x - pad}
      y={y - pad}
      width={Math.max(0, w) + 2 * pad}
      height={Math.max(0, h) + 2 * pad}
      rx={4}
    />
  );
}

export function MarqueeWireHighlight({ id, path }: { id: Id; path: string }) {
  return <path className={styles.hitWire} data-marquee-hit="wire" data-marquee-id={id} d={path} />;
}

// ── Arrow keys and pastes ───────────────────────────────────────────────────

/**
 * Arrow keys move what is selected, unless a field or a dialog has them. The handler gets the
 * direction with y up, and answers true when it used the key.
 */
export function useArrowNudge(
  enabled: boolean,
  handler: (direction: Point, shift: boolean) => boolean,
): void {
  const nudge = useEffectEvent(handler);
  useEffect(() => {
    if (!enabled) return;
    const takeKey = (event: KeyboardEvent) => {
      const direction = arrowKeyVector(event.key);
      if (!direction || event.defaultPrevented || hasAnyModifier(event)) return;
      if (isFormFieldTarget(event.target) || isFormFieldTarget(document.activeElement)) return;
      if (isModalOpen()) return;
      if (nudge(direction, event.shiftKey)) event.preventDefault();
    };
    window.addEventListener("keydown", takeKey);
    return () => window.removeEventListener("keydown", takeKey);
  }, [enabled]);
}

/** Offers a surface to pastes while it is shown, so that they land under the pointer. */
export function usePasteTarget(enabled: boolean, reader: PasteTargetReader): void {
  const read = useEffectEvent(reader);
  useEffect(() => {
    if (!enabled) return;
    return registerPasteTarget(() => read());
  }, [enabled]);
}
