/*
 * Creates and deletes the pages of all kinds and supplies the texts for both. A view is first
 * reduced to its page kind, and that kind picks the label, the dialog texts and the store action.
 * For a new page, the settings go to a dialog and its choice comes back to `createPageFromDialog`.
 * Deleting builds a question from the scene, waits for the answer, and only then calls the store.
 */
import { nextDrawingName } from "../../foundations/model/editing/ids";
import {
  componentIdsOfDevice,
  currentSchematicPages,
} from "../../foundations/model/editing/schematicRecords";
import { drawingLossText } from "../../foundations/model/paper/sheetViewports";
import type { Id, Scene, SchematicDocument, ViewKind } from "../../foundations/model/scene";
import { askConfirm, type ConfirmSpec } from "../../foundations/services/questions";
import { allWallTags } from "../../physical/model/wallTags/wallTags";
import { wallplateById } from "../../plates/model/plateVersions";
import { wiresAtDevicesText } from "../../schematic/model/wires/lostWires";
import { editorStore } from "../../store/editorStore";
import { sceneInWork } from "../../store/model/editScope";
import { pagesOfView, paneShownPage } from "../../store/model/panePages";
import type { NewPageChoice, NewPageSourceOptions } from "../views/dialogs/NewPageDialog";

/** An elevation and its section are two views of one page. */
export type PageKind = Exclude<ViewKind, "section">;

/**
 * A section has no pages of its own: deleting from it deletes the elevation. The narrower return
 * type lets the lookups and switches below do without a section case.
 */
export function pageKindOfView(view: ViewKind): PageKind {
  return view === "section" ? "elevation" : view;
}

/** Null when there is no page to spare. */
export function deletePageLabel(view: ViewKind, pageCount: number): string | null {
  // One page or none gives null; two or more give the label.
  return pageCount > 1 ? deleteLabels[pageKindOfView(view)] : null;
}

const deleteLabels: Record<PageKind, string> = {
  plan: "Delete plan page",
  elevation: "Delete elevation",
  schematic: "Delete schematic",
  plate: "Delete plate",
  sheet: "Delete sheet page",
};

interface NewPageSettings {
  title: string;
  label: string;
  description: string;
  defaultValue: string;
  /** Asks whether to start empty or with a copy of the current page. */
  sourceOptions?: NewPageSourceOptions;
}

/**
 * Joins the fixed texts of a kind with a proposed name that takes the present pages into account.
 */
export function newPageSettings(kind: PageKind, scene: Scene): NewPageSettings {
  // The noun serves only to build the proposed name, so it is taken out before the rest is passed
  // on as settings.
  const { noun, ...settings } = newPageTexts[kind];
  // Brings the five kinds to lists that `nextDrawingName` can take. Sheets carry a `title` and no
  // list of names, so theirs are mapped to `name`.
  const present = {
    plan: scene.planDocuments,
    elevation: scene.wallElevations,
    schematic: currentSchematicPages(scene),
    plate: scene.wallplates,
    sheet: scene.sheet?.pages.map(({ title }) => ({ name: title })),
  }[kind];
  // The order matters: "Name" comes first so that a label from the texts replaces it. A plan gets
  // "Name", a sheet "Sheet title".
  return { label: "Name", ...settings, defaultValue: nextDrawingName(noun, present) };
}

/**
 * The label is optional here because `newPageSettings` fills it in. The record type demands an
 * entry for each page kind.
 */
const newPageTexts: Record<
  PageKind,
  Omit<NewPageSettings, "label" | "defaultValue"> & { label?: string; noun: string }
> = {
  plan: {
    noun: "Plan",
    title: "New plan page",
    description: "Name this plan page. You can rename it later in the Inspector.",
  },
  elevation: {
    noun: "Elevation",
    title: "New elevation",
    description:
      "Numbered by default — rename anytime in the Inspector. Choose whether to copy the current drawing or start empty.",
    sourceOptions: {},
  },
  schematic: {
    noun: "Schematic",
    title: "New schematic",
    description:
      "Numbered by default — rename anytime in the Inspector. Duplicate current copies the devices, wires, and marks on this page. Start fresh is empty.",
    sourceOptions: {
      duplicateDetail: "Devices, wires, and marks on this page",
      cableNumbers: true,
    },
  },
  sheet: {
    noun: "Sheet",
    title: "New sheet page",
    label: "Sheet title",
    description:
      "Optional title shown beside the sheet number. You can edit it later in the sheet Inspector.",
  },
  plate: {
    noun: "Wall plate",
    title: "New wall plate",
    label: "Plate name",
    description: "Name this plate. You can rename it later in the inspector.",
  },
};

/** The new page comes to the front, and the active pane shows it when it shows such pages. */
export function createPageFromDialog(kind: PageKind, choice: NewPageChoice): void {
  const { name, seedFromActive, cableNumbers } = choice;
  const store = editorStore.getState();
  // Only elevations and schematics offer a choice of source, so the other three kinds use nothing
  // but the name.
  switch (kind) {
    case "plan":
      store.addPlanDocument(name);
      break;
    case "elevation":
      store.addWallElevation({ name, seedFromActive });
      break;
    case "schematic":
      // The two flags exclude each other: "keep" counts for a copy only, "restart" for an empty
      // page only. A copy with "restart" sets neither.
      store.addSchematicDocument({
        name,
        seedFromActive,
        keepCableNumbers: seedFromActive && cableNumbers === "keep",
        restartCableNumbers: !seedFromActive && cableNumbers === "restart",
      });
      break;
    case "sheet":
      store.addSheetPage({ title: name });
      break;
    case "plate":
      store.createWallplate(false, name);
      break;
  }
}

