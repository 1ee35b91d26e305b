/*
 * Draws the front of a rack in a dialog and reports which free position the user chose. The outer
 * component reads the rack's components and name from the scene in work, and rackPicker turns them
 * into rows of cells, placed items and a lookup from a position to its box. The drawing keeps two
 * pieces of local state: the position under the pointer or focus, which is previewed, and the text
 * of the last refusal. A free cell hands its position to onPlace, while any other cell just sets
 * the refusal. Changing the scene and closing the dialog are left to the callbacks.
 */
import { useEffect, useMemo, useRef, useState } from "react";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { SceneComponent } from "../../../foundations/model/scene";
import { truncateToWidth } from "../../../foundations/model/text/drawingFont";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { DialogCard } from "../../../foundations/views/dialogs/DialogCard";
import { elevationOfRack } from "../../../physical/model/racks/projectRacks";
import type { RackCandidate, RackPosition } from "../../../physical/model/racks/rackOccupancy";
import { useSceneInWork } from "../../../store/editorStore";
import { rackNameInProject } from "../../../store/model/drawingPlaces";
import {
  type RackPicker,
  type RackPickerCell,
  type RackPickerRow,
  rackPicker,
  rackPlaceRefusal,
  rackRoomText,
} from "../../model/devices/deviceRackFacts";
import styles from "./RackSlotPicker.module.css";

/** Shows the front of a rack, where the user presses the place for a device. */
export function RackSlotPicker({
  rack,
  deviceLabel,
  candidate,
  onCancel,
  onPlace,
}: {
  rack: SceneComponent;
  deviceLabel: string;
  /** The room that the device needs; its own panel is not in its way. */
  candidate: Required<Omit<RackCandidate, "itemId">> & Pick<RackCandidate, "itemId">;
  onCancel: () => void;
  onPlace: (position: RackPosition) => void;
}) {
  // When elevationOfRack has nothing for this rack, the components of the scene itself are used
  // instead.
  const components = useSceneInWork(
    (scene) => (elevationOfRack(scene, rack.id) ?? scene).components,
  );
  const rackName = useSceneInWork((scene) => rackNameInProject(scene, rack));
  // Taken apart so that the memo below depends on the plain values: a parent may then build a new
  // candidate object on each render without the picker being worked out again.
  const { ru, railSpan, itemId } = candidate;
  const picker = useMemo(
    () => rackPicker({ components }, rack, { ru, railSpan, itemId }),
    [components, rack, ru, railSpan, itemId],
  );
  // Stands after the hooks, which must run in the same order on each render. Without a picker no
  // dialog appears, and onCancel is not called.
  if (!picker) return null;
  return (
    <DialogCard
      title={`${deviceLabel} → ${rackName}`}
      message={`Click a free slot to place this ${rackRoomText(candidate)} device. Occupied bands are dimmed.`}
      smallMessage
      onCancel={onCancel}
      actions={
        <TextButton size="dialog" onClick={onCancel}>
          Cancel
        </TextButton>
      }
    >
      <RackFront picker={picker} name={`Rack elevation for ${rackName}`} onPlace={onPlace} />
    </DialogCard>
  );
}

/**
 * Added on each side of the front, in the units of the drawing.
 */
const VIEW_MARGIN = 0.35;

/**
 * SVG paints in document order, so the items lie over the cells and the preview lies over both.
 */
