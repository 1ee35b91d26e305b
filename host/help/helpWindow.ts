import { recordOf } from "../../src/foundations/model/files/unknownValues";
import { type RequestRegistry, textOrEmpty } from "../bridge/requestRegistry";
import type {
  DesktopPlatform,
  DesktopShell,
  DesktopWindow,
  PageSender,
} from "../desktop/desktopShell";
import type { HostState } from "../hostState";
import { macMainWindowChrome, showMainWindow } from "../windows/mainWindow";
import { pageAt } from "../windows/pageAddresses";
import { settleBelowMenuBar } from "../windows/windowPlacement";

const HELP_TITLE = "Lumora Help";

interface HelpSession {
  /** Opens the guide at a page and a heading in it; without a page, at the one shown last. */
  open(page?: string, anchor?: string): void;
  close(): void;
  isHelpSender(sender: PageSender): boolean;
  readonly guideUrl: string;
}

interface HelpParts {
  shell: DesktopShell;
  state: HostState;
  requests: RequestRegistry;
  /** The development server's address, or null in an ordinary run */
  developmentServer: string | null;
}

const LONGEST_LABEL = 80;

/**
 * The one guide window, and the messages between the two pages. Each is trusted with one thing: the
 * drawing page may open the guide, and the guide may point at controls of the drawing window.
 */
export function createHelpSession(parts: HelpParts): HelpSession {
  const { shell, state, requests } = parts;
  const guideUrl = guidePageUrl(parts.developmentServer, shell.addressOfAppFile("help/help.html"));
  let window: DesktopWindow | null = null;
  /** Survives the window, so that the guide opens again where the user was. */
  let lastPage = "";
  /** The guide hears nothing before it shows its first page; then it goes to the newest place. */
  let isListening = false;
  let waitingFragment: string | null = null;
  const navigate = (fragment: string) => {
    if (isListening) window?.page.send("help:navigate", fragment);
    else waitingFragment = fragment;
  };

  const session: HelpSession = {
    guideUrl,
    open(page, anchor) {
      const fragment = guideFragment(cleanToken(page) || lastPage, cleanToken(anchor));
      if (!window || window.isGone()) {
        const opened = openHelpWindow(shell, guideUrl, fragment);
        window = opened;
        isListening = false;
        waitingFragment = null;
        opened.onClosed(() => {
          if (window === opened) window = null;
        });
        return;
      }
      navigate(fragment);
      if (window.isMinimized()) window.restore();
      window.show();
      window.focus();
    },
    close: () => window?.close(),
    isHelpSender: (sender) => window !== null && !window.isGone() && sender.page === window.page,
  };

  requests.onMessage(
    "ondrel:openHelp",
    (_sender, place) => {
      const { page, anchor } = recordOf(place);
      session.open(textOrEmpty(page), textOrEmpty(anchor));
    },
    "mainWindow",
  );
  shell.messages.onNotice("help:show", (sender, request) => {
    const mainWindow = state.mainWindow;
    if (!session.isHelpSender(sender) || !mainWindow || mainWindow.isGone()) return;
    const { mode, target, label } = recordOf(request);
    mainWindow.page.send("help:showInApp", {
      mode: typeof mode === "string" ? mode : "-",
      target: textOrEmpty(target),
      label: textOrEmpty(label).slice(0, LONGEST_LABEL),
    });
    showMainWindow(state);
  });
  shell.messages.onNotice("help:at", (sender, page) => {
    if (!session.isHelpSender(sender)) return;
    lastPage = cleanToken(page) || lastPage;
    isListening = true;
    if (waitingFragment !== null) navigate(waitingFragment);
    waitingFragment = null;
  });
  shell.messages.onRequest("help:info", (sender) => ({
    version: session.isHelpSender(sender) ? shell.version : "",
    title: HELP_TITLE,
  }));
  return session;
}

function guidePageUrl(developmentServer: string | null, packagedPage: string): string {
  if (developmentServer === null) return packagedPage;
  return `${developmentServer.replace(/\/$/, "")}/help/help.html`;
}

/** What becomes of a navigation that the guide starts: it shows nothing but itself. */
export function navigationAction(
  address: string,
  guideUrl: string,
  platform: DesktopPlatform,
): "allow" | "external" | "cancel" {
  const page = pageAt(address, platform);
  if (page !== "" && page === pageAt(guideUrl, platform)) return "allow";
  return isOutsideLink(address, guideUrl) ? "external" : "cancel";
}

function openHelpWindow(shell: DesktopShell, guideUrl: string, fragment: string): DesktopWindow {
  const window = shell.openWindow({
    ...macMainWindowChrome(shell.platform),
    title: HELP_TITLE,
    width: 1000,
    height: 740,
    minWidth: 640,
    minHeight: 420,
    background: "#0f1420",
    visible: false,
    menuBar: "hidden",
    bridge: "help",
  });
  settleBelowMenuBar(window, shell.displays());
  window.onMoveEnd(() => settleBelowMenuBar(window, shell.displays()));

  const openOutside = (address: string) => void shell.openExternal(address).catch(() => {});
  window.page.setNavigationRule((address) => {
    const action = navigationAction(address, guideUrl, shell.platform);
    if (action === "external") openOutside(address);
    return action === "allow";
  });
  window.page.onNewWindowRequest((address) => {
    if (isOutsideLink(address, guideUrl)) openOutside(address);
  });
  window.onReadyToShow(() => {
    if (!window.isGone()) window.show();
  });
  window.page.load(guideUrl + fragment).catch(() => {});
  return window;
}

/** The program's own files may have an https address too, which means nothing to a browser. */
function isOutsideLink(address: string, guideUrl: string): boolean {
  const programFiles = new URL("/", guideUrl).href;
  return /^(https:\/\/|mailto:)/i.test(address) && !address.startsWith(programFiles);
}

/** "#page/anchor"; an anchor without a page leads nowhere. */
function guideFragment(page: string, anchor: string): string {
  if (page === "") return "";
  return anchor === "" ? `#${page}` : `#${page}/${anchor}`;
}

/** Page ids and anchors hold small letters, digits and hyphens only. */
function cleanToken(value: unknown): string {
  return textOrEmpty(value)
    .toLowerCase()
    .replace(/[^a-z0-9-]/g, "");
}
