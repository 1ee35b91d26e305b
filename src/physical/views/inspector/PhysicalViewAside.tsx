/*
 * Draws the right panel beside a physical drawing and decides from the store what it contains. The
 * active view picks either the plan's head and background or the elevation's head, scene settings
 * and markers. Below them come the inspectors of the selection, whatever the view. Both parts read
 * the store through selectors that cut the state down to what the panel shows, so a change
 * elsewhere in the scene needn't draw it again. Names and scales typed here go straight back to
 * the store by the drawing's id.
 */
import { physicalViewOr } from "../../../foundations/model/canvas/viewKinds";
import type { VersionedDrawing } from "../../../foundations/model/editing/versions";
import type {
  Id,
  PlanDocument,
  SceneComponent,
  SceneConnection,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { CollapsibleSection } from "../../../foundations/views/controls/CollapsibleSection";
import { DrawingPanelHead } from "../../../foundations/views/controls/DrawingPanelHead";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import { PropertyRow } from "../../../foundations/views/fields/propertyRows";
import { ScalePicker } from "../../../foundations/views/fields/ScalePicker";
import { type EditorStore, useEditor } from "../../../store/editorStore";
import { activeComponents, findConnection } from "../../../store/model/activeDrawing";
import { ShownOnSheetsList } from "../../../store/views/ShownOnSheetsList";
import { useReadableState } from "../../../store/views/useReadableState";
import { activePlanDocument } from "../../model/plans/planDocuments";
import { powerWireSource } from "../../model/racks/rackPower";
import { documentDrawingScale } from "../../model/walls/drawingScales";
import { activeWallElevation } from "../../model/walls/wallElevations";
import { findShownWallTag } from "../../model/wallTags/wallTags";
import { PlanBackgroundPanel } from "../background/PlanBackgroundPanel";
import { ComponentInspector } from "./ComponentInspector";
import { ConduitInspector } from "./ConduitInspector";
import { ElevationVersionMenu, PlanVersionMenu } from "./DrawingVersions";
import { ComponentsMultiFields } from "./fieldPieces";
import styles from "./inspector.module.css";
import { SceneSettings } from "./SceneSettings";
import { WallTagInspector } from "./WallTagInspector";
import { WallTagSection } from "./WallTagSection";

/** The right panel of elevation, section and plan: the drawing in front, then what is selected. */
export function PhysicalViewAside() {
  const view = useEditor((state) => physicalViewOr(state.scene.view.active));
  // drawingHead builds a new object on every run, so it goes through useStableSelector. Handed to
  // useEditor directly, its result would look changed after every store update, and the panel
  // would be drawn again during a drag.
  const elevation = useEditor(
    useStableSelector(({ scene }: EditorStore) => drawingHead(activeWallElevation(scene))),
  );
  const plan = useEditor(
    useStableSelector(({ scene }: EditorStore) => drawingHead(activePlanDocument(scene))),
  );
  return (
    <>
      {view === "plan" ? (
        <>
          {plan && <PlanHead plan={plan} />}
          <PlanBackgroundPanel />
        </>
      ) : (
        <>
          {elevation && <ElevationHead elevation={elevation} view={view} />}
          <CollapsibleSection title="Scene" persistKey="ondrel.ui.right.scene.v2">
            <SceneSettings />
          </CollapsibleSection>
          {elevation && <WallTagSection elevation={elevation} view={view} />}
        </>
      )}
      <SelectedItems />
    </>
  );
}

/**
 * Holds just what the heads and version menus need. A field added here that changes during a drag
 * would bring back the redrawing that this type avoids.
 */
interface DrawingHead extends VersionedDrawing {
  name: string;
  /** Empty for plans */
  tag: string;
}

/** The drawing without what is drawn on it: a drag there leaves the panel as it is. */
function drawingHead(drawing: WallElevation | PlanDocument | null): DrawingHead | null {
  // Without an active drawing of this kind there is no head, and the panel leaves that part out.
  if (!drawing) return null;
  const { id, name, currentVersionId } = drawing;
  // Versions are cut down to id and label as well, since whatever else they hold would otherwise
  // count as a change of the head.
  const versions = drawing.versions.map(({ id, label }) => ({ id, label }));
  // Only wall elevations have a tag, so its presence tells the two kinds of drawing apart.
  return { id, name, tag: "tag" in drawing ? drawing.tag : "", versions, currentVersionId };
}

/** An elevation and its section are two views of one drawing. */
function ElevationHead({ elevation, view }: { elevation: DrawingHead; view: WallTag["viewKind"] }) {
  const { id, name } = elevation;
  const rename = useEditor((state) => state.renameWallElevation);
  // The scale is looked up by the elevation's id even when the section is in front, so both views
  // show and set the same one.
  const scale = useEditor(({ scene }) => documentDrawingScale(scene, { kind: "elevation", id }));
  const setScale = useEditor((state) => state.setWallElevationDrawingScale);
  // Names the view in front and, for the hint, the other one: in a section the field is "Section
  // name" and the hint reads "Shared with the elevation."
  const [nameLabel, twin] =
    view === "section" ? ["Section name", "elevation"] : ["Elevation name", "section"];
  return (
    <DrawingPanelHead nameLabel={nameLabel} name={name} onRename={(next) => rename(id, next)}>
      <PropertyRow label="Drawing scale" top>
        <ScalePicker
          scale={scale}
          showLabel={false}
          hint={`Shared with the ${twin}.`}
          onChange={(next) => setScale(id, next)}
        />
      </PropertyRow>
      <ElevationVersionMenu elevation={elevation} />
    </DrawingPanelHead>
  );
}

function PlanHead({ plan }: { plan: DrawingHead }) {
  const { id, name } = plan;
  const rename = useEditor((state) => state.renamePlanDocument);
  return (
    <DrawingPanelHead nameLabel="Plan name" name={name} onRename={(next) => rename(id, next)}>
      <PlanVersionMenu plan={plan} />
      <ShownOnSheetsList target={{ kind: "plan", id }} noun="plan" />
    </DrawingPanelHead>
  );
}

// ── The selection ────────────────────────────────────────────────────────────

interface ShownItems {
  /**
   * Null when the selected marker isn't among those shown.
   */
  wallTagId: Id | null;
  /** One component has an inspector of its own; of several, the shared properties are shown. */
  components: readonly SceneComponent[];
  /**
   * Never a power wire, and null while such wires are being drawn.
   */
  conduit: SceneConnection | null;
}

/**
 * A marker, components and a conduit each get a block of their own, and an empty selection draws
 * nothing.
 */
function SelectedItems() {
  const { wallTagId, components, conduit } = useReadableState(useStableSelector(shownItems));
  const [component, ...others] = components;
  // The single inspectors are keyed by id, so choosing another item mounts a new one, and no state
  // such as a half-typed value is carried over to it.
  return (
    <>
      {wallTagId && (
        <div className={styles.item}>
          <WallTagInspector key={wallTagId} tagId={wallTagId} />
        </div>
      )}
      {component && (
        <div className={styles.item}>
          {others.length > 0 ? (
            <ComponentsMultiFields components={components} />
          ) : (
            <ComponentInspector key={component.id} component={component} />
          )}
        </div>
      )}
      {conduit && (
        <div className={styles.item}>
          <ConduitInspector key={conduit.id} conduit={conduit} />
        </div>
      )}
    </>
  );
}

/**
 * Resolves the selected ids against the active drawing. The result is a new object each time,
 * which is why SelectedItems wraps this in useStableSelector.
 */
function shownItems(state: EditorStore): ShownItems {
  const { scene, selectedIds, selectedPlanWallTagId } = state;
  const wallTagId = findShownWallTag(scene, selectedPlanWallTagId)?.id ?? null;
  const components = activeComponents(scene);
  // Filtering the drawing's components, rather than mapping the ids, leaves out ids that aren't on
  // this drawing and keeps the drawing's order whatever the order of selection.
  const selected = components.filter(({ id }) => selectedIds.includes(id));
  const sourceId = powerWireSource(state);
  // Undefined when no wires are being drawn or the source isn't on the active drawing; the
  // ordinary selection counts then.
  const source = components.find(({ id }) => id === sourceId);
  // Presses on other items draw wires to them, and the wires are listed with the source.
  if (source) return { wallTagId, components: [source], conduit: null };
  // A connection is inspected only if it alone is selected. With none or several ids, the lookup
  // gets an empty id.
  const [onlyId = ""] = selectedIds.length === 1 ? selectedIds : [];
  const connection = findConnection(scene, onlyId);
  // Power wires are left out here, so selecting one shows no inspector.
  const conduit = connection && connection.kind !== "power" ? connection : null;
  return { wallTagId, components: selected, conduit };
}
