import { memo, type PointerEvent, useCallback, useMemo } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import {
  type DrawPrimitive,
  inertPrimitiveContext,
} from "../../../foundations/model/drawing/drawPrimitives";
import { isToggleSelectKey } from "../../../foundations/model/editing/keyboard";
import { type Box, commonBox } from "../../../foundations/model/geometry/boxes";
import type { Id, PlanDocument, UvBounds } from "../../../foundations/model/scene";
import {
  AnnotationMarkupLayer,
  PrimitiveLayer,
} from "../../../foundations/views/shapes/PrimitiveLayer";
import type { ShapeContext } from "../../../foundations/views/shapes/shapeParts";
import { planSheetFrame } from "../../../physical/model/plans/planPaper";
import { UnderlayLayer } from "../../../physical/views/background/UnderlayLayer";
import { emptyFaces, partShapes } from "../../../physical/views/canvas/canvasItems";
import { PlateViewportSvg } from "../../../plates/views/PlateFace";
import { splitSchematicDrawOrder } from "../../../schematic/model/pages/schematicPages";
import { SchematicLayer } from "../../../schematic/views/drawing/SchematicLayer";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { ViewportContent } from "../../model/viewports/viewportContent";
import { viewportContentTransform } from "../../model/viewports/viewportViewModel";
import { DistantSchematic, isDistant } from "./DistantSchematic";
import styles from "./ViewportPicture.module.css";
import { WallTagMark } from "./WallTagMark";

interface ViewportPictureProps {
  content: ViewportContent;
  /** The part of the drawing that fills the picture. Keep it while it holds the same. */
  bounds: UvBounds;
  /** In pixels */
  width: number;
  height: number;
  pxPerInch: number;
  /** Model inches for one inch of paper: of the drawing, and of its texts */
  scale: number;
  textScale: number;
  isPrint: boolean;
  /** The items in it can be selected, to show and hide them one by one. */
  isOpen: boolean;
  /** What the user can see of the picture now, or after a small pan; missing: all of it. */
  near?: Box | null;
}

/**
 * The drawing in a viewport, from the upper left corner of its visible part on. It is drawn again
 * only when something in it changes: moving the frame or the paper moves the finished picture.
 */
export const ViewportPicture = memo(function ViewportPicture(props: ViewportPictureProps) {
  const { content, bounds, width, height, scale, pxPerInch } = props;
  const transform = useMemo(() => {
    const screen = { x: 0, y: 0, w: width, h: height };
    return viewportContentTransform(bounds, screen, { scale, pxPerInch });
  }, [bounds, width, height, scale, pxPerInch]);
  const size = { width: Math.max(width, LEAST_SIDE), height: Math.max(height, LEAST_SIDE) };
  const picture = (
    <svg
      {...size}
      className={styles.picture}
      overflow="hidden"
      pointerEvents="none"
      aria-hidden="true"
    >
      {/* Between its items, an open picture lets presses through to what lies under it. */}
      <g pointerEvents={props.isOpen ? "auto" : undefined}>
        {content.kind === "schematic" && (
          <SchematicPicture {...props} {...{ content, transform }} />
        )}
        {content.kind === "plate" && content.plate && (
          <PlatePicture {...props} plate={content.plate} />
        )}
        {content.kind === "shapes" && <ShapesPicture {...props} {...{ content, transform }} />}
      </g>
    </svg>
  );
  // The browser keeps what it has painted of a foreign object: a change in one picture then does not
  // paint all the others on the sheet again.
  return props.isPrint ? (
    picture
  ) : (
    <foreignObject {...size} pointerEvents="none">
      {picture}
    </foreignObject>
  );
});

const LEAST_SIDE = 0.01;

// ── Elevations, sections and plans ───────────────────────────────────────────

type ContentOf<Kind> = Extract<ViewportContent, { kind: Kind }>;

function ShapesPicture({
  content: { shapes, plan },
  transform,
  isOpen,
  isPrint,
  ...picture
}: ViewportPictureProps & { content: ContentOf<"shapes">; transform: ViewTransform }) {
  const { ground, items } = useMemo(() => partShapes(shapes, plan), [shapes, plan]);
  const Shapes = isOpen ? OpenShapes : ClosedShapes;
  return (
    <>
      {plan && <PlanBackground {...picture} {...{ plan, transform, isPrint }} />}
      {ground.length > 0 && <Shapes shapes={ground} transform={transform} />}
      {plan?.wallTags.map((tag) => (
        <WallTagMark key={tag.id} {...{ tag, transform }} marksStale={!isPrint} />
      ))}
      <Shapes shapes={items} transform={transform} />
    </>
  );
}

