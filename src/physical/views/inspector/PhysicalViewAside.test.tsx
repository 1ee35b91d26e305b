// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import {
  chooseOption,
  control,
  mount,
  passThrough,
  press,
  pressKey,
  typeText,
} from "../../../../tests/fixtures/mount";
import type { PhysicalView } from "../../../foundations/model/scene";
import { revealShowMeTarget } from "../../../foundations/services/showMeReveals";
import { editorStore } from "../../../store/editorStore";
import { activeComponents } from "../../../store/model/activeDrawing";
import { PhysicalViewAside } from "./PhysicalViewAside";

/**
 * Called anew for each read, so an assertion sees the state after the last action and not a
 * snapshot taken before it.
 */
const store = editorStore.getState;
const shown = () => document.body.textContent ?? "";
/**
 * Searches the active drawing only, so an item's counterpart on a plan has to be read from the
 * plan document itself.
 */
const find = (id: string) =>
  activeComponents(store().scene).find((component) => component.id === id);

/**
 * Items start at v 60, which an elevation stores as z, while u becomes x. The expected z values of
 * the tests below build on that 60. An empty id comes back if nothing was added.
 */
function add(partId: string, u = 0, view: PhysicalView = "elevation"): string {
  return store().addComponentFromPartAt(partId, { view, u, v: 60 }) ?? "";
}

/**
 * Compares the whole text of a label, so "Wall" can't hit a longer label that contains it. If no
 * label matches, nothing is pressed, and only a later assertion notices.
 */
const check = (text: string) => {
  const labels = [...document.querySelectorAll("label")];
  act(() => labels.find(({ textContent }) => textContent === text)?.click());
};

// The store and localStorage outlive a single test. Without this reset, items, units and opened
// sections would leak from one test into the next.
beforeEach(() => {
  localStorage.clear();
  store().newProject("Hall");
  store().setActiveView("elevation");
});

test.each(["generic-65", "ma-erk-series", "person-male", "box-2gang"])(
  "whoever tabs through the panel of %s changes nothing",
  (partId) => {
    // Each part brings up other fields: a display, a rack, a person and a box.
    add(partId);
    localStorage.setItem("ondrel.ui.right.scene.v2", "1");
    mount(<PhysicalViewAside />);
    // Taken after the item was added and the panel mounted, so that only focusing and leaving the
    // fields can make a difference.
    const { scene } = store();
    const fields = document.querySelectorAll("input");
    // Without a minimum, a panel that shows no fields would pass, as the loop would have nothing
    // to visit.
    expect(fields.length).toBeGreaterThan(10);
    for (const field of fields) {
      act(() => field.focus());
      act(() => field.blur());
    }
    // Compares by identity: a field that commits its unchanged value on blur fails here if the
    // store answers with a new scene, even one with equal contents.
    expect(store().scene).toBe(scene);
  },
);

// 5'-4" is 5 × 12 + 4 = 64 inches. A negative width ends at the smallest size, 0.1, and leaves
// height and depth alone. Spaces around a manufacturer are dropped, and the label is built anew
// from the trimmed name.
test.each([
  ["Depth", `5'-4"`, { size: { w: 57.5, h: 32.5, d: 64 } }],
  ["Width", "-3", { size: { w: 0.1, h: 32.5, d: 2.5 } }],
  ["Manufacturer", " Brevik ", { make: "Brevik", label: `Brevik 65" Display` }],
])("%s: typing %s", (field, text, expected) => {
  const id = add("generic-65");
  mount(<PhysicalViewAside />);
  passThrough(field, text);
  expect(find(id)).toMatchObject(expected);
});

test("lengths in millimetres read as they were typed, and people are as tall", () => {
  store().setMeasureUnits("mm");
  // The ceiling and the cut are set up before mounting, because the loop below types into their
  // fields.
  store().setCeiling({ height: 96 });
  store().setCut({ enabled: true });
  const person = add("person-male");
  localStorage.setItem("ondrel.ui.right.scene.v2", "1");
  mount(<PhysicalViewAside />);
  for (const field of ["Ceiling height", "Section cut X", "Section cut width"]) {
    passThrough(field, "2900");
    // 2900 mm is about 114.173 inches, so a value rounded too early on its way to inches would
    // read back as something other than 2900.
    expect(control(field)).toMatchObject({ value: "2900" });
  }
  // A height of 72 inches is 1828.8 mm, which the label rounds to 1829.
  expect(find(person)?.label).toBe("1829 mm REF");
});

