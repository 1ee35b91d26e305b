/*
 * Puts the open project on screen with its header, panels, panes and status line, and holds the
 * dialogs, messages and sheet output that belong to the window. The views read the project from
 * the editor store, and from the shell state which dialog or notice is open. What the user does
 * goes out through commands and store actions handed down as props. The screen and the extras
 * never call each other: a dialog opens because the shell state names it, and closes when that
 * field is null again.
 */
import { projectFileBaseName } from "../../foundations/model/files/projectFileNames";
import type { Id } from "../../foundations/model/scene";
import { displayUnits } from "../../foundations/model/text/lengths";
import { isDesktopApp } from "../../foundations/services/desktopBridge";
import { DialogCard } from "../../foundations/views/dialogs/DialogCard";
import { LengthUnits } from "../../foundations/views/fields/lengthUnits";
import { LostRefusals } from "../../foundations/views/fields/Refusal";
import { powerWireSource } from "../../physical/model/racks/rackPower";
import { PlanPictureInput } from "../../physical/views/background/pictureImport";
import { schematicPageSummaries } from "../../schematic/model/pages/schematicPages";
import { PdfSheetExportDialog } from "../../sheets/views/PdfSheetExportDialog";
import { CableScheduleDialog } from "../../sheets/views/tables/CableScheduleDialog";
import { editorStore, useEditor } from "../../store/editorStore";
import { isDirty } from "../../store/services/sceneRevisions";
import {
  exportCableScheduleCsv,
  exportElevationDxf,
  exportIpListCsv,
  exportPlanDxf,
  exportSectionDxf,
  openCableScheduleDialog,
  openPrintDialog,
  openSheetPdfDialog,
} from "../commands/exportCommands";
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
} from "../commands/projectCommands";
import { runSheetOutput } from "../commands/sheetOutput";
import { fileStatusLabel, projectPathLabel } from "../model/shellTexts";
import { statusHint } from "../model/toolHints";
import {
  type SheetOutput,
  type ShellDialog,
  setShellState,
  showWhatsNew,
  useShell,
} from "../services/shellState";
import { AppHeader, StatusFooter } from "./AppHeader";
import styles from "./AppRoot.module.css";
import { NewPageDialog } from "./dialogs/NewPageDialog";
import { PrintDialog, SaveProjectDialog } from "./dialogs/projectDialogs";
import { choiceDialogHost, NoticeDialog, YesNoCancelHost } from "./dialogs/questionDialogs";
import { WhatsNewNotice } from "./dialogs/WhatsNewNotice";
import { FailedWindow, WindowBoundary } from "./failedParts";
import { MessageToast } from "./MessageToast";
import { InspectorPanel, PalettePanel } from "./ProjectPanels";
import { PaneWorkspace } from "./panes/PaneWorkspace";
import { SheetExportSurface } from "./SheetExportSurface";
import { useAppStart } from "./useAppStart";

export { FailedWindow };

/** Starts what lives as long as the window. */
export function ProgramStart() {
  // A hook can run only within a component, so this one exists to hold it. As it draws nothing, a
  // change of state inside the hook redraws no part of the screen through it.
  useAppStart();
  return null;
}

/** Apart from the screen: what is saved after a fault still needs its questions. */
export function WindowExtras() {
  // Two boundaries, so that a fault in a dialog does not take a running sheet output with it, nor
  // the other way round.
  return (
    <>
      <WindowBoundary>
        <WindowDialogs />
      </WindowBoundary>
      <WindowBoundary>
        <SheetExportSurface />
      </WindowBoundary>
    </>
  );
}

/** What the welcome screen asks for. */
export const homeCommands = {
  open: openProjectCommand,
  create: startNewProject,
  openRecent: openRecentProject,
  keepMissing: keepMissingProject,
  forget: removeRecentProject,
};

