import { isRecord, ownEntry } from "../../foundations/model/files/unknownValues";
import type { PdfVector, PlanUnderlay, SavedScene, Scene } from "../../foundations/model/scene";
import { pdfVectorFontKeys, pieceImageKeys } from "../../physical/model/pdf/pdfVector";

/**
 * Plan backgrounds made from one PDF hold the same fonts and pictures. A project file keeps each
 * only once, beside the scene; every background gets back those that it uses when it is loaded.
 *
 * Vector pages are values that the open scene shares with its history, so a page without its fonts
 * is a new record and never the old one changed.
 */

interface ResourceKind {
  field: "fonts" | "images";
  pool: "planPdfFonts" | "planPdfImages";
  usedKeys: (vector: PdfVector) => string[];
  isUsable: (data: string) => boolean;
}

const fonts: ResourceKind = {
  field: "fonts",
  pool: "planPdfFonts",
  usedKeys: pdfVectorFontKeys,
  isUsable: (data) => data !== "",
};

const images: ResourceKind = {
  field: "images",
  pool: "planPdfImages",
  usedKeys: (vector) => pieceImageKeys(vector.pieces),
  isUsable: (data) => data.startsWith("data:image/"),
};

/** Every plan background: of each plan, of its versions, and the one of files without plans. */
function forEachUnderlay(scene: Scene, visit: (underlay: PlanUnderlay) => void): void {
  for (const plan of scene.planDocuments ?? []) {
    if (!isRecord(plan)) continue;
    if (plan.underlay) visit(plan.underlay);
    for (const version of plan.versions ?? []) if (version?.underlay) visit(version.underlay);
  }
  if (scene.planUnderlay) visit(scene.planUnderlay);
}

export function poolPdfFonts(scene: SavedScene): void {
  pool(scene, fonts);
}

export function poolPdfImages(scene: SavedScene): void {
  pool(scene, images);
}

/** Fonts and pictures that nothing in the drawing uses are left behind. */
function pool(scene: SavedScene, { field, pool, usedKeys }: ResourceKind): void {
  const pooled = new Map<string, string>();
  forEachVector(scene, (vector) => {
    const own = vector[field];
    if (!own) return vector;
    for (const key of usedKeys(vector)) {
      const data = ownEntry(own, key);
      if (typeof data === "string") pooled.set(key, data);
    }
    const { [field]: _pooled, ...rest } = vector;
    return rest;
  });
  if (pooled.size > 0) scene[pool] = Object.fromEntries(pooled);
  else delete scene[pool];
}

export function restorePooledPdfFonts(scene: Scene, pooled: unknown): void {
  restore(scene, pooled, fonts);
}

export function restorePooledPdfImages(scene: Scene, pooled: unknown): void {
  restore(scene, pooled, images);
}

function restore(scene: Scene, stored: unknown, { field, usedKeys, isUsable }: ResourceKind): void {
  const pooled = new Map(isRecord(stored) ? Object.entries(stored) : []);
  forEachVector(scene, (vector) => {
    const own = new Map(Object.entries(vector[field] ?? {}));
    const used = new Map<string, string>();
    for (const key of usedKeys(vector)) {
      const data = own.get(key);
      if (typeof data === "string") {
        if (data) used.set(key, data);
        continue;
      }
      const shared = pooled.get(key);
      if (typeof shared === "string" && isUsable(shared)) used.set(key, shared);
    }
    // A page that has exactly what it uses stays the same record: caches know it by identity.
    const isComplete = own.size === used.size && [...used].every(([key]) => own.has(key));
    if (isComplete && (own.size > 0 || !(field in vector))) return vector;
    const { [field]: _old, ...rest } = vector;
    return used.size > 0 ? { ...rest, [field]: Object.fromEntries(used) } : rest;
  });
}

/** Puts a page in the place of each vector page; pages that were one record stay one. */
function forEachVector(scene: Scene, replace: (vector: PdfVector) => PdfVector): void {
  const replaced = new Map<PdfVector, PdfVector>();
  forEachUnderlay(scene, (underlay) => {
    if (!("pdfVector" in underlay) || !underlay.pdfVector) return;
    const vector = underlay.pdfVector;
    const next = replaced.get(vector) ?? replace(vector);
    replaced.set(vector, next);
    // An underlay that a plan and its version share is met twice; the second time it is done.
    replaced.set(next, next);
    underlay.pdfVector = next;
  });
}
