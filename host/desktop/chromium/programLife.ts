import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { DesktopLife, SecondLaunch } from "../desktopShell";
import { Listeners } from "../listeners";
import type { PageWindows } from "./pageWindows";
import { type InstanceLock, takeInstanceLock } from "./singleInstance";

interface LifeParts {
  argv: string[];
  exit: (code: number) => void;
  userData: () => string;
  windows: PageWindows;
  /**
   * No other copy uses the user-data folder: what is left there belongs to nobody. Fails when the
   * folder can't take what the browser needs.
   */
  onOnlyCopy: () => void;
}

/** What the process still has to write gets this long before it ends. */
const EXIT_LIMIT_MS = 2000;

/** Two signals within this time mean that the user does not want to be asked. */
const INSIST_MS = 3000;

/** The program's life: one copy, its windows, and an end that loses nothing. */
export class ProgramLife implements DesktopLife {
  readonly argv: string[];
  private ready = false;
  private lock: InstanceLock | null = null;
  /** In place of a user-data folder that can't be written */
  private temporaryFolder: string | null = null;
  private ending = false;
  private stopAsked = false;
  private readonly secondLaunches = new Listeners<[SecondLaunch]>();
  /** Launches that came before anybody listened */
  private early: SecondLaunch[] | null = [];
  private readonly beforeQuit = new Listeners<[]>();
  private readonly lastClosed = new Listeners<[]>();
  private readonly exitWork: (() => Promise<void>)[] = [];

  constructor(private readonly parts: LifeParts) {
    this.argv = parts.argv;
    for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) {
      process.on(signal, () => this.stopFromOutside());
    }
    // A mistake in one command must not take the drawing down with it.
    for (const failure of ["uncaughtException", "unhandledRejection"] as const) {
      process.on(failure, (error) => console.error(error));
    }
  }

  async takeSingleInstanceLock(data: unknown): Promise<boolean> {
    const launch = { argv: this.argv, workingFolder: process.cwd(), data };
    try {
      this.lock = await takeInstanceLock(this.parts.userData(), launch, (second) => {
        if (this.ending) return false;
        if (this.early) this.early.push(second);
        else this.secondLaunches.call(second);
        return true;
      });
      if (!this.lock) return false;
      this.parts.onOnlyCopy();
    } catch {
      // The folder can't be written, or its disk is full. Drawings elsewhere can still be worked on.
      this.temporaryFolder = mkdtempSync(join(tmpdir(), "lumora-"));
    }
    this.parts.windows.warmUp();
    return true;
  }

  /** Where the browser keeps its files, and files lie that are on their way. */
  workFolder(): string {
    return this.temporaryFolder ?? this.parts.userData();
  }

  onSecondLaunch(handler: (launch: SecondLaunch) => void): void {
    this.secondLaunches.add(handler);
    const waiting = this.early ?? [];
    this.early = null;
    for (const launch of waiting) handler(launch);
  }

  /** The desktop hands files over as arguments of a second launch. */
  onOpenFile(_handler: (path: string) => void): void {}
  /** Without a dock icon of its own, the program is activated by a second launch. */
  onReopen(_handler: () => void): void {}

  async whenReady(): Promise<void> {
    this.ready = true;
    this.parts.windows.warmUp();
  }
  isReady(): boolean {
    return this.ready;
  }

  quit(): void {
    if (this.ending) return;
    if (!this.ready) {
      this.endNow(0);
      return;
    }
    this.beforeQuit.call();
    const windows = this.parts.windows.all();
    // One window that stays keeps all of them open: nothing is lost by halves.
    if (windows.some((window) => !window.mayClose())) return;
    this.ending = true;
    void Promise.all(windows.map((window) => window.leaveNow())).then(() => this.end(0));
  }

  onBeforeQuit(handler: () => void): void {
    this.beforeQuit.add(handler);
  }
  onLastWindowClosed(handler: () => void): void {
    this.lastClosed.add(handler);
  }
  onExit(finish: () => Promise<void>): void {
    this.exitWork.push(finish);
  }

  lastWindowClosed(): void {
    if (!this.ending) this.lastClosed.call();
  }

  /** A copy without the lock runs beside another one, and two browsers can't share a profile. */
  profileName(): string {
    return this.lock ? "Browser" : "Browser for development";
  }

  /** Ends the process after its last work, without asking anybody. */
  async end(code: number): Promise<void> {
    this.ending = true;
    const work = Promise.allSettled(this.exitWork.map((finish) => finish()));
    await Promise.race([
      Promise.all([work, this.parts.windows.end()]),
      new Promise((resolve) => setTimeout(resolve, EXIT_LIMIT_MS)),
    ]);
    // Only now: the next copy needs the browser's profile for itself.
    this.lock?.release();
    if (this.temporaryFolder) rmSync(this.temporaryFolder, { recursive: true, force: true });
    this.parts.exit(code);
  }

  private endNow(code: number): void {
    this.ending = true;
    this.parts.exit(code);
  }

  /** Ctrl+C in the terminal asks as every quit does; a second one insists. */
  private stopFromOutside(): void {
    if (this.stopAsked) this.endNow(130);
    this.stopAsked = true;
    setTimeout(() => {
      this.stopAsked = false;
    }, INSIST_MS).unref();
    this.quit();
  }
}
