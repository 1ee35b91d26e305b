/*
 * Fills the two side panels to suit the active pane. Two tables give a component for each kind of
 * view, and each panel selects its own by the active view of the scene, so a change of view swaps
 * the component. The tables are typed as complete records: a new kind of view does not compile
 * until both have an entry for it.
 */
import { type ComponentType, useRef } from "react";
import type { ViewKind } from "../../foundations/model/scene";
import { pressButtonsWithoutFocus } from "../../foundations/views/controls/buttons";
import { PhysicalViewAside } from "../../physical/views/inspector/PhysicalViewAside";
import { PartsPalette } from "../../physical/views/palette/PartsPalette";
import { activeWallplate } from "../../plates/model/plateVersions";
import { PlateConnectorPalette } from "../../plates/views/PlateConnectorPalette";
import { PlatePanel } from "../../plates/views/PlatePanel";
import { SchematicInspector } from "../../schematic/views/inspector/SchematicInspector";
import { SchematicNamePanel } from "../../schematic/views/inspector/SchematicPagePanel";
import { DevicePalette } from "../../schematic/views/palette/DevicePalette";
import { SheetInspector } from "../../sheets/views/inspector/SheetInspector";
import { SheetPalette } from "../../sheets/views/SheetPalette";
import { editorStore, useEditor } from "../../store/editorStore";
import styles from "./AppRoot.module.css";
import { PanelBoundary } from "./failedParts";
import { ResizableLeftAside } from "./ResizableLeftAside";
import { SelectionInSight } from "./SelectionInSight";

/** What can be dragged onto a drawing, by the kind of the active pane. */
const palettes: Readonly<Record<ViewKind, ComponentType>> = {
  schematic: DevicePalette,
  elevation: PartsPalette,
  section: PartsPalette,
  plan: PartsPalette,
  // Wrapped here because this palette needs a callback. The wrapper is made once with the table;
  // made while drawing, it would be a new component type each time and lose its state.
  plate: () => <PlateConnectorPalette onPlace={addToActivePlate} />,
  sheet: SheetPalette,
};

/** What the right panel tells of the active pane's drawing and its selection. */
const inspectors: Readonly<Record<ViewKind, ComponentType>> = {
  schematic: () => (
    <>
      <SchematicNamePanel />
      <SchematicInspector />
    </>
  ),
  sheet: SheetInspector,
  elevation: PhysicalViewAside,
  section: PhysicalViewAside,
  plan: PhysicalViewAside,
  plate: PlatePanel,
};

export function PalettePanel() {
  // The selector gives the component itself. Elevation, section and plan share one, so a change
  // between them keeps the palette mounted with its state.
  const Palette = useEditor((state) => palettes[state.scene.view.active]);
  return (
    <ResizableLeftAside>
      <PanelBoundary shows="this panel">
        <Palette />
      </PanelBoundary>
    </ResizableLeftAside>
  );
}

export function InspectorPanel() {
  const Inspector = useEditor((state) => inspectors[state.scene.view.active]);
  // SelectionInSight searches this element and sets its scroll position, so the ref belongs on the
  // element that scrolls.
  const panel = useRef<HTMLElement>(null);
  return (
    <aside
      ref={panel}
      className={styles.inspector}
      aria-label="Inspector"
      onMouseDown={pressButtonsWithoutFocus}
    >
      <div className={styles.properties}>
        <PanelBoundary shows="these properties">
          <Inspector />
        </PanelBoundary>
      </div>
      <SelectionInSight panel={panel} />
    </aside>
  );
}

/**
 * Looks up the plate when a connector is placed, not when the palette is drawn, so it goes to the
 * plate active at that moment. Without one nothing happens.
 */
function addToActivePlate(face: string): void {
  const { scene, addWallplateConnection } = editorStore.getState();
  const plate = activeWallplate(scene);
  if (plate) addWallplateConnection(plate.id, face);
}
