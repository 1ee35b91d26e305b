/*
 * Checks that readScene makes a complete scene out of whatever a file holds: nothing at all,
 * damaged records, or the layouts of older projects. Each test passes raw data through load and
 * compares the part of the scene that it concerns. Many expectations use toMatchObject, which
 * ignores extra fields but still demands the same length of lists; where a field must be gone, a
 * test uses toEqual or asks for the missing property.
 */
import { describe, expect, test } from "vitest";
import type { Scene } from "../../foundations/model/scene";
import { defaultStandards } from "../../signals/model/standards/defaultStandards";
import { readScene } from "./loadedScene";

/** The data of a file, with whatever a damaged or old one may hold. */
function load(data: object, fileVersion?: number): Scene {
  // The two empty lists come before the data, so a test can replace them with damaged ones.
  // Without a file version the reader gets undefined, as for a file that doesn't tell its format.
  return readScene({ components: [], connections: [], ...data }, fileVersion);
}

/**
 * Complete enough to come through loading unchanged, so tests can compare the result with this
 * very record. Others spread it and spoil or add single fields.
 */
const component = {
  id: "cmp-1",
  kind: "generic",
  size: { w: 10, d: 4, h: 6 },
  placement: { type: "absolute", pos: { x: 5, y: 2, z: 48 } },
};

test("a scene with nothing in it gets one page of every kind that a project starts with", () => {
  const scene = load({ projectName: "Lobby" });
  // Lists must match in length, so this also says that there is exactly one page.
  expect(scene.schematicDocuments).toMatchObject([{ id: "schem-1", name: "Schematic 1" }]);
  expect(scene.wallElevations).toMatchObject([{ id: "elev-default", name: "Lobby", tag: "A" }]);
  expect(scene.sheet?.pages).toMatchObject([{ sheetNumber: "AV100" }]);
  expect(scene.sheet?.titleBlock.projectName).toBe("Lobby");
  // Plans are the exception: a project starts without one.
  expect(scene.planDocuments).toEqual([]);
});

