/*
 * Turns the Markdown of a guide page into HTML and, in the same pass, collects what a check wants
 * to see of it. renderMarkdown cuts the lines into blocks, then renders them one after another
 * with a shared PageWriter, which carries the current section and the records. Text inside a block
 * goes through a table of patterns, and nested marks come back through renderInline. Blocks have
 * to be rendered in page order, since a level 2 heading sets the section that later subheadings
 * may need for their ids.
 */
import type { ShowMeRequest } from "../../../foundations/model/files/bridgeContract";
import { slugText, splitTextLines } from "../../../foundations/model/text/textRules";

/**
 * Only "site" is tested for, so leaving the source out gives the same result as "app".
 */
export interface GuideRenderOptions {
  /** "site" makes pages for the public web site: no "Show me", and links between page files. */
  source?: "app" | "site";
}

export interface HelpLink {
  page: string;
  /** Empty when the link leads to the top of its page */
  anchor: string;
}

interface HelpHeading {
  text: string;
  id: string;
}

/** A rendered text, and everything in it that a check of the guide looks at, in text order. */
export interface RenderedMarkdown {
  html: string;
  shows: ShowMeRequest[];
  /** Words of the program's own screens, written [[like this]] */
  labels: string[];
  links: HelpLink[];
  external: string[];
  images: string[];
  /**
   * Levels 2 and 3 only: a level 1 heading gets no id.
   */
  headings: HelpHeading[];
}

/** Renders the guide's small dialect of Markdown. All text is escaped: a page can hold no markup. */
export function renderMarkdown(body: string, options: GuideRenderOptions = {}): RenderedMarkdown {
  // All blocks are cut before any is rendered, because the first of two equal subheadings must
  // already know that a second follows.
  const blocks = cutIntoBlocks(splitTextLines(body));
  const page: PageWriter = {
    forSite: options.source === "site",
    section: "",
    repeatedSubheadings: repeatedSubheadings(blocks),
    records: { shows: [], labels: [], links: [], external: [], images: [], headings: [] },
  };
  const html = blocks.map((block) => blockHtml(block, page)).join("\n");
  return { html, ...page.records };
}

/**
 * The lazy middle keeps "[[A]] and [[B]]" as two labels; a greedy one would run from the first
 * brackets to the last.
 */
const labelMark = /\[\[([\s\S]*?)\]\]/g;

/** The one rule for the anchor of a heading. */
export function slug(text: string): string {
  return slugText(withoutLabelMarks(text));
}

