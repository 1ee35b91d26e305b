import type { TitleBlockClip } from "../model/editing/templateEdits";

interface CopiedItems {
  clip: TitleBlockClip;
  /** The middle of the items, where they were copied */
  anchor: { x: number; y: number };
}

/** What was copied last in the title-block editor, also for the next one that opens. */
export const titleBlockClipboard: { copied: CopiedItems | null } = { copied: null };
