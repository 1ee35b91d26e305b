// One room, one truth: what stands on plans and walls is one thing. Random edits of a user, made as the views make them;
// after each one the drawings are compared by formulas of this file alone, and undo and redo are tried. A failure names
// the fewest steps that lead to it. It looks longer with, say, AGREEMENT_RUNS=2000 AGREEMENT_STEPS=24 AGREEMENT_FAULTS=20,
// and AGREEMENT_FIRST starts at a later run.
import { hash } from "node:crypto";
import { expect, test } from "vitest";
import { isSameTree } from "../foundations/model/editing/recordCopies";
import type { Scene, SceneComponent, Size, Vec3, WallTag } from "../foundations/model/scene";
import {
  emptyLibraryState,
  setLibraryState,
  userPartItems,
} from "../library/services/libraryState";
import { parseProjectFile, serializeProject } from "../project/model/projectFile";
import { editorStore } from "./editorStore";
import { activeComponents } from "./model/activeDrawing";
import { installStoreWiring } from "./storeWiring";

installStoreWiring();
const store = editorStore.getState;

// ── What the drawings say ────────────────────────────────────────────────────

const facts = ["x", "y", "z", "turn", "w", "h", "d", "name", "drawing"] as const;
/** A thing as one drawing has it. Its make tells which it is: no edit changes that. */
type Item = Vec3 &
  Size & {
    thing: string;
    kind: string;
    id: string;
    turn: number;
    /** The end of its wall that it looks to, if it shows its side there */
    sideways: SceneComponent["sideways"];
    name: string;
    /** Its part, and what the user has drawn of it */
    drawing: string;
    carrier?: string;
  };
/** Only plans have markers. */
type Drawing = { on: string; id: string; items: Item[]; tags?: readonly WallTag[] };

/** The last version of each drawing is in work, whichever is open. */
function drawings(): Drawing[] {
  const { planDocuments = [], wallElevations = [] } = store().scene;
  const itemsOf = ({ versions }: { versions: { components: SceneComponent[] }[] }) =>
    versions.at(-1)?.components.map(read) ?? [];
  return [
    ...planDocuments.map((plan) => ({
      on: plan.name,
      id: plan.id,
      items: itemsOf(plan),
      tags: plan.versions.at(-1)?.wallTags,
    })),
    ...wallElevations.map((wall) => ({
      on: `wall ${wall.tag}`,
      id: wall.id,
      items: itemsOf(wall),
    })),
  ];
}

function read(item: SceneComponent, _index: number, list: readonly SceneComponent[]): Item {
  const { id, kind, make: thing = "?", model, label, rotationDeg: turn = 0 } = item;
  const { placement, size } = item;
  const carrier =
    placement.type === "relative"
      ? list.find((other) => other.id === placement.ref)?.make
      : undefined;
  const name = `${model} / ${label}`;
  const { sideways, moduleId, moduleView, modulePieces } = item;
  const drawing = modulePieces
    ? `${moduleId} ${hash("sha1", JSON.stringify([moduleView, modulePieces]))}`
    : "";
  const looks = { turn, sideways, name, drawing };
  return { thing, kind, id, ...size, ...looks, carrier, ...middle(item, list) };
}

/** Here, things hang on others by their middles only. */
function middle({ placement }: SceneComponent, list: readonly SceneComponent[]): Vec3 {
  if (placement.type === "absolute") return placement.pos;
  const { x, y, z } = middle(list.find(({ id }) => id === placement.ref) as SceneComponent, list);
  return { x: x + placement.offset.x, y: y + placement.offset.y, z: z + placement.offset.z };
}

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** A point of the plan as the viewer in a marker's circle sees it: x to his right, y from the wall towards him. */
function asSeen(tag: WallTag, point: Pick<Vec3, "x" | "y">) {
  const [{ center }, out] = [tag, radians(outOfWall(tag))];
  const [x, y] = [point.x - center.x, point.y - center.y];
  return { x: y * Math.cos(out) - x * Math.sin(out), y: x * Math.cos(out) + y * Math.sin(out) };
}

/** From the wall towards the viewer */
function outOfWall({ bearingDeg, bubbleOffset: at, viewRotationDeg = 0 }: WallTag): number {
  const normal = radians(bearingDeg + 90);
  const isBehind = at && at.x * Math.cos(normal) + at.y * Math.sin(normal) < 0;
  return bearingDeg + 90 + viewRotationDeg + (isBehind ? 180 : 0);
}

