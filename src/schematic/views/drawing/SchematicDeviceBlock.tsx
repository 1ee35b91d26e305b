/*
 * Draws one device as an SVG group that a transform moves to its place, so that everything inside
 * is measured from the top left corner of the block. The look is held steady while its content
 * stays the same and the ordinary body is memoised on it, so a drag redraws little more than the
 * group. Wall plates get a body of their own; other devices are stacked here piece by piece, later
 * pieces over earlier ones. Where `presses` is given, the group answers the pointer and the body
 * sits in a clipped area.
 */
import { memo, type ReactNode } from "react";
import {
  capHeightRatio,
  textWidth,
  truncateToWidth,
} from "../../../foundations/model/text/drawingFont";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { portGroupKey } from "../../../signals/model/ports/portGroups";
import { lineColor, nameColor } from "../../../signals/model/standards/signalLookups";
import type { DeviceJack, DeviceLook } from "../../model/drawing/deviceLook";
import {
  deviceAddressBarHeight,
  deviceAddressFont,
  deviceIconWidth,
  deviceManufacturerFont,
  deviceModelFont,
  deviceRefIdBaseline,
  deviceRefIdFont,
} from "../../model/geometry/deviceBoxes";
import {
  deviceHeaderHeight,
  portLabelFont,
  portLabelWidth,
} from "../../model/geometry/jackPositions";
import {
  type BlockBodyProps,
  type BlockMarks,
  JackDots,
  noMarks,
  PortGroupMarks,
  PortLabelLeaders,
  takenJackColor,
} from "./blockPieces";
import styles from "./drawing.module.css";
import { RolePicture } from "./roleIcons";
import { SchematicPlateDevice } from "./SchematicPlateDevice";

/**
 * The place is kept apart from the look, so that a move leaves the look untouched. All fields of
 * `BlockMarks` pass through to the body as they come.
 */
interface BlockProps extends BlockMarks {
  look: DeviceLook;
  x: number;
  y: number;
  selected?: boolean;
}

/** A device with its jacks. While it is dragged, only its place changes. */
export const SchematicDeviceBlock = memo(function SchematicDeviceBlock({
  look,
  x,
  y,
  selected = false,
  ...marks
}: BlockProps) {
  const { id, isPlate } = look;
  // Without `presses` the block only shows: the three handlers below stay undefined and the body
  // is drawn without a hit area.
  const { presses } = marks;
  const Body = isPlate ? SchematicPlateDevice : DeviceBody;
  // With every change of the page's wires the looks are made anew, most of them as they were.
  const steadyLook = useStableValue(look);
  return (
    <g
      className={styles.device}
      data-sch-item="device"
      data-device-id={id}
      data-selected={selected}
      transform={`translate(${x} ${y})`}
      onPointerDown={presses && ((press) => presses.onDevice(id, press))}
      onPointerEnter={presses && (() => presses.onHoverDevice(id))}
      onPointerLeave={presses && (() => presses.onHoverDevice(null))}
    >
      {presses ? (
        <HitArea look={steadyLook}>
          <Body look={steadyLook} {...marks} />
        </HitArea>
      ) : (
        <Body look={steadyLook} {...marks} />
      )}
    </g>
  );
});

/** Room for jacks, brackets and the texts above and below a block. */
const LEAST_ROOM = 80;

/**
 * The browser asks every shape on the page whether it lies under the pointer, with every step of the
 * mouse and the wheel. It asks those in an area of their own only when the pointer is in that area.
 */
function HitArea({ look, children }: { look: DeviceLook; children: ReactNode }) {
  const { size, weight } = deviceModelFont;
  const { w, h, refId, fullName } = look;
  const texts = [refId, fullName].map((text) => textWidth(text, size, weight));
  // The wider text sets the room on both sides, rounded up, but never below `LEAST_ROOM`. For a
  // block of 160 by 100 with short texts, the area starts at (-80, -80) and measures 320 by 260; a
  // text 120.4 wide makes the room 121 and the width 402.
  const room = Math.ceil(Math.max(LEAST_ROOM, ...texts));
  const area = { x: -room, y: -LEAST_ROOM, width: w + 2 * room, height: h + 2 * LEAST_ROOM };
  // The `viewBox` repeats the area's own numbers, so the coordinates inside keep their scale and
  // origin. What reaches beyond the area is cut off, so a piece drawn farther out than the room
  // needs a larger area.
  return (
    <svg
      {...area}
      viewBox={`${area.x} ${area.y} ${area.width} ${area.height}`}
      overflow="hidden"
      aria-hidden="true"
    >
      {children}
    </svg>
  );
}

/**
 * Shared by the outline and by the paths of header and address bar, which have to follow the same
 * curve to fill its corners exactly.
 */
