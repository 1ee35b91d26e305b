/*
 * Opens the user library through a host kept in memory and checks what is loaded, what is written
 * back and what the user is told. The host records writes and backups, pageStorage plays the
 * page's storage, and a listener set before each test collects the notices. A typical test opens
 * the library, adds a product, waits for flushUserLibrary and then looks at what was written.
 * Bridge, listener and state belong to modules, so they are reset after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import oldStore from "../../../tests/fixtures/user-libraries-v1.json";
import type {
  LibraryBridge,
  UserLibraryContent,
  UserLibraryReadReply,
} from "../../foundations/model/files/bridgeContract";
import { newLibraryFile } from "../model/libraryFile";
import { ownItems } from "../model/userLibrary";
import { onLibraryNotice } from "./libraryNotices";
import { emptyLibraryState, libraryState, setLibraryState } from "./libraryState";
import { openUserLibrary } from "./openUserLibrary";
import { addUserProduct } from "./userLibraryEditing";
import {
  browserLibraryKeys,
  flushUserLibrary,
  saveLibrariesThrough,
  userLibrarySaveState,
} from "./userLibrarySaving";

const product = (id: string, name = id) => ({
  id,
  name,
  category: ["Audio"],
  role: "dsp",
  ports: [],
});
const library = (localId: string, ...items: object[]) => ({
  localId,
  document: { ...newLibraryFile("schematic-products", "User products"), items },
});
const store = (...libraries: unknown[]): UserLibraryContent => ({
  libraries,
  layout: null,
  categoryIcons: null,
  migratedSources: [],
});

/** A host that keeps what it is given, as the real one does: as text. */
function host(content: UserLibraryContent | null = null) {
  const written: UserLibraryContent[] = [];
  const backups: [source: string, text: string][] = [];
  // Through JSON, so that later changes to the state can't alter what was recorded, and fields
  // that are undefined vanish as they would in a file.
  const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value));
  const bridge = {
    read: vi.fn(async (): Promise<UserLibraryReadReply> => {
      // The latest write wins over the initial content, so reading back after a save sees what was
      // saved. With neither, data stays null, which is how this host answers when it has no file.
      const data = written.at(-1) ?? content;
      const file = data && { ...copy(data), format: "lumora-user-libraries", version: 1 };
      return { ok: true, data: file as UserLibraryReadReply["data"], path: "/data/lib.json" };
    }),
    write: vi.fn(async (data: UserLibraryContent) => {
      written.push(copy(data));
      return { ok: true, path: "/data/lib.json" } as Awaited<ReturnType<LibraryBridge["write"]>>;
    }),
    backupLegacy: vi.fn(async (source: string, text: string) => {
      backups.push([source, text]);
      return { ok: true, path: "/data/old" } as Awaited<ReturnType<LibraryBridge["backupLegacy"]>>;
    }),
  };
  return { bridge, written, backups };
}

function pageStorage(values: Record<string, string> = {}): Storage {
  const map = new Map(Object.entries(values));
  return {
    getItem: (key: string) => map.get(key) ?? null,
    setItem: (key: string, value: string) => void map.set(key, value),
    removeItem: (key: string) => void map.delete(key),
    clear: () => map.clear(),
    key: () => null,
    get length() {
      return map.size;
    },
  };
}

let notices: string[] = [];
let stopListening = () => {};
beforeEach(() => {
  notices = [];
  // The listener looks up the variable at each call, so it fills the array of the current test
  // after the reassignment above.
  stopListening = onLibraryNotice((text) => notices.push(text));
});
afterEach(() => {
  stopListening();
  saveLibrariesThrough(null);
  setLibraryState(emptyLibraryState());
});

test("a first start writes nothing", async () => {
  const { bridge, written } = host();
  await openUserLibrary({ bridge, storage: pageStorage() });
  expect([userLibrarySaveState(), written, notices]).toEqual(["saved", [], []]);
});

test("a library that can't be read is never written over, and the user is told once", async () => {
  const { bridge, written } = host();
  bridge.read.mockRejectedValue(new Error("EACCES"));
  await openUserLibrary({ bridge, storage: null });
  expect(userLibrarySaveState()).toBe("saved");
  addUserProduct(product("a"));
  addUserProduct(product("b"));
  await flushUserLibrary();
  // Two changes were made, but they don't bring a notice each: with the one about the reading
  // there are two in all.
  expect([written, userLibrarySaveState(), notices.length]).toEqual([[], "failing", 2]);
  expect(notices[0]).toBe(
    "The User Library file could not be read:\n\nEACCES\n\nLibrary changes will not be saved until Lumora can read it.",
  );
});

