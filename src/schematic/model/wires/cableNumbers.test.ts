/*
 * Checks how cable numbers such as "V-001" are read, listed as ranges, handed out and renumbered.
 * `wire` and `numbered` build the links, and the expected numbers follow from the signal's prefix,
 * the numbers already in use and the pages that share them.
 */
import { expect, test } from "vitest";
import type { SchematicDocument, SchematicLink } from "../../../foundations/model/scene";
import { builtInStandards } from "../../../signals/model/standards/defaultStandards";
import { newSchematicPage } from "../pages/schematicPages";
import {
  assignMissingCableIds,
  cableIdRanges,
  linksSharingNumbering,
  nextCableId,
  parseCableId,
  renumberCableIds,
} from "./cableNumbers";

/**
 * Counts on through all tests, so that no two wires share an id: renumbering returns its numbers
 * by id.
 */
let count = 0;
function wire(fields: Partial<SchematicLink> = {}): SchematicLink {
  count += 1;
  const from = { deviceId: "S", portId: "S-p1" };
  return { id: `w${count}`, from, signal: "video", format: "hdmi", renderMode: "line", ...fields };
}
const numbered = (...ids: string[]) => ids.map((cableId) => wire({ cableId }));

// Three numbers in a row make a range, two don't. In the last row the numbers are sorted and
// padded to the widest, and the blank one is dropped.
test.each([
  ["V-001|V-002|V-003|V-005|A-010", "V-001 thru V-003, V-005, A-010"],
  ["V-1|V-2", "V-1, V-2"],
  ["V-3|Spare|V-1| |V-02", "V-01 thru V-03, Spare"],
])("%s reads %j", (ids, text) => {
  expect(cableIdRanges(ids.split("|"))).toBe(text);
});

// The last hyphen ends the prefix, and leading zeros don't count.
test.each([
  ["AV-12", { prefix: "AV", n: 12 }],
  ["A-B-012", { prefix: "A-B", n: 12 }],
  ["12", null],
  ["AV-", null],
])("%s is the number %j", (text, parsed) => {
  expect(parseCableId(text)).toEqual(parsed);
});

test("a new wire takes the first gap of its signal's numbers", () => {
  const used = numbered("V-001", "V-002", "V-004", "A-003");
  expect(nextCableId(wire(), used, builtInStandards)).toBe("V-003");
  const line = wire({ signal: "audio", format: "analog-audio" });
  // A-003 leaves A-001 free, and the V numbers don't matter to an audio wire.
  expect(nextCableId(line, used, builtInStandards)).toBe("A-001");
});

test("a page with its own numbering shares only numbers of wires to other pages", () => {
  const page = (id: string, links: SchematicLink[], scope?: "page"): SchematicDocument => ({
    ...newSchematicPage(),
    id,
    links,
    cableNumberScope: scope,
  });
  const pages = [
    page("hall", numbered("V-001")),
    page("foyer", numbered("V-002")),
    page("rack", numbered("V-003"), "page"),
  ];
  const numbersFor = (...ids: string[]) => {
    const pagesOfWire = new Set(pages.filter(({ id }) => ids.includes(id)));
    return linksSharingNumbering(pages, pagesOfWire).map((link) => link.cableId);
  };
  expect(numbersFor("hall")).toEqual(["V-001", "V-002"]);
  expect(numbersFor("rack")).toEqual(["V-003"]);
  // A wire between both pages needs a number that is free in either numbering, so all three count.
  expect(numbersFor("rack", "foyer")).toEqual(["V-001", "V-002", "V-003"]);

  const [across = wire(), ...others] = numbered("V-009", "V-009", "V-009", "V-009");
  const drawn = [
    [others[0], across],
    [others[1], across, others[2]],
  ] as SchematicLink[][];
  // `across` is in both lists and must get one number that suits both. The first list gives V-001
  // and V-002; the second starts again at V-001, keeps V-002 for `across` and goes on with V-003.
  const numbers = renumberCableIds(drawn, builtInStandards);
  expect([across, ...others].map(({ id }) => numbers.get(id))).toEqual([
    "V-002",
    "V-001",
    "V-001",
    "V-003",
  ]);
});

test("filling in and renumbering leave portable cables without a number", () => {
  const cable = wire({ portable: true, cableId: "V-009" });
  const links = [...numbered("V-007", "V-003"), cable, wire()];
  // Changes the links themselves. V-001 is taken from outside and V-003 by a link, so the empty
  // one gets V-002.
  assignMissingCableIds(links, ["V-001"], builtInStandards);
  expect(links.map(({ cableId }) => cableId)).toEqual(["V-007", "V-003", undefined, "V-002"]);
  const numbers = renumberCableIds([links], builtInStandards);
  // Numbers follow the order of the list, not the old numbers: V-007 becomes V-001. The portable
  // cable has an entry without a number and uses none up.
  expect([...numbers.values()]).toEqual(["V-001", "V-002", undefined, "V-003"]);
});
