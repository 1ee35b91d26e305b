import { type PointerEvent, type ReactNode, useEffect, useState } from "react";
import { clamp } from "../../foundations/model/geometry/clamp";
import { readStored, writeStored } from "../../foundations/services/pageStorage";
import styles from "./ResizableLeftAside.module.css";

const STORAGE_KEY = "ondrel.ui.leftAsideWidth.v1";
const DEFAULT_WIDTH = 224;
const MIN_WIDTH = 180;
const MAX_WIDTH = 420;
/** The panel never takes more of the window than this. */
const MAX_SHARE = 0.4;
const KEY_STEP = 16;

/** In a very narrow window the lower limit wins over the share. */
function leftAsideMaxWidth(): number {
  return clamp(Math.floor(window.innerWidth * MAX_SHARE), MIN_WIDTH, MAX_WIDTH);
}

function clampLeftAsideWidth(width: number): number {
  return Math.round(Math.min(leftAsideMaxWidth(), Math.max(MIN_WIDTH, width)));
}

export function readLeftAsideWidth(): number {
  const text = readStored(STORAGE_KEY);
  const width = text?.trim() ? Number(text) : Number.NaN;
  return Number.isFinite(width) ? clampLeftAsideWidth(width) : DEFAULT_WIDTH;
}

/** The library or palette of the active view, as wide as the user drags it. */
export function ResizableLeftAside({ children }: { children: ReactNode }) {
  const [width, setWidth] = useState(readLeftAsideWidth);

  useEffect(() => {
    const fit = () => setWidth(clampLeftAsideWidth);
    window.addEventListener("resize", fit);
    return () => window.removeEventListener("resize", fit);
  }, []);

  function resizeTo(wanted: number): number {
    const next = clampLeftAsideWidth(wanted);
    setWidth(next);
    return next;
  }

  function startDrag(event: PointerEvent<HTMLDivElement>): void {
    event.stopPropagation();
    event.preventDefault();
    const handle = event.currentTarget;
    const startX = event.clientX;
    let latest = width;
    // Captured, so that the cursor stays and nothing else sees the pointer until it is let go.
    handle.setPointerCapture(event.pointerId);
    const move = (moved: globalThis.PointerEvent) => {
      latest = resizeTo(width + moved.clientX - startX);
    };
    const end = () => {
      handle.removeEventListener("pointermove", move);
      handle.removeEventListener("lostpointercapture", end);
      writeStored(STORAGE_KEY, String(latest));
    };
    handle.addEventListener("pointermove", move);
    handle.addEventListener("lostpointercapture", end);
  }

  return (
    <aside aria-label="Palette" className={styles.aside} style={{ width }}>
      <div className={styles.content}>{children}</div>
      {/* biome-ignore lint/a11y/useSemanticElements: a rule cannot be dragged */}
      <div
        role="separator"
        aria-orientation="vertical"
        aria-label="Resize library panel"
        aria-valuenow={width}
        aria-valuemin={MIN_WIDTH}
        aria-valuemax={leftAsideMaxWidth()}
        tabIndex={0}
        title="Drag to resize"
        className={styles.handle}
        onPointerDown={startDrag}
        onKeyDown={({ key }) => {
          const step = { ArrowLeft: -KEY_STEP, ArrowRight: KEY_STEP }[key];
          if (step) writeStored(STORAGE_KEY, String(resizeTo(width + step)));
        }}
      />
    </aside>
  );
}
