import { Trash2 } from "lucide-react";
import { cameraKey } from "../../../foundations/model/canvas/camera";
import { paneKindOptions } from "../../../foundations/model/canvas/viewKinds";
import type { Id, ViewKind } from "../../../foundations/model/scene";
import { endTyping } from "../../../foundations/services/typedText";
import { ActivePane, ShownPage } from "../../../foundations/views/canvas/paneContext";
import {
  HelpButton,
  pressButtonsWithoutFocus,
  RowIconButton,
  SmallPillButton,
  TextButton,
} from "../../../foundations/views/controls/buttons";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import { ToolRow } from "../../../foundations/views/controls/ToolRow";
import { editorStore, useEditor } from "../../../store/editorStore";
import { paneShownPage } from "../../../store/model/panePages";
import {
  deletePageLabel,
  deleteShownPage,
  type PageKind,
  pageKindOfView,
} from "../../commands/pageCommands";
import { panePageList } from "../../model/panePageList";
import { PanelBoundary } from "../failedParts";
import { PageStepper } from "./PageStepper";
import { PaneEditor } from "./PaneEditor";
import styles from "./WorkspacePane.module.css";

const newPageNames: Record<ViewKind, string> = {
  plan: "New plan page",
  plate: "New wall plate",
  schematic: "New schematic",
  sheet: "New sheet page",
  elevation: "New elevation",
  section: "New elevation",
};

/** One pane: the kind of drawing, its page, and the editor of that kind. */
export function WorkspacePane({
  paneIndex,
  view,
  onNewPage,
}: {
  paneIndex: number;
  view: ViewKind;
  onNewPage: (kind: PageKind) => void;
}) {
  const isActive = useEditor((state) => (state.scene.view.activePaneIndex ?? 0) === paneIndex);
  const pageId = useEditor((state) => paneShownPage(state.scene, paneIndex, view));
  function activate(): void {
    if (isActive) return;
    // The inspector turns to this pane's drawing: a name typed there belongs to the last one.
    endTyping();
    editorStore.getState().focusPane(paneIndex);
  }
  return (
    <section
      aria-label={`Pane ${paneIndex + 1}`}
      className={`${styles.pane} ${isActive ? styles.active : ""}`}
      // On the way down: the pane is the active one before any control in it sees the press.
      onPointerDownCapture={activate}
      // A press that ends typing in another pane does nothing else, and comes as this alone.
      onMouseDownCapture={activate}
      onFocusCapture={(event) => {
        if (event.target.matches(":focus-visible")) activate();
      }}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: only for the buttons in it */}
      <div className={styles.header} data-ground="raised" onMouseDown={pressButtonsWithoutFocus}>
        <ViewTabs paneIndex={paneIndex} view={view} />
        <PageNavigator paneIndex={paneIndex} view={view} pageId={pageId} onNewPage={onNewPage} />
      </div>
      {/* Another kind starts anew: nothing of the old editor carries over. */}
      <div key={view} className={styles.editor}>
        <PanelBoundary shows="this drawing">
          <ActivePane value={isActive}>
            <ShownPage value={pageId}>
              <PaneEditor
                {...{ paneIndex, view, pageId }}
                cameraKey={pageId && cameraKey(paneIndex, view, pageId)}
              />
            </ShownPage>
          </ActivePane>
        </PanelBoundary>
      </div>
    </section>
  );
}

/** The guide points at the controls of the first pane alone, so only they have ids. */
function ViewTabs({ paneIndex, view }: { paneIndex: number; view: ViewKind }) {
  const setPaneView = useEditor((state) => state.setPaneView);
  const shown = paneKindOptions.find((option) => option.value === view)?.label;
  return (
    <ToolRow label={`Shows: ${shown}`} className={styles.tabs} chosen={view}>
      {paneKindOptions.map(({ value, label, helpId }) => (
        <SmallPillButton
          key={value}
          id={paneIndex === 0 ? helpId : undefined}
          active={value === view}
          onClick={() => setPaneView(paneIndex, value)}
        >
          {label}
        </SmallPillButton>
      ))}
    </ToolRow>
  );
}

function PageNavigator({
  paneIndex,
  view,
  pageId,
  onNewPage,
}: {
  paneIndex: number;
  view: ViewKind;
  pageId: string | null;
  onNewPage: (kind: PageKind) => void;
}) {
  const { title, items, count } = useEditor(
    useStableSelector(({ scene }) => panePageList(scene, view)),
  );
  const deleteLabel = deletePageLabel(view, count);
  const olderVersion = items.find((item) => item.id === pageId)?.olderVersion;
  return (
    <div className={styles.pages}>
      <PageStepper
        index={items.findIndex((item) => item.id === pageId)}
        count={count}
        title={title}
        items={items}
        onGo={(index) => {
          const item = items[index];
          if (item) editorStore.getState().setPanePage(paneIndex, item.id);
        }}
      />
      {pageId && olderVersion && <OlderVersionMark drawingId={pageId} label={olderVersion} />}
      {deleteLabel && (
        <RowIconButton
          icon={Trash2}
          tone="danger"
          label={deleteLabel}
          onClick={() => void deleteShownPage(paneIndex, view)}
        />
      )}
      <div className={styles.commands}>
        <span className={styles.help}>
          <HelpButton topic="versions#a-new-drawing" />
        </span>
        <TextButton
          id={paneIndex === 0 ? "pane-new" : undefined}
          title={newPageNames[view]}
          label={newPageNames[view]}
          onClick={() => onNewPage(pageKindOfView(view))}
        >
          <span className={styles.newLabel}>+ NEW</span>
        </TextButton>
      </div>
    </div>
  );
}

/** What is edited in an older version stays there, and it may look just like the one in work. */
function OlderVersionMark({ drawingId, label }: { drawingId: Id; label: string }) {
  const openLast = useEditor((state) => state.openVersionWith);
  return (
    <span className={styles.version}>
      <TextButton
        tone="caution"
        title={`This is ${label}. Press to open the newest version.`}
        onClick={() => openLast(drawingId)}
      >
        <span className={styles.versionLabel}>{label}</span>
      </TextButton>
    </span>
  );
}
