// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { control, mount, pressKey } from "../../../../tests/fixtures/mount";
import { roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import { sheetViewportMime } from "../../../foundations/model/editing/dragTypes";
import type { Id, SheetPage } from "../../../foundations/model/scene";
import { ActivePane } from "../../../foundations/views/canvas/paneContext";
import { editorStore, useEditor } from "../../../store/editorStore";
import { paneShownPage } from "../../../store/model/panePages";
import { pickedDrawingText } from "../../model/droppedDrawing";
import { fitSheetPage, paperToScreen } from "../../model/paperCanvas";
import { viewportFrame } from "../../model/viewports/viewportViewModel";
import { SheetCanvas } from "./SheetCanvas";
import { PrintedSheetPage } from "./SheetPageDrawing";

const store = editorStore.getState;
const [WIDTH, HEIGHT] = [800, 600];
/**
 * The same fit that the canvas is expected to start with, so that inches of paper can be turned
 * into pointer positions. Paper and canvas both have a ratio of 4 to 3.
 */
const sheet = fitSheetPage({ width: 24, height: 18 }, { width: WIDTH, height: HEIGHT });
const inch = sheet.sheetPxPerInch;

let plateId: Id;

// The test DOM lays nothing out, so the size that the paper is fitted to has to be supplied, and
// capturing the pointer is replaced by a function that does nothing. Snapping starts off, so that
// drags land exactly where they are sent; a test about the grid turns it on itself.
beforeEach(() => {
  Element.prototype.setPointerCapture = () => {};
  Object.defineProperty(HTMLElement.prototype, "clientWidth", { configurable: true, value: WIDTH });
  Object.defineProperty(HTMLElement.prototype, "clientHeight", {
    configurable: true,
    value: HEIGHT,
  });
  store().newProject("Hall");
  store().setTool("select");
  plateId = store().createWallplate(false, "Table");
  store().setPaneView(0, "sheet");
  store().setSnap(false);
});

/** As the workspace shows it: with the page of its pane. */
function Pane({ index = 0 }: { index?: number }) {
  // Read through the store hook, so that the pane follows when another page is chosen for it. The
  // page is part of the camera key too.
  const pageId = useEditor(({ scene }) => paneShownPage(scene, index, "sheet"));
  const cameraKey = `${index}:sheet:${pageId}`;
  return (
    <ActivePane value={index === 0}>
      <SheetCanvas paneIndex={index} view="sheet" {...{ pageId, cameraKey }} />
    </ActivePane>
  );
}

function shownPage(index = 0): SheetPage {
  const { scene } = store();
  const page = scene.sheet?.pages.find(({ id }) => id === paneShownPage(scene, index, "sheet"));
  if (!page) throw new Error("There is no sheet.");
  return page;
}

function find(selector: string): Element {
  const element = document.querySelector(selector);
  if (!element) throw new Error(`Nothing is drawn as ${selector}.`);
  return element;
}

interface Place {
  x: number;
  y: number;
}

function pointer(target: Element, type: string, { x, y }: Place): void {
  const event = { clientX: x, clientY: y, bubbles: true, pointerId: 1, timeStamp: 0 };
  // Inside act, so that React has rendered the outcome before the next event or expectation.
  act(() => void target.dispatchEvent(new PointerEvent(type, event)));
}

function click(target: Element, at: Place = { x: 400, y: 300 }): void {
  pointer(target, "pointerdown", at);
  pointer(target, "pointerup", at);
}

/** Drags by inches of paper, y up. */
function drag(target: Element, by: Place, from: Place = { x: 400, y: 300 }): void {
  pointer(target, "pointerdown", from);
  // From now on the canvas has the pointer.
  const canvas = find("[role=application]");
  // A first move before the real target. The expectations are worked out from the target alone, so
  // this one must leave no trace in the result.
  pointer(canvas, "pointermove", { x: from.x + 20, y: from.y + 20 });
  // Screen y grows downwards and paper y upwards, hence the minus: { x: 1, y: 2 } ends one inch to
  // the right of the start and two inches above it.
  const to = { x: from.x + by.x * inch, y: from.y - by.y * inch };
  pointer(canvas, "pointermove", to);
  pointer(canvas, "pointerup", to);
}

const frameOf = (id: Id) => find(`[data-sheet-viewport="${id}"] rect[class*=target]`);
const grip = (name: string) => find(`[data-grip="${name}"]`);

test("a frame is resized, cropped, fitted to its crop and reset, with a step to undo for each", () => {
  const id = store().addSheetViewport("plate", { documentId: plateId });
  // Counted after the viewport was added, so that adding it is not among the steps undone below.
  const before = store().past.length;
  mount(<Pane />);
  // Joins the computed frame with the stored fields, as a change of scale or crop shows in either.
  const viewport = () => {
    const [shown] = shownPage().viewports;
    if (!shown) throw new Error("The sheet shows no drawing.");
    const { scale, cropInsets, contentCenter } = shown;
    return { ...viewportFrame(store().scene, shown).frame, scale, cropInsets, contentCenter };
  };
  const scaleText = () => find("[data-viewport-tag-scale]").textContent;
  const near = (value: number) => expect.closeTo(value, 6);
  const start = viewport();

  // The frame starts 3.55 wide and 5.3 high, so this drag doubles both sides. The same drawing on
  // twice the paper takes the scale from 1 to 0.5, for which the tag has no ratio to show.
  drag(grip("ne"), { x: 3.55, y: 5.3 });
  expect(viewport()).toMatchObject({
    x: 0.5,
    y: 2.75,
    w: near(7.1),
    h: near(10.6),
    scale: near(0.5),
  });
  expect(scaleText()).toBe("NTS");

  // Cropping leaves the frame itself as it was; only the insets change, in inches of paper.
  drag(grip("left"), { x: 1, y: 0 });
  drag(grip("bottom"), { x: 0, y: 2 });
  expect(viewport()).toMatchObject({
    ...{ x: 0.5, y: 2.75, w: near(7.1), h: near(10.6) },
    cropInsets: { left: near(1), bottom: near(2), right: 0, top: 0 },
  });

  // The crop becomes the frame: x 0.5 + 1, y 2.75 + 2, w 7.1 - 1, h 10.6 - 2. The middle moves by
  // half of each inset, times the scale of 0.5: u 1.375 + 0.25 and v 2.25 + 0.5.
  act(() => store().fitSheetViewportToCrop(id));
  expect(viewport()).toMatchObject({
    ...{ x: near(1.5), y: near(4.75), w: near(6.1), h: near(8.6) },
    cropInsets: undefined,
    contentCenter: { u: near(1.625), v: near(2.75) },
  });

  act(() => store().resetSheetViewportLayout(id));
  expect(scaleText()).toBe('1" = 1"');
  // One step each for the resize, the two crops, the fit and the reset.
  for (let step = 0; step < 5; step++) act(() => store().undo());
  expect(viewport()).toEqual(start);
  expect(store().past).toHaveLength(before);
});

test("a dragged selection keeps its distances while the pressed item lands on the grid", () => {
  const id = store().addSheetViewport("plate", { documentId: plateId });
  store().updateSheetViewport(id, { x: 1.1, y: 2 });
  const note = store().addSheetAnnotation({ type: "text", x: 4.07, y: 3.33, w: 1, h: 0.3 });
  store().selectSheetItems([id, note]);
  store().setSnap(true);
  mount(<Pane />);
  const places = () => {
    const { viewports, annotations } = shownPage();
    return [...viewports, ...annotations].map(({ x, y }) => [x, y]);
  };

  // Without the grid the frame would land on (1.4, 2.2); it snaps to (1.375, 2.25). The real move
  // is therefore (0.275, 0.25), and the note has to make exactly that move, which leaves it off
  // the grid at (4.345, 3.58).
  drag(frameOf(id), { x: 0.3, y: 0.2 });
  expect(places()).toEqual([
    [1.375, 2.25],
    [expect.closeTo(4.345), 3.58],
  ]);
  act(() => store().undo());
  expect(places()).toEqual([
    [1.1, 2],
    [4.07, 3.33],
  ]);
  // A press without a move must not be recorded as a step, since a new step would drop the one
  // that can be redone.
  click(frameOf(id), { x: 300, y: 200 });
  expect(store().future).toHaveLength(1);
});

test("a drawing that is dropped on a pane behind lands on the sheet that this pane shows", () => {
  store().setLayout("double");
  store().setPaneView(1, "sheet");
  store().addSheetPage();
  const [first, second] = store().scene.sheet?.pages ?? [];
  store().setPanePage(0, first?.id ?? "");
  store().setPanePage(1, second?.id ?? "");
  // The pane in front is the other one. A drop that failed to change this would put the drawing on
  // the first page.
  store().focusPane(0);
  mount(<Pane index={1} />);

  const data = new DataTransfer();
  data.setData(sheetViewportMime, pickedDrawingText({ view: "plate", documentId: plateId }));
  const { x: clientX, y: clientY } = paperToScreen(sheet, { x: 12, y: 9 });
  const drop = new MouseEvent("drop", { bubbles: true, clientX, clientY });
  // A MouseEvent takes no dataTransfer in its options, so it is attached by hand.
  Object.defineProperty(drop, "dataTransfer", { value: data });
  act(() => void find("[role=application]").dispatchEvent(drop));
  expect(shownPage(0).viewports).toEqual([]);
  const [viewport] = shownPage(1).viewports;
  const frame = viewport && viewportFrame(store().scene, viewport).frame;
  expect(frame && frame.x + frame.w / 2).toBeCloseTo(12);
});

test("one press brings a viewport to the new version of its drawing; paper never tells of it", () => {
  store().addSheetViewport("plate", { documentId: plateId });
  store().addWallplateVersion(plateId);
  // Paper and editor are mounted side by side: the single note found below has to be the editor's,
  // which shows that paper adds none.
  mount(
    <>
      <PrintedSheetPage />
      <Pane />
    </>,
  );
  const notes = () => document.querySelectorAll("[data-stale-viewport]");
  expect([...notes()].map((note) => note.querySelector("text")?.textContent)).toEqual([
    "Version 2 available",
  ]);
  click(find("[data-stale-viewport]"));
  expect(notes()).toHaveLength(0);
  expect(shownPage().viewports[0]?.pinnedVersionId).toBe(
    store().scene.wallplates?.[0]?.currentVersionId,
  );
});

test("what is typed after a click with the text tool is its text, in one step to undo", () => {
  store().setTool("annText");
  mount(<Pane />);
  const steps = store().past.length;
  const texts = () => shownPage().annotations.map(({ text }) => text);
  click(find("[role=application]"));
  const field = control<HTMLTextAreaElement>("Edit text");
  // React keeps track of values set on the element itself and would ignore the input event as no
  // change. The setter of the prototype gets past that.
  const setValue = Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, "value")?.set;
  act(() => {
    setValue?.call(field, "Projector");
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  });
  // The next press only ends the typing.
  click(find("[role=application]"));
  expect(texts()).toEqual(["Projector"]);
  // Placing the text and typing it count as one step together.
  expect(store().past).toHaveLength(steps + 1);

  act(() => store().setTool("annCallout"));
  // A callout takes two clicks before its text can be edited. Escape without typing keeps the mark
  // with the text it began with.
  click(find("[role=application]"), { x: 200, y: 200 });
  click(find("[role=application]"), { x: 300, y: 200 });
  pressKey(control("Edit text"), "Escape");
  expect(texts()).toEqual(["Projector", "NOTE"]);
});

