import { oncePerRecord } from "../../../../foundations/model/editing/keptValues";
import {
  type Box,
  boundsBox,
  boxAround,
  boxCentre,
  clampPointToBox,
  isPointInBox,
} from "../../../../foundations/model/geometry/boxes";
import {
  distance,
  rotateAboutPoint,
  vecAdd,
  vecSub,
} from "../../../../foundations/model/geometry/planeGeometry";
import type { Id, UvPoint } from "../../../../foundations/model/scene";
import { portRows } from "../../../../schematic/model/geometry/jackPositions";
import type { PageGeometry } from "../../../../schematic/model/geometry/pageGeometry";
import { shownDevices } from "../shownDevices";
import { viewportComponents, viewportContent, viewportScale } from "../viewportContent";
import { isStill, originOnPaper, ROUNDING, type ViewportOfScene } from "./editedViewports";

/** The devices of a drawing on paper, and how the marks go along that are about them. */

/** How far a point of a mark comes on paper */
export type PointMove = (point: UvPoint) => UvPoint;

interface PlacedDevice {
  id: Id;
  box: Box;
  /** Degrees; of a device on a plan */
  turn: number;
  /** The schematic that shows it */
  page?: PageGeometry;
}

/** A device where it was on paper */
interface DeviceOnPaper extends PlacedDevice {
  /** As it is there now; missing if it is gone */
  now?: PlacedDevice;
}

export function devicesOnPaper(now: ViewportOfScene, was: ViewportOfScene): DeviceOnPaper[] {
  const places = placesOnPaper(now);
  return [...placesOnPaper(was).values()].map((device) => {
    return { ...device, now: places.get(device.id) };
  });
}

/** What a mark was about */
export function devicesAt(was: ViewportOfScene, area: Box): Id[] {
  return devicesAbout(area, [...placesOnPaper(was).values()]).map(({ id }) => id);
}

/** Each mark of a sheet asks for them. */
const placesOnPaper = oncePerRecord((shown: ViewportOfScene): ReadonlyMap<Id, PlacedDevice> => {
  const { scene, viewport } = shown;
  const { u, v } = originOnPaper(shown);
  const scale = viewportScale(viewport);
  const content = viewportContent(scene, viewport);
  const page = content.kind === "schematic" ? content.model.page : undefined;
  const onPlan = viewport.view === "plan" ? viewportComponents(scene, viewport) : [];
  const turns = new Map(onPlan.map(({ id, rotationDeg = 0 }) => [id, rotationDeg]));
  return new Map(
    [...shownDevices(content)].map(([id, bounds]) => {
      const { x, y, w, h } = boundsBox(bounds);
      const box = { x: u + x / scale, y: v + y / scale, w: w / scale, h: h / scale };
      return [id, { id, box, turn: turns.get(id) ?? 0, page }];
    }),
  );
});

/** Also where only its jacks have come into other rows */
export function hasMoved(device: DeviceOnPaper): boolean {
  const { id, box, page, now } = device;
  if (!now) return false;
  const isElsewhere = !isStill({ u: now.box.x - box.x, v: now.box.y - box.y });
  const hasSameRows = page?.blocks.get(id)?.rowYs === now.page?.blocks.get(id)?.rowYs;
  return isElsewhere || !hasSameSize(box, now.box) || quarterTurns(device) !== 0 || !hasSameRows;
}

function quarterTurns({ turn, now }: DeviceOnPaper): number {
  return now ? Math.round((now.turn - turn) / 90) : 0;
}

const hasSameSize = (a: Box, b: Box) => isStill({ u: b.w - a.w, v: b.h - a.h });

// ── What a mark is about ─────────────────────────────────────────────────────

/** A cloud is about the devices in it, and an arrow about the one that it points at: in a rack, the panel. */
function devicesAbout<Device extends PlacedDevice>(
  area: Box,
  devices: readonly Device[],
): Device[] {
  const inside = devices.filter(({ box }) => isPointInBox(boxCentre(box), area));
  if (inside.length > 0) return inside;
  const spot = boxCentre(area);
  const near = devices.flatMap((device) => {
    const gap = distance(spot, clampPointToBox(spot, device.box));
    return gap < REACH_OF_ARROWS ? [{ gap, size: device.box.w * device.box.h, device }] : [];
  });
  near.sort((a, b) => a.gap - b.gap || a.size - b.size);
  return near.slice(0, 1).map(({ device }) => device);
}