describe("a damaged file", () => {
  test("keeps its schematic pages when the record of the open page is gone", () => {
    // The open page is stored twice in a file, as "schematic" and in the list. Here the first is
    // gone, so the page has to be found through activeSchematicId.
    const scene = load({
      schematic: null,
      schematicDocuments: [
        { id: "schem-1", name: "Audio", devices: [{ id: "sch-1", label: "Mixer" }] },
        { name: "Video" },
        { name: "Control" },
      ],
      activeSchematicId: "schem-1",
    });
    // Pages without an id are numbered by their place in the list: the second becomes "schem-2",
    // the third "schem-3".
    expect(scene.schematicDocuments?.map(({ id, name }) => [id, name])).toEqual([
      ["schem-1", "Audio"],
      ["schem-2", "Video"],
      ["schem-3", "Control"],
    ]);
    // The device had only an id and a label, so its position and its ports are defaults.
    expect(scene.schematic?.devices).toMatchObject([
      { label: "Mixer", position: { x: 0, y: 0 }, ports: [] },
    ]);
  });

  test("loses what can't be drawn, and nothing else", () => {
    const plan = { id: "plandoc-1", name: "Level 1", components: [component, null, { id: 7 }] };
    const scene = load({
      components: [component, "rubble", { id: "cmp-2", kind: "generic" }],
      planDocuments: [plan, null],
    });
    // The text is dropped, while the component that merely lacks a size stays and gets one of 1 by
    // 1 by 1.
    expect(scene.components).toMatchObject([
      component,
      { id: "cmp-2", size: { w: 1, d: 1, h: 1 } },
    ]);
    expect(scene.planDocuments).toHaveLength(1);
    // An exact comparison: the null and the record with a number for an id must both be gone from
    // the plan, and the whole component must be untouched.
    expect(scene.planDocuments?.[0]?.components).toEqual([component]);
    // The plan was stored without a background and gets an empty one, so that views find a record
    // there.
    expect(scene.planDocuments?.[0]?.underlay).toMatchObject({ kind: "dxf", vectors: [] });
  });

  test("has empty lists where an older version of a drawing lacks them, or holds something else", () => {
    const now = { id: "now", components: [component], connections: [] };
    // One whole version, one without lists, and one whose lists are a text and a number. The last
    // two must come out alike.
    const versions = [now, { id: "bare" }, { id: "spoilt", components: "", connections: 5 }];
    const drawing = { currentVersionId: "now", versions };
    // The clones keep the elevation and the plan from sharing version records, so that what
    // loading does to one can't show in the other.
    const { wallElevations, planDocuments } = load({
      wallElevations: [{ ...structuredClone(drawing), id: "elev-1" }],
      planDocuments: [{ ...structuredClone(drawing), id: "plandoc-1" }],
    });
    for (const loaded of [wallElevations?.[0], planDocuments?.[0]]) {
      const empty = { components: [], connections: [] };
      expect(loaded?.versions).toMatchObject([now, empty, empty]);
    }
  });

  test("keeps markup that can be drawn, without what can't", () => {
    // Each copy spoils other fields of this whole mark. The first has an unusable stroke, a null
    // among its points and a number as text; the second has no width and unknown names for
    // alignment and size; the third is of an unknown type.
    const box = { id: "mark-1", annotationType: "rect", x: 1, y: 2, w: 3, h: 4 };
    const address = "url(http://example.com/)";
    const annotations = [
      { ...box, stroke: address, fill: "#aabbcc", points: [null, { u: 1, v: 1 }], text: 5 },
      { ...box, id: "mark-2", textAlign: "middle", textSize: "huge", w: null },
      { ...box, id: "mark-3", annotationType: "stamp" },
    ];
    // The same markup goes into a schematic, a wall plate and a sheet, cloned for each, because
    // all three have to follow the same rules.
    const { schematic, wallplates, components, sheet } = load({
      schematic: { annotations: structuredClone(annotations) },
      wallplates: [{ id: "plate-1", annotations: structuredClone(annotations) }],
      sheet: { pages: [{ id: "sheet-1", annotations: structuredClone(annotations) }] },
      components: [
        { ...component, kind: "annotation", annotation: { annotationType: "rect", fill: address } },
        { ...component, kind: "annotation", annotation: { annotationType: "stamp" } },
      ],
    });
    for (const drawing of [schematic, wallplates?.[0], sheet?.pages[0]]) {
      // In the first mark the stroke and the text are gone and the one good point is left. The
      // second gets a width of 1 and a number as its text size, whose value is left open here. The
      // third is missing altogether.
      expect(drawing?.annotations).toEqual([
        { ...box, fill: "#aabbcc", points: [{ u: 1, v: 1 }] },
        { ...box, id: "mark-2", w: 1, textSize: expect.any(Number) },
      ]);
    }
    // Markup in the scene itself is stored as components. The one with a bad fill loses just the
    // fill, and the one of an unknown type goes with its component.
    expect(components.map(({ annotation }) => annotation)).toEqual([{ annotationType: "rect" }]);
  });

  test("takes what is whole in the current version, and names versions that lost their label", () => {
    const version = { id: "v-2", label: 5, components: [component], connections: [] };
    const older = { id: "v-1", label: "As built", components: [], connections: [] };
    // The drawing's own component list is null, but its current version "v-2" has a whole one,
    // which is the one to be used.
    const drawing = { versions: [older, version], currentVersionId: "v-2", components: null };
    const { wallElevations, planDocuments } = load({
      wallElevations: [{ ...structuredClone(drawing), id: "elev-1", tag: "A", name: "Stage" }],
      planDocuments: [{ ...structuredClone(drawing), id: "plandoc-1", underlay: 5 }],
    });
    for (const loaded of [wallElevations?.[0], planDocuments?.[0]]) {
      expect(loaded?.components).toEqual([component]);
      // Both versions stay in their order, and the label that was a number comes out as undefined.
      expect(loaded?.versions.map(({ label }) => label)).toEqual(["As built", undefined]);
    }
  });

  test("shows a plan whose current version has an unreadable background", () => {
    const underlay = { kind: "dxf", vectors: [{ layer: "0", points: [{ x: 0, y: 0 }] }] };
    // The opposite case to the test before: here the version is spoilt and the drawing itself is
    // whole, so the version takes its background from the plan.
    const versions = [{ id: "v-1", underlay: 5 }];
    const plan = { id: "plandoc-1", name: "Level 1", underlay, versions, currentVersionId: "v-1" };
    const [loaded] = load({ planDocuments: [plan] }).planDocuments ?? [];
    expect(loaded?.versions[0]?.underlay).toMatchObject(underlay);
  });

  test("keeps what stands on drawings that lost their id, or share one", () => {
    // A function, so that each kind of drawing gets fresh records. The first and third share an id
    // and the second has none, which covers both ways of being impossible to tell apart.
    const drawings = () => [{ id: "d-2", name: "A" }, { name: "B" }, { id: "d-2", name: "C" }];
    const scene = load({
      wallElevations: drawings(),
      planDocuments: drawings(),
      schematicDocuments: drawings(),
      wallplates: drawings(),
      sheet: { pages: drawings().map(({ id, name }) => ({ id, sheetNumber: name })) },
    });
    const { wallElevations, planDocuments, schematicDocuments, wallplates, sheet } = scene;
    const lists = [wallElevations, planDocuments, schematicDocuments, wallplates, sheet?.pages];
    // A set drops duplicates, so a size of 3 means that no drawing was lost and no id is left
    // double.
    for (const list of lists) expect(new Set(list?.map(({ id }) => id)).size).toBe(3);
    // The first holder of an id keeps it. The later one is renumbered by its place, so the second
    // "d-2" becomes "schem-3".
    expect(schematicDocuments?.map(({ id }) => id)).toEqual(["d-2", "schem-2", "schem-3"]);
  });

  test("gets a name for every drawing that lost it", () => {
    const items = { components: [], connections: [] };
    const scene = load({
      wallElevations: [
        { id: "elev-1", tag: "A", name: "Stage", ...items },
        { id: "elev-2", ...items },
      ],
      planDocuments: [{ id: "plandoc-1", name: 7 }],
      sheet: {
        pages: [
          { id: "sheet-1" },
          { id: "sheet-2", sheetNumber: 7 },
          { id: "cover", sheetNumber: "" },
        ],
      },
    });
    // The elevation without a tag gets the next letter, and its name is made from that.
    expect(scene.wallElevations?.map(({ tag, name }) => [tag, name])).toEqual([
      ["A", "Stage"],
      ["B", "Elevation B"],
    ]);
    expect(scene.planDocuments?.[0]?.name).toBe("Plan 1");
    // Missing sheet numbers count up from AV100, and a number in place of a text counts as
    // missing, so the second sheet is AV101.
    const numbers = scene.sheet?.pages.map(({ sheetNumber }) => sheetNumber);
    expect(numbers).toEqual(["AV100", "AV101", ""]);
  });

  test("has no wire that runs to nowhere: the router would never finish it", () => {
    // The start is usable but its flag point is not: only the flag may be lost, not the end of the
    // wire.
    const from = { deviceId: "sch-1", portId: "sch-1-p1", flagAt: { x: null, y: 4 } };
    // A route whose corner has no y can't be followed, and the free end has no coordinates. Both
    // must go while the wire stays.
    const link = { id: "link-1", from, renderMode: "custom", customPoints: [{ x: 1 }], freeAt: {} };
    const scene = load({ schematic: { links: [link, { id: "link-2" }] } });
    // The second link has no start and is dropped. The first comes from an older file: "custom"
    // turns into "line" with manualLineRoute set. As toEqual is exact, this also shows that
    // customPoints, freeAt and flagAt are gone.
    expect(scene.schematic?.links).toEqual([
      {
        id: "link-1",
        from: { deviceId: "sch-1", portId: "sch-1-p1" },
        renderMode: "line",
        manualLineRoute: true,
        signal: "control",
        format: "other",
      },
    ]);
  });

  test("has portable cables that take their jack: only those of wall plates have two sides", () => {
    // Both cables are stored with a side, so the difference in the result can only come from the
    // device they start at.
    const cable = (deviceId: string) => {
      const from = { deviceId, portId: `${deviceId}-p1`, side: "right" };
      return { id: `cable-${deviceId}`, from, portable: true, freeAt: { x: 0, y: 0 } };
    };
    // Just the second device stands for a wall plate, so its cable alone keeps "right".
    const devices = [{ id: "sch-1" }, { id: "sch-2", wallplateId: "plate-1" }];
    const { schematic } = load({
      schematic: { devices, links: [cable("sch-1"), cable("sch-2")] },
    });
    expect(schematic?.links.map(({ from }) => from.side)).toEqual([undefined, "right"]);
  });

  test("has no device without the texts and jacks that every view reads", () => {
    // The first port has a number for a name and the second entry is no port. The twin repeats the
    // id of the first, which would make a wire to it ambiguous.
    const ports = [{ id: "sch-1-p1", name: 7, format: "hdmi", signal: "video" }, "rubble"];
    const twin = { id: "sch-1-p1", name: "Out", format: "hdmi", signal: "video" };
    const device = {
      id: "sch-1",
      role: "antenna-distribution",
      label: null,
      ports: [...ports, twin],
    };
    const scene = load({ schematic: { devices: [device, { id: "sch-2", productId: 4 }] } });
    // The twin gets the suffix "-2" and keeps its name. A device without a product gets a
    // reference made from its role, "legacy:distribution", and one without a role as well gets
    // "custom". The older role "antenna-distribution" becomes "distribution".
    expect(scene.schematic?.devices).toMatchObject([
      {
        label: "",
        role: "distribution",
        productId: "legacy:distribution",
        position: { x: 0, y: 0 },
        ports: [
          { name: "Port 1", direction: "bidirectional", format: "hdmi", signal: "video" },
          { id: "sch-1-p1-2", name: "Out" },
        ],
      },
      { label: "", productId: "custom", ports: [] },
    ]);
  });

  test("shows a blank background in place of an unreadable one", () => {
    const transform = { scale: 2, rotationDeg: 30, originX: 5, originY: 6 };
    const pdfVector = { format: 1, unitsPerPt: 0, width: 10, height: 10, styles: [], pieces: [] };
    const underlay = { kind: "pdfVector", pdfVector, transform, opacity: 0.4 };
    // With a single plan, its background is also the one that the scene shows as planUnderlay.
    const scene = load({ planDocuments: [{ id: "plandoc-1", name: "Level 1", underlay }] });
    // Position and opacity outlive the unreadable drawing, so a background put there later lies
    // where the old one did.
    expect(scene.planUnderlay).toMatchObject({ kind: "dxf", vectors: [], transform, opacity: 0.4 });
    // Asked for separately because toMatchObject would pass over a leftover field.
    expect(scene.planUnderlay).not.toHaveProperty("pdfVector");
  });
});

