import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { expect } from "vitest";
import { type ChromiumShell, createChromiumShell } from "../../host/desktop/chromium/chromiumShell";
import type { DesktopShell } from "../../host/desktop/desktopShell";
import { createScriptedShell } from "../../host/desktop/scripted/scriptedShell";

/** Waits until the value is as expected; patiently, since the browser shares a busy machine. */
export const soon = <Value>(read: () => Value) => expect.poll(read, { timeout: 20_000 });

/** A desktop under test, with a folder of its own for user data. */
export interface StartedDesktop<Shell extends DesktopShell = DesktopShell> {
  shell: Shell;
  folder: string;
  /** Whether the process would have ended. */
  hasExited(): boolean;
  end(): Promise<void>;
}

/** The page's own code: it tells the host when it comes and goes, and leaves a mark to find again. */
const page = `<!doctype html><html lang="en"><meta charset="utf-8"><title>Test page</title>
<script>
  globalThis.mark = String(Math.random());
  addEventListener("pagehide", () => globalThis.ondrel?.writeRecoveryNow({ content: "bye" }));
</script>
<body style="margin: 0; height: 100vh">A page</body></html>`;

export async function startChromium(
  options: { folder?: string; argv?: string[] } = {},
): Promise<StartedDesktop<ChromiumShell>> {
  process.env.LUMORA_HEADLESS ??= "1";
  const folder = options.folder ?? mkdtempSync(join(tmpdir(), "lumora-desktop-"));
  const client = join(folder, "client");
  mkdirSync(client, { recursive: true });
  for (const name of ["index.html", "other.html"]) writeFileSync(join(client, name), page);
  let hasExited = false;
  const shell = createChromiumShell({
    clientFolder: client,
    pageScripts: fileURLToPath(new URL("../../build/host/pages", import.meta.url)),
    version: "1.2.3",
    packaged: false,
    argv: options.argv ?? [],
    exit: () => {
      hasExited = true;
    },
  });
  shell.folders.pinUserData(join(folder, "user-data"));
  return {
    shell,
    folder,
    hasExited: () => hasExited,
    async end() {
      await shell.windows.end();
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

export async function startScripted(): Promise<StartedDesktop> {
  const shell = createScriptedShell();
  return { shell, folder: "", hasExited: () => shell.ended, end: async () => {} };
}
