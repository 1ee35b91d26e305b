/*
 * Runs single steps of projectMigrations on small scenes that they change in place, then checks
 * how migrateProject treats a version without a step.
 */
import { expect, test } from "vitest";
import { builtInStandards } from "../../signals/model/standards/defaultStandards";
import { migrateProject, projectMigrations } from "./projectMigrations";

/**
 * Runs only the step that starts from this version, none of the later ones.
 */
function upgrade(version: number, scene: Record<string, unknown>) {
  projectMigrations.get(version)?.(scene, builtInStandards);
  return scene;
}

test("a half-width rack item gets the width that replaced the mark, unless it has one", () => {
  const productOverrides = {
    a: { rackHalfWidth: true },
    b: { rackHalfWidth: true, rackWidth: "third" },
    c: { rackHalfWidth: false },
    d: "rubble",
  };
  expect(upgrade(1, { productOverrides }).productOverrides).toEqual({
    a: { rackWidth: "half" },
    b: { rackWidth: "third" },
    c: {},
    d: "rubble",
  });
});

test("wires of one cable agree on it across pages, but not with older versions", () => {
  const wire = (id: string, combineId: string, tag?: string) => ({
    id,
    combineId,
    renderMode: tag ? "tag" : "line",
    tag,
  });
  const links = [wire("a", "x", "T2"), wire("b", "x", "T1")];
  const page = {
    links,
    currentVersionId: "v2",
    versions: [
      { id: "v1", links: [wire("a", "old"), wire("b", "old")] },
      { id: "v2", links },
    ],
  };
  const other = { links: [wire("b", "y", "T3"), wire("c", "y", "T4")] };
  upgrade(8, { schematicDocuments: [page, other, null], schematic: 7 });
  // Wire b is on both pages. Its group from the later page wins, so b moves to y and a stays
  // behind in x; its tag from the first page wins, so T1 also reaches c.
  expect([...links, ...other.links].map(({ combineId }) => combineId)).toEqual([
    "x",
    "y",
    "y",
    "y",
  ]);
  expect(other.links.map(({ tag }) => tag)).toEqual(["T1", "T1"]);
  expect(page.versions[0]?.links.map(({ combineId }) => combineId)).toEqual(["old", "old"]);
});

test("a format that no step knows is refused, not loaded as it is", () => {
  expect(() => migrateProject({}, 0, builtInStandards)).toThrow(
    "Lumora cannot upgrade project format v0.",
  );
  // The steps from 11 on do nothing, so even a schematic that is a number passes through
  // unchanged.
  expect(migrateProject({ schematic: 1 }, 11, builtInStandards)).toEqual({ schematic: 1 });
});
