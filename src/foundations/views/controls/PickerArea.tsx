/*
 * Turns pointer positions and arrow keys into a pair of fractions and reports them through
 * `onMove`. It holds no place of its own: the marker is drawn from `marker`, so it moves only when
 * the caller passes the reported place back. A drag ends with `onRelease` when pointer capture is
 * lost, while a key press reports its move and its release together.
 */
import type { KeyboardEvent, PointerEvent } from "react";
import { clamp } from "../../model/geometry/clamp";
import styles from "../fields/ColorPopover.module.css";

interface Fractions {
  x: number;
  y: number;
}

const KEY_STEPS: Record<string, Fractions> = {
  ArrowLeft: { x: -0.01, y: 0 },
  ArrowRight: { x: 0.01, y: 0 },
  ArrowUp: { x: 0, y: -0.01 },
  ArrowDown: { x: 0, y: 0.01 },
};

/** A surface on which the pointer or the arrow keys move a marker; places run from 0 to 1. */
export function PickerArea({
  label,
  value,
  valueText,
  className,
  background,
  marker,
  onMove,
  onRelease,
}: {
  label: string;
  value: number;
  valueText: string;
  className: string | undefined;
  background?: string;
  marker: Fractions;
  onMove: (at: Fractions) => void;
  onRelease: () => void;
}) {
  function moveTo(event: PointerEvent<HTMLElement>): void {
    const box = event.currentTarget.getBoundingClientRect();
    onMove({
      x: fraction(event.clientX - box.left, box.width),
      y: fraction(event.clientY - box.top, box.height),
    });
  }

  function moveByKey(event: KeyboardEvent): void {
    const step = KEY_STEPS[event.key];
    // Other keys, such as Tab, keep what the browser does with them.
    if (!step) return;
    event.preventDefault();
    // With Shift, ArrowRight at 0.95 asks for 1.05, which is held at 1.
    const factor = event.shiftKey ? 10 : 1;
    onMove({
      x: fraction(marker.x + step.x * factor, 1),
      y: fraction(marker.y + step.y * factor, 1),
    });
    onRelease();
  }

  return (
    <div
      role="slider"
      tabIndex={0}
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={value}
      aria-valuetext={valueText}
      className={className}
      style={{ backgroundColor: background }}
      onPointerDown={(event) => {
        // Capture brings in moves from outside the surface and also tells a drag from mere
        // hovering.
        event.currentTarget.setPointerCapture(event.pointerId);
        moveTo(event);
      }}
      onPointerMove={(event) => {
        if (event.currentTarget.hasPointerCapture(event.pointerId)) moveTo(event);
      }}
      onLostPointerCapture={onRelease}
      onKeyDown={moveByKey}
    >
      <span
        className={styles.marker}
        style={{ left: `${marker.x * 100}%`, top: `${marker.y * 100}%` }}
      />
    </div>
  );
}

function fraction(part: number, whole: number): number {
  // A surface without width or height gives 0 instead of a division by zero.
  return whole > 0 ? clamp(part / whole, 0, 1) : 0;
}
