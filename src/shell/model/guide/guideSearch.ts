import { splitTextLines } from "../../../foundations/model/text/textRules";
import { slug } from "./guideMarkdown";
import type { HelpGuide } from "./help_content";

/** What the search reads of one page */
export interface HelpSearchEntry {
  id: string;
  title: string;
  summary: string;
  keywords: string;
  headings: string[];
  body: string;
}

export interface HelpSearchHit {
  id: string;
  title: string;
  summary: string;
  score: number;
  /** The first heading that holds most words of the query, or empty */
  anchor: string;
}

export function searchIndex(guide: HelpGuide): HelpSearchEntry[] {
  return [...guide.pages.values()].map(({ id, title, summary, keywords, headings, plain }) => ({
    id,
    title,
    summary,
    keywords,
    headings: headings.map(({ text }) => text),
    body: plain,
  }));
}

/**
 * The pages that hold every word of the query, best first. Those with words that begin with it come
 * before others: who types "port" means ports, not exports.
 */
export function search(
  entries: readonly HelpSearchEntry[],
  query: string,
  limit = 20,
): HelpSearchHit[] {
  const words = queryWords(query);
  if (words.length === 0) return [];
  return entries
    .flatMap((entry) => {
      const hit = searchHit(entry, words);
      return hit ? { hit, beginnings: queryScore(entry, words, countBeginnings) } : [];
    })
    .sort(
      (a, b) =>
        b.beginnings - a.beginnings ||
        b.hit.score - a.hit.score ||
        a.hit.title.localeCompare(b.hit.title),
    )
    .slice(0, limit)
    .map(({ hit }) => hit);
}

function searchHit(entry: HelpSearchEntry, words: readonly string[]): HelpSearchHit | null {
  const { id, title, summary, headings } = entry;
  const score = queryScore(entry, words, countHits);
  if (score === 0) return null;
  const heading =
    headingWith(headings, words, countBeginnings) ?? headingWith(headings, words, countHits);
  return {
    id,
    title,
    summary,
    score,
    anchor: heading === undefined ? "" : slug(heading),
  };
}

/** One word of several says too little: "delete device" doesn't mean "A new device". */
function headingWith(
  headings: readonly string[],
  words: readonly string[],
  count: HitCount,
): string | undefined {
  const held = headings.map((text) => words.filter((word) => count(text, word) > 0).length);
  const most = Math.max(...held);
  return most > words.length / 2 ? headings[held.indexOf(most)] : undefined;
}

type HitCount = (text: string, word: string) => number;

/** 0 when the page lacks one of the words */
function queryScore(entry: HelpSearchEntry, words: readonly string[], count: HitCount): number {
  const scores = words.map((word) => wordScore(entry, word, count));
  return scores.includes(0) ? 0 : scores.reduce((sum, score) => sum + score, 0);
}

/** A word in the title says most about a page; a long text must not win by its length. */
function wordScore(entry: HelpSearchEntry, word: string, count: HitCount): number {
  const inHeadings = entry.headings.reduce((sum, text) => sum + count(text, word), 0);
  return (
    12 * count(entry.title, word) +
    8 * count(entry.keywords, word) +
    5 * count(entry.summary, word) +
    4 * inHeadings +
    Math.min(10, count(entry.body, word))
  );
}

/** Single letters say nothing, single digits may: "title-block" is two words, "2.11.7" is one. */
function queryWords(query: string): string[] {
  return wordsOf(query).filter((word) => word.length > 1 || /\d/.test(word));
}

function wordsOf(text: string): string[] {
  return text.toLowerCase().match(/[a-z0-9.@+]+/g) ?? [];
}

function countBeginnings(text: string, word: string): number {
  return wordsOf(text).filter((other) => other.startsWith(word)).length;
}

function countHits(text: string, word: string): number {
  return text.toLowerCase().split(word).length - 1;
}

/** The "Features" of one version on the page of changes, as Markdown; empty when it has none. */
export function versionFeatures(pageText: string, version: string): string {
  const notes = linesUnder(splitTextLines(pageText), `## ${version}`, /^##\s/);
  const features = linesUnder(notes, "### Features", /^#{2,3}\s/);
  // A version without news says "None.", which is no news.
  return features.some((line) => /^[-*] /.test(line)) ? features.join("\n").trim() : "";
}

function linesUnder(lines: readonly string[], heading: string, nextHeading: RegExp): string[] {
  const start = lines.findIndex((line) => line.trim() === heading);
  if (start < 0) return [];
  const after = lines.slice(start + 1);
  const end = after.findIndex((line) => nextHeading.test(line));
  return end < 0 ? after : after.slice(0, end);
}
