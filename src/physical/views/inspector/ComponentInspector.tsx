/*
 * Shows and edits the properties of one selected component, and hands markup and measurements over
 * to their own inspectors. Equipment is drawn from two copies of the same component: the live one
 * feeds the height note and the placement fields, while a settled one, which keeps its identity
 * during a drag, feeds the memoized groups. Edits go straight to store actions by component id,
 * and the changed component comes back through the props. Which groups and rows appear depends on
 * the component's kind and on what it already holds.
 */
import { memo, useRef } from "react";
import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type { Scene, SceneComponent, Size } from "../../../foundations/model/scene";
import { displayUnits, formatWholeInches } from "../../../foundations/model/text/lengths";
import { HelpButton, TextButton } from "../../../foundations/views/controls/buttons";
import { ColorField } from "../../../foundations/views/fields/ColorField";
import {
  CheckBox,
  CheckboxRow,
  DraftTextInput,
  GeometryRow,
  PropertyRow,
  PropertySection,
  Select,
} from "../../../foundations/views/fields/propertyRows";
import { TextSizeField } from "../../../foundations/views/markup/TextSizeField";
import { normalizeRole } from "../../../library/model/deviceRoles";
import { useEditor } from "../../../store/editorStore";
import { activeComponents } from "../../../store/model/activeDrawing";
import { useReadableState } from "../../../store/views/useReadableState";
import { fixedSides, roleOptions } from "../../model/components/componentFields";
import {
  componentDisplayLabel,
  componentHeading,
  componentTextSize,
} from "../../model/components/componentLabel";
import {
  componentDimShown,
  componentLabelShown,
  dimensionToggles,
  hasOutlet,
  isShownOnElevation,
  isShownOnPlan,
  isShownOnSection,
  showOnElevationPatch,
} from "../../model/components/componentVisibility";
import { isAnnotationModule } from "../../model/components/drawingModules";
import { itemOnPlan } from "../../model/components/itemOnPlan";
import { defaultMounting, isSurfaceMounted } from "../../model/components/mounting";
import {
  clampOpacity,
  figureFillColor,
  figureStrokeColor,
  normalizeFigureType,
} from "../../model/components/personFigures";
import { FigureTypeSelect, InspectorNumberField, PortraitCheck } from "./fieldPieces";
import styles from "./inspector.module.css";
import { MarkupInspector } from "./MarkupInspector";
import { MeasurementInspector } from "./MeasurementInspector";
import { ItemHeading, PlaceActions } from "./PlaceActions";
import { centerOf, PlacementFields } from "./PlacementFields";
import { BlankPanelFields, RackPowerFields, RackSizeFields } from "./RackFields";
import { SaveToLibraryButton } from "./SaveToLibraryButton";

interface FieldsProps {
  /**
   * Inside `LookFields` and `LastButtons` this is the settled copy, whose placement can be older
   * than the real one. A field that shows or edits the place has to get the live component
   * instead, as `PlacementFields` does.
   */
  component: SceneComponent;
}

/** The properties of the one selected item: equipment, markup or a measurement. */
export function ComponentInspector({ component }: FieldsProps) {
  // Also passed to the markup and measurement inspectors. Both are memoized, so dragging such an
  // item leaves them as they are.
  const settled = useSettledComponent(component);
  const { annotation } = settled;
  // Both tests have to pass before the item counts as markup. A component that carries annotation
  // data but fails `isAnnotation` is still shown as equipment.
  if (!annotation || !isAnnotation(settled)) {
    return <EquipmentInspector component={component} settled={settled} />;
  }
  // A measurement is an annotation with a `measure`, so this is tested before falling back to
  // general markup. The key on the markup inspector mounts it afresh for another item, so no field
  // state is carried from one item to the next.
  return annotation.measure ? (
    <MeasurementInspector item={settled} annotation={annotation} measure={annotation.measure} />
  ) : (
    <MarkupInspector key={settled.id} item={settled} annotation={annotation} />
  );
}

/**
 * The component as it was when something other than its place last changed. A drag changes nothing
 * else, and leaves alone all fields that tell nothing of the place.
 */
function useSettledComponent(component: SceneComponent): SceneComponent {
  // A ref rather than state: replacing it during render needs no second render, and the new value
  // is returned from the same call.
  const settled = useRef(component);
  const { placement } = component;
  // The current placement is put into the old copy before comparing, so a difference in placement
  // alone never counts. If x goes from 10 to 12 and nothing else changes, the trees match and the
  // old object is returned, still with x at 10. If the label changes too, the live component
  // replaces it, placement included. Selecting another component also replaces it, because the ids
  // differ.
  if (!isSameTree({ ...settled.current, placement }, component)) settled.current = component;
  return settled.current;
}

