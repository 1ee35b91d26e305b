/*
 * Draws a title block template at the current zoom inside a scrollable frame, with the outlines of
 * its items on top, and hands pointer events on the paper to the gesture handlers. Drawing and
 * outlines share one svg and one transform, so that each outline lies on what it outlines. During
 * a drag the drawing is split into a resting part, made from the template as it was at the start,
 * and a moving part, made from the current one. The draft and the marquee are painted last, above
 * the rest. Without gestures only the drawing and a hint remain.
 */
import { type ReactNode, type RefObject, useMemo } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { Marquee } from "../../../foundations/model/canvas/marquee";
import type { TitleBlockTemplate } from "../../../foundations/model/scene";
import { MarqueeFrame } from "../../../foundations/views/canvas/MarqueeHighlights";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { DrawingPreview } from "../../../foundations/views/markup/DrawingPreview";
import { keepTemplateItems, removeTemplateItems } from "../../model/editing/templateEdits";
import type { TemplateItemKey } from "../../model/editing/templateItems";
import { layoutPreview, type TemplatePreview } from "../../model/editing/templatePreview";
import type { TitleBlockLayout } from "../../model/templateLayout";
import { TemplateDrawing } from "../TemplateDrawing";
import styles from "./EditorPreview.module.css";
import { boxOnScreen, TemplateOverlay } from "./TemplateOverlay";
import type { DraggedItems } from "./templateDrags";
import type { EditorGestures } from "./useEditorGestures";

interface EditorPreviewProps {
  template: TitleBlockTemplate;
  /**
   * Drawn only while nothing is dragged. During a drag PreviewDrawing lays out the resting items
   * itself.
   */
  layout: TitleBlockLayout;
  preview: TemplatePreview;
  transform: ViewTransform;
  scrollRef: RefObject<HTMLDivElement | null>;
  previewRef: RefObject<HTMLDivElement | null>;
  /** Null while the template is shown on other paper than its own */
  gestures: EditorGestures | null;
  /**
   * While true, a single selected item gets no handles, so they can't catch a press that is meant
   * to draw.
   */
  draws: boolean;
  selection: readonly TemplateItemKey[];
  /**
   * Holds field ids, not item keys as the selection does.
   */
  doubtful: ReadonlySet<string>;
}

/** The title block as it will print, with the outlines of its items over it */
export function EditorPreview(props: EditorPreviewProps) {
  const { template, preview, transform, scrollRef, previewRef } = props;
  const { gestures, draws, doubtful } = props;
  const { scale: zoom } = transform;
  const { hits, dragged } = gestures?.gesture.feedback ?? {};
  const selection = useStableValue(props.selection);
  // Items that a marquee has hit look selected before it is let go. The set is memoised because it
  // goes to memoised outlines, which a new set on each render would draw again.
  const marked = useMemo(() => new Set([...selection, ...(hits ?? [])]), [selection, hits]);
  // Null for an empty selection. The first key counts as the only one just where the length is
  // checked to be 1, below.
  const [onlyItem = null] = selection;
  return (
    // The keyboard scrolls a preview that is larger than its place.
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would be announced as a form
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
    <div ref={scrollRef} role="group" aria-label="Preview" tabIndex={0} className={styles.desk}>
      <div
        ref={previewRef}
        role="application"
        aria-label="Title block preview"
        className={styles.paper}
        data-draws={draws || undefined}
        {...gestures?.handlers}
      >
        <svg
          width={preview.paper.width * zoom}
          height={preview.paper.height * zoom}
          aria-hidden="true"
        >
          <PreviewDrawing {...props} dragged={dragged} />
          {gestures && (
            <>
              <TemplateOverlay
                {...{ template, dragged, transform, marked, doubtful }}
                handled={selection.length === 1 && !draws ? onlyItem : null}
                presses={gestures.itemPresses}
              />
              <GestureFeedbackLayer {...{ gestures, transform }} />
            </>
          )}
        </svg>
      </div>
      {!gestures && <Hint>Switch the preview back to the drawn size to change boxes.</Hint>}
    </div>
  );
}

/**
 * What is being dragged lies over a drawing of all else: of thousands of lines, each step draws only
 * those again that move.
 */
function PreviewDrawing({
  template,
  layout,
  preview,
  transform: { scale: pxPerInch },
  dragged,
}: EditorPreviewProps & { dragged: DraggedItems | undefined }) {
  const { paper } = preview;
  // Gives the drawing the same pixel size as the svg around it: paper 10 inches wide at 50 pixels
  // per inch is 500 wide in both. The memo keeps one pageScreen object through a drag.
  const surface = useMemo(
    () => ({
      pageScreen: {
        x: 0,
        y: 0,
        width: paper.width * pxPerInch,
        height: paper.height * pxPerInch,
      },
      pxPerInch,
      showPlaceholders: true,
    }),
    [paper, pxPerInch],
  );
  // Starts from the template held in the drag, not the current one, which changes as the items
  // move. It is therefore worked out again only when the drag or the preview changes, and it is
  // undefined when nothing is dragged.
  const resting = useMemo(
    () => dragged && layoutPreview(removeTemplateItems(dragged.from, dragged.keys), preview),
    [dragged, preview],
  );
  // The moving items are laid out from the current template on each render and painted second, so
  // they lie above the resting ones.
  return (
    <>
      <TemplateDrawing layout={resting ?? layout} {...surface} />
      {dragged && (
        <TemplateDrawing
          layout={layoutPreview(keepTemplateItems(template, dragged.keys), preview)}
          {...surface}
          isPart
        />
      )}
    </>
  );
}

function Hint({ children }: { children: ReactNode }) {
  return <p className={styles.hint}>{children}</p>;
}

function GestureFeedbackLayer({
  gestures: { gesture, path },
  transform,
}: {
  gestures: EditorGestures;
  transform: ViewTransform;
}) {
  const { marquee, draft = null } = gesture.feedback;
  return (
    <>
      <g className={styles.drawn}>
        <DrawingPreview sequence={path.sequence} {...{ draft, transform }} />
      </g>
      {marquee && <MarqueeBox {...{ marquee, transform }} />}
    </>
  );
}

function MarqueeBox({ marquee, transform }: { marquee: Marquee; transform: ViewTransform }) {
  // The marquee has a corner and a size, while boxOnScreen takes four edges: x 2, y 1, w 3, h 4
  // becomes [2, 1, 5, 5].
  const { x, y, w, h } = marquee.box;
  return (
    <MarqueeFrame
      leftToRight={marquee.leftToRight}
      {...boxOnScreen([x, y, x + w, y + h], transform)}
    />
  );
}
