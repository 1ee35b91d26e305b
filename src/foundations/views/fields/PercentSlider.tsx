/*
 * Draws a range input and its percentage, passing the remaining input props through.
 */
import type { ComponentProps, CSSProperties } from "react";
import styles from "./PercentSlider.module.css";

/** A slider from faint to full, with its value beside it. */
export function PercentSlider({
  percent,
  min = 0,
  max = 100,
  ...field
}: Omit<ComponentProps<"input">, "type" | "value" | "min" | "max" | "className" | "style"> & {
  percent: number;
  min?: number;
  max?: number;
}) {
  // Share of the track to colour, relative to the range: 60 between 20 and 100 fills 50%. It needs
  // max above min.
  const filled = ((percent - min) / (max - min)) * 100;
  return (
    <>
      <input
        {...field}
        type="range"
        className={styles.slider}
        value={percent}
        min={min}
        max={max}
        style={{ "--filled": `${filled}%` } as CSSProperties}
      />
      <span className={styles.percent}>{percent}%</span>
    </>
  );
}
