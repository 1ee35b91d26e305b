import type { ComponentKind, Id, SceneComponent, Size } from "../../../foundations/model/scene";
import {
  type SearchText,
  searchMatcher,
  searchText,
} from "../../../foundations/model/text/searchText";
import { slugText } from "../../../foundations/model/text/textRules";
import { roleLabelWithBadge } from "../../../library/model/deviceRoles";
import { findBuiltInProduct } from "../../../library/model/products";
import { findUserElevationPart, type UserPartEntry } from "../../../library/services/libraryState";
import { rackParts, rackSeriesTemplates } from "../racks/rackCatalogue";
import { blankRackParts, personParts, touchPanelParts, wallParts } from "./elevationPartTable";
import { gearParts } from "./gearParts";

/** Something that can be placed in elevations, sections and plans. */
export interface ElevationPart {
  id: Id;
  kind: ComponentKind;
  make?: string;
  model: string;
  size: Size;
  /** Drawing layer that a placed component takes; the user's own parts name none. */
  defaultLayer?: string;
  /** Label that a placed component takes */
  defaultLabel?: string;
  /** Only for what goes into a rack, and for racks */
  ruCount?: number;
  railSpan?: number;
  rackSeries?: string;
  /** Device role; user parts only */
  role?: string;
}

export const builtInElevationParts: readonly ElevationPart[] = [
  ...personParts,
  ...wallParts,
  ...touchPanelParts,
  ...rackParts,
  ...rackSeriesTemplates,
  ...blankRackParts,
  ...gearParts,
].map(withCatalogueSize);

export const elevationPartMap: ReadonlyMap<Id, ElevationPart> = new Map(
  builtInElevationParts.map((part) => [part.id, part]),
);

/** A device that is also a product has one size, that of the product. */
function withCatalogueSize(part: ElevationPart): ElevationPart {
  const size = findBuiltInProduct(part.id)?.sizeIn;
  return size ? { ...part, size: { ...size } } : part;
}

/** A built-in part, else one of the user's libraries. */
export function elevationPartById(id: Id | undefined | null): ElevationPart | undefined {
  return id ? (elevationPartMap.get(id) ?? findUserElevationPart(id)) : undefined;
}

export function elevationPartLabel({ model, id }: ElevationPart): string {
  return model || id;
}

/** The built-in part that a component was made from, or that its make and model name. */
export function builtInPartIdOf({ partId, make, model }: SceneComponent): Id | undefined {
  if (partId && elevationPartMap.has(partId)) return partId;
  const named = slugText([make, model].filter(Boolean).join("-"));
  return elevationPartMap.has(named) ? named : undefined;
}

// ── Search ───────────────────────────────────────────────────────────────────

/** Parts that match, built-in ones first. People are found in their folder only. */
export function searchElevationParts(
  query: string,
  builtIn: readonly ElevationPart[],
  userParts: readonly UserPartEntry[],
): ElevationPart[] {
  const matches = searchMatcher(query);
  if (!matches) return [];
  const candidates = [...builtIn.map((part): Partial<UserPartEntry> => ({ part })), ...userParts];
  const found = new Map<Id, ElevationPart>();
  for (const entry of candidates) {
    const { part } = entry;
    if (!part || part.kind === "person" || found.has(part.id)) continue;
    if (matches(searchTextOf(part, entry))) found.set(part.id, part);
  }
  return [...found.values()];
}

/** Parts are never changed in place, so a key press need not build their texts again. */
const searchTexts = new WeakMap<ElevationPart, SearchText>();

function searchTextOf(
  part: ElevationPart,
  { category, subcategory }: Partial<UserPartEntry>,
): SearchText {
  const known = searchTexts.get(part);
  if (known) return known;
  const { id, kind, make, model, role = findBuiltInProduct(id)?.role } = part;
  const isKnownKind = kind !== "rackItem" && kind !== "generic";
  const text = searchText([
    elevationPartLabel(part),
    make,
    model,
    // What sort of thing it is: a rack item is known by what it does.
    isKnownKind ? kind : undefined,
    roleLabelWithBadge(role),
    // Their names say no more than their widths.
    blankRackParts.includes(part) ? "blank panel" : undefined,
    category,
    subcategory,
  ]);
  searchTexts.set(part, text);
  return text;
}
