/*
 * Shows the paper, scale and background of the active plan in one section of the side panel. Plan
 * data is read from the editor store and changed through its actions, while the course of an
 * import lives in `useBackgroundImport`, whose steps are handed to the import buttons, the page
 * chooser and the messages. Without a background the section offers the import; with one it shows
 * the card, and for unlocked PDF vectors the selected pieces as well.
 */
import { Eye, EyeOff } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { drawingScaleLabel } from "../../../foundations/model/paper/paperScales";
import { paperSizeIds, paperSizeLabels } from "../../../foundations/model/paper/paperSizes";
import type { PaperSizeId, PlanDocument, PlanPaper } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { CollapsibleSection } from "../../../foundations/views/controls/CollapsibleSection";
import { FileInput } from "../../../foundations/views/controls/FileInput";
import { FieldError, PropertyRow, Select } from "../../../foundations/views/fields/propertyRows";
import { ScalePicker } from "../../../foundations/views/fields/ScalePicker";
import { useEditor } from "../../../store/editorStore";
import { activePlanDocument, hasKnownScale } from "../../model/plans/planDocuments";
import { printedScale } from "../../model/plans/planPaper";
import { underlayHasContent } from "../../model/plans/underlays";
import { BackgroundCard } from "./BackgroundCard";
import { PdfPageChooser } from "./PdfPageChooser";
import styles from "./PlanBackgroundPanel.module.css";
import { SelectedPieces } from "./SelectedPieces";
import { type BackgroundImport, useBackgroundImport } from "./useBackgroundImport";

/** The paper and the background of the active plan. */
export function PlanBackgroundPanel() {
  const paper = useEditor((state) => activePlanDocument(state.scene)?.paper);
  // The scene's own underlay stands in when there is no active plan or it has none.
  const underlay = useEditor(
    (state) => activePlanDocument(state.scene)?.underlay ?? state.scene.planUnderlay,
  );
  const steps = useBackgroundImport();
  // An underlay without content counts as no background, so the import buttons show instead of an
  // empty card.
  const background = underlay && underlayHasContent(underlay) ? underlay : null;
  // Without a background the chain gives undefined, so only an explicit false makes it editable.
  const isEditable = background?.locked === false;
  // Built once for two places: beside the import buttons, or inside the card. Just one of them is
  // shown at a time.
  const scaleRow = <ScaleRow />;
  return (
    <CollapsibleSection
      title="Background"
      persistKey="ondrel.ui.right.plan.v2"
      defaultOpen
      titleEnd={background && <VisibilityButton visible={background.visible} />}
    >
      {paper && <PaperRows paper={paper} />}
      {!background && (
        <>
          {scaleRow}
          <ImportRow steps={steps} />
        </>
      )}
      {steps.pending && <PdfPageChooser pending={steps.pending} steps={steps} />}
      <ImportMessages steps={steps} />
      {background && <BackgroundCard underlay={background} scaleRow={scaleRow} />}
      {isEditable && background.kind === "pdfVector" && <SelectedPieces />}
    </CollapsibleSection>
  );
}

/**
 * Hides the background without removing it. The label and the icon differ in what they tell: the
 * label names what a click will do, the open or crossed eye shows the present state. Pressed means
 * hidden.
 */
function VisibilityButton({ visible }: { visible: boolean }) {
  const update = useEditor((state) => state.updatePlanUnderlay);
  const label = visible ? "Hide background" : "Show background";
  const Icon = visible ? Eye : EyeOff;
  return (
    <button
      type="button"
      id="planBackgroundVisible"
      className={styles.eye}
      title={label}
      aria-label={label}
      aria-pressed={!visible}
      onClick={() => update({ visible: !visible })}
    >
      <Icon size={14} strokeWidth={2} />
    </button>
  );
}

/**
 * Paper is set as a pair of size and orientation, so each of the two lists passes on the present
 * value of the other. A custom size appears as an option only while the plan has one; once a
 * standard size is chosen, the option is gone.
 */
function PaperRows({ paper }: { paper: PlanPaper }) {
  const setPaper = useEditor((state) => state.setPlanPaper);
  const { pageSize, orientation, widthIn, heightIn } = paper;
  const isCustom = pageSize === "CUSTOM";
  return (
    <>
      <PropertyRow label="Size">
        <Select
          id="planPaperSize"
          label="Plan page size"
          value={pageSize}
          onChange={(size) => {
            // The custom entry only displays the present measures; it names no size that could be
            // set.
            if (size !== "CUSTOM") setPaper(size as PaperSizeId, orientation);
          }}
        >
          {isCustom && (
            <option value="CUSTOM">
              {widthIn.toFixed(1)} × {heightIn.toFixed(1)}″
            </option>
          )}
          {paperSizeIds.map((size) => (
            <option key={size} value={size}>
              {paperSizeLabels[size]}
            </option>
          ))}
        </Select>
      </PropertyRow>
      <PropertyRow label="Orientation">
        <Select
          label="Plan page orientation"
          value={orientation}
          disabled={isCustom}
          options={[
            { value: "landscape", label: "Landscape" },
            { value: "portrait", label: "Portrait" },
          ]}
          onChange={(next) => {
            // A custom paper has no standard size to pass along, so its orientation is fixed here.
            if (!isCustom) setPaper(pageSize, next === "portrait" ? "portrait" : "landscape");
          }}
        />
      </PropertyRow>
    </>
  );
}

