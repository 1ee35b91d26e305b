import { type Box, boxCentre } from "../geometry/boxes";
import { clamp } from "../geometry/clamp";
import type { Point, UvBounds } from "../scene";
import type { Camera } from "./camera";

/** Zoom limits of the sheet and of the physical views; a plan can be looked at closer. */
export const canvasMinZoom = 0.1;
export const canvasMaxZoom = 12;
export const planCanvasMaxZoom = 48;

/** The share of a surface that its content fills at zoom 1. */
const viewFitFraction = 0.92;
/** Pixels left free round what a surface frames. */
export const defaultFitPadding = 40;
export const pageFitPadding = 48;

const WHEEL_LINE_PX = 16;
const WHEEL_PAGE_PX = 800;
/** 100 px of wheel travel zoom by 1.15, 150 px of pinch travel by 2. */
const WHEEL_ZOOM_RATE = Math.log(1.15) / 100;
const PINCH_ZOOM_RATE = Math.LN2 / 150;
/** However little a mouse reports for a notch, it zooms by a full step. */
const MIN_NOTCH_PX = 100;
const WHEEL_ZOOM_LIMIT = 1.2;
const PINCH_ZOOM_LIMIT = 1.08;
/** The old wheel delta counts in units of 120 for each notch; trackpads report other numbers. */
const NOTCH_UNIT = 120;

/** The fields of a wheel event that are read here. */
export interface WheelLike {
  deltaX: number;
  deltaY: number;
  deltaMode: number;
  ctrlKey: boolean;
  metaKey: boolean;
  wheelDeltaY?: number;
}

export function wheelDeltaPx(
  event: WheelLike,
  pageHeight = WHEEL_PAGE_PX,
): { dx: number; dy: number } {
  const unit = [1, WHEEL_LINE_PX, pageHeight][event.deltaMode] ?? 1;
  return { dx: event.deltaX * unit, dy: event.deltaY * unit };
}

/** A mouse wheel moves in notches; a trackpad moves smoothly. */
function isMouseWheelEvent(event: WheelLike): boolean {
  if (event.deltaY === 0) return false;
  if (event.deltaMode !== 0) return true;
  const notches = event.wheelDeltaY ?? 0;
  return Number.isFinite(notches) && notches !== 0 && notches % NOTCH_UNIT === 0;
}

/** A pinch arrives as a wheel event with Ctrl. Off macOS, Ctrl with a real wheel looks alike. */
function isPinchGesture(event: WheelLike, mac: boolean): boolean {
  if (!event.ctrlKey || event.metaKey) return false;
  return mac || !isMouseWheelEvent(event);
}

export function isZoomModifier(event: { ctrlKey: boolean; metaKey: boolean }): boolean {
  return event.ctrlKey || event.metaKey;
}

export function wheelZoomFactor(event: WheelLike, mac = false): number {
  const { dy } = wheelDeltaPx(event);
  if (dy === 0) return 1;
  if (isPinchGesture(event, mac)) return zoomStep(dy, PINCH_ZOOM_RATE, PINCH_ZOOM_LIMIT);
  const travel = isMouseWheelEvent(event)
    ? Math.sign(dy) * Math.max(Math.abs(dy), MIN_NOTCH_PX)
    : dy;
  return zoomStep(travel, WHEEL_ZOOM_RATE, WHEEL_ZOOM_LIMIT);
}

function zoomStep(travel: number, rate: number, limit: number): number {
  return clamp(Math.exp(-travel * rate), 1 / limit, limit);
}

export function clampZoom(zoom: number, min: number, max: number): number {
  return Number.isFinite(zoom) ? clamp(zoom, min, max) : min;
}

/** Zooms so that the drawing under `point` stays there; pan is measured from `origin`. */
export function zoomAboutPoint(
  camera: Camera,
  newZoom: number,
  { point, origin }: { point: Point; origin: Point },
): Camera {
  const ratio = newZoom / camera.zoom;
  const x = point.x - origin.x;
  const y = point.y - origin.y;
  return {
    zoom: newZoom,
    pan: { x: x - (x - camera.pan.x) * ratio, y: y - (y - camera.pan.y) * ratio },
  };
}

