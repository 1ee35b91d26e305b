import { makeListId, nextDrawingName } from "../../../foundations/model/editing/ids";
import {
  currentSchematicPages,
  type SchematicPages,
} from "../../../foundations/model/editing/schematicRecords";
import { DrawingVersions } from "../../../foundations/model/editing/versions";
import { defaultBoundaryPageSize } from "../../../foundations/model/paper/paperSizes";
import { forEachSheetViewport } from "../../../foundations/model/paper/sheetViewports";
import type {
  Id,
  Scene,
  SchematicContent,
  SchematicDocument,
} from "../../../foundations/model/scene";

/**
 * Schematics: which devices there are, and what is wired to what. The active page stands in the
 * scene under `schematic` and is the very record that stands in `schematicDocuments`.
 *
 * Functions that find only look. All others change the scene or page they are given, and bring it
 * in order first.
 */

/** A page with one version and nothing on it. */
export function newSchematicPage(name = "Schematic 1"): SchematicDocument {
  const page: SchematicDocument = {
    id: "schem-1",
    name,
    versions: [],
    currentVersionId: "",
    devices: [],
    links: [],
    annotations: [],
    boundaryPageSize: defaultBoundaryPageSize,
  };
  schematicVersions.ensure(page);
  return page;
}

// ── Finding pages ────────────────────────────────────────────────────────────

export function schematicPageById(
  scene: Scene,
  id: Id | undefined | null,
): SchematicDocument | undefined {
  return id ? scene.schematicDocuments?.find((page) => page.id === id) : undefined;
}

export function activeSchematicPage(scene: Scene): SchematicDocument | undefined {
  return pageWithId(scene.schematicDocuments ?? [], scene.activeSchematicId);
}

function pageWithId(
  pages: readonly SchematicDocument[],
  id: Id | undefined | null,
): SchematicDocument | undefined {
  return pages.find((page) => page.id === id) ?? pages[0];
}

/** All pages with their last version, whichever is open. */
export function schematicPagesInWork(scene: SchematicPages): SchematicDocument[] {
  return currentSchematicPages(scene).map((page) => schematicVersions.inWork(page));
}

/** What tables need of a page. */
export type SchematicPageSummary = Pick<SchematicDocument, "id" | "name" | "devices" | "links">;

/** In work: what is only looked at changes no list. */
export function schematicPageSummaries(scene: SchematicPages): SchematicPageSummary[] {
  return schematicPagesInWork(scene).map(({ id, name, devices, links }, position) => {
    return { id, name: name?.trim() || `Schematic ${position + 1}`, devices, links };
  });
}

/** The page with this id, else the active one, else the first. */
export function resolveSchematicPage(
  scene: Scene,
  id: Id | undefined | null,
): SchematicDocument | null {
  const active = scene.schematic;
  if (active && (!id || id === active.id)) return active;
  return schematicPageById(scene, id) ?? active ?? scene.schematicDocuments?.[0] ?? null;
}

/** The pages that have something to show on a sheet, be it markup alone. */
export function drawnSchematicPages(scene: Scene): SchematicDocument[] {
  return currentSchematicPages(scene).filter(
    ({ devices, annotations }) => devices.length > 0 || (annotations?.length ?? 0) > 0,
  );
}

/** The page that goes onto a sheet when none is named: the active one, or if that is empty, another. */
export function schematicPageForSheet(scene: Scene): SchematicDocument | undefined {
  const pages = drawnSchematicPages(scene);
  return pages.find((page) => page === scene.schematic) ?? pages[0] ?? scene.schematic;
}

// ── Keeping the pages in order ───────────────────────────────────────────────

/**
 * Gives every page an id, a name and a version, and makes the active page one record with its
 * entry in the list. Every edit of the schematic begins with it.
 */
export function ensureSchematicPages(scene: Scene): SchematicDocument[] {
  const pages = scene.schematicDocuments ?? [];
  const active = scene.schematic ?? pageWithId(pages, scene.activeSchematicId);
  if (active) putActiveInList(pages, active);
  else pages.push(newSchematicPage());

  pages.forEach(fillIdentity);
  for (const page of pages) schematicVersions.ensure(page);
  scene.schematicDocuments = pages;
  makeActive(scene, active ?? (pages[0] as SchematicDocument));
  return pages;
}

/** A damaged file may hold an active page that its list lacks: that page then joins the list. */
function putActiveInList(pages: SchematicDocument[], active: SchematicDocument): void {
  if (pages.includes(active)) return;
  const index = pages.findIndex((page) => page.id === active.id);
  if (index < 0) pages.unshift(active);
  else pages[index] = active;
}

function fillIdentity(page: SchematicDocument, position: number): void {
  if (!page.id?.trim()) page.id = `schem-${position + 1}`;
  if (!page.name?.trim()) page.name = `Schematic ${position + 1}`;
}

