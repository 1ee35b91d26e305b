import type {
  ComponentKind,
  Product,
  Scene,
  SceneComponent,
  Size,
} from "../../../foundations/model/scene";

/** On the face of the wall, or set into it */
export type Mounting = NonNullable<SceneComponent["mounting"]>;

const recessedKinds: readonly ComponentKind[] = ["backbox", "gang", "outlet", "junction"];

export function defaultMounting(kind: ComponentKind): Mounting {
  return recessedKinds.includes(kind) ? "recessed" : "surface";
}

export function isSurfaceMounted({ mounting, kind }: SceneComponent): boolean {
  return (mounting ?? defaultMounting(kind)) === "surface";
}

/** Centre of a body that stands on the wall's face, or whose face is level with it. */
export function mountingOffsetY(mounting: Mounting, depth: number): number {
  return mounting === "surface" ? depth / 2 : -depth / 2;
}

/** Puts an item of an elevation onto the face of its wall, or into it, as its mounting says. */
export function placeAtWall(component: SceneComponent): void {
  const { placement, size } = component;
  if (placement.type !== "absolute") return;
  const y = mountingOffsetY(isSurfaceMounted(component) ? "surface" : "recessed", size.d);
  component.placement = { ...placement, pos: { ...placement.pos, y } };
}

/** Of the centre of what has one. What stands, stands on the floor. */
export function usualHeight(kind: ComponentKind, { h }: Pick<Size, "h">): number | undefined {
  switch (kind) {
    case "gang":
    case "outlet":
      return 18;
    case "touchPanel":
      return 48;
    case "display":
      return 60;
    case "person":
    case "rack":
    case "rackItem":
      return h / 2;
    case "mount":
    case "backbox":
    case "junction":
    case "ceiling":
    case "generic":
    case "annotation":
      return undefined;
  }
}

/** Of a room whose ceiling is not drawn */
export const usualCeilingHeight = 96;

type CataloguedProduct = Pick<Product, "category" | "description">;

/** The catalogue has loudspeakers for ceilings in a folder of their own; of others it says so. */
function isMadeForCeilings({ category, description = "" }: CataloguedProduct): boolean {
  // Not "for wall or ceiling": that may hang on either.
  return category.includes("Ceiling") || /\bceiling \w/i.test(description);
}

/** Height of the centre of what is made for ceilings, which hangs right below; null for the rest. */
export function heightAtCeiling(
  { ceiling }: Pick<Scene, "ceiling">,
  product: CataloguedProduct | undefined,
  { h }: Size,
): number | null {
  if (!product || !isMadeForCeilings(product)) return null;
  return (ceiling?.height ?? usualCeilingHeight) - h / 2;
}