function RackFront({
  picker,
  name,
  onPlace,
}: {
  picker: RackPicker;
  name: string;
  onPlace: (position: RackPosition) => void;
}) {
  const { front, opening, rows, items, boxAt } = picker;
  const view = useRef<HTMLDivElement>(null);
  const [hovered, setHovered] = useState<RackPosition | null>(null);
  const [refusal, setRefusal] = useState("");
  // Stays empty while nothing is hovered, and also when boxAt finds no box for the position.
  const preview = hovered && boxAt(hovered);
  /** The rack counts its heights from the floor, the picture from its top. */
  const drawn = ({ x, y, w, h }: Box) => ({
    x,
    y: front.y + front.h - (y - front.y) - h,
    width: w,
    height: h,
  });
  // With a front at y 0 and 10 high, a box at y 2 and 3 high is drawn at 0 + 10 - 2 - 3 = 5, which
  // is its upper edge. The front itself keeps its own y.
  const { x, y, width, height } = drawn(front);
  // A front of 19 by 10 at the origin gives "-0.35 -0.35 19.7 10.7".
  const viewBox = [
    x - VIEW_MARGIN,
    y - VIEW_MARGIN,
    width + 2 * VIEW_MARGIN,
    height + 2 * VIEW_MARGIN,
  ];
  // A high rack doesn't fit into the window: its lowest free place is in sight first.
  useEffect(() => {
    // Relies on the data-state that RackCell sets. querySelector takes the first match in document
    // order, so the order of the picker's rows decides which place that is. With no free cell
    // nothing scrolls, and the empty dependency list keeps later changes from moving the view.
    view.current?.querySelector("[data-state=free]")?.scrollIntoView({ block: "center" });
  }, []);
  return (
    <>
      <p role="status" className={styles.refusal}>
        {refusal}
      </p>
      <div ref={view} className={styles.view}>
        {/* biome-ignore lint/a11y/useSemanticElements: a picture with places to press, no form */}
        <svg role="group" aria-label={name} className={styles.rack} viewBox={viewBox.join(" ")}>
          <rect className={styles.front} {...drawn(front)} />
          {rows.map((row) => {
            // The front fills in whatever the slot leaves out, so that drawn gets a full box; just
            // y and height of the band are used, to set the row's number.
            const band = drawn({ ...front, ...row.slot });
            return (
              <g key={row.label}>
                {row.cells.map((cell) => (
                  <RackCell
                    key={cell.position.railSlot}
                    {...{ row, cell, onPlace }}
                    box={drawn(cell.box)}
                    onHover={setHovered}
                    onRefused={() => setRefusal(rackPlaceRefusal(picker, row, cell))}
                  />
                ))}
                <text
                  className={styles.number}
                  x={opening.left + 0.2}
                  y={band.y + 0.65 * band.height}
                >
                  {row.label}
                </text>
              </g>
            );
          })}
          {items.map((item) => (
            <RackItem key={item.id} label={item.label} box={drawn(item.box)} />
          ))}
          {preview && <rect className={styles.preview} {...drawn(preview)} />}
        </svg>
      </div>
    </>
  );
}

/**
 * Uses the attribute names of an SVG rect, so that it can be spread onto one; y is counted from
 * the top here.
 */
type DrawnBox = { x: number; y: number; width: number; height: number };

/** A place where the device could begin; a button when it fits. */
function RackCell({
  row,
  cell: { position, isFree, isOccupied },
  box,
  onHover,
  onPlace,
  onRefused,
}: {
  row: RackPickerRow;
  /**
   * railSlot counts from 0 and the spoken label from 1: slot 0 is read as "rail slot 1".
   */
  cell: RackPickerCell;
  box: DrawnBox;
  onHover: (position: RackPosition | null) => void;
  onPlace: (position: RackPosition) => void;
  onRefused: () => void;
}) {
  const taken = isOccupied ? "occupied" : isFree && "free";
  // Blocked goes before occupied, and occupied before free. The last step turns false into
  // undefined, since React would write data-state="false" otherwise.
  const state = row.isBlocked ? "blocked" : taken || undefined;
  const look = { ...box, className: styles.cell, "data-state": state };
  // isFree alone decides whether the cell is a button. This one has no tab stop, so a refusal is
  // asked for with the pointer.
  if (!isFree) return <rect {...look} onPointerDown={onRefused} />;
  // Focus and pointer share one preview, so a keyboard user sees the same outline; whichever
  // leaves last clears it.
  const preview = () => onHover(position);
  const endPreview = () => onHover(null);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a button can't stand in a drawing
    <rect
      {...look}
      role="button"
      tabIndex={0}
      aria-label={`RU ${row.label}, rail slot ${position.railSlot + 1}`}
      onPointerEnter={preview}
      onPointerLeave={endPreview}
      onFocus={preview}
      onBlur={endPreview}
      onClick={() => onPlace(position)}
      onKeyDown={(event) => {
        // A rect has no key handling of its own, so both keys of a button are handled here.
        // Preventing the default keeps the space bar from scrolling the view.
        if (event.key !== "Enter" && event.key !== " ") return;
        event.preventDefault();
        onPlace(position);
      }}
    />
  );
}

/** Inches */
const ITEM_LABEL_SIZE = 0.8;
const ITEM_LABEL_MARGIN = 0.25;

function RackItem({ label, box: { x, y, width, height } }: { label: string; box: DrawnBox }) {
  // An item 19 wide leaves 18.5 for its label. The label's baseline stops at 0.65 * 1.75 = 1.1375
  // below the top, so it stays near the top edge of a high item instead of sinking to its middle.
  const room = width - 2 * ITEM_LABEL_MARGIN;
  return (
    <g>
      <rect
        className={styles.item}
        x={x + 0.06}
        y={y + 0.08}
        width={Math.max(0.1, width - 0.12)}
        height={height - 0.16}
        rx={0.08}
      />
      <text
        className={styles.itemLabel}
        fontSize={ITEM_LABEL_SIZE}
        x={x + width / 2}
        y={y + Math.min(0.65 * height, 0.65 * 1.75)}
      >
        {truncateToWidth(label, room, { size: ITEM_LABEL_SIZE })}
      </text>
    </g>
  );
}
