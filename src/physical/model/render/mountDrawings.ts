/*
 * Draws a display mount as rectangles and lines for the elevation or the section. A part id
 * selects the kind of drawing, kind and view select a list of parts, and mountShapes scales those
 * parts from shares of the box to drawing positions. The order within a list matters, because
 * later parts cover earlier ones.
 */
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { Id, PhysicalView } from "../../../foundations/model/scene";
import { type BoxShare, partOfBox, pointInBox } from "./rackDrawings";

type MountDrawing = "tilt" | "articulating";

/**
 * A part that is missing here gets no drawing of its own, just like a component without a part id.
 */
const drawingByPart = new Map<Id, MountDrawing>([
  ["chief-as3ld", "articulating"],
  ["chief-xtm1u", "tilt"],
  ["chief-ltm1u", "tilt"],
  ["chief-mtm1u", "tilt"],
  ["chief-lsm1u", "tilt"],
]);

/** Nothing for mounts that are drawn as a plain box. */
export function mountDrawingKind(partId: Id | undefined): MountDrawing | undefined {
  return partId === undefined ? undefined : drawingByPart.get(partId);
}

/**
 * The keys double as the kinds of rectangles in the part lists. None may be called "line", which
 * is how mountShapes tells a path from a rectangle.
 */
const fills = { plate: "#f8fafc", bracket: "#eef2f7", opening: "#ffffff" };

/** A part of a mount as shares of its box: a rectangle, or a line through some points. */
type MountPart =
  | [name: string, fill: keyof typeof fills, share: BoxShare]
  | [name: string, line: "line", points: [u: number, v: number][]];

/** In a section the wall is on the left. */
export function mountShapes(
  view: Exclude<PhysicalView, "plan">,
  box: Box,
  { drawing, componentId }: { drawing: MountDrawing; componentId: Id },
): DrawPrimitive[] {
  // Part names go into the shape ids, so they must differ within one list, or two shapes of a
  // component would share an id.
  return mountParts(view, box, drawing).map((part): DrawPrimitive => {
    const common = {
      id: `mount-${componentId}-${part[0]}`,
      layer: "MOUNT" as const,
      stroke: "#9ca3af",
      highlightId: componentId,
    };
    if (part[1] === "line") {
      const points = part[2].map((point) => pointInBox(box, point));
      return { kind: "polyline", ...common, style: "solid", points };
    }
    return {
      kind: "rect",
      ...common,
      ...partOfBox(box, part[2]),
      style: part[1] === "opening" ? "thinDashed" : "solid",
      fill: fills[part[1]],
      componentId,
    };
  });
}

function mountParts(view: "elevation" | "section", box: Box, drawing: MountDrawing): MountPart[] {
  // Whatever is not "tilt" is drawn as articulating, so a further kind needs a branch of its own
  // here. Only the front of the tilt mount depends on the size of the box.
  if (drawing === "tilt") return view === "elevation" ? tiltMountFront(box) : tiltMountSide;
  return view === "elevation" ? articulatingMountFront : articulatingMountSide;
}

