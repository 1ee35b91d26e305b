// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { mount } from "../../../tests/fixtures/mount";
import type { Wallplate, WallplateConnection } from "../../foundations/model/scene";
import { builtInStandards } from "../../signals/model/standards/defaultStandards";
import { newWallplate, plateViewBounds } from "../model/plateVersions";
import { PlateViewportSvg } from "./PlateFace";

/**
 * The default position is the middle of the gang plate: 1.375 and 2.25 inches times 120 give 165
 * and 270 pixels. The id is the face, so two inserts of one face in a test need different ids.
 */
const insert = (face: string, fields: Partial<WallplateConnection> = {}): WallplateConnection => ({
  id: face,
  name: "Mic",
  signal: "audio",
  format: "analog-audio",
  face,
  x: 1.375,
  y: 2.25,
  ...fields,
});

/**
 * The bounds are taken after the fields are merged in, so they fit the plate type that a test asks
 * for.
 */
function drawPlate(fields: Partial<Wallplate>): Element {
  const plate = { ...newWallplate("wp"), ...fields };
  const look = { plate, standards: builtInStandards, bounds: plateViewBounds(plate) };
  mount(<PlateViewportSvg {...look} screen={{ x: 0, y: 0, width: 100, height: 100 }} />);
  return document.querySelector("[data-plate-viewport]") as Element;
}

const numbers = (element: Element | null | undefined, ...names: string[]) =>
  names.map((name) => Number(element?.getAttribute(name)));
/**
 * Two digits allow a difference of less than 0.005.
 */
const near = (...values: number[]) => values.map((value) => expect.closeTo(value, 2));

test("a sheet shows a gang plate at true size, with the name over its connector", () => {
  const connections = [insert("xlr-3-female", { shell: "black", nameSide: "top", nameSize: 20 })];
  const drawing = drawPlate({ connections });
  // The plate is 330 by 540 pixels with 48 around it: 330 + 96 = 426 and 540 + 96 = 636.
  expect(drawing.getAttribute("viewBox")?.split(" ").map(Number)).toEqual(near(-48, -48, 426, 636));

  const outline = drawing.querySelector("[data-plate-outline] rect");
  expect(numbers(outline, "width", "height", "rx")).toEqual([330, 540, 8]);
  const holes = [...drawing.querySelectorAll("[data-plate-hole]")];
  expect(holes.map((hole) => Number(hole.getAttribute("cx")))).toEqual([165, 165]);

  const item = drawing.querySelector("[data-plate-item]");
  const [x = 0, y = 0] =
    item
      ?.getAttribute("transform")
      ?.match(/[\d.]+/g)
      ?.map(Number) ?? [];
  // The box is centred on 165, 270: 165 - 122.835 / 2 = 103.583 and 270 - 146.457 / 2 = 196.772.
  expect([x, y]).toEqual(near(103.583, 196.772));
  const [cutout, symbol] = item?.querySelectorAll("svg") ?? [];
  expect(cutout?.querySelectorAll(".cut")).toHaveLength(3);
  // These are 26 by 31 millimetres at 120 pixels an inch, as in 26 / 25.4 * 120 = 122.835.
  expect(numbers(symbol, "width", "height")).toEqual(near(122.835, 146.457));
  expect(symbol?.getAttribute("class")).toBe("shell-black d-size-front");

  const name = item?.querySelector("text");
  const [nameX = 0, nameY = 0] = numbers(name, "x", "y");
  // The text position is relative to the item, so both are added. The name ends up centred on 165
  // and about 7 pixels above the box.
  expect([x + nameX, y + nameY]).toEqual(near(165, 189.77));
  expect(name?.getAttribute("font-size")).toBe("20");
  expect(name?.getAttribute("fill")).toContain("#2ecc71");
});

test("speakON connectors are black by themselves, and openings have no name", () => {
  // Both inserts are named Mic by default, so the single text expected below belongs to nl4.
  const drawing = drawPlate({ connections: [insert("nl4", { shell: "black" }), insert("decora")] });
  expect(drawing.querySelector(".shell-black")).toBeNull();
  expect(drawing.querySelectorAll("text")).toHaveLength(1);
});

test("on a box plate, a connector is cut at the edge and its name is not", () => {
  // The connector's middle is 0.4 * 120 = 48 pixels from the left edge.
  const drawing = drawPlate({ plateType: "6x6", connections: [insert("bnc", { x: 0.4 })] });
  const clipped = drawing.querySelector("g[clip-path]");
  expect(clipped?.querySelectorAll("[data-plate-item]")).toHaveLength(1);
  expect(clipped?.querySelector("text")).toBeNull();
  expect(drawing.querySelector("text")?.textContent).toBe("Mic");
});
