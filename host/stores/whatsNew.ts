import { join } from "node:path";
import { isRecord } from "../../src/foundations/model/files/unknownValues";
import { slugText } from "../../src/foundations/model/text/textRules";
import type { RequestRegistry } from "../bridge/requestRegistry";
import type { FileSystem } from "../files/atomicWrites";
import { replaceFileUnflushed } from "../files/blockingWrites";

const WHATS_NEW_FILE = "whats-new.json";

const whatsNewPath = (userData: string): string => join(userData, WHATS_NEW_FILE);

/** The heading of a version on the guide's page of changes: "2.11.7" stands at "2-11-7". */
export function versionAnchor(version: string): string {
  return slugText(version);
}

export function registerWhatsNewRequest(host: {
  requests: RequestRegistry;
  fs: FileSystem;
  userData: string;
  shell: { version: string };
}): void {
  const { fs, shell } = host;
  const file = whatsNewPath(host.userData);
  host.requests.onRequest("ondrel:whatsNewOnLaunch", {
    from: "mainWindow",
    answer() {
      const { show, seenVersion } = decideWhatsNew(readSeenVersion(fs, file), shell.version);
      try {
        writeSeenVersion(fs, file, seenVersion);
      } catch {
        // The news may then show once more, which harms nobody.
      }
      return { show, version: shell.version };
    },
    refuse: () => ({ show: false, version: "" }),
  });
}

/** The last version whose news the user was offered, or null. */
function readSeenVersion(fs: FileSystem, file: string): string | null {
  try {
    const stored: unknown = JSON.parse(fs.readFileSync(file, "utf8"));
    const seen = isRecord(stored) ? stored.seenVersion : null;
    return typeof seen === "string" && seen !== "" ? seen : null;
  } catch {
    return null;
  }
}

function writeSeenVersion(fs: FileSystem, file: string, version: string): void {
  if (version === "") return;
  replaceFileUnflushed(fs, file, `${JSON.stringify({ seenVersion: version }, null, 2)}\n`);
}

/** News show once after an update: never on a first install, never twice for one version. */
function decideWhatsNew(
  seenVersion: string | null,
  currentVersion: string,
): { show: boolean; seenVersion: string } {
  const isUpdate = seenVersion !== null && seenVersion !== currentVersion;
  return { show: isUpdate && currentVersion !== "", seenVersion: currentVersion };
}
