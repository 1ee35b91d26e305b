/*
 * Builds the store actions that add, copy, move, edit and remove devices on the schematic pages.
 * New devices go through `placeDevice`, which commits one scene change and then selects the
 * result. Edits hand a function to `commitScene` or `commitIfRacksHaveRoom`, which changes the
 * scene it is given and tells by false that nothing changed; `moveSchematicDevices` prepares a
 * whole new scene instead. Properties are written to the real device that `resolveMasterDevice`
 * finds, and its copies follow.
 */
import { makeId } from "../../foundations/model/editing/ids";
import { currentSchematicPages } from "../../foundations/model/editing/schematicRecords";
import { isInsideBox } from "../../foundations/model/geometry/boxes";
import type {
  Id,
  Point,
  Scene,
  SchematicDevice,
  SchematicDocument,
} from "../../foundations/model/scene";
import { shownPart } from "../../foundations/services/pasteTargets";
import { productInstancePorts } from "../../library/model/deviceProducts";
import { getProduct } from "../../library/model/productLookup";
import { blankProductId, productHasFormats } from "../../library/model/products";
import { takeProduct } from "../../library/model/projectProducts";
import { deviceRackFieldsFromProduct } from "../../library/model/rackSizes";
import { libraryState } from "../../library/services/libraryState";
import {
  commitIfRacksHaveRoom,
  commitPreparedScene,
  commitScene,
  type SetState,
} from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { linksToPart } from "../../store/model/equalEquipment";
import { renamePlate } from "../../store/model/plateEdits";
import { isDeviceCopy, masterDeviceId, newDeviceCopy } from "../model/devices/deviceCopies";
import { type DevicePatch, editDevices, hasOneName } from "../model/devices/deviceEdits";
import {
  isCountedRefId,
  keepRefIdOfCopied,
  withoutPlaceNumber,
} from "../model/devices/deviceLabels";
import {
  documentOfDevice,
  resolveMasterDevice,
  schematicLayoutContext,
  syncCopiesOfDevice,
} from "../model/devices/deviceLookups";
import { removeSchematicDeviceInstances } from "../model/devices/pageDeviceEdits";
import { makingWay } from "../model/geometry/deviceStacking";
import { freeDevicePlace } from "../model/geometry/freePlaces";
import { pageGeometry } from "../model/geometry/pageGeometry";
import { isPlateDevice } from "../model/geometry/plateBlock";
import { gridSnap } from "../model/geometry/schematicGrid";
import {
  editedSchematicPage,
  patchSchematicPage,
  withSchematicPage,
} from "../model/pages/schematicPages";
import { editSelection, type SchematicSelectionEdit } from "../model/pages/selectionEdits";
import {
  type DeviceMoves,
  moveWiresWithDevices,
  wiresOfMovedDevices,
} from "../model/wires/movedWires";

export interface DeviceActions {
  /**
   * New devices stand on the grid, at the given place or the next free one, and are selected. Null
   * when there is none, with the reason in `userMessage`.
   */
  addSchematicDevice(productId: Id, position?: Point): Id | null;
  /** A device that is in no library: the user gives it its name and jacks. */
  addBlankSchematicDevice(): Id;
  /** Draws a device once more, on the active page. */
  addSchematicDeviceImpersonation(deviceId: Id, position?: Point): Id | null;

  /** Selects a new device; the view follows where it stands out of sight. */
  followSchematicDevice(deviceId: Id): void;

  /** Moves devices on the grid, and markup exactly as far. */
  moveSchematicDevices(ids: readonly Id[], dx: number, dy: number): void;
  /**
   * Unlike `moveSchematicDevices`, this takes the place as given, without snapping it to the grid.
   * A device that isn't on the edited page is left alone.
   */
  moveSchematicDevice(deviceId: Id, position: Point): void;
  /** Takes away one drawing of the device, with its wires. */
  removeSchematicDevice(deviceId: Id): void;

  /** Properties may be given through any drawing of a device: all of them follow. */
  updateSchematicDevice(deviceId: Id, patch: DevicePatch): void;
  /** A reference id of its own stays; one such as "SPK-3" is counted anew, for the new role. */
  setSchematicDeviceRole(deviceId: Id, role: string): void;
  editSchematicSelection(edit: SchematicSelectionEdit): void;
}

