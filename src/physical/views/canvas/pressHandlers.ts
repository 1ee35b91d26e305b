/*
 * Turns presses on the drawn items of a page into selection changes, tool picks and drags. A
 * handler first decides whether the press is meant for it; if so it stops the event, so that the
 * canvas doesn't act on it too, then updates the selection and usually hands a gesture to `start`.
 * Presses on labels are often passed on to the path for components. Bare canvas has an entry of
 * its own, which shares the picking with the items. Tool and selection are read from the store at
 * the time of the press.
 */
import type { PointerEvent } from "react";
import type {
  DimensionPrimitive,
  PrimitiveOwner,
  PrimitivePart,
} from "../../../foundations/model/drawing/drawPrimitives";
import { hasModKey, isToggleSelectKey } from "../../../foundations/model/editing/keyboard";
import { boxCentre } from "../../../foundations/model/geometry/boxes";
import { vecSub } from "../../../foundations/model/geometry/planeGeometry";
import { orthoDelta } from "../../../foundations/model/markup/drawnPaths";
import type { Id, UvPoint } from "../../../foundations/model/scene";
import { isDoubleClick } from "../../../foundations/services/doubleClicks";
import type { useMarkupGestures } from "../../../foundations/views/markup/useMarkupGestures";
import type { ShapeContext } from "../../../foundations/views/shapes/shapeParts";
import { pressItem, pressMark } from "../../../store/commands/itemPresses";
import { editorStore } from "../../../store/editorStore";
import { pickConduitEnd, pickStub, pickWallEnd } from "../../commands/toolPicks";
import { spotInRoom } from "../../model/plans/planPaper";
import { powerWireSource } from "../../model/racks/rackPower";
import { longestSegment } from "../../model/render/texts/conduitLabels";
import {
  dimensionLineDrag,
  measureLabelDrag,
  pressedRun,
  shownMeasurement,
} from "../measuring/measureGestures";
import {
  isPointInRect,
  itemBeforeLabel,
  itemBeforeMarkup,
  itemNearPoint,
  itemRects,
  PICK_PX,
} from "./canvasItems";
import { componentDrag } from "./dragMoves";
import type { PageGesture } from "./pageGestures";
import { type CanvasPage, openModulePieces } from "./useCanvasPage";

type Press = PointerEvent<Element>;

export interface PressedCanvas {
  page: CanvasPage;
  /** Pixels for one inch of the drawing */
  scale: number;
  /**
   * From screen to drawing coordinates. Drags count from the point that this gives at the press.
   */
  pointAt(event: { clientX: number; clientY: number }): UvPoint;
  markup: Pick<ReturnType<typeof useMarkupGestures>, "isToolInHand" | "drawsOver">;
  start(event: Press, gesture: PageGesture): void;
  editText(id: Id): void;
  editLength(id: Id): void;
}

interface PressHandlers
  extends Pick<ShapeContext, "onConduitPointerDown" | "onLabelPointerDown" | "onDimPointerDown"> {
  /** False where the press is not for items. */
  onComponentPointerDown(id: Id, event: Press, part?: PrimitivePart): boolean;
}

