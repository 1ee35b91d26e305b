/*
 * Renders a single string as SVG text: `y` sets the baseline, and `anchor` decides whether `x` is
 * the start, middle or end of the line, so no text has to be measured.
 */
import styles from "./drawingText.module.css";

/** One line of drawing text on its baseline */
export function BaselineText({
  x,
  y,
  size,
  fill,
  children,
  weight = 400,
  anchor = "start",
  italic = false,
}: {
  x: number;
  y: number;
  size: number;
  fill: string;
  children: string;
  weight?: number;
  anchor?: "start" | "middle" | "end";
  italic?: boolean;
}) {
  return (
    <text
      className={styles.text}
      x={x}
      y={y}
      fontSize={size}
      fontWeight={weight}
      fontStyle={italic ? "italic" : undefined}
      textAnchor={anchor}
      fill={fill}
    >
      {children}
    </text>
  );
}
