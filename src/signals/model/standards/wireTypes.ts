import type {
  Id,
  SchematicLink,
  SchematicStandards,
  SignalClass,
} from "../../../foundations/model/scene";
import { completeStandards } from "./defaultStandards";
import { type LineStyle, lineStyleOf } from "./signalLookups";

/** The formats of wires as the user picks some of them, by their signal. */
interface WireTypeGroup {
  id: Id;
  name: string;
  formats: readonly WireType[];
}

export interface WireType {
  id: Id;
  label: string;
  line: Pick<LineStyle, "color" | "lineStyle">;
  /** How many of the given wires are of this type */
  count: number;
}

/** In the order of the legend. Formats that the standards lack come last, in a group of their own. */
export function wireTypeGroups(
  links: readonly Pick<SchematicLink, "format">[],
  standards: SchematicStandards,
): WireTypeGroup[] {
  const current = completeStandards(standards);
  const counts = new Map<Id, number>();
  for (const { format } of links) counts.set(format, (counts.get(format) ?? 0) + 1);

  const groups = current.signalClasses.toSorted(compareInLegend).map(({ id: signal, name }) => ({
    id: signal,
    name,
    formats: current.formats
      .filter(({ signalId }) => signalId === signal)
      .map(({ id, label }) => {
        const line = lineStyleOf({ signal, format: id }, current);
        return { id, label, line, count: counts.get(id) ?? 0 };
      }),
  }));
  const listed = new Set(groups.flatMap(({ formats }) => formats.map(({ id }) => id)));
  const unknown = [...counts]
    .filter(([id]) => !listed.has(id))
    .map(([id, count]) => ({ id, label: id, line: unknownLine, count }))
    .sort((a, b) => a.id.localeCompare(b.id));
  return [...groups, { id: "", name: "Not defined", formats: unknown }].filter(
    ({ formats }) => formats.length > 0,
  );
}

const unknownLine: WireType["line"] = { color: "#94a3b8", lineStyle: "solid" };

function compareInLegend(a: SignalClass, b: SignalClass): number {
  return (a.legendOrder ?? 999) - (b.legendOrder ?? 999) || a.name.localeCompare(b.name);
}

/**
 * Picks these formats, or drops them when all of them are picked. Null stands for all formats, also
 * for those that the project gets later.
 */
export function togglePickedFormats(
  groups: readonly WireTypeGroup[],
  picked: readonly Id[] | null,
  toggledIds: readonly Id[],
): Id[] | null {
  const all = groups.flatMap(({ formats }) => formats.map(({ id }) => id));
  const isPicked = (id: Id) => !picked || picked.includes(id);
  const drops = toggledIds.every(isPicked);
  const next = all.filter((id) => (toggledIds.includes(id) ? !drops : isPicked(id)));
  return next.length === all.length ? null : next;
}
