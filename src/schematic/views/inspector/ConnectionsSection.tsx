/*
 * Lists the jacks of a device in groups, with fields to edit each group and a button that opens
 * the dialog for adding more. useConnectionsPanel holds the state that must outlast a change of
 * device, such as the open section, the open groups and the draft of new jacks, so it has to be
 * called above the part that changes with the selection. ConnectionsSection reads that state and
 * sends edits to the master through the editor store. Both register with the guide, so that a
 * target hidden in a closed section, group or popup is opened first.
 */
import { Trash2 } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { Id, SchematicDevice } from "../../../foundations/model/scene";
import { registerShowMeReveal } from "../../../foundations/services/showMeReveals";
import { HelpButton, RowIconButton, TextButton } from "../../../foundations/views/controls/buttons";
import {
  CollapsibleSection,
  usePersistentFlag,
} from "../../../foundations/views/controls/CollapsibleSection";
import { NumberStepper } from "../../../foundations/views/fields/NumberStepper";
import {
  CheckBox,
  CheckboxRow,
  DraftTextInput,
  PropertyRow,
} from "../../../foundations/views/fields/propertyRows";
import { isNetworkSwitchPort } from "../../../library/model/deviceProducts";
import { maxPortGroupSize } from "../../../signals/model/ports/portKinds";
import { lineColor } from "../../../signals/model/standards/signalLookups";
import { editorStore, useEditor } from "../../../store/editorStore";
import { sceneInWork } from "../../../store/model/editScope";
import { findSchematicDevice } from "../../model/devices/deviceLookups";
import {
  devicePortGroups,
  directionShortLabel,
  type PortGroupCard,
} from "../../model/devices/portGroupCards";
import { AddConnectionPopup, type NewJacks, newJacksOfFirstSignal } from "./AddConnectionPopup";
import styles from "./ConnectionsSection.module.css";
import { DirectionRow } from "./DirectionRow";
import inspectorStyles from "./inspector.module.css";
import { PortGroupSection, type PortGroupState, usePortGroupState } from "./PortGroupSection";
import { PortKitSelects } from "./PortKitSelects";

/** What stays as the user left it while he looks at one device after the other. */
export interface ConnectionsPanel {
  /**
   * Open groups are looked up by master and group key, so a changed key has to be carried over
   * with rekey.
   */
  groups: PortGroupState;
  isOpen: boolean;
  setOpen: (isOpen: boolean) => void;
  /**
   * Derived from the section being open and the selection; it can't be true while the section is
   * closed.
   */
  popupOpen: boolean;
  setPopupOpen: (isOpen: boolean) => void;
  newJacks: NewJacks;
  setNewJacks: (jacks: NewJacks) => void;
}

/** Of what the guide points at, this stands in the popup and the rest in the open section. */
const addButtonId = "deviceAddPort";
/**
 * These ids stand in the fields of the first group only, since PortGroupFields asks for them at
 * index 0.
 */
const groupIds = ["portGroupSignal", "portGroupFormat", "portGroupConnector"];
const sectionIds = ["deviceAddConnection", ...groupIds];

/**
 * Keeps the panel state in one place. The caller passes the result down as a prop, and
 * ConnectionsSection may unmount without losing it.
 */