test("the order in which items lie on each other survives saving", () => {
  // The order is stored in the version alone, not on the page, so the page can only have it from
  // there.
  const version = { id: "schemver-1", devices: [], links: [], drawOrder: ["mann-1", "sch-1"] };
  const page = { id: "schem-1", versions: [version], currentVersionId: "schemver-1" };
  const scene = load({ schematic: page, schematicDocuments: [structuredClone(page)] });
  // Both places are checked, because a page and its current version must tell the same order.
  expect(scene.schematic?.drawOrder).toEqual(["mann-1", "sch-1"]);
  expect(scene.schematic?.versions[0]?.drawOrder).toEqual(["mann-1", "sch-1"]);
});

// Each row is a trace of devices having gone out: names recorded on the page, or an earlier
// version marked as being elsewhere. The first value serves the title only.
test.each([
  ["a sheet", { issuedNames: { "sch-1": "AMP-1", "sch-2": "AMP-2" } }],
  ["the schematic", { versions: [{ id: "schemver-1", elsewhere: { devices: [], links: [] } }] }],
])("devices that an older project sent out with %s keep their counted ids", (_what, wentOut) => {
  const devices = ["sch-1", "sch-2"].map((id) => ({ id, role: "amplifier" }));
  const inWork = { id: "schemver-2", devices, links: [] };
  // The version in work comes last and its devices have no refId, so the ids expected below must
  // be added while loading.
  const versions = [...("versions" in wentOut ? wentOut.versions : []), inWork];
  // The versions follow the spread, since the second row brings a list of its own that would
  // otherwise replace the joined one.
  const page = { id: "schem-1", ...wentOut, versions, currentVersionId: inWork.id };
  const [schematic] = load({ schematicDocuments: [page] }).schematicDocuments ?? [];
  expect(schematic?.devices.map(({ refId }) => refId)).toEqual(["AMP-1", "AMP-2"]);
});

