import { isWallView } from "../../../foundations/model/canvas/viewKinds";
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { rotatePrimitives } from "../../../foundations/model/drawing/rotatePrimitives";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { type Box, boxCentre } from "../../../foundations/model/geometry/boxes";
import {
  annotationDefaultSize,
  annotationDefaults,
  annotationShownInView,
  annotationVisibilityForView,
  type TagListEntry,
  tagKeyEntries,
} from "../../../foundations/model/markup/annotation";
import { drawAnnotation } from "../../../foundations/model/markup/drawAnnotation";
import { markupTypes } from "../../../foundations/model/markup/markupTypes";
import type {
  Annotation,
  AnnotationModulePiece,
  AnnotationType,
  ComponentKind,
  Id,
  PhysicalView,
  SceneComponent,
  Size,
  UvPoint,
  Vec3,
  ViewKind,
} from "../../../foundations/model/scene";
import { noteTextSize } from "../../../foundations/model/text/textSizes";
import type { LibraryPartItem } from "../../../library/model/libraryFile";
import { pieceExtent } from "./moduleExtents";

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

/** The view that shows the drawing of a module: of one turned against its wall it is the other one. */
export function viewOfModule({
  moduleView,
  sideways,
}: Pick<SceneComponent, "moduleView" | "sideways">): ModuleView | undefined {
  return moduleView && pictureView(moduleView, sideways);
}

/** What is turned against its wall shows in the elevation what others show in the section. */
export function pictureView<V extends PhysicalView>(
  view: V,
  facing: SceneComponent["sideways"],
): V | ModuleView {
  if (!facing || view === "plan") return view;
  return view === "elevation" ? "section" : "elevation";
}

/**
 * Sides are drawn with the wall on the left, and fronts from before them. Others are seen the other
 * way round.
 */
