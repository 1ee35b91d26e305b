/*
 * Copies boxes from one marked wall to another through the editor store, then reads back where the
 * copies stand and what the user is told. The faked pointer offset is shared by the tests and
 * cleared before each. Positions count from the middle of a wall, so one of 200 in runs from -100
 * to 100.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { add, onWall, place, plan } from "../../../../tests/fixtures/markedWalls";
import type { Id } from "../../../foundations/model/scene";
import { editorStore } from "../../editorStore";

const pointer = vi.hoisted(() => ({ offset: null as { dx: number; dy: number } | null }));
vi.mock("../../../foundations/services/pasteTargets", () => ({
  pasteOffsetAtPointer: () => pointer.offset,
  shownPart: () => null,
}));

const store = editorStore.getState;

function markWall(y: number, width: number): Id {
  const place = { center: { x: 0, y }, bearingDeg: 0, width };
  const planDocumentId = plan()?.id ?? "";
  store().setActiveView("plan");
  return store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...place })
    .wallElevationId;
}

function open(wall: Id): void {
  store().setActiveWallElevationId(wall);
  store().setActiveView("elevation");
}

const box = (u: number) => add("box-2gang", { view: "elevation", u, v: 48 });
const pasted = () => store().selectedIds.map((id) => place(onWall(id)));

/** Copies boxes of 4 in from a wall of 400 in, and opens one of 200 in. */
function copyToShortWall(places: readonly number[]): void {
  open(markWall(0, 400));
  store().selectMany(places.map(box));
  store().copySelection();
  open(markWall(900, 200));
}

beforeEach(() => {
  pointer.offset = null;
  store().newProject();
});

// Boxes of 4 in at 150 and 180 cover 148 to 182, so both move by 100 - 182 = -82, to 68 and 98.
// One box at 0 stops at 100 - 2 = 98, though the pointer asks for 99.
test.each([
  { what: "what has room there stays", places: [20, 40], expected: [20, 40] },
  { what: "the rest comes to the end", places: [150, 180], expected: [68, 98] },
  { what: "as near to the pointer as it can", places: [0], dx: 99, expected: [98] },
])("pasted on a shorter wall, all stands on it: $what", ({ places, dx, expected }) => {
  copyToShortWall(places);
  if (dx) pointer.offset = { dx, dy: 0 };
  store().pasteClipboard();
  expect(pasted().map(([x]) => x)).toEqual(expected);
  expect(store().userMessage).toBeNull();
  const first = pasted();
  store().pasteClipboard();
  expect(pasted()).not.toEqual(first);
});

test("what the shorter wall has no room for keeps its place, and is named", () => {
  // These cover -182 to 192, and 374 in can't be shifted onto 200 in, so nothing moves. The box at
  // 90 ends at 92 and goes unnamed.
  copyToShortWall([-180, 90, 190]);
  store().pasteClipboard();
  expect(pasted().map(([x]) => x)).toEqual([-180, 90, 190]);
  expect(store().userMessage).toMatch(/^This wall is too short .* ends: .+ and .+\.$/);
});

test.each([
  ["beyond its wall", 130],
  ["in the corner", 98.5],
])("what stood %s comes back there", (_, x) => {
  // At 98.5 a box reaches 100.5, which still counts as on the wall because 1 in is tolerated. Its
  // stretch is cut to 100; otherwise it would come back at 98.
  open(markWall(0, 200));
  store().select(box(x));
  store().cutSelection();
  store().pasteClipboard();
  expect(pasted().map(([x]) => x)).toEqual([x]);
  expect(store().userMessage).toBeNull();
});
