// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { control, mount, press } from "../../../../tests/fixtures/mount";
import { jack, roleDevice } from "../../../../tests/fixtures/schematicPage";
import { defaultCamera } from "../../../foundations/model/canvas/camera";
import type { Id } from "../../../foundations/model/scene";
import { ActivePane } from "../../../foundations/views/canvas/paneContext";
import { commitScene } from "../../../store/commit";
import { editorStore, useEditor } from "../../../store/editorStore";
import { paneShownPage } from "../../../store/model/panePages";
import { SchematicEditor } from "./SchematicEditor";

/** The roles of all devices that were drawn. */
const drawn = vi.hoisted(() => ({ devices: [] as string[] }));
// Stands in for the role icons and notes each time one is rendered. A device that React skips adds
// nothing to the list. Vitest lifts this call above the imports, which is why `drawn` is made with
// `vi.hoisted`.
vi.mock("../drawing/roleIcons", () => ({
  RolePicture({ role }: { role: string }) {
    drawn.devices.push(role);
    return null;
  },
}));

/**
 * Call it anew for each look: a state that was kept from before an action doesn't show what the
 * action did.
 */
const store = editorStore.getState;

/** As the workspace shows it: with the page of its pane. */
function Pane() {
  // Follows the store, so that a test can turn pages by changing the active page.
  const pageId = useEditor(({ scene }) => paneShownPage(scene, 0, "schematic"));
  // Tests that set a camera with `setViewCamera` must use this same form of key.
  const cameraKey = `0:schematic:${pageId}`;
  return <SchematicEditor paneIndex={0} view="schematic" {...{ pageId, cameraKey }} />;
}

/**
 * Sends one pointer event and lets React finish its updates before the next. The id stays 1, so
 * that press, move and release belong to one pointer. A missing target is passed over silently, so
 * a test has to notice by its result.
 */
function pointer(
  target: Element | null | undefined,
  type: string,
  x: number,
  y: number,
  keys?: PointerEventInit,
): void {
  const place = { clientX: x, clientY: y, bubbles: true, pointerId: 1 };
  const event = new PointerEvent(type, { ...place, ...keys });
  act(() => void target?.dispatchEvent(event));
}

/**
 * Goes to the body and bubbles up to listeners on the document and the window. It is cancelable,
 * so that a handler can prevent the default.
 */
function key(type: "keydown" | "keyup", name: string, held?: KeyboardEventInit): void {
  const event = new KeyboardEvent(type, { key: name, bubbles: true, cancelable: true, ...held });
  act(() => void document.body.dispatchEvent(event));
}

/** Presses the jack whose dot is drawn there. */
function clickJack(x: number, y: number, keys?: PointerEventInit): void {
  // A dot has its place relative to its device, so the translation of the device is added. For a
  // device at 42, 301, the jack at 196, 350 is the dot with `cx` 154 and `cy` 49. The pattern
  // reads whole numbers, so devices must stand on whole units.
  const dots = document.querySelectorAll("[data-device-id] circle[class*=target]");
  const target = [...dots].find((dot) => {
    const place = dot.closest("[data-device-id]")?.getAttribute("transform");
    const [left = 0, top = 0] = place?.match(/-?\d+/g)?.map(Number) ?? [];
    return (
      left + Number(dot.getAttribute("cx")) === x && top + Number(dot.getAttribute("cy")) === y
    );
  });
  // Without this, a wrong coordinate would pass as a click that did nothing.
  if (!target) throw new Error(`No jack at ${x}, ${y}`);
  pointer(target, "pointerdown", x, y, keys);
  pointer(target, "pointerup", x, y, keys);
}

/** Two panes side by side; the first one is active. */
function mountPanes(first: Id, second: Id): void {
  // Without a camera key of their own, the panes don't take up a camera that a test has stored.
  const props = { view: "schematic", cameraKey: null } as const;
  mount(
    <>
      <SchematicEditor {...props} paneIndex={0} pageId={first} />
      <ActivePane value={false}>
        <SchematicEditor {...props} paneIndex={1} pageId={second} />
      </ActivePane>
    </>,
  );
}

