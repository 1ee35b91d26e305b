/*
 * Tries the pictures of a scene and words one message about those that stay blank, with the places
 * that hold them. The set of blank pictures decides: when it is empty the result is null,
 * otherwise the title block and the five kinds of drawing are searched for them.
 */
import type { Scene, ViewKind } from "../../foundations/model/scene";
import {
  blankPicturesText,
  picturesIn,
  tryPictures,
} from "../../foundations/services/pictureTrial";
import { panePageList } from "../model/panePageList";

/** Readies the pictures of a project from outside. Gives what to tell about those that stay blank. */
export async function tryProjectPictures(scene: Scene): Promise<string | null> {
  const blank = await tryPictures(scene);
  if (blank.size === 0) return null;
  const places = placesOf(scene, blank);
  // Five places are listed in full; with six or more, the first five are followed by "and others".
  const listed = places.length > 5 ? [...places.slice(0, 5), "and others"] : places;
  return `${blankPicturesText(blank)}: ${listed.join(", ")}. The project keeps what was in the file.`;
}

function placesOf(scene: Scene, pictures: ReadonlySet<string>): string[] {
  const drawings: [ViewKind, readonly object[] | undefined][] = [
    ["sheet", scene.sheet?.pages],
    ["schematic", scene.schematicDocuments],
    ["elevation", scene.wallElevations],
    ["plan", scene.planDocuments],
    ["plate", scene.wallplates],
  ];
  const holdsOne = (record: object) => [...picturesIn(record)].some((one) => pictures.has(one));
  const titleBlock = scene.sheet && holdsOne(scene.sheet.titleBlock) ? ["title block"] : [];
  const places = drawings.flatMap(([kind, records = []]) => {
    const { items } = panePageList(scene, kind);
    // Record and label are matched by index, so `panePageList` must keep the order of the records,
    // or the message names the wrong page.
    return records.flatMap((record, i) => (holdsOne(record) ? `${kind} ${items[i]?.label}` : []));
  });
  return [...titleBlock, ...places];
}
