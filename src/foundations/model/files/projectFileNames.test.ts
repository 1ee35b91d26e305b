/*
 * Pins down how project names become file names and how paths change extension or are compared.
 */
import { expect, test } from "vitest";
import {
  copyPathForNewerFile,
  projectFileBaseName,
  sameProjectPath,
  withProjectExtension,
} from "./projectFileNames";

test("names of project files", () => {
  // Trimming comes first, so the outer spaces leave no underscores, and the run " / " becomes a
  // single one.
  expect(projectFileBaseName("  Main Hall / Level 2 ")).toBe("Main_Hall_Level_2");
  expect(projectFileBaseName(undefined)).toBe("lumora");
  expect(projectFileBaseName("Hörsaal 講堂")).toBe("Hörsaal_講堂");
  expect(withProjectExtension("C:\\Jobs\\Hall.KRN")).toBe("C:\\Jobs\\Hall.lumo");
  expect(withProjectExtension("Hall.LUMO")).toBe("Hall.LUMO");
  expect(copyPathForNewerFile("Plans/Hall.lumo")).toBe("Plans/Hall copy.lumo");
  expect(sameProjectPath("C:\\Jobs\\Hall.lumo", "c:/jobs/hall.lumo", true)).toBe(true);
  // Without the flag the strings are compared as they stand, slashes included.
  expect(sameProjectPath("C:\\Jobs\\Hall.lumo", "c:/jobs/hall.lumo", false)).toBe(false);
});
