// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { createScriptedShell } from "../desktop/scripted/scriptedShell";
import { createHostState } from "../hostState";
import { checkingPopupHtml, downloadProgressScript, openCheckingPopup } from "./checkingPopup";

// The steps run one after another on a single page, so each one must also undo what the step
// before it left behind. The null after "43" passes only if the old text, fill width and
// aria-valuenow are all removed.
test("the page follows a download to whatever it is told", () => {
  document.write(checkingPopupHtml(null));
  expect(shown()).toEqual({ checking: true, download: false, percent: "", value: null, width: "" });
  // A value of null stands for a bar without a number. Halves round up, so 42.5 gives "43"; the
  // string "64" and infinity count as unknown; -4 and 140 are held to 0 and 100.
  const steps: [object, string | null][] = [
    [{ percent: 64.2, transferred: 7 }, "64"],
    [{ percent: 42.5 }, "43"],
    [{ transferred: 7 }, null],
    [{ percent: "64" }, null],
    [{ percent: Number.POSITIVE_INFINITY }, null],
    [{ percent: -4 }, "0"],
    [{ percent: 140 }, "100"],
  ];
  for (const [info, value] of steps) {
    // biome-ignore lint/security/noGlobalEval: runs the script as the popup's page does
    globalThis.eval(downloadProgressScript(info));
    const text = value === null ? "" : `${value}%`;
    expect(shown()).toEqual({ checking: false, download: true, percent: text, value, width: text });
  }
});

test("a popup opened during a download starts with its bar", () => {
  document.documentElement.innerHTML = checkingPopupHtml({ percent: 42.2 });
  expect(shown()).toMatchObject({ checking: false, download: true, value: "42", width: "42%" });
});

test("progress before the page has loaded is drawn once, and none after the close", async () => {
  const drawn: unknown[] = [];
  const shell = createScriptedShell({
    // The fake getElementById records the id and returns undefined, so the script stops at its
    // first lookup, "download". Each drawing therefore adds exactly one entry.
    pageCode: (page) => {
      page.globals.document = { getElementById: (id: string) => void drawn.push(id) };
    },
  });
  const popup = openCheckingPopup({ shell, state: createHostState() }, null);
  const [window] = shell.windows;
  expect(window).toMatchObject({ visible: true, title: "Checking for updates…" });
  // Until the load ends, only the latest progress is kept: percent 2 replaces percent 1, and one
  // drawing follows.
  popup.progress({ percent: 1 });
  popup.progress({ percent: 2 });
  expect(drawn).toEqual([]);
  await nextTurn();
  expect(drawn).toEqual(["download"]);
  expect(window?.title).toBe("Downloading update…");
  await popup.close();
  // Closing marks the popup as dismissed, which makes both calls return without touching the
  // window.
  popup.progress({ percent: 3 });
  popup.show();
  await nextTurn();
  expect(drawn).toEqual(["download"]);
});

test("the popup keeps the main window from input only while there is one", () => {
  const shell = createScriptedShell();
  const state = createHostState();
  const parent = shell.openWindow({ title: "", width: 1, height: 1, background: "#000000" });
  state.mainWindow = parent;
  openCheckingPopup({ shell, state }, null);
  expect(shell.windows.at(-1)?.options).toMatchObject({ parent, modal: true });
  // The test leaves state.mainWindow set to the destroyed window, so the second popup must find
  // out for itself that its parent is gone.
  parent.destroy();
  openCheckingPopup({ shell, state }, null);
  expect(shell.windows.at(-1)?.options.modal).toBeUndefined();
});

function shown() {
  const part = (id: string) => {
    const element = document.getElementById(id);
    if (!element) throw new Error(`The page has no ${id}.`);
    return element;
  };
  return {
    checking: !part("checking").hidden,
    download: !part("download").hidden,
    percent: part("percent").textContent,
    value: part("bar").getAttribute("aria-valuenow"),
    width: part("fill").style.width,
  };
}

/**
 * A timer fires only after the promise callbacks that are already due, which gives the scripted
 * load time to finish.
 */
function nextTurn(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}
