import { type Box, isInsideBox } from "../../../foundations/model/geometry/boxes";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type {
  Id,
  PhysicalView,
  Scene,
  SceneComponent,
  UvBounds,
} from "../../../foundations/model/scene";
import { type DisplayUnits, displayUnits } from "../../../foundations/model/text/lengths";
import { pointsToModelInches } from "../../../foundations/model/text/textSizes";
import { drawnInView } from "../components/componentVisibility";
import { isScenePlanMirrored, sceneProjection } from "../components/viewAxes";
import type { SceneBox } from "../solver/boxGeometry";
import type { SolvedScene } from "../solver/solveScene";
import { viewDrawingScale } from "../walls/drawingScales";
import { wallTagForElevationView, wallTagLabelTextSize } from "../wallTags/wallTags";
import { type RefIds, refIdsOfRepeatedNames } from "./texts/repeatedNames";
import type { ConnectionLook } from "./viewConnections";
import {
  cutExtent,
  elevationXRange,
  isSeenAnyway,
  isWithinCut,
  type Range,
  wallDrawingHeight,
  xRange,
} from "./viewExtents";

export interface ViewRenderOptions {
  /** Model inches for one inch of paper: texts have the same size on every sheet. */
  textScale?: number;
  /** The drawing's own scale, at which its user moves texts */
  drawnScale?: number;
  /** Tell equal products apart. */
  refIds?: RefIds;
  /** Units of measurements */
  units?: DisplayUnits;
  /** The next step of a drag follows at once: the texts of all else stay where they are. */
  isDragging?: boolean;
  /** Marks on an elevation what its section shows. */
  sectionMarkers?: boolean;
  /** All that a frame shows of the drawing: conduits through it have their labels there. */
  shownPart?: UvBounds;
  /** Of the wall as a plan marks it, if not as it does now; zero for one that no plan marks. */
  wallWidth?: number;
  wallPart?: WallPart;
  /** Items that only this picture leaves out: the wall behind them goes on. */
  hiddenHere?: ReadonlySet<Id>;
}

/** How much an elevation takes in of a marked wall. */
type WallPart =
  /** What has something on it */
  | "used"
  | "whole"
  /** From one end of the mark to the other, whatever stands beyond */
  | "marked";

export interface PlacedComponent {
  component: SceneComponent;
  box: SceneBox;
}

/** How the view looks at whatever is drawn in it */
interface ViewLook extends ConnectionLook {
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
  /** Of all equipment, also of what is hidden: the room stays the same when something is hidden. */
  boxes: SceneBox[];
  visible: PlacedComponent[];
  /** What follows names that would otherwise be equal */
  refIds: RefIds;
  isDragging: boolean;
  /** The part of the wall that an elevation takes in */
  stretch: Range;
  wall: SeenWall;
  /** What a marked wall has beyond its ends: no text goes there, where nobody would see it. */
  outOfSight: readonly Box[];
}

/** Wall, floor and ceiling lines run from one end to the other, also beyond what the view takes in. */
interface SeenWall extends Range {
  /** The ends are those of the wall, and not only of what is known of it. */
  isMarked: boolean;
  height: number;
  /** Where the names of floor and ceiling end */
  textEnd: number;
}

export function viewFrame(
  { scene, components }: SolvedScene<Scene>,
  view: PhysicalView,
  options: ViewRenderOptions,
): ViewFrame {
  const drawnScale = options.drawnScale ?? viewDrawingScale(scene, view);
  const textScale = options.textScale ?? drawnScale;
  const units = options.units ?? displayUnits(scene);
  const { shownPart } = options;
  const isMirrored = view === "plan" && isScenePlanMirrored(scene);
  const boxes = bodyBoxes(components);
  const ownCut = view === "section" && scene.cut?.enabled ? scene.cut : null;
  const cut = ownCut && cutExtent(ownCut, boxes);
  const isDrawn = drawnInView(scene.components, view);
  const drawn = components.filter(({ component }) => isDrawn(component));
  const isInCut = ({ component, box }: PlacedComponent) =>
    !ownCut || !cut || isSeenAnyway(component, box, ownCut) || isWithinCut(box, cut);
  const visible = drawn.filter(isInCut);
  const heightOf = pointsToModelInches(textScale);
  const textHeight = heightOf(wallTagLabelTextSize(scene, "", view));
  const hidden = components.filter(({ component }) => options.hiddenHere?.has(component.id));
  return {
    scene,
    view,
    isMirrored,
    look: {
      key: JSON.stringify([view, isMirrored, textScale, drawnScale, textHeight, units, shownPart]),
      projection: sceneProjection(scene, view),
      textScale,
      heightOf,
      drawnHeightOf: pointsToModelInches(drawnScale),
      units,
      textHeight,
      shownPart,
    },
    boxes,
    visible,
    refIds: refIdsOfRepeatedNames(visible, options.refIds),
    isDragging: options.isDragging === true,
    ...wallInView(bodyBoxes(visible), bodyBoxes([...visible, ...hidden]), {
      width: options.wallWidth ?? markedWallWidth(scene),
      height: wallDrawingHeight(scene.ceiling, boxes),
      // From the side, nothing is beyond an end of the wall.
      part: view === "elevation" ? options.wallPart : undefined,
    }),
  };
}

function bodyBoxes(items: readonly PlacedComponent[]): SceneBox[] {
  return items.flatMap(({ component, box }) => (isAnnotation(component) ? [] : box));
}

/** Whether it lies wholly beyond an end of its wall */
export function isOutOfSight({ outOfSight }: ViewFrame, box: Box): boolean {
  return outOfSight.some((beyond) => isInsideBox(box, beyond));
}

/** Zero for a wall that no plan marks */
export function markedWallWidth(scene: Scene): number {
  const { activeWallElevationId: id } = scene;
  return (id && wallTagForElevationView(scene, id, "elevation")?.width) || 0;
}

/**
 * A marked wall goes from end to end, also where equipment stands beyond: it isn't longer for that. What
 * else there is of a wall than what has something on it, nobody knows without a mark.
 */
function wallInView(
  shown: readonly SceneBox[],
  onWall: readonly SceneBox[],
  { width, height, part = "used" }: { width: number; height: number; part?: WallPart },
): Pick<ViewFrame, "stretch" | "wall" | "outOfSight"> {
  const used = elevationXRange(shown);
  if (width <= 0) {
    const run = elevationXRange(onWall);
    const wall = { ...run, height, isMarked: false, textEnd: used.max };
    return { stretch: used, wall, outOfSight: [] };
  }
  const { min, max } = xRange(onWall);
  const run = { min: -width / 2, max: width / 2 };
  const whole = { min: Math.min(run.min, min), max: Math.max(run.max, max) };
  // Of what stands beside its wall, nobody could tell without any of that.
  const isBeside = used.max < run.min || used.min > run.max;
  const stretch = part === "whole" || isBeside ? whole : used;
  const textEnd = part === "marked" ? width / 2 : Math.min(stretch.max, run.max);
  const beside = { y: -FAR, w: FAR, h: 2 * FAR };
  return {
    stretch,
    wall: { ...run, height, isMarked: true, textEnd },
    outOfSight:
      part === "marked"
        ? [
            { x: -width / 2 - FAR, ...beside },
            { x: width / 2, ...beside },
          ]
        : [],
  };
}

/** Farther than anything on a wall */
const FAR = 1e5;
