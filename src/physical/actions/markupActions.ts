/*
 * Draws, edits and resizes markup and measurements in the physical views. A stroke takes one of
 * three ways: a picture on an editable vector page leaves a draft box, the plan's background may
 * take the markup, or else it becomes a component of the active drawing and is selected. Later
 * edits are live steps of a drag or single commits. Sizes are handled as width and height in the
 * item's view and are then converted to the component's size. Since an item is placed by its
 * middle, a resize from one side has to move it too.
 */
import { physicalViewOr } from "../../foundations/model/canvas/viewKinds";
import { setRunLength } from "../../foundations/model/drawing/measurement";
import { makeId } from "../../foundations/model/editing/ids";
import { definedFields } from "../../foundations/model/files/storedValues";
import { rotateAboutPoint } from "../../foundations/model/geometry/planeGeometry";
import {
  annotationDefaultSize,
  isAnnotation,
  nextTagChars,
  normalizeTagChars,
} from "../../foundations/model/markup/annotation";
import { type DrawnMarkup, drawnFields } from "../../foundations/model/markup/drawnMarkup";
import {
  boxFromPoints,
  minPathSide,
  pinnedLeader,
} from "../../foundations/model/markup/drawnPaths";
import { elevationMarkup } from "../../foundations/model/markup/markupSurfaces";
import type {
  Annotation,
  Id,
  PhysicalView,
  Scene,
  SceneComponent,
  Size,
  UvPoint,
} from "../../foundations/model/scene";
import { displayUnits } from "../../foundations/model/text/lengths";
import { changeSceneLive, commitScene, type SetState } from "../../store/commit";
import type { EditorState } from "../../store/editorState";
import type { EditorStore } from "../../store/editorStore";
import { addActiveComponent, findComponent } from "../../store/model/activeDrawing";
import { cloneSceneParts } from "../../store/model/sceneClone";
import { newAnnotationComponent, tagsInView } from "../model/components/drawingModules";
import {
  type MarkupSize,
  markupFrameSize,
  markupView,
  sizeWithFrame,
} from "../model/components/markupFrames";
import { componentsForView, moveComponentBy } from "../model/components/moveComponents";
import { roomPointInView } from "../model/components/viewAxes";
import { activePlanDocument } from "../model/plans/planDocuments";
import { isVectorUnderlay } from "../model/plans/underlays";
import { markupPlaceInCut } from "../model/render/viewExtents";
import { storeActiveElevation } from "../model/walls/wallElevations";

/**
 * What is given in `props` wins over the fields that are worked out from the stroke.
 */
interface DrawnWorkspaceMarkup extends DrawnMarkup {
  view: PhysicalView;
  props?: Partial<Annotation>;
}
interface MarkupFrame extends MarkupSize {
  points: UvPoint[];
  /** How far the middle of the frame moves */
  du: number;
  dv: number;
}
/**
 * `textSize` and `size` belong to the component itself, the rest to its annotation.
 */
type MarkupItemPatch = Partial<Annotation> & { textSize?: number; size?: Partial<Size> };

/** Markup and measurements of the physical views */
export interface MarkupActions {
  /**
   * Null when no item came of it: the markup went into the plan's background, or a picture is to be
   * chosen first, whose box then waits in `planBackgroundImageDraft`.
   */
  addWorkspaceAnnotation(markup: DrawnWorkspaceMarkup): Id | null;
  updateAnnotation(id: Id, patch: MarkupItemPatch): void;
  /** Live */
  updateAnnotationLive(id: Id, patch: Partial<Annotation>): void;
  /** Live. `shift` is how far the middle moves; a callout goes on pointing at the same place. */
  resizeAnnotation(id: Id, size: MarkupSize, shift?: { du: number; dv: number }): void;
  /** Live, for items that are drawn by points */
  setWorkspaceAnnotationFrame(id: Id, frame: MarkupFrame): void;

