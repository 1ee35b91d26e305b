import fs from "node:fs";
import path from "node:path";
import { onTestFinished } from "vitest";
import { temporaryFolder } from "../../../tests/fixtures/temporaryFolder";
import { drainFileTasks } from "../../files/fileTasks";
import { startHost } from "../../lifecycle/startHost";
import { recoveryFilePath } from "../../stores/recoveryCopy";
import {
  createScriptedShell,
  type ScriptedShell,
  type ScriptedShellOptions,
} from "./scriptedShell";
import type { ScriptedWindow } from "./scriptedWindow";

interface StartedHost {
  shell: ScriptedShell;
  folder: string;
  /** The newest main window */
  main(): ScriptedWindow;
  recovery: {
    write(content?: string): void;
    /** Whether the copy is there once all file work has ended. */
    exists(): Promise<boolean>;
  };
}

/** The whole host on a scripted desktop, with a folder of its own that goes with the test. */
export async function startedHost(options: ScriptedShellOptions = {}): Promise<StartedHost> {
  const folder = temporaryFolder();
  fs.writeFileSync(path.join(folder, "index.html"), "<script src='client-1.js'></script>");
  const userData = path.join(folder, "user-data");
  const shell = createScriptedShell({ folder, userDataSwitch: userData, ...options });
  onTestFinished(async () => {
    // Windows remember their place a moment later, which would bring the folder back.
    for (const window of shell.openWindows()) window.destroy();
    await drainFileTasks();
  });
  await startHost(shell, { clientFolder: folder, developmentServer: null });
  await settled();

  const recoveryFile = recoveryFilePath(userData);
  return {
    shell,
    folder,
    main() {
      const window = shell.windows.findLast((candidate) => candidate.options.bridge === "drawing");
      if (!window) throw new Error("No main window was opened.");
      return window;
    },
    recovery: {
      write(content = "{}") {
        fs.mkdirSync(path.dirname(recoveryFile), { recursive: true });
        fs.writeFileSync(recoveryFile, JSON.stringify({ version: 1, content }));
      },
      async exists() {
        await settled();
        await drainFileTasks();
        return fs.existsSync(recoveryFile);
      },
    },
  };
}

/** Lets everything happen that waits for nothing but its turn. */
export function settled(): Promise<void> {
  return new Promise((resolve) => setImmediate(resolve));
}
