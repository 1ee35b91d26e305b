/*
 * Edits where a component stands, either by coordinates in the room or by anchors and an offset on
 * a carrier. Every edit ends in setPlacement, which hands the store a complete placement, so each
 * handler has to bring along the parts it doesn't change. Changing the mode or the carrier reads
 * the scene at that moment and computes the new placement from it. The rows are memoized and get
 * steady handlers, so a drag redraws only the rows whose number differs.
 */
import { memo } from "react";
import type { Id, Placement, Scene, SceneComponent, Vec3 } from "../../../foundations/model/scene";
import { useSteadyHandlers } from "../../../foundations/views/canvas/useSteadyHandlers";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import { useFieldUnit } from "../../../foundations/views/fields/lengthUnits";
import {
  PropertyRow,
  PropertySection,
  Select,
} from "../../../foundations/views/fields/propertyRows";
import { type EditorStore, editorStore, useEditor } from "../../../store/editorStore";
import { activeComponents } from "../../../store/model/activeDrawing";
import { type Attachment, attachedTo, possibleCarriers } from "../../model/components/attachments";
import { componentDisplayLabel, componentKindLabel } from "../../model/components/componentLabel";
import { resolvePlacements } from "../../model/solver/placements";
import { AnchorSelect, NumberRow } from "./fieldPieces";

/**
 * Ties the component to one kind of placement, so each form reads the fields of its kind without
 * checking the type again.
 */
interface PlaceProps<Type extends Placement["type"]> {
  component: SceneComponent;
  placement: Extract<Placement, { type: Type }>;
}

/**
 * Where a component stands: in the room, or on another component, which then carries it along. While
 * it is dragged, only the numbers that change are drawn again.
 */
export function PlacementFields({ component }: { component: SceneComponent }) {
  const { id, placement } = component;
  return (
    <>
      <PropertySection>Placement</PropertySection>
      <ModeRow componentId={id} mode={placement.type} />
      {placement.type === "absolute" ? (
        <RoomPosition {...{ component, placement }} />
      ) : (
        <AttachmentFields {...{ component, placement }} />
      )}
    </>
  );
}

/** The centre of a component as it is drawn */
export function centerOf(
  { id, placement }: SceneComponent,
  components: readonly SceneComponent[],
): Vec3 | undefined {
  // An absolute position is the centre already, so the solver isn't needed.
  if (placement.type === "absolute") return placement.pos;
  // A carrier may itself hang on something, so the placements are resolved over all components
  // given. Undefined if the solver has no box for this one.
  return resolvePlacements({ components }).boxes.get(id)?.center;
}

/**
 * Takes a whole placement, not a change to one: a caller that leaves out a field would lose it.
 */
function setPlacement(id: Id, placement: Placement): void {
  editorStore.getState().updatePlacement(id, placement);
}

// ── What carries it ──────────────────────────────────────────────────────────

const ModeRow = memo(function ModeRow({
  componentId,
  mode,
}: {
  componentId: Id;
  mode: Placement["type"];
}) {
  // Selects a boolean rather than the list, so the row is drawn again only when the first carrier
  // appears or the last one goes.
  const hasCarrier = useEditor(({ scene }) => carriersOf(componentId, scene).length > 0);
  return (
    <PropertyRow label="Mode">
      <Select
        label="Placement mode"
        value={mode}
        onChange={(type) => changeMode(componentId, type)}
      >
        <option value="absolute">Absolute</option>
        <option value="relative" disabled={!hasCarrier}>
          Attached to…
        </option>
      </Select>
    </PropertyRow>
  );
});

/**
 * Empty when the component isn't on the active drawing, which also disables the attached mode.
 */
function carriersOf(id: Id, scene: Scene): SceneComponent[] {
  const components = activeComponents(scene);
  const component = components.find((item) => item.id === id);
  return component ? possibleCarriers(component, components) : [];
}

/**
 * Switches between the two kinds of placement. Any mode other than "absolute" counts as attaching.
 */
function changeMode(id: Id, mode: string): void {
  const components = activeComponents(editorStore.getState().scene);
  const component = components.find((item) => item.id === id);
  if (!component) return;
  if (mode === "absolute") {
    // Takes the centre as drawn, so the item stays in place when it comes loose. Attached with an
    // offset of x 2, z 3 to the centre of something at x 30, z 60, it ends up at x 32, z 63.
    const pos = centerOf(component, components);
    // If no centre can be resolved, the item stays attached instead of jumping to a made-up
    // position.
    if (pos) setPlacement(id, { type: mode, pos });
    return;
  }
  // The first possible carrier is only a start; the user can pick another in the row that then
  // appears. Without one, the mode stays as it is.
  const [carrier] = possibleCarriers(component, components);
  if (carrier) setPlacement(id, attachedTo(carrier, component, components));
}