/** `slack`: what stands just at the edge may count either way. */
function isBefore(tag: WallTag, item: Item, slack = -0.01): boolean {
  const { x, y } = asSeen(tag, item);
  return (
    Math.abs(x) < tag.width / 2 + slack &&
    Math.abs(y - (tag.depth ?? 12) / 2) < (tag.depth ?? 12) / 2 + 6 + slack
  );
}

function isSame(fact: string, a: unknown, b: unknown): boolean {
  if (typeof a !== "number" || typeof b !== "number") return a === b;
  return fact === "turn" ? Math.cos(radians(a - b)) > 1 - 1e-6 : Math.abs(a - b) < 0.01;
}

const show = (value: unknown) =>
  typeof value === "number" ? Math.round(value * 100) / 100 : value;

// ── What must hold ───────────────────────────────────────────────────────────

/** "Plan 1 T3": put onto plan and wall by the user himself. Only a marker before which it stands ties the two. */
let byHand = new Set<string>();

/** `isBrought`: whether the user has just brought an item before the wall of a marker, or the marker to it. */
function disagreement(isBrought: (tag: WallTag, item: Item) => boolean): string | undefined {
  const all = drawings();
  const holds = ({ wallElevationId }: WallTag, { thing }: Item) =>
    all.some(
      ({ id, items }) => id === wallElevationId && items.some((item) => item.thing === thing),
    );
  for (const { on, items, tags = [] } of all)
    for (const tag of tags) {
      const wall = all.find(({ id }) => id === tag.wallElevationId) as Drawing;
      for (const item of wall.items) {
        // Plans show racks closed.
        if (item.kind === "rackItem") continue;
        const [there, second] = items.filter(({ thing }) => thing === item.thing);
        if (!there)
          return `missing on plan: ${item.thing} hangs on ${wall.on}, but is not on ${on}`;
        if (second) return `double on plan: ${item.thing} is on ${on} twice`;
        if (byHand.has(`${on} ${item.thing}`) && (there.carrier || !isBefore(tag, there))) continue;
        // Walls are seen from the front: how a thing is turned shows on plans only.
        // Nor do plans show whether somebody stands on something.
        const z = item.kind === "person" ? item.z : there.z;
        const seen = { ...there, ...asSeen(tag, there), z, turn: item.turn };
        const fact = facts.find((key) => !isSame(key, item[key], seen[key]));
        const said = fact && `${show(item[fact])} on ${wall.on}, ${show(seen[fact])} by ${on}`;
        if (said) return `${fact} differs: ${item.thing} has ${said}`;
      }
      const missing = items.find((item) => {
        // In a corner, what hangs on one wall is none of the other, nor is what a thing carries.
        const isInCorner = all.some((plan) =>
          plan.items.some(
            (one) =>
              one.thing === item.thing &&
              plan.tags?.some((other) => isBefore(other, one, 0.01) && holds(other, one)),
          ),
        );
        const isOther = item.id.startsWith("plan-from-") && (!isBrought(tag, item) || isInCorner);
        const isLoose = !item.carrier && !byHand.has(`${on} ${item.thing}`);
        return isBefore(tag, item) && !holds(tag, item) && !isOther && isLoose;
      });
      if (missing) return `missing on wall: ${missing.thing} stands before ${wall.on} on ${on}`;
    }
  return undefined;
}

/** What has changed though it may not: only facts that `may` names do, of these things and of what hangs on them. */
function sideEffect(
  before: Drawing[],
  may: string,
  things: readonly string[] = [],
): string | undefined {
  const after = drawings();
  const touched = new Set(things);
  for (const { carrier, thing } of [...before, ...after, ...before].flatMap(({ items }) => items))
    if (carrier && touched.has(carrier)) touched.add(thing);
  for (const { on, id: drawingId, items } of before) {
    const now = after.find(({ id }) => id === drawingId)?.items ?? [];
    for (const id of new Set([...items, ...now].map((item) => item.id))) {
      const [was, is] = [items, now].map((list) => list.find((item) => item.id === id));
      const thing = (was ?? is)?.thing ?? "";
      const changed =
        was && is ? facts.filter((key) => !isSame(key, was[key], is[key])) : (["there"] as const);
      const fact = changed.find(
        (key) => !may.split(" ").includes(key) || (things.length > 0 && !touched.has(thing)),
      );
      if (fact === "there") return `${was ? "lost" : "appeared"}: ${thing} on ${on}`;
      if (fact)
        return `${fact} changed: of ${thing} on ${on}, from ${show(was?.[fact])} to ${show(is?.[fact])}`;
    }
  }
  return undefined;
}

