import { useState } from "react";
import type { SceneComponent } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import {
  componentProductInfo,
  type LibraryDetails,
  missingLibraryFields,
} from "../../../library/model/libraryChoices";
import { libraryState } from "../../../library/services/libraryState";
import { SaveToLibraryDialog } from "../../../library/views/SaveToLibraryDialog";
import { useEditor } from "../../../store/editorStore";
import { writtenPanelText } from "../../model/racks/rackItems";
import styles from "./inspector.module.css";

/** Makes a part of the component. What a part needs and the component lacks is asked for first. */
export function SaveToLibraryButton({ component }: { component: SceneComponent }) {
  const [asked, setAsked] = useState<LibraryDetails | null>(null);
  const saveComponent = useEditor((state) => state.saveComponentToLibrary);

  function save(details: LibraryDetails): void {
    setAsked(null);
    const partNumber = component.model?.trim() || details.name;
    saveComponent(component.id, { ...details, partNumber });
  }

  function start(): void {
    // A rack panel has no label of its own: it is called what is written on it.
    const label = writtenPanelText(component) ?? component.label;
    const details = componentProductInfo({ ...component, label }, libraryState());
    if (missingLibraryFields(details).length > 0) setAsked(details);
    else save(details);
  }
  return (
    <div className={styles.last}>
      <TextButton wide onClick={start}>
        Save to library
      </TextButton>
      {asked && (
        <SaveToLibraryDialog
          kind="elevation-parts"
          nameLabel="Name"
          initial={asked}
          missing={missingLibraryFields(asked)}
          onCancel={() => setAsked(null)}
          onSave={save}
        />
      )}
    </div>
  );
}
