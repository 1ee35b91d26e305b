import { type RefObject, useLayoutEffect, useMemo, useState } from "react";
import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { TitleBlockTemplate } from "../../../foundations/model/scene";
import { useElementSize } from "../../../foundations/views/canvas/useElementSize";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import {
  fittedPreviewZoom,
  previewArea,
  startPreviewZoom,
  steppedPreviewZoom,
  templateTransform,
} from "../../model/editing/previewPaper";
import type { SheetBox } from "../../model/templateLayout";

/** Pixels round the preview, on both sides together */
const DESK_PADDING = 32;

interface PreviewView {
  zoom: number;
  /** What is in sight afterwards: the end of a strip, or the same middle as with the old zoom */
  keeps: "end" | { oldZoom: number };
}

/** Which part of the paper the preview shows, and how large */
export function usePreviewView({
  template,
  region,
  paper,
  paperName,
  scrollRef,
}: {
  template: TitleBlockTemplate;
  /** On the paper that is shown */
  region: SheetBox;
  paper: FrameSize;
  /** Another paper is fitted into the room anew. */
  paperName: string;
  scrollRef: RefObject<HTMLElement | null>;
}) {
  const { designPaper, border, stretch } = template;
  const { anchor } = template.region;
  const room = useElementSize(scrollRef);
  const area = useStableValue(previewArea(region, paper));
  const [view, setView] = useState<PreviewView>({ zoom: startPreviewZoom, keeps: "end" });
  const [fittedPaper, setFittedPaper] = useState<string | null>(null);

  const width = room.width - DESK_PADDING;
  const height = room.height - DESK_PADDING;
  if (fittedPaper !== paperName && width > 0 && height > 0) {
    setFittedPaper(paperName);
    setView({ zoom: fittedPreviewZoom(area, anchor, { width, height }), keeps: "end" });
  }

  // Once the new zoom is drawn: only then there is so much to scroll.
  useLayoutEffect(() => {
    const desk = scrollRef.current;
    if (!desk) return;
    const { keeps, zoom } = view;
    if (keeps === "end") {
      if (anchor === "right") desk.scrollTop = desk.scrollHeight;
      if (anchor === "bottom") desk.scrollLeft = desk.scrollWidth;
      return;
    }
    const growth = zoom / keeps.oldZoom;
    const [halfWidth, halfHeight] = [desk.clientWidth / 2, desk.clientHeight / 2];
    desk.scrollLeft = (desk.scrollLeft + halfWidth) * growth - halfWidth;
    desk.scrollTop = (desk.scrollTop + halfHeight) * growth - halfHeight;
  }, [view]);

  const { zoom } = view;
  const transform = useMemo(
    () => templateTransform({ designPaper, border, stretch }, area, zoom),
    [designPaper, border, stretch, area, zoom],
  );
  return {
    area,
    /** Of the template's own places; of use on the paper that it was drawn for */
    transform,
    stepZoom(direction: 1 | -1): void {
      setView({ zoom: steppedPreviewZoom(zoom, direction), keeps: { oldZoom: zoom } });
    },
  };
}
