/*
 * Pins down the exact HTML that renderMarkdown gives for small pieces of guide text, together with
 * the show marks and headings it returns beside it. Most cases use the default output; one asks
 * for the web site's. Malformed show marks must throw rather than render.
 */
import { expect, test } from "vitest";
import { renderMarkdown, slug } from "./guideMarkdown";

/**
 * The label goes in as it stands, so a case with quotes has to pass it already escaped, as in B
 * &#39;1&#39;.
 */
const showButton = (mode: string, target: string, label: string) =>
  `<button type="button" class="help-show" data-show-mode="${mode}" data-show-target="${target}" data-show-label="${label}">Show me</button>`;

// Each row holds a name, the source text and the full HTML. Blocks are joined by a line break,
// list items by nothing. A link with a refused protocol keeps only its words, while a link of an
// unknown form stays as typed.
test.each([
  [
    "a mark takes the last label of its block",
    "Click [[Open…]] now. {show home welcomeOpen}",
    `<p>Click <b class="help-ui">Open…</b> now. ${showButton("home", "welcomeOpen", "Open…")}</p>`,
  ],
  [
    "a label of another block does not count, a label of its own does",
    "- [[Save]]\n- {show - a}\n- [[Open]] {show - b \"B '1'\"}",
    `<ul><li><b class="help-ui">Save</b></li><li>${showButton("-", "a", "")}</li><li><b class="help-ui">Open</b> ${showButton("-", "b", "B &#39;1&#39;")}</li></ul>`,
  ],
  [
    "a note with strong text",
    "> **Watch out:** leave\n> it.",
    '<p class="help-note"><strong>Watch out:</strong> leave it.</p>',
  ],
  [
    "links inside the guide, and ones that are none",
    "[Wires](wires#combine) [Cable](#cable) [Up](../Up)",
    '<p><a href="#wires/combine">Wires</a> [Cable](#cable) [Up](../Up)</p>',
  ],
  [
    "links out of it: only protected ones",
    "[safe](https://a.example) [not](http://a.example)",
    '<p><a class="help-external" href="https://a.example">safe</a> not</p>',
  ],
  [
    "no text becomes markup",
    '<script>a & b</script>\n\n![say "hi"](images/a.png)\n\n[x](https://a.example/"onclick="b)',
    '<p>&lt;script&gt;a &amp; b&lt;/script&gt;</p>\n<figure><img src="images/a.png" alt="say &quot;hi&quot;"></figure>\n<p><a class="help-external" href="https://a.example/&quot;onclick=&quot;b">x</a></p>',
  ],
  [
    "a list item goes on in an indented line, a new kind of mark starts a new list",
    "1. one\n   more\n2. two\n- three",
    "<ol><li>one more</li><li>two</li></ol>\n<ul><li>three</li></ul>",
  ],
  [
    "a table, and a bar without one",
    "| a | b |\n| --- | :---: |\n| `1*` | *2* |\n\n| alone",
    "<table><thead><tr><th>a</th><th>b</th></tr></thead><tbody><tr><td><code>1*</code></td><td><em>2</em></td></tr></tbody></table>\n<p>| alone</p>",
  ],
  [
    "four marks head nothing, but stay in a paragraph",
    "#### gone\n\ntext\n#### stays",
    "<p>text #### stays</p>",
  ],
])("renders %s", (_, text, html) => {
  expect(renderMarkdown(text).html).toBe(html);
});

test("the web site has no buttons, and links between files", () => {
  const { html, shows } = renderMarkdown("[T](title-blocks#own) {show - a}{plugins}", {
    source: "site",
  });
  // Both marks leave no text behind, but the space before them stays. The show mark is still
  // reported in shows, although no button is drawn for it.
  expect(html).toBe('<p><a href="title-blocks.html#own">T</a> </p>');
  expect(shows).toHaveLength(1);
});

test("headings that stand under every version get anchors of their own", () => {
  const { headings } = renderMarkdown(
    "# What's new\n## 2.11.10\n### Features\n### Once\n## 2.11.5\n### Features",
  );
  // "Features" occurs twice, so each gets the anchor of the version above it as a prefix; "Once"
  // is unique and stays bare. The title of the first level isn't listed.
  expect(headings.map(({ id }) => id)).toEqual([
    "2-11-10",
    "2-11-10-features",
    "once",
    "2-11-5",
    "2-11-5-features",
  ]);
  // A run of other characters becomes a single hyphen, and none is left at the end.
  expect(slug("What's [[New…]]")).toBe("what-s-new");
});

// The mode must be in small letters, and a word that merely begins with "show" is refused too.
test.each([
  ["{show home welcomeOpen", "A {show} mark is not closed."],
  ["{showcase}", "Bad show mark: {showcase}"],
  ["{show Home welcomeOpen}", "Bad show mark: {show Home welcomeOpen}"],
])("%s stops the page", (text, message) => {
  // The call is wrapped in a function so that expect can catch what it throws.
  expect(() => renderMarkdown(text)).toThrow(message);
});