/** All plans turn a thing alike. Turned by a quarter against its wall, it looks to the same end there. */
function wrongTurn(): string | undefined {
  const all = drawings();
  for (const wall of all.filter(isWall))
    for (const { thing, sideways } of wall.items) {
      const turns = all.flatMap(({ on, items, tags = [] }) =>
        tags
          .filter((tag) => tag.wallElevationId === wall.id && !byHand.has(`${on} ${thing}`))
          .flatMap((tag) =>
            items
              .filter((item) => item.thing === thing)
              .map(({ turn }) => radians(turn - outOfWall(tag))),
          ),
      );
      const [turn, ...others] = turns;
      if (turn === undefined) continue;
      const other = others.find((b) => Math.cos(turn - b) < 1 - 1e-6);
      if (other !== undefined) return `turn differs: plans turn ${thing} in different ways`;
      // Unturned, a thing looks up the plan: a quarter ahead of the direction that its turn names.
      const end = Math.cos(turn) > 0 ? "right" : "left";
      if (sideways !== (Math.abs(Math.sin(turn)) < 1e-3 ? end : undefined))
        return `wrong side: ${thing} on ${wall.on} looks ${sideways ?? "out of it"}`;
    }
  return undefined;
}

/** What went out stays as it is, unless somebody edits it while it is in front. */
function issuedDrawings() {
  const { planDocuments = [], wallElevations = [], view, ...active } = store().scene;
  const front = view.active === "plan" ? active.activePlanDocumentId : active.activeWallElevationId;
  return [...planDocuments, ...wallElevations].flatMap(({ id, versions, currentVersionId }) =>
    versions.slice(0, -1).map((version) => ({
      place: `${id} ${version.id}`,
      isInFront: id === front && version.id === currentVersionId,
      content: [version.components, version.connections, "wallTags" in version && version.wallTags],
    })),
  );
}

function changedIssue(before: ReturnType<typeof issuedDrawings>): string | undefined {
  const changed = issuedDrawings().find(({ place, isInFront, content }) => {
    const was = before.find((issued) => issued.place === place);
    return was && !isInFront && !isSameTree(was.content, content);
  });
  return changed && `issued drawing changed: ${changed.place}`;
}

// ── What a user does ─────────────────────────────────────────────────────────

/** Of a list, a step takes the entry whose name comes first by hash: the same one when other steps are left out. */
function pick<T>(step: number, list: readonly T[], nameOf: (entry: T) => string = String): T {
  const key = (entry: T) => hash("sha1", `${step} ${nameOf(entry)}`);
  return [...list].sort((a, b) => (key(a) < key(b) ? -1 : 1))[0] as T;
}
const anyDrawing = (step: number, is: (drawing: Drawing) => boolean) =>
  pick(step, drawings().filter(is), ({ on }) => on);

/** Gives what was done, and to which things; nothing if nothing was. */
type Edit = (step: number) => [text: string, ...things: string[]] | undefined;
const edits = new Map<string, { may: string; edit: Edit }>();
const add = (name: string, may: string, edit: Edit) => edits.set(name, { may, edit });
const [isAny, isPlan, isWall] = [
  () => true,
  ({ tags }: Drawing) => !!tags,
  ({ tags }: Drawing) => !tags,
];
const newName = (step: number) => `T${step % 1000}`;
const nameNew = (id: unknown, step: number) =>
  store().updateComponent(String(id), { make: newName(step) });

function open({ id, tags }: Drawing): "plan" | "elevation" {
  store().setActiveView(tags ? "plan" : "elevation");
  if (tags) store().setActivePlanDocumentId(id);
  else store().setActiveWallElevationId(id);
  return tags ? "plan" : "elevation";
}

/** Equipment in racks goes with them, and is moved from slot to slot by rules of its own. */
const isFree = ({ kind }: Item) => kind !== "rackItem";
const isDrawn = ({ drawing }: Item) => drawing !== "";

