/*
 * Shows a dialog that collects a kit, direction, name and quantity and adds that many jacks to a
 * device. The draft lives with the caller: each field sends a whole new NewJacks through onChange,
 * and the dialog keeps no state of its own. Add writes the draft to the editor store and leaves
 * the dialog open. newJacksOfFirstSignal supplies the draft to start from.
 */
import type { RefObject } from "react";
import type {
  Direction,
  SchematicDevice,
  SchematicStandards,
} from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { PopupMenu } from "../../../foundations/views/controls/PopupMenu";
import { NumberStepper } from "../../../foundations/views/fields/NumberStepper";
import {
  PropertyHeading,
  PropertyRow,
  TextInput,
} from "../../../foundations/views/fields/propertyRows";
import { isNetworkSwitchPort } from "../../../library/model/deviceProducts";
import { maxPortsPerAdd } from "../../../signals/model/ports/portKinds";
import { defaultPortKitOfSignal, type PortKit } from "../../../signals/model/ports/portKits";
import { completeStandards } from "../../../signals/model/standards/defaultStandards";
import { signalFormatLabel } from "../../../signals/model/standards/signalLookups";
import { useEditor } from "../../../store/editorStore";
import { directionShortLabel } from "../../model/devices/portGroupCards";
import styles from "./AddConnectionPopup.module.css";
import { DirectionRow } from "./DirectionRow";
import inspectorStyles from "./inspector.module.css";
import { PortKitSelects } from "./PortKitSelects";

/** Jacks that are about to be added. */
export interface NewJacks {
  kit: PortKit;
  direction: Direction;
  /**
   * May be empty. It is cleared after each add, while the other fields keep their values.
   */
  name: string;
  /**
   * The stepper keeps it between 1 and maxPortsPerAdd; a commit of null is ignored, so the last
   * count stands.
   */
  count: number;
}

/**
 * The starting draft is one input jack without a name, with the usual kit of the first signal
 * class.
 */
export function newJacksOfFirstSignal(standards: SchematicStandards): NewJacks {
  // Standards that have no signal classes even after completion fall back to "video", so there is
  // a signal to take the kit from.
  const signal = completeStandards(standards).signalClasses[0]?.id ?? "video";
  return { kit: defaultPortKitOfSignal(signal, standards), direction: "in", name: "", count: 1 };
}

/** Adds jacks of one kind to a device. It stays open for the next kind. */
export function AddConnectionPopup({
  opener,
  device,
  jacks,
  onChange,
  onClose,
}: {
  opener: RefObject<HTMLButtonElement | null>;
  device: SchematicDevice;
  /**
   * The current draft, owned by the caller so that it can outlive the closing of the dialog.
   */
  jacks: NewJacks;
  onChange: (jacks: NewJacks) => void;
  onClose: () => void;
}) {
  const standards = useEditor(({ scene }) => scene.schematicStandards);
  const addPorts = useEditor((state) => state.addPortType);
  const products = useEditor(({ scene }) => scene.productOverrides);
  const { kit, name, count } = jacks;
  const followsWires = isNetworkSwitchPort(device, kit, products);
  // The override is worked out for display and adding, and is not written into the draft. With
  // "in" chosen, a network switch kit shows "bidirectional"; changing to another kit brings "in"
  // back.
  const direction = followsWires ? "bidirectional" : jacks.direction;

  // The button is disabled while the kit has no format, so this runs with one set.
  function add(): void {
    // A kit without connector is meant so: the format's usual one must not take its place.
    const { format, connector = null, connectorLabel } = kit;
    // The worked-out direction goes in here, not jacks.direction, so the jacks get what the dialog
    // shows.
    addPorts(device.id, format, { direction, count, name, connector, connectorLabel });
    // Kit, direction and count stay for the next add. The name goes, so that a second click does
    // not add more jacks under the same one.
    onChange({ ...jacks, name: "" });
  }

  return (
    <PopupMenu at={{ leftOf: opener }} role="dialog" label="Add connection" onClose={onClose}>
      <div className={styles.content}>
        <PropertyHeading
          end={
            <TextButton tone="quiet" onClick={onClose}>
              Close
            </TextButton>
          }
        >
          Add connection
        </PropertyHeading>
        <PortKitSelects
          value={kit}
          standards={standards}
          onChange={(next) => onChange({ ...jacks, kit: next })}
        />
        <DirectionRow
          value={direction}
          followsWires={followsWires}
          onChange={(next) => onChange({ ...jacks, direction: next })}
        />
        <PropertyRow label="Name">
          <TextInput
            aria-label="Signal Name"
            placeholder="Signal Name"
            title="Leave blank and the new jacks are numbered."
            value={name}
            onChange={(event) => onChange({ ...jacks, name: event.target.value })}
          />
        </PropertyRow>
        <PropertyRow label="Quantity">
          <NumberStepper
            ariaLabel="Quantity"
            value={count}
            min={1}
            max={maxPortsPerAdd}
            step={1}
            onCommit={(next) => next !== null && onChange({ ...jacks, count: next })}
          />
          <span className={styles.add}>
            <TextButton id="deviceAddPort" tone="primary" disabled={!kit.format} onClick={add}>
              Add
            </TextButton>
          </span>
        </PropertyRow>
        {kit.format && (
          <p className={inspectorStyles.note}>
            Adds {signalFormatLabel(kit, standards)} · {directionShortLabel(direction)}
          </p>
        )}
      </div>
    </PopupMenu>
  );
}
