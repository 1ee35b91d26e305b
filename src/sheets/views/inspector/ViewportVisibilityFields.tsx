/*
 * Lets the user choose, for one viewport, which of its components, labels and measurements are
 * drawn. The store knows which viewport is open for this and which items are selected, and the
 * fields follow from both. One selected item gets its own check boxes, several get the fields they
 * share, and items hidden here are listed below so that they can be brought back. Edits of a
 * single item are stored as an override under the viewport's and the component's id.
 */
import { mergeSharedFields } from "../../../foundations/model/editing/propertyFields";
import type {
  PhysicalView,
  SceneComponent,
  SheetViewport,
  ViewportDisplayOverride,
} from "../../../foundations/model/scene";
import { HelpButton, TextButton } from "../../../foundations/views/controls/buttons";
import { MultiSelectionFields } from "../../../foundations/views/fields/MultiSelectionFields";
import {
  CheckboxRow,
  PropertyHeading,
  PropertySection,
} from "../../../foundations/views/fields/propertyRows";
import { viewportItemTarget } from "../../../physical/model/components/componentFields";
import { componentDisplayLabel } from "../../../physical/model/components/componentLabel";
import {
  componentDimShown,
  componentLabelShown,
  componentShownInView,
  dimensionToggles,
  isViewToggleable,
} from "../../../physical/model/components/componentVisibility";
import { applySharedFieldEdit } from "../../../store/commands/sharedPropertyEdits";
import { useEditor, useSceneInWork } from "../../../store/editorStore";
import { viewportComponents } from "../../model/viewports/viewportContent";
import styles from "./SheetInspector.module.css";

/** Opens a viewport, so that its items can be shown and hidden one by one, and closes it again. */
export function ViewportVisibility({ viewport }: { viewport: SheetViewport }) {
  // The store keeps a single id, so at most one viewport is open at a time. The same comparison
  // decides whether the button enters or leaves, and whether the fields are there.
  const isOpen = useEditor((state) => state.editingViewportId === viewport.id);
  const enter = useEditor((state) => state.enterViewportVisibilityEdit);
  const exit = useEditor((state) => state.exitViewportVisibilityEdit);
  return (
    <>
      <div className={styles.buttons}>
        <TextButton
          id="viewportEditVisibilities"
          tone="caution"
          wide
          onClick={() => (isOpen ? exit() : enter(viewport.id))}
        >
          {isOpen ? "Done editing visibilities" : "Edit visibilities"}
        </TextButton>
      </div>
      {isOpen && <OpenViewport viewport={viewport} />}
    </>
  );
}

function OpenViewport({ viewport }: { viewport: SheetViewport }) {
  // A viewport may have no overrides at all. The empty default makes the lookups by component id
  // below give undefined instead of failing.
  const { id, view, displayOverrides = {} } = viewport;
  const scene = useSceneInWork((inWork) => inWork);
  const selectedIds = useEditor((state) => state.selectedIds);
  const override = useEditor((state) => state.setViewportDisplayOverride);
  const reset = useEditor((state) => state.resetViewportDisplayOverride);
  // Both lists below are filtered from this one, so a selected item that is not among this
  // viewport's components does not turn up in them.
  const components = viewportComponents(scene, viewport);
  // Keeps the order of the components, not the order in which they were selected.
  const selected = components.filter((component) => selectedIds.includes(component.id));
  // Just an explicit false counts: with overrides { a: { show: false }, b: { showLabel: false } }
  // the list holds a alone. An item without an override is not listed either. The Show button
  // writes undefined rather than true, which removes the choice instead of forcing the item on.
  const hidden = components.filter((component) => displayOverrides[component.id]?.show === false);
  // Splits the selection into three cases. None leaves first undefined, one fills first alone, and
  // more fill others too. With a, b and c selected, others is [b, c], but the shared fields get
  // all three through `selected`.
  const [first, ...others] = selected;
  return (
    <>
      <PropertySection>Viewport visibility</PropertySection>
      {!first && <p className={styles.note}>No item selected.</p>}
      {first && others.length === 0 && (
        <ViewportVisibilityFields
          component={first}
          view={view as PhysicalView}
          override={displayOverrides[first.id]}
          onChange={(patch) => override(id, first.id, patch)}
          onReset={() => reset(id, first.id)}
        />
      )}
      {others.length > 0 && <SharedVisibilityFields {...{ viewport, selected }} />}
      {hidden.length > 0 && (
        <div id="viewportHiddenItems">
          <PropertySection>Hidden in this viewport</PropertySection>
          {hidden.map((component) => (
            <div key={component.id} className={styles.hidden}>
              <span>{componentDisplayLabel(component)}</span>
              <TextButton
                label={`Show ${componentDisplayLabel(component)}`}
                onClick={() => override(id, component.id, { show: undefined })}
              >
                Show
              </TextButton>
            </div>
          ))}
        </div>
      )}
    </>
  );
}

function SharedVisibilityFields({
  viewport: { id, view, displayOverrides },
  selected,
}: {
  viewport: SheetViewport;
  selected: readonly SceneComponent[];
}) {
  // Each target joins a component with the view and its override in this viewport. The same
  // targets are merged into the shown fields and handed over with an edit, so what is read and
  // what is written concern the same items. The viewport id goes along with the edit.
  const targets = selected.map((component) =>
    viewportItemTarget(component, view as PhysicalView, displayOverrides?.[component.id]),
  );
  return (
    <MultiSelectionFields
      count={targets.length}
      fields={mergeSharedFields(targets)}
      onChange={(key, value) => applySharedFieldEdit(targets, { key, value }, { viewportId: id })}
      // All of them are check boxes.
      onDelta={() => {}}
    />
  );
}

/**
 * Each check box shows the effective state, worked out from the component and its override
 * together, while a change sends a patch with that one key. The label box depends on the component
 * being toggleable in views, and the measurements heading goes away when there is nothing to list
 * under it.
 */
function ViewportVisibilityFields({
  component,
  view,
  override,
  onChange,
  onReset,
}: {
  component: SceneComponent;
  view: PhysicalView;
  /**
   * Undefined means that nothing is overridden for this item, and the reset button is then left
   * out.
   */
  override: ViewportDisplayOverride | undefined;
  onChange: (patch: ViewportDisplayOverride) => void;
  onReset: () => void;
}) {
  // Plans draw no dimensions.
  const dimensions = view === "plan" ? [] : dimensionToggles(component);
  return (
    <div id="viewportVisibilityFields">
      <PropertyHeading end={<HelpButton topic="sheets#viewport-visibility" />}>
        {componentDisplayLabel(component)}
      </PropertyHeading>
      <CheckboxRow
        label="Show in this viewport"
        checked={componentShownInView(component, view, override)}
        onChange={(show) => onChange({ show })}
      />
      {isViewToggleable(component) && (
        <CheckboxRow
          label="Label"
          checked={componentLabelShown(component, override)}
          onChange={(showLabel) => onChange({ showLabel })}
        />
      )}
      {dimensions.length > 0 && <PropertySection>Measurements</PropertySection>}
      {dimensions.map(({ key, label }) => (
        <CheckboxRow
          key={key}
          label={label}
          checked={componentDimShown(component, key, override)}
          onChange={(isShown) => onChange({ [key]: isShown })}
        />
      ))}
      {override && <TextButton onClick={onReset}>Reset to model defaults</TextButton>}
    </div>
  );
}
