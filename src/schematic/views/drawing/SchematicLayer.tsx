/*
 * Draws a schematic page as SVG pieces whose order decides what covers what: items under the
 * wires, lines, flags, portable cables, labels, then the remaining items. The shapes of the wires
 * are worked out once from the page, its routes and the label placement, and the wire pieces and
 * labels read that one result. An id with a block on the page becomes a device, and any other id
 * goes to the caller's `renderMark`. The labels can also be drawn on their own, limited to an area
 * and with a selection or a lifted wire.
 */
import { Fragment, memo, type ReactNode, useCallback, useMemo } from "react";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { Id } from "../../../foundations/model/scene";
import { deviceLook } from "../../model/drawing/deviceLook";
import { type DrawnWires, drawnWires } from "../../model/drawing/drawnWires";
import { type PlacedLabels, placedLabels } from "../../model/drawing/labelPlaces";
import { portableId } from "../../model/drawing/pieceIds";
import type { SchematicViewModel } from "../../model/drawing/viewportSchematic";
import { wireStyle } from "../../model/drawing/wireStyle";
import type { PageGeometry } from "../../model/geometry/pageGeometry";
import { isPortableCable } from "../../model/wires/portableCables";
import { SchematicDeviceBlock } from "./SchematicDeviceBlock";
import { TagFlag, TagFlagLabel } from "./TagFlag";
import { flagsReaching, WireGroups } from "./WireGroups";
import {
  drawnWireStyle,
  ForceConnectBadge,
  PortableCable,
  WireLabels,
  WireStroke,
} from "./wireParts";

interface SchematicLayerProps {
  view: Pick<SchematicViewModel, "page" | "routed" | "cableLabelPlacement">;
  /** Jacks that are wired on other pages, by device. */
  takenPorts?: ReadonlyMap<Id, ReadonlySet<Id>>;
  /** Devices and markup from the bottom up; without it the devices lie over the wires. */
  order?: { underWires: readonly Id[]; overWires: readonly Id[] };
  renderMark?: (id: Id) => ReactNode;
}

/** A whole page that only shows, as on a sheet. */
export const SchematicLayer = memo(function SchematicLayer({
  view: { page, routed, cableLabelPlacement },
  takenPorts,
  order,
  renderMark,
}: SchematicLayerProps) {
  const { standards } = page;
  // Depends on the three parts rather than on `view`, so a new view object with the same parts
  // does not cost a new drawing of the wires.
  const wires = useMemo(
    () => drawnWires(page, routed, cableLabelPlacement),
    [page, routed, cableLabelPlacement],
  );
  const drawItem = (id: Id) => {
    const block = page.blocks.get(id);
    // Not a device of this page, so the caller draws it; without `renderMark` the place stays
    // empty. The fragment carries the key that the list needs.
    if (!block) return <Fragment key={id}>{renderMark?.(id)}</Fragment>;
    return (
      <SchematicDeviceBlock
        key={id}
        look={deviceLook(block, page)}
        x={block.x}
        y={block.y}
        standards={standards}
        takenPortIds={takenPorts?.get(id)}
      />
    );
  };
  const { underWires = [], overWires = [] } = order ?? {};
  const ordered = new Set([...underWires, ...overWires]);
  // Devices that `order` leaves out are still drawn, on top of everything else. Without an order
  // that is all of them.
  const others = page.devices.map(({ id }) => id).filter((id) => !ordered.has(id));
  return (
    <>
      {underWires.map(drawItem)}
      {wires.lines.map(({ layout, path, hops }) => (
        <WireStroke
          key={layout.link.id}
          d={path}
          hops={hops}
          style={drawnWireStyle({ layout, standards })}
        />
      ))}
      {wires.flags.map((flag) => (
        <TagFlag key={`${flag.link.id}:${flag.end}`} {...{ flag, wires, standards }} />
      ))}
      {page.links.filter(isPortableCable).map((link) => (
        <PortableCable
          key={link.id}
          link={link}
          d={wires.paths.get(portableId(link.id))}
          points={wires.routes.get(portableId(link.id))}
          color={wireStyle(link, { standards }).stroke}
        />
      ))}
      <CableLabels {...{ page, wires }} />
      {overWires.map(drawItem)}
      {others.map(drawItem)}
    </>
  );
});

/**
 * One shared set as the default: a new one on each render would change `drawLabels` every time and
 * defeat its `useCallback`.
 */
const nothing: ReadonlySet<Id> = new Set();

/** The labels of all wires, over the wires and below the devices. */
export function CableLabels({
  page,
  wires,
  selected = nothing,
  area,
  liftedId,
}: {
  page: PageGeometry;
  wires: DrawnWires;
  /** Where labels are needed; everywhere without it. */
  area?: Box | null;
  selected?: ReadonlySet<Id>;
  /** A wire with an end at the pointer: where it ran, its label would hang in the air. */
  liftedId?: Id;
}) {
  const { standards } = page;
  const placed = useMemo(() => placedLabels(page, wires), [page, wires]);
  // Filtered after the memo, so that lifting a wire does not place all labels again.
  const labels = placed.filter(({ layout }) => layout.link.id !== liftedId);
  // A flag shared by several cables stays while one of them is lifted, since it still names the
  // others. Only a flag whose single member is the lifted wire goes.
  const flags = flagsReaching(area, wires.flags).filter(
    ({ members }) => members.length > 1 || members[0]?.link.id !== liftedId,
  );
  const drawLabels = useCallback(
    (labels: PlacedLabels) => (
      <WireLabels
        key={labels.layout.link.id}
        {...{ labels, standards }}
        selected={selected.has(labels.layout.link.id)}
      />
    ),
    [standards, selected],
  );
  // The labels let the pointer through. The badges of forced wires stand outside that group, and
  // neither `area` nor `liftedId` leaves any of them out.
  return (
    <>
      <g data-schematic-layer="labels" pointerEvents="none">
        <WireGroups items={labels} draw={drawLabels} area={area} />
        {flags.map((flag) => (
          <TagFlagLabel
            key={`${flag.link.id}:${flag.end}`}
            {...{ flag, standards }}
            selected={flag.members.some(({ link }) => selected.has(link.id))}
          />
        ))}
      </g>
      {wires.routed
        .filter(({ link }) => link.forced)
        .map((layout) => (
          <ForceConnectBadge key={layout.link.id} layout={layout} />
        ))}
    </>
  );
}
