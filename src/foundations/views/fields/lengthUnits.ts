import { createContext, use } from "react";
import type { DisplayUnits } from "../../model/text/lengths";

/** The units of the open project: fields that hold inches show and read those. */
export const LengthUnits = createContext<DisplayUnits>("ftIn");

/** What a number alone means in such a field, for its label. */
export function useFieldUnit(): "in" | "mm" {
  return use(LengthUnits) === "mm" ? "mm" : "in";
}
