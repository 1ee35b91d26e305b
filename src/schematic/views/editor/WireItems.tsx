/*
 * Draws the wires, portable cables and flags of the page as SVG items and reports presses on them
 * through the shared canvas presses. Paths come ready from the drawn wires; only the wire whose
 * end is in hand is routed anew, toward the pointer. The wire and flag items are memoized because
 * a drag renders often: a wire relies on its line object staying the same, a flag on a comparison
 * of its own paths. Selected items also get handles that show or take drags.
 */
import { memo } from "react";
import type { Point, SchematicLink, SchematicStandards } from "../../../foundations/model/scene";
import type { DrawnWires } from "../../model/drawing/drawnWires";
import type { DrawnFlag } from "../../model/drawing/flags/flagGroups";
import { flagTurnRange, flagTurnSegment } from "../../model/drawing/flags/flagLayout";
import { branchId, portableId, stubId } from "../../model/drawing/pieceIds";
import type { WireLayout } from "../../model/drawing/wireLayout";
import { wireCornerRadius, wirePath } from "../../model/drawing/wirePaths";
import type { DrawnLine } from "../../model/drawing/wirePieces";
import { wireStyle } from "../../model/drawing/wireStyle";
import { handleWidth, wireHandles } from "../../model/editor/pressedWires";
import { adjustManualRoute, type RouteSegment } from "../../model/geometry/routePoints";
import type { EndName } from "../../model/wires/wireEnds";
import { LooseFlag, TagFlag } from "../drawing/TagFlag";
import {
  type DrawnWireProps,
  drawnWireStyle,
  PortableCable,
  WireStroke,
  wireHitWidth,
} from "../drawing/wireParts";
import type { CanvasPresses, LiftedEnd } from "./canvasContract";
import styles from "./EditorCanvas.module.css";

/** Wires, flags and cables that can be selected and dragged. */

interface LineWireProps extends Pick<DrawnWireProps, "standards"> {
  line: EditedLine;
  selected: boolean;
  presses: CanvasPresses;
}

/**
 * What is drawn of a line. The layout stays that of the wire at rest, even when path and hops
 * already follow a lifted end.
 */
export interface EditedLine extends Pick<DrawnLine, "layout" | "path" | "hops"> {
  /** Its end that is at the pointer. */
  lifted?: LiftedEnd;
}

/**
 * Memoized with the default comparison, so a wire is drawn again whenever its line object is a new
 * one, even with equal content.
 */
export const LineWireItem = memo(function LineWireItem(props: LineWireProps) {
  const { line, standards, selected, presses } = props;
  const { layout, path, hops, lifted } = line;
  const { link, combined } = layout;
  return (
    <g
      data-sch-item="link"
      data-link-id={link.id}
      data-selected={selected}
      data-combined-wire={combined?.id}
      data-rewire-preview={lifted?.end}
      onPointerDown={(press) => presses.onWire(link.id, press)}
    >
      <path className={styles.wireTarget} d={path} strokeWidth={wireHitWidth} />
      <WireStroke d={path} hops={hops} style={drawnWireStyle({ layout, standards, selected })} />
      {lifted && <LiftedLine from={endOf(layout, lifted.end)} to={lifted.at} />}
      {selected && <WireHandles layout={layout} />}
    </g>
  );
});

/** All lines of the page, those that lead a cable over the wires that join them. */
export function editedLines(wires: DrawnWires, lifted: LiftedEnd | null): EditedLine[] {
  // SVG paints later elements on top, so leads go last: lines A (lead), B and C come out as B, C,
  // A. A wire outside any combined cable is no lead and keeps its place among the first.
  const isLead = ({ layout: { link, combined } }: DrawnLine) => combined?.leadLinkId === link.id;
  const lines = [...wires.lines.filter((line) => !isLead(line)), ...wires.lines.filter(isLead)];
  if (!lifted) return lines;
  return lines.map((line) => {
    // Lines that aren't lifted are passed on as the same objects, so their memoized items skip the
    // steps of the drag.
    if (line.layout.link.id !== lifted.linkId) return line;
    const { line: path, hops } = liftedPath(line, lifted, wires);
    return { layout: line.layout, path, hops, lifted };
  });
}

