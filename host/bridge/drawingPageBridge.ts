import type {
  BridgePushes,
  DrawingBridge,
  LibraryBridge,
  PushChannel,
} from "../../src/foundations/model/files/bridgeContract";

/** What a platform gives the script that it runs in the drawing page before the page's own code. */
export interface BridgeTransport {
  /** Settles with the host's reply. */
  request(channel: string, ...values: unknown[]): Promise<unknown>;
  /** Must arrive also when the page is going away. */
  send(channel: string, ...values: unknown[]): void;
  /** Returns the function that removes the listener. */
  listen(channel: string, listener: (value: unknown) => void): () => void;
  pathForFile(file: object): string | Promise<string>;
}

/**
 * Builds the two objects through which the drawing page reaches the host, and nothing else of it.
 *
 * Platforms put the text of this function into pages, so it names nothing outside itself. Its
 * helpers are methods, because build tools wrap named functions in helpers of their own, which the
 * page doesn't have.
 */
export function makeDrawingBridge(transport: BridgeTransport): {
  ondrel: DrawingBridge;
  ondrelLibraries: LibraryBridge;
} {
  const calls = {
    ask(channel: string) {
      // The type of each member, not this script, says what the reply of its channel is.
      return (...values: unknown[]) => transport.request(channel, ...values) as Promise<never>;
    },
    tell(channel: string) {
      return (...values: unknown[]) => transport.send(channel, ...values);
    },
    hear<Channel extends PushChannel>(channel: Channel) {
      return (callback: (value: BridgePushes[Channel]) => void) =>
        transport.listen(channel, (value) => {
          try {
            callback(value as BridgePushes[Channel]);
          } catch {
            // A page's mistake must not stop later deliveries.
          }
        });
    },
  };
  return {
    ondrel: {
      isDesktop: true,
      appInfo: calls.ask("ondrel:appInfo"),
      recentProjects: calls.ask("ondrel:recentProjects"),
      rememberRecentProject: calls.ask("ondrel:rememberRecentProject"),
      forgetRecentProject: calls.ask("ondrel:forgetRecentProject"),
      readPageViews: calls.ask("ondrel:readPageViews"),
      writePageViews: calls.ask("ondrel:writePageViews"),
      writePageViewsNow: calls.tell("ondrel:writePageViewsNow"),
      openProjectAt: calls.ask("ondrel:openProjectAt"),
      async pathForFile(file) {
        try {
          return (await transport.pathForFile(file)) || "";
        } catch {
          return "";
        }
      },
      openProject: calls.ask("ondrel:openProject"),
      saveProject: calls.ask("ondrel:saveProject"),
      saveProjectAs: calls.ask("ondrel:saveProjectAs"),
      readStandardLogo: calls.ask("ondrel:readStandardLogo"),
      writeStandardLogo: calls.ask("ondrel:writeStandardLogo"),
      readStandardSheetLayout: calls.ask("ondrel:readStandardSheetLayout"),
      writeStandardSheetLayout: calls.ask("ondrel:writeStandardSheetLayout"),
      readStandardTitleBlockSettings: calls.ask("ondrel:readStandardTitleBlockSettings"),
      writeStandardTitleBlockSettings: calls.ask("ondrel:writeStandardTitleBlockSettings"),
      readTitleBlockLibrary: calls.ask("ondrel:readTitleBlockLibrary"),
      writeTitleBlockLibrary: calls.ask("ondrel:writeTitleBlockLibrary"),
      exportDxf: calls.ask("ondrel:exportDxf"),
      exportLibrary: calls.ask("ondrel:exportLibrary"),
      exportSheetPdf: calls.ask("ondrel:exportSheetPdf"),
      printSheetPdf: calls.ask("ondrel:printSheetPdf"),
      readRecovery: calls.ask("ondrel:readRecovery"),
      writeRecovery: calls.ask("ondrel:writeRecovery"),
      writeRecoveryNow: calls.tell("ondrel:writeRecoveryNow"),
      clearRecovery: calls.ask("ondrel:clearRecovery"),
      keepRecovery: calls.ask("ondrel:keepRecovery"),
      onOpenFileRequest(callback) {
        const stop = calls.hear("ondrel:openFile")(callback);
        // Only now: the host answers with the path that it was holding.
        transport.send("ondrel:openFileReady");
        return stop;
      },
      onMenuAction: calls.hear("ondrel:menu"),
      whatsNewOnLaunch: calls.ask("ondrel:whatsNewOnLaunch"),
      openHelp(page, anchor) {
        transport.send("ondrel:openHelp", { page, anchor });
      },
      onHelpShow: calls.hear("help:showInApp"),
    },
    ondrelLibraries: {
      read: calls.ask("ondrel:readUserLibraries"),
      write: calls.ask("ondrel:writeUserLibraries"),
      backupLegacy: calls.ask("ondrel:backupLegacyUserLibraries"),
    },
  };
}
