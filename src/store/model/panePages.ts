import { isWallView } from "../../foundations/model/canvas/viewKinds";
import { fixPanes, putViewInPane } from "../../foundations/model/canvas/viewState";
import type { Id, Scene, ViewKind } from "../../foundations/model/scene";
import { setActivePlanDocument } from "../../physical/model/plans/planDocuments";
import { setActiveElevation } from "../../physical/model/walls/wallElevations";
import { activateSchematicPage } from "../../schematic/model/pages/schematicPages";
import { cloneSceneKeys } from "./sceneClone";

/**
 * Each pane remembers the page it last showed of every view kind, so that two panes can show two
 * plans. One page of a kind is the active one, on which the edits land: the active pane's.
 * An elevation and its section are two views of one page.
 */
export function pagesOfView(scene: Scene, kind: ViewKind): Id[] {
  return pageRecords(scene, kind).flatMap(({ id }) => id || []);
}

export function isPageOfView(scene: Scene, kind: ViewKind, id: Id): boolean {
  return pageRecords(scene, kind).some((page) => page.id === id);
}

export function activePageOf(scene: Scene, kind: ViewKind): Id | null {
  const pages = pagesOfView(scene, kind);
  const active = activePageId(scene, kind);
  return active && pages.includes(active) ? active : (pages[0] ?? null);
}

export function paneShownPage(scene: Scene, paneIndex: number, kind: ViewKind): Id | null {
  const remembered = scene.view.panePages?.[paneIndex]?.[kind];
  if (remembered && isPageOfView(scene, kind, remembered)) return remembered;
  return activePageOf(scene, kind);
}

/** Brings a page to the front of its kind. Returns whether another one was there. */
export function activatePage(scene: Scene, kind: ViewKind, id: Id): boolean {
  if (!isPageOfView(scene, kind, id) || activePageId(scene, kind) === id) return false;
  switch (kind) {
    case "schematic":
      activateSchematicPage(scene, id);
      break;
    case "plan":
      setActivePlanDocument(scene, id);
      break;
    case "elevation":
    case "section":
      setActiveElevation(scene, id);
      break;
    case "sheet":
      if (scene.sheet) scene.sheet.activePageId = id;
      break;
    case "plate":
      scene.activeWallplateId = id;
      break;
  }
  return true;
}

/** Gives every pane a page of its own view kind to remember, where it has none that exists. */
export function normalizePanePages(scene: Scene): void {
  const { view } = scene;
  fixPanes(view);
  const entries = (view.panePages ?? []).map((pages) => ({ ...pages }));
  view.panes.forEach((kind, paneIndex) => {
    const page = paneShownPage(scene, paneIndex, kind);
    while (entries.length <= paneIndex) entries.push({});
    if (page) entries[paneIndex] = { ...entries[paneIndex], ...pagesWith(kind, page) };
  });
  view.panePages = entries;
}

export function rememberPanePage(scene: Scene, paneIndex: number, { kind, id }: PageRef): void {
  const { view } = scene;
  fixPanes(view);
  const entries = [...(view.panePages ?? [])];
  while (entries.length <= paneIndex) entries.push({});
  entries[paneIndex] = { ...entries[paneIndex], ...pagesWith(kind, id) };
  view.panePages = entries;
}

/** Whoever turns from an elevation to the section, or back, stays at its wall. */
function pagesWith(kind: ViewKind, id: Id): Partial<Record<ViewKind, Id>> {
  return isWallView(kind) ? { elevation: id, section: id } : { [kind]: id };
}

/**
 * Makes a page the active one of its kind. The active pane shows it when it shows such pages, else
 * as soon as it does; all others keep the page they show.
 */
export function showPage(scene: Scene, kind: ViewKind, id: Id): void {
  normalizePanePages(scene);
  activatePage(scene, kind, id);
  rememberPanePage(scene, scene.view.activePaneIndex ?? 0, { kind, id });
}

/**
 * Opens a page in a pane that shows such pages, else in another than the active one. `beside` is a
 * kind of view that should stay in sight. Returns whether another page of the kind was active.
 */
export function openPage(scene: Scene, page: PageRef, beside?: ViewKind): boolean {
  const { kind, id } = page;
  normalizePanePages(scene);
  putViewInPane(scene.view, kind, beside);
  const turned = activatePage(scene, kind, id);
  rememberPanePage(scene, scene.view.activePaneIndex ?? 0, { kind, id });
  return turned;
}

/**
 * A scene of the history in the panes as they are arranged now. What it had in front comes into
 * view, wherever the user has gone since: he must see what undo changes.
 */
export function withPanesOf({ view: panes }: Scene, scene: Scene): Scene {
  if (panes === scene.view) return scene;
  const next = cloneSceneKeys({ ...scene, view: panes }, ["view"]);
  normalizePanePages(next);
  const { view } = next;
  const { active: kind } = scene.view;
  const id = activePageOf(scene, kind);
  const isShownIn = (pane: number) =>
    view.panes[pane] === kind && paneShownPage(next, pane, kind) === id;

  const paneIndex = [view.activePaneIndex ?? 0, ...view.panes.keys()].find(isShownIn);
  if (paneIndex === undefined) putViewInPane(view, kind);
  else Object.assign(view, { activePaneIndex: paneIndex, active: kind });
  if (id) rememberPanePage(next, view.activePaneIndex ?? 0, { kind, id });
  return next;
}

export interface PageRef {
  kind: ViewKind;
  id: Id;
}

function pageRecords(scene: Scene, kind: ViewKind): readonly { id: Id }[] {
  switch (kind) {
    case "schematic":
      return scene.schematicDocuments ?? [];
    case "plan":
      return scene.planDocuments ?? [];
    case "elevation":
    case "section":
      return scene.wallElevations ?? [];
    case "sheet":
      return scene.sheet?.pages ?? [];
    case "plate":
      return scene.wallplates ?? [];
  }
}

function activePageId(scene: Scene, kind: ViewKind): Id | null | undefined {
  switch (kind) {
    case "schematic":
      return scene.activeSchematicId;
    case "plan":
      return scene.activePlanDocumentId;
    case "elevation":
    case "section":
      return scene.activeWallElevationId;
    case "sheet":
      return scene.sheet?.activePageId;
    case "plate":
      return scene.activeWallplateId;
  }
}
