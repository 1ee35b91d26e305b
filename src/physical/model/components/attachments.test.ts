import { describe, expect, test } from "vitest";
import type { SceneComponent } from "../../../foundations/model/scene";
import { attachedTo, nearestCarrier, possibleCarriers } from "./attachments";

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

test("a rack hangs on another one, not on a device inside that", () => {
  const rack: SceneComponent = { ...component("rack", "old"), kind: "rack" };
  const others = (["rack", "rackItem", "display", "mount"] as const).map((kind) => ({
    ...component(kind === "rack" ? "neighbour" : kind),
    kind,
  }));
  // What it hangs on already stays in the list.
  const old: SceneComponent = { ...component("old"), kind: "display" };
  const carriers = possibleCarriers(rack, [rack, ...others, old]);
  expect(carriers.map(({ id }) => id)).toEqual(["neighbour", "mount", "old"]);
});

describe("what is attached", () => {
  const at = (id: string, x: number, z: number, kind: SceneComponent["kind"]): SceneComponent => ({
    ...component(id),
    kind,
    placement: { type: "absolute", pos: { x, y: 5, z } },
  });
  const display = at("display", 0, 60, "display");
  const mount = {
    ...at("mount", 2, 56, "mount"),
    placement: { type: "absolute", pos: { x: 2, y: 0, z: 56 } },
  } as const;
  const box = at("box", 30, 20, "generic");
  const components = [display, mount, box];

  test("stays where it is, but for the depth on a mount", () => {
    expect(attachedTo(box, display, components)).toMatchObject({
      ref: "box",
      offset: { x: -30, y: 0, z: 40 },
    });
    expect(attachedTo(mount, display, components)).toEqual({
      type: "relative",
      ref: "mount",
      refAnchor: "front",
      selfAnchor: "back",
      offset: { x: -2, y: 0, z: 4 },
    });
  });

  test("keeps anchors that the user has chosen when it changes its carrier", () => {
    const chosen = { ...attachedTo(box, display, components), refAnchor: "top" } as const;
    const hung = { ...display, placement: chosen };
    const moved = attachedTo(mount, hung, [hung, mount, box]);
    expect(moved).toMatchObject({ refAnchor: "top", selfAnchor: "center" });
  });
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
