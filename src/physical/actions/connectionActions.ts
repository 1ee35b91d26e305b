/*
 * Builds the store actions for conduits, for stubs that end at a free point and for power wires
 * between rack items and what they feed. New conduits take their positions from the solved scene,
 * and anchorTowards picks the side on which they leave. Lasting edits go through a commit, while
 * dragged ends change a copy of the connection and replace the scene live. The source of a power
 * wire is kept in the store between startPowerWire and the connections that are then made.
 */
import { physicalViewOr } from "../../foundations/model/canvas/viewKinds";
import { viewProjection } from "../../foundations/model/canvas/viewProjections";
import { makeId } from "../../foundations/model/editing/ids";
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import type {
  AnchorName,
  Id,
  PhysicalView,
  Scene,
  SceneConnection,
  Vec3,
} from "../../foundations/model/scene";
import { changeSceneLive, commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import {
  appendActiveConnection,
  findConnection,
  removeActiveConnections,
} from "../../store/model/activeDrawing";
import { cloneSceneParts } from "../../store/model/sceneClone";
import { toolFields } from "../../store/model/toolUnderWay";
import type { ViewMove } from "../model/components/moveComponents";
import { roomPointInView, sceneProjection, type ViewPoint } from "../model/components/viewAxes";
import { canTakePowerWire } from "../model/racks/rackPower";
import { resolveViewedScene } from "../model/render/renderScene";
import { anchorPoint, origin, rotatePointInPlan } from "../model/solver/boxGeometry";
import { type ConnectionEndName, keepEndOnSide } from "../model/solver/connectionEnds";
import type { SolvedScene } from "../model/solver/solveScene";

/** Conduits of the drawing in front, and power wires in racks. */
export interface ConnectionActions {
  /**
   * Between the sides that face each other. Null for one and the same component, and when the
   * drawing in front has only one of them.
   */
  addConnection(fromId: Id, toId: Id): Id | null;
  removeConnection(id: Id): void;
  /**
   * Overwrites fields as given. Only a trade size is checked, and a bad one rejects the whole
   * patch.
   */
  updateConnection(id: Id, patch: Partial<Omit<SceneConnection, "id">>): void;
  setConnectionAnchor(id: Id, end: ConnectionEndName, anchor: AnchorName): void;
  swapConnectionEnds(id: Id): void;
  /** Live: how far the end stands from the middle of its side. */
  setConnectionEndOffset(id: Id, end: ConnectionEndName, offset: number): void;
  clearConnectionEndOffset(id: Id, end: ConnectionEndName): void;

  /** A conduit that ends at a point. It leaves the component on the side that faces the point. */
  addStubToPoint(componentId: Id, point: ViewPoint): Id | null;
  /** Live */
  moveStubPoint(id: Id, move: ViewMove): void;

  /** From now on, a press on a device or outlet draws a power wire to it. */
  startPowerWire(rackItemId: Id): void;
  /**
   * Making a wire doesn't end the tool, so several can be drawn from one source until this is
   * called.
   */
  finishPowerWire(): void;
  addRackPowerConnection(targetId: Id): Id | null;
  removeRackPowerBranch(id: Id): void;
}

/**
 * Finds the offset field that belongs to an end, so the same code serves both.
 */
const offsetKeys = { from: "fromOffset", to: "toOffset" } as const;

export function createConnectionActions(set: SetState, get: () => EditorStore): ConnectionActions {
  // An unknown id gives false, and a change may return false as well when it has nothing to do.
  function edit(id: Id, change: (connection: SceneConnection) => unknown): void {
    commitScene(set, get, "front", (scene) => {
      const connection = findConnection(scene, id);
      return connection ? change(connection) : false;
    });
  }

  // Changes a copy of this one connection, so the scene that the store still holds isn't touched.
  // Unknown ids are ignored.
  function changeLive(id: Id, change: (connection: SceneConnection) => void): void {
    const next = cloneSceneParts(get().scene, { connections: [id] });
    const connection = findConnection(next, id);
    if (!connection) return;
    change(connection);
    changeSceneLive(set, get, next);
  }

  // Takes either a second component or a free point as the far end. The conduit is selected after
  // the commit, when the scene has it.
  function addConduit(ends: Pick<SceneConnection, "from" | "to" | "toPoint">): Id {
    const id = makeId("conn");
    const conduit: SceneConnection = {
      id,
      ...ends,
      tradeSize: 1,
      kind: "conduit",
      routeHint: "auto",
    };
    commitScene(set, get, "front", (scene) => appendActiveConnection(scene, conduit));
    get().select(id);
    return id;
  }

  return {
    addConnection(fromId, toId) {
      if (fromId === toId) return null;
      const { scene } = get();
      const { components } = resolveViewedScene(scene);
      // Only items of the drawing in front are solved here, so an id from another drawing isn't
      // found and the conduit is refused. The solved boxes are needed because a relative placement
      // has no position of its own.
      const [from, to] = [fromId, toId].map((id) =>
        components.find(({ component }) => component.id === id),
      );
      if (!from || !to) {
        set({ userMessage: "A conduit joins two items of one drawing." });
        return null;
      }
      const view = physicalViewOr(scene.view.active);
      return addConduit({
        from: { component: fromId, anchor: anchorTowards(to.box.center, from, view) },
        to: { component: toId, anchor: anchorTowards(from.box.center, to, view) },
      });
    },

    removeConnection(id) {
      commitScene(set, get, "front", (scene) => {
        if (!findConnection(scene, id)) return false;
        removeActiveConnections(scene, [id]);
      });
    },

    updateConnection(id, patch) {
      // Written as "not above 0" so that NaN is refused along with zero and negative sizes. A
      // patch without a trade size passes.
      if (patch.tradeSize !== undefined && !(patch.tradeSize > 0)) {
        set({ userMessage: "A conduit has a trade size above 0." });
        return;
      }
      // The void drops the object that Object.assign returns, so it isn't taken for a result of
      // the edit.
      edit(id, (connection) => void Object.assign(connection, patch));
    },

    setConnectionAnchor(id, end, anchor) {
      edit(id, (connection) => {
        const side = connection[end];
        // A stub has no component at its far end, so there is no side to choose.
        if (!side) return false;
        connection[end] = { ...side, anchor };
      });
    },

    swapConnectionEnds(id) {
      edit(id, (connection) => {
        const { from, to, fromOffset, toOffset } = connection;
        // A stub can't be swapped, because a conduit has to start at a component.
        if (!to) return false;
        // Each offset belongs to a side of a particular component, so it moves along with its end.
        const offsets = { fromOffset: toOffset, toOffset: fromOffset };
        patchRecord(connection, { from: to, to: from, ...offsets });
      });
    },

    // The solved connection tells along which axis the end may slide, and the box how far. On a
    // box 24 wide an offset of -300 is held at -11.5. Nothing happens for an end without a
    // component.
    setConnectionEndOffset(id, end, offset) {
      const { boxes, connections } = resolveViewedScene(get().scene);
      const solved = connections.find(({ connection }) => connection.id === id);
      const box = boxes.get(solved?.connection[end]?.component ?? "");
      if (!solved || !box) return;
      const { axis } = solved[end];
      changeLive(id, (connection) => {
        connection[offsetKeys[end]] = keepEndOnSide(offset, { axis, box });
      });
    },

    clearConnectionEndOffset(id, end) {
      edit(id, (connection) => {
        if (connection[offsetKeys[end]] === undefined) return false;
        delete connection[offsetKeys[end]];
      });
    },

    addStubToPoint(componentId, point) {
      const { scene } = get();
      const item = resolveViewedScene(scene).components.find(
        ({ component }) => component.id === componentId,
      );
      if (!item) return null;
      const { box } = item;
      // A view gives only two of the three coordinates. The box's centre lends the third while the
      // side is being chosen, and then the point on that side lends it for the stored end, so the
      // stub ends at the depth where it starts.
      const anchor = anchorTowards(roomPointInView(scene, point, box.center), item, point.view);
      return addConduit({
        from: { component: componentId, anchor },
        toPoint: roomPointInView(scene, point, anchorPoint(box, anchor)),
      });
    },

    moveStubPoint(id, { view, du, dv }) {
      const { scene } = get();
      const stub = findConnection(scene, id);
      // A conduit between two components has no free end to move.
      if (!stub || stub.to) return;
      // A stub without a stored point starts from where it is drawn, so it doesn't jump when the
      // drag begins.
      const end = stub.toPoint ?? drawnEnd(scene, id);
      const { u, v } = sceneProjection(scene, view).project(end);
      // Goes through the view's own axes and back. The coordinate that the view doesn't show is
      // taken from the old end: in a section, du 3 and dv -10 change y and z and leave x alone.
      const toPoint = roomPointInView(scene, { view, u: u + du, v: v + dv }, end);
      changeLive(id, (connection) => {
        connection.toPoint = toPoint;
      });
    },

    startPowerWire(rackItemId) {
      const item = get().scene.components.find(({ id }) => id === rackItemId);
      // Anything but a rack item leaves the selection and the tool as they were.
      if (item?.kind !== "rackItem") return;
      get().select(rackItemId);
      set({ tool: "select", ...toolFields({ kind: "powerWire", sourceId: rackItemId }) });
    },

    finishPowerWire: () => set(toolFields(null)),

    addRackPowerConnection(targetId) {
      const { scene, powerWireSourceId: sourceId } = get();
      const source = scene.components.find(({ id }) => id === sourceId);
      const target = scene.components.find(({ id }) => id === targetId);
      // A second wire from this source to the same target would be a duplicate and gives null
      // below.
      const isJoined = scene.connections.some(
        ({ kind, from, to }) =>
          kind === "power" && from.component === sourceId && to?.component === targetId,
      );
      // Also covers a call when no wire was started: without a source id no source is found.
      if (source?.kind !== "rackItem" || !target || source === target || isJoined) return null;
      if (!canTakePowerWire(target)) return null;
      const wire: SceneConnection = {
        id: makeId("pwr"),
        from: { component: source.id, anchor: "right" },
        to: { component: targetId, anchor: "left" },
        tradeSize: 0,
        kind: "power",
        routeHint: "rackPower",
        powerSourceId: source.id,
      };
      // Goes into the room's own list, where the source and the target were looked up as well.
      commitScene(set, get, "front", (next) => void next.connections.push(wire));
      return wire.id;
    },

    removeRackPowerBranch(id) {
      commitScene(set, get, "front", (scene) => {
        const index = scene.connections.findIndex((connection) => connection.id === id);
        if (index < 0) return false;
        scene.connections.splice(index, 1);
      });
    },
  };
}

type SolvedItem = SolvedScene["components"][number];

/**
 * For each axis, the side at the lower coordinate comes first and the one at the higher coordinate
 * second. anchorTowards relies on this order.
 */
const sidesOfAxis: Readonly<Record<"x" | "y" | "z", readonly [AnchorName, AnchorName]>> = {
  x: ["left", "right"],
  y: ["back", "front"],
  z: ["bottom", "top"],
};

/** The side of an item that faces a point, as the view shows both. A plan shows items turned. */
function anchorTowards(
  point: Vec3,
  { component: { rotationDeg = 0 }, box: { center } }: SolvedItem,
  view: PhysicalView,
): AnchorName {
  const { uAxis, vAxis } = viewProjection(view);
  // Anchors name the sides of the unturned box. Turning the point back around the centre by the
  // same angle lets it be compared with them: for a box turned by 180, a point 100 behind it
  // counts as 100 in front.
  const seen = view === "plan" ? rotatePointInPlan(point, center, -rotationDeg) : point;
  const across = seen[uAxis] - center[uAxis];
  const up = seen[vAxis] - center[vAxis];
  // The larger distance between the centres decides, whatever the size of the box. A tie goes to
  // the vertical axis of the view, and a point exactly on the centre gives the side at the higher
  // coordinate.
  const isVertical = Math.abs(up) >= Math.abs(across);
  const [before, behind] = sidesOfAxis[isVertical ? vAxis : uAxis];
  return (isVertical ? up : across) < 0 ? before : behind;
}

/** The free end of a stub that nobody has moved yet */
function drawnEnd(scene: Scene, id: Id): Vec3 {
  const { connections } = resolveViewedScene(scene);
  // The last point of the solved path. A connection that isn't solved, or has no path, gives the
  // origin.
  return connections.find(({ connection }) => connection.id === id)?.path.at(-1) ?? origin;
}
