import type {
  AnnotationModulePiece,
  AnnotationType,
  Id,
  Scene,
  SceneComponent,
  SceneConnection,
  WallTag,
} from "../../foundations/model/scene";
import {
  isTextSizeName,
  migratedTextSize,
  type TextSizeContext,
  type TextSizeName,
} from "../../foundations/model/text/legacyTextSizes";
import {
  documentDrawingScale,
  viewportScaleForDocument,
} from "../../physical/model/walls/drawingScales";
import { allWallTags, firstWallTagOfElevation } from "../../physical/model/wallTags/wallTags";
import { platePixelsPerInch } from "../../plates/model/plateTypes";

/**
 * Text sizes were once names, "medium", and before that often not stored at all. Each becomes the
 * number that looks the same at the scale of its drawing; numbers are never touched.
 *
 * `isSizeless` is true for files so old that a missing size stands for the default of its time.
 */
export function migrateTextSizes(scene: Scene, isSizeless: boolean): void {
  if (isSizeless) storeElevationScales(scene);
  const tagSizes = storedTagSizes(scene);
  migrateElevations(scene, isSizeless);
  migrateWallTags(scene, tagSizes);
  migratePlans(scene, tagSizes, isSizeless);
  migrateFlatMarkup(scene, isSizeless);
}

/** Older files keep the scale of an elevation only on the sheets that show it. */
function storeElevationScales(scene: Scene): void {
  for (const elevation of scene.wallElevations ?? []) {
    if (elevation.drawingScale && elevation.drawingScale > 0) continue;
    const document = { kind: "elevation", id: elevation.id } as const;
    elevation.drawingScale =
      viewportScaleForDocument(scene, document) ?? documentDrawingScale(scene, document);
    for (const version of elevation.versions) version.drawingScale = elevation.drawingScale;
  }
}

/** What each tag holds before anything is converted: a number, a name, or nothing. */
type TagSizes = Map<WallTag, unknown>;

function storedTagSizes(scene: Scene): TagSizes {
  const plans = scene.planDocuments ?? [];
  const tagsOfVersions = plans.flatMap((plan) => plan.versions.flatMap(({ wallTags }) => wallTags));
  const tags = [...tagsOfVersions, ...allWallTags(scene)].filter((tag) => tag !== undefined);
  return new Map(tags.map((tag) => [tag, tag.labelTextSize]));
}

function migrateElevations(scene: Scene, isSizeless: boolean): void {
  for (const elevation of scene.wallElevations ?? []) {
    const scale = documentDrawingScale(scene, { kind: "elevation", id: elevation.id });
    const context: TextSizeContext = { surface: "model", scale };
    // Labels without a size follow the size that the elevation's tag sets for all of them.
    const followsTag = firstWallTagOfElevation(scene, elevation.id)?.labelTextSize !== undefined;
    const missing = () => (followsTag ? undefined : "medium");

    const isActive = elevation.id === scene.activeWallElevationId;
    for (const content of [elevation, ...elevation.versions, ...(isActive ? [scene] : [])]) {
      migrateComponents(content.components, context, isSizeless ? missing : null);
      migrateConnectionTextSizes(content.connections, context, isSizeless);
    }
  }
}

function migrateWallTags(scene: Scene, tagSizes: TagSizes): void {
  for (const [tag, size] of tagSizes) {
    const scale = documentDrawingScale(scene, { kind: "elevation", id: tag.wallElevationId });
    const migrated = migratedTextSize(size, { surface: "model", scale });
    if (migrated === undefined || migrated === null) delete tag.labelTextSize;
    else tag.labelTextSize = migrated as number;
  }
}

function migratePlans(scene: Scene, tagSizes: TagSizes, isSizeless: boolean): void {
  const sizesOfLinked = new Map<Id, unknown>();
  for (const [tag, size] of tagSizes) {
    if (size === undefined || size === null) continue;
    for (const link of tag.componentLinks ?? []) sizesOfLinked.set(link.planComponentId, size);
  }
  const missing = ({ id }: SceneComponent): TextSizeName | undefined => {
    if (!sizesOfLinked.has(id)) return "large";
    const size = sizesOfLinked.get(id);
    return isTextSizeName(size) ? size : undefined;
  };

  for (const plan of scene.planDocuments ?? []) {
    const document = { kind: "plan", id: plan.id } as const;
    const hasOwnScale = plan.drawingScale !== undefined && plan.drawingScale > 0;
    const shownScale =
      isSizeless && !hasOwnScale ? viewportScaleForDocument(scene, document) : undefined;
    const scale = shownScale ?? documentDrawingScale(scene, document);
    const context: TextSizeContext = { surface: "plan", scale };
    for (const content of [plan, ...plan.versions]) {
      migrateComponents(content.components, context, isSizeless ? missing : null);
      migrateConnectionTextSizes(content.connections, context, isSizeless);
    }
  }
}

