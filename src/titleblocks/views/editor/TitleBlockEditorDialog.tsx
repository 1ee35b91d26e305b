/*
 * Shows a title block for checking and mending, and hands the result to `onSave`. The template,
 * the selection and the history live in the object from `useTemplateEditing`, and the gestures,
 * the clipboard, the keys and the side panel all work through it. Layout, view and problems are
 * worked out from the current template, so they follow each change. The pointer edits only while
 * the preview is on the drawn size. Leaving has one path for the button, Escape and the registry
 * of unsaved editors, and saving has one for its button and that registry.
 */
import { useEffect, useMemo, useRef, useState } from "react";
import { shortcutLabel } from "../../../foundations/model/editing/keyboard";
import { paperSizeLabels } from "../../../foundations/model/paper/paperSizes";
import type { TitleBlockTemplate } from "../../../foundations/model/scene";
import { askChoice } from "../../../foundations/services/questions";
import { registerUnsavedEditor } from "../../../foundations/services/unsavedEditors";
import { useSteadyHandlers } from "../../../foundations/views/canvas/useSteadyHandlers";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { DialogCard } from "../../../foundations/views/dialogs/DialogCard";
import { Select } from "../../../foundations/views/fields/propertyRows";
import {
  type PreviewPaper,
  previewPaperSize,
  previewPaperSizes,
} from "../../model/editing/previewPaper";
import { layoutPreview, type TemplatePreview } from "../../model/editing/templatePreview";
import { templateProblems } from "../../model/editing/templateProblems";
import type { TitleBlockLayout } from "../../model/templateLayout";
import type { TitleBlockDraft } from "../../model/titleBlockDraft";
import { validateTemplate } from "../../model/validateTemplate";
import { EditorPanel } from "./EditorPanel";
import { EditorPreview } from "./EditorPreview";
import { EditorToolRow } from "./EditorToolRow";
import styles from "./TitleBlockEditorDialog.module.css";
import { useEditorClipboard } from "./useEditorClipboard";
import { type EditorTool, useEditorGestures } from "./useEditorGestures";
import { useEditorKeys } from "./useEditorKeys";
import { usePreviewView } from "./usePreviewView";
import { useTemplateEditing } from "./useTemplateEditing";

type PreviewValues = TemplatePreview["values"];

interface EditorProps {
  draft: TitleBlockDraft;
  saveLabel: string;
  /**
   * Called only when leaving is settled: nothing was changed, or the user chose to discard.
   */
  onCancel: () => void;
  /** May answer false when the user calls it off. */
  onSave: (template: TitleBlockTemplate) => unknown;
}

