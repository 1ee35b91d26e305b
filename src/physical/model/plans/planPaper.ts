import { matchPaperSize, paperDimensions } from "../../../foundations/model/paper/paperAndScales";
import type { PlanPaper, PlanUnderlay } from "../../../foundations/model/scene";
import { underlayMedia } from "./underlays";

/** The paper of a new plan. */
export function defaultPlanPaper(): PlanPaper {
  const { width, height } = paperDimensions("ARCH-C", "landscape");
  return { pageSize: "ARCH-C", orientation: "landscape", widthIn: width, heightIn: height };
}

/** Keeps the measured size, and names the standard paper that it is close to. */
export function paperForMediaSize(widthIn: number, heightIn: number): PlanPaper {
  const { id, orientation } = matchPaperSize(widthIn, heightIn);
  return { pageSize: id, orientation, widthIn, heightIn };
}

/** The paper of the PDF page behind a background, else that of a new plan. */
export function underlayPaper(underlay: PlanUnderlay): PlanPaper {
  const media = underlayMedia(underlay);
  return media?.mediaWidthIn && media.mediaHeightIn
    ? paperForMediaSize(media.mediaWidthIn, media.mediaHeightIn)
    : defaultPlanPaper();
}
