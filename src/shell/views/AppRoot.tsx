import { useEffect, useState } from "react";
import { setShellState, useShell } from "../services/shellState";
import { loadWelcomeFacts } from "../services/welcomeFacts";
import styles from "./AppRoot.module.css";
import { ErrorBoundary } from "./ErrorBoundary";
import { HomeHeader, WelcomeScreen } from "./WelcomeScreen";

/** All of the window that its first screen can do without. It loads once that one is painted. */
type Program = typeof import("./ProgramWindow");

interface ProgramProps {
  /** Null until it is loaded. */
  program: Program | null;
}

/** The window: the welcome screen first, then the open project for as long as the page lives. */
export function AppRoot({ program }: ProgramProps) {
  useEffect(() => void loadWelcomeFacts(), []);
  return (
    <div className={styles.window}>
      {program && <program.ProgramStart />}
      <ErrorBoundary fallback={(retry) => program && <program.FailedWindow retry={retry} />}>
        <Screen program={program} />
      </ErrorBoundary>
      {program && <program.WindowExtras />}
    </div>
  );
}

function Screen({ program }: ProgramProps) {
  const projectShown = useShell((state) => state.projectShown);
  return program && projectShown ? <program.ProjectScreen /> : <HomeScreen program={program} />;
}

type HomeCommand = (commands: Program["homeCommands"]) => unknown;

function HomeScreen({ program }: ProgramProps) {
  const { appInfo, recentProjects, missingProject } = useShell();
  const [asked, setAsked] = useState<HomeCommand | null>(null);
  const ask = (command: HomeCommand) => setAsked(() => command);
  // A click that comes before the program waits for it.
  useEffect(() => {
    if (!program || !asked) return;
    setAsked(null);
    asked(program.homeCommands);
  }, [program, asked]);
  const open = () => ask((commands) => commands.open());
  const create = () => ask((commands) => commands.create());
  return (
    <>
      <HomeHeader onOpen={open} onNew={create} />
      <WelcomeScreen
        appInfo={appInfo}
        projects={recentProjects}
        missingProject={missingProject}
        onOpen={open}
        onNew={create}
        onOpenRecent={(path) => ask((commands) => commands.openRecent(path))}
        onMissing={(project) => setShellState({ missingProject: project })}
        onKeepMissing={() => ask((commands) => commands.keepMissing())}
        onForget={(path) => ask((commands) => commands.forget(path))}
      />
    </>
  );
}
