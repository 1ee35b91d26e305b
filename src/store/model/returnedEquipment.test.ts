import { beforeEach, expect, test } from "vitest";
import type { Id } from "../../foundations/model/scene";
import { editorStore } from "../editorStore";

const store = editorStore.getState;
const page = () => store().scene.schematic;
const wall = () => store().scene.wallElevations?.[0];
const plan = () => store().scene.planDocuments?.[0];

/** Work goes on from the first version of a drawing. */
const goOn = {
  schematic() {
    store().setSchematicVersion(page()?.versions[0]?.id ?? "");
    store().addSchematicVersion();
  },
  wall() {
    const { id = "", versions = [] } = wall() ?? {};
    store().setElevationVersion(id, versions[0]?.id ?? "");
    store().addElevationVersion(id);
  },
  plan() {
    const { id = "", versions = [] } = plan() ?? {};
    store().setPlanVersion(id, versions[0]?.id ?? "");
    store().addPlanVersion(id);
  },
};
type Kind = keyof typeof goOn;
const inAnyOrder: Kind[][] = [
  ["schematic", "wall", "plan"],
  ["schematic", "plan", "wall"],
  ["wall", "schematic", "plan"],
  ["wall", "plan", "schematic"],
  ["plan", "schematic", "wall"],
  ["plan", "wall", "schematic"],
];

let display: Id;
beforeEach(() => {
  store().newProject();
  if (!plan()) store().addPlanDocument();
  display = store().addSchematicDevice("samsung-qb65c") ?? "";
});

function markWall(): void {
  const place = {
    center: { x: 60, y: 0 },
    bearingDeg: 0,
    width: 120,
    viewKind: "elevation",
  } as const;
  const [planDocumentId, wallElevationId] = [plan()?.id ?? "", wall()?.id ?? ""];
  store().placePlanWallTag({ ...place, planDocumentId, wallElevationId });
}

function placeOnPlan(): void {
  store().beginPlaceSchematicOnPlan(display);
  store().placeSchematicAtPlanPoint(60, 2);
}

/** Only the older versions have it from now on. */
function deleteDisplay(): void {
  store().addSchematicVersion();
  store().addElevationVersion(wall()?.id ?? "");
  store().addPlanVersion(plan()?.id ?? "");
  store().removeComponent(wall()?.components[0]?.id ?? "");
  store().removeSchematicDevice(display);
}

const places = () => page()?.devices.map((one) => [one.elevationComponentId, one.planComponentId]);
const items = () => [wall(), plan()].map((room) => room?.components.map(({ id }) => id));

test.each(
  inAnyOrder.flatMap((order) => [
    {
      name: "put on both",
      order,
      put: () => [store().placeSchematicOnElevation(display), placeOnPlan()],
    },
    {
      name: "put on a marked wall",
      order,
      put: () => [markWall(), store().placeSchematicOnElevation(display)],
    },
    { name: "put before a marked wall", order, put: () => [markWall(), placeOnPlan()] },
  ]),
)("what is back with $order is one thing: $name", ({ order, put }) => {
  put();
  const before = [places(), items()];
  expect(items()).toMatchObject([[expect.any(String)], [expect.any(String)]]);
  deleteDisplay();
  expect([places(), items()]).toEqual([[], [[], []]]);
  for (const kind of order) goOn[kind]();
  expect([places(), items()]).toEqual(before);
});

test("an item that is another device by now stays that", () => {
  store().placeSchematicOnElevation(display);
  deleteDisplay();
  goOn.wall();
  const [first = "", other = ""] = [page()?.id, store().addSchematicDocument()];
  store().placeComponentOnSchematic(wall()?.components[0]?.id ?? "", other);
  const owner = places();
  expect(owner).toMatchObject([[expect.any(String), undefined]]);
  store().setActiveSchematicId(first);
  goOn.schematic();
  expect(places()).toEqual([[undefined, undefined]]);
  store().setActiveSchematicId(other);
  expect(places()).toEqual(owner);
});
