import type { DrawnMenuItem } from "../linkMessages";
import { connectHost, type HostLink } from "./hostLink";
import { MenuBar } from "./menuBar";
import { createLastTurn, installMenuKeys } from "./menuKeys";
import { watchWindow } from "./windowEvents";

/** What every page of a window gets, and the bridge of its kind. Frames inside a page get nothing. */
export function preparePage(installBridges: (link: HostLink) => void): void {
  const link = connectHost();
  if (window !== window.top) return;
  installBridges(link);
  watchWindow(link);
  const afterPage = createLastTurn();
  const choose = (path: number[]) => link.tell("desktop:menu", path);
  const bar = link.settings.menuBar === "none" ? null : new MenuBar(link.settings, choose);
  link.transport.listen("desktop:menus", (menus) => {
    link.settings.menus = menus as DrawnMenuItem[];
    bar?.redraw();
  });
  installMenuKeys(link.settings, { choose, openBar: (index) => bar?.openByKey(index) }, afterPage);
}

/** Makes the bridge objects members of the page's global object that nothing can replace. */
export function installBridge(members: object): void {
  for (const [name, bridge] of Object.entries(members)) {
    Object.defineProperty(globalThis, name, { value: Object.freeze(bridge), enumerable: true });
  }
}
