/*
 * Draws the screen from which a project is opened or started, with the recent projects beside the
 * two main actions. It keeps no state: what it shows comes in as props, and each click goes out
 * through a callback. A row whose file is missing does not open but reports itself, and the
 * question about it appears once the owner passes that project back as missingProject.
 */
import { ChevronRight, FilePlus, FolderOpen } from "lucide-react";
import { isMacPlatform, shortcutLabel } from "../../foundations/model/editing/keyboard";
import type { AppInfo, RecentProject } from "../../foundations/model/files/bridgeContract";
import { type ButtonIcon, HelpButton, TextButton } from "../../foundations/views/controls/buttons";
import { DialogCard } from "../../foundations/views/dialogs/DialogCard";
import {
  homeRelativeFolder,
  missingProjectText,
  relativeOpenedTime,
  welcomeTexts,
} from "../model/shellTexts";
import type { MissingProject } from "../services/shellState";
import { dragStripClass } from "./AppHeader";
import { LogoTile } from "./LogoTile";
import styles from "./WelcomeScreen.module.css";

export function HomeHeader({ onOpen, onNew }: { onOpen: () => void; onNew: () => void }) {
  return (
    <header className={`${styles.header} ${dragStripClass()}`}>
      <span>Lumora</span>
      <span>
        <TextButton tone="quiet" onClick={onOpen}>
          Open
        </TextButton>
        <TextButton tone="quiet" onClick={onNew}>
          New
        </TextButton>
      </span>
    </header>
  );
}

interface WelcomeScreenProps {
  /**
   * Null where no host tells of itself, as in a plain web page. The version line is then empty,
   * and the shortcuts are written for the browser's platform.
   */
  appInfo: AppInfo | null;
  /** Null until they are known. */
  projects: readonly RecentProject[] | null;
  /**
   * Its dialog is open as long as this is set. The owner must clear it after both answers, since
   * the screen has no state to close the dialog with.
   */
  missingProject: MissingProject | null;
  onOpen: () => void;
  onNew: () => void;
  onOpenRecent: (path: string) => void;
  onMissing: (project: MissingProject) => void;
  onKeepMissing: () => void;
  /**
   * Comes from two places: the Remove button of a row and the dialog about a missing project.
   */
  onForget: (path: string) => void;
}

export function WelcomeScreen(props: WelcomeScreenProps) {
  const { appInfo, missingProject } = props;
  // A plain web page has no host that names the platform, but it knows its browser's.
  const isMac = appInfo?.platform ? appInfo.platform === "darwin" : isMacPlatform();
  // Only writes the shortcut out; this screen does not listen for the key.
  const keyText = (key: string) => shortcutLabel({ key, mod: true }, isMac);
  return (
    <main id="homeEmpty" className={styles.screen} aria-labelledby="welcomeName">
      <div className={styles.columns}>
        <section>
          <LogoTile size={112} />
          <div className={styles.title}>
            <h1 id="welcomeName">Lumora</h1>
            <HelpButton id="welcomeHelp" topic="quickstart" />
          </div>
          <p id="welcomeVersion" className={styles.version}>
            {appInfo?.version && `Version ${appInfo.version}`}
          </p>
          <p id="welcomeTagline" className={styles.tagline}>
            {welcomeTexts.tagline}
          </p>
          <WelcomeAction
            id="welcomeOpen"
            icon={FolderOpen}
            label={welcomeTexts.openLabel}
            hint={welcomeTexts.openHint}
            shortcut={keyText("O")}
            primary
            onClick={props.onOpen}
          />
          <WelcomeAction
            id="welcomeNew"
            icon={FilePlus}
            label={welcomeTexts.newLabel}
            hint={welcomeTexts.newHint}
            shortcut={keyText("N")}
            onClick={props.onNew}
          />
        </section>
        <section>
          <h2 className={styles.recentTitle}>Recent projects</h2>
          <RecentList {...props} />
        </section>
      </div>
      <MakerCredit />
      {missingProject && (
        <MissingProjectDialog
          project={missingProject}
          onKeep={props.onKeepMissing}
          onRemove={props.onForget}
        />
      )}
    </main>
  );
}

/**
 * The icon is renamed because JSX takes a lower-case tag for an HTML element. The id must be
 * unique in the page and also names the shortcut's element: welcomeOpen gives welcomeOpenKey.
 */
function WelcomeAction({
  id,
  icon: Icon,
  label,
  hint,
  shortcut,
  primary = false,
  onClick,
}: {
  id: string;
  icon: ButtonIcon;
  label: string;
  hint: string;
  shortcut: string;
  primary?: boolean;
  onClick: () => void;
}) {
  return (
    <button
      type="button"
      id={id}
      className={`${styles.action} ${primary ? styles.primary : ""}`}
      onClick={onClick}
    >
      <Icon size={20} strokeWidth={2} />
      <span className={styles.actionText}>
        <span className={styles.actionLabel}>{label}</span>
        <span className={styles.hint}>{hint}</span>
      </span>
      <span id={`${id}Key`} className={styles.key}>
        {shortcut}
      </span>
    </button>
  );
}

