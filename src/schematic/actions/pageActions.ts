/*
 * Creates the store actions for schematic pages: opening, adding, copying and removing them, their
 * versions, and their settings for paper, labels and cable numbers. Edits go through a commit
 * whose callback changes the scene, and a callback that returns false leaves no step to undo. The
 * scene is read in two ways: "shown" is what the user looks at, perhaps an older version, and
 * "project" is the content in work. Actions that bring an older version into work read the open
 * version before they commit, and compare the wires afterwards to tell which ones were lost.
 */
import { relabelVersion } from "../../foundations/model/editing/versions";
import { isPaperSizeId } from "../../foundations/model/paper/paperSizes";
import { repinViewports } from "../../foundations/model/paper/sheetViewports";
import type {
  CableLabelPlacement,
  Id,
  Scene,
  SchematicDocument,
} from "../../foundations/model/scene";
import {
  commitOpenVersion,
  commitScene,
  commitVersions,
  type GetState,
  type SetState,
  updateSceneWithoutHistory,
} from "../../store/commit";
import { isPageOfView, normalizePanePages, showPage } from "../../store/model/panePages";
import { editDevices } from "../model/devices/deviceEdits";
import { removeSchematicPage } from "../model/devices/pageDeviceEdits";
import { addSchematicVersion, removeSchematicVersion } from "../model/pages/pageVersions";
import {
  copySchematicSelection,
  insertSchematicClip,
  remapSchematicClip,
} from "../model/pages/schematicClip";
import {
  addSchematicPage,
  editedSchematicPage,
  ensureSchematicPages,
  renameSchematicPage,
  schematicVersions,
  withSchematicPage,
} from "../model/pages/schematicPages";
import { isPageScopedNumbering, renumberSceneCables } from "../model/wires/cableNumbers";
import { lostWiresMessage } from "../model/wires/lostWires";

/**
 * The options depend on each other: `keepCableNumbers` has an effect only together with
 * `seedFromActive`, and `restartCableNumbers` only without it.
 */
interface NewSchematicOptions {
  name?: string;
  /** Starts as a copy of the active page. */
  seedFromActive?: boolean;
  /** The copied wires keep their numbers, which then show on both pages. */
  keepCableNumbers?: boolean;
  /** The wires of a fresh page are numbered on their own, from 001. */
  restartCableNumbers?: boolean;
}

export interface SchematicPageActions {
  setActiveSchematicId(id: Id): void;
  addSchematicDocument(options?: NewSchematicOptions): Id;
  renameSchematicDocument(id: Id, name: string): void;
  /** The last page stays. */
  removeSchematicDocument(id: Id): void;
  /** Versions are those of the active page. */
  addSchematicVersion(): Id;
  /**
   * Opens a version to look at. Its content comes into work when `addSchematicVersion` is called
   * while it is open.
   */
  setSchematicVersion(versionId: Id): void;
  renameSchematicVersion(versionId: Id, label: string): void;
  removeSchematicVersion(versionId: Id): void;

  /** The settings are those of the active page, too. */
  setSchematicBoundary(paperSize: string): void;
  setCableLabelPlacement(placement: CableLabelPlacement): void;
  /** Whether its wires are numbered on their own, or together with the other pages. */
  setCableNumberScope(scope: "page" | "project"): void;
  setSchematicHideUnused(hide: boolean): void;
  /** Numbers all wires of the project anew. */
  renumberCables(): void;
}

