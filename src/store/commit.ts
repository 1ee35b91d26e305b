import {
  type Copies,
  copyRecords,
  hasSameFields,
  putBackOriginals,
} from "../foundations/model/editing/recordCopies";
import { currentSchematicPages } from "../foundations/model/editing/schematicRecords";
import type { Scene } from "../foundations/model/scene";
import {
  continuesTypingRun,
  focusedTextField,
  recordTypedEdit,
  resetTypingCoalescing,
} from "../foundations/services/typingRun";
import { rackShortage } from "../physical/model/racks/rackShortage";
import { lostWiresMessage } from "../schematic/model/wires/lostWires";
import { viewportBeingEdited } from "../sheets/model/sheetPages";
import { withTableTopsKept } from "../sheets/model/tables/tableTops";
import { withIssuedDrawings } from "../sheets/model/viewports/issuedDrawings";
import { keepIssuedWalls } from "../sheets/model/viewports/issuedWalls";
import {
  clearedSelections,
  type EditorState,
  editorModeForView,
  moduleEditFields,
} from "./editorState";
import { bringIntoAgreement, withDraggedItemsSettled, withFollowingItems } from "./model/agreement";
import { holdEditsOfOlderVersion } from "./model/olderVersionEdits";
import { withoutLostItems } from "./model/selection";
import { storeDrawings } from "./model/storedDrawings";

/**
 * The ways in which slices change the project:
 *
 *   commitScene                 an edit: one undo step
 *   commitIfRacksHaveRoom       the same, for edits that resize racks or what is in them
 *   commitNamingLostWires       the same, for edits that may take jacks from their wires
 *   commitPreparedScene         the same, for a caller that has built the new scene itself
 *   changeSceneLive             one move of a drag, which as a whole is one undo step
 *   updateSceneWithoutHistory   another page comes to the front: nothing to undo
 *
 * None of them changes a scene that the store holds: each puts a new one in its place.
 */

export type SetState = (change: Partial<EditorState>) => void;
export type GetState = () => EditorState;
/**
 * Edits the copy it is given, and gives back what its caller needs to know, such as the id of what it
 * made. `false` says that nothing changed: then there is nothing to undo.
 */
type SceneEdit<Made> = (scene: Scene) => Made;

const MAX_PAST = 50;

/**
 * One undoable edit. It works on a deep copy, and the scene before it moves into the history as it
 * is. What the edit leaves alone is the same record in both.
 */
export function commitScene<Made>(
  set: SetState,
  get: GetState,
  edit: SceneEdit<Made>,
  /** Looks at what the edit has come to in all drawings. */
  isAllowed: (next: Scene, before: Scene) => boolean = () => true,
): Made {
  settlePendingChange(set, get);
  const { scene, past } = get();
  const joinsLastStep = sceneBeforeTyping(get()) !== scene;

  const copies: Copies = new Map();
  const next = copyRecords(scene, copies);
  const made = edit(next);
  if (made === false) return made;
  storeDrawings(next);
  bringIntoAgreement(next, scene);
  if (!isAllowed(next, scene)) return made;
  finishEdit(next, scene, copies);
  // A value was set to what it was: nothing to undo, and what was undone can still be redone.
  if (hasSameFields(next, scene)) return made;

  // Typing adds no rows to tables, and each key must be quick.
  const drawn = joinsLastStep ? next : withTableTopsKept(next, scene);
  const edited = withIssuedDrawings(drawn, scene);
  recordTypedEdit(focusedTextField(), assignSceneRevision(edited));
  showEdit(set, get, edited, joinsLastStep ? past : pushHistory(past, scene));
  return made;
}

/** The scene before the first letter of what is being typed: for edits that need the whole text. */
export function sceneBeforeTyping({ scene, past }: Pick<EditorState, "scene" | "past">): Scene {
  const goesOn = continuesTypingRun(focusedTextField(), sceneRevision(scene));
  return (goesOn && past.at(-1)) || scene;
}

/** The same, for edits that may leave equipment without room in its rack: these are refused. */
export function commitIfRacksHaveRoom<Made>(
  set: SetState,
  get: GetState,
  edit: SceneEdit<Made>,
): Made | false {
  let shortage: string | null = null;
  const made = commitScene(set, get, edit, (next, before) => {
    shortage = rackShortage(before, next);
    return shortage === null;
  });
  if (!shortage) return made;
  set({ userMessage: shortage });
  return false;
}

/** The same, for edits that may take jacks from their wires: the user hears which ones went. */
export function commitNamingLostWires(
  set: SetState,
  get: GetState,
  edit: SceneEdit<unknown>,
): void {
  const { scene: before } = get();
  commitScene(set, get, edit);
  const userMessage = lostWiresMessage(before, get().scene);
  if (userMessage) set({ userMessage });
}

/** One undoable step to a scene that the caller built from copies. */
export function commitPreparedScene(set: SetState, get: GetState, next: Scene): void {
  settlePendingChange(set, get);
  const { scene, past } = get();
  showEdit(set, get, withIssuedDrawings(next, scene), pushHistory(past, scene));
}

function showEdit(set: SetState, get: GetState, scene: Scene, past: Scene[]): void {
  showScene(set, get, { scene, past, future: [] });
}

/** Changes what is shown, not what is drawn: no undo step, and a saved project stays saved. */
export function updateSceneWithoutHistory(
  set: SetState,
  get: GetState,
  change: (scene: Scene) => void,
  fields: Partial<EditorState> = {},
): void {
  const { scene } = get();
  const copies = keptSchematicLists(scene);
  const next = copyRecords(scene, copies);
  change(next);
  finishEdit(next, scene, copies);
  keepSceneRevision(scene, next);
  showScene(set, get, { ...fields, scene: next });
}