// The marker links the plan to the elevation, and through it an item added to the elevation also
// appears on the plan. The angle is kept there, on the plan's component, and the one on the
// elevation gets no rotation at all.
test("an item is turned as its plan shows it, and where no plan has it, it isn't", () => {
  const planId = store().scene.planDocuments?.[0]?.id ?? "";
  store().placePlanWallTag({
    planDocumentId: planId,
    ...{ center: { x: 0, y: 0 }, bearingDeg: 0, width: 120, viewKind: "elevation" },
  });
  store().setActiveView("elevation");
  const id = add("generic-65");
  mount(<PhysicalViewAside />);
  passThrough("Plan rotation", "30");
  const onPlan = store().scene.planDocuments?.[0]?.components ?? [];
  expect(onPlan).toMatchObject([{ rotationDeg: 30 }]);
  expect(find(id)).not.toHaveProperty("rotationDeg");

  // Without its marker the plan no longer has the item, so there is nothing left to turn and the
  // field goes away.
  act(() => store().removePlanWallTag(store().scene.planDocuments?.[0]?.wallTags[0]?.id ?? ""));
  expect(shown()).not.toContain("Plan rotation");
});

test("a rack is placed by its bottom", () => {
  const id = add("ma-erk-series");
  mount(<PhysicalViewAside />);
  passThrough("Z bottom (AFF)", "12");
  const { size, placement } = find(id) ?? {};
  // The stored position is the centre, so a rack whose bottom is typed as 12 has its z at 12 plus
  // half its height.
  expect(placement).toMatchObject({ pos: { z: 12 + (size?.h ?? 0) / 2 } });
});

test("an item that no longer hangs on another stays where it is", () => {
  const display = add("generic-65", 30);
  const id = add("chief-xtm1u", 30);
  const anchors = { refAnchor: "back", selfAnchor: "front" } as const;
  const offset = { x: 2, y: 0, z: 3 };
  // The offset counts from where the two anchors meet, so it shifts the item from the display at x
  // 30, z 60.
  store().updatePlacement(id, { type: "relative", ref: display, ...anchors, offset });
  mount(<PhysicalViewAside />);
  chooseOption("Placement mode", "absolute");
  // The new position is the centre as it was drawn: x is 30 + 2 = 32 and z is 60 + 3 = 63.
  expect(find(id)?.placement).toEqual({ type: "absolute", pos: { x: 32, y: -1.25, z: 63 } });
});

test("the numbers follow a drag, and what is typed after it leaves the item where it was dropped", () => {
  const id = add("generic-65");
  mount(<PhysicalViewAside />);
  // Dragged while the panel is already mounted, from x 0, z 60 to x 18, z 72. The 72 inches are
  // the 6'-0" expected below.
  act(() => store().dragByMany([id], { view: "elevation", du: 18, dv: 12 }));
  expect(control<HTMLInputElement>("X (in)").value).toBe("18");
  expect(shown()).toContain(`Center 6'-0" AFF`);
  passThrough("Y depth", "5");
  // Typing a depth writes the whole position. A handler that still held the position from before
  // the drag would put the item back at x 0, z 60.
  expect(find(id)?.placement).toEqual({ type: "absolute", pos: { x: 18, y: 5, z: 72 } });
});

test("a wall that is switched off and on again keeps its type", () => {
  localStorage.setItem("ondrel.ui.right.scene.v2", "1");
  mount(<PhysicalViewAside />);
  chooseOption("Wall type", "cmu");
  check("Wall");
  // The scene keeps no wall while it is switched off, so the type has to be remembered outside of
  // it.
  expect(store().scene.wall).toBeUndefined();
  check("Wall");
  expect(store().scene.wall).toEqual({ type: "cmu" });
});

test("power wires are drawn from one rack item, and have no properties themselves", () => {
  add("ma-erk-series");
  const [source, target] = [add("blank-ru"), add("blank-ru")];
  act(() => store().select(source));
  mount(<PhysicalViewAside />);
  press("Wire Up Power");
  act(() => void store().addRackPowerConnection(target));
  // Both items are selected, yet the panel stays with the source until "Done" ends the wiring.
  act(() => store().selectMany([source, target]));
  expect(shown()).not.toContain("2 items selected");
  press("Done");
  expect(shown()).toContain("2 items selected");

  // A power wire can be selected like any other connection, but the panel shows no heading for it.
  act(() => store().select(store().scene.connections[0]?.id ?? ""));
  expect(document.querySelectorAll("h2")).toHaveLength(0);
});

