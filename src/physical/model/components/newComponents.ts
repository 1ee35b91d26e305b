import { makeId } from "../../../foundations/model/editing/ids";
import { definedFields } from "../../../foundations/model/files/storedValues";
import type {
  ComponentKind,
  PhysicalView,
  Scene,
  SceneComponent,
  Size,
  Vec3,
} from "../../../foundations/model/scene";
import { displayUnits } from "../../../foundations/model/text/lengths";
import { normalizeRole } from "../../../library/model/deviceRoles";
import type { LibraryPartItem } from "../../../library/model/libraryFile";
import type { ElevationPart } from "../../../library/model/parts/elevationParts";
import { blankRackParts } from "../../../library/model/parts/elevationPartTable";
import {
  isHungSeries,
  isRackSeriesTemplate,
  rackSeriesOf,
  rackSeriesOfPart,
} from "../../../library/model/parts/rackCatalogue";
import { joinManufacturerAndPart } from "../../../library/model/productNames";
import { findBuiltInProduct } from "../../../library/model/products";
import {
  defaultLabelLines,
  emptyRackLabelLines,
  rackItemRailSpan,
  setRackUnits,
} from "../racks/rackItems";
import { applyRackSize } from "../racks/rackResizing";
import { placeAlongWall } from "../render/sectionCut";
import {
  growSceneBox,
  isSamePlace,
  isSameSize,
  makeBox,
  rotatePointInPlan,
  type SceneBox,
} from "../solver/boxGeometry";
import { resolvePlacements } from "../solver/placements";
import { ceilingAbove } from "../wallTags/wallTags";
import { componentDisplayLabel } from "./componentLabel";
import { moduleOfPart } from "./drawingModules";
import { defaultMounting, heightAtCeiling, mountingOffsetY, usualHeight } from "./mounting";
import { placePersonOnFloor } from "./personFigures";
import { roomPointInView } from "./viewAxes";

/** Where something new was dropped; without a point it takes the usual place of its kind. */
export interface DropPlace {
  view: PhysicalView;
  u?: number;
  v?: number;
  /**
   * Nobody dropped it there: it only comes near. What is made for ceilings hangs above, and in a
   * section, all stand as far from the wall as usual.
   */
  isNear?: true;
}

type RoomScene = Pick<Scene, "wall" | "planDocuments" | "cut" | "components">;

const EYE_LEVEL = 60;

/** A box for whatever the libraries don't have. It hangs on the wall at eye level. */
export function blankComponent(scene: RoomScene, place: DropPlace): SceneComponent {
  const size = { w: 24, h: 14, d: 3 };
  return {
    id: makeId("generic"),
    kind: "generic",
    label: "",
    make: "",
    model: "",
    size,
    placement: absoluteAt(scene, place, { x: 0, y: size.d / 2, z: EYE_LEVEL }),
    mounting: "surface",
  };
}

/** A component as a part of the libraries describes it. A rack item is still without its rack. */
export function componentFromPart(
  scene: Scene,
  part: ElevationPart,
  place: DropPlace,
): SceneComponent {
  const { id: partId, kind, make, model, ruCount, rackSeries, defaultLayer: layer } = part;
  const size = { ...part.size };
  const { view, u = 0, v = 0 } = place;
  const ceiling = view === "plan" ? ceilingAbove(scene, { x: u, y: v }) : scene.ceiling;
  const atCeiling = heightAtCeiling({ ceiling }, findBuiltInProduct(partId), size);
  // People are named by their height, in feet.
  const isNamedAnew = kind === "person" && displayUnits(scene) === "mm";
  const partName = part.defaultLabel ?? (kindsNamedByModel.includes(kind) ? model : undefined);
  const label = isNamedAnew ? undefined : partName;
  const spot = kind === "rackItem" ? { view: place.view } : { ...place };
  if (atCeiling !== null && spot.isNear && spot.view !== "plan") spot.v = atCeiling;
  const component: SceneComponent = {
    id: makeId(kind),
    kind,
    model,
    partId,
    ...definedFields({ make, label, ruCount, rackSeries, layer }),
    ...(turnableKinds.includes(kind) && { portrait: false }),
    size,
    placement: absoluteAt(scene, spot, {
      x: 0,
      y: usualDepth(kind, size),
      z: atCeiling ?? usualHeight(kind, size) ?? EYE_LEVEL,
    }),
    ...(kind === "backbox" && { hasPower: true }),
    ...((kind === "outlet" || kind === "person") && { showCenterDim: false }),
    mounting: defaultMounting(kind),
  };
  if (kind === "rackItem") makeFrontPanel(component, part);
  takeModuleDrawing(component, part.drawnItem, place.view);
  takeSeriesModel(component, part, place.view);
  keepRackOnFloor(component);
  placePersonOnFloor(component);
  if (kind !== "rackItem" && !component.label) {
    component.label = componentDisplayLabel(component, displayUnits(scene)) || undefined;
  }
  return component;
}

