/*
 * Exports text through the page's bridge into a temporary folder and compares the files with the
 * answers. What the user would choose is queued in shell.answers beforehand, and dialogs take from
 * it in order.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { startFileHost } from "../../tests/fixtures/fileHost";

// Endings are compared without regard to case and kept as typed. For a library, parts.json first
// loses its .json, as it would otherwise become parts.json.lmlib.json.
test.each([
  ["exportDxf", "Plan", "Plan.dxf"],
  ["exportDxf", "Plan.DXF", "Plan.DXF"],
  ["exportLibrary", "parts", "parts.lmlib.json"],
  ["exportLibrary", "parts.json", "parts.lmlib.json"],
  ["exportLibrary", "parts.LMLIB.json", "parts.LMLIB.json"],
] as const)("%s to %s writes %s", async (request, chosen, written) => {
  const { ondrel, folder, shell } = await startFileHost();
  shell.answers.push(join(folder, chosen));
  const path = join(folder, written);
  expect(await ondrel[request]({ content: "text" })).toMatchObject({ ok: true, path });
  expect(readFileSync(path, "utf8")).toBe("text");
});

test("an export that fails leaves the earlier file as it was", async () => {
  const full = Object.assign(new Error("ENOSPC"), { code: "ENOSPC" });
  const { promises } = await import("node:fs");
  // Opening still works and the write then fails, as on a disk that fills up halfway.
  const open: typeof promises.open = async (...args) => {
    const file = await promises.open(...args);
    file.writeFile = () => Promise.reject(full);
    return file;
  };
  const { ondrel, folder, shell } = await startFileHost({
    fs: { promises: { ...promises, open } },
  });
  const path = join(folder, "Plan.dxf");
  writeFileSync(path, "earlier plan");
  shell.answers.push(path);
  expect(await ondrel.exportDxf({ content: "text" })).toMatchObject({
    ok: false,
    error: expect.stringContaining("The disk is full."),
  });
  expect(readFileSync(path, "utf8")).toBe("earlier plan");
});

test("an export is suggested beside the open project", async () => {
  const { ondrel, folder, shell } = await startFileHost();
  const project = join(folder, "Hall.lumo");
  writeFileSync(project, "{}");
  // Opening the project makes its folder the one that exports are suggested in.
  await ondrel.openProjectAt(project);
  // Dismisses the dialog, since the test needs just the path it was opened with.
  shell.answers.push(null);
  await ondrel.exportDxf({ content: "text", defaultPath: "Hall-plan.dxf" });
  expect(shell.shownDialogs.at(-1)).toMatchObject({
    options: { defaultPath: join(folder, "Hall-plan.dxf") },
  });
});

test("a file whose name the host has completed is replaced only after a question", async () => {
  const { ondrel, folder, shell } = await startFileHost();
  const path = join(folder, "parts.lmlib.json");
  writeFileSync(path, "older parts");
  // The first answer is for the save dialog, the second for the host's own question. The dialog
  // knew of parts.json alone and could not warn about parts.lmlib.json.
  shell.answers.push(join(folder, "parts.json"), "Cancel");
  expect(await ondrel.exportLibrary({ content: "new" })).toMatchObject({
    ok: true,
    canceled: true,
  });
  expect(readFileSync(path, "utf8")).toBe("older parts");

  shell.answers.push(join(folder, "parts.json"), "Replace");
  await ondrel.exportLibrary({ content: "new" });
  expect(readFileSync(path, "utf8")).toBe("new");

  // The save dialog itself has asked about the full name.
  shell.answers.push(path);
  // No second answer is queued: the chosen name is already complete, so the host has nothing to
  // ask.
  await ondrel.exportLibrary({ content: "newer" });
  expect(readFileSync(path, "utf8")).toBe("newer");
});
