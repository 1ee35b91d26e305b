import { useMemo } from "react";
import {
  boundaryPageExtent,
  boundaryPageSizeOf,
} from "../../../foundations/model/paper/paperSizes";
import type {
  Id,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SchematicStandards,
  SheetAnnotation,
} from "../../../foundations/model/scene";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import { useEditor } from "../../../store/editorStore";
import { deviceRefIds } from "../../model/devices/deviceLabels";
import type { DrawingContext } from "../../model/devices/deviceLookups";
import { takenPortsOf } from "../../model/drawing/deviceLook";
import { type DrawnWires, drawnWires } from "../../model/drawing/drawnWires";
import { networkSubset } from "../../model/drawing/networkSubset";
import { layoutWires } from "../../model/drawing/wireLayout";
import {
  type PageGeometry,
  pageGeometry,
  withMovedDevices,
} from "../../model/geometry/pageGeometry";
import { layoutContextAt } from "../../model/pages/pagesAround";
import {
  newSchematicPage,
  resolveSchematicPage,
  splitSchematicDrawOrder,
} from "../../model/pages/schematicPages";
import type { DeviceMoves } from "../../model/wires/movedWires";

/** What gestures under way have changed, before it is an edit. Keep each part until it changes. */
interface LiveEdits {
  moved?: MovedItems | null;
  /** Wires as they are at the moment: with a dragged route, flag, turn or free end. */
  links?: ReadonlyMap<Id, SchematicLink> | null;
  /** Devices that show all their jacks for now, although they hide unused ones. */
  revealedDeviceIds?: ReadonlySet<Id> | "all";
  /** While wires are drawn or moved: the device under the pointer, or null. */
  aimedDeviceId?: Id | null;
}

/** Devices and markup. */
export interface MovedItems {
  ids: ReadonlySet<Id>;
  dx: number;
  dy: number;
}

/**
 * Everything that the pane draws of its page, and asks when something is pressed. During a drag each
 * part stays the same record until it changes: blocks, wires and flags tell at a glance whether they
 * must be drawn again.
 */
export interface PageDrawing {
  /** The page as it is stored, also with what the filter of wire types hides. */
  page: SchematicDocument;
  project: DrawingContext;
  /** Without `LiveEdits`: what gestures start from. */
  shown: ShownItems;
  geometry: PageGeometry;
  /** The page before anything moves: what stays is drawn from it, and not again with every step. */
  atRest: PageGeometry;
  wires: DrawnWires;
  standards: SchematicStandards;
  /** Jacks that are wired on another drawing of their device, by device. */
  takenPorts: ReadonlyMap<Id, ReadonlySet<Id>>;
  layers: {
    underWires: readonly LayerItems[];
    overWires: readonly LayerItems[];
    /** What a gesture moves, and a device that unfolds: it lies over all others. */
    lifted: readonly LayerItems[];
  };
  boundary: { width: number; height: number };
  /** What a gesture moves. Devices have their new places already, markup does not. */
  moved: MovedItems | null;
  /** Its hidden jacks show for now, over the devices below it. */
  unfoldedId: Id | null;
}

interface ShownItems {
  devices: readonly SchematicDevice[];
  links: readonly SchematicLink[];
}

/** A device, or markup that lies between two devices. */
export type LayerItems =
  { kind: "device"; id: Id } | { kind: "markup"; id: Id; annotations: readonly SheetAnnotation[] };

const emptyPage = newSchematicPage();