function ScaleRow() {
  // Both selectors return a plain number or text instead of a fresh object, so results can be
  // compared by value from one state to the next.
  const current = useEditor((state) => chosenScale(activePlanDocument(state.scene)));
  const measured = useEditor((state) => measuredScaleText(activePlanDocument(state.scene)));
  const apply = useEditor((state) => state.applyPlanDrawingScale);
  const clear = useEditor((state) => state.clearPlanDrawingScale);
  return (
    <PropertyRow label="Scale" top>
      <ScalePicker
        scale={current}
        allowUnset
        onUnset={clear}
        showLabel={false}
        hint={measured}
        onChange={(scale, { custom }) => {
          // A custom scale equal to the present one is not applied again. Choosing from the list
          // applies in any case, even when the scale is the same.
          if (!custom || scale !== current) apply(scale);
        }}
      />
    </PropertyRow>
  );
}

/** A new page only lies there at the scale of the plan: whoever finds it right can choose it. */
function chosenScale(plan: PlanDocument | null): number | null {
  // Assumed means that the underlay is marked as unset and yet has a printed scale. A plan with a
  // drawing scale of 48 then gives null here, so the picker shows no choice, and the scale appears
  // only in the hint.
  const isAssumed = plan?.underlay.unsetScale && printedScale(plan.underlay);
  return isAssumed ? null : (plan?.drawingScale ?? null);
}

/** The scale of a page that was measured, or taken over from the one before */
function measuredScaleText(plan: PlanDocument | null): string | undefined {
  // The hint complements the picker: it needs a known scale that isn't shown as chosen. As soon as
  // a scale is chosen, this gives nothing.
  const scale = plan && hasKnownScale(plan) && !chosenScale(plan) && printedScale(plan.underlay);
  if (!scale) return undefined;
  // The same mark decides the wording: an assumed scale is "Not checked", one without the mark is
  // "Calibrated".
  return `${plan.underlay.unsetScale ? "Not checked" : "Calibrated"}: ${drawingScaleLabel(scale)}`;
}

function ImportRow({ steps }: { steps: BackgroundImport }) {
  return (
    <PropertyRow label="Import">
      <FileButton
        id="planImportPdf"
        accept="application/pdf,.pdf"
        disabled={steps.isBusy}
        onFile={steps.openPdf}
      >
        PDF…
      </FileButton>
      <FileButton
        id="planImportDxf"
        accept=".dxf,application/dxf,text/plain"
        disabled={steps.isBusy}
        onFile={steps.openDxf}
      >
        DXF…
      </FileButton>
    </PropertyRow>
  );
}

/**
 * Gives a file input the look of the other buttons: a click on the button is passed on to the
 * input through the ref, and the chosen file goes to `onFile`.
 */
function FileButton({
  id,
  accept,
  disabled,
  onFile,
  children,
}: {
  id: string;
  accept: string;
  disabled: boolean;
  onFile: (file: File) => void;
  children: ReactNode;
}) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <TextButton id={id} disabled={disabled} onClick={() => input.current?.click()}>
        {children}
      </TextButton>
      <FileInput ref={input} accept={accept} onFile={onFile} />
    </>
  );
}

/**
 * Shows errors, progress and notes of an import. While pages are being chosen the Cancel button is
 * left out, as the page chooser has its own. An empty progress text falls back to "Working…".
 * Notes use their text as key, so each text should occur once.
 */
function ImportMessages({
  steps: { error, isBusy, progress, notes, pending, cancel },
}: {
  steps: BackgroundImport;
}) {
  return (
    <>
      {error && <FieldError>{error}</FieldError>}
      {isBusy && (
        <div className={styles.noteWithButton}>
          <p role="status" className={styles.note}>
            {progress || "Working…"}
          </p>
          {!pending && <TextButton onClick={cancel}>Cancel</TextButton>}
        </div>
      )}
      {notes.map((note) => (
        <p key={note} className={styles.note}>
          {note}
        </p>
      ))}
    </>
  );
}
