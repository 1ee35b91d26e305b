import type { BridgeTransport } from "./drawingPageBridge";

/** What the guide's page can ask of the host, and nothing else. */
export interface HelpBridge {
  /** Points at a control of the main window. */
  show(mode: string, target: string, label: string): void;
  /** Tells which page of the guide is shown. */
  at(page: string): void;
  info(): Promise<{ version: string; title: string }>;
  /** Hears the places that the host sends the guide to, as "#page/anchor". */
  onNavigate(callback: (fragment: string) => void): () => void;
}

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
        return transport.request("help:info") as Promise<{ version: string; title: string }>;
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
