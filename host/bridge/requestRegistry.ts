import {
  type BridgeMessages,
  type BridgeRequests,
  type MessageChannel,
  NOT_FROM_APP,
  type RequestChannel,
} from "../../src/foundations/model/files/bridgeContract";
import { errorText } from "../../src/foundations/model/text/errorText";
import type { DesktopShell, PageSender } from "../desktop/desktopShell";
import { fileFailureSentence } from "../files/fileFailures";
import type { HostState } from "../hostState";

/** What a page sent: it can have any shape until the handler has looked. */
type Unchecked<Values extends unknown[]> = { [Place in keyof Values]?: unknown };

type Reply<Channel extends RequestChannel> = ReturnType<BridgeRequests[Channel]>;

/** Which page may send: any copy of the drawing page, or only the one in the main window. */
type TrustedPage = "app" | "mainWindow";

interface RequestRule<Channel extends RequestChannel> {
  answer(
    ...values: Unchecked<Parameters<BridgeRequests[Channel]>>
  ): Reply<Channel> | Promise<Reply<Channel>>;
  /** The reply to a foreign page and after a failure; takes the sentence that says why. */
  refuse(error: string): Reply<Channel>;
  /** The sentence for a failure that says nothing itself */
  failure?: string;
  from?: TrustedPage;
}

export interface RequestRegistry {
  onRequest<Channel extends RequestChannel>(channel: Channel, rule: RequestRule<Channel>): void;
  /** A one-way message. One from a foreign page, or one that fails, has no effect. */
  onMessage<Channel extends MessageChannel>(
    channel: Channel,
    handler: (
      sender: PageSender,
      ...values: Unchecked<Parameters<BridgeMessages[Channel]>>
    ) => unknown,
    from?: TrustedPage,
  ): void;
}

/**
 * Registers what the host does for the drawing page. Every handler stands behind the test of its
 * sender: a page that took the drawing page's place reads, writes and opens nothing.
 */
export function createRequestRegistry(host: {
  shell: DesktopShell;
  state: HostState;
  isAppPage: (address: unknown) => boolean;
}): RequestRegistry {
  const { messages } = host.shell;
  const trusts = (sender: PageSender, from: TrustedPage = "app") =>
    from === "app" ? fromApp(sender, host.isAppPage) : fromMainWindow(sender, host.state);

  return {
    onRequest(channel, rule) {
      messages.onRequest(channel, async (sender, ...values) => {
        if (!trusts(sender, rule.from)) return rule.refuse(NOT_FROM_APP);
        try {
          return await rule.answer(...(values as Parameters<typeof rule.answer>));
        } catch (error) {
          return rule.refuse(failureSentence(error, rule.failure ?? ""));
        }
      });
    },
    onMessage(channel, handler, from) {
      messages.onNotice(channel, async (sender, ...values) => {
        if (!trusts(sender, from)) return;
        try {
          await handler(
            sender,
            ...(values as Unchecked<Parameters<BridgeMessages[typeof channel]>>),
          );
        } catch {
          // The page that sent it may be gone, and nobody waits for an answer.
        }
      });
    },
  };
}

/** Whether a message comes from the program's own drawing page. */
function fromApp(sender: PageSender, isAppPage: (address: unknown) => boolean): boolean {
  return sender.address !== "" && isAppPage(sender.address);
}

/** Whether a message comes from the very page that the main window shows. */
function fromMainWindow(sender: PageSender, state: HostState): boolean {
  const window = state.mainWindow;
  return window !== null && !window.isGone() && sender.page === window.page;
}

/** What a failure says to the user, or the given sentence when it says nothing. */
export function failureSentence(error: unknown, otherwise: string): string {
  return fileFailureSentence(error) ?? errorText(error, otherwise);
}

/** A value that the host won't store. Its message is the sentence that the user reads. */
export class RefusedValue extends Error {
  readonly code = "EINVAL";
}

/** A text that a page sent, whole or in parts; empty when it sent something else. */
export function textOrEmpty(value: unknown): string {
  const parts: unknown[] = Array.isArray(value) ? value : [value];
  return parts.every((part) => typeof part === "string") ? parts.join("") : "";
}
