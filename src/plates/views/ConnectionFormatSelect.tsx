import type { SchematicStandards, WallplateConnection } from "../../foundations/model/scene";
import { PropertyRow, Select } from "../../foundations/views/fields/propertyRows";
import { formatLabel } from "../../signals/model/standards/signalLookups";
import { currentStandards } from "../../signals/services/currentStandards";
import { plateFaceFormats } from "../model/plateFaceFormats";

/** The formats that a jack can carry, under their signals. Nothing for inserts without a signal. */
export function ConnectionFormatSelect({
  connection: { face, format },
  standards,
  onChange,
}: {
  connection: Pick<WallplateConnection, "face" | "format">;
  standards?: SchematicStandards;
  onChange: (format: string) => void;
}) {
  const formats = plateFaceFormats(face);
  if (formats.length === 0) return null;
  const isOffered = format === "" || formats.some(({ id }) => id === format);
  return (
    <PropertyRow label="Format">
      <Select label="Format" value={format} onChange={onChange}>
        {!isOffered && (
          <option value={format}>
            {formatLabel(format, standards)} (not offered by this jack)
          </option>
        )}
        {currentStandards(standards).signalClasses.map(({ id, name }) => {
          const own = formats.filter(({ signalId }) => signalId === id);
          if (own.length === 0) return null;
          return (
            <optgroup key={id} label={name}>
              {own.map((offered) => (
                <option key={offered.id} value={offered.id}>
                  {offered.label}
                </option>
              ))}
            </optgroup>
          );
        })}
      </Select>
    </PropertyRow>
  );
}
