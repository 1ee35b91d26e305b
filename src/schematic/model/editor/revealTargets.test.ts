/*
 * Checks which box is framed for a target, and how a target is narrowed down to wires or devices.
 * The bounds are taken on a page with two devices and one tag wire; the narrowing needs only ids
 * and jacks.
 */
import { expect, test } from "vitest";
import { jack, roleDevice } from "../../../../tests/fixtures/schematicPage";
import type { SchematicLink } from "../../../foundations/model/scene";
import { pageGeometry } from "../geometry/pageGeometry";
import { normalizeRevealTarget, revealBounds } from "./revealTargets";

const source = roleDevice("S", "source", { x: 42, y: 42 });
const display = roleDevice("D", "display", { x: 700, y: 42 });
/**
 * The flag stands far above both devices, so a box round the devices alone would miss it.
 */
const flag: SchematicLink = {
  id: "w",
  from: { ...jack("S", "p1"), flagAt: { x: 300, y: -200 } },
  to: jack("D", "p1"),
  signal: "video",
  format: "hdmi",
  renderMode: "tag",
  tag: "A",
};
const page = pageGeometry({ devices: [source, display], links: [flag] });

test("a wire is framed with its devices and with flags that stand far away", () => {
  const bounds = revealBounds(page, { linkIds: ["w"], deviceIds: [] });
  const blocks = page.blocks.get("D");
  // The sides come from the two devices, the top from the flag: 8 above the -200 where it is
  // placed.
  expect(bounds).toEqual({
    x: 42,
    y: -208,
    w: 700 + (blocks?.w ?? 0) - 42,
    h: expect.any(Number),
  });
  expect(revealBounds(page, { linkIds: [], deviceIds: ["gone"] })).toBeNull();
});

test("an issue leads to its wires, else to its devices, else to the devices of its jacks", () => {
  const ports = [jack("S", "p1"), jack("S", "p2")];
  const target = (linkIds: string[], deviceIds: string[]) => {
    const found = normalizeRevealTarget({ linkIds, deviceIds, ports });
    return [found.linkIds, found.deviceIds];
  };
  expect(target(["w"], ["D"])).toEqual([["w"], []]);
  expect(target([], ["D"])).toEqual([[], ["D"]]);
  // Both jacks are on S, which is named once.
  expect(target([], [])).toEqual([[], ["S"]]);
});
