import type { DevicePort, Id, Point, SchematicDevice } from "../../../foundations/model/scene";
import { isSameDevice } from "../devices/deviceCopies";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import { portAnchor, portSides } from "../geometry/jackSides";
import type { PageGeometry } from "../geometry/pageGeometry";
import { isCandidateFree } from "../wires/autoConnect";
import { portsCanConnect, type Side, usedPortKeys } from "../wires/connectionRules";
import type { JackPick } from "../wires/wireEnds";
import { orderPortPicks, type PortPick, wireStartPicks } from "./portPicks";
import type { ToolMode } from "./toolMode";

export interface WireInHand {
  /** Without a port, any jack of the device may be its start. */
  from: Pick<JackPick, "deviceId" | "side"> & { portId?: Id };
  force: boolean;
  /** The wire, where one of its ends is moved: it does not stand in its own way. */
  movedLinkId?: Id;
}

/** The wire whose next end the user is choosing; null when there is none. */
export function wireInHand(mode: ToolMode, page: PageGeometry, force: boolean): WireInHand | null {
  if (mode.tool === "wire" && mode.start) {
    // Of several jacks, the top one goes to the jack that is pressed.
    const picks = wireStartPicks(mode.start);
    // None of them is placed where the wire began on another page.
    const [first = picks[0]] = orderPortPicks(picks, page);
    return { from: first ?? { deviceId: mode.start.deviceId }, force };
  }
  if (mode.tool !== "select" || !mode.rewire?.lift) return null;
  const { linkId, end } = mode.rewire.lift;
  const link = page.links.find(({ id }) => id === linkId);
  const from = end === "from" ? link?.to : link?.from;
  return from ? { from, force, movedLinkId: linkId } : null;
}

/** All jacks on the page where the wire in hand could end, by the rules that then decide. */
export function fittingJacks(
  { from, force, movedLinkId }: WireInHand,
  page: PageGeometry,
  context: SchematicLayoutContext,
): (PortPick & { at: Point })[] {
  const fromDev = context.allDevices.find(({ id }) => id === from.deviceId);
  if (!fromDev) return [];
  const allLinks = context.allLinks.filter(({ id }) => id !== movedLinkId);
  const keys = usedPortKeys(context, movedLinkId);
  const starts = fromDev.ports.filter(({ id }) => !from.portId || id === from.portId);
  const fits = (toDev: SchematicDevice, toPort: DevicePort, toSide: Side) =>
    starts.some((fromPort) => {
      const wire = { fromDev, fromPort, fromSide: from.side, toDev, toPort, toSide };
      const fit = force || portsCanConnect(fromPort, toPort, context.standards);
      return fit && isCandidateFree(wire, { allLinks }, keys);
    });

  const others = page.devices.filter((device) => !isSameDevice(device, fromDev));
  return others.flatMap((device) =>
    device.ports.flatMap((port) => {
      const sides = portSides(device, port.id, page).filter((side) => fits(device, port, side));
      return sides.map((side) => {
        const pick = { deviceId: device.id, portId: port.id, side };
        return { ...pick, at: portAnchor(device, pick, page) };
      });
    }),
  );
}
