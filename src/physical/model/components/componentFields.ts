/*
 * Describes the editable properties of a component: which fields a panel shows and what each one
 * reads. A target pairs a list of fields with a read function, and the kind of component decides
 * which target is built: one for ordinary components, one for measurements, one for other markup.
 * Fields in several targets merge by key, so the same key must mean the same property, and
 * properties that only look alike have different keys. A sheet viewport has a target of its own,
 * whose keys are turned into an override of what that viewport shows.
 */
import {
  lineEndStyles,
  measureColor,
  measureStrokeWidth,
} from "../../../foundations/model/drawing/measurement";
import {
  checkField,
  colorAlphaValue,
  colorField,
  type FieldValue,
  numberField,
  type PropertyField,
  type PropertyTarget,
  type SelectOption,
  selectField,
  textField,
} from "../../../foundations/model/editing/propertyFields";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import { measureLineStyles } from "../../../foundations/model/markup/annotationTools";
import { annotationTarget, textSizeField } from "../../../foundations/model/markup/markupFields";
import type {
  PhysicalView,
  Scene,
  SceneComponent,
  Size,
  ViewportDisplayOverride,
} from "../../../foundations/model/scene";
import {
  type DisplayUnits,
  displayUnits,
  unitOptions,
} from "../../../foundations/model/text/lengths";
import { noteTextSize } from "../../../foundations/model/text/textSizes";
import { deviceRolesByLabel, normalizeRole } from "../../../library/model/deviceRoles";
import {
  depthsForRu,
  formatRackDepth,
  isSectionalSeries,
  type RackSeries,
  rackSeriesOf,
  rackSeriesSpecs,
  rackUnitCount,
} from "../../../library/model/parts/rackCatalogue";
import { clampRackUnits, rackUnitChoices } from "../../../library/model/rackSizes";
import { componentTextSize } from "./componentLabel";
import {
  componentDimShown,
  componentLabelShown,
  componentShownInView,
  type DimensionKey,
  dimensionToggles,
  hasOutlet,
  isShownOnElevation,
  isShownOnPlan,
  isShownOnSection,
  isViewToggleable,
} from "./componentVisibility";
import { drawnSides, isAnnotationModule } from "./drawingModules";
import { itemOnPlan } from "./itemOnPlan";
import { defaultMounting, isSurfaceMounted } from "./mounting";
import {
  clampOpacity,
  figureFillColor,
  figureStrokeColor,
  figureTypeOptions,
  normalizeFigureType,
} from "./personFigures";

/**
 * The properties of a component for the panel that edits several items at once. Fields with the
 * same key are the same property, whatever kind of item has them.
 */
export function physicalItemTarget(component: SceneComponent, scene: Scene): PropertyTarget {
  const { id, annotation, textSize } = component;
  if (!annotation || !isAnnotation(component)) return componentTarget(component, scene);
  if (annotation.measure) return measureTarget(component, scene);
  // The physical views keep the text size on the component.
  const ownSize = textSize !== undefined && { textSize };
  return annotationTarget("component-mark", { ...annotation, id, ...ownSize });
}

function componentTarget(component: SceneComponent, scene: Scene): PropertyTarget {
  return {
    id: component.id,
    kind: "component",
    fields: componentFields(component, scene),
    // Reads when asked, not when the target is made, so a target kept during an edit shows what
    // was written to the component since.
    read: (key) => readComponentField(component, scene, key),
  };
}

// ── Components ───────────────────────────────────────────────────────────────

function componentFields(component: SceneComponent, scene: Scene): PropertyField[] {
  const { kind } = component;
  const isRackItem = kind === "rackItem";
  return [
    textField("make", "Manufacturer"),
    textField("model", "Part #"),
    ...(isRackItem ? [] : commonFields(component, itemOnPlan(scene, component) !== undefined)),
    ...kindFields(component, displayUnits(scene)),
    ...(isAnnotationModule(component) ? [selectField("icon", "Icon", roleOptions)] : []),
    ...(kind === "person" ? figureFields(component) : []),
  ];
}

/**
 * A drawing gives two sides of its component, and the model of a rack all: typed ones would tear it
 * apart.
 */
