import { keepValues } from "../../../../foundations/model/editing/keptValues";
import type { Id, UvPoint } from "../../../../foundations/model/scene";
import { emptyBounds } from "../viewExtents";
import type { HeightLine } from "./heightPlacement";
import type { WaitingLabel } from "./labelSpots";
import {
  type DrawnLabel,
  type LabelSpec,
  movedLabel,
  type NamedBox,
  type TextHeights,
} from "./viewLabels";

/**
 * Heights whose lines have no room stand below the names of their things, wherever these stand:
 *
 *     ┌───┐    WP-12
 *     │   │╲   1'-6" AFF
 *     └───┘ ╲─
 */
export type HeightsInNames = ReadonlyMap<Id, readonly string[]>;

export function heightsInNames(withoutLine: readonly HeightLine[]): HeightsInNames {
  const heights = new Map<Id, string[]>();
  for (const { owner, part, text } of withoutLine) {
    const height = part ? `${part} ${text}` : text;
    heights.set(owner.id, [...(heights.get(owner.id) ?? []), height]);
  }
  return heights;
}

function textWith({ id, text }: LabelSpec, heights: HeightsInNames): string {
  const lines = heights.get(id);
  return lines ? [...(text ? [text] : []), ...lines].join("\n") : text;
}

const keepWaiting = keepValues<WaitingLabel>();

/** Without those that are hidden and tell no height */
export function waitingWithHeights(
  labels: readonly WaitingLabel[],
  heights: HeightsInNames,
): WaitingLabel[] {
  return labels.flatMap((label) => {
    const { spec } = label;
    const text = textWith(spec, heights);
    if (text === "" || text === spec.text) return text ? label : [];
    return keepWaiting(label, { key: "", inputs: [text] }, () => {
      return { ...label, spec: { ...spec, text } };
    });
  });
}

/** A name that the user has moved, its centre at an offset from that of its box */
export interface MovedName {
  spec: LabelSpec;
  named: NamedBox;
  offset: UvPoint;
  textHeights: TextHeights;
}

const keepMoved = keepValues<DrawnLabel>();

export function drawnMovedName(name: MovedName, heights: HeightsInNames = new Map()): DrawnLabel {
  const text = textWith(name.spec, heights);
  return keepMoved(name, { key: text }, () =>
    text ? movedLabel({ ...name.spec, text }, name, name.textHeights) : hiddenName,
  );
}

const hiddenName: DrawnLabel = { shapes: [], taken: [], reach: emptyBounds() };
