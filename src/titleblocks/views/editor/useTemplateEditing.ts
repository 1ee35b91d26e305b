import { isTextEntryTarget } from "../../../foundations/model/editing/keyboard";
import type { TitleBlockTemplate } from "../../../foundations/model/scene";
import { useLiveState } from "../../../foundations/views/canvas/useLiveState";
import {
  type EditHistory,
  recordDrag,
  recordEdit,
  redoEdit,
  showDraft,
  startHistory,
  undoEdit,
} from "../../model/editing/editHistory";
import { withFreeBand } from "../../model/editing/regionEdits";
import type { FieldSamples } from "../../model/editing/templateEdits";
import { findTemplateItem, type TemplateItemKey } from "../../model/editing/templateItems";

/** What the editor changes: one undo step holds all of it. */
export interface TemplateEditDoc {
  template: TitleBlockTemplate;
  samples: FieldSamples;
}

interface EditOptions {
  /** Selected afterwards */
  select?: readonly TemplateItemKey[];
  /** Edits in quick succession with the same key are one undo step. */
  key?: string;
}

export type TemplateEditing = ReturnType<typeof useTemplateEditing>;

/** The template in the editor, with its undo steps and what is selected. */
export function useTemplateEditing(opened: TemplateEditDoc) {
  const [history, setHistory, latest] = useLiveState<EditHistory<TemplateEditDoc>>(
    startHistory(opened),
  );
  const [selected, setSelected, latestSelected] = useLiveState<readonly TemplateItemKey[]>([]);
  const { present, past, future } = history;

  function edit(changes: Partial<TemplateEditDoc>, { select, key }: EditOptions = {}): void {
    const { present: before } = latest.current;
    const template = withFreeBand(before.template, changes.template ?? before.template);
    const doc = { ...before, ...changes, template };
    if (doc.template !== before.template || doc.samples !== before.samples) {
      const mark = key === undefined ? undefined : { key, at: performance.now() };
      setHistory((now) => recordEdit(now, doc, mark));
    }
    if (select) setSelected(select);
  }

  return {
    ...present,
    selection: stillThere(present.template, selected),
    canUndo: past.length > 0,
    canRedo: future.length > 0,
    /** For handlers: several events can arrive between two drawings. */
    now() {
      const { present: doc } = latest.current;
      return { ...doc, selection: stillThere(doc.template, latestSelected.current) };
    },
    select: (keys: readonly TemplateItemKey[]) => setSelected(keys),
    edit,
    /** An edit by a control of the panel: letters typed into one field are one undo step. */
    editByField: (template: TitleBlockTemplate) => edit({ template }, { key: focusedInputKey() }),
    undo: () => setHistory(undoEdit),
    redo: () => setHistory(redoEdit),
    /** The template in the middle of a drag; `endDrag` makes one undo step of all of it. */
    showDrag: (template: TitleBlockTemplate) =>
      setHistory((now) => showDraft(now, { ...now.present, template })),
    endDrag: (before: TemplateEditDoc) =>
      setHistory((now) => {
        const template = withFreeBand(before.template, now.present.template);
        const isSame = template === now.present.template;
        return recordDrag(isSame ? now : showDraft(now, { ...now.present, template }), before);
      }),
    document: (): TemplateEditDoc => latest.current.present,
  };
}

/** An undo can take away what is selected. */
function stillThere(template: TitleBlockTemplate, keys: readonly TemplateItemKey[]) {
  return keys.filter((key) => findTemplateItem(template, key));
}

function focusedInputKey(): string | undefined {
  const { activeElement } = document;
  if (!activeElement || !isTextEntryTarget(activeElement)) return undefined;
  return `input:${activeElement.getAttribute("aria-label") ?? activeElement.tagName}`;
}
