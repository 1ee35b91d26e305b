import type { Similarity } from "../../../foundations/model/geometry/paths";
import type {
  CanvasGesture,
  GestureFeedback,
} from "../../../foundations/views/canvas/useCanvasGesture";
import type { RackDropPreview } from "../../model/racks/rackPlacement";
import type { GuideLine } from "../../model/snapping/boxSnapping";

/** A gesture on an elevation, section or plan. */
export type PageGesture = CanvasGesture<PageFeedback>;

/** What the canvas shows while it runs. */
export interface PageFeedback extends GestureFeedback {
  guides?: readonly GuideLine[];
  /** Where a dragged rack item would land */
  slot?: RackDropPreview | null;
  /** The angle to which an item is being turned */
  angle?: number;
  background?: BackgroundPreview;
  /** The pieces of a plan's background that a marquee would take */
  marqueePieces?: readonly number[];
}

/** A plan's background while it is dragged: the project changes only at the release. */
export interface BackgroundPreview {
  /** Plan inches by which the whole background has moved */
  whole?: { du: number; dv: number };
  /** The same for its selected pieces */
  pieces?: { du: number; dv: number };
  /** How the selected pieces are scaled or turned, in units of the page */
  map?: Similarity;
}
