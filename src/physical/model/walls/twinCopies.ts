import { firstFreeId } from "../../../foundations/model/editing/ids";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { keysFor, patchRecord } from "../../../foundations/model/editing/recordPatches";
import type { Id, SceneComponent } from "../../../foundations/model/scene";

/** What wall tags copy into the other drawing, and how such copies are known. */

const PLAN_COPY = "plan-from-";
const ELEVATION_COPY = "elev-from-";

/** Whether this plan item was made for an elevation. */
export function isPlanCopy(planComponentId: Id): boolean {
  return planComponentId.startsWith(PLAN_COPY);
}

/** Whether this elevation item was made for a plan. */
export function isElevationCopy(elevComponentId: Id): boolean {
  return elevComponentId.startsWith(ELEVATION_COPY);
}

/** Copies that wall tags have made may stand in several drawings, under one id. */
export function isTagCopy(componentId: Id): boolean {
  return isPlanCopy(componentId) || isElevationCopy(componentId);
}

/** The id for a copy that joins these components of a plan. */
export function planCopyId(elevComponentId: Id, components: readonly SceneComponent[]): Id {
  return freeIdAmong(components, `${PLAN_COPY}${elevComponentId}`);
}

export function elevationCopyId(planComponentId: Id, components: readonly SceneComponent[]): Id {
  return freeIdAmong(components, `${ELEVATION_COPY}${planComponentId}`);
}

function freeIdAmong(components: readonly SceneComponent[], wanted: Id): Id {
  return firstFreeId(wanted, (taken) => components.some(({ id }) => id === taken));
}

/** By their ids alone: what tags link may have other ids by now, and what they don't may be gone. */
export function isCopyOf(copyId: Id, sourceId: Id): boolean {
  return sourceIdsOf(copyId).includes(sourceId);
}

/** What a copy may have been made of: its number may belong to the id of that, too. None for all others */
export function sourceIdsOf(copyId: Id): Id[] {
  const prefix = [PLAN_COPY, ELEVATION_COPY].find((start) => copyId.startsWith(start));
  if (!prefix) return [];
  const rest = copyId.slice(prefix.length);
  return [...new Set([rest, rest.replace(/-\d+$/, "")])];
}

// ── What a copy shares with its original ─────────────────────────────────────

/** What the drawings of one thing share: from the start, and as long as they agree. */
const sharing = {
  id: "own",
  kind: "copied",
  size: "own",
  placement: "own",
  label: "name",
  make: "name",
  model: "name",
  partId: "drawing",
  role: "drawing",
  layer: "copied",
  rotationDeg: "own",
  sideways: "own",
  mounting: "fitting",
  portrait: "fitting",
  hasPower: "fitting",
  textSize: "own",
  showOnPlan: "visibility",
  showOnElevation: "visibility",
  showOnSection: "visibility",
  showLabel: "copied",
  showCenterDim: "own",
  showBottomDim: "own",
  showRackHeightDim: "own",
  labelOffset: "own",
  outletLabelOffset: "own",
  dimOffset: "own",
  ruCount: "own",
  rackSeries: "own",
  rackMount: "own",
  labelLines: "own",
  annotation: "own",
  moduleId: "drawing",
  moduleView: "drawing",
  modulePieces: "drawing",
  moduleEditing: "own",
  moduleEditingPieceIds: "own",
  figureType: "own",
  figureFill: "own",
  figureFillOpacity: "own",
  figureStroke: "own",
  figureStrokeOpacity: "own",
  planComponentId: "own",
  groupId: "own",
} as const satisfies Record<
  keyof SceneComponent,
  "name" | "fitting" | "visibility" | "drawing" | "copied" | "own"
>;

export const nameKeys = keysFor(sharing, "name");
/** How it is put up */
export const fittingKeys = keysFor(sharing, "fitting");
/** Only drawings that a wall tag ties together agree on where a thing shows. */
export const visibilityKeys = [...keysFor(sharing, "visibility"), "showLabel"] as const;
/** What the user has drawn of it, and what that stands for */
export const drawingKeys = keysFor(sharing, "drawing");
const posedKeys = keysFor(sharing, "fitting", "visibility");
const copiedKeys = keysFor(sharing, "name", "fitting", "visibility", "drawing", "copied");

export function sharedFields(component: SceneComponent): Pick<SceneComponent, "kind" | "size"> {
  const { kind, size } = component;
  return { ...presentFields(component, copiedKeys), kind, size: { ...size } };
}

/** A copy that nobody has kept in step is what its original is again; it may keep a name of its own. */
export function adoptOriginal(
  copy: SceneComponent,
  original: SceneComponent,
  { hasOwnName = false }: { hasOwnName?: boolean } = {},
): void {
  const { label } = copy;
  const none = Object.fromEntries(copiedKeys.map((key) => [key, undefined]));
  patchRecord(copy, { ...none, ...sharedFields(original), ...(hasOwnName && { label }) });
}

/** A copy that an old file has apart from its original is put up like that again. */
export function adoptPose(copy: SceneComponent, original: SceneComponent): void {
  copy.size = { ...original.size };
  Object.assign(copy, presentFields(original, posedKeys));
  // Old copies lack what was drawn, whichever of the two was there first.
  const [from, to] = original.modulePieces ? [original, copy] : [copy, original];
  if (from.modulePieces) Object.assign(to, presentFields(from, drawingKeys));
}

function presentFields(
  component: SceneComponent,
  keys: readonly (keyof SceneComponent)[],
): Partial<SceneComponent> {
  const fields = keys.map((key) => [key, component[key]] as const);
  return copyRecords(Object.fromEntries(fields.filter(([, value]) => value !== undefined)));
}
