/*
 * Checks through the editor store that deleted equipment is linked to its device again once an
 * older drawing version that still has it comes back. The tests add a version before they delete,
 * so that the deletion leaves the earlier version as it was, and then return to that one. They
 * compare the ids that devices name with the ids of the components in the wall and the plan,
 * because equal counts alone wouldn't show that it is the same thing again.
 */
import { beforeEach, expect, test } from "vitest";
import type { Id } from "../../foundations/model/scene";
import { parseProjectFile, serializeProject } from "../../project/model/projectFile";
import { editorStore } from "../editorStore";

/**
 * The getter is kept, not its result: each `store()` reads the state after the latest action,
 * while a state kept in a variable would go stale.
 */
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
/**
 * All six orders of the three drawings, since the links have to come out the same whichever
 * returns first. With three ways of placing, the test below runs 18 times.
 */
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
  // The tag's centre and the point in `placeOnPlan` share x = 60 and lie 2 apart in y, so what is
  // put there goes to the marked wall as well.
  const [planDocumentId, wallElevationId] = [plan()?.id ?? "", wall()?.id ?? ""];
  store().placePlanWallTag({ ...place, planDocumentId, wallElevationId });
}

function placeOnPlan(): void {
  store().beginPlaceSchematicOnPlan(display);
  store().placeSchematicAtPlanPoint(60, 2);
}

/** Only the older versions have it from now on. */
function deleteDisplay(): void {
  // All three drawings get their new version before anything is removed. Otherwise the removal
  // would hit the version that is to bring the equipment back.
  store().addSchematicVersion();
  store().addElevationVersion(wall()?.id ?? "");
  store().addPlanVersion(plan()?.id ?? "");
  store().removeComponent(wall()?.components[0]?.id ?? "");
  store().removeSchematicDevice(display);
}

/**
 * One pair per device, the wall's component first and the plan's second. A device without a place
 * gives `[undefined, undefined]`, a page without devices an empty list.
 */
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
  // Each way of placing must have left exactly one item in the wall and one in the plan. Without
  // this, the final comparison could succeed on empty lists.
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
  // Array elements are evaluated from left to right, so the first page's id is read before the
  // other page is added and worked on.
  const [first = "", other = ""] = [page()?.id, store().addSchematicDocument()];
  store().placeComponentOnSchematic(wall()?.components[0]?.id ?? "", other);
  const owner = places();
  expect(owner).toMatchObject([[expect.any(String), undefined]]);
  store().setActiveSchematicId(first);
  goOn.schematic();
  // The device is back on its page, but the wall's component belongs to the device on the other
  // page by now, so it gets no link.
  expect(places()).toEqual([[undefined, undefined]]);
  store().setActiveSchematicId(other);
  expect(places()).toEqual(owner);
});

/** The schematic has the same version all the time: nothing but the device knows what it was. */
test.each(
  (["wall", "plan"] as const).flatMap((kind) =>
    [true, false].flatMap((isMarked) =>
      (["go on", "delete"] as const).map((way) => ({ kind, isMarked, way })),
    ),
  ),
)("what comes back with a $kind alone is its device again: $way, marked: $isMarked", (each) => {
  const drawing = each.kind === "wall" ? wall : plan;
  if (each.isMarked) markWall();
  // With a marked wall, placing on the plan fills the wall too. Only an unmarked wall needs the
  // direct way.
  if (each.isMarked || each.kind === "plan") placeOnPlan();
  else store().placeSchematicOnElevation(display);
  const { id = "" } = drawing() ?? {};
  if (each.kind === "wall") store().addElevationVersion(id);
  else store().addPlanVersion(id);
  store().removeComponent(drawing()?.components[0]?.id ?? "");
  expect(places()).toEqual([[undefined, undefined]]);

  // Saving and loading in between shows that what the device remembers of its lost component
  // survives the project file.
  store().loadScene(parseProjectFile(serializeProject(store().scene)).scene);
  const last = drawing()?.versions.at(-1)?.id ?? "";
  if (each.way === "go on") goOn[each.kind]();
  else if (each.kind === "wall") store().removeElevationVersion(id, last);
  else store().removePlanVersion(id, last);
  // An edit of the device must reach the component that came back. If the link were missing, the
  // model would stay as it was.
  store().updateSchematicDevice(display, { partNumber: "QB75C" });
  expect(drawing()?.components).toMatchObject([{ model: "QB75C" }]);
});

test("a box that was cut and pasted on the plan hangs in the older wall once", () => {
  markWall();
  store().setActiveView("elevation");
  store().addComponentFromPartAt("box-2gang", { view: "elevation", u: 20, v: 18 });
  store().addElevationVersion(wall()?.id ?? "");
  store().setActiveView("plan");
  store().selectMany([plan()?.components[0]?.id ?? ""]);
  store().cutSelection();
  store().pasteClipboard();
  goOn.wall();
  // The older wall still has the box while the plan has the pasted one. Were the two not taken for
  // one thing, the plan would show 2.
  expect([plan()?.components.length, wall()?.components.length]).toEqual([1, 1]);
});

test("an amplifier belongs to its rack again, or stands beside it as in the older wall", () => {
  store().setActiveView("elevation");
  const rack = store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation", u: 0, v: 20 });
  const amplifier = store().addSchematicDevice("lea-connect-354") ?? "";
  store().placeSchematicOnElevation(amplifier);
  const links = () => {
    const { elevationComponentId, assignedRackId } =
      page()?.devices.find(({ id }) => id === amplifier) ?? {};
    return { elevationComponentId, assignedRackId };
  };
  const beside = links();
  store().addElevationVersion(wall()?.id ?? "");
  store().placeSchematicDeviceInRack(amplifier, rack ?? "");
  const inRack = links();
  expect(inRack).toEqual({ elevationComponentId: expect.any(String), assignedRackId: rack });

  store().addElevationVersion(wall()?.id ?? "");
  store().setActiveView("elevation");
  store().removeComponent(rack ?? "");
  expect(links().assignedRackId).toBeUndefined();
  // By now version 0 has the amplifier beside the rack, version 1 has it inside, and version 2 has
  // lost the rack. Removing version 2 brings back 1, and `goOn.wall` then starts from 0.
  store().removeElevationVersion(wall()?.id ?? "", wall()?.versions[2]?.id ?? "");
  expect(links()).toEqual(inRack);
  goOn.wall();
  expect(links()).toEqual(beside);
});
