/*
 * Builds the side panel of the active plate: name and versions at the head, then size and
 * schematic link, then the fields of what is selected. Values are read from the store by
 * subscription, and edits go back as actions that carry the plate id, so the panel keeps no state
 * of its own here. What the last part shows depends on the selection: shared fields for several
 * items, or the fields of the one connection or annotation. A connection's fields come as a list,
 * and each is matched to a control by its key.
 */
import { ownFields, type SharedField } from "../../foundations/model/editing/propertyFields";
import { allSchematicDevices } from "../../foundations/model/editing/schematicRecords";
import { resizeAboutMiddle } from "../../foundations/model/geometry/boxResize";
import { versionLossText } from "../../foundations/model/paper/sheetViewports";
import type {
  Id,
  SheetAnnotation,
  Wallplate,
  WallplateConnection,
} from "../../foundations/model/scene";
import { TextButton } from "../../foundations/views/controls/buttons";
import { CollapsibleSection } from "../../foundations/views/controls/CollapsibleSection";
import {
  DrawingPanelHead,
  deleteVersionQuestion,
  versionMenuRows,
} from "../../foundations/views/controls/DrawingPanelHead";
import { VersionMenu } from "../../foundations/views/controls/VersionMenu";
import { SharedFieldControl } from "../../foundations/views/fields/MultiSelectionFields";
import {
  jumpChipClass,
  PropertyHeading,
  PropertyRow,
  Select,
  TextInput,
} from "../../foundations/views/fields/propertyRows";
import {
  type AnnotationPatch,
  AnnotationProperties,
} from "../../foundations/views/markup/AnnotationProperties";
import { editorStore, useEditor, useSceneInWork } from "../../store/editorStore";
import { ShownOnSheetsList } from "../../store/views/ShownOnSheetsList";
import { isDecoraInsert } from "../model/plateFaces";
import { type ConnectorLooks, plateConnectionTarget } from "../model/plateFields";
import { plateTypeLabel, plateTypes } from "../model/plateTypes";
import { activeWallplate } from "../model/plateVersions";
import { ConnectionFormatSelect } from "./ConnectionFormatSelect";
import { NewPlateButton, plateNameFieldId } from "./NewPlateButton";
import styles from "./PlatePanel.module.css";
import { PlateSelectionFields } from "./PlateSelectionFields";

/** The right panel of the active plate. */
export function PlatePanel() {
  // Follows the active plate of the scene, and not the page of a pane as the editor canvas does
  // first.
  const plate = useEditor((state) => activeWallplate(state.scene));
  const rename = useEditor((state) => state.renameWallplate);
  if (!plate) return <NoPlates />;
  return (
    <>
      <DrawingPanelHead
        nameLabel="Plate name"
        nameId={plateNameFieldId}
        name={plate.name}
        onRename={(name) => rename(plate.id, name)}
      >
        <PlateVersionMenu plate={plate} />
        <ShownOnSheetsList target={{ kind: "plate", id: plate.id }} noun="plate" />
      </DrawingPanelHead>
      <PlateItemPanel plate={plate} />
    </>
  );
}

function NoPlates() {
  return (
    <div className={styles.empty}>
      <PropertyHeading>Plate</PropertyHeading>
      <p className={styles.note}>No plates yet.</p>
      <NewPlateButton />
    </div>
  );
}

function PlateVersionMenu({ plate }: { plate: Wallplate }) {
  const setVersion = useEditor((state) => state.setWallplateVersion);
  const renameVersion = useEditor((state) => state.renameWallplateVersion);
  const removeVersion = useEditor((state) => state.removeWallplateVersion);
  const addVersion = useEditor((state) => state.addWallplateVersion);
  const { id } = plate;
  // The version rows come from the plate, and the callbacks add its id to the version id they
  // receive. The text about what a deletion loses reads the scene when it is asked for, so it
  // counts pins made since the last render.
  return (
    <VersionMenu
      {...versionMenuRows(plate)}
      onSelect={(versionId) => setVersion(id, versionId)}
      onRename={(versionId, label) => renameVersion(id, versionId, label)}
      onDelete={(versionId) => removeVersion(id, versionId)}
      onAdd={() => addVersion(id)}
      blockedMessage="A plate keeps one version and it is not deleted."
      confirmDelete={deleteVersionQuestion("Pins to it", (row) =>
        versionLossText(editorStore.getState().scene, id, row),
      )}
    />
  );
}

/** The plate's size and its place on the schematic, then what is selected on it. */
function PlateItemPanel({ plate }: { plate: Wallplate }) {
  const setType = useEditor((state) => state.setWallplateType);
  // The selected item stands outside the collapsible section, so closing that does not hide its
  // fields.
  return (
    <>
      <CollapsibleSection title="Plate" summary={plateTypeLabel(plate.plateType)} defaultOpen>
        <PropertyRow label="Size">
          <Select
            label="Size"
            value={plate.plateType}
            options={plateTypes.map((type) => ({ value: type, label: plateTypeLabel(type) }))}
            onChange={(type) => setType(plate.id, type)}
          />
        </PropertyRow>
        <PropertyRow label="">
          <SchematicPlace plateId={plate.id} />
        </PropertyRow>
      </CollapsibleSection>
      <SelectedItem plate={plate} />
    </>
  );
}

