/*
 * Edits the surroundings of the active elevation: its wall, ceiling, section cut and figures of
 * people. Each group reads its own part of the scene from the editor store and writes back through
 * store actions, so the groups don't depend on each other. The wall and the ceiling count as
 * present when their object exists, and switching them off sends null. The section cut has an
 * enabled flag instead, and its place and width are shown only while that flag is true.
 */
import { useRef } from "react";
import type { Wall } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import {
  CheckboxRow,
  PropertyRow,
  PropertySection,
  Select,
} from "../../../foundations/views/fields/propertyRows";
import { useEditor } from "../../../store/editorStore";
import { usualCeilingHeight } from "../../model/components/mounting";
import { sceneCut } from "../../model/render/sectionCut";
import { FigureToggle, NumberRow } from "./fieldPieces";

/** What stands behind and beside the equipment of an elevation: wall, ceiling, cut and people. */
export function SceneSettings() {
  // Used as the key of the ceiling fields, so that they are mounted anew for another elevation.
  // State held inside them, such as a half-typed height, can't carry over from one elevation to
  // the next.
  const elevationId = useEditor((state) => state.scene.activeWallElevationId);
  return (
    <>
      <WallFields />
      <CeilingFields key={elevationId} />
      <CutFields />
      <PropertySection>Figures</PropertySection>
      {personFigures.map((figure) => (
        <FigureToggle key={figure.partId} {...figure} />
      ))}
    </>
  );
}

/**
 * The part ids are matched exactly against the partId of person components in the scene. Changing
 * one here would leave figures already placed under the old id without a checkbox.
 */
const personFigures = [
  { partId: "person-male", label: "6 ft" },
  { partId: "person-female", label: "5 ft 7 in" },
];

/**
 * The values must be members of Wall["type"], since the choice made in the select is only cast to
 * that type and not checked when it runs.
 */
const wallTypes: readonly { value: Wall["type"]; label: string }[] = [
  { value: "stud", label: "Stud + drywall" },
  { value: "cmu", label: "CMU block" },
];

function WallFields() {
  const wall = useEditor((state) => state.scene.wall);
  const setWall = useEditor((state) => state.setWall);
  const setWallType = useEditor((state) => state.setWallType);
  // A wall that is switched off and on again is the same wall.
  const lastType = useRef<Wall["type"]>("stud");
  // Noted on each render that has a wall, so the ref still holds the last type once the wall is
  // gone. A "cmu" wall switched off and on is sent as "cmu" again; if no wall has been seen since
  // mounting, "stud" is sent.
  if (wall) lastType.current = wall.type;
  return (
    <>
      <PropertySection>Wall</PropertySection>
      <CheckboxRow
        label="Wall"
        checked={wall !== undefined}
        onChange={(isShown) => setWall(isShown ? { type: lastType.current } : null)}
      />
      {wall && (
        <PropertyRow label="Type">
          <Select
            label="Wall type"
            value={wall.type}
            options={wallTypes}
            onChange={(type) => setWallType(type as Wall["type"])}
          />
        </PropertyRow>
      )}
    </>
  );
}

/**
 * Each edit spreads the present ceiling first, so a new height keeps the dimension setting and the
 * other way round. Switching the ceiling on starts from the usual height, not from the height it
 * had before.
 */
function CeilingFields() {
  const ceiling = useEditor((state) => state.scene.ceiling);
  const setCeiling = useEditor((state) => state.setCeiling);
  return (
    <>
      <PropertySection>Ceiling</PropertySection>
      <CheckboxRow
        label="Ceiling"
        checked={ceiling !== undefined}
        onChange={(isShown) => setCeiling(isShown ? { height: usualCeilingHeight } : null)}
      />
      {ceiling && (
        <>
          <NumberRow
            label="Height"
            name="Ceiling height"
            value={ceiling.height}
            {...{ min: 1, step: 1 }}
            parseFeet
            onCommit={(height) => setCeiling({ ...ceiling, height })}
          />
          <CheckboxRow
            label="Dimension"
            checked={ceiling.showDim === true}
            onChange={(showDim) => setCeiling({ ...ceiling, showDim })}
          />
        </>
      )}
    </>
  );
}

function CutFields() {
  const cut = useEditor((state) => state.scene.cut);
  const setCut = useEditor((state) => state.setCut);
  // A scene without a cut, or with a cut that has no flag, counts as not enabled.
  const isEnabled = cut?.enabled === true;
  return (
    <>
      <PropertySection>Section cut</PropertySection>
      <CheckboxRow
        label="Enabled"
        checked={isEnabled}
        onChange={(enabled) => setCut({ enabled })}
      />
      {isEnabled && <CutPlace />}
    </>
  );
}

function CutPlace() {
  // The numbers shown are those sceneCut works out of the scene, not the raw fields of scene.cut.
  // Each edit sends just the field that changed, and "Full width" sends both as undefined so that
  // neither keeps a set value.
  const { x, width } = useEditor(useStableSelector(({ scene }) => sceneCut(scene)));
  const setCut = useEditor((state) => state.setCut);
  return (
    <>
      <NumberRow
        label="X"
        name="Section cut X"
        value={x}
        step={1}
        parseFeet
        onCommit={(next) => setCut({ x: next })}
      />
      <NumberRow
        label="Width"
        name="Section cut width"
        value={width}
        {...{ min: 1, step: 1 }}
        parseFeet
        onCommit={(next) => setCut({ width: next })}
      />
      <PropertyRow label="">
        <TextButton onClick={() => setCut({ x: undefined, width: undefined })}>
          Full width
        </TextButton>
      </PropertyRow>
    </>
  );
}
