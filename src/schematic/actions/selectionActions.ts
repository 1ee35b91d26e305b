/*
 * Decides what is selected on the schematic page and keeps the different kinds of selection apart.
 * Choosing devices, markup, wires or a palette product ends in `selectItems`, which clears the
 * other kinds and lays the caller's own fields over that in a single store update. A port group
 * hangs on one selected device and stays open only while that device is the whole selection. The
 * scene is read to learn what an id stands for, but it isn't changed here.
 */
import { toggleInGroups } from "../../foundations/model/editing/itemGroups";
import type { Id } from "../../foundations/model/scene";
import type { PortGroupKey } from "../../signals/model/ports/portGroups";
import type { SetState } from "../../store/commit";
import type { EditorState } from "../../store/editorState";
import type { EditorStore } from "../../store/editorStore";
import { selectionReference, surfaceSelection } from "../../store/model/selection";
import { expandToGroups, surfaceItems } from "../../store/model/surfaceItems";

/** Devices and markup come with their whole group, unless one member was singled out. */
export interface SchematicSelectionActions {
  /** One device, markup item or wire; null for nothing. */
  selectSchematic(id: Id | null): void;
  /** Devices and markup. The first id is the one whose properties are shown. */
  selectSchematicDevices(ids: readonly Id[]): void;
  /**
   * Selected wires are let go, even when the toggle takes away the last device.
   */
  toggleSchematicDeviceSelect(id: Id): void;
  /**
   * The first id is the one shown; duplicates are dropped.
   */
  selectSchematicLinks(ids: readonly Id[]): void;
  toggleSchematicLinkSelect(id: Id): void;
  /** A port group of the one selected device. */
  selectSchematicPortGroup(key: PortGroupKey | null): void;
  /**
   * Ends the selection of devices, wires and plate parts, also when it is given null.
   */
  selectPaletteProduct(productId: Id | null): void;
  /** The wire types to show; null for all. Only a way of looking: no device moves for it. */
  setSchematicClassFilter(formatIds: readonly Id[] | null): void;
}

export function createSchematicSelectionActions(
  set: SetState,
  get: () => EditorStore,
): SchematicSelectionActions {
  /** Sets a selection of devices and markup; it ends all others. */
  function selectItems(ids: Id[], fields: Partial<EditorState>): void {
    // Read before the update. Selecting the same device again keeps its port group open; adding a
    // second device closes it.
    const { selectedSchematicPortGroup: group } = get();
    const staysOpen = group && ids.length === 1 && ids[0] === group.deviceId;
    // The caller's fields must come last, because they override the cleared ones, as with the
    // wires from `selectLinks`.
    set({
      selectedSchematicIds: ids,
      selectedSchematicLinkIds: [],
      selectedPaletteProductId: null,
      selectedSchematicPortGroup: staysOpen ? group : null,
      ...fields,
    });
  }

  function selectLinks(ids: Id[], shownId: Id | undefined): void {
    selectItems([], {
      selectedSchematicId: shownId ?? null,
      selectedSchematicLinkIds: ids,
      groupSoloId: null,
    });
  }

  return {
    selectSchematic(id) {
      if (id === null) {
        // `selectSchematicDevices` clears the palette product, so it is read first and put back
        // afterwards.
        const { selectedPaletteProductId } = get();
        get().selectSchematicDevices([]);
        set({ plateSelection: null, selectedPaletteProductId });
        return;
      }
      const { ids, soloId } = expandToGroups(get(), "schematic", [id]);
      // An item that brings its group along goes the other way, which expands the id again and
      // selects all members. Below this point the id stands alone.
      if (ids.length > 1) {
        get().selectSchematicDevices([id]);
        return;
      }
      const { schematic } = get().scene;
      const isDevice = schematic?.devices.some((device) => device.id === id);
      const isWire = schematic?.links.some((link) => link.id === id);
      // A markup item is neither device nor wire: both lists stay empty and only
      // `selectedSchematicId` holds it.
      selectItems(isDevice ? [id] : [], {
        selectedSchematicId: id,
        selectedSchematicLinkIds: isWire ? [id] : [],
        groupSoloId: soloId,
        selectionReferenceId: id,
      });
    },

    selectSchematicDevices(given) {
      const { ids, soloId } = expandToGroups(get(), "schematic", [...new Set(given)]);
      selectItems(ids, {
        selectedSchematicId: given[0] ?? null,
        groupSoloId: soloId,
        selectionReferenceId: selectionReference(ids, given.at(-1)),
      });
    },

    toggleSchematicDeviceSelect(id) {
      // Starts from `surfaceSelection`, since a lone markup item isn't in `selectedSchematicIds`.
      const items = surfaceItems(get().scene, "schematic");
      const selected = toggleInGroups(items, surfaceSelection(get(), "schematic"), id);
      selectItems(selected, {
        selectedSchematicId: selected.at(-1) ?? null,
        groupSoloId: null,
        selectionReferenceId: selectionReference(selected, id),
      });
    },

    selectSchematicLinks(ids) {
      selectLinks([...new Set(ids)], ids[0]);
    },

    toggleSchematicLinkSelect(id) {
      // A wire that is added goes to the end and is the one shown. With a and b selected, toggling
      // c shows c; toggling b instead leaves a.
      const { selectedSchematicLinkIds: before } = get();
      const others = before.filter((other) => other !== id);
      const selected = before.includes(id) ? others : [...others, id];
      selectLinks(selected, selected.at(-1));
    },

    selectSchematicPortGroup(key) {
      if (key === null) {
        set({ selectedSchematicPortGroup: null });
        return;
      }
      // With nothing, several items or a markup item selected there is no device to open, and the
      // call changes nothing.
      const [deviceId, ...others] = surfaceSelection(get(), "schematic");
      const isDevice = get().scene.schematic?.devices.some(({ id }) => id === deviceId);
      if (!deviceId || others.length > 0 || !isDevice) return;
      set({ selectedSchematicPortGroup: { deviceId, key } });
    },

    selectPaletteProduct(productId) {
      selectItems([], {
        selectedPaletteProductId: productId,
        selectedSchematicId: null,
        plateSelection: null,
      });
    },

    setSchematicClassFilter(formatIds) {
      // Copied, so that the caller's later changes to the list don't reach the store. An empty
      // list stays a list and isn't turned into null.
      set({ schematicClassFilter: formatIds && [...formatIds] });
    },
  };
}
