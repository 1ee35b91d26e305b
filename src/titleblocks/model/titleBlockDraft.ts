import type { Id, TitleBlockTemplate } from "../../foundations/model/scene";

/** Something that was guessed while a title block was read. */
export interface TitleBlockFinding {
  /** "check" asks the user to look. */
  level: "check" | "note";
  /** One sentence */
  text: string;
  fieldId?: Id;
}

/** A template that the user still has to look over. */
export interface TitleBlockDraft {
  template: TitleBlockTemplate;
  findings: TitleBlockFinding[];
  /** What the drawing showed in the box of a field, by the field's id */
  samples: Record<Id, string>;
  source: "dxf" | "file";
}

export function draftFromTemplate(template: TitleBlockTemplate): TitleBlockDraft {
  return {
    template: structuredClone(template),
    findings: [
      {
        level: "note",
        text: "Check each field against your title block: the box it fills and what it shows.",
      },
    ],
    samples: {},
    source: "file",
  };
}
