import { makeId, newGroupId } from "../../foundations/model/editing/ids";
import { renewGroupIds } from "../../foundations/model/editing/itemGroups";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import { boxAround, boxCentre } from "../../foundations/model/geometry/boxes";
import type {
  Id,
  Point,
  SheetAnnotation,
  Wallplate,
  WallplateConnection,
} from "../../foundations/model/scene";
import { bringOntoPlate } from "./freePlaces";
import { addInsertCopies } from "./plateConnectionEdits";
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

function movedClip({ connections, annotations }: PlateClip, { x, y }: Point): PlateClip {
  const [right, down] = [x * platePixelsPerInch, y * platePixelsPerInch];
  return {
    connections: connections.map((insert) => ({ ...insert, x: insert.x + x, y: insert.y + y })),
    annotations: annotations.map((mark) => ({ ...mark, x: mark.x + right, y: mark.y + down })),
  };
}

/** Puts copies with new ids onto the plate. Gives the ids, and the inserts that find no free place. */
export function pastePlateClip(
  plate: Wallplate,
  clip: PlateClip,
  offset: Point,
): { ids: Id[]; crowded: WallplateConnection[] } {
  const { connections, annotations } = copyRecords(movedClip(clip, offset));
  for (const connection of connections) connection.id = makeId("wpc");
  for (const annotation of annotations) annotation.id = makeId("pann");
  const items = [...connections, ...annotations];
  renewGroupIds(items, newGroupId);
  addInsertCopies(plate, connections);
  plate.annotations.push(...annotations);
  return { ids: items.map(({ id }) => id), crowded: bringOntoPlate(plate, connections) };
}
