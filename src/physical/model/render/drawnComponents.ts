import type { Id, Scene, SceneComponent } from "../../../foundations/model/scene";
import { componentDisplayLabel } from "../components/componentLabel";
import { componentLabelShown } from "../components/componentVisibility";
import { tagsInView } from "../components/drawingModules";
import { boxInView } from "../components/viewAxes";
import { tagBubbleSide } from "../walls/wallTagGeometry";
import { allWallTags, wallTagLabelTextSize } from "../walls/wallTags";
import { keepDrawings } from "./keptDrawings";
import { type ComponentPlace, type DrawnComponent, drawComponent } from "./viewComponentShapes";
import type { PlacedComponent, ViewFrame } from "./viewFrame";

export interface ViewComponent extends DrawnComponent {
  component: SceneComponent;
}

const keepComponent = keepDrawings<SceneComponent, ViewComponent>();

export function drawnComponents(frame: ViewFrame): (placed: PlacedComponent) => ViewComponent {
  const { scene, view, isMirrored, look } = frame;
  const facingDown = view === "plan" ? componentsFacingDown(scene) : new Set<Id>();
  // On elevations and sections one tag sets the size of all labels.
  const sharedTextSize = view === "plan" ? undefined : wallTagLabelTextSize(scene, "", view);
  return ({ component, box }) => {
    const { id, kind } = component;
    const hasLabel = kind !== "rackItem" && componentLabelShown(component);
    const label = hasLabel ? componentDisplayLabel(component, look.units) : "";
    const tagTextSize = view === "plan" ? wallTagLabelTextSize(scene, id, view) : sharedTextSize;
    const outletAtLeft = isMirrored || facingDown.has(id);
    const legend = legendEntries(component, frame);
    const inputs = [box, label, tagTextSize, outletAtLeft, legend && JSON.stringify(legend)];
    return keepComponent(component, { key: look.key, inputs }, () => {
      const place: ComponentPlace = {
        view,
        box: boxInView(box, look.projection),
        label,
        textSize: component.textSize ?? tagTextSize,
        textScale: look.textScale,
        textHeight: look.textHeight,
        units: look.units,
        outletAtLeft,
        legendEntries: legend,
      };
      return { component, ...drawComponent(component, place) };
    });
  };
}

/** The components of a plan whose wall is looked at from above it: right is left on the plan. */
function componentsFacingDown(scene: Scene): Set<Id> {
  const links = allWallTags(scene)
    .filter((tag) => tagBubbleSide(tag) === 1)
    .flatMap(({ componentLinks = [] }) => componentLinks);
  return new Set(links.flatMap((link) => [link.elevComponentId, link.planComponentId]));
}

function legendEntries({ annotation }: SceneComponent, { visible, view }: ViewFrame) {
  if (annotation?.annotationType !== "tagKey") return undefined;
  const components = visible.map(({ component }) => component);
  return tagsInView(components, view, annotation.tagKeyNotes);
}