export function createDeviceActions(set: SetState, get: () => EditorStore): DeviceActions {
  function refuse(userMessage: string): null {
    set({ userMessage });
    return null;
  }

  /** Without a place that was asked for, the device takes the next free one, as near as it can. */
  function placeDevice(
    { asked, near }: { asked?: Point; near?: Point },
    make: (scene: Scene, position: Point) => SchematicDevice,
  ): Id {
    // Everything happens inside one commit, so the device, a product taken into the project and
    // the reference id go together on undo. `make` has to put the position it is given into the
    // device it returns.
    const id = commitScene(set, get, "front", (scene) => {
      const page = editedSchematicPage(scene);
      // An asked place wins, then one near the original, then the next in the row, each snapped to
      // the grid. The search for a free place follows only when none was asked for, so an asked
      // place may cover another device.
      const device = make(scene, gridSnap(asked ?? near ?? nextPlace(page.devices.length)));
      const view = shownPart({ plane: "schematic", pageId: page.id });
      if (!asked) device.position = freeDevicePlace(scene, page, device, view);
      page.devices.push(device);
      // The device has to be on the page by now, since the reference id is looked after through
      // the scene, by the id of the master.
      keepRefIdOfCopied(scene, masterDeviceId(device));
      return device.id;
    });
    // `followSchematicDevice` looks the device up in the committed scene, so it can't run any
    // earlier. With an asked place the view is left as it is.
    if (asked) get().selectSchematic(id);
    else get().followSchematicDevice(id);
    return id;
  }

  return {
    addSchematicDevice(productId, position) {
      const product = getProduct(productId, get().scene.productOverrides, libraryState());
      if (!product) return refuse(`Unknown product “${productId}”.`);
      if (!productHasFormats(product)) return refuse(`${product.displayName} has no connectors.`);
      const id = makeId("sch");
      return placeDevice({ asked: position }, (scene, place) => {
        // Taken within the commit, so that an undo takes the product back too. From here on
        // `taken` counts: the device refers to its id, not to the one that was asked for.
        const taken = takeProduct(scene, product, libraryState());
        const device: SchematicDevice = {
          id,
          productId: taken.id,
          role: taken.role,
          label: taken.displayName,
          position: place,
          ports: productInstancePorts(taken, id),
          ...deviceRackFieldsFromProduct(taken),
        };
        return { ...device, ...linksToPart(scene, device, libraryState()) };
      });
    },

    addBlankSchematicDevice() {
      return placeDevice({}, (_scene, position) => ({
        id: makeId("sch"),
        productId: blankProductId,
        role: "source",
        label: "",
        manufacturer: "",
        partNumber: "",
        position,
        ports: [],
        rackMountable: false,
      }));
    },

    addSchematicDeviceImpersonation(deviceId, position) {
      const { scene } = get();
      // For a copy this gives its original, so the new drawing names the real device. A missing
      // device is refused, and so is one that still turns out to be a copy.
      const master = resolveMasterDevice(scene, deviceId);
      if (!master || isDeviceCopy(master)) return refuse("Cannot create a view of that device.");
      // The original's place means something only on the page it stands on; on another page the
      // new drawing starts from `nextPlace`.
      const isOnPage = scene.schematic?.devices.some(({ id }) => id === master.id);
      const near = isOnPage ? master.position : undefined;
      return placeDevice({ asked: position, near }, (_scene, place) =>
        newDeviceCopy(master, makeId("sch"), place),
      );
    },

    followSchematicDevice(deviceId) {
      const { scene } = get();
      const page = documentOfDevice(scene, deviceId);
      const view = page && shownPart({ plane: "schematic", pageId: page.id });
      const block =
        page && pageGeometry({ ...page, ...schematicLayoutContext(scene) }).blocks.get(deviceId);
      // When the page, the visible part or the block can't be found, the device is just selected
      // and the view stays.
      if (view && block && !isInsideBox(block, view)) get().revealSchematicDevice(deviceId);
      else get().selectSchematic(deviceId);
    },

    moveSchematicDevices(ids, dx, dy) {
      const { scene } = get();
      const moved = scene.schematic && movedItems(scene.schematic, new Set(ids), { dx, dy });
      if (!scene.schematic || !moved) return;
      // The moved lists go in first, then the wires on the pages are shifted by `moved.moves`, the
      // distances after snapping. Ids from other pages have no effect, as only the active page is
      // searched.
      const page = patchSchematicPage(scene.schematic, moved.lists);
      const next = withWiresOfMovedDevices(withSchematicPage(scene, page), moved.moves);
      commitPreparedScene(set, get, next);
    },

    moveSchematicDevice(deviceId, position) {
      commitScene(set, get, "front", (scene) => {
        const device = editedSchematicPage(scene).devices.find(({ id }) => id === deviceId);
        if (!device) return false;
        // The distance must be taken before `position` is overwritten, because the wires are moved
        // by it.
        const dx = position.x - device.position.x;
        const dy = position.y - device.position.y;
        if (dx === 0 && dy === 0) return false;
        device.position = { x: position.x, y: position.y };
        moveWiresWithDevices(scene, new Map([[deviceId, { dx, dy }]]));
      });
    },

    removeSchematicDevice(deviceId) {
      if (!resolveMasterDevice(get().scene, deviceId)) return;
      commitScene(set, get, "front", (scene) => removeSchematicDeviceInstances(scene, deviceId));
    },

    updateSchematicDevice(deviceId, patch) {
      const device = resolveMasterDevice(get().scene, deviceId);
      // The name of a plate belongs to no version.
      const scope =
        device && isPlateDevice(device) && patch.label !== undefined ? "project" : "front";
      // An edit can change the size of a panel that hangs in a rack, so it is committed only if
      // the rack has room for the result.
      commitIfRacksHaveRoom(set, get, scope, (scene) => {
        const master = resolveMasterDevice(scene, deviceId);
        if (!master?.wallplateId) {
          return editDevices(scene, [deviceId], () => patch);
        }
        // The device of a plate is called as the plate is.
        const { label, ...others } = patch;
        const name = withoutPlaceNumber(label?.trim() ?? "", master);
        // It keeps its name when the field was emptied.
        const isRenamed = name !== "" && renamePlate(scene, master.wallplateId, name);
        // The rename has to be done before this line: inside the `||` it would be skipped as soon
        // as another field had changed. `others` carries no label, so the name comes through the
        // plate alone.
        return editDevices(scene, [deviceId], () => others) || isRenamed;
      });
    },

    setSchematicDeviceRole(deviceId, role) {
      commitScene(set, get, "front", (scene) => {
        const master = resolveMasterDevice(scene, deviceId);
        if (!master || isPlateDevice(master) || master.role === role) return false;
        makingWay(scene, [master.id], () => {
          // This must be read before the role is replaced, since it compares the reference id with
          // the old role. A counted id is deleted, so that a new one can be given below; one that
          // isn't counted stays.
          const isCounted = isCountedRefId(master.refId ?? "", master.role);
          if (isCounted && !hasOneName(master)) delete master.refId;
          master.role = role;
          delete master.deviceType;
          keepRefIdOfCopied(scene, master.id);
          // Copies are synced last, or they would miss the new role and reference id.
          syncCopiesOfDevice(scene, master.id);
        });
      });
    },

    editSchematicSelection(edit) {
      const { schematicSnap: snap, schematicClassFilter: formats } = get();
      commitIfRacksHaveRoom(set, get, "front", (scene) =>
        editSelection(scene, edit, { snap, formats }),
      );
    },
  };
}

