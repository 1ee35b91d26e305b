import {
  type DrawingBridge,
  isImageDataUrl,
  type StandardSheetLayout,
  type StandardTitleBlockSettings,
  type WriteReply,
} from "../../foundations/model/files/bridgeContract";
import { isRecord, recordOf } from "../../foundations/model/files/unknownValues";
import { isPaperSizeId } from "../../foundations/model/paper/paperSizes";
import type { SheetTitleBlock } from "../../foundations/model/scene";
import { desktopBridge } from "../../foundations/services/desktopBridge";
import { nextFrames } from "../../foundations/services/frames";
import { newListeners } from "../../foundations/services/listeners";
import { readStored, readStoredJson, writeStored } from "../../foundations/services/pageStorage";
import { sheetLayoutOf, titleBlockSettingsOf } from "../model/standardSheetSettings";

/**
 * The logo, sheet layout and title-block settings that this user's new projects start with. The
 * host keeps each in a file of its own; a plain browser keeps them in the page's storage.
 */

const logo = createStandardCache<string>({
  storageKey: "ondrel.standardTitleLogo",
  writeFailure: "Could not save the standard logo.",
  accept: (value) => (isImageDataUrl(value) ? value.trim() : null),
  encode: (value) => value,
  fromPage: readStored,
  read: async (bridge) => {
    const reply = await bridge.readStandardLogo();
    return { ok: reply.ok, value: reply.dataUrl };
  },
  write: (bridge, value) => bridge.writeStandardLogo(value),
});

const sheetLayout = createStandardCache<StandardSheetLayout>({
  storageKey: "ondrel.standardSheetLayout",
  writeFailure: "Could not save sheet settings.",
  accept: (value) => (isStandardSheetLayout(value) ? sheetLayoutOf(value) : null),
  encode: JSON.stringify,
  fromPage: readStoredJson,
  read: async (bridge) => {
    const reply = await bridge.readStandardSheetLayout();
    return { ok: reply.ok, value: reply.layout };
  },
  write: (bridge, value) => bridge.writeStandardSheetLayout(value),
});

const titleBlockSettings = createStandardCache<StandardTitleBlockSettings>({
  storageKey: "ondrel.standardTitleBlockSettings",
  writeFailure: "Could not save title block settings.",
  accept: (value) => (isRecord(value) ? { ...value } : null),
  encode: JSON.stringify,
  fromPage: readStoredJson,
  read: async (bridge) => {
    const reply = await bridge.readStandardTitleBlockSettings();
    return { ok: reply.ok, value: reply.settings };
  },
  write: (bridge, value) => bridge.writeStandardTitleBlockSettings(value),
});

export const cachedStandardLogo = logo.cached;
export const loadStandardLogo = logo.load;
/** Calls the listener at every change; returns the function that removes it. */
export const subscribeStandardLogo = logo.subscribe;

/** Fails with a sentence for the user. */
export async function saveStandardLogo(value: unknown): Promise<void> {
  await logo.save(acceptableLogo(value));
}

/** Puts an uploaded logo into the project and keeps it as the standard one. */
export async function applyAndSaveStandardLogo(
  value: unknown,
  apply: (logo: string) => void,
): Promise<void> {
  const accepted = acceptableLogo(value);
  apply(accepted);
  // One that the window can't show would hang every new project.
  await nextFrames(2);
  await logo.save(accepted);
}

function acceptableLogo(value: unknown): string {
  // A picture that is merely too large deserves its own sentence.
  if (typeof value === "string" && value.trim().length > 15_000_000) {
    throw new Error("That logo is too large to save.");
  }
  if (!isImageDataUrl(value)) throw new Error("Choose a PNG, JPEG, or SVG logo.");
  return value.trim();
}

export const cachedStandardSheetLayout = sheetLayout.cached;
export const loadStandardSheetLayout = sheetLayout.load;

export async function saveStandardSheetLayout(book: StandardSheetLayout): Promise<void> {
  await sheetLayout.save(sheetLayoutOf(book));
}

function isStandardSheetLayout(value: unknown): value is StandardSheetLayout {
  const { pageSize, orientation } = recordOf(value);
  return isPaperSizeId(pageSize) && (orientation === "portrait" || orientation === "landscape");
}

export const cachedStandardTitleBlockSettings = titleBlockSettings.cached;
export const loadStandardTitleBlockSettings = titleBlockSettings.load;

/** Of a title block, or a part of one, the standard fields are kept; the others stay as they were. */
export async function saveStandardTitleBlockSettings(
  chosen: Partial<SheetTitleBlock>,
): Promise<void> {
  await titleBlockSettings.save(
    titleBlockSettingsOf({ ...titleBlockSettings.cached(), ...chosen }),
  );
}

interface StandardKind<Value> {
  storageKey: string;
  /** Shown when the host fails without a sentence of its own */
  writeFailure: string;
  /** A checked copy, or null for anything that can't be this standard */
  accept: (value: unknown) => Value | null;
  encode: (value: Value) => string;
  fromPage: (storageKey: string) => unknown;
  read: (bridge: DrawingBridge) => Promise<{ ok: boolean; value: unknown }>;
  write: (bridge: DrawingBridge, value: Value) => Promise<WriteReply>;
}

/**
 * One standard setting as the client knows it. A new project needs it at once, so it is cached; a
 * save shows in the cache before it is written.
 */
function createStandardCache<Value>(kind: StandardKind<Value>) {
  let cached: Value | null = null;
  let isLoaded = false;
  /** What a page without storage keeps for as long as it lives */
  let unstored: Value | null = null;
  /** Counts saves: a slow load, or the failure of an older save, must not undo a newer one. */
  let generation = 0;
  const listeners = newListeners();

  function put(value: Value | null): void {
    const isNews = !isLoaded || !isSame(cached, value);
    cached = value;
    isLoaded = true;
    if (isNews) listeners.tell();
  }

  function isSame(a: Value | null, b: Value | null): boolean {
    return a === b || (a !== null && b !== null && kind.encode(a) === kind.encode(b));
  }

  function readFromPage(): Value | null {
    return kind.accept(kind.fromPage(kind.storageKey)) ?? unstored;
  }

  function writeToPage(value: Value): void {
    unstored = value;
    writeStored(kind.storageKey, kind.encode(value));
  }

  async function write(value: Value): Promise<void> {
    const bridge = desktopBridge();
    if (!bridge) return writeToPage(value);
    const reply = await kind.write(bridge, value);
    if (!reply.ok) throw new Error(reply.error || kind.writeFailure);
  }

  return {
    cached: (): Value | null => cached,

    async load(): Promise<Value | null> {
      const startedAt = generation;
      const bridge = desktopBridge();
      const reply = bridge ? await kind.read(bridge) : { ok: true, value: readFromPage() };
      if (reply.ok && generation === startedAt) put(kind.accept(reply.value));
      return cached;
    },

    async save(value: Value): Promise<void> {
      if (isSame(cached, value)) return;
      const previous = cached;
      generation += 1;
      const savedAs = generation;
      put(value);
      try {
        await write(value);
      } catch (error) {
        if (generation === savedAs) put(previous);
        throw error;
      }
    },

    subscribe: listeners.add,
  };
}
