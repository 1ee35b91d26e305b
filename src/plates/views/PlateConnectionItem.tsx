/*
 * Draws one insert of a plate and reports whether its body or its name was pressed. The box worked
 * out from plate and insert places a group, and everything inside is drawn from that group's
 * origin. Presses land on target rectangles laid over the drawing, and what they start is left to
 * the caller.
 */
import type { PointerEvent } from "react";
import type {
  SchematicStandards,
  Wallplate,
  WallplateConnection,
} from "../../foundations/model/scene";
import { lineColor } from "../../signals/model/standards/signalLookups";
import { plateConnectionBox } from "../model/connectionPlacement";
import { plateNameHitBox } from "../model/plateCanvas";
import { isDecoraInsert } from "../model/plateFaces";
import styles from "./PlateEditorCanvas.module.css";
import { PlateInsertBody, PlateInsertName } from "./PlateFace";

/** An insert that can be taken hold of, and whose name can be edited where it stands. */
export function PlateConnectionItem({
  plate,
  connection,
  standards,
  selected,
  isRenamed,
  onPress,
}: {
  plate: Wallplate;
  connection: WallplateConnection;
  standards: SchematicStandards;
  selected: boolean;
  /** An editor stands in the place of the name. */
  isRenamed: boolean;
  onPress: (event: PointerEvent<Element>, part: "body" | "name") => void;
}) {
  const box = plateConnectionBox(plate, connection);
  // The outline is used inside the moved group, so its edges count from the insert's own origin
  // and not from the plate's corner.
  const { left, top, right, bottom } = box.outline;
  const outline = { x: left, y: top, width: right - left, height: bottom - top };

  // The order matters, as later shapes lie on top: the body target covers the drawing and the
  // selection frame, and the name target comes last, so a press where the two targets overlap
  // counts for the name.
  return (
    <g
      className={styles.insert}
      data-plate-item="connection"
      transform={`translate(${box.x} ${box.y})`}
    >
      <PlateInsertBody connection={connection} box={box} />
      {selected && <rect className={styles.selected} data-selected {...outline} />}
      <rect
        className={styles.target}
        {...outline}
        onPointerDown={(event) => onPress(event, "body")}
      />
      {!isDecoraInsert(connection.face) && !isRenamed && (
        <>
          <PlateInsertName
            connection={connection}
            box={box}
            color={lineColor(connection, standards)}
          />
          <rect
            className={styles.target}
            {...plateNameHitBox(connection, box)}
            onPointerDown={(event) => onPress(event, "name")}
          />
        </>
      )}
    </g>
  );
}
