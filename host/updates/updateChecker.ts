import { textOrEmpty } from "../bridge/requestRegistry";
import type { CheckingPopup, DownloadProgress } from "./checkingPopup";
import { NO_FEED_DESCRIPTION, type UpdateClient } from "./updateClient";
import {
  type UpdateChoice,
  type UpdateDialogSpec,
  type UpdateOutcome,
  updateDialog,
} from "./updateDialogs";
import { feedFromAnswer, type ServiceAnswer } from "./updateService";
import { type OfferedUpdate, type UpdateTarget, updateChecksum } from "./verifyDownload";

export interface UpdateCheckerDeps extends UpdateTarget {
  /** Null when it cannot be loaded */
  updater: UpdateClient | null;
  /** Whether the running copy is an installed package */
  packaged: boolean;
  askService(): Promise<ServiceAnswer>;
  verifyDownload(offer: OfferedUpdate): Promise<{ ok: boolean }>;
  showDialog(dialog: UpdateDialogSpec): Promise<UpdateChoice>;
  showWaiting(progress: DownloadProgress | null): CheckingPopup;
  /** Hands over to the installer. False when the user stays after all. */
  quitAndInstall(offer: OfferedUpdate): Promise<boolean>;
  installFailed(): void;
}

interface UpdateChecker {
  /**
   * A check from the menu shows that it runs and always ends with a dialog. One at the start speaks
   * only when a version is ready to install.
   */
  check(source: "startup" | "menu"): void;
}

/**
 * The program's one object for updating itself:
 *
 *   ask the service ─► look into its feed ─► download ─► verify ─► ask for a restart ─► hand over
 */
export function createUpdateChecker(deps: UpdateCheckerDeps): UpdateChecker {
  if (deps.updater) return new Checker(deps, deps.updater);
  return {
    check(source) {
      const dialog = updateDialog({ interactive: source === "menu", outcome: "unreachable" });
      if (dialog) void deps.showDialog(dialog);
    },
  };
}

/** One check, from its start to its result. Late answers are told by the run that they belong to. */
interface Run {
  /** The user asked for it, or has joined it, and gets to see its result. */
  interactive: boolean;
  progress: DownloadProgress | null;
}

class Checker implements UpdateChecker {
  private run: Run | null = null;
  private popup: CheckingPopup | null = null;
  private showingResult = false;
  private installing = false;

  constructor(
    private readonly deps: UpdateCheckerDeps,
    private readonly client: UpdateClient,
  ) {
    // Nothing is installed that was not verified first, and nothing without the user's word.
    client.autoDownload = false;
    client.autoInstallOnAppQuit = false;
    client.allowDowngrade = false;
    client.allowPrerelease = false;
    if (deps.platform === "win32") {
      // The feed holds whole setup programs only.
      client.disableDifferentialDownload = true;
      client.disableWebInstaller = true;
    }
    client.on("update-not-available", () => this.finish("current"));
    client.on("update-available", (offer) => this.download(offer));
    client.on("download-progress", (progress) => this.publishProgress(progress));
    client.on("update-downloaded", (offer) => void this.verify(offer));
    client.on("error", (error) => {
      if (this.installing) this.failInstall();
      else this.finish(classifyUpdateError(error));
    });
  }

  check(source: "startup" | "menu"): void {
    if (this.showingResult) return;
    const interactive = source === "menu";
    if (!this.deps.packaged) {
      const dialog = updateDialog({ interactive, outcome: "unpackaged" });
      if (dialog) void this.deps.showDialog(dialog);
      return;
    }
    if (!this.run) {
      const run: Run = { interactive, progress: null };
      this.run = run;
      // On a later turn, so that the popup is on its way to the screen first.
      setImmediate(() => void this.lookForUpdate(run));
    }
    if (interactive) {
      this.run.interactive = true;
      this.openPopup(this.run.progress);
    }
  }

