import { annotationShownInView, isAnnotation } from "../../../foundations/model/markup/annotation";
import type { PhysicalView, Scene, SceneComponent } from "../../../foundations/model/scene";
import { type DisplayUnits, displayUnits } from "../../../foundations/model/text/lengths";
import { pointsToModelInches } from "../../../foundations/model/text/textSizes";
import { showsInView } from "../components/componentVisibility";
import { isScenePlanMirrored, sceneProjection } from "../components/viewAxes";
import type { SceneBox } from "../solver/boxGeometry";
import type { SolvedScene } from "../solver/solveScene";
import { viewDrawingScale } from "../walls/drawingScales";
import { wallTagLabelTextSize } from "../walls/wallTags";
import type { ConnectionLook } from "./viewConnections";
import { cutExtent, elevationXRange, wallDrawingHeight } from "./viewExtents";

export interface ViewRenderOptions {
  /** Model inches for one inch of paper: texts have the same size on every sheet. */
  textScale?: number;
  /** Units of measurements */
  units?: DisplayUnits;
  /** The next step of a drag follows at once: the texts of all else stay where they are. */
  isDragging?: boolean;
  /** Marks on an elevation what its section shows. */
  sectionMarkers?: boolean;
  /** Of a wall that an elevation shows from end to end; else it shows what lies behind equipment. */
  wallWidth?: number;
}

export interface PlacedComponent {
  component: SceneComponent;
  box: SceneBox;
}

/** How the view looks at whatever is drawn in it */
export interface ViewLook extends ConnectionLook {
  textScale: number;
  units: DisplayUnits;
  /** Of heights, floor, ceiling and wall: as high as labels */
  textHeight: number;
}

/** What a view looks at, and how. */
export interface ViewFrame {
  scene: Scene;
  view: PhysicalView;
  /** A plan that looks at its wall from behind: right is left. */
  isMirrored: boolean;
  look: ViewLook;
  /** Of all components, also of hidden ones: the room stays the same when something is hidden. */
  boxes: SceneBox[];
  visible: PlacedComponent[];
  isDragging: boolean;
  /** The part of the wall that an elevation shows */
  stretch: { min: number; max: number };
  wallWidth: number | undefined;
  wallHeight: number;
}

export function viewFrame(
  { scene, components }: SolvedScene<Scene>,
  view: PhysicalView,
  options: ViewRenderOptions,
): ViewFrame {
  const textScale = options.textScale ?? viewDrawingScale(scene, view);
  const units = options.units ?? displayUnits(scene);
  const isMirrored = view === "plan" && isScenePlanMirrored(scene);
  const boxes = components.map(({ box }) => box);
  const cut = view === "section" ? cutExtent(scene.cut, boxes) : null;
  const visible = components.filter(({ component, box }) => {
    // Markup belongs to the drawing, not to the room.
    const isInCut = !cut || (box.max.x >= cut.min && box.min.x <= cut.max);
    return (isInCut || isAnnotation(component)) && isDrawnInView(component, view);
  });
  const heightOf = pointsToModelInches(textScale);
  const textHeight = heightOf(wallTagLabelTextSize(scene, "", view));
  const bodies = visible.filter(({ component }) => !isAnnotation(component));
  return {
    scene,
    view,
    isMirrored,
    look: {
      key: [view, isMirrored, textScale, textHeight, units].join(" "),
      projection: sceneProjection(scene, view),
      textScale,
      heightOf,
      units,
      textHeight,
    },
    boxes,
    visible,
    isDragging: options.isDragging === true,
    stretch: elevationXRange(bodies.map(({ box }) => box)),
    wallWidth: options.wallWidth,
    wallHeight: wallDrawingHeight(scene.ceiling, boxes),
  };
}

function isDrawnInView(component: SceneComponent, view: PhysicalView): boolean {
  const { annotation } = component;
  const isOfOtherView =
    isAnnotation(component) && annotation && !annotationShownInView(annotation, view);
  return !isOfOtherView && showsInView(component, view);
}
