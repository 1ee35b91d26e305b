import { expect, test } from "vitest";
import type { Wallplate, WallplateConnection } from "../../foundations/model/scene";
import { liesOverOthers, lostTextsMessage, nextPlatePlace } from "./freePlaces";
import { pastePlateClip } from "./plateClip";
import { changePlateType } from "./plateItemPlaces";
import { newWallplate } from "./plateVersions";

function insert(id: string, face: string, at = { x: 0, y: 0 }): WallplateConnection {
  const label = { name: face, nameSide: "top", nameSize: 20 } as const;
  return { id, face, signal: "", format: "", ...label, ...at };
}

/** Adds inserts one by one; "full" stands for those that find no free place. */
function fill(plateType: string, face: string, count: number) {
  const plate: Wallplate = { ...newWallplate("p"), plateType };
  const places = Array.from({ length: count }, (_, i) => {
    const next = insert(`c${i}`, face);
    const { isFree, x, y } = nextPlatePlace(plate, next);
    plate.connections.push({ ...next, x, y });
    return isFree ? `${+x.toFixed(3)}/${y}` : "full";
  });
  return { plate, places: places.join(" ") };
}

test.each([
  ["1-gang", "hdmi", 3, "1.375/1.625 1.375/3.125 full"],
  ["2-gang", "hdmi", 4, "1.375/1.625 3.187/1.625 1.375/3.125 3.187/3.125"],
  ["2-gang", "decora", 3, "1.375/2.25 3.187/2.25 full"],
  ["1-ru", "hdmi", 3, "1.25/0.875 2.375/0.875 3.5/0.875"],
  ["6x6", "bnc", 6, "1.625/1.875 2.75/1.875 3.875/1.875 5/1.875 6.125/1.875 1.625/3.375"],
])(
  "on %s, new %s inserts lie side by side and clear of the screws",
  (type, face, count, places) => {
    expect(fill(type, face, count).places).toBe(places);
  },
);

test("on another plate only the inserts move that had no room, and none covers another", () => {
  const { plate } = fill("2-gang", "hdmi", 4);
  const before = plate.connections.map(({ x, y }) => ({ x, y }));
  expect(changePlateType(plate, "3-gang")).toBe(0);
  expect(plate.connections).toMatchObject(before);
  expect(changePlateType(plate, "1-ru")).toBe(0);
  expect(new Set(plate.connections.map(({ x }) => Math.round(x))).size).toBe(4);
  expect(changePlateType(fill("2-gang", "hdmi", 4).plate, "1-gang")).toBe(2);
});

test("on a smaller plate, texts and connectors stay clear of each other", () => {
  const { plate } = fill("2-gang", "xlr-3-female", 2);
  const text = (id: string, x: number) =>
    ({ id, annotationType: "text", text: id, x, y: 275, w: 120, h: 24 }) as const;
  plate.annotations.push(text("STAGE LEFT", 105), text("MIC 2", 322));
  const before: Wallplate = structuredClone(plate);
  expect(changePlateType(plate, "1-gang")).toBe(0);
  expect(plate.annotations[0]).toEqual(before.annotations[0]);
  expect(lostTextsMessage(before, plate)).toBeNull();

  // Nobody can read what is longer than the plate.
  const long = { ...text("FRONT OF HOUSE", 60), w: 400 };
  const full: Wallplate = { ...before, annotations: [long] };
  const larger = structuredClone(full);
  changePlateType(full, "1-gang");
  expect(full.annotations[0]).toMatchObject({ x: 0 });
  expect(lostTextsMessage(larger, full)).toBe(
    "There is no free place for the text “FRONT OF HOUSE”.",
  );
});

test("connectors that were too many for their plate find room on a larger one", () => {
  const { plate } = fill("1-gang", "hdmi", 5);
  const [first, second] = plate.connections.map(({ x, y }) => ({ x, y }));
  expect(changePlateType(plate, "3-gang")).toBe(0);
  expect(plate.connections.slice(0, 2)).toMatchObject([first, second]);
  expect(plate.connections.filter((insert) => liesOverOthers(plate, insert))).toEqual([]);
});

test("on a smaller box, no connector stays where only wall is behind the plate", () => {
  const { plate } = fill("12x12", "hdmi", 5);
  const corner = insert("corner", "hdmi", { x: 13, y: 1.5 });
  plate.connections.push(corner);
  expect(changePlateType(plate, "6x6")).toBe(0);
  for (const { x, y } of plate.connections) {
    expect(Math.min(x, y)).toBeGreaterThan(1.5);
    expect(Math.max(x, y)).toBeLessThan(6.5);
  }
});

test.each([
  ["in the middle of the gang", { x: 0.1, y: 0 }, [3.187, 2]],
  ["clear of the screws", { x: 0, y: -1.4 }, [3.187, 1.35]],
  ["with its whole front on the plate", { x: 2, y: 0 }, [4.05, 2]],
])("a pasted connector lies %s", (_case, by, place) => {
  const plate: Wallplate = { ...newWallplate("p"), plateType: "2-gang" };
  const copied = insert("c", "hdmi", { x: 3.187, y: 2 });
  pastePlateClip(plate, { connections: [copied], annotations: [] }, by);
  const [pasted] = plate.connections;
  expect([pasted?.x, pasted?.y]).toEqual(place.map((at) => expect.closeTo(at)));
});
