import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type { PlanDocument, Scene, WallElevation, WallTag } from "../../../foundations/model/scene";
import { FURTHEST_OFF, isAtFace } from "../walls/hangingPlaces";
import { sourceIdsOf } from "../walls/twinCopies";
import { wallElevationById } from "../walls/wallElevations";
import {
  bubbleBehindWall,
  elevationToPlan,
  facesAway,
  isInsideWallTagView,
  looksFromBehind,
  marksSameWall,
  planToElevation,
  tagEnds,
  tagItemBearing,
} from "./wallTagGeometry";
import { allWallTags } from "./wallTags";

/**
 * A wall that has lost its marker in some place keeps its drawing. It also knows where it was, and from which side
 * it was drawn, so that it finds all in place when it is marked there again.
 */

/** After an edit. Changes the walls of the scene. */
export function rememberMarkers(scene: Scene, before: Scene): void {
  const [tags, former] = [allWallTags(scene), allWallTags(before)];
  const isIn = (list: readonly WallTag[], tag: WallTag) =>
    list.some(
      (one) =>
        one.id === tag.id &&
        one.planDocumentId === tag.planDocumentId &&
        one.wallElevationId === tag.wallElevationId,
    );
  for (const tag of tags) if (!isIn(former, tag)) replaceFormerMarker(scene, tag);
  for (const tag of former) if (!isIn(tags, tag)) rememberMarker(scene, tag);
}

function replaceFormerMarker(scene: Scene, tag: WallTag): void {
  const wall = wallElevationById(scene, tag.wallElevationId);
  if (!wall) return;
  // What other rooms of the plan show, too, stays where it is.
  const isOnlyOne = tagsOnPlan(scene, tag).every((other) => other === tag);
  const marker = isOnlyOne ? formerMarkerOf(wall, tag) : undefined;
  if (marker) placeLeftItems(wall, { marker, tag });
  keepMarkers(wall, (one) => one !== marker && !isAt(one, tag));
}

function rememberMarker(scene: Scene, tag: WallTag): void {
  const wall = wallElevationById(scene, tag.wallElevationId);
  if (!wall || tagsOnPlan(scene, tag).some((other) => isAt(other, tag))) return;
  // What was drawn there before isn't meant any more.
  for (const other of scene.wallElevations ?? []) keepMarkers(other, (one) => !isAt(one, tag));
  const marker = { ...copyRecords(tag), componentLinks: [] };
  wall.formerMarkers = [...(wall.formerMarkers ?? []), marker];
}

/** All markers of the same wall on the same plan */
function tagsOnPlan(scene: Scene, { planDocumentId, wallElevationId }: WallTag): WallTag[] {
  return allWallTags(scene).filter(
    (tag) => tag.planDocumentId === planDocumentId && tag.wallElevationId === wallElevationId,
  );
}

function keepMarkers(wall: WallElevation, isKept: (marker: WallTag) => boolean): void {
  const markers = wall.formerMarkers?.filter(isKept);
  if (markers?.length === 0) delete wall.formerMarkers;
  else if (markers && markers.length !== wall.formerMarkers?.length) wall.formerMarkers = markers;
}

/**
 * What a marker had left behind when it was pulled away stands where it was, and not as far from the wall that is
 * marked now. Along the same wall, all of its drawing goes to its place.
 */
function placeLeftItems(
  { components }: WallElevation,
  { marker, tag }: Record<"marker" | "tag", WallTag>,
): void {
  const isSameWall = isAt(marker, tag);
  for (const item of components) {
    if (isAnnotation(item) || item.placement.type !== "absolute") continue;
    const { pos } = item.placement;
    const point = elevationToPlan(marker, pos);
    const placement = { type: "absolute", pos: { ...pos, ...point } } as const;
    const rotationDeg = tagItemBearing(marker);
    const hangsThere = isSameWall
      ? isAtFace(marker, { ...item, placement, rotationDeg })
      : isInsideWallTagView(marker, point);
    if (hangsThere) continue;
    const { x, y } = planToElevation(tag, point);
    item.placement = { type: "absolute", pos: { ...pos, y, ...(!isSameWall && { x }) } };
  }
}

