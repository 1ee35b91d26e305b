/*
 * Lets the user choose signal, format and connector, and reports a complete new kit after each
 * choice. A new signal brings a default kit, a new format brings the kit that belongs to it, and a
 * new connector keeps signal and format as they are. The kit is owned by the parent; only the
 * draft of a printed connector name is held here until its field loses focus. Values that the
 * standards no longer contain stay visible as additional options.
 */
import { type CSSProperties, useState } from "react";
import type { Id, SchematicStandards } from "../../../foundations/model/scene";
import { HelpButton } from "../../../foundations/views/controls/buttons";
import {
  leaveByKey,
  OptionGroups,
  PropertyRow,
  Select,
  TextInput,
} from "../../../foundations/views/fields/propertyRows";
import {
  connectorChoiceGroups,
  defaultPortKitOfSignal,
  type PortKit,
  portKitOfFormat,
} from "../../../signals/model/ports/portKits";
import { connectorById } from "../../../signals/model/standards/connectorLookups";
import {
  completeStandards,
  otherConnectorId,
} from "../../../signals/model/standards/defaultStandards";
import {
  formatLabel,
  formatsOfSignal,
  lineColor,
  signalClassName,
} from "../../../signals/model/standards/signalLookups";
import styles from "./PortKitSelects.module.css";

type PortKitField = "signal" | "format" | "connector";

/** Signal, format and connector of a group of jacks: what follows from a choice comes with it. */
export function PortKitSelects({
  value,
  standards,
  onChange,
  helpIds = false,
}: {
  value: PortKit;
  standards: SchematicStandards;
  /**
   * The kit replaces the former one and is not to be merged into it: a connector that is absent
   * means not set, and merging would bring the old one back. The second argument names the field
   * that the user touched, as several may differ at once.
   */
  onChange: (kit: PortKit, changed: PortKitField) => void;
  /** The guide points at these fields; only one place on the screen may have them. */
  helpIds?: boolean;
}) {
  const { signal, format } = value;
  const signals = completeStandards(standards).signalClasses.map(({ id, name }) => ({
    value: id,
    label: name,
  }));
  // Just the formats of the current signal are offered, so changing to a format of another signal
  // takes a change of signal first.
  const formats = formatsOfSignal(signal, standards).map(({ id, label }) => ({ value: id, label }));
  const color = { "--signal": lineColor(value, standards) } as CSSProperties;

  return (
    <>
      <PropertyRow label="Signal">
        <span className={styles.signal} style={color}>
          <Select
            id={helpIds ? "portGroupSignal" : undefined}
            label="Signal"
            title={signalClassName(signal, standards)}
            value={signal}
            onChange={(id) => onChange(defaultPortKitOfSignal(id, standards), "signal")}
            options={withCurrent(signals, { value: signal, label: signal })}
          />
        </span>
        {helpIds && <HelpButton topic="wires#signal" />}
      </PropertyRow>
      <PropertyRow label="Format">
        <Select
          id={helpIds ? "portGroupFormat" : undefined}
          className={styles.select}
          label="Format"
          title={formatLabel(format, standards)}
          value={format}
          onChange={(id) => onChange(portKitOfFormat(id, standards, signal), "format")}
          options={withCurrent(formats, { value: format, label: formatLabel(format, standards) })}
        />
        {helpIds && <HelpButton topic="wires#format" />}
      </PropertyRow>
      <PropertyRow label="Connector">
        <ConnectorNameField
          id={helpIds ? "portGroupConnector" : undefined}
          {...{ value, standards }}
          onChange={(connector, connectorLabel) => {
            // Absent values leave no key behind, since spreading undefined or an empty string adds
            // nothing. Audio with analog-audio and no connector gives just those two keys; "other"
            // with the name Phoenix 5-pin gives all four.
            const kit = { signal, format, ...(connector && { connector }) };
            onChange({ ...kit, ...(connectorLabel && { connectorLabel }) }, "connector");
          }}
        />
        {helpIds && <HelpButton topic="wires#connector" />}
      </PropertyRow>
    </>
  );
}

interface Option {
  value: string;
  label: string;
}

/** The standards may have lost what the jacks still carry. */
function withCurrent(options: Option[], current: Option): Option[] {
  // Without its own option, a select would not show the current value and could seem to hold
  // another one. The value is put first under its given label; if the list already has it, the
  // list is returned as it is.
  return options.some(({ value }) => value === current.value) ? options : [current, ...options];
}

/** The jack itself; one that no list knows has the name that is printed on the device. */
function ConnectorNameField({
  id,
  value: { format, connector = "", connectorLabel = "" },
  standards,
  onChange,
}: {
  id?: string;
  value: PortKit;
  standards: SchematicStandards;
  /** The name only comes with the connector "other". */
  onChange: (connector: Id | undefined, name: string | undefined) => void;
}) {
  // Starts from the saved label and is not reset when that changes later. The draft also outlives
  // a change to a listed connector, because this component stays mounted: after Phoenix 5-pin, xlr
  // and then "other" again, the name is back.
  const [name, setName] = useState(connectorLabel);

  // Shared by the select and by the name field when it loses focus, so both apply the same rule: a
  // name counts only with "other", and one made of spaces is reported as undefined.
  function choose(chosen: Id | undefined): void {
    const typed = chosen === otherConnectorId ? name.trim() : "";
    onChange(chosen, typed || undefined);
  }

  // The empty string stands for no connector inside the select and is turned into undefined on the
  // way out. A connector that the standards do not know gets an option that shows its bare id.
  // Typing changes just the draft, so the parent hears of a name once, on blur.
  return (
    <>
      <Select
        id={id}
        className={styles.select}
        label="Connector"
        value={connector}
        onChange={(chosen) => choose(chosen || undefined)}
      >
        <option value="">Not set</option>
        {connector && !connectorById(connector, standards) && (
          <option value={connector}>{connector}</option>
        )}
        <OptionGroups groups={connectorChoiceGroups(format, standards)} />
      </Select>
      {connector === otherConnectorId && (
        <TextInput
          aria-label="Connector name"
          placeholder="Name on the device"
          value={name}
          onChange={(event) => setName(event.target.value)}
          onBlur={() => choose(otherConnectorId)}
          onKeyDown={(event) => leaveByKey(event, connectorLabel)}
        />
      )}
    </>
  );
}
