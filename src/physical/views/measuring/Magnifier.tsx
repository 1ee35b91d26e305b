/*
 * Draws a square glass next to the pointer that shows the underlay's raster picture four times
 * enlarged, with a cross on the exact spot. The picture is loaded when its data URL changes, while
 * the canvas is painted anew after each render, since pointer, zoom and picture can all change
 * what it shows. Painting goes in a fixed order: white ground, enlarged patch, cross on top.
 */
import { useEffect, useRef, useState } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { highlightColor } from "../../../foundations/model/drawing/primitiveStyles";
import { isImageDataUrl } from "../../../foundations/model/files/bridgeContract";
import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Point, RasterPage, UvPoint } from "../../../foundations/model/scene";
import { loadPicture } from "../../../foundations/services/pageFiles";
import { activeRasterPage } from "../../model/plans/underlays";
import { planToImagePixel } from "../../model/plans/underlayTransforms";
import type { CanvasPage } from "../canvas/useCanvasPage";
import styles from "./Magnifier.module.css";

const GLASS_PX = 160;
/** Pixels of the picture across the glass: each is drawn four times as large. */
const SHOWN_PX = 40;
/**
 * Least gap in screen pixels between the glass and the edges of the pane.
 */
const MARGIN = 8;
const BESIDE = 18;
const ABOVE = 12;

/** Enlarges a picture under the pointer, so that the end of a wall is hit to the pixel. */
export function Magnifier({
  page: { underlay },
  pointer,
  transform,
  size,
}: {
  page: CanvasPage;
  /** In the drawing */
  pointer: UvPoint;
  transform: ViewTransform;
  size: { width: number; height: number };
}) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const picture = underlay && activeRasterPage(underlay);
  const image = useLoadedPicture(picture?.imageDataUrl);
  const isGray = underlay?.grayscale === true;
  // Without a dependency list this runs after each render, which is how the glass follows the
  // pointer. Until the picture has loaded, it shows the cross on plain white.
  useEffect(() => {
    // The ref is empty when no canvas was rendered, as happens without a raster picture.
    const surface = canvas.current?.getContext("2d");
    if (!surface) return;
    clearGlass(surface);
    if (picture && image) drawPatch(surface, { picture, image, pointer, isGray });
    drawCross(surface);
  });
  // Lines are sharp at any zoom, and can be snapped to.
  if (!picture) return null;
  const { x, y } = magnifierPlace(transform.toScreen(pointer), size);
  return (
    <canvas
      ref={canvas}
      className={styles.glass}
      width={GLASS_PX}
      height={GLASS_PX}
      style={{ left: x, top: y }}
    />
  );
}

/** Beside the pointer, and always inside the pane */
function magnifierPlace(
  pointer: Point,
  { width, height }: { width: number; height: number },
): Point {
  const inside = (value: number, length: number) =>
    clamp(value, MARGIN, length - GLASS_PX - MARGIN);
  // In a pane of 800 by 600, a pointer at (100, 300) puts the glass at (118, 128). At x = 790 it
  // would start at 808, so it is held at 800 - 160 - 8 = 632.
  return {
    x: inside(pointer.x + BESIDE, width),
    y: inside(pointer.y - ABOVE - GLASS_PX, height),
  };
}

function useLoadedPicture(url: string | undefined): HTMLImageElement | null {
  const [image, setImage] = useState<HTMLImageElement | null>(null);
  useEffect(() => {
    let isWanted = true;
    // Drops the former picture at once, so it is never drawn with the placement of the new one.
    setImage(null);
    // Only what the project itself holds: an address would be fetched.
    if (isImageDataUrl(url)) void loadPicture(url).then((loaded) => isWanted && setImage(loaded));
    // Loads can finish out of order. After a change of url or an unmount, a late result is ignored
    // instead of replacing the current picture.
    return () => {
      isWanted = false;
    };
  }, [url]);
  return image;
}

function clearGlass(surface: CanvasRenderingContext2D): void {
  surface.fillStyle = "#fff";
  surface.fillRect(0, 0, GLASS_PX, GLASS_PX);
}

function drawPatch(
  surface: CanvasRenderingContext2D,
  patch: { picture: RasterPage; image: HTMLImageElement; pointer: UvPoint; isGray: boolean },
): void {
  const { transform, imageWidth, imageHeight } = patch.picture;
  // The pointer as a pixel position in the picture, which the steps below bring to the middle of
  // the glass.
  const at = planToImagePixel(transform, patch.pointer.u, patch.pointer.v, imageHeight);
  const enlarged = GLASS_PX / SHOWN_PX;
  surface.save();
  // Keeps each picture pixel a hard-edged square instead of blending it with its neighbours.
  surface.imageSmoothingEnabled = false;
  if (patch.isGray) surface.filter = "grayscale(1)";
  surface.translate(GLASS_PX / 2, GLASS_PX / 2);
  // Scaling comes after the move to the middle, so it enlarges around that point. With `at.x` =
  // 500, picture column 510 lands at 80 + 4 × 10 = 120.
  surface.scale(enlarged, enlarged);
  surface.drawImage(patch.image, -at.x, -at.y, imageWidth, imageHeight);
  // Undoes the shift, the scale and the gray filter; otherwise the cross and the next white fill
  // would be drawn with them.
  surface.restore();
}

function drawCross(surface: CanvasRenderingContext2D): void {
  const middle = GLASS_PX / 2;
  surface.strokeStyle = highlightColor;
  // Starts a new path; without it the context would keep the lines of earlier paints and stroke
  // them again.
  surface.beginPath();
  surface.moveTo(middle, 0);
  surface.lineTo(middle, GLASS_PX);
  surface.moveTo(0, middle);
  surface.lineTo(GLASS_PX, middle);
  surface.stroke();
}
