/*
 * Checks which sides a conduit leaves and enters, in elevation and on a plan with a turned box,
 * and the limits on its size and end offsets. Each test builds its boxes in a new project through
 * the real store.
 */
import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../../store/editorStore";

const store = editorStore.getState;
const conduit = () => store().scene.connections[0];

/**
 * A blank component has no chosen place, so it is moved to its position right after it is added.
 */
function addBox(x: number, z: number): string {
  const id = store().addBlankComponent();
  store().updatePlacement(id, { type: "absolute", pos: { x, y: 0, z } });
  return id;
}

beforeEach(() => {
  store().newProject("Hall");
  store().setActiveView("elevation");
});

test.each([
  ["above", 0, 100, "top", "bottom"],
  ["below", 10, 20, "bottom", "top"],
  ["to the left", -90, 70, "left", "right"],
])("a conduit to something %s leaves on that side", (_, x, z, from, to) => {
  store().addConnection(addBox(0, 60), addBox(x, z));
  expect(conduit()).toMatchObject({ from: { anchor: from }, to: { anchor: to } });
});

test("on a plan it leaves a turned box on the side that faces the other, or the point", () => {
  store().setActiveView("plan");
  const [wall, table] = [0, -100].map((v) =>
    store().addComponentFromPartAt("box-4gang", { view: "plan", u: 0, v }),
  );
  // Turned by 180 degrees, the box has its front towards the table at v -100. For the same reason
  // the point at u 90 lies on its left.
  store().updateComponent(wall ?? "", { rotationDeg: 180 });
  store().addConnection(wall ?? "", table ?? "");
  store().addStubToPoint(wall ?? "", { view: "plan", u: 90, v: 0 });
  const onPlan = store().scene.planDocuments?.[0]?.connections;
  expect(onPlan?.map(({ from, to }) => [from.anchor, to?.anchor])).toEqual([
    ["front", "front"],
    ["left", undefined],
  ]);
});

test("a conduit keeps a size, and its ends stay on their boxes", () => {
  const id = store().addConnection(addBox(0, 20), addBox(60, 100)) ?? "";
  store().updateConnection(id, { tradeSize: 0 });
  expect(conduit()?.tradeSize).toBe(1);
  expect(store().userMessage).toBe("A conduit has a trade size above 0.");
  // A new box is 24 inches wide.
  store().setConnectionEndOffset(id, "to", -300);
  // Half of the width is 12, and the end stops half an inch short of the corner.
  expect(conduit()?.toOffset).toBe(-11.5);
});