test("the one background of an early project becomes a plan for every page of it", () => {
  const transform = { scale: 1, rotationDeg: 0, originX: 0, originY: 0 };
  const page = {
    imageDataUrl: "data:image/png;base64,AA",
    imageWidth: 9,
    imageHeight: 9,
    transform,
  };
  // The page indexes have gaps, so that the place in the list and the page of the PDF can't be
  // mixed up unnoticed.
  const pages = [0, 2, 5].map((pageIndex) => ({ ...page, pageIndex }));
  const scene = load({ planUnderlay: { kind: "raster", pages, activePage: 1, transform } });
  const plans = scene.planDocuments ?? [];
  // Names count pages from one, so index 2 gives "PDF p.3".
  expect(plans.map(({ name }) => name)).toEqual(["PDF p.1", "PDF p.3", "PDF p.6"]);
  // activePage 1 means the second entry of the list, which is the one with pageIndex 2, and not
  // page 1 of the PDF.
  expect(scene.activePlanDocumentId).toBe(plans[1]?.id);
  expect(plans[1]?.underlay).toMatchObject({ pageIndex: 2, locked: true, opacity: 0.55 });
});

test("a wall that remembers the marker that it had last finds its elevation there again", () => {
  const formerMarker = { id: "walltag-1", planDocumentId: "plandoc-1", wallElevationId: "elev-1" };
  const scene = load({ wallElevations: [{ id: "elev-1", formerMarker }] });
  // One marker was stored as a single record; now a list holds them, with this one as its entry.
  expect(scene.wallElevations?.[0]?.formerMarkers).toMatchObject([formerMarker]);
});

