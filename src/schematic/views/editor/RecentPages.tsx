import { type ReactNode, useRef } from "react";
import type { Id, SchematicDocument } from "../../../foundations/model/scene";
import styles from "./EditorCanvas.module.css";

/** Some 15 megabytes for each hundred. */
const MOST_KEPT_DEVICES = 800;

/**
 * The drawn page, and those that were left a moment ago: they stay as they are, out of sight. Who
 * compares two pages turns back and forth, and to draw a full one anew takes a tenth of a second.
 */
export function RecentPages({
  page: { id: shownId, devices },
  children,
}: {
  page: SchematicDocument;
  children: ReactNode;
}) {
  const pages = useRef(new Map<Id, { size: number; drawing: ReactNode }>()).current;
  // The last one of the map is the page in front.
  pages.delete(shownId);
  pages.set(shownId, { size: devices.length, drawing: children });
  let room = MOST_KEPT_DEVICES;
  for (const [id, { size }] of [...pages].reverse()) {
    room -= size;
    if (room < 0 && id !== shownId) pages.delete(id);
  }
  // Always in the same order: a layer that changes its place would be drawn anew.
  const ordered = [...pages].sort(([a], [b]) => (a < b ? -1 : 1));
  return ordered.map(([id, { drawing }]) => (
    <div key={id} className={styles.layer} data-left={id !== shownId} aria-hidden={id !== shownId}>
      {drawing}
    </div>
  ));
}
