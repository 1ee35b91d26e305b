/*
 * Drives closes, quits and update restarts of the main window against a scripted desktop, and
 * checks what becomes of the window, the program and the recovery copy. The first two groups run a
 * started host whose page answers through global functions; the last one attaches the close guard
 * to a bare window and records removals of the copy itself. An answer pushed before the question
 * is taken when the dialog appears, while a test without one leaves the dialog open to inspect or
 * answer later. Since leaving runs asynchronously, tests let it settle between steps that depend
 * on each other.
 */
import { describe, expect, test, vi } from "vitest";
import type { LeaveState } from "../../src/foundations/model/files/bridgeContract";
import { createScriptedShell, type DialogAnswer } from "../desktop/scripted/scriptedShell";
import { settled, startedHost } from "../desktop/scripted/startedHost";
import { createHostState } from "../hostState";
import { attachCloseGuard, leaveForUpdate, resumeAfterFailedInstall } from "./closeGuard";

/** A running program whose page has answered the offer of the recovery copy and works on. */
async function working(state: LeaveState, saves = true) {
  const host = await startedHost({
    platform: "darwin",
    pageCode: ({ globals }) => {
      globals.__ondrelLeaveState = async () => state;
      globals.__ondrelSaveForQuit = async () => saves;
    },
  });
  const work = { content: "{}", projectPath: null, projectName: "Hall" };
  // Without a copy on the disk, the checks that it was removed would prove nothing. A host starts
  // with recoveryUnanswered set, which would keep the copy on any way out, so the removal cases
  // also rely on that being over by now.
  await host.main().page.ask("ondrel:writeRecovery", work);
  return host;
}

const clean: LeaveState = { dirty: false, library: "saved" };
const dirty: LeaveState = { dirty: true, library: "saved" };
const failing: LeaveState = { dirty: false, library: "failing" };
const pending: LeaveState = { dirty: false, library: "pending" };

describe("leaving", () => {
  // The columns are the case name, what the page reports, the user's answer, whether saving
  // succeeds, and the outcome. An undefined answer means that no question may appear, whereas null
  // is a question dismissed without a button. Answer 7 lies outside the two buttons of the library
  // question, so leavePromptChoice falls back to "cancel".
  test.each<[string, LeaveState, DialogAnswer | undefined, boolean, "leaves" | "stays"]>([
    ["nothing to save", clean, undefined, true, "leaves"],
    ["Save", dirty, "Save", true, "leaves"],
    ["Save that fails", dirty, "Save", false, "stays"],
    ["Don't Save", dirty, "Don't Save", true, "leaves"],
    ["Cancel", dirty, "Cancel", true, "stays"],
    ["a dismissed question", dirty, null, true, "stays"],
    ["an answer that no button has", failing, 7, true, "stays"],
    ["a library that cannot be saved: Cancel", failing, "Cancel", true, "stays"],
  ])("with %s", async (_, state, answer, saves, outcome) => {
    for (const reason of ["quit", "close"]) {
      const { shell, main, recovery } = await working(state, saves);
      if (answer !== undefined) shell.answers.push(answer);
      if (reason === "quit") shell.life.quit();
      else main().close();
      const copyStays = await recovery.exists();

      expect(shell.shownDialogs).toHaveLength(answer === undefined ? 0 : 1);
      expect(main().isGone()).toBe(outcome === "leaves");
      // A confirmed close takes only the window; the program ends just for the quit.
      expect(shell.ended).toBe(outcome === "leaves" && reason === "quit");
      expect(copyStays).toBe(outcome === "stays");
    }
  });

  test("says what a library still writes, and names the way out after what was asked", async () => {
    const closing = await working(pending);
    closing.main().close();
    await settled();
    // No answer was queued, so the question is still open here. With nothing dirty, the library
    // alone decides the message, and the reason "close" gives "Close Anyway" instead of "Quit
    // Anyway".
    expect(closing.shell.openDialog()?.options).toMatchObject({
      message: "Your User Library is still being saved.",
      buttons: ["Cancel", "Close Anyway"],
    });
    const quitting = await working({ dirty: true, library: "failing" });
    quitting.shell.life.quit();
    await settled();
    expect(quitting.shell.openDialog()?.options).toMatchObject({
      detail: expect.stringMatching(
        /if you don't save them\.\n\nYour User Library changes could not/,
      ),
    });
  });

  test("a quit while the question of a close is open ends the program", async () => {
    const { shell, main } = await working(dirty);
    main().close();
    await settled();
    // The second close is held but asks nothing new, because the state is already askingToClose.
    // The quit then moves it to askingToQuit, which guardClose reads after the answer, so one
    // "Don't Save" ends the whole program.
    main().close();
    shell.life.quit();
    await settled();
    expect(shell.shownDialogs).toHaveLength(1);
    shell.openDialog()?.answer("Don't Save");
    await vi.waitFor(() => expect(shell.ended).toBe(true));
  });

  test("a cancelled quit does not turn the next close into one", async () => {
    const { shell, main } = await working(dirty);
    // "Cancel" answers the quit and "Don't Save" the close. The guard must put leaving back to
    // "no" after the first, or the close would still count as a quit and end the program.
    shell.answers.push("Cancel", "Don't Save");
    shell.life.quit();
    await settled();
    main().close();
    await settled();
    expect(main().isGone()).toBe(true);
    expect(shell.ended).toBe(false);
  });

  test("an autosave of the closing page does not bring discarded work back", async () => {
    const { shell, main, recovery } = await working(dirty);
    const { page } = main();
    // Sends the write once the window has closed, when the state is already "quitting" and the
    // copy is due for removal.
    main().onClosed(() => page.tell("ondrel:writeRecoveryNow", { content: "{}" }));
    shell.answers.push("Don't Save");
    shell.life.quit();
    expect(await recovery.exists()).toBe(false);
  });
});

