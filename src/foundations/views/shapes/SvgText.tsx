import type { Point } from "../../model/scene";
import { textLineHeight } from "../../model/text/drawingFont";
import { splitTextLines } from "../../model/text/textRules";
import styles from "./SvgText.module.css";

interface SvgTextProps {
  x: number;
  y: number;
  text: string;
  fontSize: number;
  anchor?: "start" | "middle" | "end";
  rotateDeg?: number;
  /** One line that reads from below: this leaves it among the shapes round it, which a turn doesn't. */
  upwards?: boolean;
  fill?: string;
  fontWeight?: number;
  italic?: boolean;
  underline?: boolean;
  strike?: boolean;
  /** White round the letters: what lies under them stays out of them. */
  outlined?: boolean;
}

/** Share of the letters' size */
const OUTLINE = 0.35;

/** Drawing text; several lines stand as one block whose middle is at y. */
export function SvgText({ x, y, text, fontSize, anchor = "start", ...style }: SvgTextProps) {
  const lines = splitTextLines(text);
  const pitch = fontSize * textLineHeight;
  const decoration = [style.underline && "underline", style.strike && "line-through"];
  return (
    <text
      className={styles.text}
      x={x}
      y={y}
      fontSize={fontSize}
      fontWeight={style.fontWeight}
      fontStyle={style.italic ? "italic" : undefined}
      fill={style.fill}
      textAnchor={anchor}
      textDecoration={decoration.filter(Boolean).join(" ") || undefined}
      transform={rotation(style.rotateDeg ?? 0, { x, y })}
      {...(style.upwards && { className: styles.upwards })}
      {...(style.outlined && { className: styles.outlined, strokeWidth: OUTLINE * fontSize })}
    >
      {lines.length === 1
        ? text
        : lines.map((line, i) => (
            <tspan key={i} x={x} dy={i === 0 ? (-(lines.length - 1) * pitch) / 2 : pitch}>
              {line || " "}
            </tspan>
          ))}
    </text>
  );
}

/** An SVG turn about a point; nothing for an upright shape. */
export function rotation(degrees: number, { x, y }: Point): string | undefined {
  return Math.abs(degrees) < 1e-9 ? undefined : `rotate(${degrees} ${x} ${y})`;
}