/** Where a title block is looked over and mended, after an import and at any time later. */
export function TitleBlockEditorDialog({ draft, saveLabel, onCancel, onSave }: EditorProps) {
  const { template: opened, samples: openedSamples } = draft;
  const editing = useTemplateEditing({ template: opened, samples: openedSamples });
  const { template, samples, canUndo, canRedo } = editing;
  const [tool, setTool] = useState<EditorTool>("select");
  const [paperChoice, setPaperChoice] = useState<PreviewPaper>("design");
  // Only the starting choice depends on the source; after that the user switches freely.
  const [values, setValues] = useState<PreviewValues>(draft.source === "dxf" ? "samples" : "names");
  const scrollRef = useRef<HTMLDivElement>(null);
  const previewRef = useRef<HTMLDivElement>(null);
  // The panel's text area, held here because the gestures must move the focus into it when a new
  // text is placed.
  const wordsRef = useRef<HTMLTextAreaElement>(null);
  const onDesignPaper = paperChoice === "design";

  // The memos below compare `paper` by identity. A new object of the same size on each render
  // would lay out the whole preview again each time.
  const paper = useStableValue(previewPaperSize(template, paperChoice));
  const preview = useMemo(() => ({ paper, samples, values }), [paper, samples, values]);
  const layout = useMemo(() => layoutPreview(template, preview), [template, preview]);
  const problems = useMemo(() => templateProblems(template), [template]);
  // Depends on the draft alone, so edits to the template don't change which fields are marked as
  // doubtful.
  const doubtful = useMemo(() => fieldsToCheck(draft), [draft]);
  const view = usePreviewView({
    template,
    region: layout.region,
    paper,
    paperName: `${paperChoice} ${paper.width} ${paper.height}`,
    scrollRef,
    previewRef,
  });

  // Taking up a drawing tool drops the selection, while going back to "select" keeps it. The
  // gestures get the plain `setTool` instead, so a change of tool made there leaves the selection
  // alone.
  function chooseTool(chosen: EditorTool): void {
    setTool(chosen);
    if (chosen !== "select") editing.select([]);
  }

  const gestures = useEditorGestures({
    ...{ editing, tool, previewRef },
    onTool: setTool,
    transform: view.transform,
    onNewText() {
      // The panel shows the new text only after this event.
      setTimeout(() => {
        wordsRef.current?.focus();
        // With the whole text selected, the first letter typed replaces it.
        wordsRef.current?.select();
      });
    },
  });
  const clipboard = useEditorClipboard(editing, {
    enabled: onDesignPaper,
    // A function, because the ref is still null while the dialog first renders.
    element: () => previewRef.current,
    pointAt: gestures.pointAt,
  });
  useEditorKeys({
    ...{ editing, gestures, clipboard, tool, onDesignPaper },
    onTool: chooseTool,
    onLeave: () => void leave(),
    insideRef: scrollRef,
  });

  const toolHandlers = useSteadyHandlers({
    onUndo: editing.undo,
    onRedo: editing.redo,
    onTool: chooseTool,
    onZoom: view.stepZoom,
  });

  // Compares by identity, not by content: a new template object counts as a change even if it says
  // the same as the opened one.
  const isChanged = () => editing.document().template !== opened;

  // Answers false when the user stays. The question comes before `onCancel`, so a refusal leaves
  // the editor as it was.
  async function leave(): Promise<boolean> {
    if (isChanged() && !(await wantsToDiscard())) return false;
    onCancel();
    return true;
  }

  // Answers whether the template was saved. The button is disabled while there are problems, but
  // the registry can call this at any time, so the template is validated here too, and an invalid
  // one never reaches `onSave`.
  async function save(): Promise<boolean> {
    const checked = validateTemplate(editing.document().template);
    // Only a plain false from `onSave` means that the save was called off; a handler that returns
    // nothing counts as saved.
    return checked.ok && (await onSave(checked.template)) !== false;
  }

  // These three are new functions on each render. The steady wrapper keeps the effect below from
  // registering the editor anew every time; what the registration returns serves as the effect's
  // clean-up.
  const unsaved = useSteadyHandlers({ isChanged, leave, save });
  useEffect(() => registerUnsavedEditor(unsaved), [unsaved]);

  return (
    <DialogCard
      large
      title="Check the title block"
      message={helpText()}
      smallMessage
      // A press beside the editor must not throw away an hour's work, and Escape has several uses.
      onCancel={() => {}}
      escapeCancels={false}
      onHistory={(step) => {
        // A running gesture is put back whichever step was asked for. An unfinished path takes
        // only undo for itself, point by point, while redo still goes to the history of the
        // template.
        const { gesture, path } = gestures;
        // What is under way comes first.
        if (gesture.isRunning) gesture.putBack();
        else if (step === "undo" && path.sequenceOpen()) path.takeBack();
        else editing[step]();
      }}
      actions={
        <>
          <TextButton size="dialog" onClick={() => void leave()}>
            Cancel
          </TextButton>
          <TextButton
            size="dialog"
            tone="primary"
            disabled={problems.length > 0}
            title={problems.length > 0 ? "Fix the problems listed on the right first." : undefined}
            onClick={() => void save()}
          >
            {saveLabel}
          </TextButton>
        </>
      }
    >
      <div className={styles.editor}>
        <div className={styles.drawing}>
          <div className={styles.tools}>
            <EditorToolRow {...{ canUndo, canRedo, tool, onDesignPaper }} {...toolHandlers} />
          </div>
          <div className={styles.bar}>
            <span className={styles.caption}>Preview on</span>
            <Select
              label="Preview sheet size"
              className={styles.choice}
              value={paperChoice}
              options={previewPaperOptions(template)}
              onChange={(choice) => {
                setPaperChoice(choice as PreviewPaper);
                // Other paper allows no editing, so a selection must not outlive the change.
                // Coming back to the drawn size starts without one too.
                editing.select([]);
              }}
            />
            <span className={styles.caption}>Show</span>
            <Select
              label="Preview values"
              className={styles.choice}
              value={values}
              options={valueOptions}
              onChange={(choice) => setValues(choice as PreviewValues)}
            />
            <span className={styles.scale}>{scaleText(layout)}</span>
          </div>
          <EditorPreview
            {...{ template, layout, preview, scrollRef, previewRef, doubtful }}
            transform={view.transform}
            gestures={onDesignPaper ? gestures : null}
            draws={onDesignPaper && tool !== "select"}
            selection={editing.selection}
          />
        </div>
        <EditorPanel {...{ editing, draft, problems, wordsRef }} />
      </div>
    </DialogCard>
  );
}

