import type { Id, SheetViewport } from "../../foundations/model/scene";
import type { NewViewport } from "./newViewport";

/** A drawing that the user picks for a sheet: by a click, or by a drag to its place. */
export type PickedDrawing = Pick<NewViewport, "view" | "documentId" | "planWallTagId">;

/** What a drag from the palette to a sheet carries. */
export function pickedDrawingText({ view, documentId, planWallTagId }: PickedDrawing): string {
  return JSON.stringify({ view, sourceId: documentId, planWallTagId });
}

const views: ReadonlySet<unknown> = new Set<SheetViewport["view"]>([
  "plan",
  "elevation",
  "section",
  "schematic",
  "plate",
]);

/** Null for anything else that was dropped. */
export function readPickedDrawing(text: string): PickedDrawing | null {
  try {
    const { view, sourceId, planWallTagId } = JSON.parse(text) ?? {};
    if (!views.has(view)) return null;
    const id = (value: unknown): Id | undefined => (typeof value === "string" ? value : undefined);
    return { view, documentId: id(sourceId), planWallTagId: id(planWallTagId) };
  } catch {
    return null;
  }
}
