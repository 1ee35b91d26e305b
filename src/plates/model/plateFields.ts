import {
  type FieldValue,
  numberField,
  type PropertyField,
  type PropertyTarget,
  type SelectOption,
  selectField,
  textField,
  textSideOptions,
} from "../../foundations/model/editing/propertyFields";
import type { SchematicStandards, WallplateConnection } from "../../foundations/model/scene";
import { defaultNameSize, maxNameSize, minNameSize } from "./connectionPlacement";
import type { PlateConnectionEdit } from "./plateConnectionEdits";
import { plateFaceFormats } from "./plateFaceFormats";
import { isDecoraInsert, plateFaceSymbol, plateFaces } from "./plateFaces";

export const plateFaceOptions: readonly SelectOption[] = plateFaces.map(({ id, label }) => ({
  value: id,
  label,
}));

export const plateShellOptions: readonly SelectOption[] = [
  { value: "nickel", label: "Nickel" },
  { value: "black", label: "Black" },
];

/** An insert as the panel for several selected items sees it. */
export function plateConnectionTarget(
  connection: WallplateConnection,
  standards: SchematicStandards,
): PropertyTarget {
  return {
    id: connection.id,
    kind: "plate-connection",
    fields: connectionFields(connection.face, standards),
    read: (key) => readConnectionField(connection, key),
  };
}

function connectionFields(face: string, standards: SchematicStandards): PropertyField[] {
  const formats = plateFaceFormats(face, standards).map(({ id, label }) => ({ value: id, label }));
  return [
    textField("name", "Text", true),
    ...(formats.length > 0 ? [selectField("format", "Format", formats)] : []),
    ...(plateFaceSymbol(face) ? [selectField("shell", "Shell", plateShellOptions)] : []),
    selectField("face", "Face", plateFaceOptions),
    { key: "rotation", label: "Rotation", control: { kind: "turn", step: 90 } },
    ...(isDecoraInsert(face)
      ? []
      : [
          selectField("nameSide", "Text side", textSideOptions),
          numberField("nameSize", "Text size", { min: minNameSize, max: maxNameSize, step: 1 }),
        ]),
  ];
}

function readConnectionField(connection: WallplateConnection, key: string): FieldValue | undefined {
  switch (key) {
    case "name":
    case "format":
    case "face":
      return connection[key];
    case "shell":
      return connection.shell ?? "nickel";
    case "rotation":
      return connection.rotation ?? 0;
    case "nameSide":
      return connection.nameSide ?? "bottom";
    case "nameSize":
      return connection.nameSize ?? defaultNameSize;
  }
  return undefined;
}

/** The edit that sets a shared field; nothing for a field that inserts don't have. */
export function plateConnectionPatchForField(
  key: string,
  value: FieldValue,
): PlateConnectionEdit | undefined {
  switch (key) {
    case "format":
    case "face":
      return { [key]: String(value) };
    case "shell":
      return { shell: value === "black" ? "black" : "nickel" };
    case "nameSide":
      return { nameSide: value as PlateConnectionEdit["nameSide"] };
    case "nameSize":
      return { nameSize: Number(value) };
  }
  return undefined;
}
