import { grownFrame, isFrameSide } from "../../../foundations/model/paper/viewports";
import type {
  PlanUnderlay,
  SheetViewport,
  UnderlayTransform,
} from "../../../foundations/model/scene";
import { underlayNativeBounds } from "./underlays";
import { reprojectPoint } from "./underlayTransforms";

/**
 * Through a frame on a sheet, one sees a part of the architect's page. When that gets its true scale, the same part
 * is to be seen, and takes as much more paper:
 *
 *   ┌──────────┊                 ┌─────────────────────┊
 *   │ 1/4" page┊ crop   ──▶      │                     ┊ crop
 *   └──────────┊                 │ 1/8" page           ┊
 *                                └─────────────────────┊
 */
export function showSameOfPage(
  viewport: SheetViewport,
  before: UnderlayTransform,
  after: UnderlayTransform,
): void {
  if (!(before.scale > 0 && after.scale > 0)) return;
  const { frameWidth, frameHeight, contentCenter } = viewport;
  const growth = after.scale / before.scale;
  if (contentCenter) viewport.contentCenter = reprojectPoint(contentCenter, before, after);
  // One that isn't to scale was given its size on paper.
  if (viewport.scaleCustom) viewport.scale *= growth;
  else if (isFrameSide(frameWidth) && isFrameSide(frameHeight)) {
    Object.assign(viewport, grownFrame({ ...viewport, frameWidth, frameHeight }, growth));
  }
}

/**
 * The same for a frame that shows another version of its plan from now on. A background that was only moved lies
 * elsewhere under the room, which stays in sight.
 */
export function showSameOfNextVersion(
  viewport: SheetViewport,
  { before, after }: Record<"before" | "after", PlanUnderlay>,
): void {
  const [was, is] = [underlayNativeBounds(before), underlayNativeBounds(after)];
  if (!was || !is) return;
  const isSamePage = (["minX", "minY", "maxX", "maxY"] as const).every(
    (side) => Math.abs(was[side] - is[side]) < ROUNDING * (was.maxX - was.minX),
  );
  const growth = is.transform.scale / was.transform.scale;
  if (isSamePage && Math.abs(growth - 1) > ROUNDING) {
    showSameOfPage(viewport, was.transform, is.transform);
  }
}

const ROUNDING = 1e-6;