  private async lookForUpdate(run: Run): Promise<void> {
    try {
      const feed = feedFromAnswer(await this.deps.askService());
      if (this.run !== run) return;
      if (!feed) {
        this.finish("unavailable");
        return;
      }
      this.client.setFeedURL(feed);
      await this.client.checkForUpdates();
    } catch (error) {
      if (this.run === run) this.finish(classifyUpdateError(error));
    }
  }

  private download(offer: OfferedUpdate): void {
    if (!this.run) return;
    // What could not be verified afterwards is not downloaded in the first place.
    if (!updateChecksum(offer, this.deps)) {
      this.finish("rejected");
      return;
    }
    // A failure comes as an error event too.
    this.client.downloadUpdate().catch(() => {});
  }

  private publishProgress(progress: DownloadProgress): void {
    if (!this.run) return;
    this.run.progress = progress;
    this.popup?.progress(progress);
  }

  private async verify(offer: OfferedUpdate): Promise<void> {
    const { run } = this;
    if (!run) return;
    const { ok } = await this.deps.verifyDownload(offer).catch(() => ({ ok: false }));
    if (this.run !== run) return;
    if (ok) this.finish("ready", offer);
    else this.finish("rejected");
  }

  /** Ends the running check. Whatever else its end sets off comes too late and changes nothing. */
  private finish(outcome: Exclude<UpdateOutcome, "ready">): void;
  private finish(outcome: "ready", offer: OfferedUpdate): void;
  private finish(outcome: UpdateOutcome, offer?: OfferedUpdate): void {
    if (!this.run) return;
    const { interactive } = this.run;
    this.run = null;
    const { platform } = this.deps;
    const dialog = updateDialog({ interactive, outcome, version: offer?.version, platform });
    void this.present(dialog).then((choice) => {
      if (choice === "restart" && offer) return this.handOver(offer);
    });
  }

  /** Shows a result in place of the popup, never over it. No check starts meanwhile. */
  private async present(dialog: UpdateDialogSpec | null): Promise<UpdateChoice> {
    this.showingResult = true;
    try {
      await this.closePopup();
      return dialog ? await this.deps.showDialog(dialog) : "dismiss";
    } catch {
      return "dismiss";
    } finally {
      this.showingResult = false;
    }
  }

  private async handOver(offer: OfferedUpdate): Promise<void> {
    this.installing = true;
    try {
      if (!(await this.deps.quitAndInstall(offer))) this.installing = false;
    } catch {
      this.failInstall();
    }
  }

  private failInstall(): void {
    if (!this.installing) return;
    this.installing = false;
    this.deps.installFailed();
    // The failure may as well be that of a check begun meanwhile, which would then never end.
    this.run = null;
    const { platform } = this.deps;
    void this.present(updateDialog({ interactive: true, outcome: "rejected", platform }));
  }

  private openPopup(progress: DownloadProgress | null): void {
    if (this.popup) {
      this.popup.show();
      return;
    }
    try {
      const popup = this.deps.showWaiting(progress);
      this.popup = popup;
      void popup.closed.then(() => {
        if (this.popup === popup) this.popup = null;
      });
    } catch {
      // The check goes on, and its result still comes as a dialog.
    }
  }

  private async closePopup(): Promise<void> {
    const { popup } = this;
    this.popup = null;
    try {
      await popup?.close();
    } catch {
      // Its window stays behind; the result is worth more.
    }
  }
}

/** What a failure means to the user. Its own text may hold an address, and is never shown. */
export function classifyUpdateError(
  error: unknown,
): Extract<UpdateOutcome, "rejected" | "unavailable" | "unreachable"> {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  const text = `${textOrEmpty(code)} ${textOrEmpty(message) || textOrEmpty(error)}`.toLowerCase();
  if (/sha512|checksum|signature|codesign|developer id|code requirement/.test(text)) {
    return "rejected";
  }
  if (code === NO_FEED_DESCRIPTION || text.includes("not available")) return "unavailable";
  return "unreachable";
}