export function fixedSides(component: SceneComponent): readonly (keyof Size)[] {
  // A rack counts as fixed only when its series is known. Without one its sides depend on
  // drawnSides, like those of other kinds.
  if (component.kind === "rack" && rackSeriesOf(component)) return ["w", "h", "d"];
  return drawnSides(component);
}

/** Inches. Nothing in a room is longer, and a drawing of it would never end. */
export const LONGEST = 9999;

/**
 * Shared by all three sides. The range starts at 0.1, since a side of zero would leave nothing to
 * draw.
 */
const sizeRange = { min: 0.1, max: LONGEST, step: 0.1, parseFeet: true };
/**
 * Keeps each field beside the side that it edits, so that commonFields can leave out the fixed
 * sides by name.
 */
const sizeFields: readonly { side: keyof Size; field: PropertyField }[] = [
  { side: "w", field: numberField("sizeW", "Width", sizeRange) },
  { side: "h", field: numberField("sizeH", "Height", sizeRange) },
  { side: "d", field: numberField("sizeD", "Depth", sizeRange) },
];

/**
 * Fields that depend on the component are spread in as lists, empty where they don't apply. The
 * plan rotation needs an item on the plan to turn, and "Surface" is offered only for kinds that
 * are recessed by default.
 */
function commonFields(component: SceneComponent, isOnPlan: boolean): PropertyField[] {
  const fixed = fixedSides(component);
  const isInWall = defaultMounting(component.kind) === "recessed";
  return [
    textField("label", "Label", true),
    checkField("showLabel", "Show label"),
    textSizeField,
    checkField("showOnPlan", "On plan"),
    checkField("showOnElevation", "On elevation"),
    checkField("showOnSection", "On section"),
    ...(isOnPlan
      ? [numberField("planRotation", "Plan rotation", { min: -360, max: 360, step: 0.1 })]
      : []),
    ...sizeFields.flatMap(({ side, field }) => (fixed.includes(side) ? [] : field)),
    ...(isInWall ? [checkField("surface", "Surface")] : []),
  ];
}

function kindFields(component: SceneComponent, units: DisplayUnits): PropertyField[] {
  const portrait = checkField("portrait", "Portrait");
  // Each kind is named and there is no default. A kind added to the type then shows up in strict
  // checking as a path without a return, instead of silently having no fields.
  switch (component.kind) {
    case "display":
      return [
        checkField("showCenterDim", "Center"),
        checkField("showBottomDim", "Bottom"),
        portrait,
      ];
    case "touchPanel":
      return [portrait];
    case "gang":
    case "outlet":
    case "junction":
      // Reads and writes the same flag as a display's "Center", under another key, so that the two
      // don't merge into one field when both kinds are selected.
      return [checkField("dimension", "Dimension")];
    case "backbox":
      return [checkField("hasPower", "Power")];
    case "rack":
      return rackFields(component, units);
    case "rackItem":
      return [selectField("rackItemRu", "Height (RU)", rackUnitChoices.map(rackUnitOption))];
    case "mount":
    case "ceiling":
    case "person":
    case "generic":
    case "annotation":
      return [];
  }
}

function rackFields(rack: SceneComponent, units: DisplayUnits): PropertyField[] {
  // Their keys differ from that of a display's bottom dimension, although rackBottom ends in the
  // same flag.
  const fields = [checkField("rackBottom", "Bottom"), checkField("rackHeight", "Rack height")];
  const series = rackSeriesOf(rack);
  // Unit counts and depths come from the series, so a rack without a known one keeps just the two
  // dimension switches.
  if (!series) return fields;
  fields.push(
    selectField(
      "rackRu",
      rackUnitsLabel(series),
      rackSeriesSpecs[series].ruOptions.map(rackUnitOption),
    ),
  );
  const depths = rackDepthOptions(rack, units);
  if (depths.length > 0) fields.push(selectField("rackDepth", "Depth", depths));
  return fields;
}

/** The depths in which the rack is made; none when it has the only one. */
export function rackDepthOptions(rack: SceneComponent, units: DisplayUnits): SelectOption[] {
  const series = rackSeriesOf(rack);
  const depths = series ? depthsForRu(series, rackUnitCount(rack)) : [];
  // Also true for an empty list, so no series and no choice end alike. With 27, 32 and 38 on offer
  // a rack of depth 27 gets all three; with 27 alone it gets none.
  if (depths.every((depth) => depth === rack.size.d)) return [];
  return depths.map((depth) => {
    // The value is the bare number as text, just as rackDepth is read, so the select can find the
    // present depth whatever units the label uses.
    return { value: String(depth), label: `${formatRackDepth(depth, units)} deep` };
  });
}

