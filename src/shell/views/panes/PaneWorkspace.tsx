/*
 * Lays out the panes of the drawing area, with layout buttons and a tool hint above them and
 * movable handles between them. The layout, the kinds and the shares come from the scene's view in
 * the editor store; a press or a drag writes there, and the new values come back as props. Only
 * the kind of page about to be created is local state: a pane's request sets it, which opens the
 * dialog, and cancelling or confirming clears it.
 */
import {
  type PointerEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useRef,
  useState,
} from "react";
import { isPhysicalView } from "../../../foundations/model/canvas/viewKinds";
import { defaultPaneSplits, paneCount } from "../../../foundations/model/canvas/viewState";
import type { PaneSplits, ViewKind, ViewState } from "../../../foundations/model/scene";
import { PillButton, pressButtonsWithoutFocus } from "../../../foundations/views/controls/buttons";
import { useEditor } from "../../../store/editorStore";
import { createPageFromDialog, newPageSettings, type PageKind } from "../../commands/pageCommands";
import { releasePressedControls } from "../../commands/pressedControls";
import { installToolKeys } from "../../commands/toolKeys";
import { paneToolHint } from "../../model/toolHints";
import { NewPageDialog } from "../dialogs/NewPageDialog";
import styles from "./PaneWorkspace.module.css";
import { WorkspacePane } from "./WorkspacePane";

/** Each with the lines that divide the panes in its icon. */
const layouts = [
  { layout: "single", label: "Single", title: "Single view", dividers: "" },
  { layout: "double", label: "Double", title: "Two views side by side", dividers: "M12 3v18" },
  { layout: "triple", label: "Triple", title: "Three views", dividers: "M12 3v18M12 12h10" },
] as const;

/** The drawing area: one, two or three panes, each with a page of its own. */
export function PaneWorkspace() {
  const view = useEditor((state) => state.scene.view);
  const setLayout = useEditor((state) => state.setLayout);
  const [newPageKind, setNewPageKind] = useState<PageKind | null>(null);
  // With no dependencies, both effects run on mount and not on each render; a function they return
  // is called on unmount.
  useEffect(installToolKeys, []);
  useEffect(releasePressedControls, []);
  // The key is the position, so a change of kind reaches the same WorkspacePane as a new prop. The
  // fallback serves a view that has no kind stored at that position.
  const pane = (index: number, fallback: ViewKind) => (
    <WorkspacePane
      key={index}
      paneIndex={index}
      view={view.panes[index] ?? fallback}
      onNewPage={setNewPageKind}
    />
  );
  return (
    <main className={styles.workspace}>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would be announced as a form */}
      <div
        role="group"
        aria-label={`Layout: ${view.layout}`}
        className={styles.layoutBar}
        onMouseDown={pressButtonsWithoutFocus}
      >
        {layouts.map(({ layout, label, title, dividers }) => (
          <PillButton
            key={layout}
            id={`layout-${layout}`}
            title={title}
            active={view.layout === layout}
            onClick={() => setLayout(layout)}
          >
            <LayoutIcon dividers={dividers} />
            {label}
          </PillButton>
        ))}
        <ToolHint activeView={view.active} />
      </div>
      <PaneArrangement view={view} pane={pane} />
      <NewPaneDialog kind={newPageKind} onClose={() => setNewPageKind(null)} />
    </main>
  );
}

function LayoutIcon({ dividers }: { dividers: string }) {
  return (
    <svg className={styles.layoutIcon} viewBox="0 0 24 24" aria-hidden="true">
      <rect x="2" y="3" width="20" height="18" rx="3" />
      <path d={dividers} />
    </svg>
  );
}

function ToolHint({ activeView }: { activeView: ViewKind }) {
  // The drafts are reduced to booleans: the hint depends on whether one has been started, not on
  // what it holds.
  const hint = useEditor((state) =>
    paneToolHint(state.tool, {
      conduit: state.conduitSource !== null,
      stub: state.stubSource !== null,
      wallTag: state.wallTagDraft !== null,
    }),
  );
  // Without a physical view in the active pane this is false, which React renders as nothing.
  return isPhysicalView(activeView) && hint && <span className={styles.toolHint}>{hint}</span>;
}

type MakePane = (index: number, fallback: ViewKind) => ReactNode;

