import { flushSync } from "react-dom";
import { TextButton } from "../../foundations/views/controls/buttons";
import { editorStore } from "../../store/editorStore";

/** The field in the panel of the plate that holds its name */
export const plateNameFieldId = "plate-name";

/** For a project without plates. The name of the new one can be typed at once, or left as it is. */
export function NewPlateButton() {
  function createPlate(): void {
    flushSync(() => editorStore.getState().createWallplate(false));
    const name = document.getElementById(plateNameFieldId);
    if (!(name instanceof HTMLInputElement)) return;
    name.focus();
    name.select();
  }
  return (
    <TextButton label="New wall plate" onClick={createPlate}>
      + NEW
    </TextButton>
  );
}
