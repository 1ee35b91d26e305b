/*
 * Offers the actions that take a device out of its drawing: updating its library product, saving
 * it as a new one, and placing it on an elevation or a plan. Saving goes straight to the store
 * when the library details are complete and through a dialog when some are missing. Both ways end
 * in save, which asks first if the library holds a product under the same id with other jacks.
 * Updating also waits for a confirmation.
 */
import { useState } from "react";
import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import type { Id, Product, SchematicDevice } from "../../../foundations/model/scene";
import { askConfirm } from "../../../foundations/services/questions";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { productPortsFromDevice, renamedParts } from "../../../library/model/deviceProducts";
import { type LibraryDetails, missingLibraryFields } from "../../../library/model/libraryChoices";
import {
  isCustomProductId,
  isLegacyProductId,
  newProductId,
} from "../../../library/model/productLookup";
import { deviceLibraryFields, joinManufacturerAndPart } from "../../../library/model/productNames";
import { blankProductId, isBuiltInProductId } from "../../../library/model/products";
import { userSchematicProduct } from "../../../library/model/userLibrary";
import { libraryState } from "../../../library/services/libraryState";
import { SaveToLibraryDialog } from "../../../library/views/SaveToLibraryDialog";
import { editorStore } from "../../../store/editorStore";
import { usePageQuestion } from "../../../store/views/usePageQuestion";
import styles from "./inspector.module.css";

/** What leads from a device to the user's library, and to other drawings. */

interface LibraryActionsProps {
  /** The drawing of the device on the active page */
  selectedId: Id;
  /**
   * The device whose details and ports are saved. DeviceInspector passes the master here, while
   * selectedId may name a copy.
   */
  device: SchematicDevice;
  product: Product | undefined;
}

export function LibraryActions({ selectedId, device, product }: LibraryActionsProps) {
  const [dialogOpen, setDialogOpen] = useState(false);
  const details = deviceLibraryFields(device, product);
  // An empty list lets the save button skip the dialog; otherwise the dialog opens and is told
  // which fields to ask for.
  const missing = missingLibraryFields(details);

  async function updateProduct(): Promise<void> {
    // Without a product, or without a changed name, this is falsy and the question carries no
    // message about the name that stays.
    const renamed = product && renamedParts(device, product);
    const isConfirmed = await askConfirm({
      title: "Replace the current library item with these new settings?",
      ...(renamed && {
        message: `It stays “${product.displayName}”. To have “${renamed.full}” in your library too, choose Save to library.`,
      }),
      confirmLabel: "Update Product",
    });
    // The store is read after the answer, so the update works on the state at that time. A refusal
    // changes nothing.
    if (isConfirmed) editorStore.getState().updateProductFromDevice(selectedId);
  }

  async function save(saved: LibraryDetails): Promise<void> {
    const { name: partNumber, manufacturer, category, subcategory } = saved;
    const displayName = joinManufacturerAndPart(manufacturer, partNumber);
    const names = { displayName, manufacturer, partNumber };
    // A refusal leaves here before the dialog closes, so the user can still change the part number
    // and try again.
    if (!(await mayBeSaved(device, names))) return;
    // The category path of the old product is passed on only if neither category field was
    // missing. If the dialog had to ask for the category, the path is left out and the chosen
    // category and subcategory stand alone.
    const isFiled = !missing.includes("category") && !missing.includes("subcategory");
    editorStore.getState().saveDeviceAsNewProduct(device.id, {
      ...names,
      category,
      subcategory,
      ...(isFiled && product && { categoryPath: product.category }),
    });
    // Has no effect when the save came straight from the button, as the dialog was not open.
    setDialogOpen(false);
  }

  const note = updateNote(device.productId);
  return (
    <>
      {note && <p className={styles.note}>{note}</p>}
      <div className={styles.buttons}>
        {isCustomProductId(device.productId) && (
          <TextButton
            id="deviceUpdateProduct"
            title="Replace the saved device with this one."
            onClick={() => void updateProduct()}
          >
            Update product
          </TextButton>
        )}
        <TextButton
          id="deviceSaveToLibrary"
          title="Save this device to use in other drawings."
          onClick={() => (missing.length > 0 ? setDialogOpen(true) : void save(details))}
        >
          Save to library
        </TextButton>
      </div>
      {dialogOpen && (
        <SaveToLibraryDialog
          kind="schematic-products"
          nameLabel="Part #"
          initial={details}
          missing={missing}
          onCancel={() => setDialogOpen(false)}
          onSave={(saved) => void save(saved)}
        />
      )}
    </>
  );
}

/** The library may have it already, saved from another project with other jacks. */
async function mayBeSaved(
  { id, ports }: SchematicDevice,
  names: Parameters<typeof newProductId>[0],
): Promise<boolean> {
  const { productOverrides } = editorStore.getState().scene;
  const library = libraryState();
  // Works out the id that the new product would get and looks for it in the user's library, so a
  // clash is found before anything is written.
  const stored = userSchematicProduct(newProductId(names, productOverrides, library), library);
  // Nothing stored, or a stored product with equal ports, needs no question. Only the ports are
  // compared; other differences do not lead to one.
  if (!stored || isSameTree(stored.ports, productPortsFromDevice(id, ports))) return true;
  return askConfirm({
    title: "Replace the current library item with these new settings?",
    message: `Your library has another “${stored.name}”, saved from another project.`,
    confirmLabel: "Update Product",
  });
}

/** Why the device has no product that it could update. */
function updateNote(productId: Id): string | null {
  // Custom products have the update button and need no explanation. Built-in ones get neither
  // button nor note.
  if (isCustomProductId(productId) || isBuiltInProductId(productId)) return null;
  if (isLegacyProductId(productId)) {
    return "Legacy role devices can’t update the built-in catalog. Save to library to file a new one.";
  }
  // The blank product stands for a device not yet filed; any other id that gets this far has the
  // general text.
  return productId === blankProductId
    ? "This device is not in the library yet."
    : "Update requires a product id on this device.";
}

/** Puts the device on an elevation or a plan. */
export function PlaceActions({ deviceId }: { deviceId: Id }) {
  // One dialog serves both buttons, since choosePage is told which kind of page to ask for.
  const { choosePage, dialog } = usePageQuestion();
  // The elevation call places the device at once on the chosen page, whereas the plan call only
  // begins the placing.
  const { placeSchematicOnElevation, beginPlaceSchematicOnPlan } = editorStore.getState();
  return (
    <div className={styles.buttons}>
      <TextButton
        onClick={() => choosePage("elevation", (id) => placeSchematicOnElevation(deviceId, id))}
      >
        Place on Elevation
      </TextButton>
      <TextButton
        onClick={() => choosePage("plan", (id) => beginPlaceSchematicOnPlan(deviceId, id))}
      >
        Place on plan…
      </TextButton>
      {dialog}
    </div>
  );
}
