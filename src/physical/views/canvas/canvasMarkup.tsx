import { type PointerEvent, type RefObject, useRef } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { annotationShownInView } from "../../../foundations/model/markup/annotation";
import {
  isAnnotationTool,
  isTextBoxAnnotation,
} from "../../../foundations/model/markup/annotationTools";
import type {
  MarkupGrip,
  MarkupItem,
  MarkupPatch,
} from "../../../foundations/model/markup/markupGestures";
import {
  elevationMarkup,
  type MarkupSurface,
  paperPlanMarkup,
  planMarkup,
} from "../../../foundations/model/markup/markupSurfaces";
import type { Annotation, Id, SceneComponent, UvPoint } from "../../../foundations/model/scene";
import { beginPlacedText } from "../../../foundations/services/typingRun";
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

interface CanvasMarkupOptions {
  page: CanvasPage;
  containerRef: RefObject<HTMLElement | null>;
  tool: string;
  pointAt: (event: { clientX: number; clientY: number }) => UvPoint;
  /** Where a dragged corner of a measurement catches hold */
  snappedPointAt: (event: PointerEvent<Element>) => UvPoint;
  scale: number;
  /** The plan has a vector page that takes what is drawn on it. */
  hasVectorPage: boolean;
  /** Opens the text of an item, or of a piece of the page. */
  onOpen: (text: { kind: "text"; id: Id } | { kind: "pieceText"; piece: number }) => void;
}

/** Binds the shared markup gestures to the components of a physical view. */
export function useCanvasMarkup(options: CanvasMarkupOptions) {
  const { page, containerRef, tool, pointAt, snappedPointAt, scale } = options;
  const { view } = page;
  const store = editorStore.getState();
  const surface = markupSurface(page);
  /** Set while the corner of a measurement is dragged */
  const snapped = useRef<UvPoint | null>(null);
  const measuresCorner = useRef(false);

  const gestures = useMarkupGestures({
    surface,
    containerRef,
    tool: isAnnotationTool(tool) ? tool : "",
    // Markup of the physical views has no grid to keep to.
    snaps: false,
    pointAt: (event) => snapped.current ?? pointAt(event),
    scale,
    beginChange: store.beginChange,
    // Escape ends a drag where it is, as it does for all items of these views.
    cancelChange: store.endChange,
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

  return {
    ...gestures,
    surface,
    isToolInHand: isAnnotationTool(tool),
    grabHandle(event: PointerEvent<Element>, id: Id, item: MarkupItem, grip: MarkupGrip): void {
      measuresCorner.current = item.measure !== undefined && grip.kind === "vertex";
      gestures.grab(event, id, item, grip);
    },
    move(event: PointerEvent<Element>): boolean {
      const snaps = measuresCorner.current && event.buttons !== 0 && !event.shiftKey;
      snapped.current = snaps ? snappedPointAt(event) : null;
      const isUsed = gestures.move(event);
      snapped.current = null;
      return isUsed;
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

function markupSurface({ view, textScale }: CanvasPage): MarkupSurface {
  if (view !== "plan") return elevationMarkup;
  return textScale === 1 ? paperPlanMarkup : planMarkup;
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
      yDown={false}
      textScale={page.textScale}
      transform={transform}
      onCommit={(text) => {
        editorStore.getState().updateAnnotation(id, { text });
        onEnd();
      }}
      onCancel={onEnd}
    />
  );
}
