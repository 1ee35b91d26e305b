/*
 * Edits one conduit, which either joins two components or leaves one of them as a stub. The
 * presence of `to` decides between the two forms: a second end with a side to choose, or a stub
 * with a length or a free end point. The fields keep no copy of the conduit; they commit through
 * store actions by its id. Lengths follow the field unit around them, except the trade size, which
 * is fixed to feet and inches.
 */
import type { AnchorName, SceneConnection, Vec3 } from "../../../foundations/model/scene";
import { noteTextSize } from "../../../foundations/model/text/textSizes";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { LengthUnits, useFieldUnit } from "../../../foundations/views/fields/lengthUnits";
import {
  PropertyHeading,
  PropertyRow,
  PropertySection,
  Select,
} from "../../../foundations/views/fields/propertyRows";
import { TextSizeField } from "../../../foundations/views/markup/TextSizeField";
import { useEditor } from "../../../store/editorStore";
import { findComponent } from "../../../store/model/activeDrawing";
import { componentDisplayLabel } from "../../model/components/componentLabel";
import { anchorSideOptions } from "../../model/solver/boxGeometry";
import { defaultStubLength } from "../../model/solver/solveScene";
import { NumberRow } from "./fieldPieces";
import styles from "./inspector.module.css";

/** A conduit between two components, or a stub that leaves one of them. */
export function ConduitInspector({ conduit }: { conduit: SceneConnection }) {
  // A conduit that stores no trade size or text size shows these defaults. They are written to the
  // conduit only when the user commits a value.
  const { id, to, tradeSize = 1, textSize = noteTextSize, labelOffset } = conduit;
  const update = useEditor((state) => state.updateConnection);
  const setTextSize = useEditor((state) => state.setTextSize);
  const resetLabel = useEditor((state) => state.resetLabel);
  return (
    <>
      <PropertyHeading>{to ? "Conduit" : "Conduit stub"}</PropertyHeading>
      <ConnectionEndField conduit={conduit} end="from" />
      {to ? <ConnectionEndField conduit={conduit} end="to" /> : <StubEnd stub={conduit} />}
      <EndActions conduit={conduit} />
      {/* Conduits are sold by sizes in inches, which are names more than measures. */}
      <LengthUnits value="ftIn">
        <NumberRow
          label={'Trade size "'}
          value={tradeSize}
          parseFeet
          min={0}
          onCommit={(size) => update(id, { tradeSize: size })}
        />
      </LengthUnits>
      <TextSizeField
        value={textSize}
        onChange={(size) => setTextSize({ kind: "conduit", id }, size)}
      />
      {(labelOffset?.elevation || labelOffset?.section) && (
        <PropertyRow label="">
          <TextButton onClick={() => resetLabel({ kind: "conduit", id })}>
            Reset label position
          </TextButton>
        </PropertyRow>
      )}
    </>
  );
}

/**
 * Reads the unit from the surrounding fields, so it must be called in a component that stands
 * where its label does. `StubEnd` is outside the trade size's `LengthUnits`, and therefore gets
 * the general unit.
 */
function useLengthMark(): string {
  return useFieldUnit() === "mm" ? "mm" : '"';
}

/**
 * Shared by the row labels, the names of the side selects and the heading of a free end, so the
 * ends are called the same in all three.
 */
const endNames = { from: "End A", to: "End B" };

function ConnectionEndField({ conduit, end }: { conduit: SceneConnection; end: "from" | "to" }) {
  // `to` is optional in a connection, so the type needs a fallback. `ConduitInspector` draws the
  // "to" field only when `to` exists, so it isn't used there.
  const side = conduit[end] ?? conduit.from;
  // Falls back to the component's id when the component isn't found or its label is empty, so the
  // row still tells which end it is.
  const name = useEditor(({ scene }) => {
    const component = findComponent(scene, side.component);
    return (component && componentDisplayLabel(component)) || side.component;
  });
  const setAnchor = useEditor((state) => state.setConnectionAnchor);
  return (
    <PropertyRow label={endNames[end]} top>
      <span className={styles.name} title={name}>
        {name}
      </span>
      <Select
        label={`Side at ${endNames[end]}`}
        value={side.anchor}
        options={anchorSideOptions}
        onChange={(anchor) => setAnchor(conduit.id, end, anchor as AnchorName)}
      />
    </PropertyRow>
  );
}

/**
 * All three coordinates are stored in one point, and `axis` names the one that a row shows and
 * changes.
 */
const freeEndRows: readonly { axis: keyof Vec3; label: string }[] = [
  { axis: "x", label: "X" },
  { axis: "y", label: "Y depth" },
  { axis: "z", label: "Z (AFF)" },
];

function StubEnd({ stub: { id, toPoint, stubLength } }: { stub: SceneConnection }) {
  const update = useEditor((state) => state.updateConnection);
  const mark = useLengthMark();
  // A stub ends in one of two ways. Without a `toPoint` it has only a length, and the default is
  // shown until one is stored; with a `toPoint` the coordinates are edited and the length field is
  // gone.
  if (!toPoint) {
    return (
      <NumberRow
        label={`Stub length ${mark}`}
        value={stubLength ?? defaultStubLength}
        parseFeet
        min={1}
        onCommit={(length) => update(id, { stubLength: length })}
      />
    );
  }
  // Committing one coordinate writes a new point with the other two copied. From x 10, y 0, z 48,
  // typing 60 for Z stores x 10, y 0, z 60.
  return (
    <>
      <PropertySection>{endNames.to}</PropertySection>
      <p className={styles.note}>Free end ({mark === "mm" ? mark : "in"})</p>
      {freeEndRows.map(({ axis, label }) => (
        <NumberRow
          key={axis}
          label={label}
          value={toPoint[axis]}
          parseFeet
          onCommit={(value) => update(id, { toPoint: { ...toPoint, [axis]: value } })}
        />
      ))}
    </>
  );
}

function EndActions({ conduit: { id, to, fromOffset, toOffset } }: { conduit: SceneConnection }) {
  const swap = useEditor((state) => state.swapConnectionEnds);
  const clearOffset = useEditor((state) => state.clearConnectionEndOffset);
  // An offset on one end is enough to offer the reset, and `undefined` is the only value that
  // means the end is placed automatically.
  const isMoved = fromOffset !== undefined || toOffset !== undefined;
  // A stub with no moved end has neither button, so the empty row is left out. Swapping needs a
  // component at both ends and is therefore offered only with `to`.
  if (!to && !isMoved) return null;
  return (
    <PropertyRow label="">
      {to && <TextButton onClick={() => swap(id)}>Swap A ↔ B</TextButton>}
      {isMoved && (
        <TextButton
          onClick={() => {
            // The store action clears one end at a time, so resetting both takes two calls. Both
            // are made even when just one end was moved.
            clearOffset(id, "from");
            clearOffset(id, "to");
          }}
        >
          Reset A/B to auto
        </TextButton>
      )}
    </PropertyRow>
  );
}
