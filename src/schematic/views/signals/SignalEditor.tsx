/*
 * Edits one signal class and the table of its formats. The head changes the signal itself, each
 * row changes one format, and all edits go to the editor store, whose new standards come back as
 * props. What a format leaves unset is shown as taken from its signal or from a general value, so
 * clearing a field means storing undefined, not a copy. Cable types have their own store action;
 * the other format fields go through updateFormat.
 */
import { X } from "lucide-react";
import type {
  SchematicStandards,
  SignalClass,
  SignalFormat,
} from "../../../foundations/model/scene";
import { HelpButton, RowIconButton, TextButton } from "../../../foundations/views/controls/buttons";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import {
  CheckBox,
  DraftTextInput,
  OptionGroups,
  Select,
  TextInput,
} from "../../../foundations/views/fields/propertyRows";
import { connectorChoiceGroups } from "../../../signals/model/ports/portKits";
import { fiberCableName } from "../../../signals/model/standards/connectorLookups";
import {
  formatLabel,
  formatsOfSignal,
  lineStyleOf,
} from "../../../signals/model/standards/signalLookups";
import { editorStore } from "../../../store/editorStore";
import { CommonConnectorList } from "./connectorPickers";
import styles from "./signals.module.css";
import {
  formatHasJackKind,
  LineStyleControls,
  LineSwatch,
  NewEntryField,
  WirePrefixInput,
} from "./standardsControls";

/** One signal with its formats. */
export function SignalEditor({
  standards,
  signal,
  onDeleted,
}: {
  standards: SchematicStandards;
  signal: SignalClass;
  /**
   * Called after the signal has been deleted, so that the owner can stop showing it.
   */
  onDeleted: () => void;
}) {
  const { id, name } = signal;
  // Found anew at each render from the signal's id. The first in this order carries the ids that
  // the guide looks for.
  const formats = formatsOfSignal(id, standards);
  return (
    <div className={styles.editor}>
      <SignalHead {...{ standards, signal, onDeleted }} hasFormats={formats.length > 0} />
      <div className={styles.scroll}>
        <table id="formatsTable" className={styles.table}>
          <thead>
            <tr>
              <th>Format</th>
              <th>Colour and line</th>
              <th>Wire #</th>
              <th className={styles.cableType}>
                Cable Type <HelpButton topic="wires#cable-type" />
              </th>
              <th>Copper</th>
              <th>Fiber</th>
              <th>
                Default connector <HelpButton topic="wires#default-connector" />
              </th>
              <th id="formatCommonConnectors">
                Common connectors <HelpButton topic="wires#common-connectors" />
              </th>
              <th>Also meets</th>
              <th>
                <span className={styles.unseen}>Delete</span>
              </th>
            </tr>
          </thead>
          <tbody>
            {formats.map((format, index) => (
              <FormatRow key={format.id} isFirst={index === 0} {...{ standards, signal, format }} />
            ))}
          </tbody>
        </table>
        {formats.length === 0 && <p className={styles.empty}>No formats yet.</p>}
      </div>
      <NewEntryField
        label={`New ${name} format name`}
        placeholder="New format, e.g. NDI"
        button="+ Format"
        buttonId="signalAddFormat"
        onAdd={(label) => editorStore.getState().addFormat(id, label)}
      />
    </div>
  );
}

/**
 * Name, line and wire prefix of the signal, with the button that deletes it. Whether it has
 * formats decides what deleting has to do with them.
 */
function SignalHead({
  standards,
  signal,
  hasFormats,
  onDeleted,
}: {
  standards: SchematicStandards;
  signal: SignalClass;
  hasFormats: boolean;
  onDeleted: () => void;
}) {
  const { updateSignalClass, deleteSignalClass } = editorStore.getState();
  const { id, name, labelPrefix } = signal;
  // The first other signal in the list takes over the formats: with Video, Audio, Control,
  // deleting Video names Audio, and deleting Audio names Video. The same value serves the button's
  // title and the deletion, so the user is told the real target.
  const heir = standards.signalClasses.find((other) => other.id !== id);

  return (
    <div className={styles.head}>
      <span className="vdr-section">Signal</span>
      <TextInput
        className={styles.name}
        aria-label={`${name} name`}
        value={name}
        onChange={({ target }) => updateSignalClass(id, { name: target.value })}
      />
      <LineStyleControls
        label={name}
        look={signal}
        onChange={(change) => updateSignalClass(id, change)}
      />
      wire # prefix
      <WirePrefixInput
        label={name}
        value={labelPrefix}
        onChange={(prefix) => updateSignalClass(id, { labelPrefix: prefix })}
      />
      <span className={styles.gap} />
      <TextButton
        tone="danger"
        title={hasFormats ? `Moves its formats to ${heir?.name ?? "another signal"}` : undefined}
        onClick={() => {
          // The second argument is the signal that receives the formats. With no formats there is
          // nothing to hand over, and none is passed.
          deleteSignalClass(id, hasFormats ? heir?.id : undefined);
          onDeleted();
        }}
      >
        Delete signal
      </TextButton>
    </div>
  );
}

