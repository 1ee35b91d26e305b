/*
 * Turns selected markup into a single component with a part in the user's library, lays that
 * component out as loose markup again, and writes the changed markup back. The open state is
 * stored on the component itself, as a flag and a list of piece ids, so undo and redo carry it
 * along with the scene. Creating and finishing both measure the markup first, then write to the
 * library and only then commit the scene, so a refusal leaves the scene untouched. The library is
 * not part of undo, which is why an update checks that the part still has the component's drawing
 * before it overwrites it.
 */
import { isWallView } from "../../foundations/model/canvas/viewKinds";
import { firstFreeName, makeId } from "../../foundations/model/editing/ids";
import { annotationShownInView } from "../../foundations/model/markup/annotation";
import type {
  AnnotationModulePiece,
  Id,
  Scene,
  SceneComponent,
  Vec3,
} from "../../foundations/model/scene";
import { deviceRoles, normalizeRole } from "../../library/model/deviceRoles";
import type { LibraryPartItem } from "../../library/model/libraryFile";
import { categoryPathText } from "../../library/model/productNames";
import { ownItems, userElevationPart } from "../../library/model/userLibrary";
import { libraryState } from "../../library/services/libraryState";
import {
  addUserElevationPart,
  updateUserElevationPart,
  updateUserSchematicProduct,
} from "../../library/services/userLibraryEditing";
import { commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { findComponent } from "../../store/model/activeDrawing";
import { setModuleRoles } from "../../store/model/crossPlacement";
import { deleteComponentCascade } from "../../store/model/deleteCascade";
import {
  componentLibraryPart,
  isDrawnOtherwise,
  ownLibraryPart,
} from "../../store/model/drawingPlaces";
import {
  canEditModule,
  isAnnotationModule,
  isModulePart,
  isSeenMirrored,
  type ModuleView,
  meanPlanPosition,
  mirroredPiece,
  moduleFromAnnotations,
  modulePieceComponent,
  modulePlacementForView,
  pictureView,
  sizeWithDrawing,
  viewOfModule,
} from "../model/components/drawingModules";
import { redrawComponent } from "../model/components/redrawnModules";
import { origin } from "../model/solver/boxGeometry";
import { resolvePlacements } from "../model/solver/placements";
import { RoomRecords } from "../model/walls/roomRecords";

/** What becomes of the library's component when its drawing is edited */
type SaveMode = "create" | "update";

export interface NewDrawingModule {
  /**
   * Spaces around it are dropped, and a blank name is refused. It serves as part name, model and
   * label of the component.
   */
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
  finishModuleEdit(mode: SaveMode): boolean;
  setDrawingModuleRole(componentId: Id, role: string): void;
  /** Every module that was made from the same part gets the role. */
  setDrawingModuleRoles(componentIds: readonly Id[], role: string): void;
}

export function createModuleActions(set: SetState, get: () => EditorStore): ModuleActions {
  // Returns the literal false, so that an action can show the reason and give up in one statement.
  function refuse(userMessage: string): false {
    set({ userMessage });
    return false;
  }

  /** The view in which modules can be drawn, if it is in front */
  function moduleView(): ModuleView | null {
    const { active } = get().scene.view;
    return isWallView(active) ? active : null;
  }

  return {
    createDrawingModule({ name: typedName, category: typedCategory, depth, make = "" }) {
      const { scene, selectedIds } = get();
      const view = moduleView();
      const name = typedName.trim();
      // Blank folders are dropped, not refused: “ Video ” and an empty entry give just “Video”.
      // The call fails only if nothing is left.
      const category = typedCategory.map((folder) => folder.trim()).filter(Boolean);
      // A depth of 0 is allowed. NaN fails the comparison, while Infinity passes it and needs the
      // second check.
      if (!view || !name || category.length === 0 || !(depth >= 0 && Number.isFinite(depth))) {
        return false;
      }
      // In the order of the drawing: what lies on top of other markup stays there.
      const selected = scene.components.filter(({ id }) => selectedIds.includes(id));
      const isMarkup = ({ annotation }: SceneComponent) =>
        annotation !== undefined && annotationShownInView(annotation, view);
      // Fewer matches than ids means that something selected is not a component of this scene.
      // That, or one component that is not markup, stops the whole call.
      if (selected.length < selectedIds.length || !selected.every(isMarkup)) return false;
      // Markup such as a dimension line may be selected too, but it does not become a piece and
      // stays in the scene.
      const markup = selected.filter((component) => isModulePart(component, view));
      const drawn = moduleFromAnnotations(markup, view);
      if (!drawn) return refuse(noPieces);

      // The position along the wall comes from the outline of the drawing. The distance from the
      // wall is half the depth, so depth 5 gives y 2.5.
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
      // Comes before the commit: if the library does not take the part, the markup stays as it was
      // and no component refers to a missing part.
      if (!addUserElevationPart(part)) return false;

      // Holds its own copy of the drawing settings, sizes and names, so it can still be shown and
      // edited where the library does not have the part.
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
      // Removes the markup and adds the module in one commit, so one undo brings the markup back.
      // The pieces carry the ids of the markup they were made from.
      commitScene(set, get, "front", (next) => {
        for (const { id } of drawn.pieces) deleteComponentCascade(next, id);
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
      // Takes the solved position, not the stored one: a module that hangs on a shelf stores just
      // an offset, and its pieces would be laid out in the wrong place.
      const center = centerIn(scene, module);
      // Pieces are stored relative to the centre of the component. Each becomes markup around that
      // centre, under a new id, so opening the same module twice never reuses ids.
      const pieces = piecesAsSeen(module.modulePieces ?? [], module, view).map((piece) =>
        modulePieceComponent(piece, center, { view, id: makeId("ann") }),
      );
      const pieceIds = pieces.map(({ id }) => id);
      commitScene(set, get, "front", (next) => {
        // Looks the module up again in the scene being committed; the one found above belongs to
        // the current state and may not be written to.
        const edited = findComponent(next, componentId);
        if (!edited) return false;
        edited.moduleEditing = true;
        edited.moduleEditingPieceIds = pieceIds;
        // Filled in only if missing, so opening a module in another view does not change the view
        // its drawing was made for.
        edited.moduleView ??= pictureView(view, edited.sideways);
        next.components.push(...pieces);
      });
      get().selectMany(pieceIds);
      set({ userMessage: "Editing module. Other drawing is frozen." });
      return true;
    },

    finishModuleEdit(mode) {
      // Looks for the flag instead of taking an id, which works because enterModuleEdit refuses to
      // open a second module.
      const { scene } = get();
      // The wall may have its section in front by now, or a plan.
      const module = scene.components.find((component) => component.moduleEditing);
      const view = module && viewOfModule(module);
      if (!view || !module.moduleView) return false;
      const pieceIds = new Set(module.moduleEditingPieceIds);
      // Goes through the scene, not the id list, so pieces deleted meanwhile drop out and the
      // drawing order is kept. Dimensions are filtered out even if they are listed.
      const markup = scene.components.filter(
        (component) => pieceIds.has(component.id) && isModulePart(component, view),
      );
      const drawn = moduleFromAnnotations(markup, view);
      // With every piece deleted the edit is not ended. The module stays open, and the user can
      // draw something or undo.
      if (!drawn) return refuse(noPieces);
      const known = componentLibraryPart(scene, module, libraryState());
      if (mode === "update" && !known) {
        return refuse("There is no module to update. Create a new one.");
      }
      // The library has no undo: what is drawn otherwise there may be another thing.
      const isOther = mode === "update" && known !== undefined && isDrawnOtherwise(module, known);

      const { x, y, z } = centerIn(scene, module);
      const drawing = {
        moduleView: module.moduleView,
        modulePieces: piecesAsSeen(drawn.pieces, module, view),
      };
      // The size has to be set before the part is described, because the part takes its width,
      // depth and height from the module.
      const redrawn = { ...module, size: sizeWithDrawing(module, drawn.bounds) };
      const part = { ...partToSave(redrawn, known, mode), ...drawing };
      // With another drawing in the library nothing is saved there, yet the component in the scene
      // is still redrawn below.
      if (!isOther && !saveModulePart(part, mode)) return false;

      // How far the middle of the drawing has moved from the component's centre. For a centre at x
      // 100 and a remaining piece from 80 to 100 it is 90 - 100 = -10. An elevation runs along x,
      // a section along y.
      const shift = drawn.middle.u - (view === "elevation" ? x : y);
      const redrawing = {
        ...drawing,
        partId: part.id,
        shift: {
          u: isSeenMirrored(view, module.sideways) ? -shift : shift,
          v: drawn.middle.v - z,
        },
      };
      // The component may have several entries, one per drawing. The edit belongs to the one on
      // the active wall, and redrawComponent gets the room along with it to bring the others in
      // line.
      commitScene(set, get, "front", (next) => {
        const room = new RoomRecords(next);
        const edited = room
          .entriesOf(module.id)
          .find(({ drawing: { id } }) => id === next.activeWallElevationId);
        if (!edited) return false;
        // Both fields are deleted, not set to false or empty, so a closed module has no trace of
        // the edit.
        delete edited.item.moduleEditing;
        delete edited.item.moduleEditingPieceIds;
        redrawComponent(room, edited, redrawing);
        // Goes by the pieces that went into the drawing, so dimensions and parts added during the
        // edit remain.
        for (const { id } of drawn.pieces) deleteComponentCascade(next, id);
      });
      get().select(module.id);
      const verb = mode === "update" ? "Updated" : "Created";
      const note = isOther
        ? ` Your library has another “${known.name}”, which stays as it is.`
        : "";
      set({ userMessage: `${verb} “${part.name}”.${note}` });
      return true;
    },

    setDrawingModuleRole(componentId, role) {
      get().setDrawingModuleRoles([componentId], role);
    },

    setDrawingModuleRoles(componentIds, role) {
      // An unknown role is ignored without a message, before library or scene are touched.
      if (!deviceRoles.has(role)) return;
      const modules = modulesAmong(get().scene, componentIds);
      const library = libraryState();
      // A set, so that several copies of one part update it once. Parts that are missing from the
      // library or drawn otherwise are left out, and their modules get the role in the scene
      // alone.
      const partIds = new Set(
        modules.flatMap((module) => {
          const part = ownLibraryPart(module, library);
          return part && !isDrawnOtherwise(module, part) ? part.id : [];
        }),
      );
      for (const id of partIds) updateUserElevationPart(id, { role });
      const ids = new Set(modules.map(({ id }) => id));
      commitScene(set, get, "front", (scene) => {
        if (modules.length === 0) return false;
        setModuleRoles(scene, { ids, partIds, role }, library);
      });
    },
  };
}

const noPieces = "The module needs at least one piece.";

/** From the drawing of a component to what a view shows of it, and back */
function piecesAsSeen(
  pieces: AnnotationModulePiece[],
  { sideways }: SceneComponent,
  view: ModuleView,
): AnnotationModulePiece[] {
  // The same call serves both directions, which relies on mirroredPiece undoing itself when
  // applied twice.
  return isSeenMirrored(view, sideways) ? pieces.map(mirroredPiece) : pieces;
}

/** Where a component is drawn; it may hang on another. */
function centerIn({ components }: Scene, { id }: SceneComponent): Vec3 {
  // Falls back to the origin if the solver has no box for the component.
  return resolvePlacements({ components }).boxes.get(id)?.center ?? origin;
}

function modulesAmong(scene: Scene, ids: readonly Id[]): SceneComponent[] {
  // Ids without a component and components that are not drawn modules are dropped silently.
  return ids.flatMap((id) => findComponent(scene, id) ?? []).filter(isAnnotationModule);
}

/** What the library says of a module beside its drawing */
function partOfModule(
  module: SceneComponent,
  existing: LibraryPartItem | undefined,
): Omit<LibraryPartItem, "id"> {
  // The first name that is not empty wins: the label, then the model, then the library's name. A
  // label of spaces counts as empty.
  const name = module.label?.trim() || module.model || existing?.name || "Module";
  // For the make the library comes first, for the role the component does, so a role set in the
  // scene is not overwritten by an older one from the library.
  const make = existing?.make ?? module.make;
  const role = normalizeRole(module.role) ?? normalizeRole(existing?.role);
  return {
    name,
    kind: "generic",
    category: existing?.category ?? ["Custom"],
    ...(make && { make }),
    model: name,
    widthIn: module.size.w,
    depthIn: module.size.d,
    heightIn: module.size.h,
    ...(role && { role }),
  };
}

/** An update keeps the name of its item. New ones never read like another one. */
function partToSave(
  module: SceneComponent,
  existing: LibraryPartItem | undefined,
  mode: SaveMode,
): LibraryPartItem {
  const described = partOfModule(module, existing);
  if (mode === "update") {
    // Keeps id and name of the existing item even if the component has another label. The defaults
    // apply only without an item, a case that finishModuleEdit refuses for updates.
    const { id = makeId("mod"), name = described.name } = existing ?? {};
    return { ...described, name, model: name, id };
  }
  const names = new Set(ownItems("elevation-parts", libraryState()).map((item) => item.name));
  // If “Codec” is taken, the new item becomes “Codec 2”. Only the part gets that name; the label
  // of the component is not changed here.
  const name = firstFreeName(described.name, (taken) => names.has(taken));
  return { ...described, name, model: name, id: makeId("mod") };
}

function saveModulePart(part: LibraryPartItem, mode: SaveMode): boolean {
  if (mode === "create") return addUserElevationPart(part);
  // The id selects the item to update and is therefore taken out of the changes.
  const { id, ...changes } = part;
  if (!updateUserElevationPart(id, changes)) return false;
  // Read from the library after the update, because the saved part itself does not carry the link
  // to its schematic product. If there is one, its depth follows that of the part.
  const productId = userElevationPart(id, libraryState())?.schematicId;
  if (productId) updateUserSchematicProduct(productId, { depthIn: part.depthIn });
  return true;
}
