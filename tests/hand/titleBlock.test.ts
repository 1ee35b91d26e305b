/*
 * Runs the hand tests shared by the surfaces on the title block.
 */
import { describe } from "vitest";
import { tryHand, useHandProgram } from "./everySurface";

const program = useHandProgram();
describe("on the title block", () => tryHand(program, "title block"));
