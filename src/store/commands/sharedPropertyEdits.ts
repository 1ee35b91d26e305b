import {
  type FieldValue,
  isSharedField,
  type PropertyTarget,
  type PropertyTargetKind,
  targetIdsWithField,
  withOwnColorPart,
} from "../../foundations/model/editing/propertyFields";
import { clamp } from "../../foundations/model/geometry/clamp";
import { markupPatch } from "../../foundations/model/markup/markupPatches";
import type { Id } from "../../foundations/model/scene";
import { normalizeRole } from "../../library/model/deviceRoles";
import { displayOverridePatch } from "../../physical/model/components/componentFields";
import {
  setPlanRotation,
  writeComponentField,
} from "../../physical/model/components/componentFieldWrites";
import { itemOnPlan } from "../../physical/model/components/itemOnPlan";
import { plateConnectionPatchForField } from "../../plates/model/plateConnectionEdits";
import { activeWallplate } from "../../plates/model/plateVersions";
import { devicePatch, wirePatch } from "../../schematic/model/devices/schematicFields";
import { sheetTablePatch, sheetTagPatch, viewportPatch } from "../../sheets/model/sheetFields";
import { withFrameAtScale } from "../../sheets/model/viewports/viewportViewModel";
import { editorStore } from "../editorStore";

/**
 * Edits of a property that several selected items share. Whatever kinds of items they are, one edit
 * is one undo step.
 */

/** Where the items are that aren't found by their ids alone. */
interface EditContext {
  /** The plate being edited; the active one without it. */
  plateId?: Id;
  /** The viewport whose items are being shown and hidden; the open one without it. */
  viewportId?: Id;
}

/** Gives all targets that have the field the same value. */
export function applySharedFieldEdit(
  targets: readonly PropertyTarget[],
  { key, value }: { key: string; value: FieldValue },
  context: EditContext = {},
): void {
  const { setMeasureUnits, setDrawingModuleRoles } = editorStore.getState();
  if (key === "measureUnits") {
    // One setting of the whole project: all measurements follow.
    setMeasureUnits(value === "mm" ? "mm" : "ftIn");
  } else if (key === "icon") {
    const role = normalizeRole(value);
    const modules = targetIdsWithField(targets, key, ["component"]);
    if (role && modules.length > 0) setDrawingModuleRoles(modules, role);
  } else {
    const isColor = controlOf(targets, key)?.kind === "color";
    const valueFor = valuesOf(targets, (target) =>
      isColor ? withOwnColorPart(String(value), String(target.read(key) ?? "")) : value,
    );
    applySharedFieldValues(targets, { key, valueFor }, context);
  }
}

/** Adds to the value that each target has. */
export function nudgeSharedField(
  targets: readonly PropertyTarget[],
  { key, delta }: { key: string; delta: number },
  context: EditContext = {},
): void {
  const { scene, editComponents, editWallplateConnections } = editorStore.getState();
  const control = controlOf(targets, key);
  if (key === "planRotation") {
    const ids = targetIdsWithField(targets, key, ["component"]);
    // The field's range holds for typed values: turning goes round and round.
    editComponents(ids, (component, edited) => {
      const onPlan = itemOnPlan(edited, component);
      if (onPlan) setPlanRotation(onPlan, (onPlan.rotationDeg ?? 0) + delta);
    });
  } else if (control?.kind === "turn") {
    const plateId = context.plateId ?? activeWallplate(scene)?.id;
    const ids = targetIdsWithField(targets, key, ["plate-connection"]);
    if (plateId && ids.length > 0) editWallplateConnections(plateId, ids, { turn: delta });
  } else if (control?.kind === "number") {
    const { min, max } = control;
    const valueFor = valuesOf(targets, (target) => {
      const value = target.read(key);
      const start = typeof value === "number" && Number.isFinite(value) ? value : min;
      return clamp(start + delta, min, max);
    });
    applySharedFieldValues(targets, { key, valueFor }, context);
  }
}

/** Gives each target a value of its own. */
function applySharedFieldValues(
  targets: readonly PropertyTarget[],
  edit: FieldValues,
  context: EditContext = {},
): void {
  const kinds = new Set(
    targets.filter((target) => isSharedField(target, edit.key)).map(({ kind }) => kind),
  );
  const idsOf = (...wanted: PropertyTargetKind[]) => targetIdsWithField(targets, edit.key, wanted);
  const hasAny = (...wanted: PropertyTargetKind[]) => wanted.some((kind) => kinds.has(kind));

  if (hasAny(...componentKinds)) editComponentTargets(idsOf(...componentKinds), edit);
  else if (hasAny("plate-connection", "plate-mark")) editPlateTargets(idsOf, edit, context);
  else if (hasAny("schematic-device", "schematic-mark", "schematic-link")) {
    editSchematicTargets(idsOf, edit);
  } else if (hasAny("sheet-mark", "sheet-viewport", "sheet-tag", "sheet-table")) {
    editSheetTargets(idsOf, edit);
  } else if (hasAny("viewport-item")) {
    editViewportItems(idsOf("viewport-item"), edit, context);
  }
}

