/*
 * Runs the macOS status script in a Node VM context and checks it from the inside out: the step
 * that picks the next phase, the layout of a phase, the reading of the handover record, the loop
 * that joins them, and at last a whole run on real files. Each call of statusScript loads the
 * script afresh, so no test inherits another's globals. The loop gets a bridge with a made-up
 * clock, the whole run the toolkit from fakeCocoa. The Windows script is read as bytes and not
 * executed.
 */
import fs from "node:fs";
import path from "node:path";
import { createContext, runInContext } from "node:vm";
import { expect, test } from "vitest";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";

/** The macOS script as its runner sees it: one plain script, whose functions are global. */
interface StatusScript {
  nextStatus(state: object, seen: object, config: object): Record<string, unknown>;
  statusLayout(phase: string, config: object): Layout;
  openedVersion(handover: string | null, token: string): string | null;
  followUpdate(config: object, bridge: object): void;
  run(argv: string[]): void;
}
interface Frame {
  x: number;
  y: number;
  w: number;
  h: number;
}
interface Layout extends Record<"icon" | "title" | "detail", Frame> {
  bar: Frame | null;
  buttons: (Frame & { label: string; primary: boolean })[];
}

/**
 * With startedAt at 0, the times in the table below read as milliseconds since the update began.
 */
const CONFIG = { token: "run-1", version: "2.12.0", fromVersion: "2.11.6", startedAt: 0 };
const SECOND = 1000;
const MINUTE = 60 * SECOND;

// Each row gives phase, since, appGoneAt, what is seen, and the fields that must follow.
// Neighbouring rows pin both sides of a limit: with the old copy gone at 10, MINUTE + 9 still
// waits and MINUTE + 10 is late, so that minute counts from appGoneAt; in phase opening it counts
// from since. The half hour counts from the start at 0: the last row closes at 30 * MINUTE
// although its phase began at 15.
test.each([
  // The old copy does not quit.
  ["updating", 0, null, { now: MINUTE, appRunning: true }, { phase: "updating", close: false }],
  ["updating", 0, null, { now: 5 * MINUTE, appRunning: true }, { close: true }],
  // It has quit, and the new one opens.
  ["updating", 0, null, { now: 10 * SECOND }, { appGoneAt: 10 * SECOND, close: false }],
  ["updating", 0, 10, { now: 12, opened: "2.12.0" }, { close: true }],
  ["updating", 0, 10, { now: 15, opened: "2.11.6" }, { phase: "mismatch", since: 15 }],
  // A new copy runs, and says nothing.
  ["updating", 0, 10, running(20 * SECOND), { phase: "updating", close: false }],
  ["updating", 0, 10, running(26 * SECOND), { close: true }],
  // Nothing opens.
  ["updating", 0, 10, { now: MINUTE + 9 }, { phase: "updating" }],
  ["updating", 0, 10, { now: MINUTE + 10 }, { phase: "late" }],
  ["updating", 0, 10, { now: 20, action: "open" }, { phase: "updating", openApp: false }],
  ["late", 0, 10, { now: 80, action: "open" }, { phase: "opening", since: 80, openApp: true }],
  ["opening", 80, 10, { now: MINUTE + 79 }, { phase: "opening", openApp: false }],
  ["opening", 80, 10, { now: MINUTE + 80 }, { phase: "late" }],
  // The user has read it, or has gone.
  ["mismatch", 15, 10, { now: 30 * MINUTE - 1 }, { phase: "mismatch", close: false }],
  ["mismatch", 15, 10, { now: 20, action: "close" }, { close: true }],
  ["late", 15, 10, { now: 30 * MINUTE }, { close: true }],
])("in phase %s since %s, the old copy gone at %s, %j leads to %j", (phase, since, appGoneAt, seen, expected) => {
  const quiet = { appRunning: false, opened: null, running: null, action: null };
  const next = statusScript().nextStatus({ phase, since, appGoneAt }, { ...quiet, ...seen }, CONFIG);
  expect(next).toMatchObject(expected);
});

function running(now: number) {
  // The copy has run since second 11, so a now of 20 seconds finds it 9 seconds old and still
  // waited for, while 26 seconds finds it 15 seconds old and ends the wait.
  return { now, running: { version: "2.12.0", since: 11 * SECOND } };
}

test.each(["updating", "late", "opening", "mismatch"])("everything fits in phase %s", (phase) => {
  const { icon, title, detail, bar, buttons } = statusScript().statusLayout(phase, CONFIG);
  for (const { x, y, w, h } of [icon, title, detail, ...(bar ? [bar] : []), ...buttons]) {
    expect(x >= 0 && y >= 0 && x + w <= 440 && y + h <= 150).toBe(true);
  }
  const [first, second] = buttons;
  // The first button is the rightmost. The strict comparison demands a gap, and a phase with fewer
  // than two buttons has nothing to compare.
  if (first && second) expect(second.x + second.w).toBeLessThan(first.x);
});

