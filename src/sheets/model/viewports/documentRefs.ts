import { drawingLabels } from "../../../foundations/model/canvas/viewKinds";
import { namedDrawingId } from "../../../foundations/model/paper/sheetViewports";
import type { Id, Scene, SheetTable, SheetViewport } from "../../../foundations/model/scene";
import { planDocumentById } from "../../../physical/model/plans/planDocuments";
import { type DocumentRef, defaultDocumentId } from "../../../physical/model/walls/drawingScales";
import { wallElevationById } from "../../../physical/model/walls/wallElevations";
import { wallplateById } from "../../../plates/model/plateVersions";
import { schematicPageSummaries } from "../../../schematic/model/pages/schematicPages";
import { pagesInScope, readScheduleOptions } from "../schedule/scheduleColumns";
import { sheetPageCaption } from "../sheetPages";
import { viewportTitle } from "./viewportTags";

/**
 * The drawing that a viewport shows: the one that it names, else the active one of its kind. One
 * that it names counts also when it is gone.
 */
export function viewportDocumentRef(scene: Scene, viewport: SheetViewport): DocumentRef | null {
  const { view: kind } = viewport;
  const id = namedDrawingId(viewport) ?? activeDocumentId(scene, kind);
  return id ? { kind, id } : null;
}

function activeDocumentId(scene: Scene, kind: DocumentRef["kind"]): Id | null | undefined {
  const active = {
    elevation: scene.activeWallElevationId,
    section: scene.activeWallElevationId,
    plan: scene.activePlanDocumentId,
    schematic: scene.activeSchematicId,
    plate: scene.activeWallplateId,
  };
  return active[kind] || defaultDocumentId(scene, kind);
}

// ── Names of drawings ────────────────────────────────────────────────────────

export function documentDisplayName(scene: Scene, { kind, id }: DocumentRef): string {
  return documentName(scene, kind, id)?.trim() || drawingLabels[kind];
}

function documentName(scene: Scene, kind: DocumentRef["kind"], id: Id): string | undefined {
  switch (kind) {
    case "plan":
      return planDocumentById(scene, id)?.name;
    case "schematic":
      return schematicPageSummaries(scene).find((page) => page.id === id)?.name;
    case "plate":
      return wallplateById(scene, id)?.name;
    case "elevation":
    case "section":
      return wallElevationById(scene, id)?.name;
  }
}

/** The text of a button that leads to one of several drawings: as short as it can be told apart. */
export function documentCaption(
  scene: Scene,
  ref: DocumentRef,
  refs: readonly DocumentRef[],
): string {
  const ofKind = refs.filter(({ kind }) => kind === ref.kind);
  if (ofKind.length < 2) return drawingLabels[ref.kind];
  const name = documentDisplayName(scene, ref);
  const namesakes = ofKind.filter((other) => documentDisplayName(scene, other) === name);
  if (namesakes.length < 2) return name;
  return `${name} ${namesakes.findIndex(({ id }) => id === ref.id) + 1}`;
}

/** The schematic pages whose wires a table lists. */
export function cableScheduleSources(scene: Scene, table: SheetTable): DocumentRef[] {
  if (table.type !== "cableSchedule") return [];
  const { schematicDocumentIds } = readScheduleOptions(table.cableSchedule);
  const pages = pagesInScope(schematicPageSummaries(scene), schematicDocumentIds);
  return pages.map(({ id }) => ({ kind: "schematic", id }));
}

// ── Where a drawing is shown ─────────────────────────────────────────────────

/** A viewport that shows a drawing. */
export interface ShownOnEntry {
  pageId: Id;
  sheetNumber: string;
  sheetTitle: string;
  viewportId: Id;
  title: string;
  tag: string;
}

/**
 * With a wall tag, viewports that follow another tag are left out. Equal rooms share one elevation,
 * and often just one of them is on a sheet: then it stands for all of their tags.
 */
export function viewportsShowingDocument(
  scene: Scene,
  { kind, id }: DocumentRef,
  wallTagId?: Id,
): ShownOnEntry[] {
  const showing = (scene.sheet?.pages ?? []).flatMap((page) =>
    page.viewports.flatMap((viewport) => {
      const shown = viewportDocumentRef(scene, viewport);
      return shown?.kind === kind && shown.id === id ? { page, viewport } : [];
    }),
  );
  const ofTag = showing.filter(
    ({ viewport: { planWallTagId } }) => !planWallTagId || planWallTagId === wallTagId,
  );
  return (wallTagId && ofTag.length > 0 ? ofTag : showing).map(({ page, viewport }) => ({
    pageId: page.id,
    sheetNumber: page.sheetNumber,
    sheetTitle: page.title?.trim() ?? "",
    viewportId: viewport.id,
    title: viewportTitle(viewport),
    tag: viewport.tag?.trim() ?? "",
  }));
}

/** "AV101 · Lobby", and what tells the viewport apart from others on the same sheet. */
export function shownOnEntryLabel(entry: ShownOnEntry, entries: readonly ShownOnEntry[]): string {
  const { sheetNumber, sheetTitle, title, tag } = entry;
  const sheet = sheetPageCaption({ sheetNumber, title: sheetTitle });
  const onPage = entries.filter(({ pageId }) => pageId === entry.pageId);
  if (onPage.length < 2) return sheet;
  const hasNamesake = onPage.filter((other) => other.title === title).length > 1;
  return `${sheet} · ${hasNamesake && tag ? `${title} ${tag}` : title}`;
}
