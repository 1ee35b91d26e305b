import type { Camera, CameraKey } from "../canvas/camera";
import type { Orientation, PaperSizeId, SheetTitleBlock, TitleBlockTemplate } from "../scene";

/**
 * Everything that the pages and the host say to each other. Both sides are checked against these
 * types, so a channel, an argument or a reply can only change on both sides at once.
 *
 * Values cross as copies of plain data. No request fails by throwing: a failure is a reply with
 * `ok` false and one sentence for the user.
 */

/** The refusal of every request that another page than the drawing page sends. */
export const NOT_FROM_APP = "This request did not come from the Lumora window.";

/** Project, export, sheet PDF and print requests. A dismissed dialog is `ok` and `canceled`. */
export interface BridgeResult {
  ok: boolean;
  canceled: boolean;
  /** The file that was read or written */
  path: string | null;
  /**
   * What the page acts on: "not-project" and "missing" when opening, "not-allowed" when the host
   * may not save there without asking; the page then runs Save As.
   */
  code?: "not-project" | "missing" | "not-allowed";
  error?: string;
}
export interface OpenResult extends BridgeResult {
  content: string | null;
}
export interface WriteReply {
  ok: boolean;
  error?: string;
}
/** `{ ok, <field>, error? }`; the value is null when nothing is stored or the request failed. */
type ReadReply<Field extends string, Value> = WriteReply & Record<Field, Value | null>;

export interface AppInfo {
  /** Empty for a sender that the host refused */
  version: string;
  platform: string;
  home: string;
}
export interface RecentProject {
  path: string;
  name: string;
  folder: string;
  kind: "lumo" | "krn";
  /** Milliseconds since 1970 */
  openedAt: number;
  /** Moved, deleted, or on a drive that is not attached */
  missing: boolean;
}
/** A long text goes in parts, so that no step of its way holds up the page. */
export type SentText = string | readonly string[];

interface SaveRequest {
  path: string;
  content: SentText;
}
interface SaveAsRequest {
  content: SentText;
  defaultPath?: string;
  title?: string;
}
export interface SheetOutputRequest {
  pageCount: number;
  /** A landscape sheet has the larger width. */
  pageWidthInches: number;
  pageHeightInches: number;
  title?: string;
  defaultPath?: string;
}

export type PageCameras = Record<CameraKey, Camera>;

export interface StandardSheetLayout {
  pageSize: PaperSizeId;
  orientation: Orientation;
}
/** What a user keeps of a title block across projects: never the logo or the project's name. */
export type StandardTitleBlockSettings = Partial<
  Pick<
    SheetTitleBlock,
    | "show"
    | "height"
    | "placement"
    | "style"
    | "bw"
    | "companyName"
    | "client"
    | "location"
    | "drawnBy"
    | "checkedBy"
    | "date"
    | "defaultScaleLabel"
  >
>;
export interface TitleBlockLibraryFile {
  version: 1;
  templates: TitleBlockTemplate[];
}

export interface RecoveryEntry {
  /** The whole text of the project file */
  content: SentText;
  projectPath: string | null;
  projectName: string | null;
}
export interface RecoveryRecord extends RecoveryEntry {
  content: string;
  /** ISO 8601 in UTC */
  savedAt: string | null;
  /** Somebody else has saved the project's file since the work began. */
  othersSave?: { savedAt: string | null } | null;
}
/** `skipped`: the user has already decided to leave, so nothing was written. */
export type RecoveryWriteReply = WriteReply & { skipped?: boolean };

/** The host reads the envelope only; the page checks every library in it. */
export interface UserLibraryContent {
  libraries: unknown[];
  layout: Record<string, unknown> | null;
  categoryIcons: Record<string, unknown> | null;
  /** Older places whose libraries have already moved into this file */
  migratedSources: string[];
}
export interface UserLibraryStoreFile extends UserLibraryContent {
  format: "lumora-user-libraries";
  version: 1;
}
export type UserLibraryReadReply = ReadReply<"data", UserLibraryStoreFile> & {
  path: string | null;
  /** Told to the user: a damaged file was put aside */
  notice?: string;
};
type UserLibraryWriteReply = WriteReply & { path: string | null };

interface WhatsNewOnLaunch {
  show: boolean;
  version: string;
}
interface HelpPlace {
  page: string;
  anchor: string;
}
/** A control of the main window that the guide points at */
export interface ShowMeRequest {
  mode: string;
  target: string;
  label: string;
}
export type MenuAction =
  | "new"
  | "open"
  | "save"
  | "saveAs"
  | "exportElevation"
  | "exportSection"
  | "exportPlan"
  | "exportSheetPdf"
  | "printSheet"
  | "whatsNew";

