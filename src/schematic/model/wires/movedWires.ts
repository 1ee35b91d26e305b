import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import type { Id, LinkEnd, Point, Scene, SchematicLink } from "../../../foundations/model/scene";
import { isPortableCable } from "./portableCables";

/** How far devices have moved, by their ids. */
export type DeviceMoves = ReadonlyMap<Id, DeviceMove>;

interface DeviceMove {
  dx: number;
  dy: number;
}

type WirePlaces = Pick<Partial<SchematicLink>, "from" | "to" | RouteField>;
type RouteField = "freeAt" | "customPoints" | "customMidX";

/**
 * What comes along with moved devices: flags that the user placed, the free end of a portable cable,
 * and a hand-made route between two devices that moved alike. A route with one moved end stays where
 * the user put it. Null where nothing of the wire moves.
 */
function movedWirePlaces(link: SchematicLink, moves: DeviceMoves): WirePlaces | null {
  const route = movedRoute(link, moves);
  const from = movedFlag(link.from, moves);
  const to = link.to && movedFlag(link.to, moves);
  if (!from && !to) return route;
  return { ...route, ...(from && { from }), ...(to && { to }) };
}

function movedFlag(end: LinkEnd, moves: DeviceMoves): LinkEnd | null {
  const { flagAt, flagTurnX } = end;
  const move = flagAt && moves.get(end.deviceId);
  if (!move || (move.dx === 0 && move.dy === 0)) return null;
  const turn = flagTurnX === undefined ? {} : { flagTurnX: flagTurnX + move.dx };
  return { ...end, flagAt: movedPoint(flagAt, move), ...turn };
}

function movedRoute(link: SchematicLink, moves: DeviceMoves): Pick<WirePlaces, RouteField> | null {
  const move = moves.get(link.from.deviceId);
  if (!move || (move.dx === 0 && move.dy === 0)) return null;
  const { freeAt, customPoints, customMidX } = link;
  if (isPortableCable(link)) return freeAt ? { freeAt: movedPoint(freeAt, move) } : null;

  const other = moves.get(link.to?.deviceId ?? "");
  const moveAlike = other?.dx === move.dx && other.dy === move.dy;
  if (!moveAlike || (!customPoints && customMidX === undefined)) return null;
  return {
    ...(customPoints && { customPoints: customPoints.map((point) => movedPoint(point, move)) }),
    ...(customMidX !== undefined && { customMidX: customMidX + move.dx }),
  };
}

function movedPoint({ x, y }: Point, { dx, dy }: DeviceMove): Point {
  return { x: x + dx, y: y + dy };
}

/**
 * The wires after their devices have moved; those of which nothing moves are the same records. Most
 * moves leave all wires as they are: then it is the same list, and what was made from it holds on.
 */
export function wiresOfMovedDevices<Links extends readonly SchematicLink[]>(
  links: Links,
  moves: DeviceMoves,
): Links | SchematicLink[] {
  const moved = links.map((link) => {
    const places = movedWirePlaces(link, moves);
    return places ? { ...link, ...places } : link;
  });
  return moved.some((link, index) => link !== links[index]) ? moved : links;
}

/** The same for a scene that is being edited: a wire to another page stands there too. */
export function moveWiresWithDevices(scene: Scene, moves: DeviceMoves): void {
  for (const { links } of currentSchematicPages(scene)) {
    for (const link of links) Object.assign(link, movedWirePlaces(link, moves));
  }
}
