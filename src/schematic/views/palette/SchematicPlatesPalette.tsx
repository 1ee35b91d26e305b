import { useMemo, useState } from "react";
import { plateMime } from "../../../foundations/model/editing/dragTypes";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { PaletteFolder, PaletteRow } from "../../../foundations/views/controls/paletteRows";
import { LibraryItemMenu } from "../../../library/views/LibraryItemMenu";
import { platesNotOnSchematic } from "../../../plates/model/plateVersions";
import { editorStore, useEditor } from "../../../store/editorStore";
import { allSchematicDevices } from "../../model/devices/deviceLookups";
import { platePicture } from "./blockPictures";

/** The wall plates of the project that no device on the schematic stands for yet. */
export function SchematicPlatesPalette() {
  const scene = useEditor((state) => state.scene);
  const plates = useMemo(
    () => platesNotOnSchematic(scene.wallplates ?? [], allSchematicDevices(scene)),
    [scene],
  );
  const [isOpen, setIsOpen] = useState(true);
  const { createWallplate, placeWallplate, removeWallplateFromLibrary } = editorStore.getState();
  return (
    <PaletteFolder
      title="Plates"
      count={plates.length || undefined}
      open={isOpen}
      onOpenChange={setIsOpen}
      headerEnd={
        <TextButton label="New wall plate" onClick={() => createWallplate(true)}>
          + NEW
        </TextButton>
      }
    >
      {plates.map((plate) => (
        <LibraryItemMenu
          key={plate.id}
          name={plate.name}
          onDelete={() => removeWallplateFromLibrary(plate.id)}
        >
          <PaletteRow
            label={plate.name}
            title="Click to place · drag onto the schematic"
            drag={{ type: plateMime, data: plate.id }}
            picture={platePicture(plate)}
            onPlace={() => placeWallplate(plate.id)}
          />
        </LibraryItemMenu>
      ))}
    </PaletteFolder>
  );
}
