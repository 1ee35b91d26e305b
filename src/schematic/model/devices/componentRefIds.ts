import { keepValues } from "../../../foundations/model/editing/keptValues";
import { patchRecord } from "../../../foundations/model/editing/recordPatches";
import { componentIdsOfDevice } from "../../../foundations/model/editing/schematicRecords";
import { findVersion } from "../../../foundations/model/editing/versions";
import type { Id, Scene, SceneComponent } from "../../../foundations/model/scene";
import { type Drawing, drawingsOf } from "../../../physical/model/agreement/roomRecords";
import { allWallTags } from "../../../physical/model/walls/wallTags";
import { schematicPagesInWork } from "../pages/schematicPages";
import { refIdsOnPages } from "./deviceLabels";

/**
 * The ids that the schematic gives to what stands on walls and plans. Drawings show them where two
 * items have one name.
 */
export type ComponentRefIds = ReadonlyMap<Id, string>;

const keepIds = keepValues<ComponentRefIds>();
/** Those of the scenes before and after an edit, which are looked at in turn */
let latest: ComponentRefIds[] = [];

/** As long as all ids are as before, it is the very same map: no drawing then is drawn again. */
export function componentRefIds(scene: Scene): ComponentRefIds {
  const pages = schematicPagesInWork(scene);
  const [page] = pages;
  if (!page) return noIds;
  const links = allWallTags(scene).map(({ componentLinks }) => componentLinks);
  return keepIds(page, { key: "", inputs: [...pages, ...links] }, () => {
    const found = idsOfComponents(scene);
    const isFound = (known: ComponentRefIds) =>
      known.size === found.size && [...found].every(([id, refId]) => known.get(id) === refId);
    const ids = latest.find(isFound) ?? found;
    latest = [ids, ...latest.filter((known) => known !== ids)].slice(0, 2);
    return ids;
  });
}

const noIds: ComponentRefIds = new Map();

function idsOfComponents(scene: Scene): Map<Id, string> {
  const pages = schematicPagesInWork(scene);
  const refIds = refIdsOnPages(pages);
  const ids = new Map<Id, string>();
  for (const device of pages.flatMap(({ devices }) => devices)) {
    const refId = refIds.get(device.id);
    for (const id of componentIdsOfDevice(device)) if (refId) ids.set(id, refId);
  }
  for (const { componentLinks = [] } of allWallTags(scene)) {
    for (const { elevComponentId, planComponentId } of componentLinks) {
      const refId = ids.get(elevComponentId) ?? ids.get(planComponentId);
      if (refId) ids.set(elevComponentId, refId).set(planComponentId, refId);
    }
  }
  return ids;
}

// ── Versions that were left ──────────────────────────────────────────────────

/**
 * After an edit: versions of walls and plans that are no longer the last keep the ids that they
 * showed. To look at another version leaves none.
 */
export function keepRefIdsOfLeftVersions(scene: Scene, before: Scene): void {
  const former = new Map(drawingsOf(before).map((drawing) => [drawing.id, drawing]));
  for (const drawing of drawingsOf(scene)) {
    const left = former.get(drawing.id)?.versions.at(-1);
    if (!left || left.id === drawing.versions.at(-1)?.id) continue;
    keepRefIds(findVersion<Drawing>(drawing, left.id), componentRefIds(before));
  }
}

/** Versions of projects that were saved without them keep those that they show today. */
export function keepRefIdsOfOldVersions(scene: Scene): void {
  const refIds = componentRefIds(scene);
  for (const version of drawingsOf(scene).flatMap(({ versions }) => versions.slice(0, -1))) {
    const isKept = version.components.some(({ refId }) => refId !== undefined);
    if (!isKept) keepRefIds(version, refIds);
  }
}

function keepRefIds(
  version: { components: SceneComponent[] } | undefined,
  refIds: ComponentRefIds,
): void {
  for (const component of version?.components ?? []) {
    patchRecord(component, { refId: refIds.get(component.id) ?? "" });
  }
}

/** A version in work as it would be kept */
export function withRefIds<V extends { components: SceneComponent[] }>(
  version: V,
  refIds: ComponentRefIds,
): V {
  const components = version.components.map((component) => ({ ...component }));
  keepRefIds({ components }, refIds);
  return { ...version, components };
}
