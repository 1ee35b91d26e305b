import type { Id, Scene, SceneComponent, WallTag } from "../../../foundations/model/scene";
import { componentDisplayLabel } from "../components/componentLabel";
import { isViewToggleable, showsInView } from "../components/componentVisibility";
import { planDocumentById } from "../plans/planDocuments";
import { wallElevationById } from "./wallElevations";

interface HiddenWallItem {
  id: Id;
  label: string;
  /** The kinds of drawings that leave it out */
  hiddenOn: string[];
}

/**
 * What the drawings of a tagged wall leave out: nothing there shows it, so it can only be brought
 * back from a list. An item of the elevation and its copy on the plan are one.
 */
export function hiddenWallItems(scene: Scene, tag: WallTag): HiddenWallItem[] {
  const onWall = wallElevationById(scene, tag.wallElevationId)?.components ?? [];
  const onPlan = planDocumentById(scene, tag.planDocumentId)?.components ?? [];
  const links = tag.componentLinks ?? [];
  const candidates: (readonly (SceneComponent | undefined)[])[] = [
    ...onWall.map((component) => [component]),
    ...links.map(({ elevComponentId, planComponentId }) => [
      onWall.find(({ id }) => id === elevComponentId),
      onPlan.find(({ id }) => id === planComponentId),
    ]),
  ];
  const found = new Map<Id, HiddenWallItem>();
  for (const candidate of candidates) {
    const copies = candidate.filter((component) => component !== undefined);
    const [first] = copies;
    const hiddenOn = (["plan", "elevation", "section"] as const).filter((view) =>
      copies.some((component) => !showsInView(component, view)),
    );
    // Markup shows only where it was drawn.
    if (!first || !isViewToggleable(first) || hiddenOn.length === 0 || found.has(first.id))
      continue;
    found.set(first.id, { id: first.id, label: componentDisplayLabel(first), hiddenOn });
  }
  return [...found.values()];
}
