import { recordOf } from "../../foundations/model/files/unknownValues";
import type { SchematicStandards } from "../../foundations/model/scene";
import { readStoredJson } from "../../foundations/services/pageStorage";
import { defaultStandards } from "../model/standards/defaultStandards";

const signalColorsKey = "ondrel.schematic.signalColors.v1";

/** The built-in standards in the signal colours that this user keeps on this machine, if any. */
export function standardsInOwnColors(): SchematicStandards {
  const standards = defaultStandards();
  const colors = recordOf(readStoredJson(signalColorsKey));
  for (const signalClass of standards.signalClasses) {
    const color = colors[signalClass.id];
    if (typeof color === "string" && /^#[0-9a-fA-F]{6}$/.test(color)) signalClass.color = color;
  }
  return standards;
}
