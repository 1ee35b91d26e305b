/*
 * Checks the warning text for displays behind a wall's marked line by running one small plan past
 * two markers, then turning the first marker round. The steps share one scene that is changed on
 * the way, so their order matters.
 */
import { expect, test } from "vitest";
import type { Scene, SceneComponent } from "../../../foundations/model/scene";
import { displaysBehindWallText } from "./displaysBehindWall";

test("displays on a curved wall that its marker doesn't reach are named, others not", () => {
  // The marker's viewer stands where y grows.
  const display = (label: string, y: number, more: Partial<SceneComponent> = {}) => ({
    ...{ id: label, label, kind: "display", size: { w: 57, d: 2, h: 33 } },
    ...{ placement: { type: "absolute", pos: { x: 0, y, z: 60 } }, ...more },
  });
  // All items stand at x 0, well within the 120 inches to either side, so only depth, turn, kind
  // and links decide.
  const marker = { bearingDeg: 0, width: 240, center: { x: 0, y: 0 } };
  const scene = {
    planDocuments: [
      {
        components: [
          display("In front", 2),
          display("Partition", -5),
          display("Curved", -23, { rotationDeg: 20 }),
          display("Next room", -23, { rotationDeg: 180 }),
          display("Other wall", -70),
          display("Marked", -23),
          display("Rack", -23, { kind: "rack" }),
        ],
        wallTags: [
          { ...marker, id: "front" },
          {
            ...{ ...marker, id: "piece", center: { x: 0, y: -24 } },
            componentLinks: [{ elevComponentId: "e", planComponentId: "Marked" }],
          },
        ],
      },
    ],
  } as unknown as Scene;
  // Curved passes at 23 inches behind and 20 degrees; Next room fails at 180 degrees, Other wall
  // at 70 inches, beyond the limit of 36.
  expect(displaysBehindWallText(scene, "front")).toBe(
    "Behind the marked line, and on no elevation: Partition, Curved. Place a marker for each straight piece of the wall.",
  );
  // From y -24, Other wall lies 46 inches behind, still too deep.
  expect(displaysBehindWallText(scene, "piece")).toBe("");
  // Seen from the other side, with a display in a niche that no wall has turned yet
  Object.assign(scene.planDocuments?.[0]?.wallTags[0] ?? {}, { bearingDeg: 180 });
  scene.planDocuments?.[0]?.components.push(display("Niche", 8) as SceneComponent);
  // At bearing 180 the niche's y of 8 counts as 8 behind; the full stop proves that no other name
  // follows.
  expect(displaysBehindWallText(scene, "front")).toMatch("on no elevation: Niche.");
});
