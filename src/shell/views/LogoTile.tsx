/*
 * Draws a square tile whose corner radius grows with it, so that every size has the same outline:
 * 112 px gives 24.08 px.
 */
import styles from "./LogoTile.module.css";

/** The program's mark on its tile. */
export function LogoTile({ size }: { size: number }) {
  return (
    <span className={styles.tile} style={{ width: size, height: size, borderRadius: size * 0.215 }}>
      <svg viewBox="0 0 32 32" aria-hidden="true">
        <path className={styles.mark} d="M10.5 8V20a3 3 0 0 0 3 3H23" fill="none" strokeWidth="3" />
        <circle className={styles.dot} cx="19.8" cy="12.2" r="3.6" />
      </svg>
    </span>
  );
}