const CORNER = 8;
/** From the edges of the block to the texts beside them. */
const TEXT_MARGIN = 8;
const ICON_SIZE = 18;

/**
 * `HitArea` gets new children with each move of the device and renders again; the work stops here
 * as long as each prop is the same as before. A mark that is built anew on every render would undo
 * that.
 */
const DeviceBody = memo(function DeviceBody(props: BlockBodyProps) {
  const { look, markedGroup, takenPortIds, marked = noMarks, standards, presses } = props;
  const { w, h, jacks, address, refId } = look;
  // Only an undefined address means no bar, and then the usable space ends at the lower edge. An
  // empty address still gets its bar, just without text.
  const barTop = address === undefined ? h : h - deviceAddressBarHeight;
  return (
    <>
      <title>{look.fullName}</title>
      <rect className={styles.body} width={w} height={h} rx={CORNER} />
      <Header look={look} />
      {address !== undefined && <AddressBar {...{ look, address }} top={barTop} />}
      {/* Over header and bar, so that the outline has the same width all round. */}
      <rect className={styles.edge} width={w} height={h} rx={CORNER} />
      <Watermark look={look} bottom={barTop} />
      {markedGroup && (
        <PortGroupMarks
          groupKey={markedGroup}
          jacks={jacks.filter(({ port }) => portGroupKey(port) === markedGroup)}
          width={w}
          top={deviceHeaderHeight}
        />
      )}
      <JackDots
        {...{ jacks, marked, standards, presses, takenPortIds }}
        deviceId={look.id}
        width={w}
      />
      <JackLabels {...props} />
      <Bridges look={look} />
      {look.roleLabel && (
        <text
          className={`${styles.text} ${styles.roleLabel}`}
          x={w / 2}
          y={(deviceHeaderHeight + barTop) / 2 + 4}
          fontSize={10}
          textAnchor="middle"
        >
          {look.roleLabel}
        </text>
      )}
      {refId && (
        <text
          className={`${styles.text} ${styles.refId}`}
          x={w / 2}
          y={h + deviceRefIdBaseline}
          fontSize={deviceRefIdFont.size}
          fontWeight={deviceRefIdFont.weight}
          textAnchor="middle"
        >
          {refId}
        </text>
      )}
    </>
  );
});

function Header({ look: { w, role, manufacturer, model } }: { look: DeviceLook }) {
  // Longer texts are cut to this width. However narrow the block is, 48 units are left for them.
  const room = Math.max(48, w - deviceIconWidth);
  // Both texts end here and grow to the left, toward the icon. A model without a manufacturer
  // above it moves up from 28 to 22, nearer the middle of the header.
  const right = w - TEXT_MARGIN;
  return (
    <>
      <path
        className={styles.header}
        d={`M0 ${deviceHeaderHeight}V${CORNER}${cornerArc(1, -1)}H${w - CORNER}${cornerArc(1, 1)}V${deviceHeaderHeight}z`}
      />
      <RolePicture
        className={styles.icon}
        role={role}
        x={8}
        y={9}
        size={ICON_SIZE}
        strokeWidth={2}
      />
      {manufacturer && (
        <text
          className={`${styles.text} ${styles.manufacturer}`}
          x={right}
          y={14}
          fontSize={deviceManufacturerFont.size}
          fontWeight={deviceManufacturerFont.weight}
          textAnchor="end"
        >
          {truncateToWidth(manufacturer, room, deviceManufacturerFont)}
        </text>
      )}
      <text
        className={`${styles.text} ${styles.model}`}
        x={right}
        y={manufacturer ? 28 : 22}
        fontSize={deviceModelFont.size}
        fontWeight={deviceModelFont.weight}
        textAnchor="end"
      >
        {truncateToWidth(model, room, deviceModelFont)}
      </text>
    </>
  );
}

/** A round corner of the block, drawn clockwise toward that side. */
function cornerArc(right: 1 | -1, down: 1 | -1): string {
  // The arc is relative, so the path must already stand one `CORNER` before the corner.
  // `cornerArc(1, -1)` gives `a8 8 0 0 1 8 -8`, which leads from (0, 8) to (8, 0) at the top left;
  // the sweep flag 1 makes it clockwise.
  return `a${CORNER} ${CORNER} 0 0 1 ${right * CORNER} ${down * CORNER}`;
}

/**
 * The reverse of the header: square above, round below. `top` has to lie exactly one bar height
 * above the lower edge of the block, or the two arcs miss the corners of the outline.
 */
