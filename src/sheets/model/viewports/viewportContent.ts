import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { keepValues } from "../../../foundations/model/editing/keptValues";
import {
  type FrameSize,
  frameSizeOrNatural,
  isFrameSide,
} from "../../../foundations/model/paper/viewports";
import type {
  CropInsets,
  PlanDocument,
  Scene,
  SceneComponent,
  SchematicDocument,
  SheetViewport,
  UvBounds,
  ViewKind,
  Wallplate,
  WallTag,
} from "../../../foundations/model/scene";
import { displayUnits } from "../../../foundations/model/text/lengths";
import { viewOverridesKey } from "../../../physical/model/components/componentVisibility";
import { planVersions, resolvePlanDocument } from "../../../physical/model/plans/planDocuments";
import { renderPlanDocument, renderSceneView } from "../../../physical/model/render/renderScene";
import { viewportEffectiveScale } from "../../../physical/model/walls/drawingScales";
import {
  elevationSnapshot,
  resolveWallElevation,
} from "../../../physical/model/walls/wallElevations";
import {
  findWallTagOfAnyVersion,
  wallTagLabelTextSize,
} from "../../../physical/model/walls/wallTags";
import { plateViewBounds, viewportPlate } from "../../../plates/model/plateVersions";
import {
  type SchematicViewModel,
  schematicViewModel,
} from "../../../schematic/model/drawing/viewportSchematic";
import { layoutContextAt } from "../../../schematic/model/pages/otherDrawings";
import {
  resolveSchematicPage,
  schematicVersions,
} from "../../../schematic/model/pages/schematicPages";
import { isDrawingGone } from "./versionPins";

