import { describe, expect, test } from "vitest";
import { drawnScene } from "../../../../../tests/fixtures/drawnScene";
import type { DrawPrimitive } from "../../../../foundations/model/drawing/drawPrimitives";
import { inkBoxes } from "../../../../foundations/model/drawing/inkBoxes";
import {
  type Box,
  boxesOverlap,
  growBox,
  isPointInBox,
} from "../../../../foundations/model/geometry/boxes";
import {
  distanceToSegment,
  segmentCrossesBox,
  segmentsCross,
} from "../../../../foundations/model/geometry/planeGeometry";
import type {
  ComponentKind,
  Scene,
  SceneComponent,
  SceneConnection,
  UvPoint,
} from "../../../../foundations/model/scene";
import { formatWholeInches } from "../../../../foundations/model/text/lengths";
import { renderSceneView } from "../renderScene";

// ── Random walls ─────────────────────────────────────────────────────────────

interface Part {
  kind: ComponentKind;
  name: string;
  size: { w: number; h: number; d: number };
  heights: readonly number[];
}

const parts: readonly Part[] = [
  { kind: "gang", name: "WP", size: { w: 4, h: 4.5, d: 2.5 }, heights: [18, 49, 84] },
  { kind: "outlet", name: "Duplex", size: { w: 2.75, h: 4.5, d: 2.5 }, heights: [18, 48, 60] },
  { kind: "junction", name: "J", size: { w: 6, h: 6, d: 4 }, heights: [20, 84] },
  { kind: "backbox", name: "WB", size: { w: 14.25, h: 9, d: 3.9 }, heights: [60, 72] },
  { kind: "touchPanel", name: "TP", size: { w: 10, h: 7, d: 2 }, heights: [48] },
  { kind: "display", name: "TV", size: { w: 48, h: 27, d: 3 }, heights: [60, 66] },
  { kind: "generic", name: "Speaker", size: { w: 12, h: 20, d: 10 }, heights: [80] },
  { kind: "rack", name: "Rack", size: { w: 23, h: 70, d: 27 }, heights: [35] },
];
const inWall: readonly ComponentKind[] = ["gang", "outlet", "junction", "backbox"];

/** Numbers from 0 to 1 that are the same for the same seed */
function randomNumbers(seed: number): () => number {
  let state = Math.imul(seed, 2654435761) >>> 0;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

/** As many things as have room for their names: a section shows all of them above each other. */
function randomWall(seed: number, view: "elevation" | "section", textScale: number): Scene {
  const random = randomNumbers(seed);
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)] as T;
  const [length, ceiling] = [120 + 360 * random(), 96 + 48 * random()];
  const textHeight = textScale / 8;
  const room = view === "elevation" ? (length * ceiling) / textHeight / 70 : 0.35 * ceiling;
  const components: SceneComponent[] = [];
  const connections: SceneConnection[] = [];
  const taken: Box[] = [];
  for (let i = 0; i < 200 && components.length < Math.min(60, room / textHeight); i++) {
    const { kind, name, size, heights } = pick(parts);
    const x = (length - size.w) * (random() - 0.5);
    const z = pick(heights);
    const isInWall = inWall.includes(kind);
    const box = { x: x - size.w / 2 - 1, y: z - size.h / 2 - 1, w: size.w + 2, h: size.h + 2 };
    const met = taken.filter((other) => boxesOverlap(box, other));
    // A box in the wall may lie behind a display or rack.
    if (met.length > (isInWall && met.every(({ w }) => w > 20) ? 1 : 0)) continue;
    taken.push(box);
    const id = `${name}-${i}`;
    const pos = { x, y: isInWall ? -size.d / 2 : size.d / 2, z };
    components.push({
      id,
      kind,
      label: id,
      size,
      placement: { type: "absolute", pos },
      ...(kind === "rack" && { rackSeries: "bgr", ruCount: 35 }),
      ...(kind === "backbox" && { hasPower: true }),
    });
    if (!isInWall || random() > 0.3) continue;
    const toPoint = { ...pos, z: ceiling };
    const from = { component: id, anchor: "top" } as const;
    connections.push({ id: `run-${id}`, kind: "conduit", from, toPoint, tradeSize: 1 });
  }
  return drawnScene(view, components, {
    wall: { type: "stud" },
    ceiling: { height: ceiling, showDim: random() < 0.5 },
    connections,
  });
}

// ── What a reader would take for something else ──────────────────────────────

interface Line {
  id: string;
  ends: [UvPoint, UvPoint];
}

function linesOf(shape: DrawPrimitive): Line[] {
  const chain = (points: readonly UvPoint[]) =>
    points.flatMap((to, i): Line[] => {
      const from = points[i - 1];
      return from ? [{ id: shape.id, ends: [from, to] }] : [];
    });
  if (shape.kind === "polyline") return chain(shape.points);
  if (shape.kind === "dimension") {
    const { from, to, witnessTo = to } = shape;
    return [...chain([from, to]), ...chain([witnessTo, { ...witnessTo, u: to.u }])];
  }
  if (shape.kind !== "rect" || shape.hitOnly || shape.layer === "RACK") return [];
  const { x, y, w, h } = shape;
  const corners = [
    { u: x, v: y },
    { u: x + w, v: y },
    { u: x + w, v: y + h },
    { u: x, v: y + h },
  ];
  return chain([...corners, { u: x, v: y }]);
}

function lies({ ends }: Line, { x, y, w, h }: Box): boolean {
  const [a, b] = ends;
  if (Math.max(a.u, b.u) < x || Math.min(a.u, b.u) > x + w) return false;
  const isWithin = ({ u, v }: UvPoint) => u > x && u < x + w && v > y && v < y + h;
  return ends.some(isWithin) || segmentCrossesBox(ends, { x, y, w, h });
}