test("entries that can't be read are saved again as they were", async () => {
  // The number 5 is no item, so this library can't be read. It is written back unchanged, behind
  // the readable one, though it stood first in the file.
  const broken = { localId: "x", document: { kind: "schematic-products", items: [5] } };
  const { bridge, written } = host(store(broken, library("lib", product("a"))));
  await openUserLibrary({ bridge, storage: null });
  addUserProduct(product("b"));
  await flushUserLibrary();
  expect(written.at(-1)?.libraries).toEqual([library("lib", product("a"), product("b")), broken]);
});

test("a damaged item hides no other, is named and kept, and comes home once it can be read", async () => {
  const toaster = { ...product("t", "Grill"), role: "toaster" };
  const { bridge, written } = host(store(library("lib", product("a"), toaster, product("b"))));
  await openUserLibrary({ bridge, storage: null });
  expect(notices).toHaveLength(1);
  expect(notices[0]).toMatch(
    /^The item “Grill” of the library “User products” isn’t shown, because it can’t be read: role must .*\n\nNothing is lost: the User Library file keeps all of it\.\n\/data\/lib\.json$/,
  );
  addUserProduct(product("c"));
  await flushUserLibrary();
  const kept = [product("a"), product("b"), product("c")];
  // The damaged item is set apart in an entry of its own, with the same id and name as its
  // library.
  const libraries = [library("lib", ...kept), library("lib", toaster)];
  expect(written.at(-1)?.libraries).toEqual(libraries);

  // With the item now valid, opening joins the two entries again, puts the item last and writes
  // the result without a change by the user.
  const mended = host(store(library("lib", ...kept), library("lib", product("t", "Grill"))));
  await openUserLibrary({ bridge: mended.bridge, storage: null });
  await flushUserLibrary();
  expect(mended.written.at(-1)?.libraries).toEqual([
    library("lib", ...kept, product("t", "Grill")),
  ]);
});

test("of two libraries with one id, a change keeps both", async () => {
  const other = library("lib", product("b"));
  // The id is the same but the name differs, unlike the two halves in the test above, so they stay
  // two libraries. The new product goes into the first one.
  const named = { ...other, document: { ...other.document, name: "Rental" } };
  const { bridge, written } = host(store(library("lib", product("a")), named));
  await openUserLibrary({ bridge, storage: null });
  addUserProduct(product("c"));
  await flushUserLibrary();
  const kept = written.at(-1)?.libraries as { document: { items: object[] } }[];
  expect(kept.map(({ document }) => document.items)).toEqual([
    [product("a"), product("c")],
    [product("b")],
  ]);
});

test("what breaks the opening is never written over", async () => {
  const { bridge, written } = host();
  // Ends up as 100,000 arrays, one inside the other, a value on which a recursive walk can run out
  // of stack.
  const deep: unknown[] = [];
  let inner = deep;
  for (let i = 0; i < 100_000; i++) {
    const next: unknown[] = [];
    inner.push(next);
    inner = next;
  }
  const data = { ...store(deep), format: "lumora-user-libraries", version: 1 } as const;
  // Hands the value over directly, without the JSON copy that the host makes in its own read.
  bridge.read.mockResolvedValue({ ok: true, data, path: "/data/lib.json" });
  await openUserLibrary({ bridge, storage: null });
  addUserProduct(product("a"));
  await flushUserLibrary();
  expect(written).toEqual([]);
  expect(notices[0]).toMatch(/^The User Library file could not be read:/);
});

test("a library of the older form is kept as it was before the new form is written", async () => {
  const { bridge, written, backups } = host(oldStore as UserLibraryContent);
  await openUserLibrary({ bridge, storage: null });
  await flushUserLibrary();
  expect(backups).toEqual([["lmlib-1", JSON.stringify(oldStore.libraries, null, 2)]]);
  expect(written[0]?.libraries).toMatchObject([
    { document: { lmlib: 2, items: [{ ports: [{ format: "ethernet", connector: "rj45" }] }] } },
  ]);

  const unsafe = host(oldStore as UserLibraryContent);
  // When the backup fails, the old form exists only in the file itself, so even a later change by
  // the user must not write over it.
  unsafe.bridge.backupLegacy.mockResolvedValue({ ok: false, path: null });
  await openUserLibrary({ bridge: unsafe.bridge, storage: null });
  addUserProduct(product("a"));
  await flushUserLibrary();
  expect(unsafe.written).toEqual([]);
});

