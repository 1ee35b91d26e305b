/** From the start of the program to its first screen, beside a Chromium that shows nothing. */
import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { startBrowser } from "../../host/desktop/chromium/browserProcess";
import { findChromium } from "../findChromium.mjs";

const RUNS = 7;

export const startUpMeasurements = [
  {
    name: "Starting, to the painted welcome screen",
    unit: "ms",
    run: () => medianOf(startProgram),
  },
  {
    name: "  starting Chromium with an empty page",
    unit: "ms",
    run: () => medianOf(showEmptyPage),
  },
];

/** Starts it, tells when its page is painted, and settles once it has ended. */
type Start = (folder: string, painted: () => void) => Promise<void>;

/** Each start uses the same folder, as a user's does; the first one fills it and does not count. */
async function medianOf(start: Start): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), "lumora-start-"));
  const times: number[] = [];
  try {
    for (let run = 0; run <= RUNS; run++) {
      const before = performance.now();
      await start(folder, () => {
        if (run > 0) times.push(performance.now() - before);
      });
    }
  } finally {
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? Number.NaN;
}

function startProgram(folder: string, painted: () => void): Promise<void> {
  const script = fileURLToPath(new URL("./startedProgram.mjs", import.meta.url));
  const program = spawn(process.execPath, [script, `--user-data-dir=${folder}`], {
    env: { ...process.env, LUMORA_HEADLESS: "1" },
    stdio: ["ignore", "pipe", "inherit"],
  });
  program.stdout.on("data", (text: Buffer) => {
    if (!text.includes("painted")) return;
    painted();
    program.kill("SIGTERM");
  });
  return new Promise((resolve, reject) => {
    program.once("error", reject);
    program.once("exit", () => resolve());
  });
}

async function showEmptyPage(folder: string, painted: () => void): Promise<void> {
  const settings = { program: findChromium() ?? "chromium", profileFolder: folder, headless: true };
  const browser = startBrowser(settings, "data:text/html,<body>");
  const session = browser.pipe.browser;
  const attached = new Promise<string>((resolve) => {
    session.on<{ sessionId: string; targetInfo: { type: string } }>(
      "Target.attachedToTarget",
      ({ sessionId, targetInfo }) => {
        if (targetInfo.type === "page") resolve(sessionId);
      },
    );
  });
  await session.send("Target.setAutoAttach", {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
  });
  const page = browser.pipe.session(await attached);
  // The first document makes way for the page within its first moments.
  while (!(await page.send("Runtime.evaluate", nextFrame).catch(() => null)));
  painted();
  browser.kill();
  await browser.ended;
}

const nextFrame = {
  expression: "new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)))",
  awaitPromise: true,
};
