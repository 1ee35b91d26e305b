import type { DesktopShell, DesktopWindow, PageEndReason } from "../desktop/desktopShell";
import { type HostState, hasChosenToLeave } from "../hostState";

const STOPPED = "The drawing page stopped.";
const STOPPED_DETAIL = "Quit Lumora and open it again. Your unsaved work will be offered back.";

const DEATHS: ReadonlySet<PageEndReason> = new Set([
  "crashed",
  "oom",
  "abnormal-exit",
  "launch-failed",
  "integrity-failure",
  // What a system does that runs out of memory
  "killed",
]);

export interface PageDeathParts {
  shell: DesktopShell;
  state: HostState;
  /** The address of the client's page, for a page that died before it had one */
  clientAddress: string;
}

/** A first death may be an accident; a page that dies again would go on dying. */
function pageDeathAction(
  details: { reason: PageEndReason } | undefined,
  reloaded: boolean,
): "ignore" | "reload" | "tell-user" {
  if (!details || !DEATHS.has(details.reason)) return "ignore";
  return reloaded ? "tell-user" : "reload";
}

/** Reloads a page whose process died, once for each window, and then shows the stopped page. */
export function attachPageDeathGuard(window: DesktopWindow, parts: PageDeathParts): void {
  let reloaded = false;
  window.page.onProcessEnd((details) => {
    if (window.isGone() || hasChosenToLeave(parts.state)) return;
    const action = pageDeathAction(details, reloaded);
    if (action === "reload") {
      reloaded = true;
      void reloadDrawingPage(window, parts);
    } else if (action === "tell-user" && !parts.state.pageStopped) {
      void showDrawingPageStopped(window, parts);
    }
  });
}

/** The page starts afresh and offers the recovery copy back. */
async function reloadDrawingPage(window: DesktopWindow, parts: PageDeathParts): Promise<void> {
  const hadKeyboard = parts.shell.focusedWindow() === window;
  try {
    await window.page.load(window.page.address() || parts.clientAddress);
    // The keyboard went down with the old page: the window is in front, but the new one hears no key.
    if (hadKeyboard) window.focus();
  } catch {
    if (!parts.state.pageStopped) await showDrawingPageStopped(window, parts);
  }
}

async function showDrawingPageStopped(
  window: DesktopWindow,
  { shell, state }: PageDeathParts,
): Promise<void> {
  if (!window.isGone()) {
    state.pageStopped = true;
    window.setBackground("#ffffff");
    await window.page.load(stoppedPageAddress()).catch(() => {});
  }
  await shell.dialogs
    .message(window.isGone() ? null : window, {
      message: STOPPED,
      detail: STOPPED_DETAIL,
      buttons: ["OK"],
      defaultId: 0,
      cancelId: 0,
    })
    .catch(() => {});
}

function stoppedPageAddress(): string {
  const html = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>Lumora</title>
<style>
  html { box-sizing: border-box; height: 100%; }
  body { margin: 0; height: 100%; display: grid; place-content: center; text-align: center;
    font: 15px/1.5 system-ui, sans-serif; color: #1c1f26; background: #fff; }
  h1 { margin: 0 0 8px; font-size: 22px; }
  p { margin: 0; }
</style>
<h1>${STOPPED}</h1>
<p>${STOPPED_DETAIL}</p>
</html>`;
  return `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;
}
