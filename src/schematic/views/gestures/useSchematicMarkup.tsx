/*
 * Lets the user draw, select, drag and retype annotations on a schematic page. A press arrives
 * through `pressMark`, or through `pressNear` when it landed beside an item. The selection command
 * then answers which items are held: a single one goes to the shared markup gestures, several go
 * to the caller's `holdItems`. Drags and committed text are written to the editor store, whereas
 * the id of the item whose text is open is local state.
 */
import { type PointerEvent, type ReactNode, useState } from "react";
import type { PrimitivePart } from "../../../foundations/model/drawing/drawPrimitives";
import { hitTestAnnotation } from "../../../foundations/model/markup/markupHits";
import { schematicMarkup } from "../../../foundations/model/markup/markupSurfaces";
import type { Id, Point } from "../../../foundations/model/scene";
import { CanvasOverlay } from "../../../foundations/views/canvas/CanvasOverlay";
import { AnnotationHandles } from "../../../foundations/views/markup/AnnotationHandles";
import { DrawingPreview } from "../../../foundations/views/markup/DrawingPreview";
import { AnnotationTextEditor } from "../../../foundations/views/markup/InlineTextEditor";
import { useMarkupGestures } from "../../../foundations/views/markup/useMarkupGestures";
import { pressMark as pressMarkup, type TakenItem } from "../../../store/commands/itemPresses";
import { editorStore, useEditor } from "../../../store/editorStore";
import { surfaceSelection } from "../../../store/model/selection";
import { isWiringTool } from "../../model/editor/portPicks";
import type { Press } from "../editor/canvasContract";
import type { PaneState } from "../editor/useEditorState";

/** Markup on the page: the gestures of all surfaces, in units of the schematic. */
export function useSchematicMarkup(
  { drawing, camera, mode: { tool }, gesture }: PaneState,
  /** Several selected items move together, also with devices among them. */
  holdItems: (taken: TakenItem, press: Press) => void,
) {
  const { page } = drawing;
  const { transform } = camera;
  const store = editorStore.getState();
  const [editedId, setEditedId] = useState<Id | null>(null);
  const markup = useMarkupGestures({
    surface: schematicMarkup,
    tool,
    snaps: false,
    // `uvPoint` only renames x and y to the u and v that markup works in; it scales nothing.
    pointAt: (event) => uvPoint(camera.pointAt(event)),
    scale: transform.scale,
    start: gesture.start,
    onPlace: store.addSchematicAnnotation,
    onEditText: setEditedId,
    onDrag: store.updateSchematicAnnotationLive,
  });
  // Undefined for an empty selection and for two or more items alike, so handles belong to a lone
  // item: one selected id gives that id, two give undefined.
  const onlyId = useEditor((state) => {
    const [id, ...others] = surfaceSelection(state, "schematic");
    return others.length === 0 ? id : undefined;
  });
  // Finds nothing for an id that is no annotation of this page. An item that disappears while its
  // text is open thus closes the editor without a reset of `editedId`.
  const itemOf = (id: Id | null | undefined) => page.annotations.find((item) => item.id === id);
  const [only, edited] = [itemOf(onlyId), itemOf(editedId)];

  /** With a tool for wires in hand, markup is no more than paper. */
  function pressMark(id: Id, press: Press, part?: PrimitivePart): void {
    const item = itemOf(id);
    // These exits come before `stopPropagation`, so a press that markup turns down still travels
    // on to the elements around it.
    if (!item || markup.drawsOver(press, id) || isWiringTool(tool)) return;
    press.stopPropagation();
    const editing = { hasTool: markup.isToolInHand, onEdit: setEditedId };
    const taken = pressMarkup("schematic", item, press, editing);
    // `held` can also be empty, and then no drag starts.
    if (taken.held.length > 1) holdItems(taken, press);
    else if (taken.held.length === 1) {
      const grip = { kind: "body", byLeader: part === "leader" } as const;
      markup.grab(press, { id, item, grip, click: taken.click });
    }
  }

  // The handles give way while text is being edited.
  const handles: ReactNode = only && !edited && tool === "select" && (
    <AnnotationHandles
      item={only}
      surface={schematicMarkup}
      transform={transform}
      onPress={(grip, press: PointerEvent<SVGElement>) =>
        markup.grab(press, { id: only.id, item: only, grip })
      }
    />
  );
  return {
    ...markup,
    pressMark,

    /** Takes a press beside an item that is too thin to be hit. */
    pressNear(press: Press, point: Point): boolean {
      // Where several items are hit, the last of the list wins. The answer is true even if
      // `pressMark` then turns the press down.
      const near = page.annotations.findLast((item) => hitTestAnnotation(item, uvPoint(point)));
      if (near) pressMark(near.id, press);
      return near !== undefined;
    },

    /** Over the page, in screen pixels. */
    element: (
      <>
        <CanvasOverlay>
          {handles}
          <DrawingPreview
            sequence={markup.sequence}
            draft={gesture.feedback.draft}
            transform={transform}
          />
        </CanvasOverlay>
        {edited && (
          <AnnotationTextEditor
            key={edited.id}
            item={edited}
            surface={schematicMarkup}
            transform={transform}
            onCommit={(text) => store.updateSchematicAnnotation(edited.id, { text })}
            onClose={() => setEditedId(null)}
          />
        )}
      </>
    ),
  };
}

function uvPoint({ x, y }: Point): { u: number; v: number } {
  return { u: x, v: y };
}
