import { viewProjection } from "../../../foundations/model/canvas/viewProjections";
import type {
  SceneComponent,
  SceneConnection,
  SectionCut,
  SheetViewport,
  Vec3,
} from "../../../foundations/model/scene";
import { markupPlaceAfterShift } from "../render/viewExtents";
import { origin } from "../solver/boxGeometry";

/**
 * Whatever has a place in a drawing: equipment and markup, free ends of conduits, the stretch that a
 * section shows, and the middles of the frames that show the drawing on sheets.
 */
interface PlacedThings {
  components?: readonly SceneComponent[];
  connections?: readonly SceneConnection[];
  cut?: SectionCut;
  viewports?: readonly SheetViewport[];
}

/** Where a point of the drawing goes: aside, to another wall, or as its plan grows. */
type Way = (point: Vec3) => Vec3;

/** Carries things to new places. Who goes along, the caller knows. Changes the records that it is given. */
export function carryPlaces(things: PlacedThings, way: Way): void {
  const { components = [], connections = [], cut, viewports = [] } = things;
  for (const component of components) carryFields(component, componentPlaces, way);
  for (const connection of connections) carryFields(connection, connectionPlaces, way);
  if (cut) carryFields(cut, cutPlaces, way);
  for (const viewport of viewports) carryFields(viewport, viewportPlaces, way);
}

// ── Which fields say where something is ──────────────────────────────────────

/** Neither a text nor a switch: the value may hold a place. */
type MeasuredField<Thing> = {
  [Field in keyof Thing]-?: NonNullable<Thing[Field]> extends string | boolean | readonly string[]
    ? never
    : Field;
}[keyof Thing];

/** How each field is carried; null where it counts from the thing itself, or says nothing of places. */
type Places<Thing> = {
  [Field in MeasuredField<Thing>]:
    | ((value: NonNullable<Thing[Field]>, way: Way, thing: Thing) => Thing[Field])
    | null;
};

const componentPlaces: Places<SceneComponent> = {
  // What hangs on something else goes with that.
  placement(placement, way, { annotation }) {
    if (placement.type !== "absolute") return placement;
    const { pos } = placement;
    const to = way(pos);
    const isInSection = annotation?.createdInView === "section";
    const x = isInSection ? markupPlaceAfterShift(pos.x, to.x) : to.x;
    return { ...placement, pos: { ...to, x } };
  },
  size: null,
  rotationDeg: null,
  textSize: null,
  labelOffset: null,
  outletLabelOffset: null,
  dimOffset: null,
  ruCount: null,
  rackMount: null,
  annotation: null,
  modulePieces: null,
  figureFillOpacity: null,
  figureStrokeOpacity: null,
};

const connectionPlaces: Places<SceneConnection> = {
  toPoint: (point, way) => way(point),
  from: null,
  to: null,
  stubLength: null,
  fromOffset: null,
  toOffset: null,
  tradeSize: null,
  labelOffset: null,
  textSize: null,
};

const cutPlaces: Places<SectionCut> = {
  x: (x, way) => way({ ...origin, x }).x,
  width: null,
};

const viewportPlaces: Places<SheetViewport> = {
  contentCenter({ u, v }, way, { view }) {
    const { uAxis, vAxis, project } = viewProjection(view);
    return project(way({ ...origin, [uAxis]: u, [vAxis]: v }));
  },
  x: null,
  y: null,
  scale: null,
  frameWidth: null,
  frameHeight: null,
  cropInsets: null,
  lineLength: null,
  borderWidthPx: null,
  cornerRadius: null,
  fillAlpha: null,
  displayOverrides: null,
};

function carryFields<Thing extends object>(thing: Thing, places: Places<Thing>, way: Way): void {
  for (const field of Object.keys(places) as MeasuredField<Thing>[]) {
    const value = thing[field];
    const carry = places[field];
    if (carry && value !== undefined && value !== null) thing[field] = carry(value, way, thing);
  }
}
