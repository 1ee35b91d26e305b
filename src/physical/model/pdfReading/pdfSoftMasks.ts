import { hexToRgb } from "../../../foundations/model/editing/colors";
import { boxArea, type ContentBox } from "../pdf/pdfBoxes";

/**
 * A drawing that only tells how much shows of another one: its light parts let it through. Lines
 * and areas have one opacity each, so what counts here is the mean of the mask.
 */
export class SoftMask {
  private area = 0;
  private light = 0;
  private readonly values = new Set<number>();

  /** The kind that looks at the opacity of the drawing takes no notice of its colours. */
  constructor(private readonly byOpacity: boolean) {}

  addArea(box: ContentBox, color: string, opacity: number): void {
    const { r, g, b } = hexToRgb(color) ?? { r: 255, g: 255, b: 255 };
    const lightness = this.byOpacity ? 1 : (0.3 * r + 0.59 * g + 0.11 * b) / 255;
    const value = lightness * opacity;
    this.area += boxArea(box);
    this.light += boxArea(box) * value;
    this.values.add(Math.round(value * 100));
  }

  /** Gradients and pictures are light here and dark there. */
  addUneven(box: ContentBox): void {
    this.addArea(box, "#ffffff", 0.25);
    this.addArea(box, "#ffffff", 0.75);
  }

  get opacity(): number {
    return this.area > 0 ? this.light / this.area : 1;
  }

  get isEven(): boolean {
    return this.values.size === 1;
  }
}
