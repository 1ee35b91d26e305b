/*
 * Checks two questions about jack formats: which wires survive when a jack's format changes, and
 * whether a format is in use anywhere in the scene. Both tests change the fixture's ports and
 * lists in place and then call the function on the same scene.
 */
import { expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import type { SchematicLink } from "../../../foundations/model/scene";
import { schematicVersions } from "../pages/schematicPages";
import { revalidateDeviceLinks, sceneUsesFormats } from "./portUpdates";

const wire = { signal: "video", format: "hdmi", renderMode: "line" } as const;

test("after a jack took another format, wires that no longer fit go", () => {
  const scene = sceneWithDevices(roleDevice("S", "source"), roleDevice("D", "display"));
  const page = scene.schematic;
  const ends = { from: jack("S", "p1"), to: jack("D", "p1") };
  // All five start as hdmi. Once S p1 turns to sdi, "plain" no longer fits D p1 and goes, while
  // "forced" and "cable" take over sdi from their starting jack.
  const links: SchematicLink[] = [
    { ...wire, ...ends, id: "plain" },
    { ...wire, ...ends, id: "forced", forced: true },
    { ...wire, from: jack("S", "p1"), id: "cable", portable: true },
    { ...wire, from: jack("S", "p2"), to: jack("D", "p2"), id: "elsewhere" },
    { ...wire, from: jack("S", "gone"), to: jack("D", "p2"), id: "lost" },
  ];
  page?.links.push(...links);
  Object.assign(page?.devices[0]?.ports[0] ?? {}, { format: "sdi" });

  // "gone" has to be among the keys, or "lost" would count as unaffected and stay. "elsewhere"
  // stays because p2 is not.
  revalidateDeviceLinks(scene, "S", new Set(["p1", "gone"]));
  expect(page?.links.map(({ id, format }) => `${id} ${format}`)).toEqual([
    "forced sdi",
    "cable sdi",
    "elsewhere hdmi",
  ]);

  // What somebody has forced stays so.
  Object.assign(page?.devices[0]?.ports[0] ?? {}, { format: "hdmi" });
  revalidateDeviceLinks(scene, "S", new Set(["p1"]));
  expect(page?.links[0]).toMatchObject({ format: "hdmi", forced: true });
});

test("a format that only an old version uses is in use", () => {
  const scene = sceneWithDevices(roleDevice("S", "source"));
  expect(sceneUsesFormats(scene, new Set(["hdmi"]))).toBe(true);
  if (scene.schematic) {
    schematicVersions.append(scene.schematic);
    // With the page's own list empty, the hdmi found next comes from a stored version.
    scene.schematic.devices.length = 0;
  }
  expect(sceneUsesFormats(scene, new Set(["hdmi"]))).toBe(true);
  expect(sceneUsesFormats(scene, new Set(["sdi"]))).toBe(false);
  expect(sceneUsesFormats(scene, new Set())).toBe(false);
});
