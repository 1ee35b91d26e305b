import { isWallView } from "../../../foundations/model/canvas/viewKinds";
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { keepValues } from "../../../foundations/model/editing/keptValues";
import {
  type FrameSize,
  frameSizeOrNatural,
  hasCropInsets,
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
  Wallplate,
} from "../../../foundations/model/scene";
import { displayUnits } from "../../../foundations/model/text/lengths";
import { viewOverridesKey } from "../../../physical/model/components/componentVisibility";
import { planVersions, resolvePlanDocument } from "../../../physical/model/plans/planDocuments";
import { renderPlanDocument, renderSceneView } from "../../../physical/model/render/renderScene";
import {
  shownDrawingScale,
  viewportEffectiveScale,
} from "../../../physical/model/walls/drawingScales";
import {
  elevationSnapshot,
  resolveWallElevation,
} from "../../../physical/model/walls/wallElevations";
import {
  findWallTagOfAnyVersion,
  wallTagForElevationView,
  wallTagLabelTextSize,
} from "../../../physical/model/wallTags/wallTags";
import { plateViewBounds, viewportPlate } from "../../../plates/model/plateVersions";
import { componentRefIds } from "../../../schematic/model/devices/componentRefIds";
import { takenPortsOf } from "../../../schematic/model/drawing/deviceLook";
import {
  type SchematicViewModel,
  schematicViewModel,
} from "../../../schematic/model/drawing/viewportSchematic";
import { layoutContextAt } from "../../../schematic/model/pages/pagesAround";
import {
  resolveSchematicPage,
  schematicVersions,
} from "../../../schematic/model/pages/schematicPages";
import { boundsWithNotes, boundsWithThings } from "./drawingExtents";
import { isDrawingGone } from "./versionPins";

/** How wide the stretch of wall is that a viewport shows by way of a plan's wall tag; else null. */
function taggedWallWidth(scene: Scene, viewport: SheetViewport): number | null {
  if (!isWallView(viewport.view)) return null;
  const tag = findWallTagOfAnyVersion(scene, viewport.planWallTagId);
  return tag && tag.width > 0 ? tag.width : null;
}

/** How long plans mark the wall of an elevation or section; zero where none does. */
function markedWallLength(scene: Scene, viewport: SheetViewport): number {
  const elevation = resolveWallElevation(scene, viewport.wallElevationId);
  const tag = elevation && wallTagForElevationView(scene, elevation.id, "elevation");
  return taggedWallWidth(scene, viewport) ?? Math.max(0, tag?.width ?? 0);
}

/** The frame of such an elevation is as wide as the tag: only top and bottom can be dragged. */
export function followsWallTagWidth(scene: Scene, viewport: SheetViewport): boolean {
  return viewport.view === "elevation" && taggedWallWidth(scene, viewport) !== null;
}

/** What remains of a crop when the width of a viewport begins to follow a wall tag. */
export function verticalCropInsets(insets: CropInsets | undefined): CropInsets | undefined {
  if (!insets || !(insets.top > 0 || insets.bottom > 0)) return undefined;
  return { left: 0, right: 0, top: insets.top, bottom: insets.bottom };
}

/** Only elevations are drawn along the wall. */
export function fitBoundsToWallTag(
  scene: Scene,
  viewport: SheetViewport,
  bounds: UvBounds,
): UvBounds {
  const width = viewport.view === "elevation" ? taggedWallWidth(scene, viewport) : null;
  return width === null ? bounds : { ...bounds, minU: -width / 2, maxU: width / 2 };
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
  const wallWidth = viewport.view === "elevation" ? taggedWallWidth(scene, viewport) : null;
  const width = wallWidth === null ? viewport.frameWidth : wallWidth / scale;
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
  if (!isWallView(viewport.view)) return null;
  const elevation = resolveWallElevation(scene, viewport.wallElevationId);
  if (!elevation) return null;
  const snapshot = elevationSnapshot(scene, elevation, viewport.pinnedVersionId);
  const width = viewport.view === "section" ? taggedWallWidth(scene, viewport) : null;
  if (width === null) return snapshot;
  return { ...snapshot, cut: { enabled: true, x: 0, width } };
}

