/*
 * Store actions that add, delete, move, rename, restyle and reorder the inserts of a wall plate,
 * some of them together with markup. They don't write to the scene directly but hand an edit to a
 * commit helper, and an edit that gives false leaves no undo step. Edits of a single plate go
 * through commitPlate. Changes that can cost a jack its wires go through commitNamingLostWires,
 * which tells the user about them. The scope of a commit is worked out anew for the plate at each
 * call.
 */
import { makeId } from "../../foundations/model/editing/ids";
import type {
  Id,
  Point,
  SchematicStandards,
  Wallplate,
  WallplateConnection,
} from "../../foundations/model/scene";
import {
  commitNamingLostWires,
  commitScene,
  type GetState,
  type SetState,
} from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { scopeOf } from "../../store/model/editScope";
import {
  editPlate,
  editPlateItems,
  type PlateEdit,
  type PlateItemsEdit,
  removePlateItems,
} from "../../store/model/plateEdits";
import { clampPlateConnection } from "../model/connectionPlacement";
import { nextPlatePlace, noFreePlaceText } from "../model/freePlaces";
import { moveConnectorInOrder } from "../model/jackOrder";
import { automaticName, type PlateConnectionEdit } from "../model/plateConnectionEdits";
import { plateFaceSignalFormat } from "../model/plateFaceFormats";
import { isDecoraInsert, plateFaceById, plateFaces } from "../model/plateFaces";
import type { ConnectorLooks } from "../model/plateFields";
import { movePlateItemsBy, travelOnPlate } from "../model/plateItemPlaces";

type ConnectionEdit = PlateItemsEdit["connectionEdit"];

/** An insert of a plate is a "connection" here; the user calls it a connector. */
export interface PlateConnectionActions {
  /** Without a position, it goes to the next free slot. Gives its id. */
  addWallplateConnection(plateId: Id, face: string, position?: Point): Id;
  deleteWallplateConnection(plateId: Id, connectionId: Id): void;
  /** Inserts and markup; the user hears which wires went with their jacks. */
  deleteWallplateItems(plateId: Id, ids: readonly Id[]): void;
  /** Moves inserts and markup; the travel is in inches. */
  movePlateItems(plateId: Id, ids: readonly Id[], travel: { dx: number; dy: number }): void;

  renameWallplateConnection(plateId: Id, connectionId: Id, name: string): void;
  /**
   * A jack whose signal changes with the face loses the wires that no longer fit it.
   */
  setWallplateConnectionFace(plateId: Id, connectionId: Id, face: string): void;
  setWallplateConnectionFormat(plateId: Id, connectionId: Id, format: string): void;
  setWallplateConnectionAppearance(plateId: Id, connectionId: Id, looks: ConnectorLooks): void;
  editWallplateConnections(plateId: Id, ids: readonly Id[], edit: ConnectionEdit): void;
  /** Edits inserts and markup in one step. */
  editWallplateSelection(plateId: Id, edit: PlateItemsEdit): void;

  /** Gives a jack another place on the schematic; from then on the order is the user's own. */
  reorderWallplateConnection(plateId: Id, connectionId: Id, index: number): void;
  /**
   * Drops the user's own order; a plate that has none is left alone.
   */
  resetWallplateConnectorOrder(plateId: Id): void;
}

