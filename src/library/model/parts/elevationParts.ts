import type { ComponentKind, Id, SceneComponent, Size } from "../../../foundations/model/scene";
import {
  closenessTo,
  type SearchedNames,
  type SearchText,
  searchedNames,
  searchMatcher,
  searchText,
} from "../../../foundations/model/text/searchText";
import { slugText } from "../../../foundations/model/text/textRules";
import { roleLabelWithBadge } from "../deviceRoles";
import type { LibraryPartItem } from "../libraryFile";
import { isSameModelName, joinManufacturerAndPart } from "../productNames";
import { findBuiltInProduct } from "../products";
import { findUserElevationPart, type UserLibrary, type UserPartEntry } from "../userLibrary";
import { blankRackParts, personParts, touchPanelParts, wallParts } from "./elevationPartTable";
import { equipmentParts } from "./equipmentParts";
import { rackParts, rackSeriesTemplates } from "./rackCatalogue";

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
  /** What the user has drawn for it */
  drawnItem?: LibraryPartItem;
}

export const builtInElevationParts: readonly ElevationPart[] = [
  ...personParts,
  ...wallParts,
  ...touchPanelParts,
  ...rackParts,
  ...rackSeriesTemplates,
  ...blankRackParts,
  ...equipmentParts,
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
export function elevationPartById(id: Id, library: UserLibrary): ElevationPart | undefined {
  return elevationPartMap.get(id) ?? findUserElevationPart(id, library);
}

/** Equipment that goes by make and model. Racks don't: they are more than their size. */
export const equipmentModels: readonly ElevationPart[] = builtInElevationParts.filter(
  ({ kind, make }) => kind !== "rack" && make,
);

/** What lists call a part. The user's own ones go by the name that he gave them. */
export function elevationPartLabel({ id, make, model, defaultLabel }: ElevationPart): string {
  const given = elevationPartMap.has(id) ? undefined : defaultLabel;
  const isOwnName = given !== undefined && given !== joinManufacturerAndPart(make, model);
  return (isOwnName && given) || model || id;
}

/** The built-in part that a component was made from, or that its make and model name. */
export function builtInPartIdOf({ partId, make, model }: SceneComponent): Id | undefined {
  if (partId && elevationPartMap.has(partId)) return partId;
  const named = slugText([make, model].filter(Boolean).join("-"));
  return elevationPartMap.has(named) ? named : undefined;
}

/**
 * The built-in part that goes by this make and model. A part number that only one maker has is enough:
 * who types the names of another model has half of each between the two fields.
 */
export function elevationPartCalled(
  names: Pick<SceneComponent, "make" | "model">,
): ElevationPart | undefined {
  const called = equipmentModels.find((part) => isSameModelName(part, names));
  if (called) return called;
  const [first, ...others] = equipmentModels.filter((part) =>
    isSameModelName(part, { ...names, make: part.make }),
  );
  return others.every(({ make }) => make === first?.make) ? first : undefined;
}

// ── Search ───────────────────────────────────────────────────────────────────

/**
 * Parts that match, those first that are called so; of equally close ones those that are built in.
 * People are found in their folder only.
 */
export function searchElevationParts(
  query: string,
  builtIn: readonly ElevationPart[],
  userParts: readonly UserPartEntry[],
): ElevationPart[] {
  const matches = searchMatcher(query);
  if (!matches) return [];
  const closeness = closenessTo(query);
  const candidates = [...builtIn.map((part): Partial<UserPartEntry> => ({ part })), ...userParts];
  const found = new Map<Id, { part: ElevationPart; rank: number }>();
  for (const entry of candidates) {
    const { part } = entry;
    if (!part || part.kind === "person" || found.has(part.id)) continue;
    const { names, all } = searchTextsOf(part, entry);
    if (matches(all)) found.set(part.id, { part, rank: closeness(names) });
  }
  return [...found.values()].sort((a, b) => a.rank - b.rank).map(({ part }) => part);
}

interface PartTexts {
  names: SearchedNames;
  all: SearchText;
}

/** Parts are never changed in place, so a key press need not build their texts again. */
const searchTexts = new WeakMap<ElevationPart, PartTexts>();

function searchTextsOf(
  part: ElevationPart,
  { category, subcategory }: Partial<UserPartEntry>,
): PartTexts {
  const known = searchTexts.get(part);
  if (known) return known;
  const { id, kind, make, model, ruCount } = part;
  const product = findBuiltInProduct(id);
  const label = elevationPartLabel(part);
  // Without the manufacturer's name too: lists stand under that. And racks go by their height.
  const names = searchedNames([
    label,
    joinManufacturerAndPart(make, label),
    joinManufacturerAndPart(make, model),
    ...(kind === "rack" && ruCount ? [`${ruCount}U`, `${ruCount} RU`] : []),
  ]);
  const isKnownKind = kind !== "rackItem" && kind !== "generic";
  const texts = {
    names,
    all: searchText([
      names.text,
      // What sort of thing it is: a rack item is known by what it does.
      isKnownKind ? kind : undefined,
      roleLabelWithBadge(part.role ?? product?.role),
      // Their names say no more than their widths.
      blankRackParts.includes(part) ? "blank panel" : undefined,
      product?.description,
      ...(product?.category ?? []),
      category,
      subcategory,
    ]),
  };
  searchTexts.set(part, texts);
  return texts;
}
