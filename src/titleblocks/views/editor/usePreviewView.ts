import { type RefObject, useLayoutEffect, useMemo, useState } from "react";
import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { TitleBlockTemplate } from "../../../foundations/model/scene";
import { useElementSize } from "../../../foundations/views/canvas/useElementSize";
import {
  fittedPreviewZoom,
  openingArea,
  startPreviewZoom,
  steppedPreviewZoom,
  templateTransform,
} from "../../model/editing/previewPaper";
import type { SheetBox } from "../../model/templateLayout";

/** Pixels round the paper, on one side */
const DESK_PADDING = 16;

interface PreviewView {
  zoom: number;
  /** What is in sight afterwards: the title block, or the same middle as with the old zoom */
  keeps: "titleBlock" | { oldZoom: number };
}

/** How large the preview shows the paper, and which part of it at first */
export function usePreviewView({
  template,
  region,
  paper,
  paperName,
  scrollRef,
  previewRef,
}: {
  template: TitleBlockTemplate;
  /** On the paper that is shown */
  region: SheetBox;
  paper: FrameSize;
  /** Another paper is fitted into the room anew. */
  paperName: string;
  scrollRef: RefObject<HTMLElement | null>;
  previewRef: RefObject<HTMLElement | null>;
}) {
  const { designPaper, border, stretch } = template;
  const { anchor } = template.region;
  const room = useElementSize(scrollRef);
  const area = openingArea(region, paper);
  const [view, setView] = useState<PreviewView>({ zoom: startPreviewZoom, keeps: "titleBlock" });
  const [fittedPaper, setFittedPaper] = useState<string | null>(null);

  const width = room.width - 2 * DESK_PADDING;
  const height = room.height - 2 * DESK_PADDING;
  if (fittedPaper !== paperName && width > 0 && height > 0) {
    setFittedPaper(paperName);
    setView({ zoom: fittedPreviewZoom(area, anchor, { width, height }), keeps: "titleBlock" });
  }

  // Once the new zoom is drawn: only then there is so much to scroll.
  useLayoutEffect(() => {
    const [desk, sheet] = [scrollRef.current, previewRef.current];
    if (!desk || !sheet) return;
    const { keeps, zoom } = view;
    if (keeps === "titleBlock") {
      const [deskBox, sheetBox] = [desk.getBoundingClientRect(), sheet.getBoundingClientRect()];
      const [right, bottom] = [area.x + area.width, area.y + area.height];
      // Of a strip that is longer than the desk, the end with the sheet number
      desk.scrollLeft += sheetBox.left + right * zoom + DESK_PADDING - deskBox.right;
      desk.scrollTop += sheetBox.top + bottom * zoom + DESK_PADDING - deskBox.bottom;
      return;
    }
    const growth = zoom / keeps.oldZoom;
    const [halfWidth, halfHeight] = [desk.clientWidth / 2, desk.clientHeight / 2];
    desk.scrollLeft = (desk.scrollLeft + halfWidth) * growth - halfWidth;
    desk.scrollTop = (desk.scrollTop + halfHeight) * growth - halfHeight;
  }, [view]);

  const { zoom } = view;
  const transform = useMemo(
    () => templateTransform({ designPaper, border, stretch }, zoom),
    [designPaper, border, stretch, zoom],
  );
  return {
    /** Of the template's own places; of use on the paper that it was drawn for */
    transform,
    stepZoom(direction: 1 | -1): void {
      setView({ zoom: steppedPreviewZoom(zoom, direction), keeps: { oldZoom: zoom } });
    },
  };
}
