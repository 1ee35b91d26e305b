// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import type { DrawingBridge } from "../../foundations/model/files/bridgeContract";
import { createNewScene } from "../../store/model/newScene";
import { serializeProject } from "../model/projectFile";
import {
  isNewerFormatPath,
  latestOnlyRunner,
  openProjectFromPath,
  saveProjectFile,
} from "./projectFiles";

const scene = createNewScene("Hall");
const text = serializeProject(scene);
/**
 * Works only while the serializer writes exactly this text. Once the format moves past 16, the
 * replacement finds nothing, the text stays a current one, and the test of newer files fails until
 * both numbers are raised.
 */
const newerText = text.replace('"version": 16', '"version": 17');

afterEach(() => {
  // Takes away only the host. The set of newer-format paths lives in the module and outlasts a
  // test, so `Jobs/Hall.lumo` stays marked for whatever runs after the test of newer files.
  delete window.ondrel;
});

test("an old file is saved in today's format beside it, without a dialog", async () => {
  const host = installHost();
  expect(await saveProjectFile(scene, "Jobs/Hall.krn")).toBe("Jobs/Hall.lumo");
  expect(host.saveProjectAs).not.toHaveBeenCalled();
});

test("where the host may not save unasked, the user is asked", async () => {
  // `not-allowed` is the one code that leads on to the dialog; any other failed reply makes
  // `saveProjectFile` throw.
  const refusal = { ok: false, canceled: false, path: null, code: "not-allowed" as const };
  const host = installHost({ saveProject: async () => refusal });
  await saveProjectFile(scene, "Jobs/Hall.lumo");
  expect(host.saveProjectAs).toHaveBeenCalledWith(
    expect.objectContaining({ defaultPath: "Jobs/Hall.lumo", title: "Save project" }),
  );
});

test("a file of a newer release is never written over", async () => {
  const host = installHost({
    openProjectAt: async (path) => ({ ok: true, canceled: false, path, content: newerText }),
  });
  // Opening is what marks the path: the warning puts it in the set that `saveProjectFile` asks.
  const opened = await openProjectFromPath("Jobs/Hall.lumo");
  expect(opened?.warning).toContain("newer");
  const copy = await saveProjectFile(scene, "Jobs/Hall.lumo");
  expect(copy).toBe("Jobs/Hall copy.lumo");
  // This path itself was never marked, but the `.lumo` file that it would be saved as was, so the
  // dialog comes up here too.
  await saveProjectFile(scene, "Jobs/Hall.krn");
  expect(host.saveProject).not.toHaveBeenCalled();

  expect(isNewerFormatPath("Jobs/Hall.lumo")).toBe(true);
  // The copy's path carries no mark, so a plain save reaches `saveProject` for the first time.
  await saveProjectFile(scene, copy);
  expect(host.saveProject).toHaveBeenCalledOnce();
});

test.each([
  ["an empty file", "", "It is not valid JSON."],
  ["a cut-off file", text.slice(0, 500), "It is not valid JSON."],
  ["a foreign file", '{"format":"other"}', "This file is not a Lumora project."],
])("%s says what is wrong with it", async (_, content, sentence) => {
  installHost({
    openProjectAt: async (path) => ({ ok: true, canceled: false, path, content }),
  });
  const failure = expect(openProjectFromPath("Hall.lumo")).rejects;
  await failure.toMatchObject({
    message: expect.stringContaining(sentence),
    filePath: "Hall.lumo",
  });
});

test("of the requests that arrive during one, only the newest is handled", async () => {
  const handled: string[] = [];
  const open = latestOnlyRunner(async (path: string) => {
    handled.push(path);
    await Promise.resolve();
    if (path === "first") throw new Error("missing");
  });
  // "first" starts at once. The others arrive while it runs, each replacing the one that waits, so
  // "c" is left; it must run although "first" fails.
  for (const path of ["first", "a", "b", "c"]) open(path);
  await vi.waitFor(() => expect(handled).toEqual(["first", "c"]));
});

/** A host that writes wherever it is told to. */
function installHost(answers: Partial<DrawingBridge> = {}) {
  // Answers given by a test replace these spies, so calls can be checked only on the ones it
  // leaves in place.
  const host = {
    isDesktop: true,
    saveProject: vi.fn(async ({ path }) => ({ ok: true, canceled: false, path })),
    saveProjectAs: vi.fn(async ({ defaultPath = "" }) => {
      return { ok: true, canceled: false, path: defaultPath };
    }),
    ...answers,
  };
  window.ondrel = host as unknown as DrawingBridge;
  return host;
}
