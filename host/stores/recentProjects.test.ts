/*
 * Checks the list of recent projects against real files in temporary folders. A list object keeps
 * its entries in memory once it has them, so the tests create a second one on the same file
 * wherever they want to see what was really stored. The remaining cases cover a list that can't be
 * written, a drive that gives no answer, and the name shown for a path.
 */
import nodeFs from "node:fs";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";
import { createRecentProjects, projectName } from "./recentProjects";

test("the eight projects used last are listed, newest first, each once", async () => {
  const folder = temporaryFolder();
  const file = join(folder, "recent-projects.json");
  // The only project here that exists on the disk, hence the only one with missing false. Its
  // ending in capitals must still give the kind krn.
  const present = join(folder, "Old.KRN");
  nodeFs.writeFileSync(present, "");
  const recent = createRecentProjects(nodeFs, file, () => 1000);
  for (const number of [1, 2, 3, 4, 5, 6, 7, 8, 9]) recent.remember(`/Jobs/Hall ${number}.lumo`);
  recent.remember(present);
  // After the nine halls and Old, the list runs Old, 9, 8, 7, 6, 5, 4, 3. Hall 5 then moves to the
  // front instead of being listed twice.
  recent.remember("/Jobs/Hall 5.lumo");
  // This path and the next are passed over without an error: one is relative, the other has no
  // project ending.
  recent.remember("relative.lumo");
  recent.remember("/Jobs/notes.json");

  const listed = await createRecentProjects(nodeFs, file).list();
  expect(listed.map(({ name }) => name)).toEqual([
    ...["Hall 5", "Old", "Hall 9", "Hall 8", "Hall 7", "Hall 6", "Hall 4", "Hall 3"],
  ]);
  expect(listed.slice(0, 2)).toEqual([
    {
      path: "/Jobs/Hall 5.lumo",
      name: "Hall 5",
      folder: "/Jobs",
      kind: "lumo",
      openedAt: 1000,
      missing: true,
    },
    { path: present, name: "Old", folder, kind: "krn", openedAt: 1000, missing: false },
  ]);
});

test("only the good entries of a stored list are shown", async () => {
  const file = join(temporaryFolder(), "recent-projects.json");
  const good = { path: "/Jobs/Hall.lumo", openedAt: 5 };
  // In order: a relative path, a time that is no number, a foreign ending, no record at all, and
  // the one good entry.
  const projects = [
    { path: "Hall.lumo", openedAt: 5 },
    { path: "/Jobs/Bar.lumo", openedAt: "yesterday" },
    { path: "/Jobs/notes.json", openedAt: 5 },
    null,
    good,
  ];
  nodeFs.writeFileSync(file, JSON.stringify({ projects }));
  const recent = createRecentProjects(nodeFs, file);
  expect(await recent.list()).toMatchObject([good]);
  recent.forget(good.path);
  expect(await createRecentProjects(nodeFs, file).list()).toEqual([]);
});

test("a list that can't be written serves until the program ends", async () => {
  const folder = temporaryFolder();
  // A plain file stands where the folder would have to be, so the list can be neither read nor
  // written.
  nodeFs.writeFileSync(join(folder, "blocked"), "");
  const recent = createRecentProjects(nodeFs, join(folder, "blocked", "recent-projects.json"));
  recent.remember("/Jobs/Hall.lumo");
  expect(await recent.list()).toHaveLength(1);
});

test("a project on a share that does not answer holds up neither the list nor the host", async () => {
  const file = join(temporaryFolder(), "recent-projects.json");
  // A promise that never settles stands for the silent share.
  const access = () => new Promise<void>(() => {});
  const fs = { ...nodeFs, promises: { ...nodeFs.promises, access } };
  const recent = createRecentProjects(fs, file);
  recent.remember("/Volumes/Jobs/Hall.lumo");
  // Must come before list(), which sets its timer at once; a real timer would not follow the
  // advanced clock.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const listed = recent.list();
  await vi.advanceTimersByTimeAsync(1000);
  // When the time limit is reached without an answer, the project counts as present.
  expect(await listed).toMatchObject([{ name: "Hall", missing: false }]);
});

// Only the last project ending goes, in capitals or not. A name that consists of nothing but the
// ending stays whole.
test.each([
  ["/Jobs/Hall.v2.lumo", "Hall.v2"],
  ["/Jobs/Hall.KRN", "Hall"],
  ["/Jobs/notes.json", "notes.json"],
  ["/Jobs/.lumo", ".lumo"],
])("%s is listed as %s", (path, name) => {
  expect(projectName(path)).toBe(name);
});
