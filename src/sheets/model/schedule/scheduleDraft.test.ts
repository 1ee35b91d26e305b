/*
 * Checks how the draft of a schedule form becomes stored options, when it is refused, and when
 * changed settings replace it. The drafts start from the defaults for the page "main" and are read
 * against two pages that show the same wire from A to B.
 */
import { expect, test } from "vitest";
import type { SchematicDevice, SchematicLink } from "../../../foundations/model/scene";
import type { SchematicPageSummary } from "../../../schematic/model/pages/schematicPages";
import {
  type CableScheduleDraft,
  defaultCableScheduleDraft,
  hasDevicesOfOneName,
  scheduleOptionsFromDraft,
  syncDraftWithOptions,
} from "./scheduleDraft";

const line = { signal: "video", format: "hdmi", renderMode: "line" } as const;
const links: SchematicLink[] = [
  {
    id: "L",
    from: { deviceId: "A", portId: "A-1" },
    to: { deviceId: "B", portId: "B-1" },
    ...line,
  },
];
const page = (id: string): SchematicPageSummary => ({ id, name: id, devices: [], links });
const context = { pages: [page("main"), page("rack")], activePageId: "main" };
/**
 * Each test names only the fields in which its draft differs from the default.
 */
const optionsOf = (draft: Partial<CableScheduleDraft>) =>
  scheduleOptionsFromDraft({ ...defaultCableScheduleDraft("main"), ...draft }, context);

// "deleted" is no page of the project, so nothing picked remains. A is where the wire starts, so
// it can't be chosen as a destination.
test.each<[Partial<CableScheduleDraft>, string]>([
  [{ scope: "pick", picked: ["deleted"] }, "Choose at least one schematic."],
  [{ filterDevices: true, fromIds: [] }, "Choose at least one source device."],
  [{ filterDevices: true, toIds: ["A"] }, "Choose at least one destination device."],
  [{ columns: ["page"] }, "Choose at least one column."],
])("%j is refused", (draft, error) => {
  expect(optionsOf(draft)).toEqual({ error });
});

test("only what matters for the schedule is stored", () => {
  const plain = optionsOf({});
  // A filter without chosen devices stores empty lists, and grouping is dropped because only one
  // page is covered.
  expect(optionsOf({ filterDevices: true, groupByPage: true, picked: [] })).toEqual(plain);
  expect(optionsOf({ scope: "pick", picked: ["deleted", "main"] })).toEqual(plain);
  const both = { scope: "all", groupByPage: true, columns: ["tag", "cableId"] } as const;
  expect(optionsOf(both)).toMatchObject({
    options: { schematicDocumentIds: null, groupByPage: true, columns: ["cableId", "tag"] },
  });
});

test("a form keeps its own state until the stored settings say something else", () => {
  const draft = { ...defaultCableScheduleDraft("main"), filterDevices: true };
  const stored = { schematicDocumentIds: ["main"] };
  // The filter is switched on but limits nothing, so the draft still comes to the stored settings
  // and the same object returns.
  expect(syncDraftWithOptions(draft, stored, context)).toBe(draft);
  expect(syncDraftWithOptions(draft, { ...stored, sortBy: "tag" }, context)).toMatchObject({
    filterDevices: false,
    sortBy: "tag",
  });
});

test("two devices share a name, one that is drawn on two pages does not", () => {
  const named = (labels: Record<string, string>): SchematicPageSummary[] =>
    [page("main"), page("rack")].map((summary) => ({
      ...summary,
      devices: Object.entries(labels).map(([id, label]) => ({ id, label }) as SchematicDevice),
    }));
  expect(hasDevicesOfOneName(named({ A: "Camera", B: "Display" }), null)).toBe(false);
  expect(hasDevicesOfOneName(named({ A: "Camera", B: "Camera" }), null)).toBe(true);
});
