import { randomUUID } from "node:crypto";
import path from "node:path";
import { isRecord } from "../../src/foundations/model/files/unknownValues";
import type { FileSystem } from "../files/atomicWrites";

/** A service that accepts the request and then stays silent must not keep a check open for good. */
const ANSWER_LIMIT_MS = 30_000;

/** The service's answer, with nothing in it that the program does not use. */
export type ServiceAnswer =
  { decision: "allow"; feedUrl: unknown; requestHeaders: unknown } | { decision: "deny" };

/**
 * Where new versions are. The headers may hold a credential that lives for minutes: the feed goes
 * to the update client and nowhere else, neither to a file nor to a dialog.
 */
export interface UpdateFeed {
  provider: "generic";
  url: string;
  requestHeaders?: Record<string, string>;
}

/**
 * Asks the service that decides whether this installation may update, and names its feed. Fails when
 * it cannot be reached or answers badly.
 */
export async function askUpdateService(request: {
  fetchImpl: typeof fetch;
  serviceUrl: string;
  machineId: string;
  version: string;
  timeLimitMs?: number;
}): Promise<ServiceAnswer> {
  const version = request.version.trim();
  const response = await request.fetchImpl(`${request.serviceUrl.replace(/\/$/, "")}/entitlement`, {
    method: "POST",
    headers: { "content-type": "application/json", accept: "application/json" },
    body: JSON.stringify({ machineId: request.machineId, ...(version ? { version } : {}) }),
    signal: AbortSignal.timeout(request.timeLimitMs ?? ANSWER_LIMIT_MS),
  });
  if (!response.ok) {
    throw Object.assign(new Error(`The update service answered ${response.status}`), {
      code: "ERR_UPDATER_SERVICE",
    });
  }
  const answer = (await response.json()) as Partial<Record<string, unknown>> | null;
  if (answer?.decision !== "allow") return { decision: "deny" };
  return {
    decision: "allow",
    feedUrl: answer.feedUrl,
    requestHeaders: answer.requestHeaders,
  };
}

/**
 * The feed of an allowing answer, or null. A feed without encryption is none: whoever sits on the
 * way could exchange a version together with its checksum, and read the credential.
 */
export function feedFromAnswer(answer: ServiceAnswer): UpdateFeed | null {
  if (answer.decision !== "allow") return null;
  const { feedUrl, requestHeaders } = answer;
  if (typeof feedUrl !== "string" || !isSafeDownloadAddress(feedUrl)) return null;
  const feed: UpdateFeed = { provider: "generic", url: feedUrl };
  if (isRecord(requestHeaders)) feed.requestHeaders = requestHeaders as Record<string, string>;
  return feed;
}

/** Encrypted, or served by this very machine. */
export function isSafeDownloadAddress(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  if (protocol === "https:") return true;
  return protocol === "http:" && ["127.0.0.1", "[::1]", "localhost"].includes(hostname);
}

export function machineIdPath(userDataDir: string): string {
  return path.join(userDataDir, "update-machine-id");
}

/**
 * The random id by which the service knows this installation. A damaged file gets a new id. Fails
 * when a new id cannot be stored: the service would count every check as another installation.
 */
export function readOrCreateMachineId(fs: FileSystem, filePath: string): string {
  const stored = readText(fs, filePath).trim();
  if (/^[0-9a-f-]{36}$/i.test(stored)) return stored;
  const id = randomUUID();
  fs.mkdirSync(path.dirname(filePath), { recursive: true });
  fs.writeFileSync(filePath, `${id}\n`, { mode: 0o600 });
  return id;
}

function readText(fs: FileSystem, filePath: string): string {
  try {
    return fs.readFileSync(filePath, "utf8");
  } catch {
    return "";
  }
}
