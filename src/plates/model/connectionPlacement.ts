import { clamp } from "../../foundations/model/geometry/clamp";
import type { Id, Wallplate, WallplateConnection } from "../../foundations/model/scene";
import { blankFaceId, decoraFaceSize, plateFaceSymbol } from "./plateFaces";
import { platePixelsPerInch, plateSize } from "./plateTypes";

type PlateOutline = Pick<Wallplate, "plateType">;
type PlacedFace = Pick<WallplateConnection, "face" | "rotation" | "x" | "y">;

/** Size of an insert's name where none is stored, in plate pixels. */
export const defaultNameSize = 12;
export const minNameSize = 6;
export const maxNameSize = 48;

/** What stays free between the middle of a connector and the edges of its plate. */
const connectorMargin = 0.4;
const DECORA_MARGIN = 0.02;

/** The front of the common D-size chassis. */
const dSizeFlange = { w: 26 / 25.4, h: 31 / 25.4 } as const;
const PLAIN_FACE_SIZE = 0.85;

/** A copy of the insert, kept on its plate. On a plate that is too small, it keeps to the left and top. */
export function clampPlateConnection<T extends PlacedFace>(plate: PlateOutline, insert: T): T {
  const decora = decoraFaceSize(insert.face, insert.rotation);
  const marginX = decora ? decora.w / 2 + DECORA_MARGIN : connectorMargin;
  const marginY = decora ? decora.h / 2 + DECORA_MARGIN : connectorMargin;
  const { w, h } = plateSize(plate.plateType);
  return {
    ...insert,
    x: keepWithin(insert.x, marginX, w),
    y: keepWithin(insert.y, marginY, h),
  };
}

/** The nearest place that leaves the margin free on both sides of a length. */
function keepWithin(place: number, margin: number, length: number): number {
  return clamp(place, margin, length - margin);
}

export interface PlateConnectionBox {
  /** Plate pixels. The insert is drawn upright in this box, then turned about its middle. */
  x: number;
  y: number;
  w: number;
  h: number;
  /** The turned box, seen from x and y. */
  outline: { left: number; top: number; right: number; bottom: number };
}

export function plateConnectionBox(plate: PlateOutline, insert: PlacedFace): PlateConnectionBox {
  const center = clampPlateConnection(plate, insert);
  const face = faceSize(insert.face);
  const w = face.w * platePixelsPerInch;
  const h = face.h * platePixelsPerInch;
  const isTurned = insert.rotation === 90 || insert.rotation === 270;
  return {
    x: center.x * platePixelsPerInch - w / 2,
    y: center.y * platePixelsPerInch - h / 2,
    w,
    h,
    outline: isTurned
      ? { left: (w - h) / 2, top: (h - w) / 2, right: (w + h) / 2, bottom: (h + w) / 2 }
      : { left: 0, top: 0, right: w, bottom: h },
  };
}

function faceSize(face: string): { w: number; h: number } {
  if (plateFaceSymbol(face) || face === blankFaceId) return dSizeFlange;
  return decoraFaceSize(face) ?? { w: PLAIN_FACE_SIZE, h: PLAIN_FACE_SIZE };
}

/** The box of an insert as it lies on the plate, in plate pixels: for marquees. */
export function plateConnectionHitBox(
  plate: PlateOutline,
  insert: PlacedFace & { id: Id },
): { id: Id; x: number; y: number; w: number; h: number } {
  const { x, y, outline } = plateConnectionBox(plate, insert);
  return {
    id: insert.id,
    x: x + outline.left,
    y: y + outline.top,
    w: outline.right - outline.left,
    h: outline.bottom - outline.top,
  };
}
