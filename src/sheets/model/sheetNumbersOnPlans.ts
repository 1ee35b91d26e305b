import { namedDrawingId, sheetNumbersShowing } from "../../foundations/model/paper/sheetViewports";
import type { Scene, SheetPage, WallTag } from "../../foundations/model/scene";
import { defaultTagBottomLabel } from "../../physical/model/wallTags/wallTagGeometry";
import { allWallTags } from "../../physical/model/wallTags/wallTags";

/**
 * Markers on plans name the sheet that shows their wall. Those that named this one follow its new
 * number. `before` is the project with the old one: a number that is being typed may be empty for a
 * while, or that of another sheet. Changes the plans of the scene that it is given.
 */
export function renameSheetOnPlans(scene: Scene, before: Scene, page: SheetPage): void {
  const sheets = before.sheet?.pages ?? [];
  const oldNumber = sheets.find(({ id }) => id === page.id)?.sheetNumber.trim();
  const hasNamesake = sheets.some(
    ({ id, sheetNumber }) => id !== page.id && sheetNumber.trim() === oldNumber,
  );
  const walls = new Set(page.viewports.map(namedDrawingId));
  const namedThisSheet = ({ labelBottom, unnumberedSheetId, wallElevationId }: WallTag) => {
    const name = labelBottom?.trim() || defaultTagBottomLabel;
    if (name === defaultTagBottomLabel) return unnumberedSheetId === page.id;
    return name === oldNumber && (!hasNamesake || walls.has(wallElevationId));
  };

  const followers = allWallTags(before).filter(namedThisSheet);
  const ids = new Set(followers.map(({ id }) => id));
  for (const tag of allWallTags(scene)) {
    if (!ids.has(tag.id)) continue;
    tag.labelBottom = page.sheetNumber;
    if (page.sheetNumber.trim()) delete tag.unnumberedSheetId;
    else tag.unnumberedSheetId = page.id;
  }
}

/**
 * A marker that names the sheet of its wall goes on doing so when the wall is taken off that sheet and stands
 * on just one other, at once or later. Changes the plans of the scene that it is given.
 */
export function followWallsOnSheets(scene: Scene, before: Scene): void {
  for (const tag of allWallTags(scene)) {
    const name = tag.labelBottom?.trim();
    if (!name) continue;
    const [number, ...others] = sheetNumbersShowing(scene, tag.wallElevationId);
    if (!number || number === name || others.length > 0) continue;
    const former = sheetNumbersShowing(before, tag.wallElevationId);
    const isSheet = scene.sheet?.pages.some(({ sheetNumber }) => sheetNumber.trim() === name);
    if (former.includes(name) || (former.length === 0 && isSheet)) tag.labelBottom = number;
  }
}
