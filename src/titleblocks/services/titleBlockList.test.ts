// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type {
  DrawingBridge,
  TitleBlockLibraryFile,
} from "../../foundations/model/files/bridgeContract";
import { exampleTemplate } from "../model/exampleTemplate";

const named = (id: string, name = id) => ({ ...exampleTemplate, id, name });
/** Of a later version: this one can't draw it. */
const unreadable = { ...named("later"), lmtb: 2 } as never;

/**
 * What the host holds on disk: reads hand it out as it is at that moment, writes replace it whole.
 */
let file: TitleBlockLibraryFile["templates"];

/** Every test starts with a page that has loaded nothing yet. */
async function freshPage(host: Partial<DrawingBridge> = {}) {
  // The list module keeps its entries and its pending load in module variables, so each page needs
  // a new instance. The bridge is put in place before the import, and the import comes after the
  // reset, or the old instance would be returned.
  vi.resetModules();
  window.ondrel = {
    isDesktop: true,
    readTitleBlockLibrary: async () => ({ ok: true, library: { version: 1, templates: file } }),
    writeTitleBlockLibrary: async ({ templates }: TitleBlockLibraryFile) => {
      file = templates;
      return { ok: true };
    },
    ...host,
  } as DrawingBridge;
  const list = await import("./titleBlockList");
  return { ...list, names: () => list.titleBlockListSnapshot().map(({ name }) => name) };
}

/**
 * Shows the whole file, including the entry that this version can't read, whereas `names` shows
 * only what the list offers.
 */
const ids = () => file.map(({ id }) => id);

beforeEach(() => {
  file = [named("a"), unreadable];
});
afterEach(() => {
  delete window.ondrel;
});

test("changes made at once, before the list was read, lose nothing of it", async () => {
  const page = await freshPage();
  const seen = vi.fn();
  page.subscribeTitleBlockList(seen);
  // None of the four waits for another, so they must queue up: b is added at the end, a is renamed
  // in its place, c is added, and b is removed. That leaves a, later, c.
  await Promise.all([
    page.saveTitleBlockToList(named("b")),
    page.saveTitleBlockToList(named("a", "Office")),
    page.saveTitleBlockToList(named("c")),
    page.removeTitleBlockFromList("b"),
  ]);
  expect(ids()).toEqual(["a", "later", "c"]);
  expect(page.names()).toEqual(["Office", "c"]);
  expect(seen).toHaveBeenCalled();
});

test("a list that can't be read is not written over, and the next save tries again", async () => {
  let answer: Awaited<ReturnType<DrawingBridge["readTitleBlockLibrary"]>> = {
    ok: false,
    library: null,
    error: "The disk is locked.",
  };
  const page = await freshPage({ readTitleBlockLibrary: async () => answer });
  await expect(page.saveTitleBlockToList(named("b"))).rejects.toThrow("The disk is locked.");
  expect(ids()).toEqual(["a", "later"]);
  // The bridge reads this variable at each call, so the second save meets a working disk. It
  // succeeds only if the failed load was forgotten and the failed change doesn't block the queue.
  answer = { ok: true, library: { version: 1, templates: file } };
  await page.saveTitleBlockToList(named("b"));
  expect(ids()).toEqual(["a", "later", "b"]);
});

test("a template that the host refuses does not show in the list", async () => {
  const page = await freshPage({
    writeTitleBlockLibrary: async () => ({ ok: false, error: "Too large." }),
  });
  await expect(page.saveTitleBlockToList(named("b"))).rejects.toThrow("Too large.");
  // The list was loaded before the write failed, so a is offered; b would appear only after a
  // successful write.
  expect(page.names()).toEqual(["a"]);
});

test.each([
  ["add", true, ["a", "later", "colleague"]],
  ["remove", true, ["a", "later"]],
  ["cancel", false, ["a", "later"]],
])(
  "a title block that is in no list goes after the answer %s: %s",
  async (answer, goes, listed) => {
    const list = await freshPage();
    // Imported after the reset, so that the handler is set on the same instance that the list
    // module asks.
    const { setChoiceHandler } = await import("../../foundations/services/questions");
    setChoiceHandler(async () => answer);
    await list.loadTitleBlockList();
    const templates = [named("a"), named("colleague"), undefined];
    // The comparison is by content: this a is another object than the one in the file, but equal
    // to it.
    expect(templates.map(list.isOnlyInProject)).toEqual([false, true, false]);
    expect(await list.mayTitleBlockGo(named("colleague"))).toBe(goes);
    expect(ids()).toEqual(listed);
  },
);

test.each<[string, { opened: string; saved: string }, string | null, string[] | null]>([
  ["as it was opened", { opened: "a", saved: "New" }, null, ["New"]],
  [
    "changed elsewhere since, which is replaced",
    { opened: "Old", saved: "New" },
    "replace",
    ["New"],
  ],
  ["changed elsewhere since, which stays", { opened: "Old", saved: "New" }, "both", ["a", "New"]],
  ["changed elsewhere since, and nobody decides", { opened: "Old", saved: "New" }, "cancel", null],
  ["changed in the same way", { opened: "Old", saved: "a" }, null, ["a"]],
])("an entry of the list is %s", async (_, { opened, saved }, answer, names) => {
  const list = await freshPage();
  const { setChoiceHandler } = await import("../../foundations/services/questions");
  const ask = vi.fn(async () => answer ?? "");
  setChoiceHandler(ask);
  await list.loadTitleBlockList();
  // The entry in the list is named a. It is compared with what was opened and with what is to be
  // saved, and a question comes up only if it differs from both.
  const template = await list.titleBlockForList(named("a", saved), named("a", opened));
  expect(ask).toHaveBeenCalledTimes(answer ? 1 : 0);
  if (template) await list.saveTitleBlockToList(template);
  // Keeping both gives the template a new id, so it is appended instead of replacing a. A
  // cancelled save gives null, which is compared as it is.
  expect(template && list.names()).toEqual(names);
});
