/*
 * Compares two states of a scene and tells what differs in each drawing. Drawings are paired by
 * id, then their records are sorted into edited, added and lost; the two functions at the end take
 * such an edit and measure how far things went. Identity is checked before content, so a component
 * list that both scenes share counts as unchanged, even if it was written to.
 */
import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import type { Scene, SceneComponent, Vec3 } from "../../../foundations/model/scene";
import { drawnInView } from "../components/componentVisibility";
import { activePlanDocument } from "../plans/planDocuments";
import { subtractVec3 } from "../solver/boxGeometry";
import { type Drawing, drawingsOf, type RoomRecords } from "../walls/roomRecords";
import { activeWallElevation } from "../walls/wallElevations";
import { type Truth, truthOfMove } from "./placeFollowing";

/** What an edit has changed in one drawing: whatever differs */
export interface DrawingEdit {
  drawing: Drawing;
  /** The drawing without the edit */
  before: Drawing;
  edited: readonly { item: SceneComponent; before: SceneComponent }[];
  added: readonly SceneComponent[];
  lost: readonly SceneComponent[];
  /** What the user did there holds over all else. */
  isInFront: boolean;
}

export function roomEdits(scene: Scene, before: Scene): DrawingEdit[] {
  const former = new Map(drawingsOf(before).map((drawing) => [drawing.id, drawing]));
  const front =
    scene.view.active === "plan" ? activePlanDocument(scene) : activeWallElevation(scene);
  return drawingsOf(scene).flatMap((drawing) => {
    // A drawing that only one of the scenes has yields no edit.
    const was = former.get(drawing.id);
    const edit = was && drawingEdit(drawing, was);
    return edit ? { ...edit, isInFront: drawing === front } : [];
  });
}

function drawingEdit(drawing: Drawing, before: Drawing): Omit<DrawingEdit, "isInFront"> | null {
  if (drawing.components === before.components) return null;
  // Moves of a drag leave nearly all records alone, and each in its place.
  const isOther = (others: Drawing) => (item: SceneComponent, i: number) =>
    item !== others.components[i];
  // Records are compared index by index first. If a is removed from [a, b, c], every index
  // differs, so all three land here; b and c are then found by id and dropped as equal, and a
  // remains as lost.
  const left = new Map(before.components.filter(isOther(drawing)).map((item) => [item.id, item]));
  const edited: DrawingEdit["edited"][number][] = [];
  const added: SceneComponent[] = [];
  for (const item of drawing.components.filter(isOther(before))) {
    const former = left.get(item.id);
    if (!former) added.push(item);
    else if (!isSameTree(item, former)) edited.push({ item, before: former });
    left.delete(item.id);
  }
  // A mere change of order ends here with nothing to report.
  const isSame = edited.length + added.length + left.size === 0;
  return isSame ? null : { drawing, before, edited, added, lost: [...left.values()] };
}

/** The items of a drawing that stand elsewhere, with those that hang on them. */
export function movedItems(
  { drawing, before, edited }: DrawingEdit,
  room: RoomRecords,
  former: RoomRecords,
): Truth[] {
  // What hangs on an edited item can stand elsewhere though its own record is the same.
  const touched = edited.flatMap(({ item }) => room.withHanging({ drawing, item }));
  return [...new Set(touched.map(({ item }) => item))].flatMap((item) => {
    const was = former.find(before, item.id);
    // An item that was just added has no former place to measure from.
    if (!was) return [];
    const entry = { drawing, item };
    const from = former.centerOf({ drawing: before, item: was });
    return truthOfMove(entry, subtractVec3(room.centerOf(entry), from)) ?? [];
  });
}

/** How far everything that the drawing in front shows was moved together, as after Select All */
export function wayOfAll(
  { drawing, before, isInFront }: DrawingEdit,
  { view }: Scene,
): Vec3 | null {
  if (!isInFront) return null;
  const places = new Map(before.components.map(({ id, placement }) => [id, placement]));
  const isDrawn = drawnInView(drawing.components, view.active);
  const ways: (Vec3 | undefined)[] = [];
  for (const item of drawing.components) {
    const was = places.get(item.id);
    if (item.placement.type !== "absolute" || !isDrawn(item)) continue;
    // An undefined way, for an item that is new or wasn't placed absolutely before, makes the
    // result null.
    ways.push(was?.type === "absolute" ? subtractVec3(item.placement.pos, was.pos) : undefined);
  }
  const [first, ...others] = ways;
  // A single item doesn't count as all. Ways of (12, 0) and (12, 0) give the first one, (12, 0)
  // and (12, 1) give null; heights aren't compared.
  if (!first || others.length === 0 || Math.hypot(first.x, first.y) < SAME_WAY) return null;
  const isSame = (way?: Vec3) =>
    way !== undefined && Math.hypot(way.x - first.x, way.y - first.y) < SAME_WAY;
  return others.every(isSame) ? first : null;
}

/** Inches */
const SAME_WAY = 0.001;
