/*
 * Runs the whole file host against one settings folder and looks at all its stores together. One
 * helper writes something to every store and another reads it back as a list whose places match
 * the list of file names. The tests use that match to show that the files land in the chosen
 * folder, and that damage to one file changes only its own place in the list.
 */
import { readdirSync, writeFileSync } from "node:fs";
import { join, relative } from "node:path";
import { expect, test } from "vitest";
import { startFileHost } from "../../tests/fixtures/fileHost";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";

const project = "/Jobs/Hall.lumo";
const cameras = { "0:plan:floor": { zoom: 2, pan: { x: 5, y: -5 } } };
const titleBlocks = { version: 1, templates: [{ id: "acme", name: "Acme" }] };
const libraries = { libraries: [{ name: "Mine" }], layout: null, categoryIcons: null };

type FileHost = Awaited<ReturnType<typeof startFileHost>>;

async function storeEverything({ ondrel, ondrelLibraries }: FileHost) {
  const replies = [
    await ondrel.rememberRecentProject(project),
    await ondrel.writePageViews(project, cameras),
    await ondrel.writeRecovery({ content: "work", projectPath: null, projectName: "Hall" }),
    await ondrel.writeStandardLogo("data:image/png;base64,AA"),
    await ondrel.writeStandardSheetLayout({ pageSize: "ARCH-D", orientation: "portrait" }),
    await ondrel.writeStandardTitleBlockSettings({ companyName: "Acme" }),
    await ondrel.writeTitleBlockLibrary(titleBlocks as never),
    await ondrelLibraries.write({ ...libraries, migratedSources: [] }),
    await ondrel.whatsNewOnLaunch(),
  ];
  // Replies with an ok field are reduced to it, and others are passed on as they are. The answer
  // of whatsNewOnLaunch has no ok, so it can't be mistaken for a failed write.
  return replies.map((reply) => (typeof reply === "object" && "ok" in reply ? reply.ok : reply));
}

/** What each file gives the page, in the order of `files`. */
async function readEverything({ ondrel, ondrelLibraries }: FileHost) {
  return [
    (await ondrel.recentProjects()).map(({ path }) => path),
    await ondrel.readPageViews(project),
    (await ondrel.readRecovery()).recovery?.projectName ?? null,
    (await ondrel.readStandardLogo()).dataUrl,
    (await ondrel.readStandardSheetLayout()).layout,
    (await ondrel.readStandardTitleBlockSettings()).settings,
    (await ondrel.readTitleBlockLibrary()).library?.templates ?? null,
    (await ondrelLibraries.read()).data?.libraries ?? null,
  ];
}

/**
 * The order must match readEverything and the empty values below, because the damage test looks up
 * a store by its position here. A new store needs an entry in all three.
 */
const files = [
  "recent-projects.json",
  "page-views.json",
  "Recovery/autosave.json",
  "title-block-logo",
  "sheet-settings",
  "title-block-settings",
  "title-blocks.json",
  "libraries/user-libraries.json",
];
const nothing = [[], {}, null, null, null, null, null, null];

test("all settings live in the folder that the program was started with", async () => {
  const userDataSwitch = temporaryFolder();
  const host = await startFileHost({ userDataSwitch });
  // Reading comes before the first write, so each store must cope with a file that does not exist
  // yet.
  expect(await readEverything(host)).toEqual(nothing);
  await storeEverything(host);
  const written = readdirSync(userDataSwitch, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(userDataSwitch, join(entry.parentPath, entry.name)));
  // The exact list also proves that no temporary or probe file is left behind. The file
  // whats-new.json is added here because readEverything has no entry for it.
  expect(written.sort()).toEqual([...files, "whats-new.json"].sort());
});

test.each(files)("a damaged %s costs nothing but its own content, and is healed", async (file) => {
  const first = await startFileHost();
  await storeEverything(first);
  const stored = await readEverything(first);
  // Copies the stored answers and empties one place. For "sheet-settings", position 4 becomes null
  // and the other seven stay.
  const expected = stored.with(files.indexOf(file), nothing[files.indexOf(file)] as never);

  // The samples range from empty text and broken JSON to valid JSON of the wrong shape, so both
  // the parsing and the shape checks are met.
  for (const damage of ["", "{", "null", "[1]", '{"projects":"no","version":9}', "\u0000\u0000"]) {
    writeFileSync(join(first.userData, file), damage);
    // A new host on the same folder stands for a restart, so nothing can be answered from the
    // memory of the first.
    const restarted = await startFileHost({ folder: first.folder });
    // The title-block list has a backup scheme and still reads as null here: it is written once
    // per round, and the damaged file is moved aside before the next write, so no good backup
    // comes about.
    expect(await readEverything(restarted), damage).toEqual(expected);
    expect(await storeEverything(restarted)).not.toContain(false);
    expect(await readEverything(restarted)).toEqual(stored);
  }
});
