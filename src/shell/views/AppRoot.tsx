import { isDesktopApp } from "../../foundations/services/desktopBridge";
import { PlanPictureInput } from "../../physical/views/background/pictureImport";
import { projectFileBaseName } from "../../project/model/projectFile";
import { schematicPageSummaries } from "../../schematic/model/pages/schematicPages";
import { CableScheduleDialog } from "../../sheets/views/tables/CableScheduleDialog";
import { editorStore, useEditor } from "../../store/editorStore";
import {
  exportCableScheduleCsv,
  exportElevationDxf,
  exportIpListCsv,
  exportPlanDxf,
  exportSectionDxf,
  openCableScheduleDialog,
} from "../actions/exportCommands";
import {
  createProject,
  downloadProjectCommand,
  keepMissingProject,
  openPickedFile,
  openProjectCommand,
  openRecentProject,
  PROJECT_INPUT_ID,
  removeRecentProject,
  saveProjectCommand,
  startNewProject,
} from "../actions/projectCommands";
import { fileStatusLabel, projectPathLabel, statusHint } from "../model/shellTexts";
import { setShellState, showWhatsNew, useShell } from "../services/shellState";
import { AppHeader, StatusFooter } from "./AppHeader";
import styles from "./AppRoot.module.css";
import { NewPageDialog } from "./NewPageDialog";
import { InspectorPanel, PalettePanel } from "./ProjectPanels";
import { PaneWorkspace } from "./panes/PaneWorkspace";
import { SaveProjectDialog } from "./projectDialogs";
import { choiceDialogHost, NoticeDialog, YesNoCancelHost } from "./questionDialogs";
import { useAppStart } from "./useAppStart";
import { HomeHeader, WelcomeScreen } from "./WelcomeScreen";
import { WhatsNewNotice } from "./WhatsNewNotice";

/** The window: the welcome screen first, then the open project for as long as the page lives. */
export function AppRoot() {
  useAppStart();
  const projectShown = useShell((state) => state.projectShown);
  return (
    <div className={styles.window}>
      {projectShown ? <ProjectScreen /> : <HomeScreen />}
      <input
        id={PROJECT_INPUT_ID}
        type="file"
        accept=".lumo,.krn"
        hidden
        onChange={(event) => void openPickedFile(event.target)}
      />
      <PlanPictureInput />
      <ProjectDialogs />
      <News />
      <YesNoCancelHost />
      <OpenNotice />
      {choiceDialogHost.dialog}
    </div>
  );
}

function HomeScreen() {
  const { appInfo, recentProjects, missingProject } = useShell();
  return (
    <>
      <HomeHeader onOpen={openProjectCommand} onNew={startNewProject} />
      <WelcomeScreen
        appInfo={appInfo}
        projects={recentProjects}
        missingProject={missingProject}
        onOpen={openProjectCommand}
        onNew={startNewProject}
        onOpenRecent={openRecentProject}
        onMissing={(project) => setShellState({ missingProject: project })}
        onKeepMissing={keepMissingProject}
        onForget={removeRecentProject}
      />
    </>
  );
}

function ProjectScreen() {
  return (
    <>
      <ProjectHeader />
      <div className={styles.body}>
        <PalettePanel />
        <PaneWorkspace />
        <InspectorPanel />
      </div>
      <StatusLine />
    </>
  );
}

function ProjectHeader() {
  const projectName = useEditor((state) => state.scene.projectName ?? "");
  const projectPath = useEditor((state) => state.projectPath);
  const fileStatus = useEditor((state) => fileStatusLabel(state.dirty, state.fileEstablished));
  const canUndo = useEditor((state) => state.past.length > 0);
  const canRedo = useEditor((state) => state.future.length > 0);
  const { setProjectName, undo, redo } = editorStore.getState();
  return (
    <AppHeader
      projectName={projectName}
      pathLabel={projectPathLabel(projectPath, isDesktopApp())}
      fileStatus={fileStatus}
      canUndo={canUndo}
      canRedo={canRedo}
      onProjectName={setProjectName}
      onNew={startNewProject}
      onOpen={openProjectCommand}
      onSave={saveProjectCommand}
      onUndo={undo}
      onRedo={redo}
      onExportElevation={exportElevationDxf}
      onExportSection={exportSectionDxf}
      onExportPlan={exportPlanDxf}
      onExportCableSchedule={openCableScheduleDialog}
      onExportIpList={exportIpListCsv}
    />
  );
}

function StatusLine() {
  const { tool, conduitSource, stubSource, wallTagDraft } = useShell();
  const activeView = useEditor((state) => state.scene.view.active);
  const calibrationPoints = useEditor((state) =>
    state.planCalibrateMode ? state.planCalibratePoints.length : null,
  );
  const planName = useEditor(({ scene }) => {
    const plans = scene.planDocuments ?? [];
    return (plans.find(({ id }) => id === scene.activePlanDocumentId) ?? plans[0])?.name ?? null;
  });
  const picks = { conduit: conduitSource, stub: stubSource, wallTag: wallTagDraft };
  const hasPick = tool in picks && picks[tool as keyof typeof picks] !== null;
  return (
    <StatusFooter
      message={statusHint({ activeView, tool, hasPick, calibrationPoints, planName })}
    />
  );
}

function ProjectDialogs() {
  const dialog = useShell((state) => state.dialog);
  const projectName = useEditor((state) => state.scene.projectName);
  const close = () => setShellState({ dialog: null });
  return (
    <>
      <NewPageDialog
        open={dialog === "newProject"}
        title="New project"
        label="Project name"
        description="Starts a blank drawing."
        defaultValue="Untitled project"
        confirmLabel="Start"
        onCancel={close}
        onConfirm={({ name }) => createProject(name)}
      />
      <SaveProjectDialog
        open={dialog === "saveProject"}
        suggestedBasename={projectFileBaseName(projectName)}
        onCancel={close}
        onSave={downloadProjectCommand}
      />
      {dialog === "cableSchedule" && <OpenCableScheduleDialog onClose={close} />}
    </>
  );
}

/** What it reads of the project is read only while it is open. */
function OpenCableScheduleDialog({ onClose }: { onClose: () => void }) {
  const scene = useEditor((state) => state.scene);
  return (
    <CableScheduleDialog
      pages={schematicPageSummaries(scene)}
      activePageId={scene.activeSchematicId ?? null}
      standards={scene.schematicStandards}
      onExport={exportCableScheduleCsv}
      onClose={onClose}
    />
  );
}

function News() {
  const whatsNew = useShell((state) => state.whatsNew);
  const isSettled = useShell((state) => state.autosaveStarted);
  // After an update the question about unsaved work comes first.
  if (!whatsNew || (whatsNew.afterUpdate && !isSettled)) return null;
  return <WhatsNewNotice {...whatsNew} onClose={closeWhatsNew} />;
}

const closeWhatsNew = () => showWhatsNew(undefined);

/** One notice at a time: what the drawing says goes before what a file command says. */
function OpenNotice() {
  const userMessage = useEditor((state) => state.userMessage);
  const { notice, libraryNotices } = useShell();
  const drawingMessage = [userMessage, ...libraryNotices].filter(Boolean).join("\n\n");
  const shown = drawingMessage ? { message: drawingMessage } : notice;
  if (!shown) return null;
  return (
    <NoticeDialog
      {...shown}
      onDismiss={() => {
        editorStore.getState().clearUserMessage();
        setShellState({ notice: null, libraryNotices: [] });
      }}
    />
  );
}
