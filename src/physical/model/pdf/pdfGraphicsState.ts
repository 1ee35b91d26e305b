import type { ContentBox } from "../../../foundations/model/canvas/navigation";
import { rgbToHex } from "../../../foundations/model/editing/colors";
import { type Matrix2x3, multiplyMatrix2x3 } from "../../../foundations/model/geometry/matrices";
import { mappedBox } from "./pdfBoxes";
import { type ClipArea, clipToBox } from "./pdfClips";
import { numberOr, readMatrix, readNumbers } from "./pdfPageSource";
import { noText, type TextState, textOperations } from "./pdfTextState";
import type { TextPiece } from "./pdfVector";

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
  dash: readonly number[];
  strokeAlpha: number;
  fillAlpha: number;
  /** Of the groups round all that is painted now */
  groupAlpha: number;
  clip: ClipArea;
  textMode: number;
  /** Texts that were clipped to: what is painted next shows through their letters only. */
  letters: LetterClip | null;
}

interface LetterClip {
  texts: readonly TextPiece[];
  isPainted: boolean;
}

export const transparent = "transparent";

/** Far more than real pages nest; a page of nothing but "save" must not fill the memory. */
const MOST_SAVED = 10_000;

export class GraphicsStack {
  state: GraphicsState;
  private readonly saved: GraphicsState[] = [];

  constructor(matrix: Matrix2x3, page: ContentBox) {
    this.state = {
      ...noText,
      matrix,
      formMatrix: matrix,
      stroke: "#000000",
      fill: "#000000",
      pattern: null,
      lineWidth: 1,
      dash: [],
      strokeAlpha: 1,
      fillAlpha: 1,
      groupAlpha: 1,
      clip: { box: page, shapes: [] },
      textMode: 0,
      letters: null,
    };
  }

  save(): void {
    if (this.saved.length < MOST_SAVED) this.saved.push({ ...this.state });
  }

  restore(): void {
    this.state = this.saved.pop() ?? this.state;
  }

  transform(matrix: unknown): void {
    const read = readMatrix(matrix);
    if (read) this.state.matrix = multiplyMatrix2x3(this.state.matrix, read);
  }

  /** Clips to the box that a form or group brings with it. */
  clipToForm(edges: unknown, matrix = this.state.matrix): void {
    const numbers = readNumbers(edges, 4);
    if (!numbers) return;
    const [minX = 0, minY = 0, maxX = 0, maxY = 0] = numbers;
    const box = mappedBox(matrix, { minX, minY, maxX, maxY });
    this.state.clip = clipToBox(this.state.clip, box);
  }
}

type Arguments = readonly unknown[];

/** The operations that do nothing but set a value. */
export const stateOperations: Record<string, (state: GraphicsState, args: Arguments) => void> = {
  ...textOperations,
  setLineWidth(state, [width]) {
    state.lineWidth = numberOr(width, 0);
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

function setParameter(state: GraphicsState, [key, value]: Arguments): void {
  if (key === "LW") state.lineWidth = numberOr(value, 0);
  else if (key === "D" && Array.isArray(value)) state.dash = numberList(value[0]);
  else if (key === "CA") state.strokeAlpha = numberOr(value, 1);
  else if (key === "ca") state.fillAlpha = numberOr(value, 1);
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
