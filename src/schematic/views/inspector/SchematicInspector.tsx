/*
 * Chooses the property panel for what is selected on the schematic page. More than one device or
 * mark, or more than one wire, leads to a panel of shared fields; otherwise a single id is looked
 * up among devices, wires and annotations in turn, and the chosen palette product is the last
 * resort. For several items the selection is turned into property targets, which are merged for
 * display and built again from the store when an edit arrives. A device with a wall plate gets a
 * panel of its own, and a change of a mark's frame is converted before it is stored.
 */
import {
  mergeSharedFields,
  type PropertyTarget,
} from "../../../foundations/model/editing/propertyFields";
import { resizeAboutMiddle } from "../../../foundations/model/geometry/boxResize";
import { annotationTarget } from "../../../foundations/model/markup/markupFields";
import type { Id, SchematicDevice, SheetAnnotation } from "../../../foundations/model/scene";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import { MultiSelectionFields } from "../../../foundations/views/fields/MultiSelectionFields";
import {
  type AnnotationPatch,
  AnnotationProperties,
} from "../../../foundations/views/markup/AnnotationProperties";
import { plateRackProduct } from "../../../plates/model/plateRackItems";
import { wallplateById } from "../../../plates/model/plateVersions";
import {
  applySharedFieldEdit,
  nudgeSharedField,
} from "../../../store/commands/sharedPropertyEdits";
import {
  type EditorStore,
  editorStore,
  useEditor,
  useSceneInWork,
} from "../../../store/editorStore";
import { sceneInWork } from "../../../store/model/editScope";
import { resolveMasterDevice } from "../../model/devices/deviceLookups";
import { schematicDeviceTarget, schematicLinkTarget } from "../../model/devices/schematicFields";
import { useConnectionsPanel } from "./ConnectionsSection";
import { DeviceInspector } from "./DeviceInspector";
import styles from "./inspector.module.css";
import { PaletteProductDetails } from "./PaletteProductDetails";
import { PlateInstanceInspector } from "./PlateInstanceInspector";
import type { PortGroupState } from "./PortGroupSection";
import { RackAssignRow } from "./RackSection";
import { FlagLabelField, WireInspector } from "./WireInspector";

/** The properties of what is selected on the active page, or in the palette. */
export function SchematicInspector() {
  // Held here, above the panels, so that its state does not end when another device is selected.
  // Plate devices share its port groups.
  const connections = useConnectionsPanel();
  // The two lists are counted apart: one device together with one wire is not several, and the
  // single selected id then decides.
  const hasSeveral = useEditor(
    ({ selectedSchematicIds, selectedSchematicLinkIds }) =>
      selectedSchematicIds.length > 1 || selectedSchematicLinkIds.length > 1,
  );
  const selectedId = useEditor((state) => state.selectedSchematicId);
  const productId = useEditor((state) => state.selectedPaletteProductId);
  const page = useEditor(({ scene }) => scene.schematic);
  // Stands after the hooks above, which must run in the same order on each render.
  if (hasSeveral) return <SelectedItems />;

  const isSelected = ({ id }: { id: Id }) => id === selectedId;
  const device = page?.devices.find(isSelected);
  // Tested first, because plate devices stand in the same list as the others.
  if (device?.wallplateId) return <PlateDevice device={device} groups={connections.groups} />;
  // Without a key React keeps this panel when the selection moves from one device to another; the
  // wire and mark panels below are keyed and start afresh for each id.
  if (device) return <DeviceInspector device={device} connections={connections} />;
  const link = page?.links.find(isSelected);
  if (link) return <WireInspector key={link.id} link={link} />;
  const annotation = page?.annotations.find(isSelected);
  if (annotation) return <MarkupInspector key={annotation.id} annotation={annotation} />;
  // Also reached when there is no page or when the selected id is no longer found on it.
  return productId ? <PaletteProductDetails productId={productId} /> : null;
}

