import type { ComponentKind, SceneComponent } from "../../../foundations/model/scene";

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
