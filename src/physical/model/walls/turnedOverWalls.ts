import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type {
  AnchorName,
  PerView,
  SceneComponent,
  SceneConnection,
  SheetViewport,
  UvPoint,
  WallElevation,
} from "../../../foundations/model/scene";
import { mirroredMarkup, mirroredOffset } from "../components/drawingModules";
import { spreadOnWall } from "../solver/connectionEnds";

/**
 * When a wall is seen from its other side, right is left. Its things have new places then, and so have
 * their notes; what is drawn beside them goes to their other side:
 *
 *     ┌──────┐                          ┌──────┐
 *     │ NOTE ├────▶ ●      ──▶     ● ◀──┤ NOTE │
 *     └──────┘                          └──────┘
 *
 * A section shows how far things are from the wall, which is the same from both sides. Changes the records.
 */
export function turnDrawingOver(
  { components, connections }: Pick<WallElevation, "components" | "connections">,
  viewports: readonly SheetViewport[],
): void {
  for (const component of components) {
    if (isAnnotation(component)) mirrorNote(component);
    mirrorLabels(component, ["labelOffset", "outletLabelOffset"]);
  }
  for (const conduit of connections) {
    mirrorLabels(conduit, ["labelOffset"]);
    mirrorEnds(conduit);
  }
  for (const viewport of viewports) {
    const { view, cropInsets } = viewport;
    if (view !== "elevation" || !cropInsets) continue;
    const { left, right } = cropInsets;
    viewport.cropInsets = { ...cropInsets, left: right, right: left };
    // What it shows stays on its spot of the paper.
    viewport.x += left - right;
  }
}

function mirrorNote(note: SceneComponent): void {
  const { annotation, size, rotationDeg } = note;
  if (!annotation || annotation.createdInView === "section") return;
  note.annotation = mirroredMarkup(annotation, size.w);
  if (rotationDeg) note.rotationDeg = -rotationDeg;
}

function mirrorLabels<Key extends string>(
  item: { [key in Key]?: PerView<UvPoint> },
  keys: readonly Key[],
): void {
  for (const key of keys) {
    const offsets = item[key];
    if (offsets?.elevation) {
      item[key] = { ...offsets, elevation: mirroredOffset(offsets.elevation) };
    }
  }
}

const otherSides: Partial<Record<AnchorName, AnchorName>> = { left: "right", right: "left" };

/** What left a box on its right, or its top beside the middle, does so on the other side. */
function mirrorEnds(conduit: SceneConnection): void {
  const { from, to, fromOffset, toOffset } = conduit;
  conduit.from = { ...from, anchor: otherSides[from.anchor] ?? from.anchor };
  if (to) conduit.to = { ...to, anchor: otherSides[to.anchor] ?? to.anchor };
  if (fromOffset && spreadOnWall(from.anchor) === "x") conduit.fromOffset = -fromOffset;
  if (toOffset && to && spreadOnWall(to.anchor) === "x") conduit.toOffset = -toOffset;
}
