/*
 * Checks how the jacks of a device fall into cards: the title drawn from their names, the order of
 * the cards and the speaker pairs that each one lists.
 */
import { expect, test } from "vitest";
import { roleDevice } from "../../../../tests/fixtures/schematicPage";
import type { DevicePort, SchematicDevice } from "../../../foundations/model/scene";
import { devicePortGroups, portGroupTitle } from "./portGroupCards";

// Only a number or single letter after a space is cut off. "1" and "2" have no space before them
// and "In" has two letters, so those stems differ and the first name is the title.
test.each([
  [["Mic 1", "Mic 2"], "Mic"],
  [["Out L", "Out R"], "Out"],
  [["1", "2"], "1"],
  [["HDMI In", "HDMI Out"], "HDMI In"],
  [[], "Connections"],
])("jacks named %j are titled %s", (names, title) => {
  expect(portGroupTitle(names.map((name) => ({ name })))).toBe(title);
});

test("a pair of speaker outputs shows only where both its jacks do", () => {
  const output = (id: string, name: string, connector: string): DevicePort => {
    return { id, name, direction: "out", signal: "speaker", format: "speaker", connector };
  };
  // Out 3 and Out 4 differ in connector, so no card holds both. The stored order names just the
  // phoenix group, which therefore leads although its jack comes third.
  const amp: SchematicDevice = {
    ...roleDevice("A", "amplifier"),
    ports: [
      output("a", "Out 1", "nl4"),
      output("b", "Out 2", "nl4"),
      output("c", "Out 3", "phoenix"),
      output("d", "Out 4", "nl4"),
    ],
    bridgedSpeakerPairs: [["a", "b"]],
    portGroupOrder: ["speaker::phoenix::out"],
  };
  const cards = devicePortGroups(amp);
  expect(cards.map(({ key }) => key)).toEqual(["speaker::phoenix::out", "speaker::nl4::out"]);
  expect(cards.map(({ bridgePairs }) => bridgePairs)).toEqual([
    [],
    [{ plus: "a", return: "b", label: "Bridge Out 1 + Out 2", isBridged: true }],
  ]);
});
