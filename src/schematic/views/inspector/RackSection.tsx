/*
 * Shows which rack a device is assigned to, lets the user put it into another one, and edits the
 * size of its body. Assigning takes two steps: a menu picks a rack, then a slot picker asks for
 * the position, and only that second step writes to the store. Both the device row and the wall
 * plate row are built from the same note and button. The size section works separately and is
 * locked for a device that is itself a rack.
 */
import { useRef, useState } from "react";
import { findComponentAnywhere } from "../../../foundations/model/editing/componentDrawings";
import type { Id, Product, Scene, SchematicDevice } from "../../../foundations/model/scene";
import { MenuItemButton, TextButton } from "../../../foundations/views/controls/buttons";
import { CollapsibleSection } from "../../../foundations/views/controls/CollapsibleSection";
import { PopupMenu } from "../../../foundations/views/controls/PopupMenu";
import { NumberStepper } from "../../../foundations/views/fields/NumberStepper";
import { GeometryRow, PropertyRow, Select } from "../../../foundations/views/fields/propertyRows";
import { rackSeriesOf } from "../../../library/model/parts/rackCatalogue";
import { rackSummaryText } from "../../../library/model/products";
import { rackSizeOptionOf, rackSizeOptions } from "../../../library/model/rackSizes";
import { assignedRack, projectRacks, sceneRacks } from "../../../physical/model/racks/projectRacks";
import { editorStore, useSceneInWork } from "../../../store/editorStore";
import { rackNameInProject } from "../../../store/model/drawingPlaces";
import { panelForDevice } from "../../../store/model/equalEquipment";
import {
  deviceRackSize,
  isRackDevice,
  resolveDeviceSize,
} from "../../model/devices/deviceRackFacts";
import styles from "./inspector.module.css";
import { RackSlotPicker } from "./RackSlotPicker";

/**
 * The product may be unknown. Size lookups get it as undefined then, and the name in the slot
 * picker falls back from the trimmed device label to the product name and at last to "Device".
 */
interface RackProps {
  device: SchematicDevice;
  product: Product | undefined;
}

/** The rack of a device that fits into one, and the way there. */
export function RackSection({ device, product }: RackProps) {
  // A device without a rack size has nothing to assign, so the row is left out as a whole. The row
  // for wall plates stays and drops only the button.
  if (!deviceRackSize(device, product)) return null;
  return (
    <div className={styles.line}>
      <AssignedRackNote device={device} />
      <AssignButton {...{ device, product }} />
    </div>
  );
}

/** The same for a wall plate, with the size of its panel, which may be none for a rack. */
export function RackAssignRow({ device, product }: RackProps) {
  return (
    <>
      <PropertyRow label="Rack">
        <span className={styles.fill}>{product ? rackSummaryText(product) : "—"}</span>
        {deviceRackSize(device, product) && <AssignButton {...{ device, product }} />}
      </PropertyRow>
      <AssignedRackNote device={device} />
    </>
  );
}

function AssignedRackNote({ device }: Pick<RackProps, "device">) {
  // There are three outcomes: a name for a rack that was found, nothing for a device without an
  // assignment, and the problem text when the device carries a rack id but no name was found for
  // it.
  const rackName = useSceneInWork((scene) => {
    const rack = assignedRack(device, scene);
    return rack && rackNameInProject(scene, rack);
  });
  if (rackName) return <p className={styles.note}>Assigned: {rackName}</p>;
  if (!device.assignedRackId) return null;
  return <p className={styles.problem}>Assigned rack missing from design</p>;
}

