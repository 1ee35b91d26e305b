import { drawingLabels } from "../../../foundations/model/canvas/viewKinds";
import type { Scene, ViewKind, WallTag } from "../../../foundations/model/scene";
import { planDocumentById } from "../plans/planDocuments";
import { wallElevationById } from "../walls/wallElevations";
import { tagLabels } from "./wallTagGeometry";
import { allWallTags } from "./wallTags";

/** Tells the tags of one elevation apart by their plan, then by their mark, then by their number. */
export function wallTagJumpLabel(scene: Scene, tag: WallTag, tags: readonly WallTag[]): string {
  if (tags.length < 2) return drawingLabels.plan;
  const planName = (other: WallTag) =>
    planDocumentById(scene, other.planDocumentId)?.name?.trim() || drawingLabels.plan;
  const name = planName(tag);
  const onNamesakes = tags.filter((other) => planName(other) === name);
  if (onNamesakes.length < 2) return name;
  const mark = tag.labelTop?.trim();
  const isMarkUnique = onNamesakes.filter((other) => other.labelTop?.trim() === mark).length < 2;
  if (mark && isMarkUnique) return `${name} ${mark}`;
  return `${name} ${onNamesakes.findIndex(({ id }) => id === tag.id) + 1}`;
}

interface WallTagEntry {
  tag: WallTag;
  /** Both texts of the bubble: "A / 101". */
  mark: string;
  label: string;
}

/** The wall tags of all plans, as the user picks one to be shown on a sheet. */
export function wallTagEntries(scene: Scene): WallTagEntry[] {
  const hasSeveralPlans = (scene.planDocuments?.length ?? 0) > 1;
  return allWallTags(scene).flatMap((tag) => {
    const elevation = wallElevationById(scene, tag.wallElevationId);
    if (!elevation) return [];
    const { top, bottom } = tagLabels(tag, elevation.tag);
    const mark = `${top} / ${bottom}`;
    const kind: ViewKind = tag.viewKind === "section" ? "section" : "elevation";
    const plan = planDocumentById(scene, tag.planDocumentId);
    const onPlan = hasSeveralPlans && plan ? ` · ${plan.name}` : "";
    return { tag, mark, label: `${mark} — ${elevation.name} ${kind}${onPlan}` };
  });
}
