import type { PhysicalView, ViewKind } from "../scene";

export const viewKinds: readonly ViewKind[] = [
  "schematic",
  "plan",
  "elevation",
  "section",
  "sheet",
  "plate",
];

export function isViewKind(value: unknown): value is ViewKind {
  return (viewKinds as readonly unknown[]).includes(value);
}

export function isPhysicalView(kind: ViewKind): kind is PhysicalView {
  return kind === "plan" || kind === "elevation" || kind === "section";
}

/** Elevation and section show the same wall, from its front and from its side. */
export function isWallView(kind: ViewKind): kind is Exclude<PhysicalView, "plan"> {
  return kind === "elevation" || kind === "section";
}

export function physicalViewOr(kind: ViewKind, fallback: PhysicalView = "elevation"): PhysicalView {
  return isPhysicalView(kind) ? kind : fallback;
}

/** A single drawing, as buttons and lists call it. */
export const drawingLabels: Readonly<Record<Exclude<ViewKind, "sheet">, string>> = {
  schematic: "Schematic",
  elevation: "Elevation",
  section: "Section",
  plan: "Plan",
  plate: "Plate",
};

/** Titles under drawings on sheets. */
export const viewTitles: Readonly<Record<Exclude<ViewKind, "sheet">, string>> = {
  elevation: "ELEVATION",
  section: "SECTION",
  plan: "PLAN",
  schematic: "SIGNAL FLOW DIAGRAM",
  plate: "PLATE",
};

interface PaneKindOption {
  value: ViewKind;
  label: string;
  /** Name under which the guide points at the button; only pane 0 carries it. */
  helpId: string;
}

/** The buttons that switch the kind of a pane, in their order. */
export const paneKindOptions: readonly PaneKindOption[] = [
  { value: "section", label: "Section", helpId: "pane-kind-section" },
  { value: "elevation", label: "Elevation", helpId: "pane-kind-elevation" },
  { value: "plan", label: "Plan", helpId: "pane-kind-plan" },
  { value: "schematic", label: "Schematic", helpId: "pane-kind-schematic" },
  { value: "plate", label: "Plates", helpId: "pane-kind-plate" },
  { value: "sheet", label: "Sheet", helpId: "pane-kind-sheet" },
];

/** The kind of view in which an editor opens. */
export function viewForEditorMode(mode: string): ViewKind {
  return mode === "schematic" || mode === "sheet" ? mode : "elevation";
}
