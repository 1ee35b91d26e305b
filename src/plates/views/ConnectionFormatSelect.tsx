/*
 * Lets the format of a jack be chosen from those its face allows under the given standards. The
 * allowed formats are looked up once and then split by signal class, so an option stands under the
 * class whose id it names as its signal.
 */
import type { SchematicStandards, WallplateConnection } from "../../foundations/model/scene";
import { OptionGroups, PropertyRow, Select } from "../../foundations/views/fields/propertyRows";
import { completeStandards } from "../../signals/model/standards/defaultStandards";
import { formatLabel } from "../../signals/model/standards/signalLookups";
import { plateFaceFormats } from "../model/plateFaceFormats";

/** The formats that a jack can carry, under their signals. Nothing for inserts without a signal. */
export function ConnectionFormatSelect({
  connection: { face, format },
  standards,
  onChange,
}: {
  connection: Pick<WallplateConnection, "face" | "format">;
  standards: SchematicStandards;
  onChange: (format: string) => void;
}) {
  const formats = plateFaceFormats(face, standards);
  if (formats.length === 0) return null;
  // An empty format counts as offered. Another one that is not in the list gets an option of its
  // own, so the stored choice stays visible until it is changed.
  const isOffered = format === "" || formats.some(({ id }) => id === format);
  return (
    <PropertyRow label="Format">
      <Select label="Format" value={format} onChange={onChange}>
        {!isOffered && (
          <option value={format}>
            {formatLabel(format, standards)} (not offered by this jack)
          </option>
        )}
        <OptionGroups
          groups={completeStandards(standards).signalClasses.map(({ id, name }) => ({
            label: name,
            options: formats.filter(({ signalId }) => signalId === id),
          }))}
        />
      </Select>
    </PropertyRow>
  );
}
