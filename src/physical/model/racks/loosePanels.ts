import type { Box } from "../../../foundations/model/geometry/boxes";
import type { Id, Scene, SceneComponent } from "../../../foundations/model/scene";
import { namesInNotice } from "../../../foundations/model/text/textRules";
import { rackSeriesOf, rackUnitInches } from "../../../library/model/parts/rackCatalogue";
import type { SceneBox } from "../solver/boxGeometry";
import { resolvePlacements } from "../solver/placements";
import { rackLabel } from "./projectRacks";
import { type RuSlot, rackOpening, rackRuSlots } from "./rackGeometry";
import { emptyPanelText, rackItemRailSpan } from "./rackItems";
import { canPlaceInRack, panelName } from "./rackOccupancy";
import { placeRackItem } from "./rackPlacement";
import {
  elevationRectOfBox,
  makeRackMount,
  nearestRuSlot,
  rackUnitsOf,
  railSlotForDrag,
  startSlotsFor,
} from "./rackPositions";

interface CaughtPanels {
  ids: Id[];
  /** Tells what the rack has no room for. */
  message: string | null;
}

/**
 * Racks begin their first unit 2 to 3.5 inches above their foot. Counted from the middle of that,
 * panels keep the number that they had in a rack of another series.
 */
const USUAL_FOOT = 2.75;
/** Nearer than the next unit */
const SAME_UNIT = 0.9 * rackUnitInches;

/**
 * A rack that comes to where panels hang loose, as after its forerunner was deleted, takes them in: the
 * lowest at its unit, and the others as far above it as they hang. What would fall between two zones of a
 * sectional rack goes to the nearest free units, and all above it stays above it.
 */
export function takeInLoosePanels(elevation: Pick<Scene, "components">, rackId: Id): CaughtPanels {
  const { boxes } = resolvePlacements(elevation);
  const rack = elevation.components.find(({ id, kind }) => id === rackId && kind === "rack");
  const rackBox = boxes.get(rackId);
  const series = rack && rackSeriesOf(rack);
  if (!series || !rackBox) return { ids: [], message: null };
  const front = elevationRectOfBox(rackBox);
  const panels = loosePanelsOver(front, elevation, boxes);
  const [lowest] = panels;
  // What hangs above the rack alone belongs to another one.
  if (!lowest || lowest.y > front.y + front.h) return { ids: [], message: null };

  const slots = rackRuSlots(front, { series, ...rackUnitsOf(rack) });
  const foot = (slots[0]?.y ?? front.y) - front.y;
  const start = nearestRuSlot(lowest.y + foot - USUAL_FOOT, slots, lowest.ru);
  const shift = (start?.y ?? lowest.y) - lowest.y;
  const taken: TakenPanel[] = [];
  const left: SceneComponent[] = [];
  for (const panel of panels) {
    const { item, ru, x, y } = panel;
    const railSpan = rackItemRailSpan(item);
    const railSlot = railSlotForDrag(rackOpening(front, series), x, railSpan);
    const rangeAt = ({ ru: startRu, zone }: RuSlot) => ({
      ...{ startRu, railSpan, railSlot },
      ...(zone && { srZone: zone }),
    });
    const slot = slotsInReach(slots, panel, { wanted: y + shift, taken }).find((slot) =>
      canPlaceInRack(elevation, rack, { ru, ...rangeAt(slot) }),
    );
    if (slot) {
      item.rackMount = makeRackMount(rackId, rangeAt(slot));
      placeRackItem(elevation, item.id);
      taken.push({ ...panel, landed: slot.y });
    } else left.push(item);
  }
  const ids = taken.map(({ item }) => item.id);
  return { ids, message: left.length > 0 ? noRoomText(rack, left) : null };
}

interface LoosePanel {
  item: SceneComponent;
  ru: number;
  /** Its middle, and its lower edge */
  x: number;
  y: number;
}

interface TakenPanel extends LoosePanel {
  /** Its lower edge in the rack */
  landed: number;
}

/** Where a panel may go, the nearest first. In a sectional rack it stays above all that hung below it. */
function slotsInReach(
  slots: readonly RuSlot[],
  panel: LoosePanel,
  { wanted, taken }: { wanted: number; taken: readonly TakenPanel[] },
): RuSlot[] {
  const highest = slots.at(-1);
  const away = ({ y }: RuSlot) => Math.abs(y - wanted);
  const isAbove = (y: number, lower: number, ru: number) => y > lower + (ru - 0.5) * rackUnitInches;
  const isInTurn = (slot: RuSlot) =>
    taken.every(({ y, ru, landed }) => !isAbove(panel.y, y, ru) || isAbove(slot.y, landed, ru));
  const isInRack = highest !== undefined && wanted < highest.y + SAME_UNIT;
  return startSlotsFor(slots, panel.ru)
    .filter((slot) => (slot.zone ? isInRack && isInTurn(slot) : away(slot) < SAME_UNIT))
    .sort((a, b) => away(a) - away(b));
}

/** Those before the rack and above it, from the bottom up */
function loosePanelsOver(
  front: Box,
  { components }: Pick<Scene, "components">,
  boxes: ReadonlyMap<Id, SceneBox>,
): LoosePanel[] {
  return components
    .flatMap((item): LoosePanel[] => {
      const box = item.kind === "rackItem" && !item.rackMount && boxes.get(item.id);
      if (!box || box.center.z < front.y) return [];
      const { x } = box.center;
      const isOver = x >= front.x && x <= front.x + front.w;
      return isOver ? [{ item, ru: item.ruCount ?? 1, x, y: box.min.z }] : [];
    })
    .sort((a, b) => a.y - b.y);
}

function noRoomText(rack: SceneComponent, left: readonly SceneComponent[]): string {
  const [blank, hang] = left.length === 1 ? ["a blank panel", "hangs"] : ["blank panels", "hang"];
  const names = left.map((item) => panelName(item, item.ruCount ?? 1));
  const named = new Set(names.map((name) => (name === emptyPanelText ? blank : name)));
  return `${rackLabel(rack)} has no room for ${namesInNotice([...named])}, which still ${hang} loose.`;
}
