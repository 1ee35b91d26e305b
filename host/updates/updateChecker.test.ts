/*
 * Drives the update checker through whole checks with an event emitter in the client's place. A
 * test starts a check, emits the client's events by hand in the order it wants to examine, and
 * then reads what was recorded: the messages of the dialogs, the popups with the progress they
 * drew, and the calls for a failed install. Emitting runs the checker's listeners at once, but
 * results come through promises, so most expectations wait. The last table covers the sorting of
 * errors on its own.
 */
import { EventEmitter } from "node:events";
import { expect, test, vi } from "vitest";
import type { DownloadProgress } from "./checkingPopup";
import { classifyUpdateError, createUpdateChecker, type UpdateCheckerDeps } from "./updateChecker";
import type { UpdateClient } from "./updateClient";
import type { UpdateDialogSpec } from "./updateDialogs";

const OFFER = { version: "2.0.0", files: [{ url: "Lumora.zip", sha512: "Zm9v" }] };
const CONNECTION_LOST = new Error("getaddrinfo ENOTFOUND");

test("a lost connection after the user chose to stay is no failed install, and ends its check", async () => {
  const { checker, client, installFailed, results, deps } = macCopy({ choice: "restart" });
  // The checker calls through this same deps object, so the spy takes effect. The answer false
  // clears the checker's installing flag, which would otherwise send the next error to
  // failInstall.
  vi.spyOn(deps, "quitAndInstall").mockResolvedValue(false);
  await findUpdate(checker, client);

  checker.check("menu");
  client.emit("error", CONNECTION_LOST);
  await vi.waitFor(() => expect(results.at(-1)).toBe("Lumora couldn't check for updates."));
  expect(installFailed).not.toHaveBeenCalled();
});

test("a version that the system cannot install is reported once", async () => {
  const { checker, client, installFailed, results, popups } = macCopy({ choice: "restart" });
  await findUpdate(checker, client);
  // Begun while the system still prepares the install: it must not wait for a failure of its own.
  checker.check("menu");
  client.emit("error", new Error("The staged bundle is damaged."));
  // The first error has cleared both the installing flag and the run, so this one reaches finish
  // and stops there for want of a run.
  client.emit("error", new Error("The staged bundle is damaged."));
  await vi.waitFor(() => expect(results).toHaveLength(2));
  expect(results[1]).toBe("Lumora didn't install the update.");
  expect(installFailed).toHaveBeenCalledTimes(1);
  expect(popups.map((popup) => popup.open)).toEqual([false]);
});

test("the popup may be closed, opened again and fail; the result comes once", async () => {
  const { checker, client, results, popups, deps } = macCopy({});
  // No check runs yet, so this is dropped: the first popup starts with null and not with 12.
  client.emit("download-progress", { percent: 12 });
  checker.check("menu");
  await vi.waitFor(() => expect(client.checkForUpdates).toHaveBeenCalled());
  client.emit("update-available", OFFER);
  client.emit("download-progress", { percent: 40 });
  await popups[0]?.close();
  // Joins the running check: the new popup starts from the 40 kept in the run, and no second
  // download begins.
  checker.check("menu");
  client.emit("download-progress", { percent: 50 });
  await popups[1]?.close();
  vi.spyOn(deps, "showWaiting").mockImplementation(() => {
    throw new Error("No window could be opened.");
  });
  checker.check("menu");
  client.emit("update-downloaded", OFFER);
  await vi.waitFor(() => expect(results).toEqual(["A new version of Lumora is ready."]));
  expect(popups.map((popup) => popup.drawn)).toEqual([
    [null, { percent: 40 }],
    [{ percent: 40 }, { percent: 50 }],
  ]);
  expect(client.downloadUpdate).toHaveBeenCalledTimes(1);
});

test("no check starts while a result is on screen", async () => {
  const { checker, client, popups, deps } = macCopy({});
  let close = () => {};
  vi.spyOn(deps, "showDialog").mockImplementation(
    () => new Promise((resolve) => (close = () => resolve("dismiss"))),
  );
  checker.check("menu");
  client.emit("update-not-available");
  await vi.waitFor(() => expect(deps.showDialog).toHaveBeenCalled());
  checker.check("menu");
  expect(popups).toHaveLength(1);
  close();
  // The block lifts shortly after the dialog's promise resolves, not at once, so the check is
  // repeated until it is let in and opens the second popup.
  await vi.waitFor(() => {
    checker.check("menu");
    expect(popups).toHaveLength(2);
  });
});

