import { beforeEach, expect, test } from "vitest";
import { allSchematicDevices } from "../foundations/model/editing/schematicRecords";
import type { Id, SheetViewport } from "../foundations/model/scene";
import { parseProjectFile, serializeProject } from "../project/model/projectFile";
import { editorStore } from "../store/editorStore";
import { shownCells } from "./model/tables/tableCells";
import { tableContent, tableSourceOf } from "./model/tables/tableContent";
import { drawingOfViewport } from "./model/viewports/versionPins";
import { viewportContent } from "./model/viewports/viewportContent";
import { viewportFrame } from "./model/viewports/viewportViewModel";

/** A set goes out, and a month of random work follows: the sheets that went out stay as they are. */

const store = editorStore.getState;
const scene = () => store().scene;

// ── What paper shows ─────────────────────────────────────────────────────────

/** Nothing, where no drawing is left, or where the version that is shown is still worked on */
function printedViewport(viewport: SheetViewport): string | null {
  const drawing = drawingOfViewport(scene(), viewport)?.drawing;
  const place = drawing?.versions.findIndex(({ id }) => id === viewport.pinnedVersionId) ?? -1;
  if (place < 0 || place === (drawing?.versions.length ?? 0) - 1) return null;
  const content = viewportContent(scene(), viewport);
  const { frame, printedBounds } = viewportFrame(scene(), viewport, content);
  const ink = () => {
    if (content.kind === "plate") return content.plate?.connections;
    if (content.kind === "shapes") return [content.shapes, content.plan?.wallTags];
    const { page, routed } = content.model;
    const devices = page.devices.map(({ label, partNumber, ports }) => [label, partNumber, ports]);
    return [devices, [...page.refIds.values()], routed.map(({ points }) => points)];
  };
  return JSON.stringify([frame, printedBounds, ink()]);
}

/** Of every sheet version that was left, what stands on it */
function issuedPrints(): Map<string, string | null> {
  const source = tableSourceOf(scene());
  const prints = new Map<string, string | null>();
  for (const { id, versions } of scene().sheet?.pages ?? []) {
    for (const { id: versionId, viewports, tables } of versions.slice(0, -1)) {
      const key = `${id} ${versionId}`;
      for (const viewport of viewports) {
        prints.set(`${key} ${viewport.view} ${viewport.id}`, printedViewport(viewport));
      }
      for (const table of tables) {
        const rows = tableContent(table, source).rows.map(shownCells);
        prints.set(`${key} ${table.type} ${table.id}`, JSON.stringify(rows));
      }
    }
  }
  return prints;
}

// ── A month of work ──────────────────────────────────────────────────────────

type Pick = <T>(list: readonly T[] | undefined) => T | undefined;

/** The same choices in every run */
function seededPick(seed: number): Pick {
  let state = seed;
  return (list = []) => {
    state = (state * 48271) % 2147483647;
    return list[state % list.length];
  };
}

const idOf = (item: { id: Id } | undefined) => item?.id ?? "";
const wallTags = () => scene().planDocuments?.flatMap((plan) => plan.wallTags) ?? [];
const lengths = [40, 90, 250];

