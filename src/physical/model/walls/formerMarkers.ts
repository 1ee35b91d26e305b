import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type {
  Id,
  PlanDocument,
  Scene,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { isAtFace } from "./hangingPlaces";
import { sourceIdsOf } from "./twinCopies";
import {
  bubbleBehindWall,
  elevationToPlan,
  isInsideWallTagView,
  looksFromBehind,
  marksSamePlace,
  planToElevation,
  tagItemBearing,
} from "./wallTagGeometry";
import { allWallTags } from "./wallTags";

/**
 * A wall that has lost its marker on a plan keeps its drawing. It also knows where it was, and from which side
 * it was drawn, so that it finds all in place when it is marked there again.
 */

/** After an edit. Changes the walls of the scene. */
export function rememberMarkers(scene: Scene, before: Scene): void {
  const [tags, former] = [allWallTags(scene), allWallTags(before)];
  for (const wall of scene.wallElevations ?? []) {
    const tagOn = (planId: Id) =>
      tags.find((tag) => tag.wallElevationId === wall.id && tag.planDocumentId === planId);
    const lost = former.find(
      (tag) => tag.wallElevationId === wall.id && !tagOn(tag.planDocumentId),
    );
    const again = wall.formerMarker && tagOn(wall.formerMarker.planDocumentId);
    if (again) placeLeftItems(wall, again);
    if (lost) wall.formerMarker = { ...copyRecords(lost), componentLinks: [] };
    else if (again) delete wall.formerMarker;
  }
}

/**
 * What a marker had left behind when it was pulled away stands where it was, and not as far from the wall that is
 * marked now. Along the same wall, all of its drawing goes to its place.
 */
function placeLeftItems(wall: WallElevation, tag: WallTag): void {
  const { formerMarker: marker, components } = wall;
  if (!marker) return;
  const isSameWall = formerMarkerAt(wall, tag) !== undefined;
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

/** The marker that stood at the same wall before, from whichever end the new one was drawn */
export function formerMarkerAt(
  { formerMarker }: WallElevation,
  line: NewLine,
): WallTag | undefined {
  if (formerMarker?.planDocumentId !== line.planDocumentId) return undefined;
  const tag = { ...formerMarker, ...line };
  const isThere = marksSamePlace(tag, formerMarker) || looksFromBehind(tag, formerMarker);
  return isThere ? formerMarker : undefined;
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
  const hangsAt = (one: NewLine) =>
    (scene.wallElevations ?? []).some(({ formerMarker, components }) => {
      if (formerMarker?.planDocumentId !== plan.id) return false;
      const tag = { ...formerMarker, ...one };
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

/** The circle of a new line, on the side from which its wall was drawn */
export function bubbleAsDrawn(wall: WallElevation, line: NewLine): NewLine["bubbleOffset"] {
  const former = formerMarkerAt(wall, line);
  const isFromBehind = former && looksFromBehind({ ...former, ...line }, former);
  return isFromBehind ? bubbleBehindWall(line) : line.bubbleOffset;
}