type ThingEdit = (item: Item, step: number, drawing: Drawing) => string | undefined;
function onThing(name: string, may: string, is: typeof isPlan, edit: ThingEdit): void {
  add(name, may, (step) => {
    const drawing = anyDrawing(step, (entry) => is(entry) && entry.items.some(isFree));
    if (!drawing) return undefined;
    const item = pick(step, drawing.items.filter(isFree), ({ thing }) => thing);
    open(drawing);
    store().select(item.id);
    const text = edit(item, step, drawing);
    return text
      ? [`${drawing.on}: ${name} ${item.thing} ${text}`, item.thing, newName(step)]
      : undefined;
  });
}

function onMarker(name: string, may: string, edit: (tag: WallTag, step: number) => void): void {
  add(name, may, (step) => {
    const plan = anyDrawing(step, ({ tags = [] }) => tags.length > 0);
    if (!plan) return undefined;
    const tag = pick(step, plan.tags ?? [], ({ labelTop = "" }) => labelTop);
    open(plan);
    store().selectPlanWallTag(tag.id);
    edit(tag, step);
    return [`${plan.on}, marker ${tag.labelTop}: ${name}`];
  });
}

function gesture(move: () => void): void {
  store().beginChange();
  move();
  store().endChange();
}

/** Both plans show one room of 200 by 160 inches, but the second has it elsewhere and turned. */
function spot({ on }: Drawing, wall: number, along: number, out: number) {
  const [turn, x, y] = on === "Level 2" ? [33, 500, 90] : [0, 0, 0];
  const [bearingDeg, from] = [turn + wall * 90, (wall % 2 ? 100 : 80) - out];
  const [cos, sin] = [Math.cos(radians(bearingDeg)), Math.sin(radians(bearingDeg))];
  return { bearingDeg, x: x + along * cos + from * sin, y: y + along * sin - from * cos };
}

/** At a wall, in a corner or in the middle of the room */
function anySpot(plan: Drawing, step: number) {
  const wall = pick(step, [0, 1, 2, 3]);
  return spot(plan, wall, pick(step, [-50, 0, 40, wall % 2 ? 75 : 95]), pick(step, [2, 6, 60]));
}

