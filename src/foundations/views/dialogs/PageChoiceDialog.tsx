/*
 * Shows a modal card with one button per page, where a click on a row answers at once with that
 * page's id, so there is no confirm button. Cancel, Escape and a click beside the card end in
 * onCancel; closing is left to the caller.
 */
import type { Id } from "../../model/scene";
import { TextButton } from "../controls/buttons";
import { DialogCard } from "./DialogCard";
import { DialogList, DialogListRow } from "./DialogList";

/** Asks on which of several pages something goes. */
export function PageChoiceDialog({
  title,
  pages,
  onChoose,
  onCancel,
}: {
  /** The kind of the pages */
  title: string;
  pages: readonly { id: Id; label: string }[];
  onChoose: (pageId: Id) => void;
  onCancel: () => void;
}) {
  return (
    <DialogCard
      title={title}
      message="Which page?"
      onCancel={onCancel}
      actions={
        <TextButton size="dialog" onClick={onCancel}>
          Cancel
        </TextButton>
      }
    >
      <DialogList>
        {pages.map(({ id, label }) => (
          <DialogListRow key={id} onClick={() => onChoose(id)}>
            {label}
          </DialogListRow>
        ))}
      </DialogList>
    </DialogCard>
  );
}
