import type { Id } from "../../../foundations/model/scene";
import type { EndName } from "../wires/wireEnds";

/** Names of the drawn pieces of wires: routes, paths and what a marquee has hit are kept by them. */

export function lineId(linkId: Id): string {
  return `line:${linkId}`;
}

export function portableId(linkId: Id): string {
  return `portable:${linkId}`;
}

interface FlagEnd {
  link: { id: Id };
  end: EndName;
}

/** The stub of a flag. */
export function stubId({ link, end }: FlagEnd): string {
  return `stub:${link.id}:${end}`;
}

/** The way of one wire to the flag that it shares with others. */
export function branchId({ link, end }: FlagEnd): string {
  return `branch:${link.id}:${end}`;
}

/** The wire that a piece belongs to. */
export function linkIdOfElementId(id: string): Id | null {
  const [, kind, rest] = /^(line|portable|stub|branch):(.*)$/s.exec(id) ?? [];
  if (rest === undefined) return null;
  if (kind === "line" || kind === "portable") return rest;
  const end = rest.lastIndexOf(":");
  return end < 0 ? rest : rest.slice(0, end);
}
