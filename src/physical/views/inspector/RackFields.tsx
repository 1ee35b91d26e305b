/*
 * Shows the inspector's fields for rack equipment: the size of a rack, the height and label lines
 * of a rack item, and its place in the power circuit. Components receive an item or its id as a
 * prop, and edits go to actions of the editor store rather than to local state. New values
 * therefore come back through the props and the store selectors. The power fields switch between
 * two states: while a power wire is being drawn, its source decides what the button does and the
 * list of existing wires is hidden.
 */
import type { Id, SceneComponent, SceneConnection } from "../../../foundations/model/scene";
import { displayUnits } from "../../../foundations/model/text/lengths";
import { TextButton } from "../../../foundations/views/controls/buttons";
import {
  PropertyRow,
  PropertySection,
  Select,
  TextInput,
} from "../../../foundations/views/fields/propertyRows";
import {
  rackSeriesOf,
  rackSeriesSpecs,
  rackUnitCount,
} from "../../../library/model/parts/rackCatalogue";
import { rackUnitChoices } from "../../../library/model/rackSizes";
import { libraryState } from "../../../library/services/libraryState";
import { useEditor } from "../../../store/editorStore";
import { rackItemKindLabel } from "../../../store/model/drawingPlaces";
import {
  rackDepthOptions,
  rackUnitOption,
  rackUnitsLabel,
} from "../../model/components/componentFields";
import { componentDisplayLabel } from "../../model/components/componentLabel";
import { fitLabelLines } from "../../model/racks/rackItems";
import { powerWireSource } from "../../model/racks/rackPower";
import styles from "./inspector.module.css";

/** Racks are made in fixed sizes: another size is another model of the same series. */
export function RackSizeFields({ rack }: { rack: SceneComponent }) {
  const setConfig = useEditor((state) => state.setRackConfig);
  const units = useEditor(({ scene }) => displayUnits(scene));
  const series = rackSeriesOf(rack);
  // The store hooks stand above this return because React needs the same hooks in the same order
  // on each render. A component without a rack series gets no size fields.
  if (!series) return null;
  const { label, ruOptions } = rackSeriesSpecs[series];
  // The present height is also sent along when only the depth is changed, so that choosing a depth
  // keeps the height. A change of height sends no depth, which leaves the depth to setRackConfig.
  const ru = rackUnitCount(rack);
  // With no depths to choose from, the whole depth row is left out. The chosen option is matched
  // as text against the rack's own size.d, so an option's value has to be that number written as a
  // string.
  const depths = rackDepthOptions(rack, units);
  const heightLabel = rackUnitsLabel(series);
  return (
    <>
      <PropertySection>{label}</PropertySection>
      <PropertyRow label={heightLabel}>
        <Select
          label={heightLabel}
          value={String(ru)}
          options={ruOptions.map(rackUnitOption)}
          onChange={(next) => setConfig(rack.id, Number(next))}
        />
      </PropertyRow>
      {depths.length > 0 && (
        <PropertyRow label="Depth">
          <Select
            label="Rack depth"
            value={String(rack.size.d)}
            options={depths}
            onChange={(depth) => setConfig(rack.id, ru, Number(depth))}
          />
        </PropertyRow>
      )}
    </>
  );
}

export function BlankPanelFields({ item }: { item: SceneComponent }) {
  const { id, labelLines } = item;
  // A missing count means one unit, and zero or less is raised to one: undefined gives 1, 0 gives
  // 1 and 3 stays 3. The height field and the fitting of the label lines both use this number, so
  // they agree.
  const ru = Math.max(1, item.ruCount ?? 1);
  const setHeight = useEditor((state) => state.setRackItemRuCount);
  const setLine = useEditor((state) => state.setRackItemLabelLine);
  // The library is read inside the selector, so the label is worked out from the library as it
  // stands when the selector runs, together with the scene of that moment.
  const kind = useEditor(({ scene }) => rackItemKindLabel(scene, item, libraryState()));
  return (
    <>
      <PropertySection>{kind}</PropertySection>
      <PropertyRow label="Height (RU)">
        <Select
          label="Height (RU)"
          value={String(ru)}
          options={rackUnitChoices.map(rackUnitOption)}
          onChange={(next) => setHeight(id, Number(next))}
        />
      </PropertyRow>
      <PropertySection>Label lines</PropertySection>
      {fitLabelLines(labelLines, ru).map((line, index) => {
        const name = `RU ${index + 1}`;
        return (
          <PropertyRow key={name} label={name}>
            <TextInput
              aria-label={name}
              value={line}
              onChange={(event) => setLine(id, index, event.target.value)}
              onKeyDown={(event) => event.key === "Enter" && event.currentTarget.blur()}
            />
          </PropertyRow>
        );
      })}
    </>
  );
}

