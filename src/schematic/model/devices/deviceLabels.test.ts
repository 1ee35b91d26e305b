/*
 * Pins down how devices get the reference ids and labels a page shows. Ids are worked out on each
 * call from typed ones, roles and copies, and are stored on the device only when keepRefIdOfCopied
 * runs. Wall plate numbers are different: numberPlaces writes them onto the devices, and
 * withPlaceNumbers then turns them into labels, so the order of those two calls matters.
 */
import { describe, expect, test } from "vitest";
import { roleDevice } from "../../../../tests/fixtures/schematicPage";
import type { Scene } from "../../../foundations/model/scene";
import { newSchematicPage, schematicVersions } from "../pages/schematicPages";
import { newDeviceCopy } from "./deviceCopies";
import {
  deviceRefIds,
  isRefIdTaken,
  keepRefIdOfCopied,
  numberPlaces,
  refIdsOnPages,
  withPlaceNumbers,
} from "./deviceLabels";

describe("reference ids", () => {
  const first = roleDevice("a", "dsp");
  const typed = { ...roleDevice("b", "dsp"), refId: "dsp-1" };

  test("automatic ids go round typed ones, in any case of letters", () => {
    // The typed id is reserved first, though its device comes second. The count for "a" starts at
    // 1, meets "dsp-1" in lower case and moves on to 2.
    expect([...deviceRefIds([first, typed]).values()]).toEqual(["DSP-2", "dsp-1"]);
  });

  test("copies show the id of their master, also of one on another page", () => {
    const master = { ...roleDevice("m", "switcher"), refId: "Main" };
    const copy = newDeviceCopy(master, "c", { x: 0, y: 0 });
    // The master is only in the second list. It lends its id and brings the drawings to two, which
    // adds the "**".
    const shown = deviceRefIds([first, copy], [first, copy, master]);
    expect([...shown.values()]).toEqual(["DSP-1", "Main**"]);
  });

  test("a device is called the same on every page, and others there go round its id", () => {
    const [plant, room] = [newSchematicPage("Plant"), newSchematicPage("Room")];
    plant.devices = ["p1", "p2", "p3"].map((id) => roleDevice(id, "dsp"));
    const scene = { schematicDocuments: [plant, room] } as Scene;
    const shown = (masterIds: string[]) => {
      const copies = plant.devices.filter(({ id }) => masterIds.includes(id));
      const own = ["r1", "r2"].map((id) => roleDevice(id, "dsp"));
      room.devices = [...own, ...copies.map((m) => newDeviceCopy(m, `c-${m.id}`, m.position))];
      // Stores the counted id on the master in the plant, so it lasts into the next call of this
      // helper.
      for (const id of masterIds) keepRefIdOfCopied(scene, id);
      return Object.fromEntries(refIdsOnPages([plant, room]));
    };
    expect(shown(["p3"])).toMatchObject({ p3: "DSP-3", "c-p3": "DSP-3", r1: "DSP-1", r2: "DSP-2" });
    // Here p3 still has DSP-3 from the call before, yet r2 may show it too: p3 is no longer drawn
    // in this room, and only ids on the same page are avoided.
    expect(shown(["p1"])).toMatchObject({ p1: "DSP-1", "c-p1": "DSP-1", r1: "DSP-2", r2: "DSP-3" });
  });

  test.each([
    ["dsp-2", "a", false],
    ["DSP-1", "a", true],
    ["DSP-1", "b", false],
    ["  ", "a", false],
  ])("%j is taken for the device %s: %s", (text, deviceId, taken) => {
    // Device "a" shows DSP-2 itself, so asking for "dsp-2" finds no other owner. A blank text is
    // never taken.
    expect(isRefIdTaken([{ devices: [first, typed] }], deviceId, text)).toBe(taken);
  });

  test("an id is free that no page shows: each counts its own devices", () => {
    const pages = ["e", "f"].map((id) => ({ devices: [roleDevice(id, "dsp")] }));
    expect(isRefIdTaken(pages, "f", "DSP-2")).toBe(false);
  });
});

test("a wall plate at several places is told apart by numbers that stay, also when places go", () => {
  const at = (id: string) => ({ ...roleDevice(id, "source"), wallplateId: "p", label: "FB-1" });
  const page = newSchematicPage("Page");
  const scene = { schematicDocuments: [page] } as Scene;
  const labels = () => {
    numberPlaces(scene);
    return withPlaceNumbers(page.devices).map(({ label }) => label);
  };
  const second = at("b");
  page.devices = [at("a"), second, newDeviceCopy(second, "copy", { x: 0, y: 0 }), at("c")];
  expect(labels()).toEqual(["FB-1", "FB-1 (2)", "FB-1 (2)", "FB-1 (3)"]);

  schematicVersions.append(page);
  // The version still holds places 1 to 3, so the new one gets 4. Counting the page alone would
  // find 2 as the highest and give 3 again.
  page.devices = [at("new"), ...page.devices.filter(({ id }) => id === "b")];
  expect(labels()).toEqual(["FB-1 (4)", "FB-1 (2)"]);
});
