import type { PointerEvent } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { annotationShownInView } from "../../../foundations/model/markup/annotation";
import { isTextBoxAnnotation } from "../../../foundations/model/markup/annotationTools";
import type { MarkupItem, MarkupPatch } from "../../../foundations/model/markup/markupGestures";
import { roomMarkup } from "../../../foundations/model/markup/markupSurfaces";
import type { Annotation, Id, SceneComponent, UvPoint } from "../../../foundations/model/scene";
import { beginPlacedText } from "../../../foundations/services/typingRun";
import type { GesturePointer } from "../../../foundations/views/canvas/useCanvasGesture";
import { AnnotationTextEditor } from "../../../foundations/views/markup/InlineTextEditor";
import {
  type PlacedMarkup,
  useMarkupGestures,
} from "../../../foundations/views/markup/useMarkupGestures";
import { editorStore } from "../../../store/editorStore";
import { markupFrameSize } from "../../model/components/markupFrames";
import { componentsForView } from "../../model/components/moveComponents";
import { sceneProjection } from "../../model/components/viewAxes";
import { vectorIndex } from "../../model/pdf/pdfVectorIndex";
import { measuredPlaces } from "../measuring/measureGestures";
import type { CanvasPage } from "./useCanvasPage";

/**
 * A markup component as the shared gestures and editors take it; null for anything else, and for
 * markup of another view.
 */
export function markupItem(
  component: SceneComponent | undefined,
  { view }: Pick<CanvasPage, "view">,
): MarkupItem | null {
  if (!component?.annotation || component.placement.type !== "absolute") return null;
  if (!annotationShownInView(component.annotation, view)) return null;
  const { annotation, placement, rotationDeg, textSize, label } = component;
  const { w, h } = markupFrameSize(component, view);
  const center = sceneProjection(editorStore.getState().scene, view).project(placement.pos);
  const { createdInView: _view, ...look } = annotation;
  return {
    ...look,
    x: center.u - w / 2,
    y: center.v - h / 2,
    w,
    h,
    text: annotation.text ?? label,
    ...(rotationDeg !== undefined && { rotationDeg }),
    ...(textSize !== undefined && { textSize }),
  };
}

interface CanvasMarkupOptions
  extends Pick<Parameters<typeof useMarkupGestures>[0], "tool" | "pointAt" | "scale" | "start"> {
  page: CanvasPage;
  /** Where a dragged corner of a measurement catches hold */
  snappedPlace: (pointer: GesturePointer) => UvPoint;
  /** The plan has a vector page that takes what is drawn on it. */
  hasVectorPage: boolean;
  /** Opens the text of an item, or of a piece of the page. */
  onOpen: (text: { kind: "text"; id: Id } | { kind: "pieceText"; piece: number }) => void;
}

/** Binds the shared markup gestures to the components of a physical view. */
export function useCanvasMarkup(options: CanvasMarkupOptions) {
  const { page, tool, pointAt, scale, start } = options;
  const { view } = page;
  const store = editorStore.getState();
  const surface = roomMarkup(page);
  const gestures = useMarkupGestures({
    ...{ surface, tool, pointAt, scale, start },
    // Markup of the physical views has no grid to keep to.
    snaps: false,
    onPlace: ({ x, y, w, h, ...drawn }: PlacedMarkup) => {
      if (drawn.type === "graphic" && options.hasVectorPage) {
        // Without a size of its own, the picture takes one that suits the page.
        const middle = { x: x + w / 2, y: y + h / 2, w: 0, h: 0 };
        store.addWorkspaceAnnotation({ ...drawn, ...middle, view });
        store.setTool("select");
        return null;
      }
      const id = store.addWorkspaceAnnotation({ ...drawn, x, y, w, h, view });
      const piece = id || !isTextBoxAnnotation(drawn.type) ? null : selectedTextPiece();
      if (piece !== null) {
        beginPlacedText();
        options.onOpen({ kind: "pieceText", piece });
      }
      return id;
    },
    onEditText: (id) => options.onOpen({ kind: "text", id }),
    onDrag: (id, patch) => dragMarkupComponent(view, id, patch),
  });

  /** Where a handle catches hold. Notes have no length that anyone measures. */
  function placeOf({ item, grip }: Parameters<typeof gestures.grab>[1]) {
    if (item.measure) return grip.kind === "vertex" ? options.snappedPlace : undefined;
    const hasLength =
      !isTextBoxAnnotation(item.annotationType) && ["vertex", "box"].includes(grip.kind);
    return hasLength ? measuredPlaces(page) : undefined;
  }

  return {
    ...gestures,
    surface,
    grabHandle(event: PointerEvent<Element>, held: Parameters<typeof gestures.grab>[1]): void {
      gestures.grab(event, held, placeOf(held));
    },
  };
}

/** Of what was just drawn into the page of a plan */
function selectedTextPiece(): number | null {
  const selection = editorStore.getState().planBackgroundSelection;
  if (!selection) return null;
  const { pieces } = vectorIndex(selection.vector);
  return selection.ids.find((id) => pieces[id]?.text) ?? null;
}

/** One step of a drag: the item takes the frame, and the store moves its middle there. */
function dragMarkupComponent(view: CanvasPage["view"], id: Id, patch: MarkupPatch): void {
  const store = editorStore.getState();
  const { x, y, w, h, points, ...leader } = patch;
  if (x === undefined || y === undefined || w === undefined || h === undefined) {
    store.updateAnnotationLive(id, leader satisfies Partial<Annotation>);
    return;
  }
  const component = componentsForView(store.scene, view).find((item) => item.id === id);
  const now = markupItem(component, { view });
  if (!now) return;
  const du = x + w / 2 - (now.x + now.w / 2);
  const dv = y + h / 2 - (now.y + now.h / 2);
  if (points) store.setWorkspaceAnnotationFrame(id, { w, h, points, du, dv });
  else store.resizeAnnotation(id, { w, h }, { du, dv });
}

/** The text of a note, edited where it stands. */
export function NoteEditor({
  page,
  id,
  transform,
  onEnd,
}: {
  page: CanvasPage;
  id: Id;
  transform: ViewTransform;
  onEnd: () => void;
}) {
  const item = markupItem(
    page.components.find((component) => component.id === id),
    page,
  );
  if (!item) return null;
  return (
    <AnnotationTextEditor
      item={item}
      surface={roomMarkup(page)}
      transform={transform}
      onCommit={(text) => editorStore.getState().updateAnnotation(id, { text })}
      onClose={onEnd}
    />
  );
}
