/*
 * Shows two drawing surfaces, one with y running up and one with y running down, on which markup
 * can be drawn, chosen, dragged, nudged and edited. Each Surface owns its tool, selection and
 * undoable list, and hands them to its Canvas. There a pointer event is turned into drawing units
 * and offered to measuring, then to the markup gestures, and last to the marquee. Changes go back
 * into the list, from which the layers and handles are drawn again. Keys act on one surface at a
 * time, the one last pressed.
 */
import { type PointerEvent, useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { frameTransform, type ViewTransform } from "../../src/foundations/model/canvas/camera";
import {
  isClickSizedBox,
  type Marquee,
  marqueeFromDrag,
  marqueeHits,
} from "../../src/foundations/model/canvas/marquee";
import {
  type CameraFrame,
  centredCameraFrame,
  fitBoundsToView,
} from "../../src/foundations/model/canvas/navigation";
import {
  canvasNudgeSteps,
  type NudgeSteps,
  nudgeStep,
} from "../../src/foundations/model/canvas/nudging";
import {
  type DrawPrimitive,
  inertPrimitiveContext,
  type PrimitivePart,
} from "../../src/foundations/model/drawing/drawPrimitives";
import { newMeasureProps } from "../../src/foundations/model/drawing/measurement";
import { makeId } from "../../src/foundations/model/editing/ids";
import {
  hasModKey,
  isDeleteKey,
  isTextEntryTarget,
} from "../../src/foundations/model/editing/keyboard";
import { newSheetAnnotation } from "../../src/foundations/model/markup/annotation";
import {
  drawingToolForKey,
  isMeasureTool,
  isTextBoxAnnotation,
  measureToolForKey,
} from "../../src/foundations/model/markup/annotationTools";
import { drawAnnotation } from "../../src/foundations/model/markup/drawAnnotation";
import { clickTolerancePx } from "../../src/foundations/model/markup/drawnPaths";
import {
  elevationMarkup,
  type MarkupSurface,
  plateMarkup,
} from "../../src/foundations/model/markup/markupSurfaces";
import type { Id, SheetAnnotation } from "../../src/foundations/model/scene";
import { isDoubleClick } from "../../src/foundations/services/doubleClicks";
import { CanvasOverlay } from "../../src/foundations/views/canvas/CanvasOverlay";
import { FrameButton } from "../../src/foundations/views/canvas/FrameButton";
import {
  MarqueeFrame,
  MarqueeItemHighlight,
} from "../../src/foundations/views/canvas/MarqueeHighlights";
import {
  AnnotationMarkupLayer,
  PrimitiveLayer,
} from "../../src/foundations/views/canvas/PrimitiveLayer";
import { ScaledDrawing } from "../../src/foundations/views/canvas/ScaledDrawing";
import { useArrowNudge } from "../../src/foundations/views/canvas/useArrowNudge";
import { useCanvasCamera } from "../../src/foundations/views/canvas/useCanvasCamera";
import { useLiveState } from "../../src/foundations/views/canvas/useLiveState";
import { TextButton } from "../../src/foundations/views/controls/buttons";
import { AnnotationHandles } from "../../src/foundations/views/markup/AnnotationHandles";
import {
  type AnnotationPatch,
  AnnotationProperties,
} from "../../src/foundations/views/markup/AnnotationProperties";
import { DrawingPreview } from "../../src/foundations/views/markup/DrawingPreview";
import { DrawToolbar, type DrawToolbarKind } from "../../src/foundations/views/markup/DrawToolbar";
import { AnnotationTextEditor } from "../../src/foundations/views/markup/InlineTextEditor";
import { useAnnotationDraw } from "../../src/foundations/views/markup/useAnnotationDraw";
import {
  type PlacedMarkup,
  useMarkupGestures,
} from "../../src/foundations/views/markup/useMarkupGestures";
import { filledPage, type MarkupList, useMarkupDocument } from "./markupDocument";
import styles from "./surfaces.module.css";

interface SurfaceKind {
  /**
   * Serves as the React key and as the mark of the active surface, so it must be unique.
   */
  name: string;
  toolbar: DrawToolbarKind;
  markup: MarkupSurface;
  /**
   * In the surface's own drawing units, which is why the two kinds need different steps.
   */
  nudge: NudgeSteps;
  /** Drawing units for one inch of paper. */
  textScale: number;
  /** What the surface shows at zoom 1. */
  content: { width: number; height: number };
}

const surfaceKinds: readonly SurfaceKind[] = [
  {
    name: "Inches, y up",
    toolbar: "elevation",
    markup: elevationMarkup,
    nudge: canvasNudgeSteps,
    textScale: 48,
    content: { width: 240, height: 144 },
  },
  {
    name: "Pixels, y down",
    toolbar: "plate",
    markup: plateMarkup,
    nudge: { grid: 15, fine: 3.75, shiftFactor: 8 },
    textScale: 120,
    content: { width: 800, height: 480 },
  },
];

/** "?shapes=2000" fills the first surface, to see how it moves and what it costs. */
const shapeCount = Number(new URLSearchParams(location.search).get("shapes") ?? 0);

export function Surfaces() {
  const [activeName, setActiveName] = useState(surfaceKinds[0]?.name);
  // filledPage runs again on each render, but a surface reads its start list just on the first
  // one. Changing the active surface therefore does not reset any markup.
  return surfaceKinds.map((kind, index) => (
    <Surface
      key={kind.name}
      kind={kind}
      start={index === 0 ? filledPage(shapeCount, kind.content) : []}
      active={activeName === kind.name}
      onActivate={() => setActiveName(kind.name)}
    />
  ));
}

function Surface({
  kind,
  start,
  active,
  onActivate,
}: {
  kind: SurfaceKind;
  start: MarkupList;
  /** The surface that the keys belong to. */
  active: boolean;
  /**
   * Called for a press anywhere in the surface, before the pressed element handles it.
   */
  onActivate: () => void;
}) {
  const [tool, setTool] = useState<string>("select");
  const [snaps, setSnaps] = useState(false);
  const [selected, setSelected] = useState<readonly Id[]>([]);
  const markup = useMarkupDocument(() => start);
  // The one selected item, or a falsy value when none or several are selected. It is also missing
  // when undo has taken the selected item out of the list.
  const only = selected.length === 1 && markup.items.find(({ id }) => id === selected[0]);

  useKeys(active, (event) => {
    // Must come first: otherwise typing a letter into a field would change the tool, and the
    // delete key would remove the selected item instead of text.
    if (isTextEntryTarget(event.target)) return;
    // The measuring tools are asked first, so they win a key that both would accept. "wire" is not
    // taken as a tool here; its key goes on to the tests below.
    const nextTool = measureToolForKey(event) ?? drawingToolForKey(event);
    if (nextTool && nextTool !== "wire") setTool(nextTool);
    else if (event.key === "Escape") setTool("select");
    else if (hasModKey(event) && event.key === "z") markup.undo();
    else if (isDeleteKey(event) && selected.length > 0) {
      // Removes the whole selection in one call, which makes it one undo step. The selection is
      // cleared afterwards so that it does not name items that are gone.
      markup.remove(selected);
      setSelected([]);
    }
  });

  // Applies an edit from the properties panel as one undo step. A new frame size keeps the item's
  // centre: an item at x 10 with width 40 that becomes 20 wide moves to x 20, so its middle stays
  // at 30. Without a frame, position and size are left alone.
  function applyPatch({ frame, ...patch }: AnnotationPatch): void {
    if (!only) return;
    const { x, y, w, h } = only;
    const resized = frame && {
      ...frame,
      x: x + (w - frame.w) / 2,
      y: y + (h - frame.h) / 2,
    };
    markup.update(only.id, { ...patch, ...resized });
  }

  // Activation listens in the capture phase, so it also happens when an element inside stops the
  // event. The properties panel is keyed by the item's id and starts afresh for another item.
  return (
    <section
      className={styles.surface}
      data-surface={kind.toolbar}
      data-active={active}
      onPointerDownCapture={onActivate}
    >
      <h3>{kind.name}</h3>
      <DrawToolbar
        kind={kind.toolbar}
        tool={tool}
        onTool={setTool}
        snapEnabled={snaps}
        onSnap={setSnaps}
      />
      <div className={styles.body}>
        <Canvas {...{ kind, tool, snaps, markup, selected, setSelected, active }} />
        <aside className={styles.panel}>
          <TextButton onClick={markup.undo} disabled={markup.undoSteps === 0}>
            Undo
          </TextButton>
          <output aria-label="Undo steps">{markup.undoSteps}</output>
          {only && (
            <AnnotationProperties key={only.id} value={only} box={only} onChange={applyPatch} />
          )}
        </aside>
      </div>
    </section>
  );
}

/**
 * Listens on the window while enabled. The effect event calls the handler of the latest render, so
 * the listener need not be replaced each time the tool or selection changes; it is added or
 * removed when `enabled` changes.
 */
function useKeys(enabled: boolean, handler: (event: KeyboardEvent) => void): void {
  const handle = useEffectEvent(handler);
  useEffect(() => {
    if (!enabled) return;
    const takeKey = (event: KeyboardEvent) => handle(event);
    window.addEventListener("keydown", takeKey);
    return () => window.removeEventListener("keydown", takeKey);
  }, [enabled]);
}

// ── The drawing ─────────────────────────────────────────────────────────────

function Canvas({
  kind,
  tool,
  snaps,
  markup,
  selected,
  setSelected,
  active,
}: {
  kind: SurfaceKind;
  tool: string;
  snaps: boolean;
  markup: ReturnType<typeof useMarkupDocument>;
  selected: readonly Id[];
  setSelected: (ids: readonly Id[]) => void;
  active: boolean;
}) {
  const container = useRef<HTMLDivElement>(null);
  // The kinds are constants of the module, so this is worked out once for each canvas. A stable
  // frame also keeps the transform the same object while the camera rests.
  const frame = useMemo(() => cameraFrame(kind), [kind]);
  const view = useCanvasCamera({ containerRef: container, minZoom: 0.1, maxZoom: 48 });
  const transform = useMemo(() => frameTransform(frame, view.camera), [frame, view.camera]);
  const [editedId, setEditedId] = useState<Id | null>(null);
  // Accepts a missing id and gives undefined for it, as for an id that is no longer in the list.
  const itemOf = (id: Id | null | undefined) => markup.items.find((item) => item.id === id);

  // Turns a pointer position in the window into drawing units. The container is measured on each
  // call, since scrolling moves it without a render.
  function pointAt(event: { clientX: number; clientY: number }) {
    const { left = 0, top = 0 } = container.current?.getBoundingClientRect() ?? {};
    return transform.toWorld(event.clientX - left, event.clientY - top);
  }

  // Adds a new item as one undo step and selects it. Apart from type, position and size, whatever
  // is passed ends up in the item's props, which is how the measuring settings get there.
  function place({ type, x, y, w, h, ...props }: PlacedMarkup & Partial<SheetAnnotation>): Id {
    const item = newSheetAnnotation({ id: makeId("ann"), type, x, y, w, h, props });
    markup.add(item);
    setSelected([item.id]);
    return item.id;
  }

  // A drag reports through updateLive, which records nothing. The list saved by beginChange
  // becomes the undo step on release, and cancelChange puts it back.
  const gestures = useMarkupGestures({
    surface: kind.markup,
    containerRef: container,
    tool,
    snaps,
    pointAt,
    scale: transform.scale,
    beginChange: markup.beginChange,
    cancelChange: markup.cancelChange,
    onPlace: place,
    onEditText: setEditedId,
    onDrag: markup.updateLive,
  });
  // Takes the clicks of the measuring tools; for other tools the name is not in the table and it
  // gets an empty one. Arc and callout commits have nothing to do, because the table leads to path
  // tools alone.
  const measure = useAnnotationDraw({
    tool: measurePathTools[tool] ?? "",
    calloutSize: { w: 0, h: 0 },
    commit: {
      path: (type, box) => {
        // A closed shape is measured by its area, any other path by its length.
        place({ type, ...box, ...newMeasureProps(type === "polygon" ? "area" : "length") });
      },
      arc: () => {},
      callout: () => {},
    },
  });
  const marquee = useMarquee(container, markup.items, setSelected);

  // Works only for the active surface and while something is selected, so arrow keys do not move
  // items on both surfaces.
  useArrowNudge(active && selected.length > 0, (direction, shift) => {
    const step = nudgeStep(kind.nudge, snaps, shift);
    for (const id of selected) {
      const item = itemOf(id);
      // The selection may still hold an id that undo has removed.
      if (!item) continue;
      // direction.y counts upwards on the screen. With a value of 1 and a step of 15, y 100
      // becomes 115 where y runs up and 85 where it runs down.
      const up = kind.markup.yDown ? -direction.y : direction.y;
      markup.update(id, { x: item.x + direction.x * step, y: item.y + up * step });
    }
    return true;
  });

  // Selects an item and starts dragging it, or opens its text on a double click. It does nothing
  // while a path is being clicked, so a point set on top of an item neither selects nor moves that
  // item.
  function pressItem(id: Id, event: PointerEvent<Element>, part?: PrimitivePart): void {
    const item = itemOf(id);
    if (!item || gestures.sequenceOpen() || measure.sequenceOpen()) return;
    setSelected([id]);
    if (isDoubleClick(event, id) && isTextBoxAnnotation(item.annotationType)) {
      // Keeps the press from reaching pressCanvas, which could clear the selection just made and
      // start a marquee.
      event.stopPropagation();
      setEditedId(id);
      return;
    }
    gestures.grab(event, id, item, { kind: "body", byLeader: part === "leader" });
  }

  // Decides who gets a press on the canvas. A measuring tool takes it first, then the markup
  // gestures; only a press that neither wants clears the selection and starts a marquee.
  function pressCanvas(event: PointerEvent<Element>): void {
    // Converts the click tolerance from screen pixels to drawing units, so it feels the same at
    // any zoom: at scale 4 the number is a quarter of the pixels.
    const tolerance = clickTolerancePx / transform.scale;
    if (isMeasureTool(tool)) {
      event.preventDefault();
      measure.click(measurePathTools[tool] ?? "", pointAt(event), event, tolerance);
      return;
    }
    if (gestures.press(event)) return;
    setSelected([]);
    marquee.start(event, pointAt(event));
  }

  // Asks in the same order as pressCanvas. The marquee ignores the move unless a press has started
  // it, so plain hovering draws no frame.
  function moveOnCanvas(event: PointerEvent<Element>): void {
    if (measure.sequenceOpen()) measure.hover(pointAt(event), event.shiftKey);
    else if (!gestures.move(event)) marquee.move(pointAt(event));
  }

  // Fits the surface's content area, not the extent of the items, so markup outside that area may
  // stay out of view. When no camera can be found, the view is left as it is.
  function frameAll(): void {
    const { width, height } = kind.content;
    const box = { minX: 0, minY: 0, maxX: width, maxY: height };
    const surface = { width: canvasWidth, height: canvasHeight };
    const camera = fitBoundsToView(surface, box, frame, { maxZoom: 48 });
    if (camera) view.setCamera(camera);
  }

  const Markup = kind.markup.yDown ? PixelMarkup : InchMarkup;
  const only = selected.length === 1 ? itemOf(selected[0]) : undefined;
  const edited = itemOf(editedId);
  // Hides the handles while a shape is being drawn, for either kind of sequence.
  const isDrawing = gestures.sequence !== null || measure.sequence !== null;
  // On release the marquee gets its turn only if the gestures did not use the event. The drawing,
  // the preview, the handles and the text editor all work from the same camera transform, which
  // keeps them in register.
  return (
    <div
      ref={container}
      role="application"
      aria-label={kind.name}
      className={styles.canvas}
      {...view.pointerGuard}
      onPointerDown={pressCanvas}
      onPointerMove={moveOnCanvas}
      onPointerUp={(event) => gestures.release(event) || marquee.end(transform.scale)}
      onDoubleClick={(event) => gestures.doubleClick(event)}
    >
      <ScaledDrawing transform={transform}>
        {(drawn) => (
          <Markup
            items={markup.items}
            selected={selected}
            transform={drawn}
            textScale={kind.textScale}
            onPress={pressItem}
          />
        )}
      </ScaledDrawing>
      <CanvasOverlay>
        {only && !edited && !isDrawing && (
          <AnnotationHandles
            item={only}
            surface={kind.markup}
            transform={transform}
            onPress={(grip, event) => gestures.grab(event, only.id, only, grip)}
          />
        )}
        <DrawingPreview
          sequence={gestures.sequence ?? measure.sequence}
          draft={gestures.draft}
          transform={transform}
        />
        {marquee.shown && <MarqueeShapes {...marquee.shown} transform={transform} />}
      </CanvasOverlay>
      {edited && (
        <AnnotationTextEditor
          key={edited.id}
          item={edited}
          yDown={kind.markup.yDown}
          textScale={kind.textScale}
          transform={transform}
          onCommit={(text) => {
            // One undo step for the whole text, however much was typed; cancelling closes the
            // editor without touching the list.
            markup.update(edited.id, { text });
            setEditedId(null);
          }}
          onCancel={() => setEditedId(null)}
        />
      )}
      <FrameButton title="Frame all" onClick={frameAll} />
    </div>
  );
}

/**
 * Both the starting frame and "Frame all" calculate with this size in pixels; the container itself
 * is not measured for them.
 */
const canvasWidth = 840;
const canvasHeight = 520;

/** The measuring tools click points like the path tools. */
const measurePathTools: Record<string, string> = {
  measure: "annPolyline",
  measureArea: "annPolygon",
};

/**
 * Finds the scale at which the content fills 92 % of the tighter direction. For 240 by 144 that is
 * the smaller of 3.5 and 3.61, times 0.92, so 3.22 pixels a unit; for 800 by 480 it is 0.966.
 * Where y runs up, the vertical scale is negative, so that larger values lie higher on the screen.
 */
function cameraFrame({ content, markup }: SurfaceKind): CameraFrame {
  const surface = { width: canvasWidth, height: canvasHeight };
  const fit = Math.min(canvasWidth / content.width, canvasHeight / content.height) * 0.92;
  const frame = centredCameraFrame(surface, content, fit);
  return markup.yDown ? frame : { ...frame, scale: { x: fit, y: -fit } };
}

interface MarkupLayerProps {
  items: MarkupList;
  selected: readonly Id[];
  transform: ViewTransform;
  textScale: number;
  /**
   * The part tells what was hit within an item; it is left out when a label was pressed.
   */
  onPress: (id: Id, event: PointerEvent<Element>, part?: PrimitivePart) => void;
}

/**
 * Draws the surface with y up: the items are turned into primitives in drawing units, and the
 * layer gets the transform to place them. The list is rebuilt when the items change, not when the
 * camera moves.
 */
function InchMarkup({ items, selected, transform, textScale, onPress }: MarkupLayerProps) {
  const primitives = useMemo(
    () => items.flatMap((item) => shapesOf(item, textScale)),
    [items, textScale],
  );
  const context = {
    ...inertPrimitiveContext,
    selectedSet: useMemo(() => new Set(selected), [selected]),
    onComponentPointerDown: onPress,
    // Labels report their press with other arguments than components do; this brings them into the
    // order that onPress expects.
    onLabelPointerDown: ({ id }: { id: Id }, _at: unknown, event: PointerEvent<Element>) =>
      onPress(id, event),
  };
  return <PrimitiveLayer primitives={primitives} transform={transform} context={context} />;
}

/** Shapes by item: what did not change is not drawn again. */
const drawnShapes = new WeakMap<SheetAnnotation, DrawPrimitive[]>();

/**
 * The item object itself is the key, which works because an edit replaces the item instead of
 * changing it. The text scale is not part of the key, so all callers must use the same one, as the
 * single surface with y up does. Entries vanish once nothing else holds the item, undo steps
 * included.
 */
function shapesOf(item: SheetAnnotation, textScale: number): DrawPrimitive[] {
  const known = drawnShapes.get(item);
  if (known) return known;
  const shapes = drawAnnotation({ ...item, ownerId: item.id, view: "elevation", textScale });
  drawnShapes.set(item, shapes);
  return shapes;
}

/**
 * Draws the surface with y down. One group moves and scales everything, so the layer inside can
 * work in plain drawing units; a single factor for both axes is enough because y is not flipped.
 */
function PixelMarkup({ items, selected, transform, textScale, onPress }: MarkupLayerProps) {
  const { offsetX, offsetY, scale } = transform;
  return (
    <g transform={`translate(${offsetX} ${offsetY}) scale(${scale})`}>
      <AnnotationMarkupLayer
        annotations={items}
        textScale={textScale}
        selectedIds={selected}
        onPointerDown={onPress}
      />
    </g>
  );
}

// ── Marquee ─────────────────────────────────────────────────────────────────

function useMarquee(
  container: React.RefObject<HTMLElement | null>,
  items: MarkupList,
  onSelect: (ids: readonly Id[]) => void,
) {
  // The point where the press began, and at the same time the sign that a marquee is under way:
  // null means that moves are ignored.
  const start = useRef<{ u: number; v: number } | null>(null);
  const [marquee, setMarquee] = useLiveState<Marquee | null>(null);
  // Worked out on each render, so the highlighted items and those selected on release come from
  // the same list.
  const hits = marquee ? marqueeHits(items, marquee) : [];
  return {
    shown: marquee && { marquee, items: items.filter(({ id }) => hits.includes(id)) },
    start(event: PointerEvent<Element>, at: { u: number; v: number }) {
      start.current = at;
      // Keeps the moves and the release coming to the canvas even when the pointer leaves it.
      container.current?.setPointerCapture(event.pointerId);
    },
    move({ u, v }: { u: number; v: number }) {
      // The marquee appears with the first move, so a press without one shows nothing.
      if (start.current) setMarquee(marqueeFromDrag(start.current.u, start.current.v, u, v));
    },
    end(scale: number) {
      start.current = null;
      // A box no larger than a click selects nothing. As pressCanvas has already cleared the
      // selection, a click on an empty spot simply deselects.
      if (marquee && !isClickSizedBox(marquee.box, scale)) onSelect(hits);
      setMarquee(null);
    },
  };
}

function MarqueeShapes({
  marquee,
  items,
  transform,
}: {
  marquee: Marquee;
  items: MarkupList;
  transform: ViewTransform;
}) {
  return (
    <>
      <MarqueeFrame leftToRight={marquee.leftToRight} {...screenBox(marquee.box, transform)} />
      {items.map((item) => {
        const { x, y, width, height } = screenBox(item, transform);
        return (
          <MarqueeItemHighlight key={item.id} id={item.id} {...{ x, y }} w={width} h={height} />
        );
      })}
    </>
  );
}

function screenBox(
  { x, y, w, h }: { x: number; y: number; w: number; h: number },
  { toScreen }: ViewTransform,
) {
  // Converts two opposite corners and sorts them afterwards, since y may be flipped. With scale 2,
  // y up and no offset, a box at 0,0 of 10 by 5 has its corners at screen y 0 and -10, which gives
  // y -10 and height 10. Without the sorting the height would be negative.
  const [a, b] = [toScreen({ u: x, v: y }), toScreen({ u: x + w, v: y + h })];
  return {
    x: Math.min(a.x, b.x),
    y: Math.min(a.y, b.y),
    width: Math.abs(b.x - a.x),
    height: Math.abs(b.y - a.y),
  };
}
