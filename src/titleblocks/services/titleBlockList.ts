import { useSyncExternalStore } from "react";
import { isSameTree } from "../../foundations/model/editing/recordCopies";
import type { TitleBlockLibraryFile } from "../../foundations/model/files/bridgeContract";
import { isRecord } from "../../foundations/model/files/unknownValues";
import type { Id, TitleBlockTemplate } from "../../foundations/model/scene";
import { errorText } from "../../foundations/model/text/errorText";
import { desktopBridge } from "../../foundations/services/desktopBridge";
import { newListeners } from "../../foundations/services/listeners";
import { readStoredJson, writeStored } from "../../foundations/services/pageStorage";
import { askChoice, showNotice } from "../../foundations/services/questions";
import { newTemplateId, validTemplateOf } from "../model/validateTemplate";

/**
 * The title blocks that this user has imported, offered in every project. The host keeps them in
 * one file; a plain browser keeps them in the page's storage.
 */

const storageKey = "ondrel.titleBlockList";

/** The whole file. Entries that this version can't read stay in it for the one that wrote them. */
let stored: readonly TitleBlockTemplate[] = [];
let readable: readonly TitleBlockTemplate[] = [];
const listeners = newListeners();

export const subscribeTitleBlockList = listeners.add;

export function titleBlockListSnapshot(): readonly TitleBlockTemplate[] {
  return readable;
}

export function useTitleBlockList(): readonly TitleBlockTemplate[] {
  return useSyncExternalStore(subscribeTitleBlockList, titleBlockListSnapshot);
}

let loading: Promise<void> | null = null;

/** Reads the list once; after a failure the next call tries again. */
export function loadTitleBlockList(): Promise<void> {
  loading ??= readList().then(put, (error) => {
    loading = null;
    throw error;
  });
  return loading;
}

/** Adds the template, or replaces the one with its id. Fails with a sentence for the user. */
export function saveTitleBlockToList(template: TitleBlockTemplate): Promise<void> {
  return changeList((list) =>
    list.some(({ id }) => id === template.id)
      ? list.map((entry) => (entry.id === template.id ? template : entry))
      : [...list, template],
  );
}

/** Fails with a sentence for the user. */
export function removeTitleBlockFromList(id: Id): Promise<void> {
  return changeList((list) => list.filter((entry) => entry.id !== id));
}

/**
 * The template as it may be saved to the list, in the place of `opened`, what the user began with.
 * Another project can have changed that entry since: then both may be kept. Null when the user calls
 * it off.
 */
export async function titleBlockForList(
  template: TitleBlockTemplate,
  opened: TitleBlockTemplate,
): Promise<TitleBlockTemplate | null> {
  const entry = stored.find(({ id }) => id === template.id);
  if (!entry || isSameTree(entry, opened) || isSameTree(entry, template)) return template;
  const answer = await askChoice({
    title: `Your list has another “${entry.name}”`,
    message: "It is not the same as this one. Do you want to replace it, or keep both?",
    choices: [
      { id: "cancel", label: "Cancel" },
      { id: "replace", label: "Replace" },
      { id: "both", label: "Keep both", primary: true },
    ],
    defaultChoice: "both",
    cancelChoice: "cancel",
  });
  if (answer === "both") return besideOthers(template);
  return answer === "replace" ? template : null;
}

function besideOthers(template: TitleBlockTemplate): TitleBlockTemplate {
  const isTaken = stored.some(({ id }) => id === template.id);
  return isTaken ? { ...template, id: newTemplateId(template.name) } : template;
}

/** A title block that a colleague has made or changed: the open project may hold its only copy. */
export function isOnlyInProject(
  template: TitleBlockTemplate | undefined,
): template is TitleBlockTemplate {
  return template !== undefined && !stored.some((entry) => isSameTree(entry, template));
}

/** Asked before such a title block leaves its project. False: it stays where it is. */
export async function mayTitleBlockGo(template: TitleBlockTemplate): Promise<boolean> {
  const answer = await askChoice({
    title: `Keep the title block “${template.name}”?`,
    message: "It is in this project only, and goes when another one takes its place.",
    choices: [
      { id: "cancel", label: "Cancel" },
      { id: "remove", label: "Remove" },
      { id: "add", label: "Add to my list", primary: true },
    ],
    defaultChoice: "add",
    cancelChoice: "cancel",
  });
  if (answer !== "add") return answer === "remove";
  try {
    await saveTitleBlockToList(besideOthers(template));
    return true;
  } catch (error) {
    const title = "The title block was not added to your list";
    await showNotice({ title, message: errorText(error) });
    return false;
  }
}

type TemplateList = readonly TitleBlockTemplate[];

let lastChange: Promise<void> = Promise.resolve();

/**
 * One change after the other, each on the list that the last one left, and none before the list was
 * read: the file is always written whole.
 */
function changeList(change: (list: TemplateList) => TemplateList): Promise<void> {
  const done = lastChange.then(async () => {
    await loadTitleBlockList();
    const changed = change(stored);
    await writeList(changed);
    put(changed);
  });
  lastChange = done.catch(() => {});
  return done;
}

function put(list: TemplateList): void {
  stored = list;
  readable = list.filter((template) => validTemplateOf({ template }) !== null);
  listeners.tell();
}

async function readList(): Promise<TemplateList> {
  const bridge = desktopBridge();
  if (!bridge) return readFromPage();
  const reply = await bridge.readTitleBlockLibrary();
  if (!reply.ok) throw new Error(reply.error || "Could not read the title block list.");
  return reply.library?.templates ?? [];
}

async function writeList(templates: TemplateList): Promise<void> {
  const library: TitleBlockLibraryFile = { version: 1, templates: [...templates] };
  const bridge = desktopBridge();
  if (!bridge) {
    // Where it can't be kept, the list serves until the page closes.
    writeStored(storageKey, JSON.stringify(library));
    return;
  }
  const reply = await bridge.writeTitleBlockLibrary(library);
  if (!reply.ok) throw new Error(reply.error || "Could not save the title block list.");
}

function readFromPage(): TemplateList {
  const library = readStoredJson(storageKey);
  return isRecord(library) && Array.isArray(library.templates) ? library.templates : [];
}
