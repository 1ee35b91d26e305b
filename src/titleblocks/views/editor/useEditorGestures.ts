/*
 * Turns pointer events on the template preview into selections, drags and new drawing. A press
 * arrives on the bare preview, on an item or on a grip. With the select tool it starts a marquee,
 * a move or a grip drag, all in one shared gesture; with a drawing tool a press on the preview
 * adds a text, sets a point of a path or drags out a shape. Later moves and releases reach that
 * gesture through the handlers. Screen points are converted to template points first, and new
 * lines and texts enter the document through editing.edit.
 */
import { type PointerEvent, type RefObject, useRef } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { isToggleSelectKey } from "../../../foundations/model/editing/keyboard";
import { isPointPathTool } from "../../../foundations/model/markup/annotationTools";
import type { TemplateLine, TemplateText, UvPoint } from "../../../foundations/model/scene";
import {
  type GesturePointer,
  type HeldPointer,
  useCanvasGesture,
} from "../../../foundations/views/canvas/useCanvasGesture";
import { useSteadyHandlers } from "../../../foundations/views/canvas/useSteadyHandlers";
import { useAnnotationDraw } from "../../../foundations/views/markup/useAnnotationDraw";
import { lineKey, type TemplateItemKey, textKey } from "../../model/editing/templateItems";
import { templateSnapTargets } from "../../model/editing/templateSnapping";
import {
  drawDrag,
  drawingPoint,
  type EditorFeedback,
  gripDrag,
  marqueeDrag,
  moveDrag,
  snapTolerancePx,
  type TemplateGrip,
} from "./templateDrags";
import type { TemplateEditDoc, TemplateEditing } from "./useTemplateEditing";

/**
 * Also the filter for tool keys: a key whose tool is not in this list chooses nothing in the
 * editor.
 */
export const editorTools = [
  "select",
  "annLine",
  "annPolyline",
  "annPolygon",
  "annRect",
  "annText",
] as const;
export type EditorTool = (typeof editorTools)[number];

/** Height of the letters of a new text, in inches */
const NEW_TEXT_HEIGHT = 0.1;

interface EditorGestureOptions {
  editing: TemplateEditing;
  tool: EditorTool;
  onTool: (tool: EditorTool) => void;
  transform: ViewTransform;
  previewRef: RefObject<HTMLElement | null>;
  /** A text was added, whose words are still to be typed. */
  onNewText: () => void;
}

export type EditorGestures = ReturnType<typeof useEditorGestures>;

