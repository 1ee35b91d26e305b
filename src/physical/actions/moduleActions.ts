import { firstFreeName, makeId } from "../../foundations/model/editing/ids";
import { annotationShownInView, isAnnotation } from "../../foundations/model/markup/annotation";
import type { Id, Scene, SceneComponent } from "../../foundations/model/scene";
import { deviceRoles, normalizeRole } from "../../library/model/deviceRoles";
import type { LibraryPartItem } from "../../library/model/libraryFile";
import { categoryPathText } from "../../library/model/productNames";
import { userElevationPart, userPartItems } from "../../library/services/libraryState";
import {
  addUserElevationPart,
  updateUserElevationPart,
  updateUserSchematicProduct,
} from "../../library/services/userLibraryEditing";
import { commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { findComponent } from "../../store/model/activeDrawing";
import { setComponentRoleWithModule } from "../../store/model/crossPlacement";
import { deleteComponentCascade } from "../../store/model/deleteCascade";
import { componentLibraryPart } from "../../store/model/drawingPlaces";
import {
  canEditModule,
  isAnnotationModule,
  isElevationOrSectionView,
  type ModuleView,
  meanPlanPosition,
  moduleFromAnnotations,
  modulePieceComponent,
  modulePlacementForView,
} from "../model/components/drawingModules";

export interface NewDrawingModule {
  name: string;
  /** Folder in the user's library */
  category: readonly string[];
  /** In inches, away from the viewer */
  depth: number;
  make?: string;
}

/** Equipment that the user draws out of markup, in an elevation or section. */
export interface ModuleActions {
  /** Puts a module in the place of the selected markup, and into the user's library. */
  createDrawingModule(module: NewDrawingModule): boolean;
  /** Lays the pieces of a module out as markup. The module itself is not drawn meanwhile. */
  enterModuleEdit(componentId: Id): boolean;
  /** Writes them back: into the module's part of the library, or into a new one. */
  finishModuleEdit(mode: "create" | "update"): boolean;
  setDrawingModuleRole(componentId: Id, role: string): void;
  /** Every module that was made from the same part gets the role. */
  setDrawingModuleRoles(componentIds: readonly Id[], role: string): void;
}

export function createModuleActions(set: SetState, get: () => EditorStore): ModuleActions {
  function refuse(userMessage: string): false {
    set({ userMessage });
    return false;
  }

  /** The view in which modules can be drawn, if it is in front */
  function moduleView(): ModuleView | null {
    const { active } = get().scene.view;
    return isElevationOrSectionView(active) ? active : null;
  }

  return {
    createDrawingModule({ name: typedName, category: typedCategory, depth, make = "" }) {
      const { scene, selectedIds } = get();
      const view = moduleView();
      const name = typedName.trim();
      const category = typedCategory.map((folder) => folder.trim()).filter(Boolean);
      if (!view || !name || category.length === 0 || !(depth >= 0 && Number.isFinite(depth))) {
        return false;
      }
      const markup = selectedIds.flatMap((id) => findComponent(scene, id) ?? []);
      const isMarkup = ({ annotation }: SceneComponent) =>
        annotation !== undefined && annotationShownInView(annotation, view);
      if (markup.length < selectedIds.length || !markup.every(isMarkup)) return false;
      const drawn = moduleFromAnnotations(markup, view);
      if (!drawn) return false;

      const { size, pos } = modulePlacementForView(view, drawn.bounds, {
        depth,
        // Markup lies on the face of the wall, and equipment stands on it.
        position: { ...meanPlanPosition(markup), y: depth / 2 },
      });
      const manufacturer = make.trim();
      const drawing = { moduleView: view, modulePieces: drawn.pieces };
      const part: LibraryPartItem = {
        id: makeId("mod"),
        name,
        kind: "generic",
        category,
        ...(manufacturer && { make: manufacturer }),
        model: name,
        widthIn: size.w,
        depthIn: size.d,
        heightIn: size.h,
        ...drawing,
      };
      if (!addUserElevationPart(part)) return false;

      const module: SceneComponent = {
        id: makeId("cmp"),
        kind: "generic",
        label: name,
        ...(manufacturer && { make: manufacturer }),
        model: name,
        partId: part.id,
        moduleId: part.id,
        ...drawing,
        size,
        placement: { type: "absolute", pos },
        layer: "BOXES",
        showOnPlan: false,
        showOnElevation: true,
        showCenterDim: false,
        showBottomDim: false,
      };
      commitScene(set, get, (next) => {
        for (const { id } of markup) deleteComponentCascade(next, id);
        next.components.push(module);
      });
      get().select(module.id);
      set({ userMessage: `Created “${name}” in ${categoryPathText(category)}.` });
      return true;
    },

    enterModuleEdit(componentId) {
      const { scene, editingModuleId } = get();
      const view = moduleView();
      const module = findComponent(scene, componentId);
      // The pieces of two modules could not be told apart.
      if (!view || !module || editingModuleId || !canEditModule(module, view)) return false;
      const pieces = (module.modulePieces ?? []).map((piece) =>
        modulePieceComponent(piece, module, { view, id: makeId("ann") }),
      );
      const pieceIds = pieces.map(({ id }) => id);
      commitScene(set, get, (next) => {
        const edited = findComponent(next, componentId);
        if (!edited) return false;
        edited.moduleEditing = true;
        edited.moduleEditingPieceIds = pieceIds;
        edited.moduleView ??= view;
        next.components.push(...pieces);
      });
      get().selectMany(pieceIds);
      set({ userMessage: "Editing module. Other drawing is frozen." });
      return true;
    },

    finishModuleEdit(mode) {
      const { scene, editingModuleId, editingModulePieceIds } = get();
      const view = moduleView();
      const module = editingModuleId && findComponent(scene, editingModuleId);
      if (!view || !module || (module.moduleView ?? view) !== view) return false;
      const markup = editingModulePieceIds
        .flatMap((id) => findComponent(scene, id) ?? [])
        .filter(isAnnotation);
      const drawn = moduleFromAnnotations(markup, view);
      if (!drawn) return refuse("The module needs at least one piece.");
      const existing = componentLibraryPart(scene, module);
      if (mode === "update" && !existing) {
        return refuse("There is no module to update. Create a new one.");
      }

      const { placement } = module;
      const { size, pos } = modulePlacementForView(view, drawn.bounds, {
        depth: view === "elevation" ? module.size.d : module.size.w,
        position: placement.type === "absolute" ? placement.pos : { x: 0, y: 0 },
      });
      const drawing = { moduleView: view, modulePieces: drawn.pieces };
      const described = partOfModule({ ...module, size }, existing);
      // A component may be called otherwise than its item, and two items should not read alike.
      const names = new Set(userPartItems().map((item) => item.name));
      const ownItem = mode === "update" ? existing : undefined;
      const name = ownItem?.name ?? firstFreeName(described.name, (taken) => names.has(taken));
      const part = {
        ...described,
        name,
        model: name,
        ...drawing,
        id: ownItem?.id ?? makeId("mod"),
      };
      if (!saveModulePart(part, mode)) return false;

      commitScene(set, get, (next) => {
        for (const id of editingModulePieceIds) deleteComponentCascade(next, id);
        const edited = findComponent(next, module.id);
        if (!edited) return false;
        delete edited.moduleEditing;
        delete edited.moduleEditingPieceIds;
        Object.assign(edited, { moduleId: part.id, partId: part.id, ...drawing, size });
        if (edited.placement.type === "absolute") edited.placement = { type: "absolute", pos };
      });
      get().select(module.id);
      const verb = mode === "update" ? "Updated" : "Created";
      set({ userMessage: `${verb} “${part.name}”.` });
      return true;
    },

    setDrawingModuleRole(componentId, role) {
      get().setDrawingModuleRoles([componentId], role);
    },

    setDrawingModuleRoles(componentIds, role) {
      if (!deviceRoles.has(role)) return;
      const modules = modulesAmong(get().scene, componentIds);
      const partIds = new Set(modules.flatMap((module) => modulePartId(module) ?? []));
      for (const id of partIds) updateUserElevationPart(id, { role });
      commitScene(set, get, (scene) => {
        if (modules.length === 0) return false;
        for (const module of modules) {
          const moduleId = modulePartId(module);
          setComponentRoleWithModule(scene, module.id, { role, ...(moduleId && { moduleId }) });
        }
      });
    },
  };
}

function modulesAmong(scene: Scene, ids: readonly Id[]): SceneComponent[] {
  return ids.flatMap((id) => findComponent(scene, id) ?? []).filter(isAnnotationModule);
}

function modulePartId({ moduleId, partId }: SceneComponent): Id | undefined {
  return (userElevationPart(moduleId) ?? userElevationPart(partId))?.id;
}

/** What the library says of a module beside its drawing */
function partOfModule(
  module: SceneComponent,
  existing: LibraryPartItem | undefined,
): Omit<LibraryPartItem, "id"> {
  const name = module.label?.trim() || module.model || existing?.name || "Module";
  const make = existing?.make ?? module.make;
  const role = normalizeRole(module.role) ?? normalizeRole(existing?.role);
  return {
    name,
    kind: "generic",
    category: existing?.category ?? ["Custom"],
    ...(make && { make }),
    model: name,
    widthIn: existing?.widthIn ?? module.size.w,
    depthIn: module.size.d,
    heightIn: existing?.heightIn ?? module.size.h,
    ...(role && { role }),
  };
}

function saveModulePart(part: LibraryPartItem, mode: "create" | "update"): boolean {
  if (mode === "create") return addUserElevationPart(part);
  const { id, ...changes } = part;
  if (!updateUserElevationPart(id, changes)) return false;
  const productId = userElevationPart(id)?.schematicId;
  if (productId) updateUserSchematicProduct(productId, { depthIn: part.depthIn });
  return true;
}
