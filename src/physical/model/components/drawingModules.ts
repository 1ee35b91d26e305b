import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { rotatePrimitives } from "../../../foundations/model/drawing/rotatePrimitives";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { type Box, boxAround } from "../../../foundations/model/geometry/boxes";
import {
  annotationDefaultSize,
  annotationDefaults,
  annotationShownInView,
  annotationVisibilityForView,
  type TagListEntry,
  tagKeyEntries,
} from "../../../foundations/model/markup/annotation";
import { drawAnnotation } from "../../../foundations/model/markup/drawAnnotation";
import type {
  Annotation,
  AnnotationModulePiece,
  AnnotationType,
  ComponentKind,
  Id,
  PhysicalView,
  SceneComponent,
  Size,
  Vec3,
  ViewKind,
} from "../../../foundations/model/scene";
import { noteTextSize } from "../../../foundations/model/text/textSizes";

/**
 * Markup of the physical views is a component that carries an annotation. A drawing module is
 * equipment drawn out of such markup: its pieces stand on one component, placed round the centre of
 * the component's box.
 *
 *   ┌──────────────┐
 *   │ ┌───┐        │      piece.u, piece.v: from the module's centre ●
 *   │ │ ● ├─── ●   │      to the centre of the piece
 *   │ └───┘        │
 *   └──────────────┘
 */

/** The views in which modules are drawn: each shows only those drawn for it. */
export type ModuleView = NonNullable<SceneComponent["moduleView"]>;

export function isElevationOrSectionView(view: ViewKind): view is ModuleView {
  return view === "elevation" || view === "section";
}

export function isAnnotationModule(
  component: Pick<SceneComponent, "moduleId" | "modulePieces">,
): boolean {
  return Boolean(component.moduleId || component.modulePieces?.length);
}

// ── Markup as components ─────────────────────────────────────────────────────

interface NewAnnotationComponent {
  id: Id;
  type: AnnotationType;
  view: PhysicalView;
  /** Centre of the box */
  center: Vec3;
  size?: { w: number; h: number; d?: number };
  props?: Partial<Annotation>;
}

/** A markup item that shows only in the view that it was drawn in. */
export function newAnnotationComponent(item: NewAnnotationComponent): SceneComponent {
  const { id, type, view, center, size = annotationDefaultSize(type, "model"), props } = item;
  const annotation: Annotation = {
    ...annotationDefaults(type, view),
    ...props,
    annotationType: type,
    createdInView: view,
  };
  const label = type === "tag" ? annotation.tagChars : annotation.text;
  const showsLabel = type === "tag" || type === "callout" || type === "text";
  return {
    id,
    kind: "annotation",
    ...(showsLabel && { label }),
    size: { w: size.w, h: size.h, d: size.d ?? MARKUP_DEPTH },
    placement: { type: "absolute", pos: { ...center } },
    textSize: noteTextSize,
    ...annotationVisibilityForView(view),
    showCenterDim: false,
    showBottomDim: false,
    annotation,
  };
}

const MARKUP_DEPTH = 0.1;

/** The rows of a tag key: the tags that show in its view. */
export function tagsInView(
  components: readonly SceneComponent[],
  view: ViewKind,
  notes?: Record<string, string>,
): TagListEntry[] {
  const shown = components.flatMap(({ id, kind, annotation }) =>
    kind === "annotation" && annotation && annotationShownInView(annotation, view)
      ? [{ ...annotation, id }]
      : [],
  );
  return tagKeyEntries(shown, notes);
}

// ── From markup to a module ──────────────────────────────────────────────────

/** The box of a component as its view shows it; nothing when it hangs on another component. */
function componentRectInView(
  { placement, size }: SceneComponent,
  view: ModuleView,
): Box | undefined {
  if (placement.type !== "absolute") return undefined;
  const { pos } = placement;
  const [u, w] = view === "elevation" ? [pos.x, size.w] : [pos.y, size.d];
  return { x: u - w / 2, y: pos.z - size.h / 2, w, h: size.h };
}

const LEAST_SIDE = 0.01;

/** The box round all boxes, never flat. */
function unionRects(rects: readonly Box[]): Box | undefined {
  if (rects.length === 0) return undefined;
  const { x, y, w, h } = boxAround(rects);
  return { x, y, w: Math.max(w, LEAST_SIDE), h: Math.max(h, LEAST_SIDE) };
}

interface DrawnModule {
  /** The box round all pieces, in the view. */
  bounds: Box;
  pieces: AnnotationModulePiece[];
}

export function moduleFromAnnotations(
  components: readonly SceneComponent[],
  view: ModuleView,
): DrawnModule | undefined {
  const sources = components.flatMap((component) => {
    const rect = componentRectInView(component, view);
    return component.annotation && rect
      ? [{ component, annotation: component.annotation, rect }]
      : [];
  });
  const bounds = unionRects(sources.map(({ rect }) => rect));
  if (!bounds) return undefined;

  const [centerU, centerV] = [bounds.x + bounds.w / 2, bounds.y + bounds.h / 2];
  const pieces = sources.map(({ component: { id, textSize, rotationDeg }, annotation, rect }) => ({
    id,
    u: rect.x + rect.w / 2 - centerU,
    v: rect.y + rect.h / 2 - centerV,
    w: rect.w,
    h: rect.h,
    ...(textSize !== undefined && { textSize }),
    ...(rotationDeg && { rotationDeg }),
    annotation: copyRecords(annotation),
  }));
  return { bounds, pieces };
}

