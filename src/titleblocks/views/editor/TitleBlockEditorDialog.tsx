import { useState } from "react";
import type { TitleBlockTemplate } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { DialogCard } from "../../../foundations/views/controls/DialogCard";
import { PropertyRow, TextInput } from "../../../foundations/views/controls/propertyRows";
import type { TitleBlockDraft } from "../../model/titleBlockDraft";
import { validateTemplate } from "../../model/validateTemplate";

/** Names a title block before it is saved. */
export function TitleBlockEditorDialog({
  draft,
  saveLabel,
  onCancel,
  onSave,
}: {
  draft: TitleBlockDraft;
  saveLabel: string;
  onCancel: () => void;
  onSave: (template: TitleBlockTemplate) => void;
}) {
  const [name, setName] = useState(draft.template.name);
  const checked = validateTemplate({ ...draft.template, name });
  return (
    <DialogCard
      title="Check the title block"
      onCancel={onCancel}
      actions={
        <>
          <TextButton size="dialog" onClick={onCancel}>
            Cancel
          </TextButton>
          <TextButton
            size="dialog"
            tone="primary"
            disabled={!checked.ok}
            onClick={() => checked.ok && onSave(checked.template)}
          >
            {saveLabel}
          </TextButton>
        </>
      }
    >
      <PropertyRow label="Name">
        <TextInput
          aria-label="Title block name"
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
      </PropertyRow>
    </DialogCard>
  );
}