describe("the recovery copy stays", () => {
  // The host's page never answers an offer here, so recoveryUnanswered stays true and even a
  // chosen discard keeps the copy. The clean state raises no question, so its queued answer goes
  // unused.
  test.each([
    [clean, "Close Anyway"],
    [failing, "Close Anyway"],
    // The copy could not be read, and the user has drawn something else since.
    [dirty, "Don't Save"],
  ] as const)("when the page closes before it has offered the copy: %j", async (state, answer) => {
    const { shell, main, recovery } = await startedHost();
    recovery.write();
    main().page.globals.__ondrelLeaveState = () => state;
    shell.answers.push(answer);
    main().close();
    expect(await recovery.exists()).toBe(true);
    expect(main().isGone()).toBe(true);
  });

  test("while the offer is open, until the user has answered it", async () => {
    const { shell, main, recovery } = await startedHost({ platform: "darwin" });
    recovery.write();
    // Reading the copy only makes the offer; the user's answer comes with clearRecovery below, in
    // the page of the reopened window.
    await main().page.ask("ondrel:readRecovery");
    main().close();
    expect(await recovery.exists()).toBe(true);

    shell.clickDockIcon();
    await settled();
    await main().page.ask("ondrel:clearRecovery");
    expect(await recovery.exists()).toBe(false);
  });

  test("when a fault has taken the page's view, and with it all that could be asked", async () => {
    const { main, recovery } = await working(dirty);
    // With both functions gone the page's answer is null, which counts as a failure to answer and
    // not as clean: the window closes unasked and the copy is kept.
    main().page.globals = {};
    main().close();
    expect(await recovery.exists()).toBe(true);
    expect(main().isGone()).toBe(true);
  });

  // The page can go away at any moment of closing: while it is asked, under the open question,
  // and while it saves.
  test.each([
    ["asked", "leaves"],
    ["under the question", "stays"],
    ["saving", "stays"],
  ])("when the page dies while %s", async (moment, outcome) => {
    const { shell, main, recovery } = await working(dirty);
    const { page } = main();
    // A promise that never settles holds the guard at the chosen step until the page dies.
    const never = () => new Promise(() => {});
    if (moment === "asked") page.globals.__ondrelLeaveState = never;
    if (moment === "saving") page.globals.__ondrelSaveForQuit = never;
    shell.life.quit();
    await settled();
    if (moment === "saving") shell.openDialog()?.answer("Save");
    await settled();
    page.die("crashed");
    await settled();
    // Matters only for the page that died under the question, whose dialog is still open. Its
    // "Save" must not save the page that replaced the lost one, so the program stays.
    shell.openDialog()?.answer("Save");
    expect(await recovery.exists()).toBe(true);
    expect(shell.ended).toBe(outcome === "leaves");
  });
});

describe("restarting into a downloaded version", () => {
  function openProgram(answer: DialogAnswer) {
    const shell = createScriptedShell({ platform: "win32" });
    // With the offer already answered, leaving for an update may remove the copy, which the calls
    // list then shows.
    const state = { ...createHostState(), recoveryUnanswered: false };
    const window = shell.openWindow({ title: "", width: 1, height: 1, background: "#000000" });
    state.mainWindow = window;
    const calls: string[] = [];
    const parts = {
      shell,
      state,
      removeRecoveryCopy: async () => void calls.push("removed"),
    };
    attachCloseGuard(window, parts);
    // Only the older dirty check exists on this page, so the guard falls back to it. The missing
    // library value reads as "saved", which leads to the question with Save, Don't Save and
    // Cancel.
    window.page.globals.__ondrelIsDirty = () => true;
    shell.answers.push(answer);
    return { shell, state, window, parts, calls };
  }

  test("is given up on Cancel, and a later close asks again", async () => {
    const { shell, window, parts, calls } = openProgram("Cancel");
    expect(await leaveForUpdate(parts)).toBe(false);
    expect(calls).toEqual([]);
    window.close();
    await settled();
    expect(shell.openDialog()).not.toBeNull();
    // Refused without a second question, because the one from the close is still open.
    expect(await leaveForUpdate(parts)).toBe(false);
  });

  test("removes the copy before the install, and asks again when the install failed", async () => {
    const { shell, window, parts, calls } = openProgram("Don't Save");
    expect(await leaveForUpdate(parts)).toBe(true);
    expect(calls).toEqual(["removed"]);
    // Until this call the state is "quitting", and a close would pass without a question.
    resumeAfterFailedInstall(parts);
    window.close();
    await settled();
    expect(shell.openDialog()).not.toBeNull();
  });
});