export function useConnectionsPanel(): ConnectionsPanel {
  const groups = usePortGroupState();
  const [isOpen, setOpen] = usePersistentFlag("ondrel.ui.schematic.connections", true);
  const selectedId = useEditor((state) => state.selectedSchematicId);
  /** The item that was selected when the popup opened: it closes with the next selection. */
  const [popupFor, setPopupFor] = useState<Id | null>(null);
  // The function form runs on the first render only, so later changes to the standards do not
  // overwrite a draft the user has begun.
  const [newJacks, setNewJacks] = useState(() =>
    newJacksOfFirstSignal(editorStore.getState().scene.schematicStandards),
  );
  // Comparing ids closes the popup without an effect. Opened for "d1", it has popupFor "d1"; once
  // "d2" is selected the two differ and this is false in the same render.
  const popupOpen = isOpen && popupFor !== null && popupFor === selectedId;

  // Tells the guide whether something had to be opened. An unknown target and one already in view
  // both give false. As an effect event it sees the current state, although it is registered once.
  const reveal = useEffectEvent((targetId: string) => {
    const isInPopup = targetId === addButtonId;
    if (!isInPopup && !sectionIds.includes(targetId)) return false;
    // Worked out before the setters below, since the answer is about what was visible when the
    // guide asked.
    const wasHidden = !isOpen || (isInPopup && !popupOpen);
    if (!isOpen) setOpen(true);
    // The section is opened as well, because popupOpen needs both.
    if (isInPopup) setPopupFor(selectedId);
    return wasHidden;
  });
  // The empty list is enough because reveal reads the latest values by itself. The effect hands
  // back what registerShowMeReveal returns as its cleanup.
  useEffect(() => registerShowMeReveal((targetId) => reveal(targetId)), []);

  return {
    groups,
    isOpen,
    setOpen(next) {
      setOpen(next);
      // Without this, opening the section again for the same device would bring the popup back
      // with it.
      if (!next) setPopupFor(null);
    },
    popupOpen,
    // With nothing selected this stores null, so the popup stays closed even when asked to open.
    setPopupOpen: (next) => setPopupFor(next ? selectedId : null),
    newJacks,
    setNewJacks,
  };
}

/** The jacks of a device, group by group. Edits go to the master, whose copies follow. */
export function ConnectionsSection({
  deviceId,
  master,
  panel,
}: {
  /** The selected drawing of the device */
  deviceId: Id;
  /**
   * The groups, the jacks and the hide setting are read from here, and edits go to its id.
   */
  master: SchematicDevice;
  panel: ConnectionsPanel;
}) {
  const addButton = useRef<HTMLButtonElement>(null);
  const { popupOpen, setPopupOpen } = panel;
  const groups = devicePortGroups(master);
  // Opens the first group when the guide points at one of its fields. A device without groups, a
  // target of another kind and a group already open give false.
  const revealGroup = useEffectEvent((targetId: string) => {
    const key = groups[0]?.key;
    if (!key || !groupIds.includes(targetId) || panel.groups.isOpen(master.id, key)) return false;
    // The check above has ruled out an open group, so the toggle can only open it.
    panel.groups.toggle(master.id, key);
    return true;
  });
  useEffect(() => registerShowMeReveal((targetId) => revealGroup(targetId)), []);

  return (
    <CollapsibleSection
      id="devicePorts"
      title="Connections"
      open={panel.isOpen}
      onOpenChange={panel.setOpen}
      headerEnd={<HideUnused device={master} />}
    >
      {groups.length === 0 && <p className={inspectorStyles.note}>No connections.</p>}
      {groups.map((group, index) => (
        <PortGroup
          // An edit may give the group another key, and the field in hand must stay.
          key={group.ports[0]?.id}
          place={{ index, count: groups.length }}
          state={panel.groups}
          {...{ deviceId, master, group }}
        />
      ))}
      <div className={styles.add}>
        <TextButton
          ref={addButton}
          id="deviceAddConnection"
          expanded={popupOpen}
          onClick={() => setPopupOpen(!popupOpen)}
        >
          + CONNECTION
        </TextButton>
        <HelpButton id="deviceAddConnectionHelp" topic="device-blocks#adding-jacks" />
      </div>
      {popupOpen && (
        <AddConnectionPopup
          opener={addButton}
          device={master}
          jacks={panel.newJacks}
          onChange={panel.setNewJacks}
          onClose={() => setPopupOpen(false)}
        />
      )}
    </CollapsibleSection>
  );
}

/**
 * A device whose setting is missing counts as showing its unused jacks, hence the strict
 * comparison with true.
 */
function HideUnused({ device }: { device: SchematicDevice }) {
  const update = useEditor((state) => state.updateSchematicDevice);
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is the control
    <label className={styles.hide} title="Hide the jacks that have no wire">
      Hide unused
      <CheckBox
        id="deviceHideUnused"
        checked={device.hideUnusedPorts === true}
        onChange={(hideUnusedPorts) => update(device.id, { hideUnusedPorts })}
      />
    </label>
  );
}

interface PortGroupProps {
  deviceId: Id;
  master: SchematicDevice;
  group: PortGroupCard;
  /**
   * The index counts from 0, and the group at 0 is the one that carries the help ids.
   */
  place: { index: number; count: number };
  state: PortGroupState;
}

