import type { Id } from "../../../foundations/model/scene";
import type { EndName } from "../wires/wireEnds";

/** Ends of wires that are dragged along their device, from jack to jack. */

interface DraggedEnd {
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
  const free = [...jacks];
  return ends
    .toSorted((a, b) => a.y - b.y)
    .map(({ linkId, end, portId, y }) => {
      const distances = free.map((jack) => Math.abs(jack.y - y));
      const [jack] = free.splice(distances.indexOf(Math.min(...distances)), 1);
      return { linkId, end, newPortId: jack?.portId ?? portId };
    });
}
