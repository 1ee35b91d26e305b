import { keepValues, oncePerRecord } from "../../../foundations/model/editing/keptValues";
import { allSchematicDevices } from "../../../foundations/model/editing/schematicRecords";
import type {
  ComponentLink,
  Id,
  PlanDocument,
  Scene,
  SceneComponent,
  Vec3,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { placePersonOnFloor } from "../components/personFigures";
import { addVec3, makeBox, type SceneBox, subtractVec3 } from "../solver/boxGeometry";
import { centerBeside } from "../solver/placements";
import { tagsByPlace } from "../wallTags/wallTags";
import { isWallBox } from "./hangingPlaces";
import { isPlanCopy, sourceIdsOf } from "./twinCopies";

/**
 * A display on a wall is one thing, with a record in each drawing that shows it. Wall tags tie these
 * records together, each for its own plan and elevation:
 *
 *   floor plan ──tag──┐            ┌──tag── floor plan
 *                 elevation A   elevation B           a loudspeaker in the corner of A and B,
 *   ceiling plan ─tag─┘            └──tag── ceiling plan       drawn four times
 */

export type Drawing = PlanDocument | WallElevation;

export function drawingsOf({ planDocuments = [], wallElevations = [] }: Scene): Drawing[] {
  return [...planDocuments, ...wallElevations];
}

/** A wall tag with the two drawings that it ties together */
export interface Tie {
  tag: WallTag;
  /** Further tags of the same place on the plan, such as that of the section. All hold the same links. */
  others: readonly WallTag[];
  plan: PlanDocument;
  wall: WallElevation;
}

export function tagsOf({ tag, others }: Tie): WallTag[] {
  return [tag, ...others];
}

/** Who marks a typical wall in two equal rooms ties it twice: each place has copies of its own. */
export function isOtherPlace(a: Tie, b: Tie): boolean {
  return a !== b && a.plan.id === b.plan.id && a.wall.id === b.wall.id;
}

/** A thing as one drawing has it */
export interface Entry {
  drawing: Drawing;
  item: SceneComponent;
}

export function entriesIn(drawing: Drawing): Entry[] {
  return drawing.components.map((item) => ({ drawing, item }));
}

export function isOnPlan({ drawing }: Pick<Entry, "drawing">): boolean {
  return "wallTags" in drawing;
}

/** The same thing as another drawing has it */
export interface Twin extends Entry {
  tie: Tie;
}

/** Finds the records of things in all drawings, also while items and links change. Markers stay as they are. */
export class RoomRecords {
  readonly ties: readonly Tie[];
  private readonly drawings: readonly Drawing[];
  private readonly tiesOf = new Map<Drawing, Tie[]>();
  private readonly lists = new Map<Drawing, ItemList>();

  constructor(
    readonly scene: Scene,
    isTied: (tag: WallTag) => boolean = () => true,
  ) {
    this.drawings = drawingsOf(scene);
    const walls = new Map(scene.wallElevations?.map((wall) => [wall.id, wall]));
    this.ties = (scene.planDocuments ?? []).flatMap((plan) =>
      tagsByPlace((plan.wallTags ?? []).filter(isTied)).flatMap(([tag, ...others]) => {
        const wall = tag && walls.get(tag.wallElevationId);
        return wall ? { tag, others, plan, wall } : [];
      }),
    );
    for (const tie of this.ties) {
      for (const drawing of [tie.plan, tie.wall]) addTo(this.tiesOf, drawing, tie);
    }
  }

  tieOf(tagId: Id): Tie | undefined {
    return this.ties.find((tie) => tagsOf(tie).some(({ id }) => id === tagId));
  }

  find(drawing: Drawing, id: Id | undefined): SceneComponent | undefined {
    return id === undefined ? undefined : this.listOf(drawing).byId.get(id);
  }

  private listOf(drawing: Drawing): ItemList {
    const known = this.lists.get(drawing);
    if (known?.isOf(drawing)) return known;
    const list = new ItemList(drawing);
    this.lists.set(drawing, list);
    return list;
  }

  /** Copies of one thing may have the same id in several drawings. */
  entriesOf(id: Id): Entry[] {
    return this.drawings.flatMap((drawing) => {
      const item = this.find(drawing, id);
      return item ? { drawing, item } : [];
    });
  }

  /** The twin of an item by one tag: on the plan for one of the wall, and the other way round. */
  twinBy(tie: Tie, { drawing, item }: Entry): SceneComponent | undefined {
    const links = tagLinks(tie.tag);
    return drawing === tie.plan
      ? this.find(tie.wall, links.onWall.get(item.id))
      : this.find(tie.plan, links.onPlan.get(item.id));
  }

  twinsOf(entry: Entry): Twin[] {
    const twins: Twin[] = [];
    for (const tie of this.tiesOf.get(entry.drawing) ?? []) {
      const item = this.twinBy(tie, entry);
      if (item)
        twins.push({ tie, item, drawing: entry.drawing === tie.plan ? tie.wall : tie.plan });
    }
    return twins;
  }

  /** All records of a thing, with the given one first. */
  thing(entry: Entry): Entry[] {
    return allReached(entry, (known) => this.twinsOf(known));
  }

  /** The same, with those that only the user has put there himself: no tag ties them. */
  equipment(entry: Entry): Entry[] {
    return allReached(entry, (known) => [...this.twinsOf(known), ...this.placedTwinsOf(known)]);
  }

  private placedTwinsOf({ item: { id, planComponentId } }: Entry): Entry[] {
    const onWalls = this.placedPairs.filter((pair) => pair.planComponentId === id);
    const ids = [...onWalls.map((pair) => pair.elevComponentId), planComponentId ?? []].flat();
    return ids.flatMap((other) => this.entriesOf(other));
  }

  /** The same equipment elsewhere, although no tag says so */
  counterpartsOf(entry: Entry): Entry[] {
    return [...this.placedTwinsOf(entry), ...this.untiedTwinsOf(entry)];
  }

  /** All that stands for one piece of equipment, tied or not */
  everywhere(entry: Entry): Entry[] {
    return allReached(entry, (known) => [...this.twinsOf(known), ...this.counterpartsOf(known)]);
  }

  /**
   * What is left of a wall tag that was deleted: copies that nothing ties to their original any more,
   * which they name by their ids. For a copy that is its original, and the other way round.
   */
  private untiedTwinsOf(entry: Entry): Entry[] {
    const { id } = entry.item;
    const copies = this.drawings.flatMap((drawing) =>
      (this.listOf(drawing).bySource.get(id) ?? []).map((item) => ({ drawing, item })),
    );
    const originals = sourceIdsOf(id).flatMap((source) => this.entriesOf(source));
    const tied = this.twinsOf(entry).map(({ item }) => item);
    return [...copies, ...originals].filter(({ item }) => !tied.includes(item));
  }

  /** Whether a plan item stands where its wall has it: as a copy, or since the user has put it onto both */
  isPlacedByWall(id: Id): boolean {
    return isPlanCopy(id) || this.placedPairs.some((pair) => pair.planComponentId === id);
  }

  /** Equipment that the user has put onto an elevation and onto a plan, one after the other */
  get placedPairs(): readonly ComponentLink[] {
    const inputs = this.drawings.map((drawing) => this.listOf(drawing));
    return keptPairs(this, { key: "placed", inputs }, () => placedPairs(this.scene));
  }

  // ── Places ─────────────────────────────────────────────────────────────────

  centerOf({ drawing, item }: Entry): Vec3 {
    const { placement } = item;
    return placement.type === "absolute" ? placement.pos : this.boxOf(drawing, item, 0).center;
  }

  private boxOf(drawing: Drawing, item: SceneComponent, depth: number): SceneBox {
    const { placement, size } = item;
    const ref = placement.type === "relative" && this.find(drawing, placement.ref);
    // Damaged files have items that hang on each other in a circle.
    const refBox = ref && depth < LONGEST_CHAIN ? this.boxOf(drawing, ref, depth + 1) : undefined;
    return makeBox(centerBeside(item, refBox), size);
  }

  /** Whether this is a box in the wall. In a corner that is the first wall: the other shows its side. */
  isSetIntoWall(entry: Entry): boolean {
    const isInWall = (one: Entry) => {
      if (isOnPlan(one) || !isWallBox(one.item)) return false;
      const { y } = this.centerOf(one);
      return y < 0 && y > -one.item.size.d;
    };
    if (!isInWall(entry)) return false;
    const [onPlan] = this.twinsOf(entry);
    const first = onPlan && this.twinsOf(onPlan).find(isInWall);
    return !first || first.item === entry.item;
  }

  /** Directly; equipment of old files stands free in its rack. */
  hangingOn({ drawing, item }: Entry): readonly SceneComponent[] {
    return this.listOf(drawing).byCarrier.get(item.id) ?? [];
  }

  /** An item with all that goes along when it moves */
  withHanging(entry: Entry): Entry[] {
    const { drawing } = entry;
    return allReached(entry, (one) => this.hangingOn(one).map((item) => ({ drawing, item })));
  }

  /** What an item hangs on in the end; itself if it stands free. */
  carrierOf({ drawing, item }: Entry): SceneComponent {
    let carrier = item;
    for (let count = 0; count < LONGEST_CHAIN; count++) {
      const { placement } = carrier;
      const next = placement.type === "relative" && this.find(drawing, placement.ref);
      if (!next) break;
      carrier = next;
    }
    return carrier;
  }

  /** Puts an item elsewhere; it goes on to hang on what it hangs on. */
  moveTo(entry: Entry, center: Vec3): void {
    const { item } = entry;
    const { placement } = item;
    if (placement.type === "absolute") {
      item.placement = { type: "absolute", pos: { ...center } };
      placePersonOnFloor(item);
      return;
    }
    const by = subtractVec3(center, this.centerOf(entry));
    item.placement = { ...placement, offset: addVec3(placement.offset, by) };
  }
}

const LONGEST_CHAIN = 50;
const keptPairs = keepValues<readonly ComponentLink[]>();

function allReached(entry: Entry, next: (entry: Entry) => readonly Entry[]): Entry[] {
  const found = new Map<SceneComponent, Entry>([[entry.item, entry]]);
  for (const known of found.values()) {
    for (const other of next(known)) if (!found.has(other.item)) found.set(other.item, other);
  }
  return [...found.values()];
}

function placedPairs(scene: Scene): ComponentLink[] {
  const onWalls = (scene.wallElevations ?? []).flatMap((elevation) => elevation.components);
  const wallIds = new Set(onWalls.map(({ id }) => id));
  return [
    ...onWalls.map(({ id, planComponentId }) => [id, planComponentId]),
    ...allSchematicDevices(scene).map((device) => [
      device.elevationComponentId,
      device.planComponentId,
    ]),
  ].flatMap(([elevComponentId, planComponentId]) =>
    elevComponentId && planComponentId && wallIds.has(elevComponentId)
      ? [{ elevComponentId, planComponentId }]
      : [],
  );
}

/** The items of a drawing, as long as it has the same: new ones come to the end of its list. */
class ItemList {
  readonly byId: ReadonlyMap<Id, SceneComponent>;
  readonly byCarrier = new Map<Id, SceneComponent[]>();
  /** Copies, by what they may have been made of */
  readonly bySource = new Map<Id, SceneComponent[]>();
  private readonly list: readonly SceneComponent[];
  private readonly count: number;
  private readonly last?: SceneComponent;

  constructor({ components }: Drawing) {
    this.list = components;
    this.count = components.length;
    this.last = components.at(-1);
    this.byId = new Map(components.map((item) => [item.id, item]));
    for (const item of components) {
      const { id, placement, rackMount } = item;
      const carrier = placement.type === "relative" ? placement.ref : rackMount?.rackId;
      if (carrier) addTo(this.byCarrier, carrier, item);
      for (const source of sourceIdsOf(id)) addTo(this.bySource, source, item);
    }
  }

  isOf({ components }: Drawing): boolean {
    const { length } = components;
    return components === this.list && length === this.count && components.at(-1) === this.last;
  }
}

function addTo<Key, Value>(lists: Map<Key, Value[]>, key: Key, value: Value): void {
  const list = lists.get(key);
  if (list) list.push(value);
  else lists.set(key, [value]);
}

function tagLinks({ componentLinks = noLinks }: WallTag) {
  return linksOfList(componentLinks);
}

/** Edits put new lists of links into their tags, and never change one. */
const linksOfList = oncePerRecord((links: readonly ComponentLink[]) => {
  const pairs = links.map((link) => [link.elevComponentId, link.planComponentId] as const);
  return { onPlan: new Map(pairs), onWall: new Map(pairs.map(([elev, plan]) => [plan, elev])) };
});

const noLinks: ComponentLink[] = [];
