/*
 * Looks up the other devices that already use the typed address and lists them as buttons, each of
 * which reveals its device in the schematic. The lookup runs on the scene in work with the text as
 * typed, so the note can appear before the field is committed. The same note is returned bare for
 * a form, or wrapped in a foreignObject when a place is given, since HTML cannot stand directly
 * inside an SVG drawing.
 */
import type { SyntheticEvent } from "react";
import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import type { Id, Scene } from "../../../foundations/model/scene";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import { useEditor, useSceneInWork } from "../../../store/editorStore";
import { devicesWithSameIp } from "../../model/devices/deviceAddresses";
import styles from "./DuplicateIpNote.module.css";

/**
 * Under the field of an IP address: the other devices that have the typed one. With a place it
 * stands in a drawing, under a cell of a table.
 */
export function DuplicateIpNote({
  deviceId,
  typed,
  place,
}: {
  deviceId: Id;
  typed: string;
  place?: { x: number; y: number; width: number };
}) {
  const reveal = useEditor((state) => state.revealSchematicDevice);
  const others = useSceneInWork(
    useStableSelector((scene: Scene) =>
      devicesWithSameIp(currentSchematicPages(scene), { deviceId, typed }),
    ),
  );
  if (others.length === 0) return null;

  // The fixed id goes only to the note without a place. Notes in a drawing leave it out, because
  // an id may occur just once in a document.
  const note = (
    <p role="status" id={place ? undefined : "deviceIpAlreadyUsed"} className={styles.note}>
      Already used
      {others.map((other) => (
        <button
          key={other.deviceId}
          type="button"
          data-duplicate-ip={other.deviceId}
          title={other.pageName || undefined}
          aria-label={[other.label, other.pageName].filter(Boolean).join(" on ")}
          onMouseDown={keepFocus}
          onClick={() => reveal(other.deviceId)}
        >
          {other.label}
        </button>
      ))}
    </p>
  );
  if (!place) return note;
  // The height grows with the list up to a limit: one device gives 52, two give 76, and three
  // would give 100 but are held at 96. A narrow cell still gets a width of 210. The press is
  // stopped here so that React handlers further up in the drawing do not receive it.
  return (
    <foreignObject
      className={styles.onPaper}
      x={place.x}
      y={place.y}
      width={Math.max(place.width, MIN_WIDTH)}
      height={Math.min(MAX_HEIGHT, 28 + 24 * others.length)}
      onPointerDown={(event) => event.stopPropagation()}
    >
      <div>{note}</div>
    </foreignObject>
  );
}

const MIN_WIDTH = 210;
const MAX_HEIGHT = 96;

/** The address is still being typed. */
function keepFocus(event: SyntheticEvent): void {
  // Focus moves on mouse down, before the click. Cancelling that default lets the click reveal a
  // device without blurring the address field.
  event.preventDefault();
}
