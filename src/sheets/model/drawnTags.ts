import type { Box } from "../../foundations/model/geometry/boxResize";
import { scaleLabel } from "../../foundations/model/paper/paperAndScales";
import type { Point, SheetTag, SheetViewport } from "../../foundations/model/scene";
import {
  defaultSheetTagTitle,
  normalizeViewportTag,
  sheetTagScreenBox,
  type TagPlace,
  viewportTitle,
} from "./viewportStyle";

/** A tag as it is drawn: where it hangs, and what it says. A text that is null is hidden. */
export interface DrawnTag extends TagPlace {
  circle: string | null;
  title: string | null;
  scale: string | null;
  showLine: boolean;
}

/** How large tags are drawn: their texts grow with the zoom, their lines are measured on paper. */
type TagSize = Pick<TagPlace, "zoom" | "pxPerInch">;

/** The tag under the frame of a viewport, given on screen; null when it is hidden. */
export function viewportTag(viewport: SheetViewport, frame: Box, size: TagSize): DrawnTag | null {
  if (viewport.showTag === false) return null;
  const { tag, scale, view, scaleCustom, lineLength } = viewport;
  return {
    ...size,
    frame,
    lineLength,
    showLine: true,
    ...shownTexts(viewport, {
      circle: normalizeViewportTag(tag),
      title: viewportTitle(viewport),
      scale: scaleLabel(scale, view, scaleCustom),
    }),
  };
}

/** A sheet tag, the middle of whose circle is at a point of the screen. */
export function sheetTag(
  tag: SheetTag,
  center: Point,
  { isSelected, ...size }: TagSize & { isSelected: boolean },
): DrawnTag {
  const isHidden = tag.showTag === false;
  const texts = {
    circle: normalizeViewportTag(tag.tag),
    title: tag.title?.trim() || defaultSheetTagTitle,
    scale: scaleLabel(tag.scale ?? 1, "plan", tag.scaleCustom),
  };
  return {
    ...size,
    frame: sheetTagScreenBox(center, size.zoom),
    lineLength: tag.lineLength,
    // The line of a hidden tag is the only thing to find it by again.
    showLine: !isHidden || isSelected,
    ...shownTexts(isHidden ? allHidden : tag, texts),
  };
}

type TextSwitches = Pick<SheetTag, "showCircle" | "showTitle" | "showScale">;

const allHidden: TextSwitches = { showCircle: false, showTitle: false, showScale: false };

function shownTexts(
  { showCircle = true, showTitle = true, showScale = true }: TextSwitches,
  { circle, title, scale }: { circle: string; title: string; scale: string },
) {
  return {
    showCircle,
    circle: showCircle ? circle : null,
    title: showTitle ? title : null,
    scale: showScale ? scale : null,
  };
}
