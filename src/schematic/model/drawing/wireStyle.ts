import { highlightColor } from "../../../foundations/model/drawing/primitiveStyles";
import type { Point, SchematicLink, SchematicStandards } from "../../../foundations/model/scene";
import { cableMediaOf, fiberLineStyle } from "../../../signals/model/standards/connectorLookups";
import { lineStyleOf, signalDashArray } from "../../../signals/model/standards/signalLookups";
import { outwardSign } from "../geometry/jackSides";
import type { LinkEndPorts } from "../wires/wireEnds";
import type { WireLayout } from "./wireLayout";
import { pointAlongPath } from "./wirePaths";

/** The stroke of a wire, as attributes of its path. */
export interface WireStyle {
  stroke: string;
  strokeWidth: number;
  /** Missing for a solid line. */
  dash?: string;
  linecap: "round" | "butt";
}

/** Of wires, their stubs and their samples, before the weight of their signal */
export const wireWidth = 1.75;
const SELECTED_WIDTH = 2.75;

interface WireLook {
  standards: SchematicStandards;
  selected?: boolean;
  /** The jacks at both ends: fibre is drawn in a way of its own, whatever runs through it. */
  endPorts?: LinkEndPorts;
}

export function wireStyle(
  link: SchematicLink,
  { standards, selected = false, endPorts }: WireLook,
): WireStyle {
  const look = lineStyleOf(link, standards);
  const isFiber = endPorts && cableMediaOf([endPorts.from, endPorts.to]) === "fiber";
  const lineStyle = isFiber ? fiberLineStyle : look.lineStyle;
  const strokeWidth = (selected ? SELECTED_WIDTH : wireWidth) * look.lineWeight;
  const dash = signalDashArray(lineStyle, strokeWidth)?.join(" ");
  return {
    stroke: selected ? highlightColor : look.color,
    strokeWidth,
    ...(dash ? { dash } : {}),
    linecap: lineStyle === "solid" ? "round" : "butt",
  };
}

/** Where a wire between jacks that do not fit shows its "F". */
export function forceBadgePosition(layout: WireLayout): Point | null {
  if (layout.link.forced !== true) return null;
  if (layout.mode === "tag") {
    const { x, y } = layout.fromTagAnchor;
    return { x: x + outwardSign(layout.fromSide) * 32, y: y - 16 };
  }
  const place = pointAlongPath(layout.points, 0.18);
  return place && { x: place.point.x + 9 * place.normal.x, y: place.point.y + 9 * place.normal.y };
}
