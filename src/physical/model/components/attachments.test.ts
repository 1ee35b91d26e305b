import { expect, test } from "vitest";
import type { SceneComponent } from "../../../foundations/model/scene";
import { attachmentTo, nearestCarrier, possibleCarriers, reattached } from "./attachments";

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
  const carriers = possibleCarriers(display, [...components, component("rack"), ...ring]);
  expect(carriers.map(({ id }) => id)).toEqual(["rack", "a", "b"]);
});

test("a display hangs in front of its mount, unless the user has said otherwise", () => {
  const mount: SceneComponent = { ...component("mount"), kind: "mount" };
  const box = component("box");
  const onMount = { ref: "mount", refAnchor: "front", selfAnchor: "back" };
  expect(attachmentTo(mount)).toMatchObject(onMount);
  expect(reattached(attachmentTo(box), { from: box, to: mount })).toMatchObject(onMount);
  const chosen = { ...attachmentTo(box), refAnchor: "top" } as const;
  expect(reattached(chosen, { from: box, to: mount })).toMatchObject({ refAnchor: "top" });
});

test("a display is attached to the mount behind it, not to the display across the wall", () => {
  const at = (id: string, x: number): SceneComponent => ({
    ...component(id),
    placement: { type: "absolute", pos: { x, y: 0, z: 60 } },
  });
  const display = at("display", -200);
  const components = [at("other display", 200), at("other mount", 200), at("mount", -199), display];
  expect(nearestCarrier(display, components)?.id).toBe("mount");
});
