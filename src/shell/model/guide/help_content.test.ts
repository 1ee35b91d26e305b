/*
 * Checks how guide pages and their contents list are read, and which faults in them are refused
 * with which message. Small builders make valid input, so that a case has to spell out little more
 * than what is wrong with it.
 */
import { expect, test } from "vitest";
import { loadGuide, loadGuideFromFiles, omitHelpPages, parseHash, parsePage } from "./help_content";

/**
 * The title stands twice because parsePage demands that the first level 1 heading equals it.
 */
const pageText = (title: string) => `---\ntitle: ${title}\nsummary: About it\n---\n# ${title}\n`;
/**
 * The start page is "a" whatever is listed, which is how the case that lists only "b" reaches the
 * start page error.
 */
const contents = (...pages: string[]) => ({ start: "a", sections: [{ title: "One", pages }] });
const files = (...ids: string[]) => new Map(ids.map((id) => [id, pageText(id)]));

// The byte order mark must be dropped before the opening dashes are looked for, and the line ends
// made plain.
test("a page may come from Windows, with a mark at its start", () => {
  const text = `\uFEFF${pageText("Wires")}See [[Signals]], [plans](plans) {show - a}.`;
  expect(parsePage("wires", text.replaceAll("\n", "\r\n"))).toMatchObject({
    title: "Wires",
    summary: "About it",
    keywords: "",
    plain: "Wires See Signals, plans .",
  });
});

test.each([
  ["# A", "A help page needs front matter."],
  ["---\ntitle: A\n", "Front matter is not closed."],
  ["---\ntitle A\n---\n", "Bad front matter line: title A"],
  ["---\nauthor: A\n---\n", 'Unknown front matter key "author".'],
  ["---\nsummary: A\n---\n", "Front matter needs a title."],
  ["---\ntitle: A\n---\n", "Front matter needs a summary."],
  ["---\ntitle: A\nsummary: B\n---\n# Other\n", 'The heading in "a" must match its title.'],
])("the page %j is refused", (text, message) => {
  expect(() => parsePage("a", text)).toThrow(message);
});

// Checks of the contents run before those of the files, so "a" listed twice fails although no
// files are given.
test.each([
  [null, files(), "Help contents are missing sections."],
  [{ sections: [] }, files(), "Help contents need a start page."],
  [{ start: "a", sections: [{ pages: [] }] }, files(), "A help section needs a title and pages."],
  [contents("a", "a"), files(), 'Page "a" is listed twice.'],
  [contents("a", "b"), files("a"), "Missing page b."],
  [contents("a"), files("a", "b"), 'Page "b" is not listed.'],
  [contents("b"), files("b"), "The start page is not listed."],
])("contents %j are refused", (listed, pages, message) => {
  expect(() => loadGuideFromFiles(listed, pages)).toThrow(message);
});

// Hiding "a" empties section "One", which goes too, and "b" moves up as the start.
test("a guide without its start page starts at the first one left", async () => {
  const texts = new Map([
    [
      "contents.json",
      JSON.stringify({
        start: "a",
        sections: [
          { title: "One", pages: ["a"] },
          { title: "Two", pages: ["b", "c"] },
        ],
      }),
    ],
    ...["a", "b", "c"].map((id) => [`pages/${id}.md`, pageText(id)] as const),
  ]);
  const guide = await loadGuide(async (name) => texts.get(name) ?? "");
  const { start, sections, pages } = omitHelpPages(guide, ["a"]);
  expect([start, sections, [...pages.keys()]]).toEqual([
    "b",
    [{ title: "Two", pages: ["b", "c"] }],
    ["b", "c"],
  ]);
});

// Capitals become small and the "!" is dropped.
test.each([
  ["#wires/Combine!", { page: "wires", anchor: "combine" }],
  ["#/combine", { page: "", anchor: "combine" }],
  ["", { page: "", anchor: "" }],
])("the address %j leads to %j", (hash, place) => {
  expect(parseHash(hash)).toEqual(place);
});