test("the wheel moves the drawing of an entered viewport, as one step to undo, until Escape", () => {
  const id = store().addSheetViewport("plate", { documentId: plateId });
  const note = store().addSheetAnnotation({ type: "text", x: 4, y: 3, w: 1, h: 0.3 });
  store().selectSheetItems([id, note]);
  mount(<Pane />);
  // Two clicks enter the viewport; the note that was selected with it must be out of the selection
  // afterwards.
  click(frameOf(id));
  click(frameOf(id));
  expect(store().sheetSelectionIds()).toEqual([id]);
  const steps = store().past.length;
  const wheel = () => {
    const event = new WheelEvent("wheel", { deltaY: 30, bubbles: true, cancelable: true });
    act(() => void find("[role=application]").dispatchEvent(event));
  };
  wheel();
  wheel();
  const { contentCenter } = shownPage().viewports[0] ?? {};
  // Two turns of 30 px each move the middle by 60 px of paper, here at a scale of 1, and both
  // belong to the same step.
  expect(contentCenter?.v).toBeCloseTo(2.25 - 60 / inch);
  expect(store().past).toHaveLength(steps + 1);

  act(() => void window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" })));
  wheel();
  expect(shownPage().viewports[0]?.contentCenter).toEqual(contentCenter);
});

test("Delete spares the viewport that one looks around in, but nothing that another pane selects", () => {
  const id = store().addSheetViewport("plate", { documentId: plateId });
  mount(<Pane />);
  click(frameOf(id));
  click(frameOf(id));
  const heard = vi.fn();
  // Tells whether the key gets past the canvas. Inside an entered viewport it must not, or another
  // listener could delete the selected viewport.
  window.addEventListener("keydown", heard);
  pressKey(document.body, "Delete");
  expect(heard).not.toHaveBeenCalled();
  // The canvas stays mounted, but its pane now has another view, so it has to let the key through.
  act(() => store().setPaneView(0, "schematic"));
  pressKey(document.body, "Delete");
  expect(heard).toHaveBeenCalledTimes(1);
  // The window outlives the test, and so would the listener.
  window.removeEventListener("keydown", heard);
});

test("a drag that begins right after a turn of the wheel is one step to undo", () => {
  // Set before the wheel turns, so that any timeout it starts is held back until the test runs it.
  // Only timeouts are faked; everything else keeps its normal timing.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const id = store().addSheetViewport("plate", { documentId: plateId });
  mount(<Pane />);
  click(frameOf(id));
  click(frameOf(id));
  const steps = store().past.length;
  const canvas = find("[role=application]");
  const event = new WheelEvent("wheel", { deltaY: 30, bubbles: true, cancelable: true });
  act(() => void canvas.dispatchEvent(event));

  pointer(frameOf(id), "pointerdown", { x: 400, y: 300 });
  pointer(canvas, "pointermove", { x: 420, y: 320 });
  // Timeouts left over from the wheel fire in the middle of the drag. They must not close the
  // drag's step early: one step for the wheel and one for the drag make two.
  act(() => vi.runAllTimers());
  pointer(canvas, "pointermove", { x: 440, y: 340 });
  pointer(canvas, "pointerup", { x: 440, y: 340 });
  vi.useRealTimers();
  expect(store().past).toHaveLength(steps + 2);
});

test("a drawing beside the sheet says so, and a click selects it and brings it into sight", () => {
  const id = store().addSheetViewport("plate", { documentId: plateId });
  store().updateSheetViewport(id, { x: -2, y: 8 });
  store().selectSheetItems([]);
  mount(<Pane />);
  const note = find(`[data-sheet-note="${id}"]`);
  // Takes the first number of the transform: "translate(12 34)" gives 12.
  const noteLeft = () => Number(/\(([^ ]+)/.exec(note.getAttribute("transform") ?? "")?.[1]);
  // It is in sight also where the frame is not, as on paper that is smaller now.
  const paperLeft = noteLeft();
  // The paper is 24 inches wide, so the frame is now beyond its right edge. The note has to move
  // across but stay on the paper.
  act(() => store().updateSheetViewport(id, { x: 26 }));
  expect(noteLeft()).toBeGreaterThan(paperLeft);
  expect(noteLeft()).toBeLessThan(paperLeft + 24 * inch);
  const [before] = shownPage().viewports;
  click(note, { x: 300, y: 200 });
  expect(store().selectedViewportId).toBe(id);
  // The very same object: the click moves the camera and leaves the drawing where it is. The paper
  // shifts to the left, and the note with it.
  expect(shownPage().viewports[0]).toBe(before);
  expect(noteLeft()).toBeLessThan(paperLeft);
});

test("while a frame is resized, its note does not stay behind at the old corner", () => {
  const id = store().addSheetViewport("plate", { documentId: plateId });
  store().updateSheetViewport(id, { x: 20, y: 1 });
  store().selectSheetItems([id]);
  mount(<Pane />);
  const note = () => document.querySelector(`[data-sheet-note="${id}"]`);
  expect(note()).not.toBeNull();
  const canvas = find("[role=application]");
  pointer(grip("nw"), "pointerdown", { x: 400, y: 300 });
  // During the drag the resized viewport differs from the one the notes were made for, so its note
  // is held back until the pointer goes up.
  for (const x of [390, 380]) pointer(canvas, "pointermove", { x, y: 300 });
  expect(note()).toBeNull();
  pointer(canvas, "pointerup", { x: 380, y: 300 });
  expect(note()).not.toBeNull();
});

test("what a crop cuts off covers nothing beside it on paper", () => {
  const id = store().addSheetViewport("plate", { documentId: plateId });
  store().cropSheetViewport(id, { left: 2, right: 0, top: 0, bottom: 0 });
  mount(<PrintedSheetPage />);
  // A filled shape directly in the viewport's group could hide the cropped part, but would also
  // cover whatever lies beneath it on the sheet.
  const filled = [...find(`[data-sheet-viewport="${id}"]`).children].filter((part) => {
    const fill = part.getAttribute("fill");
    return fill !== null && fill !== "none";
  });
  expect(filled).toEqual([]);
});

test("a table tells what a device is on every machine, also without its library", () => {
  const names = { displayName: "Acme SW-8", manufacturer: "Acme" };
  const product = { ...names, id: "own-switch", category: [], role: "network", ports: [] };
  const device = { ...roleDevice("S", "network"), productId: product.id };
  // The product is known only from the scene's own overrides, so the maker's name in the table can
  // come from nowhere else.
  const scene = { ...sceneWithDevices(device), productOverrides: { [product.id]: product } };
  store().loadScene(scene);
  const id = store().addSheetTable({ x: 2, y: 2 });
  store().updateSheetTable(id, { type: "ipList" });
  mount(<PrintedSheetPage />);
  expect(document.body.textContent).toContain("Acme");
});