/**
 * Takes both copies on purpose. Giving `component` to the memoized groups would render them at
 * each step of a drag, and giving `settled` to the placement fields would leave them showing the
 * old place.
 */
function EquipmentInspector({ component, settled }: FieldsProps & { settled: SceneComponent }) {
  const { id, kind } = component;
  // Worked out from the live component, so the height follows a drag while the heading and the
  // memoized groups stay still.
  const note = useReadableState(({ scene }) => heightNote(component, scene));
  return (
    <>
      <ItemHeading componentId={id}>{componentHeading(settled)}</ItemHeading>
      <PlaceActions componentId={id} note={note} />
      <LookFields component={settled} />
      {kind !== "rackItem" && <PlacementFields component={component} />}
      <LastButtons component={settled} />
    </>
  );
}

/**
 * `memo` compares props by reference, which works here because `settled` is the same object until
 * something other than the place changes. Store subscriptions inside the fields still render them
 * when their own selected values change.
 */
const LookFields = memo(function LookFields({ component }: FieldsProps) {
  // A rack item gets the product and kind fields only. Its label, visibility, rotation and size
  // rows are left out here, and its placement fields in `EquipmentInspector`.
  const { kind } = component;
  return (
    <>
      <ProductFields component={component} />
      {kind === "person" && <FigureFields component={component} />}
      {kind !== "rackItem" && (
        <>
          <LabelFields component={component} />
          <VisibilityFields component={component} />
          <RotationRow component={component} />
          <SizeFields component={component} />
        </>
      )}
      <KindFields component={component} />
    </>
  );
});

/**
 * Kept apart from `LookFields` because the placement fields stand between the two groups and have
 * to render with the live component.
 */
const LastButtons = memo(function LastButtons({ component }: FieldsProps) {
  return (
    <>
      <ResetLabelButtons component={component} />
      <SaveToLibraryButton component={component} />
    </>
  );
});

/** Installers look for this number first. */
function heightNote(component: SceneComponent, scene: Scene): string | null {
  // The reference point depends on the kind: a person gets the height of the figure, a rack its
  // bottom edge, and other equipment its center. The result is null when there is no such number
  // to give.
  const { kind, placement, size } = component;
  const units = displayUnits(scene);
  if (kind !== "rack" && kind !== "person") {
    // The center is resolved against the active components rather than read from the placement, so
    // it doesn't require an absolute placement. Without a center there is no note.
    const centerZ = centerOf(component, activeComponents(scene))?.z;
    return centerZ === undefined ? null : `Center ${formatWholeInches(centerZ, units)} AFF`;
  }
  // Reached by racks and people only. The bottom of a rack needs an absolute position, and the
  // same test leaves out the note for a person placed in another way.
  if (placement.type !== "absolute") return null;
  // `pos.z` is the middle of the rack's height, so half the height is taken off to reach the
  // bottom. With z at 50 and a height of 80 the bottom is at 10.
  return kind === "person"
    ? `Height ${formatWholeInches(size.h, units)}`
    : `Bottom ${formatWholeInches(placement.pos.z - size.h / 2, units)} AFF`;
}

// ── What it is ───────────────────────────────────────────────────────────────

function ProductFields({ component }: FieldsProps) {
  const { id, make = "", model = "", role } = component;
  const update = useEditor((state) => state.updateComponent);
  // The icon's role is set through its own store action, not through the general component update
  // that the text fields use.
  const setRole = useEditor((state) => state.setDrawingModuleRole);
  return (
    <>
      <PropertyRow label="Manufacturer">
        <DraftTextInput
          aria-label="Manufacturer"
          value={make}
          onCommit={(text) => update(id, { make: text.trim() })}
        />
      </PropertyRow>
      <PropertyRow label="Part #">
        <DraftTextInput
          aria-label="Part #"
          value={model}
          onCommit={(text) => update(id, { model: text.trim() })}
        />
      </PropertyRow>
      {isAnnotationModule(component) && (
        <PropertyRow label="Icon">
          <Select
            label="Icon"
            value={normalizeRole(role) ?? ""}
            options={roleOptions}
            onChange={(next) => setRole(id, next)}
          />
        </PropertyRow>
      )}
    </>
  );
}

