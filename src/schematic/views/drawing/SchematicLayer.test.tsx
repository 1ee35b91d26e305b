// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { mount } from "../../../../tests/fixtures/mount";
import { jack, roleDevice } from "../../../../tests/fixtures/schematicPage";
import type { SchematicLink } from "../../../foundations/model/scene";
import { schematicViewModel } from "../../model/drawing/viewportSchematic";
import { newSchematicPage } from "../../model/pages/schematicPages";
import { SchematicLayer } from "./SchematicLayer";

/**
 * Each wire runs from X to D, and its cable number equals its id, so the labels can be checked by
 * id. `fields` comes last and can replace any of these values.
 */
const wire = (id: string, suffixes: [string, string], fields: Partial<SchematicLink> = {}) => ({
  id,
  from: jack("X", suffixes[0]),
  to: jack("D", suffixes[1]),
  signal: "video",
  format: "hdmi",
  cableId: id,
  renderMode: "line" as const,
  ...fields,
});

test("a sheet shows wires, one flag for each end of a cable, and markup in its place", () => {
  // With the same tag and `combineId`, the two video wires share their flags: four wire ends give
  // two flags.
  const flag = { renderMode: "tag", tag: "A", combineId: "cable" } as const;
  const view = schematicViewModel({
    ...newSchematicPage(),
    devices: [roleDevice("X", "switcher"), roleDevice("D", "display", { x: 700, y: 0 })],
    links: [
      wire("V-001", ["p4", "p1"], flag),
      wire("V-002", ["p5", "p2"], flag),
      wire("N-001", ["p6", "p3"], { forced: true }),
    ],
  });
  mount(
    <svg role="img" aria-label="Sheet">
      <SchematicLayer
        view={view}
        order={{ underWires: ["note"], overWires: ["D", "X"] }}
        renderMark={(id) => <g data-device-id={id} />}
      />
    </svg>,
  );
  const all = (selector: string) => [...document.querySelectorAll(selector)];
  // The query returns elements in document order, which in SVG is the order of painting, so this
  // list reads from the bottom up.
  const items = all("[data-device-id], [data-flag-cables], [data-schematic-layer]");
  // `note` is no device, so `renderMark` draws it, below the wires. D comes before X as
  // `overWires` says, although the page lists X first.
  expect(items.map((item) => Object.values((item as SVGElement).dataset).join(" "))).toEqual([
    "note",
    "flag-stub 2 false",
    "flag-stub 2 false",
    "labels",
    "device D false",
    "device X false",
  ]);
  // Labels of wires come before those of flags, and each of the two flags names both of its
  // cables.
  const labels = all('[data-schematic-layer="labels"] text').map((text) => text.textContent);
  expect(labels).toEqual(["N-001", "V-001, V-002", "V-001, V-002"]);
  expect(all('[data-cable="forced"]')).toHaveLength(1);
});