describe("sheets of older projects", () => {
  test("viewports without a page of their own move to the first sheet and are pinned", () => {
    const viewports = [
      { id: "viewport-1", view: "elevation", x: 0, y: 0, scale: 48 },
      { id: "viewport-2", view: "schematic", x: 0, y: 0, scale: 96 },
    ];
    // The viewports lie on the sheet record itself, as no pages were stored. A first page has to
    // be made to take them.
    const { sheet } = load({ sheet: { pageSize: "ARCH-D", viewports } });
    // Neither viewport names its drawing, so each gets the first one of its kind and is pinned to
    // that drawing's version.
    expect(sheet?.pages[0]?.viewports).toMatchObject([
      { wallElevationId: "elev-default", pinnedVersionId: "elevver-elev-default-1" },
      { schematicDocumentId: "schem-1", pinnedVersionId: "schemver-1" },
    ]);
    // Left in both places, the viewports would be stored twice, and the old list would be moved
    // again.
    expect(sheet).not.toHaveProperty("viewports");
  });

  test("a viewport follows its wall tag to another elevation, and forgets one that is gone", () => {
    const elevation = (id: string) => ({ id, name: id, tag: id, components: [], connections: [] });
    const tag = { id: "walltag-1", wallElevationId: "B", center: { x: 0, y: 0 }, bearingDeg: 0 };
    const viewport = { view: "elevation", x: 0, y: 0, scale: 48, wallElevationId: "A" };
    // Both viewports show A. The first hangs on a tag that now points to B; the tag of the second
    // exists on no plan.
    const viewports = [
      { ...viewport, id: "viewport-1", planWallTagId: "walltag-1" },
      { ...viewport, id: "viewport-2", planWallTagId: "walltag-2" },
    ];
    const { sheet } = load({
      wallElevations: [elevation("A"), elevation("B")],
      planDocuments: [{ id: "plandoc-1", name: "Level 1", wallTags: [{ ...tag, width: 96 }] }],
      sheet: { pages: [{ id: "sheet-1", sheetNumber: "AV100", viewports }] },
    });
    // The tag wins over the stored elevation, and the pinned version changes along with it: a
    // version of A would mean nothing on B. The second viewport has no tag to follow and stays
    // with A.
    expect(sheet?.pages[0]?.viewports).toMatchObject([
      { wallElevationId: "B", pinnedVersionId: "elevver-B-1" },
      { wallElevationId: "A", pinnedVersionId: "elevver-A-1" },
    ]);
    expect(sheet?.pages[0]?.viewports[1]).not.toHaveProperty("planWallTagId");
  });

  test("sheets no longer hold what they once showed", () => {
    // This table, the viewport below, the title block and keptRows each carry a copy of something
    // once shown, one for every place where such a copy must go.
    const tables = [{ id: "table-1", x: 0, y: 0, kept: { columns: [], rows: [0] } }];
    const viewport = { id: "viewport-1", view: "elevation", x: 0, y: 0, scale: 48 };
    const viewports = [{ ...viewport, markedWall: { width: 96 }, wholeAtScale: 24 }];
    const versions = [1, 2].map((n) => ({ id: `sheetver-${n}`, viewports, tables }));
    const page = { id: "sheet-1", sheetNumber: "AV100", versions, currentVersionId: "sheetver-2" };
    // The spread of the version brings its own id along, so the id of the page has to be set again
    // after it.
    const pages = [{ ...page, ...versions[1], id: "sheet-1" }];
    const titleBlock = { show: true, former: { id: "tb-1", inputs: [] } };
    const { sheet } = load({ sheet: { pages, titleBlock, keptRows: [["A"]] } });
    // The tables themselves must remain, one in each version; just the copies inside them go.
    expect(sheet?.pages[0]?.versions.map((version) => version.tables)).toMatchObject([[{}], [{}]]);
    // Searching the whole sheet as text finds the names at whatever depth they were left.
    expect(JSON.stringify(sheet)).not.toMatch(/kept|markedWall|wholeAtScale|former/);
  });

  // Of the three rows only 2.15 on ARCH-D changes. The other two show that neither the paper alone
  // nor the height alone is enough to bring the change about.
  test.each([
    ["ARCH-D", 2.15, 1.5],
    ["ARCH-D", 2.12, 2.12],
    ["ARCH-B", 2.15, 2.15],
  ])("on %s a title block of %s in is %s in high", (pageSize, stored, height) => {
    const titleBlock = { height: stored, projectName: "" };
    const { sheet } = load({ projectName: "Lobby", sheet: { pageSize, titleBlock } });
    expect(sheet?.titleBlock).toMatchObject({ height, projectName: "Lobby", placement: "bottom" });
  });
});

