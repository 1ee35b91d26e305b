import { makeId, newGroupId } from "../../foundations/model/editing/ids";
import { renewGroupIds } from "../../foundations/model/editing/itemGroups";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import { boxAround, boxCentre, isSpotTaken } from "../../foundations/model/geometry/boxes";
import type {
  Id,
  Point,
  SheetAnnotation,
  Wallplate,
  WallplateConnection,
} from "../../foundations/model/scene";
import { keptOnPlate } from "./plateItemPlaces";
import { plateInches, platePixelsPerInch } from "./plateTypes";

/** Items of a plate as they lie in the clipboard: inserts in inches, markup in plate pixels. */
export interface PlateClip {
  connections: WallplateConnection[];
  annotations: SheetAnnotation[];
}

/** Null when the plate has none of the items. */
export function copyPlateItems(plate: Wallplate, ids: readonly Id[]): PlateClip | null {
  const isCopied = ({ id }: { id: Id }) => ids.includes(id);
  const connections = plate.connections.filter(isCopied);
  const annotations = plate.annotations.filter(isCopied);
  if (connections.length + annotations.length === 0) return null;
  return copyRecords({ connections, annotations });
}

/** The middle of everything in a clip, in inches */
export function plateClipMiddle({ connections, annotations }: PlateClip): Point {
  const inserts = connections.map(({ x, y }) => ({ x, y, w: 0, h: 0 }));
  const { u, v } = boxCentre(boxAround([...inserts, ...annotations.map(plateInches)]));
  return { x: u, y: v };
}

/** Whether copies that are moved so far would cover what lies on the plate. Travel in inches. */
export function isPlateClipPlaceTaken(plate: Wallplate, clip: PlateClip, by: Point): boolean {
  const moved = clip.connections.map((item) => ({ ...item, x: item.x + by.x, y: item.y + by.y }));
  const [insert] = keptOnPlate(plate, moved);
  if (insert) return isSpotTaken(plate.connections, insert);
  return clip.annotations.slice(0, 1).some(({ x, y }) => {
    const spot = { x: x + by.x * platePixelsPerInch, y: y + by.y * platePixelsPerInch };
    return isSpotTaken(plate.annotations, spot);
  });
}

/** Puts copies with new ids onto the plate. They keep their distances; gives the ids. */
export function pastePlateClip(plate: Wallplate, clip: PlateClip, offset: Point): Id[] {
  const { connections, annotations } = copyRecords(clip);
  for (const connection of connections) {
    connection.id = makeId("wpc");
    connection.x += offset.x;
    connection.y += offset.y;
  }
  const kept = keptOnPlate(plate, connections);
  // The edge that stops the inserts stops what is drawn round them too.
  const [first, keptFirst] = [connections[0], kept[0]];
  const back = first && keptFirst ? { x: keptFirst.x - first.x, y: keptFirst.y - first.y } : null;
  for (const annotation of annotations) {
    annotation.id = makeId("pann");
    annotation.x += (offset.x + (back?.x ?? 0)) * platePixelsPerInch;
    annotation.y += (offset.y + (back?.y ?? 0)) * platePixelsPerInch;
  }
  renewGroupIds([...kept, ...annotations], newGroupId);
  plate.connections.push(...kept);
  plate.annotations.push(...annotations);
  return [...kept, ...annotations].map(({ id }) => id);
}
