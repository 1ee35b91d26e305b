// @vitest-environment happy-dom
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { viewTransform } from "../../model/canvas/camera";
import { type DrawPrimitive, inertPrimitiveContext } from "../../model/drawing/drawPrimitives";
import { AnnotationMarkupLayer, PrimitiveLayer } from "./PrimitiveLayer";

const drawn = vi.hoisted(() => ({ ids: [] as string[] }));
vi.mock("./PrimitiveShape", async (load) => {
  const actual = await load<typeof import("./PrimitiveShape")>();
  const renderPrimitive: typeof actual.renderPrimitive = (primitive, surface, pass) => {
    if (pass === "visual") drawn.ids.push(primitive.id);
    return actual.renderPrimitive(primitive, surface, pass);
  };
  return { ...actual, renderPrimitive };
});

const shapes = (): DrawPrimitive[] =>
  ["a", "b", "c"].map((id, i) => ({
    kind: "rect",
    id,
    layer: "BOXES",
    ...{ x: i * 10, y: 0, w: 8, h: 8 },
    componentId: id,
  }));
const bounds = { minU: 0, maxU: 30, minV: 0, maxV: 8 };
const at = (zoom: number, x = 0) => viewTransform(bounds, 300, 200, { zoom, pan: { x, y: 0 } });
const selecting = (...ids: string[]) => ({ ...inertPrimitiveContext, selectedSet: new Set(ids) });

let host: SVGSVGElement;
let root: Root;

beforeEach(() => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  host = document.createElementNS("http://www.w3.org/2000/svg", "svg");
  document.body.append(host);
  root = createRoot(host);
});

afterEach(() => {
  act(() => root.unmount());
  host.remove();
});

/** The shapes that were drawn again. */
function show(element: React.ReactNode): string[] {
  drawn.ids = [];
  act(() => root.render(element));
  return drawn.ids;
}

test("only a shape that changed is drawn again", () => {
  const first = shapes();
  const none = selecting();
  show(<PrimitiveLayer primitives={first} transform={at(1)} context={none} />);
  const pan = <PrimitiveLayer primitives={first} transform={at(1, 50)} context={none} />;
  expect(show(pan)).toEqual([]);
  const zoom = <PrimitiveLayer primitives={first} transform={at(3)} context={none} />;
  expect(show(zoom)).toEqual([]);
  const copied = <PrimitiveLayer primitives={shapes()} transform={at(3)} context={none} />;
  expect(show(copied)).toEqual([]);
  const selected = <PrimitiveLayer primitives={first} transform={at(3)} context={selecting("b")} />;
  expect(show(selected)).toEqual(["b"]);
  const moved = first.map((shape) => (shape.id === "c" ? { ...shape, x: 99 } : shape));
  const edited = (
    <PrimitiveLayer
      primitives={moved as DrawPrimitive[]}
      transform={at(3)}
      context={selecting("b")}
    />
  );
  expect(show(edited)).toEqual(["c"]);
});

test("in a long drawing, shapes that come and go leave the others as they are", () => {
  const long = Array.from({ length: 50 }, () => shapes()).flatMap((three, i) =>
    three.map((shape) => ({ ...shape, id: `${shape.id}${i}` })),
  );
  const [first, ...others] = long;
  const layer = (...primitives: DrawPrimitive[]) => (
    <PrimitiveLayer primitives={primitives} transform={at(1)} />
  );
  show(layer(...others));
  expect(show(layer(...long))).toEqual([first?.id]);
  expect(show(layer(...others))).toEqual([]);
  expect(host.querySelectorAll("rect")).toHaveLength(others.length);
});

test("the layer lies where the camera puts it", () => {
  const transform = at(2, 30);
  show(<PrimitiveLayer primitives={shapes()} transform={transform} />);
  const group = host.querySelector("g")?.getAttribute("transform") ?? "";
  const [x, y, scale] = [...group.matchAll(/-?[\d.]+/g)].map(Number) as [number, number, number];
  const second = host.querySelectorAll("rect")[1];
  const [left, top] = ["x", "y"].map((name) => Number(second?.getAttribute(name)));
  const expected = transform.toScreen({ u: 10, v: 8 });
  expect(x + scale * (left ?? 0)).toBeCloseTo(expected.x);
  expect(y + scale * (top ?? 0)).toBeCloseTo(expected.y);
});

test("a press on markup tells which item and which part of it was pressed", () => {
  const onPointerDown = vi.fn();
  const callout = { id: "n", annotationType: "callout", x: 0, y: 0, w: 120, h: 36 } as const;
  show(
    <AnnotationMarkupLayer annotations={[callout]} textScale={1} onPointerDown={onPointerDown} />,
  );
  const leader = host.querySelector('path[stroke="transparent"]');
  act(() => void leader?.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true })));
  expect(onPointerDown).toHaveBeenCalledWith("n", expect.anything(), "leader");
});
