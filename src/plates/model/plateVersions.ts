import { DrawingVersions, findVersion } from "../../foundations/model/editing/versions";
import type {
  Id,
  Scene,
  SchematicDevice,
  SheetViewport,
  UvBounds,
  Wallplate,
} from "../../foundations/model/scene";
import { defaultPlateType, plateSize } from "./plateTypes";

/**
 * Plates: wall plates and rack panels with the connectors in them. A plate knows nothing of the
 * wires behind it; the schematic draws a device for it.
 */

// ── Plates and their versions ────────────────────────────────────────────────

/** To be stored after the type, the order of jacks or a whole list of the plate was replaced. */
export const plateVersions = new DrawingVersions<Wallplate>({
  idPrefix: "platever",
  firstVersionId: () => "platever-1",
  content: {
    plateType: "value",
    connections: "list",
    annotations: "list",
    connectorOrder: "value",
  },
});

export function newWallplate(id: Id, name = "Wall plate"): Wallplate {
  const plate: Wallplate = {
    id,
    name,
    plateType: defaultPlateType,
    connections: [],
    annotations: [],
    versions: [],
    currentVersionId: "",
  };
  plateVersions.ensure(plate);
  return plate;
}

/** The plate as a view pinned to a version shows it. Only looks; not for editing. */
function plateAtVersion(plate: Wallplate, versionId: Id | undefined | null): Wallplate {
  // A pin to a version that is gone shows the oldest one, not whatever is being worked on.
  const known = !versionId || findVersion(plate, versionId);
  return plateVersions.at(plate, known ? versionId : plate.versions[0]?.id);
}

// ── Plates in sheet viewports ────────────────────────────────────────────────

/** The plate that "the plate" means: the active one, else the first. */
export function activeWallplate(scene: Scene): Wallplate | null {
  return wallplateById(scene, scene.activeWallplateId) ?? scene.wallplates?.[0] ?? null;
}

export function wallplateById(scene: Scene, id: Id | undefined | null): Wallplate | undefined {
  return id ? scene.wallplates?.find((plate) => plate.id === id) : undefined;
}

/**
 * The plate behind a viewport, whatever version it shows. A viewport that names none shows the
 * active one; the frame of a deleted plate stays empty: whatever stood there would be built.
 */
export function plateOfViewport(
  scene: Scene,
  viewport: Pick<SheetViewport, "wallplateId">,
): Wallplate | null {
  const { wallplateId } = viewport;
  return wallplateId ? (wallplateById(scene, wallplateId) ?? null) : activeWallplate(scene);
}

/** The plate as the viewport shows it. */
export function viewportPlate(
  scene: Scene,
  viewport: Pick<SheetViewport, "wallplateId" | "pinnedVersionId">,
): Wallplate | null {
  const plate = plateOfViewport(scene, viewport);
  return plate && plateAtVersion(plate, viewport.pinnedVersionId);
}

const VIEW_MARGIN = 0.4;

/** What a viewport shows of a plate: its face and a margin, in inches. */
export function plateViewBounds(plate: Pick<Wallplate, "plateType"> | null): UvBounds {
  const { w, h } = plateSize(plate?.plateType ?? defaultPlateType);
  return { minU: -VIEW_MARGIN, minV: -VIEW_MARGIN, maxU: w + VIEW_MARGIN, maxV: h + VIEW_MARGIN };
}

// ── Plates and the schematic ─────────────────────────────────────────────────

/** The plates that none of the devices stands for. */
export function platesNotOnSchematic(
  plates: readonly Wallplate[],
  devices: readonly Pick<SchematicDevice, "wallplateId">[],
): Wallplate[] {
  const placed = new Set(devices.map((device) => device.wallplateId));
  return plates.filter((plate) => !placed.has(plate.id));
}