/** Three in a row, rows going down. */
function nextPlace(count: number): Point {
  // With 4 devices this is column 1, row 1, so (220, 150), which the grid turns into (217, 147).
  // The count knows nothing of gaps: after a removal the place may be taken, and `freeDevicePlace`
  // has to find another.
  return { x: 40 + (count % 3) * 180, y: 40 + Math.floor(count / 3) * 110 };
}

type PageItems = Pick<SchematicDocument, "devices" | "annotations">;

/** The lists of a page with copies of what moves; null when nothing does. */
function movedItems(
  { devices, annotations }: PageItems,
  ids: ReadonlySet<Id>,
  { dx, dy }: { dx: number; dy: number },
): { lists: PageItems; moves: DeviceMoves } | null {
  if (dx === 0 && dy === 0) return null;
  const moves = new Map<Id, { dx: number; dy: number }>();
  const movedDevices = devices.map((device) => {
    if (!ids.has(device.id)) return device;
    const { x, y } = device.position;
    // The sum is snapped, so a small move can end where it began: from 0 by 3 is 0 again. Such a
    // device keeps its object and stays out of `moves`, so its wires don't move either.
    const position = gridSnap({ x: x + dx, y: y + dy });
    if (position.x === x && position.y === y) return device;
    // The distance really covered, not the one asked for: from 0 by 9 the device gets to 7, and
    // its wires must go by 7 to stay attached.
    moves.set(device.id, { dx: position.x - x, dy: position.y - y });
    return { ...device, position };
  });
  // Markup isn't snapped, so it can move when no device does. With neither, null keeps an empty
  // step out of the history.
  const movesMarkup = annotations.some(({ id }) => ids.has(id));
  if (moves.size === 0 && !movesMarkup) return null;

  const movedMarkup = annotations.map((item) =>
    ids.has(item.id) ? { ...item, x: item.x + dx, y: item.y + dy } : item,
  );
  return { lists: { devices: movedDevices, annotations: movedMarkup }, moves };
}

/** On all pages: a wire to another page stands there too. */
function withWiresOfMovedDevices(scene: Scene, moves: DeviceMoves): Scene {
  return currentSchematicPages(scene).reduce((next, page) => {
    const links = wiresOfMovedDevices(page.links, moves);
    // The same array means that no wire on this page moved, and the page is then left as the
    // object it was.
    if (links === page.links) return next;
    return withSchematicPage(next, patchSchematicPage(page, { links }));
  }, scene);
}