/**
 * Moves one end of the route to the pointer and keeps the other where it was. The route needs at
 * least one point, since the cast hides a missing first or last one.
 */
function liftedPath({ points }: DrawnLine, { end, at }: LiftedEnd, { crossed }: DrawnWires) {
  const [from, to] = [points[0], points.at(-1)] as [Point, Point];
  const route =
    end === "from" ? adjustManualRoute(at, to, points) : adjustManualRoute(from, at, points);
  return wirePath(route, crossed, points);
}

/**
 * Uses the points at rest, so the line to the pointer starts at the jack that the end left.
 * Without points there is no end, and that line isn't drawn.
 */
function endOf({ points }: WireLayout, end: EndName): Point | undefined {
  return end === "from" ? points[0] : points.at(-1);
}

/** From the jack that a wire end leaves to the pointer. */
function LiftedLine({ from, to }: { from?: Point; to: Point }) {
  return (
    from && <line className={styles.previewLine} x1={from.x} y1={from.y} x2={to.x} y2={to.y} />
  );
}

/** They show where the runs of a selected wire can be dragged, and its ends to other jacks. */
function WireHandles({ layout }: { layout: WireLayout }) {
  // The handles have no press handler: a press rises to the group of the wire item, which passes
  // it to onWire. Runs are keyed by number and ends by name, so the keys can't collide.
  return wireHandles(layout).map((handle) => {
    const { kind, x0: x1, y0: y1, x1: x2, y1: y2 } = handle;
    const isRun = "segment" in handle;
    return (
      <g key={isRun ? handle.segment.index : handle.end}>
        {isRun && <path className={styles.runMark} d={betweenCorners(handle.segment)} />}
        <line
          className={styles.handle}
          data-runs={kind}
          strokeWidth={handleWidth}
          {...{ x1, y1, x2, y2 }}
        />
      </g>
    );
  });
}

/** Without the round corners at both ends of the run. */
function betweenCorners({ kind, x0, y0, x1, y1 }: RouteSegment): string {
  // A run is level or upright, so one of the two differences is 0: from (100, 40) to (160, 40) the
  // length is 60 + 0. The mark then goes from 100 plus the radius to 160 minus it. A run no longer
  // than two radii would have nothing left between its corners and gets an empty path. Coordinates
  // must ascend, as a negative length also ends here.
  const length = x1 - x0 + y1 - y0;
  if (length <= 2 * wireCornerRadius) return "";
  return kind === "h"
    ? `M ${x0 + wireCornerRadius} ${y0} H ${x1 - wireCornerRadius}`
    : `M ${x0} ${y0 + wireCornerRadius} V ${y1 - wireCornerRadius}`;
}

// ── Portable cables ──────────────────────────────────────────────────────────

interface PortableProps {
  link: SchematicLink;
  wires: DrawnWires;
  standards: SchematicStandards;
  selected: boolean;
  presses: CanvasPresses;
}

/**
 * Path and points are both looked up under the cable's own piece id, not the link id. A press on
 * the line and one on the free end are reported apart, as they lead to different gestures.
 */
export function PortableCableItem({ link, wires, standards, selected, presses }: PortableProps) {
  const id = portableId(link.id);
  return (
    <PortableCable
      {...{ link, selected }}
      d={wires.paths.get(id)}
      points={wires.routes.get(id)}
      color={wireStyle(link, { standards, selected }).stroke}
      onLinePress={(press) => presses.onWire(link.id, press)}
      onEndPress={(press) => presses.onFreeEnd(link.id, press)}
    />
  );
}

// ── Flags ────────────────────────────────────────────────────────────────────