export function createSchematicPageActions(set: SetState, get: GetState): SchematicPageActions {
  /** The content of the version `sourceId` comes into work. The user hears which of its wires can't. */
  function commitPageVersions<Made>(sourceId: Id | undefined, edit: (scene: Scene) => Made): Made {
    // Read before the commit, since `tell` needs the page with the versions that it had until
    // then.
    const { schematic: page } = get("project").scene;
    return commitVersions(set, get, {
      drawingId: page?.id ?? "",
      commit: () => commitScene(set, get, "project", edit),
      tell: (before, after) => {
        // This is the scene as it would be if the source version had come back whole. The wires in
        // it that `after` lacks are those to name in the message.
        const wanted = page && withSchematicPage(before, schematicVersions.at(page, sourceId));
        return [wanted ? lostWiresMessage(wanted, after) : null];
      },
    });
  }

  return {
    setActiveSchematicId(id) {
      // An id that is no page of this view is ignored, so the scene can't point to a page that is
      // missing.
      if (!isPageOfView(get().scene, "schematic", id)) return;
      // Turning to another page is no edit, so undo does not step through it.
      updateSceneWithoutHistory(set, get, (scene) => showPage(scene, "schematic", id));
    },

    addSchematicDocument(options = {}) {
      // The user may have an older version open. The copy is then made of that one, and not of the
      // content in work.
      const openId = get("shown").scene.schematic?.currentVersionId;
      const { id, userMessage } = commitScene(set, get, "project", (scene) => {
        normalizePanePages(scene);
        // Must come before the new page is added: that one becomes the active page, and the lookup
        // would then find the empty page instead of the original.
        const source = schematicVersions.at(editedSchematicPage(scene), openId);
        const page = addSchematicPage(scene, { name: options.name });
        const { seedFromActive, restartCableNumbers } = options;
        const userMessage = seedFromActive ? copyPage(scene, { source, page }, options) : null;
        // A copied page takes its way of counting from `copyPageSettings` instead.
        if (!seedFromActive && restartCableNumbers) page.cableNumberScope = "page";
        showPage(scene, "schematic", page.id);
        return { id: page.id, userMessage };
      });
      // Set just when wires were left out, so that a plain new page does not wipe a message that
      // is still there.
      if (userMessage) set({ userMessage });
      return id;
    },

    renameSchematicDocument(id, name) {
      commitScene(set, get, "project", (scene) => renameSchematicPage(scene, id, name));
    },

    removeSchematicDocument(id) {
      commitScene(set, get, "project", (scene) => removeSchematicPage(scene, id));
    },

    addSchematicVersion() {
      // With version 2 in work and version 1 open, this gives the id of version 1, and the new
      // version starts with its content.
      const openId = get("shown").scene.schematic?.currentVersionId;
      return commitPageVersions(
        openId,
        (scene) => addSchematicVersion(scene, editedSchematicPage(scene), openId).id,
      );
    },

    setSchematicVersion(versionId) {
      const { id = "" } = get("shown").scene.schematic ?? {};
      commitOpenVersion(set, get, schematicVersions, { id, versionId });
    },

    renameSchematicVersion(versionId, label) {
      commitScene(set, get, "project", (scene) =>
        relabelVersion(editedSchematicPage(scene), versionId, label),
      );
    },

    removeSchematicVersion(versionId) {
      // The last version is the one in work, so deleting it brings the one before it back. Of a, b
      // and c, deleting c makes b the source, and deleting a gives no source. With a single
      // version `last` is undefined and matches no id.
      const [former, last] = get("project").scene.schematic?.versions.slice(-2) ?? [];
      commitPageVersions(versionId === last?.id ? former?.id : undefined, (scene) => {
        const page = editedSchematicPage(scene);
        if (!removeSchematicVersion(scene, page, versionId)) return false;
        // Viewports on sheets that were pinned to the deleted version would point to nothing, so
        // they move to the current one.
        repinViewports(scene, { from: versionId, to: page.currentVersionId }, (viewport) => {
          // A viewport that names no page shows the active one.
          const shown = viewport.schematicDocumentId ?? scene.activeSchematicId;
          return viewport.view === "schematic" && shown === page.id;
        });
      });
    },

    setSchematicBoundary(paperSize) {
      commitScene(set, get, "front", (scene) => {
        const page = editedSchematicPage(scene);
        // The size arrives as a plain string, so an unknown one is refused here together with the
        // one already set.
        if (!isPaperSizeId(paperSize) || page.boundaryPageSize === paperSize) return false;
        page.boundaryPageSize = paperSize;
      });
    },

    setCableLabelPlacement(placement) {
      commitScene(set, get, "front", (scene) => {
        const page = editedSchematicPage(scene);
        // A page without this setting shows its labels in the center, so choosing "center" there
        // changes nothing.
        if ((page.cableLabelPlacement ?? "center") === placement) return false;
        page.cableLabelPlacement = placement;
      });
    },

    setCableNumberScope(scope) {
      commitScene(set, get, "front", (scene) => {
        const page = editedSchematicPage(scene);
        // Counting with the project is stored as a missing field, which is why that choice deletes
        // it below.
        if (isPageScopedNumbering(page) === (scope === "page")) return false;
        if (scope === "page") page.cableNumberScope = scope;
        else delete page.cableNumberScope;
      });
    },

    setSchematicHideUnused(hide) {
      commitScene(set, get, "front", (scene) => {
        // The setting lives on the devices, not on the page. Devices that are added later do not
        // get it from here.
        const ids = editedSchematicPage(scene).devices.map(({ id }) => id);
        return editDevices(scene, ids, () => ({ hideUnusedPorts: hide }));
      });
    },

    renumberCables() {
      commitScene(set, get, "project", (scene) => {
        ensureSchematicPages(scene);
        // Pages that count with the project share one row of numbers, the others start at 001. One
        // page of each kind gives V-001 on both.
        renumberSceneCables(scene);
      });
    },
  };
}

interface PageCopy {
  source: SchematicDocument;
  /** New and empty, and the active one. */
  page: SchematicDocument;
}

/** Gives a sentence about the wires that stay on the other page alone. */
function copyPage(
  scene: Scene,
  { source, page }: PageCopy,
  options: NewSchematicOptions,
): string | null {
  copyPageSettings(source, page, options);
  const { keepCableNumbers } = options;
  const ids = source.devices.map(({ id }) => id);
  // Without devices there may be no clip. The empty one lets the annotations of such a page still
  // be copied.
  const clip = copySchematicSelection(source, ids) ?? { devices: [], links: [], outerLinks: [] };
  // The selection is made of device ids alone, so the annotations are added by hand. The zero
  // offset keeps everything in its place.
  const copies = remapSchematicClip({ ...clip, annotations: source.annotations }, { x: 0, y: 0 });
  // New numbers have to avoid those of the other pages: the copy of V-001 becomes V-002. Kept
  // numbers repeat on purpose.
  const reserveAllPages = !keepCableNumbers;
  // No page is passed, as the clip lands on the active one. That is why `page` must be active
  // already.
  const leftOut = insertSchematicClip(scene, copies, { keepCableNumbers, reserveAllPages });
  if (source.drawOrder) {
    // Translates the stacking into the new ids. An id without a copy drops out: a mark, D, "gone"
    // and X become three entries.
    page.drawOrder = source.drawOrder.flatMap((id) => copies.newIds.get(id) ?? []);
  }
  return leftOut;
}

function copyPageSettings(
  source: SchematicDocument,
  page: SchematicDocument,
  { keepCableNumbers }: NewSchematicOptions,
): void {
  // Settings that the source lacks stay missing on the copy too, so both fall back to the same
  // defaults.
  if (source.boundaryPageSize) page.boundaryPageSize = source.boundaryPageSize;
  if (source.cableLabelPlacement) page.cableLabelPlacement = source.cableLabelPlacement;
  // Otherwise the new page would number its wires as if the project had no others.
  if (keepCableNumbers && source.cableNumberScope) page.cableNumberScope = source.cableNumberScope;
}