function clickDevices(...ids: Id[]): void {
  // The block is looked up again for each id, since a click may have made React replace elements.
  // The coordinates don't decide what is hit; the event is sent straight to the block.
  for (const id of ids) {
    const block = document.querySelector(`[data-device-id="${id}"]`);
    pointer(block, "pointerdown", 5, 5);
    pointer(block, "pointerup", 5, 5);
  }
}

/**
 * Covers the page in front. A wire without a second end gives undefined there.
 */
const wiredDevices = () =>
  store().scene.schematic?.links.map(({ from, to }) => [from.deviceId, to?.deviceId]);

let source: Id;
let dsp: Id;

// The DOM of the tests does no layout: the sizes of 800 give the canvas something to show, and
// pointer capture is replaced by a function that does nothing.
beforeEach(() => {
  Element.prototype.setPointerCapture = () => {};
  for (const side of ["clientWidth", "clientHeight"]) {
    Object.defineProperty(HTMLElement.prototype, side, { configurable: true, value: 800 });
  }
  // The store is shared by the tests, so each begins with a new project. The source is added first
  // and the DSP second; some tests count on them as devices 0 and 1.
  store().newProject("Hall");
  source = store().addSchematicDevice("legacy:source", { x: 42, y: 42 }) ?? "";
  dsp = store().addSchematicDevice("legacy:dsp", { x: 217, y: 42 }) ?? "";
});

/** A wire from the DSP to an amplifier on a second page; the first page is in front. */
function flagToOtherPage(): { link: Id; pages: [Id, Id] } {
  // The first page is noted before another one is added, as the amplifier has to land on the new
  // page. Afterwards the first is brought back to the front.
  const first = store().scene.schematic?.id ?? "";
  const second = store().addSchematicDocument();
  const amplifier = store().addSchematicDevice("legacy:amplifier") ?? "";
  const link = store().linkSchematicPorts(jack(dsp, "p3"), jack(amplifier, "p1")) ?? "";
  store().setActiveSchematicId(first);
  // One pixel for a unit of the page.
  store().setViewCamera(`0:schematic:${first}`, defaultCamera);
  return { link, pages: [first, second] };
}

test("a wire ends at the very dot that is drawn for its jack, also where flags move the rows", () => {
  store().linkSchematicPorts(jack(source, "p3"), jack(dsp, "p2"));
  flagToOtherPage();
  mount(<Pane />);
  const line = document.querySelector("[data-link-id] path[stroke]")?.getAttribute("d");
  // 217 is the left edge of the DSP; 112 is its top at 42 plus 70, the second row in the list
  // below.
  expect(line).toMatch(/ L 217 112$/);
  const block = document.querySelector(`[data-device-id="${dsp}"]`);
  const rows = [...(block?.querySelectorAll("circle[class*=target]") ?? [])].map((dot) =>
    Number(dot.getAttribute("cy")),
  );
  // Jacks on both sides may share a row, hence the set. The sort needs its function: as text, 105
  // would come before 49.
  expect([...new Set(rows)].sort((a, b) => a - b)).toEqual([49, 70, 91, 105]);
});

test("dragging a flag is one step; a wobbling click selects its wire and offers the other end", () => {
  const { link, pages } = flagToOtherPage();
  mount(<Pane />);
  const canvas = document.querySelector('[role="application"]');
  const flag = document.querySelector("polygon");
  const steps = store().past.length;
  // A slip of 2 and 1 pixels is still a click: the wire gets selected and no step is added to the
  // history.
  pointer(flag, "pointerdown", 400, 112);
  pointer(canvas, "pointermove", 402, 113);
  pointer(canvas, "pointerup", 402, 113);
  expect(store().selectedSchematicLinkIds).toEqual([link]);
  expect(store().past).toHaveLength(steps);

  // Past the slip it is a drag, but the history doesn't grow until the pointer is released.
  pointer(flag, "pointerdown", 400, 112);
  pointer(canvas, "pointermove", 450, 200);
  expect(store().past).toHaveLength(steps);
  pointer(canvas, "pointermove", 455, 205);
  pointer(canvas, "pointerup", 455, 205);
  expect(store().past).toHaveLength(steps + 1);
  // The flag lands on multiples of 7: 455 is one already, and 205 goes to 203.
  expect(store().scene.schematic?.links[0]?.from.flagAt).toEqual({ x: 455, y: 203 });

  // The click offers the jump to the other end, which brings the second page to the front with the
  // same wire selected.
  pointer(document.querySelector("polygon"), "pointerdown", 460, 203);
  pointer(canvas, "pointerup", 460, 203);
  press("Jump");
  expect(store().scene.schematic?.id).toBe(pages[1]);
  expect(store().selectedSchematicId).toBe(link);
});

