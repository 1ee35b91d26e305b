/*
 * Shows one wire with the names at its ends and the fields that can be edited. Each end is looked
 * up in the scene in work, and the ports found there supply the caption and the cable type that is
 * implied when the user sets none. A portable cable has a free end, so it gets a note instead of
 * the fields. Edits go to the store by the wire's id; the flag's letter is the one that can be
 * refused, and its field then shows the reason. That field is exported because a selection of
 * combined wires uses it too.
 */
import type { CSSProperties } from "react";
import type { LinkEnd, SchematicLink } from "../../../foundations/model/scene";
import { displayUnits, longUnitOf } from "../../../foundations/model/text/lengths";
import { HelpButton, TextButton } from "../../../foundations/views/controls/buttons";
import { NumberStepper } from "../../../foundations/views/fields/NumberStepper";
import {
  CheckboxRow,
  DraftTextInput,
  FieldError,
  PropertyHeading,
  PropertyRow,
  Select,
} from "../../../foundations/views/fields/propertyRows";
import { useRefusal } from "../../../foundations/views/fields/Refusal";
import { defaultCableType } from "../../../signals/model/standards/connectorLookups";
import { lineColor } from "../../../signals/model/standards/signalLookups";
import { editorStore, useEditor, useSceneInWork } from "../../../store/editorStore";
import { withPlaceNumbers } from "../../model/devices/deviceLabels";
import { findSchematicDevice } from "../../model/devices/deviceLookups";
import { cableFeet, cableLengthRange, shownCableLength } from "../../model/devices/schematicFields";
import { pagesOfLink } from "../../model/wires/pageWireEdits";
import { isPortableCable, linkConnectorCaption } from "../../model/wires/portableCables";
import styles from "./inspector.module.css";

/** The properties of one wire. */
export function WireInspector({ link }: { link: SchematicLink }) {
  const standards = useEditor(({ scene }) => scene.schematicStandards);
  // Both ends are looked up even for a portable cable, since hooks must not depend on a condition.
  const from = useWireEnd(link.from);
  const to = useWireEnd(link.to);
  const isPortable = isPortableCable(link);
  // The free end has no jack to take part in the caption. A port that is not found stays in the
  // list as undefined.
  const ports = isPortable ? [from.port] : [from.port, to.port];
  // The color reaches the style sheet as a custom property. CSSProperties does not know such
  // names, hence the cast.
  const color = { "--signal": lineColor(link, standards) } as CSSProperties;
  return (
    <div className={styles.item}>
      <PropertyHeading>
        <span className={styles.name}>{from.device} →</span>{" "}
        <span className={styles.name}>{isPortable ? "free end" : to.device}</span>
      </PropertyHeading>
      <p>{isPortable ? from.jack : `${from.jack} → ${to.jack}`}</p>
      <p className={styles.signal} style={color}>
        {linkConnectorCaption(link, ports, standards)}
      </p>
      {isPortable ? (
        <p className={styles.note}>The free end is unplugged and has no cable number.</p>
      ) : (
        <WireFields link={link} impliedType={defaultCableType(link.format, ports, standards)} />
      )}
    </div>
  );
}

/** The names at one end; what is gone shows as a question mark. */
function useWireEnd(end: LinkEnd | undefined) {
  const device = useSceneInWork((scene) => {
    // The label with its place numbers is what the heading shows, so the device is passed through
    // withPlaceNumbers as a list of one.
    const found = findSchematicDevice(scene, end?.deviceId);
    return found && withPlaceNumbers([found])[0];
  });
  const port = device?.ports.find(({ id }) => id === end?.portId);
  // An empty label or name also becomes a question mark, which ?? would let through.
  return { port, device: device?.label || "?", jack: port?.name || "?" };
}

/**
 * The select knows just these two: a wire whose mode is anything but "tag", or not set, is shown
 * as a line.
 */
const renderModes = [
  { value: "line", label: "Line" },
  { value: "tag", label: "Tag" },
];