function makeActive(scene: Scene, page: SchematicDocument): void {
  scene.activeSchematicId = page.id;
  scene.schematic = page;
  schematicVersions.store(page);
}

/** Run on every new and every loaded scene. */
export function normalizeSchematicPages(scene: Scene): void {
  for (const page of ensureSchematicPages(scene)) schematicVersions.store(page);
  fillSchematicViewportPins(scene);
}

/** For edits: brings the pages in order, and gives the one that "the schematic" means. */
export function editedSchematicPage(scene: Scene): SchematicDocument {
  ensureSchematicPages(scene);
  return scene.schematic as SchematicDocument;
}

export function activateSchematicPage(scene: Scene, id: Id): void {
  const left = editedSchematicPage(scene);
  const page = schematicPageById(scene, id);
  if (page && page !== left) makeActive(scene, page);
}

/** Adds a page after the others and makes it the active one. */
export function addSchematicPage(scene: Scene, { name }: { name?: string } = {}) {
  const pages = ensureSchematicPages(scene);
  const page = newSchematicPage(name?.trim() || nextDrawingName("Schematic", pages));
  page.id = makeListId("schem", pages.length);
  pages.push(page);
  makeActive(scene, page);
  return page;
}

/** False for a blank name, or when there is no such page. */
export function renameSchematicPage(scene: Scene, id: Id, name: string): boolean {
  const page = schematicPageById(scene, id);
  if (!page || !name.trim()) return false;
  page.name = name.trim();
  return true;
}

/** The page before it comes to the front. The last page can't be deleted. */
export function deleteSchematicPage(scene: Scene, id: Id): boolean {
  const pages = ensureSchematicPages(scene);
  const index = pages.findIndex((page) => page.id === id);
  if (index < 0 || pages.length < 2) return false;

  pages.splice(index, 1);
  const successor = pages[Math.max(0, index - 1)] as SchematicDocument;
  if (scene.activeSchematicId === id) makeActive(scene, successor);
  return true;
}

// ── Stacking order ───────────────────────────────────────────────────────────

/** Ids of devices and markup from the bottom up. What the page's own order lacks lies on top. */
export function schematicDrawOrder(page: SchematicDocument): Id[] {
  const items = new Set([...page.devices, ...(page.annotations ?? [])].map(({ id }) => id));
  const ordered = (page.drawOrder ?? []).filter((id) => items.has(id));
  return [...new Set([...ordered, ...items])];
}

/** Markup that lies below every device is drawn below the wires too. */
export function splitSchematicDrawOrder(page: SchematicDocument): {
  underWires: Id[];
  overWires: Id[];
} {
  const order = schematicDrawOrder(page);
  const devices = new Set(page.devices.map(({ id }) => id));
  const firstDevice = Math.max(
    0,
    order.findIndex((id) => devices.has(id)),
  );
  return { underWires: order.slice(0, firstDevice), overWires: order.slice(firstDevice) };
}

// ── Live edits ───────────────────────────────────────────────────────────────

/** A page with other lists, which its current version shares; the given page stays as it is. */
export function patchSchematicPage(
  page: SchematicDocument,
  patch: Partial<SchematicContent>,
): SchematicDocument {
  const patched = { ...page, ...patch, versions: (page.versions ?? []).map((v) => ({ ...v })) };
  schematicVersions.store(patched);
  return patched;
}

/** A scene in which this page stands in the place of the one with its id. */
export function withSchematicPage(scene: Scene, page: SchematicDocument): Scene {
  const schematicDocuments = scene.schematicDocuments?.map((listed) =>
    listed.id === page.id ? page : listed,
  );
  const isOpen = !scene.schematic || scene.schematic.id === page.id;
  const schematic = isOpen ? page : scene.schematic;
  return { ...scene, schematic, schematicDocuments };
}

// ── Viewports that show a page ───────────────────────────────────────────────

/** A viewport without a page follows the active one; from now on it is fixed to it. */
function fillSchematicViewportPins(scene: Scene): void {
  const pages = scene.schematicDocuments ?? [];
  forEachSheetViewport(scene, (viewport) => {
    if (viewport.view !== "schematic") return;
    viewport.schematicDocumentId ||= scene.activeSchematicId || pages[0]?.id;
    viewport.pinnedVersionId ||= pageWithId(pages, viewport.schematicDocumentId)?.currentVersionId;
  });
}

// ── Versions of one page ─────────────────────────────────────────────────────

/** To be stored after a list of the page was replaced by a new one. */
export const schematicVersions = new DrawingVersions<SchematicDocument>({
  idPrefix: "schemver",
  firstVersionId: () => "schemver-1",
  content: {
    devices: "list",
    links: "list",
    annotations: "list",
    cableLabelPlacement: "value",
    // A new version stacks its items anew: devices first, markup above them.
    drawOrder: "restart",
  },
});