/**
 * The opening note, the news and the notice decide for themselves whether they show, and give null
 * while the shell state has nothing for them. The file input is hidden but always mounted, so that
 * it can be reached by its id at any time; a picked file goes on with the input element itself.
 */
function WindowDialogs() {
  return (
    <>
      {/* Before all dialogs: its styles look for one behind it. */}
      <MessageToast />
      <input
        id={PROJECT_INPUT_ID}
        type="file"
        accept=".lumo,.krn"
        hidden
        onChange={(event) => void openPickedFile(event.target)}
      />
      <PlanPictureInput />
      <ProjectDialogs />
      <OpeningNote />
      <News />
      <YesNoCancelHost />
      <OpenNotice />
      {choiceDialogHost.dialog}
    </>
  );
}

/** Stands in sight while the window can't answer. */
function OpeningNote() {
  const isOpening = useShell((state) => state.isOpening);
  if (!isOpening) return null;
  // The card has no buttons, ignores Escape and does nothing on cancel, so it goes only when
  // isOpening turns false. Whatever sets that flag must clear it after a failure too, or the card
  // stays.
  return (
    <DialogCard
      title="Opening the project"
      message="Large projects take a moment."
      escapeCancels={false}
      onCancel={() => {}}
      actions={null}
    />
  );
}

export function ProjectScreen() {
  // Serves as the key of the body below. With a new value React unmounts the panels and panes with
  // their local state and mounts fresh ones, while the header and the status line stay mounted.
  const projectsOpened = useEditor((state) => state.projectsOpened);
  const units = useEditor((state) => displayUnits(state.scene));
  return (
    <LengthUnits value={units}>
      <LostRefusals value={say}>
        <ProjectHeader />
        {/* Another project may have pages with the same ids: nothing of the old ones goes on, and no
          dialog that edits them stays open. */}
        <div key={projectsOpened} className={styles.body}>
          <PalettePanel />
          <PaneWorkspace />
          <InspectorPanel />
        </div>
        <StatusLine />
      </LostRefusals>
    </LengthUnits>
  );
}

/**
 * Hands a text to MessageToast by way of the store. Saying the same text twice still notifies the
 * subscribers, which gives the toast its full time again. As a function of the module it stays the
 * same from draw to draw, so it is no reason to redraw what reads it from the context.
 */
function say(userMessage: string): void {
  editorStore.setState({ userMessage });
}

/**
 * Each value has a selector of its own, so that an edit of the scene redraws the header only when
 * one of these results changes, not with every move of an item.
 */
function ProjectHeader() {
  const projectName = useEditor((state) => state.scene.projectName ?? "");
  const projectPath = useEditor((state) => state.projectPath);
  const fileStatus = useEditor((state) => fileStatusLabel(isDirty(state), state.fileEstablished));
  // Whether there is a step, not how many: going from one past step to two leaves this true and is
  // no reason to redraw.
  const canUndo = useEditor((state) => state.past.length > 0);
  const canRedo = useEditor((state) => state.future.length > 0);
  // Read without a subscription, since the header needs the actions only to pass them on.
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
      onExportSheetPdf={openSheetPdfDialog}
      onPrint={openPrintDialog}
    />
  );
}

/**
 * Cuts the state down to the few facts that the hint depends on and leaves the wording to
 * statusHint. Flags, counts and names stay equal through most edits, so the line is seldom
 * redrawn.
 */