/** Of a sectional rack only the centre zone varies. */
export function rackUnitsLabel(series: RackSeries): string {
  return isSectionalSeries(series) ? "Center rack units (RU)" : "Rack units (RU)";
}

/**
 * For 25 units the value is "25" and the label "25 RU". Values are texts here, and
 * writeComponentField turns them back into numbers.
 */
export function rackUnitOption(ru: number): SelectOption {
  return { value: String(ru), label: `${ru} RU` };
}

/**
 * The values are role ids, the same form in which the icon field is read.
 */
export const roleOptions: readonly SelectOption[] = deviceRolesByLabel.map(({ id, label }) => ({
  value: id,
  label,
}));

function figureFields({ figureType }: SceneComponent): PropertyField[] {
  // The type is normalised first, so that a missing one also yields fields. An outline has no fill
  // and a silhouette no line; other types offer both colours.
  const type = normalizeFigureType(figureType);
  return [
    selectField("figureType", "Type", figureTypeOptions),
    ...(type === "outline" ? [] : [colorField("figureFill", "Fill")]),
    ...(type === "silhouette" ? [] : [colorField("figureStroke", "Line")]),
  ];
}

/** What a field shows; null for a key that components don't have. */
function readComponentField(component: SceneComponent, scene: Scene, key: string): FieldValue {
  const { size } = component;
  switch (key) {
    case "make":
    case "model":
    case "label":
      return component[key] ?? "";
    case "showLabel":
      return componentLabelShown(component);
    case "textSize":
      // Needs the scene, because a component without a size of its own takes one that depends on
      // its surroundings.
      return componentTextSize(scene, component);
    case "showOnPlan":
      return isShownOnPlan(component);
    case "showOnElevation":
      return isShownOnElevation(component);
    case "showOnSection":
      return isShownOnSection(component);
    case "planRotation":
      // Rounded to a tenth, the step of the field: 33.333 shows as 33.3. Without an item on the
      // plan it reads 0.
      return Math.round((itemOnPlan(scene, component)?.rotationDeg ?? 0) * 10) / 10;
    case "sizeW":
      return size.w;
    case "sizeH":
      return size.h;
    case "sizeD":
      return size.d;
    case "surface":
      return isSurfaceMounted(component);
    case "showCenterDim":
    case "dimension":
      return componentDimShown(component, "showCenterDim");
    case "showBottomDim":
    case "rackBottom":
      return componentDimShown(component, "showBottomDim");
    case "rackHeight":
      return componentDimShown(component, "showRackHeightDim");
    case "portrait":
      return component.portrait === true;
    case "hasPower":
      return hasOutlet(component);
    case "rackRu":
      // As text, to match the option values; a bare number would equal none of them.
      return String(rackUnitCount(component));
    case "rackDepth":
      return String(size.d);
    case "rackItemRu":
      // The count is clamped before it is shown, as a component may hold none or one beyond the
      // limits.
      return String(clampRackUnits(component.ruCount));
    case "icon":
      return normalizeRole(component.role) ?? "";
    case "figureType":
      return normalizeFigureType(component.figureType);
    case "figureFill":
      // Colour and opacity are joined into the single value that the colour field edits. The write
      // takes them apart again.
      return colorAlphaValue(
        figureFillColor(component.figureFill),
        clampOpacity(component.figureFillOpacity),
      );
    case "figureStroke":
      return colorAlphaValue(
        figureStrokeColor(component.figureStroke),
        clampOpacity(component.figureStrokeOpacity),
      );
    default:
      return null;
  }
}

// ── Measurements ─────────────────────────────────────────────────────────────

function measureTarget(component: SceneComponent, scene: Scene): PropertyTarget {
  // Anything that isn't an area counts as a length, also when the kind is missing. Only lengths
  // have ends to style.
  const isLength = component.annotation?.measure?.kind !== "area";
  return {
    id: component.id,
    kind: "component-measure",
    fields: [
      textField("labelText", "Label text"),
      textSizeField,
      selectField("measureUnits", "Units", unitOptions),
      colorField("stroke", "Line"),
      selectField("strokeStyle", "Line style", measureLineStyles),
      numberField("strokeWidth", "Thickness", { min: 1, max: 24, step: 1 }),
      ...(isLength ? lengthFields : []),
    ],
    read: (key) => readMeasureField(component, scene, key),
  };
}

