/*
 * Gives several selected items the same values in one call and reports whether anything changed.
 * The entry point hands devices, annotations and wires to a helper each, and every helper edits
 * the scene it was given and answers with a boolean. Annotations are looked up on the active page
 * only, whereas a wire's values go to each record that the wire helper passes to its callback.
 * Wires get their cable values first, then their render mode, then a fixed or freed route.
 */
import { patchRecord } from "../../../foundations/model/editing/recordPatches";
import type { Id, Scene, SchematicLink, SheetAnnotation } from "../../../foundations/model/scene";
import { deviceProduct } from "../../../library/model/productLookup";
import { type DevicePatch, editDevices, manufacturerAndPartPatch } from "../devices/deviceEdits";
import { type RenderMode, setLinksRenderMode } from "../wires/flagWires";
import { freeLinkRoutes, freezeLinkRoutes, type RouteView } from "../wires/manualRoutes";
import { editLinkEverywhere, findSchematicLink } from "../wires/pageWireEdits";
import { editedSchematicPage } from "./schematicPages";

/** Properties that several selected items get at once: one undo step, whatever they are. */
export interface SchematicSelectionEdit {
  devices?: {
    ids: readonly Id[];
    patch: Pick<DevicePatch, "manufacturer" | "partNumber" | "hideUnusedPorts" | "showIpAddress">;
  };
  annotations?: { ids: readonly Id[]; patch: MarkupEdit };
  links?: {
    ids: readonly Id[];
    patch?: CableValues & { renderMode?: RenderMode; manualLineRoute?: boolean };
    /** Where every wire gets a value of its own. */
    each?: (link: SchematicLink) => CableValues | undefined;
  };
}

export type MarkupEdit =
  | Partial<SheetAnnotation>
  | ((annotation: SheetAnnotation) => Partial<SheetAnnotation> | undefined);

/** A length that is none, and an empty type, remove what the wire had. */
interface CableValues {
  lengthFt?: number | null;
  cableType?: string;
}

/** False when nothing changed. `view` tells how routes look that are to be fixed. */
export function editSelection(
  scene: Scene,
  { devices, annotations, links }: SchematicSelectionEdit,
  view: RouteView,
): boolean {
  // The list makes all three helpers run before the result is read; joined with || they would stop
  // at the first change and leave the rest unedited.
  const changes = [
    devices ? editSelectedDevices(scene, devices) : false,
    annotations ? editMarkup(scene, annotations.ids, annotations.patch) : false,
    links ? editSelectedLinks(scene, links, view) : false,
  ];
  return changes.includes(true);
}

function editSelectedDevices(
  scene: Scene,
  { ids, patch }: NonNullable<SchematicSelectionEdit["devices"]>,
): boolean {
  // An empty string counts as given here; only undefined leaves the product alone.
  const namesDevice = patch.manufacturer !== undefined || patch.partNumber !== undefined;
  return editDevices(scene, ids, (master) => {
    if (!namesDevice) return patch;
    const product = deviceProduct(master, scene.productOverrides);
    // The values worked out for this device come last, so they win over the raw ones in the patch.
    return { ...patch, ...manufacturerAndPartPatch(master, product, patch) };
  });
}

/** Changes markup of the active page. */
export function editMarkup(scene: Scene, ids: readonly Id[], patch: MarkupEdit): boolean {
  const items = editedSchematicPage(scene).annotations.filter(({ id }) => ids.includes(id));
  // The filter does the patching as it goes, so it has to visit every item; `some` would stop
  // after the first change.
  const changed = items.filter((item) => {
    const values = typeof patch === "function" ? patch(item) : patch;
    return values !== undefined && patchRecord(item, values);
  });
  return changed.length > 0;
}

function editSelectedLinks(
  scene: Scene,
  { ids, patch = {}, each }: NonNullable<SchematicSelectionEdit["links"]>,
  view: RouteView,
): boolean {
  const { renderMode, manualLineRoute, ...shared } = patch;
  const changed = ids.filter((id) => {
    const link = findSchematicLink(scene, id);
    // A wire's own values override the shared ones, even with a key that holds undefined: that
    // wire then keeps its present value.
    return link !== undefined && setCableValues(scene, link, { ...shared, ...each?.(link) });
  });
  const isRedrawn = renderMode !== undefined && setLinksRenderMode(scene, ids, renderMode);
  if (manualLineRoute === true) freezeLinkRoutes(scene, ids, view);
  if (manualLineRoute === false) freeLinkRoutes(scene, ids);
  // A route setting counts as a change even if no route came out different.
  return changed.length > 0 || isRedrawn || manualLineRoute !== undefined;
}

function setCableValues(scene: Scene, link: SchematicLink, values: CableValues): boolean {
  const patch: Partial<SchematicLink> = {};
  if (values.lengthFt !== undefined) {
    const { lengthFt } = values;
    // 12.5 stays, while null, 0, -3, NaN and Infinity all clear the length.
    const isLength = lengthFt !== null && Number.isFinite(lengthFt) && lengthFt > 0;
    patch.lengthFt = isLength ? lengthFt : undefined;
  }
  if (values.cableType !== undefined) patch.cableType = values.cableType.trim() || undefined;
  let changed = false;
  editLinkEverywhere(scene, link.id, (record) => {
    // Patching stands before the || so that later records are still patched once one has changed.
    changed = patchRecord(record, patch) || changed;
  });
  return changed;
}
