/*
 * Edits the project's signal classes, formats, connectors and port templates, and keeps what
 * refers to them by id in step. Changes go through `editStandards`, which fills emptied lists and
 * then runs the edit inside a scene commit; an edit returns false when it found nothing to change.
 * Deletions of what may be in use first look through the current scene and, if they have to
 * refuse, set only `userMessage` and commit nothing. Jacks, wires and plate connections carry
 * signal and format ids of their own, so moving a signal has to reach all of them.
 */
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import type {
  ConnectorDef,
  FormatCable,
  Id,
  Scene,
  SchematicStandards,
  SignalClass,
  SignalFormat,
} from "../../foundations/model/scene";
import {
  addMissingStandards,
  type StandardsUse,
  usedStandards,
} from "../../signals/model/standards/carriedStandards";
import { connectorLabelOf } from "../../signals/model/standards/connectorLookups";
import {
  defaultStandards,
  signalClassColors,
} from "../../signals/model/standards/defaultStandards";
import {
  formatById,
  formatLabel,
  formatsOfSignal,
  signalClassById,
  signalClassName,
} from "../../signals/model/standards/signalLookups";
import { uniqueStandardsId } from "../../signals/model/standards/standardsIds";
import { commitScene, type GetState, type SetState } from "../../store/commit";
import { syncWallplateDevices } from "../../store/model/plateEdits";
import {
  allPlateConnections,
  forEachPortAndLink,
  sceneUsesFormats,
} from "../model/wires/portUpdates";

/** Which of the format's cable types is meant: for any jacks, for copper or for fibre ones. */
type CableTypeKind = "default" | "copper" | "fiber";

/**
 * What the user changes in the Signals window. An action that deletes something refuses while the
 * project still uses it, with a sentence in `userMessage`. In changes, a field that is `undefined`
 * is taken away.
 */
export interface StandardsActions {
  /** Also makes a format of the same name, so that the signal can be used at once. */
  addSignalClass(name: string): Id;
  updateSignalClass(id: Id, changes: Partial<Omit<SignalClass, "id">>): void;
  /** Its formats go with it, or to another class. */
  deleteSignalClass(id: Id, moveTo?: Id): void;
  addFormat(signalId: Id, label: string): Id;
  /**
   * The signal can't be changed here. Among these actions, a format changes its signal only when
   * `deleteSignalClass` hands it to another class.
   */
  updateFormat(id: Id, changes: Partial<Omit<SignalFormat, "id" | "signalId">>): void;
  /** An empty text clears the cable type. */
  setFormatCableType(id: Id, text: string, kind?: CableTypeKind): void;
  /**
   * Other formats lose it from their compatibility lists, and its port templates are removed.
   */
  deleteFormat(id: Id): void;
  addConnectorDef(label: string, group: string): Id;
  updateConnectorDef(id: Id, changes: Partial<Omit<ConnectorDef, "id">>): void;
  /**
   * Formats and port templates that named it stay, without the reference.
   */
  deleteConnectorDef(id: Id): void;
  /** Back to the built-in ones. What jacks and wires still use stays beside them. */
  resetSchematicStandards(): void;
}