  /** The run of a measurement that a typed length changes */
  setMeasureSegment(segment: EditorState["measureSegment"]): void;
  /** Gives a measured line another length. Answers with a sentence when that can't be. */
  resizeMeasure(id: Id, length: number): string | null;
}

export function createMarkupActions(set: SetState, get: () => EditorStore): MarkupActions {
  /** One step of a drag of a markup item, in the view that it was drawn in */
  function changeLive(
    id: Id,
    change: (item: SceneComponent, view: PhysicalView) => { du: number; dv: number } | undefined,
  ): void {
    // Copies just this item for changing, so the scene held until now isn't touched by the step.
    const next = cloneSceneParts(get().scene, { components: [id] });
    const item = findComponent(next, id);
    if (!item || !isAnnotation(item)) return;
    // An item is changed in its own view. The active view helps out when the item doesn't tell.
    const view = markupView(item, physicalViewOr(next.view.active));
    const shift = change(item, view);
    // The move comes after the change, so it works on the item with its new size.
    if (shift && (shift.du !== 0 || shift.dv !== 0)) moveComponentBy(next, id, { view, ...shift });
    // The elevation's entry in the list has to follow the root drawing at each live step.
    storeActiveElevation(next);
    changeSceneLive(set, get, next);
  }

  return {
    addWorkspaceAnnotation(markup) {
      const { scene } = get();
      // Asked before anything is made, because the picture itself is still to be chosen.
      const draft = markup.type === "graphic" ? pictureBoxOnBackground(scene, markup) : null;
      if (draft) {
        set({ planBackgroundImageDraft: draft });
        return null;
      }
      const item = markupComponent(scene, markup);
      // When the background takes the item, there is no component to select, and so no id.
      if (get().drawIntoPlanBackground(item, markup)) return null;
      commitScene(set, get, "front", (next) => addActiveComponent(next, item));
      // Selecting has to wait for the commit that brings the item into the scene.
      get().select(item.id);
      // A marker that was selected before gives way to the new item.
      set({ selectedPlanWallTagId: null });
      return item.id;
    },

    updateAnnotation(id, patch) {
      const { textSize, size, ...annotation } = patch;
      get().editComponents([id], (item) => {
        if (!isAnnotation(item)) return undefined;
        patchMarkup(item, annotation);
        // Compared with undefined, so a given 0 isn't mistaken for a missing size.
        if (textSize !== undefined) item.textSize = textSize;
        if (size) item.size = { ...item.size, ...size };
        return "placement-handled";
      });
    },

    updateAnnotationLive(id, patch) {
      changeLive(id, (item) => {
        patchMarkup(item, patch);
        return undefined;
      });
    },

    resizeAnnotation(id, size, shift = { du: 0, dv: 0 }) {
      changeLive(id, (item, view) => {
        // Measured before the size is overwritten, since the factors and the leader need the old
        // frame.
        const before = markupFrameSize(item, view);
        const { leastResized: least } = elevationMarkup;
        const after = { w: Math.max(least.w, size.w), h: Math.max(least.h, size.h) };
        item.size = sizeWithFrame(item.size, view, after);
        const { annotation } = item;
        if (!annotation) return shift;
        // A frame without width can't be stretched by a ratio, so its points stay as they are
        // instead of becoming infinite.
        const byWidth = before.w > 0 ? after.w / before.w : 1;
        const byHeight = before.h > 0 ? after.h / before.h : 1;
        // Points grow with the frame: from a width of 20 to 30 the factor is 1.5, and a point at
        // 10 goes to 15.
        const stretched = ({ u, v }: UvPoint) => ({ u: u * byWidth, v: v * byHeight });
        const { points, leaderAttach } = annotation;
        // The leader's end counts from the middle, so it needs correcting when the middle moves. A
        // resize about the middle leaves it alone.
        const isMoved = shift.du !== 0 || shift.dv !== 0;
        // Describes the callout with its old size and turn, so the place it points at can be
        // worked out as it was before the resize.
        const callout = { ...annotation, x: 0, y: 0, ...before, rotationDeg: item.rotationDeg };
        item.annotation = {
          ...annotation,
          ...(points && { points: points.map(stretched) }),
          ...(leaderAttach && { leaderAttach: stretched(leaderAttach) }),
          ...(isMoved && pinnedLeader(callout, shift, true)),
        };
        return shift;
      });
    },

    setWorkspaceAnnotationFrame(id, { w, h, points, du, dv }) {
      changeLive(id, (item, view) => {
        // A straight level or upright line has a frame without height or width, which is raised to
        // the least side here.
        const size = { w: Math.max(minPathSide, w), h: Math.max(minPathSide, h) };
        item.size = sizeWithFrame(item.size, view, size);
        // The type given first is a fallback for an item without an annotation; an existing type
        // overrides it.
        item.annotation = { annotationType: "arc", ...item.annotation, points };
        return { du, dv };
      });
    },

    setMeasureSegment: (segment) => set({ measureSegment: segment }),

    resizeMeasure(id, length) {
      const { scene, measureSegment } = get();
      const item = findComponent(scene, id);
      if (!item || !isAnnotation(item) || item.placement.type !== "absolute") {
        return "Nothing to resize.";
      }
      const { annotation, rotationDeg = 0 } = item;
      if (annotation?.measure?.kind !== "length" || !annotation.points) {
        return "Only a length measurement can be resized.";
      }
      // Runs count from 0 and there is one fewer than points, so three points have run 1 as their
      // last.
      const lastRun = annotation.points.length - 2;
      // A run that was picked on another measurement doesn't count here; the last run is changed
      // instead.
      const run = measureSegment?.id === id ? measureSegment.segment : lastRun;
      const result = setRunLength(annotation.points, length, run, displayUnits(scene));
      if ("error" in result) return result.error;
      // The changed points may reach beyond the old frame, so a new one is drawn round them.
      const frame = boxFromPoints(result.points);
      if (!frame) return "Nothing to resize.";

      const view = markupView(item, physicalViewOr(scene.view.active));
      const before = markupFrameSize(item, view);
      const middle = { u: frame.x + frame.w / 2, v: frame.y + frame.h / 2 };
      const shift = { u: middle.u - before.w / 2, v: middle.v - before.h / 2 };
      // The shift is found in the frame's own directions, so for a turned item it must be turned
      // as well. Otherwise the start of the line would drift.
      const { u: du, v: dv } = rotateAboutPoint(shift.u, shift.v, 0, 0, rotationDeg);
      commitScene(set, get, "front", (next) => {
        const resized = findComponent(next, id);
        if (!resized) return false;
        resized.size = sizeWithFrame(resized.size, view, frame);
        resized.annotation = { ...annotation, points: frame.points };
        // Size, points and move share one commit, so a single undo restores all three.
        if (du !== 0 || dv !== 0) moveComponentBy(next, id, { view, du, dv });
      });
      return null;
    },
  };
}

