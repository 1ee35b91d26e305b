/*
 * Draws one schematic page in a stack and hands presses, drops and right clicks on to the store or
 * to the handlers of the pane. What rests is painted as two pictures, wires below and devices with
 * markup above. What is dragged or unfolded comes from a further layer over them, which moves
 * through a CSS translation while its items keep their coordinates. The camera gives both the
 * transform of the layers and the area in sight, and that area limits what is drawn. Handlers,
 * looks and area must keep their identity between renders, since the layers are memoized.
 */
import {
  type DragEvent,
  type MouseEvent,
  memo,
  type ReactNode,
  useCallback,
  useDeferredValue,
  useMemo,
} from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { plateMime, productMime } from "../../../foundations/model/editing/dragTypes";
import { type Box, boxesTouch } from "../../../foundations/model/geometry/boxes";
import { boundaryScale } from "../../../foundations/model/paper/paperSizes";
import type { Id } from "../../../foundations/model/scene";
import { acceptDrops } from "../../../foundations/views/canvas/acceptDrops";
import { CanvasOverlay } from "../../../foundations/views/canvas/CanvasOverlay";
import { useSteadyHandlers } from "../../../foundations/views/canvas/useSteadyHandlers";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { AnnotationMarkupLayer } from "../../../foundations/views/shapes/PrimitiveLayer";
import {
  moveWithoutLayering,
  ScaledDrawing,
} from "../../../foundations/views/shapes/ScaledDrawing";
import { getProduct } from "../../../library/model/productLookup";
import { libraryState } from "../../../library/services/libraryState";
import { editorStore, useEditor } from "../../../store/editorStore";
import { type DeviceLook, deviceLooks } from "../../model/drawing/deviceLook";
import { showsLabels } from "../../model/drawing/labelPlaces";
import { portableId } from "../../model/drawing/pieceIds";
import { plateDropOrigin, productDropOrigin } from "../../model/editor/dropPlaces";
import type { PageGeometry } from "../../model/geometry/pageGeometry";
import { isPortableCable } from "../../model/wires/portableCables";
import type { JackPick } from "../../model/wires/wireEnds";
import { noMarks } from "../drawing/blockPieces";
import { SchematicDeviceBlock } from "../drawing/SchematicDeviceBlock";
import { CableLabels } from "../drawing/SchematicLayer";
import { flagsReaching, reaches, WireGroups } from "../drawing/WireGroups";
import { PageGrid, SchematicBoundaryGuide } from "./CanvasOverlays";
import type { CanvasHighlights, CanvasPresses, LiftedEnd } from "./canvasContract";
import styles from "./EditorCanvas.module.css";
import { areaInSight, mostDrawnDevices, PageInSight } from "./PageInSight";
import { RecentPages } from "./RecentPages";
import type { EditorCamera } from "./useEditorCamera";
import type { LayerItems, MovedItems, PageDrawing } from "./usePageDrawing";
import {
  type EditedLine,
  editedLines,
  FlagItem,
  LineWireItem,
  PortableCableItem,
} from "./WireItems";

interface EditorCanvasProps {
  paneIndex: number;
  drawing: PageDrawing;
  camera: EditorCamera;
  presses: CanvasPresses;
  highlights: CanvasHighlights;
  /** Set while a click would draw something or pick a wire end. */
  hasCrosshair?: boolean;
  drawsMarkup?: boolean;
  /** What is being drawn, in units of the page. */
  preview?: ReactNode;
  /** What floats over the page. */
  children?: ReactNode;
}