/** What a viewport could show at most: its whole drawing, or the stretch of wall of its tag. */
export function viewportContentBounds(scene: Scene, viewport: SheetViewport): UvBounds {
  return fitBoundsToWallTag(scene, viewport, viewportContent(scene, viewport).bounds);
}

// ── The drawing in the frame ─────────────────────────────────────────────────

/** `bounds` take in the whole drawing, in its own units; v points up. */
export type ViewportContent = { bounds: UvBounds } & (
  | {
      kind: "shapes";
      shapes: readonly DrawPrimitive[];
      /** Of a plan, as it stood at the shown version: its background and wall tags come with it. */
      plan: PlanDocument | null;
      /** Where texts reach out of the bounds, which stay as they were for stored sheets */
      foot?: number;
    }
  | {
      kind: "schematic";
      page: SchematicDocument | null;
      model: SchematicViewModel;
      /** The jacks that are wired on another drawing of their device, by device */
      takenPorts: ReturnType<typeof takenPortsOf>;
    }
  | { kind: "plate"; plate: Wallplate | null }
);

/**
 * What a viewport draws, at its pinned version; of an enlarged drawing of the room, as its frame shows it.
 * Drawings are kept: panning a sheet, or an edit of another drawing, draws none of them again.
 */
export function viewportContent(
  scene: Scene,
  viewport: SheetViewport,
  shownPart?: UvBounds,
): ViewportContent {
  if (isDrawingGone(scene, viewport)) return emptyContent(viewport);
  switch (viewport.view) {
    case "plate":
      return plateContent(scene, viewport);
    case "schematic":
      return schematicContent(scene, viewport);
    case "plan":
      return planContent(scene, viewport, shownPart);
    case "elevation":
    case "section":
      return elevationContent(scene, viewport, { view: viewport.view, shownPart });
  }
}

/** Inches of paper for a frame that had the size of its drawing */
const EMPTY_SIDE = 4;

function emptyContent(viewport: SheetViewport): ViewportContent {
  const side = EMPTY_SIDE * viewportScale(viewport);
  const bounds = { minU: 0, minV: 0, maxU: side, maxV: side };
  return { kind: "shapes", shapes: [], bounds, plan: null };
}

function plateContent(scene: Scene, viewport: SheetViewport): ViewportContent {
  const plate = viewportPlate(scene, viewport);
  const face = plateViewBounds(plate);
  const grows = plate && plate.annotations.length > 0 && showsSurroundings(viewport);
  const textScale = viewportEffectiveScale(scene, viewport);
  const bounds = grows ? boundsWithNotes(face, plate, textScale) : face;
  return { kind: "plate", plate, bounds };
}

function schematicContent(scene: Scene, viewport: SheetViewport): ViewportContent {
  const { pinnedVersionId, formats, hideUnusedDeviceIds } = viewport;
  const page = resolveSchematicPage(scene, viewport.schematicDocumentId);
  const { schematicDocuments, schematic, schematicStandards, productOverrides } = scene;
  const inputs = [schematicDocuments, schematic, schematicStandards, productOverrides];
  const key = JSON.stringify([pinnedVersionId, formats, hideUnusedDeviceIds]);
  return drawnOnce(page ?? scene, { key, inputs }, () => {
    const context = layoutContextAt(scene, page, pinnedVersionId);
    const shownAs = { formats, pinnedVersionId, hideUnusedDeviceIds };
    const model = schematicViewModel(page, { ...shownAs, ...context, productOverrides });
    const shown = page && schematicVersions.at(page, pinnedVersionId);
    const takenPorts = takenPortsOf(model.page.devices, context);
    return { kind: "schematic", page: shown, model, takenPorts, bounds: model.bounds };
  });
}

