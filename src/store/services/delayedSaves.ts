import type {
  PageCameras,
  StandardSheetLayout,
} from "../../foundations/model/files/bridgeContract";
import type { SheetTitleBlock } from "../../foundations/model/scene";
import {
  saveStandardSheetLayout,
  saveStandardTitleBlockSettings,
} from "../../sheets/services/standardSettings";

/** One save for a run of edits, such as a company name being typed. */
const STANDARD_SAVE_DELAY_MS = 600;

/** What the user has chosen himself: the rest of a project may be a colleague's. */
interface SheetChoice {
  layout?: StandardSheetLayout;
  titleBlock: Partial<SheetTitleBlock>;
}

let waiting: SheetChoice | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;

/** The paper and title block last chosen in any project become the standard of new ones. */
export function scheduleStandardSheetSave(chosen: SheetChoice): void {
  waiting = { ...waiting, ...chosen, titleBlock: { ...waiting?.titleBlock, ...chosen.titleBlock } };
  clearTimeout(timer);
  timer = setTimeout(saveStandardSheetNow, STANDARD_SAVE_DELAY_MS);
}

export function saveStandardSheetNow(): void {
  clearTimeout(timer);
  const chosen = waiting;
  waiting = null;
  if (!chosen) return;
  // The project keeps its own settings in any case; the standard stays as it last was.
  if (chosen.layout) saveStandardSheetLayout(chosen.layout).catch(() => {});
  saveStandardTitleBlockSettings(chosen.titleBlock).catch(() => {});
}

type PageViewListener = (projectPath: string | null, cameras: PageCameras) => void;

let pageViewListener: PageViewListener | null = null;

/** Who keeps the zoom and place of each page for the next time the project opens. */
export function setPageViewListener(listener: PageViewListener | null): void {
  pageViewListener = listener;
}

export function notifyPageViewListener(projectPath: string | null, cameras: PageCameras): void {
  pageViewListener?.(projectPath, cameras);
}
