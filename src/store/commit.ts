import {
  type Copies,
  copyRecords,
  hasSameFields,
  isSameTree,
  putBackOriginals,
} from "../foundations/model/editing/recordCopies";
import { currentSchematicPages } from "../foundations/model/editing/schematicRecords";
import { withStep } from "../foundations/model/editing/undoSteps";
import type { DrawingVersions, VersionedDrawing } from "../foundations/model/editing/versions";
import type { Id, Scene } from "../foundations/model/scene";
import {
  continuesTypingRun,
  focusedTextField,
  recordTypedEdit,
  resetTypingCoalescing,
} from "../foundations/services/typingRun";
import { libraryState } from "../library/services/libraryState";
import { lostConduitsMessage } from "../physical/model/components/lostConduits";
import { movedPanelsText, rackShortage } from "../physical/model/racks/rackShortage";
import { lostWiresMessage } from "../schematic/model/wires/lostWires";
import { viewportBeingEdited } from "../sheets/model/sheetPages";
import { withTableTopsKept } from "../sheets/model/tables/tableTops";
import { withMarkupOnDrawings } from "../sheets/model/viewports/following/markupOnDrawings";
import {
  clearedSelections,
  type EditorState,
  editorModeForView,
  moduleEditFields,
} from "./editorState";
import { bringIntoAgreement, withDraggedItemsSettled, withFollowingItems } from "./model/agreement";
import {
  changedInWorkText,
  type EditScope,
  notInWorkText,
  olderDrawingInFront,
  sceneInWork,
  withOpenVersions,
  withOthersAsShown,
} from "./model/editScope";
import { keptPanelsText, takeNewModels } from "./model/newModels";
import { withoutLostItems } from "./model/selection";
import { mapDrawings, storeDrawings } from "./model/storedDrawings";
import { changedModelsText } from "./model/versionTexts";
import { assignSceneRevision, keepSceneRevision, sceneRevision } from "./services/sceneRevisions";

/**
 * The ways in which slices change the project:
 *
 *   commitScene                 an edit: one undo step
 *   commitIfRacksHaveRoom       the same, for edits that move or resize equipment
 *   commitNamingLostWires       the same, for edits that may take jacks from their wires
 *   commitVersions              the same, for edits that add or delete versions of a drawing
 *   commitPreparedScene         the same, for a caller that has built the new scene itself
 *   changeSceneLive             one move of a drag, which as a whole is one undo step
 *   commitOpenVersion           another version of a drawing is looked at: one undo step
 *   updateSceneWithoutHistory   another page comes to the front: nothing to undo
 *
 * None of them changes a scene that the store holds: each puts a new one in its place.
 */

export type SetState = (change: Partial<EditorState>) => void;

/**
 * The state, with the scene as an edit of this scope sees it; "shown" is the scene on screen. Actions
 * read it so before they edit, and then find what they have read.
 */
export type GetState<State = EditorState> = (seen?: EditScope | "shown") => State;

export function inWork<State extends EditorState>(
  get: () => State,
  usual: EditScope = "front",
): GetState<State> {
  return (seen = usual) => {
    const state = get();
    const scene = seen === "shown" ? state.scene : editedScene(state.scene, seen);
    return scene === state.scene ? state : { ...state, scene };
  };
}

/**
 * Edits the copy it is given, and gives back what its caller needs to know, such as the id of what it
 * made. `false` says that nothing changed: then there is nothing to undo.
 */
type SceneEdit<Made> = (scene: Scene) => Made;

/** Undo steps of the project */
export const mostSteps = 50;

/**
 * One undoable edit. It works on a deep copy, and the scene before it moves into the history as it
 * is. What the edit leaves alone is the same record in both.
 */
export function commitScene<Made>(
  set: SetState,
  get: GetState,
  scope: EditScope,
  edit: SceneEdit<Made>,
  /** Looks at what the edit has come to in all drawings. */
  isAllowed: (next: Scene, before: Scene) => boolean = () => true,
): Made {
  settlePendingChange(set, get);
  const { scene: shown, past } = get("shown");
  const before = sceneInWork(shown, scope);
  const joinsLastStep = sceneBeforeTyping(get("shown")) !== shown;

  const isOlder = olderDrawingInFront(before) !== null;
  const copies: Copies = new Map();
  const next = copyRecords(before, copies);
  const made = edit(next);
  if (made === false) return made;
  storeDrawings(next);
  if (isOlder) takeNewModels(next, before, libraryState());
  else bringIntoAgreement(next, before, libraryState());
  if (!isAllowed(next, before)) return made;
  finishEdit(next, before, copies);
  // A value was set to what it was: nothing to undo, and what was undone can still be redone.
  if (hasSameFields(next, before)) return made;

  // Typing adds no rows to tables, and each key must be quick.
  const drawn = joinsLastStep || isOlder ? next : withTableTopsKept(next, before);
  const edited = settledEdit(withMarkupOnDrawings(drawn, before), before, shown);
  const beforeTyping = joinsLastStep && past.at(-1);
  if (beforeTyping && isSameTree(edited, beforeTyping)) {
    // All that was typed is deleted again.
    keepSceneRevision(beforeTyping, edited);
    resetTypingCoalescing();
    showEdit(set, get, edited, past.slice(0, -1));
    return made;
  }
  recordTypedEdit(focusedTextField(), assignSceneRevision(edited));
  showEdit(set, get, edited, joinsLastStep ? past : withStep(past, shown, mostSteps));
  const userMessage = changedInWorkText(edited, shown);
  if (userMessage) set({ userMessage });
  return made;
}

