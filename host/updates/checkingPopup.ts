import type { DesktopShell, DesktopWindow } from "../desktop/desktopShell";
import type { HostState } from "../hostState";

/** How far a download has come. Only the percent is shown. */
export interface DownloadProgress {
  percent?: unknown;
}

export interface CheckingPopup {
  /** Settles when the popup has closed, whoever closed it. */
  readonly closed: Promise<void>;
  /** Brings it to the front again. */
  show(): void;
  progress(info: DownloadProgress): void;
  close(): Promise<void>;
}

const CHECKING_FOR_UPDATES_MESSAGE = "Checking for updates…";
const DOWNLOADING_UPDATE_MESSAGE = "Downloading update…";
const CHECKING_POPUP_LIGHT = "#ffffff";
const CHECKING_POPUP_DARK = "#2b2b2b";

/**
 * Opens the small window that shows a check at work, already with the bar of a download that is
 * under way. Whatever goes wrong in it later is left alone: the check's result comes as a dialog.
 */
export function openCheckingPopup(
  { shell, state }: { shell: DesktopShell; state: HostState },
  progress: DownloadProgress | null,
): CheckingPopup {
  const parent = state.mainWindow?.isGone() === false ? state.mainWindow : undefined;
  const window = shell.openWindow({
    title: progress ? DOWNLOADING_UPDATE_MESSAGE : CHECKING_FOR_UPDATES_MESSAGE,
    width: 360,
    height: 112,
    sizeIsContent: true,
    background: shell.usesDarkColors() ? CHECKING_POPUP_DARK : CHECKING_POPUP_LIGHT,
    visible: false,
    resizable: false,
    // Shared with the drawing, the storage could hold this page up during the download.
    partition: "krn-update-check",
    // macOS would give a modal window no button to close it.
    ...(parent ? { parent, modal: shell.platform !== "darwin" } : {}),
  });
  try {
    return followPopup(window, progress);
  } catch (error) {
    window.destroy();
    throw error;
  }
}

function followPopup(window: DesktopWindow, progress: DownloadProgress | null): CheckingPopup {
  let dismissed = false;
  let loaded = false;
  /** The latest progress that came before the page could show it */
  let waiting: DownloadProgress | null = null;

  const closed = new Promise<void>((resolve) => {
    window.onClosed(() => {
      dismissed = true;
      resolve();
    });
  });
  const reveal = () => {
    if (dismissed || window.isGone()) return;
    try {
      window.center();
      // First, because Windows would show a raised window without keeping its parent waiting.
      window.show();
      window.raise();
      window.focus();
    } catch {
      // A popup out of sight is no reason to end the check.
    }
  };
  const draw = (info: DownloadProgress) => {
    window.setTitle(DOWNLOADING_UPDATE_MESSAGE);
    window.page.evaluate(downloadProgressScript(info)).catch(() => {});
  };

  // At once, and again when the page is there: a busy download can hold the load up for long.
  reveal();
  setImmediate(reveal);
  window.onReadyToShow(reveal);
  window.page
    .load(`data:text/html;charset=utf-8,${encodeURIComponent(checkingPopupHtml(progress))}`)
    .then(() => {
      loaded = true;
      if (waiting && !dismissed) draw(waiting);
    })
    .catch(() => {})
    .then(reveal);

  return {
    closed,
    show: reveal,
    progress(info) {
      if (dismissed || window.isGone()) return;
      if (loaded) draw(info);
      else waiting = info;
    },
    close() {
      dismissed = true;
      if (!window.isGone()) window.close();
      return closed;
    },
  };
}

/** The whole percent, or null for a download whose size is not known. */
function downloadProgressPercent(info: DownloadProgress | null): number | null {
  const percent = info?.percent;
  if (typeof percent !== "number" || !Number.isFinite(percent)) return null;
  return Math.min(100, Math.max(0, Math.round(percent)));
}

