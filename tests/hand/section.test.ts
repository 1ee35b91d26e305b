/*
 * Runs the common tests on the section and adds none.
 */
import { describe } from "vitest";
import { tryHand, useHandProgram } from "./everySurface";

const program = useHandProgram();
describe("on the section", () => tryHand(program, "section"));