/** Its size in a rack, and the lines on it */
function makeFrontPanel(item: SceneComponent, part: ElevationPart): void {
  const { id: partId, make, model, ruCount = 1 } = part;
  item.labelLines = blankRackParts.some(({ id }) => id === partId)
    ? emptyRackLabelLines(ruCount)
    : defaultLabelLines(item.label, joinManufacturerAndPart(make, model), ruCount);
  setRackUnits(item, ruCount, rackItemRailSpan(part));
}

const kindsNamedByModel: readonly ComponentKind[] = [
  "gang",
  "outlet",
  "touchPanel",
  "rack",
  "person",
];
const turnableKinds: readonly ComponentKind[] = ["display", "touchPanel"];

/** A section shows people as broad as an elevation does: they stand clear of the wall there. */
function usualDepth(kind: ComponentKind, { w, d }: Size): number {
  return kind === "person" ? w / 2 + GAP_BESIDE : mountingOffsetY(defaultMounting(kind), d);
}

function absoluteAt(
  scene: RoomScene,
  { view, u, v, isNear }: DropPlace,
  usual: Vec3,
): SceneComponent["placement"] {
  const isPlaced = u !== undefined && v !== undefined;
  const place = view === "section" ? { ...usual, x: placeAlongWall(scene) } : usual;
  const pos = isPlaced ? roomPointInView(scene, { view, u, v }, place) : place;
  if (isNear && view === "section") pos.y = usual.y;
  return { type: "absolute", pos };
}

const GAP_BESIDE = 6;

/**
 * Two of a kind on the very same spot would look like one: the new one goes beside the other. Racks
 * stand side by side wherever they would stand in each other.
 */
export function standBesideOthers(
  component: SceneComponent,
  components: readonly SceneComponent[],
  view: PhysicalView,
): void {
  const { kind, placement } = component;
  if (placement.type !== "absolute") return;
  const { pos } = placement;
  if (kind !== "rack") {
    component.placement = { type: "absolute", pos: placeBesideEquals(component, pos, components) };
    return;
  }
  const turn = view === "plan" ? turnOfRow(component, pos, components) : 0;
  const place = placeBesideRacks({ ...component, turn }, pos, components);
  component.placement = { type: "absolute", pos: place };
  if (turn !== 0 && !isSamePlace(place, pos)) component.rotationDeg = turn;
}

/** Who joins a row at a side wall of a plan stands as the others do. */
function turnOfRow({ id }: SceneComponent, { x, y }: Vec3, components: readonly SceneComponent[]) {
  let least = Number.POSITIVE_INFINITY;
  let turn = 0;
  for (const { id: otherId, kind, placement, rotationDeg = 0 } of components) {
    if (kind !== "rack" || otherId === id || placement.type !== "absolute") continue;
    const away = Math.hypot(placement.pos.x - x, placement.pos.y - y);
    if (away < least) [least, turn] = [away, rotationDeg];
  }
  return turn;
}

