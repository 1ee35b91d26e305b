import type { DrawPrimitive } from "../../foundations/model/drawing/drawPrimitives";
import { inkBoxes } from "../../foundations/model/drawing/inkBoxes";
import { type Box, boxAround, boxesTouch } from "../../foundations/model/geometry/boxes";
import { tagKeyEntries } from "../../foundations/model/markup/annotation";
import { drawAnnotation } from "../../foundations/model/markup/drawAnnotation";
import type {
  Id,
  Scene,
  SheetAnnotation,
  SheetPage,
  SheetTable,
  SheetTag,
  SheetViewport,
} from "../../foundations/model/scene";
import { titleBlockOnPaper } from "../../titleblocks/model/paperAreas";
import { splitSheetDrawOrder } from "./itemEdits";
import { paperRectToScreen, paperToScreen, type SheetTransform } from "./paperCanvas";
import { sheetPaperInches } from "./sheetBook";
import { type TableSource, tableSourceOf } from "./tables/tableContent";
import { sheetTableSize } from "./tables/tableLayout";
import { drawingInk } from "./viewports/drawingInk";
import { boxOfArea } from "./viewports/paperRooms";
import { titleRooms } from "./viewports/titleRooms";
import { viewportContent, viewportScale } from "./viewports/viewportContent";
import { viewportFill } from "./viewports/viewportStyle";
import {
  type DrawnTag,
  sheetTag,
  tagInk,
  tagPixelsPerInch,
  viewportTag,
} from "./viewports/viewportTags";
import { viewportFrame } from "./viewports/viewportViewModel";

/**
 * All that stands on a sheet, from the bottom up, as paper shows it. What covers what, what is cut
 * at the edge, and where there is room for something new: all follow from this one list. Places are
 * inches of paper with y up.
 */
export interface SheetPart {
  item: PartOwner;
  /** The room that it takes */
  box: Box;
  /** Hides what lies below it. */
  isOpaque?: true;
  /** Lines that may run across others, as those of markup do */
  isFree?: true;
  /** The line round a frame: it may meet that of another one. */
  isBorder?: true;
  /** The boxes of its lines and texts that reach into an area */
  inkIn(area: Box): readonly Box[];
}

export interface PartOwner {
  kind: "viewport" | "table" | "tag" | "note" | "titleBlock" | "border";
  /** Title block and border have none. */
  id: Id;
  /** Without the title under it */
  frame: Box;
}

export function sheetParts(scene: Scene, page: SheetPage): SheetPart[] {
  const { sheet } = scene;
  if (!sheet) return [];
  const { underChrome, overChrome } = splitSheetDrawOrder(page);
  const rooms = titleRooms(scene, page);
  const drawn = (id: Id): SheetPart[] => {
    const viewport = page.viewports.find((item) => item.id === id);
    if (viewport) return viewportParts(scene, viewport, rooms.get(id));
    const mark = page.annotations.find((item) => item.id === id);
    return mark ? markupParts(page, mark) : [];
  };
  const source = tableSourceOf(scene);
  return [
    ...underChrome.flatMap(drawn),
    ...page.tags.flatMap(tagPart),
    ...titleBlockParts(scene),
    ...page.tables.map((table) => tablePart(table, source)),
    ...overChrome.flatMap(drawn),
  ];
}

/** A part that is all lines and texts, known beforehand */
function inkPart(item: PartOwner, ink: readonly Box[], look: Partial<SheetPart> = {}): SheetPart[] {
  if (ink.length === 0) return [];
  const inkIn = (area: Box) => ink.filter((box) => boxesTouch(box, area));
  return [{ item, box: boxAround(ink), inkIn, ...look }];
}

// ── Viewports and tags ───────────────────────────────────────────────────────

