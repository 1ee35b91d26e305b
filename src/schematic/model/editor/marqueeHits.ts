/*
 * Turns a dragged box into a selection: jacks through one entry point, devices and markup or else
 * wires through the other. Both take the same bundle of page, geometry and drawn wires, and return
 * a tagged result whose kind says what it holds. For items and wires the drag direction sets the
 * test: from left to right they must lie inside the box, otherwise touching it is enough. Wires
 * are looked at only when no item was hit.
 */
import type { Marquee } from "../../../foundations/model/canvas/marquee";
import { type Box, boxesTouch, isInsideBox } from "../../../foundations/model/geometry/boxes";
import type { Id, Point, SchematicDocument } from "../../../foundations/model/scene";
import type { DrawnWires } from "../drawing/drawnWires";
import type { DrawnFlag } from "../drawing/flags/flagGroups";
import { lineId, portableId } from "../drawing/pieceIds";
import type { PageGeometry } from "../geometry/pageGeometry";
import { polylineHitsRect, polylineInsideRect } from "../geometry/routePoints";
import { schematicDrawOrder } from "../pages/schematicPages";
import { expandCombinedLinkIds } from "../wires/combineGroups";
import { type PortPick, pickPortsInBox, portHitRadius } from "./portPicks";

/** What a marquee on a schematic page selects. */

interface MarqueeTargets {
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
  // Jacks up to 8 away from the box count as well, and the drag direction plays no part here.
  const reach = { box, distance: portHitRadius("wire") };
  return { kind: "jacks", picks: pickPortsInBox(reach, targets.geometry, targets.takenPorts) };
}

/** Devices and markup go before wires: who drags a box round devices means them. */
export function itemsInMarquee(marquee: Marquee, targets: MarqueeTargets): MarqueeHits {
  const { box, leftToRight } = marquee;
  const hits = leftToRight ? isInsideBox : boxesTouch;
  const { page, geometry } = targets;
  // A copy, so that adding the markup below leaves the blocks of the geometry as they are.
  const boxes = new Map<Id, Box>(geometry.blocks);
  for (const { id, x, y, w, h } of page.annotations) {
    // A negative size counts as none: with a width of -5 the box is 0 wide and stays at x.
    boxes.set(id, { x, y, w: Math.max(0, w), h: Math.max(0, h) });
  }
  const items = schematicDrawOrder(page).filter((id) => {
    const item = boxes.get(id);
    return item !== undefined && hits(item, box);
  });
  if (items.length > 0) return { kind: "items", ids: items };
  const links = wiresInMarquee(marquee, targets);
  return { kind: "links", ids: expandCombinedLinkIds(geometry.links, links) };
}

/**
 * A wire can be met by its line, by a flag or by its jacks, and by several of these at once; the
 * set names it once.
 */
function wiresInMarquee({ box, leftToRight }: Marquee, targets: MarqueeTargets): Set<Id> {
  const { routed, routes, flags } = targets.wires;
  const hitsPath = leftToRight ? polylineInsideRect : polylineHitsRect;
  const hitsBox = leftToRight ? isInsideBox : boxesTouch;
  // One part is enough in either direction: a box drawn from left to right round the body alone
  // takes the flag, even if its stub sticks out.
  const hitsFlag = ({ layout, stubPoints, members }: DrawnFlag) => {
    const { bodyLeft: x, bodyTop: y, flagW: w, flagH: h } = layout;
    return (
      hitsBox({ x, y, w, h }, box) ||
      hitsPath(stubPoints, box) ||
      members.some(({ branch }) => branch.length > 1 && hitsPath(branch, box))
    );
  };
  const isWithin = (point: Point) => polylineInsideRect([point], box);

  const lines = targets.geometry.links.filter(({ id }) =>
    hitsPath(routes.get(lineId(id)) ?? routes.get(portableId(id)) ?? [], box),
  );
  // A flag that is hit brings the wires of all its members, not just the one whose branch was met.
  const flagged = flags.filter(hitsFlag).flatMap(({ members }) => members.map(({ link }) => link));
  const betweenJacks = routed
    .filter(({ mode, fromTagAnchor, toTagAnchor }) => {
      // From left to right both ends must lie in the box, otherwise one will do: [true, false]
      // counts only for a drag the other way.
      const isInside = [isWithin(fromTagAnchor), isWithin(toTagAnchor)];
      return mode === "tag" && (leftToRight ? !isInside.includes(false) : isInside.includes(true));
    })
    .map(({ link }) => link);
  return new Set([...lines, ...flagged, ...betweenJacks].map(({ id }) => id));
}