function WireFields({ link, impliedType }: { link: SchematicLink; impliedType: string }) {
  // A cable id or type that is not set becomes an empty text, as the inputs need a string; the
  // placeholder then shows through.
  const { id, reason, cableId = "", lengthFt, cableType = "", renderMode, tag } = link;
  // The way of drawing is locked for a wire that touches more than one page.
  const crossesPages = useSceneInWork((scene) => pagesOfLink(scene, link).size > 1);
  // The length is stored in feet and shown in the project's long unit: shownCableLength converts
  // it for display and cableFeet converts it back on commit. An emptied field commits null, which
  // is passed on without conversion and clears the length.
  const unit = useEditor(({ scene }) => longUnitOf(displayUnits(scene)));
  // Read without a subscription, so it must supply actions and no data: a change in the store
  // would not render this again. The data comes from the link and the hooks above.
  const actions = editorStore.getState();
  return (
    <>
      {reason && <p className={styles.reason}>{reason}</p>}
      <PropertyRow label="Cable">
        <DraftTextInput
          aria-label="Cable"
          placeholder="—"
          value={cableId}
          onCommit={(text) => actions.setSchematicLinkCableId(id, text)}
        />
      </PropertyRow>
      <PropertyRow label={`Length ${unit}`}>
        <NumberStepper
          ariaLabel={`Length ${unit}`}
          value={shownCableLength(lengthFt, unit)}
          {...cableLengthRange}
          step={1}
          unit={unit}
          allowEmpty
          onCommit={(length) =>
            actions.setSchematicLinkLength(id, length === null ? null : cableFeet(length, unit))
          }
        />
      </PropertyRow>
      <PropertyRow label="Cable Type">
        <DraftTextInput
          id="wireCableType"
          className={styles.beside}
          aria-label="Wire Cable Type"
          title="Leave this empty to use the cable from the jacks."
          placeholder={impliedType || "—"}
          value={cableType}
          onCommit={(text) => actions.setSchematicLinkCableType(id, text)}
        />
        <HelpButton topic="wires#wire-cable-type" />
      </PropertyRow>
      <PropertyRow label="Draw as">
        <Select
          label="Draw as"
          title={crossesPages ? "A wire to another page is always a tag" : "Line or tag"}
          disabled={crossesPages}
          value={renderMode === "tag" ? "tag" : "line"}
          options={renderModes}
          onChange={(mode) =>
            actions.setSchematicLinkRenderMode(id, mode === "tag" ? "tag" : "line")
          }
        />
      </PropertyRow>
      <CheckboxRow
        label="Manual Line Route"
        checked={link.manualLineRoute === true}
        onChange={(on) => actions.setSchematicLinkManualRoute(id, on)}
      />
      {tag && <FlagLabelField linkId={id} tag={tag} />}
      {renderMode === "tag" && <FlagWireAutoRoute link={link} />}
    </>
  );
}

/** The letter at both ends of a wire, or of all wires that share its tag. */
export function FlagLabelField({ linkId, tag }: { linkId: string; tag: string }) {
  // Gives back a text when the letter can't be used, and something falsy when it was taken.
  const rename = useEditor((state) => state.setSchematicLinkTag);
  // Holds the refused text and its reason. The next typed draft ends the refusal; a draft of null,
  // which is no typing, leaves the message standing.
  const { refusal, refuse, endRefusal } = useRefusal();
  return (
    <PropertyRow label="Flag">
      <DraftTextInput
        id="schematicFlagLabel"
        className={styles.beside}
        aria-label="Flag label"
        invalid={refusal !== null}
        value={tag}
        onDraft={(text) => text !== null && endRefusal()}
        onCommit={(text) => {
          const problem = rename(linkId, text);
          // The refused text is handed over with the reason, while the wire keeps its old letter.
          if (problem) refuse(text, problem);
        }}
      />
      <HelpButton topic="wires#flag-label" />
      {refusal && <FieldError>{refusal}</FieldError>}
    </PropertyRow>
  );
}

function FlagWireAutoRoute({ link: { id, from, to } }: { link: SchematicLink }) {
  // Takes the wire's id alone and clears the turns, after which the button is disabled again.
  const clearTurns = useEditor((state) => state.clearSchematicLinkFlagTurns);
  // One turned end is enough. The comparison with undefined lets a turn at 0 count as set, and a
  // wire without a second end counts as not turned there.
  const isTurned = from.flagTurnX !== undefined || to?.flagTurnX !== undefined;
  return (
    <PropertyRow label="Flag wire">
      <TextButton
        id="schematicFlagWireAuto"
        disabled={!isTurned}
        title={
          isTurned
            ? "Let the flag wires find their own way again"
            : "Drag the upright part of the wire to set its turns"
        }
        onClick={() => clearTurns(id)}
      >
        Auto route
      </TextButton>
      <HelpButton id="schematicFlagWireHelp" topic="wires#flag-wire-turns" />
    </PropertyRow>
  );
}
