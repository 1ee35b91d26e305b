import type { Placement, SceneComponent, Vec3 } from "../../../foundations/model/scene";
import {
  PropertyRow,
  PropertySection,
  Select,
} from "../../../foundations/views/controls/propertyRows";
import { useEditor } from "../../../store/editorStore";
import { activeComponents } from "../../../store/model/drawingPlaces";
import { possibleCarriers } from "../../model/components/attachments";
import { componentDisplayLabel, componentKindLabel } from "../../model/components/componentLabel";
import { AnchorSelect, NumberRow } from "./fieldPieces";

interface PlaceProps<Type extends Placement["type"]> {
  component: SceneComponent;
  placement: Extract<Placement, { type: Type }>;
  onChange: (placement: Placement) => void;
}

const usualHeight = 48;

/** Where a component stands: in the room, or on another component, which then carries it along. */
export function PlacementFields({
  component,
  centerZ,
}: {
  component: SceneComponent;
  /** Height of its centre as it is drawn */
  centerZ: number | undefined;
}) {
  const { id, kind, size, placement } = component;
  const components = useEditor((state) => activeComponents(state.scene));
  const update = useEditor((state) => state.updatePlacement);
  const carriers = possibleCarriers(component, components);
  const onChange = (next: Placement) => update(id, next);

  function changeType(type: string): void {
    const [carrier] = carriers;
    if (type === "absolute") {
      const z = kind === "person" ? size.h / 2 : (centerZ ?? usualHeight);
      onChange({ type, pos: { x: 0, y: size.d / 2, z } });
    } else if (carrier) {
      const anchors = { refAnchor: "center", selfAnchor: "center" } as const;
      onChange({ type: "relative", ref: carrier.id, ...anchors, offset: { x: 0, y: 0, z: 0 } });
    }
  }
  return (
    <>
      <PropertySection>Placement</PropertySection>
      <PropertyRow label="Mode">
        <Select label="Placement mode" value={placement.type} onChange={changeType}>
          <option value="absolute">Absolute</option>
          <option value="relative" disabled={carriers.length === 0}>
            Attached to…
          </option>
        </Select>
      </PropertyRow>
      {placement.type === "absolute" ? (
        <RoomPosition {...{ component, placement, onChange }} />
      ) : (
        <Attachment {...{ component, placement, onChange, carriers }} />
      )}
    </>
  );
}

function RoomPosition({
  component: { kind, size },
  placement: { pos },
  onChange,
}: PlaceProps<"absolute">) {
  const move = (to: Partial<Vec3>) => onChange({ type: "absolute", pos: { ...pos, ...to } });
  // A rack is set up by where it stands, all else by its middle.
  const foot = kind === "rack" ? size.h / 2 : 0;
  return (
    <>
      <NumberRow label="X (in)" value={pos.x} onCommit={(x) => move({ x })} />
      <NumberRow label="Y depth" value={pos.y} onCommit={(y) => move({ y })} />
      {kind !== "person" && (
        <NumberRow
          label={kind === "rack" ? "Z bottom (AFF)" : "Z (AFF)"}
          value={pos.z - foot}
          onCommit={(z) => move({ z: z + foot })}
        />
      )}
    </>
  );
}

const offsetRows: readonly { axis: keyof Vec3; label: string }[] = [
  { axis: "x", label: "Off X" },
  { axis: "y", label: "Off Y" },
  { axis: "z", label: "Off Z" },
];

function Attachment({
  placement,
  onChange,
  carriers,
}: PlaceProps<"relative"> & { carriers: readonly SceneComponent[] }) {
  const { ref, refAnchor, selfAnchor, offset } = placement;
  return (
    <>
      <PropertyRow label="Attached to">
        <Select
          label="Attached to"
          value={ref}
          options={carriers.map((carrier) => ({
            value: carrier.id,
            label: `${componentDisplayLabel(carrier)} (${componentKindLabel(carrier.kind)})`,
          }))}
          onChange={(id) => onChange({ ...placement, ref: id })}
        />
      </PropertyRow>
      <PropertyRow label="Their anchor">
        <AnchorSelect
          label="Their anchor"
          value={refAnchor}
          onChange={(anchor) => onChange({ ...placement, refAnchor: anchor })}
        />
      </PropertyRow>
      <PropertyRow label="My anchor">
        <AnchorSelect
          label="My anchor"
          value={selfAnchor}
          onChange={(anchor) => onChange({ ...placement, selfAnchor: anchor })}
        />
      </PropertyRow>
      {offsetRows.map(({ axis, label }) => (
        <NumberRow
          key={axis}
          label={label}
          value={offset[axis]}
          onCommit={(value) => onChange({ ...placement, offset: { ...offset, [axis]: value } })}
        />
      ))}
    </>
  );
}
