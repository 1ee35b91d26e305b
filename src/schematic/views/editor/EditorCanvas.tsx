import { type DragEvent, type MouseEvent, memo, type ReactNode, useMemo } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { plateMime, productMime } from "../../../foundations/model/editing/dragTypes";
import { boundaryScale } from "../../../foundations/model/paper/paperAndScales";
import type { Id } from "../../../foundations/model/scene";
import { CanvasOverlay } from "../../../foundations/views/canvas/CanvasOverlay";
import { AnnotationMarkupLayer } from "../../../foundations/views/canvas/PrimitiveLayer";
import {
  moveWithoutLayering,
  ScaledDrawing,
} from "../../../foundations/views/canvas/ScaledDrawing";
import { useSteadyHandlers } from "../../../foundations/views/canvas/useSteadyHandlers";
import { editorStore } from "../../../store/editorStore";
import { deviceLook } from "../../model/drawing/deviceLook";
import { plateDropOrigin, productDropOrigin } from "../../model/editor/dropPlaces";
import { isPortableCable } from "../../model/wires/portableCables";
import type { JackPick } from "../../model/wires/wireEnds";
import { noMarks } from "../drawing/blockPieces";
import { SchematicDeviceBlock } from "../drawing/SchematicDeviceBlock";
import { CableLabels } from "../drawing/SchematicLayer";
import { PageGrid, SchematicBoundaryGuide } from "./CanvasOverlays";
import type { CanvasHighlights, CanvasPresses, LiftedEnd } from "./canvasContract";
import styles from "./EditorCanvas.module.css";
import type { EditorCamera } from "./useEditorCamera";
import type { LayerItems, MovedItems, PageDrawing } from "./usePageDrawing";
import { FlagItem, LineWireItem, linePath, PortableCableItem } from "./WireItems";

interface EditorCanvasProps {
  paneIndex: number;
  drawing: PageDrawing;
  camera: EditorCamera;
  presses: CanvasPresses;
  highlights: CanvasHighlights;
  /** Set while a click would draw something or pick a wire end. */
  hasCrosshair?: boolean;
  /** What is being drawn, in units of the page. */
  preview?: ReactNode;
  /** What floats over the page. */
  children?: ReactNode;
}

/** The page with its layers. It takes devices and wall plates from the library. */
export function EditorCanvas(props: EditorCanvasProps) {
  const { paneIndex, drawing, camera, highlights, preview, children } = props;
  const presses = useSteadyHandlers(props.presses);
  const { transform } = camera;
  const { selected, jacks, portGroup, liftedEnd = null } = highlights;
  const items = { drawing, selected, jacks, portGroup, presses };

  function drop(event: DragEvent): void {
    const store = editorStore.getState();
    const plateId = event.dataTransfer.getData(plateMime);
    const productId = event.dataTransfer.getData(productMime);
    if (!plateId && !productId) return;
    event.preventDefault();
    // New devices go to the page in front.
    store.focusPane(paneIndex);
    const point = camera.pointAt(event);
    if (plateId) {
      const plate = store.scene.wallplates?.find(({ id }) => id === plateId);
      store.placeWallplate(plateId, plate ? plateDropOrigin(plate, point) : point);
    } else {
      store.addSchematicDevice(productId, productDropOrigin(productId, point));
    }
  }

  function openMenu(event: MouseEvent<Element>): void {
    const wire = event.target instanceof Element ? event.target.closest("[data-link-id]") : null;
    const linkId = wire?.getAttribute("data-link-id");
    if (linkId) presses.onWireMenu(linkId, event);
    else presses.onPageMenu(event);
  }

  return (
    <div
      ref={camera.containerRef}
      role="application"
      aria-label={drawing.page.name}
      className={styles.canvas}
      data-crosshair={props.hasCrosshair}
      data-wiring={highlights.isWiring}
      {...camera.pointerGuard}
      onPointerDown={presses.onPage}
      onPointerMove={presses.onMove}
      onPointerUp={presses.onRelease}
      onPointerLeave={presses.onLeave}
      onDoubleClick={presses.onDoubleClick}
      onContextMenu={openMenu}
      onDragOver={acceptBlocks}
      onDrop={drop}
    >
      <PageGrid {...{ drawing, transform }} />
      <PageLayer transform={transform}>
        <WiresLayer {...{ drawing, selected, liftedEnd, presses }} />
      </PageLayer>
      <PageLayer transform={transform}>
        <ItemsLayer {...items} layers={drawing.layers.overWires} />
      </PageLayer>
      <div
        ref={moveWithoutLayering}
        className={styles.layer}
        style={{ transform: dragTransform(drawing.moved, transform) }}
      >
        <PageLayer transform={transform}>
          {(drawing.moved || drawing.unfoldedId) && (
            <>
              <ItemsLayer {...items} layers={drawing.layers.underWires} areOnTop />
              <ItemsLayer {...items} layers={drawing.layers.overWires} areOnTop />
            </>
          )}
        </PageLayer>
      </div>
      {preview && (
        <CanvasOverlay>
          <g transform={pageTransform(transform)}>{preview}</g>
        </CanvasOverlay>
      )}
      {children}
    </div>
  );
}

