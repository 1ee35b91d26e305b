/*
 * Collects the choices for a cable schedule in a draft and exports them when confirmed. The form
 * edits the draft and hands back a whole new one; the caller hears nothing of it until Export is
 * pressed. The draft is then turned into options, and either a refusal appears under the form or
 * the dialog closes.
 */
import { useState } from "react";
import type { SchematicStandards } from "../../../foundations/model/scene";
import { CancelAndConfirm, DialogCard } from "../../../foundations/views/dialogs/DialogCard";
import { FieldError } from "../../../foundations/views/fields/propertyRows";
import type { ScheduleOptions } from "../../model/schedule/scheduleColumns";
import {
  type CableScheduleDraft,
  defaultCableScheduleDraft,
  draftPageIds,
  type ScheduleContext,
  scheduleOptionsFromDraft,
} from "../../model/schedule/scheduleDraft";
import { CableScheduleSettingsForm } from "./CableScheduleSettingsForm";

/** Asks what a cable schedule shall list before it is written as a file. */
export function CableScheduleDialog({
  scope,
  standards,
  onExport,
  onClose,
  ...context
}: ScheduleContext & {
  /** What is chosen at first */
  scope: CableScheduleDraft["scope"];
  standards: SchematicStandards;
  /** Gives the reason when there is nothing to write. */
  onExport: (options: ScheduleOptions) => string | null;
  onClose: () => void;
}) {
  // Falls back to the first page, and to null when there are no pages. The draft's defaults and
  // `place` use the same value, so form and export agree on the active page.
  const activePageId = context.activePageId ?? context.pages[0]?.id ?? null;
  const place = { ...context, activePageId };
  // The initializer runs at mount only, so a later change of scope or active page leaves the
  // choices alone.
  const [draft, setDraft] = useState(() => defaultCableScheduleDraft(activePageId, scope));
  const [error, setError] = useState<string | null>(null);

  function exportSchedule(): void {
    const result = scheduleOptionsFromDraft(draft, place);
    // Both steps can refuse. onExport runs just when the draft gave options, and null from it
    // closes the dialog.
    const refusal = "error" in result ? result.error : onExport(result.options);
    if (refusal) setError(refusal);
    else onClose();
  }

  // Blocks Export for an empty pick; a missing id list does not count as empty.
  const hasNoPage = draft.scope === "pick" && draftPageIds(draft, place)?.length === 0;
  return (
    <DialogCard
      id="cableScheduleDialog"
      title="Cable schedule"
      message="Choose the schematics first, then the order and which cables to keep."
      onCancel={onClose}
      actions={
        <CancelAndConfirm
          label="Export"
          disabled={hasNoPage}
          onCancel={onClose}
          onConfirm={exportSchedule}
        />
      }
    >
      <CableScheduleSettingsForm
        {...place}
        place="dialog"
        standards={standards}
        draft={draft}
        onChange={(next) => {
          setDraft(next);
          // The refusal was about the previous draft.
          setError(null);
        }}
      />
      {error && <FieldError>{error}</FieldError>}
    </DialogCard>
  );
}
