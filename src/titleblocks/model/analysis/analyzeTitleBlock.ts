import type { TitleBlockDraft } from "../titleBlockDraft";

/** Fails with a sentence for the user. */
export function importTitleBlockDxf(_text: string, _name: string): TitleBlockDraft {
  throw new Error("Title blocks can't be read from DXF drawings yet.");
}
