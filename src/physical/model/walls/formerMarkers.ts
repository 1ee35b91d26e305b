import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import type { Scene, WallElevation, WallTag } from "../../../foundations/model/scene";
import { bubbleBehindWall, looksFromBehind, marksSamePlace } from "./wallTagGeometry";
import { allWallTags } from "./wallTags";

/**
 * A wall that has lost its marker keeps its drawing. It also knows where it was, and from which side it was
 * drawn, so that it finds all in place when it is marked again.
 */

/** After an edit. Changes the walls of the scene. */
export function rememberMarkers(scene: Scene, before: Scene): void {
  const marked = new Set(allWallTags(scene).map((tag) => tag.wallElevationId));
  const former = new Map(allWallTags(before).map((tag) => [tag.wallElevationId, tag]));
  for (const wall of scene.wallElevations ?? []) {
    const lost = former.get(wall.id);
    if (marked.has(wall.id)) delete wall.formerMarker;
    else if (lost) wall.formerMarker = { ...copyRecords(lost), componentLinks: [] };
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
