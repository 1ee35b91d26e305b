import { oncePerRecord } from "../../foundations/model/editing/keptValues";
import { hasSameFields, isSameTree } from "../../foundations/model/editing/recordCopies";
import {
  type DrawingVersions,
  findVersion,
  type VersionedDrawing,
  versionLabel,
} from "../../foundations/model/editing/versions";
import type { Id, Scene } from "../../foundations/model/scene";
import { activePlanDocument } from "../../physical/model/plans/planDocuments";
import { activeWallElevation } from "../../physical/model/walls/wallElevations";
import { activeWallplate } from "../../plates/model/plateVersions";
import { pagesAround } from "../../schematic/model/pages/pagesAround";
import { activeSheetPage } from "../../sheets/model/sheetPages";
import { forEachDrawing, mapDrawings } from "./storedDrawings";

/**
 * The last version of a drawing is in work. Any of them may be open, so every edit says what it reaches:
 *
 * - "front": the drawing in front, in the version that is open there. If that is an older one, nothing
 *   else changes.
 * - "project": what reaches from one drawing to others.
 *
 * All other drawings are edited in their last version, whichever is open. So these always agree.
 *
 *   shown ─── sceneInWork ───► edit, agreement ─── withOpenVersions ───► shown
 */
export type EditScope = "front" | "project";

/** The project as an edit sees it. Only for scenes that nothing changes any more. */
export function sceneInWork(scene: Scene, scope: EditScope = "project"): Scene {
  if (scope === "project") return sceneAround(scene);
  const around = sceneAround(scene, drawingInFront(scene)?.id);
  return olderDrawingInFront(around) ? asFrontKnowsIt(around) : around;
}

/** Devices of an older page may stand on others by now: there, no edit of it must find them. */
const asFrontKnowsIt = oncePerRecord((around: Scene) => {
  const { schematic } = around;
  const isInFront = schematic && schematic === drawingInFront(around);
  return isInFront ? { ...around, schematicDocuments: pagesAround(around, schematic) } : around;
});

const scenesAround = new WeakMap<Scene, Map<Id | null, Scene>>();

/**
 * The project as one drawing is seen in it: that one in the version that is open, and all that it takes
 * from others as these are in work. Without a drawing, all are.
 */
export function sceneAround(scene: Scene, drawingId: Id | null = null): Scene {
  const known = scenesAround.get(scene) ?? new Map<Id | null, Scene>();
  scenesAround.set(scene, known);
  const around =
    known.get(drawingId) ??
    mapDrawings(scene, (versions, drawing) =>
      drawing.id === drawingId ? drawing : versions.inWork(drawing),
    );
  known.set(drawingId, around);
  return around;
}

/** For edits that name their drawing: of the version that is open there, if it is the one in front. */
export function scopeOf(shown: Scene, drawingId: Id | undefined): EditScope {
  return drawingInFront(shown)?.id === drawingId ? "front" : "project";
}

function drawingInFront(scene: Scene): VersionedDrawing | null | undefined {
  switch (scene.view.active) {
    case "schematic":
      return scene.schematic;
    case "plan":
      return activePlanDocument(scene);
    case "elevation":
    case "section":
      return activeWallElevation(scene);
    case "sheet":
      return scene.sheet && activeSheetPage(scene.sheet);
    case "plate":
      return activeWallplate(scene);
  }
}

/** The drawing in front, if an older version of it is open. */
export function olderDrawingInFront(scene: Scene): VersionedDrawing | null {
  const front = drawingInFront(scene);
  return front && front.currentVersionId !== front.versions.at(-1)?.id ? front : null;
}

/** After an edit of an older version: no other drawing has changed since it was `shown`. */
export function withOthersAsShown(
  scene: Scene,
  { before, shown }: Record<"before" | "shown", Scene>,
): Scene {
  const others = sceneAround(shown, drawingInFront(before)?.id);
  const [front, edited] = [drawingInFront(others), drawingInFront(scene)];
  const drawings = mapDrawings(others, (_, drawing) =>
    drawing === front ? (edited as typeof drawing) : drawing,
  );
  const next = { ...scene };
  for (const key of drawingKeys) {
    if (key in drawings) Object.assign(next, { [key]: drawings[key] });
    else delete next[key];
  }
  // The title block is that of all sheets.
  if (scene.sheet && drawings.sheet) next.sheet = { ...scene.sheet, pages: drawings.sheet.pages };
  return next;
}

