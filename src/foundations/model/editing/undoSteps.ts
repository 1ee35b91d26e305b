/**
 * Undo steps, of the project and of editors that keep a document of their own. The nearest step stands
 * last in `past` and first in `future`.
 */
interface UndoSteps<Doc> {
  past: readonly Doc[];
  future: readonly Doc[];
}

/** What a step shows, and the steps on both sides of it */
export interface UndoStep<Doc> {
  present: Doc;
  past: Doc[];
  future: Doc[];
}

/** Beyond `most`, the oldest steps go. */
export function withStep<Doc>(past: readonly Doc[], doc: Doc, most: number): Doc[] {
  return [...past, doc].slice(-most);
}

/** One step back from `present`; null when there is none. */
export function stepBack<Doc>(
  { past, future }: UndoSteps<Doc>,
  present: Doc,
): UndoStep<Doc> | null {
  if (past.length === 0) return null;
  return { present: past.at(-1) as Doc, past: past.slice(0, -1), future: [present, ...future] };
}

/** The step that was taken back last is done again. */
export function stepForward<Doc>(
  { past, future }: UndoSteps<Doc>,
  present: Doc,
  most: number,
): UndoStep<Doc> | null {
  if (future.length === 0) return null;
  const [next, ...others] = future as readonly [Doc, ...Doc[]];
  return { present: next, past: withStep(past, present, most), future: others };
}