/**
 * Only the explicit choice discards. Closing the question, or any answer other than "discard",
 * keeps the changes.
 */
async function wantsToDiscard(): Promise<boolean> {
  const answer = await askChoice({
    title: "Discard your changes to this title block?",
    choices: [
      { id: "discard", label: "Discard" },
      { id: "keep", label: "Keep editing", primary: true },
    ],
    defaultChoice: "keep",
    cancelChoice: "keep",
  });
  return answer === "discard";
}

function helpText(): string {
  const keys = (key: string) => shortcutLabel({ key, mod: true });
  return [
    "Blue boxes are live fields. Click anything to select it, Shift-click to add to the selection, or drag across several.",
    "Drag to move, drag a handle to resize, arrow keys nudge. Draw lines, boxes and text with the tools.",
    `${keys("c")} copies. ${keys("v")} pastes at the pointer, or a short step away when the pointer is off the page.`,
    `${keys("d")} duplicates. ${keys("z")} undoes.`,
  ].join(" ");
}

/**
 * The cast in the select's `onChange` rests on this list: `satisfies` makes sure that it offers
 * nothing but valid `PreviewValues`.
 */
const valueOptions = [
  { value: "names", label: "Field names" },
  { value: "samples", label: "Values from the drawing" },
] as const satisfies readonly { value: PreviewValues; label: string }[];

/**
 * Puts the shorter side first whichever way the sheet lies, and drops needless zeros: a width of
 * 17 and a height of 11 read "11 × 17", and 8.5 stays "8.5" rather than "8.50".
 */
function previewPaperOptions({ designPaper: { width, height } }: TitleBlockTemplate) {
  const sides = [Math.min(width, height), Math.max(width, height)];
  const size = sides.map((side) => Number(side.toFixed(2))).join(" × ");
  return [
    { value: "design", label: `Drawn size (${size})` },
    ...previewPaperSizes.map((id) => ({ value: id, label: paperSizeLabels[id] })),
  ];
}

/**
 * A scale of 0.647 reads "Drawn at 65%". The part about long texts appears only when `overflow`
 * has entries.
 */
function scaleText({ scale, overflow }: TitleBlockLayout): string {
  const tooLong = overflow.length > 0 ? ` · too long: ${overflow.join(", ")}` : "";
  return `Drawn at ${Math.round(scale * 100)}%${tooLong}`;
}

/**
 * Findings of other levels, or without a field, are left out. Two doubts about the same field end
 * up as one entry in the set.
 */
function fieldsToCheck({ findings }: TitleBlockDraft): ReadonlySet<string> {
  return new Set(
    findings.flatMap(({ level, fieldId }) => (level === "check" && fieldId ? [fieldId] : [])),
  );
}