test("only the own update's record counts", () => {
  const { openedVersion } = statusScript();
  const record = '{"token":"run-1","opened":"2.12.0"}';
  expect(openedVersion(record, "run-1")).toBe("2.12.0");
  // In turn: another update's token, a record without a version, broken JSON, JSON that parses to
  // null and so has no fields to read, and no record at all.
  for (const other of [record.replace("run-1", "run-2"), '{"token":"run-1"}', "{", "null", null]) {
    expect(openedVersion(other, "run-1")).toBeNull();
  }
});

test("an update that hangs is followed through the user's help to its end", () => {
  let now = 0;
  const events: string[] = [];
  const bridge = {
    now: () => now,
    log: () => {},
    show: (_layout: Layout, words: { title: string }) => events.push(words.title),
    pump(seconds: number) {
      now += seconds * SECOND;
      // The clock moves only through pump, and the click comes at exactly 75,200 ms, so the loop's
      // steps must add up to that instant. By then the minute without a new copy is over.
      return now === 75 * SECOND + 200 ? "open" : null;
    },
    appRunning: () => false,
    runningCopy: () => null,
    readHandover: () => (now > 78 * SECOND ? '{"token":"run-1","opened":"2.12.0"}' : null),
    openApp: () => events.push("opens the program"),
    finish: () => events.push("ends"),
  };
  statusScript().followUpdate(CONFIG, bridge);
  // The list is exact, so a window shown again with the same words on each turn would fail it.
  expect(events).toEqual([
    "Updating Lumora to 2.12.0.",
    "Lumora hasn't reopened.",
    "opens the program",
    "Opening Lumora…",
    "ends",
  ]);
});

test("the macOS window opens, sees the new version and leaves nothing but its log", () => {
  const folder = temporaryFolder();
  const tempDir = path.join(folder, "temporary");
  const [handoverPath, logPath] = [path.join(folder, "handover"), path.join(folder, "log")];
  const configPath = path.join(tempDir, "config.json");
  fs.mkdirSync(tempDir);
  // The new version is on record before the run begins, so the script can close from its first
  // phase, as the log's last line must show.
  fs.writeFileSync(handoverPath, '{"token":"run-1","opened":"2.12.0"}');
  const config = { ...CONFIG, startedAt: Date.now(), handoverPath, logPath, tempDir, iconPath: "i" };
  fs.writeFileSync(configPath, JSON.stringify(config));

  const cocoa = fakeCocoa();
  statusScript(cocoa).run([configPath]);
  expect(cocoa.registered).toEqual(["LumoraRelaunchActions"]);
  expect(fs.readdirSync(folder)).toEqual(["log"]);
  expect(fs.readFileSync(logPath, "utf8")).toMatch(
    /Z showing updating for 2\.11\.6 -> 2\.12\.0\n(.*\n)*.*Z closing in phase updating\n$/,
  );
});

test("the Windows script holds no byte that depends on the system's code page", () => {
  // Read as latin1, each byte becomes one character, so a byte order mark or any part of a
  // multi-byte character falls outside the allowed range.
  const script = fs.readFileSync(path.join(import.meta.dirname, "relaunchStatusHelper.ps1"), "latin1");
  expect(script).toMatch(/^[\t\n\r\x20-\x7e]+$/);
});

function statusScript(globals: object = {}): StatusScript {
  const script = fs.readFileSync(path.join(import.meta.dirname, "relaunchStatusHelper.js"), "utf8");
  const context = createContext({ ...globals });
  // Function declarations of a plain script become properties of the context object, which is why
  // that object can be returned as the script's interface. Calls without globals also need the
  // script to load without using the toolkit.
  runInContext(script, context);
  return context as unknown as StatusScript;
}

/** The script runner's toolkit: its file calls work, and all else answers with more of itself. */
function fakeCocoa() {
  const registered: string[] = [];
  // The target is a function because a proxy can be called only if its target can. Reading a
  // property or calling it yields the same proxy again, so chains of any length work, and
  // conversion to a primitive gives 0.
  const anything: unknown = new Proxy(() => {}, {
    get: (_target, name) => (name === Symbol.toPrimitive ? () => 0 : anything),
    set: () => true,
    apply: () => anything,
  });
  const text = (value: string) => ({
    isNil: () => false,
    value,
    writeToFileAtomicallyEncodingError: (file: string) => fs.writeFileSync(file, value),
  });
  const toolkit: Record<string, unknown> = {
    NSString: {
      stringWithContentsOfFileEncodingError: (file: string) => text(fs.readFileSync(file, "utf8")),
    },
    NSFileManager: {
      defaultManager: {
        removeItemAtPathError: (file: string) => fs.rmSync(file, { recursive: true }),
      },
    },
    NSRunningApplication: {
      runningApplicationsWithBundleIdentifier: () => ({ count: 0 }),
      runningApplicationWithProcessIdentifier: () => ({ isNil: () => true }),
    },
  };
  return {
    registered,
    $: new Proxy(text, { get: (_target, name) => toolkit[String(name)] ?? anything }),
    ObjC: {
      import() {},
      registerSubclass: ({ name }: { name: string }) => registered.push(name),
      unwrap: ({ value }: { value: string }) => value,
    },
  };
}
