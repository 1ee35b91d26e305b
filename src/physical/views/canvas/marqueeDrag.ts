import {
  isClickSizedBox,
  type Marquee,
  marqueeFromDrag,
} from "../../../foundations/model/canvas/marquee";
import type { UvPoint } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { marqueeHitOutlines, marqueeHitTags } from "./canvasItems";
import type { PageGesture } from "./pageGestures";
import { type CanvasPage, openModulePieces } from "./useCanvasPage";

/**
 * Selects what the frame takes. While a plan's background is edited, that is its pieces: who erases seats
 * must not lose the loudspeakers among them. `piecesIn` finds none at other times.
 */
export function marqueeDrag(
  page: CanvasPage,
  press: { at: UvPoint; isAdditive: boolean },
  piecesIn: (marquee: Marquee) => number[],
): PageGesture {
  let last: { marquee: Marquee; marqueePieces: number[]; scale: number } | null = null;
  return {
    isEdit: false,
    move({ at, scale }) {
      const marquee = marqueeFromDrag(press.at.u, press.at.v, at.u, at.v);
      const marqueePieces = piecesIn(marquee);
      last = { marquee, marqueePieces, scale };
      return { marquee, marqueePieces };
    },
    end() {
      if (!last || isClickSizedBox(last.marquee.box, last.scale)) return;
      const { selectMany, selectedIds, selectPlanBackgroundPieces } = editorStore.getState();
      if (last.marqueePieces.length > 0) {
        selectPlanBackgroundPieces(last.marqueePieces, press.isAdditive ? "add" : "replace");
        return;
      }
      const pieceIds = openModulePieces(page);
      const { items, links } = marqueeHitOutlines(page.shapes, last.marquee, pieceIds);
      // Like Select All, a marquee takes wall tags along with the items.
      const tags = items.length > 0 && !pieceIds ? (page.plan?.wallTags ?? []) : [];
      const ids = [
        ...marqueeHitTags(tags, last.marquee),
        ...items.map(({ id }) => id),
        ...links.flatMap((link) => link.connectionId ?? []),
      ];
      if (ids.length > 0) {
        selectMany(press.isAdditive ? [...new Set([...selectedIds, ...ids])] : ids);
      }
    },
  };
}