function RecentList({ projects, appInfo, ...commands }: WelcomeScreenProps) {
  // One moment for all rows, so that two projects of one minute never differ.
  const now = Date.now();
  // Not known yet is not the same as empty: drawing nothing here keeps the text for an empty list
  // from flashing up before the projects arrive.
  if (!projects) return null;
  if (projects.length === 0) {
    return (
      <p id="welcomeRecentEmpty" className={styles.empty}>
        <strong>{welcomeTexts.emptyTitle}</strong>
        {welcomeTexts.emptyText}
      </p>
    );
  }
  // The rows keep the order in which they are given. The path is the key, so it may occur only
  // once in the list.
  return (
    <ol id="welcomeRecent" className={styles.recent}>
      {projects.map((project) => (
        <RecentRow
          key={project.path}
          project={project}
          home={appInfo?.home ?? ""}
          now={now}
          onOpen={commands.onOpenRecent}
          onMissing={commands.onMissing}
          onForget={commands.onForget}
        />
      ))}
    </ol>
  );
}

function RecentRow({
  project,
  home,
  now,
  onOpen,
  onMissing,
  onForget,
}: {
  project: RecentProject;
  home: string;
  now: number;
  onOpen: (path: string) => void;
  onMissing: (project: MissingProject) => void;
  onForget: (path: string) => void;
}) {
  const { path, name, folder, kind, openedAt, missing } = project;
  // Whatever is not of this kind gets the LUMO badge.
  const isOldKind = kind === "krn";
  // A missing project keeps its row clickable, but the click then asks about it and opens nothing.
  // Its Remove button stands beside the row's button and not within it: HTML allows no button
  // inside another, and a click on the inner one would also reach the outer.
  return (
    <li>
      <button
        type="button"
        className={styles.project}
        title={missing ? `Not found: ${path}` : path}
        onClick={() => (missing ? onMissing({ name, path }) : onOpen(path))}
      >
        <span className={`${styles.badge} ${isOldKind ? styles.oldKind : ""}`}>
          {isOldKind ? "KRN" : "LUMO"}
        </span>
        <span className={styles.projectText}>
          <span className={`${styles.projectName} ${missing ? styles.projectGone : ""}`}>
            {name}
          </span>
          <span className={styles.folder}>{homeRelativeFolder(folder, home)}</span>
        </span>
        <span className={`${styles.when} ${missing ? styles.whenGone : ""}`}>
          {missing ? "Not found" : relativeOpenedTime(openedAt, now)}
        </span>
      </button>
      {missing && (
        <span className={styles.remove}>
          <TextButton
            tone="quiet"
            title={`Take ${name} off this list`}
            onClick={() => onForget(path)}
          >
            Remove
          </TextButton>
        </span>
      )}
    </li>
  );
}

/** Set when the program is built; without it the credit is no link. */
const makerAddress: string | undefined = import.meta.env.VITE_MAKER_ADDRESS;

function MakerCredit() {
  // Made once for both cases, so that the credit looks the same with and without a link.
  const content = (
    <>
      <svg
        className={styles.makerLogo}
        width="48"
        height="48"
        viewBox="0 0 48 48"
        aria-hidden="true"
      >
        <path d="M14.3 15.5 24 33.5l9.7-18" />
        <path d="M20.5 15.2l3.5 6.6 3.5-6.6" />
      </svg>
      {welcomeTexts.makerCredit}
    </>
  );
  if (!makerAddress) {
    return (
      <div id="welcomeVendral" className={styles.maker}>
        {content}
      </div>
    );
  }
  // Opens apart from this window. With noreferrer, which includes noopener, the opened page learns
  // neither where the click came from nor gets a handle on this window.
  return (
    <a
      id="welcomeVendral"
      className={styles.maker}
      href={makerAddress}
      target="_blank"
      rel="noreferrer"
    >
      {content}
    </a>
  );
}

/**
 * To cancel is to keep, so leaving the dialog takes nothing off the list. The focus starts on the
 * removing button, however, so Enter removes. Only the entry's path is passed on.
 */
function MissingProjectDialog({
  project,
  onKeep,
  onRemove,
}: {
  project: MissingProject;
  onKeep: () => void;
  onRemove: (path: string) => void;
}) {
  const buttons = (
    <>
      <TextButton size="dialog" tone="quiet" onClick={onKeep}>
        Keep
      </TextButton>
      <TextButton size="dialog" tone="primary" autoFocus onClick={() => onRemove(project.path)}>
        Remove from list
      </TextButton>
    </>
  );
  // The full path is folded away under the details, where it can be selected for copying.
  return (
    <DialogCard alert {...missingProjectText(project.name)} actions={buttons} onCancel={onKeep}>
      <details className={styles.details}>
        <summary>
          <ChevronRight size={12} strokeWidth={2.5} aria-hidden="true" /> Technical details
        </summary>
        <code data-selectable>{project.path}</code>
      </details>
    </DialogCard>
  );
}
