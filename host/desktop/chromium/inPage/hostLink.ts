import type { BridgeTransport } from "../../../bridge/drawingPageBridge";
import {
  type DesktopNotices,
  type FromPage,
  HOST_FUNCTION,
  PAGE_RECEIVER,
  PAGE_SETTINGS,
  type PageReceiver,
  type PageSettings,
} from "../linkMessages";
import { installInputBlock } from "./inputBlock";

export interface HostLink {
  readonly settings: PageSettings;
  readonly transport: BridgeTransport;
  tell<Channel extends keyof DesktopNotices>(
    channel: Channel,
    ...values: Parameters<DesktopNotices[Channel]>
  ): void;
  /** True once the host has decided that the page may go without being asked. */
  mayLeave(): boolean;
}

interface Waiting {
  resolve(value: unknown): void;
  reject(reason: Error): void;
}

/**
 * Connects the page with the host, and takes the way there off the global object: the page's own
 * code reaches the host through the bridge objects only.
 */
export function connectHost(): HostLink {
  const callHost = takeGlobal(HOST_FUNCTION) as (message: string) => void;
  const settings = takeGlobal(PAGE_SETTINGS) as PageSettings;
  const send = (message: FromPage) => callHost(JSON.stringify(message));

  const waiting = new Map<number, Waiting>();
  const files = new Map<number, object>();
  const listeners = new Map<string, Set<(value: unknown) => void>>();
  const openWindow = window.open.bind(window);
  let lastId = 0;
  let leaving = false;

  const request = (channel: string, ...values: unknown[]) =>
    new Promise<unknown>((resolve, reject) => {
      lastId += 1;
      waiting.set(lastId, { resolve, reject });
      send({ kind: "request", id: lastId, channel, values });
    });

  const receiver: PageReceiver = {
    answer(id, failure, value) {
      const entry = waiting.get(id);
      waiting.delete(id);
      if (failure === null) entry?.resolve(value);
      else entry?.reject(new Error(failure));
    },
    fetchAnswer(id, addresses) {
      joinParts(addresses).then(
        (value) => receiver.answer(id, null, value),
        (error) => receiver.answer(id, String(error), null),
      );
    },
    push(channel, values) {
      for (const listener of [...(listeners.get(channel) ?? [])]) listener(values[0]);
    },
    openWindow: (address, features) => void openWindow(address, "_blank", features),
    file: (id) => files.get(id),
    letGo() {
      leaving = true;
    },
    block: installInputBlock(),
    findDisplays: () => void reportDisplays((screens) => tell("desktop:displays", screens)),
  };
  Object.defineProperty(globalThis, PAGE_RECEIVER, { value: Object.freeze(receiver) });

  const tell: HostLink["tell"] = (channel, ...values) => send({ kind: "notice", channel, values });

  return {
    settings,
    tell,
    mayLeave: () => leaving,
    transport: {
      request,
      send: (channel, ...values) => send({ kind: "notice", channel, values }),
      listen(channel, listener) {
        // Wrapped, so that one function can subscribe twice and end each subscription by itself.
        const entry = (value: unknown) => listener(value);
        const all = listeners.get(channel) ?? new Set();
        listeners.set(channel, all.add(entry));
        return () => void all.delete(entry);
      },
      async pathForFile(file) {
        lastId += 1;
        const id = lastId;
        files.set(id, file);
        try {
          return String(await request("desktop:pathForFile", id));
        } finally {
          files.delete(id);
        }
      },
    },
  };
}

function takeGlobal(name: string): unknown {
  const globals = globalThis as unknown as Record<string, unknown>;
  const value = globals[name];
  delete globals[name];
  return value;
}

async function joinParts(addresses: string[]): Promise<unknown> {
  const parts = await Promise.all(
    addresses.map(async (address) => {
      const response = await fetch(address);
      if (!response.ok) throw new Error("The answer was lost.");
      return response.text();
    }),
  );
  return JSON.parse(parts.join(""));
}

interface ScreenDetails extends EventTarget {
  screens: PageScreenSource[];
}
type PageScreenSource = Parameters<DesktopNotices["desktop:displays"]>[0][number];

/** Tells the displays now and after each change. */
async function reportDisplays(report: (screens: PageScreenSource[]) => void): Promise<void> {
  const details = await (
    window as unknown as { getScreenDetails(): Promise<ScreenDetails> }
  ).getScreenDetails();
  // The browser's records carry their fields on the prototype, so they must be read one by one.
  const tellAll = () =>
    report(
      details.screens.map((screen) => ({
        label: screen.label,
        isPrimary: screen.isPrimary,
        isInternal: screen.isInternal,
        left: screen.left,
        top: screen.top,
        width: screen.width,
        height: screen.height,
        availLeft: screen.availLeft,
        availTop: screen.availTop,
        availWidth: screen.availWidth,
        availHeight: screen.availHeight,
      })),
    );
  details.addEventListener("screenschange", tellAll);
  tellAll();
}
