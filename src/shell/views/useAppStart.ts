import { useEffect } from "react";
import { isModalOpen } from "../../foundations/model/editing/keyboard";
import { desktopBridge, isDesktopApp } from "../../foundations/services/desktopBridge";
import { holdSecondClicks } from "../../foundations/services/doubleClicks";
import { tryPictures } from "../../foundations/services/pictureTrial";
import { setChoiceHandler } from "../../foundations/services/questions";
import { onLibraryNotice } from "../../library/services/libraryNotices";
import { flushUserLibrary, userLibrarySaveState } from "../../library/services/userLibrarySaving";
import { pageViewCache } from "../../project/commands/pageViewCache";
import { installFileDrop, latestOnlyRunner } from "../../project/commands/projectFiles";
import {
  loadStandardLogo,
  loadStandardSheetLayout,
  loadStandardTitleBlockSettings,
} from "../../sheets/services/standardSettings";
import { editorStore } from "../../store/editorStore";
import { setPageViewListener } from "../../store/services/delayedSaves";
import { loadTitleBlockList } from "../../titleblocks/services/titleBlockList";
import {
  installBrowserFileShortcuts,
  installEditShortcuts,
  installEscapeKey,
  runEditCommand,
} from "../commands/editShortcuts";
import {
  handleMenuAction,
  hasUnsavedWork,
  leaveStateForQuit,
  saveForQuit,
} from "../commands/menuCommands";
import { openDroppedFile, openRequestedPath } from "../commands/projectCommands";
import { offerRecoveryThenAutosave } from "../commands/recoveryCommands";
import { attachHelpHooks } from "../commands/showMe";
import { setShellState, shellState, showWhatsNew, useShell } from "../services/shellState";
import { refreshRecentProjects } from "../services/welcomeFacts";
import { choiceDialogHost } from "./dialogs/questionDialogs";

type Undo = () => void;
const nothing: Undo = () => {};

/**
 * Starts everything that lives as long as the window. The order counts: questions can be shown
 * before anything asks one, and open requests of the desktop wait for the question about unsaved
 * work. One effect, because the effects of several components would run children first.
 */
export function useAppStart(): void {
  useEffect(() => {
    const undo = startSteps.map((start) => start());
    return () => {
      for (const stop of undo.reverse()) stop();
    };
  }, []);
}

const startSteps: (() => Undo)[] = [
  holdSecondClicks,
  attachHelpHooks,
  offerNews,
  loadTitleBlocks,
  loadStandardSettings,
  showLibraryNotices,
  installEditShortcuts,
  answerQuestions,
  rememberCameras,
  acceptDroppedFiles,
  refreshRecentsOnFocus,
  offerRecoveryThenAutosave,
  installEscapeKey,
  layDownGraphicTool,
  publishPageHooks,
  takeOpenRequests,
  takeMenuActions,
  () => (isDesktopApp() ? nothing : installBrowserFileShortcuts()),
];

/** Runs an answer only while the window's frame is still there. */
function whileMounted<T>(answer: Promise<T> | undefined, use: (value: T) => void): Undo {
  let mounted = true;
  answer?.then(
    (value) => {
      if (mounted) use(value);
    },
    // Each of these services may be missing: the window works without them.
    () => {},
  );
  return () => {
    mounted = false;
  };
}

declare global {
  interface Window {
    /** Shows the news of a version as the menu does; without a version they close. */
    __lumoraShowWhatsNew?: (version?: string) => void;
  }
}

/** The host says once after each update that there may be news. */
function offerNews(): Undo {
  window.__lumoraShowWhatsNew = (version) => showWhatsNew(version);
  const stop = whileMounted(desktopBridge()?.whatsNewOnLaunch(), ({ show, version }) => {
    if (show) showWhatsNew(version, true);
  });
  return () => {
    stop();
    delete window.__lumoraShowWhatsNew;
  };
}

/** Without them the sheets still offer the built-in styles, and the first save reads them again. */
function loadTitleBlocks(): Undo {
  loadTitleBlockList().catch(() => {});
  return nothing;
}

function loadStandardSettings(): Undo {
  const loaded = Promise.all([
    loadStandardLogo().then((logo) => void tryPictures([logo])),
    loadStandardSheetLayout(),
    loadStandardTitleBlockSettings(),
  ]);
  return whileMounted(loaded, () => editorStore.getState().applyStandardLogoToFreshProject());
}

function answerQuestions(): Undo {
  setChoiceHandler(choiceDialogHost.ask);
  return () => setChoiceHandler(null);
}

function rememberCameras(): Undo {
  setPageViewListener(pageViewCache.remember);
  window.addEventListener("pagehide", pageViewCache.flushNow);
  return () => {
    setPageViewListener(null);
    window.removeEventListener("pagehide", pageViewCache.flushNow);
    pageViewCache.flushNow();
  };
}

function acceptDroppedFiles(): Undo {
  return installFileDrop(window, (files) => {
    const file = files[0];
    // An open dialog speaks of the project, and may take files itself.
    if (file && !isModalOpen()) void openDroppedFile(file);
  });
}

function refreshRecentsOnFocus(): Undo {
  const refresh = () => {
    if (!shellState().projectShown) void refreshRecentProjects();
  };
  window.addEventListener("focus", refresh);
  return () => window.removeEventListener("focus", refresh);
}

/** The box for a picture is drawn, and the next thing to do is to choose the file. */
function layDownGraphicTool(): Undo {
  return editorStore.subscribe(({ planBackgroundImageDraft: draft, tool, setTool }, before) => {
    const isNew = draft && !before.planBackgroundImageDraft;
    if (isNew && tool === "annGraphic") setTool("select");
  });
}

function publishPageHooks(): Undo {
  window.__ondrelIsDirty = hasUnsavedWork;
  window.__ondrelLeaveState = () => leaveStateForQuit(userLibrary);
  window.__ondrelSaveForQuit = saveForQuit;
  window.__ondrelEditCommand = runEditCommand;
  const confirmLeaving = (event: BeforeUnloadEvent) => {
    if (!isDesktopApp() && hasUnsavedWork()) event.preventDefault();
  };
  window.addEventListener("beforeunload", confirmLeaving);
  return () => {
    delete window.__ondrelIsDirty;
    delete window.__ondrelLeaveState;
    delete window.__ondrelSaveForQuit;
    delete window.__ondrelEditCommand;
    window.removeEventListener("beforeunload", confirmLeaving);
  };
}

const userLibrary = { flush: flushUserLibrary, saveState: userLibrarySaveState };

/** Warnings of the start have waited for this. */
function showLibraryNotices(): Undo {
  return onLibraryNotice((text) =>
    setShellState(({ libraryNotices }) => ({ libraryNotices: [...libraryNotices, text] })),
  );
}

/** Subscribing tells the host that the page listens, and the host hands over a path it kept. */
function takeOpenRequests(): Undo {
  const bridge = desktopBridge();
  if (!bridge) return nothing;
  const openLatest = latestOnlyRunner(openRequestedPath);
  let unsubscribe = nothing;
  const subscribeWhenReady = () => {
    if (!shellState().autosaveStarted) return;
    stopWaiting();
    unsubscribe = bridge.onOpenFileRequest(openLatest);
  };
  const stopWaiting = useShell.subscribe(subscribeWhenReady);
  subscribeWhenReady();
  return () => {
    stopWaiting();
    unsubscribe();
  };
}

function takeMenuActions(): Undo {
  return desktopBridge()?.onMenuAction(handleMenuAction) ?? nothing;
}
