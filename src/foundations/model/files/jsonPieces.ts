import { isRecord } from "./unknownValues";

/** Lists are written in groups of this many items, which take a moment. */
const GROUP = 50;
/** Down to here stand a project's drawings, each with its lists. */
const DRAWINGS = 4;

/**
 * The text that `JSON.stringify` gives, in pieces: a large project takes so long that the window
 * would stand still. `space` indents as there; without it, the text is as short as it can be.
 */
export function* jsonPieces(value: unknown, space = "", depth = 0): Generator<string> {
  const outer = space && `\n${space.repeat(depth)}`;
  const inner = outer + space;
  if (!isLong(value, depth)) {
    yield textOf(value, space, depth);
  } else if (!Array.isArray(value)) {
    let start = "{";
    for (const [key, field] of Object.entries(value)) {
      if (field === undefined) continue;
      yield `${start}${inner}${JSON.stringify(key)}:${space && " "}`;
      yield* jsonPieces(field, space, depth + 1);
      start = ",";
    }
    yield start === "{" ? "{}" : `${outer}}`;
  } else if (value.some((item) => isLong(item, depth + 1))) {
    for (const [at, item] of value.entries()) {
      yield (at === 0 ? "[" : ",") + inner;
      yield* jsonPieces(item, space, depth + 1);
    }
    yield `${outer}]`;
  } else {
    for (let at = 0; at < value.length; at += GROUP) {
      const group = textOf(value.slice(at, at + GROUP), space, depth);
      yield (at === 0 ? "[" : ",") + group.slice(1, -1 - outer.length);
    }
    yield `${outer}]`;
  }
}

/** As it stands at this depth: within as many lists, of which nothing but the indentation is kept. */
function textOf(value: unknown, space: string, depth: number): string {
  if (!space) return JSON.stringify(value) ?? "null";
  let nested = value;
  for (let level = 0; level < depth; level++) nested = [nested];
  const before = depth * (2 + (space.length * (depth + 1)) / 2);
  const after = depth * (2 + (space.length * (depth - 1)) / 2);
  const text = JSON.stringify(nested, null, space) ?? "null";
  return text.slice(before, text.length - after);
}

/** Only what holds a long list itself counts: to look deeper would take as long as to write it. */
function isLong(value: unknown, depth: number): value is unknown[] | Record<string, unknown> {
  if (Array.isArray(value)) return value.length > GROUP || (depth < DRAWINGS && value.length > 0);
  if (!isRecord(value)) return false;
  return depth < DRAWINGS || Object.values(value).some((field) => isLongList(field));
}

const isLongList = (value: unknown) => Array.isArray(value) && value.length > GROUP;