test("libraries in the page's storage move into the file once", async () => {
  const text = JSON.stringify([library("page", product("a", "Changed"), product("b"))]);
  const storage = pageStorage({ [browserLibraryKeys.libraries]: text });
  const { bridge, written, backups } = host(store(library("file", product("a"))));
  await openUserLibrary({ bridge, storage, source: "app://lumora" });

  // The file's "a" wins and "b" joins it. The page's differing "a" isn't lost but goes into a
  // second library, checked below.
  expect(ownItems("schematic-products", libraryState()).map(({ id, name }) => [id, name])).toEqual([
    ["a", "a"],
    ["b", "b"],
  ]);
  expect(libraryState().libraries[1]?.document).toMatchObject({
    name: "User products (recovered)",
    items: [{ id: "a", name: "Changed" }],
  });
  expect(written).toHaveLength(1);
  expect(backups[0]?.[0]).toBe("app://lumora");
  expect(storage.length).toBe(0);
});

test("the page's storage keeps its libraries until the file was read back whole", async () => {
  const text = JSON.stringify([library("page", product("a"))]);
  const storage = pageStorage({ [browserLibraryKeys.libraries]: text });
  const { bridge } = host(store());
  // Read before anything is written, this reply holds no libraries. Giving it again after the
  // write makes the file look as if it had lost them, so the key must stay in the storage.
  const lossy = await bridge.read();
  bridge.read.mockResolvedValue(lossy);
  await openUserLibrary({ bridge, storage, source: "app://lumora" });
  expect(storage.getItem(browserLibraryKeys.libraries)).toBe(text);
  expect(notices[0]).toContain("The saved file did not match the library.");
  expect(ownItems("schematic-products", libraryState())).toHaveLength(1);
});

test("changes during a write are saved together, and a failure is told once until one works", async () => {
  const { bridge, written } = host();
  await openUserLibrary({ bridge, storage: null });
  // Fetched before mockResolvedValue replaces it, as the later steps need the working write again.
  const write = bridge.write.getMockImplementation();
  bridge.write.mockResolvedValue({ ok: false, error: "disk full", path: null });
  addUserProduct(product("a"));
  await flushUserLibrary();
  addUserProduct(product("b"));
  await flushUserLibrary();
  expect([notices.length, userLibrarySaveState()]).toEqual([1, "failing"]);

  if (write) bridge.write.mockImplementation(write);
  for (const id of ["c", "d", "e"]) addUserProduct(product(id));
  await flushUserLibrary();
  // The write for "c" is under way when "d" and "e" come, so these share the next one: two writes
  // for three changes. The last holds five items, as "a" and "b" stayed in the state while their
  // writes failed.
  expect(written).toHaveLength(2);
  expect(written.at(-1)?.libraries).toMatchObject([{ document: { items: { length: 5 } } }]);
  expect(userLibrarySaveState()).toBe("saved");
});

test("placements of items that are gone or lie elsewhere are forgotten", async () => {
  // The placements of the built-in item and of "a" stay. "b" is an Audio item placed under Video,
  // and "gone" belongs to no item, so both are dropped.
  const placed = { "crestron-cp4n": ["Mine"], a: ["Audio"], b: ["Video"], gone: ["Audio"] };
  const content = store(library("lib", product("a"), product("b")));
  const layout = { schematic: placed, elevation: { x: 5 }, hiddenElevationFolders: "all" };
  const icons = { "av over ip": "old", AVoIP: "kept", Audio: "note" };
  const { bridge } = host({ ...content, layout, categoryIcons: icons });
  await openUserLibrary({ bridge, storage: null });
  expect(libraryState()).toMatchObject({
    layout: { schematic: { "crestron-cp4n": ["Mine"], a: ["Audio"] }, elevation: {} },
    categoryIcons: { AVoIP: "kept", Audio: "note" },
  });
  // toMatchObject lets further keys pass, so the count is what shows that the other two are gone.
  expect(Object.keys(libraryState().layout.schematic)).toHaveLength(2);
});
