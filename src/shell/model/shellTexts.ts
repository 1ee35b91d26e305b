import { modKeyLabel } from "../../foundations/model/editing/keyboard";
import { isProjectFileName } from "../../foundations/model/files/projectFileNames";
import type { CanvasToolId } from "../../foundations/model/markup/annotationTools";
import type { ViewKind } from "../../foundations/model/scene";
import { errorText } from "../../foundations/model/text/errorText";

export const welcomeTexts = {
  tagline: "Draw and document a whole AV system in one project.",
  openLabel: "Open…",
  openHint: "A .lumo drawing, or an older .krn",
  newLabel: "New project",
  newHint: "Name the drawing and start",
  emptyTitle: "No recent projects yet",
  emptyText: "Drawings you open or save will show up here.",
  makerCredit: "A Vendral Software application",
};

/** The word that stands beside the file's name; none for a new project that nobody touched. */
export function fileStatusLabel(
  dirty: boolean,
  fileEstablished: boolean,
): "EDITED" | "SAVED" | null {
  if (dirty) return "EDITED";
  return fileEstablished ? "SAVED" : null;
}

/** The file's name under the project's. In a plain browser a project has no place on the disk. */
export function projectPathLabel(projectPath: string | null, isDesktop: boolean): string | null {
  const name = projectPath?.split(/[\\/]/).at(-1);
  return name || (isDesktop ? "Untitled" : null);
}

/** What a file that did not open is told with: its own reason, or that it is no project. */
export function openErrorText(name: string, error?: unknown): { title: string; message: string } {
  if (!isProjectFileName(name)) {
    return { title: "Open", message: "Open a .lumo drawing, or an older .krn." };
  }
  return {
    title: "Could not open that project",
    message: errorText(error, "Could not open that project."),
  };
}

export function missingProjectText(name: string): { title: string; message: string } {
  return {
    title: `Can't find ${name}`,
    message:
      "It may have been moved, renamed or deleted, or it is on a drive that is not connected.",
  };
}

export function homeRelativeFolder(folder: string, home: string): string {
  const base = home.replace(/[\\/]+$/, "");
  if (!base || !folder.startsWith(base)) return folder;
  const rest = folder.slice(base.length);
  return rest === "" || /^[\\/]/.test(rest) ? `~${rest}` : folder;
}

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;
const monthAbbreviations = [
  ...["Jan", "Feb", "Mar", "Apr", "May", "Jun"],
  ...["Jul", "Aug", "Sep", "Oct", "Nov", "Dec"],
];

/** "12 minutes ago", "Today, 09:05", "3 days ago", "12 Feb 2026". */
export function relativeOpenedTime(time: number, now: number): string {
  const passed = now - time;
  if (passed < MINUTE_MS) return "Just now";
  if (passed < HOUR_MS) {
    const minutes = Math.floor(passed / MINUTE_MS);
    return minutes === 1 ? "1 minute ago" : `${minutes} minutes ago`;
  }
  const date = new Date(time);
  // Rounded, since a day on which the clocks change has 23 or 25 hours.
  const days = Math.round((startOfLocalDay(now) - startOfLocalDay(time)) / DAY_MS);
  if (days <= 0) return `Today, ${clockTime(date)}`;
  if (days === 1) return `Yesterday, ${clockTime(date)}`;
  if (days < 7) return `${days} days ago`;
  return `${date.getDate()} ${monthAbbreviations[date.getMonth()]} ${date.getFullYear()}`;
}

function startOfLocalDay(time: number): number {
  return new Date(time).setHours(0, 0, 0, 0);
}

function clockTime(date: Date): string {
  const twoDigits = (value: number) => String(value).padStart(2, "0");
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

interface HintState {
  activeView: ViewKind;
  tool: CanvasToolId;
  /** The tool has its first pick and waits for the next. */
  hasPick: boolean;
  /** Points picked of a known length, or null when the plan is not being calibrated. */
  calibrationPoints: number | null;
  /** The active plan, or null when the project has none. */
  planName: string | null;
  /** Power wires are being drawn from equipment in a rack. */
  isWiringPower?: boolean;
}

/** The line at the foot of the window: what a click does now. */
export function statusHint(state: HintState): string {
  const { activeView, calibrationPoints } = state;
  if (activeView === "schematic") {
    return "Schematic: add roles · Wire tool · Place on elevation / plan from inspector";
  }
  if (activeView === "sheet") {
    return "Sheet: pick sources in the left rail · resize viewports · title block · PDF Sheet Set";
  }
  if (activeView === "plan" && calibrationPoints !== null) {
    return calibrationHints[Math.min(calibrationPoints, 2)] ?? "";
  }
  if (state.isWiringPower) {
    return "Power: click what it feeds, equipment in racks or outlets · Esc or Done to finish";
  }
  return toolHint(state) ?? viewHint(state);
}

const calibrationHints = [
  "Calibrate: click one end of a known length · hold Alt to skip snapping",
  "Calibrate: click the other end · Shift keeps it level or plumb · hold Alt to skip snapping",
  "Calibrate: type the real length between the two points",
];

function toolHint({ tool, hasPick, activeView }: HintState): string | null {
  switch (tool) {
    case "measure":
      return "Measure: click points · double-click or Enter to finish · Shift keeps it level or plumb · hold Alt to skip snapping";
    case "measureArea":
      return "Area: click corners · click the first point, double-click, or Enter to close · Shift keeps sides level or plumb";
    case "conduit":
      return hasPick
        ? "Conduit: click the target box"
        : "Conduit: click the source box, then the target";
    case "stub":
      return hasPick
        ? "Stub: click where the stub ends"
        : "Stub: click the source box, then the end point";
    case "wallTag":
      if (activeView !== "plan") {
        return "Elevation notation: switch a pane to Plan, then click two points along the wall";
      }
      return hasPick
        ? "Elevation notation: click the other end (dotted line shows angle/width) · Shift keeps it level or plumb"
        : "Elevation notation: click one end of the wall segment, then the other";
    default:
      return null;
  }
}

function viewHint({ activeView, planName }: HintState): string {
  const modifier = modKeyLabel();
  const panHint = `scroll or Space+drag to pan · ${modifier}+scroll or pinch to zoom`;
  if (activeView !== "plan") {
    return `Drag-select · ${panHint} · Shift- or ${modifier}-click multi-select · Snap aligns edges`;
  }
  if (planName === null) return `Plan: import PDF/DXF underlay · drag-select · ${panHint}`;
  return `Editing plan: ${planName} · drag-select · ${panHint} · calibrate in Background panel`;
}

/** The short hint over the panes while a tool of several clicks is in hand. */
export function paneToolHint(
  tool: CanvasToolId,
  picked: Record<"conduit" | "stub" | "wallTag", boolean>,
): string | null {
  switch (tool) {
    case "conduit":
      return picked.conduit
        ? "Conduit: click the target box"
        : "Conduit: click source, then target";
    case "stub":
      return picked.stub ? "Stub: click the end point" : "Stub: click source, then end point";
    case "wallTag":
      return picked.wallTag
        ? "Elevation: click the other end of the wall"
        : "Elevation: click two points along the wall";
    default:
      return null;
  }
}
