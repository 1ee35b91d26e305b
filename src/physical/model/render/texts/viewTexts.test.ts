/*
 * Renders seeded random walls at three scales, as elevation and as section, and reports texts that
 * overlap each other or the body of a thing. `randomWall` fills a scene from the parts table,
 * `renderSceneView` turns it into shapes, and `hiddenTexts` and `missingHeights` turn those shapes
 * into fault strings, so an empty list is a pass. A last test places two boxes by hand and checks
 * on which side each height lands.
 */
import { expect, test } from "vitest";
import { drawnScene } from "../../../../../tests/fixtures/drawnScene";
import type { DrawPrimitive } from "../../../../foundations/model/drawing/drawPrimitives";
import { inkBoxes } from "../../../../foundations/model/drawing/inkBoxes";
import { type Box, boxesOverlap, growBox } from "../../../../foundations/model/geometry/boxes";
import type {
  ComponentKind,
  Scene,
  SceneComponent,
  SceneConnection,
} from "../../../../foundations/model/scene";
import { renderSceneView } from "../renderScene";

// ── Random walls ─────────────────────────────────────────────────────────────

interface Part {
  kind: ComponentKind;
  name: string;
  size: { w: number; h: number; d: number };
  /**
   * Heights of the centre, not of the lower edge: a rack 70 high at 35 stands on the floor.
   */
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
/**
 * Decides three things in `randomWall`: which side of the wall face a part sits on, whether it may
 * overlap a wide thing, and whether it can get a conduit.
 */
const inWall: readonly ComponentKind[] = ["gang", "outlet", "junction", "backbox"];

/** Numbers from 0 to 1 that are the same for the same seed */
function randomNumbers(seed: number): () => number {
  let state = Math.imul(seed, 2654435761) >>> 0;
  return () => {
    // `Math.imul` gives a signed number; `>>> 0` makes it unsigned, so the result stays at 0 or
    // above and below 1, and `pick` can't run past its list.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

/** As many things as have room for their names: a section shows all of them above each other. */
function randomWall(seed: number, view: "elevation" | "section", textScale: number): Scene {
  // Each call moves the sequence on, so adding, removing or reordering calls changes the walls of
  // all seeds.
  const random = randomNumbers(seed);
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)] as T;
  const [length, ceiling] = [120 + 360 * random(), 96 + 48 * random()];
  const textHeight = textScale / 8;
  // Divided by the text height once more in the loop, so an elevation's limit falls with its
  // square: 300 by 120 at 1:48 has texts 6 high, and 36000 / 6 / 70 / 6 stops it after 15 things.
  const room = view === "elevation" ? (length * ceiling) / textHeight / 70 : 0.35 * ceiling;
  const components: SceneComponent[] = [];
  const connections: SceneConnection[] = [];
  const taken: Box[] = [];
  // The 200 tries end the loop on a wall too crowded to reach its limit.
  for (let i = 0; i < 200 && components.length < Math.min(60, room / textHeight); i++) {
    const { kind, name, size, heights } = pick(parts);
    const x = (length - size.w) * (random() - 0.5);
    const z = pick(heights);
    const isInWall = inWall.includes(kind);
    const box = { x: x - size.w / 2 - 1, y: z - size.h / 2 - 1, w: size.w + 2, h: size.h + 2 };
    // Boxes in `taken` include their margin of 1 per side, so only displays (50) and racks (25)
    // exceed 20; a backbox has 16.25.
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

// ── What nobody could read ───────────────────────────────────────────────────

/** Names, heights and labels of conduits that lie on each other or on a thing */
function hiddenTexts(shapes: readonly DrawPrimitive[]): string[] {
  const things = shapes.filter(({ id }) => id.startsWith("comp-"));
  const texts = shapes.flatMap((shape) => {
    const isText = /^(lbl|conn-lbl|dim)-/.test(shape.id);
    // Only the last ink box of a shape is compared, and a shape without ink drops out.
    const ink = isText ? inkBoxes([shape], 6).at(-1) : undefined;
    // Shrunk a little, so that texts which merely touch are no fault.
    return ink ? [{ id: shape.id, box: growBox(ink, -0.01) }] : [];
  });
  return texts.flatMap(({ id, box }, i) => {
    const others = texts.slice(i + 1).filter((other) => boxesOverlap(box, other.box));
    // The text's own component is not left out: a name across its own body counts too.
    const hiding = things.filter((thing) => thing.kind === "rect" && boxesOverlap(box, thing));
    return [...others, ...hiding].map((other) => `${id} on ${other.id}`);
  });
}

/**
 * Without this check, a height that was never drawn would pass, as it overlaps nothing.
 */
function missingHeights(shapes: readonly DrawPrimitive[], { components }: Scene): string[] {
  const drawn = new Set(shapes.map(({ id }) => id));
  const measured = components.filter(({ kind }) => ["gang", "outlet", "junction"].includes(kind));
  return measured.flatMap(({ id }) => (drawn.has(`dim-${id}`) ? [] : `${id} has no height`));
}

test.each([48, 24, 12])("in 84 random walls at 1:%d, all texts can be read", (textScale) => {
  const faults: string[] = [];
  for (let seed = 1; seed <= 84; seed++) {
    const wall = randomWall(seed, "elevation", textScale);
    const { shapes } = renderSceneView(wall, "elevation", { textScale });
    const found = [...hiddenTexts(shapes), ...missingHeights(shapes, wall)];
    faults.push(...found.map((fault) => `${seed}: ${fault}`));
    // Heights are not counted here, since a section draws equal ones once.
    const side = randomWall(seed, "section", textScale);
    const section = renderSceneView(side, "section", { textScale }).shapes;
    faults.push(...hiddenTexts(section).map((fault) => `${seed}, section: ${fault}`));
  }
  expect(faults).toEqual([]);
});

test("of two close boxes, neither height is read as the other's", () => {
  const boxAt = (x: number, z: number): SceneComponent => {
    const placement = { type: "absolute", pos: { x, y: -1, z } } as const;
    return { id: `${z}`, kind: "gang", size: { w: 4, h: 4, d: 2 }, placement };
  };
  const scene = drawnScene("elevation", [boxAt(0, 25), boxAt(9, 24)]);
  const { shapes } = renderSceneView(scene, "elevation", { textScale: 48 });
  const placeOf = (id: string) => {
    const height = shapes.find((shape) => shape.id === id);
    // A missing height gives NaN, which fails both comparisons below.
    return height?.kind === "dimension" ? height.from.u : Number.NaN;
  };
  // The boxes span -2 to 2 and 7 to 11, so both heights must stay out of the gap between them.
  expect(placeOf("dim-25")).toBeLessThan(0);
  expect(placeOf("dim-24")).toBeGreaterThan(9);
});