/** Who takes a press on a drawing: the camera, nobody, or the tool in hand. */
export function pointerButtonRole(
  event: { button: number; ctrlKey: boolean; pointerType: string },
  { spaceHeld, mac }: { spaceHeld: boolean; mac: boolean },
): "pan" | "ignore" | "primary" {
  if (event.button === 1) return "pan";
  if (event.button !== 0) return "ignore";
  // On macOS this press opens the context menu.
  if (mac && event.ctrlKey && event.pointerType !== "touch") return "ignore";
  return spaceHeld ? "pan" : "primary";
}

/** Where a drawing lies before the camera: `anchor` shows at `origin`. */
export interface CameraFrame {
  origin: Point;
  /** Screen pixels per drawing unit at zoom 1; y is negative where drawings grow upwards. */
  scale: Point;
  anchor: Point;
}

export const identityCameraFrame: CameraFrame = {
  origin: { x: 0, y: 0 },
  scale: { x: 1, y: 1 },
  anchor: { x: 0, y: 0 },
};

/** Elevations, sections and plans. */
export function boundsCameraFrame(bounds: UvBounds, width: number, height: number): CameraFrame {
  const fit =
    Math.min(
      width / Math.max(bounds.maxU - bounds.minU, 1),
      height / Math.max(bounds.maxV - bounds.minV, 1),
    ) * viewFitFraction;
  return {
    origin: { x: width / 2, y: height / 2 },
    scale: { x: fit, y: -fit },
    anchor: { x: (bounds.minU + bounds.maxU) / 2, y: (bounds.minV + bounds.maxV) / 2 },
  };
}

/** A sheet in paper inches; the origin is the screen point of its lower left corner. */
export function sheetPageCameraFrame(layout: {
  pageWidth: number;
  pageHeight: number;
  sheetPxPerInch: number;
  originX: number;
  originY: number;
}): CameraFrame {
  const { pageWidth, pageHeight, sheetPxPerInch, originX, originY } = layout;
  return {
    origin: {
      x: originX + (pageWidth * sheetPxPerInch) / 2,
      y: originY - (pageHeight * sheetPxPerInch) / 2,
    },
    scale: { x: sheetPxPerInch, y: -sheetPxPerInch },
    anchor: { x: pageWidth / 2, y: pageHeight / 2 },
  };
}

/** Content with y down, centred on its surface. */
export function centredCameraFrame(
  surface: { width: number; height: number },
  content: { width: number; height: number },
  scale: number,
): CameraFrame {
  return {
    origin: { x: surface.width / 2, y: surface.height / 2 },
    scale: { x: scale, y: scale },
    anchor: { x: content.width / 2, y: content.height / 2 },
  };
}

interface FitOptions {
  pad?: number;
  minZoom?: number;
  maxZoom?: number;
}

/** The camera that shows a box whole. Null while the surface is too small to show anything. */
export function fitBoundsToView(
  surface: { width: number; height: number },
  box: Box,
  { origin, scale, anchor }: CameraFrame,
  { pad = defaultFitPadding, minZoom = 0.2, maxZoom = 4 }: FitOptions = {},
): Camera | null {
  const { width, height } = surface;
  const scaleX = Math.abs(scale.x);
  const scaleY = Math.abs(scale.y);
  if (width < 8 || height < 8 || !(scaleX > 0) || !(scaleY > 0)) return null;
  const boxWidth = Math.max(box.w, 1);
  const boxHeight = Math.max(box.h, 1);
  // In a narrow pane the margins alone would leave nothing, and a zoom of 0.
  const room = (side: number) => Math.max(side - 2 * pad, side / 2);
  const fit = Math.min(room(width) / (scaleX * boxWidth), room(height) / (scaleY * boxHeight));
  const zoom = clampZoom(fit, minZoom, maxZoom);
  const { u: centreX, v: centreY } = boxCentre(box);
  return {
    zoom,
    pan: {
      x: width / 2 - origin.x - zoom * scale.x * (centreX - anchor.x),
      y: height / 2 - origin.y - zoom * scale.y * (centreY - anchor.y),
    },
  };
}