interface FlagItemProps {
  flag: DrawnFlag;
  wires: DrawnWires;
  standards: SchematicStandards;
  selected: boolean;
  lifted: LiftedEnd | null;
  presses: CanvasPresses;
}

export const FlagItem = memo(function FlagItem(props: FlagItemProps) {
  const { flag, wires, standards, selected, lifted, presses } = props;
  // Both link and end must match, since a link can have a flag at either end. With nothing lifted
  // no member matches.
  const member = flag.members.find(
    ({ link, end }) => link.id === lifted?.linkId && end === lifted.end,
  );
  // The other wires of a combined flag keep it where it is.
  const isLifted = member !== undefined && flag.members.length === 1;
  return (
    <g
      data-sch-item="link"
      data-link-id={flag.link.id}
      data-selected={selected}
      data-rewire-preview={member?.end}
      onPointerDown={(press) => presses.onFlag(flag, press)}
    >
      {!isLifted && <TagFlag {...{ flag, wires, standards, selected }} />}
      {member && lifted && (
        <>
          <LiftedLine from={member.pin} to={lifted.at} />
          <LooseFlag at={lifted.at} side={flag.side} letter={flag.label} />
        </>
      )}
      {selected && !isLifted && <TurnHandle {...{ flag, presses }} />}
    </g>
  );
}, isSameFlag);

/** `wires` changes with every step of a drag: only the lines of the flag itself count. */
function isSameFlag(a: FlagItemProps, b: FlagItemProps): boolean {
  // The paths that make up this flag: its stub and one branch for each member. They are compared
  // as strings, so a new wires object with the same paths doesn't draw the flag again. Another
  // prop that affects the drawing has to be added to this comparison, or the flag would go stale.
  const pieces = [stubId(a.flag), ...a.flag.members.map(branchId)];
  return (
    a.flag === b.flag &&
    a.selected === b.selected &&
    a.lifted === b.lifted &&
    a.presses === b.presses &&
    a.standards === b.standards &&
    pieces.every((id) => a.wires.paths.get(id) === b.wires.paths.get(id))
  );
}

/**
 * Length in page units that the turn handle leaves free next to the flag.
 */
const FLAG_ROOM = 8;

/** The upright part of a moved flag's stub can be dragged sideways. */
function TurnHandle({ flag, presses }: Pick<FlagItemProps, "flag" | "presses">) {
  const { anchor, side, link, end, stubPoints } = flag;
  // Set only for a flag with a position of its own; without one there is no handle.
  const flagPoint = link[end]?.flagAt;
  const turn = flagTurnSegment(stubPoints, { anchor, flagPoint, side });
  if (!turn || !flagPoint || !flagTurnRange(anchor, flagPoint, side)) return null;
  // The flag itself stays free for presses: it is dragged too.
  const towardFlag = Math.sign(flagPoint.y - anchor.y);
  // The turn may run up or down, so its ends are sorted before one of them is shortened.
  const [top, bottom] = [Math.min(turn.y0, turn.y1), Math.max(turn.y0, turn.y1)];
  // Only the end toward the flag is cut. With the anchor at y = 100, the flag at 40 and a turn
  // from 40 to 100, the handle covers 48 to 100; with the flag below at 160 and a turn from 100 to
  // 160, it covers 100 to 152. At equal heights neither end is cut.
  const place = {
    x1: turn.x,
    x2: turn.x,
    y1: towardFlag < 0 ? Math.max(top, flagPoint.y + FLAG_ROOM) : top,
    y2: towardFlag > 0 ? Math.min(bottom, flagPoint.y - FLAG_ROOM) : bottom,
  };
  return (
    <g data-flag-turn-handle={end}>
      <line className={styles.runMark} {...place} />
      <line
        className={styles.handle}
        data-runs="v"
        strokeWidth={handleWidth}
        {...place}
        onPointerDown={(press) => presses.onFlagTurn(flag, press)}
      />
    </g>
  );
}
