/*
 * Checks how page cameras are stored and read back, first through a started file host as a page
 * would ask for it, then by calling the store's functions on a file in a temporary folder. The
 * direct tests write through the real file system and read the same file again, so they cover the
 * limits on reading as well as those on writing. Several of them rest on the order of the stored
 * keys, because that order alone tells which project was written longest ago.
 */
import nodeFs from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { startFileHost } from "../../tests/fixtures/fileHost";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";
import {
  acceptPageCamera,
  camerasForProject,
  readPageViewStore,
  writeProjectCameras,
} from "./pageViews";

const camera = { zoom: 2, pan: { x: 10, y: -10 } };

test("a project gets its own cameras back, without the damaged ones", async () => {
  const { ondrel } = await startFileHost();
  const cameras = { "0:plan:floor": camera, "1:sheet:AV2": camera };
  // Neither of these may come back. The write still answers true, because a bad camera is left out
  // without refusing the rest.
  const damaged = { "0:plan": camera, "0:plate:a": { ...camera, zoom: 0 } };
  expect(await ondrel.writePageViews("/Jobs/Hall.lumo", { ...cameras, ...damaged })).toBe(true);
  expect(await ondrel.writePageViews("/Jobs/Bar.lumo", {})).toBe(true);
  expect(await ondrel.readPageViews("/Jobs/Hall.lumo")).toEqual(cameras);
  expect(await ondrel.readPageViews("/Jobs/Bar.lumo")).toEqual({});
  // A relative path names no project, so nothing is written and the answer is false.
  expect(await ondrel.writePageViews("Hall.lumo", cameras)).toBe(false);
});

// Numbers held as text become numbers and unknown fields are dropped. An unusable paneSize costs
// only itself, while a bad zoom or pan costs the whole camera. The empty text must not turn into
// 0, which Number("") would give.
test.each([
  [{ zoom: "2", pan: { x: "10", y: -10, z: 1 }, extra: true }, camera],
  [
    { ...camera, paneSize: { width: 800, height: 600 } },
    { ...camera, paneSize: { width: 800, height: 600 } },
  ],
  [{ ...camera, paneSize: { width: 0, height: 600 } }, camera],
  [{ zoom: 81, pan: camera.pan }, null],
  [{ zoom: 2, pan: { x: "left", y: 0 } }, null],
  [{ zoom: 2, pan: { x: "", y: 0 } }, null],
  [{ zoom: 2, pan: null }, null],
  [[], null],
])("the stored camera %j is read as %j", (stored, accepted) => {
  expect(acceptPageCamera(stored)).toEqual(accepted);
});

test("a path in another form is the same project, where the system ignores case", () => {
  const file = join(temporaryFolder(), "page-views.json");
  const write = (path: string, zoom: number, ignoreCase: boolean) =>
    writeProjectCameras(nodeFs, file, {
      path,
      cameras: { "0:plan:floor": { ...camera, zoom } },
      ignoreCase,
    });
  write("/Jobs/Hall.lumo", 1, true);
  write("/Jobs/Bar.lumo", 2, true);
  // Replaces the entry of /Jobs/Hall.lumo and moves to the end under its new spelling, so two keys
  // remain, not three.
  write("/jobs/HALL.lumo", 3, true);
  const store = readPageViewStore(nodeFs, file);
  expect(Object.keys(store.projects)).toEqual(["/Jobs/Bar.lumo", "/jobs/HALL.lumo"]);
  expect(camerasForProject(store, "/Jobs/Hall.lumo", true)["0:plan:floor"]?.zoom).toBe(3);
  // With case respected, only the exact spelling finds the entry.
  expect(camerasForProject(store, "/Jobs/Hall.lumo", false)).toEqual({});
});

test("the project written longest ago makes room for the 81st", () => {
  const file = join(temporaryFolder(), "page-views.json");
  for (let number = 0; number <= 80; number++) {
    writeProjectCameras(nodeFs, file, { path: `/${number}.lumo`, cameras: {}, ignoreCase: false });
    // Used again, it is no longer the oldest.
    if (number === 40) {
      writeProjectCameras(nodeFs, file, { path: "/0.lumo", cameras: {}, ignoreCase: false });
    }
  }
  // The numbers 0 to 80 are 81 paths. Since /0.lumo was written again after /40.lumo, /1.lumo
  // stands first and is the one that drops out.
  const paths = Object.keys(readPageViewStore(nodeFs, file).projects);
  expect(paths).toHaveLength(80);
  expect(paths).toContain("/0.lumo");
  expect(paths).not.toContain("/1.lumo");
});

test("many large projects cost the oldest views, not all of them", () => {
  const file = join(temporaryFolder(), "page-views.json");
  const far = { zoom: 0.123456789012345, pan: { x: -1234567.12345678, y: 1234567.12345678 } };
  const cameras = Object.fromEntries(
    Array.from({ length: 400 }, (_, page) => [`0:plan:plandoc-${"x".repeat(100)}-${page}`, far]),
  );
  // Just below the length from which on the file would be read as empty.
  const count = Math.floor(1_990_000 / JSON.stringify(cameras).length);
  const full = Array.from({ length: count }, (_, number) => [`/${number}.lumo`, cameras]);
  nodeFs.writeFileSync(file, JSON.stringify({ version: 1, projects: Object.fromEntries(full) }));
  for (const path of ["/new.lumo", "/newer.lumo"]) {
    writeProjectCameras(nodeFs, file, { path, cameras, ignoreCase: false });
  }
  const kept = Object.keys(readPageViewStore(nodeFs, file).projects);
  // Two projects were added to count, so more than count - 2 left means that at most three old
  // ones were given up.
  expect(kept.length).toBeGreaterThan(count - 2);
  expect(kept).not.toContain("/0.lumo");
  expect(kept.slice(-2)).toEqual(["/new.lumo", "/newer.lumo"]);
});