/** `missing` names the size of a component that has none; null leaves such components alone. */
function migrateComponents(
  components: readonly SceneComponent[] | undefined,
  context: TextSizeContext,
  missing: ((component: SceneComponent) => TextSizeName | undefined) | null,
): void {
  for (const component of components ?? []) {
    migrateModulePieceTextSizes(component.modulePieces, context, missing !== null);
    const markup = component.kind === "annotation" ? component.annotation : undefined;
    const fallback = markup
      ? missing && defaultTextSizeName(markup.annotationType, context.surface === "plan")
      : missing?.(component);
    assignTextSize(component, migratedTextSize(component.textSize, context, fallback ?? undefined));
  }
}

/** Markup of schematic pages, wall plates and sheets. */
function migrateFlatMarkup(scene: Scene, isSizeless: boolean): void {
  const pages = new Set(scene.schematicDocuments);
  if (scene.schematic) pages.add(scene.schematic);
  for (const page of pages) {
    const scale = documentDrawingScale(scene, { kind: "schematic", id: page.id });
    migrateVersionedMarkup(page, { surface: "pixel", scale }, isSizeless);
  }
  for (const plate of scene.wallplates ?? []) {
    const scale = documentDrawingScale(scene, { kind: "plate", id: plate.id }) * platePixelsPerInch;
    migrateVersionedMarkup(plate, { surface: "pixel", scale }, isSizeless);
  }
  for (const page of scene.sheet?.pages ?? []) {
    migrateVersionedMarkup(page, { surface: "model", scale: 1 }, isSizeless);
  }
}

type Marked = Pick<NonNullable<Scene["schematic"]>, "annotations">;

function migrateVersionedMarkup(
  drawing: Marked & { versions?: Marked[] },
  context: TextSizeContext,
  isSizeless: boolean,
): void {
  for (const { annotations } of [drawing, ...(drawing.versions ?? [])]) {
    migrateAnnotationTextSizes(annotations, context, isSizeless);
  }
}

// ── One size, one list of items ─────────────────────────────────────────────

/** Items of an older file: their size may be a name, or nothing at all. */
interface SizedItem {
  textSize?: unknown;
}

function assignTextSize(item: SizedItem, value: unknown): void {
  if (value === undefined || value === null) delete item.textSize;
  else item.textSize = value;
}

const annotationsWithText: readonly AnnotationType[] = ["text", "callout", "tag", "tagKey"];

/** The size that markup without one was drawn with. */
function defaultTextSizeName(
  annotationType: AnnotationType,
  onPlan: boolean,
): TextSizeName | undefined {
  if (!annotationsWithText.includes(annotationType)) return undefined;
  return onPlan && annotationType !== "tag" ? "large" : "medium";
}

/** The three functions below change the items in place; `withDefaults` fills in missing sizes. */
export function migrateAnnotationTextSizes(
  annotations: readonly (SizedItem & { annotationType: AnnotationType })[] | undefined,
  context: TextSizeContext,
  withDefaults: boolean,
): void {
  const onPlan = context.surface === "plan";
  for (const item of annotations ?? []) {
    const fallback = withDefaults ? defaultTextSizeName(item.annotationType, onPlan) : undefined;
    assignTextSize(item, migratedTextSize(item.textSize, context, fallback));
  }
}

function migrateConnectionTextSizes(
  connections: readonly SceneConnection[] | undefined,
  context: TextSizeContext,
  withDefaults: boolean,
): void {
  for (const item of connections ?? []) {
    const fallback = withDefaults ? "medium" : undefined;
    assignTextSize(item, migratedTextSize(item.textSize, context, fallback));
  }
}

function migrateModulePieceTextSizes(
  pieces: readonly AnnotationModulePiece[] | undefined,
  { scale }: TextSizeContext,
  withDefaults: boolean,
): void {
  const context: TextSizeContext = { surface: "model", scale };
  for (const item of pieces ?? []) {
    const { annotationType } = item.annotation;
    const fallback = withDefaults ? defaultTextSizeName(annotationType, false) : undefined;
    assignTextSize(item, migratedTextSize(item.textSize, context, fallback));
  }
}
