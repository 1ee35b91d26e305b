/*
 * Gives fields, texts, lines, the logo and the revision table one kind of key, and finds items,
 * bounds and selections by it. Keys are plain strings that findTemplateItem takes apart again; the
 * bounds functions go through it, so a key that names nothing gives null there too. Selecting by a
 * rectangle runs over all keys and keeps their stacking order.
 */
import type {
  Rect4,
  TemplateField,
  TemplateLine,
  TemplateRevisionTable,
  TemplateText,
  TitleBlockTemplate,
} from "../../../foundations/model/scene";
import { boundsOfPoints, rectCorners, rectHolds, rectsTouch } from "../analysis/rectangles";
import { revisionTableBox } from "../revisionGrid";
import { templateTextBounds } from "../templateText";

/**
 * Names one item of a template. Fields have ids; texts and lines are named by their places in the
 * template's lists, so that after a removal the same key names another item.
 */
export type TemplateItemKey =
  `field:${string}` | `text:${number}` | `line:${number}` | "logo" | "table";

export function fieldKey(id: string): TemplateItemKey {
  return `field:${id}`;
}

export function textKey(place: number): TemplateItemKey {
  return `text:${place}`;
}

export function lineKey(place: number): TemplateItemKey {
  return `line:${place}`;
}

/** What a key names */
export type TemplateItem =
  | { kind: "field"; field: TemplateField }
  | { kind: "text"; place: number; text: TemplateText }
  | { kind: "line"; place: number; line: TemplateLine }
  | { kind: "logo"; box: Rect4 }
  | { kind: "table"; table: TemplateRevisionTable };

export function findTemplateItem(
  template: TitleBlockTemplate,
  key: TemplateItemKey,
): TemplateItem | null {
  const { fields, texts, lines, logo, revisionTable } = template;
  if (key === "logo") return logo ? { kind: "logo", box: logo.box } : null;
  if (key === "table") return revisionTable ? { kind: "table", table: revisionTable } : null;
  // Cuts at the first colon only, so an id with a colon of its own stays whole: "field:a:b" looks
  // for "a:b".
  const name = key.slice(key.indexOf(":") + 1);
  if (key.startsWith("field:")) {
    const field = fields.find(({ id }) => id === name);
    return field ? { kind: "field", field } : null;
  }
  const place = Number(name);
  if (key.startsWith("text:")) {
    const text = texts[place];
    return text ? { kind: "text", place, text } : null;
  }
  // Only line keys are left by now. A place past the end of the list gives undefined, and so null.
  const line = lines[place];
  return line ? { kind: "line", place, line } : null;
}

/** From the lowest to the topmost, as they lie on the drawing. */
export function allTemplateItemKeys(template: TitleBlockTemplate): TemplateItemKey[] {
  const { fields, texts, lines, logo, revisionTable } = template;
  // Callers can rely on this order for what lies on top: lines come first and fields last.
  return [
    ...lines.map((_, place) => lineKey(place)),
    ...(revisionTable ? (["table"] as const) : []),
    ...texts.map((_, place) => textKey(place)),
    ...(logo ? (["logo"] as const) : []),
    ...fields.map(({ id }) => fieldKey(id)),
  ];
}

// ── Bounds ───────────────────────────────────────────────────────────────────

export function templateItemBounds(
  template: TitleBlockTemplate,
  key: TemplateItemKey,
): Rect4 | null {
  const item = findTemplateItem(template, key);
  switch (item?.kind) {
    case "field":
      return item.field.box;
    case "text":
      return templateTextBounds(item.text);
    case "line":
      // A line without points has no bounds, so a rectangle can't select it.
      return item.line.points.length > 0 ? boundsOfPoints(item.line.points) : null;
    case "logo":
      return item.box;
    case "table":
      return revisionTableBox(item.table);
    default:
      return null;
  }
}

export function templateItemsBounds(
  template: TitleBlockTemplate,
  keys: readonly TemplateItemKey[],
): Rect4 | null {
  // Keys without bounds are skipped and don't spoil the result for the rest; null comes back only
  // when no key has any.
  const boxes = keys.flatMap((key) => {
    const box = templateItemBounds(template, key);
    return box ? [box] : [];
  });
  // The corners of all boxes together span the common box: [0, 0, 1, 1] and [2, 3, 4, 5] give [0,
  // 0, 4, 5].
  return boxes.length > 0 ? boundsOfPoints(boxes.flatMap(rectCorners)) : null;
}

/** The items wholly inside a box, or also those that it only touches. */
export function templateItemsInRect(
  template: TitleBlockTemplate,
  rect: Rect4,
  wholly: boolean,
): TemplateItemKey[] {
  return allTemplateItemKeys(template).filter((key) => {
    const bounds = templateItemBounds(template, key);
    if (!bounds) return false;
    // A box is convex, so four corners inside mean that the whole item is inside.
    return wholly
      ? rectCorners(bounds).every((corner) => rectHolds(rect, corner))
      : rectsTouch(bounds, rect);
  });
}
