import type { ViewKind } from "../../../foundations/model/scene";
import styles from "./EmptyEditor.module.css";

/** Stands in a pane whose kind of drawing has no editor yet. */
export function EmptyEditor({ view }: { view: ViewKind }) {
  return (
    <div className={styles.surface} data-view={view}>
      Nothing to draw with here yet
    </div>
  );
}