test("signal standards and products are completed field by field", () => {
  // The label goes because "rj45" isn't the connector that takes one of its own.
  const port = { connector: "rj45", connectorLabel: "dropped" };
  const scene = load({
    schematicStandards: {
      signalClasses: [{ id: "video", lineWeight: 10, color: "#abc" }],
      formats: [{ id: "hdmi" }],
      portTemplates: [{ id: "t", formatId: "hdmi", names: { in: "Video In" } }],
    },
    productOverrides: {
      "custom-1": {
        ports: [port],
        category: ["AV-over-IP", "Encoders"],
        ruCount: 2.6,
        rackWidth: "double",
        role: "antenna-distribution",
      },
      "custom-2": { displayName: "No jacks" },
    },
  });
  // A weight of 10 is cut to 6, and the short colour "#abc" isn't accepted and gives way to a
  // neutral one. The format named no class, so it gets "video", the first and only one of this
  // project.
  expect(scene.schematicStandards).toMatchObject({
    signalClasses: [{ name: "video", lineWeight: 6, color: "#5a6a85", lineStyle: "solid" }],
    formats: [{ label: "HDMI", signalId: "video" }],
    portTemplates: [{ names: { in: "Video In", out: "Video In", bidirectional: "Video In" } }],
  });
  // No connectors were stored, so the built-in list comes in whole. This count has to change along
  // with that list.
  expect(scene.schematicStandards.connectors).toHaveLength(70);
  // The second product has no ports and is missing from the exact result. In the first, 2.6 rack
  // units become 3, the unknown rack width is gone, and the old category is translated into the
  // present path.
  expect(scene.productOverrides).toEqual({
    "custom-1": {
      id: "custom-1",
      displayName: "custom-1",
      category: ["Video", "AVoIP", "Encoders"],
      role: "distribution",
      ruCount: 3,
      ports: [
        {
          id: "p1",
          name: "Port 1",
          direction: "bidirectional",
          signal: "control",
          format: "other",
          connector: "rj45",
        },
      ],
    },
  });
});