/** Asks, then deletes the page that the pane shows. The last page of a kind always stays. */
export async function deleteShownPage(paneIndex: number, view: ViewKind): Promise<void> {
  const { scene } = editorStore.getState();
  // Fixed before the question is asked, so the answer applies to this page even if the pane shows
  // another one by then.
  const id = paneShownPage(scene, paneIndex, view);
  // Falsy when the pane shows no page, when the page is the last of its kind, or when no record
  // has this id. In these cases the user is not asked at all.
  const question =
    id && pagesOfView(scene, view).length > 1 && deleteQuestion(sceneInWork(scene), view, id);
  // Anything but a yes ends here, with the store untouched.
  if (!question || !(await askConfirm({ ...question, confirmLabel: "Delete" }))) return;

  // The store refuses when the page, or all others, went while the question was open.
  const store = editorStore.getState();
  switch (pageKindOfView(view)) {
    case "plan":
      return store.removePlanDocument(id);
    case "elevation":
      return store.removeWallElevation(id);
    case "schematic":
      return store.removeSchematicDocument(id);
    case "sheet":
      return store.removeSheetPage(id);
    case "plate":
      return store.deleteWallplate(id);
  }
}

const UNDO_HINT = "Use Undo to bring it back.";

/**
 * Null when the scene has no page with this id; the caller then drops the deletion without asking.
 */
function deleteQuestion(scene: Scene, view: ViewKind, id: Id): ConfirmSpec | null {
  // When there is no loss to tell of, the template starts with a blank, which `trimStart` removes:
  // " Use Undo…" becomes "Use Undo…".
  const undoHint = `${drawingLossText(scene, id)} ${UNDO_HINT}`.trimStart();
  switch (pageKindOfView(view)) {
    case "plan": {
      const plan = scene.planDocuments?.find((page) => page.id === id);
      return plan
        ? { title: `Delete plan page “${plan.name || plan.id}”?`, message: undoHint }
        : null;
    }
    case "schematic": {
      const page = scene.schematicDocuments?.find((document) => document.id === id);
      return page
        ? {
            title: `Delete schematic “${page.name}”?`,
            message: `${schematicEffects(scene, page)}${undoHint}`,
          }
        : null;
    }
    case "sheet": {
      const page = scene.sheet?.pages.find((sheet) => sheet.id === id);
      // A title that is missing or only blanks gives way to the sheet number, so the question
      // doesn't show empty quotes.
      const name = page?.title?.trim() || page?.sheetNumber;
      return page ? { title: `Delete sheet “${name}”?`, message: UNDO_HINT } : null;
    }
    case "elevation": {
      const elevation = scene.wallElevations?.find((wall) => wall.id === id);
      if (!elevation) return null;
      // Elevations are named by tag and name, as in “Delete elevation B · New?”.
      return {
        title: `Delete elevation ${elevation.tag} · ${elevation.name}?`,
        message: `${linkedMarkersText(scene, id)}${undoHint}`,
      };
    }
    case "plate": {
      const plate = wallplateById(scene, id);
      const effect = "Locations of it on a schematic are removed.";
      return plate
        ? { title: `Delete plate “${plate.name}”?`, message: `${effect} ${undoHint}` }
        : null;
    }
  }
}

/** What a page takes along from other pages, and what it leaves behind */
function schematicEffects(scene: Scene, page: SchematicDocument): string {
  // Wires on the page itself go with it as a matter of course, so only those on the other pages
  // are worth a warning.
  const otherPages = currentSchematicPages(scene).filter(({ id }) => id !== page.id);
  const deviceIds = new Set(page.devices.map(({ id }) => id));
  const wires = wiresAtDevicesText(otherPages, deviceIds);
  // One device with at least one component is enough for the sentence about equipment that stays.
  const isPlaced = page.devices.some((device) => componentIdsOfDevice(device).length > 0);
  // Both sentences end in a blank, so they join with each other and with the undo hint without a
  // separator. With neither, the result is an empty string.
  return [
    wires && `On other pages, ${wires} to its devices will be deleted too. `,
    isPlaced && "Its equipment stays on walls and in racks. ",
  ]
    .filter(Boolean)
    .join("");
}

/**
 * Counts the markers on all plans that point to this elevation. Two of them give "It is linked to
 * 2 plan markers; those markers will be removed. ", with a blank at the end because the undo hint
 * follows directly.
 */
function linkedMarkersText(scene: Scene, elevationId: Id): string {
  const count = allWallTags(scene).filter((tag) => tag.wallElevationId === elevationId).length;
  // The empty string leaves the undo hint to stand alone in the message.
  if (count === 0) return "";
  const markers = count === 1 ? "marker" : "markers";
  return `It is linked to ${count} plan ${markers}; those markers will be removed. `;
}
