import type { Id, Point } from "../../../../foundations/model/scene";
import { type Area, TOLERANCE } from "../areas";
import { laneWidth } from "../crowdedGaps";
import { simplifyPolyline } from "../wireRouter";
import type { LaneRun, RunEnd, UprightRun } from "./laneOrder";

/** The x and y of all points of a route, in turn: lists of numbers are quick to read and copy. */
export type Coordinates = readonly number[];

export function coordinatesOf(points: readonly Point[]): Coordinates {
  return simplifyPolyline(points).flatMap(({ x, y }) => [x, y]);
}

export function pointsOf(route: Coordinates): Point[] {
  const points: Point[] = [];
  for (let i = 0; i < route.length; i += 2) {
    points.push({ x: route[i] as number, y: route[i + 1] as number });
  }
  return points;
}

/** What moves: the x of upright runs (0), or the y of level ones (1). */
export type Axis = 0 | 1;

/** Of a route; it changes when others come or go before it. */
export interface PlaceInList {
  place: number;
}

export interface RouteRun extends UprightRun {
  /** The same record for all runs of a route. */
  inList: PlaceInList;
  /** The first and the last run can't leave their jacks. */
  isAtJack: boolean;
  top: RouteRunEnd;
  bottom: RouteRunEnd;
  /** The free page beside the run, as it was found last. */
  channel: Area | null;
  /** The run with its room there; see `withRoom`. */
  latest: MovableRun | null;
}

/** A run that may change its lane. */
export interface MovableRun extends LaneRun {
  inList: PlaceInList;
}

export interface RouteRunEnd extends RunEnd {
  /** How much of the run that follows has to remain. */
  kept: number;
}

interface RouteOfWire {
  wire: {
    key: Id;
    /** How long the first and the last run stay where there is room. */
    reach: number;
  };
  route: Coordinates;
  inList: PlaceInList;
}

/** The runs of a route that move along an axis. */
export function runsAcross({ wire, route, inList }: RouteOfWire, axis: Axis): RouteRun[] {
  const { key, reach } = wire;
  const runs: RouteRun[] = [];
  const lastIndex = route.length / 2 - 2;
  for (let index = 0; index <= lastIndex; index++) {
    const i = 2 * index;
    const x = route[i + axis] as number;
    const startY = route[i + 1 - axis] as number;
    const endY = route[i + 3 - axis] as number;
    if (Math.abs((route[i + 2 + axis] as number) - x) > TOLERANCE) continue;
    if (Math.abs(endY - startY) <= TOLERANCE) continue;

    const before = index === 0 ? x : (route[i - 2 + axis] as number);
    const after = index === lastIndex ? x : (route[i + 4 + axis] as number);
    const keptBefore = index === 1 ? reach : laneWidth;
    const keptAfter = index === lastIndex - 1 ? reach : laneWidth;
    const start = { y: startY, turn: signOf(before - x), far: before, kept: keptBefore };
    const end = { y: endY, turn: signOf(after - x), far: after, kept: keptAfter };
    const [top, bottom] = startY < endY ? [start, end] : [end, start];
    const isAtJack = index === 0 || index === lastIndex;
    runs.push({ key, inList, index, isAtJack, x, top, bottom, channel: null, latest: null });
  }
  return runs;
}

export function signOf(value: number): number {
  return Math.abs(value) <= TOLERANCE ? 0 : Math.sign(value);
}
