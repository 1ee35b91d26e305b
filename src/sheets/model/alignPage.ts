/*
 * Lines up the selected items of a sheet page by the boxes they take on paper. `sheetAlignMoves`
 * gathers a box for each item and lets the shared alignment work out how far each has to move,
 * without changing anything. `alignSheetPage` then adds these moves to the items' own positions
 * and writes them into the given scene, so it needs one that may be changed.
 */
import {
  type AlignCommand,
  type AlignItem,
  type AlignMove,
  alignKeyId,
  alignSelection,
} from "../../foundations/model/geometry/alignment";
import { alignedLeader } from "../../foundations/model/markup/drawnPaths";
import { sheetMarkup } from "../../foundations/model/markup/markupSurfaces";
import { croppedFrameRect } from "../../foundations/model/paper/viewports";
import type { Id, Scene, SheetPage, SheetViewport } from "../../foundations/model/scene";
import { mapSheetItems, setSheetItemPositions } from "./itemEdits";
import { sheetItems, sheetPageOrActive } from "./sheetPages";
import { tableSourceOf } from "./tables/tableContent";
import { sheetTableSize } from "./tables/tableLayout";
import { viewportFrameSize } from "./viewports/viewportContent";

interface AlignSheet {
  command: AlignCommand;
  /** In the order of selection. */
  selectedIds: readonly Id[];
  /** The item that the others are aligned to; the last selected one without it. */
  referenceId?: Id | null;
}

/** Aligns the items of a sheet page by their boxes on paper. False when nothing moved. */
export function alignSheetPage(
  scene: Scene,
  pageId: Id | null | undefined,
  request: AlignSheet,
): boolean {
  const book = scene.sheet;
  const page = sheetPageOrActive(book, pageId);
  if (!book || !page) return false;
  const moves = new Map(sheetAlignMoves(scene, page, request).map((move) => [move.id, move]));
  const positions = new Map(
    sheetItems(page).flatMap(({ id, x, y }) => {
      const move = moves.get(id);
      // A move is a difference, so it fits the item's own corner even where the aligned box is
      // only a part of it: x 7 with dx -6 gives 1. Items without a move are left out.
      return move ? [[id, { x: x + move.dx, y: y + move.dy }] as const] : [];
    }),
  );
  for (const mark of page.annotations) {
    const move = moves.get(mark.id);
    // Done before the new positions are written, so that the leader is worked out from where the
    // mark still stands.
    if (move) Object.assign(mark, alignedLeader(mark, move, sheetMarkup.onPlan));
  }
  return setSheetItemPositions(book, positions);
}

export function sheetAlignMoves(
  scene: Scene,
  page: SheetPage,
  { command, selectedIds, referenceId }: AlignSheet,
): AlignMove[] {
  const keyId = alignKeyId(selectedIds, referenceId);
  return alignSelection(sheetAlignBoxes(scene, page), selectedIds, {
    command,
    yDirection: "up",
    keyId,
  });
}

/** All that stands on the page, without the tags under viewports. */
function sheetAlignBoxes(scene: Scene, page: SheetPage): AlignItem[] {
  const source = tableSourceOf(scene);
  return mapSheetItems<AlignItem>(page, {
    annotations: ({ id, groupId, x, y, w, h }) => {
      // A negative width or height counts as 0.
      return { id, groupId, x, y, w: Math.max(0, w), h: Math.max(0, h) };
    },
    viewports: (viewport) => viewportAlignBox(scene, viewport),
    tags: ({ id, groupId, x, y, lineLength = 0 }) => {
      // A tag is aligned by its line alone: with no height, its top, middle and bottom are all at
      // y. Without a length it is a single point.
      return { id, groupId, x, y, w: Math.max(0, lineLength), h: 0 };
    },
    tables: (table) => {
      const { width, height } = sheetTableSize(table, source);
      return { id: table.id, groupId: table.groupId, x: table.x, y: table.y, w: width, h: height };
    },
  });
}

/** The part of the frame that the crop leaves. */
function viewportAlignBox(scene: Scene, viewport: SheetViewport): AlignItem {
  const { id, groupId, cropInsets } = viewport;
  const frame = viewportFrameSize(scene, viewport);
  const { x, y, width, height } = croppedFrameRect(frame.width, frame.height, cropInsets);
  // The cropped part is measured from the frame's corner, so the viewport's position is added: x 1
  // with 1 cropped at the left starts at 2.
  return { id, groupId, x: viewport.x + x, y: viewport.y + y, w: width, h: height };
}
