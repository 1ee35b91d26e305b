import type { Id, Point, UvPoint } from "../../foundations/model/scene";
import type { WireStart } from "../../schematic/model/editor/portPicks";

/**
 * What the user has begun in a drawing, and what later presses go on with. It is one thing at a
 * time: with `toolFields`, whatever begins ends what was under way before.
 */
export type ToolUnderWay =
  | { kind: "conduit"; sourceId: Id }
  | { kind: "stub"; sourceId: Id }
  | { kind: "wall"; start: WallStart }
  | { kind: "wire"; start: WireStart }
  | { kind: "powerWire"; sourceId: Id }
  | { kind: "calibration" }
  | { kind: "backgroundMove" }
  | { kind: "placement"; item: { deviceId: Id } | { componentId: Id } };

/** The first end of a wall, in inches of its plan. */
type WallStart = Point & { planId: Id };

/** The same for the views, each of which watches the field that it shows. */
export interface ToolFields {
  conduitSource: Id | null;
  stubSource: Id | null;
  wallTagDraft: WallStart | null;
  /**
   * Where a wire on a schematic begins. All panes share it: it may begin on the page of one and end
   * on that of another.
   */
  wireStart: WireStart | null;
  /** The rack item from which a power wire is being drawn. */
  powerWireSourceId: Id | null;
  planCalibrateMode: boolean;
  planCalibratePoints: UvPoint[];
  planBackgroundMoveMode: boolean;
  /** The device or component that waits for its place on a plan. */
  pendingPlaceSchematicId: Id | null;
  pendingPlaceComponentId: Id | null;
}

const nothingUnderWay: ToolFields = {
  conduitSource: null,
  stubSource: null,
  wallTagDraft: null,
  wireStart: null,
  powerWireSourceId: null,
  planCalibrateMode: false,
  planCalibratePoints: [],
  planBackgroundMoveMode: false,
  pendingPlaceSchematicId: null,
  pendingPlaceComponentId: null,
};

export function toolFields(tool: ToolUnderWay | null): ToolFields {
  return { ...nothingUnderWay, ...(tool && ownFields(tool)) };
}

function ownFields(tool: ToolUnderWay): Partial<ToolFields> {
  switch (tool.kind) {
    case "conduit":
      return { conduitSource: tool.sourceId };
    case "stub":
      return { stubSource: tool.sourceId };
    case "wall":
      return { wallTagDraft: tool.start };
    case "wire":
      return { wireStart: tool.start };
    case "powerWire":
      return { powerWireSourceId: tool.sourceId };
    case "calibration":
      return { planCalibrateMode: true };
    case "backgroundMove":
      return { planBackgroundMoveMode: true };
    case "placement": {
      const { item } = tool;
      const isComponent = "componentId" in item;
      return {
        pendingPlaceSchematicId: isComponent ? item.componentId : item.deviceId,
        pendingPlaceComponentId: isComponent ? item.componentId : null,
      };
    }
  }
}