test("a right click means the device under it, unless it is one of those selected; the menu key all of them", () => {
  // One pixel for a unit of the page.
  store().setViewCamera(`0:schematic:${store().scene.schematic?.id}`, defaultCamera);
  mount(<Pane />);
  const selected = () => store().selectedSchematicIds;
  const rightClick = () =>
    pointer(document.querySelector(`[data-device-id="${dsp}"]`), "contextmenu", 220, 50);
  const menu = () => document.querySelector("[role=menu]");
  act(() => store().selectSchematic(source));
  // The DSP is not part of the selection, so it replaces the source. The second time it is, and
  // both stay selected.
  rightClick();
  expect(selected()).toEqual([dsp]);
  act(() => store().selectSchematicDevices([source, dsp]));
  rightClick();
  expect(selected()).toEqual([source, dsp]);

  key("keydown", "Escape");
  expect(menu()).toBeNull();
  // Selected afresh, so that the outcome doesn't hang on what Escape did to the selection.
  // Shift+F10 is the menu key of the keyboard and points at no device.
  act(() => store().selectSchematicDevices([source, dsp]));
  key("keydown", "F10", { shiftKey: true });
  expect(menu()).not.toBeNull();
  expect(selected()).toEqual([source, dsp]);
});

test("the menu opens only where something can be done", () => {
  store().setViewCamera(`0:schematic:${store().scene.schematic?.id}`, defaultCamera);
  mount(<Pane />);
  const canvas = document.querySelector('[role="application"]');
  const entries = () =>
    [...document.querySelectorAll("[role=menuitem]")].map(
      (entry) => entry.querySelector("[class*=label]")?.textContent,
    );
  act(() => store().clearSelection());
  // An empty spot with nothing selected and nothing copied yet: no entry applies.
  pointer(canvas, "contextmenu", 700, 700);
  expect(entries()).toEqual([]);
  pointer(document.querySelector(`[data-device-id="${dsp}"]`), "contextmenu", 220, 50);
  expect(entries().slice(0, 4)).toEqual(["Cut", "Copy", "Delete", "Bring to front"]);
  // The button is found by its whole text, the label together with the shortcut.
  press("CopyCtrl+C");
  act(() => store().clearSelection());
  pointer(canvas, "contextmenu", 700, 700);
  // The copy has made pasting possible; the other entries still need a selection.
  expect(entries()).toEqual(["Paste"]);
});

test("a change of one device draws no other again", () => {
  mount(<Pane />);
  // Forgets the drawing of the mount, so that what follows counts changes alone.
  drawn.devices = [];
  // A move alters the place of the block but not its look, so not even the picture of the moved
  // device is rendered again.
  act(() => store().moveSchematicDevices([source], 0, 14));
  expect(drawn.devices).toEqual([]);
  act(() => store().updateSchematicDevice(source, { ipAddress: "10.0.0.1" }));
  // Compared as a set, since React may render the one device more than once.
  expect(new Set(drawn.devices)).toEqual(new Set(["source"]));
});

test("who turns back to a page finds it drawn, with what has changed since", () => {
  const [first = ""] = store().scene.schematicDocuments?.map(({ id }) => id) ?? [];
  mount(<Pane />);
  act(() => void store().addSchematicDocument());
  drawn.devices = [];
  // The first page was kept out of sight and comes back without one icon being rendered.
  act(() => store().setActiveSchematicId(first));
  expect(drawn.devices).toEqual([]);

  const second = store().scene.schematicDocuments?.[1]?.id ?? "";
  act(() => store().setActiveSchematicId(second));
  // The DSP stands on the first page, which is out of sight during this edit. On the return, the
  // kept drawing has to take up the new name.
  act(() => store().updateSchematicDevice(dsp, { refId: "DSP-7" }));
  act(() => store().setActiveSchematicId(first));
  expect(document.querySelector("[data-left=false]")?.textContent).toContain("DSP-7");
});