function placeBesideEquals(
  { id, kind, size }: SceneComponent,
  pos: Vec3,
  components: readonly SceneComponent[],
): Vec3 {
  const isPerson = kind === "person";
  const spots = components
    .filter((other) => other.id !== id && other.kind === kind)
    .filter((other) => isPerson || isSameSize(other.size, size))
    .flatMap((equal) => (equal.placement.type === "absolute" ? equal.placement.pos : []));
  // People of different height stand on one spot as soon as their feet do.
  const isOnSpot = (spot: Vec3, { y, z }: Vec3) =>
    isPerson ? Math.abs(spot.y - y) < size.d : spot.y === y && spot.z === z;
  const step = size.w + GAP_BESIDE;
  const place = { ...pos };
  while (spots.some((spot) => spot.x === place.x && isOnSpot(spot, place))) {
    place.x += step;
    // A section, too, shows both of them.
    if (isPerson) place.y += step;
  }
  return place;
}

interface RackRow extends Pick<SceneComponent, "id" | "size"> {
  /** How it stands on a plan: it goes aside along its own width. */
  turn?: number;
}

/** The nearest place along the wall that no other rack takes; they may touch. */
function placeBesideRacks(
  { id, size, turn = 0 }: RackRow,
  pos: Vec3,
  components: readonly SceneComponent[],
): Vec3 {
  const { boxes } = resolvePlacements({ components });
  const racks = components.flatMap((other) => {
    const box = other.kind === "rack" && other.id !== id ? boxes.get(other.id) : undefined;
    if (!box) return [];
    const { min, max, center } = box;
    const drawn = { w: max.x - min.x, d: max.y - min.y, h: max.z - min.z };
    return makeBox(rotatePointInPlan(center, pos, -turn), drawn);
  });
  const isFree = (x: number) => {
    const box = growSceneBox(makeBox({ ...pos, x }, size), -TOUCH_TOLERANCE);
    return !racks.some((rack) => boxesMeet(box, rack));
  };
  const besides = racks.flatMap(({ min, max }) => [max.x + size.w / 2, min.x - size.w / 2]);
  const [x = pos.x] = [pos.x, ...besides]
    .filter(isFree)
    .sort((a, b) => Math.abs(a - pos.x) - Math.abs(b - pos.x));
  return rotatePointInPlan({ ...pos, x }, pos, turn);
}

const TOUCH_TOLERANCE = 0.01;

function boxesMeet(a: SceneBox, b: SceneBox): boolean {
  return (["x", "y", "z"] as const).every(
    (axis) => a.min[axis] < b.max[axis] && a.max[axis] > b.min[axis],
  );
}

/** A part that the user has drawn brings its drawing along. Dropped on a plan it shows there. */
function takeModuleDrawing(
  component: SceneComponent,
  part: LibraryPartItem | undefined,
  view: PhysicalView,
): void {
  const drawing = moduleOfPart(part);
  if (!part || !drawing) return;
  const role = normalizeRole(part.role);
  Object.assign(component, {
    ...drawing,
    label: part.name,
    showOnPlan: view === "plan",
    showOnElevation: true,
    ...(role && { role }),
  });
}

const USUAL_RACK_UNITS = 25;

/** A rack series stands in the libraries as one part; the rack is one of its models. */
function takeSeriesModel(rack: SceneComponent, part: ElevationPart, view: PhysicalView): void {
  const series = isRackSeriesTemplate(part.id) ? rackSeriesOfPart(part.id) : null;
  if (!series) return;
  applyRackSize(rack, { series, ru: part.ruCount ?? USUAL_RACK_UNITS });
  if (view !== "plan" || rack.placement.type !== "absolute") return;
  rack.placement = {
    type: "absolute",
    pos: { ...rack.placement.pos, z: rack.size.h / 2 },
  };
}

/** A wall rack hangs where it was dropped, all others stand. None goes through the floor. */
function keepRackOnFloor(rack: SceneComponent): void {
  if (rack.kind !== "rack" || rack.placement.type !== "absolute") return;
  const { pos } = rack.placement;
  const series = rackSeriesOf(rack);
  const standing = rack.size.h / 2;
  const z = series && !isHungSeries(series) ? standing : Math.max(standing, pos.z);
  rack.placement = { type: "absolute", pos: { ...pos, z } };
}