type NewLine = Pick<WallTag, "planDocumentId" | "center" | "bearingDeg" | "width" | "bubbleOffset">;

/** The last marker that a new one replaces on its plan: at the same wall, or else anywhere */
export function formerMarkerOf(wall: WallElevation, line: NewLine): WallTag | undefined {
  const isOnPlan = ({ planDocumentId }: WallTag) => planDocumentId === line.planDocumentId;
  return formerMarkerAt(wall, line) ?? wall.formerMarkers?.findLast(isOnPlan);
}

/** The marker that stood at the same wall before, from whichever end the new one was drawn */
export function formerMarkerAt(
  { formerMarkers }: WallElevation,
  line: NewLine,
): WallTag | undefined {
  return formerMarkers?.findLast((marker) => isAt(marker, line));
}

function isAt(marker: WallTag, line: NewLine): boolean {
  const { planDocumentId, wallElevationId } = marker;
  return (
    planDocumentId === line.planDocumentId &&
    marksSameWall({ ...marker, ...line, wallElevationId }, marker)
  );
}

/**
 * A new line, seen from where the things of a wall look that has lost its marker. Who draws it from its other end
 * means the same wall, also if the marker had slipped away before it was removed.
 */
export function lineAsSeen<Line extends NewLine>(
  scene: Scene,
  plan: PlanDocument,
  line: Line,
): Line {
  const behind = { ...line, bubbleOffset: bubbleBehindWall(line) };
  // The markers that were on this very line tell best: things may hang a little off it.
  const former = (scene.wallElevations ?? [])
    .flatMap(({ formerMarkers = [] }) => formerMarkers)
    .filter((marker) => isAt(marker, line) && isOnLineOf(marker, line));
  if (former.length > 0) return former.every((one) => looksBack(one, line)) ? behind : line;
  const hangsAt = (one: NewLine) =>
    (scene.wallElevations ?? []).some(({ formerMarkers, components }) => {
      const marker = formerMarkers?.find(({ planDocumentId }) => planDocumentId === plan.id);
      if (!marker) return false;
      const tag = { ...marker, ...one };
      const ids = new Set(components.flatMap(({ id }) => sourceIdsOf(id)));
      return plan.components.some(
        (item) =>
          ids.has(item.id) &&
          item.placement.type === "absolute" &&
          isInsideWallTagView(tag, item.placement.pos) &&
          isAtFace(tag, item),
      );
    });
  return !hangsAt(line) && hangsAt(behind) ? behind : line;
}

function isOnLineOf(marker: WallTag, { center }: NewLine): boolean {
  return Math.abs(planToElevation(marker, center).y) < FURTHEST_OFF;
}

function looksBack(marker: WallTag, line: NewLine): boolean {
  return facesAway(tagItemBearing(marker), tagItemBearing({ ...marker, ...line }));
}

/** Inches by which a hand misses the end of a wall that it means */
const BESIDE_END = 3;

/**
 * A new line, seen from the side from which its wall was drawn. Equal rooms count from the middles of their markers:
 * who draws that of one again, and hits another corner at one of its ends, gets the line that he had. All would else
 * move in the other rooms.
 */
export function lineAsDrawn(scene: Scene, wall: WallElevation, line: NewLine): NewLine {
  const former = formerMarkerAt(wall, line);
  if (!former) return line;
  const isOfRoom = allWallTags(scene).some(
    (tag) => tag.wallElevationId === wall.id && tag.planDocumentId === line.planDocumentId,
  );
  const ends = Object.values(tagEnds(former));
  const isEndKnown = Object.values(tagEnds(line)).some((end) =>
    ends.some(({ x, y }) => Math.hypot(end.x - x, end.y - y) < BESIDE_END),
  );
  if (isOfRoom && isEndKnown) return copyRecords(former);
  const isFromBehind = looksFromBehind({ ...former, ...line }, former);
  return isFromBehind ? { ...line, bubbleOffset: bubbleBehindWall(line) } : line;
}
