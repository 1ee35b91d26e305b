import type { DesktopPage, PageMessages, PageSender } from "../desktopShell";
import type { ProtocolSession } from "./devtoolsPipe";
import {
  type FromPage,
  HOST_FUNCTION,
  LONG_TEXT,
  PAGE_RECEIVER,
  PAGE_SETTINGS,
  type PageReceiver,
  type PageSettings,
} from "./linkMessages";
import { handTextToPage, readPageBlob } from "./longMessages";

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

interface BridgeParts {
  session: ProtocolSession;
  page: DesktopPage;
  messages: MessageRegistry;
  /** For long answers on their way to the page */
  transferFolder: string;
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

/** One page's messages to the host and back, and who really sent them. */
export class PageBridge {
  private readonly contexts = new Map<number, PageContext>();
  private readonly addresses = new Map<string, string>();
  /** Settles when everything has been handled that came so far; null when it has. */
  private unfinished: Promise<void> | null = null;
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

  private receive(payload: string, contextId: number): void {
    const context = this.contexts.get(contextId);
    const message = JSON.parse(payload) as FromPage;
    if (message.kind === "notice" && this.parts.onDesktopNotice(message.channel, message.values)) {
      return;
    }
    if (message.kind === "long") {
      this.inOrder(async () => {
        const text = await readPageBlob(
          this.parts.session,
          await this.objectIn(message.id, context),
        );
        this.handle(readLongMessage(text), context);
      });
    } else if (this.unfinished) {
      this.inOrder(async () => this.handle(message, context));
    } else {
      this.handle(message, context);
    }
  }

  /** A message must not overtake a longer one: the page relies on the order in which it sent them. */
  private inOrder(step: () => Promise<void>): void {
    const last = (this.unfinished ?? Promise.resolve()).then(step).catch(() => {});
    this.unfinished = last;
    void last.then(() => {
      if (this.unfinished === last) this.unfinished = null;
    });
  }

  private handle(message: FromPage, context: PageContext | undefined): void {
    const sender: PageSender = { page: this.parts.page, address: context?.address ?? "" };
    if (message.kind === "request") void this.answerRequest(message, sender, context);
    if (message.kind === "notice") {
      this.parts.messages.notice(sender, message.channel, message.values);
    }
  }

  private async answerRequest(
    { id, channel, values }: Extract<FromPage, { kind: "request" }>,
    sender: PageSender,
    context: PageContext | undefined,
  ): Promise<void> {
    const { messages, session, transferFolder } = this.parts;
    try {
      const value =
        channel === "desktop:pathForFile"
          ? await this.pathForFile(Number(values[0]), context)
          : await messages.answer(sender, channel, values);
      const text = JSON.stringify(value);
      if (text === undefined || text.length < LONG_TEXT) {
        await this.run(`answer(${id}, null, ${asCode(value)})`, context);
        return;
      }
      const fieldId = await this.objectIn(id, context, "fieldFor");
      const transfer = { text, folder: transferFolder, fieldId };
      const read = () => this.run(`readAnswer(${id})`, context);
      // Slowly, but a full disk must not keep a project from its user.
      if (!(await handTextToPage(session, transfer, read))) {
        await this.run(`answer(${id}, null, ${asCode(value)})`, context);
      }
    } catch (error) {
      const failure = error instanceof Error ? error.message : String(error);
      this.run(`answer(${id}, ${JSON.stringify(failure)}, null)`, context).catch(() => {});
    }
  }

  /** The browser knows where a chosen or dropped file lies; the page does not. */
  private async pathForFile(id: number, context: PageContext | undefined): Promise<string> {
    const objectId = await this.objectIn(id, context);
    const { path } = await this.parts.session.send<{ path: string }>("DOM.getFileInfo", {
      objectId,
    });
    return path;
  }

  private async objectIn(
    id: number,
    context: PageContext | undefined,
    from: "object" | "fieldFor" = "object",
  ): Promise<string> {
    const { result } = await this.run(`${from}(${id})`, context);
    if (!result.objectId) throw new Error("The page has dropped the object.");
    return result.objectId;
  }

  /** Names the context: a page that has loaded meanwhile must not get what was meant for the last one. */
  private run(
    call: string,
    context: PageContext | undefined,
  ): Promise<{ result: { objectId?: string } }> {
    return this.parts.session.send("Runtime.evaluate", {
      expression: `globalThis.${PAGE_RECEIVER}.${call}`,
      awaitPromise: true,
      ...(context ? { uniqueContextId: context.uniqueId } : {}),
    });
  }
}

/** See `FromPage`. */
function readLongMessage(text: string): FromPage {
  const end = text.indexOf("\n");
  if (end < 0) return JSON.parse(text);
  const message = JSON.parse(text.slice(0, end));
  message.values[0].content = text.slice(end + 1);
  return message;
}

/** As JSON inside a text: plain code would give a field named "__proto__" a meaning. */
function asCode(value: unknown): string {
  const text = JSON.stringify(value);
  return text === undefined ? "undefined" : `JSON.parse(${JSON.stringify(text)})`;
}
