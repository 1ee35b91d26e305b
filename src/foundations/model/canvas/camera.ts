import { recordOf } from "../files/unknownValues";
import type { Id, Point, UvBounds, UvPoint, ViewKind } from "../scene";
import { boundsCameraFrame, type CameraFrame } from "./navigation";

/** How a drawing surface is looked at: zoom 1 is the surface's base scale, pan is in pixels. */
export interface Camera {
  zoom: number;
  pan: Point;
  /**
   * Of a stored one: the pane that it was set in, if the drawing is fitted to its pane. Without it, as
   * older files have them, the pan holds in a pane of any size.
   */
  paneSize?: PaneSize;
}

interface PaneSize {
  width: number;
  height: number;
}

/** "<pane>:<view>:<pageId>": each pane looks at each page in its own way. */
export type CameraKey = string;

/** How a drawing lies on its surface at the moment. */
export interface ViewTransform {
  /** Screen pixels per drawing unit. */
  scale: number;
  offsetX: number;
  offsetY: number;
  toScreen(point: UvPoint): Point;
  toWorld(x: number, y: number): UvPoint;
  toWorldDelta(dx: number, dy: number): UvPoint;
}

/** What the camera makes of a drawing that lies on its surface as the frame says. */
export function frameTransform(
  { origin, scale, anchor }: CameraFrame,
  { zoom, pan }: Camera,
): ViewTransform {
  const [scaleX, scaleY] = [scale.x * zoom, scale.y * zoom];
  const offsetX = origin.x + pan.x - scaleX * anchor.x;
  const offsetY = origin.y + pan.y - scaleY * anchor.y;
  return {
    scale: scaleX,
    offsetX,
    offsetY,
    toScreen: ({ u, v }) => ({ x: offsetX + scaleX * u, y: offsetY + scaleY * v }),
    toWorld: (x, y) => ({ u: (x - offsetX) / scaleX, v: (y - offsetY) / scaleY }),
    toWorldDelta: (dx, dy) => ({ u: dx / scaleX, v: dy / scaleY }),
  };
}

/** The transform of a physical view: its content fits the surface at zoom 1. */
export function viewTransform(
  bounds: UvBounds,
  width: number,
  height: number,
  camera: Camera,
): ViewTransform {
  return frameTransform(boundsCameraFrame(bounds, width, height), camera);
}

/** A point to centre; with a box, the zoom changes so that the box shows too. */
interface CameraTarget extends UvPoint {
  fit?: UvBounds & { pad?: number };
}

const MAX_TARGET_ZOOM = 64;

export function cameraForTarget(
  bounds: UvBounds,
  width: number,
  height: number,
  { target, baseZoom = 1 }: { target: CameraTarget; baseZoom?: number },
): Camera {
  const { scale: frameScale, anchor } = boundsCameraFrame(bounds, width, height);
  const fitScale = frameScale.x;
  const fitted = target.fit && zoomForBox(target.fit, width, height) / Math.max(fitScale, 1e-9);
  const usable = fitted !== undefined && Number.isFinite(fitted) && fitted > 0;
  const zoom = usable ? Math.min(MAX_TARGET_ZOOM, fitted) : baseZoom;
  const scale = fitScale * zoom;
  return {
    zoom,
    pan: {
      x: scale * (anchor.x - target.u),
      y: scale * (target.v - anchor.y),
    },
  };
}

function zoomForBox(box: NonNullable<CameraTarget["fit"]>, width: number, height: number): number {
  const pad = box.pad && box.pad > 0 ? box.pad : 1.2;
  const boxWidth = Math.max(box.maxU - box.minU, 1) * pad;
  const boxHeight = Math.max(box.maxV - box.minV, 1) * pad;
  return Math.min(width / boxWidth, height / boxHeight);
}

export const defaultCamera: Camera = { zoom: 1, pan: { x: 0, y: 0 } };

export function cameraKey(paneIndex: number, kind: ViewKind, pageId: Id): CameraKey {
  return `${paneIndex}:${kind}:${pageId}`;
}

const cameraKeyPattern =
  /^\d{1,2}:(schematic|plate|elevation|section|plan|sheet):[A-Za-z0-9_-]{1,160}$/;
const MIN_ZOOM = 0.02;
const MAX_ZOOM = 80;
const MAX_PAN = 1e7;
const MAX_SIDE = 1e5;
const MAX_CAMERAS = 400;

function isCameraKey(key: string): key is CameraKey {
  return cameraKeyPattern.test(key);
}

/** A clean copy of a stored camera, or null when it could not be looked through. */
export function validCamera(value: unknown): Camera | null {
  const { zoom, pan, paneSize } = recordOf(value);
  const { x, y } = recordOf(pan);
  const { width, height } = recordOf(paneSize);
  if (!isWithin(zoom, MIN_ZOOM, MAX_ZOOM)) return null;
  if (!isWithin(x, -MAX_PAN, MAX_PAN) || !isWithin(y, -MAX_PAN, MAX_PAN)) return null;
  const hasSize = isWithin(width, 1, MAX_SIDE) && isWithin(height, 1, MAX_SIDE);
  return { zoom, pan: { x, y }, ...(hasSize && { paneSize: { width, height } }) };
}

function isWithin(value: unknown, min: number, max: number): value is number {
  return typeof value === "number" && value >= min && value <= max;
}

/** The usable cameras of a stored record. Damaged ones are dropped one by one. */
export function readCameras(
  value: unknown,
  accept: (camera: unknown) => Camera | null = validCamera,
): Record<CameraKey, Camera> {
  const cameras: [CameraKey, Camera][] = [];
  for (const [key, stored] of Object.entries(recordOf(value))) {
    if (cameras.length === MAX_CAMERAS) break;
    const camera = isCameraKey(key) ? accept(stored) : null;
    if (camera) cameras.push([key, camera]);
  }
  return Object.fromEntries(cameras);
}

export function storedCamera(
  cameras: Record<CameraKey, Camera>,
  key: CameraKey | null,
): Camera | null {
  return key !== null && Object.hasOwn(cameras, key) ? validCamera(cameras[key]) : null;
}

export function camerasEqual(a: Camera, b: Camera): boolean {
  return a.zoom === b.zoom && a.pan.x === b.pan.x && a.pan.y === b.pan.y;
}