/** Tags and texts name their component in lists and tables. */
function patchMarkup(item: SceneComponent, patch: Partial<Annotation>): void {
  // An item without an annotation is treated as a rectangle, unless the patch names a type.
  const annotation: Annotation = { annotationType: "rect", ...item.annotation, ...patch };
  if (patch.tagChars !== undefined) {
    annotation.tagChars = normalizeTagChars(patch.tagChars);
    // The label takes the normalized characters, not the typed ones: "x9!z" gives "X9" in both
    // places.
    item.label = annotation.tagChars;
  }
  // Comes after the tag, so a patch with both is named by its text.
  if (patch.text !== undefined) item.label = patch.text;
  item.annotation = annotation;
}

// ── New items ────────────────────────────────────────────────────────────────

function markupComponent(scene: Scene, markup: DrawnWorkspaceMarkup): SceneComponent {
  const { type, view } = markup;
  const { leastDrawn } = elevationMarkup;
  // A marquee round a level line takes it only when its frame is as low as the line.
  const least = markup.points ? { w: minPathSide, h: minPathSide } : leastDrawn;
  // A stroke to the left or downwards has a negative size, hence the absolute value.
  const w = Math.max(Math.abs(markup.w), least.w);
  const h = Math.max(Math.abs(markup.h), least.h);
  // Starts from the lower end whichever way the stroke went: x 10 with a width of -4 begins at 6
  // and has its middle at 8. A box that is raised to the least size grows from that end.
  const u = Math.min(markup.x, markup.x + markup.w) + w / 2;
  const v = Math.min(markup.y, markup.y + markup.h) + h / 2;

  // Counts from the middle of the box. A callout of 20 by 10 points to 12 and -8, one of 100 by 40
  // to 45 and -24. As 0.6 of the height is more than half, the tip lies below the lower edge.
  const tip = { u: Math.max(12, 0.45 * w), v: -Math.max(8, 0.6 * h) };
  // Later entries win: a leader that was drawn replaces the ready-made tip, and `props` can
  // replace either.
  const given = {
    ...(type === "callout" && { leaderEnd: tip }),
    ...drawnFields(markup, { w, h }),
    ...(type === "tag" && { tagChars: freeTagChars(scene, view) }),
    ...markup.props,
  };
  // A stroke has no depth, so that comes from the type's default size.
  const { d } = annotationDefaultSize(type, "model");
  return newAnnotationComponent({
    id: makeId("ann"),
    type,
    view,
    // In the section's cut, or just in front of the wall's face, or on the floor
    center: roomPointInView(
      scene,
      { view, u, v },
      { x: markupPlaceInCut(scene.cut), y: 0.05, z: 0 },
    ),
    size: sizeWithFrame({ w: d, h: d, d }, view, { w, h }),
    props: definedFields(given),
  });
}

