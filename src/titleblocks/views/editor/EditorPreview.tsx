import { type ReactNode, type RefObject, useMemo, useState } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { Marquee } from "../../../foundations/model/canvas/marquee";
import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { TitleBlockTemplate } from "../../../foundations/model/scene";
import { DrawingPreview } from "../../../foundations/views/markup/DrawingPreview";
import { createSheetPage } from "../../../sheets/model/sheetPages";
import type { TemplateItemKey } from "../../model/editing/templateItems";
import type { SheetBox } from "../../model/templateLayout";
import { defaultTitleBlock } from "../../model/titleBlockDefaults";
import type { TitleBlockValueSource } from "../../model/titleBlockValues";
import { TemplateTitleBlock } from "../TitleBlockLayer";
import styles from "./EditorPreview.module.css";
import { boxOnScreen, TemplateOverlay } from "./TemplateOverlay";
import type { EditorGestures } from "./useEditorGestures";

interface EditorPreviewProps {
  template: TitleBlockTemplate;
  values: TitleBlockValueSource;
  paper: FrameSize;
  /** The part of the paper that is seen */
  area: SheetBox;
  transform: ViewTransform;
  scrollRef: RefObject<HTMLDivElement | null>;
  previewRef: RefObject<HTMLDivElement | null>;
  /** Null while the template is shown on other paper than its own */
  gestures: EditorGestures | null;
  draws: boolean;
  selection: readonly TemplateItemKey[];
  doubtful: ReadonlySet<string>;
}

/** The title block as it will print, with the outlines of its items over it */
export function EditorPreview(props: EditorPreviewProps) {
  const { template, values, paper, area, transform, scrollRef, previewRef } = props;
  const { gestures, draws, selection, doubtful } = props;
  const { scale: zoom } = transform;
  const [sheet] = useState(() => ({
    titleBlock: defaultTitleBlock("", "ARCH-D"),
    page: createSheetPage(""),
  }));
  const pageScreen = useMemo(
    () => ({
      x: -area.x * zoom,
      y: -area.y * zoom,
      width: paper.width * zoom,
      height: paper.height * zoom,
    }),
    [area, paper, zoom],
  );
  const hits = gestures?.gesture.feedback.hits;
  const marked = useMemo(() => new Set([...selection, ...(hits ?? [])]), [selection, hits]);
  const [onlyItem = null] = selection;
  return (
    <div ref={scrollRef} className={styles.desk}>
      <div
        ref={previewRef}
        role="application"
        aria-label="Title block preview"
        className={styles.paper}
        data-draws={draws || undefined}
        {...gestures?.handlers}
      >
        <svg width={area.width * zoom} height={area.height * zoom} aria-hidden="true">
          <TemplateTitleBlock
            {...{ ...sheet, template, values, pageScreen }}
            pxPerInch={zoom}
            showPlaceholders
          />
          {gestures && (
            <>
              <TemplateOverlay
                {...{ template, transform, marked, doubtful }}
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
  const { x, y, w, h } = marquee.box;
  return (
    <rect
      className={marquee.leftToRight ? styles.holds : styles.touches}
      {...boxOnScreen([x, y, x + w, y + h], transform)}
    />
  );
}
