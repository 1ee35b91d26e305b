import { currentSchematicPages } from "../../foundations/model/editing/schematicRecords";
import type { Scene, SchematicLink } from "../../foundations/model/scene";
import { allSchematicLinks } from "../../schematic/model/devices/deviceLookups";
import { namedWires } from "../../schematic/model/wires/lostWires";

/**
 * Tells of wires that are out of sight since another version has come up, also of those that only that
 * one has; null without any.
 */
export function waitingWiresMessage(
  before: Scene,
  after: Scene,
  ownLinks: readonly SchematicLink[] = [],
): string | null {
  const drawn = new Set([...allSchematicLinks(before), ...ownLinks].map(({ id }) => id));
  const waiting = currentSchematicPages(after).flatMap((page) => page.waitingLinks ?? []);
  const wires = waiting.map(({ link }) => link).filter(({ id }) => drawn.has(id));
  const hidden = namedWires(wires);
  if (!hidden) return null;
  return hidden.isOne
    ? `${hidden.names} is hidden until a version with its jack is open again.`
    : `${hidden.names} are hidden until a version with their jacks is open again.`;
}