interface FormatProps {
  standards: SchematicStandards;
  signal: SignalClass;
  format: SignalFormat;
  /** The guide points at the fields of the first row. */
  isFirst: boolean;
}

/**
 * One format as a table row. An emptied wire prefix is stored as undefined, and the signal's
 * prefix then shows as the placeholder.
 */
function FormatRow(props: FormatProps) {
  const { standards, signal, format, isFirst } = props;
  const { id, label, labelPrefix, cable } = format;
  const { updateFormat, setFormatCableType, deleteFormat } = editorStore.getState();
  // An id may occur just once in a document, so rows after the first get none.
  const helpId = (name: string) => (isFirst ? name : undefined);
  return (
    <tr>
      <td>
        <TextInput
          aria-label={`${label} format name`}
          value={label}
          onChange={({ target }) => updateFormat(id, { label: target.value })}
        />
      </td>
      <td>
        <FormatLook {...props} />
      </td>
      <td>
        <WirePrefixInput
          label={label}
          value={labelPrefix}
          placeholder={signal.labelPrefix}
          title="Wire # prefix. Empty uses the Signal's."
          onChange={(prefix) => updateFormat(id, { labelPrefix: prefix || undefined })}
        />
      </td>
      <td>
        <DraftTextInput
          id={helpId("formatCableType")}
          className={styles.wholeCell}
          aria-label={`${label} Cable Type`}
          title="Printed in the Cable Type column of a cable schedule"
          value={cable?.partNumber ?? ""}
          onCommit={(text) => setFormatCableType(id, text)}
        />
      </td>
      <td>
        <JackCableType format={format} kind="copper" />
      </td>
      <td>
        <JackCableType format={format} kind="fiber" />
      </td>
      <td>
        <DefaultConnectorSelect {...{ standards, format }} id={helpId("formatDefaultConnector")} />
      </td>
      <td>
        <CommonConnectorList
          {...{ format, standards, isFirst }}
          onChange={(connectors) => updateFormat(id, { connectors })}
        />
      </td>
      <td>
        <CompatibleFormats {...{ standards, format }} id={helpId("formatAlsoMeets")} />
      </td>
      <td className={styles.delete}>
        <RowIconButton
          icon={X}
          label={`Delete format ${label}`}
          title="Delete format"
          onClick={() => deleteFormat(id)}
        />
      </td>
    </tr>
  );
}

/** The line of the format's wires: that of the signal, or its own. */
function FormatLook({ standards, signal, format }: FormatProps) {
  const { updateFormat } = editorStore.getState();
  const { id, label, color, lineStyle, lineWeight, labelPrefix } = format;
  // Not stored but worked out: one value of its own is enough to tick the box. A prefix of blanks
  // doesn't count, so "  " with no colour, style or weight still reads as the signal's.
  const isOwn = Boolean(color || lineStyle || lineWeight || labelPrefix?.trim());

  function setOwn(own: boolean): void {
    if (own) {
      // Starts from the signal's look, so ticking the box changes nothing on the drawing until the
      // user edits the line. The prefix is left out and goes on coming from the signal.
      const { color, lineStyle, lineWeight } = signal;
      updateFormat(id, { color, lineStyle, lineWeight });
    } else {
      // All four have to go, as each of them alone keeps the box ticked: with a prefix left
      // behind, the box could not be cleared.
      updateFormat(id, {
        color: undefined,
        lineStyle: undefined,
        lineWeight: undefined,
        labelPrefix: undefined,
      });
    }
  }

  return (
    <div className={styles.look}>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is the control */}
      <label>
        <CheckBox checked={isOwn} onChange={setOwn} />
        {isOwn ? "Own" : `${signal.name}'s`}
        {!isOwn && <LineSwatch {...signal} />}
      </label>
      {isOwn && (
        <LineStyleControls
          label={label}
          look={lineStyleOf({ signal: signal.id, format: id }, standards)}
          onChange={(change) => updateFormat(id, change)}
        />
      )}
    </div>
  );
}

