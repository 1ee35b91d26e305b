/*
 * Draws the text fields for a device's manufacturer, part number, id and IP address. The fields
 * show values from their props and hand finished text to the commit commands, which do the
 * storing. The IP row alone keeps state, the text being typed, so that the note on duplicates can
 * respond before the commit.
 */
import { useState } from "react";
import type { Id, Product, SchematicDevice } from "../../../foundations/model/scene";
import { HelpButton } from "../../../foundations/views/controls/buttons";
import {
  CheckBox,
  DraftTextInput,
  PropertyRow,
} from "../../../foundations/views/fields/propertyRows";
import { deviceManufacturer, devicePartNumber } from "../../../library/model/productNames";
import { useEditor } from "../../../store/editorStore";
import {
  commitDeviceIpAddress,
  commitDeviceRefId,
  commitManufacturerAndPart,
} from "../../commands/typedDeviceTexts";
import { DuplicateIpNote } from "./DuplicateIpNote";
import styles from "./inspector.module.css";

/**
 * The shown texts are worked out from the device and its product, which may be missing. Each field
 * commits its own half, so a new manufacturer goes out without a part number.
 */
export function ManufacturerAndPartFields({
  device,
  product,
}: {
  device: SchematicDevice;
  product: Product | undefined;
}) {
  return (
    <>
      <PropertyRow label="Manufacturer">
        <DraftTextInput
          id="deviceManufacturer"
          aria-label="Manufacturer"
          value={deviceManufacturer(device, product)}
          onCommit={(manufacturer) => commitManufacturerAndPart(device.id, { manufacturer })}
        />
      </PropertyRow>
      <PropertyRow label="Part #">
        <DraftTextInput
          aria-label="Part #"
          value={devicePartNumber(device, product)}
          onCommit={(partNumber) => commitManufacturerAndPart(device.id, { partNumber })}
        />
      </PropertyRow>
    </>
  );
}

/** `shown` is the id as the drawing shows it, without the mark of copies. */
export function DeviceIdField({ deviceId, shown }: { deviceId: Id; shown: string }) {
  // The command receives the id that was shown along with the new text, since the caller has
  // already stripped the copy marks from it.
  return (
    <PropertyRow label="ID">
      <DraftTextInput
        aria-label="Device ID"
        title="Device ID"
        value={shown}
        onCommit={(text) => commitDeviceRefId(deviceId, text, shown)}
      />
    </PropertyRow>
  );
}

/**
 * A missing address becomes an empty text. A missing showIpAddress counts as visible, and false
 * alone clears the check box.
 */
export function DeviceIpAddressRow({
  device: { id, ipAddress = "", showIpAddress },
}: {
  device: SchematicDevice;
}) {
  const update = useEditor((state) => state.updateSchematicDevice);
  // Null means that nothing has been typed, and the note then checks the stored address. An
  // emptied field gives "", which ?? keeps, so the note follows the cleared field and not the old
  // address.
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <>
      <PropertyRow label="IP Address">
        <CheckBox
          id="deviceIpAddressVisible"
          label="IP Address visibility"
          checked={showIpAddress !== false}
          onChange={(isShown) => update(id, { showIpAddress: isShown })}
        />
        <DraftTextInput
          className={styles.beside}
          aria-label="IP Address"
          value={ipAddress}
          onDraft={setTyped}
          onCommit={(text) => commitDeviceIpAddress(id, text)}
        />
        <HelpButton topic="device-blocks#ip-address" />
      </PropertyRow>
      <div className={styles.underField}>
        <DuplicateIpNote deviceId={id} typed={typed ?? ipAddress} />
      </div>
    </>
  );
}