/**
 * Whether a group is open is kept by the master's id, so copies of a device share it. Whether it
 * is selected is asked for the drawing in hand, by deviceId.
 */
function PortGroup({ deviceId, master, group, place, state }: PortGroupProps) {
  const standards = useEditor(({ scene }) => scene.schematicStandards);
  const { key, title, direction, ports } = group;
  return (
    <PortGroupSection
      groupKey={key}
      title={title}
      summary={`${directionShortLabel(direction)} · ${ports.length}`}
      color={lineColor(group, standards)}
      isOpen={state.isOpen(master.id, key)}
      isSelected={state.isSelected(deviceId, key)}
      place={place}
      onToggle={() => state.toggle(master.id, key)}
      onSelect={() => state.select(key)}
      onMove={(index) => {
        editorStore.getState().reorderSchematicPortGroup(master.id, key, index);
        // The moved group is selected, so it stays marked in its new place.
        state.select(key);
      }}
    >
      <PortGroupFields {...{ deviceId, master, group, place, state }} />
    </PortGroupSection>
  );
}

/**
 * The fields of an open group. A quantity of 0 is allowed, and the bin button sends the same 0 to
 * remove the ports. The upper limit rises to the present count if that exceeds maxPortGroupSize,
 * so an oversized group still shows its true number.
 */
function PortGroupFields({ master, group, place, state }: PortGroupProps) {
  const standards = useEditor(({ scene }) => scene.schematicStandards);
  const products = useEditor(({ scene }) => scene.productOverrides);
  const actions = editorStore.getState();
  const { key, direction, ports, bridgePairs } = group;
  // One network switch port is enough to fix the direction of the whole group.
  const followsWires = ports.some((port) => isNetworkSwitchPort(master, port, products));

  /** Format, connector and direction make up the key of the group. */
  function editKind(edit: () => void): void {
    // The edit must come first: the lookup below reads its result from the store, as the master
    // prop still holds the device from before.
    edit();
    const edited = findSchematicDevice(
      sceneInWork(editorStore.getState().scene, "front"),
      master.id,
    );
    // The key can't identify the group after an edit, but the id of its first port can. If ports
    // p1 and p2 change format, the group that now starts with p1 is the same one.
    const isSame = ({ ports: [first] }: PortGroupCard) => first?.id === ports[0]?.id;
    const next = edited && devicePortGroups(edited).find(isSame)?.key;
    // Carrying the state over keeps the group open under its new key. If no group starts with that
    // port any more, or the key is unchanged, there is nothing to move.
    if (next && next !== key) state.rekey(master.id, key, next);
  }

  return (
    <>
      <PortKitSelects
        value={group}
        standards={standards}
        helpIds={place.index === 0}
        onChange={(kit, changed) =>
          editKind(() => {
            if (changed === "connector") actions.setPortGroupConnector(master.id, key, kit);
            else actions.setPortGroupFormat(master.id, key, kit.format);
          })
        }
      />
      <DirectionRow
        value={direction}
        followsWires={followsWires}
        onChange={(next) => editKind(() => actions.setPortGroupDirection(master.id, key, next))}
      />
      <PropertyRow label="Quantity">
        <NumberStepper
          ariaLabel="Quantity"
          value={ports.length}
          min={0}
          max={Math.max(maxPortGroupSize, ports.length)}
          step={1}
          onCommit={(count) =>
            count !== null && actions.setPortGroupQuantity(master.id, key, count)
          }
        />
        <span className={inspectorStyles.fill} />
        <RowIconButton
          icon={Trash2}
          tone="danger"
          label="Remove these ports"
          onClick={() => actions.setPortGroupQuantity(master.id, key, 0)}
        />
      </PropertyRow>
      <PropertyRow label="Names" top>
        {ports.map(({ id, name }) => (
          <DraftTextInput
            key={id}
            className={styles.portName}
            aria-label={`Port name ${name}`}
            title={`Rename ${name}`}
            value={name}
            // An emptied name stays as it was.
            onCommit={(text) => actions.setPortName(master.id, id, text)}
          />
        ))}
      </PropertyRow>
      {bridgePairs.map((pair) => (
        <CheckboxRow
          key={pair.plus}
          label={pair.label}
          checked={pair.isBridged}
          onChange={(bridged) => actions.setAmplifierBridge(master.id, pair, bridged)}
        />
      ))}
    </>
  );
}
