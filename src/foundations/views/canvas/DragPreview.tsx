import { type DragEvent, type ReactNode, useEffect, useMemo, useState } from "react";
import {
  type PastePlane,
  type PasteTargetReading,
  shownSurfaces,
} from "../../services/pasteTargets";
import { renderInPageBody } from "../controls/pageBody";
import styles from "./DragPreview.module.css";

/** What is dragged from a panel, as it will stand on the drawings of one kind. */
export interface DragPicture {
  plane: PastePlane;
  /** In pixels, with the pointer at 0, 0; `scale` is pixels per unit of the drawing. */
  draw(surface: PasteTargetReading, scale: number): ReactNode;
}

/**
 * The dragged thing hangs on the pointer in its true size. The browser's own picture of a drag
 * can't do that: each pane has a zoom of its own, and Windows fades large pictures.
 */
export function useDragPreview(picture: DragPicture | undefined) {
  const [isDragged, setIsDragged] = useState(false);
  return {
    start({ dataTransfer }: DragEvent): void {
      if (!picture) return;
      if (noPicture) dataTransfer.setDragImage(noPicture, 0, 0);
      setIsDragged(true);
    },
    end: () => setIsDragged(false),
    element: isDragged && picture && <HangingPicture picture={picture} />,
  };
}

/** Made early: the browser does not take a picture that is still loading. */
const noPicture = typeof Image === "undefined" ? null : new Image();
if (noPicture)
  noPicture.src = "data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==";

interface HangingPlace {
  x: number;
  y: number;
  surface: PasteTargetReading;
}

function HangingPicture({ picture: { plane, draw } }: { picture: DragPicture }) {
  const [place, setPlace] = useState<HangingPlace | null>(null);
  useEffect(() => {
    const follow = ({ clientX: x, clientY: y, target }: globalThis.DragEvent) => {
      const surfaces = shownSurfaces().filter((surface) => surface.plane === plane);
      const under = surfaces.find(({ element }) => element?.contains(target as Node));
      setPlace((last) => {
        const surface = under ?? last?.surface ?? surfaces[0];
        return surface ? { x, y, surface } : null;
      });
    };
    window.addEventListener("dragover", follow, true);
    return () => window.removeEventListener("dragover", follow, true);
  }, [plane]);

  const surface = place?.surface;
  const scale = surface ? scaleOf(surface) : 1;
  // A surface gives a new reading with each question, but seldom another page.
  const content = useMemo(
    () => surface && draw(surface, scale),
    [surface?.element, surface?.pageId, scale],
  );
  if (!place) return null;
  return renderInPageBody(
    <svg
      className={styles.picture}
      style={{ translate: `${place.x}px ${place.y}px` }}
      aria-hidden="true"
    >
      {content}
    </svg>,
  );
}

const MEASURED_PIXELS = 1000;

function scaleOf({ toPage }: PasteTargetReading): number {
  const [from, to] = [toPage(0, 0), toPage(MEASURED_PIXELS, 0)];
  return from && to ? MEASURED_PIXELS / (to.x - from.x) : 1;
}
