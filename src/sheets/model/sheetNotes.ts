import {
  boundsBox,
  boxesOverlap,
  growBox,
  isInsideBox,
} from "../../foundations/model/geometry/boxes";
import { hasCropInsets } from "../../foundations/model/paper/viewports";
import type { Scene, SheetPage, SheetViewport } from "../../foundations/model/scene";
import { type ItemBox, sheetItemBoxes } from "./itemBoxes";
import { sheetVersions } from "./sheetPages";
import { areasForDrawings, paperOf } from "./viewports/paperRooms";
import { shownDevices } from "./viewports/shownDevices";
import { isDrawingGone } from "./viewports/versionPins";
import { viewportContent, viewportScale } from "./viewports/viewportContent";
import { viewportFrame } from "./viewports/viewportViewModel";

/**
 * What a sheet tells of things on it that paper would not show as they are meant. The screen shows
 * these notes, and an export names the sheets that have some.
 */
export interface SheetNote {
  problem: "gone" | "missing" | "outside" | "covered";
  text: string;
  item: ItemBox;
}

type Problem = Omit<SheetNote, "item">;

/** One for each thing at most */
export function sheetNotes(scene: Scene, page: SheetPage): SheetNote[] {
  const items = sheetItemBoxes(scene, page);
  return items.flatMap((item, i) => {
    const viewport = page.viewports.find(({ id }) => id === item.id);
    const problem =
      (viewport && problemOfDrawing(scene, page, viewport)) ??
      problemOfPlace(scene, item, items.slice(0, i));
    return problem ? [{ ...problem, item }] : [];
  });
}

// ── What a frame shows ───────────────────────────────────────────────────────

function problemOfDrawing(scene: Scene, page: SheetPage, viewport: SheetViewport): Problem | null {
  if (isDrawingGone(scene, viewport)) return { problem: "gone", text: "Drawing deleted" };
  const missing = sheetVersions.isLatest(page) ? devicesOutside(scene, viewport) : 0;
  if (missing === 0) return null;
  const devices = missing === 1 ? "1 device doesn’t fit" : `${missing} devices don’t fit`;
  // A frame that is as wide as its marker has no other layout.
  const text = viewport.planWallTagId ? devices : `${devices}: see “Reset layout”`;
  return { problem: "missing", text };
}

/** Inches of paper: less than anybody sees */
const UNSEEN = 0.01;

/** How many devices a frame cuts or leaves out that is there for the whole drawing. */
function devicesOutside(scene: Scene, viewport: SheetViewport): number {
  // A crop chooses a part of it.
  if (!viewport.wholeDrawing || hasCropInsets(viewport.cropInsets)) return 0;
  const content = viewportContent(scene, viewport);
  const { printedBounds } = viewportFrame(scene, viewport, content);
  const shown = growBox(boundsBox(printedBounds), UNSEEN * viewportScale(viewport));
  const devices = [...shownDevices(content).values()];
  return devices.filter((place) => !isInsideBox(boundsBox(place), shown)).length;
}

// ── Where things stand ───────────────────────────────────────────────────────

/** Inches of paper: frames side by side may share their border. */
const SHARED_EDGE = 0.05;

/** Drawings and tables have an area of their own, and stand beside each other. Markup goes anywhere. */
function problemOfPlace(scene: Scene, item: ItemBox, below: readonly ItemBox[]): Problem | null {
  const inner = growBox(item, -SHARED_EDGE);
  const isMark = item.kind === "mark";
  const { width, height } = paperOf(scene);
  const areas = isMark ? [[0, 0, width, height] as const] : areasForDrawings(scene);
  const hasRoom = areas.some(([x, y, right, top]) =>
    isInsideBox(inner, { x, y, w: right - x, h: top - y }),
  );
  if (!hasRoom) return { problem: "outside", text: "Leaves the drawing area" };
  const covered = below.find(
    (other) =>
      !isMark && other.kind !== "mark" && boxesOverlap(inner, other) && !isPutInto(item, other),
  );
  if (!covered) return null;
  const name = covered.kind === "table" ? "table" : "drawing";
  const article = covered.kind === item.kind ? "another" : "a";
  return { problem: "covered", text: `Overlaps ${article} ${name}` };
}

/** What lies all within a frame was put there. */
function isPutInto(a: ItemBox, b: ItemBox): boolean {
  const isWithin = (item: ItemBox, { frame }: ItemBox) => frame && isInsideBox(item, frame);
  return Boolean(isWithin(a, b) || isWithin(b, a));
}
