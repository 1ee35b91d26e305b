import { ownEntry } from "../../../foundations/model/files/unknownValues";
import { annotationShownInView, isAnnotation } from "../../../foundations/model/markup/annotation";
import type {
  ComponentKind,
  Id,
  SceneComponent,
  ViewKind,
  ViewportDisplayOverride,
} from "../../../foundations/model/scene";

/**
 * What a physical view shows of a component. The component's own flags hold for all views of its
 * kind; a sheet viewport may override them for its own picture.
 */

export type ViewOverrides = Readonly<Record<Id, ViewportDisplayOverride>>;

// ── Where a component is drawn ───────────────────────────────────────────────

export function isShownOnPlan(component: SceneComponent): boolean {
  return component.showOnPlan !== false;
}

export function isShownOnElevation(component: SceneComponent): boolean {
  return component.showOnElevation !== false;
}

/** A section shows what the elevation shows, until it gets a flag of its own. */
export function isShownOnSection(component: SceneComponent): boolean {
  return component.showOnSection ?? isShownOnElevation(component);
}

export function showsInView(component: SceneComponent, view: ViewKind): boolean {
  if (view === "plan") return isShownOnPlan(component);
  return view === "section" ? isShownOnSection(component) : isShownOnElevation(component);
}

/**
 * Which of the components of a drawing a view draws. Markup belongs to the view in which it was drawn:
 * what notes a section isn't on the elevation. What is mounted in a rack is hidden with it.
 */
export function drawnInView(
  components: readonly SceneComponent[],
  view: ViewKind,
): (component: SceneComponent) => boolean {
  const hiddenRacks = new Set(
    components.flatMap((component) =>
      component.kind === "rack" && !showsInView(component, view) ? component.id : [],
    ),
  );
  return (component) => {
    const { annotation, rackMount } = component;
    const isOfOtherView =
      isAnnotation(component) && annotation && !annotationShownInView(annotation, view);
    if (isOfOtherView || (rackMount && hiddenRacks.has(rackMount.rackId))) return false;
    return showsInView(component, view);
  };
}

/** Switches a component on elevations on or off; its sections stay as they are. */
export function showOnElevationPatch(
  component: SceneComponent,
  shown: boolean,
): Pick<SceneComponent, "showOnElevation" | "showOnSection"> {
  const sectionStays =
    component.showOnSection !== undefined || shown === isShownOnElevation(component);
  if (sectionStays) return { showOnElevation: shown };
  return { showOnElevation: shown, showOnSection: isShownOnSection(component) };
}

// ── Dimensions ───────────────────────────────────────────────────────────────

export type DimensionKey = "showCenterDim" | "showBottomDim" | "showRackHeightDim";

interface DimensionToggle {
  key: DimensionKey;
  label: string;
}

/** Boxes in the wall: they have one dimension, the height of their centre. */
const boxToggles: readonly DimensionToggle[] = [{ key: "showCenterDim", label: "Dimension" }];

const togglesByKind: Partial<Record<ComponentKind, readonly DimensionToggle[]>> = {
  display: [
    { key: "showCenterDim", label: "Center" },
    { key: "showBottomDim", label: "Bottom" },
  ],
  rack: [
    { key: "showBottomDim", label: "Bottom" },
    { key: "showRackHeightDim", label: "Rack height" },
  ],
  gang: boxToggles,
  outlet: boxToggles,
  junction: boxToggles,
};

/** The switches for the dimensions that elevations and sections draw of a component. */
export function dimensionToggles({ kind }: SceneComponent): readonly DimensionToggle[] {
  return togglesByKind[kind] ?? [];
}

/** Whether a backbox brings a power receptacle: only one that says so does. */
export function hasOutlet({ kind, hasPower }: SceneComponent): boolean {
  return kind === "backbox" && hasPower === true;
}

// ── With the override of a viewport ──────────────────────────────────────────

/** Rack items and markup have no label, and go with their rack or view. */
export function isViewToggleable(component: SceneComponent): boolean {
  return component.kind !== "rackItem" && !isAnnotation(component);
}

export function componentShownInView(
  component: SceneComponent,
  view: ViewKind,
  override?: ViewportDisplayOverride,
): boolean {
  return override?.show ?? showsInView(component, view);
}

export function componentLabelShown(
  component: SceneComponent,
  override?: ViewportDisplayOverride,
): boolean {
  return override?.showLabel ?? component.showLabel !== false;
}

export function componentDimShown(
  component: SceneComponent,
  key: DimensionKey,
  override?: ViewportDisplayOverride,
): boolean {
  return override?.[key] ?? component[key] ?? isDimShownUnlessHidden(component.kind, key);
}

/** Racks have their height on the rack itself, so theirs are drawn only on demand. */
function isDimShownUnlessHidden(kind: ComponentKind, key: DimensionKey): boolean {
  if (key === "showCenterDim") return true;
  return key === "showBottomDim" && kind === "display";
}

const dimensionKeys: readonly DimensionKey[] = [
  "showCenterDim",
  "showBottomDim",
  "showRackHeightDim",
];

/** The components as a viewport draws them; those without an override are the very same records. */
export function applyViewportOverrides(
  components: SceneComponent[],
  overrides: ViewOverrides | undefined,
  view: ViewKind,
): SceneComponent[] {
  if (!overrides || Object.keys(overrides).length === 0) return components;
  return components.map((component) => {
    const override = ownEntry(overrides, component.id);
    return override ? overriddenComponent(component, override, view) : component;
  });
}

const showFlagOfView = {
  plan: "showOnPlan",
  section: "showOnSection",
  elevation: "showOnElevation",
} as const;

function overriddenComponent(
  component: SceneComponent,
  override: ViewportDisplayOverride,
  view: ViewKind,
): SceneComponent {
  const shown = { ...component };
  if (override.show !== undefined) {
    shown[showFlagOfView[view === "plan" || view === "section" ? view : "elevation"]] =
      override.show;
  }
  for (const key of ["showLabel", ...dimensionKeys] as const) {
    if (override[key] !== undefined) shown[key] = override[key];
  }
  return shown;
}

/** Equal for overrides that draw the same picture, whatever the order they were made in. */
export function viewOverridesKey(overrides: ViewOverrides | undefined): string {
  const ids = Object.keys(overrides ?? {}).sort();
  if (!overrides || ids.length === 0) return "";
  return JSON.stringify(
    ids.map((id) => {
      const override = overrides[id];
      const dims = dimensionKeys.map((key) => override?.[key] ?? null);
      return [id, override?.show ?? null, override?.showLabel ?? null, ...dims];
    }),
  );
}
