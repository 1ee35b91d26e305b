import { randomUUID } from "node:crypto";
import type { DesktopPage, PageMessages, PageSender } from "../desktopShell";
import { APP_ORIGIN } from "./appFiles";
import type { ProtocolSession } from "./devtoolsPipe";
import {
  type FromPage,
  HOST_FUNCTION,
  PAGE_RECEIVER,
  PAGE_SETTINGS,
  type PageReceiver,
  type PageSettings,
} from "./linkMessages";

/** The handlers of all pages' messages, by channel. */
export class MessageRegistry implements PageMessages {
  private readonly requests = new Map<string, Parameters<PageMessages["onRequest"]>[1]>();
  private readonly notices = new Map<string, Parameters<PageMessages["onNotice"]>[1]>();

  onRequest: PageMessages["onRequest"] = (channel, handler) => {
    this.requests.set(channel, handler);
  };
  onNotice: PageMessages["onNotice"] = (channel, handler) => {
    this.notices.set(channel, handler);
  };

  async answer(sender: PageSender, channel: string, values: unknown[]): Promise<unknown> {
    const handler = this.requests.get(channel);
    if (!handler) throw new Error(`Nobody answers "${channel}".`);
    return handler(sender, ...values);
  }

  notice(sender: PageSender, channel: string, values: unknown[]): void {
    this.notices.get(channel)?.(sender, ...values);
  }
}

export interface BridgeParts {
  session: ProtocolSession;
  page: DesktopPage;
  messages: MessageRegistry;
  /** Notices of the desktop's own scripts; true when the notice was one of them. */
  onDesktopNotice: (channel: string, values: unknown[]) => boolean;
}

interface PageContext {
  uniqueId: string;
  frameId: string;
  address: string;
}
interface ContextCreated {
  context: { id: number; uniqueId: string; auxData: { frameId: string; isDefault: boolean } };
}
interface FrameNavigated {
  frame: { id: string; url: string; urlFragment?: string };
}

/**
 * From this length on, an answer goes the way of a file: as code it would take the page several
 * times as long to read.
 */
const LONG_ANSWER = 200_000;
/** One protocol message can't be longer than 100 MB, and a file travels in it as base64. */
const LONGEST_PART = 4_000_000;

/** One page's messages to the host and back, and who really sent them. */
export class PageBridge {
  private readonly contexts = new Map<number, PageContext>();
  private readonly addresses = new Map<string, string>();
  private readonly longAnswers = new Map<string, string>();
  private scriptId: Promise<string> | null = null;

  constructor(private readonly parts: BridgeParts) {
    const { session } = parts;
    session.on<FrameNavigated>("Page.frameNavigated", ({ frame }) =>
      this.addresses.set(frame.id, frame.url + (frame.urlFragment ?? "")),
    );
    session.on<{ frameId: string; url: string }>("Page.navigatedWithinDocument", (change) => {
      this.addresses.set(change.frameId, change.url);
      for (const context of this.contexts.values()) {
        if (context.frameId === change.frameId) context.address = change.url;
      }
    });
    // A page that is being replaced still sends its last messages: their context keeps the address
    // that it had when it was made.
    session.on<ContextCreated>("Runtime.executionContextCreated", ({ context }) => {
      const { frameId, isDefault } = context.auxData;
      if (!isDefault) return;
      const address = this.addresses.get(frameId) ?? "";
      this.contexts.set(context.id, { uniqueId: context.uniqueId, frameId, address });
    });
    session.on<{ executionContextId: number }>("Runtime.executionContextDestroyed", (gone) =>
      this.contexts.delete(gone.executionContextId),
    );
    session.on("Runtime.executionContextsCleared", () => this.contexts.clear());
    session.on<{ name: string; payload: string; executionContextId: number }>(
      "Runtime.bindingCalled",
      (call) => {
        if (call.name === HOST_FUNCTION) this.receive(call.payload, call.executionContextId);
      },
    );
    session.send("Runtime.enable").catch(() => {});
    session.send("Runtime.addBinding", { name: HOST_FUNCTION }).catch(() => {});
  }

