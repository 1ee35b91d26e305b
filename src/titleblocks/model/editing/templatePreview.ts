import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { TitleBlockTemplate } from "../../../foundations/model/scene";
import { fieldDisplayName } from "../templateBindings";
import { layoutTitleBlockTemplate, type TitleBlockLayout } from "../templateLayout";
import type { TitleBlockValueSource } from "../titleBlockValues";
import type { FieldSamples } from "./templateEdits";

/** How the editor shows a template */
export interface TemplatePreview {
  paper: FrameSize;
  samples: FieldSamples;
  /** What the fields are for, or what the drawing had there */
  values: "names" | "samples";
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
  { samples, values }: TemplatePreview,
): TitleBlockValueSource {
  const showsNames = values === "names";
  const shown = new Map<string, string>();
  for (const field of template.fields) {
    // Fields that share a binding show one value, and the first field decides it, even when its
    // sample is missing and a later field has one.
    if (shown.has(field.bind)) continue;
    shown.set(field.bind, showsNames ? fieldDisplayName(field) : (samples[field.id] ?? ""));
  }
  return {
    // A binding that no field has gives empty words.
    value: (binding) => shown.get(binding) ?? "",
    revisions: showsNames ? sampleRevisions : [],
  };
}