test("of a page with hundreds of devices only those in sight are drawn, wherever one looks", () => {
  // Fills the page in a single edit. With the two devices from the setup there are 402, above the
  // limit of 300, so the page counts as large. The new ones stand 5000 units apart, so that a view
  // holds one at a time.
  commitScene(editorStore.setState, store, "front", ({ schematic }) => {
    const places = Array.from({ length: 400 }, (_, i) => ({ x: 5000 * (i + 1), y: 0 }));
    schematic?.devices.push(...places.map((at) => roleDevice(`at-${at.x}`, "display", at)));
    // Its tag gives a text to look for: flags, too, must appear with the area in sight and not
    // before.
    schematic?.links.push({
      id: "far",
      from: { deviceId: "at-500000", portId: "out" },
      to: { deviceId: "at-505000", portId: "in" },
      signal: "video",
      format: "hdmi",
      renderMode: "tag",
      tag: "FAR",
    });
  });
  mount(<Pane />);
  const shown = () =>
    [...document.querySelectorAll("[data-device-id]")].map((item) =>
      item.getAttribute("data-device-id"),
    );
  expect(shown()).toEqual([source, dsp]);
  expect(document.body.textContent).not.toContain("FAR");
  // One long turn of the wheel sideways, far enough to leave the first devices behind and reach
  // the one at 500000.
  const wheel = new WheelEvent("wheel", { deltaX: 300_000, cancelable: true });
  act(() => void document.querySelector("[role=application]")?.dispatchEvent(wheel));
  expect(shown()).toEqual(["at-500000"]);
  expect(document.body.textContent).toContain("FAR");
});

test("arrow keys move by grid steps, as one edit until the key is released; Escape takes it back", () => {
  mount(<Pane />);
  act(() => store().selectSchematic(dsp));
  const steps = store().past.length;
  const place = () => store().scene.schematic?.devices[1]?.position;
  // While the key is held, the scene keeps the old place; the release writes the sum. Three steps
  // of 7 lead from 42 to 21.
  for (const _repeat of [1, 2, 3]) key("keydown", "ArrowUp");
  expect(place()).toEqual({ x: 217, y: 42 });
  key("keyup", "ArrowUp");
  expect(place()).toEqual({ x: 217, y: 21 });
  expect(store().past).toHaveLength(steps + 1);

  // Escape comes before the release, so the release finds nothing left to write and the history
  // stays as it was.
  key("keydown", "ArrowUp");
  key("keydown", "Escape");
  key("keyup", "ArrowUp");
  expect(place()).toEqual({ x: 217, y: 21 });
  expect(store().past).toHaveLength(steps + 1);
});

test("a hand that slips while it clicks moves nothing; a drag lands on the grid", () => {
  store().setViewCamera(`0:schematic:${store().scene.schematic?.id}`, defaultCamera);
  mount(<Pane />);
  const canvas = document.querySelector('[role="application"]');
  const block = () => document.querySelector(`[data-device-id="${source}"]`);
  const place = () => store().scene.schematic?.devices[0]?.position;
  const steps = store().past.length;
  // Below the distance of a drag: the device is selected, and the scene and its history stay
  // untouched.
  pointer(block(), "pointerdown", 60, 60);
  pointer(canvas, "pointermove", 62, 61);
  pointer(canvas, "pointerup", 62, 61);
  expect(store().past).toHaveLength(steps);
  expect(store().selectedSchematicId).toBe(source);

  pointer(block(), "pointerdown", 60, 60);
  pointer(canvas, "pointermove", 80, 65);
  // It keeps its place on a layer that moves as a whole.
  const layer = block()?.closest<HTMLElement>("div[style*=translate]");
  expect(block()?.getAttribute("transform")).toBe("translate(42 42)");
  // The pointer went 20 and 5 pixels. At one pixel for a unit, 62 and 47 snap to 63 and 49, which
  // makes a way of 21 and 7.
  expect(layer?.style.transform).toBe("translate(21px, 7px)");
  pointer(canvas, "pointerup", 80, 65);
  expect(place()).toEqual({ x: 63, y: 49 });
  expect(store().past).toHaveLength(steps + 1);
});

