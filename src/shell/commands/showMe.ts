import { isModalOpen } from "../../foundations/model/editing/keyboard";
import type { ShowMeRequest } from "../../foundations/model/files/bridgeContract";
import type { ViewKind } from "../../foundations/model/scene";
import { desktopBridge } from "../../foundations/services/desktopBridge";
import { nextFrames } from "../../foundations/services/frames";
import { revealShowMeTarget } from "../../foundations/services/showMeReveals";
import { leaveUnsavedEditors } from "../../foundations/services/unsavedEditors";
import { editorStore } from "../../store/editorStore";
import { notShowingText } from "../model/guide/firstSteps";
import { showMeViewModes } from "../model/guide/help_content";
import {
  installSpotlightDismissal,
  isShowingOnScreen,
  scrollTargetIntoView,
  startSpotlight,
  takeEvent,
} from "./spotlight";

declare global {
  interface Window {
    /** Does what a "Show me" button of the guide does. */
    __lumoraShowHelp?: (request: ShowMeRequest) => Promise<void>;
  }
}

/** Ties the window to the guide: "Show me" from there, and every "?" from here. */
export function attachHelpHooks(): () => void {
  // First: the press that takes a spotlight away must open no guide.
  const stopDismissal = installSpotlightDismissal();
  window.addEventListener("click", onHelpLinkClick, true);
  const unsubscribe = desktopBridge()?.onHelpShow((request) => void showMe(request));
  window.__lumoraShowHelp = showMe;
  return () => {
    window.removeEventListener("click", onHelpLinkClick, true);
    stopDismissal();
    unsubscribe?.();
    delete window.__lumoraShowHelp;
  };
}

// ── Show me ──────────────────────────────────────────────────────────────────

const LONGEST_LABEL = 80;

/** Brings up the screen that holds a control, and rings the control. Says why when it can't. */
export async function showMe(request: Partial<ShowMeRequest>): Promise<void> {
  const { mode = "-", target = "", label = "" } = request;
  if (!target) return;
  const isWelcomeScreen = document.getElementById("homeEmpty") !== null;
  if (mode === "home" && !isWelcomeScreen) {
    showHelpToast("That is on the welcome screen. It shows before a project is open.");
    return;
  }
  if (isViewMode(mode)) {
    if (isWelcomeScreen) {
      showHelpToast("Open a project first, then press Show me again.");
      return;
    }
    if (!(await leaveUnsavedEditors())) return;
    showOnlyView(mode);
    await nextFrames(2);
  }
  revealShowMeTarget(target);
  // Also for a dialog that has just closed itself.
  await nextFrames(2);

  const element = document.getElementById(target);
  if (isModalOpen() && !element?.closest('[aria-modal="true"]')) {
    showHelpToast("Close the open dialog first, then press Show me again.");
    return;
  }
  if (element) {
    scrollTargetIntoView(element);
    await nextFrames(1);
  }
  if (element && isShowingOnScreen(element)) startSpotlight(element, label.slice(0, LONGEST_LABEL));
  else showHelpToast(notShowingText(target));
}

function isViewMode(mode: string): mode is ViewKind {
  return (showMeViewModes as readonly string[]).includes(mode);
}

/** Controls have their ids in the first pane only. */
function showOnlyView(kind: ViewKind): void {
  const { scene, setLayout, focusPane, setPaneView } = editorStore.getState();
  if (scene.view.layout !== "single") setLayout("single");
  focusPane(0);
  setPaneView(0, kind);
}

const TOAST_ID = "vdr-help-toast";
const TOAST_MS = 4000;
let toastTimer: ReturnType<typeof setTimeout> | undefined;

function showHelpToast(message: string): void {
  const toast = document.getElementById(TOAST_ID) ?? makeToast();
  toast.textContent = message;
  toast.classList.add("is-on");
  clearTimeout(toastTimer);
  toastTimer = setTimeout(() => toast.classList.remove("is-on"), TOAST_MS);
}

function makeToast(): HTMLElement {
  const toast = document.createElement("div");
  toast.id = TOAST_ID;
  toast.className = TOAST_ID;
  toast.role = "status";
  document.body.append(toast);
  return toast;
}

// ── Into the guide ───────────────────────────────────────────────────────────

/** Opens the guide for whatever carries a topic, "page" or "page#anchor". */
function onHelpLinkClick(event: MouseEvent): void {
  const link = (event.target as Element).closest<HTMLElement>("[data-help]");
  const topic = link?.dataset.help;
  if (!topic) return;
  takeEvent(event);
  const [page = "", ...anchor] = topic.split("#");
  openHelpTopic(page, anchor.join("#"));
}

/** The host keeps one window for the guide; a plain browser reuses one tab for it. */
export function openHelpTopic(page: string, anchor = ""): void {
  const bridge = desktopBridge();
  if (bridge) {
    bridge.openHelp(page, anchor);
    return;
  }
  const fragment = anchor ? `${page}/${anchor}` : page;
  const address = new URL(`help/help.html${fragment && `#${fragment}`}`, document.baseURI);
  window.open(address, "lumora-help");
}