function SchematicPlace({ plateId }: { plateId: Id }) {
  // The link runs from the device to the plate, so the devices are searched for one with this
  // plate's id. If several have it, the button leads to the first.
  const device = useSceneInWork((scene) =>
    allSchematicDevices(scene).find(({ wallplateId }) => wallplateId === plateId),
  );
  const reveal = useEditor((state) => state.revealSchematicDevice);
  if (device) {
    return (
      <button type="button" className={jumpChipClass} onClick={() => reveal(device.id)}>
        Schematic
      </button>
    );
  }
  // placeWallplate returns what reveal needs, so one click both places the plate and goes to it.
  // On the next render the device is found and the button above takes over.
  return (
    <TextButton onClick={() => reveal(editorStore.getState().placeWallplate(plateId))}>
      Place on Schematic
    </TextButton>
  );
}

function SelectedItem({ plate }: { plate: Wallplate }) {
  // Two parts of one selection: a single lead item and the list of all selected ids. The lead
  // decides whether anything is shown, the length of the list decides which fields.
  const selection = useEditor((state) => state.plateSelection);
  const selectedIds = useEditor((state) => state.plateSelectedIds);
  if (!selection) return null;
  const connection = plate.connections.find(({ id }) => id === selection.id);
  const annotation = plate.annotations.find(({ id }) => id === selection.id);
  // The id is looked up on this plate, so a selection that points to something not on it shows
  // nothing.
  if (!connection && !annotation) return null;
  // With one item selected, its id is sought in both lists, and the fields follow from where it
  // was found.
  return (
    <div className={styles.item}>
      {selectedIds.length > 1 ? (
        <PlateSelectionFields plate={plate} selectedIds={selectedIds} />
      ) : (
        <>
          {connection && <ConnectionFields plateId={plate.id} connection={connection} />}
          {annotation && <MarkupFields plateId={plate.id} annotation={annotation} />}
        </>
      )}
    </div>
  );
}

function ConnectionFields({
  plateId,
  connection,
}: {
  plateId: Id;
  connection: WallplateConnection;
}) {
  const standards = useEditor((state) => state.scene.schematicStandards);
  // A decora insert is only an opening, so the heading and the note below speak of a cutout and
  // not of a connection.
  const isJack = !isDecoraInsert(connection.face);
  // Which fields appear, and in what order, is decided by the target built from the connection and
  // the standards. A new field there shows up here without a change, as long as the default
  // control suits it.
  return (
    <>
      <PropertyHeading>{isJack ? "Connection" : "Cutout"}</PropertyHeading>
      {ownFields(plateConnectionTarget(connection, standards)).map((field) => (
        <ConnectionField key={field.key} {...{ plateId, connection, field }} />
      ))}
      <p className={styles.note}>
        {isJack
          ? "The schematic row uses this text."
          : "A hole in the plate. It does not connect to a wire."}
      </p>
    </>
  );
}

function ConnectionField({
  plateId,
  connection,
  field,
}: {
  plateId: Id;
  connection: WallplateConnection;
  field: SharedField;
}) {
  const standards = useEditor((state) => state.scene.schematicStandards);
  // Read without a subscription, because only actions are taken from it.
  const actions = editorStore.getState();
  const { id, name } = connection;
  // Passes on just the look that changed, such as a new nameSize, and not the whole set.
  const restyle = (looks: ConnectorLooks) =>
    actions.setWallplateConnectionAppearance(plateId, id, looks);
  // Name and format have controls of their own. The rest share one control, where face has its own
  // action because it is not a look, and every other key goes through restyle.
  switch (field.key) {
    case "name":
      return (
        <PropertyRow label="Text">
          <TextInput
            aria-label="Text"
            value={name}
            onChange={(event) => actions.renameWallplateConnection(plateId, id, event.target.value)}
          />
        </PropertyRow>
      );
    case "format":
      return (
        <ConnectionFormatSelect
          connection={connection}
          standards={standards}
          onChange={(format) => actions.setWallplateConnectionFormat(plateId, id, format)}
        />
      );
    default:
      // A step is added to the value the field had at this render: 20 with a delta of 2 stores 22.
      // The field must therefore hold a number, as Number would otherwise give NaN.
      return (
        <SharedFieldControl
          field={field}
          onChange={(key, value) =>
            key === "face"
              ? actions.setWallplateConnectionFace(plateId, id, String(value))
              : restyle({ [key]: value })
          }
          onDelta={(key, delta) => restyle({ [key]: Number(field.value) + delta })}
        />
      );
  }
}

function MarkupFields({ plateId, annotation }: { plateId: Id; annotation: SheetAnnotation }) {
  const update = useEditor((state) => state.updateWallplateAnnotation);
  const { id } = annotation;

  // The patch is split because a new frame has to be turned into a box that keeps its middle,
  // while the other properties are stored as they come.
  function applyPatch({ frame, ...patch }: AnnotationPatch): void {
    // Without a frame the last spread adds nothing. With one it comes after the patch, so the
    // resized values win over equal keys there.
    update(plateId, id, { ...patch, ...(frame && resizeAboutMiddle(annotation, frame)) });
  }
  // The key gives each annotation its own form, so input begun on one does not carry over when
  // another is selected.
  return (
    <AnnotationProperties key={id} value={annotation} box={annotation} onChange={applyPatch} />
  );
}