export function createPlateConnectionActions(
  set: SetState,
  get: GetState<EditorStore>,
): PlateConnectionActions {
  /** Jacks are edited on the schematic, too. */
  const scopeOfPlate = (plateId: Id) => scopeOf(get("shown").scene, plateId);

  // Hands back what the edit returned, so an action can learn what happened inside. An edit gives
  // false for "nothing changed"; one that ends without a value has changed the plate.
  function commitPlate<Made>(plateId: Id, edit: PlateEdit<Made>): Made | false {
    return commitScene(set, get, scopeOfPlate(plateId), (scene) => editPlate(scene, plateId, edit));
  }

  function editItems(plateId: Id, edit: PlateItemsEdit): void {
    commitNamingLostWires(set, get, scopeOfPlate(plateId), (scene) =>
      editPlateItems(scene, plateId, edit),
    );
  }

  function editConnection(plateId: Id, connectionId: Id, connectionEdit: PlateConnectionEdit) {
    editItems(plateId, { connections: [connectionId], connectionEdit });
  }

  return {
    addWallplateConnection(plateId, face, position) {
      // Made before the commit, because the selection and the caller need it as well as the edit.
      const id = makeId("wpc");
      const standards = get().scene.schematicStandards;
      const added = commitPlate(plateId, (plate) => {
        // The insert has to exist before a place is looked for, since nextPlatePlace works from
        // the insert itself.
        const connection = newConnection(plate, standards, { id, face, position });
        // Stays undefined when the caller gave a position, and x and y then come from the
        // connection.
        const place = position ? undefined : nextPlatePlace(plate, connection);
        const { x, y } = place ?? connection;
        // Clamped in both cases, so a given position can change too: an "rca" put at -5, -5 ends
        // at 0.4, 0.4.
        plate.connections.push(clampPlateConnection(plate, { ...connection, x, y }));
        return { name: connection.name, place };
      });
      get().setPlateSelection({ kind: "connection", id });
      // False from the commit means nothing was added, and a missing place means the caller chose
      // the position. Only a place that was searched for and is not free gives the message.
      if (added && added.place?.isFree === false) {
        set({ userMessage: noFreePlaceText([added]) });
      }
      return id;
    },

    deleteWallplateConnection: (plateId, connectionId) =>
      get().deleteWallplateItems(plateId, [connectionId]),

    deleteWallplateItems(plateId, ids) {
      commitNamingLostWires(set, get, scopeOfPlate(plateId), (scene) =>
        removePlateItems(scene, plateId, ids),
      );
      // The deleted items may have been selected, so the selection and the solo group end with
      // them.
      set({ plateSelection: null, plateSelectedIds: [], groupSoloId: null });
    },

    movePlateItems(plateId, ids, travel) {
      commitPlate(plateId, (plate) => {
        // The travel is cut once for the items together, which keeps their distances. If one can
        // go only 0.95 inches of the asked 10, the others go 0.95 as well.
        const { dx, dy } = travelOnPlate(plate, ids, travel);
        // Rounding can leave a tiny rest when the items already stand at the edge; that must not
        // become an undo step.
        if (Math.abs(dx) < 1e-9 && Math.abs(dy) < 1e-9) return false;
        return movePlateItemsBy(
          plate,
          ids.map((id) => ({ id, dx, dy })),
        );
      });
    },

    renameWallplateConnection(plateId, connectionId, name) {
      commitPlate(plateId, (plate) => {
        const connection = plate.connections.find(({ id }) => id === connectionId);
        // Decora inserts can't be renamed, and the same name again counts as no change.
        if (!connection || isDecoraInsert(connection.face) || connection.name === name)
          return false;
        connection.name = name;
      });
    },

    setWallplateConnectionFace: (plateId, connectionId, face) =>
      editConnection(plateId, connectionId, { face }),

    setWallplateConnectionFormat: (plateId, connectionId, format) =>
      editConnection(plateId, connectionId, { format }),

    setWallplateConnectionAppearance: editConnection,

    editWallplateConnections: (plateId, connections, connectionEdit) =>
      editItems(plateId, { connections, connectionEdit }),

    editWallplateSelection: editItems,

    reorderWallplateConnection(plateId, connectionId, index) {
      // The result is passed on, so a move that changes nothing leaves no undo step.
      commitPlate(plateId, (plate) => moveConnectorInOrder(plate, connectionId, index));
    },

    resetWallplateConnectorOrder(plateId) {
      commitPlate(plateId, (plate) => {
        if (!plate.connectorOrder) return false;
        // The key has to go: an empty list would still pass the test above as an order of the
        // user's own.
        delete plate.connectorOrder;
      });
    },
  };
}

const NEW_NAME_SIZE = 20;

/** A face that is not known gives the first of the list. */
function newConnection(
  plate: Wallplate,
  standards: SchematicStandards,
  { id, face, position }: { id: Id; face: string; position?: Point },
): WallplateConnection {
  // The cast holds only while the list of faces is not empty.
  const type = plateFaceById(face) ?? (plateFaces[0] as (typeof plateFaces)[number]);
  // Name, signal format and face all use type.id and not the face asked for, so an unknown face is
  // never stored. Without a position the insert starts at 0, 0, until the caller finds it a place.
  return {
    id,
    name: automaticName(plate, { id, face: type.id }),
    ...plateFaceSignalFormat(type.id, standards),
    face: type.id,
    nameSide: "top",
    nameSize: NEW_NAME_SIZE,
    ...(position ?? { x: 0, y: 0 }),
  };
}
