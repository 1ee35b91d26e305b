import type { ReactNode } from "react";
import { modKeyLabel } from "../../model/editing/keyboard";
import styles from "./CanvasOverlay.module.css";

/** Lies over a drawing and holds what keeps its size on screen: handles and previews. */
export function CanvasOverlay({ children }: { children: ReactNode }) {
  return (
    <svg className={styles.overlay} aria-hidden="true">
      {children}
    </svg>
  );
}

/** Says what to do on a drawing that has nothing on it. Its middle stands on the point. */
export function EmptyHint({
  left,
  top,
  children,
}: {
  left: number | string;
  top: number | string;
  children: string;
}) {
  return (
    <p className={styles.hint} style={{ left, top }}>
      {children}
    </p>
  );
}

/** Tells in the corner of a surface how near its drawing is, and how to change that. */
export function ZoomReadout({
  zoom,
  instead,
}: {
  zoom: number;
  /** What the user has to know more urgently */
  instead?: string | null;
}) {
  const factor = zoom.toFixed(zoom >= 10 ? 0 : 1);
  return (
    <div className={styles.readout}>
      {instead ?? (
        <>
          Zoom {factor}×
          <span className={styles.howTo}> · {modKeyLabel()}+scroll · Space+drag pan</span>
        </>
      )}
    </div>
  );
}
