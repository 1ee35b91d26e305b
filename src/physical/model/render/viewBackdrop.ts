import type {
  DrawPrimitive,
  LabelPrimitive,
  PolylinePrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { Scene, SectionCut, UvBounds, UvPoint, Wall } from "../../../foundations/model/scene";
import { labelTextWidth } from "../../../foundations/model/text/textSizes";
import { boxInView, sceneProjection } from "../components/viewAxes";
import type { SceneBox } from "../solver/boxGeometry";
import { keepDrawings } from "./keptDrawings";
import { type CutExtent, emptyBounds, extendBounds, type Range } from "./viewExtents";

/** What the components stand on and in: wall, finished floor and ceiling, and the section cut. */
export interface Backdrop {
  /** Behind all components */
  shapes: readonly DrawPrimitive[];
  /** In front of them: the lines of floor and ceiling */
  levels: readonly DrawPrimitive[];
  reach: UvBounds;
}

interface WallLook {
  thickness: number;
  label: string;
  style: "solid" | "thinDashed";
}

const wallLooks: Readonly<Record<Wall["type"], WallLook>> = {
  stud: { thickness: 4.5, label: "STUD WALL", style: "thinDashed" },
  cmu: { thickness: 7.625, label: "CMU WALL", style: "solid" },
};

export function wallThickness({ type }: Wall): number {
  return wallLooks[type].thickness;
}

/** The wall from above, over the whole stretch that has something on it. */
export function planWall(scene: Scene, wall: Wall, boxes: readonly SceneBox[]): Backdrop {
  const projection = sceneProjection(scene, "plan");
  const { thickness, label } = wallLooks[wall.type];
  const left = boxes.reduce((min, box) => Math.min(min, box.min.x - 12), -48);
  const right = boxes.reduce((max, box) => Math.max(max, box.max.x + 12), 48);
  const front = boxes.reduce((max, box) => Math.max(max, box.max.y + 12), 24);
  const at = (x: number, y: number) => projection.project({ x, y, z: 0 });
  const corners = { min: { x: left, y: -thickness, z: 0 }, max: { x: right, y: 0, z: 0 } };
  const rect = boxInView(corners, projection);

  const reach = emptyBounds();
  extendBounds(reach, { u: rect.x, v: rect.y });
  extendBounds(reach, { u: rect.x + rect.w, v: front });
  const face = line("wall-face", [at(left, 0), at(right, 0)], "#64748b");
  return {
    shapes: [
      ...wallShapes(wall, rect),
      { ...face, layer: "WALL" },
      wallLabel(label, at(right - 2, -thickness / 2)),
    ],
    levels: [],
    reach,
  };
}

/** The wall cut through, with its kind written beside its top. */
export function sectionWall(wall: Wall, height: number, textHeight: number): Backdrop {
  const { thickness, label } = wallLooks[wall.type];
  const corner = { u: -thickness, v: height };
  // Above the witness line of the ceiling, also with the high texts of a small scale
  const leaderEnd = { u: corner.u - 3, v: height + Math.max(3, textHeight / 2) };
  const labelWidth = labelTextWidth(label, textHeight);

  const reach = emptyBounds();
  extendBounds(reach, { u: -thickness - 4 - labelWidth, v: height + Math.max(8, textHeight) });
  extendBounds(reach, { u: 1, v: 0 });
  return {
    shapes: [
      ...wallShapes(wall, { x: -thickness, y: 0, w: thickness, h: height }),
      line("wall-lead", [corner, leaderEnd], WALL_TEXT_COLOR),
      { ...wallLabel(label, { u: -thickness - 4, v: leaderEnd.v }), heightIn: textHeight },
    ],
    levels: [],
    reach,
  };
}

/** The ceiling of a section, from the wall to a little beyond its name and everything in front of it. */
export function sectionCeiling(
  height: number,
  boxes: readonly SceneBox[],
  textHeight: number,
): Backdrop {
  const nameWidth = labelTextWidth(ceilingLevel.text, textHeight);
  const end = boxes.reduce((max, box) => Math.max(max, box.max.y), Math.max(24, nameWidth)) + 6;
  const reach = emptyBounds();
  extendBounds(reach, { u: 0, v: height });
  extendBounds(reach, { u: end, v: height + 1 });
  return { shapes: ceilingShapes(height, { min: 0, max: end }, textHeight), levels: [], reach };
}

/**
 * The wall from the front. Where its ends are not known, it ends a little before the floor line
 * does, but beyond everything on it.
 */
export function elevationWall(
  wall: Wall,
  { min, max, isMarked, height }: Range & { isMarked: boolean; height: number },
): readonly DrawPrimitive[] {
  const length = max - min;
  const margin = isMarked ? 0 : Math.max(4, Math.min(8, 0.03 * length));
  return wallShapes(wall, { x: min + margin, y: 0, w: length - 2 * margin, h: height });
}

/** A floor or ceiling line, with its name under its right end or where else that shall end */
interface LevelRun extends Range {
  textEnd?: number;
}

export function floorShapes(run: LevelRun, textHeight: number): readonly DrawPrimitive[] {
  return levelLine(floorLevel, { run, v: 0, textHeight });
}

export function ceilingShapes(
  height: number,
  run: LevelRun,
  textHeight: number,
): readonly DrawPrimitive[] {
  return levelLine(ceilingLevel, { run, v: height, textHeight });
}

const keepCutMarks = keepDrawings<SectionCut, Pick<Backdrop, "shapes" | "reach">>();

/** Where an elevation shows what its section shows; drawn on screen only. */
export function sectionCutMarks(
  cut: SectionCut,
  { x, min, max }: CutExtent,
  top: number,
): Pick<Backdrop, "shapes" | "reach"> {
  return keepCutMarks(cut, { key: "marks", inputs: [x, min, max, top] }, () => {
    const reach = emptyBounds();
    for (const u of [min, max, x]) extendBounds(reach, { u, v: top + 6 });
    return { shapes: [cutSide("cut-left", min, top), cutSide("cut-right", max, top)], reach };
  });
}

function cutSide(id: string, u: number, top: number): PolylinePrimitive {
  const ends = [
    { u, v: -2 },
    { u, v: top },
  ];
  return { ...line(id, ends, CUT_COLOR), layer: "SECTION", style: "dashed" };
}

export const sectionCutMarkIds: ReadonlySet<string> = new Set(["cut-left", "cut-right"]);

// ── Shapes ───────────────────────────────────────────────────────────────────

const WALL_TEXT_COLOR = "#94a3b8";
const LEVEL_COLOR = "#111827";
const CUT_COLOR = "#7c3aed";

/** Steps of a drag change neither the wall nor the levels, which so stay the same records. */
const keepShapes = keepValues<readonly DrawPrimitive[]>();

function wallShapes({ type }: Wall, { x, y, w, h }: Box): readonly DrawPrimitive[] {
  const look = wallLooks[type];
  return keepShapes(look, { key: [x, y, w, h].join(" ") }, () => [
    {
      kind: "rect",
      id: "wall",
      layer: "WALL",
      style: look.style,
      stroke: "#cbd5e1",
      fill: "#f1f5f9",
      ...{ x, y, w, h },
    },
  ]);
}

function wallLabel(text: string, at: UvPoint): LabelPrimitive {
  const look = { layer: "TEXT", color: WALL_TEXT_COLOR, anchor: "end" } as const;
  return { kind: "label", id: "wall-lbl", ...look, text, at };
}

function line(id: string, points: UvPoint[], stroke: string): PolylinePrimitive {
  return { kind: "polyline", id, layer: "TEXT", points, style: "solid", stroke };
}

interface Level {
  id: string;
  text: string;
  /** From the line down to the text, as a share of the text's height */
  gap: number;
}

const floorLevel: Level = { id: "floor", text: "FINISHED FLOOR", gap: 0.4 };
const ceilingLevel: Level = { id: "ceiling", text: "CEILING", gap: 0.6 };

const keepLevels = keepValues<readonly DrawPrimitive[]>();

function levelLine(
  level: Level,
  { run, v, textHeight }: { run: LevelRun; v: number; textHeight: number },
): readonly DrawPrimitive[] {
  const { id, text, gap } = level;
  const { min, max, textEnd = max } = run;
  const key = [min, max, textEnd, v, textHeight].join(" ");
  return keepLevels(level, { key }, () => [
    {
      ...line(
        `${id}-line`,
        [
          { u: min, v },
          { u: max, v },
        ],
        LEVEL_COLOR,
      ),
      layer: "DIMENSION",
    },
    {
      kind: "label",
      id: `${id}-lbl`,
      layer: "TEXT",
      text,
      at: { u: textEnd - 2, v: v - (gap + 0.5) * textHeight },
      heightIn: textHeight,
      anchor: "end",
      color: LEVEL_COLOR,
    },
  ]);
}
