import type { PhysicalView, UvPoint, Vec3, ViewKind } from "../scene";
import { physicalViewOr } from "./viewKinds";

/** From the room to the drawing. */

export interface ViewProjection {
  view: PhysicalView;
  uAxis: "x" | "y";
  vAxis: "y" | "z";
  project(point: Vec3): UvPoint;
}

const projections: Readonly<Record<PhysicalView, ViewProjection>> = {
  elevation: {
    view: "elevation",
    uAxis: "x",
    vAxis: "z",
    project: ({ x, z }) => ({ u: x, v: z }),
  },
  plan: { view: "plan", uAxis: "x", vAxis: "y", project: ({ x, y }) => ({ u: x, v: y }) },
  section: { view: "section", uAxis: "y", vAxis: "z", project: ({ y, z }) => ({ u: y, v: z }) },
};

export function viewProjection(kind: ViewKind): ViewProjection {
  return projections[physicalViewOr(kind, "section")];
}

/** The plan of a scene with a wall looks at the wall from behind. */
export const mirroredPlanProjection: ViewProjection = {
  ...projections.plan,
  project: ({ x, y }) => ({ u: -x, v: y }),
};
