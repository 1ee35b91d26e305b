/*
 * Starts the host on a scripted desktop and checks which launches lead to a window, a dialog, a
 * project or an end. A scripted shell stands in for the operating system: a test hands it files,
 * launches and answers, then reads its windows, dialogs and page messages. Work that the host
 * leaves running has to finish before a check, hence the calls of settled in between.
 */
import path from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";
import { createScriptedShell } from "../desktop/scripted/scriptedShell";
import { settled, startedHost } from "../desktop/scripted/startedHost";
import { projectFileFromArgv } from "./openRequests";
import { startHost } from "./startHost";

// The last project wins, so First.lumo gives way to Second.lumo, whose trailing space goes. A
// relative path counts from the working folder: ..\Jobs\Old.KRN from C:\Users\me is
// C:\Users\Jobs\Old.KRN. Flags are passed over even when they end in .lumo, and so is an entry
// that is no string. An argv that is no array gives null.
test.each([
  [["C:\\Lumora\\Lumora.exe", "C:\\Jobs\\Hall.lumo"], "C:\\Jobs\\Hall.lumo"],
  [["--flag", "--file=x.lumo", "..\\Jobs\\Old.KRN"], "C:\\Users\\Jobs\\Old.KRN"],
  [["First.lumo", "Second.lumo "], "C:\\Users\\me\\Second.lumo"],
  [[".", "-psn_0_1", "Plan.pdf", 5], null],
  ["Hall.lumo", null],
])("the command line %j opens %s", (argv, project) => {
  expect(projectFileFromArgv(argv, "C:\\Users\\me", path.win32)).toBe(project);
});

test("a second copy quits without a window or a trace", async () => {
  // With a desktop that is not ready, the awaited start can return only if the lock is refused
  // before whenReady.
  const shell = createScriptedShell({ onlyCopy: false, ready: false });
  await startHost(shell, { clientFolder: "/missing", developmentServer: null });
  await settled();
  expect(shell.ended).toBe(true);
  expect(shell.windows).toEqual([]);
});

test("a start that fails says why and ends, so that the next one can try again", async () => {
  const shell = createScriptedShell();
  const denied = "EACCES: permission denied, mkdir '/home/me/Lumora'";
  shell.life.takeSingleInstanceLock = () => Promise.reject(new Error(denied));
  shell.becomeReady();
  // Not awaited: the start ends only after its dialog is answered, which happens further down.
  void startHost(shell, { clientFolder: "/missing", developmentServer: null });
  await settled();
  expect(shell.openDialog()?.options).toMatchObject({ detail: denied });
  shell.openDialog()?.answer("OK");
  await settled();
  expect(shell.ended).toBe(true);
});

test("projects opened before the page listens: it gets the newest, once", async () => {
  const { shell, main } = await startedHost({ argv: ["/jobs/First.lumo"], platform: "darwin" });
  const { page } = main();
  // Takes the place of First.lumo in the queue, while Notes.txt is dropped for its ending.
  shell.handOverFile("/jobs/Second.lumo");
  shell.handOverFile("/jobs/Notes.txt");
  expect(page.received).toEqual([]);
  page.tell("ondrel:openFileReady");
  expect(page.received).toEqual([["ondrel:openFile", "/jobs/Second.lumo"]]);

  // A loading page does not listen; it announces itself again.
  await page.load(page.address());
  // The reload has ended the page's readiness, so this project waits and the count stays at one.
  shell.handOverFile("/jobs/Third.lumo");
  expect(page.received).toHaveLength(1);
  page.tell("ondrel:openFileReady");
  expect(page.received[1]).toEqual(["ondrel:openFile", "/jobs/Third.lumo"]);

  // Without a window, macOS opens one for the project.
  main().close();
  await settled();
  shell.handOverFile("/jobs/Fourth.lumo");
  main().page.tell("ondrel:openFileReady");
  expect(main().page.received).toEqual([["ondrel:openFile", "/jobs/Fourth.lumo"]]);
});

test("a second launch brings the window forward, and offers to quit for another build", async () => {
  const { shell, main, folder } = await startedHost();
  const build = (shell.lockData as { build: string }).build;
  expect(build).toMatch(/^[0-9a-f]{16}$/);
  main().state = "minimized";
  // The same build as the running one: the window is restored and nothing is asked.
  shell.launchAgain({ data: { build } });
  expect(main().state).toBe("normal");
  expect(shell.openDialog()).toBeNull();

  shell.launchAgain({ argv: ["Hall.lumo"], workingFolder: folder, data: { build: "other" } });
  // Comes while the first offer is still open and must not add a second one.
  shell.launchAgain({ data: { build: "other" } });
  expect(shell.shownDialogs).toHaveLength(1);
  main().page.tell("ondrel:openFileReady");
  expect(main().page.received).toEqual([["ondrel:openFile", path.join(folder, "Hall.lumo")]]);
  shell.openDialog()?.answer("Quit Lumora");
  await settled();
  expect(shell.ended).toBe(true);
});

test("a development copy takes no lock and trusts the development server's pages", async () => {
  const folder = temporaryFolder();
  // A refused lock would end an ordinary start. Here it is not even requested.
  const shell = createScriptedShell({ folder, onlyCopy: false });
  const developmentServer = "http://127.0.0.1:5273";
  await startHost(shell, { clientFolder: folder, developmentServer });
  const [window] = shell.windows;
  expect(window?.page.loads).toEqual([developmentServer]);
  expect(await window?.page.ask("ondrel:appInfo")).toMatchObject({ version: "1.0.0" });
  // Another port is another origin, although the machine is the same.
  expect(await window?.page.navigate("http://127.0.0.1:8080/")).toBe(false);
});