/** The component that carries it, and the points of both that are held together */
const AttachmentEnds = memo(function AttachmentEnds({
  componentId,
  carrierId,
  refAnchor,
  selfAnchor,
  onCarrier,
  onChange,
}: Pick<Attachment, "refAnchor" | "selfAnchor"> & {
  componentId: Id;
  carrierId: Id;
  onCarrier: (id: Id) => void;
  onChange: (change: Partial<Attachment>) => void;
}) {
  // The options are new objects on each run, so they are compared as a stable value. Otherwise
  // each step of a drag would draw this list again.
  const carriers = useEditor(
    useStableSelector(({ scene }: EditorStore) =>
      carriersOf(componentId, scene).map((carrier) => ({
        value: carrier.id,
        label: `${componentDisplayLabel(carrier)} (${componentKindLabel(carrier.kind)})`,
      })),
    ),
  );
  return (
    <>
      <PropertyRow label="Attached to">
        <Select label="Attached to" value={carrierId} options={carriers} onChange={onCarrier} />
      </PropertyRow>
      <PropertyRow label="Their anchor">
        <AnchorSelect
          label="Their anchor"
          value={refAnchor}
          onChange={(anchor) => onChange({ refAnchor: anchor })}
        />
      </PropertyRow>
      <PropertyRow label="My anchor">
        <AnchorSelect
          label="My anchor"
          value={selfAnchor}
          onChange={(anchor) => onChange({ selfAnchor: anchor })}
        />
      </PropertyRow>
    </>
  );
});

// ── Numbers ──────────────────────────────────────────────────────────────────

function RoomPosition({ component: { id, kind, size }, placement }: PlaceProps<"absolute">) {
  const { pos } = placement;
  // A rack is set up by where it stands, all else by its middle.
  const foot = kind === "rack" ? size.h / 2 : 0;
  const unit = useFieldUnit();
  // The handler keeps its identity between renders, which the memoized rows rely on, and still has
  // to work with the latest position: after a drag, typing a depth must keep the x and z of the
  // drop.
  const { move } = useSteadyHandlers({
    move: (axis: keyof Vec3, value: number) =>
      setPlacement(id, {
        type: "absolute",
        pos: { ...pos, [axis]: axis === "z" ? value + foot : value },
      }),
  });
  return (
    <>
      <AxisRow axis="x" label={`X (${unit})`} value={pos.x} onMove={move} />
      <AxisRow axis="y" label="Y depth" value={pos.y} onMove={move} />
      {kind !== "person" && (
        <AxisRow
          axis="z"
          label={kind === "rack" ? "Z bottom (AFF)" : "Z (AFF)"}
          value={pos.z - foot}
          onMove={move}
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

/**
 * The numbers here are offsets from the carrier, not room coordinates, so they stay the same while
 * the carrier is dragged.
 */
function AttachmentFields({ component: { id }, placement }: PlaceProps<"relative">) {
  const { ref: carrierId, refAnchor, selfAnchor, offset } = placement;
  const { changeCarrier, change, move } = useSteadyHandlers({
    // Another carrier means another placement as a whole, worked out by attachedTo, and not just a
    // new id in the old one. If either component is no longer on the drawing, nothing changes.
    changeCarrier(newId: Id) {
      const components = activeComponents(editorStore.getState().scene);
      const [own, carrier] = [id, newId].map((ref) => components.find((c) => c.id === ref));
      if (own && carrier) setPlacement(id, attachedTo(carrier, own, components));
    },
    // Spreads the current placement first, so changing one anchor keeps the carrier, the other
    // anchor and the offset.
    change: (fields: Partial<Attachment>) => setPlacement(id, { ...placement, ...fields }),
    // Replaces a single axis; the other two are copied from the current offset.
    move: (axis: keyof Vec3, value: number) =>
      setPlacement(id, { ...placement, offset: { ...offset, [axis]: value } }),
  });
  return (
    <>
      <AttachmentEnds
        componentId={id}
        {...{ carrierId, refAnchor, selfAnchor }}
        onCarrier={changeCarrier}
        onChange={change}
      />
      {offsetRows.map(({ axis, label }) => (
        <AxisRow key={axis} {...{ axis, label }} value={offset[axis]} onMove={move} />
      ))}
    </>
  );
}

/**
 * Hands its axis back with the value, so one steady handler serves all rows. A separate arrow
 * function for each row in the parent would be new on every render and defeat the memo.
 */
const AxisRow = memo(function AxisRow({
  axis,
  label,
  value,
  onMove,
}: {
  axis: keyof Vec3;
  label: string;
  value: number;
  onMove: (axis: keyof Vec3, value: number) => void;
}) {
  return (
    <NumberRow label={label} value={value} parseFeet onCommit={(next) => onMove(axis, next)} />
  );
});
