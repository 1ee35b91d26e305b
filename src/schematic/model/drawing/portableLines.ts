import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import type { Point, SchematicLink } from "../../../foundations/model/scene";
import { placedEnd } from "../geometry/jackSides";
import type { PageGeometry } from "../geometry/pageGeometry";
import { isPortableCable } from "../wires/portableCables";
import { flagStubRoute } from "./flags/flagLayout";
import { keepWhileEqual } from "./steadyRecords";

/** From its jack to its free end; the same record until that changes. */
export interface PortableLine {
  link: SchematicLink;
  points: readonly Point[];
}

/** They go round devices alone: a wire that would run on one makes way for it. */
export const portableLines = oncePerRecord((page: PageGeometry): readonly PortableLine[] =>
  page.links.filter(isPortableCable).flatMap((link) => {
    const device = page.blocks.get(link.from.deviceId)?.device;
    if (!device || !link.freeAt) return [];
    const { anchor, side } = placedEnd(device, link.from, page);
    const points = flagStubRoute({ anchor, flagPoint: link.freeAt, side }, page);
    return steadyLine(link, { link, points });
  }),
);

const steadyLine = keepWhileEqual<PortableLine>();
