/*
 * Lines up, spaces or packs the selected components of one view by what that view draws of them.
 * The drawn shapes become one box for each component, alignSelection turns the boxes into moves,
 * and the moves are written back to the scene. Boxes and solved positions are taken before the
 * first write, since each step counts its distance from the old place. Callouts have their leaders
 * adjusted first, components that hang on another get only their remaining move, and in the
 * elevation a last pass puts rack equipment into slots.
 */
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import {
  type AlignCommand,
  type AlignItem,
  type AlignMove,
  alignSelection,
} from "../../../foundations/model/geometry/alignment";
import { alignedLeader } from "../../../foundations/model/markup/drawnPaths";
import type { Id, PhysicalView, Scene, SceneComponent } from "../../../foundations/model/scene";
import { displayUnits } from "../../../foundations/model/text/lengths";
import { rackUnitInches } from "../../../library/model/parts/rackCatalogue";
import { activePlanDocument } from "../plans/planDocuments";
import { dragRackItems, placeRackItem } from "../racks/rackPlacement";
import { elevationRectOfBox } from "../racks/rackPositions";
import { renderPlanDocument, renderSceneView } from "../render/renderScene";
import { emptyBounds, extendByBox } from "../render/viewExtents";
import type { SceneBox } from "../solver/boxGeometry";
import { solveScene } from "../solver/solveScene";
import { markupFrameSize } from "./markupFrames";
import {
  componentsForView,
  moveComponentBy,
  movesThroughSlots,
  placementSignature,
} from "./moveComponents";

interface AlignPhysicalRequest {
  view: PhysicalView;
  ids: readonly Id[];
  command: AlignCommand;
  /** The item that stays; the last one when it isn't among the ids. */
  referenceId?: Id | null;
}

/**
 * Aligns, spaces or packs components by what the view shows of them. False when everything stood
 * right already.
 */
export function alignPhysicalSelection(scene: Scene, request: AlignPhysicalRequest): boolean {
  const { view, ids, command, referenceId } = request;
  // A reference outside the selection counts as none, so the last id takes its place. With no ids
  // at all the key is undefined.
  const keyId = referenceId && ids.includes(referenceId) ? referenceId : ids.at(-1);
  const moves = alignSelection(alignItems(scene, view, ids), ids, {
    command,
    yDirection: "up",
    keyId,
  });
  // Nothing has been written up to here, so leaving now keeps the scene as it was.
  if (moves.length === 0) return false;

  const before = placementSignature(scene);
  // Solved before anything moves: moveRackItems needs the boxes of the old places as the start of
  // its drags.
  const { boxes } = solveScene(scene);
  keepTips(componentsForView(scene, view), moves, view);
  for (const { id, dx, dy } of movesWithoutReferences(componentsForView(scene, view), ids, moves)) {
    moveComponentBy(scene, id, { view, du: dx, dv: dy });
  }
  if (view === "elevation") moveRackItems(scene, moves, boxes);
  // Moves alone don't prove a change, as a rack item may end in the slot that it came from.
  // Comparing the signatures tells whether a placement really differs.
  return placementSignature(scene) !== before;
}

/**
 * Recomputes the leader of each annotation that is about to move, from its frame, its turn and the
 * move itself. The frame sits at 0, 0 because the leader is kept relative to the box, not to the
 * room.
 */
function keepTips(
  components: readonly SceneComponent[],
  moves: readonly AlignMove[],
  view: PhysicalView,
): void {
  for (const move of moves) {
    const component = components.find(({ id }) => id === move.id);
    if (!component?.annotation) continue;
    const { annotation, rotationDeg } = component;
    const frame = { x: 0, y: 0, ...markupFrameSize(component, view) };
    const leader = alignedLeader({ ...annotation, ...frame, rotationDeg }, move, view === "plan");
    component.annotation = { ...annotation, ...leader };
  }
}

/** Equipment in racks goes from slot to slot. Where one is taken, as by the key item, it takes the next. */
function moveRackItems(
  scene: Scene,
  moves: readonly AlignMove[],
  boxes: ReadonlyMap<Id, SceneBox>,
): void {
  // Two passes: all the items are dragged first, then each is placed. Placing one straight after
  // its drag would let it meet neighbours that are still to leave, and be pushed on from a slot
  // about to come free.
  const moved: Id[] = [];
  for (const { id, dx, dy } of moves) {
    const item = scene.components.find((component) => component.id === id);
    const box = boxes.get(id);
    if (!item?.rackMount || !box) continue;
    const start = elevationRectOfBox(box);
    dragRackItems(scene, [{ id, start }], { du: dx, dv: dy, snapDistance: rackUnitInches });
    moved.push(id);
  }
  // Only now has each left its old slot to the others.
  for (const id of moved) placeRackItem(scene, id);
}

