/*
 * Checks the wording the shell shows for opening times, folders and failed openings, mostly at the
 * edges where one wording gives way to another.
 */
import { describe, expect, test } from "vitest";
import { homeRelativeFolder, openErrorText, relativeOpenedTime } from "./shellTexts";

/**
 * Months count from 0, so 2 is March. The parts are local time, as are the expected clock times.
 */
const at = (day: number, hour: number, minute: number, second = 0) =>
  new Date(2026, 2, day, hour, minute, second).getTime();

// Minutes win over the calendar day: 23:50 to 00:30 is 40 minutes, while 100 minutes across
// midnight is "Yesterday".
describe("relativeOpenedTime", () => {
  test.each([
    ["59 seconds before", at(10, 9, 0), at(10, 9, 0, 59), "Just now"],
    ["61 seconds before", at(10, 9, 0), at(10, 9, 1, 1), "1 minute ago"],
    ["late last night, minutes ago", at(9, 23, 50), at(10, 0, 30), "40 minutes ago"],
    ["late last night, longer ago", at(9, 23, 50), at(10, 1, 30), "Yesterday, 23:50"],
    ["this morning", at(10, 9, 5), at(10, 12, 10), "Today, 09:05"],
    ["six days before", at(4, 9, 0), at(10, 9, 0), "6 days ago"],
    ["a week before", at(3, 9, 0), at(10, 9, 0), "3 Mar 2026"],
    ["a clock that was set back", at(10, 9, 0), at(10, 8, 0), "Just now"],
  ])("%s", (_case, time, now, text) => {
    expect(relativeOpenedTime(time, now)).toBe(text);
  });
});

// Only whole folder names count, and an empty home shortens nothing.
test.each([
  ["/Users/ana/Jobs", "/Users/ana/", "~/Jobs"],
  ["/Users/ana", "/Users/ana", "~"],
  ["/Users/anabel", "/Users/ana", "/Users/anabel"],
  ["C:\\Users\\ana\\Jobs", "C:\\Users\\ana", "~\\Jobs"],
  ["/tmp", "", "/tmp"],
])("homeRelativeFolder(%s, %s)", (folder, home, shown) => {
  expect(homeRelativeFolder(folder, home)).toBe(shown);
});

// Endings match in capitals too, and an empty error message gets a general sentence.
test("a file that is no project is told apart from a project that failed", () => {
  expect(openErrorText("plan.PDF", new Error("x")).title).toBe("Open");
  expect(openErrorText("job.LUMO", new Error(""))).toEqual({
    title: "Could not open that project",
    message: "Could not open that project.",
  });
});
