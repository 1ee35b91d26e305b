import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { SheetBook, TitleBlockTemplate } from "../../../foundations/model/scene";
import { fieldDisplayName } from "../templateBindings";
import { layoutTitleBlockTemplate, type TitleBlockLayout } from "../templateLayout";
import { type TitleBlockValueSource, titleBlockValues } from "../titleBlockValues";
import type { FieldSamples } from "./templateEdits";

/** How the editor shows a template */
export interface TemplatePreview {
  paper: FrameSize;
  samples: FieldSamples;
  /** What the fields are for, or what the drawing had there and else the sheet has now */
  values: "names" | "samples";
  /** Missing without a project */
  sheets: SheetBook | undefined;
}

export function layoutPreview(
  template: TitleBlockTemplate,
  preview: TemplatePreview,
): TitleBlockLayout {
  return layoutTitleBlockTemplate(template, preview.paper, previewValues(template, preview));
}

const sampleRevisions = ["2", "1"].map((rev) => ({
  id: rev,
  rev,
  date: "Date",
  description: "Revision",
}));

function previewValues(
  template: TitleBlockTemplate,
  { samples, values, sheets }: TemplatePreview,
): TitleBlockValueSource {
  const showsNames = values === "names";
  const page = sheets?.pages.find(({ id }) => id === sheets.activePageId);
  const own = sheets && page && titleBlockValues({ ...sheets.titleBlock, template }, page);
  const shown = new Map<string, string>();
  for (const field of template.fields) {
    if (shown.has(field.bind)) continue;
    const sample = samples[field.id] || own?.value(field.bind) || "";
    shown.set(field.bind, showsNames ? fieldDisplayName(field) : sample);
  }
  return {
    value: (binding) => shown.get(binding) ?? "",
    revisions: showsNames ? sampleRevisions : (own?.revisions ?? []),
  };
}
