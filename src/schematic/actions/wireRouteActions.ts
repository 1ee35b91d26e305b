/*
 * Turns changes to how a wire is drawn (flag or line, letter, route, place of the label) into
 * edits of the scene in the editor store. Each edit reaches the scene through commitScene with the
 * scope "front", and helpers of the wire model do the work on the scene that is handed in. What
 * has to be read or refused is settled before that call, so a refused letter commits nothing.
 * Actions for one wire that have a twin for several call the twin through get(), so both take the
 * same path.
 */
import { clamp } from "../../foundations/model/geometry/clamp";
import type { Id, LinkEnd, Point } from "../../foundations/model/scene";
import { commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { allSchematicLinks } from "../model/devices/deviceLookups";
import {
  clearManualRoute,
  flagLabelRefusal,
  type RenderMode,
  setLinksRenderMode,
  setLinksTagMode,
} from "../model/wires/flagWires";
import { freeLinkRoutes, freezeLinkRoutes, setCustomPoints } from "../model/wires/manualRoutes";
import { editLinkEndpoints, editLinkEverywhere } from "../model/wires/pageWireEdits";
import { type PortMove, reassignLinkPorts } from "../model/wires/portMoves";
import type { EndName } from "../model/wires/wireEnds";

/** How wires are drawn: as flags or lines, and along which route. */
export interface WireRouteActions {
  setSchematicLinkRenderMode(linkId: Id, mode: RenderMode): void;
  setSchematicLinksRenderMode(linkIds: readonly Id[], mode: RenderMode): void;
  /** Makes a flag of the wire that also stands on the page of its other device. */
  tagSchematicLinkOnPages(linkId: Id): void;
  /** The letter of a flag. Answers why it can't be this one, or null. */
  setSchematicLinkTag(linkId: Id, text: string): string | null;
  /** Null puts the flag back to where it stands by itself. */
  setSchematicLinkFlagAt(linkId: Id, end: EndName, point: Point | null): void;
  setSchematicLinkFlagTurn(linkId: Id, end: EndName, x: number | null): void;
  clearSchematicLinkFlagTurns(linkId: Id): void;

  /** Fixes the route as it is drawn now, or gives it back to the router. */
  setSchematicLinkManualRoute(linkId: Id, on: boolean): void;
  setSchematicLinksManualRoute(linkIds: readonly Id[], on: boolean): void;
  setSchematicLinksCustomMidX(linkIds: readonly Id[], x: number): void;
  setSchematicLinksCustomPoints(routes: readonly { id: Id; points: readonly Point[] }[]): void;
  /** Ends dragged from jack to jack; wires that are in the way change places with them. */
  reassignSchematicLinkPorts(moves: readonly PortMove[]): void;
  /** From 0 at the start of the wire to 1 at its end. */
  setSchematicLinkLabelT(linkId: Id, position: number): void;
}

export function createWireRouteActions(set: SetState, get: () => EditorStore): WireRouteActions {
  // Changes one end of one wire in a commit of its own. An action that needs both ends in a single
  // commit can't call this twice, which is why clearSchematicLinkFlagTurns calls editLinkEndpoints
  // itself.
  function editEnd(linkId: Id, end: EndName, change: (end: LinkEnd) => void): void {
    commitScene(set, get, "front", (scene) => editLinkEndpoints(scene, { linkId, end }, change));
  }

  return {
    setSchematicLinkRenderMode(linkId, mode) {
      get().setSchematicLinksRenderMode([linkId], mode);
    },

    setSchematicLinksRenderMode(linkIds, mode) {
      commitScene(set, get, "front", (scene) => setLinksRenderMode(scene, linkIds, mode));
    },

    tagSchematicLinkOnPages(linkId) {
      commitScene(set, get, "front", (scene) => setLinksTagMode(scene, [linkId]));
    },

    setSchematicLinkTag(linkId, text) {
      const tag = text.trim();
      const links = allSchematicLinks(get().scene);
      // Judged on the trimmed text, the same that is stored later, and answered before anything is
      // committed.
      const refusal = flagLabelRefusal(links, linkId, tag);
      if (refusal) return refusal;
      const cable = links.find(({ id }) => id === linkId)?.combineId;
      // Flags of one cable share their letter: if w1 and w2 are flags with combineId "c1", typing
      // "B" on w1 writes both, while a wire of "c1" drawn as a line keeps its tag. Without the
      // test for cable, wires that have no combineId would all match each other.
      const flags = links.filter(
        ({ id, renderMode, combineId }) =>
          renderMode === "tag" && (id === linkId || (cable && combineId === cable)),
      );
      // Also true for an empty list, so a wire that is not drawn as a flag ends here with null and
      // no commit.
      if (flags.every((link) => link.tag === tag)) return null;
      commitScene(set, get, "front", (scene) => {
        for (const { id } of flags) {
          editLinkEverywhere(scene, id, (link) => {
            link.tag = tag;
          });
        }
      });
      return null;
    },

    setSchematicLinkFlagAt(linkId, end, point) {
      editEnd(linkId, end, (atDevice) => {
        if (point) atDevice.flagAt = { ...point };
        else {
          // The turn is only kept beside a placed flag, so it has to go together with the place.
          delete atDevice.flagAt;
          delete atDevice.flagTurnX;
        }
      });
    },

    // Null removes the turn. The test is against null and not for truth, because 0 is a valid x.
    setSchematicLinkFlagTurn(linkId, end, x) {
      editEnd(linkId, end, (atDevice) => {
        // A flag that stands at its jack has no lead that could turn.
        if (x !== null && atDevice.flagAt) atDevice.flagTurnX = x;
        else delete atDevice.flagTurnX;
      });
    },

    clearSchematicLinkFlagTurns(linkId) {
      const clearTurn = (end: LinkEnd) => {
        delete end.flagTurnX;
      };
      commitScene(set, get, "front", (scene) => {
        editLinkEndpoints(scene, { linkId, end: "from" }, clearTurn);
        editLinkEndpoints(scene, { linkId, end: "to" }, clearTurn);
      });
    },

    setSchematicLinkManualRoute(linkId, on) {
      get().setSchematicLinksManualRoute([linkId], on);
    },

    setSchematicLinksManualRoute(linkIds, on) {
      const { schematicSnap: snap, schematicClassFilter: formats } = get();
      commitScene(set, get, "front", (scene) => {
        if (on) freezeLinkRoutes(scene, linkIds, { snap, formats });
        else freeLinkRoutes(scene, linkIds);
      });
    },

    setSchematicLinksCustomMidX(linkIds, x) {
      commitScene(set, get, "front", (scene) => {
        for (const id of linkIds) {
          editLinkEverywhere(scene, id, (link) => {
            // Clearing comes first, so that the two values set below are what the wire is left
            // with.
            clearManualRoute(link);
            link.manualLineRoute = true;
            link.customMidX = x;
          });
        }
      });
    },

    setSchematicLinksCustomPoints(routes) {
      // A route needs at least a start and an end. Of three routes with 0, 1 and 4 points only the
      // last is written, and if none is left there is no commit.
      const whole = routes.filter(({ points }) => points.length >= 2);
      if (whole.length === 0) return;
      commitScene(set, get, "front", (scene) => {
        for (const { id, points } of whole) {
          editLinkEverywhere(scene, id, (link) => setCustomPoints(link, points));
        }
      });
    },

    reassignSchematicLinkPorts(moves) {
      commitScene(set, get, "front", (scene) => reassignLinkPorts(scene, moves));
    },

    setSchematicLinkLabelT(linkId, position) {
      commitScene(set, get, "front", (scene) =>
        editLinkEverywhere(scene, linkId, (link) => {
          // Keeps the label off the very ends of the wire: 0 becomes 0.05, 1 becomes 0.95, and 0.5
          // stays.
          link.labelT = clamp(position, 0.05, 0.95);
        }),
      );
    },
  };
}
