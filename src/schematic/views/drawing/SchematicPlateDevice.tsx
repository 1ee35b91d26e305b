/*
 * Draws a wall plate as SVG in the block's own coordinates, from 0,0 to w,h. The metal face is
 * painted first, and the screws, group marks, jack dots and port names follow, so each lies over
 * what came before. Jack positions and port names come from the look, while the standards decide
 * the colour of each port. Presses and marks are passed on to JackDots, so the plate holds no
 * state of its own.
 */
import { memo, useId } from "react";
import { textWidth } from "../../../foundations/model/text/drawingFont";
import { lineColor, nameColor } from "../../../signals/model/standards/signalLookups";
import {
  plateBlockFontSize,
  plateBlockFontWeight,
  plateBlockScrews,
  plateBlockTitleY,
  plateDevicePortId,
} from "../../model/geometry/plateBlock";
import {
  type BlockBodyProps,
  JackDots,
  noMarks,
  PlateScrew,
  PortGroupMarks,
  PortLabelLeaders,
} from "./blockPieces";
import styles from "./drawing.module.css";

/**
 * Used both to draw the port names and to measure them below; if the two differed, the leaders
 * would miss the ends of the text.
 */
const font = { fontSize: plateBlockFontSize, fontWeight: plateBlockFontWeight };

/** A wall plate on the schematic: a metal face with a jack for each of its inserts. */
export const SchematicPlateDevice = memo(function SchematicPlateDevice({
  look: { id, w, h, fullName, jacks },
  standards,
  presses,
  marked = noMarks,
  markedGroup,
}: BlockBodyProps) {
  // The fill finds its gradient by an id that counts for the whole document, so each plate needs
  // its own. The colons that React may put in an id are taken out before it goes into url(#...).
  const metal = `metal-${useId().replaceAll(":", "")}`;
  // A port matches by the group key itself or by the id built from it for this device. Without a
  // marked group the list stays empty.
  const markedIds = markedGroup ? [markedGroup, plateDevicePortId(id, markedGroup)] : [];
  return (
    <>
      <title>{fullName}</title>
      <linearGradient id={metal} x1={0} y1={0} x2={0} y2={1}>
        <stop className={styles.metalTop} offset="0" />
        <stop className={styles.metalMiddle} offset="0.46" />
        <stop className={styles.metalFoot} offset="1" />
      </linearGradient>
      <text
        className={`${styles.text} ${styles.plateName}`}
        x={w / 2}
        y={plateBlockTitleY}
        textAnchor="middle"
        {...font}
      >
        {fullName}
      </text>
      <rect width={w} height={h} rx={2} fill={`url(#${metal})`} />
      <rect className={styles.edge} width={w} height={h} rx={2} />
      {plateBlockScrews(w, h).map(({ x, y }) => (
        <PlateScrew key={`${x} ${y}`} {...{ x, y }} />
      ))}
      {markedGroup && (
        <PortGroupMarks
          groupKey={markedGroup}
          jacks={jacks.filter(({ port }) => markedIds.includes(port.id))}
          width={w}
          top={0}
        />
      )}
      <JackDots {...{ jacks, marked, standards, presses }} deviceId={id} width={w} />
      {jacks.map(({ port, y }) => {
        const color = lineColor(port, standards);
        const labelWidth = textWidth(port.name, font.fontSize, font.fontWeight);
        return (
          <g key={port.id}>
            <PortLabelLeaders width={w} {...{ y, labelWidth, color }} />
            <text
              className={styles.text}
              x={w / 2}
              y={y + 3.5}
              textAnchor="middle"
              fill={nameColor(color, "metal")}
              {...font}
            >
              {port.name}
            </text>
          </g>
        );
      })}
    </>
  );
});
