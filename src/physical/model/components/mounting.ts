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

/** Of a room whose ceiling is not drawn */
export const usualCeilingHeight = 96;

/** Height of the centre of what is made for ceilings, which hangs right below; null for the rest. */
export function heightAtCeiling(
  { ceiling }: Pick<Scene, "ceiling">,
  product: Pick<Product, "category"> | undefined,
  { h }: Size,
): number | null {
  // The catalogue has loudspeakers for ceilings in a folder of their own.
  if (!product?.category.includes("Ceiling")) return null;
  return (ceiling?.height ?? usualCeilingHeight) - h / 2;
}
