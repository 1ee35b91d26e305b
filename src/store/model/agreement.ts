import {
  type Copies,
  copyRecords,
  hasSameFields,
  putBackOriginals,
} from "../../foundations/model/editing/recordCopies";
import type { Scene, SchematicDocument } from "../../foundations/model/scene";
import {
  agreeInRoom,
  followFreeEnds,
  followingItems,
  followMove,
} from "../../physical/model/agreement/agreeingRoom";
import { followingTags, moveTags } from "../../physical/model/agreement/followingTags";
import { keepRefIdsOfLeftVersions } from "../../schematic/model/devices/componentRefIds";
import { syncCopiesOfPage } from "../../schematic/model/devices/deviceLookups";
import { giveFlagLetters } from "../../schematic/model/drawing/flags/flagLetters";
import { unlinkLostComponents } from "./deleteCascade";
import { drawingsInWork, withDrawingsInWork } from "./drawingsInWork";
import { followEquipment } from "./linkedEquipment";
import { cloneSceneParts, physicalCloneKeys } from "./sceneClone";

/**
 * Brings all drawings of a project into agreement, whatever was edited: the only place that does. The
 * commit calls it with the scene before and after; what an edit has changed is what differs.
 *
 * - The drawing that was edited is the truth. Its change goes from drawing to drawing.
 * - Only the versions in work take part: see `drawingsInWork.ts`.
 * - A look is no edit, and changes nothing.
 */

/** After an edit. Changes the scene, which is a copy of its own. */
export function bringIntoAgreement(scene: Scene, before: Scene): void {
  const [now, was] = [drawingsInWork(scene), drawingsInWork(before)];
  const goneOn = pagesAtOtherVersion(now, was);
  for (const page of goneOn) syncCopiesOfPage(now, page);
  // An older page that only comes up names its devices on other pages, but no equipment.
  const isLook = goneOn.length === 0 && pagesAtOtherVersion(scene, before).length > 0;
  followEquipment(now, was, { fromDevices: !isLook });
  agreeInRoom(now, was);
  unlinkLostComponents(now, was);
  giveFlagLetters(now);
  keepRefIdsOfLeftVersions(scene, before);
}

function pagesAtOtherVersion(scene: Scene, before: Scene): SchematicDocument[] {
  const former = new Map(before.schematicDocuments?.map((page) => [page.id, page]));
  return (scene.schematicDocuments ?? []).filter(({ id, currentVersionId }) => {
    const was = former.get(id);
    return was && was.currentVersionId !== currentVersionId;
  });
}

// ── Drags ────────────────────────────────────────────────────────────────────

/** One move of a drag: other drawings follow it live. What the move left alone stays as it is. */
export function withFollowingItems(scene: Scene, before: Scene): Scene {
  const [drawn, was] = [drawingsInWork(scene), drawingsInWork(before)];
  const now = withFollowingTags(drawn, was);
  const components = followingItems(now, was);
  const next = components.size === 0 ? now : cloneSceneParts(now, { components });
  if (next !== now) followMove(next, was);
  followFreeEnds(next, was);
  return drawn === scene ? next : withDrawingsInWork(scene, next);
}

function withFollowingTags(scene: Scene, before: Scene): Scene {
  const patches = followingTags(scene, before);
  if (patches.size === 0) return scene;
  const next = cloneSceneParts(scene, { wallTags: [...patches.keys()] });
  moveTags(next, patches);
  return next;
}

/** The end of a drag: things that stand before other walls by now hang on them. */
export function withDraggedItemsSettled(scene: Scene, before: Scene): Scene {
  const drawn = physicalPart(scene);
  if (hasSameFields(drawn, physicalPart(before))) return scene;
  const copies: Copies = new Map();
  const next = { ...scene, ...copyRecords(drawn, copies) };
  agreeInRoom(drawingsInWork(next), drawingsInWork(before));
  const settled = physicalPart(next);
  putBackOriginals(settled, drawn, copies);
  return hasSameFields(settled, drawn) ? scene : { ...scene, ...settled };
}

/** All that a drag on walls and plans may change, with the sheets that show them */
function physicalPart(scene: Scene): Partial<Scene> {
  return Object.fromEntries(
    [...physicalCloneKeys, "sheet" as const].map((key) => [key, scene[key]]),
  );
}