export function isSeenMirrored(view: PhysicalView, facing: SceneComponent["sideways"]): boolean {
  return facing === (view === "elevation" ? "left" : "right");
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
  const showsLabel = type === "tag" || markupTypes[type].text === "typed";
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

/** Dimensions and tag keys tell of the drawing around them: they are no part of what is drawn. */
export function isModulePart({ annotation }: SceneComponent, view: ModuleView): boolean {
  if (!annotation || annotation.measure || annotation.annotationType === "tagKey") return false;
  return annotationShownInView(annotation, view);
}

interface DrawnModule {
  /** As far as it was drawn, in the view */
  bounds: Box;
  middle: UvPoint;
  /** Round the middle */
  pieces: AnnotationModulePiece[];
}

export function moduleFromAnnotations(
  components: readonly SceneComponent[],
  view: ModuleView,
): DrawnModule | undefined {
  const pieces = components.flatMap((component): AnnotationModulePiece | [] => {
    const { id, annotation, placement, size, textSize, rotationDeg } = component;
    // What hangs on another component is its markup.
    if (!annotation || placement.type !== "absolute") return [];
    const { x, y, z } = placement.pos;
    const [u, w] = view === "elevation" ? [x, size.w] : [y, size.d];
    return {
      ...{ id, u, v: z, w, h: size.h },
      ...(textSize !== undefined && { textSize }),
      ...(rotationDeg && { rotationDeg }),
      annotation: copyRecords(annotation),
    };
  });
  return centredModule(pieces);
}

/** Older drawings lie round the middle of all their pieces, whatever of them can be seen. */
export function centredModule(pieces: readonly AnnotationModulePiece[]): DrawnModule | undefined {
  const bounds = pieceExtent(pieces);
  if (!bounds) return undefined;
  const middle = boxCentre(bounds);
  const centred = pieces.map((piece) => ({
    ...piece,
    u: piece.u - middle.u,
    v: piece.v - middle.v,
  }));
  return { bounds, middle, pieces: centred };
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
  const { u, v: z } = boxCentre(bounds);
  const pos = view === "elevation" ? { x: u, y: position.y, z } : { x: position.x, y: u, z };
  return { size: moduleSize(view, bounds, depth), pos };
}

function moduleSize(view: ModuleView, { w, h }: Pick<Box, "w" | "h">, depth: number): Size {
  const away = Math.max(0, depth);
  return view === "elevation" ? { w, h, d: away } : { w: away, h, d: w };
}

/** As large as its drawing, and as deep as before */
export function sizeWithDrawing(
  { moduleView = "elevation", size }: Pick<SceneComponent, "moduleView" | "size">,
  bounds: Pick<Box, "w" | "h">,
): Size {
  return moduleSize(moduleView, bounds, moduleView === "elevation" ? size.d : size.w);
}

/** The sides that a drawing gives; it tells nothing of how far its component runs away from it. */
export function drawnSides({
  moduleView = "elevation",
  modulePieces,
}: Pick<SceneComponent, "moduleView" | "modulePieces">): readonly (keyof Size)[] {
  if (!modulePieces?.length) return [];
  return moduleView === "elevation" ? ["w", "h"] : ["h", "d"];
}

type ModuleFields = Required<
  Pick<SceneComponent, "moduleId" | "moduleView" | "modulePieces" | "size">
>;

/** What a part that the user has drawn brings to a component */
export function moduleOfPart(part: LibraryPartItem | undefined): ModuleFields | undefined {
  if (!part?.modulePieces?.length || !part.moduleView) return undefined;
  const { id: moduleId, moduleView, widthIn, depthIn } = part;
  const drawn = centredModule(copyRecords(part.modulePieces));
  if (!drawn) return undefined;
  const size = moduleSize(moduleView, drawn.bounds, moduleView === "section" ? widthIn : depthIn);
  return { moduleId, moduleView, modulePieces: drawn.pieces, size };
}

// ── Editing a module ─────────────────────────────────────────────────────────

const moduleExcludedKinds: readonly ComponentKind[] = ["rack", "rackItem", "person", "annotation"];

/** Whether the user may draw in the component here; one without pieces starts an empty module. */
export function canEditModule(component: SceneComponent, view: ViewKind): boolean {
  if (!isWallView(view) || moduleExcludedKinds.includes(component.kind)) return false;
  return !component.modulePieces?.length || viewOfModule(component) === view;
}

/** Whether the pieces of a module stand on its wall by themselves: meanwhile no view draws it. */
export function isTakenApart({ moduleEditing, moduleEditingPieceIds }: SceneComponent): boolean {
  return Boolean(moduleEditing && moduleEditingPieceIds?.length);
}

/** A piece of a drawing that is seen the other way round. Its texts stay readable. */
export function mirroredPiece({
  annotation,
  rotationDeg,
  ...piece
}: AnnotationModulePiece): AnnotationModulePiece {
  const { textAlign } = annotation;
  return {
    ...piece,
    u: -piece.u,
    ...(rotationDeg && { rotationDeg: -rotationDeg }),
    annotation: {
      ...mirroredMarkup(annotation, piece.w),
      ...(textAlign && { textAlign: mirroredAligns[textAlign] }),
    },
  };
}

/** What it is drawn along and points at, seen the other way round, in a box of this width */
export function mirroredMarkup(annotation: Annotation, width: number): Annotation {
  const { points, leaderEnd, leaderAttach, leaderElbow, measure } = annotation;
  const { offset, labelShift } = measure ?? {};
  return {
    ...annotation,
    ...(points && { points: points.map(({ u, v }) => ({ u: width - u, v })) }),
    ...(leaderEnd && { leaderEnd: mirroredOffset(leaderEnd) }),
    ...(leaderAttach && { leaderAttach: mirroredOffset(leaderAttach) }),
    ...(leaderElbow && { leaderElbow: mirroredOffset(leaderElbow) }),
    ...(measure && {
      measure: {
        ...measure,
        // It counts to the left of the way from the first point to the last.
        ...(offset && { offset: -offset }),
        ...(labelShift && { labelShift: mirroredOffset(labelShift) }),
      },
    }),
  };
}

export function mirroredOffset({ u, v }: UvPoint): UvPoint {
  return { u: -u, v };
}

const mirroredAligns = { left: "right", center: "center", right: "left" } as const;

/** A piece on its own, as markup that the user can edit. `center` is that of its module. */
export function modulePieceComponent(
  piece: AnnotationModulePiece,
  center: Vec3,
  { view, id }: { view: ModuleView; id: Id },
): SceneComponent {
  const { annotation, u, v, w, h, textSize, rotationDeg } = piece;
  const { x, y, z } = center;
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