/** Whatever page comes to the front, all devices and wires stay as they are: none need be copied. */
function keptSchematicLists(scene: Scene): Copies {
  const lists = currentSchematicPages(scene).flatMap(({ devices, links }) => [devices, links]);
  return new Map(lists.map((list) => [list, list]));
}

function finishEdit(next: Scene, before: Scene, copies: Copies): void {
  storeDrawings(next);
  keepIssuedWalls(next);
  putBackOriginals(next, before, copies);
  holdEditsOfOlderVersion(next, before);
}

export function pushHistory(past: Scene[], scene: Scene): Scene[] {
  return [...past.slice(1 - MAX_PAST), scene];
}

// ── Drags ────────────────────────────────────────────────────────────────────

/**
 * One move of a drag. `next` shares all records with the store's scene but those that the drag
 * changes: `cloneSceneParts` and `cloneSceneKeys` make such scenes. An undo or an edit in the middle
 * of a drag ends its step, and the moves that follow are one of their own.
 */
export function changeSceneLive(set: SetState, get: GetState, next: Scene): void {
  if (!pendingChange) openPendingChange(set, get);
  const { scene, isDragging } = get();
  const moved = withFollowingItems(next, scene);
  // Sheets that went out may be in sight: the first move parts their drawings from this one.
  set({ scene: isDragging ? moved : withIssuedDrawings(moved, scene), isDragging: true });
}

/** The gesture under way: what to restore when it turns out to have changed nothing. */
let pendingChange: Pick<EditorState, "scene" | "past" | "future"> | null = null;

/** The scene as it was when the gesture under way began; null without one. */
export function sceneBeforeChange(): Scene | null {
  return pendingChange?.scene ?? null;
}

/** Opens a gesture: all live changes until `settlePendingChange` are one undo step. */
export function openPendingChange(set: SetState, get: GetState): void {
  settlePendingChange(set, get);
  resetTypingCoalescing();
  const { scene, past, future } = get();
  pendingChange = { scene, past, future };
  set({ past: pushHistory(past, scene), future: [] });
}

export function settlePendingChange(set: SetState, get: GetState): void {
  if (!pendingChange) return;
  const { scene: before, past, future } = pendingChange;
  pendingChange = null;
  settleDraggedItems(set, get, before);
  const state = get();
  const unchanged = sceneRevision(state.scene) === sceneRevision(before);
  const leavesNoStep = unchanged && state.past.at(-1) === before;
  set({ isDragging: false, ...(leavesNoStep && { past, future }) });
}

function settleDraggedItems(set: SetState, get: GetState, before: Scene): void {
  const { scene } = get();
  const settled = withIssuedDrawings(withDraggedItemsSettled(scene, before), before);
  if (settled === scene) return;
  set({ scene: settled });
  if (conduitCount(settled) < conduitCount(scene)) {
    const userMessage =
      "Conduits that led back to the other wall were deleted. Undo brings them back.";
    set({ userMessage });
  }
}

function conduitCount({ wallElevations = [] }: Scene): number {
  return wallElevations.reduce((count, { connections }) => count + connections.length, 0);
}

/** Takes back all that the gesture under way has changed, as if it had never begun. */
export function cancelPendingChange(set: SetState, get: GetState): void {
  if (!pendingChange) return;
  showScene(set, get, { ...pendingChange, isDragging: false });
  pendingChange = null;
}

/** Another project takes over: neither a gesture nor a typed edit of the old one goes on. */
export function forgetPendingChange(): void {
  pendingChange = null;
  resetTypingCoalescing();
}

// ── What follows from the scene ──────────────────────────────────────────────

/**
 * Puts a scene into the store, with all that follows from it. Only the steps of a drag, which change
 * neither the view nor what there is to select, go without. Another editor in front ends the
 * selections of the last one.
 */
export function showScene(
  set: SetState,
  get: GetState,
  change: Partial<EditorState> & { scene: Scene },
): void {
  const { scene } = change;
  let state: EditorState = { ...get(), ...change };
  const editorMode = editorModeForView(scene.view.active);
  if (editorMode !== state.editorMode) state = { ...state, ...clearedSelections, editorMode };
  if (state.editingViewportId && !viewportBeingEdited(state)) {
    state = { ...state, editingViewportId: null, selectedIds: [] };
  }
  set({ ...state, ...withoutLostItems(state), ...moduleEditFields(scene) });
}

// ── Unsaved changes ──────────────────────────────────────────────────────────

/**
 * Every scene of a run has a number. The project has unsaved changes exactly when the number of
 * the current scene is not that of the scene last loaded or saved, so undoing back to the saved
 * state makes it clean again.
 */
const revisions = new WeakMap<Scene, number>();
let lastRevision = 0;

export function sceneRevision(scene: Scene): number {
  return revisions.get(scene) ?? assignSceneRevision(scene);
}

export function isDirty({ scene, cleanRevision }: EditorState): boolean {
  return sceneRevision(scene) !== cleanRevision;
}

export function assignSceneRevision(scene: Scene): number {
  lastRevision += 1;
  revisions.set(scene, lastRevision);
  return lastRevision;
}

export function keepSceneRevision(from: Scene, to: Scene): void {
  revisions.set(to, sceneRevision(from));
  stepResults.set(to, sceneAfterStep(from));
}

/** The scene that an edit has left, although its panes may have been arranged anew since. */
const stepResults = new WeakMap<Scene, Scene>();

export function sceneAfterStep(scene: Scene): Scene {
  return stepResults.get(scene) ?? scene;
}
