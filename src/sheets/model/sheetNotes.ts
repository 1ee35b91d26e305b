import { type Box, boxesOverlap, isInsideBox } from "../../foundations/model/geometry/boxes";
import { nextViewportSlot } from "../../foundations/model/paper/freeSlots";
import {
  type FrameSize,
  hasCropInsets,
  isFrameSide,
} from "../../foundations/model/paper/viewports";
import type { Id, Point, Scene, SheetPage, SheetViewport } from "../../foundations/model/scene";
import { titleBlockOnPaper } from "../../titleblocks/model/paperAreas";
import { sheetAlignBoxes } from "./alignPage";
import { sheetPaperInches } from "./sheetBook";
import { areasForDrawings, boxOfArea, nearestPlace, roomsForFrames } from "./viewports/paperRooms";
import { viewportFrame } from "./viewports/viewportViewModel";

/** What a sheet tells of things on it that paper would not show as they are meant. */

/** Inches: less than anybody sees on paper */
const UNSEEN = 0.01;

export const offPaperText = "Runs off the sheet";

/** Whether a part of the box would be missing on paper. */
export function runsOffPaper({ x, y, w, h }: Box, { width, height }: FrameSize): boolean {
  return Math.max(-x, -y, x + w - width, y + h - height) > UNSEEN;
}

/** Whether a drawing or a table of the page would be cut. */
export function isCutOnPaper(scene: Scene, page: SheetPage): boolean {
  if (!scene.sheet) return false;
  const paper = sheetPaperInches(scene.sheet);
  const listed = new Set([...page.viewports, ...page.tables].map(({ id }) => id));
  return sheetAlignBoxes(scene, page).some((box) => listed.has(box.id) && runsOffPaper(box, paper));
}

/**
 * What frames have come to cover, by viewport. A frame without a size of its own grows with its
 * drawing, whoever edits that. One that lies all within another was put there.
 */
export function coveredByFrames(scene: Scene, page: SheetPage): ReadonlyMap<Id, string> {
  const covered = new Map<Id, string>();
  const { sheet } = scene;
  if (!sheet) return covered;
  const { block } = titleBlockOnPaper(sheet.titleBlock, sheetPaperInches(sheet));
  const frames = page.viewports.map((viewport) => {
    return {
      viewport,
      box: viewportFrame(scene, viewport).visible,
      grows: growsWithDrawing(viewport),
    };
  });
  frames.forEach(({ viewport, box, grows }, i) => {
    if (!grows) return;
    // Of two that grow, the later one moves.
    const isOnOther = frames.some(
      (other, j) => i !== j && (j < i || !other.grows) && cutsInto(box, other.box),
    );
    if (block && overlap(box, boxOfArea(block))) covered.set(viewport.id, "Covers the title block");
    else if (isOnOther) covered.set(viewport.id, "Covers another drawing");
  });
  return covered;
}

function growsWithDrawing({ frameWidth, frameHeight, cropInsets }: SheetViewport): boolean {
  return !(isFrameSide(frameWidth) && isFrameSide(frameHeight)) && !hasCropInsets(cropInsets);
}

/** Frames side by side may share their border line. */
const BORDER = 0.05;

function overlap(a: Box, b: Box): boolean {
  const inner = { x: a.x + BORDER, y: a.y + BORDER, w: a.w - 2 * BORDER, h: a.h - 2 * BORDER };
  return boxesOverlap(inner, b);
}

function cutsInto(a: Box, b: Box): boolean {
  return overlap(a, b) && !isInsideBox(a, b) && !isInsideBox(b, a);
}

/** Where a frame with such a note goes: near its place, or where that is taken, to a free one. */
export function clearPlace(scene: Scene, page: SheetPage, viewport: SheetViewport): Point {
  const { visible } = viewportFrame(scene, viewport);
  const others = sheetAlignBoxes(scene, page).filter(({ id }) => id !== viewport.id);
  const near = nearestPlace(roomsForFrames(scene), visible);
  const isTaken = others.some((other) => cutsInto({ ...visible, ...near }, other));
  const size = { width: visible.w, height: visible.h };
  const { x, y } = isTaken
    ? nextViewportSlot({ areas: areasForDrawings(scene), size, taken: others })
    : near;
  return { x: viewport.x - visible.x + x, y: viewport.y - visible.y + y };
}
