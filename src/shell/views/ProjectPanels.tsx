import type { ComponentType } from "react";
import type { ViewKind } from "../../foundations/model/scene";
import { DeviceLibraryPanel } from "../../library/views/DeviceLibraryPanel";
import { PhysicalViewAside } from "../../physical/views/inspector/PhysicalViewAside";
import { activeWallplate } from "../../plates/model/plateVersions";
import { PlateConnectorPalette } from "../../plates/views/PlateConnectorPalette";
import { PlatePanel } from "../../plates/views/PlatePanel";
import { SchematicNamePanel } from "../../schematic/views/inspector/SchematicPagePanel";
import { SchematicDeviceLibrary } from "../../schematic/views/palette/SchematicDeviceLibrary";
import { SheetInspector } from "../../sheets/views/inspector/SheetInspector";
import { SheetPalette } from "../../sheets/views/SheetPalette";
import { editorStore, useEditor } from "../../store/editorStore";
import styles from "./AppRoot.module.css";
import { ResizableLeftAside } from "./ResizableLeftAside";

/** What can be dragged onto a drawing, by the kind of the active pane. */
const palettes: Partial<Record<ViewKind, ComponentType>> = {
  schematic: SchematicDeviceLibrary,
  elevation: DeviceLibraryPanel,
  section: DeviceLibraryPanel,
  plan: DeviceLibraryPanel,
  plate: () => <PlateConnectorPalette onPlace={addToActivePlate} />,
  sheet: SheetPalette,
};

/** What the right panel tells of the active pane's drawing and its selection. */
const inspectors: Partial<Record<ViewKind, ComponentType>> = {
  schematic: SchematicNamePanel,
  sheet: SheetInspector,
  elevation: () => <PhysicalViewAside view="elevation" />,
  section: () => <PhysicalViewAside view="section" />,
  plan: () => <PhysicalViewAside view="plan" />,
  plate: PlatePanel,
};

export function PalettePanel() {
  const Palette = useEditor((state) => palettes[state.scene.view.active]);
  return (
    Palette && (
      <ResizableLeftAside>
        <Palette />
      </ResizableLeftAside>
    )
  );
}

export function InspectorPanel() {
  const Inspector = useEditor((state) => inspectors[state.scene.view.active]);
  return (
    <aside className={styles.inspector} aria-label="Inspector">
      {Inspector && <Inspector />}
    </aside>
  );
}

function addToActivePlate(face: string): void {
  const { scene, addWallplateConnection } = editorStore.getState();
  const plate = activeWallplate(scene);
  if (plate) addWallplateConnection(plate.id, face);
}