/** What a press on something drawn does. A press that none of these stops goes on to the canvas. */
export function pressHandlers(canvas: PressedCanvas): PressHandlers {
  const { page, pointAt, start, markup } = canvas;
  const { view } = page;

  function pressComponent(id: Id, event: Press, part?: PrimitivePart): boolean {
    // Without an open module the optional chain gives undefined, not false, so the first test
    // turns items away only while a module is open and they are not among its pieces.
    if (openModulePieces(page)?.includes(id) === false || markup.drawsOver(event, id)) return false;
    event.stopPropagation();
    // A pick can decline, as a power wire does outside elevations; the press then selects and
    // drags as usual.
    if (!isPicking() || !pickComponent(canvas, event, id)) {
      holdComponent(meantItem(id, event), event, part);
    }
    return true;
  }

  // Markup may lie over an item that is meant instead. With a markup tool in hand, or inside an
  // open module, the markup itself is taken. The reach is a distance on the screen, so it is
  // divided by the scale to get inches.
  function meantItem(id: Id, event: Press): Id {
    const isMarkup = page.components.some((item) => item.id === id && item.annotation);
    if (!isMarkup || markup.isToolInHand || openModulePieces(page)) return id;
    return itemBeforeMarkup(page, id, { at: pointAt(event), reach: PICK_PX / canvas.scale });
  }

  function holdComponent(id: Id, event: Press, part?: PrimitivePart): void {
    const store = editorStore.getState();
    // The inspector shows one thing at a time.
    store.selectPlanWallTag(null);
    // With Shift or the mod key, a press on the line is handled like one on the rest of the
    // measurement.
    const holdsLine = part === "dimLine" && !event.shiftKey && !hasModKey(event);
    if (holdsLine && dragDimensionLine(id, event)) return;

    const mark = page.components.find((item) => item.id === id)?.annotation;
    const editing = { hasTool: markup.isToolInHand, onEdit: canvas.editText };
    const { held, click } = mark
      ? pressMark("model", { id, ...mark }, event, editing)
      : pressItem("model", id, event);
    // With nothing held there is nothing to drag. The selection may have changed all the same, and
    // the event is already stopped.
    if (held.length === 0) return;
    const press = { id, ids: held, byLeader: part === "leader", at: pointAt(event) };
    start(event, { ...componentDrag(page, press), click });
  }

  /** The line of a measurement moves by itself; the run under the pointer is then the picked one. */
  function dragDimensionLine(id: Id, event: Press): boolean {
    const at = pointAt(event);
    const drag = dimensionLineDrag(page, id, at);
    // Nothing may be changed before this point: on false the caller goes on with an ordinary
    // press.
    if (!drag) return false;
    const { selectedIds, select, setMeasureSegment } = editorStore.getState();
    // Keeps a selection of several items that includes this one; otherwise the measurement is
    // selected alone.
    if (selectedIds.length < 2 || !selectedIds.includes(id)) select(id);
    const segment = pressedRun(page, id, at);
    setMeasureSegment(segment === null ? null : { id, segment });
    start(event, drag);
    return true;
  }

  function pressConduit(connectionId: Id, event: Press): void {
    if (isPicking()) return;
    event.stopPropagation();
    const wire = page.connections.find(({ id }) => id === connectionId);
    // A press on a power wire selects the component at its far end. Other connections, and a power
    // wire that ends at no component, are selected themselves.
    const fed = wire?.kind === "power" ? wire.to?.component : undefined;
    editorStore.getState().select(fed ?? connectionId);
  }

  function pressLabel(owner: PrimitiveOwner, labelAt: UvPoint, event: Press): void {
    const { id, kind, labelKey } = owner;
    const annotation = page.components.find((item) => item.id === id)?.annotation;
    // Labels of markup have no offset to drag here: a measurement has its own handler, and other
    // markup is pressed as if by its box.
    if (kind === "component" && annotation) {
      if (annotation.measure) pressMeasureLabel(id, event);
      else pressComponent(id, event, "box");
      return;
    }
    const press = pointAt(event);
    // A name over its own display stands for the display, unless that is the sole selection.
    // Elsewhere a nearby item may still come before the label.
    const isOwnFace = kind === "component" && !isHandle(id, event) && isOnItem(page, id, press);
    const reach = PICK_PX / canvas.scale;
    const item = isOwnFace ? id : itemBeforeLabel(page, labelAt, { at: press, reach });
    if (item) {
      // Comes before the test for picking, since a component under a label can be picked too.
      pressComponent(item, event);
      return;
    }
    if (isPicking()) return;
    event.stopPropagation();
    editorStore.getState().select(id);
    const anchor = labelAnchor(page, owner) ?? labelAt;
    // The stored offset is counted from the anchor, so the drag starts from the present one and
    // the label doesn't jump. With the anchor at u 10 and the label at 12, the offset is 2, and a
    // drag by 3 stores 5. Without an anchor it starts from zero.
    const offset = vecSub(labelAt, anchor);
    const label = { kind, id, ...(labelKey === "outlet" && { label: "outlet" as const }) };
    start(event, labelDrag(label, { view, offset, press }));
  }

  function pressMeasureLabel(id: Id, event: Press): void {
    if (isPicking()) return;
    event.stopPropagation();
    const store = editorStore.getState();
    if (isToggleSelectKey(event)) {
      store.toggleSelect(id);
      return;
    }
    const isSecondPress = isDoubleClick(event, `measure-label:${id}`);
    // The second press keeps the run that was picked: the typed length changes that one.
    if (!isSecondPress || !store.selectedIds.includes(id)) store.select(id);
    if (!isSecondPress) store.setMeasureSegment(null);
    const drag = measureLabelDrag(page, id, pointAt(event));
    const isLength = shownMeasurement(page, id)?.measure.kind === "length";
    const opens = isSecondPress && isLength;
    // The length field is opened by the gesture's `click`, not by the press itself, and only for
    // measurements of a length.
    if (drag) start(event, { ...drag, ...(opens && { click: () => canvas.editLength(id) }) });
  }

  function pressDimension(dimension: DimensionPrimitive, event: Press): void {
    if (isPicking()) return;
    // Stopped before the next test, so a dimension that can't be dragged still keeps the press
    // from the canvas.
    event.stopPropagation();
    const { interactive, dimOwner, offsetU = 0 } = dimension;
    if (!interactive || !dimOwner) return;
    const componentId = dimOwner.kind === "component" ? dimOwner.id : undefined;
    if (componentId) editorStore.getState().select(componentId);
    const press = pointAt(event);
    const line = { componentId, view, dimension: dimOwner.line };
    start(event, {
      isEdit: true,
      move({ at }) {
        // Counted from the press each time, so moves don't add up: an offset of 4, pressed at u 10
        // and dragged to 13, becomes 7. Only the horizontal travel counts.
        editorStore.getState().setDimOffset(line, offsetU + at.u - press.u);
      },
    });
  }

  return {
    onComponentPointerDown: pressComponent,
    onConduitPointerDown: pressConduit,
    onLabelPointerDown: pressLabel,
    onDimPointerDown: pressDimension,
  };
}

