/*
 * Runs the common tests on the sheet, then checks that the page size list and the thickness field
 * give the keyboard back once a value is entered.
 */
import { describe, expect, test } from "vitest";
import { tryHand, useHandProgram } from "./everySurface";
import { takeSurface } from "./takeSurface";

const program = useHandProgram();
describe("on the sheet", () => tryHand(program, "sheet"));

test("after a choice by mouse and a typed number, letters are for the tools again", async () => {
  const { page } = program;
  const hand = await takeSurface(page, "sheet");
  const tool = () => page.evaluate(() => window.hand.store().tool);
  const size = page.getByRole("combobox", { name: "Page size" });
  await size.click();
  // The open list is the browser's own, and takes its keys alone.
  await hand.key("ArrowDown");
  await hand.key("Enter");
  // Read before the next key: a list that still had the focus could take the l as a choice.
  const chosen = await size.inputValue();
  await hand.key("l");
  expect([await tool(), await size.inputValue()]).toEqual(["annLine", chosen]);

  await hand.key("s");
  await hand.clickItem("box");
  const thickness = page.getByRole("textbox", { name: "Thickness" });
  await thickness.fill("3");
  await hand.key("Enter");
  // If the field still had the focus, the r would be typed into it.
  await hand.key("r");
  expect([await tool(), await thickness.inputValue()]).toEqual(["annRect", "3"]);
});