export function createStandardsActions(set: SetState, get: GetState): StandardsActions {
  // Hands back what the edit returns, which is how the add actions get their new id. The lists are
  // filled inside the commit and before the edit, so ids and counts are worked out against the
  // lists the user sees.
  const editStandards = <Made>(edit: (standards: SchematicStandards, scene: Scene) => Made) =>
    commitScene(set, get, "project", (scene) => {
      fillEmptiedLists(scene.schematicStandards);
      return edit(scene.schematicStandards, scene);
    });
  const refuse = (userMessage: string) => set({ userMessage });

  return {
    addSignalClass(name) {
      return editStandards(({ signalClasses, formats }) => {
        // The format below takes the same id, so it has to be free in both lists. A class named
        // HDMI becomes "hdmi-2" when a format already has "hdmi".
        const id = uniqueStandardsId(name, [...signalClasses, ...formats]);
        const className = name.trim() || id;
        // Taken before the push: with seven classes, the new one gets colour index 7 and legend
        // place 8. The remainder starts the colours over when there are more classes than colours.
        const count = signalClasses.length;
        signalClasses.push({
          id,
          name: className,
          color: signalClassColors[count % signalClassColors.length] as string,
          lineStyle: "solid",
          lineWeight: 1,
          legendOrder: count + 1,
        });
        formats.push({ id, label: className, signalId: id });
        return id;
      });
    },

    updateSignalClass(id, changes) {
      editStandards(({ signalClasses }) => applyChanges(signalClasses, id, changes));
    },

    deleteSignalClass(id, moveTo) {
      const { scene } = get();
      const standards = scene.schematicStandards;
      // Only an existing class other than the deleted one can take over. Its own id or an unknown
      // one counts as no heir, and the check for use below then applies.
      const heir = moveTo !== id && moveTo && signalClassById(moveTo, standards)?.id;
      const formats = new Set(formatsOfSignal(id, standards).map((format) => format.id));
      // With an heir, use doesn't matter, because jacks and wires keep their formats and only
      // change signal. Without one, the formats would go too, so one use of any of them is enough
      // to refuse.
      if (!heir && sceneUsesFormats(scene, formats)) {
        const name = signalClassName(id, standards);
        refuse(`“${name}” is still in use. Pick a signal to move its formats to first.`);
        return;
      }
      editStandards((own, edited) => {
        // Comes first, so that an unknown id ends the edit before any format is touched.
        if (!removeRecord(own.signalClasses, id)) return false;
        if (heir) moveSignal(edited, own, { from: id, to: heir });
        else own.formats = own.formats.filter((format) => format.signalId !== id);
      });
    },

    addFormat(signalId, label) {
      return editStandards(({ formats }) => {
        const id = uniqueStandardsId(label, formats);
        // A label of blanks falls back to the id in capitals.
        formats.push({ id, label: label.trim() || id.toUpperCase(), signalId });
        return id;
      });
    },

    updateFormat(id, changes) {
      // A caller in a hurry may pass a whole format back.
      const { signalId: _signal, ...fields } = changes as Partial<SignalFormat>;
      editStandards(({ formats }) => applyChanges(formats, id, fields));
    },

    setFormatCableType(id, text, kind = "default") {
      editStandards((standards) => {
        const format = formatById(id, standards);
        if (!format) return false;
        // Lays one field over the others, so setting the fibre type keeps the part number. A blank
        // text becomes `undefined`, which counts as cleared.
        const cable = { ...format.cable, [cableFields[kind]]: text.trim() || undefined };
        // The object goes only when nothing is left in it: a format that also has a length limit
        // of 50 ft keeps its `cable` after the type is cleared.
        if (saysSomething(cable)) format.cable = cable;
        else delete format.cable;
      });
    },

    deleteFormat(id) {
      const { scene } = get();
      if (sceneUsesFormats(scene, new Set([id]))) {
        const label = formatLabel(id, scene.schematicStandards);
        refuse(`${label} is still in use. Change those ports first.`);
        return;
      }
      editStandards((standards) => {
        if (!removeRecord(standards.formats, id)) return false;
        // Other formats refer to this one by id, so the id has to leave their lists in the same
        // commit, or they would name a format that no longer exists.
        for (const format of standards.formats) {
          if (format.compatibleWith) format.compatibleWith = without(format.compatibleWith, id);
        }
        standards.portTemplates = standards.portTemplates.filter(({ formatId }) => formatId !== id);
      });
    },

    addConnectorDef(label, group) {
      return editStandards(({ connectors }) => {
        const id = uniqueStandardsId(label, connectors);
        const ownLabel = label.trim() || id.toUpperCase();
        connectors.push({ id, label: ownLabel, group: group.trim() || "Other" });
        return id;
      });
    },

    updateConnectorDef(id, changes) {
      editStandards(({ connectors }) => applyChanges(connectors, id, changes));
    },

    deleteConnectorDef(id) {
      const { scene } = get();
      if (isConnectorUsed(scene, id)) {
        const label = connectorLabelOf({ connector: id }, scene.schematicStandards);
        refuse(`Ports still use ${label}. Change them first.`);
        return;
      }
      editStandards((standards) => {
        if (!removeRecord(standards.connectors, id)) return false;
        for (const format of standards.formats) {
          if (format.defaultConnector === id) delete format.defaultConnector;
          if (format.connectors) format.connectors = without(format.connectors, id);
        }
        // A template still has its format, so it loses only the connector. In `deleteFormat` the
        // whole template goes.
        for (const template of standards.portTemplates) {
          if (template.connectorId === id) delete template.connectorId;
        }
      });
    },

    resetSchematicStandards() {
      editStandards((own, scene) => {
        // `own` still points to the old standards after this line, so the next one can pick from
        // them what is in use and add it to the fresh built-in set.
        scene.schematicStandards = defaultStandards();
        addMissingStandards(scene.schematicStandards, usedStandards(own, standardsUses(scene)));
      });
    },
  };
}

