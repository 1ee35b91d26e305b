/*
 * Checks the shipped help guide against the program's sources without rendering anything. The
 * guide and the joined source text are read once when the module loads, and the tests then compare
 * the two: quoted words, links, pictures, help topics, the change notes and search results. Most
 * checks collect the offenders and expect an empty list, so that a failure names them.
 */
import { readdirSync, readFileSync } from "node:fs";
import { expect, test } from "vitest";
import packageJson from "../../../../package.json";
import { readShippedGuide } from "../../../../tests/fixtures/shippedGuide";
import { slug } from "../../model/guide/guideMarkdown";
import { search, searchIndex } from "../../model/guide/guideSearch";
import { SHOW_MODES } from "../../model/guide/help_content";

/** The guide that ships, held against the program that ships with it. */
const folder = "public/help";
/**
 * Paths are relative to the working directory, so the tests have to run from the project's root.
 */
const readText = (path: string) => readFileSync(path, "utf8");

const guide = readShippedGuide();
const allPages = () => [...guide.pages.values()];

/** The sources of everything that puts words into a window or a menu */
const sources = ["src", "host/menu", "host/updates"]
  .flatMap((top) => readdirSync(top, { recursive: true }).map((path) => `${top}/${path}`))
  .filter((path) => /\.tsx?$/.test(path) && !/\.test\.|\/guide\/|\/helpPage\//.test(path))
  .map(readText)
  .join("\n")
  .replace(/\s+/g, " ");

test("every Show me names a screen and says what it points at", () => {
  const shows = allPages().flatMap((page) => page.shows);
  expect(shows.filter(({ label }) => label === "")).toEqual([]);
  // Checked in one direction: each mode the guide uses must be known, but a known mode may go
  // unused.
  expect(SHOW_MODES).toEqual(expect.arrayContaining(shows.map(({ mode }) => mode)));
});

test("every word that the guide quotes stands in the program", () => {
  const isShown = (label: string) => {
    // Escapes the label, so that a dot or bracket in it is matched literally.
    const text = label.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
    // The label must fill a whole string or JSX text, give or take one space. In "> Save Project
    // <" the label "Save Project" is found, but "Save" is not.
    return new RegExp(`["'\`>}] ?${text} ?["'\`<{(]`).test(sources);
  };
  const labels = allPages().flatMap((page) => page.labels);
  expect(labels.filter((label) => !isShown(label))).toEqual([]);
});

test("every link, picture and help topic leads somewhere", () => {
  // Undefined for an unknown page, which is how a missing page differs from one without headings.
  const anchorsOf = (id: string) => guide.pages.get(id)?.headings.map((heading) => heading.id);
  const leadsNowhere = ({ page, anchor }: { page: string; anchor: string }) =>
    !anchorsOf(page) || (anchor !== "" && !anchorsOf(page)?.includes(anchor));
  expect(allPages().flatMap((page) => page.links.filter(leadsNowhere))).toEqual([]);

  const ids = [...guide.pages.keys()].join("|");
  // Finds two forms: a quoted "export#print" fills the first two groups, topic="sheets" only the
  // third. Page ids limit the first form, so other strings with a # are not taken for topics.
  const quoted = sources.matchAll(new RegExp(`"(${ids})#([a-z-]+)"|topic="([a-z-]+)"`, "g"));
  const topics = [...quoted].map(([, page = "", anchor = "", whole]) => ({
    page: whole ?? page,
    anchor,
  }));
  // Proves that the pattern still finds topics; with no matches at all, the next check would pass
  // emptily.
  expect(topics).toContainEqual({ page: "sheets", anchor: "columns" });
  expect(topics.filter(leadsNowhere)).toEqual([]);

  const pictures = readdirSync(`${folder}/images`);
  const shown = new Set(allPages().flatMap((page) => page.images));
  // Equal in both directions: a missing picture fails, and so does one that no page shows.
  expect([...shown].sort()).toEqual(pictures.map((name) => `images/${name}`).sort());
});

test("the changes have a section for this version, each with features and fixes", () => {
  const text = readText(`${folder}/pages/whats-new.md`);
  const versions = text.split(/^## /m).slice(1);
  for (const version of versions) {
    // Either "None." or a list of "- " items, whose further lines are indented by at least two
    // spaces.
    const group = "(?:None\\.\\n|(?:- .+\\n(?: {2,}\\S.*\\n)*)+)";
    expect(version).toMatch(
      new RegExp(`^[\\d.]+\\n### Features\\n${group}\\n*### Fixes\\n${group}\\n*$`),
    );
  }
  const anchors = guide.pages.get("whats-new")?.headings.map(({ id }) => id) ?? [];
  expect(anchors).toContain(slug(packageJson.version));
  expect(new Set(anchors).size).toBe(anchors.length);
});

// Pairs of a query and the page that must rank first. Many queries are not the page's own name,
// such as "decora" for "versions".
test.each([
  ["quickstart", "quickstart"],
  ["combine", "wires"],
  ["portable cable", "wires"],
  ["title block", "title-blocks"],
  ["versions", "versions"],
  ["rack units", "elevations-and-sections"],
  ["rack power", "elevations-and-sections"],
  ["create component", "elevations-and-sections"],
  ["amplifier", "device-blocks"],
  ["room", "plans"],
  ["wall plate", "versions"],
  ["decora", "versions"],
  ["xlr", "versions"],
  ["crop", "sheets"],
  ["recovery", "keyboard-shortcuts"],
  ["port", "device-blocks"],
  ["mm", "measure"],
])("a search for %s finds its page first", (query, id) => {
  expect(search(searchIndex(guide), query)[0]?.id).toBe(id);
});
