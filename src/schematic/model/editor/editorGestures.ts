/*
 * Turns two kinds of drag in the editor into results: a marquee into the jacks, items or wires it
 * picks, and wire ends slid along a device into their new jacks. For items and wires the direction
 * of the marquee sets the rule: left to right they must lie inside, right to left a touch is
 * enough. Wires are looked for only when no item is hit. The sliding part stands apart and works
 * on plain lists of heights.
 */
import type { Marquee } from "../../../foundations/model/canvas/marquee";
import type { Box } from "../../../foundations/model/geometry/boxResize";
import type { Id, Point, SchematicDocument } from "../../../foundations/model/scene";
import { type DrawnWires, stubId } from "../drawing/drawnWires";
import { type FlagGroup, flagCableText } from "../drawing/flagGroups";
import { flagLayout } from "../drawing/flagLayout";
import type { PageGeometry } from "../geometry/pageGeometry";
import {
  polylineHitsRect,
  polylineInsideRect,
  rectInside,
  rectsOverlap,
} from "../geometry/routePoints";
import { schematicDrawOrder } from "../pages/schematicPages";
import { expandCombinedLinkIds } from "../wires/combineGroups";
import type { EndName } from "../wires/wireEnds";
import { type PortPick, pickPortsInBox, portHitRadius } from "./portPicks";
import { linkIdOfElementId } from "./revealTargets";

// ── What a marquee selects ───────────────────────────────────────────────────

export interface MarqueeTargets {
  /**
   * Page, geometry and wires must belong together: ids from the page are looked up in the
   * geometry, and wires that are hit are expanded by its links.
   */
  page: SchematicDocument;
  geometry: PageGeometry;
  wires: DrawnWires;
  /** Jacks that can't be picked, by device. */
  takenPorts: ReadonlyMap<Id, ReadonlySet<Id>>;
}

export type MarqueeHits =
  { kind: "jacks"; picks: readonly PortPick[] } | { kind: "items" | "links"; ids: readonly Id[] };

/** With the wire tool in hand, a marquee picks jacks. */
export function jacksInMarquee({ box }: Marquee, targets: MarqueeTargets): MarqueeHits {
  // Only the box is read, so the direction of the drag makes no difference to jacks.
  const reach = { box, distance: portHitRadius("wire") };
  return { kind: "jacks", picks: pickPortsInBox(reach, targets.geometry, targets.takenPorts) };
}

/** Devices and markup go before wires: who drags a box round devices means them. */
export function itemsInMarquee(marquee: Marquee, targets: MarqueeTargets): MarqueeHits {
  const { box, leftToRight } = marquee;
  const hits = leftToRight ? rectInside : rectsOverlap;
  const { page, geometry, wires } = targets;
  // A copy, because the markup is added to it below and the blocks of the geometry must stay as
  // they are.
  const boxes = new Map<Id, Box>(geometry.blocks);
  for (const { id, x, y, w, h } of page.annotations) {
    boxes.set(id, { x, y, w: Math.max(0, w), h: Math.max(0, h) });
  }
  // The ids come out in draw order; one without a box can't be hit.
  const items = schematicDrawOrder(page).filter((id) => {
    const item = boxes.get(id);
    return item !== undefined && hits(item, box);
  });
  // A marquee that hits nothing at all ends up as links with an empty list.
  if (items.length > 0) return { kind: "items", ids: items };
  const links = wiresInMarquee(marquee, wires);
  return { kind: "links", ids: expandCombinedLinkIds(geometry.links, links) };
}

function wiresInMarquee(
  { box, leftToRight }: Marquee,
  { routed, routes, flags, placement }: DrawnWires,
): Set<Id> {
  const hitsPath = leftToRight ? polylineInsideRect : polylineHitsRect;
  const hitsBox = leftToRight ? rectInside : rectsOverlap;
  const hitsFlag = (flag: FlagGroup) => {
    const flagAt = flag.link[flag.end]?.flagAt;
    const layout = flagLayout({ ...flag, cableText: flagCableText(flag, placement), flagAt });
    const { bodyLeft: x, bodyTop: y, flagW: w, flagH: h } = layout;
    return (
      hitsBox({ x, y, w, h }, box) ||
      hitsPath(routes.get(stubId(flag)) ?? [], box) ||
      flag.members.some(({ branch }) => branch.length > 1 && hitsPath(branch, box))
    );
  };
  const isWithin = (point: Point) => polylineInsideRect([point], box);

  // Stubs of flags are in the same map, but they count with their flag, so only lines and portable
  // cables pass here.
  const lines = [...routes].flatMap(([id, points]) =>
    /^(line|portable):/.test(id) && hitsPath(points, box) ? (linkIdOfElementId(id) ?? []) : [],
  );
  // One hit part is enough in both directions: a flag whose body lies inside brings the wires of
  // all its members, even if its stub reaches out of the box.
  const flagged = flags
    .filter(hitsFlag)
    .flatMap(({ members }) => members.map(({ link }) => link.id));
  // Wires in tag mode are judged by their two anchors alone: left to right both must be inside,
  // otherwise one will do.
  const betweenJacks = routed
    .filter(({ mode, fromTagAnchor, toTagAnchor }) => {
      const isInside = [isWithin(fromTagAnchor), isWithin(toTagAnchor)];
      return mode === "tag" && (leftToRight ? !isInside.includes(false) : isInside.includes(true));
    })
    .map(({ link }) => link.id);
  return new Set([...lines, ...flagged, ...betweenJacks]);
}

// ── Wire ends that slide along a device ──────────────────────────────────────

export interface DraggedEnd {
  linkId: Id;
  end: EndName;
  portId: Id;
  y: number;
}

/** From top to bottom, each end takes the nearest jack that is left; without one it stays. */
export function assignEndRuns(
  ends: readonly DraggedEnd[],
  jacks: readonly { portId: Id; y: number }[],
): { linkId: Id; end: EndName; newPortId: Id }[] {
  // Jacks are taken out as they are given away, so the list of the caller must not be used itself.
  const free = [...jacks];
  return ends
    .toSorted((a, b) => a.y - b.y)
    .map(({ linkId, end, portId, y }) => {
      // At equal distance the jack that comes first in the list wins.
      const distances = free.map((jack) => Math.abs(jack.y - y));
      const [jack] = free.splice(distances.indexOf(Math.min(...distances)), 1);
      // With no jack left, the smallest distance is Infinity, its index is -1, and splicing the
      // empty list yields nothing, so the end keeps its port.
      return { linkId, end, newPortId: jack?.portId ?? portId };
    });
}