/** The popup's page. It is complete in itself and loads nothing. */
export function checkingPopupHtml(progress: DownloadProgress | null): string {
  const percent = downloadProgressPercent(progress);
  const title = progress ? DOWNLOADING_UPDATE_MESSAGE : CHECKING_FOR_UPDATES_MESSAGE;
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<title>${title}</title>
<style>${STYLES}</style>
</head>
<body>
<div id="checking" role="status" aria-live="polite" aria-busy="true"${progress ? " hidden" : ""}>
  <span class="spinner"></span>${CHECKING_FOR_UPDATES_MESSAGE}
</div>
<div id="download"${progress ? "" : " hidden"}>
  <div class="head">
    <span>${DOWNLOADING_UPDATE_MESSAGE}</span>
    <span id="percent">${percent === null ? "" : `${percent}%`}</span>
  </div>
  <div id="bar" role="progressbar" aria-label="${DOWNLOADING_UPDATE_MESSAGE}" aria-valuemin="0" aria-valuemax="100"${
    percent === null ? ' class="unknown"' : ` aria-valuenow="${percent}"`
  }>
    <div id="fill"${percent === null ? "" : ` style="width: ${percent}%"`}></div>
  </div>
</div>
</body>
</html>`;
}

/**
 * Moves the page to a download's progress. Of the record, which comes from the update client, only
 * a whole number enters the script.
 */
export function downloadProgressScript(info: DownloadProgress): string {
  return `(() => {
    const percent = ${downloadProgressPercent(info)};
    const part = (id) => document.getElementById(id);
    if (!part("download")) return;
    part("checking").hidden = true;
    part("download").hidden = false;
    document.title = ${JSON.stringify(DOWNLOADING_UPDATE_MESSAGE)};
    part("bar").classList.toggle("unknown", percent === null);
    if (percent === null) part("bar").removeAttribute("aria-valuenow");
    else part("bar").setAttribute("aria-valuenow", percent);
    part("fill").style.width = percent === null ? "" : percent + "%";
    part("percent").textContent = percent === null ? "" : percent + "%";
  })()`;
}

const STYLES = `
:root { color-scheme: light dark; --text: #1e2942; --track: #e5e7eb; --accent: #2563eb; }
body {
  box-sizing: border-box; height: 100vh; margin: 0; padding: 0 28px;
  display: flex; align-items: center; justify-content: center;
  background: ${CHECKING_POPUP_LIGHT}; color: var(--text);
  font: 600 13px/20px -apple-system, BlinkMacSystemFont, "Segoe UI", "Liberation Sans", Arial, sans-serif;
  user-select: none; cursor: default;
}
[hidden] { display: none !important; }
#checking { display: flex; align-items: center; gap: 12px; }
.spinner {
  box-sizing: border-box; width: 20px; height: 20px; border-radius: 50%;
  border: 2px solid var(--track); border-top-color: var(--accent);
  animation: turn 0.8s linear infinite;
}
#download { width: 100%; }
.head { display: flex; justify-content: space-between; margin-bottom: 8px; }
#percent { font-variant-numeric: tabular-nums; }
#bar { height: 8px; border-radius: 4px; overflow: hidden; background: var(--track); }
#fill { height: 100%; border-radius: 4px; background: var(--accent); }
.unknown #fill { width: 40%; animation: slide 1.1s ease-in-out infinite alternate; }
@keyframes turn { to { transform: rotate(1turn); } }
@keyframes slide { to { transform: translateX(150%); } }
@media (prefers-color-scheme: dark) {
  :root { --text: #f1f3f7; --track: #4a4d55; --accent: #5b8def; }
  body { background: ${CHECKING_POPUP_DARK}; }
}
@media (prefers-reduced-motion: reduce) {
  .spinner { animation-duration: 2.4s; }
  .unknown #fill { width: 100%; opacity: 0.45; animation: none; }
}
`;