  /** Puts a script, with its settings, in front of the code of every page that loads from now on. */
  async install(script: string, settings: PageSettings): Promise<void> {
    const { session } = this.parts;
    this.scriptId
      ?.then((identifier) =>
        session.send("Page.removeScriptToEvaluateOnNewDocument", { identifier }),
      )
      .catch(() => {});
    const source = `globalThis.${PAGE_SETTINGS} = ${JSON.stringify(settings)};\n${script}`;
    const added = session.send<{ identifier: string }>("Page.addScriptToEvaluateOnNewDocument", {
      source,
    });
    this.scriptId = added.then(({ identifier }) => identifier);
    await this.scriptId;
  }

  /** Calls the script in the page; dropped when the page has none, or is gone. */
  call<Name extends keyof PageReceiver>(
    name: Name,
    ...values: Parameters<PageReceiver[Name]>
  ): Promise<unknown> {
    return this.parts.session
      .send("Runtime.evaluate", {
        expression: `globalThis.${PAGE_RECEIVER}?.${name}(${values.map(asCode).join(", ")})`,
        userGesture: true,
      })
      .catch(() => {});
  }

  /** The long answer that the page fetches from this address, once. */
  takeLongAnswer(address: string): string | undefined {
    const text = this.longAnswers.get(address);
    this.longAnswers.delete(address);
    return text;
  }

  private receive(payload: string, contextId: number): void {
    const context = this.contexts.get(contextId);
    const sender: PageSender = { page: this.parts.page, address: context?.address ?? "" };
    const message = JSON.parse(payload) as FromPage;
    if (message.kind === "request") {
      void this.answerRequest(message, sender, context);
    } else if (!this.parts.onDesktopNotice(message.channel, message.values)) {
      this.parts.messages.notice(sender, message.channel, message.values);
    }
  }

  private async answerRequest(
    { id, channel, values }: Extract<FromPage, { kind: "request" }>,
    sender: PageSender,
    context: PageContext | undefined,
  ): Promise<void> {
    let expression: string;
    try {
      const value =
        channel === "desktop:pathForFile"
          ? await this.pathForFile(Number(values[0]))
          : await this.parts.messages.answer(sender, channel, values);
      const text = JSON.stringify(value);
      const isLong = text !== undefined && text.length > LONG_ANSWER;
      expression =
        isLong && sender.address.startsWith(`${APP_ORIGIN}/`)
          ? `fetchAnswer(${id}, ${JSON.stringify(this.keepLongAnswer(text))})`
          : `answer(${id}, null, ${asCode(value)})`;
    } catch (error) {
      const failure = error instanceof Error ? error.message : String(error);
      expression = `answer(${id}, ${JSON.stringify(failure)}, null)`;
    }
    // Named, so that a page which has loaded meanwhile does not get its predecessor's answer.
    this.parts.session
      .send("Runtime.evaluate", {
        expression: `globalThis.${PAGE_RECEIVER}?.${expression}`,
        ...(context ? { uniqueContextId: context.uniqueId } : {}),
      })
      .catch(() => {});
  }

  private keepLongAnswer(text: string): string[] {
    const addresses: string[] = [];
    for (let start = 0; start < text.length; ) {
      let end = Math.min(start + LONGEST_PART, text.length);
      // A character of two units must not be cut: its halves would not survive the way.
      if (end < text.length && isFirstHalf(text.charCodeAt(end - 1))) end -= 1;
      const address = `${APP_ORIGIN}/answers/${randomUUID()}`;
      this.longAnswers.set(address, text.slice(start, end));
      addresses.push(address);
      start = end;
    }
    return addresses;
  }

  /** The browser knows where a chosen or dropped file lies; the page does not. */
  private async pathForFile(id: number): Promise<string> {
    const { session } = this.parts;
    const { result } = await session.send<{ result: { objectId?: string } }>("Runtime.evaluate", {
      expression: `globalThis.${PAGE_RECEIVER}.file(${id})`,
    });
    if (!result.objectId) return "";
    const { path } = await session.send<{ path: string }>("DOM.getFileInfo", {
      objectId: result.objectId,
    });
    return path;
  }
}

/** As JSON inside a text: plain code would give a field named "__proto__" a meaning. */
function asCode(value: unknown): string {
  const text = JSON.stringify(value);
  return text === undefined ? "undefined" : `JSON.parse(${JSON.stringify(text)})`;
}

function isFirstHalf(unit: number): boolean {
  return unit >= 0xd800 && unit <= 0xdbff;
}
