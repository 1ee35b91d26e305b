/*
 * Describes the editable fields of an insert in one table that serves both showing and storing. A
 * panel target takes its rows and current values from the table, and edited looks come back
 * through the same entries, which turn them into what the record keeps. A usual value is shown
 * from the table but stored as a missing field. Name, format and face have rows here but no
 * conversion, so setting looks passes them by.
 */
import {
  type FieldValue,
  numberField,
  type PropertyField,
  type PropertyTarget,
  selectField,
  textField,
  textSideOptions,
} from "../../foundations/model/editing/propertyFields";
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import { clamp } from "../../foundations/model/geometry/clamp";
import { snapQuarterTurn } from "../../foundations/model/geometry/planeGeometry";
import type { SchematicStandards, WallplateConnection } from "../../foundations/model/scene";
import { defaultNameSize, maxNameSize, minNameSize } from "./connectionPlacement";
import { plateFaceFormats } from "./plateFaceFormats";
import { isDecoraInsert, plateFaceSymbol, plateFaces } from "./plateFaces";

/** No panel shows them. */
type HiddenField = "id" | "signal" | "groupId" | "x" | "y";
/** Other fields follow from these: see `plateConnectionEdits.ts`. */
type RuledField = "name" | "format" | "face";
/** How an insert looks. Any other field of the record is one of these, and needs its row below. */
type LookField = Exclude<keyof WallplateConnection, HiddenField | RuledField>;

/** Values as the panels give them */
export type ConnectorLooks = Partial<Record<LookField, FieldValue>>;

interface PanelField {
  /** Nothing for a face that lacks it */
  row(face: string, standards: SchematicStandards): PropertyField | undefined;
}

interface Look<Stored> extends PanelField {
  /**
   * Narrower than in PanelField: the row of a look depends on the face alone, so setLooks can ask
   * for it without having the standards.
   */
  row(face: string): PropertyField | undefined;
  usual: FieldValue;
  /** The usual value is not stored. */
  toStore(value: FieldValue): Stored | undefined;
}

type ConnectorFields = Record<RuledField, PanelField> & {
  /**
   * The -? makes optional record fields required here, so a new look field without an entry fails
   * to compile.
   */
  [Field in LookField]-?: Look<NonNullable<WallplateConnection[Field]>>;
};

const shells = [
  { value: "nickel", label: "Nickel" },
  { value: "black", label: "Black" },
];

/** What the panels of one connector and of several show, in this order */
const connectorFields: ConnectorFields = {
  name: { row: (face) => (isDecoraInsert(face) ? undefined : textField("name", "Text", true)) },
  format: {
    row(face, standards) {
      // Blank and decora inserts have no formats, and so get no row.
      const formats = plateFaceFormats(face, standards);
      const options = formats.map(({ id, label }) => ({ value: id, label }));
      return options.length > 0 ? selectField("format", "Format", options) : undefined;
    },
  },
  shell: {
    // Faces without a drawing, blank and decora, have no shell to choose.
    row: (face) => (plateFaceSymbol(face) ? selectField("shell", "Shell", shells) : undefined),
    usual: "nickel",
    toStore: (shell) => (shell === "black" ? shell : undefined),
  },
  face: {
    row: () => {
      const options = plateFaces.map(({ id, label }) => ({ value: id, label }));
      return selectField("face", "Face", options);
    },
  },
  rotation: {
    row: () => ({ key: "rotation", label: "Rotation", control: { kind: "turn", step: 90 } }),
    usual: 0,
    // A turn of 0 is the usual one, and || makes it undefined.
    toStore: (degrees) => snapQuarterTurn(Number(degrees), 0) || undefined,
  },
  nameSide: {
    row: (face) =>
      isDecoraInsert(face) ? undefined : selectField("nameSide", "Text side", textSideOptions),
    usual: "bottom",
    // "bottom" isn't in the list, so it comes out undefined like any unknown side.
    toStore: (side) => (["top", "right", "left"] as const).find((known) => known === side),
  },
  nameSize: {
    row(face) {
      const range = { min: minNameSize, max: maxNameSize, step: 1 };
      return isDecoraInsert(face) ? undefined : numberField("nameSize", "Text size", range);
    },
    usual: defaultNameSize,
    toStore(typed) {
      // Rounding comes before the comparison: with a default of 12, a typed 12.4 counts as the
      // default and isn't stored.
      const size = clamp(Math.round(Number(typed)), minNameSize, maxNameSize);
      return size === defaultNameSize ? undefined : size;
    },
  },
};

export function isLookField(key: string): key is LookField {
  // The first check guards the second, because "in" throws on undefined. "usual" is what tells
  // looks from name, format and face.
  return key in connectorFields && "usual" in connectorFields[key as LookField];
}

/** An insert as the panels see it. */
export function plateConnectionTarget(
  connection: WallplateConnection,
  standards: SchematicStandards,
): PropertyTarget {
  // Object.values keeps the order in which the table is written, which therefore sets the order in
  // the panel.
  const rows = Object.values(connectorFields).map(({ row }) => row(connection.face, standards));
  return {
    id: connection.id,
    kind: "plate-connection",
    fields: rows.filter((row) => row !== undefined),
    read: (key) => {
      // A missing look reads as its usual value: no stored rotation shows as 0.
      if (isLookField(key)) return connection[key] ?? connectorFields[key].usual;
      return key in connectorFields ? connection[key as RuledField] : undefined;
    },
  };
}

/** Gives the fields that are different now. What its face lacks stays as it is. */
export function setLooks(connection: WallplateConnection, looks: ConnectorLooks): LookField[] {
  const changed: LookField[] = [];
  for (const field of Object.keys(looks).filter(isLookField)) {
    const { row, toStore } = connectorFields[field];
    const value = looks[field];
    // Undefined means "not edited"; to reset a look, pass its usual value. A face without the row
    // is skipped too, so a text size sent to a decora insert changes nothing.
    if (value === undefined || Number.isNaN(value) || !row(connection.face)) continue;
    if (patchRecord(connection, { [field]: toStore(value) })) changed.push(field);
  }
  return changed;
}