/** Offers the racks of the project; the device goes into one when its place there is chosen. */
function AssignButton({ device, product }: RackProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [menuOpen, setMenuOpen] = useState(false);
  // Keeps the id and not the rack, which is looked up anew in each render. The picker thus works
  // on the rack as it is now, and closes by itself if that rack is no longer among those offered.
  const [pickedRackId, setPickedRackId] = useState<Id | null>(null);
  const scene = useSceneInWork((inWork) => inWork);
  // Needed twice: the picker opens only if there is a size, and the size is spread into the
  // candidate that it places.
  const room = deviceRackSize(device, product);
  // What an older version saved to the library has no rails.
  const racks = projectRacks(scene).filter(rackSeriesOf);
  const pickedRack = racks.find(({ id }) => id === pickedRackId);
  // The panel that already stands for this device in the picked rack, if there is one. Its id goes
  // along with the candidate, so a move within the rack can be told from a new item.
  const ownPanel = pickedRack && panelForDevice(scene, device, pickedRack.id);

  return (
    <>
      <TextButton ref={button} expanded={menuOpen} onClick={() => setMenuOpen(!menuOpen)}>
        Assign
      </TextButton>
      {menuOpen && (
        <PopupMenu
          at={{ under: button, align: "end" }}
          label="Racks"
          onClose={() => setMenuOpen(false)}
        >
          {racks.length === 0 && <MenuItemButton label={noRacksText(scene)} disabled />}
          {racks.map((rack) => (
            <MenuItemButton
              key={rack.id}
              label={rackNameInProject(scene, rack)}
              isCurrent={rack === assignedRack(device, scene)}
              onClick={() => {
                // Closes the menu and opens the slot picker in one update. The device keeps its
                // present assignment until a position is chosen, so cancelling there changes
                // nothing.
                setMenuOpen(false);
                setPickedRackId(rack.id);
              }}
            />
          ))}
          {device.assignedRackId && (
            <MenuItemButton
              label="Clear assignment"
              onClick={() => {
                setMenuOpen(false);
                // Null removes the assignment. The entry depends on the stored id and not on a
                // rack being found, so an assignment to a missing rack can be cleared as well.
                editorStore.getState().assignSchematicDeviceRack(device.id, null);
              }}
            />
          )}
        </PopupMenu>
      )}
      {pickedRack && room && (
        <RackSlotPicker
          rack={pickedRack}
          deviceLabel={device.label.trim() || product?.displayName || "Device"}
          candidate={{ ...room, itemId: ownPanel?.id }}
          onCancel={() => setPickedRackId(null)}
          onPlace={(position) => {
            const { placeSchematicDeviceInRack } = editorStore.getState();
            const isPlaced = placeSchematicDeviceInRack(device.id, pickedRack.id, position);
            // If the store does not place the device, the picker stays open and another position
            // can be tried.
            if (isPlaced) setPickedRackId(null);
          }}
        />
      )}
    </>
  );
}

/**
 * Explains an empty menu. One plan with a rack is enough for the first text, even if the other
 * plans have none; a scene without plan documents counts as having no racks.
 */
function noRacksText({ planDocuments = [] }: Scene): string {
  return planDocuments.some((plan) => sceneRacks(plan).length > 0)
    ? "A rack has to stand at a marked wall"
    : "No racks in this design";
}

/** Room in a rack, and the measures of the body. */
export function DeviceSizeSection({ device, product }: RackProps) {
  // The size is worked out from the device, its product and this drawn component together, so the
  // fields below may show measures that are not stored on the device itself.
  const component = useSceneInWork((scene) =>
    findComponentAnywhere(scene, device.elevationComponentId),
  );
  const isRack = useSceneInWork((scene) => isRackDevice(scene, device));
  const { setSchematicDeviceRu, setSchematicDeviceSize } = editorStore.getState();
  const size = resolveDeviceSize(device, product, component);
  // Builds one measure field. The key both reads the shown value and names the property to write,
  // so committing a height of 2 sends only h: 2 and leaves width and depth alone. Depth may be 0,
  // while width and height start at 0.1. A commit of null writes nothing.
  const side = (letter: string, name: string, key: keyof typeof size) => ({
    letter,
    control: (
      <NumberStepper
        ariaLabel={name}
        value={size[key]}
        min={key === "d" ? 0 : 0.1}
        max={999}
        step={0.1}
        parseFeet
        disabled={isRack}
        onCommit={(inches) =>
          inches !== null && setSchematicDeviceSize(device.id, { [key]: inches })
        }
      />
    ),
  });
  // A rack has both its rack units and its three measures disabled here. For other devices the two
  // kinds of entry go through separate store actions, one taking the id of a size option and the
  // other a measure in inches.
  return (
    <CollapsibleSection title="Size" persistKey="ondrel.ui.schematic.size">
      <PropertyRow label="RU">
        <Select
          label="Rack units"
          disabled={isRack}
          value={rackSizeOptionOf(device, product).id}
          options={rackSizeOptions.map(({ id, label }) => ({ value: id, label }))}
          onChange={(optionId) => setSchematicDeviceRu(device.id, optionId)}
        />
      </PropertyRow>
      <GeometryRow pairs={[side("W", "Width", "w"), side("H", "Height", "h")]} />
      <GeometryRow pairs={[side("D", "Depth", "d")]} />
    </CollapsibleSection>
  );
}