function FigureFields({ component }: FieldsProps) {
  const { id, figureFill, figureFillOpacity, figureStroke, figureStrokeOpacity } = component;
  const update = useEditor((state) => state.updateComponent);
  // The normalized type decides which colors apply: an outline has no fill, a silhouette has no
  // line, and other types show both. A hidden color isn't cleared, so it is there again when the
  // type is changed back.
  const type = normalizeFigureType(component.figureType);
  return (
    <>
      <PropertyRow label="Type">
        <FigureTypeSelect value={type} onChange={(figureType) => update(id, { figureType })} />
      </PropertyRow>
      {type !== "outline" && (
        <ColorField
          label="Fill"
          color={figureFillColor(figureFill)}
          alpha={clampOpacity(figureFillOpacity)}
          onChange={(color, alpha) => update(id, { figureFill: color, figureFillOpacity: alpha })}
        />
      )}
      {type !== "silhouette" && (
        <ColorField
          label="Line"
          color={figureStrokeColor(figureStroke)}
          alpha={clampOpacity(figureStrokeOpacity)}
          onChange={(color, alpha) =>
            update(id, { figureStroke: color, figureStrokeOpacity: alpha })
          }
        />
      )}
    </>
  );
}

// ── How drawings show it ─────────────────────────────────────────────────────

function LabelFields({ component }: FieldsProps) {
  const { id } = component;
  const update = useEditor((state) => state.updateComponent);
  const setTextSize = useEditor((state) => state.setTextSize);
  // Selected from the scene together with the component, so the field shows the size that applies
  // even if it isn't taken from the component itself.
  const textSize = useEditor((state) => componentTextSize(state.scene, component));
  return (
    <>
      <PropertyRow label="Label">
        <CheckBox
          id="itemLabelVisible"
          label="Label visibility"
          checked={componentLabelShown(component)}
          onChange={(showLabel) => update(id, { showLabel })}
        />
        <DraftTextInput
          className={styles.beside}
          aria-label="Label"
          value={componentDisplayLabel(component)}
          onCommit={(label) => update(id, { label })}
        />
        <HelpButton topic="elevations-and-sections#item-label" />
      </PropertyRow>
      <TextSizeField
        value={textSize}
        onChange={(size) => setTextSize({ kind: "component", id }, size)}
      />
    </>
  );
}

function VisibilityFields({ component }: FieldsProps) {
  const { id } = component;
  // The plan and section boxes write one field each. The elevation box asks `showOnElevationPatch`
  // for its changes, since what has to be written there depends on the component as it is now.
  const update = useEditor((state) => state.updateComponent);
  return (
    <>
      <PropertySection end={<HelpButton topic="elevations-and-sections#item-visibility" />}>
        Visibility
      </PropertySection>
      <CheckboxRow
        id="itemShowOnPlan"
        label="On plan"
        checked={isShownOnPlan(component)}
        onChange={(showOnPlan) => update(id, { showOnPlan })}
      />
      <CheckboxRow
        id="itemShowOnElevation"
        label="On elevation"
        checked={isShownOnElevation(component)}
        onChange={(isShown) => update(id, showOnElevationPatch(component, isShown))}
      />
      <CheckboxRow
        id="itemShowOnSection"
        label="On section"
        checked={isShownOnSection(component)}
        onChange={(showOnSection) => update(id, { showOnSection })}
      />
    </>
  );
}

/** Only where the component stands on a plan too */
function RotationRow({ component }: FieldsProps) {
  const { id } = component;
  const rotate = useEditor((state) => state.setComponentRotation);
  // Gives undefined when the component has no item on a plan, and 0 when it has one without a
  // stored rotation. The two must stay apart, because only the first hides the row.
  const rotationDeg = useEditor(({ scene }) => {
    const onPlan = itemOnPlan(scene, component);
    return onPlan && (onPlan.rotationDeg ?? 0);
  });
  // Compared with undefined and not tested for truth, or an unrotated item would lose its rotation
  // field. The field shows one decimal: 33.333 becomes 333.33, then 333, then 33.3. Only the shown
  // value is rounded; the stored angle changes on a commit or a reset.
  if (rotationDeg === undefined) return null;
  return (
    <PropertyRow label="Plan rotation">
      <InspectorNumberField
        name="Plan rotation"
        value={Math.round(rotationDeg * 10) / 10}
        {...{ min: -360, max: 360 }}
        onCommit={(degrees) => rotate(id, degrees)}
      />
      °
      <TextButton label="Reset plan rotation" onClick={() => rotate(id, 0)}>
        Reset
      </TextButton>
    </PropertyRow>
  );
}

