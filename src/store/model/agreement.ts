import {
  type Copies,
  copyRecords,
  hasSameFields,
  putBackOriginals,
} from "../../foundations/model/editing/recordCopies";
import type { Scene } from "../../foundations/model/scene";
import type { UserLibrary } from "../../library/model/userLibrary";
import {
  agreeInRoom,
  draggedItems,
  followDrag,
  followFreeEnds,
} from "../../physical/model/agreement/agreeingRoom";
import { followingTags, moveTags } from "../../physical/model/agreement/measuredWalls";
import { giveFlagLetters } from "../../schematic/model/drawing/flags/flagLetters";
import { followWallsOnSheets } from "../../sheets/model/sheetNumbersOnPlans";
import { lostComponentIds, unlinkLostComponents } from "./deleteCascade";
import { followEquipment } from "./linkedEquipment";
import { rejoinReturnedEquipment, rememberLostEquipment } from "./returnedEquipment";
import { cloneSceneParts, physicalCloneKeys } from "./sceneClone";

/**
 * Brings all drawings of a project into agreement, whatever was edited: the only place that does. The
 * commit calls it with the scene before and after, both with every drawing in work (`editScope.ts`);
 * what an edit has changed is what differs. The drawing that was edited is the truth, and its change
 * goes from drawing to drawing.
 */

/** After an edit. Changes the scene, which is a copy of its own. */
export function bringIntoAgreement(scene: Scene, before: Scene, library: UserLibrary): void {
  followEquipment(scene, before, library);
  agreeInRoom(scene, before);
  const lost = lostComponentIds(scene, before);
  if (lost.size > 0) {
    rememberLostEquipment(scene, before, lost);
    unlinkLostComponents(scene, before, lost);
  }
  rejoinReturnedEquipment(scene, before);
  followWallsOnSheets(scene, before);
  giveFlagLetters(scene);
}

// ── Drags ────────────────────────────────────────────────────────────────────

/**
 * What a drag has changed since its press, which was with the scene `before`, comes to all other
 * drawings live.
 */
export function withFollowingItems(scene: Scene, before: Scene): Scene {
  const now = withFollowingTags(scene, before);
  const { ids: components, takesOthers } = draggedItems(now, before);
  if (components.size === 0) return now;
  const next = cloneSceneParts(now, { components });
  if (takesOthers) followDrag(next, before);
  followFreeEnds(next, before);
  return next;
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
  agreeInRoom(next, before);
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