function acceptBlocks(event: DragEvent): void {
  const { types } = event.dataTransfer;
  if (!types.includes(productMime) && !types.includes(plateMime)) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = "copy";
}

function pageTransform({ offsetX, offsetY, scale }: ViewTransform): string {
  return `translate(${offsetX} ${offsetY}) scale(${scale})`;
}

/**
 * What is dragged moves as a finished picture, by whole pixels of the screen: between them its texts
 * would blur.
 */
function dragTransform(moved: MovedItems | null, { scale }: ViewTransform): string | undefined {
  if (!moved) return undefined;
  const density = window.devicePixelRatio || 1;
  const [x, y] = [moved.dx, moved.dy].map((way) => Math.round(way * scale * density) / density);
  return `translate(${x}px, ${y}px)`;
}

/**
 * A picture of its own: the browser paints each of them whole. So a drag paints the wires and what
 * is dragged, but none of the hundreds of texts on the devices that stay.
 */
function PageLayer({ transform, children }: { transform: ViewTransform; children: ReactNode }) {
  return (
    <div className={styles.layer}>
      <ScaledDrawing transform={transform}>
        {(drawn) => (
          <g transform={pageTransform(drawn)} pointerEvents="auto">
            {children}
          </g>
        )}
      </ScaledDrawing>
    </div>
  );
}

interface LayerProps extends Pick<CanvasHighlights, "selected"> {
  drawing: PageDrawing;
  presses: CanvasPresses;
}

const WiresLayer = memo(function WiresLayer({
  drawing,
  selected,
  liftedEnd,
  presses,
}: LayerProps & { liftedEnd: LiftedEnd | null }) {
  const { geometry: page, wires, standards, layers, boundary } = drawing;
  const lines = wires.routed.filter(({ mode }) => mode === "line");
  const isLead = ({ link, combined }: (typeof lines)[number]) => combined?.leadLinkId === link.id;
  return (
    <>
      <SchematicBoundaryGuide {...boundary} />
      <ItemsLayer {...{ drawing, selected, presses }} layers={layers.underWires} />
      {/* The lead of a cable lies over the wires that join it. */}
      {[...lines.filter((line) => !isLead(line)), ...lines.filter(isLead)].map((layout) => {
        const { id } = layout.link;
        const lifted = liftedEnd?.linkId === id ? liftedEnd : null;
        return (
          <LineWireItem
            key={id}
            {...{ layout, page, standards, presses, lifted }}
            selected={selected.has(id)}
            d={linePath(wires, layout, lifted)}
          />
        );
      })}
      {page.links.filter(isPortableCable).map((link) => (
        <PortableCableItem
          key={link.id}
          {...{ link, wires, standards, presses }}
          selected={selected.has(link.id)}
        />
      ))}
      {wires.flags.map((flag) => (
        <FlagItem
          key={`${flag.link.id}:${flag.end}`}
          {...{ flag, wires, standards, presses }}
          selected={flag.members.some(({ link }) => selected.has(link.id))}
          lifted={liftedEnd}
        />
      ))}
      <CableLabels {...{ page, wires, standards, selected }} />
    </>
  );
});

/** Devices and markup; what a gesture moves, and a device that unfolds, lie over all others. */
const ItemsLayer = memo(function ItemsLayer({
  layers,
  areOnTop = false,
  drawing,
  selected,
  jacks = noMarks,
  portGroup,
  presses,
}: LayerProps & Partial<CanvasHighlights> & { layers: readonly LayerItems[]; areOnTop?: boolean }) {
  const { geometry, standards, takenPorts, moved, unfoldedId } = drawing;
  const selectedIds = useMemo(() => [...selected], [selected]);
  const marks = useMemo(() => jacksByDevice(jacks), [jacks]);
  // The layer on top moves as a whole: on it, everything stays where the drag began.
  const shift = areOnTop && moved ? moved : { dx: 0, dy: 0 };
  return layers.map((layer) => {
    const { id } = layer;
    const isHere = (item: { id: Id }) =>
      (item.id === unfoldedId || (moved?.ids.has(item.id) ?? false)) === areOnTop;
    if (layer.kind === "markup") {
      return (
        <g key={id}>
          <AnnotationMarkupLayer
            annotations={moved || areOnTop ? layer.annotations.filter(isHere) : layer.annotations}
            textScale={boundaryScale}
            selectedIds={selectedIds}
            onPointerDown={presses.onMarkup}
          />
        </g>
      );
    }
    const block = geometry.blocks.get(id);
    if (!block || !isHere(layer)) return null;
    return (
      <SchematicDeviceBlock
        key={id}
        look={deviceLook(block, geometry)}
        x={block.x - shift.dx}
        y={block.y - shift.dy}
        selected={selected.has(id)}
        takenPortIds={takenPorts.get(id)}
        marked={marks.get(id)}
        markedGroup={portGroup?.deviceId === id ? portGroup.key : null}
        {...{ standards, presses }}
      />
    );
  });
});

function jacksByDevice(jacks: readonly JackPick[]): Map<Id, JackPick[]> {
  const ids = new Set(jacks.map(({ deviceId }) => deviceId));
  return new Map([...ids].map((id) => [id, jacks.filter(({ deviceId }) => deviceId === id)]));
}