export function usePageDrawing(pageId: Id | null, live: LiveEdits): PageDrawing {
  const page = useEditor(({ scene }) => resolveSchematicPage(scene, pageId)) ?? emptyPage;
  const project = useEditor(
    useStableSelector(({ scene }) => layoutContextAt(scene, resolveSchematicPage(scene, pageId))),
  );
  const { standards } = project;
  const filter = useEditor((state) => state.schematicClassFilter);
  const snap = useEditor((state) => state.schematicSnap);
  const { devices, links, boundaryPageSize, cableLabelPlacement = "center" } = page;

  const shown = useMemo(() => networkSubset({ devices, links }, filter), [devices, links, filter]);
  // Hidden devices count too, and a drag changes no id: the labels stay as they are.
  const refIds = useMemo(() => deviceRefIds(devices, project.allDevices), [devices, project]);
  const takenPorts = useMemo(() => takenPortsOf(shown.devices, project), [shown, project]);
  const { moved = null, links: liveLinks, revealedDeviceIds } = live;
  // Most of the geometry hangs on no place: a drag starts from what is known of the page at rest.
  const atRest = useMemo(
    () =>
      pageGeometry({
        id: page.id,
        devices: shown.devices,
        links: liveLinks ? shown.links.map((link) => liveLinks.get(link.id) ?? link) : shown.links,
        boundaryPageSize,
        ...project,
        refIds,
        revealedDeviceIds,
      }),
    [page.id, shown, liveLinks, boundaryPageSize, project, refIds, revealedDeviceIds],
  );
  // Markup that is moved leaves all wires as they are.
  const movedBlocks = moved && devices.some(({ id }) => moved.ids.has(id)) ? moved : null;
  const geometry = useMemo(
    () => (movedBlocks ? withMovedDevices(atRest, deviceMoves(movedBlocks)) : atRest),
    [atRest, movedBlocks],
  );
  const wires = useMemo(() => {
    const routed = layoutWires(geometry, { snap, labelPlacement: cableLabelPlacement });
    return drawnWires(geometry, routed, cableLabelPlacement);
  }, [geometry, snap, cableLabelPlacement]);
  const { layers, unfoldedId } = usePageLayers(page, live);
  const boundarySize = boundaryPageSizeOf(page);
  const boundary = useMemo(() => boundaryPageExtent(boundarySize), [boundarySize]);
  // No step of a drag changes any of these.
  const steady = useMemo(
    () => ({ page, project, shown, standards, takenPorts, layers, boundary }),
    [page, project, shown, standards, takenPorts, layers, boundary],
  );
  return useMemo(
    () => ({ ...steady, geometry, atRest, wires, moved, unfoldedId }),
    [steady, geometry, atRest, wires, moved, unfoldedId],
  );
}

function deviceMoves({ ids, dx, dy }: MovedItems): DeviceMoves {
  return new Map([...ids].map((id) => [id, { dx, dy }]));
}

// ── Layers ───────────────────────────────────────────────────────────────────

function usePageLayers(
  page: SchematicDocument,
  { moved, aimedDeviceId }: LiveEdits,
): Pick<PageDrawing, "layers" | "unfoldedId"> {
  const folded = page.devices.filter(hidesPorts);
  const isFanned = aimedDeviceId !== undefined && folded.length > 0;
  const unfoldedId = folded.find(({ id }) => id === aimedDeviceId)?.id ?? null;
  const order = useMemo(() => pageLayers(page, isFanned), [page, isFanned]);
  const movedIds = moved?.ids;
  const layers = useMemo(
    () => withLiftedItems(order, (id) => id === unfoldedId || movedIds?.has(id) === true),
    [order, movedIds, unfoldedId],
  );
  return { layers, unfoldedId };
}

function hidesPorts({ hideUnusedPorts }: SchematicDevice): boolean {
  return hideUnusedPorts === true;
}

type PageOrder = Pick<PageDrawing["layers"], "underWires" | "overWires">;

function withLiftedItems(
  { underWires, overWires }: PageOrder,
  isLifted: (id: Id) => boolean,
): PageDrawing["layers"] {
  const stays = (id: Id) => !isLifted(id);
  return {
    underWires: itemsWhere(underWires, stays),
    overWires: itemsWhere(overWires, stays),
    lifted: itemsWhere([...underWires, ...overWires], isLifted),
  };
}

function itemsWhere(layers: readonly LayerItems[], isHere: (id: Id) => boolean): LayerItems[] {
  return layers.flatMap((layer) => {
    if (layer.kind === "device") return isHere(layer.id) ? layer : [];
    return { ...layer, annotations: layer.annotations.filter(({ id }) => isHere(id)) };
  });
}

/** Markup items that follow each other are one layer. */
function pageLayers(page: SchematicDocument, isFanned: boolean): PageOrder {
  const { underWires, overWires } = splitSchematicDrawOrder(page);
  const markup = new Map(page.annotations?.map((item) => [item.id, item]));
  const layersOf = (ids: readonly Id[]) => {
    const layers: LayerItems[] = [];
    for (const id of ids) {
      const item = markup.get(id);
      const last = layers.at(-1);
      if (!item) layers.push({ kind: "device", id });
      else if (last?.kind === "markup") last.annotations = [...last.annotations, item];
      else layers.push({ kind: "markup", id, annotations: [item] });
    }
    return layers;
  };
  return {
    underWires: layersOf(underWires),
    overWires: layersOf(isFanned ? fannedOrder(overWires, page.devices) : overWires),
  };
}

/**
 * Devices that show their hidden jacks reach over those below. Drawn from the top of the page to
 * its foot, they lie like cards in a hand: the head of each stays in sight. Markup keeps its place.
 */
function fannedOrder(order: readonly Id[], devices: readonly SchematicDevice[]): Id[] {
  const ids = new Set(devices.map(({ id }) => id));
  const fanned = devices.toSorted((a, b) => a.position.y - b.position.y).values();
  return order.map((id) => (ids.has(id) ? (fanned.next().value?.id ?? id) : id));
}