/**
 * Ties each kind of jack to its word in the label and its field in the format's cable. The
 * constant types let the field name index the cable directly.
 */
const jackKinds = {
  copper: { name: "Copper", field: "copperType" },
  fiber: { name: "Fiber", field: "fiberType" },
} as const;

/** The cable type of wires that end at copper jacks, or at fibre ones. */
function JackCableType({ format, kind }: { format: SignalFormat; kind: keyof typeof jackKinds }) {
  const { name, field } = jackKinds[kind];
  // A format without jacks of this kind gets a dash instead of a field, so no cable type can be
  // typed for it here.
  if (!formatHasJackKind(format, kind)) {
    return (
      <span className={styles.plain} title={`No ${kind} jacks in this Format`}>
        —
      </span>
    );
  }
  // The kind goes along as a third argument, which the general Cable Type field of the row leaves
  // out. While this one is empty, its placeholder shows the general type for copper and the common
  // fibre cable name for fibre.
  const { id, label, cable } = format;
  return (
    <DraftTextInput
      className={styles.cable}
      aria-label={`${label} ${name} Cable Type`}
      title={`Cable Type of a wire with a ${kind} jack at an end`}
      placeholder={kind === "copper" ? cable?.partNumber : fiberCableName}
      value={cable?.[field] ?? ""}
      onCommit={(text) => editorStore.getState().setFormatCableType(id, text, kind)}
    />
  );
}

/**
 * "Not set" has the empty value in the list but is stored as undefined, and is turned back into
 * the empty value for display.
 */
function DefaultConnectorSelect({
  id,
  standards,
  format,
}: {
  id: string | undefined;
  standards: SchematicStandards;
  format: SignalFormat;
}) {
  // Built anew at each render, hence the useStableValue around it where the options are drawn.
  const groups = connectorChoiceGroups(format.id, standards);
  return (
    <Select
      id={id}
      className={styles.connector}
      label={`${format.label} default connector`}
      title="The jack a new port of this Format starts with"
      value={format.defaultConnector ?? ""}
      onChange={(connector) =>
        editorStore.getState().updateFormat(format.id, { defaultConnector: connector || undefined })
      }
    >
      <option value="">Not set</option>
      <OptionGroups groups={useStableValue(groups)} />
    </Select>
  );
}

/** Formats whose jacks a wire of this one may end at. */
function CompatibleFormats({
  id,
  standards,
  format: { id: formatId, label, compatibleWith = [] },
}: {
  id: string | undefined;
  standards: SchematicStandards;
  format: SignalFormat;
}) {
  // Replaces the whole list, so callers pass all ids that shall remain: from a and b, removing a
  // passes b alone, and adding c passes a, b, c. It names this format only, not the one on the
  // other side.
  const change = (ids: string[]) =>
    editorStore.getState().updateFormat(formatId, { compatibleWith: ids });
  // Leaves out the format itself and those already chosen, so neither a self-reference nor a
  // duplicate can be picked. The select's value stays empty, which brings it back to "+ Format"
  // after each choice; choosing that entry changes nothing.
  const groups = standards.signalClasses.map(({ id: signalId, name }) => ({
    label: name,
    options: formatsOfSignal(signalId, standards).filter(
      (other) => other.id !== formatId && !compatibleWith.includes(other.id),
    ),
  }));
  return (
    <div className={styles.chips}>
      {compatibleWith.map((other) => {
        const name = formatLabel(other, standards);
        return (
          <span key={other} className={styles.chip}>
            {name}
            <button
              type="button"
              aria-label={`Stop meeting ${name}`}
              onClick={() => change(compatibleWith.filter((entry) => entry !== other))}
            >
              ×
            </button>
          </span>
        );
      })}
      <Select
        id={id}
        className={styles.addFormat}
        label={`${label} also meets`}
        value=""
        onChange={(other) => other && change([...compatibleWith, other])}
      >
        <option value="">+ Format</option>
        <OptionGroups groups={useStableValue(groups)} />
      </Select>
    </div>
  );
}