const lengthFields: readonly PropertyField[] = [
  selectField("startEnd", "Start end", lineEndStyles),
  selectField("endEnd", "End end", lineEndStyles),
  numberField("capScale", "End size", { min: 0.25, max: 8, step: 0.25 }),
];

/**
 * Holds the defaults of a measurement: values that the annotation lacks are read as they would be
 * drawn, with arrows at both ends, a solid line and full opacity. An end size of 1 means unscaled.
 */
function readMeasureField(
  { annotation, textSize }: SceneComponent,
  scene: Scene,
  key: string,
): FieldValue {
  switch (key) {
    case "labelText":
      return annotation?.measure?.labelText ?? "";
    case "textSize":
      // A plain fixed default, unlike the size of other components, which is worked out from the
      // scene.
      return textSize ?? noteTextSize;
    case "measureUnits":
      // The units come from the scene and not from this measurement, so all measurements of a
      // scene read the same.
      return displayUnits(scene);
    case "stroke":
      return colorAlphaValue(annotation?.stroke ?? measureColor, annotation?.strokeOpacity ?? 1);
    case "strokeStyle":
      return annotation?.strokeStyle ?? "solid";
    case "strokeWidth":
      // The field steps by whole numbers from 1, so a stored width of 1.5 reads as 2.
      return Math.round(annotation?.strokeWidth ?? measureStrokeWidth);
    case "startEnd":
    case "endEnd":
      return annotation?.measure?.[key] ?? "arrow";
    case "capScale":
      return annotation?.capScale ?? 1;
    default:
      return null;
  }
}

// ── Components in a sheet viewport ───────────────────────────────────────────

const OVERRIDE_PREFIX = "vp:";

/** What one viewport shows of a component. Plans draw no dimensions. */
export function viewportItemTarget(
  component: SceneComponent,
  view: PhysicalView,
  override?: ViewportDisplayOverride,
): PropertyTarget {
  // Serves both the list and the read below, so that a key reads as a value only if its field is
  // offered: "vp:showBottomDim" gives null on a plan. The prefix keeps these keys apart from those
  // of the component itself, which change it in every view.
  const toggles = view === "plan" ? [] : dimensionToggles(component);
  return {
    id: component.id,
    kind: "viewport-item",
    fields: [
      checkField("vpShow", "Show in this viewport"),
      ...(isViewToggleable(component) ? [checkField("vpLabel", "Label")] : []),
      ...toggles.map(({ key, label }) => checkField(`${OVERRIDE_PREFIX}${key}`, label)),
    ],
    // The override is passed to each check along with the component, which lets the viewport's own
    // choice count beside the component's flags.
    read: (key) => {
      if (key === "vpShow") return componentShownInView(component, view, override);
      if (key === "vpLabel") return componentLabelShown(component, override);
      const toggle = toggles.find((entry) => key === `${OVERRIDE_PREFIX}${entry.key}`);
      return toggle
        ? componentDimShown(component, toggle.key satisfies DimensionKey, override)
        : null;
    },
  };
}

/**
 * From the viewport keys to the names in the override. The keys are spelled out with their prefix
 * and have to match those that viewportItemTarget builds; a new dimension needs an entry here, or
 * its edits give no patch.
 */
const displayFlags: ReadonlyMap<string, keyof ViewportDisplayOverride> = new Map([
  ["vpShow", "show"],
  ["vpLabel", "showLabel"],
  ["vp:showCenterDim", "showCenterDim"],
  ["vp:showBottomDim", "showBottomDim"],
  ["vp:showRackHeightDim", "showRackHeightDim"],
]);

/** How one sheet viewport shows a component. */
export function displayOverridePatch(
  key: string,
  value: FieldValue,
): ViewportDisplayOverride | null {
  const flag = displayFlags.get(key);
  // The patch holds just the one flag, so the viewport's other choices aren't touched by it.
  // Switching off stores false rather than dropping the flag, which keeps "hidden here" distinct
  // from "not set". Other keys give null.
  return flag ? { [flag]: value === true } : null;
}
