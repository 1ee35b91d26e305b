import type { Scene } from "../../foundations/model/scene";
import { canBeDrawn, isSvg } from "../../foundations/services/pictureTrial";

/** One clear point */
const BLANK_PICTURE =
  "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";

/**
 * Blanks the pictures of a project that would hang the window, in place. Gives how many they were,
 * as the file may come from anybody.
 */
export async function blankHangingPictures(scene: Scene): Promise<number> {
  const places = new Map<string, (() => void)[]>();
  collectPictures(scene, places);
  const outcomes = await Promise.all(
    [...places].map(async ([picture, blanks]) => {
      if (await canBeDrawn(picture)) return 0;
      for (const blank of blanks) blank();
      return 1;
    }),
  );
  return outcomes.reduce((sum: number, hanging) => sum + hanging, 0);
}

function collectPictures(holder: object, places: Map<string, (() => void)[]>): void {
  for (const [key, value] of Object.entries(holder)) {
    if (typeof value === "object" && value !== null) collectPictures(value, places);
    if (typeof value !== "string" || !isSvg(value)) continue;
    const blank = () => Object.assign(holder, { [key]: BLANK_PICTURE });
    places.set(value, [...(places.get(value) ?? []), blank]);
  }
}
