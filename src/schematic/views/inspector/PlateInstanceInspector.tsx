/*
 * Edits a wall plate from one of its places on the schematic. Names, jack texts, formats and order
 * are written to the plate through the store, so they hold wherever the plate is placed. What is
 * unfolded is kept per device, and the mark of the selection is also checked against the device.
 * Jacks are listed in connector order, and each one becomes a card whose callbacks combine the ids
 * of device, plate and connection.
 */
import type { ReactNode } from "react";
import type { Id, Wallplate, WallplateConnection } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import {
  DraftTextInput,
  jumpChipClass,
  PropertyHeading,
  PropertyRow,
  PropertySection,
} from "../../../foundations/views/fields/propertyRows";
import {
  hasConnectorOrder,
  plateConnectionPortSpec,
  plateConnectorOrder,
} from "../../../plates/model/jackOrder";
import { ConnectionFormatSelect } from "../../../plates/views/ConnectionFormatSelect";
import { lineColor, signalFormatLabel } from "../../../signals/model/standards/signalLookups";
import { editorStore, useEditor } from "../../../store/editorStore";
import { ShownOnSheetsList } from "../../../store/views/ShownOnSheetsList";
import { InstanceButton } from "./DeviceInspector";
import styles from "./inspector.module.css";
import { PortGroupSection, type PortGroupState } from "./PortGroupSection";

/** A wall plate on the schematic. Its name and jacks are those of the plate itself. */
export function PlateInstanceInspector({
  deviceId,
  plate,
  groups,
  children,
}: {
  deviceId: Id;
  plate: Wallplate;
  /**
   * Owned by the caller. Its open keys are stored under the device id, so two places of the same
   * plate can have different jacks unfolded although the connection ids are the same.
   */
  groups: PortGroupState;
  /** Follows the name. */
  children?: ReactNode;
}) {
  // Read without subscribing, since only actions are taken from it. The values on screen come from
  // the props, which have to change for this view to show an edit.
  const actions = editorStore.getState();
  // This order decides both the sequence of the cards and the index that each card counts from
  // when it is moved, so the two must come from the same list.
  const jacks = plateConnectorOrder(plate);
  return (
    <div className={styles.item}>
      <PropertyHeading>{plate.name}</PropertyHeading>
      <p className={styles.note}>
        One module. This location has its own wires. The face and the text are shared.
      </p>
      <PropertyRow label="Name">
        <DraftTextInput
          aria-label="Name"
          value={plate.name}
          onCommit={(name) => {
            // A plate without a name could not be found in any list.
            if (name.trim()) actions.renameWallplate(plate.id, name.trim());
          }}
        />
      </PropertyRow>
      {children}
      <div className={styles.line}>
        <button type="button" className={jumpChipClass} onClick={() => openPlate(plate.id)}>
          Plate
        </button>
        <span className={styles.fill} />
        <InstanceButton onAdd={() => actions.placeWallplate(plate.id)} />
      </div>
      <ShownOnSheetsList target={{ kind: "plate", id: plate.id }} noun="plate" list="plate" />
      <PropertySection>Connections</PropertySection>
      {jacks.length === 0 && <p className={styles.note}>No connections.</p>}
      {jacks.map((connection, index) => (
        <PlateJack
          key={connection.id}
          place={{ index, count: jacks.length }}
          {...{ deviceId, plate, groups, connection }}
        />
      ))}
      {hasConnectorOrder(plate) && (
        <TextButton onClick={() => actions.resetWallplateConnectorOrder(plate.id)}>
          Reset to Plate Builder order
        </TextButton>
      )}
    </div>
  );
}

/**
 * Sets the plate first and the view second, so that the plate view already finds the right plate
 * active when it is switched on.
 */
function openPlate(plateId: Id): void {
  const { setActiveWallplateId, setActiveView } = editorStore.getState();
  setActiveWallplateId(plateId);
  setActiveView("plate");
}

/**
 * One jack as a card. The connection id serves as the group key, so renaming the jack or changing
 * its format leaves it open and selected, with no need to rekey.
 */
function PlateJack({
  deviceId,
  plate,
  connection,
  place,
  groups,
}: {
  deviceId: Id;
  plate: Wallplate;
  connection: WallplateConnection;
  place: { index: number; count: number };
  groups: PortGroupState;
}) {
  const standards = useEditor(({ scene }) => scene.schematicStandards);
  const actions = editorStore.getState();
  // The name may be empty, as the field below commits any text. The card is then titled "Blank",
  // while the field itself still shows the empty text.
  const { id, name } = connection;
  // Turns the connection into the port shape that the signal lookups take. Without a format the
  // summary stays empty, and the card then leaves it out.
  const jack = plateConnectionPortSpec(connection);
  return (
    <PortGroupSection
      groupKey={id}
      title={name || "Blank"}
      summary={jack.format ? signalFormatLabel(jack, standards) : ""}
      noun="connection"
      color={lineColor(jack, standards)}
      isOpen={groups.isOpen(deviceId, id)}
      isSelected={groups.isSelected(deviceId, id)}
      place={place}
      onToggle={() => groups.toggle(deviceId, id)}
      onSelect={() => groups.select(id)}
      onMove={(index) => {
        // The index is the wanted position in the displayed order: moving the third jack up passes
        // 1. The selection goes by id, so it marks the moved jack and not the one that takes its
        // old position.
        actions.reorderWallplateConnection(plate.id, id, index);
        groups.select(id);
      }}
    >
      <PropertyRow label="Text">
        {/* While it is typed, the jacks stay in their order. */}
        <DraftTextInput
          aria-label="Text"
          value={name}
          onCommit={(text) => actions.renameWallplateConnection(plate.id, id, text)}
        />
      </PropertyRow>
      <ConnectionFormatSelect
        connection={connection}
        standards={standards}
        onChange={(format) => actions.setWallplateConnectionFormat(plate.id, id, format)}
      />
    </PortGroupSection>
  );
}
