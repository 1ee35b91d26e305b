/*
 * Checks where inserts land when they are added one by one, kept through a change of plate type or
 * pasted, with their places compared as short "x/y" texts in inches.
 */
import { expect, test } from "vitest";
import type { Wallplate, WallplateConnection } from "../../foundations/model/scene";
import { nextPlatePlace } from "./freePlaces";
import { pastePlateClip } from "./plateClip";
import { changePlateType } from "./plateItemPlaces";
import { newWallplate } from "./plateVersions";

function insert(id: string, face: string, at = { x: 0, y: 0 }): WallplateConnection {
  return { id, face, name: face, signal: "", format: "", ...at };
}

/** Adds inserts one by one; "full" stands for those that find no free place. */
function fill(plateType: string, face: string, count: number) {
  const plate: Wallplate = { ...newWallplate("p"), plateType };
  const places = Array.from({ length: count }, (_, i) => {
    const next = insert(`c${i}`, face);
    const { isFree, x, y } = nextPlatePlace(plate, next);
    // The insert joins the plate even when it found no free place, so that the next search has it
    // in the way.
    plate.connections.push({ ...next, x, y });
    return isFree ? `${+x.toFixed(3)}/${y}` : "full";
  });
  return { plate, places: places.join(" ") };
}

const placesOf = ({ connections }: Wallplate) =>
  connections.map(({ x, y }) => `${+x.toFixed(3)}/${+y.toFixed(3)}`);

// On 6x6, five columns lie 1.125 apart about the middle at 4, so the first is at 4 - 2 × 1.125 =
// 1.75; the sixth insert opens the next row, 1.5 lower. On 1-ru even a lone decora insert is
// "full", because the edges leave it no room.
test.each([
  ["1-gang", "hdmi", 3, "1.375/1.625 1.375/3.125 full"],
  ["2-gang", "hdmi", 4, "1.375/1.625 3.187/1.625 1.375/3.125 3.187/3.125"],
  ["2-gang", "decora", 3, "1.375/2.25 3.187/2.25 full"],
  ["1-ru", "hdmi", 3, "1.625/1 2.75/1 3.875/1"],
  ["1-ru", "decora", 1, "full"],
  ["6x6", "bnc", 6, "1.75/1.875 2.875/1.875 4/1.875 5.125/1.875 6.25/1.875 1.75/3.375"],
])("on %s, new %s inserts stand side by side", (type, face, count, places) => {
  expect(fill(type, face, count).places).toBe(places);
});

test("on another plate only the inserts move that it has no room for", () => {
  const { plate } = fill("4-gang", "hdmi", 4);
  expect(changePlateType(plate, "2-gang")).toEqual([]);
  const onTwoGangs = ["1.375/1.625", "3.187/1.625", "1.375/3.125", "3.187/3.125"];
  expect(placesOf(plate)).toEqual(onTwoGangs);
  changePlateType(plate, "6x6");
  expect(placesOf(plate)).toEqual(onTwoGangs);
  // c0 and c2 stay and hold both places of the single gang, so c1 and c3 find none.
  expect(changePlateType(plate, "1-gang").map(({ id }) => id)).toEqual(["c1", "c3"]);
});

test("pasted inserts keep their distances, and those beyond the plate come to free places", () => {
  const { plate: panel } = fill("1-ru", "hdmi", 10);
  const clip = { connections: panel.connections, annotations: [] };
  const { plate } = fill("4-gang", "hdmi", 0);
  const { crowded } = pastePlateClip(plate, clip, { x: 0, y: 0 });
  // The six that fit stay at y 1. The grid row at 1.625 is only 0.625 away and would overlap them,
  // so the other four go to the row at 3.125.
  const inRow = [1.625, 2.75, 3.875, 5, 6.125, 7.25].map((x) => `${x}/1`);
  const inFreePlaces = ["1.375/3.125", "3.187/3.125", "4.999/3.125", "6.811/3.125"];
  expect(placesOf(plate)).toEqual([...inRow, ...inFreePlaces]);
  expect(crowded).toEqual([]);
});

test("on a full plate none is hidden by another", () => {
  const { plate } = fill("1-gang", "hdmi", 12);
  // The gang has two places, so the third insert goes to the middle and later ones step aside from
  // it.
  expect(placesOf(plate)[2]).toBe("1.375/2.25");
  expect(new Set(placesOf(plate)).size).toBe(12);
});
