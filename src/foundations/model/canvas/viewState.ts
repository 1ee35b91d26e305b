/*
 * Turns stored or edited view states into ones whose panes, active index and active kind agree.
 * `readViewState` builds a new state from unknown data, while `fixPanes` repairs an existing one
 * in place; both fill the panes through `filledPanes`. `putViewInPane` relies on `paneForView`,
 * which runs that repair before it picks an index, and then writes kind, index and active view
 * together. Divider shares and remembered pages are cleaned entry by entry, apart from the panes.
 */
import { newRecord } from "../files/storedRecords";
import { isRecord } from "../files/unknownValues";
import type { Id, PaneSplits, ViewKind, ViewState } from "../scene";
import { isViewKind, viewKinds } from "./viewKinds";

// ── Panes ────────────────────────────────────────────────────────────────────

type PaneLayout = ViewState["layout"];

export function paneCount(layout: PaneLayout): 1 | 2 | 3 {
  if (layout === "triple") return 3;
  return layout === "double" ? 2 : 1;
}

function defaultPanes(layout: PaneLayout, active: ViewKind = "elevation"): ViewKind[] {
  const count = paneCount(layout);
  if (count === 1) return [active];
  // These kinds take pane 0 in any layout. A plan does so only with one or two panes, since the
  // triple defaults already end with it.
  const opensWithActive = active === "schematic" || active === "sheet";
  if (count === 3) {
    return opensWithActive ? [active, "elevation", "plan"] : ["elevation", "section", "plan"];
  }
  return opensWithActive || active === "plan" ? [active, "elevation"] : ["elevation", "section"];
}

/** A clean view state from whatever a project file holds. */
export function readViewState(stored: unknown): ViewState {
  const found = isRecord(stored) ? stored : {};
  const layout = found.layout === "single" || found.layout === "triple" ? found.layout : "double";
  const wanted = isViewKind(found.active) ? found.active : "elevation";
  const panes = filledPanes(layout, wanted, Array.isArray(found.panes) ? found.panes : []);

  const storedIndex = found.activePaneIndex;
  // `Number.isFinite` converts nothing, so a stored "1" counts as no index and the first pane with
  // the wanted kind is looked up instead.
  const index = Number.isFinite(storedIndex)
    ? Math.trunc(storedIndex as number)
    : panes.indexOf(wanted);
  // Also catches the -1 of a kind that no pane shows. The active kind is then read from this pane,
  // so it can differ from the stored one.
  const activePaneIndex = index >= 0 && index < panes.length ? index : 0;

  return newRecord<ViewState>({
    layout,
    panes,
    activePaneIndex,
    active: panes[activePaneIndex] ?? wanted,
    panePages: readPanePages(found.panePages),
    paneSplits: normalizePaneSplits(found.paneSplits),
  });
}

/** Stored kinds move up over unknown ones; the places left over get their default kind. */
function filledPanes(layout: PaneLayout, active: ViewKind, stored: unknown[]): ViewKind[] {
  const known = stored.filter(isViewKind);
  // Mapping over the defaults fixes the length to the layout's pane count: surplus stored kinds
  // are dropped, and missing ones are filled by position.
  return defaultPanes(layout, active).map((kind, i) => known[i] ?? kind);
}

/** Repairs the view state in place; every change of panes begins with it. */
export function fixPanes(view: ViewState): void {
  // Older projects call the double layout "side-by-side".
  if ((view.layout as string) === "side-by-side") view.layout = "double";
  const wanted = isViewKind(view.active) ? view.active : "elevation";
  view.panes = filledPanes(view.layout, wanted, view.panes ?? []);

  // Index -1 finds nothing in an array, so a missing index takes the same path as one out of
  // range.
  const focused = view.panes[view.activePaneIndex ?? -1];
  if (focused === undefined) view.activePaneIndex = Math.max(0, view.panes.indexOf(view.active));
  view.active = view.panes[view.activePaneIndex ?? 0] ?? wanted;
}

/** The pane in which a view should open. `avoid` names a kind that should stay visible. */
function paneForView(view: ViewState, kind: ViewKind, avoid?: ViewKind): number {
  // Changes `view` before choosing, because the steps below need a full pane list and a valid
  // active index.
  fixPanes(view);
  const showing = view.panes.indexOf(kind);
  if (showing >= 0) return showing;
  const active = view.activePaneIndex ?? 0;
  const others = view.panes.map((_, i) => i).filter((i) => i !== active);
  // Prefers the first inactive pane that doesn't show `avoid`. Without `avoid` the search matches
  // nothing and the first inactive pane is taken; a single layout has none and reuses its active
  // pane.
  return others.find((i) => avoid !== undefined && view.panes[i] !== avoid) ?? others[0] ?? active;
}

/** Shows the view in `paneForView` and makes that pane the active one. */
export function putViewInPane(view: ViewState, kind: ViewKind, avoid?: ViewKind): void {
  const pane = paneForView(view, kind, avoid);
  // These three fields must change together, or the active kind would no longer be the one in the
  // active pane.
  view.panes[pane] = kind;
  view.activePaneIndex = pane;
  view.active = kind;
}

// ── Dividers and remembered pages ────────────────────────────────────────────

/**
 *   double            triple
 *   ┌─────┬─────┐     ┌───────┬────┐
 *   │  0  │  1  │     │       │ 1  │ tripleSide: height of pane 1
 *   │     │     │     │   0   ├────┤
 *   │     │     │     │       │ 2  │
 *   └─────┴─────┘     └───────┴────┘
 *   doublePrimary     triplePrimary: width of pane 0
 */
export const defaultPaneSplits: Readonly<Required<PaneSplits>> = {
  doublePrimary: 0.5,
  triplePrimary: 1.4 / 2.4,
  tripleSide: 0.5,
};

const paneSplitRanges: Readonly<Record<keyof PaneSplits, readonly [low: number, high: number]>> = {
  doublePrimary: [0.2, 0.8],
  triplePrimary: [0.35, 0.75],
  tripleSide: [0.2, 0.8],
};

function clampSplit(value: number, low: number, high: number): number {
  // NaN would pass through `Math.min` and `Math.max`, so it becomes the low end, as does either
  // infinity.
  return Number.isFinite(value) ? Math.min(high, Math.max(low, value)) : low;
}

export function normalizePaneSplits(stored: unknown): PaneSplits | undefined {
  if (!isRecord(stored)) return undefined;
  const splits: PaneSplits = {};
  // Walking the known keys drops foreign ones. A number out of range is kept at the limit, so 0.95
  // for `doublePrimary` becomes 0.8, while other types are skipped.
  for (const key of Object.keys(paneSplitRanges) as (keyof PaneSplits)[]) {
    const value = stored[key];
    if (typeof value === "number") splits[key] = clampSplit(value, ...paneSplitRanges[key]);
  }
  return Object.keys(splits).length > 0 ? splits : undefined;
}

function readPanePages(stored: unknown): ViewState["panePages"] {
  if (!Array.isArray(stored) || stored.length === 0) return undefined;
  // A damaged entry becomes an empty record instead of being removed, so that the entries after it
  // keep their index.
  return stored.map((entry) => {
    const pages: Partial<Record<ViewKind, Id>> = {};
    if (!isRecord(entry)) return pages;
    for (const kind of viewKinds) {
      const id = entry[kind];
      // Blank ids are left out; others are stored untrimmed.
      if (typeof id === "string" && id.trim() !== "") pages[kind] = id;
    }
    return pages;
  });
}