add("add a thing", "there", (step) => {
  const drawing = anyDrawing(step, isAny);
  const builtIn = [
    ...["generic-65", "qsys-tsc-70-g3", "box-2gang", "ma-bgr-series"],
    ...["person-male", "chief-xtm1u"],
  ].map((id) => ({ id, name: id }));
  const { id: part } = pick(step, [...builtIn, ...userPartItems()], ({ name }) => name);
  const { x: u, y: v } = drawing.tags
    ? anySpot(drawing, step)
    : { x: pick(step, [-70, 9, 60]), y: pick(step, [20, 48]) };
  nameNew(store().addComponentFromPartAt(part, { view: open(drawing), u, v }), step);
  return [`${drawing.on}: add ${part} at ${show(u)}, ${show(v)} (${newName(step)})`, newName(step)];
});
function drawBox(step: number, { x, z }: Pick<Vec3, "x" | "z">): string {
  const box = { x: x + pick(step, [-9, 0, 14]), y: z + pick(step, [-6, 3]), w: 20, h: 12 };
  return store().addWorkspaceAnnotation({ type: "rect", view: "elevation", ...box }) ?? "";
}
add("draw a component", "there", (step) => {
  const wall = anyDrawing(step, isWall);
  open(wall);
  const place = { x: pick(step, [-60, 5, 50]), z: pick(step, [15, 50]) };
  store().selectMany([drawBox(step, place), drawBox(step + 1, place)]);
  const folder = { category: ["Stage"], depth: 8 };
  store().createDrawingModule({ name: `Drawn ${step}`, make: newName(step), ...folder });
  return [`${wall.on}: draw a component (${newName(step)})`, newName(step)];
});
// All that had the same drawing get the new one.
add("edit a drawing", "x y z w h d drawing", (step) => {
  const wall = anyDrawing(step, (entry) => isWall(entry) && entry.items.some(isDrawn));
  if (!wall) return undefined;
  const item = pick(step, wall.items.filter(isDrawn), ({ thing }) => thing);
  const all = drawings().flatMap(({ items }) => items);
  const things = all.filter((other) => other.drawing === item.drawing).map(({ thing }) => thing);
  open(wall);
  if (!store().enterModuleEdit(item.id)) return undefined;
  drawBox(step, item);
  const mode = pick(step, ["update", "create"] as const);
  store().finishModuleEdit(mode);
  return [`${wall.on}: edit the drawing of ${item.thing} (${mode})`, item.thing, ...things];
});
// Others make way.
add("put equipment into a rack", "there x y z", (step) => {
  const isRack = ({ kind, carrier }: Item) => kind === "rack" && !carrier;
  const wall = anyDrawing(step, (drawing) => isWall(drawing) && drawing.items.some(isRack));
  const racks = wall?.items.filter(isRack) ?? [];
  const rack = pick(step, racks, ({ thing }) => thing);
  if (!rack) return undefined;
  const place = { view: open(wall), u: rack.x, v: rack.z };
  nameNew(store().addComponentFromPartAt("lea-connect-702", place), step);
  // One rack may stand before another.
  const things = racks.map(({ thing }) => thing);
  return [`${wall.on}: put an amplifier into ${rack.thing}`, newName(step), ...things];
});
add("mark a wall", "there x y z turn name w h d", (step) => {
  const [plan, wall] = [anyDrawing(step, isPlan), pick(step, [0, 1, 2, 3])];
  const { bearingDeg, ...center } = spot(plan, wall, 0, 0);
  if (plan.tags?.some((tag) => Math.hypot(tag.center.x - center.x, tag.center.y - center.y) < 50))
    return undefined;
  open(plan);
  const place = { center, bearingDeg, width: wall % 2 ? 160 : 200, seedFromActive: true };
  store().placePlanWallTag({ planDocumentId: plan.id, viewKind: "elevation", ...place });
  return [`${plan.on}: mark the wall at ${show(center.x)}, ${show(center.y)}`];
});
const dragOn =
  (view: "plan" | "elevation" | "section", us: number[], vs: number[]) =>
  (item: Item, step: number) => {
    const [du, dv] = [pick(step, us), pick(step, vs)];
    gesture(() => store().dragBy(item.id, { view, du, dv }));
    return `by ${du}, ${dv}`;
  };
