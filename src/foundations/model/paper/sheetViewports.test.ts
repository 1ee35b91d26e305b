/*
 * Checks which viewports the two visitors reach, and in what order, on one page with two versions.
 */
import { expect, test } from "vitest";
import type { SheetViewport } from "../scene";
import { forEachSheetViewport, forEachViewportInWork } from "./sheetViewports";

test("each viewport is visited once, and what went out is not in work", () => {
  const viewport = (id: string) => ({ id }) as SheetViewport;
  const [shared, older, legacy] = [viewport("a"), viewport("b"), viewport("c")];
  // The last version holds the very object the page holds, since duplicates are dropped by
  // identity, not by id.
  const versions = [{ viewports: [older] }, { id: "last", viewports: [shared] }];
  const page = { viewports: [shared], versions, currentVersionId: "last" };
  const sheet = { pages: [page], viewports: [legacy] };
  const scene = { sheet } as unknown as Parameters<typeof forEachSheetViewport>[0];
  const visited: string[] = [];
  forEachSheetViewport(scene, ({ id }) => visited.push(id));
  // The last version is open, so the page's own list is read.
  forEachViewportInWork(scene, ({ id }) => visited.push(id));
  expect(visited).toEqual(["a", "b", "c", "a"]);
});