test("a popup that cannot be closed does not keep the result back", async () => {
  const { checker, client, popups, results } = macCopy({});
  checker.check("menu");
  const [popup] = popups;
  if (popup) {
    popup.close = () => {
      throw new Error("The window is stuck.");
    };
  }
  client.emit("update-not-available");
  await vi.waitFor(() => expect(results).toEqual(["Lumora is up to date."]));
});

test("without an update client, only a check from the menu speaks", () => {
  const { results, deps } = macCopy({});
  const checker = createUpdateChecker({ ...deps, updater: null });
  checker.check("startup");
  checker.check("menu");
  // This can be read without waiting, because showDialog pushes its message before it returns its
  // promise.
  expect(results).toEqual(["Lumora couldn't check for updates."]);
});

// Words about checksums and signatures are looked for first. The third error has an empty message,
// so its code alone decides; a plain string is read as if it were the message; a missing error
// falls through to unreachable.
test.each([
  [new Error("sha512 checksum mismatch"), "rejected"],
  [new Error("Code signature did not pass validation"), "rejected"],
  [Object.assign(new Error(), { code: "ERR_UPDATER_CHANNEL_FILE_NOT_FOUND" }), "unavailable"],
  ["Updates are not available yet.", "unavailable"],
  [CONNECTION_LOST, "unreachable"],
  [undefined, "unreachable"],
])("the failure %s means %s", (error, outcome) => {
  expect(classifyUpdateError(error)).toBe(outcome);
});

/** An installed copy on macOS, whose user answers every result with the same choice. */
function macCopy({ choice = "dismiss" }: { choice?: "restart" | "dismiss" }) {
  const client = Object.assign(new EventEmitter(), {
    setFeedURL: vi.fn(),
    checkForUpdates: vi.fn(async () => {}),
    downloadUpdate: vi.fn(async () => {}),
    quitAndInstall: vi.fn(),
  }) satisfies UpdateClient;
  const results: string[] = [];
  const popups: ReturnType<typeof popupRecord>[] = [];
  const installFailed = vi.fn();
  const deps: UpdateCheckerDeps = {
    platform: "darwin",
    arch: "arm64",
    updater: client,
    packaged: true,
    askService: async () => ({
      decision: "allow",
      feedUrl: "https://updates.example",
      requestHeaders: {},
    }),
    verifyDownload: async () => ({ ok: true }),
    showDialog: async (dialog: UpdateDialogSpec) => {
      results.push(dialog.message);
      // A dialog without a restartIndex has no Restart button, so it is dismissed whatever choice
      // the test has set.
      return dialog.restartIndex === undefined ? "dismiss" : choice;
    },
    showWaiting(progress) {
      const popup = popupRecord(progress);
      popups.push(popup);
      return popup;
    },
    quitAndInstall: vi.fn(async () => true),
    installFailed,
  };
  return { checker: createUpdateChecker(deps), client, deps, results, popups, installFailed };
}

function popupRecord(progress: DownloadProgress | null) {
  let settle = () => {};
  const closed = new Promise<void>((resolve) => {
    settle = resolve;
  });
  const popup = {
    open: true,
    drawn: [progress],
    closed,
    show() {},
    progress: (info: DownloadProgress) => void popup.drawn.push(info),
    // Settles the same promise that the checker watches, so a close by the user and one by the
    // checker look alike. A second call changes nothing.
    close() {
      popup.open = false;
      settle();
      return closed;
    },
  };
  return popup;
}

/** From a check at the start to the hand-over. */
async function findUpdate(
  checker: ReturnType<typeof createUpdateChecker>,
  client: ReturnType<typeof macCopy>["client"],
): Promise<void> {
  checker.check("startup");
  await vi.waitFor(() => expect(client.checkForUpdates).toHaveBeenCalled());
  client.emit("update-available", OFFER);
  client.emit("update-downloaded", OFFER);
  // Verifying, the dialog and the hand-over all resolve in microtasks here, and those run before a
  // setImmediate callback, so the checker is through with them when this returns.
  await new Promise((resolve) => setImmediate(resolve));
}
