import { physicalViewOr } from "../../../foundations/model/canvas/viewKinds";
import type { PhysicalView, SceneComponent, Size } from "../../../foundations/model/scene";

/** Markup is flat: a frame in the view that it was drawn in. */
export interface MarkupSize {
  w: number;
  h: number;
}

export function markupView({ annotation }: SceneComponent, active: PhysicalView): PhysicalView {
  return physicalViewOr(annotation?.createdInView ?? active, active);
}

export function markupFrameSize(
  { size }: Pick<SceneComponent, "size">,
  view: PhysicalView,
): MarkupSize {
  if (view === "plan") return { w: size.w, h: size.d };
  return view === "section" ? { w: size.d, h: size.h } : { w: size.w, h: size.h };
}

/** The size in the room with this frame; what lies in the depth of the view stays. */
export function sizeWithFrame(size: Size, view: PhysicalView, { w, h }: MarkupSize): Size {
  if (view === "plan") return { ...size, w, d: h };
  return view === "section" ? { ...size, d: w, h } : { ...size, w, h };
}
