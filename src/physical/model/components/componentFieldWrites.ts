/*
 * Writes one property, named by its key, into a component of the scene. Plain switches go through
 * a table, other keys through a switch that cleans the value first, and keys it doesn't know fall
 * to the markup of an annotation. Numbers take a path of their own, where a value that can't be
 * read changes nothing. The result tells the caller whether the write has settled the placement
 * too, as it does when a rack is resized or a display is turned upright.
 */
import {
  type FieldValue,
  parseColorAlphaValue,
} from "../../../foundations/model/editing/propertyFields";
import { ownEntry } from "../../../foundations/model/files/unknownValues";
import {
  normalizeAngle,
  rotateAboutPoint,
} from "../../../foundations/model/geometry/planeGeometry";
import { markupPatch } from "../../../foundations/model/markup/markupPatches";
import type {
  Annotation,
  LineEndStyle,
  MeasureSpec,
  Scene,
  SceneComponent,
  UvPoint,
} from "../../../foundations/model/scene";
import { rackUnitCount } from "../../../library/model/parts/rackCatalogue";
import { resizeRack, resizeRackItem } from "../racks/rackResizing";
import { turnedSize } from "../solver/boxGeometry";
import { fillComponentLabel } from "./componentLabel";
import { showOnElevationPatch } from "./componentVisibility";
import { itemOnPlan } from "./itemOnPlan";
import { normalizeFigureType } from "./personFigures";

interface FieldEdit {
  key: string;
  value: FieldValue;
}

/** Tells the edit that runs the write that the component already stands where it belongs. */
type FieldWriteResult = "placement-handled" | undefined;

/** Switches that the component keeps under a name of its own */
const flags: Readonly<Record<string, SceneFlag>> = {
  showLabel: "showLabel",
  showOnPlan: "showOnPlan",
  showOnSection: "showOnSection",
  showCenterDim: "showCenterDim",
  dimension: "showCenterDim",
  showBottomDim: "showBottomDim",
  rackBottom: "showBottomDim",
  rackHeight: "showRackHeightDim",
  hasPower: "hasPower",
};
type SceneFlag =
  | "showLabel"
  | "showOnPlan"
  | "showOnSection"
  | "showCenterDim"
  | "showBottomDim"
  | "showRackHeightDim"
  | "hasPower";

const sizeSides: Readonly<Record<string, "w" | "h" | "d">> = { sizeW: "w", sizeH: "h", sizeD: "d" };

/** Writes one edited property into a component, within an edit of the scene. */
export function writeComponentField(
  component: SceneComponent,
  scene: Scene,
  { key, value }: FieldEdit,
): FieldWriteResult {
  const flag = ownEntry(flags, key);
  if (flag) {
    // Only a real true switches on; null or a text is stored as false.
    component[flag] = value === true;
    return undefined;
  }
  switch (key) {
    case "make":
    case "model": {
      const name = String(value ?? "").trim();
      // Must run before the new name is stored. The label is filled from the make and model that
      // the component still has, so "Sharp PN-M982" stays on the drawing when the model becomes
      // "PN-1".
      fillComponentLabel(component, { [key]: name });
      component[key] = name;
      return undefined;
    }
    case "showOnElevation":
      // The patch can touch more than this one flag: hiding a display on the elevation also writes
      // showOnSection, so that the section goes on showing it.
      Object.assign(component, showOnElevationPatch(component, value === true));
      return undefined;
    case "surface":
      component.mounting = value === true ? "surface" : "recessed";
      return undefined;
    case "portrait":
      return setPortrait(component, value === true);
    case "figureType":
      component.figureType = normalizeFigureType(value);
      return undefined;
    case "figureFill":
    case "figureStroke": {
      // One field carries colour and opacity together. They are stored apart, as figureFill and
      // figureFillOpacity for instance.
      const { color, alpha } = parseColorAlphaValue(String(value));
      component[key] = color;
      component[`${key}Opacity`] = alpha;
      return undefined;
    }
    case "planRotation":
    case "sizeW":
    case "sizeH":
    case "sizeD":
    case "rackRu":
    case "rackDepth":
    case "rackItemRu":
      return writeNumber(component, scene, { key, value: numberOf(value) });
    case "textSize":
      component.textSize = numberOf(value) ?? component.textSize;
      return undefined;
    default:
      if (component.annotation) writeMarkupField(component, component.annotation, { key, value });
      return undefined;
  }
}

