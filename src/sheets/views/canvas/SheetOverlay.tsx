/*
 * Draws what lies over the sheet at screen size: the hint on an empty page, the handles of a
 * single selected item, the preview of markup being drawn and the selection marquee. The view
 * supplies the transforms between paper and screen, and the presses supply both the feedback of
 * the running gesture and the functions that start a new one. A press on a handle therefore goes
 * back into the same gesture state that this overlay reads.
 */
import { type Marquee, marqueeHits } from "../../../foundations/model/canvas/marquee";
import { sheetMarkup } from "../../../foundations/model/markup/markupSurfaces";
import type { Id, SheetPage } from "../../../foundations/model/scene";
import { CanvasOverlay, EmptyHint } from "../../../foundations/views/canvas/CanvasOverlay";
import {
  MarqueeFrame,
  MarqueeItemHighlight,
} from "../../../foundations/views/canvas/MarqueeHighlights";
import { AnnotationHandles } from "../../../foundations/views/markup/AnnotationHandles";
import { DrawingPreview } from "../../../foundations/views/markup/DrawingPreview";
import type { ItemBox } from "../../model/itemBoxes";
import { paperRectToScreen, type SheetTransform } from "../../model/paperCanvas";
import { emptySheetHint, sheetPageHasContent } from "../../model/sheetPages";
import { SheetHandles } from "./SheetHandles";
import type { useSheetPresses } from "./useSheetPresses";
import type { SheetView } from "./useSheetView";

/** All that lies over the sheet and keeps its size on screen: handles and previews. */
export function SheetOverlay({
  page,
  view,
  presses,
  selectedIds,
  hasHandles,
}: {
  page: SheetPage;
  view: SheetView;
  presses: ReturnType<typeof useSheetPresses>;
  selectedIds: ReadonlySet<Id>;
  /**
   * When false, only the handles go; hint, drawing preview and marquee still show.
   */
  hasHandles: boolean;
}) {
  const { sheet, transform, paper, pointAt, inside } = view;
  const { gesture, markup } = presses;
  const { marquee, draft, boxes = [], dragged } = gesture.feedback;
  // Handles that move along would make the browser lay out all drawings on the sheet at every step.
  const isShown = hasHandles && !presses.hasTool && !dragged;
  // Stays undefined unless exactly one item is selected: with two ids the empty array is
  // destructured, and neither gets handles.
  const [only] = selectedIds.size === 1 && isShown ? selectedIds : [];
  // Annotations take their own handles, so a match here also keeps SheetHandles from being drawn.
  const mark = page.annotations.find(({ id }) => id === only);
  // Centre of the paper, not of the surface: a sheet of 36 by 24 gives u 18, v 12, and the hint
  // moves along with pan and zoom.
  const middle = transform.toScreen({ u: paper.width / 2, v: paper.height / 2 });
  return (
    <>
      {!sheetPageHasContent(page) && (
        <EmptyHint left={middle.x} top={middle.y}>
          {emptySheetHint}
        </EmptyHint>
      )}
      <CanvasOverlay>
        {only !== undefined && only !== inside.viewport?.id && !mark && (
          <SheetHandles itemId={only} {...{ page, sheet, pointAt }} onStart={gesture.start} />
        )}
        {mark && (
          <AnnotationHandles
            item={mark}
            surface={sheetMarkup}
            transform={transform}
            onPress={(grip, event) => markup.grab(event, { id: mark.id, item: mark, grip })}
          />
        )}
        <DrawingPreview sequence={markup.sequence} {...{ draft, transform }} />
        {marquee && <SheetMarquee {...{ marquee, boxes, sheet }} />}
      </CanvasOverlay>
    </>
  );
}

/** The frame that is being drawn round items, and what it is about to select. */
function SheetMarquee({
  marquee,
  boxes,
  sheet,
}: {
  marquee: Marquee;
  boxes: readonly ItemBox[];
  sheet: SheetTransform;
}) {
  // A set of ids, so that filtering the boxes below needs one lookup for each.
  const hits = new Set(marqueeHits(boxes, marquee));
  // The marquee is kept in paper units, like the boxes, and converted only for drawing. Its sides
  // are renamed because MarqueeFrame takes width and height, while the highlights take w and h as
  // they come.
  const { w: width, h: height, ...corner } = paperRectToScreen(sheet, marquee.box);
  return (
    <>
      <MarqueeFrame leftToRight={marquee.leftToRight} {...{ ...corner, width, height }} />
      {boxes
        .filter(({ id }) => hits.has(id))
        .map((box) => (
          <MarqueeItemHighlight key={box.id} id={box.id} {...paperRectToScreen(sheet, box)} />
        ))}
    </>
  );
}
