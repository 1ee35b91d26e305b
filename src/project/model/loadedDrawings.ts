/*
 * Checks elevations and plans from a project file with small readers, which give a usable value or
 * undefined, and which the records below combine. `or` adds a fallback where a bad value should
 * not cost the whole record. `readElevations` and `readPlans` first settle ids, names and
 * versions, then carry shared fields into the versions, and only then run the content reader over
 * the drawing and its versions. That order matters, because the content reader also checks what
 * the earlier steps moved.
 */
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import {
  boxSize,
  list,
  namedValues,
  or,
  point,
  record,
  uvPoint,
  vec3,
} from "../../foundations/model/files/storedRecords";
import {
  color,
  filledText,
  flag,
  id,
  listOf,
  number,
  numberBetween,
  oneOf,
  type Reader,
  type StoredRecord,
  scale,
  share,
  size,
  text,
} from "../../foundations/model/files/storedValues";
import { isRecord } from "../../foundations/model/files/unknownValues";
import { annotation, modulePieces, textSize } from "../../foundations/model/markup/loadedMarkup";
import type {
  AnchorName,
  Ceiling,
  ComponentKind,
  ComponentLink,
  PerView,
  Placement,
  PlanDocument,
  PlanPaper,
  RackMount,
  SceneComponent,
  SceneConnection,
  SectionCut,
  UvPoint,
  WaitingComponent,
  Wall,
  WallElevation,
  WallTag,
} from "../../foundations/model/scene";
import { placePersonOnFloor } from "../../physical/model/components/personFigures";
import { nextElevationTag } from "../../physical/model/walls/wallElevations";
import { readUnderlay } from "./loadedUnderlays";
import { drawingsWithIds, readVersions } from "./storedDrawings";

/**
 * Elevations and plans as a project file holds them, repaired in place: sound records stay the
 * same objects, and each drawing gets what every view of it reads.
 */

// ── Components and connections ───────────────────────────────────────────────

const anchor = or<AnchorName>(
  oneOf(
    "center",
    "top",
    "bottom",
    "left",
    "right",
    "front",
    "back",
    "topFront",
    "topBack",
    "bottomFront",
    "bottomBack",
  ),
  () => "center",
);

/**
 * Makes a new object at each call, so that two components never share one position.
 */
const atOrigin = (): Placement => ({ type: "absolute", pos: { x: 0, y: 0, z: 0 } });
/**
 * The type has a fallback but the position has none: a record with a usable `pos` passes whatever
 * its type says.
 */
const absolutePlace = record<Extract<Placement, { type: "absolute" }>>({
  needed: { type: or(oneOf("absolute"), () => "absolute"), pos: vec3 },
  optional: {},
});
/**
 * The type has no fallback here, so a record counts as relative only if it says so. A bad anchor
 * becomes "center", while a bad `ref` or `offset` fails the record.
 */
const relativePlace = record<Extract<Placement, { type: "relative" }>>({
  needed: { type: oneOf("relative"), ref: id, refAnchor: anchor, selfAnchor: anchor, offset: vec3 },
  optional: {},
});
/**
 * Relative must be tried first: the absolute reader takes any type, and would turn a relative
 * record that also has a `pos` into an absolute one. If both fail, the component goes to the
 * origin.
 */
const placement: Reader<Placement> = (value) => relativePlace(value) ?? absolutePlace(value);

const rackUnits = numberBetween(0, 100);
const labelOffset = record<PerView<UvPoint>>({
  needed: {},
  optional: { plan: uvPoint, elevation: uvPoint, section: uvPoint },
});
const offsets = namedValues(number);
const dimOffset = record<PerView<Record<string, number>>>({
  needed: {},
  optional: { plan: offsets, elevation: offsets, section: offsets },
});

/**
 * Only the id has no fallback, so a component without one is lost. One with nothing but an id
 * becomes a generic box of 1 by 1 by 1 at the origin.
 */
