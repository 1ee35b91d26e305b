import {
  isOlderVersion,
  shortVersionLabel,
  type VersionedDrawing,
} from "../../model/editing/versions";
import { TextButton } from "../controls/buttons";
import styles from "./PinnedVersionNote.module.css";

/** Says that a view shows another version than the current one, and offers that. */
export function PinnedVersionNote({
  title,
  message,
  buttonLabel,
  onUpdate,
}: {
  title: string;
  message: string;
  buttonLabel: string;
  onUpdate: () => void;
}) {
  return (
    <div className={styles.note}>
      <strong>{title}</strong>
      <p>{message}</p>
      <TextButton tone="danger" onClick={onUpdate}>
        {buttonLabel}
      </TextButton>
    </div>
  );
}

const LONGEST_LABEL = 6;

/** The same for a pin to a version of a drawing; nothing while it shows the current one. */
export function StalePinNote({
  drawing,
  pinned,
  pinnedVersionId,
  labelOf = (version, index) => shortVersionLabel(version, index, LONGEST_LABEL),
  onUpdate,
}: {
  drawing: VersionedDrawing;
  /** What is pinned, as the note calls it */
  pinned: "link" | "viewport";
  pinnedVersionId: string | undefined;
  labelOf?: (version: { label?: string }, index: number) => string;
  onUpdate: () => void;
}) {
  if (!isOlderVersion(drawing, pinnedVersionId)) return null;
  const labelOfId = (id: string | undefined) => {
    const index = drawing.versions.findIndex((version) => version.id === id);
    const version = drawing.versions[index];
    return version && labelOf(version, index);
  };
  const current = labelOfId(drawing.versions.at(-1)?.id);
  const shown = labelOfId(pinnedVersionId) ?? "an older version";
  return (
    <PinnedVersionNote
      title={`${current} available`}
      message={`This ${pinned} is still on ${shown}. Update to show the current tip, or keep the pin.`}
      buttonLabel={`Update to ${current}`}
      onUpdate={onUpdate}
    />
  );
}
