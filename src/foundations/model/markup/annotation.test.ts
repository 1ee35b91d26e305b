/*
 * Pins down how new markup starts out and how tags are numbered and listed. Defaults and sizes are
 * compared with plain expected values, and the tag functions run on small lists chosen so that a
 * gap, a tie or an untidy entry decides the result.
 */
import { describe, expect, test } from "vitest";
import {
  annotationDefaultSize,
  annotationDefaults,
  newSheetAnnotation,
  nextTagChars,
  tagKeyEntries,
} from "./annotation";

describe("new markup", () => {
  test("a text box has neither frame nor fill, a tag is filled white", () => {
    const text = annotationDefaults("text", "plan");
    expect(text).toMatchObject({ strokeStyle: "none", fillNone: true, text: "Text" });
    expect(annotationDefaults("tag", "plan")).toMatchObject({ fillNone: false, fill: "#ffffff" });
  });

  // Were the notes object shared, writing a note into one legend would change the others.
  test("every tag key gets notes of its own", () => {
    const [a, b] = [annotationDefaults("tagKey", "plan"), annotationDefaults("tagKey", "plan")];
    expect(a.tagKeyNotes).not.toBe(b.tagKeyNotes);
  });

  test("an item on a sheet belongs to no view and takes the given properties", () => {
    const props = { stroke: "#ff0000", w: 3 };
    // The width comes from the properties, which are laid over the defaults last; the height 0.9
    // is the default for paper.
    const item = newSheetAnnotation({ id: "a", type: "rect", x: 1, y: 2, props });
    expect(item).toMatchObject({ id: "a", x: 1, y: 2, w: 3, h: 0.9, stroke: "#ff0000" });
    expect(item).not.toHaveProperty("createdInView");
    expect(item).not.toHaveProperty("lockAspect");
  });

  test("a callout on a sheet is as large as its first text asks", () => {
    const { w, h } = annotationDefaultSize("callout", "sheet");
    expect([w, h]).toEqual([1.6, 0.2]);
  });
});

test.each([
  ["the first", [], "A"],
  ["after numbers", ["1", "2", "A"], "3"],
  ["after as many letters as numbers", ["A", "1"], "B"],
  ["after small letters and signs", ["a-"], "B"],
  ["in the first gap", ["A", "C"], "B"],
])("the next tag, %s", (_, existing, chars) => {
  // Two numbers against one letter go on with numbers, so "3"; a tie goes on with letters. "a-"
  // counts as "A".
  expect(nextTagChars(existing)).toBe(chars);
});

test("a legend lists the tags in order, with notes by tag before notes by character", () => {
  const tag = (id: string, tagChars: string) => ({ id, annotationType: "tag" as const, tagChars });
  const items = [tag("t3", "b-2"), tag("t2", "A"), tag("t1", "A"), tag("t4", "")];
  // "t2" has a note under its own id, which wins over the one for "A".
  const entries = tagKeyEntries(items, { A: "all A", t2: "only this" });
  expect(entries.map(({ id, chars, note }) => [id, chars, note])).toEqual([
    ["t4", "?", ""],
    ["t1", "A", "all A"],
    ["t2", "A", "only this"],
    ["t3", "B2", ""],
  ]);
});
