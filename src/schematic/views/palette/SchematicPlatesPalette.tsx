/*
 * Lists the wall plates that still wait for a place on the schematic, and lets the user create,
 * place or delete them. The list is worked out from the scene at hand, so a plate leaves it once a
 * device stands for it. Placing, by click or drag, hands over just the plate's id.
 */
import { useState } from "react";
import { useShallow } from "zustand/react/shallow";
import { plateMime } from "../../../foundations/model/editing/dragTypes";
import { allSchematicDevices } from "../../../foundations/model/editing/schematicRecords";
import {
  NewItemButton,
  PaletteFolder,
  PaletteRow,
} from "../../../foundations/views/controls/paletteRows";
import { LibraryItemMenu } from "../../../library/views/LibraryItemMenu";
import { platesNotOnSchematic, wallplateById } from "../../../plates/model/plateVersions";
import { editorStore, useSceneInWork } from "../../../store/editorStore";
import { platePicture } from "./blockPictures";

/** The wall plates of the project that no device on the schematic stands for yet. */
export function SchematicPlatesPalette() {
  // useShallow compares the result entry by entry, so a scene change that leaves the same plates
  // in the list causes no new render. A scene without wall plates counts as an empty list.
  const plates = useSceneInWork(
    useShallow((scene) => platesNotOnSchematic(scene.wallplates ?? [], allSchematicDevices(scene))),
  );
  const [isOpen, setIsOpen] = useState(true);
  const { placeWallplate, removeWallplateFromLibrary } = editorStore.getState();
  return (
    <PaletteFolder
      title="Plates"
      count={plates.length || undefined}
      open={isOpen}
      onOpenChange={setIsOpen}
      headerEnd={<NewItemButton label="New wall plate" onClick={createPlate} />}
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

/** Its block has no jacks yet, and doesn't tell where they come from. */
function createPlate(): void {
  // The store is asked for its state again after this call, because the scene fetched before it
  // would not hold the new plate's name.
  const id = editorStore.getState().createWallplate(true);
  const name = wallplateById(editorStore.getState().scene, id)?.name;
  const userMessage = `“${name}” has no connectors yet. Press “Plate” on the right to add them.`;
  editorStore.setState({ userMessage });
}