/**
 * One inner list is one row of the form, so width and height stand side by side and depth stands
 * alone. The first side of a row is its React key, so rows must not be empty or begin with the
 * same side.
 */
const sides: readonly { letter: string; name: string; side: keyof Size }[][] = [
  [
    { letter: "W", name: "Width", side: "w" },
    { letter: "H", name: "Height", side: "h" },
  ],
  [{ letter: "D", name: "Depth", side: "d" }],
];

function SizeFields({ component }: FieldsProps) {
  // A commit replaces the whole size, with the other two sides copied from this one. From w 10, h
  // 5, d 2, typing 8 as the height stores w 10, h 8, d 2.
  const { id, kind, size } = component;
  const update = useEditor((state) => state.updateComponent);
  // A side in this list can't be typed. For a rack, `disabled` is then a text that gives the
  // reason; for other kinds it is plain `true`.
  const fixed = fixedSides(component);
  return (
    <>
      <PropertySection>Size</PropertySection>
      {sides.map((row) => (
        <GeometryRow
          key={row[0]?.side}
          pairs={row.map(({ letter, name, side }) => ({
            letter,
            control: (
              <InspectorNumberField
                name={name}
                value={size[side]}
                parseFeet
                min={0.1}
                disabled={fixed.includes(side) && (kind !== "rack" || "From the rack's model")}
                onCommit={(length) => update(id, { size: { ...size, [side]: length } })}
              />
            ),
          }))}
        />
      ))}
    </>
  );
}

/** What only some kinds of equipment have */
function KindFields({ component }: FieldsProps) {
  const { id, kind, portrait = false } = component;
  const update = useEditor((state) => state.updateComponent);
  // Only kinds that are recessed by default offer this choice. Clearing the box stores "recessed"
  // explicitly through the same action.
  const setMounting = useEditor((state) => state.setComponentMounting);
  // The heading is drawn only for two or more toggles, so a single one stands without it and an
  // empty list draws nothing. Each `key` is also the name of the component field that its checkbox
  // writes.
  const dimensions = dimensionToggles(component);
  return (
    <>
      {defaultMounting(kind) === "recessed" && (
        <CheckboxRow
          label="Surface"
          checked={isSurfaceMounted(component)}
          onChange={(onSurface) => setMounting(id, onSurface ? "surface" : "recessed")}
        />
      )}
      {kind === "rack" && <RackSizeFields rack={component} />}
      {dimensions.length > 1 && <PropertySection>Dimensions</PropertySection>}
      {dimensions.map(({ key, label }) => (
        <CheckboxRow
          key={key}
          label={label}
          checked={componentDimShown(component, key)}
          onChange={(isShown) => update(id, { [key]: isShown })}
        />
      ))}
      {kind === "backbox" && (
        <CheckboxRow
          label="Power"
          checked={hasOutlet(component)}
          onChange={(hasPower) => update(id, { hasPower })}
        />
      )}
      {(kind === "display" || kind === "touchPanel") && <PortraitCheck {...{ id, portrait }} />}
      {kind === "rackItem" && (
        <>
          <BlankPanelFields item={component} />
          <RackPowerFields item={component} />
        </>
      )}
    </>
  );
}

function ResetLabelButtons({ component }: FieldsProps) {
  const { id, labelOffset, outletLabelOffset } = component;
  const reset = useEditor((state) => state.resetLabel);
  // An offset in either the elevation or the section counts as moved. The same test serves the
  // item's own label and the label of its outlet.
  const isMoved = (offsets: typeof labelOffset) => Boolean(offsets?.elevation ?? offsets?.section);
  // An outlet label offset can remain on a component whose power is switched off. It is ignored
  // then, as there is no outlet whose label could be put back.
  const isOutletMoved = hasOutlet(component) && isMoved(outletLabelOffset);
  // Without this the row would be drawn with no buttons in it. The reset of the outlet label names
  // `label: "outlet"`, while the item's own label is reset without a `label`.
  if (!isMoved(labelOffset) && !isOutletMoved) return null;
  return (
    <PropertyRow label="">
      {isMoved(labelOffset) && (
        <TextButton onClick={() => reset({ kind: "component", id })}>
          Reset label position
        </TextButton>
      )}
      {isOutletMoved && (
        <TextButton onClick={() => reset({ kind: "component", id, label: "outlet" })}>
          Reset outlet label position
        </TextButton>
      )}
    </PropertyRow>
  );
}
