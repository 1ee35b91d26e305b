// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { mount, press } from "../../../../tests/fixtures/mount";
import { jack } from "../../../../tests/fixtures/schematicPage";
import { defaultCamera } from "../../../foundations/model/canvas/camera";
import type { Id } from "../../../foundations/model/scene";
import { editorStore, useEditor } from "../../../store/editorStore";
import { paneShownPage } from "../../../store/model/panePages";
import { SchematicEditor } from "./SchematicEditor";

/** The roles of all devices that were drawn. */
const drawn = vi.hoisted(() => ({ devices: [] as string[] }));
vi.mock("../drawing/roleIcons", () => ({
  roleIcon: (role: string) => {
    drawn.devices.push(role);
    return () => null;
  },
}));

const store = editorStore.getState;

/** As the workspace shows it: with the page of its pane. */
function Pane() {
  const pageId = useEditor(({ scene }) => paneShownPage(scene, 0, "schematic"));
  const cameraKey = `0:schematic:${pageId}`;
  return <SchematicEditor paneIndex={0} view="schematic" isActive {...{ pageId, cameraKey }} />;
}

function pointer(target: Element | null | undefined, type: string, x: number, y: number): void {
  const event = new PointerEvent(type, { clientX: x, clientY: y, bubbles: true, pointerId: 1 });
  act(() => void target?.dispatchEvent(event));
}

let source: Id;
let dsp: Id;

beforeEach(() => {
  Element.prototype.setPointerCapture = () => {};
  for (const side of ["clientWidth", "clientHeight"]) {
    Object.defineProperty(HTMLElement.prototype, side, { configurable: true, value: 800 });
  }
  store().newProject("Hall");
  source = store().addSchematicDevice("legacy:source", { x: 42, y: 42 }) ?? "";
  dsp = store().addSchematicDevice("legacy:dsp", { x: 217, y: 42 }) ?? "";
});

/** A wire from the DSP to an amplifier on a second page; the first page is in front. */
function flagToOtherPage(): { link: Id; pages: [Id, Id] } {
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
  expect(line).toMatch(/ L 217 112$/);
  const block = document.querySelector(`[data-device-id="${dsp}"]`);
  const rows = [...(block?.querySelectorAll("circle[fill]") ?? [])].map((dot) =>
    Number(dot.getAttribute("cy")),
  );
  expect([...new Set(rows)].sort((a, b) => a - b)).toEqual([49, 70, 91, 105]);
});

test("dragging a flag is one step; a wobbling click selects its wire and offers the other end", () => {
  const { link, pages } = flagToOtherPage();
  mount(<Pane />);
  const canvas = document.querySelector('[role="application"]');
  const flag = document.querySelector("polygon");
  const steps = store().past.length;
  pointer(flag, "pointerdown", 400, 112);
  pointer(canvas, "pointermove", 402, 113);
  pointer(canvas, "pointerup", 402, 113);
  expect(store().selectedSchematicLinkIds).toEqual([link]);
  expect(store().past).toHaveLength(steps);

  pointer(flag, "pointerdown", 400, 112);
  pointer(canvas, "pointermove", 450, 200);
  expect(store().past).toHaveLength(steps);
  pointer(canvas, "pointermove", 455, 205);
  pointer(canvas, "pointerup", 455, 205);
  expect(store().past).toHaveLength(steps + 1);
  expect(store().scene.schematic?.links[0]?.from.flagAt).toEqual({ x: 455, y: 203 });

  pointer(document.querySelector("polygon"), "pointerdown", 460, 203);
  pointer(canvas, "pointerup", 460, 203);
  press("Jump");
  expect(store().scene.schematic?.id).toBe(pages[1]);
  expect(store().selectedSchematicId).toBe(link);
});

test("a change of one device draws no other again", () => {
  mount(<Pane />);
  drawn.devices = [];
  act(() => store().moveSchematicDevices([source], 0, 14));
  expect(drawn.devices).toEqual([]);
  act(() => store().updateSchematicDevice(source, { ipAddress: "10.0.0.1" }));
  expect(new Set(drawn.devices)).toEqual(new Set(["source"]));
});
