import {
  type CSSProperties,
  type DragEvent,
  type PointerEvent,
  useMemo,
  useRef,
  useState,
} from "react";
import { frameTransform, type ViewTransform } from "../../foundations/model/canvas/camera";
import type { Marquee } from "../../foundations/model/canvas/marquee";
import { centredCameraFrame, fitBoundsToView } from "../../foundations/model/canvas/navigation";
import { nudgeStep, plateNudgeSteps } from "../../foundations/model/canvas/nudging";
import { plateFaceMime } from "../../foundations/model/editing/dragTypes";
import { isAnnotationTool } from "../../foundations/model/markup/annotationTools";
import { plateMarkup } from "../../foundations/model/markup/markupGestures";
import type { Id, Wallplate, WallplateConnection } from "../../foundations/model/scene";
import { drawingFontStack } from "../../foundations/model/text/drawingFont";
import { makeGridSnapper } from "../../foundations/services/pasteTargets";
import { CanvasOverlay } from "../../foundations/views/canvas/CanvasOverlay";
import { FrameButton } from "../../foundations/views/canvas/FrameButton";
import { gridLines } from "../../foundations/views/canvas/gridLines";
import {
  MarqueeFrame,
  MarqueeItemHighlight,
} from "../../foundations/views/canvas/MarqueeHighlights";
import { AnnotationMarkupLayer } from "../../foundations/views/canvas/PrimitiveLayer";
import { ScaledDrawing } from "../../foundations/views/canvas/ScaledDrawing";
import { useArrowNudge } from "../../foundations/views/canvas/useArrowNudge";
import { useCanvasCamera } from "../../foundations/views/canvas/useCanvasCamera";
import { useElementSize } from "../../foundations/views/canvas/useElementSize";
import { usePasteTarget } from "../../foundations/views/canvas/usePasteTarget";
import { TextButton } from "../../foundations/views/controls/buttons";
import { useContextMenu } from "../../foundations/views/controls/PopupMenu";
import { AnnotationHandles } from "../../foundations/views/markup/AnnotationHandles";
import { DrawingPreview } from "../../foundations/views/markup/DrawingPreview";
import { DrawToolbar } from "../../foundations/views/markup/DrawToolbar";
import {
  AnnotationTextEditor,
  InlineTextEditor,
} from "../../foundations/views/markup/InlineTextEditor";
import { useMarkupGestures } from "../../foundations/views/markup/useMarkupGestures";
import { lineColor } from "../../schematic/model/standards/signalLookups";
import { setTool, useShell } from "../../shell/services/shellState";
import { editorStore, useEditor } from "../../store/editorStore";
import type { PaneEditorProps } from "../../store/views/paneEditor";
import { groupMenuItems, useArrangeMenu } from "../../store/views/useArrangeMenu";
import { usePageCamera } from "../../store/views/usePageCamera";
import { defaultNameSize, plateConnectionBox } from "../model/connectionPlacement";
import {
  plateEditorMaxZoom,
  plateEditorMinZoom,
  plateFitScale,
  plateNameEditorBox,
  plateNamePadding,
  plateSnapStep,
} from "../model/plateCanvas";
import { selectedPlateIds } from "../model/plateSelection";
import { platePixelsPerInch } from "../model/plateTypes";
import { activeWallplate, wallplateById } from "../model/plateVersions";
import { PlateConnectionItem } from "./PlateConnectionItem";
import styles from "./PlateEditorCanvas.module.css";
import { PlateOutline, platePixels } from "./PlateFace";
import { platePresses } from "./platePresses";
import { usePlateClipboard } from "./usePlateClipboard";
import { usePlateGestures } from "./usePlateGestures";

/** The editor of one wall plate. */
export function PlateEditorCanvas(props: PaneEditorProps) {
  const { paneIndex, pageId } = props;
  const plate = useEditor(({ scene }) => wallplateById(scene, pageId) ?? activeWallplate(scene));
  const tool = useShell((state) => state.tool);
  const snapEnabled = useEditor((state) => state.snapEnabled);
  const setSnap = useEditor((state) => state.setSnap);
  return (
    <div className={styles.editor}>
      <DrawToolbar
        kind="plate"
        helpIds={paneIndex === 0}
        {...{ tool, snapEnabled }}
        onTool={setTool}
        onSnap={setSnap}
      />
      {plate ? <PlateSurface key={plate.id} plate={plate} {...props} /> : <NoPlate />}
    </div>
  );
}

function NoPlate() {
  const create = useEditor((state) => state.createWallplate);
  return (
    <div className={styles.empty}>
      <p className={styles.hint}>
        Use + NEW to create a plate, then add connectors from the left palette
      </p>
      <TextButton label="New wall plate" onClick={() => create(false)}>
        + NEW
      </TextButton>
    </div>
  );
}