/**
 * Tags that are already in the same view are counted, so a section begins with "A" even when the
 * elevation has "A" and "B".
 */
function freeTagChars(scene: Scene, view: PhysicalView): string {
  return nextTagChars(tagsInView(componentsForView(scene, view), view).map(({ chars }) => chars));
}

/** A click is no box: it asks for a picture of this share of the page's width. */
const CLICK_SHARE = 1 / 40;
/**
 * Much larger than the limit for a click, as it is the side of the square that a click asks for.
 */
const CLICKED_PICTURE_SHARE = 1 / 4;

/** Pictures on a plan with a vector page that can be edited become part of that page. */
function pictureBoxOnBackground(
  scene: Scene,
  { view, x, y, w, h }: DrawnWorkspaceMarkup,
): EditorState["planBackgroundImageDraft"] {
  // In the other views there is no underlay to ask, so the picture becomes an ordinary item.
  const underlay = view === "plan" ? activePlanDocument(scene)?.underlay : undefined;
  if (!isVectorUnderlay(underlay)) return null;
  // A locked or hidden page isn't drawn on.
  if (underlay.locked || !underlay.visible) return null;
  // The page's own width times its scale gives its width on the plan, in the units of the stroke.
  const pageWidth = underlay.pdfVector.width * underlay.transform.scale;
  const least = pageWidth * CLICK_SHARE;
  // One short side is enough to count as a click. On a page 4000 wide the limit is 100, so a
  // stroke of 90 by 300 is replaced by the square.
  if (Math.abs(w) < least || Math.abs(h) < least) {
    const side = pageWidth * CLICKED_PICTURE_SHARE;
    // The square lies round the middle of the stroke, which for a click is the point itself.
    return { x: x + w / 2 - side / 2, y: y + h / 2 - side / 2, w: side, h: side };
  }
  // A stroke in any direction ends up with its lower corner and positive sides: x 500 with a width
  // of -200 becomes x 300 with a width of 200.
  return { x: Math.min(x, x + w), y: Math.min(y, y + h), w: Math.abs(w), h: Math.abs(h) };
}
