import { expect, test } from "vitest";
import type { SheetViewport } from "../scene";
import { forEachSheetViewport, forEachShownViewport } from "./sheetViewports";

test("viewports shared by a page and its version are visited once", () => {
  const viewport = (id: string) => ({ id }) as SheetViewport;
  const [shared, older, legacy] = [viewport("a"), viewport("b"), viewport("c")];
  const versions = [{ viewports: [shared] }, { viewports: [older] }];
  const sheet = { pages: [{ viewports: [shared], versions }], viewports: [legacy] };
  const scene = { sheet } as unknown as Parameters<typeof forEachSheetViewport>[0];
  const visited: string[] = [];
  forEachSheetViewport(scene, ({ id }) => visited.push(id));
  forEachShownViewport(scene, ({ id }) => visited.push(id));
  expect(visited).toEqual(["a", "b", "c", "a", "c"]);
});
