import type { FrameSize } from "../../foundations/model/paper/viewports";
import type { Rect4, SheetTitleBlock } from "../../foundations/model/scene";
import { TemplateStretchMap } from "./stretchMap";
import {
  stripTitleBlockHeight,
  titleBlockPlacement,
  titleBlockStyle,
  traditionalTitleBlock,
} from "./titleBlockDefaults";
import { validTemplateOf } from "./validateTemplate";

/** Narrower parts of the paper hold no drawing. */
const LEAST_ROOM = 0.5;

/**
 * The parts of the paper that the title block leaves to drawings. Beside a block in the corner there
 * are two: all that is left of it, and all above it.
 */
export function paperDrawingAreas(
  titleBlock: SheetTitleBlock | undefined,
  paper: FrameSize,
): readonly Rect4[] {
  const { block, frame } = titleBlockOnPaper(titleBlock, paper);
  if (!block) return [frame];
  const [left, bottom, right, top] = frame;
  const areas: Rect4[] = [
    [left, bottom, block[0], top],
    [left, block[3], right, top],
  ];
  const wideEnough = areas.filter((area) => {
    return area[2] - area[0] > LEAST_ROOM && area[3] - area[1] > LEAST_ROOM;
  });
  return wideEnough.length > 0 ? wideEnough : [frame];
}

/** What the title block covers, and the border inside which drawings stand. */
function titleBlockOnPaper(
  titleBlock: SheetTitleBlock | undefined,
  { width, height }: FrameSize,
): { block: Rect4 | null; frame: Rect4 } {
  const frame: Rect4 = [0, 0, width, height];
  if (!titleBlock || titleBlock.show === false) return { block: null, frame };
  const template = validTemplateOf(titleBlock);
  if (template) {
    const map = new TemplateStretchMap(template, width, height);
    return { block: map.rect(template.region.rect), frame: map.frame };
  }
  if (titleBlockStyle(titleBlock) === "traditional") {
    const { margin, ...size } = traditionalTitleBlock;
    const [right, bottom] = [width - margin, margin];
    return { block: [right - size.width, bottom, right, bottom + size.height], frame };
  }
  const strip = stripTitleBlockHeight(titleBlock);
  const isRight = titleBlockPlacement(titleBlock) === "right";
  return { block: isRight ? [width - strip, 0, width, height] : [0, 0, width, strip], frame };
}
