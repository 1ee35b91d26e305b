import type { HelpBridge } from "../../src/foundations/model/files/bridgeContract";
import type { BridgeTransport } from "./drawingPageBridge";

/**
 * Builds the guide's bridge object over any transport. Platforms put the text of this function into
 * the page, so it names nothing outside itself.
 */
export function makeHelpBridge(transport: Omit<BridgeTransport, "pathForFile">): {
  lumoraHelp: HelpBridge;
} {
  return {
    lumoraHelp: {
      show(mode, target, label) {
        transport.send("help:show", { mode, target, label });
      },
      at(page) {
        transport.send("help:at", page);
      },
      info() {
        return transport.request("help:info") as ReturnType<HelpBridge["info"]>;
      },
      onNavigate(callback) {
        return transport.listen("help:navigate", (fragment) => {
          try {
            callback(String(fragment));
          } catch {
            // A page's mistake must not stop later deliveries.
          }
        });
      },
    },
  };
}
