/*
 * Runs the drawing page's bridge over a transport held in memory, with the test in the host's
 * part. Calls on the bridge end up in the record of sends or come back as echoed requests, and
 * pushed values travel through the listeners that the bridge registered. Each call of the helper
 * has its own record and listener table, so tests share nothing.
 */
import { expect, test } from "vitest";
import { type BridgeTransport, makeDrawingBridge } from "./drawingPageBridge";

/** A transport that notes what the page sends and lets the test push to the page. */
function recordedTransport(overrides: Partial<BridgeTransport> = {}) {
  const sent: unknown[][] = [];
  const listeners = new Map<string, Set<(value: unknown) => void>>();
  const transport: BridgeTransport = {
    request: async (...message) => message,
    // The count is taken at the moment of sending, so the record also shows whether a listener was
    // there first. It counts channels, and a channel stays in the map after its last listener is
    // removed.
    send: (...message) => void sent.push([...message, `${listeners.size} listening`]),
    listen(channel, listener) {
      const all = listeners.get(channel) ?? new Set();
      listeners.set(channel, all.add(listener));
      return () => void all.delete(listener);
    },
    pathForFile: () => "/drawings/Hall.lumo",
    ...overrides,
  };
  const push = (channel: string, value: unknown) => {
    for (const listener of listeners.get(channel) ?? []) listener(value);
  };
  return { transport, sent, push };
}

test("the page says that it listens for projects only when it does", () => {
  const { transport, sent, push } = recordedTransport();
  const opened: string[] = [];
  const stop = makeDrawingBridge(transport).ondrel.onOpenFileRequest((path) => opened.push(path));
  // If the bridge sent before it listened, this entry would end in "0 listening".
  expect(sent).toEqual([["ondrel:openFileReady", "1 listening"]]);
  push("ondrel:openFile", "/drawings/Hall.lumo");
  stop();
  push("ondrel:openFile", "/drawings/Bar.lumo");
  expect(opened).toEqual(["/drawings/Hall.lumo"]);
  expect(sent).toHaveLength(1);
});

test("a listener that throws does not stop the next menu action", () => {
  const { transport, push } = recordedTransport();
  const actions: string[] = [];
  makeDrawingBridge(transport).ondrel.onMenuAction((action) => {
    actions.push(action);
    // The push helper catches nothing itself, so without the bridge's own catch this error would
    // end the test at "save".
    throw new Error("a mistake in the page");
  });
  push("ondrel:menu", "save");
  push("ondrel:menu", "open");
  expect(actions).toEqual(["save", "open"]);
});

test.each<[string, BridgeTransport["pathForFile"]]>([
  ["has no place on the disk", () => ""],
  ["cannot be asked about", () => Promise.reject(new Error("gone"))],
])("a dropped file that %s has an empty path", async (_case, pathForFile) => {
  const { ondrel } = makeDrawingBridge(recordedTransport({ pathForFile }).transport);
  expect(await ondrel.pathForFile({})).toBe("");
});

test("the members of the bridge speak over the channels that the host hears", async () => {
  const { transport, sent } = recordedTransport();
  const { ondrel, ondrelLibraries } = makeDrawingBridge(transport);
  expect(await ondrel.openProjectAt("/a.lumo")).toEqual(["ondrel:openProjectAt", "/a.lumo"]);
  expect(await ondrelLibraries.read()).toEqual(["ondrel:readUserLibraries"]);
  ondrel.writePageViewsNow("/a.lumo", {});
  // The slice drops the listener count that the transport appends to each send.
  expect(sent[0]?.slice(0, 2)).toEqual(["ondrel:writePageViewsNow", "/a.lumo"]);
});
