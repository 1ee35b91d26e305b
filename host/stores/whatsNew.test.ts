/*
 * Starts the host repeatedly on one folder with changing versions and records when the news show.
 */
import { expect, test } from "vitest";
import { startFileHost } from "../../tests/fixtures/fileHost";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";

test("news show at the first launch after an update, and only then", async () => {
  const folder = temporaryFolder();
  const shown: boolean[] = [];
  // The first launch has no stored version, so nothing shows. Any different version counts as an
  // update, even the final step back to 2.11.6.
  for (const version of ["2.11.6", "2.11.6", "2.11.7", "2.11.7", "2.11.6"]) {
    const { ondrel } = await startFileHost({ folder, version });
    const reply = await ondrel.whatsNewOnLaunch();
    expect(reply.version).toBe(version);
    shown.push(reply.show);
  }
  expect(shown).toEqual([false, false, true, false, true]);
});
