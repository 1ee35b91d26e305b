import { clamp } from "../../foundations/model/geometry/clamp";
import type { Band, Rect4, TitleBlockTemplate } from "../../foundations/model/scene";

const templateMinScale = 0.6;
/** A template is never enlarged: its texts have the size that they were drawn in. */
const templateMaxScale = 1;
/** Inches between the border of a template and the edge of the paper */
const templateMinBorderMargin = 0.25;

/**
 * Lays a template onto paper of another size than it was drawn for. What lies before a stretch band
 * stays with the lower edge and what lies behind it with the upper one, both in their shape; the
 * band takes up the difference.
 *
 *   template  │ fixed │~~ band ~~│ fixed │
 *   paper     │ fixed │~~~~~~~~ band ~~~~~~~~│ fixed │
 */
export class TemplateStretchMap {
  /** Of everything that doesn't stretch. */
  readonly scale: number;
  /** Where the border, or the whole template without one, lies on the paper. */
  readonly frame: Rect4;
  /** The same on the template. */
  readonly src: Rect4;
  readonly band: Readonly<{ x: Band; y: Band }>;

  constructor(
    template: Pick<TitleBlockTemplate, "designPaper" | "border" | "stretch">,
    width: number,
    height: number,
  ) {
    const { designPaper: design, border, stretch } = template;
    this.src = border?.rect ?? [0, 0, design.width, design.height];
    this.band = stretch;

    const [left, bottom, right, top] = this.src;
    const ratio = Math.min(width, height) / Math.min(design.width, design.height);
    const scale = clamp(ratio, templateMinScale, templateMaxScale);
    const margin = (drawn: number) =>
      border ? Math.max(templateMinBorderMargin, drawn * scale) : drawn * scale;
    this.frame = [
      margin(left),
      margin(bottom),
      width - margin(design.width - right),
      height - margin(design.height - top),
    ];
    this.scale = Math.min(
      scale,
      fittingScale(right - left, stretch.x, this.frame[2] - this.frame[0]),
      fittingScale(top - bottom, stretch.y, this.frame[3] - this.frame[1]),
    );
  }

  x(value: number): number {
    return this.along(value, this.band.x, {
      drawn: [this.src[0], this.src[2]],
      laid: [this.frame[0], this.frame[2]],
    });
  }

  y(value: number): number {
    return this.along(value, this.band.y, {
      drawn: [this.src[1], this.src[3]],
      laid: [this.frame[1], this.frame[3]],
    });
  }

  rect([left, bottom, right, top]: Rect4): Rect4 {
    return [this.x(left), this.y(bottom), this.x(right), this.y(top)];
  }

  /** One axis: `drawn` is the template's extent, `laid` the one it gets on the paper. */
  private along(
    value: number,
    [from, to]: Band,
    { drawn: [low, high], laid: [start, end] }: { drawn: Band; laid: Band },
  ): number {
    if (value <= from) return start + (value - low) * this.scale;
    if (value >= to) return end - (high - value) * this.scale;
    const bandStart = start + (from - low) * this.scale;
    const bandEnd = end - (high - to) * this.scale;
    return bandStart + ((value - from) / (to - from)) * (bandEnd - bandStart);
  }
}

/** Small paper shrinks the template further, until its fixed parts fit. */
function fittingScale(length: number, [from, to]: Band, room: number): number {
  const fixed = length - (to - from);
  return fixed > 0 ? room / fixed : Number.POSITIVE_INFINITY;
}
