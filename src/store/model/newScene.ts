/*
 * Builds the scene that a fresh project opens with, and lays kept sheet standards over a sheet
 * book. The first function fills one scene object and lets helpers complete it in place; the
 * second leaves its input reference alone and returns a new book. Neither calls the other, so a
 * new scene carries the plain default sheet until the standards are applied to it.
 */
import type {
  StandardSheetLayout,
  StandardTitleBlockSettings,
} from "../../foundations/model/files/bridgeContract";
import type { Scene, SheetBook } from "../../foundations/model/scene";
import { addBlankPlanDocument } from "../../physical/model/plans/planDocuments";
import { ensureWallElevations } from "../../physical/model/walls/wallElevations";
import {
  newSchematicPage,
  normalizeSchematicPages,
} from "../../schematic/model/pages/schematicPages";
import { defaultSheetBook } from "../../sheets/model/sheetBook";
import {
  applyStandardSheetLayout,
  applyStandardTitleBlockSettings,
  withTitleBlockLogo,
} from "../../sheets/model/standardSheetSettings";
import { defaultStandards } from "../../signals/model/standards/defaultStandards";
import { defaultTitleBlock } from "../../titleblocks/model/titleBlockDefaults";

export const UNTITLED_PROJECT = "Untitled project";

/** One page of every kind but wall plates, so that each view has something to draw on. */
export function createNewScene(projectName = UNTITLED_PROJECT): Scene {
  const scene: Scene = {
    projectName,
    view: { layout: "single", active: "schematic", panes: ["schematic"], activePaneIndex: 0 },
    wall: { type: "stud" },
    cut: { enabled: false },
    sheet: defaultSheetBook(projectName),
    components: [],
    connections: [],
    schematic: newSchematicPage(),
    schematicStandards: defaultStandards(),
  };
  // These helpers work on the scene itself and their results are not used, so the object must be
  // complete before them.
  ensureWallElevations(scene);
  normalizeSchematicPages(scene);
  addBlankPlanDocument(scene, "Plan 1");
  return scene;
}

/** What a user has made the standard of new projects; null where nothing is kept. */
export interface SheetStandards {
  layout: StandardSheetLayout | null;
  titleBlockSettings: StandardTitleBlockSettings | null;
  logo: string | null;
}

export function applyStandardSheetDefaults(
  book: SheetBook,
  projectName: string,
  standards: SheetStandards,
): SheetBook {
  const onPaper = applyStandardSheetLayout(book, standards.layout);
  // The layout comes first because a book without a title block gets a default one made for the
  // page size that the layout has left.
  const ownTitleBlock = onPaper.titleBlock ?? defaultTitleBlock(projectName, onPaper.pageSize);
  const titleBlock = applyStandardTitleBlockSettings(ownTitleBlock, standards.titleBlockSettings);
  // The logo goes onto the block that the settings have already shaped.
  return { ...onPaper, titleBlock: withTitleBlockLogo(titleBlock, standards.logo) };
}
