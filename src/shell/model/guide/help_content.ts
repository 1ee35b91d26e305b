import type { ViewKind } from "../../../foundations/model/scene";
import {
  type GuideRenderOptions,
  type HelpLink,
  plainBody,
  type RenderedMarkdown,
  renderMarkdown,
} from "./guideMarkdown";

/** The kinds of drawing that "Show me" can bring up before it points at a control. */
export const showMeViewModes: readonly ViewKind[] = [
  "schematic",
  "plan",
  "elevation",
  "section",
  "sheet",
  "plate",
];

/** "home" is the welcome screen, "-" the main window as it stands. */
export const SHOW_MODES: readonly string[] = ["home", ...showMeViewModes, "-"];

/** The order of the guide, as its contents file holds it */
interface HelpContents {
  /** The page shown when none is asked for */
  start: string;
  sections: HelpSection[];
}

interface HelpSection {
  title: string;
  /** Page ids, in the order of the side bar */
  pages: string[];
}

interface FrontMatter {
  title: string;
  summary: string;
  keywords: string;
}

interface HelpPage extends FrontMatter, RenderedMarkdown {
  id: string;
  /** The text without marks, for the search */
  plain: string;
}

export interface HelpGuide extends HelpContents {
  /** By page id, in listed order */
  pages: ReadonlyMap<string, HelpPage>;
}

/** Loads the whole guide; `readFile` takes names relative to the guide's folder. */
export async function loadGuide(
  readFile: (name: string) => Promise<string>,
  options?: GuideRenderOptions,
): Promise<HelpGuide> {
  const contents = checkContents(JSON.parse(await readFile("contents.json")));
  const files = new Map<string, string>();
  for (const id of listedPages(contents)) files.set(id, await readFile(`pages/${id}.md`));
  return loadGuideFromFiles(contents, files, options);
}

/** `files` holds the text of every page by its id. */
export function loadGuideFromFiles(
  contents: unknown,
  files: ReadonlyMap<string, string>,
  options?: GuideRenderOptions,
): HelpGuide {
  const { start, sections } = checkContents(contents);
  const listed = listedPages({ sections });
  const missing = listed.find((id) => !files.has(id));
  if (missing !== undefined) throw new Error(`Missing page ${missing}.`);
  const unlisted = [...files.keys()].find((id) => !listed.includes(id));
  if (unlisted !== undefined) throw new Error(`Page "${unlisted}" is not listed.`);

  const pages = new Map(listed.map((id) => [id, parsePage(id, files.get(id) ?? "", options)]));
  if (!pages.has(start)) throw new Error("The start page is not listed.");
  return { start, sections, pages };
}

export function parsePage(id: string, text: string, options?: GuideRenderOptions): HelpPage {
  const { meta, body } = parseFrontMatter(text);
  const heading = body.match(/^# (.*)$/m)?.[1];
  if (heading?.trim() !== meta.title) {
    throw new Error(`The heading in "${id}" must match its title.`);
  }
  return { id, ...meta, ...renderMarkdown(body, options), plain: plainBody(body) };
}

/** The lines between two "---" that name a page and describe it. */
function parseFrontMatter(pageText: string): { meta: FrontMatter; body: string } {
  const text = pageText.replace(/^\uFEFF/, "").replaceAll("\r\n", "\n");
  if (!text.startsWith("---\n")) throw new Error("A help page needs front matter.");
  const end = text.indexOf("\n---\n", 4);
  if (end < 0) throw new Error("Front matter is not closed.");

  const meta: FrontMatter = { title: "", summary: "", keywords: "" };
  for (const line of text.slice(4, end).split("\n")) {
    if (line.trim() === "") continue;
    const [, key, value = ""] = line.match(/^([\w-]+):(.*)$/) ?? [];
    if (!key) throw new Error(`Bad front matter line: ${line}`);
    if (!isFrontKey(key)) throw new Error(`Unknown front matter key "${key}".`);
    meta[key] = value.trim();
  }
  if (!meta.title) throw new Error("Front matter needs a title.");
  if (!meta.summary) throw new Error("Front matter needs a summary.");
  return { meta, body: text.slice(end + 5) };
}

const FRONT_KEYS = ["title", "summary", "keywords"] as const;

function isFrontKey(key: string): key is keyof FrontMatter {
  return (FRONT_KEYS as readonly string[]).includes(key);
}

/** Reads "#page/anchor", the form in which the guide's window is told where to go. */
export function parseHash(hash: string): HelpLink {
  const [page = "", ...rest] = hash.replace(/^#/, "").split("/");
  const clean = (text: string) => text.toLowerCase().replace(/[^a-z0-9-]/g, "");
  return { page: clean(page), anchor: clean(rest.join("/")) };
}

/** The guide without some of its pages, for a program whose screens are not all there. */
export function omitHelpPages(guide: HelpGuide, hidden: readonly string[]): HelpGuide {
  if (hidden.length === 0) return guide;
  const isShown = (id: string) => !hidden.includes(id);
  const sections = guide.sections
    .map(({ title, pages }) => ({ title, pages: pages.filter(isShown) }))
    .filter(({ pages }) => pages.length > 0);
  const start = isShown(guide.start) ? guide.start : (sections[0]?.pages[0] ?? guide.start);
  return { start, sections, pages: new Map([...guide.pages].filter(([id]) => isShown(id))) };
}

function listedPages({ sections }: Pick<HelpContents, "sections">): string[] {
  return sections.flatMap(({ pages }) => pages);
}

function checkContents(value: unknown): HelpContents {
  const { start, sections } = (value ?? {}) as Partial<Record<keyof HelpContents, unknown>>;
  if (!Array.isArray(sections)) throw new Error("Help contents are missing sections.");
  if (typeof start !== "string" || !start) throw new Error("Help contents need a start page.");
  if (!sections.every(isSection)) throw new Error("A help section needs a title and pages.");
  const listed = listedPages({ sections });
  const twice = listed.find((id, index) => listed.indexOf(id) !== index);
  if (twice !== undefined) throw new Error(`Page "${twice}" is listed twice.`);
  return { start, sections };
}

function isSection(value: unknown): value is HelpSection {
  const { title, pages } = (value ?? {}) as Partial<Record<keyof HelpSection, unknown>>;
  return typeof title === "string" && Array.isArray(pages);
}