/** The ending of every edit: an older version is edited alone, and what was open in `shown` is open again. */
function settledEdit(next: Scene, before: Scene, shown: Scene): Scene {
  const isOlder = olderDrawingInFront(before) !== null;
  return withOpenVersions(isOlder ? withOthersAsShown(next, { before, shown }) : next, shown);
}

/** The scene before the first letter of what is being typed: for edits that need the whole text. */
export function sceneBeforeTyping({ scene, past }: Pick<EditorState, "scene" | "past">): Scene {
  const goesOn = continuesTypingRun(focusedTextField(), sceneRevision(scene));
  return (goesOn && past.at(-1)) || scene;
}

/**
 * The same, for edits that move or resize equipment. Those that leave some without room in its rack are
 * refused; of what else follows from them, the user hears.
 */
export function commitIfRacksHaveRoom<Made>(
  set: SetState,
  get: GetState,
  scope: EditScope,
  edit: SceneEdit<Made>,
): Made | false {
  const texts: { shortage?: string | null; others?: (string | null)[] } = {};
  const made = commitScene(set, get, scope, edit, (next, before) => {
    texts.shortage = rackShortage(before, next);
    texts.others = [
      movedPanelsText(before, next),
      keptPanelsText(before, next, libraryState()),
      lostConduitsMessage(before, next),
    ];
    return texts.shortage === null;
  });
  const userMessage = texts.shortage ?? texts.others?.filter(Boolean).join(" ");
  if (userMessage) set({ userMessage });
  return texts.shortage ? false : made;
}

/** The same, for edits that may take jacks from their wires: the user hears which ones went. */
export function commitNamingLostWires<Made>(
  set: SetState,
  get: GetState,
  scope: EditScope,
  edit: SceneEdit<Made>,
): Made {
  const before = sceneInWork(get("shown").scene, scope);
  const made = commitScene(set, get, scope, edit);
  const after = sceneInWork(get("shown").scene, scope);
  const userMessage = lostWiresMessage(before, after);
  if (userMessage) set({ userMessage });
  return made;
}

interface VersionsEdit<Made> {
  drawingId: Id;
  /** One of the commits above */
  commit: () => Made;
  /** What there is to say besides, of drawings of this kind */
  tell?: (before: Scene, after: Scene, made: Made) => (string | null | false)[];
}

/**
 * Old content may come into work with an edit of versions. All other drawings follow it, and the user
 * hears what he can't see before him.
 */
export function commitVersions<Made>(
  set: SetState,
  get: GetState,
  { drawingId, commit, tell }: VersionsEdit<Made>,
): Made {
  const before = sceneInWork(get("shown").scene);
  const made = commit();
  const after = sceneInWork(get("shown").scene);
  if (after === before) return made;
  const texts = [
    ...(tell?.(before, after, made) ?? []),
    changedModelsText(before, after, drawingId),
  ];
  const userMessage = texts.filter(Boolean).join(" ");
  if (userMessage) set({ userMessage });
  return made;
}

/** Whether only the older version before the user has the item: then nothing happens, and he hears why. */
export function refuseLostItem(set: SetState, get: GetState, itemId: Id): boolean {
  const userMessage = notInWorkText(get("shown").scene, itemId);
  if (userMessage) set({ userMessage });
  return userMessage !== null;
}

/** One undoable step to a scene that the caller built from copies, for the drawing in front. */
export function commitPreparedScene(set: SetState, get: GetState, next: Scene): void {
  settlePendingChange(set, get);
  const { scene: shown, past } = get("shown");
  const scene = sceneInWork(shown, "front");
  const edited = settledEdit(withMarkupOnDrawings(next, scene), scene, shown);
  showEdit(set, get, edited, withStep(past, shown, mostSteps));
}

