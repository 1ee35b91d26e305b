import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import type { Id, Scene, WallElevation, WallTag } from "../../../foundations/model/scene";
import { bubbleBehindWall, looksFromBehind, marksSamePlace } from "./wallTagGeometry";
import { allWallTags } from "./wallTags";

/**
 * A wall that has lost its marker on a plan keeps its drawing. It also knows where it was, and from which side
 * it was drawn, so that it finds all in place when it is marked there again.
 */

/** After an edit. Changes the walls of the scene. */
export function rememberMarkers(scene: Scene, before: Scene): void {
  const [tags, former] = [allWallTags(scene), allWallTags(before)];
  for (const wall of scene.wallElevations ?? []) {
    const isMarkedOn = (planId: Id) =>
      tags.some((tag) => tag.wallElevationId === wall.id && tag.planDocumentId === planId);
    const lost = former.find(
      (tag) => tag.wallElevationId === wall.id && !isMarkedOn(tag.planDocumentId),
    );
    if (lost) wall.formerMarker = { ...copyRecords(lost), componentLinks: [] };
    else if (wall.formerMarker && isMarkedOn(wall.formerMarker.planDocumentId)) {
      delete wall.formerMarker;
    }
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

/** The circle of a new line, on the side from which its wall was drawn */
export function bubbleAsDrawn(wall: WallElevation, line: NewLine): NewLine["bubbleOffset"] {
  const former = formerMarkerAt(wall, line);
  const isFromBehind = former && looksFromBehind({ ...former, ...line }, former);
  return isFromBehind ? bubbleBehindWall(line) : line.bubbleOffset;
}
