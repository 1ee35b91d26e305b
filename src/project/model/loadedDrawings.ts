import { isRecord, recordOf } from "../../foundations/model/files/unknownValues";
import type {
  DxfUnderlay,
  PlanUnderlay,
  SceneComponent,
  SceneConnection,
  WallElevation,
} from "../../foundations/model/scene";
import { placePersonOnFloor } from "../../physical/model/parts/personFigures";
import { isPdfVector } from "../../physical/model/pdf/pdfVector";
import { blankUnderlay, normalizeUnderlay } from "../../physical/model/plans/underlays";
import { nextElevationTag } from "../../physical/model/walls/wallElevations";
import { filledText, listOf, recordsWithId, type StoredRecord, textOf } from "./storedValues";

/**
 * Elevations and plans as a project file holds them, repaired in place: sound records stay the
 * same objects, and each drawing gets what every view of it reads.
 */

/** The components and connections of one drawing or version. Lists that it lacks stay missing. */
function repairItems(content: StoredRecord): void {
  if (content.components) content.components = repairComponents(content.components);
  if (content.connections) content.connections = repairConnections(content.connections);
}

export function repairComponents(value: unknown): SceneComponent[] {
  return recordsWithId(value).map((stored) => {
    if (!isFiniteRecord(stored.size, "w", "d", "h")) stored.size = { w: 1, d: 1, h: 1 };
    if (!isPlacement(stored.placement)) {
      stored.placement = { type: "absolute", pos: { x: 0, y: 0, z: 0 } };
    }
    if (stored.modulePieces) {
      stored.modulePieces = recordsWithId(stored.modulePieces).filter((piece) =>
        isRecord(piece.annotation),
      );
    }
    const component = stored as unknown as SceneComponent;
    placePersonOnFloor(component);
    return component;
  });
}

function isPlacement(value: unknown): boolean {
  const placement = recordOf(value);
  return placement.type === "relative"
    ? textOf(placement.ref) !== undefined && isFiniteRecord(placement.offset, "x", "y", "z")
    : isFiniteRecord(placement.pos, "x", "y", "z");
}

export function repairConnections(value: unknown): SceneConnection[] {
  const connections = recordsWithId(value).filter((connection) => isRecord(connection.from));
  return connections as unknown as SceneConnection[];
}

/** Elevations without an id can't be opened, and so are no elevations. */
export function repairElevations(value: unknown): StoredRecord[] | undefined {
  if (!Array.isArray(value)) return undefined;
  const elevations = recordsWithId(value);
  for (const elevation of elevations) elevation.tag = filledText(elevation.tag);
  for (const elevation of elevations) {
    elevation.tag ??= nextElevationTag(elevations as unknown as WallElevation[]);
    elevation.name = filledText(elevation.name) ?? `Elevation ${elevation.tag}`;
    elevation.versions = recordsWithId(elevation.versions);
    for (const content of contentsOf(elevation)) repairItems(content);
  }
  return elevations;
}

export function repairPlans(value: unknown): StoredRecord[] | undefined {
  if (!Array.isArray(value)) return undefined;
  return recordsWithId(value).map((plan, position) => {
    const versions = recordsWithId(plan.versions);
    plan.versions = versions;
    // A file holds the background once, in the plan; the current version takes it from there.
    const current = versions.find(({ id }) => id === plan.currentVersionId);
    plan.underlay ??= current?.underlay;
    const name = filledText(plan.name) ?? `Plan ${position + 1}`;
    plan.name = name;
    for (const content of contentsOf(plan)) {
      repairItems(content);
      if (content.wallTags) content.wallTags = repairWallTags(content.wallTags);
      if (content !== current) content.underlay = repairUnderlay(content.underlay, name);
    }
    return plan;
  });
}

function contentsOf(drawing: StoredRecord): StoredRecord[] {
  return [drawing, ...(listOf(drawing.versions) as StoredRecord[])];
}

function repairWallTags(value: unknown): StoredRecord[] {
  return recordsWithId(value).filter(
    (tag) => isFiniteRecord(tag.center, "x", "y") && isFiniteRecord(tag, "bearingDeg", "width"),
  );
}

/** What can't be drawn becomes a blank background in the same place. */
export function repairUnderlay(value: unknown, planName: string | undefined): PlanUnderlay {
  const blank = blankUnderlay(planName);
  if (!isRecord(value)) return blank;
  if (!isTransform(value.transform)) {
    value.transform = blank.transform;
  }
  const underlay = value as unknown as PlanUnderlay;
  switch (value.kind) {
    case "raster":
      if (value.pages) value.pages = listOf(value.pages).filter(isRasterPage);
      return normalizeUnderlay(underlay);
    case "dxf":
      if (Array.isArray(value.vectors) && value.vectors.every(isPolyline)) return underlay;
      return {
        ...blank,
        ...value,
        kind: "dxf",
        vectors: listOf(value.vectors).filter(isPolyline) as DxfUnderlay["vectors"],
      };
    case "pdfVector":
      if (isPdfVector(value.pdfVector)) return underlay;
  }
  const { pdfVector: _unreadable, ...place } = value;
  return { ...blank, ...place, kind: "dxf", vectors: [] };
}

function isTransform(value: unknown): boolean {
  return isFiniteRecord(value, "scale", "rotationDeg", "originX", "originY");
}

function isRasterPage(value: unknown): boolean {
  const { transform, imageDataUrl } = recordOf(value);
  return textOf(imageDataUrl) !== undefined && isTransform(transform);
}

function isPolyline(value: unknown): boolean {
  const { points } = recordOf(value);
  return Array.isArray(points) && points.every((point) => isFiniteRecord(point, "x", "y"));
}

function isFiniteRecord(value: unknown, ...keys: string[]): boolean {
  return isRecord(value) && keys.every((key) => Number.isFinite(value[key]));
}