interface FieldValues {
  key: string;
  valueFor: (targetId: Id) => FieldValue;
}

/** They are read before the edit begins. */
function valuesOf(
  targets: readonly PropertyTarget[],
  read: (target: PropertyTarget) => FieldValue,
): FieldValues["valueFor"] {
  const values = new Map(targets.map((target) => [target.id, read(target)]));
  return (id) => values.get(id) ?? null;
}

function controlOf(targets: readonly PropertyTarget[], key: string) {
  return targets.flatMap((target) => target.fields).find((field) => field.key === key)?.control;
}

type IdsOfKinds = (...kinds: PropertyTargetKind[]) => Id[];

const componentKinds: readonly PropertyTargetKind[] = [
  "component",
  "component-mark",
  "component-measure",
];

function editComponentTargets(ids: readonly Id[], { key, valueFor }: FieldValues): void {
  editorStore
    .getState()
    .editComponents(ids, (component, scene) =>
      writeComponentField(component, scene, { key, value: valueFor(component.id) }),
    );
}

function editPlateTargets(
  idsOf: IdsOfKinds,
  { key, valueFor }: FieldValues,
  context: EditContext,
): void {
  const { scene, editWallplateSelection } = editorStore.getState();
  const plateId = context.plateId ?? activeWallplate(scene)?.id;
  if (!plateId) return;
  editWallplateSelection(plateId, {
    connections: idsOf("plate-connection"),
    connectionEdit: ({ id }) => plateConnectionPatchForField(key, valueFor(id)) ?? {},
    annotations: idsOf("plate-mark"),
    annotationPatch: ({ id }) => markupPatch(key, valueFor(id)) ?? {},
  });
}

function editSchematicTargets(idsOf: IdsOfKinds, { key, valueFor }: FieldValues): void {
  const devices = idsOf("schematic-device");
  const annotations = idsOf("schematic-mark");
  const links = idsOf("schematic-link");
  const [firstDevice = ""] = devices;
  const [firstLink = ""] = links;
  const sharedPatch = wirePatch(key, valueFor(firstLink)) ?? {};
  const hasOwnLengths = sharedPatch.lengthFt !== undefined;
  editorStore.getState().editSchematicSelection({
    // No property of devices is a number, so all get the same value.
    ...(devices.length > 0 && {
      devices: { ids: devices, patch: devicePatch(key, valueFor(firstDevice)) ?? {} },
    }),
    ...(annotations.length > 0 && {
      annotations: { ids: annotations, patch: ({ id }) => markupPatch(key, valueFor(id)) ?? {} },
    }),
    ...(links.length > 0 && {
      links: hasOwnLengths
        ? { ids: links, each: ({ id }) => wirePatch(key, valueFor(id)) ?? {} }
        : { ids: links, patch: sharedPatch },
    }),
  });
}

function editSheetTargets(idsOf: IdsOfKinds, { key, valueFor }: FieldValues): void {
  const tags = idsOf("sheet-tag");
  const [firstTag = ""] = tags;
  const { editSheetItems } = editorStore.getState();
  editSheetItems({
    annotations: {
      ids: idsOf("sheet-mark"),
      patch: ({ id }) => markupPatch(key, valueFor(id)) ?? {},
    },
    viewports: {
      ids: idsOf("sheet-viewport"),
      patch: (viewport) =>
        withFrameAtScale(viewport, viewportPatch(key, valueFor(viewport.id)) ?? {}),
    },
    tags: { ids: tags, patch: sheetTagPatch(key, valueFor(firstTag)) ?? {} },
    tables: {
      ids: idsOf("sheet-table"),
      patch: ({ id }) => sheetTablePatch(key, valueFor(id)) ?? {},
    },
  });
}

function editViewportItems(
  ids: readonly Id[],
  { key, valueFor }: FieldValues,
  context: EditContext,
): void {
  const { editingViewportId, setViewportDisplayOverrides } = editorStore.getState();
  const viewportId = context.viewportId ?? editingViewportId;
  const [firstItem = ""] = ids;
  const patch = displayOverridePatch(key, valueFor(firstItem));
  if (viewportId && patch) setViewportDisplayOverrides(viewportId, ids, patch);
}
