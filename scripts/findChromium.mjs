/** Where a Chromium stands on this machine; Chrome and Edge serve as well. */
import { accessSync, constants, statSync } from "node:fs";
import { delimiter, join } from "node:path";

const namesOnPath = [
  "chromium",
  "chromium-browser",
  "google-chrome",
  "google-chrome-stable",
  "microsoft-edge",
  "microsoft-edge-stable",
  "chrome",
  "msedge",
];

/** The path of the program, or null. `LUMORA_CHROMIUM` names one to use before all others. */
export function findChromium(env = process.env, platform = process.platform) {
  const isWindows = platform === "win32";
  const folders = (env.PATH ?? env.Path ?? "").split(delimiter).filter(Boolean);
  const onPath = namesOnPath.flatMap((name) =>
    folders.map((folder) => join(folder, isWindows ? `${name}.exe` : name)),
  );
  const candidates = [
    env.LUMORA_CHROMIUM,
    // Behind Debian's start script, which takes a tenth of a second for itself.
    platform === "linux" && "/usr/lib/chromium/chromium",
    ...onPath,
    ...usualPlaces(env, platform),
  ];
  return candidates.find((path) => path && canRun(path)) ?? null;
}

function usualPlaces(env, platform) {
  if (platform === "darwin") {
    const programs = ["Chromium", "Google Chrome", "Microsoft Edge"];
    return ["/Applications", join(env.HOME ?? "", "Applications")].flatMap((folder) =>
      programs.map((name) => join(folder, `${name}.app`, "Contents", "MacOS", name)),
    );
  }
  if (platform === "win32") {
    const programs = [
      "Chromium\\Application\\chrome.exe",
      "Google\\Chrome\\Application\\chrome.exe",
      "Microsoft\\Edge\\Application\\msedge.exe",
    ];
    return [env.LOCALAPPDATA, env.PROGRAMFILES, env["PROGRAMFILES(X86)"]]
      .filter(Boolean)
      .flatMap((folder) => programs.map((name) => join(folder, name)));
  }
  return ["/opt/google/chrome/chrome", "/opt/microsoft/msedge/msedge", "/snap/bin/chromium"];
}

function canRun(path) {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}
