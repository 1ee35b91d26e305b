/*
 * Makes placeable parts of the equipment, from rows written out here and from products of the
 * catalogue. The rows come first, then each id that the gear folders or touch screen groups name
 * is looked up as a product unless a row already has it. The finished list becomes part of the
 * built-in parts. The import from elevationParts is of a type only, so this module does not need
 * that one to have run, although that one needs this list while it loads.
 */
import { railSpanSlots } from "../../../foundations/model/geometry/railSlots";
import type { ComponentKind, Id, Product } from "../../../foundations/model/scene";
import { deviceRoles } from "../../../library/model/deviceRoles";
import { findBuiltInProduct, productRackUnits } from "../../../library/model/products";
import type { ElevationPart } from "./elevationParts";
import { gearFolders, touchScreenGroups } from "./gearFolders";

type GearKind = Extract<ComponentKind, "generic" | "touchPanel" | "display">;

/**
 * The record type demands a layer for each GearKind, so widening that type without adding a layer
 * here fails to compile.
 */
const layers: Record<GearKind, string> = {
  generic: "AV",
  touchPanel: "TOUCHPANEL",
  display: "DISPLAY",
};

/**
 * Sizes run width, depth, height, so the height comes last: the TS-770 row is 7.28 wide, 0.77 deep
 * and 4.53 high.
 */
type Row = [id: Id, make: string, model: string, size: [w: number, d: number, h: number]];
type RackRow = [...Row, ruCount: number, railSpan: number];

/** Equipment that the product catalogue does not describe, or not with these sizes. */
const ownParts: ElevationPart[] = [
  ...rackGear([
    ["aurora-asp-42", "Aurora Multimedia", "ASP-42", [9.5, 10, 1.75], 1, 6],
    ["aurora-ipx-tc3a", "Aurora Multimedia", "IPX-TC3A", [4, 6.88, 1.09], 1, 6],
    ["crestron-av4", "Crestron", "AV4", [19, 10.11, 3.47], 2, 12],
    ["danley-axs1k3", "Danley", "AXS1K3", [19, 12, 3.5], 2, 12],
    ["lea-connect-702", "LEA", "Connect 702", [19, 14.25, 1.75], 1, 12],
  ]),
  ...gear("generic", [["aurora-ipx-tc3-wp", "Aurora Multimedia", "IPX-TC3-WP", [5.54, 1.4, 2.83]]]),
  ...gear("touchPanel", [
    ["aurora-rxt-4dv", "Aurora Multimedia", "RXT-4DV", [4.16, 0.77, 2.59]],
    ["aurora-rxt-6dv", "Aurora Multimedia", "RXT-6DV", [6.24, 0.77, 3.88]],
    ["crestron-ts-770", "Crestron", "TS-770", [7.28, 0.77, 4.53]],
    ["crestron-ts-1070", "Crestron", "TS-1070", [10.5, 0.77, 6.54]],
    ["crestron-tst-1080", "Crestron", "TST-1080", [10.5, 0.77, 6.54]],
    ["crestron-tsw-770", "Crestron", "TSW-770", [7.28, 0.77, 4.53]],
    ["crestron-tsw-1070", "Crestron", "TSW-1070", [10.5, 0.77, 6.54]],
  ]),
  ...gear("display", [
    ["display-lg-55uh5j", "LG", "55UH5J", [47.9, 2.5, 27]],
    ["display-samsung-qh55c", "Samsung", "QH55C", [47.9, 2.5, 27]],
    ["display-sony-fwd-55x80h", "Sony", "FWD-55X80H", [47.9, 2.5, 27]],
  ]),
];

/** Everything in the equipment folders that is known, by id. */
export const gearParts: readonly ElevationPart[] = allGearParts();

/**
 * Keyed by id, so equipment named in several folders becomes one part. Rows from ownParts stay in
 * the result even if no folder names them.
 */
function allGearParts(): ElevationPart[] {
  const parts = new Map(ownParts.map((part) => [part.id, part]));
  const groups = [...gearFolders.flatMap((folder) => folder.groups), ...touchScreenGroups];
  for (const id of groups.flatMap(({ partIds }) => partIds)) {
    // A row written here wins over the product of the same id. An id that leads to neither, or to
    // a product without a size, is passed over.
    const part = parts.get(id) ?? partOfProduct(findBuiltInProduct(id));
    if (part) parts.set(id, part);
  }
  // Ids are unique by now, so the comparison needs no case for equal ones.
  return [...parts.values()].sort((a, b) => (a.id < b.id ? -1 : 1));
}

/** Nothing for a product whose size is unknown: it could not be drawn. */
export function partOfProduct(product: Product | undefined): ElevationPart | undefined {
  if (!product?.sizeIn) return undefined;
  const { id, manufacturer, model, displayName, role, sizeIn, rackWidth } = product;
  // A role that is not listed, or that names no kind, makes the part generic.
  const kind = deviceRoles.get(role)?.elevationKind ?? "generic";
  const ruCount = productRackUnits(product);
  // Optional keys are left out altogether when there is no value. Rail span goes with the rack
  // units: a product without units gets neither. The size is copied, so the part does not share an
  // object with the catalogue.
  return {
    id,
    kind,
    ...(manufacturer && { make: manufacturer }),
    model: model ?? displayName,
    size: { ...sizeIn },
    defaultLayer: layers[kind],
    ...(ruCount !== undefined && { ruCount, railSpan: railSpanSlots(rackWidth) }),
  };
}

function gear(kind: GearKind, rows: Row[]): ElevationPart[] {
  return rows.map(([id, make, model, [w, d, h]]) => ({
    id,
    kind,
    make,
    model,
    size: { w, d, h },
    defaultLayer: layers[kind],
  }));
}

/**
 * Passes one row at a time to gear, then adds the two rack values to the single part that comes
 * back.
 */
function rackGear(rows: RackRow[]): ElevationPart[] {
  return rows.flatMap(([id, make, model, size, ruCount, railSpan]) =>
    gear("generic", [[id, make, model, size]]).map((part) => ({ ...part, ruCount, railSpan })),
  );
}
