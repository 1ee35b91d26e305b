import type { Id } from "./values";

export type ViewKind = "schematic" | "plan" | "elevation" | "section" | "sheet" | "plate";
export type PhysicalView = "plan" | "elevation" | "section";

export interface PaneSplits {
  doublePrimary?: number;
  triplePrimary?: number;
  tripleSide?: number;
}
export interface ViewState {
  /** Older files hold "side-by-side" for "double". */
  layout: "single" | "double" | "triple";
  /** One per pane; a kind may repeat */
  panes: ViewKind[];
  /** Missing reads as 0 */
  activePaneIndex?: number;
  /** Kind of the active pane */
  active: ViewKind;
  /** For each pane, the page it last showed of each kind. */
  panePages?: Partial<Record<ViewKind, Id>>[];
  paneSplits?: PaneSplits;
}