function SelectedItems() {
  // The selector builds a new object on each run, which a plain selector would report as a change
  // after any update of the store.
  const { fields, count } = useEditor(
    useStableSelector((state: EditorStore) => {
      const targets = selectedTargets(state);
      const { selectedSchematicIds: ids, selectedSchematicLinkIds: links } = state;
      // Devices and marks win over wires, as in selectedTargets: with 2 ids and 3 wires selected
      // this gives 2.
      const selected = ids.length > 1 ? ids.length : links.length;
      // When none of the selected items yields a target, the number selected is shown instead of
      // 0.
      return { fields: mergeSharedFields(targets), count: targets.length || selected };
    }),
  );
  const cable = useEditor(selectedCable);
  // A function, so that an edit works on the store as it is at that moment and not on the targets
  // of the last render.
  const targets = () => selectedTargets(editorStore.getState());
  return (
    <div className={styles.item}>
      <MultiSelectionFields
        count={count}
        fields={fields}
        onChange={(key, value) => applySharedFieldEdit(targets(), { key, value })}
        onDelta={(key, delta) => nudgeSharedField(targets(), { key, delta })}
      />
      {cable?.tag && <FlagLabelField key={cable.id} linkId={cable.id} tag={cable.tag} />}
    </div>
  );
}

/** The first of the selected wires when all of them are combined into one, which has one flag. */
function selectedCable({ scene, selectedSchematicLinkIds: ids }: EditorStore) {
  // The order is that of the page's links, not that in which the user selected them.
  const [first, ...others] = scene.schematic?.links.filter(({ id }) => ids.includes(id)) ?? [];
  // The first wire must have a combineId of its own; otherwise several wires without one would all
  // compare equal and pass as combined.
  const isOne = first?.combineId && others.every(({ combineId }) => combineId === first.combineId);
  return isOne ? first : undefined;
}

/** Several drawings of one device are one target each: the user counts what he selected. */
function selectedTargets(state: EditorStore): PropertyTarget[] {
  const { selectedSchematicIds, selectedSchematicLinkIds } = state;
  const scene = sceneInWork(state.scene, "front");
  const page = scene.schematic;
  if (selectedSchematicIds.length > 1) {
    return selectedSchematicIds.flatMap((id) => {
      // A copy resolves to the device it stands for, so the edit lands there. Annotations share
      // the list of ids and are tried next; an id that is neither adds nothing.
      const device = resolveMasterDevice(scene, id);
      if (device) return schematicDeviceTarget(device, scene);
      const annotation = page?.annotations.find((item) => item.id === id);
      return annotation ? annotationTarget("schematic-mark", annotation) : [];
    });
  }
  return selectedSchematicLinkIds.flatMap((id) => {
    const link = page?.links.find((item) => item.id === id);
    return link ? schematicLinkTarget(link, scene) : [];
  });
}

function PlateDevice({ device, groups }: { device: SchematicDevice; groups: PortGroupState }) {
  const plate = useSceneInWork((scene) => wallplateById(scene, device.wallplateId));
  // The plate that the device names may be gone from the scene, and then no panel is shown.
  if (!plate) return null;
  // A plate without a rack product gets no row for assigning it to a rack.
  const rackPanel = plateRackProduct(plate);
  return (
    <PlateInstanceInspector key={device.id} deviceId={device.id} plate={plate} groups={groups}>
      {rackPanel && <RackAssignRow device={device} product={rackPanel} />}
    </PlateInstanceInspector>
  );
}

function MarkupInspector({ annotation }: { annotation: SheetAnnotation }) {
  const update = useEditor((state) => state.updateSchematicAnnotation);

  // The frame is taken out of the patch and not passed on: resizeAboutMiddle turns it into fields
  // of the annotation. Without a frame the second spread adds nothing; with one, its fields win
  // over those of the patch.
  function applyPatch({ frame, ...patch }: AnnotationPatch): void {
    update(annotation.id, { ...patch, ...(frame && resizeAboutMiddle(annotation, frame)) });
  }
  return (
    <div className={styles.item}>
      <AnnotationProperties value={annotation} box={annotation} onChange={applyPatch} />
      <p className={styles.note}>On this schematic only.</p>
    </div>
  );
}
