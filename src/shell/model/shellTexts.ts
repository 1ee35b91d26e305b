import { isProjectFileName } from "../../foundations/model/files/projectFileNames";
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
