import type { SchematicLink, SchematicStandards } from "../../../foundations/model/scene";
import { textWidth } from "../../../foundations/model/text/drawingFont";
import { formatLabel } from "../../../signals/model/standards/signalLookups";
import { gridCeil } from "../geometry/schematicGrid";

/** What the labels on wires say, and how much room they take. */

/** Middle of an end label, along the wire from its jack. */
export const labelEndOffset = 30;
const LABEL_GAP = 7;

const cablePillFont = { size: 8.5, weight: 700 } as const;
const MIN_PILL_WIDTH = 26;
const PILL_MARGIN = 10;

export function cablePillWidth(text: string): number {
  const { size, weight } = cablePillFont;
  return Math.max(MIN_PILL_WIDTH, textWidth(text, size, weight) + PILL_MARGIN);
}

/** What a wire is called on its label: its number, else what it carries. */
export function cableText(
  link: Pick<SchematicLink, "cableId" | "format">,
  standards: SchematicStandards,
): string {
  return link.cableId?.trim() || formatLabel(link.format, standards);
}

/** How long a run must be so that an end label finds room on it. */
export function endLabelReach(text: string, snap = true): number {
  const reach = labelEndOffset + cablePillWidth(text) / 2 + LABEL_GAP;
  return gridCeil(reach, snap);
}