describe("text sizes of older projects", () => {
  const plan = { id: "plandoc-1", name: "Level 1" };
  const linked = { id: "walltag-1", center: { x: 0, y: 0 }, bearingDeg: 0, width: 96 };

  test("names become the numbers that look the same; numbers stay", () => {
    const scene = load({
      components: [
        { ...component, textSize: "medium" },
        { ...component, id: "cmp-2", textSize: 9 },
      ],
      planDocuments: [{ ...plan, components: [{ ...component, textSize: "medium" }] }],
    });
    // The same name means different numbers by place: "medium" is 5.1 among the components of the
    // scene and 4.5 on a plan. A number such as 9 is taken as it is.
    expect(scene.components.map(({ textSize }) => textSize)).toEqual([5.1, 9]);
    expect(scene.planDocuments?.[0]?.components[0]?.textSize).toBe(4.5);
  });

  test("before format 3 a missing size was the default of its time", () => {
    // This tag points to elevation B and has a label size, which is what sets B apart from A in
    // the first expectation.
    const wallTags = [{ ...linked, wallElevationId: "B", labelTextSize: 12 }];
    const elevation = (id: string) => ({ id, name: id, tag: id, components: [{ ...component }] });
    const data = {
      wallElevations: [elevation("A"), elevation("B")],
      planDocuments: [{ ...plan, wallTags, components: [{ ...component }] }],
    };
    // Lists the size of the first component of A, B and the plan, in this order.
    const sizes = (scene: Scene) =>
      [...(scene.wallElevations ?? []), ...(scene.planDocuments ?? [])].map(
        ({ components }) => components[0]?.textSize,
      );
    // "medium"; none, since the tag of B sets the size of its labels; "large" on the plan.
    expect(sizes(load(structuredClone(data), 2))).toEqual([5.1, undefined, 5.56]);
    // From format 3 on, a missing size means the present default and is left open. The data is
    // cloned for both loads, so that sizes filled in by the first can't reach the second.
    expect(sizes(load(structuredClone(data), 3))).toEqual([undefined, undefined, undefined]);
  });
});

test("what the connector of a plate carries is told by its own project", () => {
  const schematicStandards = defaultStandards();
  // Moves the formats of this one project to another class, so that its standards differ from the
  // built-in ones.
  for (const format of schematicStandards.formats) format.signalId = "control";
  // The connection stores neither format nor signal: the format is found through its face, and the
  // signal through that format in the project's standards.
  const plate = { id: "wp", connections: [{ id: "insert", face: "hdmi" }] };
  const { wallplates } = load({ schematicStandards, wallplates: [plate] });
  expect(wallplates?.[0]?.connections).toMatchObject([{ format: "hdmi", signal: "control" }]);
});
