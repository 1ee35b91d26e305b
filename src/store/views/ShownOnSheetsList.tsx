import type { Id, Scene } from "../../foundations/model/scene";
import { useStableSelector } from "../../foundations/views/controls/stableValue";
import { jumpChipClass, PropertySection } from "../../foundations/views/fields/propertyRows";
import type { DocumentRef } from "../../physical/model/walls/drawingScales";
import {
  shownOnEntryLabel,
  viewportsShowingDocument,
} from "../../sheets/model/viewports/documentRefs";
import { editorStore, useSceneInWork } from "../editorStore";
import styles from "./ShownOnSheetsList.module.css";

/** The guide points at the first jump of each list. */
const firstJumpIds = {
  drawing: "jump-to-sheet-viewport",
  callout: "jump-to-callout-sheet",
  plate: "jump-to-plate-device-sheet",
};

/** The sheets that show a drawing, with a way to each. */
export function ShownOnSheetsList({
  target,
  noun,
  list = "drawing",
  wallTagId,
}: {
  target: DocumentRef;
  /** What the drawing is called when no sheet shows it: "plan" */
  noun: string;
  list?: keyof typeof firstJumpIds;
  /** Leaves out viewports that follow another wall tag. */
  wallTagId?: Id;
}) {
  const entries = useSceneInWork(
    useStableSelector((scene: Scene) => viewportsShowingDocument(scene, target, wallTagId)),
  );
  return (
    <div className={styles.list}>
      <PropertySection>Shown on</PropertySection>
      {entries.length === 0 && <p className={styles.none}>No sheet shows this {noun}.</p>}
      {entries.map((entry, index) => {
        const { viewportId } = entry;
        const label = shownOnEntryLabel(entry, entries);
        return (
          <div key={viewportId} className={styles.row}>
            <span className={styles.label} title={label}>
              {label}
            </span>
            <button
              type="button"
              id={index === 0 ? firstJumpIds[list] : undefined}
              className={jumpChipClass}
              aria-label={`Sheet ${label}`}
              onClick={() => editorStore.getState().openSheetViewport(viewportId)}
            >
              Sheet
            </button>
          </div>
        );
      })}
    </div>
  );
}