const component = record<SceneComponent>({
  needed: {
    id,
    kind: or(
      oneOf<ComponentKind>(
        "display",
        "mount",
        "backbox",
        "gang",
        "outlet",
        "junction",
        "ceiling",
        "touchPanel",
        "rack",
        "rackItem",
        "person",
        "generic",
        "annotation",
      ),
      () => "generic",
    ),
    size: or(boxSize, () => ({ w: 1, d: 1, h: 1 })),
    placement: or(placement, atOrigin),
  },
  optional: {
    label: text,
    make: text,
    model: text,
    partId: id,
    role: text,
    layer: text,
    rotationDeg: number,
    sideways: oneOf("left", "right"),
    mounting: oneOf("surface", "recessed"),
    portrait: flag,
    hasPower: flag,
    textSize,
    showOnPlan: flag,
    showOnElevation: flag,
    showOnSection: flag,
    showLabel: flag,
    showCenterDim: flag,
    showBottomDim: flag,
    showRackHeightDim: flag,
    labelOffset,
    outletLabelOffset: labelOffset,
    dimOffset,
    ruCount: rackUnits,
    rackSeries: text,
    rackMount: record<RackMount>({
      needed: {
        rackId: id,
        startRu: rackUnits,
        railSlot: numberBetween(0, 12),
        railSpan: numberBetween(1, 12),
      },
      optional: { srZone: oneOf("base", "center", "top") },
    }),
    labelLines: list(or(text, () => "")),
    annotation,
    moduleId: id,
    moduleView: oneOf("elevation", "section"),
    modulePieces,
    moduleEditing: flag,
    moduleEditingPieceIds: list(id),
    figureType: oneOf("filled", "silhouette", "outline"),
    figureFill: color,
    figureFillOpacity: share,
    figureStroke: color,
    figureStrokeOpacity: share,
    planComponentId: id,
    groupId: id,
  },
});

/**
 * `annotation` is optional in the record, as other kinds do without it, so the rule that an
 * annotation must have one is kept here. Persons are put on the floor only after their fields have
 * been checked.
 */
const components = list((value) => {
  const read = component(value);
  if (!read || (read.kind === "annotation" && !read.annotation)) return undefined;
  placePersonOnFloor(read);
  return read;
});

/**
 * A value that is no list gives an empty list, so callers need no check for undefined.
 */
export function readComponents(value: unknown): SceneComponent[] {
  return components(value) ?? [];
}

/**
 * `component` is a field here that holds an id, not the reader above.
 */
const connectionEnd = record<SceneConnection["from"]>({
  needed: { component: id, anchor },
  optional: {},
});

/**
 * Only the start is needed. The end may be a component, a point, or missing, and an unknown kind
 * becomes "conduit".
 */
const connections = list(
  record<SceneConnection>({
    needed: { id, kind: or(oneOf("conduit", "power"), () => "conduit"), from: connectionEnd },
    optional: {
      to: connectionEnd,
      toPoint: vec3,
      stubLength: number,
      routeHint: oneOf("auto", "behindWall", "rackPower"),
      powerSourceId: id,
      fromOffset: number,
      toOffset: number,
      tradeSize: size,
      label: text,
      labelOffset,
      textSize,
    },
  }),
);

export function readConnections(value: unknown): SceneConnection[] {
  return connections(value) ?? [];
}

/** Lists that a version lacks stay missing. */
const items = { components: readComponents, connections: readConnections };

// ── Elevations ───────────────────────────────────────────────────────────────

const room = {
  wall: record<Wall>({ needed: { type: or(oneOf("stud", "cmu"), () => "stud") }, optional: {} }),
  cut: record<SectionCut>({
    needed: { enabled: or(flag, () => false) },
    optional: { x: number, width: size },
  }),
  ceiling: record<Ceiling>({ needed: { height: size }, optional: { showDim: flag, dimOffset } }),
};

/** What the scene itself says of the open elevation */
export const readRoom = record<Pick<WallElevation, keyof typeof room>>({
  needed: {},
  optional: room,
});

/**
 * A tag needs only its own id; the other needed fields fall back, for instance to a width of 96
 * and a bearing of 0. `wayToGo` has no fallbacks, as its three numbers mean nothing apart.
 */
const wallTag = record<WallTag>({
  needed: {
    id,
    planDocumentId: or(id, () => ""),
    wallElevationId: or(id, () => ""),
    viewKind: or(oneOf("elevation", "section"), () => "elevation"),
    center: or(point, () => ({ x: 0, y: 0 })),
    bearingDeg: or(number, () => 0),
    width: or(scale, () => 96),
  },
  optional: {
    pinnedVersionId: id,
    depth: size,
    bubbleOffset: point,
    labelTop: text,
    labelBottom: text,
    unnumberedSheetId: id,
    label: text,
    labelTextSize: textSize,
    moveItemsWithTag: flag,
    wayToGo: record<NonNullable<WallTag["wayToGo"]>>({
      needed: { x: number, y: number, turnDeg: number },
      optional: {},
    }),
    viewRotationDeg: number,
    componentLinks: list(
      record<ComponentLink>({
        needed: { elevComponentId: id, planComponentId: id },
        optional: {},
      }),
    ),
  },
});

