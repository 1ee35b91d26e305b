/*
 * Turns the placed components of a view into shapes, with the label, text size and outlet side
 * that each needs. What holds for the whole frame is worked out once, and the returned function
 * then draws one component at a time. A drawing is kept under its component and reused while the
 * look and the inputs gathered here stay the same.
 */
import type { Id, Scene, SceneComponent } from "../../../foundations/model/scene";
import { drawnName } from "../../../foundations/model/text/textRules";
import { componentDisplayLabel } from "../components/componentLabel";
import { componentLabelShown } from "../components/componentVisibility";
import { tagsInView } from "../components/drawingModules";
import { boxInView } from "../components/viewAxes";
import type { SceneBox } from "../solver/boxGeometry";
import { tagItemBearing } from "../wallTags/wallTagGeometry";
import { allWallTags, wallTagLabelTextSize } from "../wallTags/wallTags";
import { keepDrawings } from "./keptDrawings";
import { type ComponentPlace, type DrawnComponent, drawComponent } from "./viewComponentShapes";
import type { PlacedComponent, ViewFrame } from "./viewFrame";

export interface ViewComponent extends DrawnComponent {
  component: SceneComponent;
  /** In the room */
  box: SceneBox;
}

const keepComponent = keepDrawings<SceneComponent, ViewComponent>();

export function drawnComponents(frame: ViewFrame): (placed: PlacedComponent) => ViewComponent {
  const { scene, view, isMirrored, look } = frame;
  const bearings = view === "plan" ? bearingsOfWalls(scene) : new Map<Id, number>();
  // On elevations and sections one tag sets the size of all labels.
  const sharedTextSize = view === "plan" ? undefined : wallTagLabelTextSize(scene, "", view);
  return ({ component, box }) => {
    const { id, kind } = component;
    // A rack item gets no label here, but its reference still goes on to the drawing by itself.
    const hasLabel = kind !== "rackItem" && componentLabelShown(component);
    const refId = frame.refIds.get(id);
    const name = hasLabel ? drawnName(componentDisplayLabel(component, look.units)) : "";
    // The reference only follows a name: without one the label stays empty.
    const label = name && refId ? `${name} ${refId}` : name;
    const tagTextSize = view === "plan" ? wallTagLabelTextSize(scene, id, view) : sharedTextSize;
    // Beyond the plan the bearings are empty, so there only mirroring puts the outlet at the left.
    const outletAtLeft = isMirrored || isOutletAtLeft(component, bearings);
    const legend = legendEntries(component, frame);
    // Whatever else the drawing comes to depend on from outside the component and the look belongs
    // in this list, or a stale drawing could be reused. The legend goes in as text, which compares
    // by content.
    const inputs = [box, label, refId, tagTextSize, outletAtLeft, legend && JSON.stringify(legend)];
    return keepComponent(component, { key: look.key, inputs }, () => {
      const place: ComponentPlace = {
        view,
        box: boxInView(box, look.projection),
        facing: box.facing,
        label,
        refId,
        textSize: component.textSize ?? tagTextSize,
        textScale: look.textScale,
        heightOf: look.heightOf,
        drawnHeightOf: look.drawnHeightOf,
        textHeight: look.textHeight,
        units: look.units,
        outletAtLeft,
        legendEntries: legend,
      };
      return { component, box, ...drawComponent(component, place) };
    });
  };
}

/**
 * The power receptacle is at the right for who looks at the wall. A plan has it from above: what faces
 * him has it on its left there.
 */
function isOutletAtLeft(
  { id, rotationDeg = 0 }: SceneComponent,
  bearings: ReadonlyMap<Id, number>,
) {
  const bearing = bearings.get(id);
  // Turned like its wall, a component gives cos 0° = 1 and has the outlet at its left; turned by
  // 180° it gives -1 and has not. At 90° rounding can leave a tiny positive cosine, which the
  // threshold keeps from counting.
  return bearing !== undefined && Math.cos(((rotationDeg - bearing) * Math.PI) / 180) > 1e-6;
}

/** How things are turned that face the viewers of their walls */
function bearingsOfWalls(scene: Scene): Map<Id, number> {
  const links = allWallTags(scene).flatMap((tag) =>
    (tag.componentLinks ?? []).map((link) => [link.planComponentId, tagItemBearing(tag)] as const),
  );
  // A component linked to several tags takes the bearing of the last one.
  return new Map(links);
}

function legendEntries({ annotation }: SceneComponent, { visible, view }: ViewFrame) {
  if (annotation?.annotationType !== "tagKey") return undefined;
  // The entries come from all visible components, so a change elsewhere in the view can alter the
  // legend.
  const components = visible.map(({ component }) => component);
  return tagsInView(components, view, annotation.tagKeyNotes);
}