/** Inches of paper: most end just before what they point at, by a few pixels of a large sheet on the screen. */
const REACH_OF_ARROWS = 0.35;

// ── How it goes along ────────────────────────────────────────────────────────

/** As a part of the room that several devices take: beyond it, one of them has left the others. */
const MOST_SPREAD = 0.5;

/** Null where they are gone, or didn't stay together. */
export function moveWithDevices(
  area: Box,
  devices: readonly DeviceOnPaper[],
  known: readonly Id[],
): PointMove | null {
  const stillThere = devicesAbout(
    area,
    devices.filter(({ id }) => known.includes(id)),
  );
  const about = stillThere.length > 0 ? stillThere : devicesAbout(area, devices);
  const [first, ...others] = about;
  const places = about.flatMap(({ now }) => now?.box ?? []);
  if (!first || places.length < about.length) return null;
  const [from, to] = [boxAround(about.map(({ box }) => box)), boxAround(places)];
  // Neighbours may move by different lengths, as where jacks are hidden above them.
  const areTogether = (["w", "h"] as const).every((side) => {
    const growths = about.map(({ box, now }) => Math.abs((now?.box[side] ?? 0) - box[side]));
    const most = growths.reduce((sum, growth) => sum + growth, ROUNDING);
    return Math.abs(to[side] - from[side]) < Math.max(most, MOST_SPREAD * from[side]);
  });
  if (!areTogether) return null;
  const turns = quarterTurns(first);
  return moveWithBox({
    ...{ from, to },
    turns: others.every((other) => quarterTurns(other) === turns) ? turns : 0,
    heights: others.length === 0 ? jackHeights(first, boxCentre(area)) : [],
  });
}

interface BoxMove {
  from: Box;
  to: Box;
  /** Quarters */
  turns: number;
  heights: readonly MovedHeight[];
}

/** From the foot of a device, as a part of its height */
type MovedHeight = [was: number, now: number];

/**
 * A mark is about the same part of a device that has got another size or stands turned now. What lies
 * beside the device keeps its distance: a cloud goes round it as before.
 */
function moveWithBox({ from, to, turns, heights }: BoxMove): PointMove {
  const move = { u: to.x - from.x, v: to.y - from.y };
  const hasSameHeights = heights.every(([was, now]) => Math.abs(now - was) < ROUNDING);
  if (turns === 0 && hasSameSize(from, to) && hasSameHeights) return () => move;
  const turned = ({ u, v }: UvPoint) => rotateAboutPoint(u, v, 0, 0, 90 * turns);
  return (point) => {
    const held = clampPointToBox(point, from);
    const [across, up] = [(held.u - from.x) / (from.w || 1), (held.v - from.y) / (from.h || 1)];
    const part = turned({ u: across - 0.5, v: movedHeight(up, heights) - 0.5 });
    const place = vecAdd(boxCentre(to), { u: part.u * to.w, v: part.v * to.h });
    return vecSub(vecAdd(place, turned(vecSub(point, held))), point);
  };
}

/** Between two jacks, and above and below all of them, in proportion */
function movedHeight(height: number, heights: readonly MovedHeight[]): number {
  const [low, lowNow] = heights.findLast(([was]) => was < height) ?? [0, 0];
  const [high, highNow] = heights.find(([was]) => was >= height) ?? [1, 1];
  return lowNow + ((height - low) / (high - low)) * (highNow - lowNow);
}

/** Of the jacks that the device has shown, and still shows, in the half where a spot lies; from below */
function jackHeights(device: DeviceOnPaper, spot: UvPoint): MovedHeight[] {
  const half = spot.u < boxCentre(device.box).u ? "left" : "right";
  const present = device.now && heightsOfJacks(device.now, half);
  const heights = [...heightsOfJacks(device, half)].flatMap(([jack, was]): MovedHeight[] => {
    const now = present?.get(jack);
    return now === undefined ? [] : [[was, now]];
  });
  return heights.sort(([a], [b]) => a - b);
}

function heightsOfJacks({ id, page }: PlacedDevice, half: "left" | "right"): Map<Id, number> {
  const block = page?.blocks.get(id);
  if (!page || !block) return new Map();
  const rows = portRows(block.device, page.productOverrides);
  const jacks = rows.flatMap((row) => row.span ?? row[half] ?? []);
  return new Map(jacks.map((jack) => [jack.id, 1 - (block.rowYs.get(jack.id) ?? 0) / block.h]));
}