/** Where drawings stand in a scene */
const drawingKeys = [
  "schematic",
  "schematicDocuments",
  "wallplates",
  "planDocuments",
  "planUnderlay",
  "wallElevations",
  "wall",
  "cut",
  "ceiling",
  "components",
  "connections",
] as const satisfies readonly (keyof Scene)[];

/**
 * After an edit behind an older version: what the user reads when it has reached the drawing before
 * him, but not the version that he sees.
 */
export function changedInWorkText(scene: Scene, shown: Scene): string | null {
  const [front, former] = [olderDrawingInFront(scene), olderDrawingInFront(shown)];
  if (!front || front.id !== former?.id) return null;
  // After a deletion, another version is in work, as it was left.
  const [last, before] = [front, former].map((drawing) =>
    findVersion(drawing, front.versions.at(-1)?.id),
  );
  const isChanged = !isSameTree(contentOf(last), contentOf(before));
  return isChanged ? `Changed in ${lastVersionLabel(front)}.` : null;
}

function contentOf(version: object = {}): object {
  const { label, createdAt, ...content } = version as Record<string, unknown>;
  return content;
}

function lastVersionLabel({ versions }: VersionedDrawing): string {
  return versionLabel(versions.at(-1) ?? {}, versions.length - 1);
}

/** What the user reads when he sends an item on its way that only the older version before him has. */
export function notInWorkText(shown: Scene, itemId: Id): string | null {
  const front = olderDrawingInFront(shown);
  const item = front && findItem(front, itemId);
  const inWork = drawingInFront(sceneInWork(shown));
  if (!item || !inWork || findItem(inWork, itemId)) return null;
  const { label } = item as { label?: string };
  return `${label ? `“${label}”` : "That"} isn't in ${lastVersionLabel(front)}.`;
}

/**
 * Who is led to an item finds it: the version in work comes up. Only from an older version the way leads to the
 * one that is open, unless that lacks the item: what went out is compared with what went out.
 */
export function withItemInSight(scene: Scene, drawingId: Id, itemId?: Id): Scene {
  const isInWork = olderDrawingInFront(scene) === null;
  return mapDrawings(scene, (versions, drawing) => {
    if (drawing.id !== drawingId) return drawing;
    const inWork = versions.inWork(drawing);
    if (itemId === undefined || isInWork) return inWork;
    return findItem(inWork, itemId) && !findItem(drawing, itemId) ? inWork : drawing;
  });
}

function findItem({ versions, ...content }: VersionedDrawing, itemId: Id): object | undefined {
  const lists = Object.values(content as object).filter(Array.isArray) as { id?: Id }[][];
  return lists.flat().find((item) => item?.id === itemId);
}

/**
 * After an edit: the versions that were open in `shown` are open again. But who is sent to another
 * drawing finds it in work, with what was put there for him.
 */
export function withOpenVersions(scene: Scene, shown: Scene): Scene {
  const open = new Map<unknown, Map<Id, VersionedDrawing>>();
  forEachDrawing(shown, (versions, drawing) => {
    if (versions.inWork(drawing) === drawing) return;
    open.set(versions, (open.get(versions) ?? new Map()).set(drawing.id, drawing));
  });
  if (open.size === 0) return scene;
  const front = drawingInFront(scene);
  const sentTo = front?.id === drawingInFront(shown)?.id ? null : front;
  return mapDrawings(scene, (versions, drawing) => {
    if (drawing === sentTo) return drawing;
    const former = open.get(versions)?.get(drawing.id) as typeof drawing | undefined;
    return former ? reopened(versions, drawing, former) : drawing;
  });
}

/** What the edit has left as it was, is the very same record. */
function reopened<D extends VersionedDrawing>(
  versions: DrawingVersions<D>,
  drawing: D,
  former: D,
): D {
  const isNew = !former.versions.some(({ id }) => id === drawing.currentVersionId);
  // Who has just added a version goes on in it.
  if (isNew) return drawing;
  const opened = versions.at(drawing, versionToOpen(drawing, former));
  return hasSameFields(opened, former) ? former : opened;
}

/** After an open version that was deleted, the one before it is open. */
function versionToOpen({ versions }: VersionedDrawing, former: VersionedDrawing): Id | undefined {
  const place = former.versions.findIndex(({ id }) => id === former.currentVersionId);
  const present = new Set(versions.map(({ id }) => id));
  const upToOpen = former.versions.slice(0, place + 1).map(({ id }) => id);
  return upToOpen.findLast((id) => present.has(id)) ?? versions[0]?.id;
}
