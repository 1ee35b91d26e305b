/*
 * Lays out the inspector for the selected device, from its names and icon to its connections,
 * size, rack and library actions. Two devices run through it: the drawing that is selected, and
 * the master it resolves to. Edits to properties go to the master's id, while places, stepping
 * through drawings and placing use the selected drawing. InstanceButton adds one more drawing on a
 * page the user picks.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { allSchematicDevices } from "../../../foundations/model/editing/schematicRecords";
import type { Id, Product, Scene, SchematicDevice } from "../../../foundations/model/scene";
import { HelpButton, RowIconButton, TextButton } from "../../../foundations/views/controls/buttons";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import {
  PlaceJumpChips,
  PropertyHeading,
  PropertyRow,
  Select,
} from "../../../foundations/views/fields/propertyRows";
import { deviceRolesByLabel } from "../../../library/model/deviceRoles";
import { deviceProduct } from "../../../library/model/productLookup";
import { editorStore, useEditor, useSceneInWork } from "../../../store/editorStore";
import { devicePlaces } from "../../../store/model/drawingPlaces";
import { sceneInWork } from "../../../store/model/editScope";
import { usePageQuestion } from "../../../store/views/usePageQuestion";
import { isDeviceCopy } from "../../model/devices/deviceCopies";
import { deviceRefIdOf } from "../../model/devices/deviceLabels";
import {
  cycleDeviceCopy,
  deviceCopies,
  resolveMasterDevice,
} from "../../model/devices/deviceLookups";
import { hasNetworkPorts } from "../../model/geometry/deviceBoxes";
import { type ConnectionsPanel, ConnectionsSection } from "./ConnectionsSection";
import { DeviceIdField, DeviceIpAddressRow, ManufacturerAndPartFields } from "./DeviceFields";
import { LibraryActions, PlaceActions } from "./DeviceTransfers";
import styles from "./inspector.module.css";
import { DeviceSizeSection, RackSection } from "./RackSection";

/**
 * The properties of a device. They are those of its master: the selected drawing, which may be a
 * copy, only has a place of its own.
 */
export function DeviceInspector({
  device,
  connections,
}: {
  /**
   * The selected drawing, which may be the master itself or a copy.
   */
  device: SchematicDevice;
  connections: ConnectionsPanel;
}) {
  // If no master can be resolved, the drawing stands in for it, so the sections below have a
  // device in any case.
  const master = useSceneInWork((scene) => resolveMasterDevice(scene, device.id)) ?? device;
  const overrides = useEditor(({ scene }) => scene.productOverrides);
  const product = deviceProduct(master, overrides);
  // The keys decide when typed drafts and other local state are dropped. The first section starts
  // anew with each selected drawing, while the size section and library actions stay mounted
  // between copies of one master.
  return (
    <>
      <DeviceSection key={device.id} {...{ device, master, product }} />
      <DeviceSizeSection key={`size ${master.id}`} device={master} product={product} />
      <ConnectionsSection deviceId={device.id} master={master} panel={connections} />
      <div className={styles.actions}>
        <LibraryActions key={master.id} selectedId={device.id} device={master} product={product} />
        <PlaceActions deviceId={device.id} />
      </div>
    </>
  );
}

