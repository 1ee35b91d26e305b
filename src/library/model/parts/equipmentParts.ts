import { railSpanSlots } from "../../../foundations/model/geometry/railSlots";
import type { ComponentKind, Id, Product } from "../../../foundations/model/scene";
import { deviceRoles } from "../deviceRoles";
import { builtInProducts, productRackUnits } from "../products";
import type { ElevationPart } from "./elevationParts";
import { touchPanelParts, wallParts } from "./elevationPartTable";

type EquipmentKind = Extract<ComponentKind, "generic" | "touchPanel" | "display">;

const layers: Record<EquipmentKind, string> = {
  generic: "AV",
  touchPanel: "TOUCHPANEL",
  display: "DISPLAY",
};

/** Equipment that the product catalogue lacks, or keeps out of racks */
const ownParts: readonly ElevationPart[] = [
  {
    id: "aurora-ipx-tc3a",
    kind: "generic",
    make: "Aurora Multimedia",
    model: "IPX-TC3A",
    size: { w: 4, d: 6.88, h: 1.09 },
    defaultLayer: layers.generic,
    ruCount: 1,
    railSpan: 6,
  },
  {
    id: "crestron-av4",
    kind: "generic",
    make: "Crestron",
    model: "AV4",
    size: { w: 19, d: 10.11, h: 3.47 },
    defaultLayer: layers.generic,
    ruCount: 2,
    railSpan: 12,
  },
  display("display-lg-55uh5j", "LG", "55UH5J"),
  display("display-samsung-qh55c", "Samsung", "QH55C"),
  display("display-sony-fwd-55x80h", "Sony", "FWD-55X80H"),
];

/** All three are 55 in displays. */
function display(id: Id, make: string, model: string): ElevationPart {
  const size = { w: 47.9, d: 2.5, h: 27 };
  return { id, kind: "display", make, model, size, defaultLayer: layers.display };
}

/** All equipment that can be drawn, by id: whatever stands on a schematic can stand in the room. */
export const equipmentParts: readonly ElevationPart[] = [
  ...ownParts,
  ...builtInProducts.filter((product) => !hasPart(product)).flatMap((p) => partOfProduct(p) ?? []),
].sort((a, b) => (a.id < b.id ? -1 : 1));

/** Some devices are parts on their own, one of them under another id than in the catalogue. */
function hasPart({ id, manufacturer, model }: Product): boolean {
  return [...ownParts, ...wallParts, ...touchPanelParts].some(
    (part) => part.id === id || (part.make === manufacturer && part.model === model),
  );
}

/** Nothing for a product whose size is unknown: it could not be drawn. */
export function partOfProduct(product: Product | undefined): ElevationPart | undefined {
  if (!product?.sizeIn) return undefined;
  const { id, manufacturer, model, displayName, role, sizeIn, rackWidth } = product;
  const kind = deviceRoles.get(role)?.elevationKind ?? "generic";
  const ruCount = productRackUnits(product);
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