/**
 * Takes numbers and texts such as "41". Blank texts are kept from Number, which would make 0 of
 * them; they give null, as do booleans, NaN and infinities.
 */
function numberOf(value: FieldValue): number | null {
  const number = typeof value === "string" && value.trim() !== "" ? Number(value) : value;
  return typeof number === "number" && Number.isFinite(number) ? number : null;
}

function writeNumber(
  component: SceneComponent,
  scene: Scene,
  { key, value }: { key: string; value: number | null },
): FieldWriteResult {
  if (value === null) return undefined;
  switch (key) {
    case "planRotation": {
      // The turn goes to the item that stands for the component on the plan. When there is none,
      // nothing is written.
      const onPlan = itemOnPlan(scene, component);
      if (onPlan) setPlanRotation(onPlan, value);
      return undefined;
    }
    case "rackRu":
      resizeRack(scene, component, { ru: value });
      return "placement-handled";
    case "rackDepth":
      // The present unit count goes along, so that a new depth leaves the height alone.
      resizeRack(scene, component, { ru: rackUnitCount(component), depth: value });
      return "placement-handled";
    case "rackItemRu":
      resizeRackItem(scene, component, value);
      return "placement-handled";
  }
  const side = sizeSides[key];
  // A new size object takes the place of the old one; the other two sides are copied as they are.
  if (side) component.size = { ...component.size, [side]: value };
  return undefined;
}

// ── Turns ────────────────────────────────────────────────────────────────────

export function setPlanRotation(component: SceneComponent, degrees: number): void {
  const angle = normalizeAngle(degrees);
  // Has to come before the angle is stored, since it needs the old one. From 0 to 90 degrees the
  // leader is turned by -90 within the box, which cancels the turn of the box.
  pinLeader(component, (component.rotationDeg ?? 0) - angle);
  // A component that isn't turned has no rotationDeg at all, rather than a zero or a trace of
  // rounding.
  if (Math.abs(angle) < 1e-9) delete component.rotationDeg;
  else component.rotationDeg = angle;
}

/** A callout's tip and bend are kept in the frame of its box, and stay where they are as it turns. */
function pinLeader(component: SceneComponent, backDegrees: number): void {
  const { annotation } = component;
  if (!annotation?.leaderEnd) return;
  const pinned = ({ u, v }: UvPoint) => rotateAboutPoint(u, v, 0, 0, backDegrees);
  const { leaderEnd, leaderElbow } = annotation;
  component.annotation = {
    ...annotation,
    leaderEnd: pinned(leaderEnd),
    ...(leaderElbow && { leaderElbow: pinned(leaderElbow) }),
  };
}

function setPortrait(component: SceneComponent, upright: boolean): FieldWriteResult {
  const canTurn = component.kind === "display" || component.kind === "touchPanel";
  // Writing the same state twice must do nothing: the sides are swapped on each pass, so a second
  // swap would lay an upright display flat again.
  if (!canTurn || (component.portrait === true) === upright) return undefined;
  component.portrait = upright;
  // A display of 40 by 20 becomes 20 by 40, and its depth stays.
  component.size = turnedSize(component.size);
  return "placement-handled";
}

// ── Markup and measurements ──────────────────────────────────────────────────

function writeMarkupField(
  component: SceneComponent,
  annotation: Annotation,
  { key, value }: FieldEdit,
): void {
  // These three belong to the measurement and are kept inside it. Its other properties, such as
  // stroke and thickness, go through markupPatch like those of any markup.
  if (annotation.measure && (key === "labelText" || key === "startEnd" || key === "endEnd")) {
    const measure = patchedMeasure(annotation.measure, { key, value });
    component.annotation = { ...annotation, measure };
    return;
  }
  const patch = markupPatch(key, value);
  if (!patch) return;
  component.annotation = { ...annotation, ...patch };
  // The component's label follows the text. The test is for undefined, so that an empty text also
  // reaches the label.
  if (patch.text !== undefined) component.label = patch.text;
}

/**
 * The label text is taken out and put back only when something is left of it. A blank entry thus
 * removes the property instead of storing an empty text, and a change of a line end keeps the
 * label as it was.
 */
function patchedMeasure(
  { labelText, ...measure }: MeasureSpec,
  { key, value }: FieldEdit,
): MeasureSpec {
  const text = key === "labelText" ? String(value ?? "").trim() : labelText;
  const ends = key === "labelText" ? {} : { [key]: value as LineEndStyle };
  return { ...measure, ...ends, ...(text && { labelText: text }) };
}