function viewportParts(
  scene: Scene,
  viewport: SheetViewport,
  titleRoom: number | undefined,
): SheetPart[] {
  const content = viewportContent(scene, viewport);
  const { visible, printedBounds } = viewportFrame(scene, viewport, content);
  const item: PartOwner = { kind: "viewport", id: viewport.id, frame: visible };
  const scale = viewportScale(viewport);
  const toPaper = ({ x, y, w, h }: Box): Box => ({
    x: visible.x + (x - printedBounds.minU) / scale,
    y: visible.y + (y - printedBounds.minV) / scale,
    w: w / scale,
    h: h / scale,
  });
  const drawing: SheetPart = {
    item,
    box: visible,
    inkIn({ x, y, w, h }) {
      const minU = printedBounds.minU + (x - visible.x) * scale;
      const minV = printedBounds.minV + (y - visible.y) * scale;
      const area = { minU, minV, maxU: minU + w * scale, maxV: minV + h * scale };
      return drawingInk(scene, content, area).map(toPaper);
    },
    ...((viewportFill(viewport)?.alpha ?? 0) > HALF && { isOpaque: true }),
  };
  const tag = viewportTag(viewport, paperRectToScreen(tagSurface, visible), {
    ...{ pxPerInch: tagPixelsPerInch, titleRoom },
  });
  return [
    drawing,
    ...(viewport.showBorder === false ? [] : inkPart(item, sidesOf(visible), { isBorder: true })),
    ...(tag ? inkPart(item, tagBoxes(tag)) : []),
  ];
}

/** A fill that lets less than that through hides what lies below. */
const HALF = 0.5;

/** Tags are laid out on a surface with y down, whose corner is that of the paper. */
const tagSurface: SheetTransform = {
  ...{ originX: 0, originY: 0, sheetPxPerInch: tagPixelsPerInch },
  ...{ pageWidth: 0, pageHeight: 0 },
};

function tagBoxes(tag: DrawnTag): Box[] {
  return tagInk(tag).map(({ x, y, w, h }) => ({
    x: x / tagPixelsPerInch,
    y: -(y + h) / tagPixelsPerInch,
    w: w / tagPixelsPerInch,
    h: h / tagPixelsPerInch,
  }));
}

function tagPart(tag: SheetTag): SheetPart[] {
  const place = { pxPerInch: tagPixelsPerInch, isSelected: false };
  const ink = tagBoxes(sheetTag(tag, paperToScreen(tagSurface, tag), place));
  return inkPart({ kind: "tag", id: tag.id, frame: boxAround(ink) }, ink);
}

// ── Tables, markup and title block ───────────────────────────────────────────

function tablePart(table: SheetTable, source: TableSource): SheetPart {
  const { width: w, height: h } = sheetTableSize(table, source);
  const box = { x: table.x, y: table.y, w, h };
  const item: PartOwner = { kind: "table", id: table.id, frame: box };
  return { item, box, isOpaque: true, inkIn: () => [box] };
}

/** Texts of markup want to be read; its lines are drawn across whatever they are about. */
function markupParts(page: SheetPage, mark: SheetAnnotation): SheetPart[] {
  const legendEntries =
    mark.annotationType === "tagKey" ? tagKeyEntries(page.annotations, mark.tagKeyNotes) : null;
  const shapes = drawAnnotation({
    ...{ ...mark, ownerId: mark.id, view: "elevation", textScale: 1 },
    ...(legendEntries && { legendEntries }),
  });
  const isText = ({ kind }: DrawPrimitive) => kind === "label" || kind === "image";
  const texts = inkBoxes(shapes.filter(isText), MARKUP_RISE);
  const lines = inkBoxes(
    shapes.filter((shape) => !isText(shape)),
    MARKUP_RISE,
  );
  const frame = boxAround([...texts, ...lines]);
  const item: PartOwner = { kind: "note", id: mark.id, frame };
  return [...inkPart(item, lines, { isFree: true }), ...inkPart(item, texts)];
}

/** In inches of paper */
const MARKUP_RISE = 0.1;

/** The block itself, on white, and the line round the sheet */
function titleBlockParts({ sheet }: Scene): SheetPart[] {
  if (!sheet) return [];
  const paper = sheetPaperInches(sheet);
  const { block, frame } = titleBlockOnPaper(sheet.titleBlock, paper);
  if (!block) return [];
  const box = boxOfArea(block);
  const border = boxOfArea(frame);
  const hasBorder = border.x > 0 && border.w < paper.width;
  const own = { id: "", frame: box };
  return [
    { item: { kind: "titleBlock", ...own }, box, isOpaque: true, inkIn: () => [box] },
    ...(hasBorder ? inkPart({ kind: "border", ...own }, sidesOf(border), { isBorder: true }) : []),
  ];
}

function sidesOf({ x, y, w, h }: Box): Box[] {
  return [
    { x, y, w, h: 0 },
    { x, y: y + h, w, h: 0 },
    { x, y, w: 0, h },
    { x: x + w, y, w: 0, h },
  ];
}
