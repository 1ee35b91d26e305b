/*
 * Shows the dialog in which the signals, formats and connectors of a project are edited. The open
 * tab and the chosen signal belong to the owner and come in as props, while the standards are read
 * from the editor store and edits go straight back to it, so there is no draft to save or discard.
 * The list on the left picks the signal that the editor beside it works on. Undo and redo go
 * through a guard that remembers the scene revision at opening. Closing first takes the focus from
 * the active field, then tells the owner.
 */
import { useRef, useState } from "react";
import type { HistoryStep } from "../../../foundations/model/editing/keyboard";
import type { CableLabelPlacement, Id, SchematicStandards } from "../../../foundations/model/scene";
import { HelpButton, PillButton, TextButton } from "../../../foundations/views/controls/buttons";
import { DialogCard } from "../../../foundations/views/dialogs/DialogCard";
import { Select } from "../../../foundations/views/fields/propertyRows";
import { completeStandards } from "../../../signals/model/standards/defaultStandards";
import { formatsOfSignal } from "../../../signals/model/standards/signalLookups";
import { editorStore, useEditor } from "../../../store/editorStore";
import { sceneRevision } from "../../../store/services/sceneRevisions";
import { isPageScopedNumbering } from "../../model/wires/cableNumbers";
import { ConnectorsTable } from "./ConnectorsTable";
import { SignalEditor } from "./SignalEditor";
import styles from "./signals.module.css";
import { LineSwatch, NewEntryField } from "./standardsControls";

export type SignalsWindowTab = "formats" | "connectors";

/** Signals, formats and connectors of the project. What is edited holds at once. */
export function SignalsWindow({
  tab,
  onTab,
  signalId,
  onSignal,
  onClose,
}: {
  tab: SignalsWindowTab;
  onTab: (tab: SignalsWindowTab) => void;
  /** The first one when it is null, or gone. */
  signalId: Id | null;
  /**
   * Null drops the choice, which makes the window fall back to the first signal. A deletion uses
   * this.
   */
  onSignal: (id: Id | null) => void;
  onClose: () => void;
}) {
  // Everything below gets the completed standards, so an incomplete set in the scene still gives
  // the tables something to show. The scene itself is not changed by this.
  const standards = useEditor(({ scene }) => completeStandards(scene.schematicStandards));
  const { signalClasses, connectors } = standards;
  // A stale id does no harm: if the chosen signal was deleted or undone, the search finds nothing
  // and the first one takes over. With an empty list the result is undefined, and the hint to add
  // a signal appears instead of the editor.
  const signal = signalClasses.find(({ id }) => id === signalId) ?? signalClasses[0];

  const stepInHistory = useHistorySinceOpening();

  function close(): void {
    // A field that is being edited commits when it is left.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    // Has to follow the blur. If the owner removed the window first, the field would be gone
    // before it could commit its text.
    onClose();
  }

  return (
    <DialogCard
      large
      id="signalsWindow"
      title="Signals"
      titleEnd={
        <>
          <HelpButton topic="wires#signal-format-and-connector" />
          <WireNumberSettings />
        </>
      }
      actions={<WindowActions onClose={close} />}
      onCancel={close}
      onHistory={stepInHistory}
    >
      <div className={styles.window}>
        <div className={styles.tabs}>
          <PillButton active={tab === "formats"} onClick={() => onTab("formats")}>
            Signals and Formats
          </PillButton>
          <PillButton
            id="signalsConnectors"
            active={tab === "connectors"}
            onClick={() => onTab("connectors")}
          >
            Connectors ({connectors.length})
          </PillButton>
        </div>
        {tab === "connectors" ? (
          <ConnectorsTable standards={standards} />
        ) : (
          <div className={styles.formats}>
            <SignalList standards={standards} selectedId={signal?.id} onSelect={onSignal} />
            {signal ? (
              <SignalEditor
                key={signal.id}
                standards={standards}
                signal={signal}
                onDeleted={() => onSignal(null)}
              />
            ) : (
              <p className={styles.empty}>No signals. Add one on the left.</p>
            )}
          </div>
        )}
      </div>
    </DialogCard>
  );
}

