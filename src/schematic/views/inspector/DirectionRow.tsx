import type { Direction } from "../../../foundations/model/scene";
import { PropertyRow, Select } from "../../../foundations/views/fields/propertyRows";
import { directionOptions } from "../../model/devices/portGroupCards";

/** Which way the signal runs at jacks of one kind */
export function DirectionRow({
  value,
  followsWires,
  onChange,
}: {
  value: Direction;
  /** Nobody can choose it for the network jacks of a switch. */
  followsWires: boolean;
  onChange: (direction: Direction) => void;
}) {
  return (
    <PropertyRow label="Direction">
      <Select
        label="Direction"
        title={followsWires ? "The network jacks of a switch follow their wires" : undefined}
        disabled={followsWires}
        value={value}
        options={directionOptions}
        onChange={(next) => onChange(next as Direction)}
      />
    </PropertyRow>
  );
}