// What was put onto a wall by hand hangs as high as there.
onThing("drag", "x y z turn there", isPlan, dragOn("plan", [-70, -9, 5, 60], [-50, -3, 4, 80]));
onThing("drag on the wall", "x y z there", isWall, dragOn("elevation", [-20, 4, 15], [-9, 0, 6]));
const typed = (axes: readonly ("x" | "y" | "z")[]) => (item: Item, step: number) => {
  const axis = pick(step, axes);
  const pos = { x: item.x, y: item.y, z: item.z, [axis]: item[axis] + 7 };
  if (!item.carrier) store().updatePlacement(item.id, { type: "absolute", pos });
  return item.carrier ? undefined : `7 in further (${axis})`;
};
onThing("drag in the section", "x y z there", isWall, (item, step) => {
  store().setActiveView("section");
  return dragOn("section", [-2, 3, 30], [-9, 0, 6])(item, step);
});
add("drag several", "x y z turn there", (step) => {
  const drawing = anyDrawing(step, ({ items }) => items.filter(isFree).length > 1);
  if (!drawing) return undefined;
  const items = drawing.items
    .filter(isFree)
    .filter(({ thing }) => pick(step, [thing, "-"]) === thing);
  const view = open(drawing);
  const [du, dv] = [pick(step, [-30, 7, 60]), pick(step, [-40, 0, 9])];
  const ids = items.map(({ id }) => id);
  store().selectMany(ids);
  gesture(() => {
    for (const part of [0.4, 1]) store().dragByMany(ids, { view, du: du * part, dv: dv * part });
  });
  const things = items.map(({ thing }) => thing);
  return [`${drawing.on}: drag ${things.join(", ")} by ${du}, ${dv}`, ...things];
});
onThing("type a place for", "x y z turn there", isPlan, typed(["x", "y"]));
onThing("type a height for", "z", isAny, typed(["z"]));
onThing("turn", "turn", isPlan, ({ id, turn }, step) => {
  const by = pick(step, [30, 90]);
  store().setComponentRotation(id, turn + by);
  return `by ${by}`;
});
onThing("resize", "w h d x y z", isAny, ({ id, w, h, d }, step) => {
  const side = pick(step, h > 40 ? (["d"] as const) : (["w", "h", "d"] as const));
  store().updateComponent(id, { size: { w, h, d, [side]: { w, h, d }[side] + 2 } });
  return `by 2 in (${side})`;
});
onThing("rename", "name", isAny, ({ id }, step) => {
  store().updateComponent(id, { model: `N${step}` });
  return "(model)";
});
onThing("attach", "x y z there", isAny, ({ id, thing }, step, { items }) => {
  const carriers = items.filter((item) => item.thing !== thing && !item.carrier);
  const carrier = pick(step, carriers, (item) => item.thing);
  if (!carrier || drawings().some((entry) => entry.items.some((item) => item.carrier === thing)))
    return undefined;
  // An older version that is open may not have it.
  if (!activeComponents(store().scene).some((item) => item.id === carrier.id)) return undefined;
  const held = { refAnchor: "center", selfAnchor: "center", offset: { x: 0, y: 0, z: 0 } } as const;
  store().updatePlacement(id, { type: "relative", ref: carrier.id, ...held });
  return `to ${carrier.thing}`;
});
// People come down to the floor again.
onThing("take off", "x y z turn there", isAny, ({ id, carrier, x, y, z }) => {
  if (carrier) store().updatePlacement(id, { type: "absolute", pos: { x, y, z } });
  return carrier && `of ${carrier}`;
});
onThing("place on a wall", "there x y z turn name w h d drawing", isPlan, ({ id, thing }, step) => {
  // It knows one plan only.
  if ([...byHand].some((place) => place.endsWith(` ${thing}`))) return undefined;
  const wall = anyDrawing(step, isWall);
  const wasOnWall = drawings().some(
    (drawing) => isWall(drawing) && drawing.items.some((item) => item.thing === thing),
  );
  store().placeComponentOnElevation(id, wall.id);
  // Plans keep their own items, and what was left of a wall is one of them.
  for (const { on, items } of drawings().filter(isPlan))
    if (
      items.some((item) => item.thing === thing && !(wasOnWall && item.id.startsWith("plan-from-")))
    )
      byHand.add(`${on} ${thing}`);
  return `(${wall.on})`;
});
onThing("place on a plan", "there x y z turn name w h d drawing", isWall, ({ id, thing }, step) => {
  const plan = anyDrawing(step, isPlan);
  const { x, y } = anySpot(plan, step);
  if (!plan.items.some((item) => item.thing === thing)) byHand.add(`${plan.on} ${thing}`);
  store().beginPlaceComponentOnPlan(id, plan.id);
  store().placeSchematicAtPlanPoint(x, y);
  return `(${plan.on} at ${show(x)}, ${show(y)})`;
});
onThing("copy", "there", isAny, (_item, step) => {
  store().copySelection();
  const target = anyDrawing(step, isAny);
  open(target);
  if (!store().pasteClipboard()) return undefined;
  nameNew(store().selectedIds[0], step);
  return `and paste it on ${target.on} (${newName(step)})`;
});
onThing("delete", "there x y z turn", isAny, ({ id }) => {
  store().removeComponent(id);
  return "everywhere";
});

// What a marker finds again on its wall is what the plan has by now.
const moved = "there x y z turn name w h d drawing";
onMarker("drag it", moved, ({ id, center: { x, y } }, step) => {
  const center = { x: x + pick(step, [-30, 0, 8]), y: y + pick(step, [-12, 5, 40]) };
  gesture(() => store().updatePlanWallTag(id, { center }));
});
for (const turn of [5, 90])
  onMarker(`turn it by ${turn}`, moved, (tag) =>
    store().updatePlanWallTag(tag.id, { bearingDeg: tag.bearingDeg + turn }),
  );