/** What was done before the window opened lies behind it, where nobody would see it change. */
function useHistorySinceOpening(): (step: HistoryStep) => void {
  // The initialiser runs once, when the window mounts, so this stays the revision at opening
  // however often the window renders. It relies on the window being unmounted when it closes.
  const [opened] = useState(() => sceneRevision(editorStore.getState().scene));
  // A ref, because the count must outlast a render but nothing on screen depends on it.
  const undone = useRef(0);
  return (step) => {
    const { scene, undo, redo } = editorStore.getState();
    // Back at the opening revision, undo does nothing. After a single change the first undo
    // returns to that revision, and a second one is swallowed instead of reaching older work.
    if (step === "undo" && sceneRevision(scene) !== opened) {
      undo();
      undone.current += 1;
    } else if (step === "redo" && undone.current > 0) {
      // Redo goes no further than the undos counted here: after two undos, two redos pass and a
      // third is ignored. A step that was undone before the window opened therefore stays undone.
      redo();
      undone.current -= 1;
    }
  };
}

/**
 * The values are those stored with the page. The select hands back plain text that is cast to this
 * type, so an entry here must be a valid placement.
 */
const labelPlacements: readonly { value: CableLabelPlacement; label: string }[] = [
  { value: "center", label: "Center" },
  { value: "ends", label: "Ends" },
  { value: "none", label: "None" },
];

const numberScopes = [
  { value: "project", label: "Continue" },
  { value: "page", label: "Start over at 001" },
];

/** How the wires of the active page carry their numbers. */
function WireNumberSettings() {
  // Without a schematic, or with no placement stored on it, the select shows Center.
  const placement = useEditor(({ scene }) => scene.schematic?.cableLabelPlacement ?? "center");
  // Without a schematic the answer is false, so the select then shows Continue.
  const isPageScoped = useEditor(
    ({ scene }) => scene.schematic !== undefined && isPageScopedNumbering(scene.schematic),
  );
  // Taken from the store without subscribing: these are actions, and the two selectors above
  // already cause the renders that are needed.
  const { setCableLabelPlacement, setCableNumberScope } = editorStore.getState();
  return (
    <div className={styles.settings}>
      <label htmlFor="signalsWirePosition">Wire # position</label>
      <Select
        id="signalsWirePosition"
        title="Center: one number on the run. Ends: a number at each end. None: no numbers."
        value={placement}
        options={labelPlacements}
        onChange={(next) => setCableLabelPlacement(next as CableLabelPlacement)}
      />
      <label htmlFor="signalsCableNumbers">Cable numbers</label>
      <Select
        id="signalsCableNumbers"
        title="Continue uses the next number in the project. Start over begins this page at 001. Numbers already drawn stay put."
        value={isPageScoped ? "page" : "project"}
        options={numberScopes}
        onChange={(next) => setCableNumberScope(next === "page" ? "page" : "project")}
      />
    </div>
  );
}

/**
 * Renumbering and resetting take effect on the press and leave the window open; only Close calls
 * onClose. Both are store actions, called directly.
 */
function WindowActions({ onClose }: { onClose: () => void }) {
  const { renumberCables, resetSchematicStandards } = editorStore.getState();
  return (
    <>
      <TextButton
        size="dialog"
        title="Start every wire number over from 1. Pages that continue share the count. A page set to start over begins at 1 on its own."
        onClick={renumberCables}
      >
        Renumber wires
      </TextButton>
      <TextButton size="dialog" tone="danger" onClick={resetSchematicStandards}>
        Reset defaults
      </TextButton>
      <TextButton size="dialog" tone="primary" id="signalsClose" onClick={onClose}>
        Close
      </TextButton>
    </>
  );
}

/**
 * Keeps no selection of its own. A click or a new entry reports an id, and the owner sends it back
 * as selectedId.
 */
function SignalList({
  standards,
  selectedId,
  onSelect,
}: {
  standards: SchematicStandards;
  /**
   * Undefined when there are no signals, so no button is marked as pressed.
   */
  selectedId: Id | undefined;
  onSelect: (id: Id) => void;
}) {
  return (
    <div className={styles.signals}>
      {standards.signalClasses.map((signal, index) => {
        // Counted on every render from the completed standards, so the number follows edits in the
        // format table at once.
        const count = formatsOfSignal(signal.id, standards).length;
        return (
          <button
            key={signal.id}
            type="button"
            id={index === 0 ? "signalOpen" : undefined}
            className={styles.signal}
            aria-pressed={signal.id === selectedId}
            onClick={() => onSelect(signal.id)}
          >
            <LineSwatch {...signal} />
            <span className={styles.signalName}>{signal.name}</span>
            <span className={styles.count} title={count === 1 ? "1 format" : `${count} formats`}>
              {count}
            </span>
          </button>
        );
      })}
      <NewEntryField
        label="New signal name"
        placeholder="New signal, e.g. Intercom"
        button="+ Signal"
        buttonId="signalAddSignal"
        onAdd={(name) => onSelect(editorStore.getState().addSignalClass(name))}
      />
    </div>
  );
}