/** The page with its layers. It takes devices and wall plates from the library. */
export function EditorCanvas(props: EditorCanvasProps) {
  const { paneIndex, drawing, camera, highlights, preview, children } = props;
  // The layers below are memoized, and a new handlers object on each render would make them draw
  // again.
  const presses = useSteadyHandlers(props.presses);
  // Serves as the key of RecentPages: when it changes, React mounts that component anew and the
  // kept pages of the project before are gone.
  const projectsOpened = useEditor((state) => state.projectsOpened);
  const { transform } = camera;
  const { selected, jacks, portGroup, liftedEnd = null } = highlights;
  const { layers, atRest, geometry, moved, standards, takenPorts } = drawing;
  // `areaInSight` builds a new box on each call, though its numbers stay the same while the camera
  // moves within a tile. The memos below compare by identity, so they need the earlier box back.
  const inSight = useStableValue(areaInSight(transform, camera.size));
  const isLarge = drawing.page.devices.length > mostDrawnDevices;
  // Null means no limit. A page of exactly 300 devices still counts as small; from 301 on, looks
  // are worked out for the area in sight alone.
  const mostDrawn = isLarge ? inSight : null;
  const looks = useMemo(() => deviceLooks(geometry, mostDrawn), [geometry, mostDrawn]);
  // Shared by the resting and the lifted layer, so that a device looks the same when it passes
  // from one to the other.
  const items = { looks, selected, jacks, portGroup, standards, takenPorts, presses };

  function drop(event: DragEvent): void {
    const store = editorStore.getState();
    // `getData` returns an empty string for a type that the drag doesn't carry. If both types are
    // there, the wall plate wins.
    const plateId = event.dataTransfer.getData(plateMime);
    const productId = event.dataTransfer.getData(productMime);
    if (!plateId && !productId) return;
    event.preventDefault();
    // New devices go to the page in front.
    store.focusPane(paneIndex);
    const point = camera.pointAt(event);
    if (plateId) {
      // A plate that the scene doesn't know has no size to go by, so it is placed with the bare
      // point of the drop.
      const plate = store.scene.wallplates?.find(({ id }) => id === plateId);
      store.placeWallplate(plateId, plate ? plateDropOrigin(plate, point) : point);
    } else {
      const product = getProduct(productId, store.scene.productOverrides, libraryState());
      store.addSchematicDevice(productId, productDropOrigin(product, point));
    }
  }

  function openMenu(event: MouseEvent<Element>): void {
    // The target may be a stroke or a text deep within a wire, so the id is looked up on its
    // ancestors. Whatever lies outside a wire gets the menu of the page.
    const wire = event.target instanceof Element ? event.target.closest("[data-link-id]") : null;
    const linkId = wire?.getAttribute("data-link-id");
    if (linkId) presses.onWireMenu(linkId, event);
    else presses.onPageMenu(event);
  }

  // The order of the children is the order of painting, from the grid up to what floats on top.
  // Handlers written after a spread win over those of the same name in it, so `onDrop` has to
  // follow `acceptDrops`.
  return (
    <div
      ref={camera.containerRef}
      role="application"
      aria-label={drawing.page.name}
      className={styles.canvas}
      data-crosshair={props.hasCrosshair}
      data-draws-markup={props.drawsMarkup}
      data-wiring={highlights.isWiring}
      {...camera.pointerGuard}
      onPointerDown={presses.onPage}
      onPointerMove={presses.onMove}
      onPointerUp={presses.onRelease}
      onPointerLeave={presses.onLeave}
      onDoubleClick={presses.onDoubleClick}
      onContextMenu={openMenu}
      {...acceptDrops(productMime, plateMime)}
      onDrop={drop}
    >
      <PageGrid {...{ drawing, transform }} />
      <RecentPages key={projectsOpened} page={drawing.page}>
        <PageInSight {...{ inSight, isLarge }}>
          {(area) => (
            <>
              <PageLayer transform={transform}>
                <WiresLayer {...{ drawing, looks, area, selected, liftedEnd, presses }} />
              </PageLayer>
              <PageLayer transform={transform}>
                <ItemsLayer
                  {...items}
                  area={area}
                  layers={layers.overWires}
                  blocks={atRest.blocks}
                />
              </PageLayer>
            </>
          )}
        </PageInSight>
      </RecentPages>
      <div
        ref={moveWithoutLayering}
        className={styles.layer}
        style={{ transform: dragTransform(moved, transform) }}
      >
        <PageLayer transform={transform}>
          {(moved || drawing.unfoldedId) && (
            <ItemsLayer
              {...items}
              area={mostDrawn}
              layers={layers.lifted}
              blocks={geometry.blocks}
              moved={moved}
            />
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

/**
 * SVG applies the rightmost step first: with offsets 10 and 20 and scale 2, the page point (5, 5)
 * is doubled to (10, 10) and then lands on (20, 30).
 */
function pageTransform({ offsetX, offsetY, scale }: ViewTransform): string {
  return `translate(${offsetX} ${offsetY}) scale(${scale})`;
}

/**
 * What is dragged moves as a finished picture, by whole pixels of the screen: between them its texts
 * would blur.
 */
function dragTransform(moved: MovedItems | null, { scale }: ViewTransform): string | undefined {
  if (!moved) return undefined;
  // Rounding is done in physical pixels and then turned back into CSS pixels. A way of 10 units at
  // scale 1.25 and density 1.5 gives 18.75, rounded to 19, which is about 12.67px.
  const density = window.devicePixelRatio || 1;
  const [x, y] = [moved.dx, moved.dy].map((way) => Math.round(way * scale * density) / density);
  return `translate(${x}px, ${y}px)`;
}

/**
 * A picture of its own: the browser paints each of them whole. So a drag paints the wires and what
 * is dragged, but none of the hundreds of texts on the devices that stay.
 */
function PageLayer({ transform, children }: { transform: ViewTransform; children: ReactNode }) {
  // The group takes the transform that ScaledDrawing hands to its child function, not the one
  // passed in, as the two may differ.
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

/**
 * The lower picture: boundary guide, items under the wires, wires, portable cables, flags and
 * labels, painted in that order. Devices take their places from `atRest`, so a drag doesn't shift
 * those drawn here.
 */
const WiresLayer = memo(function WiresLayer({
  drawing,
  looks,
  area,
  selected,
  liftedEnd,
  presses,
}: {
  drawing: PageDrawing;
  looks: ItemsProps["looks"];
  /**
   * Null draws the whole page.
   */
  area: Box | null;
  selected: ReadonlySet<Id>;
  liftedEnd: LiftedEnd | null;
  presses: CanvasPresses;
}) {
  const { atRest, wires, standards, takenPorts, layers, boundary } = drawing;
  // The first pass uses the answer of `showsLabels`; React then renders again in the background
  // with true. If the answer is false, the labels come a moment after the wires instead of holding
  // them up.
  const hasLabels = useDeferredValue(true, showsLabels(wires));
  // Keeps its identity until the standards, the handlers or the selection change, so that a mere
  // pan doesn't hand WireGroups a new function.
  const drawLine = useCallback(
    (line: EditedLine) => {
      const { id } = line.layout.link;
      return (
        <LineWireItem key={id} {...{ line, standards, presses }} selected={selected.has(id)} />
      );
    },
    [standards, presses, selected],
  );
  return (
    <>
      <SchematicBoundaryGuide {...boundary} />
      <ItemsLayer
        {...{ looks, area, selected, standards, takenPorts, presses }}
        layers={layers.underWires}
        blocks={atRest.blocks}
      />
      <WireGroups items={editedLines(wires, liftedEnd)} draw={drawLine} area={area} />
      {portableCables(drawing, area).map((link) => (
        <PortableCableItem
          key={link.id}
          {...{ link, wires, standards, presses }}
          selected={selected.has(link.id)}
        />
      ))}
      {flagsReaching(area, wires.flags, liftedEnd?.linkId).map((flag) => (
        <FlagItem
          key={`${flag.link.id}:${flag.end}`}
          {...{ flag, wires, standards, presses }}
          selected={flag.members.some(({ link }) => selected.has(link.id))}
          lifted={liftedEnd}
        />
      ))}
      {hasLabels && (
        <CableLabels
          page={drawing.geometry}
          {...{ wires, selected, area }}
          liftedId={liftedEnd?.linkId}
        />
      )}
    </>
  );
});

/**
 * Routes of portable cables are stored under `portableId`, not under the plain id of the link.
 * With an area, a cable without a route is tested as an empty one; without an area, no route is
 * looked up.
 */
function portableCables({ geometry, wires }: PageDrawing, area: Box | null) {
  return geometry.links.filter(
    (link) =>
      isPortableCable(link) &&
      (!area || reaches(wires.routes.get(portableId(link.id)) ?? [], area)),
  );
}

interface ItemsProps
  extends Pick<PageDrawing, "standards" | "takenPorts">,
    Pick<CanvasHighlights, "selected" | "portGroup"> {
  looks: ReadonlyMap<Id, DeviceLook>;
  layers: readonly LayerItems[];
  /**
   * Places at rest for the resting layers; for the lifted layer, places that already include the
   * drag.
   */
  blocks: PageGeometry["blocks"];
  area: Box | null;
  jacks?: readonly JackPick[];
  /** Set for a layer that moves as a whole: on it, everything stays where the drag began. */
  moved?: MovedItems | null;
  presses: CanvasPresses;
}

/** Devices and markup. */
const ItemsLayer = memo(function ItemsLayer({
  layers,
  blocks,
  area,
  looks,
  selected,
  jacks = noMarks,
  portGroup,
  moved,
  standards,
  takenPorts,
  presses,
}: ItemsProps) {
  const selectedIds = useMemo(() => [...selected], [selected]);
  // The default `noMarks` is one shared value, so this memo holds where no jacks are passed. A
  // literal empty array as default would be new on each render.
  const marks = useMemo(() => jacksByDevice(jacks), [jacks]);
  // The blocks of a lifted layer already include the drag, and the element around them is
  // translated by it too, so it is taken off here. A device dragged from 42 to 63 is drawn at 63 -
  // 21 = 42, and the translation brings it to 63.
  const { dx, dy } = moved ?? { dx: 0, dy: 0 };
  return layers.map((layer) => {
    const { id } = layer;
    // Markup is drawn whatever the area is; the test for what is in sight applies to devices.
    if (layer.kind === "markup") {
      return (
        <g key={id}>
          <AnnotationMarkupLayer
            annotations={layer.annotations}
            textScale={boundaryScale}
            selectedIds={selectedIds}
            onPointerDown={presses.onMarkup}
          />
        </g>
      );
    }
    // A device may lack a look, for one because `deviceLooks` was limited to the area in sight. It
    // is then left out, as is one whose block doesn't touch the area.
    const [block, look] = [blocks.get(id), looks.get(id)];
    if (!block || !look || (area && !boxesTouch(block, area))) return null;
    return (
      <SchematicDeviceBlock
        key={id}
        look={look}
        x={block.x - dx}
        y={block.y - dy}
        selected={selected.has(id)}
        takenPortIds={takenPorts.get(id)}
        marked={marks.get(id)}
        markedGroup={portGroup?.deviceId === id ? portGroup.key : null}
        {...{ standards, presses }}
      />
    );
  });
});

/**
 * Picks on devices A, B and A give A two jacks, in the order they were picked, and B one. A device
 * without picks has no entry, so its `marked` stays undefined.
 */
function jacksByDevice(jacks: readonly JackPick[]): Map<Id, JackPick[]> {
  const ids = new Set(jacks.map(({ deviceId }) => deviceId));
  return new Map([...ids].map((id) => [id, jacks.filter(({ deviceId }) => deviceId === id)]));
}