function PlateSurface({
  plate,
  paneIndex,
  cameraKey,
  isActive,
}: PaneEditorProps & { plate: Wallplate }) {
  const container = useRef<HTMLDivElement>(null);
  const view = usePlateView(plate, container);
  usePageCamera(view.camera, { cameraKey });
  const { transform, pointAt } = view;
  const tool = useShell((state) => state.tool);
  const isDrawing = isAnnotationTool(tool);
  const snaps = useEditor((state) => state.snapEnabled);
  const standards = useEditor((state) => state.scene.schematicStandards);
  const selection = useEditor((state) => state.plateSelection);
  const selectionList = useEditor((state) => state.plateSelectedIds);
  const selected = selectedPlateIds({
    plateSelection: selection,
    plateSelectedIds: selectionList,
  });
  const [editedId, setEditedId] = useState<Id | null>(null);
  const menu = useContextMenu();
  const arrangeItems = useArrangeMenu("plate", plate.id);
  const store = editorStore.getState();

  const items = usePlateGestures({
    plate,
    containerRef: container,
    pointAt,
    snaps,
    scale: transform.scale,
  });
  const markup = useMarkupGestures({
    surface: plateMarkup,
    containerRef: container,
    tool,
    snaps,
    pointAt,
    scale: transform.scale,
    beginChange: store.beginChange,
    cancelChange: store.cancelChange,
    onPlace: (item) => store.addWallplateAnnotation(plate.id, item),
    onEditText: setEditedId,
    onDrag: (id, patch) => store.updateWallplateAnnotationLive(plate.id, id, patch),
  });

  usePlateClipboard(plate, selected, isActive);
  usePasteTarget(true, () => ({
    element: container.current,
    toPage: (clientX, clientY) => inInches(pointAt({ clientX, clientY })),
    plane: "plate",
    pageId: plate.id,
    snap: snaps ? makeGridSnapper(plateSnapStep) : null,
  }));
  const canNudge = isActive && selected.length > 0 && !editedId && !items.isMoving;
  useArrowNudge(canNudge && !markup.isDragging, ({ x, y }, shift) => {
    const step = nudgeStep(plateNudgeSteps, snaps, shift);
    store.movePlateItems(plate.id, selected, { dx: x * step, dy: -y * step });
    return true;
  });

  const { pressConnection, pressMarkup } = platePresses({
    plate,
    selected,
    isDrawing,
    markup,
    items,
    onEdit: setEditedId,
  });

  function pressPlate(event: PointerEvent<Element>): void {
    if (markup.press(event)) return;
    store.setPlateSelection(null);
    items.startMarquee(event);
  }

  function drop(event: DragEvent): void {
    const face = event.dataTransfer.getData(plateFaceMime);
    if (!face) return;
    event.preventDefault();
    // The panel shows what was placed, so its pane comes to the front.
    store.focusPane(paneIndex);
    store.addWallplateConnection(plate.id, face, inInches(pointAt(event)));
  }

  const only = selected.length === 1 ? selected[0] : null;
  const onlyMark = plate.annotations.find(({ id }) => id === only);
  const edited = {
    mark: plate.annotations.find(({ id }) => id === editedId),
    connection: plate.connections.find(({ id }) => id === editedId),
  };
  const { shownPlate } = items;
  const { w, h } = platePixels(plate.plateType);
  return (
    <div
      ref={container}
      role="application"
      aria-label={plate.name}
      className={styles.canvas}
      style={gridStyle(transform)}
      data-drawing={isDrawing}
      {...view.camera.pointerGuard}
      onPointerDown={pressPlate}
      onPointerMove={(event) => markup.move(event) || items.move(event)}
      onPointerUp={(event) => markup.release(event) || items.release(event)}
      onDoubleClick={(event) => markup.doubleClick(event)}
      onDragOver={acceptFace}
      onDrop={drop}
      onContextMenu={(event) => {
        if (!isDrawing) menu.open(event, [...arrangeItems(), ...groupMenuItems()]);
      }}
    >
      <ScaledDrawing transform={transform}>
        {({ offsetX, offsetY, scale }) => (
          <g transform={`translate(${offsetX} ${offsetY}) scale(${scale})`}>
            {/* What reaches past the plate is cut off; its own edge is not. */}
            <svg x={-1} y={-1} width={w + 2} height={h + 2} viewBox={`-1 -1 ${w + 2} ${h + 2}`}>
              <title>{plate.name}</title>
              <PlateOutline plateType={plate.plateType} />
              <AnnotationMarkupLayer
                annotations={shownPlate.annotations}
                textScale={platePixelsPerInch}
                selectedIds={selected}
                onPointerDown={pressMarkup}
              />
              {shownPlate.connections.map((connection) => (
                <PlateConnectionItem
                  key={connection.id}
                  {...{ plate, connection, standards }}
                  selected={selected.includes(connection.id)}
                  isRenamed={connection.id === editedId}
                  onPress={(event, isSecond) => pressConnection(connection.id, event, isSecond)}
                  onRename={() => setEditedId(connection.id)}
                />
              ))}
            </svg>
          </g>
        )}
      </ScaledDrawing>
      <CanvasOverlay>
        {onlyMark && !editedId && !markup.sequence && (
          <AnnotationHandles
            item={onlyMark}
            surface={plateMarkup}
            transform={transform}
            onPress={(grip, event) => markup.grab(event, onlyMark.id, onlyMark, grip)}
          />
        )}
        <DrawingPreview sequence={markup.sequence} draft={markup.draft} transform={transform} />
        {items.marquee && (
          <MarqueeShapes {...{ transform }} marquee={items.marquee} items={items.marqueeItems} />
        )}
      </CanvasOverlay>
      {edited.mark && (
        <AnnotationTextEditor
          key={editedId}
          item={edited.mark}
          yDown
          textScale={platePixelsPerInch}
          transform={transform}
          onCommit={(text) => {
            store.updateWallplateAnnotation(plate.id, edited.mark?.id ?? "", { text });
            setEditedId(null);
          }}
          onCancel={() => setEditedId(null)}
        />
      )}
      {edited.connection && (
        <ConnectionNameEditor
          key={editedId}
          {...{ plate, transform }}
          connection={edited.connection}
          onEnd={() => setEditedId(null)}
        />
      )}
      <FrameButton
        title="Frame plate"
        id={paneIndex === 0 ? "frame-plate" : undefined}
        onClick={view.frameAll}
      />
      {menu.element}
    </div>
  );
}