function PaneArrangement({ view, pane }: { view: ViewState; pane: MakePane }) {
  const row = useRef<HTMLDivElement>(null);
  const column = useRef<HTMLDivElement>(null);
  // The defaults come first, so a scene that stores only some of the shares, or none, takes the
  // rest from them.
  const splits = { ...defaultPaneSplits, ...view.paneSplits };
  const count = paneCount(view.layout);

  if (count === 1) {
    return <div className={styles.panes}>{pane(0, view.active)}</div>;
  }
  // One number sets both sides: at 0.6 the second pane gets 1 - 0.6 = 0.4.
  if (count === 2) {
    return (
      <div ref={row} className={styles.panes}>
        <Share part={splits.doublePrimary}>{pane(0, "elevation")}</Share>
        <PaneSplitter
          title="Drag to resize panes"
          split="doublePrimary"
          start={splits.doublePrimary}
          divided={row}
        />
        <Share part={1 - splits.doublePrimary}>{pane(1, "section")}</Share>
      </div>
    );
  }
  // Two splits, one inside the other: triplePrimary divides the row's width, tripleSide the height
  // of its second part. With both at 0.5 the panes get a half, a quarter and a quarter of the
  // area, less the handles.
  return (
    <div ref={row} className={styles.panes}>
      <Share part={splits.triplePrimary}>{pane(0, "elevation")}</Share>
      <PaneSplitter
        title="Drag to resize columns"
        split="triplePrimary"
        start={splits.triplePrimary}
        divided={row}
      />
      <Share part={1 - splits.triplePrimary}>
        <div ref={column} className={`${styles.panes} ${styles.column}`}>
          <Share part={splits.tripleSide}>{pane(1, "section")}</Share>
          <PaneSplitter
            title="Drag to resize side panes"
            split="tripleSide"
            start={splits.tripleSide}
            divided={column}
          />
          <Share part={1 - splits.tripleSide}>{pane(2, "plan")}</Share>
        </div>
      </Share>
    </div>
  );
}

function Share({ part, children }: { part: number; children: ReactNode }) {
  // Flex-grow shares out the space left over, so the parts needn't allow for the handle's width.
  return (
    <div className={styles.share} style={{ flexGrow: part }}>
      {children}
    </div>
  );
}

/**
 * One arrow press moves a share of 0.5 to 0.52 or 0.48.
 */
const KEY_STEP = 0.02;

/** The handle between two panes; the store keeps each share within its limits. */
function PaneSplitter({
  title,
  split,
  start,
  divided,
}: {
  title: string;
  split: keyof PaneSplits;
  /** The share before the handle. */
  start: number;
  /** The element whose space is being divided. */
  divided: RefObject<HTMLDivElement | null>;
}) {
  const setPaneSplits = useEditor((state) => state.setPaneSplits);
  // This names the line, not its movement: a vertical handle moves left and right. Only tripleSide
  // lies between panes that are stacked.
  const isVertical = split !== "tripleSide";

  // The share, pointer position and size are those of the press, so each move is measured from
  // there and no error adds up. From 0.5, 100 px to the right in a row of 1000 px gives 0.5 + 100
  // / 1000 = 0.6. A pointer that goes past a limit and returns finds the handle under it again.
  function startDrag(event: PointerEvent<HTMLDivElement>): void {
    const box = divided.current?.getBoundingClientRect();
    if (!box || event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation();
    // Kept in a constant, because currentTarget no longer holds once the event has been handled.
    const handle = event.currentTarget;
    const from = isVertical ? event.clientX : event.clientY;
    // At least 1, so that a box without extent doesn't lead to a division by zero.
    const size = Math.max(isVertical ? box.width : box.height, 1);
    // Captured, so that no editor under the pointer sees the drag.
    handle.setPointerCapture(event.pointerId);
    const move = (moved: globalThis.PointerEvent) => {
      const to = isVertical ? moved.clientX : moved.clientY;
      setPaneSplits({ [split]: start + (to - from) / size });
    };
    // Capture is lost on release and on cancelling alike, so one event ends both. A listener left
    // behind would go on writing shares from this drag's start during the next one.
    const end = () => {
      handle.removeEventListener("pointermove", move);
      handle.removeEventListener("lostpointercapture", end);
    };
    handle.addEventListener("pointermove", move);
    handle.addEventListener("lostpointercapture", end);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule cannot be dragged
    <div
      role="separator"
      aria-orientation={isVertical ? "vertical" : "horizontal"}
      aria-label={title}
      aria-valuenow={Math.round(start * 100)}
      tabIndex={0}
      title={title}
      className={`${styles.splitter} ${isVertical ? styles.vertical : styles.horizontal}`}
      onPointerDown={startDrag}
      onKeyDown={({ key }) => {
        // The keys follow the handle's movement: less shrinks the part before it, more enlarges
        // it. The other two arrows do nothing.
        const [less, more] = isVertical ? ["ArrowLeft", "ArrowRight"] : ["ArrowUp", "ArrowDown"];
        if (key === less) setPaneSplits({ [split]: start - KEY_STEP });
        if (key === more) setPaneSplits({ [split]: start + KEY_STEP });
      }}
    />
  );
}

function NewPaneDialog({ kind, onClose }: { kind: PageKind | null; onClose: () => void }) {
  // Null while the dialog is closed, so edits to the scene don't change the selected value.
  const scene = useEditor((state) => (kind ? state.scene : null));
  if (!kind || !scene) return null;
  return (
    <NewPageDialog
      open
      {...newPageSettings(kind, scene)}
      onCancel={onClose}
      onConfirm={(choice) => {
        // Closing clears the state in the parent, but kind is this render's own constant and still
        // holds on the next line.
        onClose();
        createPageFromDialog(kind, choice);
      }}
    />
  );
}