/**
 * Joins the drawn boxes with the group and lock of their components. In a section, what moves
 * through slots is locked; if its rack is selected too, it is left out, since it goes along with
 * the rack and must not count as an item of its own.
 */
function alignItems(scene: Scene, view: PhysicalView, ids: readonly Id[]): AlignItem[] {
  const components = componentsForView(scene, view);
  const byId = new Map(components.map((component) => [component.id, component]));
  return shapeAlignBoxes(viewShapesForAlign(scene, view), new Set(ids)).flatMap((item) => {
    const component = byId.get(item.id);
    const { groupId, rackMount } = component ?? {};
    const locked = view === "section" && component && movesThroughSlots(component, components);
    const goesWithRack = locked && rackMount && ids.includes(rackMount.rackId);
    return goesWithRack ? [] : { ...item, groupId, locked };
  });
}

function viewShapesForAlign(scene: Scene, view: PhysicalView): readonly DrawPrimitive[] {
  // A plan is measured on its active document where there is one. Without it the plan is drawn
  // from the scene, like the other views.
  const plan = view === "plan" ? activePlanDocument(scene) : null;
  const render = plan
    ? renderPlanDocument(plan, null, { units: displayUnits(scene) })
    : renderSceneView(scene, view);
  return render.shapes;
}

/** One box for each selected component: its body or, without one, its largest shape. */
function shapeAlignBoxes(
  shapes: readonly DrawPrimitive[],
  selectedIds: ReadonlySet<Id>,
): AlignItem[] {
  const boxes = new Map<Id, { item: AlignItem; rank: number }>();
  for (const shape of shapes) {
    if (shape.kind !== "rect" && shape.kind !== "ellipse") continue;
    const { componentId: id } = shape;
    if (!id || !selectedIds.has(id)) continue;
    const isBody = shape.kind === "rect" && shape.id === `comp-${id}`;
    // The body outranks every other shape by its infinite rank. Otherwise area decides: a 10 by 4
    // rectangle (40) beats a 6 by 6 ellipse (36), whichever is drawn first, and of two equal
    // shapes the first stays.
    const rank = isBody ? Infinity : Math.abs(shape.w * shape.h);
    const known = boxes.get(id);
    if (known && known.rank >= rank) continue;
    // The box encloses the shape as turned, so a rotated component is aligned by its visible
    // extent and not by its unturned sides.
    const bounds = emptyBounds();
    extendByBox(bounds, shape, shape.rotate);
    const { minU: x, minV: y, maxU, maxV } = bounds;
    boxes.set(id, { item: { id, x, y, w: maxU - x, h: maxV - y }, rank });
  }
  return [...boxes.values()].map(({ item }) => item);
}

/**
 * A component that hangs on another is carried along by it. Its own move is what remains, also when
 * that means staying where it is.
 */
function movesWithoutReferences(
  components: readonly SceneComponent[],
  ids: readonly Id[],
  moves: readonly AlignMove[],
): AlignMove[] {
  const byId = new Map(components.map((component) => [component.id, component]));
  // Every selected id starts with a zero move, so that a component meant to stay also gets its
  // correction. Say B hangs on A and A moves by 10: if B has to move by 10 too, 0 is left and it
  // is dropped; if B has to stay, it gets -10.
  const wanted = new Map(ids.map((id) => [id, { id, dx: 0, dy: 0 }]));
  for (const move of moves) wanted.set(move.id, move);

  // Finds the nearest selected component up the chain of references. Its wanted move is already
  // the full distance, whatever carries it in turn, so going further up would subtract the same
  // distance twice. The set of passed ids ends the walk in a ring.
  const carriedBy = (id: Id): AlignMove | undefined => {
    const passed = new Set<Id>();
    let placement = byId.get(id)?.placement;
    while (placement?.type === "relative" && !passed.has(placement.ref)) {
      const { ref } = placement;
      if (wanted.has(ref)) return wanted.get(ref);
      passed.add(ref);
      placement = byId.get(ref)?.placement;
    }
    return undefined;
  };
  return [...wanted.values()].flatMap(({ id, dx, dy }) => {
    const carried = carriedBy(id);
    const own = { id, dx: dx - (carried?.dx ?? 0), dy: dy - (carried?.dy ?? 0) };
    // Subtracting leaves tiny remainders; below a millionth they count as no move.
    return Math.abs(own.dx) < 1e-6 && Math.abs(own.dy) < 1e-6 ? [] : [own];
  });
}