/** The page asks and waits for one reply. */
export interface BridgeRequests {
  "ondrel:appInfo": () => AppInfo;
  "ondrel:recentProjects": () => RecentProject[];
  "ondrel:rememberRecentProject": (projectPath: string) => boolean;
  "ondrel:forgetRecentProject": (projectPath: string) => boolean;
  "ondrel:readPageViews": (projectPath: string) => PageCameras;
  "ondrel:writePageViews": (projectPath: string, cameras: PageCameras) => boolean;
  "ondrel:openProjectAt": (path: string) => OpenResult;
  "ondrel:openProject": () => OpenResult;
  "ondrel:saveProject": (request: SaveRequest) => BridgeResult;
  "ondrel:saveProjectAs": (request: SaveAsRequest) => BridgeResult;
  "ondrel:readStandardLogo": () => ReadReply<"dataUrl", string>;
  "ondrel:writeStandardLogo": (dataUrl: string) => WriteReply;
  "ondrel:readStandardSheetLayout": () => ReadReply<"layout", StandardSheetLayout>;
  "ondrel:writeStandardSheetLayout": (layout: StandardSheetLayout) => WriteReply;
  "ondrel:readStandardTitleBlockSettings": () => ReadReply<"settings", StandardTitleBlockSettings>;
  "ondrel:writeStandardTitleBlockSettings": (settings: StandardTitleBlockSettings) => WriteReply;
  "ondrel:readTitleBlockLibrary": () => ReadReply<"library", TitleBlockLibraryFile>;
  "ondrel:writeTitleBlockLibrary": (library: TitleBlockLibraryFile) => WriteReply;
  "ondrel:exportDxf": (request: SaveAsRequest) => BridgeResult;
  "ondrel:exportLibrary": (request: SaveAsRequest) => BridgeResult;
  "ondrel:exportSheetPdf": (request: SheetOutputRequest) => BridgeResult;
  "ondrel:printSheetPdf": (request: SheetOutputRequest) => BridgeResult;
  "ondrel:readRecovery": () => ReadReply<"recovery", RecoveryRecord>;
  "ondrel:writeRecovery": (entry: RecoveryEntry) => RecoveryWriteReply;
  "ondrel:clearRecovery": () => WriteReply;
  /** The copy could not be offered back: it is put aside for the next start, not written over. */
  "ondrel:keepRecovery": () => WriteReply;
  "ondrel:whatsNewOnLaunch": () => WhatsNewOnLaunch;
  "ondrel:readUserLibraries": () => UserLibraryReadReply;
  "ondrel:writeUserLibraries": (store: UserLibraryContent) => UserLibraryWriteReply;
  "ondrel:backupLegacyUserLibraries": (source: string, text: string) => UserLibraryWriteReply;
}
export type RequestChannel = keyof BridgeRequests;

/** The page tells and waits for nothing; it may be gone before a reply could arrive. */
export interface BridgeMessages {
  "ondrel:writePageViewsNow": (projectPath: string, cameras: PageCameras) => void;
  "ondrel:writeRecoveryNow": (entry: RecoveryEntry) => void;
  /** The page listens for projects that the desktop asks to open. */
  "ondrel:openFileReady": () => void;
  "ondrel:openHelp": (place: HelpPlace) => void;
}
export type MessageChannel = keyof BridgeMessages;

/** The host tells the page, which hears it only while it listens. */
export interface BridgePushes {
  "ondrel:openFile": string;
  "ondrel:menu": MenuAction;
  "help:showInApp": ShowMeRequest;
}
export type PushChannel = keyof BridgePushes;

type Ask<Channel extends RequestChannel> = (
  ...args: Parameters<BridgeRequests[Channel]>
) => Promise<ReturnType<BridgeRequests[Channel]>>;
/** Returns the function that ends the subscription. */
type Subscribe<Channel extends PushChannel> = (
  callback: (value: BridgePushes[Channel]) => void,
) => () => void;

