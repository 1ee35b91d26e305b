import { rgbToHex } from "../../../foundations/model/editing/colors";
import {
  applyMatrix2x3,
  type Matrix2x3,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import type { VectorStyle } from "../../../foundations/model/scene";
import { boxCorners, type ContentBox } from "../pdf/pdfBoxes";
import { vectorBlends } from "../pdf/pdfVector";
import { type ClipArea, clipToPath } from "./pdfClips";
import { numberOr, readMatrix, readNumbers } from "./pdfPageSource";
import { noText, type TextState, textOperations, type WrittenText } from "./pdfTextState";

/** What the operations of a page set before they paint. Lengths count user space units. */
export interface GraphicsState extends TextState {
  /** From user space to vector units. */
  matrix: Matrix2x3;
  /** That of the page or form around, from which patterns count */
  formMatrix: Matrix2x3;
  /** "#rrggbb" or "transparent" */
  stroke: string;
  fill: string;
  /** What fills in place of the colour: the reader's description of a pattern or gradient. */
  pattern: readonly unknown[] | null;
  lineWidth: number;
  cap: VectorStyle["cap"];
  join: VectorStyle["join"];
  dash: readonly number[];
  strokeAlpha: number;
  fillAlpha: number;
  blend: VectorStyle["blend"];
  /** How much a mask leaves of what is painted, and what the next one would */
  maskAlpha: number;
  nextMaskAlpha: number;
  /** Of the groups round all that is painted now */
  groupAlpha: number;
  groupBlend: VectorStyle["blend"];
  clip: ClipArea;
  textMode: number;
  /** Texts that were clipped to: what is painted next shows through their letters only. */
  letters: LetterClip | null;
}

interface LetterClip {
  texts: readonly WrittenText[];
  /** The clip follows their outlines, and not only the box round them. */
  isExact: boolean;
}

export const transparent = "transparent";

/** What a page, a comment and the tile of a pattern begin with */
export const plainInk = {
  ...{ stroke: "#000000", fill: "#000000", pattern: null },
  ...{ strokeAlpha: 1, fillAlpha: 1, blend: undefined },
  ...{ lineWidth: 1, cap: "butt" as const, join: "miter" as const, dash: [] },
};

/** Far more than real pages nest; a page of nothing but "save" must not fill the memory. */
const MOST_SAVED = 10_000;

export class GraphicsStack {
  state: GraphicsState;
  private saved: GraphicsState[] = [];

  constructor(
    private readonly matrix: Matrix2x3,
    private readonly page: ContentBox,
  ) {
    this.state = this.firstState();
  }

  private firstState(): GraphicsState {
    const { matrix, page } = this;
    return {
      ...noText,
      ...plainInk,
      matrix,
      formMatrix: matrix,
      ...{ maskAlpha: 1, nextMaskAlpha: 1, groupAlpha: 1, groupBlend: undefined },
      clip: { box: page, shapes: [] },
      textMode: 0,
      letters: null,
    };
  }

  /** What stands on the page, such as a comment, knows nothing of the page's own drawing. */
  startAnew(): void {
    this.saved = [];
    this.state = this.firstState();
  }

  save(): void {
    if (this.saved.length >= MOST_SAVED) return;
    this.saved.push(this.state);
    this.state = { ...this.state };
  }

  restore(): void {
    this.state = this.saved.pop() ?? this.state;
  }

  transform(matrix: unknown): void {
    const read = readMatrix(matrix);
    if (read) this.state.matrix = multiplyMatrix2x3(this.state.matrix, read);
  }

  /** All that follows is seen through what is set now. */
  beginGroup(): void {
    const { state } = this;
    state.groupAlpha *= state.fillAlpha * state.maskAlpha;
    state.groupBlend = state.blend ?? state.groupBlend;
    state.blend = undefined;
    [state.fillAlpha, state.strokeAlpha, state.maskAlpha] = [1, 1, 1];
  }

  /** Clips to the box that a form or group brings with it, which may be turned. */
  clipToForm(edges: unknown, matrix = this.state.matrix): void {
    const numbers = readNumbers(edges, 4);
    if (!numbers) return;
    const [minX = 0, minY = 0, maxX = 0, maxY = 0] = numbers;
    const [start, ...others] = boxCorners({ minX, minY, maxX, maxY }).map((corner) =>
      applyMatrix2x3(matrix, corner.x, corner.y),
    );
    if (!start) return;
    const segments = others.map(({ x, y }) => [x, y] as const);
    this.state.clip = clipToPath(this.state.clip, [{ ...start, segments, closed: true }], false);
  }
}

type Arguments = readonly unknown[];

/** The operations that do nothing but set a value. */
export const stateOperations: Record<string, (state: GraphicsState, args: Arguments) => void> = {
  ...textOperations,
  setLineWidth(state, [width]) {
    state.lineWidth = numberOr(width, 0);
  },
  setLineCap(state, [cap]) {
    state.cap = lineCaps[numberOr(cap, 0)];
  },
  setLineJoin(state, [join]) {
    state.join = lineJoins[numberOr(join, 0)];
  },
  setDash(state, [dash]) {
    state.dash = numberList(dash);
  },
  setGState(state, [parameters]) {
    for (const parameter of Array.isArray(parameters) ? parameters : []) {
      if (Array.isArray(parameter)) setParameter(state, parameter);
    }
  },
  setTextRenderingMode(state, [mode]) {
    state.textMode = numberOr(mode, 0);
  },
  setStrokeRGBColor(state, args) {
    state.stroke = rgbColor(args);
  },
  setStrokeGray(state, [gray]) {
    state.stroke = grayColor(gray);
  },
  setStrokeCMYKColor(state, args) {
    state.stroke = cmykColor(args);
  },
  setStrokeTransparent(state) {
    state.stroke = transparent;
  },
  setFillRGBColor: (state, args) => setFill(state, rgbColor(args)),
  setFillGray: (state, [gray]) => setFill(state, grayColor(gray)),
  setFillCMYKColor: (state, args) => setFill(state, cmykColor(args)),
  setFillTransparent: (state) => setFill(state, transparent),
  setFillColorN(state, pattern) {
    state.pattern = pattern;
  },
};

function setFill(state: GraphicsState, color: string): void {
  state.fill = color;
  state.pattern = null;
}

/** By their numbers in the file; round ones are the drawing's own. */
const lineCaps: readonly VectorStyle["cap"][] = ["butt", undefined, "square"];
const lineJoins: readonly VectorStyle["join"][] = ["miter", undefined, "bevel"];

function setParameter(state: GraphicsState, [key, value]: Arguments): void {
  if (key === "LW") state.lineWidth = numberOr(value, 0);
  else if (key === "LC") state.cap = lineCaps[numberOr(value, 0)];
  else if (key === "LJ") state.join = lineJoins[numberOr(value, 0)];
  else if (key === "D" && Array.isArray(value)) state.dash = numberList(value[0]);
  else if (key === "CA") state.strokeAlpha = numberOr(value, 1);
  else if (key === "ca") state.fillAlpha = numberOr(value, 1);
  else if (key === "BM") state.blend = vectorBlends.find((blend) => blend === value);
  else if (key === "SMask") state.maskAlpha = value ? state.nextMaskAlpha : 1;
}

function numberList(value: unknown): number[] {
  return Array.isArray(value) ? value.map((entry) => numberOr(entry, 0)) : [];
}

// ── Colours ──────────────────────────────────────────────────────────────────

/** The reader gives a colour text or three channels. */
export function rgbColor([first, green, blue]: Arguments): string {
  if (typeof first !== "string") {
    return rgbToHex({ r: numberOr(first, 0), g: numberOr(green, 0), b: numberOr(blue, 0) });
  }
  const color = first.toLowerCase();
  return /^#[0-9a-f]{6}$/.test(color) ? color : "#000000";
}

function grayColor(gray: unknown): string {
  const value = numberOr(gray, 0);
  const channel = value <= 1 ? value * 255 : value;
  return rgbToHex({ r: channel, g: channel, b: channel });
}

function cmykColor(inks: Arguments): string {
  const [c = 0, m = 0, y = 0, k = 0] = inks.map((ink) => {
    const value = numberOr(ink, 0);
    return value > 1 ? value / 255 : value;
  });
  const light = (ink: number) => 255 * (1 - ink) * (1 - k);
  return rgbToHex({ r: light(c), g: light(m), b: light(y) });
}