const work: Record<string, (pick: Pick) => void> = {
  "open a wall": (pick) => store().openDrawing("elevation", idOf(pick(scene().wallElevations))),
  "open a plan": (pick) => store().openDrawing("plan", idOf(pick(scene().planDocuments))),
  "open a page": (pick) => store().openDrawing("schematic", idOf(pick(scene().schematicDocuments))),
  "move an item": (pick) => {
    const view = scene().view.active === "plan" ? "plan" : "elevation";
    store().dragBy(idOf(pick(scene().components)), { view, du: pick(lengths) ?? 0, dv: 3 });
    store().endChange();
  },
  "move a name": (pick) => {
    const item = { kind: "component", id: idOf(pick(scene().components)) } as const;
    store().setLabelOffset(item, "elevation", { u: pick(lengths) ?? 0, v: 8 });
    store().endChange();
  },
  "hang a display": () => void store().addComponentFromPart("generic-65"),
  "delete an item": (pick) => store().removeComponent(idOf(pick(scene().components))),
  "name an item": (pick) => {
    store().updateComponent(idOf(pick(scene().components)), { model: pick(["A", "B", "C"]) });
  },
  "change a marker": (pick) => {
    store().updatePlanWallTag(idOf(pick(wallTags())), { width: pick(lengths) });
  },
  "lead a marker to another wall": (pick) => {
    store().assignPlanWallTagElevation(idOf(pick(wallTags())), idOf(pick(scene().wallElevations)));
  },
  "delete a marker": (pick) => store().removePlanWallTag(idOf(pick(wallTags()))),
  "mark a wall": (pick) => {
    const planDocumentId = idOf(pick(scene().planDocuments));
    const place = { center: { x: 80, y: 30 }, bearingDeg: 0, width: 200 };
    store().placePlanWallTag({ ...place, planDocumentId, viewKind: "elevation" });
  },
  "change a scale": (pick) => {
    store().setWallElevationDrawingScale(idOf(pick(scene().wallElevations)), pick([24, 48]) ?? 48);
  },
  "add a device": () => void store().addSchematicDevice("legacy:network"),
  "name a device": (pick) => {
    const patch = { label: pick(["TV", "Mixer"]), refId: pick(["D-1", "D-2"]) };
    store().updateSchematicDevice(idOf(pick(allSchematicDevices(scene()))), patch);
  },
  "draw a wire": (pick) => {
    const devices = allSchematicDevices(scene());
    store().linkSchematicDevices(idOf(pick(devices)), idOf(pick(devices)), true);
  },
  "delete a wire": (pick) => store().removeSchematicLink(idOf(pick(scene().schematic?.links))),
  "delete a page": (pick) =>
    store().removeSchematicDocument(idOf(pick(scene().schematicDocuments))),
  "delete a wall": (pick) => store().removeWallElevation(idOf(pick(scene().wallElevations))),
  "delete a version": (pick) => {
    const wall = pick(scene().wallElevations);
    store().removeElevationVersion(idOf(wall), idOf(pick(wall?.versions)));
    const plan = pick(scene().planDocuments);
    store().removePlanVersion(idOf(plan), idOf(pick(plan?.versions)));
  },
  "add versions": (pick) => {
    store().addElevationVersion(idOf(pick(scene().wallElevations)));
    store().addPlanVersion(idOf(pick(scene().planDocuments)));
    store().addSchematicVersion();
  },
  "bring sheets up to date": () => store().acceptAllVersionUpdatesOnSheet(),
  "issue a sheet": (pick) => void store().addSheetPageVersion(idOf(pick(scene().sheet?.pages))),
  undo: () => store().undo(),
  "save and open": () => store().loadScene(parseProjectFile(serializeProject(scene())).scene),
};

beforeEach(() => {
  store().newProject("Hall");
  const [first] = scene().planDocuments ?? [];
  for (const bearingDeg of [0, 90]) {
    const place = { center: { x: 60, y: 0 }, bearingDeg, width: 120 };
    store().placePlanWallTag({ ...place, planDocumentId: idOf(first), viewKind: "elevation" });
    store().addComponentFromPart("generic-65");
  }
  for (const tag of wallTags()) store().addSheetViewport("elevation", { planWallTagId: tag.id });
  store().addSchematicDocument();
  for (const productId of ["legacy:network", "legacy:display"]) {
    store().placeSchematicOnElevation(store().addSchematicDevice(productId) ?? "");
  }
  for (const view of ["elevation", "section", "plan", "schematic"] as const) {
    store().addSheetViewport(view);
  }
  const table = store().addSheetTable({ x: 2, y: 5 });
  store().updateSheetTable(table, { type: "ipList" });

  // The set goes out. What was shown stays on its version.
  store().addSheetPageVersion(idOf(scene().sheet?.pages[0]));
  for (const { id } of scene().wallElevations ?? []) store().addElevationVersion(id);
  for (const { id } of scene().planDocuments ?? []) store().addPlanVersion(id);
  for (const { id } of scene().schematicDocuments ?? []) {
    store().setActiveSchematicId(id);
    store().addSchematicVersion();
  }
});

test.each([1, 2, 3, 4, 5, 6, 7, 8])("what went out stays as it was (%i)", (seed) => {
  const pick = seededPick(seed);
  const done: string[] = [];
  let before = issuedPrints();
  for (let step = 0; step < 40; step++) {
    const task = pick(Object.keys(work)) ?? "";
    done.push(task);
    work[task]?.(pick);
    const now = issuedPrints();
    const changed = [...now].filter(([key, print]) => {
      return print && before.get(key) && before.get(key) !== print;
    });
    if (task !== "undo")
      expect(
        changed.map(([key]) => key),
        done.join(", "),
      ).toEqual([]);
    before = now;
  }
});