/** What the search reads of a page. */
export function plainBody(body: string): string {
  // Pictures must go before links, or the link pattern would leave "!a" of "![a](images/b.png)".
  return withoutLabelMarks(body.replace(/\{show[^}]*\}|\{plugins\}/g, " "))
    .replace(/!\[[^\]]*\]\([^)\s]+\)/g, " ")
    .replace(/\[([^\]]+)\]\([^)\s]+\)/g, "$1")
    .replace(/[#>*_`|]/g, " ")
    .replace(/\s+/g, " ")
    .trim();
}

/**
 * The ampersand goes first: replaced last, it would escape the entities that the other steps have
 * just made.
 */
export function escapeHtml(text: string): string {
  return text
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;")
    .replaceAll('"', "&quot;");
}

export function escapeAttr(text: string): string {
  return escapeHtml(text).replaceAll("'", "&#39;");
}

function withoutLabelMarks(text: string): string {
  return text.replace(labelMark, "$1");
}

// ── Blocks ───────────────────────────────────────────────────────────────────

type Block =
  | { kind: "heading"; level: number; text: string }
  | { kind: "note" | "paragraph"; text: string }
  | { kind: "picture"; alt: string; path: string }
  | { kind: "table"; head: string[]; rows: string[][] }
  | { kind: "list"; ordered: boolean; items: string[] };

/**
 * Every result of readBlock takes at least one line, or this loop would never end. Blank lines
 * come back as a null block.
 */
function cutIntoBlocks(lines: readonly string[]): Block[] {
  const blocks: Block[] = [];
  for (let at = 0; at < lines.length; ) {
    const { block, lineCount } = readBlock(lines, at);
    if (block) blocks.push(block);
    at += lineCount;
  }
  return blocks;
}

const blockStart = /^(#{1,3}\s|\||- |\d+\. |>|!\[[^\]]*\]\(images\/)/;
/**
 * The narrow set of characters in the path is what lets blockHtml write it into src unescaped.
 */
const pictureLine = /^!\[([^\]]*)\]\((images\/[a-z0-9-]+\.png)\)$/;
const listMarks = { unordered: /^- /, ordered: /^\d+\. / };

/**
 * Headings, notes and lists are recognised by the untrimmed line, so an indented one falls through
 * to a paragraph. Pictures and tables may be indented.
 */
function readBlock(
  lines: readonly string[],
  at: number,
): { block: Block | null; lineCount: number } {
  const line = lines[at] ?? "";
  const trimmed = line.trim();
  if (trimmed === "") return { block: null, lineCount: 1 };

  if (line.startsWith("#")) {
    const [, marks = "", text = ""] = line.match(/^(#{1,3})\s+(\S.*)$/) ?? [];
    return {
      block: text ? { kind: "heading", level: marks.length, text: text.trim() } : null,
      lineCount: 1,
    };
  }
  if (line.startsWith(">")) {
    const noted = linesWhile(lines, at, (next) => next.startsWith(">"));
    // The lines "> a" and "> b" become the one text "a b".
    const text = noted.map((next) => next.replace(/^>\s?/, "")).join(" ");
    return { block: { kind: "note", text }, lineCount: noted.length };
  }
  const [, alt = "", path] = trimmed.match(pictureLine) ?? [];
  if (path) return { block: { kind: "picture", alt, path }, lineCount: 1 };

  // A row with bars is a table only with a line of dashes below it. Body rows start two lines on:
  // a head, the dashes and three rows take 2 + 3 = 5 lines.
  if (trimmed.startsWith("|") && isSeparator(lines[at + 1])) {
    const rows = linesWhile(lines, at + 2, (next) => next.trim().startsWith("|"));
    const block: Block = { kind: "table", head: splitRow(line), rows: rows.map(splitRow) };
    return { block, lineCount: 2 + rows.length };
  }
  for (const [kind, mark] of Object.entries(listMarks)) {
    if (!mark.test(line)) continue;
    // Lines indented by two or more spaces continue the item above. A blank line or a mark of the
    // other list kind ends the list.
    const listed = linesWhile(lines, at, (next) => mark.test(next) || /^ {2,}\S/.test(next));
    const items = joinListItems(listed, mark);
    return {
      block: { kind: "list", ordered: kind === "ordered", items },
      lineCount: listed.length,
    };
  }
  // The first line is always taken: it may look like a block that it does not complete.
  const more = linesWhile(lines, at + 1, (next) => next.trim() !== "" && !blockStart.test(next));
  const text = [line, ...more].map((next) => next.trim()).join(" ");
  return { block: { kind: "paragraph", text }, lineCount: 1 + more.length };
}

/**
 * Takes the run of lines from an index up to the first that does not belong. If all belong,
 * findIndex gives -1 and the run goes to the end of the page.
 */
function linesWhile(
  lines: readonly string[],
  from: number,
  belongs: (line: string) => boolean,
): string[] {
  const end = lines.findIndex((line, index) => index >= from && !belongs(line));
  return lines.slice(from, end < 0 ? lines.length : end);
}

/**
 * "- a", "  b" and "- c" give two items, "a b" and "c".
 */
function joinListItems(lines: readonly string[], mark: RegExp): string[] {
  const items: string[] = [];
  for (const line of lines) {
    if (mark.test(line)) items.push(line.replace(mark, "").trim());
    else items.push(`${items.pop() ?? ""} ${line.trim()}`);
  }
  return items;
}

/** The line of dashes under the head of a table. */
function isSeparator(line: string | undefined): boolean {
  // The line is undefined when the head is the last line of the page. Colons are accepted at the
  // ends of a cell but set no alignment.
  return line !== undefined && splitRow(line).every((cell) => /^:?-{3,}:?$/.test(cell));
}

/**
 * The outer bars go first, or "| a | b |" would split into four cells, with an empty one at each
 * end.
 */
function splitRow(line: string): string[] {
  const inner = line.trim().replace(/^\|/, "").replace(/\|$/, "");
  return inner.split("|").map((cell) => cell.trim());
}

// ── Markup of blocks ─────────────────────────────────────────────────────────

interface PageWriter {
  forSite: boolean;
  /** Id of the last heading of level 2 */
  section: string;
  repeatedSubheadings: ReadonlySet<string>;
  records: Omit<RenderedMarkdown, "html">;
}

/** Headings such as "Features" stand under every version: alone they name no place. */
function repeatedSubheadings(blocks: readonly Block[]): Set<string> {
  const seen = new Set<string>();
  const repeated = new Set<string>();
  for (const block of blocks) {
    if (block.kind !== "heading" || block.level !== 3) continue;
    const id = slug(block.text);
    // The first sighting of an id goes into seen, later ones into repeated.
    (seen.has(id) ? repeated : seen).add(id);
  }
  return repeated;
}

function blockHtml(block: Block, page: PageWriter): string {
  // A "Show me" without a label of its own takes the last label before it in the same block.
  const inline = (text: string) => renderInline(text, { page, lastLabel: "" });
  // Each cell gets its own context, so a label in one cell does not reach a "Show me" in the next.
  const cells = (tag: string, row: readonly string[]) =>
    `<tr>${row.map((cell) => `<${tag}>${inline(cell)}</${tag}>`).join("")}</tr>`;

  switch (block.kind) {
    case "heading":
      return headingHtml(block, page, inline(block.text));
    case "note":
      return `<p class="help-note">${inline(block.text)}</p>`;
    case "paragraph":
      return `<p>${inline(block.text)}</p>`;
    case "picture":
      page.records.images.push(block.path);
      return `<figure><img src="${block.path}" alt="${escapeAttr(block.alt)}"></figure>`;
    case "table": {
      const rows = block.rows.map((row) => cells("td", row)).join("");
      return `<table><thead>${cells("th", block.head)}</thead><tbody>${rows}</tbody></table>`;
    }
    case "list": {
      const tag = block.ordered ? "ol" : "ul";
      return `<${tag}>${block.items.map((item) => `<li>${inline(item)}</li>`).join("")}</${tag}>`;
    }
  }
}

function headingHtml(
  { level, text }: { level: number; text: string },
  page: PageWriter,
  content: string,
): string {
  if (level === 1) return `<h1>${content}</h1>`;
  let id = slug(text);
  // Kept for the level 3 headings that follow. In section "wires" a repeated "features" gets the
  // id "wires-features"; one that occurs once keeps its bare slug.
  if (level === 2) page.section = id;
  else if (page.section && page.repeatedSubheadings.has(id)) id = `${page.section}-${id}`;
  page.records.headings.push({ text: withoutLabelMarks(text), id });
  return `<h${level} id="${id}">${content}</h${level}>`;
}

// ── Text inside a block ──────────────────────────────────────────────────────

interface BlockContext {
  page: PageWriter;
  lastLabel: string;
}

/**
 * Every pattern is sticky: it matches exactly at lastIndex or not at all, so no rule can skip over
 * text.
 */
type InlineRule = [pattern: RegExp, render: (parts: string[], block: BlockContext) => string];

/** Tried in this order at each place; the last one takes everything up to the next mark. */
const inlineRules: readonly InlineRule[] = [
  [
    /\*\*(?!\*\*)(.+?)\*\*/y,
    ([, text = ""], block) => `<strong>${renderInline(text, block)}</strong>`,
  ],
  [/\*([^*]+)\*/y, ([, text = ""], block) => `<em>${renderInline(text, block)}</em>`],
  [/`([^`]*)`/y, ([, text = ""]) => `<code>${escapeHtml(text)}</code>`],
  [/\[\[(.*?)\]\]/y, ([, label = ""], block) => labelHtml(label, block)],
  [/\[([^\]]+)\]\(([^)\s]+)\)/y, linkHtml],
  [
    /\{plugins\}/y,
    (_, { page }) =>
      page.forSite ? "" : '<button type="button" class="help-plugins">Plugins</button>',
  ],
  [/\{show([^}]*)(\}?)/y, showHtml],
  [/.[^[*`{]*/sy, ([text = ""]) => escapeHtml(text)],
];

/**
 * The first rule that matches at a place wins. The last rule takes at least one character,
 * whatever it is, so a lone "*" comes out as text and the loop moves on. In "a *b*" it takes "a ",
 * then the emphasis rule takes "*b*".
 */
function renderInline(text: string, block: BlockContext): string {
  let html = "";
  for (let at = 0; at < text.length; ) {
    for (const [pattern, render] of inlineRules) {
      // Nested calls use the same pattern objects and move their lastIndex, so it is set anew
      // before each exec.
      pattern.lastIndex = at;
      const parts = pattern.exec(text);
      if (!parts) continue;
      html += render(parts, block);
      at += parts[0].length;
      break;
    }
  }
  return html;
}

/**
 * Leaves the label in the block's context for a later {show} without words of its own. Marks
 * inside a label are not rendered, only escaped.
 */
function labelHtml(label: string, block: BlockContext): string {
  block.lastLabel = label;
  block.page.records.labels.push(label);
  return `<b class="help-ui">${escapeHtml(label)}</b>`;
}

function linkHtml([whole = "", text = "", destination = ""]: string[], block: BlockContext) {
  const { records, forSite } = block.page;
  if (/^(https:\/\/|mailto:)/i.test(destination)) {
    records.external.push(destination);
    // The link pattern excludes just spaces and a closing parenthesis, so the destination may hold
    // quotes.
    const address = escapeAttr(destination);
    return `<a class="help-external" href="${address}">${renderInline(text, block)}</a>`;
  }
  // An unprotected address is never offered.
  if (/^http:\/\//i.test(destination)) return renderInline(text, block);

  const [, page, anchor = ""] = destination.match(/^([a-z0-9-]+)(?:#([a-z0-9-]+))?$/) ?? [];
  // A destination of no known form, such as one with a slash, is shown as it was written and
  // leaves no record.
  if (!page) return escapeHtml(whole);
  records.links.push({ page, anchor });
  // Page "wires" with anchor "cable-type" gives "wires.html#cable-type" on the site and
  // "#wires/cable-type" in the program, the form that parseHash reads. An empty anchor adds
  // nothing.
  const address = forSite
    ? `${page}.html${anchor && `#${anchor}`}`
    : `#${page}${anchor && `/${anchor}`}`;
  return `<a href="${address}">${renderInline(text, block)}</a>`;
}

/** {show schematic sch-tool-wire "Wire"}: a button that points at a control of the main window. */
function showHtml([mark = "", inside = "", end]: string[], block: BlockContext): string {
  // The closing brace is optional in the pattern so that an unfinished mark lands here and stops
  // the page, instead of passing as plain text.
  if (!end) throw new Error("A {show} mark is not closed.");
  const parts = inside.trim().match(/^(-|[a-z]+)\s+([A-Za-z][A-Za-z0-9-]*)(?:\s+"([^"]*)")?$/);
  if (!parts) throw new Error(`Bad show mark: ${mark}`);
  const [, mode = "", target = "", ownLabel] = parts;

  // An empty label in quotes stays empty; only a missing one is replaced.
  const label = ownLabel ?? block.lastLabel;
  // Recorded before the site is ruled out, so both kinds of rendering report the same marks.
  block.page.records.shows.push({ mode, target, label });
  if (block.page.forSite) return "";
  // These keys become the attribute names data-show-mode, data-show-target and data-show-label.
  const data = { mode, target, label };
  const attributes = Object.entries(data).map(
    ([name, value]) => `data-show-${name}="${escapeAttr(value)}"`,
  );
  return `<button type="button" class="help-show" ${attributes.join(" ")}>Show me</button>`;
}