/** The wall tag on a plan whose stretch of wall an elevation or section viewport shows. */
export function viewportWallTag(scene: Scene, viewport: SheetViewport): WallTag | null {
  if (viewport.view !== "elevation" && viewport.view !== "section") return null;
  if (!viewport.planWallTagId) return null;
  const tag = findWallTagOfAnyVersion(scene, viewport.planWallTagId);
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

/** Model inches for one inch of paper; a damaged scale counts as true to size. */
export function viewportScale({ scale }: Pick<SheetViewport, "scale">): number {
  return scale > 0 && Number.isFinite(scale) ? scale : 1;
}

/**
 * The frame of a viewport in paper inches. `bounds` are those of the drawing in it: it is looked up
 * only when it is needed, for a frame without a size of its own.
 */
export function viewportFrameSize(
  scene: Scene,
  viewport: SheetViewport,
  bounds?: UvBounds,
): FrameSize {
  const scale = viewportScale(viewport);
  const tag = followsWallTagWidth(scene, viewport) ? viewportWallTag(scene, viewport) : null;
  const width = tag ? tag.width / scale : viewport.frameWidth;
  const height = viewport.frameHeight;
  if (isFrameSide(width) && isFrameSide(height)) return { width, height };
  const modelBounds = bounds ?? viewportContentBounds(scene, viewport);
  return frameSizeOrNatural({ modelBounds, scale, frameWidth: width, frameHeight: height });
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

/** What a viewport could show at most: its whole drawing, or the stretch of wall of its tag. */
export function viewportContentBounds(scene: Scene, viewport: SheetViewport): UvBounds {
  const { bounds } = viewportContent(scene, viewport);
  return fitBoundsToWallTag(bounds, viewportWallTag(scene, viewport), viewport.view);
}

// ── The drawing in the frame ─────────────────────────────────────────────────

/** `bounds` take in the whole drawing, in its own units; v points up. */
export type ViewportContent = { bounds: UvBounds } & (
  | {
      kind: "shapes";
      shapes: readonly DrawPrimitive[];
      /** Of a plan, as it stood at the shown version: its background and wall tags come with it. */
      plan: PlanDocument | null;
    }
  | { kind: "schematic"; page: SchematicDocument | null; model: SchematicViewModel }
  | { kind: "plate"; plate: Wallplate | null }
);

/**
 * What a viewport draws, at its pinned version.
 * Drawings are kept: panning a sheet, or an edit of another drawing, draws none of them again.
 */
export function viewportContent(scene: Scene, viewport: SheetViewport): ViewportContent {
  if (isDrawingGone(scene, viewport)) return emptyContent(viewport);
  switch (viewport.view) {
    case "plate": {
      const plate = viewportPlate(scene, viewport);
      return { kind: "plate", plate, bounds: plateViewBounds(plate) };
    }
    case "schematic":
      return schematicContent(scene, viewport);
    case "plan":
      return planContent(scene, viewport);
    default:
      return elevationContent(scene, viewport, viewport.view);
  }
}

/** Inches of paper for a frame that had the size of its drawing */
const EMPTY_SIDE = 4;

function emptyContent(viewport: SheetViewport): ViewportContent {
  const side = EMPTY_SIDE * viewportScale(viewport);
  const bounds = { minU: 0, minV: 0, maxU: side, maxV: side };
  return { kind: "shapes", shapes: [], bounds, plan: null };
}

function schematicContent(scene: Scene, viewport: SheetViewport): ViewportContent {
  const { pinnedVersionId, formats, hideUnusedDeviceIds } = viewport;
  const page = resolveSchematicPage(scene, viewport.schematicDocumentId);
  const inputs = [scene.schematicDocuments, scene.schematic, scene.schematicStandards];
  const key = JSON.stringify([pinnedVersionId, formats, hideUnusedDeviceIds]);
  return drawnOnce(page ?? scene, { key, inputs }, () => {
    const context = layoutContextAt(scene, page, pinnedVersionId);
    const options = { formats, pinnedVersionId, hideUnusedDeviceIds, ...context };
    const model = schematicViewModel(page, options);
    const shown = page && schematicVersions.at(page, pinnedVersionId);
    return { kind: "schematic", page: shown, model, bounds: model.bounds };
  });
}

function planContent(scene: Scene, viewport: SheetViewport): ViewportContent {
  const { pinnedVersionId, displayOverrides: overrides } = viewport;
  const plan = resolvePlanDocument(scene, viewport.planDocumentId);
  const units = displayUnits(scene);
  const textScale = viewportEffectiveScale(scene, viewport);
  const options = { overrides, units, textScale };
  const key = JSON.stringify([pinnedVersionId, units, textScale, viewOverridesKey(overrides)]);
  return drawnOnce(plan ?? scene, { key }, () => {
    const { shapes, bounds } = plan
      ? renderPlanDocument(plan, pinnedVersionId, options)
      : renderSceneView(scene, "plan", options);
    const shown = plan && planVersions.at(plan, pinnedVersionId);
    return { kind: "shapes", shapes, bounds, plan: shown };
  });
}

function elevationContent(
  scene: Scene,
  viewport: SheetViewport,
  view: "elevation" | "section",
): ViewportContent {
  const { pinnedVersionId, displayOverrides: overrides } = viewport;
  const elevation = resolveWallElevation(scene, viewport.wallElevationId);
  const shown = elevationSceneForViewport(scene, viewport) ?? scene;
  const units = displayUnits(scene);
  const textScale = viewportEffectiveScale(scene, viewport);
  const wallWidth = viewportWallTag(scene, viewport)?.width;
  // All that the picture takes from outside of the elevation itself.
  const outside = [units, textScale, wallWidth, wallTagLabelTextSize(shown, "", view)];
  const key = JSON.stringify([view, pinnedVersionId, viewOverridesKey(overrides), ...outside]);
  return drawnOnce(elevation ?? scene, { key }, () => {
    const options = { overrides, units, textScale, wallWidth };
    const { shapes, bounds } = renderSceneView(shown, view, options);
    return { kind: "shapes", shapes, bounds, plan: null };
  });
}

/** The components that can be shown and hidden in a viewport, at the version that it shows. */
export function viewportComponents(scene: Scene, viewport: SheetViewport): SceneComponent[] {
  if (viewport.view === "schematic" || viewport.view === "plate") return [];
  if (isDrawingGone(scene, viewport)) return [];
  if (viewport.view !== "plan") {
    return (elevationSceneForViewport(scene, viewport) ?? scene).components;
  }
  const plan = resolvePlanDocument(scene, viewport.planDocumentId);
  return plan ? planVersions.at(plan, viewport.pinnedVersionId).components : [];
}

// ── Kept drawings ────────────────────────────────────────────────────────────

const drawnOnce = keepValues<ViewportContent>();
