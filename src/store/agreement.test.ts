// One room, one truth: what stands on plans and walls is one thing. Random edits of a user, made as
// the views make them; after each one the drawings are compared, and undo and redo are tried. A
// failure names the fewest steps that lead to it. It looks longer with, say, AGREEMENT_RUNS=2000
// AGREEMENT_STEPS=24 AGREEMENT_FAULTS=20, and AGREEMENT_FIRST starts at a later run.
import { expect, test } from "vitest";
import { type Drawing, drawings, type Item } from "../../tests/fixtures/randomRoom/drawings";
import { byHand, pick, whileDragging } from "../../tests/fixtures/randomRoom/edits";
import { equipmentEdits } from "../../tests/fixtures/randomRoom/equipmentEdits";
import {
  changedIssue,
  difference,
  issuedDrawings,
  leftOnPlan,
  leftOnWall,
  missing,
  outsideItsRack,
  partedNames,
  sharedNames,
  sideEffect,
  wanderedItem,
  wrongTurn,
} from "../../tests/fixtures/randomRoom/faults";
import {
  historyEdits,
  recall,
  remember,
  saveAndOpen,
} from "../../tests/fixtures/randomRoom/historyEdits";
import { itemEdits } from "../../tests/fixtures/randomRoom/itemEdits";
import { markerEdits } from "../../tests/fixtures/randomRoom/markerEdits";
import {
  planConduitEdits,
  planConduits,
  wanderedConduit,
} from "../../tests/fixtures/randomRoom/planConduits";
import { leftBehind, wallPartEdits, wallParts } from "../../tests/fixtures/randomRoom/wallParts";
import type { Scene, WallTag } from "../foundations/model/scene";
import { emptyLibraryState, setLibraryState } from "../library/services/libraryState";
import { editorStore } from "./editorStore";
import { installStoreWiring } from "./storeWiring";

installStoreWiring();
const store = editorStore.getState;

const edits = {
  ...itemEdits,
  ...equipmentEdits,
  ...markerEdits,
  ...wallPartEdits,
  ...planConduitEdits,
  ...historyEdits,
};

interface Step {
  step: number;
  edit?: string;
}

interface Fault {
  kind: string;
  text: string;
  steps: Step[];
}

function run(steps: readonly Step[]): Fault | undefined {
  setLibraryState(emptyLibraryState());
  store().newProject();
  store().setActiveView("plan");
  store().applyPlanDrawingScale(48);
  store().addPlanDocument("Level 2");
  store().applyPlanDrawingScale(48);
  saveAndOpen();
  byHand.clear();
  const done: string[] = [];
  for (const [i, { step, edit }] of steps.entries()) {
    const name = edit ?? pick(step, Object.keys(edits));
    remember();
    const result = faultAfter(name, step);
    if (!result) continue;
    done.push(result.text);
    const kind = `${result.fault?.split(":")[0]} after: ${name}`;
    if (result.fault)
      return {
        kind,
        text: [...done, `→ ${result.fault}`].join("\n  "),
        steps: steps.slice(0, i + 1),
      };
  }
  return undefined;
}

/** Does one edit; nothing when it had nothing to do. */
function faultAfter(name: string, step: number): { text: string; fault?: string } | undefined {
  const { may = "", make } = edits[name] ?? {};
  const [before, names, issued, past] = [drawings(), sharedNames(), issuedDrawings(), store().past];
  const [parts, conduits] = [wallParts(), planConduits()];
  whileDragging.fault = undefined;
  const [text, ...things] = make?.(step, name) ?? [];
  if (!text) return undefined;
  const known = recall();
  const knownTags = before.flatMap(({ tags = [] }) => tags.map(({ id }) => id));
  const isMoved = ["drag", "drag several", "type a place for"].includes(name);
  const isMovedOnWall =
    /^drag (on the wall|in the section)|^drag several/.test(name) && !planInFront();
  const isNew = ({ id }: WallTag) => !knownTags.includes(id);
  // A box goes back into its wall, and what is moved together stays together.
  const isPut = ({ planDocumentId }: WallTag, { id, kind }: Item) =>
    isMoved &&
    store().selectedIds.length === 1 &&
    kind !== "gang" &&
    store().selectedIds.includes(id) &&
    planDocumentId === planInFront();
  const isMovedBy = ({ wallElevationId }: WallTag, { thing }: Item) =>
    isMovedOnWall &&
    things.includes(thing) &&
    wallElevationId !== store().scene.activeWallElevationId;
  const acts = { byHand, isNew, isPut, hasLeft: isMovedBy };
  // What has been like this before was looked at then.
  const fault = known
    ? (sideEffect(known.said, "") ?? changedIssue(known.issued))
    : (sideEffect(before, may, things) ??
      (whileDragging.fault && `while dragging, ${whileDragging.fault}`) ??
      missing(acts, before) ??
      leftOnPlan(acts, before) ??
      leftOnWall(acts) ??
      difference(acts) ??
      wrongTurn(acts) ??
      outsideItsRack() ??
      (may.includes("marking") ? wanderedItem(acts, before) : undefined) ??
      (name in markerEdits ? (leftBehind(parts) ?? wanderedConduit(conduits)) : undefined) ??
      partedNames(names) ??
      changedIssue(issued) ??
      undoFault(before, past));
  return { text, fault };
}

function planInFront() {
  const { view, activePlanDocumentId } = store().scene;
  return view.active === "plan" ? activePlanDocumentId : null;
}

/** Undo brings back what was there before the edit, and redo what came of it. */
function undoFault(before: Drawing[], steps: readonly Scene[]): string | undefined {
  const after = drawings();
  // Naming a new thing is a step of its own.
  const count = store().past.filter((scene) => !steps.includes(scene)).length;
  for (let i = 0; i < count; i += 1) store().undo();
  const left = count > 0 && sideEffect(before, "");
  for (let i = 0; i < count; i += 1) store().redo();
  const lost = sideEffect(after, "");
  return left ? `undo, ${left}` : lost && `redo, ${lost}`;
}

/** Leaves out what the same fault doesn't need. */
function shortest(fault: Fault): Fault {
  let best = fault;
  for (let size = best.steps.length >> 1; size > 0; size >>= 1)
    for (let from = best.steps.length - size; from >= 0; from -= size) {
      const fewer = run(best.steps.filter((_, i) => i < from || i >= from + size));
      if (fewer?.kind === fault.kind) best = fewer;
    }
  return best;
}

test("whatever a user does, all drawings show the same room", () => {
  const asked = (name: string, usual: number) => Number(process.env[`AGREEMENT_${name}`] ?? usual);
  const [first, length, most] = [asked("FIRST", 1), asked("STEPS", 16), asked("FAULTS", 3)];
  const room = ["mark a wall", "add a thing", "mark a wall", "add a thing"];
  const faults = new Map<string, string>();
  for (let seed = first; seed < first + asked("RUNS", 120) && faults.size < most; seed += 1) {
    const fault = run(Array.from({ length }, (_, i) => ({ step: seed * 1000 + i, edit: room[i] })));
    if (!fault || faults.has(fault.kind)) continue;
    faults.set(fault.kind, `${fault.kind} (run ${seed})\n  ${shortest(fault).text}`);
  }
  expect([...faults.values()].join("\n\n")).toBe("");
}, 3_600_000);