onMarker("drag its circle to the other side", moved, ({ id, bubbleOffset: at = { x: 0, y: 0 } }) =>
  gesture(() => store().updatePlanWallTag(id, { bubbleOffset: { x: -at.x, y: -at.y } })),
);
onMarker("link it to another wall", moved, ({ id, planDocumentId }, step) => {
  const tags = drawings().find((plan) => plan.id === planDocumentId)?.tags ?? [];
  const wall = anyDrawing(
    step,
    (entry) => isWall(entry) && !tags.some((tag) => tag.wallElevationId === entry.id),
  );
  if (wall) store().assignPlanWallTagElevation(id, wall.id);
});
onMarker("tick Move items", "", ({ id }) =>
  store().updatePlanWallTag(id, { moveItemsWithTag: true }),
);
onMarker("delete it, keep its drawing", "there x y z turn", ({ id }) =>
  store().removePlanWallTag(id),
);
onMarker("open its elevation", "", ({ id }) => store().openPlanWallTag(id));
onMarker("go to it from its elevation", "", ({ wallElevationId }) =>
  store().openElevationOnPlan(wallElevationId),
);
onMarker("press Update", "", ({ id }) => void store().syncPlanWallTagContents(id));

const versioned = (wanted: string) => {
  const { planDocuments = [], wallElevations = [] } = store().scene;
  return [...planDocuments, ...wallElevations].find(({ id }) => id === wanted);
};
const isLastOpen = ({ id }: Drawing) => {
  const drawing = versioned(id);
  return drawing?.versions.at(-1)?.id === drawing?.currentVersionId;
};
function turnTo({ id, tags }: Drawing, versionId = ""): void {
  (tags ? store().setPlanVersion : store().setElevationVersion)(id, versionId);
}
add("look at a version", "", (step) => {
  const drawing = anyDrawing(step, isAny);
  const versions = versioned(drawing.id)?.versions.map(({ id }) => id) ?? [];
  const version = pick(step, [...versions.keys()]);
  turnTo(drawing, versions[version]);
  return [`${drawing.on}: open version ${version + 1} of ${versions.length}`];
});
const addVersion = ({ id, tags }: Drawing) =>
  (tags ? store().addPlanVersion : store().addElevationVersion)(id);
add("add a version", "", (step) => {
  const drawing = anyDrawing(step, isLastOpen);
  if (!drawing) return undefined;
  addVersion(drawing);
  return [`${drawing.on}: add a version`];
});
add("go on from an older version", "there x y z turn w h d name drawing", (step) => {
  const drawing = anyDrawing(step, (entry) => !isLastOpen(entry));
  if (!drawing) return undefined;
  addVersion(drawing);
  return [`${drawing.on}: go on from an older version`];
});
const saveAndOpen = () =>
  store().loadScene(parseProjectFile(serializeProject(store().scene)).scene);
add("save and open", "", () => {
  saveAndOpen();
  return ["save and open"];
});

// ── Runs ─────────────────────────────────────────────────────────────────────

type Step = { step: number; edit?: string };
type Fault = { kind: string; text: string; steps: Step[] };

function planInFront() {
  const { view, activePlanDocumentId } = store().scene;
  return view.active === "plan" ? activePlanDocumentId : null;
}

function run(steps: readonly Step[]): Fault | undefined {
  setLibraryState(emptyLibraryState());
  store().newProject();
  store().setActiveView("plan");
  store().applyPlanDrawingScale(48);
  store().addPlanDocument("Level 2");
  store().applyPlanDrawingScale(48);
  saveAndOpen();
  byHand = new Set();
  const done: string[] = [];
  for (const [i, { step, edit }] of steps.entries()) {
    const name = edit ?? pick(step, [...edits.keys()]);
    const { may, edit: make } = edits.get(name) as { may: string; edit: Edit };
    const [before, issued, past] = [drawings(), issuedDrawings(), store().past];
    const [text, ...things] = make(step) ?? [];
    if (!text) continue;
    done.push(text);
    const knownTags = before.flatMap(({ tags = [] }) => tags.map(({ id }) => id));
    const isMoved = ["drag", "drag several", "type a place for"].includes(name);
    // A box goes back into its wall.
    const isBrought = ({ id, planDocumentId }: WallTag, { thing, kind }: Item) =>
      !knownTags.includes(id) ||
      (isMoved && kind !== "gang" && things.includes(thing) && planDocumentId === planInFront());
    const fault =
      sideEffect(before, may, things) ??
      disagreement(isBrought) ??
      wrongTurn() ??
      changedIssue(issued) ??
      undoFault(before, past);
    const kind = `${fault?.split(":")[0]} after: ${name}`;
    if (fault)
      return { kind, text: [...done, `→ ${fault}`].join("\n  "), steps: steps.slice(0, i + 1) };
  }
  return undefined;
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
