/*
 * Keeps the logo, the sheet layout and the title-block settings in three separate files, and
 * answers a read and a write request for each. Values from the page and contents from disk go
 * through the same checks, so a damaged file reads as null just as a wrong value is refused.
 * Writers throw RefusedValue before touching the disk, and the request registry turns that into
 * the reply with the error sentence. Readers treat a missing or unusable file as nothing stored,
 * which is still a successful answer.
 */
import { join } from "node:path";
import {
  isImageDataUrl,
  MAX_IMAGE_URL_CHARS,
  type StandardSheetLayout,
  type StandardTitleBlockSettings,
} from "../../src/foundations/model/files/bridgeContract";
import { isRecord } from "../../src/foundations/model/files/unknownValues";
import { isPaperSizeId } from "../../src/foundations/model/paper/paperSizes";
import { RefusedValue, type RequestRegistry } from "../bridge/requestRegistry";
import type { FileSystem } from "../files/atomicWrites";
import { atomicWriteFileSync } from "../files/blockingWrites";

/**
 * Counted in characters of the JSON text, not bytes. Reading and writing share the limit, so
 * whatever was saved is also short enough to be read back.
 */
const MAX_SETTINGS_CHARS = 100_000;
const MAX_TEXT_CHARS = 500;

/** What every new project starts with. Each setting has a file of its own. */
export const standardLogoPath = (userData: string): string => join(userData, "title-block-logo");
const standardSheetLayoutPath = (userData: string): string => join(userData, "sheet-settings");
const standardTitleBlockSettingsPath = (userData: string): string =>
  join(userData, "title-block-settings");

/** The logo as a data URL, or null when nothing usable is stored. */
function readStandardLogo(fs: FileSystem, file: string): string | null {
  // A missing file arrives here as empty text and takes the same way out as a damaged one: null,
  // not an error.
  const text = readTrimmedText(fs, file);
  return isImageDataUrl(text) ? text : null;
}

function writeStandardLogo(fs: FileSystem, file: string, value: unknown): void {
  // Anything but a string becomes empty text, which the image check below refuses. Trimming comes
  // first, so that the blanks around a pasted data URL neither count towards the limit nor reach
  // the file.
  const logo = typeof value === "string" ? value.trim() : "";
  // The length is tested before the content, so an oversized image gets the sentence about its
  // size and not the one about its kind.
  if (logo.length > MAX_IMAGE_URL_CHARS) throw new RefusedValue("That logo is too large to save.");
  if (!isImageDataUrl(logo)) throw new RefusedValue("The standard logo must be an image.");
  atomicWriteFileSync(fs, file, logo);
}

function acceptableStandardSheetLayout(value: unknown): StandardSheetLayout | null {
  if (!isRecord(value)) return null;
  const { pageSize, orientation } = value;
  const isOrientation = orientation === "portrait" || orientation === "landscape";
  // Builds a new object from the two checked fields, so extra fields in the input never reach the
  // file. Both must be right: LEGAL with portrait is refused whole.
  return isPaperSizeId(pageSize) && isOrientation ? { pageSize, orientation } : null;
}

function readStandardSheetLayout(fs: FileSystem, file: string): StandardSheetLayout | null {
  return acceptableStandardSheetLayout(readSettings(fs, file));
}

function writeStandardSheetLayout(fs: FileSystem, file: string, value: unknown): void {
  const layout = acceptableStandardSheetLayout(value);
  if (!layout) {
    throw new RefusedValue("Sheet settings must include a page size and orientation.");
  }
  writeSettings(fs, file, { settings: layout, tooLarge: "Sheet settings are too large to save." });
}

const isFlag = (value: unknown) => typeof value === "boolean";
/**
 * The limit applies to the trimmed text, which is also what gets stored: 500 letters between
 * blanks pass, 501 do not. Empty text is acceptable, so a field can be saved as blank.
 */
const isShortText = (value: unknown) =>
  typeof value === "string" && value.trim().length <= MAX_TEXT_CHARS;

/** What each kept field of a title block may hold. */
const titleBlockFields: Record<keyof StandardTitleBlockSettings, (value: unknown) => boolean> = {
  show: isFlag,
  /** Paper inches */
  height: (value) => typeof value === "number" && value >= 0.25 && value <= 6,
  placement: (value) => value === "bottom" || value === "right",
  style: (value) => value === "strip" || value === "traditional",
  bw: isFlag,
  companyName: isShortText,
  client: isShortText,
  location: isShortText,
  drawnBy: isShortText,
  checkedBy: isShortText,
  date: isShortText,
  defaultScaleLabel: isShortText,
};

