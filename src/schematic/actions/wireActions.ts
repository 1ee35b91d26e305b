/*
 * Turns what the user does with wires into edits of the scene: drawing, moving an end, removing,
 * combining and labelling. Drawing a wire between jacks or moving an end first settles the scope,
 * that is, whether the page in view is enough or the whole project is edited, and then checks the
 * request against the scene of that scope. Refusals go to `userMessage` and leave the scene as it
 * was. New wires are selected once they are in the scene.
 */
import { makeId } from "../../foundations/model/editing/ids";
import type { Id, Point, SchematicLink } from "../../foundations/model/scene";
import { commitScene, type GetState, refuseLostItem, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import type { EditScope } from "../../store/model/editScope";
import { schematicLayoutContext } from "../model/devices/deviceLookups";
import { editedSchematicPage } from "../model/pages/schematicPages";
import {
  combineCheck,
  combineLinks,
  expandCombinedLinkIds,
  uncombineLinks,
} from "../model/wires/combineGroups";
import { renumberLinkTags, setLinksTagMode } from "../model/wires/flagWires";
import { linkRoutePoints } from "../model/wires/manualRoutes";
import { editLinkEverywhere, findSchematicLink, removeLinks } from "../model/wires/pageWireEdits";
import { checkRewireEnd, type Rewiring, rewireLinkEnd } from "../model/wires/rewiring";
import {
  createLink,
  type LinkRequest,
  linkPortsById,
  newEnd,
  proposeLink,
} from "../model/wires/wireEdits";
import type { JackPick } from "../model/wires/wireEnds";

interface JackPair {
  from: JackPick;
  to: JackPick;
}

export interface WireActions {
  /**
   * The four ways to draw a wire, by what the user pointed at. The new wire is selected; null when
   * there is none, with the reason in `userMessage`. `force` joins jacks that don't fit too.
   */
  linkSchematicDevices(fromDeviceId: Id, toDeviceId: Id, force?: boolean): Id | null;
  linkSchematicFromPort(from: JackPick, toDeviceId: Id, force?: boolean): Id | null;
  linkSchematicToPort(fromDeviceId: Id, to: JackPick, force?: boolean): Id | null;
  linkSchematicPorts(from: JackPick, to: JackPick, force?: boolean): Id | null;
  /** Wires many jacks in one step, skipping pairs that don't fit. */
  linkSchematicPortPairs(
    pairs: readonly JackPair[],
    options?: { force?: boolean; asFlags?: boolean },
  ): Id[];
  addPortableCable(from: JackPick, freeAt: Point): Id | null;

  /** False when the end stays where it is; a refusal stands in `userMessage`. */
  rewireSchematicLinkEnd(linkId: Id, move: Rewiring & { force?: boolean }): boolean;
  removeSchematicLink(linkId: Id): void;
  /** Joins the wires, with the cables that they belong to, into one cable. */
  combineSchematicLinks(linkIds: readonly Id[]): boolean;
  uncombineSchematicLinks(linkIds: readonly Id[]): boolean;

  setSchematicLinkFreeAt(linkId: Id, freeAt: Point): void;
  /** Empty texts, and lengths that are none, remove the value. */
  setSchematicLinkCableId(linkId: Id, text: string): void;
  setSchematicLinkCableType(linkId: Id, text: string): void;
  setSchematicLinkLength(linkId: Id, feet: number | null): void;
}

export function createWireActions(set: SetState, get: GetState<EditorStore>): WireActions {
  /**
   * A wire to another page stands on both, as these are in work. Null when one of the devices is only in the
   * older version before the user.
   */
  function scopeOfWires(ends: readonly { deviceId: Id }[]): EditScope | null {
    // With all devices on the active page the edit is a front one. An empty list of ends counts as
    // that too, because `every` is true for it.
    const onPage = new Set(get().scene.schematic?.devices.map(({ id }) => id));
    if (ends.every(({ deviceId }) => onPage.has(deviceId))) return "front";
    return ends.some(({ deviceId }) => refuseLostItem(set, get, deviceId)) ? null : "project";
  }

  function selectNewWires(ids: readonly Id[]): void {
    get().openVersionWith(get().scene.schematic?.id ?? "", ids[0]);
    get().selectSchematicLinks(ids);
  }

  function drawWire(request: LinkRequest): Id | null {
    const scope = scopeOfWires([request.from, request.to]);
    // The proposal is worked out on the scene that the commit will edit, and before the commit, so
    // a refusal leaves no undo step. Without a scope it is null, and the wire is dropped with no
    // further message.
    const proposal = scope && proposeLink(get(scope).scene, request);
    if (!proposal) return null;
    if ("refusal" in proposal) {
      set({ userMessage: proposal.refusal });
      return null;
    }
    const id = commitScene(set, get, scope, (scene) => createLink(scene, proposal.candidate));
    selectNewWires([id]);
    return id;
  }

  function setCableField<K extends "cableId" | "cableType" | "lengthFt">(
    linkId: Id,
    field: K,
    value: SchematicLink[K],
  ): void {
    const link = findSchematicLink(get().scene, linkId);
    // Leaving a field unchanged is no edit.
    if (!link || link[field] === value) return;
    // The wire is looked up by id again inside the commit, as a flag has a record on two pages;
    // the `link` above only serves the comparison.
    commitScene(set, get, "front", (scene) =>
      editLinkEverywhere(scene, linkId, (link) => {
        // The key is deleted rather than set to undefined, so a wire without the value has no such
        // field.
        if (value === undefined) delete link[field];
        else link[field] = value;
      }),
    );
  }

  return {
    linkSchematicDevices(fromDeviceId, toDeviceId, force) {
      return drawWire({ from: { deviceId: fromDeviceId }, to: { deviceId: toDeviceId }, force });
    },

    linkSchematicFromPort(from, toDeviceId, force) {
      return drawWire({ from, to: { deviceId: toDeviceId }, force });
    },

    linkSchematicToPort(fromDeviceId, to, force) {
      return drawWire({ from: { deviceId: fromDeviceId }, to, force });
    },

    linkSchematicPorts(from, to, force) {
      return drawWire({ from, to, force });
    },

    linkSchematicPortPairs(pairs, { force, asFlags } = {}) {
      const ids: Id[] = [];
      const scope = scopeOfWires(pairs.flatMap(({ from, to }) => [from, to]));
      if (!scope) return ids;
      let refusal: string | null = null;
      // All pairs share one commit, hence one undo step. A pair is checked against a scene that
      // has the wires of the earlier pairs in it, so a jack used by the first pair is taken for
      // the second.
      commitScene(set, get, scope, (scene) => {
        for (const pair of pairs) {
          const result = linkPortsById(scene, { ...pair, force });
          if (result && "id" in result) ids.push(result.id);
          else refusal ??= result?.refusal ?? null;
        }
        if (asFlags) {
          // The wires are joined before the letters are given out below, so that the numbering
          // sees one cable and gives it one letter.
          combineLinks(editedSchematicPage(scene).links, ids, makeId("combine"));
          setLinksTagMode(scene, ids);
          // Wires to another page were flags already, each with a letter of its own.
          renumberLinkTags(scene, new Set(ids));
        }
        // Returning false calls the commit off, so a batch in which nothing fits adds no undo
        // step.
        return ids.length > 0;
      });
      // One wire drawn is a success: three wires out of four pairs show no message about the
      // fourth.
      if (ids.length > 0) selectNewWires(ids);
      else if (refusal) set({ userMessage: refusal });
      return ids;
    },

    addPortableCable({ deviceId, portId, side }, freeAt) {
      // The cable lies on the active page, and its jack must be there too.
      const device = get().scene.schematic?.devices.find(({ id }) => id === deviceId);
      const port = device?.ports.find(({ id }) => id === portId);
      if (!device || !port) return null;
      // The other end is the point `freeAt`, not a jack, so there is no `to` and no second jack to
      // compare with; signal and format come straight from the port.
      const cable: SchematicLink = {
        id: makeId("link"),
        from: newEnd(device, portId, side),
        portable: true,
        freeAt: { ...freeAt },
        signal: port.signal,
        format: port.format,
        renderMode: "line",
      };
      commitScene(set, get, "front", (scene) => {
        editedSchematicPage(scene).links.push(cable);
      });
      get().selectSchematicLinks([cable.id]);
      return cable.id;
    },

    rewireSchematicLinkEnd(linkId, { end, target, force }) {
      const scope = scopeOfWires([target]);
      // In project scope the wire itself may be lost as well as the device of the target, so it is
      // checked too.
      if (!scope || (scope === "project" && refuseLostItem(set, get, linkId))) return false;
      const { scene, schematicSnap: snap, schematicClassFilter: formats } = get(scope);
      const link = findSchematicLink(scene, linkId);
      if (!link) return false;
      const request = { end, target, allowForce: force };
      const check = checkRewireEnd(link, request, schematicLayoutContext(scene));
      if (check.state === "refused") set({ userMessage: check.message });
      // A state that is neither refused nor allowed ends here without a message.
      if (check.state !== "allowed") return false;

      // The router finds its own way to the new jack; a route drawn by hand follows the end.
      const view = { snap, formats };
      // The route is read before the commit, while the wire still ends at its old jack, because
      // the rewiring adapts those old points to the new end.
      const route = link.manualLineRoute ? linkRoutePoints(scene, linkId, view) : undefined;
      const userMessage = commitScene(set, get, scope, (next) =>
        rewireLinkEnd(next, linkId, { end, target, route }),
      );
      // A message at this point goes with a move that was made, so the result is still true.
      if (userMessage) set({ userMessage });
      return true;
    },

    removeSchematicLink(linkId) {
      if (!findSchematicLink(get().scene, linkId)) return;
      commitScene(set, get, "front", (scene) => removeLinks(scene, ({ id }) => id === linkId));
    },

    combineSchematicLinks(linkIds) {
      const links = get().scene.schematic?.links ?? [];
      // Picking one wire brings in its whole cable, and `joined` then follows the order of the
      // page, not that of the clicks.
      const ids = new Set(expandCombinedLinkIds(links, linkIds));
      const joined = links.filter(({ id }) => ids.has(id));
      const check = combineCheck(joined);
      if (!check.ok) {
        set({ userMessage: check.reason });
        return false;
      }
      // Combining and lettering share a commit, so one undo takes back both.
      commitScene(set, get, "front", (scene) => {
        combineLinks(editedSchematicPage(scene).links, ids, makeId("combine"));
        renumberLinkTags(scene, ids);
      });
      get().selectSchematicLinks(joined.map(({ id }) => id));
      return true;
    },

    uncombineSchematicLinks(linkIds) {
      const links = get().scene.schematic?.links ?? [];
      // Loose wires have nothing to take apart; without this check the commit would run for them.
      if (!links.some(({ id, combineId }) => combineId && linkIds.includes(id))) return false;
      // One picked wire stands for its cable: in a cable of three, naming the third frees all of
      // them.
      const ids = new Set(expandCombinedLinkIds(links, linkIds));
      commitScene(set, get, "front", (scene) => {
        uncombineLinks(editedSchematicPage(scene).links, ids);
        renumberLinkTags(scene, ids);
      });
      return true;
    },

    setSchematicLinkFreeAt(linkId, freeAt) {
      commitScene(set, get, "front", (scene) =>
        editLinkEverywhere(scene, linkId, (link) => {
          // Only a portable cable has a loose end to move. The copy keeps later changes to the
          // caller's point out of the scene.
          if (link.portable) link.freeAt = { ...freeAt };
        }),
      );
    },

    setSchematicLinkCableId(linkId, text) {
      setCableField(linkId, "cableId", text.trim() || undefined);
    },

    setSchematicLinkCableType(linkId, text) {
      setCableField(linkId, "cableType", text.trim() || undefined);
    },

    setSchematicLinkLength(linkId, feet) {
      // 12.5 is stored, while null, 0, -3, NaN and Infinity become undefined and clear the length.
      const isLength = feet !== null && Number.isFinite(feet) && feet > 0;
      setCableField(linkId, "lengthFt", isLength ? feet : undefined);
    },
  };
}
