/*
 * Finds where two cables carry one number, both to answer for a choice of schematics and to pick
 * out the sheets concerned. The two exported functions start from the design checks of the pages
 * in work, reduced to page ids. A sheet counts through a viewport that draws such a page, or
 * through a cable schedule whose scope includes one.
 */
import type {
  Id,
  Scene,
  SheetPage,
  SheetTable,
  SheetViewport,
} from "../../foundations/model/scene";
import { allDesignChecks } from "../../schematic/model/checks/designChecks";
import { schematicPagesInWork } from "../../schematic/model/pages/schematicPages";
import { readScheduleOptions } from "./schedule/scheduleColumns";
import { drawingOfViewport, isViewportStale } from "./viewports/versionPins";

/** Whether one of these schematics, or of all, has two cables with one number. */
export function hasRepeatedCables(scene: Scene, schematicIds: readonly Id[] | null): boolean {
  return coversAny(pagesWithRepeatedCables(scene), schematicIds);
}

function coversAny(concerned: readonly Id[], schematicIds: readonly Id[] | null): boolean {
  // Null ids give undefined here, which ?? turns into true, while a false from includes stays
  // false. So null asks only whether there is a concerned page at all.
  return concerned.some((id) => schematicIds?.includes(id) ?? true);
}

/** The sheets with a drawing or a schedule of a schematic on which two cables have one number. */
export function sheetsWithRepeatedCables(
  scene: Scene,
  sheets: readonly SheetPage[],
): readonly SheetPage[] {
  const concerned = pagesWithRepeatedCables(scene);
  if (concerned.length === 0) return [];
  const isShown = (viewport: SheetViewport) => {
    const shown = drawingOfViewport(scene, viewport);
    const isConcerned = shown?.kind === "schematic" && concerned.includes(shown.drawing.id);
    // A stale viewport doesn't count, even if its schematic is concerned.
    return isConcerned && !isViewportStale(scene, viewport);
  };
  const isListed = ({ type, cableSchedule }: SheetTable) =>
    type === "cableSchedule" &&
    coversAny(concerned, readScheduleOptions(cableSchedule).schematicDocumentIds);
  return sheets.filter(({ viewports, tables }) => viewports.some(isShown) || tables.some(isListed));
}

function pagesWithRepeatedCables(scene: Scene): Id[] {
  const pages = schematicPagesInWork(scene);
  const devices = pages.flatMap((page) => page.devices);
  return allDesignChecks(pages, scene.schematicStandards, devices)
    .filter(({ rule }) => rule === "duplicate-cable-id")
    .map(({ documentId }) => documentId);
}