/** A tool or a power wire waits for components, and nothing else is to be had. */
function isPicking(): boolean {
  const store = editorStore.getState();
  return store.tool === "conduit" || store.tool === "stub" || powerWireSource(store) !== null;
}

/**
 * For the tools that pick components, and a power wire that looks for its other end. Seen from afar,
 * a box is smaller than the lines and labels round it, and is meant all the same. False where nothing
 * can be picked: power wires are drawn on elevations.
 */
function pickComponent(canvas: PressedCanvas, event: Press, pressed: Id | null): boolean {
  const { page, scale, pointAt } = canvas;
  const store = editorStore.getState();
  const at = pointAt(event);
  const isMeant = (id: Id) => !page.components.some((item) => item.id === id && item.annotation);
  const near = () => itemNearPoint(page.shapes, at, { reach: PICK_PX / scale, isMeant });
  // The pressed item wins unless it is markup. Then, or on bare canvas, the nearest item within
  // reach is taken, and failing that whatever was pressed, which may be null.
  const id = pressed && isMeant(pressed) ? pressed : (near() ?? pressed);
  // A stub is picked even without an item, as it takes the point as well. The last branch is left
  // to the power wire, because callers come here only while something is being picked. A conduit
  // or wire that finds no item picks nothing, yet the press counts as used.
  if (store.tool === "stub") pickStub({ view: page.view, ...at }, id);
  else if (store.tool !== "conduit" && page.view !== "elevation") return false;
  else if (id && store.tool === "conduit") pickConduitEnd(id);
  else if (id) store.addRackPowerConnection(id);
  return true;
}

/** A press on the bare canvas; true when a tool used it. Markup tools come later. */
export function pressedByTool(canvas: PressedCanvas, event: Press): boolean {
  const { page, pointAt } = canvas;
  const { view } = page;
  const { u, v } = pointAt(event);
  const store = editorStore.getState();
  const { tool } = store;
  // A schematic waiting to be placed comes before any tool, but only on a plan.
  if (view === "plan" && store.pendingPlaceSchematicId) {
    const spot = spotInRoom(page.plan, { u, v });
    store.placeSchematicAtPlanPoint(spot.u, spot.v);
  } else if (tool === "wallTag" && view === "plan") {
    pickWallEnd(view, { x: u, y: v }, event.shiftKey);
  } else if (isPicking()) pickComponent(canvas, event, null);
  else return false;
  return true;
}

// ── Labels ───────────────────────────────────────────────────────────────────

type LabelId = Parameters<ReturnType<typeof editorStore.getState>["setLabelOffset"]>[0];

function labelDrag(
  label: LabelId,
  { view, offset, press }: { view: CanvasPage["view"]; offset: UvPoint; press: UvPoint },
): PageGesture {
  return {
    isEdit: true,
    move({ at, shift }) {
      // Taken from the press and the starting offset, not from the last move, so pressing or
      // releasing Shift midway leaves no error behind.
      const { du, dv } = orthoDelta(at.u - press.u, at.v - press.v, shift);
      const { setLabelOffset } = editorStore.getState();
      setLabelOffset(label, view, { u: offset.u + du, v: offset.v + dv });
    },
  };
}

/**
 * A name inside its own display would catch each press that is meant for the display. It moves by
 * itself as handles do: once its display is what is selected.
 */
function isHandle(id: Id, event: Press): boolean {
  const { selectedIds } = editorStore.getState();
  // With the toggle key the press is meant for the selection, so the name gives way to its
  // display.
  return selectedIds.length === 1 && selectedIds[0] === id && !isToggleSelectKey(event);
}

function isOnItem({ shapes }: CanvasPage, id: Id, at: UvPoint): boolean {
  const box = itemRects(shapes).get(id);
  // An item that has no rectangle on this page is never hit.
  return box !== undefined && isPointInRect(at, box);
}

/** The point that the offset of a label counts from */
function labelAnchor({ shapes }: CanvasPage, { kind, id, labelKey }: PrimitiveOwner) {
  if (kind === "conduit") {
    // A conduit's label counts from the middle of its longest segment. Without a drawn line there
    // is no anchor, and the caller falls back on the label's own position.
    const line = shapes.find((shape) => shape.kind === "polyline" && shape.connectionId === id);
    return line?.kind === "polyline" ? longestSegment(line.points)?.mid : undefined;
  }
  // An outlet label counts from the rectangle drawn for the outlet; if there is none, from that of
  // the item, like other labels.
  const outlet = labelKey === "outlet" && shapes.find((shape) => shape.id === `power-${id}`);
  const box = outlet && outlet.kind === "rect" ? outlet : itemRects(shapes).get(id);
  return box && boxCentre(box);
}