function DeviceSection({
  device,
  master,
  product,
}: {
  device: SchematicDevice;
  master: SchematicDevice;
  product: Product | undefined;
}) {
  // The label is looked up for the selected drawing, among the devices of the page and those of
  // the whole scene, and may come back empty.
  const refId = useSceneInWork((scene) =>
    deviceRefIdOf(scene.schematic?.devices ?? [], device.id, allSchematicDevices(scene)),
  );
  // The map builds a new array on each run, so the selector is wrapped to keep an equal result
  // from counting as a change.
  const places = useSceneInWork(
    useStableSelector((scene: Scene) =>
      devicePlaces(scene, "schematic", { deviceId: device.id }).map(({ place }) => place),
    ),
  );
  const { openLinkedPlace, setSchematicDeviceRole } = editorStore.getState();
  // Cuts the asterisks at the end, which mark copies: "A1**" becomes "A1", while "A*1*" keeps the
  // inner one and becomes "A*1". Without a label this is an empty text, and the note below says
  // "device" instead.
  const shownId = (refId ?? "").replace(/\*+$/, "");
  return (
    <div className={styles.item}>
      <PropertyHeading end={<PlaceJumpChips places={places} onJump={openLinkedPlace} />}>
        Device
      </PropertyHeading>
      <ManufacturerAndPartFields device={master} product={product} />
      <DeviceIdField deviceId={master.id} shown={shownId} />
      {isDeviceCopy(device) && (
        <p className={styles.note}>
          View of {shownId || "device"} — edits apply to the real device.
        </p>
      )}
      {hasNetworkPorts(master) && <DeviceIpAddressRow device={master} />}
      <PropertyRow label="Icon">
        <Select
          label="Icon"
          value={master.role}
          options={deviceRolesByLabel.map(({ id, label }) => ({ value: id, label }))}
          onChange={(role) => setSchematicDeviceRole(master.id, role)}
        />
      </PropertyRow>
      <DrawingsRow device={device} master={master} />
      <RackSection device={master} product={product} />
    </div>
  );
}

/** Goes through the drawings of the device, and adds one. */
function DrawingsRow({ device, master }: { device: SchematicDevice; master: SchematicDevice }) {
  // The list includes the original as its first entry, so a length of 1 leaves nothing to step to
  // and the buttons are hidden.
  const hasCopies = useEditor(
    ({ scene }) => deviceCopies(sceneInWork(scene), device.id).length > 1,
  );

  // The step is -1 for the previous drawing and 1 for the next. The list is read at the click, so
  // drawings added or removed since the last render are taken into account.
  function show(step: number | "original"): void {
    const { scene, revealSchematicDevice } = editorStore.getState();
    const drawings = deviceCopies(sceneInWork(scene), device.id);
    const next = step === "original" ? drawings[0] : cycleDeviceCopy(drawings, device.id, step);
    // An empty list has no first entry, and nothing is revealed then.
    if (next) revealSchematicDevice(next.device.id);
  }

  return (
    <div className={styles.line}>
      {hasCopies && (
        <>
          <RowIconButton
            id="schematicInstancePrev"
            icon={ChevronLeft}
            label="Previous drawing"
            onClick={() => show(-1)}
          />
          <TextButton id="schematicInstanceOriginal" onClick={() => show("original")}>
            Original
          </TextButton>
          <RowIconButton
            id="schematicInstanceNext"
            icon={ChevronRight}
            label="Next drawing"
            onClick={() => show(1)}
          />
          <HelpButton id="schematicInstanceHelp" topic="device-blocks#other-drawings" />
          <span className={styles.fill} />
        </>
      )}
      <InstanceButton
        onAdd={() => editorStore.getState().addSchematicDeviceImpersonation(master.id)}
      />
    </div>
  );
}

/** Draws a device once more, on the page that the user names. */
export function InstanceButton({ onAdd }: { onAdd: () => Id | null }) {
  // The dialog has to be rendered below, because choosePage asks its question there and then calls
  // addTo with the page.
  const { choosePage, dialog } = usePageQuestion();

  function addTo(pageId: Id): void {
    const store = editorStore.getState();
    // Noted before openDrawing, since the reveal further down depends on which page was open at
    // the start.
    const isOpen = store.scene.schematic?.id === pageId;
    // onAdd is given no page, so the chosen one has to be open before it is called.
    if (!isOpen) store.openDrawing("schematic", pageId);
    const id = onAdd();
    // The new drawing is brought into view only after a change of page. On the page already open
    // the view stays put, and a null id means that nothing was added.
    if (id && !isOpen) store.revealSchematicDevice(id);
  }

  return (
    <>
      <TextButton
        title="Draw this device once more, on this page or another one"
        onClick={() => choosePage("schematic", addTo)}
      >
        + Instance
      </TextButton>
      {dialog}
    </>
  );
}
