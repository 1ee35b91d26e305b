import { slugText } from "../../../foundations/model/text/textRules";

/** Library files take ids of up to 40 letters, and one that is taken gets a number. */
const LONGEST_ID = 36;

/**
 * An id for a class, format or connector that the user names: "Stage Box" becomes "stage-box",
 * or "stage-box-2" when that is taken. Pass the records of every list in which it must be free.
 */
export function uniqueStandardsId(name: string, existing: readonly { id: string }[]): string {
  const taken = new Set(existing.map((record) => record.id));
  const slug = idOfName(name);
  if (!taken.has(slug)) return slug;
  for (let number = 2; number < 500; number++) {
    if (!taken.has(`${slug}-${number}`)) return `${slug}-${number}`;
  }
  return `${slug}-${Date.now().toString(36)}`;
}

/** Whether an id was made from one of the names; whoever was called otherwise since keeps his id. */
export function isIdOfOne(names: readonly string[], id: string): boolean {
  return names.some((name) => [id, id.replace(/-\d+$/, "")].includes(idOfName(name)));
}

function idOfName(name: string): string {
  return slugText(name).slice(0, LONGEST_ID) || "class";
}
