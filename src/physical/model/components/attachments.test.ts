/*
 * Checks which components can carry another, and that attaching one keeps it in place. The helper
 * builds unit cubes, either free at the origin or hung centre to centre on a reference, and the
 * offsets expected are differences between anchor points.
 */
import { expect, test } from "vitest";
import type { SceneComponent } from "../../../foundations/model/scene";
import { resolvePlacements } from "../solver/placements";
import { attachedTo, possibleCarriers } from "./attachments";

function component(id: string, ref?: string): SceneComponent {
  const offset = { x: 0, y: 0, z: 0 };
  return {
    id,
    kind: "generic",
    size: { w: 1, h: 1, d: 1 },
    placement: ref
      ? { type: "relative", ref, refAnchor: "center", selfAnchor: "center", offset }
      : { type: "absolute", pos: offset },
  };
}

test("nothing can be attached to itself, nor to what hangs on it", () => {
  const display = component("display");
  const components = [display, component("mount", "display"), component("box", "mount")];
  // Older files may hold a ring.
  const ring = [component("a", "b"), component("b", "a")];
  // The mount hangs on the display and the box hangs on it through the mount, so both drop out.
  // The ring of a and b never reaches the display, so both remain, in the order given.
  const carriers = possibleCarriers(display, [...components, component("rack"), ...ring]);
  expect(carriers.map(({ id }) => id)).toEqual(["rack", "a", "b"]);
});

test("what is attached stays where it is, by the anchors that the user has chosen", () => {
  const at = (id: string, x: number, z: number): SceneComponent => ({
    ...component(id),
    placement: { type: "absolute", pos: { x, y: 5, z } },
  });
  const [display, mount, box] = [at("display", 0, 60), at("mount", 2, 56), at("box", 30, 20)];
  const attached = attachedTo(box, display, [display, mount, box]);
  const centers = { refAnchor: "center", selfAnchor: "center" };
  // The offset is the display's centre less that of the box: 0 - 30, 5 - 5 and 60 - 20.
  expect(attached).toMatchObject({ ref: "box", ...centers, offset: { x: -30, y: 0, z: 40 } });

  // With the top as reference the display stands half a unit higher, at 60.5. The top of the mount
  // is at 56.5, which leaves 4.
  const hung = { ...display, placement: { ...attached, refAnchor: "top" } } as const;
  const moved = attachedTo(mount, hung, [hung, mount, box]);
  expect(moved).toMatchObject({ ref: "mount", refAnchor: "top", offset: { x: -2, y: 0, z: 4 } });
});

test("a display hangs in front of its mount, not in it", () => {
  const display = { ...component("display"), kind: "display" } as const;
  const mount = { ...component("mount"), kind: "mount" } as const;
  const hung = { ...display, placement: attachedTo(mount, display, [display, mount]) };
  const { boxes } = resolvePlacements({ components: [hung, mount] });
  // Both start at the same point. Only the depth offset is cleared, which puts the display's back
  // on the mount's front.
  expect(boxes.get("display")?.min.y).toBe(boxes.get("mount")?.max.y);
});
