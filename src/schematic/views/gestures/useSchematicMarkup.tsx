import { type PointerEvent, type ReactNode, useState } from "react";
import type { PrimitivePart } from "../../../foundations/model/drawing/drawPrimitives";
import { isTextBoxAnnotation } from "../../../foundations/model/markup/annotationTools";
import { hitTestAnnotation } from "../../../foundations/model/markup/markupHits";
import { schematicMarkup } from "../../../foundations/model/markup/markupSurfaces";
import { boundaryScale } from "../../../foundations/model/paper/paperSizes";
import type { Id, Point } from "../../../foundations/model/scene";
import { CanvasOverlay } from "../../../foundations/views/canvas/CanvasOverlay";
import { AnnotationHandles } from "../../../foundations/views/markup/AnnotationHandles";
import { DrawingPreview } from "../../../foundations/views/markup/DrawingPreview";
import { AnnotationTextEditor } from "../../../foundations/views/markup/InlineTextEditor";
import { useMarkupGestures } from "../../../foundations/views/markup/useMarkupGestures";
import { pressItem } from "../../../store/commands/itemPresses";
import { editorStore, useEditor } from "../../../store/editorStore";
import { surfaceSelection } from "../../../store/model/selection";
import { isWiringTool } from "../../model/editor/portPicks";
import type { EditorTool } from "../../model/editor/toolMode";
import type { Press } from "../editor/canvasContract";
import type { EditorCamera } from "../editor/useEditorCamera";
import type { PageDrawing } from "../editor/usePageDrawing";

/** Markup on the page: the gestures of all surfaces, in units of the schematic. */
export function useSchematicMarkup({
  drawing,
  camera,
  tool,
  holdItems,
}: {
  drawing: PageDrawing;
  camera: EditorCamera;
  tool: EditorTool;
  /** Several selected items move together, also with devices among them. */
  holdItems: (ids: readonly Id[], press: Press) => void;
}) {
  const { page } = drawing;
  const { containerRef, transform } = camera;
  const store = editorStore.getState();
  const [editedId, setEditedId] = useState<Id | null>(null);
  const markup = useMarkupGestures({
    surface: schematicMarkup,
    containerRef,
    tool,
    snaps: false,
    pointAt: (event) => uvPoint(camera.pointAt(event)),
    scale: transform.scale,
    beginChange: store.beginChange,
    cancelChange: store.cancelChange,
    onPlace: store.addSchematicAnnotation,
    onEditText: setEditedId,
    onDrag: store.updateSchematicAnnotationLive,
  });
  const onlyId = useEditor((state) => {
    const [id, ...others] = surfaceSelection(state, "schematic");
    return others.length === 0 ? id : undefined;
  });
  const itemOf = (id: Id | null | undefined) => page.annotations.find((item) => item.id === id);
  const [only, edited] = [itemOf(onlyId), itemOf(editedId)];

  /** With a tool for wires in hand, markup is no more than paper. */
  function pressMark(id: Id, press: Press, part?: PrimitivePart): void {
    const item = itemOf(id);
    if (!item || markup.sequenceOpen() || isWiringTool(tool)) return;
    press.stopPropagation();
    const opens = isTextBoxAnnotation(item.annotationType);
    const { held, isSecond } = pressItem("schematic", id, press, { opens });
    if (opens && isSecond) setEditedId(id);
    else if (held.length > 1) holdItems(held, press);
    else if (held.length === 1) {
      markup.grab(press, id, item, { kind: "body", byLeader: part === "leader" });
    }
  }

  const handles: ReactNode = only && !edited && !markup.sequence && !isWiringTool(tool) && (
    <AnnotationHandles
      item={only}
      surface={schematicMarkup}
      transform={transform}
      onPress={(grip, press: PointerEvent<SVGElement>) => markup.grab(press, only.id, only, grip)}
    />
  );
  return {
    ...markup,
    pressMark,

    /** Takes a press beside an item that is too thin to be hit. */
    pressNear(press: Press, point: Point): boolean {
      const near = page.annotations.findLast((item) => hitTestAnnotation(item, uvPoint(point)));
      if (near) pressMark(near.id, press);
      return near !== undefined;
    },

    /** Over the page, in screen pixels. */
    element: (
      <>
        <CanvasOverlay>
          {handles}
          <DrawingPreview sequence={markup.sequence} draft={markup.draft} transform={transform} />
        </CanvasOverlay>
        {edited && (
          <AnnotationTextEditor
            key={edited.id}
            item={edited}
            yDown
            textScale={boundaryScale}
            transform={transform}
            onCommit={(text) => {
              store.updateSchematicAnnotation(edited.id, { text });
              setEditedId(null);
            }}
            onCancel={() => setEditedId(null)}
          />
        )}
      </>
    ),
  };
}

function uvPoint({ x, y }: Point): { u: number; v: number } {
  return { u: x, v: y };
}
