import { stepBack, stepForward, withStep } from "../../../foundations/model/editing/undoSteps";

/** The undo steps of the title-block editor, which works on a copy of the template. */
export interface EditHistory<Doc> {
  past: readonly Doc[];
  present: Doc;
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
    past: joins ? past : withStep(past, present, MOST_STEPS),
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
  return present === before
    ? history
    : { past: withStep(past, before, MOST_STEPS), present, future: [] };
}

export function undoEdit<Doc>(history: EditHistory<Doc>): EditHistory<Doc> {
  return stepBack(history, history.present) ?? history;
}

export function redoEdit<Doc>(history: EditHistory<Doc>): EditHistory<Doc> {
  return stepForward(history, history.present, MOST_STEPS) ?? history;
}
