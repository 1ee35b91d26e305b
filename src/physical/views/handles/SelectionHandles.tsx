/*
 * Draws the grips for the current selection on one canvas page. The store supplies the selected
 * ids and the selected wall tag, and each is looked up on the page that the canvas shows. Item
 * handles appear only for a single selected item: a markup item gets its full set, another item on
 * a plan at most a rotation knob. Section cut, conduit end and wall tag handles don't depend on
 * that single item.
 */
import type { PointerEvent } from "react";
import type { MarkupGrip, MarkupItem } from "../../../foundations/model/markup/markupGestures";
import type { MarkupSurface } from "../../../foundations/model/markup/markupSurfaces";
import type { Id } from "../../../foundations/model/scene";
import { useEditor } from "../../../store/editorStore";
import { itemRects } from "../canvas/canvasItems";
import { markupItem } from "../canvas/canvasMarkup";
import { selectedOnPage } from "../canvas/canvasMenus";
import { ConduitEndHandles, SectionCutHandles } from "./CanvasHandles";
import { type HandleProps, MarkupItemHandles, RotationKnob } from "./MarkupItemHandles";
import { WallTagHandles } from "./PlanWallTagMarker";

/** The handles of what is selected on the page, over everything that is drawn. */
export function SelectionHandles({
  angle,
  surface,
  onGrip,
  ...canvas
}: HandleProps & {
  /** While an item is being turned */
  angle: number | undefined;
  surface: MarkupSurface;
  onGrip: (
    event: PointerEvent<Element>,
    held: { id: Id; item: MarkupItem; grip: MarkupGrip },
  ) => void;
}) {
  const { page } = canvas;
  const selectedIds = useEditor((state) => state.selectedIds);
  const selectedTagId = useEditor((state) => state.selectedPlanWallTagId);
  const tag = page.plan?.wallTags.find(({ id }) => id === selectedTagId);
  // Two ids are enough to tell a single selection from a larger one. With ids a and b, `another`
  // is b, so `only` stays undefined and neither item handles nor a knob are drawn.
  const [onlyId, another] = selectedOnPage(page, selectedIds);
  const only = another ? undefined : page.components.find(({ id }) => id === onlyId);
  const item = markupItem(only, page);
  // Looked up on plans alone, so in other views `rect` is undefined and the rotation knob can't
  // appear. A `hitOnly` box gets no knob either.
  const rect = only && page.view === "plan" ? itemRects(page.shapes).get(only.id) : undefined;
  return (
    <>
      {page.view === "elevation" && <SectionCutHandles {...canvas} />}
      <ConduitEndHandles {...canvas} selectedIds={selectedIds} />
      {tag && <WallTagHandles {...canvas} tag={tag} />}
      {only && item && (
        <MarkupItemHandles
          {...canvas}
          {...{ item, surface, angle }}
          id={only.id}
          onGrip={(grip, event) => onGrip(event, { id: only.id, item, grip })}
        />
      )}
      {only && !item && rect && !rect.hitOnly && (
        <RotationKnob
          {...canvas}
          {...{ angle }}
          id={only.id}
          box={rect}
          degrees={rect.rotate ?? 0}
        />
      )}
    </>
  );
}