test("a device and a note that are dragged together keep their distance, also without snapping", () => {
  // The note begins off the grid, at 5, 5. If each item were snapped by itself, the distance
  // between the two would change.
  const note = store().addSchematicAnnotation({ type: "rect", x: 5, y: 5, w: 20, h: 20 });
  store().setViewCamera(`0:schematic:${store().scene.schematic?.id}`, defaultCamera);
  store().setSchematicSnap(false);
  store().selectSchematicDevices([source, note]);
  mount(<Pane />);
  const canvas = document.querySelector('[role="application"]');
  pointer(document.querySelector(`[data-device-id="${source}"]`), "pointerdown", 60, 60);
  pointer(canvas, "pointermove", 80, 65);
  pointer(canvas, "pointerup", 80, 65);
  // The setting belongs to the shared store, so it is put back before a failing check could end
  // the test.
  act(() => store().setSchematicSnap(true));
  const { devices = [], annotations = [] } = store().scene.schematic ?? {};
  // Both went the same way of 21 and 7: the device from 42, 42 to 63, 49 and the note from 5, 5 to
  // 26, 12.
  expect(devices[0]?.position).toEqual({ x: 63, y: 49 });
  expect(annotations[0]).toMatchObject({ x: 26, y: 12 });
});

test("undo during a drag takes back the drag, not the edit before it", () => {
  store().setViewCamera(`0:schematic:${store().scene.schematic?.id}`, defaultCamera);
  mount(<Pane />);
  const canvas = document.querySelector('[role="application"]');
  // Stands for the undo shortcut of the window. During a drag the key must not get that far, or
  // the edit before the drag would be undone as well.
  const undoShortcut = vi.fn();
  window.addEventListener("keydown", undoShortcut);
  const { scene } = store();
  pointer(document.querySelector(`[data-device-id="${source}"]`), "pointerdown", 60, 60);
  pointer(canvas, "pointermove", 80, 65);
  key("keydown", "z", { ctrlKey: true });
  // The button is still down, but the drag is over: neither this move nor the release may shift
  // the device.
  pointer(canvas, "pointermove", 90, 65);
  pointer(canvas, "pointerup", 90, 65);
  window.removeEventListener("keydown", undoShortcut);
  expect(undoShortcut).not.toHaveBeenCalled();
  expect(store().scene.schematic?.devices).toEqual(scene.schematic?.devices);
});

test("several picked jacks go to a jack and those below it; pairs that don't fit stay free", () => {
  const switcher = store().addSchematicDevice("legacy:switcher", { x: 42, y: 301 }) ?? "";
  const display = store().addSchematicDevice("legacy:display", { x: 280, y: 301 }) ?? "";
  store().setViewCamera(`0:schematic:${store().scene.schematic?.id}`, defaultCamera);
  mount(<Pane />);
  const steps = store().past.length;
  key("keydown", "w");
  // Picks two jacks of the switcher, the second with Shift held. The click on the display then
  // pairs the picks from that jack downwards.
  clickJack(196, 350);
  clickJack(196, 364, { shiftKey: true });
  clickJack(280, 364);
  const links = store().scene.schematic?.links ?? [];
  // Two picks yield one wire: the other pair doesn't fit and is left out without a message to the
  // user.
  expect(links.map(({ from, to }) => [from.portId, to?.portId])).toEqual([
    [`${switcher}-p4`, `${display}-p2`],
  ]);
  expect(store().selectedSchematicLinkIds).toEqual([links[0]?.id]);
  expect(store().userMessage).toBeNull();
  expect(store().past).toHaveLength(steps + 1);
  // The wire tool stays in hand after the wire is done, ready for the next one.
  const tool = control("Wire devices (auto port match) (W)");
  expect(tool.getAttribute("aria-pressed")).toBe("true");
});