// ── Power ────────────────────────────────────────────────────────────────────

export function RackPowerFields({ item: { id } }: { item: SceneComponent }) {
  // The id of the item a power wire is being drawn from, or null when none is. It is read once
  // here and handed down, so the button and the list follow the same state.
  const sourceId = useEditor(powerWireSource);
  return (
    <>
      <WireUpPowerButton itemId={id} sourceId={sourceId} />
      {!sourceId && <PowerCircuitList itemId={id} />}
    </>
  );
}

/**
 * One button with three states. With no source it starts a wire from this item; with this item as
 * the source it reads "Done" and finishes; with another item as the source it is disabled, so a
 * second wire can't be started before the first is finished.
 */
function WireUpPowerButton({ itemId, sourceId }: { itemId: Id; sourceId: Id | null }) {
  const start = useEditor((state) => state.startPowerWire);
  const finish = useEditor((state) => state.finishPowerWire);
  return (
    <>
      <PropertySection>Rack power</PropertySection>
      {sourceId === itemId ? (
        <TextButton wide active onClick={finish}>
          Done
        </TextButton>
      ) : (
        <TextButton wide disabled={sourceId !== null} onClick={() => start(itemId)}>
          Wire Up Power
        </TextButton>
      )}
    </>
  );
}

/**
 * Sorts the power wires that touch this item into those that feed it and those that branch from
 * it. Other kinds of connection are left out before either list is made.
 */
function PowerCircuitList({ itemId }: { itemId: Id }) {
  const connections = useEditor((state) => state.scene.connections);
  const wires = connections.filter(({ kind }) => kind === "power");
  // A wire may have no far end yet, hence the optional access: such a wire feeds no item.
  const feeds = wires.filter(({ to }) => to?.component === itemId);
  // Both conditions are needed: the wire has to start at this item and also name it as its power
  // source. A power wire that starts here but names another source is not listed.
  const branches = wires.filter(
    ({ powerSourceId, from }) => powerSourceId === itemId && from.component === itemId,
  );
  if (feeds.length + branches.length === 0) return null;
  return (
    <>
      <PropertySection>Power circuit</PropertySection>
      {feeds.map((wire) => (
        <div key={wire.id} className={styles.card}>
          <PowerWireLine wire={wire} otherId={wire.from.component} before="Fed from " />
        </div>
      ))}
      {branches.length > 0 && (
        <div className={styles.card}>
          <p className={styles.note}>Branches from this item:</p>
          {branches.map((wire) => (
            <PowerWireLine key={wire.id} wire={wire} otherId={wire.to?.component ?? ""} />
          ))}
        </div>
      )}
    </>
  );
}

/** One wire, told by what is at its other end. */
function PowerWireLine({
  wire,
  otherId,
  before,
}: {
  wire: SceneConnection;
  otherId: Id;
  /** Only in front of what feeds the item */
  before?: string;
}) {
  const remove = useEditor((state) => state.removeRackPowerBranch);
  const other = useEditor(({ scene }) => scene.components.find(({ id }) => id === otherId));
  // The id stands in when the component is no longer in the scene or its label comes out empty, so
  // the line and its button still have something to be called by.
  const name = (other && componentDisplayLabel(other)) || otherId;
  return (
    <div className={styles.line}>
      <span title={name}>
        {before}
        {name}
      </span>
      <TextButton
        label={before ? "Remove from power circuit" : `Remove ${name}`}
        onClick={() => remove(wire.id)}
      >
        {before ? "Remove from power circuit" : "Remove"}
      </TextButton>
    </div>
  );
}
