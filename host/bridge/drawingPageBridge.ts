import {
  type Asking,
  type BridgePushes,
  DRAWING_MESSAGES,
  DRAWING_REQUESTS,
  type DrawingBridge,
  LIBRARY_REQUESTS,
  type LibraryBridge,
  type PushChannel,
  type Telling,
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

/** Builds the two objects through which the drawing page reaches the host, and nothing else of it. */
export function makeDrawingBridge(transport: BridgeTransport): {
  ondrel: DrawingBridge;
  ondrelLibraries: LibraryBridge;
} {
  const ask =
    (channel: string) =>
    (...values: unknown[]) =>
      transport.request(channel, ...values);
  const tell =
    (channel: string) =>
    (...values: unknown[]) =>
      transport.send(channel, ...values);
  const hear =
    <Channel extends PushChannel>(channel: Channel) =>
    (callback: (value: BridgePushes[Channel]) => void) =>
      transport.listen(channel, (value) => {
        try {
          callback(value as BridgePushes[Channel]);
        } catch {
          // A page's mistake must not stop later deliveries.
        }
      });
  return {
    ondrel: {
      ...(eachName(DRAWING_REQUESTS, (name) => ask(`ondrel:${name}`)) as Asking<
        typeof DRAWING_REQUESTS
      >),
      ...(eachName(DRAWING_MESSAGES, (name) => tell(`ondrel:${name}`)) as Telling<
        typeof DRAWING_MESSAGES
      >),
      isDesktop: true,
      async pathForFile(file) {
        try {
          return (await transport.pathForFile(file)) || "";
        } catch {
          return "";
        }
      },
      onOpenFileRequest(callback) {
        const stop = hear("ondrel:openFile")(callback);
        // Only now: the host answers with the path that it was holding.
        transport.send("ondrel:openFileReady");
        return stop;
      },
      onMenuAction: hear("ondrel:menu"),
      openHelp(page, anchor) {
        transport.send("ondrel:openHelp", { page, anchor });
      },
      onHelpShow: hear("help:showInApp"),
    },
    ondrelLibraries: eachName(LIBRARY_REQUESTS, (name) =>
      ask(`ondrel:${name}UserLibraries`),
    ) as LibraryBridge,
  };
}

function eachName(list: object, make: (name: string) => unknown): object {
  return Object.fromEntries(Object.keys(list).map((name) => [name, make(name)]));
}
