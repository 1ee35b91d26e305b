/** The undo steps of an editor that keeps its own copy of a document. */
export interface EditHistory<Doc> {
  /** Newest last */
  past: readonly Doc[];
  present: Doc;
  /** What was undone, newest last */
  future: readonly Doc[];
  /** The last edit, when the next one may join it */
  joinable?: EditMark;
}

/** Edits that belong together, such as letters typed into one field, have the same key. */
interface EditMark {
  key: string;
  /** Milliseconds */
  at: number;
}

const MOST_STEPS = 200;
/** A longer pause begins a new undo step. */
const JOIN_MS = 1200;

export function startHistory<Doc>(present: Doc): EditHistory<Doc> {
  return { past: [], present, future: [] };
}

export function recordEdit<Doc>(
  history: EditHistory<Doc>,
  doc: Doc,
  mark?: EditMark,
): EditHistory<Doc> {
  const { past, present, joinable } = history;
  const joins = mark && mark.key === joinable?.key && mark.at - joinable.at < JOIN_MS;
  return {
    past: joins ? past : withStep(past, present),
    present: doc,
    future: [],
    ...(mark && { joinable: mark }),
  };
}

/** What a drag shows is no step yet: `recordDrag` makes one of the whole drag. */
export function showDraft<Doc>(history: EditHistory<Doc>, doc: Doc): EditHistory<Doc> {
  return { ...history, present: doc };
}

export function recordDrag<Doc>(history: EditHistory<Doc>, before: Doc): EditHistory<Doc> {
  const { past, present } = history;
  return present === before ? history : { past: withStep(past, before), present, future: [] };
}

export function undoEdit<Doc>(history: EditHistory<Doc>): EditHistory<Doc> {
  const { past, present, future } = history;
  if (past.length === 0) return history;
  return { past: past.slice(0, -1), present: past.at(-1) as Doc, future: [...future, present] };
}

export function redoEdit<Doc>(history: EditHistory<Doc>): EditHistory<Doc> {
  const { past, present, future } = history;
  if (future.length === 0) return history;
  return {
    past: withStep(past, present),
    present: future.at(-1) as Doc,
    future: future.slice(0, -1),
  };
}

function withStep<Doc>(past: readonly Doc[], doc: Doc): readonly Doc[] {
  return [...past, doc].slice(-MOST_STEPS);
}
