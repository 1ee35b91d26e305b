import {
  type AlignCommand,
  type AlignItem,
  type AlignMove,
  alignSelection,
} from "../../../foundations/model/geometry/alignment";
import { type Box, boxAround } from "../../../foundations/model/geometry/boxes";
import { alignedLeader } from "../../../foundations/model/markup/drawnPaths";
import { schematicMarkup } from "../../../foundations/model/markup/markupSurfaces";
import type { Id, Scene, SchematicContent } from "../../../foundations/model/scene";
import { type DrawingContext, schematicLayoutContext } from "../devices/deviceLookups";
import { ensureSchematicPages, resolveSchematicPage } from "../pages/schematicPages";
import { moveWiresWithDevices } from "../wires/movedWires";
import { type DeviceLayoutBox, pageGeometry } from "./pageGeometry";
import { snapValue } from "./schematicGrid";

/** Aligns devices and markup of a schematic page by their drawn boxes. */

interface AlignSchematic {
  command: AlignCommand;
  /** In the order of selection. */
  selectedIds: readonly Id[];
  /** The item that the others are aligned to; the last selected one without it. */
  referenceId?: Id | null;
}

function schematicAlignMoves(
  page: Pick<SchematicContent, "devices" | "links" | "annotations">,
  { command, selectedIds, referenceId }: AlignSchematic,
  project?: DrawingContext,
): AlignMove[] {
  const { blocks } = pageGeometry({ ...page, ...project });
  const boxes: AlignItem[] = [...blocks.values()].map((block) => ({
    id: block.device.id,
    groupId: block.device.groupId,
    ...alignedBox(block, command),
  }));
  for (const { id, groupId, x, y, w, h } of page.annotations) {
    boxes.push({ id, groupId, x, y, w, h });
  }
  const idsOnPage = new Set(boxes.map(({ id }) => id));
  const selected = selectedIds.filter((id) => idsOnPage.has(id));
  const keyId = referenceId && idsOnPage.has(referenceId) ? referenceId : selected.at(-1);
  return alignSelection(boxes, selected, { command, yDirection: "down", keyId });
}

/** Packed devices stand edge to edge: none may cover the label of the next one. */
function alignedBox({ x, y, w, h, label }: DeviceLayoutBox, command: AlignCommand): Box {
  const block = { x, y, w, h };
  const whole = boxAround(label ? [block, label] : [block]);
  if (command === "packTop" || command === "packBottom") return { x, y: whole.y, w, h: whole.h };
  if (command === "packLeft" || command === "packRight") return { x: whole.x, y, w: whole.w, h };
  return block;
}

/**
 * Devices stand on the grid, also where two middles are half a step apart. Markup that is grouped with
 * a device goes as far as this.
 */
function moveOnGrid({ devices, annotations }: SchematicContent, move: AlignMove): AlignMove {
  const item = [...devices, ...annotations].find(({ id }) => id === move.id);
  const device = devices.find(
    ({ id, groupId }) => id === move.id || (groupId !== undefined && groupId === item?.groupId),
  );
  if (!device) return move;
  const travel = (from: number, by: number) => (by === 0 ? 0 : snapValue(from + by) - from);
  const { x, y } = device.position;
  return { ...move, dx: travel(x, move.dx), dy: travel(y, move.dy) };
}

/** Changes the page in the scene; false when nothing moved. */
export function alignSchematicPage(
  scene: Scene,
  pageId: Id | null | undefined,
  request: AlignSchematic,
): boolean {
  ensureSchematicPages(scene);
  const page = resolveSchematicPage(scene, pageId);
  if (!page) return false;
  const moves = new Map(
    schematicAlignMoves(page, request, schematicLayoutContext(scene))
      .map((move) => moveOnGrid(page, move))
      .filter(({ dx, dy }) => dx !== 0 || dy !== 0)
      .map((move) => [move.id, move]),
  );
  if (moves.size === 0) return false;

  for (const device of page.devices) {
    const move = moves.get(device.id);
    if (!move) continue;
    device.position = { x: device.position.x + move.dx, y: device.position.y + move.dy };
  }
  for (const annotation of page.annotations) {
    const move = moves.get(annotation.id);
    if (!move) continue;
    const { x, y } = annotation;
    const leader = alignedLeader(annotation, move, schematicMarkup.onPlan);
    Object.assign(annotation, leader, { x: x + move.dx, y: y + move.dy });
  }
  moveWiresWithDevices(scene, moves);
  return true;
}