interface ShapesProps {
  shapes: readonly DrawPrimitive[];
  transform: ViewTransform;
}

function ClosedShapes({ shapes, transform }: ShapesProps) {
  return <PrimitiveLayer primitives={shapes} transform={transform} />;
}

function PlanBackground({
  plan,
  transform,
  isPrint,
  width,
  height,
  near,
}: Pick<ViewportPictureProps, "isPrint" | "width" | "height" | "near"> & {
  plan: PlanDocument;
  transform: ViewTransform;
}) {
  const whole = { x: 0, y: 0, w: width, h: height };
  const clip = near ? commonBox(whole, near) : whole;
  if (!plan.underlay || !clip) return null;
  return (
    <UnderlayLayer
      underlay={plan.underlay}
      tf={transform}
      clip={clip}
      print={isPrint}
      page={planSheetFrame(plan) ?? undefined}
    />
  );
}

function OpenShapes({ shapes, transform }: ShapesProps) {
  const selectedIds = useEditor((state) => state.selectedIds);
  const selectedSet = useMemo(() => new Set(selectedIds), [selectedIds]);
  const context: ShapeContext = {
    ...inertPrimitiveContext,
    selectedSet,
    onComponentPointerDown: selectShownItem,
    onLabelPointerDown: (owner, _at, event) => selectShownItem(owner.id, event),
  };
  const { ground, faces, items } = useMemo(() => layersUnderPresses(shapes), [shapes]);
  return (
    <>
      <g pointerEvents="none">
        <PrimitiveLayer primitives={ground} transform={transform} />
      </g>
      <PrimitiveLayer primitives={faces} transform={transform} context={context} />
      <PrimitiveLayer primitives={items} transform={transform} context={context} />
    </>
  );
}

/**
 * The face of a display lets presses through to what is mounted behind it. Those that meet nothing
 * there are for the display: so it has a target of its own between the wall and all items.
 */
function layersUnderPresses(shapes: readonly DrawPrimitive[]) {
  const isItem = (shape: DrawPrimitive) => "connectionId" in shape || "componentId" in shape;
  const itemsFrom = shapes.findIndex(isItem);
  const firstItem = itemsFrom < 0 ? shapes.length : itemsFrom;
  const faces = emptyFaces(shapes).map((face) => {
    return { ...face, hitOnly: true, passThroughFill: false };
  });
  return { ground: shapes.slice(0, firstItem), faces, items: shapes.slice(firstItem) };
}

function selectShownItem(id: Id, event: PointerEvent<Element>): void {
  event.stopPropagation();
  const { select, toggleSelect } = editorStore.getState();
  if (isToggleSelectKey(event)) toggleSelect(id);
  else select(id);
}

// ── Schematics and plates ────────────────────────────────────────────────────

interface SchematicPictureProps extends Pick<ViewportPictureProps, "isPrint" | "textScale"> {
  content: ContentOf<"schematic">;
  transform: ViewTransform;
}

function SchematicPicture(props: SchematicPictureProps) {
  const { offsetX, offsetY, scale } = props.transform;
  const { model, page } = props.content;
  return (
    // Schematics count y downwards, as the screen does.
    <g transform={`translate(${offsetX} ${offsetY}) scale(${scale})`}>
      {isDistant(scale) && !props.isPrint ? (
        <>
          <DistantSchematic model={model} pxPerUnit={scale} />
          <AnnotationMarkupLayer
            annotations={page?.annotations ?? noMarks}
            textScale={props.textScale}
          />
        </>
      ) : (
        <WholeSchematic {...props} />
      )}
    </g>
  );
}

const noMarks: never[] = [];

function WholeSchematic({
  content: { model, page, takenPorts },
  textScale,
}: SchematicPictureProps) {
  const order = useMemo(() => (page ? splitSchematicDrawOrder(page) : undefined), [page]);
  const drawMark = useCallback(
    (id: Id) => {
      const marks = page?.annotations?.filter((mark) => mark.id === id) ?? [];
      return <AnnotationMarkupLayer annotations={marks} textScale={textScale} />;
    },
    [page, textScale],
  );
  return <SchematicLayer view={model} renderMark={drawMark} {...{ takenPorts, order }} />;
}

function PlatePicture({
  plate,
  bounds,
  width,
  height,
  textScale,
}: ViewportPictureProps & { plate: NonNullable<ContentOf<"plate">["plate"]> }) {
  const standards = useEditor(({ scene }) => scene.schematicStandards);
  const screen = { x: 0, y: 0, width, height };
  return <PlateViewportSvg {...{ plate, standards, screen, bounds }} printScale={textScale} />;
}
