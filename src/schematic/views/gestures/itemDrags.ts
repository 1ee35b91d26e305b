import {
  isClickSizedBox,
  type Marquee,
  marqueeFromDrag,
} from "../../../foundations/model/canvas/marquee";
import { orthoDelta } from "../../../foundations/model/markup/drawnPaths";
import type { Id, SchematicLink, UvPoint } from "../../../foundations/model/scene";
import type {
  CanvasGesture,
  GestureFeedback,
  GesturePointer,
} from "../../../foundations/views/canvas/useCanvasGesture";
import { editorStore } from "../../../store/editorStore";
import type { MarqueeHits } from "../../model/editor/marqueeHits";
import { gridSnap } from "../../model/geometry/schematicGrid";
import type { MovedItems } from "../editor/usePageDrawing";

/** Drags on a schematic page, in units of the page. The page changes only when a drag ends. */

export type SchematicGesture = CanvasGesture<SchematicFeedback>;

/** What the page shows while a drag is under way. */
export interface SchematicFeedback extends GestureFeedback {
  /** What the marquee would select now; nothing while it is no larger than a click. */
  hits?: MarqueeHits | null;
  moved?: MovedItems;
  /** The wires that the drag changes, as they are at the moment. */
  links?: ReadonlyMap<Id, SchematicLink>;
}

/** Moves devices and markup. */
export function itemsDrag(heldIds: readonly Id[], press: UvPoint): SchematicGesture {
  const { scene, moveSchematicDevices } = editorStore.getState();
  const ids = new Set(heldIds);
  // Devices stay on the grid, and take markup along with them.
  const first = scene.schematic?.devices.find(({ id }) => ids.has(id));
  let feedback = { moved: { ids, dx: 0, dy: 0 } };

  function travel({ at, shift }: GesturePointer) {
    const { du: dx, dv: dy } = orthoDelta(at.u - press.u, at.v - press.v, shift);
    if (!first) return { dx, dy };
    const { x, y } = first.position;
    const place = gridSnap({ x: x + dx, y: y + dy });
    return { dx: place.x - x, dy: place.y - y };
  }

  return {
    isEdit: false,
    move(pointer) {
      const { dx, dy } = travel(pointer);
      const { moved } = feedback;
      if (dx !== moved.dx || dy !== moved.dy) feedback = { moved: { ids, dx, dy } };
      return feedback;
    },
    end() {
      const { dx, dy } = feedback.moved;
      if (dx !== 0 || dy !== 0) moveSchematicDevices(heldIds, dx, dy);
    },
  };
}

interface MarqueeOptions {
  hitsOf: (marquee: Marquee) => MarqueeHits;
  onTake: (hits: MarqueeHits) => void;
}

export function marqueeDrag(press: UvPoint, { hitsOf, onTake }: MarqueeOptions): SchematicGesture {
  let hits: MarqueeHits | null = null;
  return {
    isEdit: false,
    move({ at, scale }) {
      const marquee = marqueeFromDrag(press.u, press.v, at.u, at.v);
      hits = isClickSizedBox(marquee.box, scale) ? null : hitsOf(marquee);
      return { marquee, hits };
    },
    end() {
      if (hits) onTake(hits);
    },
  };
}
