/** From the start of the program to its first screen, beside a Chromium that shows nothing. */
import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

const RUNS = 9;

export const startUpMeasurements = [
  {
    name: "Starting, to the painted welcome screen",
    unit: "ms",
    run: () => medianOf("startedProgram.mjs", (folder) => `--user-data-dir=${folder}`),
  },
  {
    name: "  until the program behind it has loaded",
    unit: "ms",
    run: () => medianOf("startedProgram.mjs", (folder) => `--user-data-dir=${folder}`, "ready"),
  },
  {
    name: "  starting Chromium with an empty page",
    unit: "ms",
    run: () => medianOf("emptyPage.mjs", (folder) => folder),
  },
];

/** Each start uses the same folder, as a user's does; the first one fills it and does not count. */
async function medianOf(
  script: string,
  argument: (folder: string) => string,
  until = "painted",
): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), "lumora-start-"));
  const times: number[] = [];
  try {
    for (let run = 0; run <= RUNS; run++) {
      const time = await timeToPaint(script, argument(folder), until);
      if (run > 0) times.push(time);
    }
  } finally {
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? Number.NaN;
}

/**
 * Settles once the script, which is asked to end as soon as it says "painted", has ended. It may
 * name the moment.
 */
function timeToPaint(script: string, argument: string, until: string): Promise<number> {
  const before = Date.now();
  let painted = Number.NaN;
  const program = spawn(
    process.execPath,
    [fileURLToPath(new URL(script, import.meta.url)), argument],
    {
      env: { ...process.env, LUMORA_HEADLESS: "1", BENCH_UNTIL: until },
      stdio: ["ignore", "pipe", "inherit"],
    },
  );
  program.stdout.on("data", (text: Buffer) => {
    const [said, moment = Date.now()] = /painted ?([\d.]+)?/.exec(text.toString()) ?? [];
    if (!said) return;
    painted = Number(moment) - before;
    program.kill("SIGTERM");
  });
  return new Promise((resolve, reject) => {
    program.once("error", reject);
    program.once("exit", () => resolve(painted));
  });
}