/** The mean place of components on the floor: where a module made of them stands in depth. */
export function meanPlanPosition(components: readonly SceneComponent[]): { x: number; y: number } {
  const places = components.flatMap(({ placement }) =>
    placement.type === "absolute" ? [placement.pos] : [],
  );
  const mean = (axis: "x" | "y") =>
    places.reduce((sum, pos) => sum + pos[axis], 0) / Math.max(1, places.length);
  return { x: mean("x"), y: mean("y") };
}

/** Size and centre of the component for a drawn box. `depth` runs away from the viewer. */
export function modulePlacementForView(
  view: ModuleView,
  bounds: Box,
  { depth, position }: { depth: number; position: { x: number; y: number } },
): { size: Size; pos: Vec3 } {
  const u = bounds.x + bounds.w / 2;
  const z = bounds.y + bounds.h / 2;
  const pos = view === "elevation" ? { x: u, y: position.y, z } : { x: position.x, y: u, z };
  return { size: sizeInView(view, bounds, depth), pos };
}

/** Size of a module as its pieces give it; nothing without a piece that has an extent. */
export function moduleSizeForView(
  view: ModuleView,
  pieces: readonly AnnotationModulePiece[] | undefined,
  depth: number,
): Size | undefined {
  const extent = pieceExtent(pieces ?? []);
  return extent && sizeInView(view, extent, depth);
}

function pieceExtent(
  pieces: readonly AnnotationModulePiece[],
): { w: number; h: number } | undefined {
  const union = unionRects(pieces.map(({ u, v, w, h }) => ({ x: u - w / 2, y: v - h / 2, w, h })));
  if (!union || !Number.isFinite(union.w) || !Number.isFinite(union.h)) return undefined;
  return { w: union.w, h: union.h };
}

function sizeInView(view: ModuleView, { w, h }: { w: number; h: number }, depth: number): Size {
  const away = Math.max(0, depth);
  return view === "elevation" ? { w, h, d: away } : { w: away, h, d: w };
}

// ── Editing a module ─────────────────────────────────────────────────────────

const moduleExcludedKinds: readonly ComponentKind[] = ["rack", "rackItem", "person", "annotation"];

/** Whether the user may draw in the component here; one without pieces starts an empty module. */
export function canEditModule(component: SceneComponent, view: ViewKind): boolean {
  if (!isElevationOrSectionView(view) || moduleExcludedKinds.includes(component.kind)) return false;
  return !component.modulePieces?.length || component.moduleView === view;
}

/** A piece on its own, as markup that the user can edit. */
export function modulePieceComponent(
  piece: AnnotationModulePiece,
  module: SceneComponent,
  { view, id }: { view: ModuleView; id: Id },
): SceneComponent {
  const { annotation, u, v, w, h, textSize, rotationDeg } = piece;
  const { x, y, z } =
    module.placement.type === "absolute" ? module.placement.pos : { x: 0, y: 0, z: 0 };
  const inElevation = view === "elevation";
  const pos = inElevation ? { x: x + u, y, z: z + v } : { x, y: y + u, z: z + v };
  const label = annotation.text ?? annotation.tagChars;
  return {
    id,
    kind: "annotation",
    ...(label !== undefined && { label }),
    size: inElevation ? { w, h, d: MARKUP_DEPTH } : { w: MARKUP_DEPTH, h, d: w },
    placement: { type: "absolute", pos },
    ...(textSize !== undefined && { textSize }),
    ...(rotationDeg && { rotationDeg }),
    ...annotationVisibilityForView(view),
    showCenterDim: false,
    showBottomDim: false,
    annotation: { ...copyRecords(annotation), createdInView: view },
  };
}

// ── Drawing a module ─────────────────────────────────────────────────────────

/** The pieces of a module round the centre of its drawn box. */
export function drawModulePieces(
  { id, label, modulePieces = [] }: SceneComponent,
  box: Box,
  { view, textScale }: { view: ViewKind; textScale?: number },
): DrawPrimitive[] {
  const [centerU, centerV] = [box.x + box.w / 2, box.y + box.h / 2];
  return modulePieces.flatMap((piece) => {
    const { u, v, w, h, textSize, rotationDeg = 0 } = piece;
    // A module of the library is the same everywhere: it measures nothing and lists no tags.
    const { measure, tagKeyNotes, ...annotation } = piece.annotation;
    const shapes = drawAnnotation({
      ...annotation,
      text: annotation.text ?? label,
      id: `${id}-${piece.id}`,
      ownerId: id,
      x: centerU + u - w / 2,
      y: centerV + v - h / 2,
      w,
      h,
      textSize,
      view,
      textScale,
    });
    rotatePrimitives(shapes, centerU + u, centerV + v, rotationDeg);
    return shapes;
  });
}
