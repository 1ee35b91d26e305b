import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type { ComponentKind, Scene, SceneComponent } from "../../../foundations/model/scene";
import { type DisplayUnits, formatWholeInches } from "../../../foundations/model/text/lengths";
import { noteTextSize } from "../../../foundations/model/text/textSizes";
import { deviceRoles } from "../../../library/model/deviceRoles";
import { elevationPartMap } from "../../../library/model/parts/elevationParts";
import { joinManufacturerAndPart } from "../../../library/model/productNames";
import { panelText } from "../racks/rackItems";
import { wallTagLabelTextSize } from "../wallTags/wallTags";
import { isAnnotationModule } from "./drawingModules";

/** The text under which a component is shown everywhere: on drawings, in panels and in tables. */
export function componentDisplayLabel(component: SceneComponent, units?: DisplayUnits): string {
  if (isAnnotation(component)) return annotationLabel(component);
  if (component.label) return component.label;
  if (component.kind === "person") return `${formatWholeInches(component.size.h, units)} REF`;
  const partLabel = elevationPartMap.get(component.partId ?? "")?.defaultLabel;
  return partLabel || productLabel(component);
}

function annotationLabel({ annotation, label }: SceneComponent): string {
  switch (annotation?.annotationType) {
    case "tag":
      return `Tag ${annotation.tagChars || label || ""}`.trim();
    case "callout":
      return annotation.text || label || "Callout";
    case "tagKey":
      return "Tag Key";
    case "ellipse":
      return "Ellipse";
    case "rect":
      return "Rectangle";
    case "line":
    case "arrow":
    case "polyline":
    case "polygon":
    case "arc":
    case "cloud":
    case "text":
    case "graphic":
    case undefined:
      return "Annotation";
  }
}

/** Trades know these manufacturers' parts by their model alone. */
const manufacturersKnownByModel: readonly (string | undefined)[] = ["Chief", "FSR"];
const kindsKnownByModel: readonly ComponentKind[] = ["touchPanel", "rack", "rackItem"];

/**
 * Whether a component goes by the name of its product, and not by one that somebody typed. What a part
 * of somebody's own is called stands in his library alone: without that name, any may be it.
 */
export function isProductName(
  { make, model, partId }: SceneComponent,
  name: string,
  ownPartName?: string,
): boolean {
  const part = elevationPartMap.get(partId ?? "");
  if (partId && !part && ownPartName === undefined) return true;
  const fullName = joinManufacturerAndPart(make, model);
  return [fullName, model, part?.defaultLabel, ownPartName].some(
    (known) => known === name || panelText(known) === name,
  );
}

function productLabel({ kind, make, model }: SceneComponent): string {
  if (kindsKnownByModel.includes(kind) || manufacturersKnownByModel.includes(make))
    return model ?? "";
  return joinManufacturerAndPart(make, model);
}

const kindLabels: Readonly<Record<ComponentKind, string>> = {
  display: "Display",
  mount: "Mount",
  backbox: "Backbox",
  gang: "Gang",
  outlet: "Outlet",
  junction: "Junction",
  ceiling: "Ceiling",
  touchPanel: "Touch Panel",
  rack: "Rack",
  rackItem: "Rack Item",
  person: "Person",
  generic: "Generic",
  annotation: "Annotation",
};

export function componentKindLabel(kind: ComponentKind): string {
  return kindLabels[kind];
}

/** What an inspector calls the component: a drawing module goes by the role it was given. */
export function componentHeading(component: SceneComponent): string {
  const role = isAnnotationModule(component) ? deviceRoles.get(component.role ?? "") : undefined;
  return role?.label ?? componentKindLabel(component.kind);
}

/** Size of the component's label in the active view, in points. */
export function componentTextSize(scene: Scene, component: SceneComponent): number {
  const view = scene.view.active === "plan" ? "plan" : "elevation";
  return component.textSize ?? wallTagLabelTextSize(scene, component.id, view) ?? noteTextSize;
}

/** Before manufacturer or model change: a component without a name keeps the one that drawings show. */
export function fillComponentLabel(
  component: SceneComponent,
  patch: Partial<Pick<SceneComponent, "make" | "model" | "label">>,
): void {
  const isRenamed = "make" in patch || "model" in patch;
  if (!isRenamed || "label" in patch || component.label) return;
  if (component.kind === "rackItem" || isAnnotation(component)) return;
  component.label = componentDisplayLabel(component) || undefined;
}