/** The kept fields alone, texts trimmed. One wrong field refuses all, and so does having none. */
export function acceptableStandardTitleBlockSettings(
  value: unknown,
): StandardTitleBlockSettings | null {
  if (!isRecord(value)) return null;
  const accepted: Record<string, unknown> = {};
  // The loop runs over the table and not over the input, so an unknown field is ignored instead of
  // refused. A new setting is dropped silently until it has an entry in the table.
  for (const [field, isAcceptable] of Object.entries(titleBlockFields)) {
    const content = value[field];
    // Null counts as absent, so { show: false, bw: null } is kept as { show: false }.
    if (content === undefined || content === null) continue;
    // One bad field discards those already accepted: with a good companyName and a height of 7,
    // the result is null and not the name alone.
    if (!isAcceptable(content)) return null;
    accepted[field] = typeof content === "string" ? content.trim() : content;
  }
  // An object with only unknown fields gives null too. A write then refuses it, and a read reports
  // that nothing is stored.
  return Object.keys(accepted).length > 0 ? accepted : null;
}

function readStandardTitleBlockSettings(
  fs: FileSystem,
  file: string,
): StandardTitleBlockSettings | null {
  return acceptableStandardTitleBlockSettings(readSettings(fs, file));
}

function writeStandardTitleBlockSettings(fs: FileSystem, file: string, value: unknown): void {
  const settings = acceptableStandardTitleBlockSettings(value);
  if (!settings) throw new RefusedValue("Title block settings are not valid.");
  writeSettings(fs, file, { settings, tooLarge: "Title block settings are too large to save." });
}

export function registerStandardSettingsRequests(host: {
  requests: RequestRegistry;
  fs: FileSystem;
  userData: string;
}): void {
  const { requests, fs } = host;
  // The three paths are fixed at registration, so the user data folder must be settled before this
  // runs.
  const logo = standardLogoPath(host.userData);
  const layout = standardSheetLayoutPath(host.userData);
  const titleBlock = standardTitleBlockSettingsPath(host.userData);

  requests.onRequest("ondrel:readStandardLogo", {
    // Here ok says that the request was answered, not that a logo exists. With nothing stored the
    // page gets ok true and dataUrl null.
    answer: () => ({ ok: true, dataUrl: readStandardLogo(fs, logo) }),
    refuse: (error) => ({ ok: false, dataUrl: null, error }),
    failure: "Could not read the standard logo.",
  });
  requests.onRequest("ondrel:writeStandardLogo", {
    // The answer lets errors from the write pass through. A RefusedValue keeps its own sentence in
    // the reply.
    answer: (value) => saved(() => writeStandardLogo(fs, logo, value)),
    refuse: notSaved,
    failure: "Could not save the standard logo.",
  });
  requests.onRequest("ondrel:readStandardSheetLayout", {
    answer: () => ({ ok: true, layout: readStandardSheetLayout(fs, layout) }),
    refuse: (error) => ({ ok: false, layout: null, error }),
    failure: "Could not read sheet settings.",
  });
  requests.onRequest("ondrel:writeStandardSheetLayout", {
    answer: (value) => saved(() => writeStandardSheetLayout(fs, layout, value)),
    refuse: notSaved,
    failure: "Could not save sheet settings.",
  });
  requests.onRequest("ondrel:readStandardTitleBlockSettings", {
    answer: () => ({ ok: true, settings: readStandardTitleBlockSettings(fs, titleBlock) }),
    refuse: (error) => ({ ok: false, settings: null, error }),
    failure: "Could not read title block settings.",
  });
  requests.onRequest("ondrel:writeStandardTitleBlockSettings", {
    answer: (value) => saved(() => writeStandardTitleBlockSettings(fs, titleBlock, value)),
    refuse: notSaved,
    failure: "Could not save title block settings.",
  });
}

/**
 * Reports success only when the write returns. It catches nothing, so a failed write can't be
 * answered with ok true.
 */
function saved(write: () => void): { ok: boolean } {
  write();
  return { ok: true };
}

function notSaved(error: string): { ok: boolean; error: string } {
  return { ok: false, error };
}

function readSettings(fs: FileSystem, file: string): unknown {
  const text = readTrimmedText(fs, file);
  // Null is no record, so both settings checks turn it into null again. An oversized file is thus
  // never parsed and reads as nothing stored.
  if (text.length > MAX_SETTINGS_CHARS) return null;
  try {
    // Empty text is not valid JSON, so a missing file also ends in the catch below.
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function writeSettings(
  fs: FileSystem,
  file: string,
  { settings, tooLarge }: { settings: object; tooLarge: string },
): void {
  const body = `${JSON.stringify(settings)}\n`;
  // Measured before the write starts, so a refusal leaves the stored file as it was.
  if (body.length > MAX_SETTINGS_CHARS) throw new RefusedValue(tooLarge);
  atomicWriteFileSync(fs, file, body);
}

/** Empty when the file is missing or can't be read. */
function readTrimmedText(fs: FileSystem, file: string): string {
  try {
    return fs.readFileSync(file, "utf8").trim();
  } catch {
    return "";
  }
}
