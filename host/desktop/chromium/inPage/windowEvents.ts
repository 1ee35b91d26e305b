import type { HostLink } from "./hostLink";

/** Tells the host what the user does with the window, and keeps the browser's own habits out. */
export function watchWindow(link: HostLink): void {
  holdClosing(link);
  refuseNewWindows(link);
  refuseDroppedFiles();
  refuseBrowserMenu();
  refuseWheelZoom();
  askForOtherAddresses(link);

  addEventListener("focus", (event) => event.target === window && link.tell("desktop:focus", true));
  addEventListener("blur", (event) => event.target === window && link.tell("desktop:focus", false));
  if (document.hasFocus()) link.tell("desktop:focus", true);
}

/** A refused "before unload" is how the browser lets the host hold a window that the user closes. */
function holdClosing(link: HostLink): void {
  addEventListener("beforeunload", (event) => {
    if (!link.mayLeave()) event.preventDefault();
  });
}

/** Links to outside open in the system's browser; the host decides which of them. */
function refuseNewWindows(link: HostLink): void {
  window.open = (address) => {
    if (address) link.tell("desktop:newWindow", new URL(address, location.href).href);
    return null;
  };
  const openOutside = (event: MouseEvent) => {
    const anchor = event
      .composedPath()
      .find((element): element is HTMLAnchorElement => element instanceof HTMLAnchorElement);
    if (!anchor?.href || event.defaultPrevented || anchor.hasAttribute("download")) return;
    const opensWindow =
      event.button === 1 ||
      event.ctrlKey ||
      event.metaKey ||
      event.shiftKey ||
      (anchor.target !== "" && anchor.target !== "_self");
    if (!opensWindow) return;
    event.preventDefault();
    link.tell("desktop:newWindow", anchor.href);
  };
  listenLast("click", openOutside);
  listenLast("auxclick", openOutside);
}

/** A file dropped where the page takes none would replace the page. */
function refuseDroppedFiles(): void {
  const refuse = (event: DragEvent) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = "none";
  };
  listenLast("dragover", refuse);
  listenLast("drop", refuse);
}

/** Its commands are for web pages: "Reload" would tear the drawing down. */
function refuseBrowserMenu(): void {
  listenLast("contextmenu", (event) => event.preventDefault());
}

/** Ctrl with the wheel, or a pinch, zooms drawings; beside them it must not scale the program. */
function refuseWheelZoom(): void {
  addEventListener("wheel", (event) => event.ctrlKey && event.preventDefault(), {
    capture: true,
    passive: false,
  });
}

interface NavigateEvent extends Event {
  readonly destination: { url: string };
  readonly downloadRequest: string | null;
}

/** The host sees every request for a web page; other addresses lead on without one. */
function askForOtherAddresses(link: HostLink): void {
  const { navigation } = window as unknown as { navigation: EventTarget };
  navigation.addEventListener("navigate", (event) => {
    const { destination, downloadRequest } = event as NavigateEvent;
    if (/^https?:/.test(destination.url) || downloadRequest !== null) return;
    event.preventDefault();
    link.tell("desktop:navigate", destination.url);
  });
}

/** Listens after the page's own listeners, which may cancel the event or take it for themselves. */
function listenLast<Kind extends keyof WindowEventMap>(
  kind: Kind,
  listener: (event: WindowEventMap[Kind]) => void,
): void {
  // Joining anew on the way down puts the listener behind all others on the way up.
  addEventListener(
    kind,
    () => {
      removeEventListener(kind, listener);
      addEventListener(kind, listener);
    },
    { capture: true },
  );
}