/**
 * Fields that the content readers leave out. Names and tags are settled in `readElevations` and
 * `readPlans` instead.
 */
type Own = "id" | "name" | "tag" | "versions" | "currentVersionId";
const elevationContent = record<Partial<Omit<WallElevation, Own>>>({
  needed: {},
  optional: { ...room, ...items, drawingScale: scale, formerMarkers: list(wallTag) },
});

/**
 * Undefined means that the value was no list, which callers can tell from a list without drawings.
 */
export function readElevations(value: unknown): StoredRecord[] | undefined {
  if (!Array.isArray(value)) return undefined;
  const elevations = drawingsWithIds(value, "elev");
  // A loop of its own: `nextElevationTag` is given the whole list, so every tag must be cleaned
  // before the first new one is chosen.
  for (const elevation of elevations) elevation.tag = filledText(elevation.tag);
  for (const elevation of elevations) {
    // Written into the same list at once, so the search for the next missing tag sees this one.
    elevation.tag ??= nextElevationTag(elevations as unknown as WallElevation[]);
    // Needs the tag from the line above: an unnamed elevation tagged C becomes "Elevation C".
    elevation.name = filledText(elevation.name) ?? `Elevation ${elevation.tag}`;
    // Walls once remembered the last of their markers.
    if (elevation.formerMarker) elevation.formerMarkers ??= [elevation.formerMarker];
    delete elevation.formerMarker;
    // Gives the current version's record, or undefined when there is none.
    const current = readVersions(elevation, ["components", "connections"]);
    keepInVersions(elevation, current, ["drawingScale"]);
    // Comes last, so that the markers and the scale moved above are checked too. The results are
    // dropped because the records are repaired in place.
    contentsOf(elevation).forEach(elevationContent);
  }
  return elevations;
}

/**
 * The drawing comes along with its versions, since both hold the same content fields.
 */
function contentsOf(drawing: StoredRecord): StoredRecord[] {
  return [drawing, ...(listOf(drawing.versions) as StoredRecord[])];
}

/** Older files tell the paper and the scale of a drawing once, for all its versions. */
function keepInVersions(
  drawing: StoredRecord,
  current: StoredRecord | undefined,
  keys: readonly string[],
): void {
  // One of the keys in the current version is enough to show that the versions speak for
  // themselves; then nothing is copied.
  if (!current || keys.some((key) => key in current)) return;
  for (const version of listOf(drawing.versions) as StoredRecord[]) {
    // Each version gets its own copy, so that changing the paper of one leaves the others alone.
    // Keys that the drawing lacks are passed over.
    for (const key of keys) if (key in drawing) version[key] = copyRecords(drawing[key]);
  }
}

// ── Plans ────────────────────────────────────────────────────────────────────

const paper = record<PlanPaper>({
  needed: {
    pageSize: text as Reader<PlanPaper["pageSize"]>,
    orientation: oneOf("landscape", "portrait"),
    widthIn: scale,
    heightIn: scale,
  },
  optional: {},
});

/**
 * Neither field has a fallback, so a component that can't be read takes its waiting entry with it.
 */
const waitingComponents = list(
  record<WaitingComponent>({ needed: { at: size, component }, optional: {} }),
);

/**
 * The background is left out of the type, as `readPlans` reads it separately with the plan's name.
 */
const planContent = record<Partial<Omit<PlanDocument, Own | "underlay">>>({
  needed: {},
  optional: {
    ...items,
    wallTags: or(list(wallTag), () => []),
    waitingComponents,
    paper,
    drawingScale: scale,
  },
});

export function readPlans(value: unknown): StoredRecord[] | undefined {
  if (!Array.isArray(value)) return undefined;
  return drawingsWithIds(value, "plandoc").map((plan, position) => {
    const current = readVersions(plan, ["components", "connections", "wallTags"]);
    // Counts by place in the list, from 1: an unnamed plan in second place becomes "Plan 2",
    // whatever the others are called.
    const name = filledText(plan.name) ?? `Plan ${position + 1}`;
    plan.name = name;
    keepInVersions(plan, current, ["paper", "drawingScale"]);
    // A file holds the background once, in the plan; the current version takes it from there.
    if (!isRecord(plan.underlay)) plan.underlay = current?.underlay;
    // Only after the line above, which may still take the background from here.
    delete current?.underlay;
    for (const content of contentsOf(plan)) {
      // The current version is passed over, as assigning to it would bring back the key that was
      // just deleted. The plan and its other versions each get theirs read.
      if (content !== current) content.underlay = readUnderlay(content.underlay, name);
    }
    contentsOf(plan).forEach(planContent);
    return plan;
  });
}
