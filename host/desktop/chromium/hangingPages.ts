import type { DesktopDialogs } from "../desktopShell";
import type { ChromiumWindow } from "./chromiumWindow";

const LOOK_EVERY_MS = 5000;
/** The longest honest work of a page, such as reading a large plan, is shorter. */
const HANGS_AFTER_MS = 15_000;
const SECOND_CHANCE_MS = 3000;

/**
 * A page that hangs can't even be closed: the browser asks it first, and waits. So the host looks
 * whether it answers, and lets the user decide.
 */
export function watchForHanging(window: ChromiumWindow, dialogs: DesktopDialogs): void {
  let isLooking = false;
  const timer = setInterval(async () => {
    if (isLooking || !window.page.isLive()) return;
    isLooking = true;
    try {
      const answers =
        (await window.page.answersWithin(HANGS_AFTER_MS)) ||
        // After the machine has slept, the time is up before the page had any.
        (await window.page.answersWithin(SECOND_CHANCE_MS));
      if (!answers && !window.isGone()) await askAboutHanging(window, dialogs);
    } catch {
      // The page has gone meanwhile.
    } finally {
      isLooking = false;
    }
  }, LOOK_EVERY_MS);
  timer.unref();
  window.onClosed(() => clearInterval(timer));
}

async function askAboutHanging(window: ChromiumWindow, dialogs: DesktopDialogs): Promise<void> {
  const choice = await dialogs.message(null, {
    message: "Lumora is not answering.",
    detail:
      "You can wait, or close the window. Work that was not saved will be offered back at the next start.",
    buttons: ["Wait", "Close Window"],
    defaultId: 0,
    cancelId: 0,
  });
  if (choice === 1) window.destroy();
}
