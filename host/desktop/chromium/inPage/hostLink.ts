import type { BridgeTransport } from "../../../bridge/drawingPageBridge";
import {
  type DesktopNotices,
  type FromPage,
  HOST_FUNCTION,
  LONG_TEXT,
  PAGE_RECEIVER,
  PAGE_SETTINGS,
  type PageReceiver,
  type PageSettings,
} from "../linkMessages";
import { element } from "./elements";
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
  const send = (message: FromPage) => {
    const parts = message.kind === "request" ? takeLongText(message.values) : [];
    const text = JSON.stringify(message);
    // A notice may be the page's last word, so it goes at once, whatever its length.
    if (message.kind !== "request" || (parts.length === 0 && text.length < LONG_TEXT)) {
      callHost(text);
      return;
    }
    const { id } = message;
    const whole = packed(parts.length > 0 ? [`${text}\n`, ...parts] : [text]);
    whole.catch((error: Error) => receiver.answer(id, error.message, null));
    objects.set(id, whole);
    callHost(JSON.stringify({ kind: "long", id } satisfies FromPage));
  };

  const waiting = new Map<number, Waiting>();
  /** What the host fetches, by the number of its request */
  const objects = new Map<number, object>();
  const fields = new Map<number, HTMLInputElement>();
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
      objects.delete(id);
      if (failure === null) entry?.resolve(value);
      else entry?.reject(new Error(failure));
    },
    fieldFor(id) {
      const field = element("input", "", { type: "file" });
      fields.set(id, field);
      return field;
    },
    async readAnswer(id) {
      const file = fields.get(id)?.files?.[0];
      fields.delete(id);
      if (file) receiver.answer(id, null, JSON.parse(await file.text()));
      else receiver.answer(id, "The answer was lost.", null);
    },
    push(channel, values) {
      for (const listener of [...(listeners.get(channel) ?? [])]) listener(values[0]);
    },
    openWindow: (address, features) => void openWindow(address, "_blank", features),
    object: (id) => objects.get(id),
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
        objects.set(id, file);
        try {
          return String(await request("desktop:pathForFile", id));
        } finally {
          objects.delete(id);
        }
      },
    },
  };
}

/** A long text that comes in parts goes on as it is: as JSON, it would hold up the page. */
function takeLongText(values: unknown[]): string[] {
  const [first] = values as [{ content?: unknown } | undefined];
  if (!Array.isArray(first?.content)) return [];
  const parts: string[] = first.content;
  const isLong = parts.reduce((length, part) => length + part.length, 0) >= LONG_TEXT;
  values[0] = { ...first, content: isLong ? "" : parts.join("") };
  return isLong ? parts : [];
}

/**
 * Packed, because every byte of the way costs the browser more than the packing. On a thread of its
 * own, which gets the text part by part, so that the page goes on meanwhile.
 */
async function packed(parts: readonly string[]): Promise<Blob> {
  const address = URL.createObjectURL(new Blob([PACKING_THREAD], { type: "text/javascript" }));
  const thread = new Worker(address);
  try {
    const result = new Promise<Blob>((resolve, reject) => {
      thread.onmessage = ({ data }: MessageEvent<Blob>) => resolve(data);
      thread.onerror = () => reject(new Error("The text could not be packed."));
    });
    for (const part of parts) {
      thread.postMessage(part);
      await new Promise((next) => setTimeout(next));
    }
    thread.postMessage(null);
    return await result;
  } finally {
    thread.terminate();
    URL.revokeObjectURL(address);
  }
}

const PACKING_THREAD = `
  const parts = [];
  onmessage = async ({ data }) => {
    if (data !== null) return void parts.push(data);
    const stream = new Blob(parts).stream().pipeThrough(new CompressionStream("gzip"));
    postMessage(await new Response(stream).blob());
  };`;

function takeGlobal(name: string): unknown {
  const globals = globalThis as unknown as Record<string, unknown>;
  const value = globals[name];
  delete globals[name];
  return value;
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
