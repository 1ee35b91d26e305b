import { frameSizeOrNatural } from "../../foundations/model/paper/viewports";
import type {
  CropInsets,
  Scene,
  SheetViewport,
  UvBounds,
  UvPoint,
  ViewKind,
  WallTag,
} from "../../foundations/model/scene";
import { elevationSnapshot, resolveWallElevation } from "../../physical/model/walls/wallElevations";
import { findWallTag } from "../../physical/model/walls/wallTags";

/** The wall tag on a plan whose stretch of wall an elevation or section viewport shows. */
export function viewportWallTag(scene: Scene, viewport: SheetViewport): WallTag | null {
  if (viewport.view !== "elevation" && viewport.view !== "section") return null;
  if (!viewport.planWallTagId) return null;
  const tag = findWallTag(scene, viewport.planWallTagId)?.tag;
  return tag && tag.width > 0 ? tag : null;
}

/** The frame of such a viewport is as wide as the tag: only its top and bottom can be dragged. */
export function followsWallTagWidth(scene: Scene, viewport: SheetViewport): boolean {
  return viewport.view === "elevation" && viewportWallTag(scene, viewport) !== null;
}

/** What remains of a crop when the width of a viewport begins to follow a wall tag. */
export function verticalCropInsets(insets: CropInsets | undefined): CropInsets | undefined {
  if (!insets || !(insets.top > 0 || insets.bottom > 0)) return undefined;
  return { left: 0, right: 0, top: insets.top, bottom: insets.bottom };
}

export function fitBoundsToWallTag(
  bounds: UvBounds,
  tag: WallTag | null,
  view: ViewKind,
): UvBounds {
  if (view !== "elevation" || !tag || tag.width <= 0) return bounds;
  return { ...bounds, minU: -tag.width / 2, maxU: tag.width / 2 };
}

/** The frame of a viewport in paper inches. `bounds` are those of the drawing in it. */
export function viewportFrameSize(
  scene: Scene,
  viewport: SheetViewport,
  bounds: UvBounds,
): { width: number; height: number } {
  const scale = viewport.scale > 0 ? viewport.scale : 1;
  const tag = followsWallTagWidth(scene, viewport) ? viewportWallTag(scene, viewport) : null;
  const frameWidth = tag ? tag.width / scale : viewport.frameWidth;
  return frameSizeOrNatural(bounds, scale, frameWidth, viewport.frameHeight);
}

export function viewportContentCenter(
  viewport: SheetViewport,
  bounds: UvBounds,
  followsTag: boolean,
): UvPoint | undefined {
  if (viewport.view !== "elevation" || !followsTag) return viewport.contentCenter;
  return { u: 0, v: viewport.contentCenter?.v ?? (bounds.minV + bounds.maxV) / 2 };
}

/**
 * The scene that an elevation or section viewport draws: its elevation at the pinned version, cut
 * to the width of its wall tag. Only looks; not for editing.
 */
export function elevationSceneForViewport(scene: Scene, viewport: SheetViewport): Scene | null {
  if (viewport.view !== "elevation" && viewport.view !== "section") return null;
  const elevation = resolveWallElevation(scene, viewport.wallElevationId);
  if (!elevation) return null;
  const snapshot = elevationSnapshot(scene, elevation, viewport.pinnedVersionId);
  const tag = viewport.view === "section" ? viewportWallTag(scene, viewport) : null;
  if (!tag) return snapshot;
  return { ...snapshot, cut: { ...(snapshot.cut ?? { enabled: false }), x: 0, width: tag.width } };
}
