import { repinViewports } from "../../foundations/model/paper/viewports";
import type { Id, SchematicDocument } from "../../foundations/model/scene";
import {
  commitScene,
  type GetState,
  type SetState,
  updateSceneWithoutHistory,
} from "../../store/commit";
import { isPageOfView, normalizePanePages, showPage } from "../../store/model/panePages";
import {
  activeSchematicPage,
  createSchematicPage,
  createSchematicVersion,
  deleteSchematicPage,
  deleteSchematicVersion,
  relabelSchematicVersion,
  renameSchematicPage,
  switchSchematicVersion,
} from "../model/pages/schematicPages";

export interface NewSchematicOptions {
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
  /** Null when the active page can't be copied; the reason stands in `userMessage`. */
  addSchematicDocument(options?: NewSchematicOptions): Id | null;
  renameSchematicDocument(id: Id, name: string): void;
  /** The last page stays. */
  removeSchematicDocument(id: Id): void;
  /** Versions are those of the active page. */
  addSchematicVersion(): Id;
  setSchematicVersion(versionId: Id): void;
  renameSchematicVersion(versionId: Id, label: string): void;
  removeSchematicVersion(versionId: Id): void;
}

export function createSchematicPageActions(set: SetState, get: GetState): SchematicPageActions {
  return {
    setActiveSchematicId(id) {
      if (!isPageOfView(get().scene, "schematic", id)) return;
      updateSceneWithoutHistory(set, get, (scene) => showPage(scene, "schematic", id));
    },

    addSchematicDocument(options = {}) {
      const { schematic } = get().scene;
      if (options.seedFromActive && schematic && hasItems(schematic)) {
        set({ userMessage: "A page with devices or marks can't be duplicated yet." });
        return null;
      }
      let id = "";
      commitScene(set, get, (scene) => {
        normalizePanePages(scene);
        const source = activeSchematicPage(scene);
        const page = createSchematicPage(scene, { name: options.name });
        if (options.seedFromActive) copyPageSettings(source, page, options);
        else if (options.restartCableNumbers) page.cableNumberScope = "page";
        id = page.id;
        showPage(scene, "schematic", id);
      });
      return id;
    },

    renameSchematicDocument(id, name) {
      commitScene(set, get, (scene) => renameSchematicPage(scene, id, name));
    },

    removeSchematicDocument(id) {
      commitScene(set, get, (scene) => deleteSchematicPage(scene, id));
    },

    addSchematicVersion() {
      let id = "";
      commitScene(set, get, (scene) => {
        id = createSchematicVersion(activeSchematicPage(scene)).id;
      });
      return id;
    },

    setSchematicVersion(versionId) {
      commitScene(set, get, (scene) =>
        switchSchematicVersion(activeSchematicPage(scene), versionId),
      );
    },

    renameSchematicVersion(versionId, label) {
      commitScene(set, get, (scene) =>
        relabelSchematicVersion(activeSchematicPage(scene), versionId, label),
      );
    },

    removeSchematicVersion(versionId) {
      commitScene(set, get, (scene) => {
        const page = activeSchematicPage(scene);
        if (!deleteSchematicVersion(page, versionId)) return false;
        repinViewports(scene, { from: versionId, to: page.currentVersionId }, (viewport) => {
          const shown = viewport.schematicDocumentId ?? scene.activeSchematicId;
          return viewport.view === "schematic" && shown === page.id;
        });
      });
    },
  };
}

function hasItems({ devices, annotations }: SchematicDocument): boolean {
  return devices.length > 0 || annotations.length > 0;
}

function copyPageSettings(
  source: SchematicDocument,
  page: SchematicDocument,
  { keepCableNumbers }: NewSchematicOptions,
): void {
  if (source.boundaryPageSize) page.boundaryPageSize = source.boundaryPageSize;
  if (source.cableLabelPlacement) page.cableLabelPlacement = source.cableLabelPlacement;
  // Otherwise the new page would number its wires as if the project had no others.
  if (keepCableNumbers && source.cableNumberScope) page.cableNumberScope = source.cableNumberScope;
}
