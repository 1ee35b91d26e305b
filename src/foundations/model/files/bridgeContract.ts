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
  /** The project's file was saved since the work began. */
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

/**
 * A channel: what is sent over it, and what is answered. The lists below hold names and types
 * together; what host and pages need of them is derived.
 */
interface Channel<Call> {
  call?: Call;
}
const says = <Call extends (...values: never[]) => unknown>(): Channel<Call> => ({});
type CallOf<Said> = Said extends Channel<infer Call> ? Call : never;

/** The drawing page asks and waits for one reply. */
export const DRAWING_REQUESTS = {
  appInfo: says<() => AppInfo>(),
  recentProjects: says<() => RecentProject[]>(),
  rememberRecentProject: says<(projectPath: string) => boolean>(),
  forgetRecentProject: says<(projectPath: string) => boolean>(),
  readPageViews: says<(projectPath: string) => PageCameras>(),
  writePageViews: says<(projectPath: string, cameras: PageCameras) => boolean>(),
  openProjectAt: says<(path: string) => OpenResult>(),
  openProject: says<() => OpenResult>(),
  saveProject: says<(request: SaveRequest) => BridgeResult>(),
  saveProjectAs: says<(request: SaveAsRequest) => BridgeResult>(),
  readStandardLogo: says<() => ReadReply<"dataUrl", string>>(),
  writeStandardLogo: says<(dataUrl: string) => WriteReply>(),
  readStandardSheetLayout: says<() => ReadReply<"layout", StandardSheetLayout>>(),
  writeStandardSheetLayout: says<(layout: StandardSheetLayout) => WriteReply>(),
  readStandardTitleBlockSettings: says<() => ReadReply<"settings", StandardTitleBlockSettings>>(),
  writeStandardTitleBlockSettings: says<(settings: StandardTitleBlockSettings) => WriteReply>(),
  readTitleBlockLibrary: says<() => ReadReply<"library", TitleBlockLibraryFile>>(),
  writeTitleBlockLibrary: says<(library: TitleBlockLibraryFile) => WriteReply>(),
  exportDxf: says<(request: SaveAsRequest) => BridgeResult>(),
  exportLibrary: says<(request: SaveAsRequest) => BridgeResult>(),
  exportSheetPdf: says<(request: SheetOutputRequest) => BridgeResult>(),
  printSheetPdf: says<(request: SheetOutputRequest) => BridgeResult>(),
  readRecovery: says<() => ReadReply<"recovery", RecoveryRecord>>(),
  writeRecovery: says<(entry: RecoveryEntry) => RecoveryWriteReply>(),
  clearRecovery: says<() => WriteReply>(),
  /** The copy can't be restored: it is put aside, where no later copy replaces it. */
  keepRecovery: says<() => WriteReply>(),
  whatsNewOnLaunch: says<() => WhatsNewOnLaunch>(),
};
/** The same, about the user's device libraries */
export const LIBRARY_REQUESTS = {
  read: says<() => UserLibraryReadReply>(),
  write: says<(store: UserLibraryContent) => UserLibraryWriteReply>(),
  backupLegacy: says<(source: string, text: string) => UserLibraryWriteReply>(),
};
/** The page tells and waits for nothing; it may be gone before a reply could arrive. */
export const DRAWING_MESSAGES = {
  writePageViewsNow: says<(projectPath: string, cameras: PageCameras) => void>(),
  writeRecoveryNow: says<(entry: RecoveryEntry) => void>(),
};

type Channels<List, End extends string = ""> = {
  [Name in keyof List & string as `ondrel:${Name}${End}`]: CallOf<List[Name]>;
};

export type BridgeRequests = Channels<typeof DRAWING_REQUESTS> &
  Channels<typeof LIBRARY_REQUESTS, "UserLibraries">;
export type RequestChannel = keyof BridgeRequests;

export type BridgeMessages = Channels<typeof DRAWING_MESSAGES> & {
  /** The page listens for projects that the desktop asks to open. */
  "ondrel:openFileReady": () => void;
  "ondrel:openHelp": (place: HelpPlace) => void;
};
export type MessageChannel = keyof BridgeMessages;

/** The host tells the page, which hears it only while it listens. */
export interface BridgePushes {
  "ondrel:openFile": string;
  "ondrel:menu": MenuAction;
  "help:showInApp": ShowMeRequest;
}
export type PushChannel = keyof BridgePushes;

/** Members of a page's global object that ask */
export type Asking<List> = {
  [Name in keyof List]: CallOf<List[Name]> extends (...values: infer Values) => infer Reply
    ? (...values: Values) => Promise<Reply>
    : never;
};
export type Telling<List> = { [Name in keyof List]: CallOf<List[Name]> };
/** Returns the function that ends the subscription. */
type Subscribe<Channel extends PushChannel> = (
  callback: (value: BridgePushes[Channel]) => void,
) => () => void;

/** The drawing page's global object `ondrel` */
export interface DrawingBridge
  extends Asking<typeof DRAWING_REQUESTS>,
    Telling<typeof DRAWING_MESSAGES> {
  isDesktop: true;
  /** Takes a `File` from a drop or a file chooser; empty text when it has no place on the disk. */
  pathForFile: (file: object) => Promise<string>;
  /** The host keeps a waiting project back until the first subscription. */
  onOpenFileRequest: Subscribe<"ondrel:openFile">;
  onMenuAction: Subscribe<"ondrel:menu">;
  openHelp: (page: string, anchor: string) => void;
  onHelpShow: Subscribe<"help:showInApp">;
}

/** The drawing page's global object `ondrelLibraries` */
export type LibraryBridge = Asking<typeof LIBRARY_REQUESTS>;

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
