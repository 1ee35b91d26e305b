// @vitest-environment happy-dom
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { act } from "react";
import { beforeAll, expect, test } from "vitest";
import packageJson from "../../../../package.json";
import { mount } from "../../../../tests/fixtures/mount";
import { revealShowMeTarget } from "../../../foundations/services/showMeReveals";
import { editorStore } from "../../../store/editorStore";
import { slug } from "../../model/guide/guideMarkdown";
import { search, searchIndex } from "../../model/guide/guideSearch";
import {
  type HelpGuide,
  loadGuideFromFiles,
  SHOW_MODES,
  showMeViewModes,
} from "../../model/guide/help_content";
import { setShellState } from "../../services/shellState";
import { AppRoot } from "../AppRoot";

/** The guide that ships, held against the program that ships with it. */
const folder = "public/help";
const readText = (path: string) => readFileSync(path, "utf8");

/**
 * Filled by beforeAll, so it is undefined while the module loads and must be read only inside
 * tests.
 */
let guide: HelpGuide;
beforeAll(() => {
  const names = readdirSync(`${folder}/pages`);
  // The page id is the file name without its ending: "whats-new.md" becomes "whats-new".
  const files = names.map(
    (name) => [name.replace(/\.md$/, ""), readText(`${folder}/pages/${name}`)] as const,
  );
  guide = loadGuideFromFiles(JSON.parse(readText(`${folder}/contents.json`)), new Map(files));
});
/**
 * A function rather than a constant, because the guide is not loaded yet when this line runs.
 */
const allPages = () => [...guide.pages.values()];

/** Brings the main window to where "Show me" of this mode looks for its control. */
function bringUp(mode: string): void {
  // Undefined for modes that are not views of a pane, such as "home"; the pane then keeps the view
  // it had.
  const view = showMeViewModes.find((kind) => kind === mode);
  // Inside act, so that the window has rendered the new state before the caller looks for a
  // control.
  act(() => {
    setShellState({ projectShown: mode !== "home" });
    if (view) editorStore.getState().setPaneView(0, view);
  });
}

test("every Show me points at a control that is there", async () => {
  const shows = allPages().flatMap((page) => page.shows);
  expect(shows.filter(({ label }) => label === "")).toEqual([]);
  expect(SHOW_MODES).toEqual(expect.arrayContaining(shows.map(({ mode }) => mode)));

  // One window serves all the modes; bringUp switches it from one to the next.
  mount(<AppRoot />);
  // Lets effects and promises started by mounting settle before the first lookup.
  await act(async () => {});
  // The order matters: bring up the view, reveal the target, then look for it. Entries whose
  // element is not found remain, so a failure lists them with mode and target.
  const missing = shows.filter(({ mode, target }) => {
    bringUp(mode);
    // The void drops whatever the call returns. If act received a promise, it would turn
    // asynchronous and need awaiting.
    act(() => void revealShowMeTarget(target));
    return !document.getElementById(target);
  });
  expect(missing).toEqual([]);
});

test("every word that the guide quotes stands in the program", () => {
  // Leaves out tests and the guide's own code, where a quoted word would prove nothing about the
  // program. Collapsing white space lets a label match that is broken across lines in JSX.
  const sources = ["src", "host/menu", "host/updates"]
    .flatMap((top) => readdirSync(top, { recursive: true }).map((path) => `${top}/${path}`))
    .filter((path) => /\.tsx?$/.test(path) && !/\.test\.|\/guide\/|\/helpPage\//.test(path))
    .map(readText)
    .join("\n")
    .replace(/\s+/g, " ");
  const isShown = (label: string) => {
    const text = label.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
    return new RegExp(`["'\`>}] ?${text} ?["'\`<{(]`).test(sources);
  };
  const labels = allPages().flatMap((page) => page.labels);
  expect(labels.filter((label) => !isShown(label))).toEqual([]);
});

test("every link, picture and help topic leads somewhere", () => {
  const anchorsOf = (id: string) => guide.pages.get(id)?.headings.map((heading) => heading.id);
  // An empty anchor means the page as a whole, so only the page has to exist.
  const leadsNowhere = ({ page, anchor }: { page: string; anchor: string }) =>
    !anchorsOf(page) || (anchor !== "" && !anchorsOf(page)?.includes(anchor));
  expect(allPages().flatMap((page) => page.links.filter(leadsNowhere))).toEqual([]);

  // A guide without an images folder counts as having no pictures; the pages must then show none.
  const pictures = existsSync(`${folder}/images`) ? readdirSync(`${folder}/images`) : [];
  const shown = new Set(allPages().flatMap((page) => page.images));
  expect([...shown].sort()).toEqual(pictures.map((name) => `images/${name}`).sort());
});

test("the changes have a section for this version, each with features and fixes", () => {
  const text = readText(`${folder}/pages/whats-new.md`);
  // Drops what stands before the first version heading. Each remaining piece begins with the
  // version number itself, as the pattern below expects.
  const versions = text.split(/^## /m).slice(1);
  for (const version of versions) {
    const group = "(?:None\\.\\n|(?:- .+\\n(?: {2,}\\S.*\\n)*)+)";
    expect(version).toMatch(
      new RegExp(`^[\\d.]+\\n### Features\\n${group}\\n*### Fixes\\n${group}\\n*$`),
    );
  }
  const anchors = guide.pages.get("whats-new")?.headings.map(({ id }) => id) ?? [];
  // The package's version needs its own heading, so raising the version without adding notes fails
  // here.
  expect(anchors).toContain(slug(packageJson.version));
  // A set drops duplicates, so a smaller size means that two headings share an anchor.
  expect(new Set(anchors).size).toBe(anchors.length);
});

test.each([
  ["quickstart", "quickstart"],
  ["versions", "versions"],
])("a search for %s finds its page first", (query, id) => {
  // Without a result the id is undefined, and the test fails on the comparison instead of
  // throwing.
  expect(search(searchIndex(guide), query)[0]?.id).toBe(id);
});