function gapBetween(a: Box, b: Box): number {
  const across = Math.max(0, a.x - b.x - b.w, b.x - a.x - a.w);
  return Math.hypot(across, Math.max(0, a.y - b.y - b.h, b.y - a.y - a.h));
}

const isRackPart = ({ id }: DrawPrimitive) => /^rack/.test(id);
const isLeader = ({ id }: { id: string }) => /^(conn-)?lead-/.test(id);

function misreadTexts(shapes: readonly DrawPrimitive[]): string[] {
  const drawn = shapes.filter((shape) => !isRackPart(shape));
  const lines = drawn.flatMap(linesOf);
  const bodies = drawn.flatMap((shape, order) =>
    shape.kind === "rect" && shape.componentId ? [{ ...shape, order }] : [],
  );
  const texts = drawn.flatMap((shape, order) => {
    const ink = shape.kind === "label" || shape.kind === "dimension" ? inkBoxes([shape], 6) : [];
    const { x, y, w, h } = ink.at(-1) ?? { x: 0, y: 0, w: 0, h: 0 };
    const box = { x: x + 0.01, y: y + 0.01, w: w - 0.02, h: h - 0.02 };
    return ink.length > 0 ? [{ id: shape.id, owner: shape.owner?.id, order, ...box }] : [];
  });
  const faults: string[] = [];
  for (const [i, text] of texts.entries()) {
    const leader = text.id.replace("lbl-", "lead-");
    const others = texts.slice(i + 1).filter((other) => boxesOverlap(text, other));
    faults.push(...others.map(({ id }) => `${text.id} on text ${id}`));
    const crossing = lines.filter((line) => line.id !== leader && lies(line, text));
    faults.push(...crossing.map(({ id }) => `${text.id} on line ${id}`));
    const hiding = bodies.filter(
      (body) => boxesOverlap(text, body) && (body.layer === "RACK" || body.order > text.order),
    );
    faults.push(...hiding.map(({ id }) => `${text.id} under ${id}`));
    const own = bodies.find(({ componentId }) => componentId === text.owner);
    if (!own) continue;
    const line = lines.find(({ id }) => id === leader);
    if (line && !isPointInBox(line.ends[1], growBox(own, -0.1)))
      faults.push(`${leader} goes astray`);
    if (line) continue;
    const nearer = bodies.filter((body) => gapBetween(text, body) < gapBetween(text, own) - 0.02);
    faults.push(...nearer.map(({ id }) => `${text.id} nearer to ${id}`));
  }
  return faults;
}

/** Boxes that a reader would take for others, whose height a line tells; and those without a height */
function misreadHeights(shapes: readonly DrawPrimitive[]): string[] {
  const bodies = shapes.flatMap((shape) =>
    shape.kind === "rect" && shape.id.startsWith("comp-") ? shape : [],
  );
  const heights = shapes.flatMap((shape) => {
    if (shape.kind !== "dimension" || !shape.witnessTo) return [];
    const { from, to, witnessTo } = shape;
    return {
      id: shape.id,
      v: to.v,
      x: Math.min(from.u, witnessTo.u),
      end: Math.max(from.u, witnessTo.u),
    };
  });
  return bodies.flatMap(({ id, componentId = "", x, y, w, h }) => {
    const isAsHigh = (v: number) => [y, y + h / 2, y + h].some((own) => Math.abs(own - v) < 0.5);
    const crossing = heights.filter(
      (line) => line.v > y && line.v < y + h && line.x < x && line.end > x + w && !isAsHigh(line.v),
    );
    const faults = crossing.map((line) => `${line.id} through ${id}`);
    const middle = y + h / 2;
    const isMeasured = /^(WP|Duplex|J)-/.test(componentId);
    const name = shapes.find((shape) => shape.id === `lbl-${componentId}`);
    const isTold =
      heights.some((line) => line.v === middle && line.x <= x + w && line.end >= x) ||
      (name?.kind === "label" && name.text.includes(formatWholeInches(middle)));
    return isMeasured && !isTold ? [...faults, `${id} has no height`] : faults;
  });
}

/** Where two leaders touch at a text, either of them might be that text's own. */
function mistakenLeaders(shapes: readonly DrawPrimitive[], textHeight: number): string[] {
  const leaders = shapes.filter(isLeader).flatMap(linesOf);
  const touches = ({ ends: [start] }: Line, { ends: [from, to] }: Line) =>
    distanceToSegment(start, from, to) < textHeight / 8;
  return leaders.flatMap((a, i) =>
    leaders.slice(i + 1).flatMap((b) => {
      if (segmentsCross(a.ends, b.ends)) return `${a.id} crosses ${b.id}`;
      return touches(a, b) || touches(b, a) ? `${a.id} touches ${b.id}` : [];
    }),
  );
}

describe.each(["elevation", "section"] as const)("in 84 random walls, an %s", (view) => {
  test.each([48, 24, 12])("leaves no doubt at 1:%d what a text belongs to", (textScale) => {
    const faults: string[] = [];
    for (let seed = 1; seed <= 84; seed++) {
      const { shapes } = renderSceneView(randomWall(seed, view, textScale), view, { textScale });
      const found = [
        ...misreadTexts(shapes),
        ...mistakenLeaders(shapes, textScale / 8),
        ...misreadHeights(shapes),
      ];
      faults.push(...found.map((fault) => `${seed}: ${fault}`));
    }
    expect(faults).toEqual([]);
  });
});
