import { isWallView } from "../../../foundations/model/canvas/viewKinds";
import type {
  PlanDocument,
  Scene,
  SheetViewport,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { resolveWallElevation } from "../../../physical/model/walls/wallElevations";
import {
  findWallTagOfAnyVersion,
  wallTagForElevationView,
} from "../../../physical/model/wallTags/wallTags";
import { showsEarlierVersion } from "./versionPins";

/** What elevations and sections on sheets know of their wall: its length, and the size of labels. */
type WallMark = NonNullable<SheetViewport["markedWall"]>;

/**
 * The wall as plans mark it. A viewport that was issued shows what was marked then, whatever has
 * become of the marker. The width is zero where nobody marked it.
 */
export function wallMark(scene: Scene, viewport: SheetViewport): WallMark {
  return viewport.markedWall ?? presentMark(scene, viewport);
}

function presentMark(scene: Scene, viewport: SheetViewport): WallMark {
  const { width = 0, depth, labelTextSize } = presentTag(scene, viewport) ?? {};
  return {
    width: Math.max(0, width),
    ...(depth !== undefined && { depth }),
    ...(labelTextSize !== undefined && { labelTextSize }),
  };
}

function presentTag(scene: Scene, viewport: SheetViewport): WallTag | null {
  const own = findWallTagOfAnyVersion(scene, viewport.planWallTagId);
  const elevation = resolveWallElevation(scene, viewport.wallElevationId);
  return own ?? (elevation && wallTagForElevationView(scene, elevation.id, "elevation"));
}

// ── What was issued ──────────────────────────────────────────────────────────

/**
 * A viewport is issued when its sheet version was left, or when its drawing has gone on to another
 * version. From then on it keeps the wall as it is marked. To be run after every edit.
 */
export function keepIssuedWalls(scene: Scene): void {
  const versions = (scene.sheet?.pages ?? []).flatMap((page) => page.versions);
  const inWork = new Set(scene.sheet?.pages.map((page) => page.versions.at(-1)));
  for (const version of versions) {
    for (const viewport of version.viewports) {
      if (!isWallView(viewport.view)) continue;
      const isIssued = !inWork.has(version) || showsEarlierVersion(scene, viewport);
      if (isIssued) viewport.markedWall ??= presentMark(scene, viewport);
      else delete viewport.markedWall;
    }
  }
}

/** The scene as the drawings of an issued viewport see it: with the mark that it had. */
export function withKeptMark(
  scene: Scene,
  elevation: WallElevation,
  { markedWall }: SheetViewport,
): Scene {
  if (!markedWall) return scene;
  const tag: WallTag = {
    ...{ id: "", planDocumentId: "", wallElevationId: elevation.id, viewKind: "elevation" },
    ...{ center: { x: 0, y: 0 }, bearingDeg: 0 },
    ...markedWall,
  };
  const planDocuments = scene.planDocuments
    ?.slice(0, 1)
    .map((plan): PlanDocument => ({ ...plan, wallTags: [tag] }));
  return { ...scene, planDocuments };
}