/** The drawing page's global object `ondrel` */
export interface DrawingBridge {
  isDesktop: true;
  appInfo: Ask<"ondrel:appInfo">;
  recentProjects: Ask<"ondrel:recentProjects">;
  rememberRecentProject: Ask<"ondrel:rememberRecentProject">;
  forgetRecentProject: Ask<"ondrel:forgetRecentProject">;
  readPageViews: Ask<"ondrel:readPageViews">;
  writePageViews: Ask<"ondrel:writePageViews">;
  writePageViewsNow: BridgeMessages["ondrel:writePageViewsNow"];
  openProjectAt: Ask<"ondrel:openProjectAt">;
  /** Takes a `File` from a drop or a file chooser; empty text when it has no place on the disk. */
  pathForFile: (file: object) => Promise<string>;
  openProject: Ask<"ondrel:openProject">;
  saveProject: Ask<"ondrel:saveProject">;
  saveProjectAs: Ask<"ondrel:saveProjectAs">;
  readStandardLogo: Ask<"ondrel:readStandardLogo">;
  writeStandardLogo: Ask<"ondrel:writeStandardLogo">;
  readStandardSheetLayout: Ask<"ondrel:readStandardSheetLayout">;
  writeStandardSheetLayout: Ask<"ondrel:writeStandardSheetLayout">;
  readStandardTitleBlockSettings: Ask<"ondrel:readStandardTitleBlockSettings">;
  writeStandardTitleBlockSettings: Ask<"ondrel:writeStandardTitleBlockSettings">;
  readTitleBlockLibrary: Ask<"ondrel:readTitleBlockLibrary">;
  writeTitleBlockLibrary: Ask<"ondrel:writeTitleBlockLibrary">;
  exportDxf: Ask<"ondrel:exportDxf">;
  exportLibrary: Ask<"ondrel:exportLibrary">;
  exportSheetPdf: Ask<"ondrel:exportSheetPdf">;
  printSheetPdf: Ask<"ondrel:printSheetPdf">;
  readRecovery: Ask<"ondrel:readRecovery">;
  writeRecovery: Ask<"ondrel:writeRecovery">;
  writeRecoveryNow: BridgeMessages["ondrel:writeRecoveryNow"];
  clearRecovery: Ask<"ondrel:clearRecovery">;
  keepRecovery: Ask<"ondrel:keepRecovery">;
  /** The host keeps a waiting project back until the first subscription. */
  onOpenFileRequest: Subscribe<"ondrel:openFile">;
  onMenuAction: Subscribe<"ondrel:menu">;
  whatsNewOnLaunch: Ask<"ondrel:whatsNewOnLaunch">;
  openHelp: (page: string, anchor: string) => void;
  onHelpShow: Subscribe<"help:showInApp">;
}

/** The drawing page's global object `ondrelLibraries` */
export interface LibraryBridge {
  read: Ask<"ondrel:readUserLibraries">;
  write: Ask<"ondrel:writeUserLibraries">;
  backupLegacy: Ask<"ondrel:backupLegacyUserLibraries">;
}

/** The guide page's global object `lumoraHelp`, the only one it has of the host */
export interface HelpBridge {
  /** Points at a control of the main window. */
  show(mode: string, target: string, label: string): void;
  /** Tells which page of the guide is shown. */
  at(page: string): void;
  info(): Promise<{ version: string; title: string }>;
  /** Hears the places that the host sends the guide to, as "#page/anchor". */
  onNavigate(callback: (fragment: string) => void): () => void;
}

/** What would be lost if the drawing page went away now */
export interface LeaveState {
  dirty: boolean;
  library: "saved" | "pending" | "failing";
}

/** What the menu's Edit commands of these names do in a text field, the drawing has of its own. */
export type EditCommand = "undo" | "redo" | "selectAll";

/**
 * Functions that the drawing page puts on its global object for the host to run. Each may be
 * missing while the page starts.
 */
export interface PageHooks {
  __ondrelLeaveState: () => Promise<LeaveState>;
  __ondrelIsDirty: () => boolean;
  /** True only when the project file was written */
  __ondrelSaveForQuit: () => Promise<boolean>;
  /** True when the drawing has obeyed, and no text field needs to. */
  __ondrelEditCommand: (command: EditCommand) => boolean;
  /**
   * Shows the sheet page at this position among the chosen ones, ready to be captured. False: the
   * output shall end without a result.
   */
  __ondrelPrepareSheetExport: (index: number) => Promise<boolean>;
  __ondrelSheetCaptureDone: () => Promise<void>;
}

export const MAX_IMAGE_URL_CHARS = 15_000_000;

/** Whether a value is a picture as projects and settings hold it: a data URL with some content. */
export function isImageDataUrl(value: unknown): value is string {
  if (typeof value !== "string") return false;
  const text = value.trim();
  const prefix = "data:image/";
  const comma = text.indexOf(",");
  return (
    text.length <= MAX_IMAGE_URL_CHARS &&
    comma >= prefix.length &&
    comma < text.length - 1 &&
    text.slice(0, prefix.length).toLowerCase() === prefix
  );
}