/** Another version comes up, exactly as it is, and nothing else changes. */
export function commitOpenVersion<D extends VersionedDrawing>(
  set: SetState,
  get: GetState,
  kind: DrawingVersions<D>,
  { id, versionId }: { id: Id; versionId: Id },
): void {
  settlePendingChange(set, get);
  const { scene, past } = get("shown");
  const next = mapDrawings(scene, (versions, drawing) =>
    (versions as unknown) === kind && drawing.id === id ? versions.at(drawing, versionId) : drawing,
  );
  if (next === scene) return;
  showEdit(set, get, next, withStep(past, scene, mostSteps));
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
  const { scene } = get("shown");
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
  putBackOriginals(next, before, copies);
}

// ── Drags ────────────────────────────────────────────────────────────────────

/**
 * One move of a drag on the drawing in front. `next` shares all records with the scene that `get` gives
 * but those that the drag changes: `cloneSceneParts` and `cloneSceneKeys` make such scenes. An undo or
 * an edit in the middle of a drag ends its step, and the moves that follow are one of their own.
 */
export function changeSceneLive(set: SetState, get: GetState, next: Scene): void {
  if (!pendingChange) openPendingChange(set, get);
  const { scene: shown } = get("shown");
  const before = sceneInWork(pendingChange?.former.scene ?? shown, "front");
  if (olderDrawingInFront(before)) {
    set({ scene: settledEdit(next, before, shown), isDragging: true });
    return;
  }
  const moved = withFollowingItems(next, before);
  const scene = withOpenVersions(moved, shown);
  if (moved !== next) scenesOfDrags.set(scene, next);
  set({ scene, isDragging: true });
}

/**
 * What a drag itself has changed since its press, by the scene that it shows. All else follows from that anew
 * with each move: so it never matters which way the pointer has taken.
 *
 *   press ─── moves ───► scene of the drag ─── what follows ───► shown
 */
const scenesOfDrags = new WeakMap<Scene, Scene>();

function editedScene(shown: Scene, scope: EditScope): Scene {
  return scenesOfDrags.get(shown) ?? sceneInWork(shown, scope);
}

interface PendingChange {
  /** What to restore when it turns out to have changed nothing */
  former: Pick<EditorState, "scene" | "past" | "future">;
}

/** The gesture under way */
let pendingChange: PendingChange | null = null;

/** The scene as it was when the gesture under way began; null without one. */
export function sceneBeforeChange(): Scene | null {
  return pendingChange?.former.scene ?? null;
}

/** Opens a gesture: all live changes until `settlePendingChange` are one undo step. */
export function openPendingChange(set: SetState, get: GetState): void {
  settlePendingChange(set, get);
  resetTypingCoalescing();
  const { scene, past, future } = get("shown");
  pendingChange = { former: { scene, past, future } };
  set({ past: withStep(past, scene, mostSteps), future: [] });
}

export function settlePendingChange(set: SetState, get: GetState): void {
  if (!pendingChange) return;
  const { scene: before, past, future } = pendingChange.former;
  pendingChange = null;
  settleDraggedItems(set, get, before);
  const state = get("shown");
  // Dragged back to where it was
  if (isSameTree(state.scene, before)) keepSceneRevision(before, state.scene);
  const unchanged = sceneRevision(state.scene) === sceneRevision(before);
  const leavesNoStep = unchanged && state.past.at(-1) === before;
  set({ isDragging: false, ...(leavesNoStep && { past, future }) });
}

function settleDraggedItems(set: SetState, get: GetState, before: Scene): void {
  const { scene: shown } = get("shown");
  const [scene, former] = [editedScene(shown, "front"), sceneInWork(before, "front")];
  if (olderDrawingInFront(scene)) return;
  const settled = withMarkupOnDrawings(withDraggedItemsSettled(scene, former), former);
  if (settled === sceneInWork(shown, "front")) return;
  set({ scene: withOpenVersions(settled, shown) });
  const userMessage = lostConduitsMessage(scene, settled);
  if (userMessage) set({ userMessage });
}

/** Takes back all that the gesture under way has changed, as if it had never begun. */
export function cancelPendingChange(set: SetState, get: GetState): void {
  if (!pendingChange) return;
  showScene(set, get, { ...pendingChange.former, isDragging: false });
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
  let state: EditorState = { ...get("shown"), ...change };
  const editorMode = editorModeForView(scene.view.active);
  if (editorMode !== state.editorMode) state = { ...state, ...clearedSelections, editorMode };
  if (state.editingViewportId && !viewportBeingEdited(state)) {
    state = { ...state, editingViewportId: null, selectedIds: [] };
  }
  set({ ...state, ...withoutLostItems(state), ...moduleEditFields(scene) });
}
