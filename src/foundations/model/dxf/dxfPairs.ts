import { splitTextLines } from "../text/textRules";

/**
 * A text DXF is a list of pairs of lines: a group code that says what follows, and its value. Code
 * 0 begins the next thing.
 */
export interface DxfPair {
  code: number;
  /** As written, with its blanks; only letters written as numbers are letters again. */
  value: string;
}

export interface DxfEntity {
  type: string;
  groups: DxfPair[];
  /** The vertices of a POLYLINE, the attributes of an INSERT. */
  children: DxfEntity[];
}

interface DxfSections {
  header: DxfPair[];
  tables: DxfPair[];
  blocks: DxfPair[];
  entities: DxfPair[];
}

/** Throws a sentence for the user when the text is no DXF. */
export function parseDxfPairs(text: string): DxfPair[] {
  const lines = splitTextLines(text);
  const pairs: DxfPair[] = [];
  for (let i = 0; i + 1 < lines.length; i += 2) {
    const code = Number.parseInt(lines[i] ?? "", 10);
    const value = withLetters(lines[i + 1] ?? "");
    if (Number.isNaN(code)) {
      throw new Error("This file is not a text DXF. Save it from CAD as an ASCII DXF.");
    }
    pairs.push({ code, value });
    // Some programs leave blank lines behind the end mark.
    if (code === 0 && value.trim() === "EOF") break;
  }
  return pairs;
}

/** What the code page of a file lacks is written as a number: \U+00F6 for ö. */
function withLetters(value: string): string {
  if (!value.includes("\\U+")) return value;
  return value.replace(/\\U\+([0-9A-F]{4})/gi, (_, digits: string) =>
    String.fromCharCode(Number.parseInt(digits, 16)),
  );
}

/** The pairs of the sections that hold a drawing; all others are left out. */
export function splitDxfSections(pairs: readonly DxfPair[]): DxfSections {
  const sections: DxfSections = { header: [], tables: [], blocks: [], entities: [] };
  let open: DxfPair[] | undefined;
  for (let i = 0; i < pairs.length; i++) {
    const pair = pairs[i] as DxfPair;
    const mark = pair.code === 0 ? pair.value.trim() : "";
    if (mark === "SECTION") {
      i += 1;
      const name = pairs[i]?.value.trim().toLowerCase() ?? "";
      open = Object.hasOwn(sections, name) ? sections[name as keyof DxfSections] : undefined;
    } else if (mark === "ENDSEC") {
      open = undefined;
    } else {
      open?.push(pair);
    }
  }
  return sections;
}

/** Without those that are drawn invisible. */
export function groupDxfEntities(pairs: readonly DxfPair[]): DxfEntity[] {
  const entities: DxfEntity[] = [];
  let parent: DxfEntity | undefined;
  for (const entity of flatEntities(pairs)) {
    const isSeen = dxfGroupNumber(entity, 60) !== 1;
    if (entity.type === "SEQEND") {
      parent = undefined;
    } else if (parent && (entity.type === "VERTEX" || entity.type === "ATTRIB")) {
      if (isSeen) parent.children.push(entity);
    } else {
      if (isSeen) entities.push(entity);
      parent = takesChildren(entity) ? entity : undefined;
    }
  }
  return entities;
}

function flatEntities(pairs: readonly DxfPair[]): DxfEntity[] {
  const entities: DxfEntity[] = [];
  for (const pair of pairs) {
    if (pair.code === 0) entities.push({ type: pair.value.trim(), groups: [], children: [] });
    else entities.at(-1)?.groups.push(pair);
  }
  return entities;
}

/** The building stands in model space; paper space has the frame round it, in millimetres of paper. */
export function splitDxfSpaces(entities: readonly DxfEntity[]) {
  const isOnPaper = (entity: DxfEntity) => dxfGroupNumber(entity, 67) === 1;
  return {
    model: entities.filter((entity) => !isOnPaper(entity)),
    paper: entities.filter(isOnPaper),
  };
}

function takesChildren(entity: DxfEntity): boolean {
  return (
    entity.type === "POLYLINE" || (entity.type === "INSERT" && dxfGroupNumber(entity, 66) === 1)
  );
}

// ── Values of an entity: the first group with a code counts ──────────────────

export function dxfGroupNumber(entity: DxfEntity, code: number, fallback = 0): number {
  const value = Number.parseFloat(findGroup(entity, code)?.value ?? "");
  return Number.isFinite(value) ? value : fallback;
}

export function dxfGroupText(entity: DxfEntity, code: number, fallback = ""): string {
  return findGroup(entity, code)?.value.trim() ?? fallback;
}

export function dxfHasGroup(entity: DxfEntity, code: number): boolean {
  return findGroup(entity, code) !== undefined;
}

function findGroup(entity: DxfEntity, code: number): DxfPair | undefined {
  return entity.groups.find((group) => group.code === code);
}

// ── Settings of the drawing ──────────────────────────────────────────────────

/** 0 when the drawing doesn't say. */
export function dxfHeaderInt(header: readonly DxfPair[], name: string): number {
  const [value] = dxfHeaderValues(header, name);
  return Number.parseInt(value?.value ?? "", 10) || 0;
}

/** The pairs behind a setting's name, as many as a point in space has. */
export function dxfHeaderValues(header: readonly DxfPair[], name: string): DxfPair[] {
  const at = header.findIndex(({ code, value }) => code === 9 && value.trim() === name);
  return at < 0 ? [] : header.slice(at + 1, at + 4);
}

/** By the code in `$INSUNITS`. Missing: no unit, or one that no building is drawn in. */
export const millimetresPerDxfUnit: Readonly<Record<number, number>> = {
  1: 25.4,
  2: 304.8,
  4: 1,
  5: 10,
  6: 1000,
  10: 914.4,
  14: 100,
  // Feet of land surveyors
  21: 1_200_000 / 3937,
};