// ── Looking at the plate ─────────────────────────────────────────────────────

function usePlateView(plate: Wallplate, containerRef: React.RefObject<HTMLDivElement | null>) {
  const size = useElementSize(containerRef);
  const { plateType } = plate;
  const frame = useMemo(() => {
    const { w, h } = platePixels(plateType);
    return centredCameraFrame(size, { width: w, height: h }, plateFitScale(size, { plateType }));
  }, [size, plateType]);
  const camera = useCanvasCamera({
    containerRef,
    minZoom: plateEditorMinZoom,
    maxZoom: plateEditorMaxZoom,
  });
  const transform = useMemo(() => frameTransform(frame, camera.camera), [frame, camera.camera]);
  return {
    camera,
    transform,
    pointAt({ clientX, clientY }: { clientX: number; clientY: number }) {
      const { left = 0, top = 0 } = containerRef.current?.getBoundingClientRect() ?? {};
      return transform.toWorld(clientX - left, clientY - top);
    },
    frameAll() {
      const { w, h } = platePixels(plateType);
      const limits = { minZoom: plateEditorMinZoom, maxZoom: plateEditorMaxZoom };
      const whole = { minX: 0, minY: 0, maxX: w, maxY: h };
      const framed = fitBoundsToView(size, whole, frame, limits);
      if (framed) camera.setCamera(framed);
    },
  };
}

function inInches({ u, v }: { u: number; v: number }): { x: number; y: number } {
  return { x: u / platePixelsPerInch, y: v / platePixelsPerInch };
}

/** Lines every eighth of an inch, which move with the plate; its own face hides them. */
function gridStyle({ scale, offsetX, offsetY }: ViewTransform): CSSProperties {
  return {
    ...gridLines(plateSnapStep * platePixelsPerInch, scale),
    backgroundPosition: `${offsetX}px ${offsetY}px`,
  };
}

function acceptFace(event: DragEvent): void {
  if (!event.dataTransfer.types.includes(plateFaceMime)) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = "copy";
}

function MarqueeShapes({
  marquee: { box, leftToRight },
  items,
  transform: { toScreen, scale },
}: {
  marquee: Marquee;
  items: readonly { id: Id; x: number; y: number; w: number; h: number }[];
  transform: ViewTransform;
}) {
  const corner = toScreen({ u: box.x, v: box.y });
  return (
    <>
      <MarqueeFrame {...{ leftToRight, ...corner }} width={box.w * scale} height={box.h * scale} />
      {items.map(({ id, x, y, w, h }) => (
        <MarqueeItemHighlight
          key={id}
          id={id}
          {...toScreen({ u: x, v: y })}
          w={w * scale}
          h={h * scale}
        />
      ))}
    </>
  );
}

function ConnectionNameEditor({
  plate,
  connection,
  transform: { toScreen, scale },
  onEnd,
}: {
  plate: Wallplate;
  connection: WallplateConnection;
  transform: ViewTransform;
  onEnd: () => void;
}) {
  const box = plateConnectionBox(plate, connection);
  const field = plateNameEditorBox(connection, box);
  const standards = useEditor((state) => state.scene.schematicStandards);
  return (
    <InlineTextEditor
      singleLine
      growRight
      typography={{
        fontFamily: drawingFontStack,
        fontPx: (connection.nameSize ?? defaultNameSize) * scale,
        fontWeight: 600,
        color: lineColor(connection, standards),
        align: "left",
        vAlign: "center",
        padX: plateNamePadding * scale,
        padY: 0,
      }}
      text={connection.name}
      {...toScreen({ u: box.x + field.x, v: box.y + field.y })}
      width={field.width * scale}
      height={field.height * scale}
      onCommit={(name) => {
        editorStore.getState().renameWallplateConnection(plate.id, connection.id, name);
        onEnd();
      }}
      onCancel={onEnd}
    />
  );
}
