import type { ReactNode } from "react";
import { type VersionedDrawing, versionLabel } from "../../model/editing/versions";
import { InlineTextField } from "../fields/propertyRows";
import styles from "./DrawingPanelHead.module.css";
import type { VersionRow } from "./VersionMenu";

/** Opens the inspector of every drawing: its name, then its versions and what else concerns it whole. */
export function DrawingPanelHead({
  nameLabel,
  nameId,
  name,
  onRename,
  children,
}: {
  nameLabel: string;
  /** Element id of the name's field */
  nameId?: string;
  name: string;
  onRename: (name: string) => void;
  children: ReactNode;
}) {
  return (
    <div className={styles.head}>
      <InlineTextField id={nameId} label={nameLabel} value={name} onCommit={onRename} />
      {children}
    </div>
  );
}

/** The versions of a drawing as the version menu lists them. */
export function versionMenuRows({
  versions,
  currentVersionId,
}: Pick<VersionedDrawing, "versions" | "currentVersionId">): {
  rows: VersionRow[];
  currentLabel: string;
} {
  const rows = versions.map((version, index) => ({
    id: version.id,
    label: versionLabel(version, index),
    active: version.id === currentVersionId,
  }));
  return { rows, currentLabel: rows.find((row) => row.active)?.label ?? "" };
}

/**
 * Asks before a version goes, and says what becomes of `pins` to it, such as "Sheet viewports pinned to
 * it", and of the sheets that show it.
 */
export function deleteVersionQuestion(
  pins: string,
  effectOnSheets: (row: VersionRow) => string,
): (row: VersionRow) => string {
  return (row) => {
    const move = row.active && `${pins} will move to the new current version.`;
    return [`Delete ${row.label}?`, move, effectOnSheets(row)].filter(Boolean).join(" ");
  };
}