/** Presses and drags on the preview: what they select, move, reshape and draw. */
export function useEditorGestures(options: EditorGestureOptions) {
  const { editing, tool, onTool, transform, previewRef, onNewText } = options;
  // The document as it was when a drag began. endDrag is given it at the end, and a cancelled drag
  // shows its template again, so it has to be taken before the drag changes anything.
  const pressed = useRef<TemplateEditDoc>(undefined);

  // The corner of the preview is measured at each call, as scrolling or a new layout may have
  // moved it. Without an element the corner counts as 0, 0.
  function pointAt({ clientX, clientY }: Pick<PointerEvent, "clientX" | "clientY">): UvPoint {
    const { left = 0, top = 0 } = previewRef.current?.getBoundingClientRect() ?? {};
    return transform.toWorld(clientX - left, clientY - top);
  }

  function pointerOf(event: HeldPointer): GesturePointer {
    const { shiftKey: shift, altKey: alt } = event;
    return { at: pointAt(event), scale: transform.scale, shift, alt };
  }

  const gesture = useCanvasGesture<EditorFeedback>({
    containerRef: previewRef,
    pointerOf,
    beginChange() {
      pressed.current = editing.document();
    },
    endChange() {
      if (pressed.current) editing.endDrag(pressed.current);
    },
    cancelChange() {
      if (pressed.current) editing.showDrag(pressed.current.template);
    },
  });

  function addLine(line: TemplateLine): void {
    const { template } = editing.now();
    const lines = [...template.lines, line];
    // Lines are keyed by index and the new one is last: after 3 lines it gets index 3, which is
    // lines.length - 1.
    editing.edit({ template: { ...template, lines } }, { select: [lineKey(lines.length - 1)] });
  }

  // The text hangs from its top, so the letters come below the pressed point. It is selected, and
  // the tool goes back to select, so that the next press does not add another text.
  function addText({ u: x, v: y }: UvPoint): void {
    const { template } = editing.now();
    const text: TemplateText = { text: "TEXT", x, y, height: NEW_TEXT_HEIGHT, vAlign: "top" };
    const texts = [...template.texts, text];
    editing.edit({ template: { ...template, texts } }, { select: [textKey(texts.length - 1)] });
    onTool("select");
    onNewText();
  }

  const path = useAnnotationDraw({
    tool,
    // Nothing here draws callouts.
    calloutSize: { w: 0, h: 0 },
    commit(item) {
      // Only items made of points can become template lines; others are dropped.
      if (!("points" in item)) return;
      const { type, x, y, points } = item;
      // The points are relative to the origin of the item: x = 2 with u = 0.5 gives 2.5.
      const drawn = points.map(({ u, v }): [number, number] => [x + u, y + v]);
      // A closed line runs back by itself: with its first point twice, it could be torn open.
      if (type === "polygon") addLine({ points: drawn.slice(0, -1), closed: true });
      else addLine({ points: drawn });
    },
  });

  function pressPreview(event: PointerEvent<Element>): void {
    if (event.button !== 0) return;
    if (tool === "select") {
      // With the toggle key the marquee builds on the present selection. Without it the press
      // clears the selection at once, even if no drag follows.
      const base = isToggleSelectKey(event) ? editing.now().selection : [];
      editing.select(base);
      gesture.start(event, marqueeDrag(editing, base, pointAt(event)));
      return;
    }
    const targets = templateSnapTargets(editing.now().template, []);
    const from = drawingPoint(pointerOf(event), targets);
    if (tool === "annText") addText(from);
    else if (isPointPathTool(tool)) {
      // A distance on the screen turned into one on the template: it stays the same in pixels and
      // covers less of the template the further one zooms in.
      const tolerance = snapTolerancePx / transform.scale;
      path.click(tool, from, { press: event, pointer: pointAt(event), tolerance });
    } else {
      // The tools left over draw by dragging; anything but annLine makes a rectangle.
      const type = tool === "annLine" ? "line" : "rect";
      gesture.start(event, drawDrag({ type, from, targets, addLine }));
    }
  }

  /** For what lies over the preview; with another tool, presses go through to the paper. */
  const itemPresses = useSteadyHandlers({
    item(event: PointerEvent<Element>, key: TemplateItemKey): void {
      if (event.button !== 0 || tool !== "select") return;
      const { selection } = editing.now();
      const isSelected = selection.includes(key);
      if (isToggleSelectKey(event)) {
        // Keeps the press from the preview below, which would answer the same toggle key with a
        // marquee.
        event.stopPropagation();
        editing.select(
          isSelected ? selection.filter((other) => other !== key) : [...selection, key],
        );
        return;
      }
      // Pressing an item of the selection drags all of it; pressing another one selects and drags
      // that one alone.
      const keys = isSelected ? selection : [key];
      editing.select(keys);
      gesture.start(event, moveDrag(editing, { keys, pressed: key }, pointAt(event)));
    },
    grip(event: PointerEvent<Element>, grip: TemplateGrip): void {
      if (event.button !== 0 || tool !== "select") return;
      gesture.start(event, gripDrag(editing, grip, pointAt(event)));
    },
  });

  return {
    ...{ gesture, path, itemPresses, pointAt },
    /** For the element of the preview */
    handlers: {
      onPointerDown: pressPreview,
      onPointerMove(event: PointerEvent<Element>) {
        // A running drag has the move to itself, and a path follows the pointer only once it has
        // been begun.
        if (gesture.move(event) || !path.sequence) return;
        const targets = templateSnapTargets(editing.now().template, []);
        path.hover(drawingPoint(pointerOf(event), targets), event.shiftKey);
      },
      onPointerUp: (event: PointerEvent<Element>) => void gesture.release(event),
    },
  };
}