function AddressBar({
  look: { id, w },
  address,
  top,
}: {
  look: DeviceLook;
  address: string;
  top: number;
}) {
  const { size, weight } = deviceAddressFont;
  return (
    <g data-device-address-bar={id}>
      <path
        className={styles.addressBar}
        d={`M0 ${top}H${w}v${deviceAddressBarHeight - CORNER}${cornerArc(-1, 1)}H${CORNER}${cornerArc(-1, -1)}z`}
      />
      {address && (
        <text
          className={`${styles.text} ${styles.address}`}
          x={w / 2}
          // Capitals and digits stand in the middle of the bar.
          y={top + deviceAddressBarHeight / 2 + (size * capHeightRatio) / 2}
          fontSize={size}
          fontWeight={weight}
          textAnchor="middle"
        >
          {truncateToWidth(address, Math.max(48, w - 2 * TEXT_MARGIN), deviceAddressFont)}
        </text>
      )}
    </g>
  );
}

const WATERMARK_MARGIN = 6;
const SMALLEST_WATERMARK = 36;

/** The icon once more, large and faint behind the jacks: it tells devices apart from afar. */
function Watermark({ look: { w, role, jacks }, bottom }: { look: DeviceLook; bottom: number }) {
  // The space between the header and the address bar, or the lower edge where there is no bar.
  const height = bottom - deviceHeaderHeight;
  const room = Math.min(w, height) - 2 * WATERMARK_MARGIN;
  // At most half the width, and within the margins of the shorter side. With a width of 160 and a
  // height of 90 the room is 78, which is less than 80, so the icon is 78 large and starts at x
  // 41. A height of 40 leaves 28, too small to be drawn.
  const size = Math.min(w / 2, room);
  if (jacks.length === 0 || size < SMALLEST_WATERMARK) return null;
  const x = (w - size) / 2;
  const y = deviceHeaderHeight + (height - size) / 2;
  return <RolePicture className={styles.watermark} {...{ role, x, y, size }} strokeWidth={1.15} />;
}

/** One text for all of them, as with the dots. */
function JackLabels({ look: { w, jacks }, standards, takenPortIds }: BlockBodyProps) {
  const labels = jacks.map((jack) => {
    const { port, label, y, isCentred } = jack;
    const isTaken = takenPortIds?.has(port.id) ?? false;
    // The leaders of centred labels take this colour as it is. The text of a free jack goes
    // through `nameColor` first, while that of a taken one keeps the colour and is made fainter.
    const color = isTaken ? takenJackColor : lineColor(port, standards);
    return { port, label, y, isCentred, isTaken, color, place: labelPlace(jack, w) };
  });
  // Leaders come before the text, so that the labels lie over them. The 3.5 added to `y` lowers
  // the baseline, which sets the letters about level with the jack.
  return (
    <>
      {labels.map(
        ({ port, y, isCentred, color }) =>
          isCentred && (
            <PortLabelLeaders
              key={port.id}
              width={w}
              labelWidth={portLabelWidth(port)}
              {...{ y, color }}
            />
          ),
      )}
      <text className={styles.text} fontSize={portLabelFont.size} fontWeight={portLabelFont.weight}>
        {labels.map(({ port, label, y, isTaken, place, color }) => (
          <tspan
            key={port.id}
            {...place}
            y={y + 3.5}
            fill={isTaken ? color : nameColor(color)}
            fillOpacity={isTaken ? 0.7 : undefined}
          >
            {label}
          </tspan>
        ))}
      </text>
    </>
  );
}

/**
 * A centred label ignores the sides; otherwise the first side alone decides. In a block 160 wide
 * the label is anchored at 80, 8 or 152.
 */
function labelPlace({ sides, isCentred }: DeviceJack, width: number) {
  if (isCentred) return { x: width / 2, textAnchor: "middle" } as const;
  return sides[0] === "left"
    ? ({ x: TEXT_MARGIN, textAnchor: "start" } as const)
    : ({ x: width - TEXT_MARGIN, textAnchor: "end" } as const);
}

/** A bracket outside the block joins the two outputs of a bridged pair. */
function Bridges({ look: { w, bridges } }: { look: DeviceLook }) {
  // With a width of 160 and outputs at 40 and 60, the bracket runs out to 168, down and back, and
  // its label stands at (171, 53). Neither takes the pointer, so a press there reaches whatever
  // lies beneath.
  return bridges.map(({ plusId, returnId, y0, y1 }) => (
    <g key={plusId} data-bridge={`${plusId}:${returnId}`} pointerEvents="none">
      <path className={styles.bridge} d={`M${w} ${y0}h8V${y1}h-8`} />
      <text
        className={`${styles.text} ${styles.bridgeLabel}`}
        x={w + 11}
        y={(y0 + y1) / 2 + 3}
        fontSize={8}
        fontWeight={700}
      >
        Bridge
      </text>
    </g>
  ));
}
