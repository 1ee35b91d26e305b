/*
 * Checks how flag letters are chosen and refused, on bare wire records without a scene.
 */
import { expect, test } from "vitest";
import type { SchematicLink } from "../../../foundations/model/scene";
import { flagLabelRefusal, nextFlagLabel } from "./flagWires";

let count = 0;
/**
 * Each wire gets a new id, since the refusal check skips records with the id of the wire being
 * labelled.
 */
function flag(fields: Partial<SchematicLink>): SchematicLink {
  count += 1;
  const from = { deviceId: "S", portId: "S-p1" };
  return { id: `w${count}`, from, signal: "video", format: "hdmi", renderMode: "tag", ...fields };
}

test("flag letters go on after Z, and only flags of one cable share theirs", () => {
  const letters = [..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"].map((tag) => flag({ tag }));
  expect(nextFlagLabel([])).toBe("A");
  expect(nextFlagLabel(letters)).toBe("AA");
  expect(nextFlagLabel([...letters, flag({ tag: "AA" })])).toBe("AB");

  const [one, two, other] = ["c", "c", undefined].map((combineId) =>
    flag({ combineId, tag: "A" }),
  ) as [SchematicLink, SchematicLink, SchematicLink];
  // The second wire also has "A" but shares cable "c", and blanks around the text are trimmed. The
  // third has no cable, so its "A" blocks.
  expect(flagLabelRefusal([one, two], one.id, " A ")).toBeNull();
  expect(flagLabelRefusal([one, two, other], one.id, "A")).toBe(
    "Another flag already uses that label.",
  );
  expect(flagLabelRefusal([one], one.id, " ")).toBe("Type a flag label.");
});
