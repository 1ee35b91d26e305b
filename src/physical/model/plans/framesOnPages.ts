import { viewportsShowing } from "../../../foundations/model/paper/sheetViewports";
import { isFrameSide } from "../../../foundations/model/paper/viewports";
import type {
  PlanDocument,
  PlanUnderlay,
  Scene,
  SheetViewport,
  UnderlayTransform,
} from "../../../foundations/model/scene";
import { printedScale, scaleOnPaper, usualRoomScale, usualScaleNear } from "./planPaper";
import { underlayNativeBounds } from "./underlays";
import { reprojectPoint } from "./underlayTransforms";

/**
 * Frames on sheets keep their size when a plan gets another scale. Those that take in all of it follow its paper,
 * all others go on to show the same part of the building.
 */
export function keepFrames(
  scene: Scene,
  { before, after, isCorrected }: Record<"before" | "after", PlanDocument> & BuildingScale,
): void {
  const [was, is] = [before.underlay.transform, after.underlay.transform];
  const onPaper = [before, after].map(scaleOnPaper);
  for (const viewport of viewportsShowing(scene, after)) {
    keepFrame(viewport, { was, is, onPaper, isCorrected });
  }
}

interface BuildingScale {
  /** The building got another scale, too, and not only the paper under it. */
  isCorrected: boolean;
}

interface ScaledPage extends Record<"was" | "is", UnderlayTransform>, BuildingScale {
  /** The former scale of the paper and the new one; a plan without paper is as large as its drawing. */
  onPaper: readonly (number | undefined)[];
}

function keepFrame(viewport: SheetViewport, { was, is, onPaper, isCorrected }: ScaledPage): void {
  const { contentCenter, frameWidth, scale } = viewport;
  const [former, now] = onPaper;
  const pageGrowth = is.scale / was.scale;
  const paperGrowth = former && now ? now / former : pageGrowth;
  const partGrowth = isCorrected ? pageGrowth : 1;
  const growth = isFrameSide(frameWidth) ? partGrowth : paperGrowth;
  if (growth !== 1) viewport.scale = usualScaleNear(scale * growth) ?? scale * growth;
  if (isCorrected && contentCenter) {
    viewport.contentCenter = reprojectPoint(contentCenter, was, is);
  }
}

/** The same for a frame that shows another version of its plan from now on */
export function showSameOfNextVersion(
  viewport: SheetViewport,
  { before, after }: Record<"before" | "after", PlanUnderlay>,
): void {
  const [box, other] = [before, after].map(underlayNativeBounds);
  const [was, is] = [before.transform, after.transform];
  const isSamePage = before.sourceName === after.sourceName && box?.maxX === other?.maxX;
  // A background that was only moved lies elsewhere under the room, which stays in sight.
  const isCorrected = isSamePage && was.scale !== is.scale;
  keepFrame(viewport, { was, is, onPaper: [before, after].map(printedScale), isCorrected });
}

/** The same for a blank page that becomes a room, maybe not for the first time */
export function keepFramesOfPage(
  scene: Scene,
  plan: PlanDocument,
  { before, after }: Record<"before" | "after", UnderlayTransform>,
): void {
  for (const viewport of viewportsShowing(scene, plan)) {
    const { contentCenter } = viewport;
    if (contentCenter) viewport.contentCenter = reprojectPoint(contentCenter, before, after);
    if (viewport.scale < usualRoomScale) viewport.scale *= after.scale;
  }
}