function planContent(
  scene: Scene,
  viewport: SheetViewport,
  shownPart: UvBounds | undefined,
): ViewportContent {
  const { pinnedVersionId, displayOverrides: overrides } = viewport;
  const plan = resolvePlanDocument(scene, viewport.planDocumentId);
  const units = displayUnits(scene);
  const textScale = viewportEffectiveScale(scene, viewport);
  const drawnScale = shownDrawingScale(scene, viewport);
  const refIds = componentRefIds(scene);
  const options = { overrides, units, textScale, drawnScale, refIds, shownPart };
  const look = [units, textScale, drawnScale, viewOverridesKey(overrides), shownPart];
  const grows = showsSurroundings(viewport);
  const key = JSON.stringify([pinnedVersionId, look, grows]);
  return drawnOnce(plan ?? scene, { key, inputs: [refIds] }, () => {
    const { shapes, bounds } = plan
      ? renderPlanDocument(plan, pinnedVersionId, options)
      : renderSceneView(scene, "plan", options);
    const shown = plan && planVersions.at(plan, pinnedVersionId);
    const reach = grows && shown ? boundsWithThings(bounds, shapes, shown.wallTags) : bounds;
    return { kind: "shapes", shapes, bounds: reach, plan: shown };
  });
}

/**
 * What lies beside the paper of a plan or beside a plate is left out of frames that were set by hand,
 * and of those that an earlier release made so.
 */
function showsSurroundings({ wholeDrawing, ...frame }: SheetViewport): boolean {
  const { frameWidth, frameHeight, contentCenter, cropInsets } = frame;
  const isSetByHand = isFrameSide(frameWidth) || isFrameSide(frameHeight) || contentCenter;
  return wholeDrawing === true && !isSetByHand && !hasCropInsets(cropInsets);
}

function elevationContent(
  scene: Scene,
  viewport: SheetViewport,
  { view, shownPart }: { view: "elevation" | "section"; shownPart: UvBounds | undefined },
): ViewportContent {
  const { pinnedVersionId, displayOverrides: overrides } = viewport;
  const elevation = resolveWallElevation(scene, viewport.wallElevationId);
  const shown = elevationSceneForViewport(scene, viewport) ?? scene;
  const units = displayUnits(scene);
  const textScale = viewportEffectiveScale(scene, viewport);
  const wallWidth = markedWallLength(scene, viewport);
  const wallPart = viewport.wholeWall ? "whole" : "used";
  const drawnScale = shownDrawingScale(scene, viewport);
  const refIds = componentRefIds(scene);
  const options = {
    ...{ overrides, units, textScale, drawnScale, wallWidth, refIds, shownPart },
    wallPart: taggedWallWidth(scene, viewport) ? "marked" : wallPart,
  } as const;
  // All that the picture takes from outside of the elevation itself.
  const outside = [units, textScale, drawnScale, wallWidth, options.wallPart];
  const labelSize = wallTagLabelTextSize(shown, "", view);
  const key = JSON.stringify([
    view,
    pinnedVersionId,
    viewOverridesKey(overrides),
    outside,
    labelSize,
    shownPart,
  ]);
  return drawnOnce(elevation ?? scene, { key, inputs: [refIds] }, () => {
    const { shapes, bounds } = renderSceneView(shown, view, options);
    return { kind: "shapes", shapes, bounds, foot: textFoot(shapes), plan: null };
  });
}

/** How far down the name of the floor reaches */
function textFoot(shapes: readonly DrawPrimitive[]): number | undefined {
  const label = shapes.find(({ id }) => id === "floor-lbl");
  return label?.kind === "label" ? label.at.v - (label.heightIn ?? 0) * FOOT : undefined;
}

/** From the middle of a text down, with a little air, as a share of its height */
const FOOT = 0.75;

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
