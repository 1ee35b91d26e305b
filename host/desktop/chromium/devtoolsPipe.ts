import type { Readable, Writable } from "node:stream";

/** A record as the protocol sends it; each caller names the fields that it reads. */
type ProtocolRecord = Record<string, unknown>;
type EventHandler = (params: never) => void;

interface Waiting {
  resolve(result: never): void;
  reject(reason: Error): void;
  method: string;
  sessionId: string | undefined;
}
interface Incoming {
  id?: number;
  method?: string;
  params?: ProtocolRecord;
  result?: ProtocolRecord;
  error?: { message: string };
  sessionId?: string;
}

/** One page, or the browser itself, as the other end of commands and events. */
export interface ProtocolSession {
  readonly id: string | undefined;
  /** Fails when the browser refuses the command, and when the session ends before the answer. */
  send<Result = ProtocolRecord>(method: string, params?: ProtocolRecord): Promise<Result>;
  /** Returns the function that ends the subscription. */
  on<Params = ProtocolRecord>(event: string, handler: (params: Params) => void): () => void;
}

/** Why a command got no answer: its page or the browser is gone. */
class SessionEnded extends Error {}

const SEPARATOR = 0;

/**
 * Speaks the browser's debugging protocol over two pipes that only this process holds. A port
 * would do the same, but then every program of this machine could drive the drawing page.
 *
 * Messages are JSON texts, each closed by a zero byte.
 */
export class DevtoolsPipe {
  readonly browser: ProtocolSession;
  private lastId = 0;
  private closed = false;
  private readonly waiting = new Map<number, Waiting>();
  private readonly handlers = new Map<string, EventHandler[]>();
  private pieces: Buffer[] = [];

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    this.browser = this.session(undefined);
    input.on("data", (piece: Buffer) => this.receive(piece));
    input.on("close", () => this.close());
    // A browser that dies closes both ends; its exit is reported by the process itself.
    input.on("error", () => this.close());
    output.on("error", () => this.close());
  }

  session(id: string | undefined): ProtocolSession {
    return {
      id,
      send: (method, params) => this.send(id, method, params),
      on: (event, handler) => {
        const key = handlerKey(id, event);
        this.handlers.set(key, [...(this.handlers.get(key) ?? []), handler as EventHandler]);
        return () => {
          const others = this.handlers.get(key)?.filter((other) => other !== handler);
          if (others) this.handlers.set(key, others);
        };
      },
    };
  }

  /** Ends a page's session: nothing more comes from it, and what waits for it fails. */
  endSession(id: string): void {
    for (const key of this.handlers.keys()) {
      if (key.startsWith(`${id} `)) this.handlers.delete(key);
    }
    this.failWaiting((entry) => entry.sessionId === id);
  }

  /** Fails what waits for a page that will not answer any more, but keeps listening to it. */
  abandonAnswers(sessionId: string): void {
    this.failWaiting((entry) => entry.sessionId === sessionId);
  }

  close(): void {
    if (this.closed) return;
    this.closed = true;
    this.failWaiting(() => true);
    this.handlers.clear();
  }

  private send<Result>(
    sessionId: string | undefined,
    method: string,
    params: ProtocolRecord = {},
  ): Promise<Result> {
    if (this.closed) return Promise.reject(new SessionEnded(`${method}: the browser has ended.`));
    this.lastId += 1;
    const id = this.lastId;
    const answer = new Promise<Result>((resolve, reject) => {
      this.waiting.set(id, { resolve, reject, method, sessionId });
    });
    this.output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return answer;
  }

  /** Messages can be many megabytes long: pieces are joined once, when the closing byte comes. */
  private receive(piece: Buffer): void {
    let start = 0;
    for (let end = piece.indexOf(SEPARATOR); end >= 0; end = piece.indexOf(SEPARATOR, start)) {
      this.pieces.push(piece.subarray(start, end));
      const text = Buffer.concat(this.pieces).toString("utf8");
      this.pieces = [];
      start = end + 1;
      this.dispatch(JSON.parse(text) as Incoming);
    }
    if (start < piece.length) this.pieces.push(piece.subarray(start));
  }

  private dispatch(message: Incoming): void {
    if (message.id === undefined) {
      const key = handlerKey(message.sessionId, message.method ?? "");
      for (const handler of this.handlers.get(key) ?? []) handler((message.params ?? {}) as never);
      return;
    }
    const entry = this.waiting.get(message.id);
    if (!entry) return;
    this.waiting.delete(message.id);
    if (message.error) entry.reject(new Error(`${entry.method}: ${message.error.message}`));
    else entry.resolve((message.result ?? {}) as never);
  }

  private failWaiting(matches: (entry: Waiting) => boolean): void {
    for (const [id, entry] of this.waiting) {
      if (!matches(entry)) continue;
      this.waiting.delete(id);
      entry.reject(new SessionEnded(`${entry.method}: the page has gone.`));
    }
  }
}

function handlerKey(sessionId: string | undefined, event: string): string {
  return `${sessionId ?? "browser"} ${event}`;
}
