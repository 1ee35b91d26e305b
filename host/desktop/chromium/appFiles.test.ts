/*
 * Asks for files by address in a real folder, made anew before each test. Secrets lie beside the
 * client's folder, so an address that climbed out would find something to show.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, test } from "vitest";
import { temporaryFolder } from "../../../tests/fixtures/temporaryFolder";
import { APP_ORIGIN, addressOfAppFile, readAppFile } from "./appFiles";

let folder: string;
beforeEach(() => {
  folder = temporaryFolder();
  mkdirSync(join(folder, "client", "help"), { recursive: true });
  mkdirSync(join(folder, "client-secrets"));
  writeFileSync(join(folder, "client", "help", "a page.html"), "guide");
  writeFileSync(join(folder, "secret.txt"), "secret");
  writeFileSync(join(folder, "client-secrets", "key.txt"), "secret");
});

test("a page finds the client's files by their address, with fragment and query", async () => {
  const answer = await readAppFile(
    join(folder, "client"),
    `${addressOfAppFile("help/a page.html")}?v=2#top`,
  );
  expect(answer).toMatchObject({ status: 200, type: "text/html; charset=utf-8" });
  expect(answer.body.toString()).toBe("guide");
});

// An encoded slash survives URL parsing and becomes a real one only when decoded, whereas "%2e%2e"
// is already resolved by the parser. "client-secrets" begins with the client folder's own name, so
// only a comparison that includes the separator keeps it out. "/%" cannot be decoded, and "/help"
// is a folder, which cannot be read as a file.
test.each([
  "/..%2fsecret.txt",
  "/%2e%2e/secret.txt",
  "/help/..%2f..%2fsecret.txt",
  "/..%2fclient-secrets/key.txt",
  "/..%5csecret.txt",
  "/%00",
  "/%",
  "/",
  "/help",
])("the address %s shows nothing", async (path) => {
  const answer = await readAppFile(join(folder, "client"), APP_ORIGIN + path);
  expect([answer.status, answer.body.length]).toEqual([404, 0]);
});
