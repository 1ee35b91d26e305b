import {
  type Copies,
  copyRecords,
  isSameTree,
  putBackOriginals,
} from "../../../foundations/model/editing/recordCopies";
import { findVersion, keepBeforeLast } from "../../../foundations/model/editing/versions";
import { drawingIdFields } from "../../../foundations/model/paper/sheetViewports";
import type {
  Id,
  Scene,
  SceneComponent,
  SchematicDevice,
  SheetViewport,
  WallTag,
} from "../../../foundations/model/scene";
import { builtInPartIdOf } from "../../../library/model/parts/elevationParts";
import { deviceProduct, type ProductOverrides } from "../../../library/model/productLookup";
import { deviceNameParts } from "../../../library/model/productNames";
import { blankProductId } from "../../../library/model/products";
import { componentDisplayLabel } from "../../../physical/model/components/componentLabel";
import { isAnnotationModule } from "../../../physical/model/components/drawingModules";
import { goesByProductName } from "../../../physical/model/render/texts/repeatedNames";
import { componentRefIds, withRefIds } from "../../../schematic/model/devices/componentRefIds";
import { otherDrawings } from "../../../schematic/model/pages/otherDrawings";
import { type DrawingOfViewport, drawingOfViewport } from "./versionPins";

/**
 * A sheet version that was left shows the same drawings for ever. Many of them are still in work: the
 * first edit of one keeps it as it went out, in a version of its own before the last one.
 *
 *   sheet version 1 ─► plan version 1            sheet version 1 ─► plan version 1
 *   sheet version 2 ─►      (in work)    edit    sheet version 2 ─► plan version 2 (in work)
 *
 * So a drawing has no more versions than paper shows of it, and none is added where the user has added
 * one himself.
 */

/** After an edit. The very same scene if the edit changes nothing that went out. */
export function withIssuedDrawings(scene: Scene, before: Scene): Scene {
  if (formerVersions(scene, before).size === 0) return scene;
  const copies: Copies = new Map();
  const next = copyRecords(scene, copies);
  for (const [issued, former] of formerVersions(next, before)) {
    const pinnedVersionId = keepBeforeLast(issued.drawing, former);
    for (const viewport of issued.viewports) {
      Object.assign(viewport, { ...nameOf(issued, viewport), pinnedVersionId });
    }
  }
  putBackOriginals(next, scene, copies);
  return next;
}

// ── What went out and is still in work ───────────────────────────────────────

type IssuedDrawing = DrawingOfViewport & { viewports: SheetViewport[] };
type DrawingVersion = DrawingOfViewport["drawing"]["versions"][number];

function issuedInWork(scene: Scene): IssuedDrawing[] {
  const issued = new Map<object, IssuedDrawing>();
  for (const { versions } of scene.sheet?.pages ?? []) {
    for (const viewport of versions.slice(0, -1).flatMap(({ viewports }) => viewports)) {
      const shown = drawingOfViewport(scene, viewport);
      if (!shown || !showsLastVersion(shown, viewport)) continue;
      const known = issued.get(shown.drawing);
      if (known) known.viewports.push(viewport);
      else issued.set(shown.drawing, { ...shown, viewports: [viewport] });
    }
  }
  return [...issued.values()];
}

function showsLastVersion({ drawing }: DrawingOfViewport, viewport: SheetViewport): boolean {
  const { id } = findVersion(drawing, viewport.pinnedVersionId) ?? { id: drawing.currentVersionId };
  return id === drawing.versions.at(-1)?.id;
}

/** Viewports of the first releases show whatever drawing is in front. */
function nameOf({ drawing }: DrawingOfViewport, { view }: SheetViewport): Partial<SheetViewport> {
  return { [drawingIdFields[view]]: drawing.id };
}

// ── What an edit has changed ─────────────────────────────────────────────────

/** The versions in work that went out and look otherwise now, as they were before the edit */
function formerVersions(scene: Scene, before: Scene): Map<IssuedDrawing, DrawingVersion> {
  const changed = new Map<IssuedDrawing, DrawingVersion>();
  const issuedDrawings = issuedInWork(scene);
  if (issuedDrawings.length === 0) return changed;
  const [versionNow, versionBefore] = [versionsOnPaper(scene), versionsOnPaper(before)];
  for (const issued of issuedDrawings) {
    const versionId = issued.drawing.versions.at(-1)?.id ?? "";
    const [viewport] = issued.viewports;
    const was = viewport && drawingOfViewport(before, { ...viewport, ...nameOf(issued, viewport) });
    const former = was && versionBefore(was, versionId);
    const now = versionNow(issued, versionId);
    if (!former || !now || isSameTree(former, now)) continue;
    const [lookBefore, lookNow] = [lookOf(former, before), lookOf(now, scene)];
    if (!isSameTree(lookBefore, lookNow)) changed.set(issued, former);
  }
  return changed;
}

/** Finds versions with all that they show of other drawings. Older ones hold that already. */
function versionsOnPaper(scene: Scene) {
  const refIds = componentRefIds(scene);
  return (shown: DrawingOfViewport, versionId: Id): DrawingVersion | undefined => {
    const version = findVersion(shown.drawing, versionId);
    if (!version || version !== shown.drawing.versions.at(-1)) return version;
    if ("components" in version) return withRefIds(version, refIds);
    if (shown.kind !== "schematic" || !("devices" in version)) return version;
    return { ...version, elsewhere: otherDrawings(scene, shown.drawing, version.devices) };
  };
}

/**
 * What paper shows of a version. Its records also tell where else a thing stands, and from which product
 * it is: on paper, that is no more than a name.
 */
function lookOf(version: DrawingVersion, { productOverrides }: Scene): object {
  const { label, createdAt, ...look } = version;
  if ("components" in look) {
    const wallTags = "wallTags" in look && look.wallTags.map(tagLook);
    return { ...look, wallTags, components: look.components.map(componentLook) };
  }
  if (!("devices" in look)) return look;
  const looksOf = (devices: readonly SchematicDevice[]) =>
    devices.map((device) => deviceLook(device, productOverrides));
  const { devices, elsewhere } = look;
  return {
    ...look,
    devices: looksOf(devices),
    elsewhere: elsewhere && { ...elsewhere, devices: looksOf(elsewhere.devices) },
  };
}

/** How a marker moves, paper doesn't tell. */
function tagLook({ moveItemsWithTag, wayToGo, ...look }: WallTag): object {
  return look;
}

function componentLook(component: SceneComponent): object {
  const { partId, make, model, moduleId, planComponentId, refId, ...look } = component;
  return {
    ...look,
    refId: goesByProductName(component) && refId,
    name: componentDisplayLabel(component),
    drawnAs: builtInPartIdOf(component) ?? isAnnotationModule(component),
  };
}

function deviceLook(device: SchematicDevice, products: ProductOverrides): object {
  const { productId, manufacturer, partNumber, nameInRoom, ...look } = device;
  const { assignedRackId, elevationComponentId, planComponentId, ...placed } = look;
  const { formerComponentIds, formerRackId, ...shown } = placed;
  const { sizeIn, rackMountable, ruCount, rackWidth, ...drawn } = shown;
  const product = deviceProduct(device, products);
  return {
    ...drawn,
    names: deviceNameParts(device, product),
    drawnAs: productId === blankProductId ? productId : product?.role,
  };
}
