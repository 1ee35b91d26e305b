/*
 * Checks how the host asks its update service, which feed addresses it accepts, and how the
 * install id lasts on disk. The service is played by a fake `fetch` handed in with the request, so
 * nothing goes over the network, while the id test works on real files in a temporary folder.
 */
import fs from "node:fs";
import path from "node:path";
import { expect, test, vi } from "vitest";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";
import {
  askUpdateService,
  feedFromAnswer,
  machineIdPath,
  readOrCreateMachineId,
} from "./updateService";

test.each(["https://service.example", "https://service.example/"])(
  "%s is asked with the install id and the running version",
  async (serviceUrl) => {
    const fetchImpl = vi.fn(async (..._request: Parameters<typeof fetch>) =>
      Response.json({ decision: "deny", reason: "no-machine" }),
    );
    const request = { fetchImpl, serviceUrl, machineId: "X", version: " 2.5.3 " };
    // The service's `reason` is dropped: any decision other than "allow" comes back as a bare
    // denial.
    expect(await askUpdateService(request)).toEqual({ decision: "deny" });
    const [address, sent] = fetchImpl.mock.calls[0] ?? [];
    expect(address).toBe("https://service.example/entitlement");
    expect(sent).toMatchObject({ method: "POST", body: '{"machineId":"X","version":"2.5.3"}' });
  },
);

test("a service that accepts the request and stays silent is given up", async () => {
  // This promise settles only through the abort signal, so without the 10 ms limit the call would
  // never end.
  const fetchImpl: typeof fetch = (_address, options) =>
    new Promise((_resolve, reject) => {
      options?.signal?.addEventListener("abort", () => reject(new Error("aborted")));
    });
  const request = { fetchImpl, serviceUrl: "", machineId: "X", version: "", timeLimitMs: 10 };
  await expect(askUpdateService(request)).rejects.toThrow("aborted");
});

const headers = { authorization: "Bearer x" };
// Plain http passes only for this machine, and the host name is compared whole, so
// `127.0.0.1.example` fails. Headers that are not an object are left out without losing the feed.
test.each([
  ["https://feed.example/a", headers, { url: "https://feed.example/a", requestHeaders: headers }],
  ["https://feed.example/a", "text", { url: "https://feed.example/a" }],
  ["http://127.0.0.1:8080/a", undefined, { url: "http://127.0.0.1:8080/a" }],
  ["http://feed.example/a", headers, null],
  ["http://127.0.0.1.example/a", headers, null],
  ["file:///etc/feed", headers, null],
  ["", headers, null],
  [undefined, headers, null],
])("the feed address %s with headers %j gives %j", (feedUrl, requestHeaders, feed) => {
  expect(feedFromAnswer({ decision: "allow", feedUrl, requestHeaders })).toEqual(
    feed && { provider: "generic", ...feed },
  );
});

test("the install id stays, and a damaged one is replaced", () => {
  const folder = temporaryFolder();
  // Neither parent folder exists yet, so storing the id has to create them.
  const file = machineIdPath(path.join(folder, "not", "there"));
  const id = readOrCreateMachineId(fs, file);
  expect(id).toMatch(/^[0-9a-f-]{36}$/);
  expect(readOrCreateMachineId(fs, file)).toBe(id);
  // This leaves 35 characters where the pattern wants 36, so the file counts as damaged.
  fs.writeFileSync(file, id.slice(1));
  const next = readOrCreateMachineId(fs, file);
  expect(next).toHaveLength(36);
  expect(next).not.toBe(id);
  expect(readOrCreateMachineId(fs, file)).toBe(next);
});