function StatusLine() {
  const tool = useEditor((state) => state.tool);
  // One started pick of the three is enough. The test is against null, so a draft that is still
  // empty counts as well.
  const hasPick = useEditor(({ conduitSource, stubSource, wallTagDraft }) =>
    [conduitSource, stubSource, wallTagDraft].some((pick) => pick !== null),
  );
  const activeView = useEditor((state) => state.scene.view.active);
  // Null says that no calibration is going on, 0 that it is but has no point yet.
  const calibrationPoints = useEditor((state) =>
    state.planCalibrateMode ? state.planCalibratePoints.length : null,
  );
  // An active id that fits no plan falls back to the first one: with plans A and B and the id of a
  // third, the name is A's. Without plans it is null.
  const planName = useEditor(({ scene }) => {
    const plans = scene.planDocuments ?? [];
    return (plans.find(({ id }) => id === scene.activePlanDocumentId) ?? plans[0])?.name ?? null;
  });
  const isWiringPower = useEditor((state) => powerWireSource(state) !== null);
  return (
    <StatusFooter
      message={statusHint({
        activeView,
        tool,
        hasPick,
        calibrationPoints,
        planName,
        isWiringPower,
      })}
    />
  );
}

/**
 * The shell state names one dialog at a time, so opening one of these closes another. Two of them
 * stay mounted and get an open flag; the cable schedule is mounted only while it is open.
 * Cancelling clears the name, whereas confirming calls the command alone.
 */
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
      <SheetDialogs dialog={dialog} onClose={close} />
    </>
  );
}

/** Both choose the sheets of an output. */
function SheetDialogs({ dialog, onClose }: { dialog: ShellDialog; onClose: () => void }) {
  const sheet = useEditor((state) => state.scene.sheet);
  const pages = sheet?.pages ?? [];
  // Closes the dialog before the output starts, as the progress card of SheetExportSurface then
  // takes its place. The output is not awaited: it runs on after this has returned.
  function output(pageIds: readonly Id[], mode: SheetOutput["mode"]): void {
    onClose();
    void runSheetOutput(pageIds, mode);
  }
  return (
    <>
      <PdfSheetExportDialog
        open={dialog === "sheetPdf"}
        pages={pages}
        onCancel={onClose}
        onExport={(pageIds) => output(pageIds, "pdf")}
      />
      <PrintDialog
        open={dialog === "print"}
        pages={pages}
        activePageId={sheet?.activePageId ?? null}
        onCancel={onClose}
        onPrint={(pageIds) => output(pageIds, "print")}
      />
    </>
  );
}

/** What it reads of the project is read only while it is open. */
function OpenCableScheduleDialog({ onClose }: { onClose: () => void }) {
  // Takes the whole scene, so each edit works out the page summaries anew. If this were mounted
  // with the dialog closed, that work would go on unseen.
  const scene = useEditor((state) => state.scene);
  return (
    <CableScheduleDialog
      pages={schematicPageSummaries(scene)}
      activePageId={scene.activeSchematicId ?? null}
      // Over a sheet or a wall, "this page" would be a schematic that is not in sight.
      scope={scene.view.active === "schematic" ? "page" : "all"}
      standards={scene.schematicStandards}
      onExport={exportCableScheduleCsv}
      onClose={onClose}
    />
  );
}

/**
 * Only news that comes up after an update waits for the autosave to start; news without that mark
 * shows at once.
 */
function News() {
  const whatsNew = useShell((state) => state.whatsNew);
  const isSettled = useShell((state) => state.autosaveStarted);
  // After an update the question about unsaved work comes first.
  if (!whatsNew || (whatsNew.afterUpdate && !isSettled)) return null;
  return <WhatsNewNotice {...whatsNew} onClose={closeWhatsNew} />;
}

/**
 * Outside the component, so that the notice gets the same function with every draw.
 */
const closeWhatsNew = () => showWhatsNew(undefined);

/** Failures of files and warnings of the libraries wait until they are read. */
function OpenNotice() {
  const { notice, libraryNotices } = useShell();
  // Library warnings come before a notice. Two of them become one message with a blank line
  // between, and the notice shows only when there are none.
  const shown = libraryNotices.length > 0 ? { message: libraryNotices.join("\n\n") } : notice;
  if (!shown) return null;
  return (
    <NoticeDialog
      {...shown}
      onDismiss={() => setShellState({ notice: null, libraryNotices: [] })}
    />
  );
}