/** Brackets and openings keep their size in inches on large mounts. */
function tiltMountFront(box: Box): MountPart[] {
  // Treats anything under an inch as an inch, which keeps a box without width from dividing by
  // zero.
  const width = Math.max(box.w, 1);
  // 1.5 inches as a share of the width, but at most 6 percent. A width of 50 gives 0.03, which is
  // 1.5 inches; a width of 20 stays at 0.06, which is 1.2 inches.
  const bracket = Math.min(0.06, 1.5 / width);
  const left = 0.15;
  // Mirrors the left bracket: with a share of 0.03 it starts at 0.82 and ends at 0.85, leaving
  // 0.15 free on both sides.
  const right = 0.85 - bracket;
  const slotWidth = Math.min(0.018, 0.35 / width);
  const slotHeight = Math.min(0.04, 0.6 / Math.max(box.h, 1));
  const slots = Array.from({ length: 8 }, (_, i): MountPart[] => {
    // Slot centres run from 0.1 to 0.9 in seven equal steps; half the slot's width is taken off to
    // get its left edge.
    const x = 0.1 + (i * 0.8) / 7 - slotWidth / 2;
    return [
      [`slot-t-${i}`, "opening", [x, 0.27, slotWidth, slotHeight]],
      [`slot-b-${i}`, "opening", [x, 0.67, slotWidth, slotHeight]],
    ];
  });
  // Half as wide as the bracket and set in by a quarter, so it sits in the middle. A bracket of
  // 0.04 gets a hole 0.02 wide that starts 0.01 from its edge.
  const hole = (name: string, side: number, y: number): MountPart => [
    name,
    "opening",
    [side + bracket / 4, y, bracket / 2, 0.4 * bracket],
  ];
  // From back to front: wall plate, slots, brackets, tilt plates, holes. Brackets placed before
  // the slots would show slots through them, and holes placed earlier would vanish.
  return [
    ["wp-bot", "plate", [0, 0.68, 1, 0.2]],
    ["wp-top", "plate", [0, 0.2, 1, 0.2]],
    ["wp-l", "plate", [0, 0.2, 0.05, 0.6]],
    ["wp-r", "plate", [0.95, 0.2, 0.05, 0.6]],
    ...slots.flat(),
    ["br-l", "bracket", [left, 0, bracket, 1]],
    ["br-r", "bracket", [right, 0, bracket, 1]],
    ["tilt-l", "plate", [left - 0.012, 0.38, bracket + 0.024, 0.2]],
    ["tilt-r", "plate", [right - 0.012, 0.38, bracket + 0.024, 0.2]],
    hole("hole-lt", left, 0.08),
    hole("hole-lb", left, 0.88 - 0.4 * bracket),
    hole("hole-rt", right, 0.08),
    hole("hole-rb", right, 0.88 - 0.4 * bracket),
  ];
}

/**
 * Shares run away from the wall: the plate takes the first 0.32, the hook the rest. The knuckle,
 * from 0.192 to 0.472, spans the joint and so comes after both.
 */
const tiltMountSide: MountPart[] = [
  ["plate", "plate", [0, 0.225, 0.32, 0.55]],
  ["rail-t", "bracket", [0, 0.676, 0.32, 0.09]],
  ["rail-b", "bracket", [0, 0.2745, 0.32, 0.09]],
  ["hook", "bracket", [0.32, 0, 0.68, 1]],
  ["knuckle", "plate", [0.192, 0.38, 0.28, 0.22]],
  [
    "hook-notch",
    "line",
    [
      [0.92, 0.92],
      [0.78, 0.78],
      [0.92, 0.72],
    ],
  ],
];

/** The plate for the display stands in front and covers the arms behind it. */
const articulatingMountFront: MountPart[] = [
  ["wall-plate", "plate", [0.325, 0.15, 0.35, 0.7]],
  [
    "arm-l",
    "line",
    [
      [0.365, 0.27],
      [0.08, 0.12],
      [0.08, 0.88],
      [0.365, 0.73],
    ],
  ],
  [
    "arm-r",
    "line",
    [
      [0.635, 0.27],
      [0.92, 0.12],
      [0.92, 0.88],
      [0.635, 0.73],
    ],
  ],
  ["iface", "bracket", [0.06, 0.08, 0.88, 0.84]],
];

/**
 * The arm is one open path that leaves the wall plate's edge at 0.22 and returns to it, so the
 * plate closes its outline. The last part covers the arm from 0.78 on and must stay behind it in
 * the list.
 */
const articulatingMountSide: MountPart[] = [
  ["wall-plate", "plate", [0, 0.12, 0.22, 0.76]],
  [
    "arm",
    "line",
    [
      [0.22, 0.2],
      [0.55, 0.35],
      [0.75, 0.5],
      [0.95, 0.65],
      [0.95, 0.78],
      [0.7, 0.58],
      [0.45, 0.42],
      [0.22, 0.28],
    ],
  ],
  ["iface", "bracket", [0.78, 0.06, 0.22, 0.88]],
];
