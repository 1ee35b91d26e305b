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
import { coversScrews } from "./freePlaces";
import { plateSnapStep } from "./plateCanvas";
import { addInsertCopies } from "./plateConnectionEdits";
import { keptOnPlate } from "./plateItemPlaces";
import { plateInches, platePixelsPerInch, plateSize, snapToScrewColumn } from "./plateTypes";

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

/** Whether one of the copies, moved so far, would cover what lies on the plate. Travel in inches. */
export function isPlateClipPlaceTaken(plate: Wallplate, clip: PlateClip, by: Point): boolean {
  const inserts = placedInserts(plate, clip.connections, by);
  const marks = clip.annotations.map(({ x, y }) => {
    return { x: x + by.x * platePixelsPerInch, y: y + by.y * platePixelsPerInch };
  });
  return (
    inserts.some((insert) => isSpotTaken(plate.connections, insert)) ||
    marks.some((mark) => isSpotTaken(plate.annotations, mark))
  );
}

/**
 * Where copies of inserts come to lie that are moved so far: on the plate, as they would be dragged
 * there, and clear of its screws where there is room. They keep their distances.
 */
function placedInserts(
  plate: Wallplate,
  inserts: readonly WallplateConnection[],
  by: Point,
): WallplateConnection[] {
  const movedBy =
    ({ x, y }: Point) =>
    (insert: WallplateConnection) => {
      return { ...insert, x: insert.x + x, y: insert.y + y };
    };
  const [lead] = keptOnPlate(plate, inserts.map(movedBy(by)));
  if (!lead) return [];
  const column = snapToScrewColumn(plate, lead) ?? lead;
  const place = { x: by.x + column.x - lead.x, y: by.y + column.y - lead.y };
  const steps = Math.ceil(plateSize(plate.plateType).h / plateSnapStep);
  const travels = Array.from({ length: 2 * steps + 1 }, (_, i) => {
    const rows = i % 2 === 0 ? i / 2 : -(i + 1) / 2;
    return { x: place.x, y: place.y + rows * plateSnapStep };
  });
  const candidates = travels.map((travel) => keptOnPlate(plate, inserts.map(movedBy(travel))));
  return candidates.find((placed) => !coversScrews(plate, placed)) ?? candidates[0] ?? [];
}

/** Puts copies with new ids onto the plate. They keep their distances; gives the ids. */
export function pastePlateClip(plate: Wallplate, clip: PlateClip, offset: Point): Id[] {
  const { connections, annotations } = copyRecords(clip);
  for (const connection of connections) connection.id = makeId("wpc");
  const kept = placedInserts(plate, connections, offset);
  // What stops the inserts stops what is drawn round them too.
  const [first, keptFirst] = [connections[0], kept[0]];
  const travel =
    first && keptFirst ? { x: keptFirst.x - first.x, y: keptFirst.y - first.y } : offset;
  for (const annotation of annotations) {
    annotation.id = makeId("pann");
    annotation.x += travel.x * platePixelsPerInch;
    annotation.y += travel.y * platePixelsPerInch;
  }
  renewGroupIds([...kept, ...annotations], newGroupId);
  addInsertCopies(plate, kept);
  plate.annotations.push(...annotations);
  return [...kept, ...annotations].map(({ id }) => id);
}