/** Where the user has emptied a list, he sees the built-in one: that is what he changes next. */
function fillEmptiedLists(standards: SchematicStandards): void {
  // Judged list by list: if only the connectors are empty, only they are filled and the user's
  // formats stay.
  const isEmptied = (key: string) => standards[key as keyof SchematicStandards].length === 0;
  const builtIn = Object.entries(defaultStandards()).filter(([key]) => isEmptied(key));
  Object.assign(standards, Object.fromEntries(builtIn));
}

/** False when there is no such record, or when it is as before. */
function applyChanges<T extends { id: Id }>(
  records: readonly T[],
  id: Id,
  changes: NoInfer<Partial<T>>,
): boolean {
  const record = records.find((entry) => entry.id === id);
  // The id is laid on last, so an `id` among the changes can't rename the record and cut off what
  // refers to it.
  return record !== undefined && patchRecord(record, { ...changes, id });
}

/**
 * Changes the given list in place, so it must be the one in the scene being edited. The result
 * tells whether the id was found.
 */
function removeRecord(records: { id: Id }[], id: Id): boolean {
  const index = records.findIndex((record) => record.id === id);
  if (index >= 0) records.splice(index, 1);
  return index >= 0;
}

function without(ids: readonly Id[], id: Id): Id[] {
  return ids.filter((entry) => entry !== id);
}

/** Jacks, wires and plate connectors name their class too, not only their format. */
function moveSignal(
  scene: Scene,
  standards: SchematicStandards,
  { from, to }: { from: Id; to: Id },
): void {
  // The formats keep their ids and only change signal, so whatever names a format stays valid.
  for (const format of standards.formats) if (format.signalId === from) format.signalId = to;
  const move = (item: { signal: Id }) => {
    if (item.signal === from) item.signal = to;
  };
  forEachPortAndLink(scene, move);
  // Plate connections need a pass of their own, and it has to come before the sync, which brings
  // the plates' devices in line with them.
  allPlateConnections(scene).forEach(move);
  // Plates list their jacks by signal.
  syncWallplateDevices(scene);
}

function isConnectorUsed(scene: Scene, id: Id): boolean {
  // Jacks name their connector in `connector`, plate connections in `face`, so both are compared.
  return standardsUses(scene).some(({ connector, face }) => connector === id || face === id);
}

/** All that names signals, formats and connectors: jacks, wires and plates */
function standardsUses(scene: Scene): StandardsUse[] {
  // A new array, because the jacks and wires are pushed onto it next.
  const uses: StandardsUse[] = [...allPlateConnections(scene)];
  forEachPortAndLink(scene, (item) => uses.push(item));
  return uses;
}

/**
 * A kind without an entry, or an entry that names no field of `FormatCable`, fails to compile.
 */
const cableFields = {
  default: "partNumber",
  copper: "copperType",
  fiber: "fiberType",
} as const satisfies Record<CableTypeKind, keyof FormatCable>;

/**
 * Conductors and a length limit count as content as well, though `setFormatCableType` never sets
 * them. Zero and empty text count as nothing.
 */
function saysSomething(cable: FormatCable): boolean {
  const { partNumber, copperType, fiberType, conductors, maxLengthFt } = cable;
  return Boolean(partNumber || copperType || fiberType || conductors || maxLengthFt);
}
