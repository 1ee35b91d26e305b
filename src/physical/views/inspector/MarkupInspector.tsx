/*
 * Edits a markup item through the shared annotation fields, for the view that the item belongs to.
 * That view decides which box is shown, which tags a tag key lists and how a new frame becomes a
 * size. Changes come back as one patch and go to the store's annotation update.
 */
import { memo } from "react";
import { physicalViewOr } from "../../../foundations/model/canvas/viewKinds";
import type { Annotation, SceneComponent } from "../../../foundations/model/scene";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import {
  type AnnotationPatch,
  AnnotationProperties,
} from "../../../foundations/views/markup/AnnotationProperties";
import { type EditorStore, useEditor } from "../../../store/editorStore";
import { activeComponents } from "../../../store/model/activeDrawing";
import { tagsInView } from "../../model/components/drawingModules";
import { markupFrameSize, markupView, sizeWithFrame } from "../../model/components/markupFrames";
import styles from "./inspector.module.css";

/** Markup of a physical view. It is flat, and belongs to the view that it was drawn in. */
export const MarkupInspector = memo(function MarkupInspector({
  item,
  annotation,
}: {
  item: SceneComponent;
  annotation: Annotation;
}) {
  const { id, size, textSize } = item;
  const { tagKeyNotes } = annotation;
  const view = useEditor(({ scene }) => markupView(item, physicalViewOr(scene.view.active)));
  const update = useEditor((state) => state.updateAnnotation);
  // A list built anew on each call would count as a change at every store update, so the selector
  // is wrapped to keep its result stable. Only a tag key needs the list; other markup gets
  // undefined.
  const tags = useEditor(
    useStableSelector(({ scene }: EditorStore) =>
      annotation.annotationType === "tagKey"
        ? tagsInView(activeComponents(scene), view, tagKeyNotes)
        : undefined,
    ),
  );

  // The shared fields know a flat frame, while the item stores a size. `frame` is therefore taken
  // out of the patch and turned into `size` for this view, and a patch without a frame leaves the
  // size alone.
  function applyPatch({ frame, ...patch }: AnnotationPatch): void {
    update(id, { ...patch, ...(frame && { size: sizeWithFrame(size, view, frame) }) });
  }
  return (
    <>
      <AnnotationProperties
        value={{ ...annotation, ...(textSize !== undefined && { textSize }) }}
        box={markupFrameSize(item, view)}
        onChange={applyPatch}
        legendEntries={tags}
        onTagKeyNote={(tagId, note) =>
          update(id, { tagKeyNotes: { ...tagKeyNotes, [tagId]: note } })
        }
      />
      <p className={styles.note}>
        View: {view} (only shown in this workspace + matching sheet viewports)
      </p>
    </>
  );
});