test("a wire that is begun in one pane ends in another one, as flags on both pages, in one step", () => {
  // The entries are evaluated from left to right, so the first id is read before the new page
  // comes to the front. The switcher then lands on the second page.
  const [first, second] = [store().scene.schematic?.id ?? "", store().addSchematicDocument()];
  const switcher = store().addSchematicDevice("legacy:switcher", { x: 420, y: 301 }) ?? "";
  // The active pane shows the second page, where the wire begins; the first page is in the other
  // pane.
  mountPanes(second, first);
  const steps = store().past.length;
  key("keydown", "w");
  clickJack(420, 350);
  clickJack(420, 364, { shiftKey: true });
  expect(document.body.textContent).toContain("The wire began on another page.");
  // Only the first pair fits.
  clickJack(154, 91);
  expect(store().past).toHaveLength(steps + 1);
  expect(document.body.textContent).not.toContain("The wire began on another page.");
  const pages = store().scene.schematicDocuments?.map(({ links }) =>
    links.map(({ from, to, renderMode, tag }) => [from.portId, to?.portId, renderMode, tag]),
  );
  // Drawn from the switcher, the wire is still stored as running from the source. Both pages hold
  // it with the same tag.
  const flag = [`${source}-p1`, `${switcher}-p1`, "tag", "A"];
  expect(pages).toEqual([[flag], [flag]]);
});

test("each press with the wire tool counts, however fast it follows on the last one", () => {
  const display = store().addSchematicDevice("legacy:display", { x: 420, y: 42 }) ?? "";
  mount(<Pane />);
  key("keydown", "w");
  // The DSP is pressed twice on purpose: the first press ends one wire, the second begins the
  // next. Were one of them taken for a repeat, the second wire would be missing.
  clickDevices(source, dsp, dsp, display);
  expect(wiredDevices()).toEqual([
    [source, dsp],
    [dsp, display],
  ]);
});

test("the wire tool is in hand in all panes", () => {
  const [first, second] = [store().scene.schematic?.id ?? "", store().addSchematicDocument()];
  const display = store().addSchematicDevice("legacy:display", { x: 42, y: 42 }) ?? "";
  const amplifier = store().addSchematicDevice("legacy:amplifier", { x: 42, y: 301 }) ?? "";
  mountPanes(second, first);
  key("keydown", "w");
  // Each pair spans the two pages, with one device in either pane. A wire between pages is held by
  // both, so the links of the page in front show the two wires.
  clickDevices(source, display, dsp, amplifier);
  expect(wiredDevices()).toEqual([
    [source, display],
    [dsp, amplifier],
  ]);
});

test("hidden jacks show on the device that a wire is drawn to, over the device below it", () => {
  // Added last, so it is painted last and covers the DSP where they overlap.
  const below = store().addSchematicDevice("legacy:display", { x: 217, y: 250 }) ?? "";
  act(() => store().setSchematicHideUnused(true));
  mount(<Pane />);
  // Queried anew each time: an unfolded device moves to another layer, where it is a new element.
  const blocks = () => [...document.querySelectorAll("[data-device-id]")];
  const block = () => blocks().find((item) => item.getAttribute("data-device-id") === dsp);
  const jacks = () => block()?.querySelectorAll("circle[class*=target]").length;
  expect(blocks().at(-1)?.getAttribute("data-device-id")).toBe(below);
  // No wire is drawn yet, so hiding the unused jacks leaves none.
  expect(jacks()).toBe(0);
  key("keydown", "w");
  // `pointerover` bubbles, and React derives its enter events from it, so this also sets off
  // handlers for entering.
  pointer(block(), "pointerover", 220, 50);
  expect(jacks()).toBeGreaterThan(0);
  // Last in the document means painted on top: the DSP now stands in the lifted layer, over the
  // display.
  expect(blocks().at(-1)).toBe(block());
});

test("a device that the filter of wire types hides shows when it is asked for", () => {
  // The project has no wires, so nothing ties the source to the chosen type and it is left out.
  store().setSchematicClassFilter(["power"]);
  mount(<Pane />);
  const block = () => document.querySelector(`[data-device-id="${source}"]`);
  expect(block()).toBeNull();
  act(() => store().revealSchematicDevice(source));
  expect(block()).not.toBeNull();
});

test("Enter places the product that is chosen in the library, but ends a line that is drawn", () => {
  mount(<Pane />);
  const count = () => store().scene.schematic?.devices.length;
  act(() => store().selectPaletteProduct("legacy:display"));
  // With a line tool in hand, Enter belongs to the line, and the count stays at the two devices
  // from the setup.
  key("keydown", "l");
  key("keydown", "Enter");
  expect(count()).toBe(2);
  key("keydown", "s");
  // Chosen again, so that the check doesn't depend on whether changing the tool dropped the
  // choice.
  act(() => store().selectPaletteProduct("legacy:display"));
  key("keydown", "Enter");
  expect(count()).toBe(3);
});
