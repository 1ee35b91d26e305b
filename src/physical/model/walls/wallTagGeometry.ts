import type { WallTag } from "../../../foundations/model/scene";

/** Lower text in the bubble of a tag that no sheet shows yet. */
export const defaultTagBottomLabel = "--";

/** Fills in the bubble texts that a tag lacks; older files know only `label`. */
export function defaultWallTagLabels(tag: WallTag, elevationTag: string | undefined): void {
  tag.labelTop ||= tag.label || elevationTag || "A";
  tag.labelBottom ||= defaultTagBottomLabel;
}