test("all that lags behind an elevation is counted, and updated at one press", () => {
  const { planDocuments = [] } = store().scene;
  store().placePlanWallTag({
    planDocumentId: planDocuments[0]?.id ?? "",
    center: { x: 0, y: 0 },
    ...{ bearingDeg: 0, width: 120 },
    viewKind: "elevation",
  });
  store().setActiveView("elevation");
  // The marker was placed before this version was added, which is why it is the one that lags
  // behind.
  store().addElevationVersion();
  mount(<PhysicalViewAside />);
  press("Update all linked (1)");
  expect(shown()).not.toContain("Update all linked");
});

test("the guide opens the section that hides what it points at", () => {
  localStorage.setItem("ondrel.ui.right.callout.v1", "0");
  mount(<PhysicalViewAside />);
  const reveal = (target: string) => {
    let hasOpened = false;
    // Opening a section changes React state, so it runs inside act, and the text can be checked
    // right after.
    act(() => {
      hasOpened = revealShowMeTarget(target);
    });
    return hasOpened;
  };
  // The answer tells whether a section had to be opened. This target isn't hidden, so nothing
  // opens; the next one is hidden once and, when asked for again, already in view.
  expect(reveal("add-version")).toBe(false);
  expect(shown()).not.toContain("Callout tag A");
  expect(reveal("jump-to-sheet-viewport")).toBe(true);
  expect(shown()).toContain("Callout tag A");
  expect(reveal("jump-to-sheet-viewport")).toBe(false);
});

test("a length that a measured line can't have can be mended; leaving the field gives it up", () => {
  const points = [0, 50, 100].map((u) => ({ u, v: 0 }));
  const props = { measure: { kind: "length" } as const };
  const frame = { x: 0, y: 0, w: 100, h: 0 };
  // The points run from 0 to 100 inches, which makes the measured length 8'-4".
  store().addWorkspaceAnnotation({ type: "polyline", view: "elevation", ...frame, points, props });
  mount(<PhysicalViewAside />);
  const field = () => control<HTMLInputElement>("Measured length").value;
  act(() => control("Measured length").focus());
  typeText(control("Measured length"), "2'");
  pressKey(control("Measured length"), "Enter");
  // The refused text stays in the field next to its message, so the user can correct it. Leaving
  // the field brings back the last valid length.
  expect(field()).toBe("2'");
  expect(document.querySelector("[role=alert]")?.textContent).toMatch(/^Too short\./);
  act(() => control("Measured length").blur());
  expect(field()).toBe(`8'-4"`);
  passThrough("Measured length", "10'");
  expect(field()).toBe(`10'-0"`);
  expect(document.querySelector("[role=alert]")).toBeNull();
  // A drawing with a line that far away took forever.
  passThrough("Offset", "9000000 mm");
  // 9000000 mm is more than 354000 inches, and the offset is held at 9999.
  expect(activeComponents(store().scene).at(-1)?.annotation?.measure?.offset).toBe(9999);
});

test("a marker offers to restore what its elevation hides, not what an older version of that hid", () => {
  const id = add("generic-65");
  // Read before the version is added below, so its current version id names the older version from
  // then on.
  const [wall] = store().scene.wallElevations ?? [];
  const { tagId } = store().placePlanWallTag({
    planDocumentId: store().scene.planDocuments?.[0]?.id ?? "",
    ...{ center: { x: 60, y: 0 }, bearingDeg: 0, width: 120, viewKind: "elevation" },
  });
  // The plan's component has an id derived from that of the item on the elevation. Hiding it from
  // the section is what gives the marker something to restore.
  store().updateComponent(`plan-from-${id}`, { showOnSection: false });
  store().addElevationVersion(wall?.id);
  mount(<PhysicalViewAside />);
  act(() => store().selectPlanWallTag(tagId));
  press('Restore Generic 65" Display');
  act(() => store().setElevationVersion(wall?.id ?? "", wall?.currentVersionId ?? ""));
  expect(shown()).not.toContain("Hidden items");
});

test("a rack panel is in the library under what is written on it", () => {
  add("ma-erk-series");
  const id = add("blank-ru");
  // The written line is set along with a manufacturer, to show that the line wins when the library
  // entry gets its name.
  store().setRackItemLabelLine(id, 0, "Power strip");
  store().updateComponent(id, { make: "Acme" });
  mount(<PhysicalViewAside />);
  press("Save to library");
  expect(store().userMessage).toBe("Saved “Power strip” under Racks.");
});
