/*
 * Shows a format's common connectors as a row of chips that can be reordered, removed and added
 * to. The chips are drawn from the format passed in, and each edit builds a complete new list of
 * ids for onChange, so the row changes only when the owner passes the format back. The default
 * connector is drawn apart and stays in front, while the others move by drag or by keyboard
 * through one shared function. A popup with a search field supplies new connectors and stays open
 * between additions.
 */
import { type DragEvent, type KeyboardEvent, useRef, useState } from "react";
import type { Id, SchematicStandards, SignalFormat } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { MenuHeading, PopupMenu } from "../../../foundations/views/controls/PopupMenu";
import { TextInput } from "../../../foundations/views/fields/propertyRows";
import { addableConnectorGroups } from "../../../signals/model/ports/portKits";
import {
  canonicalFormatConnectors,
  connectorLabelOf,
  defaultConnectorOf,
  hasCanonicalConnectorOrder,
  moveFormatConnector,
  withFormatConnector,
} from "../../../signals/model/standards/connectorLookups";
import styles from "./signals.module.css";

interface ListProps {
  format: SignalFormat;
  standards: SchematicStandards;
  /** The guide points at the first list of the table. */
  isFirst: boolean;
  /**
   * Gets the whole list in its new order, with the default still among the ids, not just the
   * change.
   */
  onChange: (connectorIds: Id[]) => void;
}

/** The connectors that a format offers first, in an order that the user can change. */
export function CommonConnectorList({ format, standards, isFirst, onChange }: ListProps) {
  const { label, connectors = [] } = format;
  // The chip being dragged, and below it the chip it hovers over. Both are null outside a drag
  // that began in this list.
  const [dragged, setDragged] = useState<Id | null>(null);
  const [target, setTarget] = useState<Id | null>(null);
  const defaultId = defaultConnectorOf(format.id, standards);
  // Positions in this list differ from those in connectors. With connectors a, b, c and default a,
  // the list is b, c, and index 0 means b. Moves are therefore passed on as ids, not as indexes.
  const others = connectors.filter((id) => id !== defaultId);
  const nameOf = (id: Id) => connectorLabelOf({ connector: id }, standards);

  // Compares by identity: when the same array comes back there was nothing to move, and onChange
  // stays silent, so no empty edit is reported.
  function move(id: Id, to: Id | undefined): void {
    const next = to === undefined ? connectors : moveFormatConnector(format, id, to);
    if (next !== connectors) onChange(next);
  }

  // Runs on a drop and again when the drag ends, which the browser also reports for a cancelled
  // drag. Running twice does no harm.
  function endDrag(): void {
    setDragged(null);
    setTarget(null);
  }

  /** Asked as the pointer comes in and with its moves: a quick drop was asked about only once. */
  const acceptOn = (id: Id) => (event: DragEvent) => {
    // Returning without preventDefault leaves the browser's refusal in place. So a chip takes
    // neither itself nor something dragged in from another list or program.
    if (dragged === null || dragged === id) return;
    // An element is no drop target by default; without this call the browser would not send the
    // drop event.
    event.preventDefault();
    // Has to agree with the effectAllowed set at the start of the drag, or the browser refuses the
    // drop.
    event.dataTransfer.dropEffect = "move";
    setTarget(id);
  };
  const dropOn = (id: Id) => ({
    "data-drop": target === id || undefined,
    onDragEnter: acceptOn(id),
    onDragOver: acceptOn(id),
    // Browsers report entering the new element before leaving the old one, so this can clear a
    // target that was just set. The next dragover sets it again.
    onDragLeave: () => setTarget(null),
    onDrop(event: DragEvent) {
      // Keeps the browser from handling the dropped text in its own way.
      event.preventDefault();
      if (dragged !== null) move(dragged, id);
      endDrag();
    },
  });

  function moveByKey(event: KeyboardEvent, index: number): void {
    // Other keys are not in the table and give undefined, so the function ends without touching
    // the event.
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    const id = others[index];
    // Past either end there is no neighbour: Left on the first chip asks for index -1, Right on
    // the last for one beyond the list. Both give undefined and nothing moves.
    const neighbour = step && event.altKey ? others[index + step] : undefined;
    if (id === undefined || neighbour === undefined) return;
    // Alt with an arrow can also be a browser shortcut for going back or forward, which must not
    // happen while the chip moves.
    event.preventDefault();
    move(id, neighbour);
  }

  return (
    <div className={styles.chips}>
      {defaultId && (
        <span
          role="note"
          className={styles.chip}
          aria-label={`${nameOf(defaultId)}, default connector for ${label}`}
          title="The default connector stays first. Change it in Default connector."
          {...dropOn(defaultId)}
        >
          {nameOf(defaultId)}
          <small>default</small>
        </span>
      )}
      {others.map((id, index) => (
        <span
          key={id}
          className={styles.chip}
          data-dragged={dragged === id || undefined}
          {...dropOn(id)}
        >
          <button
            type="button"
            draggable
            className={styles.handle}
            title="Drag to reorder. Alt+Left or Alt+Right moves it too."
            aria-label={`${nameOf(id)}, Common connector ${index + 1} of ${others.length} for ${label}`}
            onDragStart={(event) => {
              event.dataTransfer.effectAllowed = "move";
              // Some browsers start no drag without data. The drop itself does not read it, but
              // goes by the dragged state.
              event.dataTransfer.setData("text/plain", id);
              setDragged(id);
            }}
            onDragEnd={endDrag}
            onKeyDown={(event) => moveByKey(event, index)}
          >
            {nameOf(id)}
          </button>
          <button
            type="button"
            title="Remove from Common connectors"
            aria-label={`Remove ${nameOf(id)} from ${label} Common connectors`}
            onClick={() => onChange(connectors.filter((other) => other !== id))}
          >
            ×
          </button>
        </span>
      ))}
      <ConnectorPicker
        id={isFirst ? "formatAddCommonConnector" : undefined}
        {...{ format, standards }}
        onAdd={(id) => onChange(withFormatConnector(format, id, standards))}
      />
      {!hasCanonicalConnectorOrder(format, standards) && (
        <TextButton
          tone="quiet"
          title="Put the default first, then the Connectors tab's order"
          label={`Put ${label} Common connectors back in standard order`}
          onClick={() => onChange(canonicalFormatConnectors(format, standards))}
        >
          Standard order
        </TextButton>
      )}
    </div>
  );
}

/** Offers the connectors that the format does not list yet. It stays open for the next one. */
function ConnectorPicker({
  id,
  format,
  standards,
  onAdd,
}: {
  id: string | undefined;
  format: SignalFormat;
  standards: SchematicStandards;
  onAdd: (connectorId: Id) => void;
}) {
  const button = useRef<HTMLButtonElement>(null);
  const search = useRef<HTMLInputElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [query, setQuery] = useState("");
  // The groups are worked out only while the popup is open, so the closed pickers of a long table
  // cost next to nothing.
  const groups = isOpen ? addableConnectorGroups(format, standards, query) : [];

  // Serves both the button and the popup's onClose. Clearing the query each time means that the
  // popup opens with the full list.
  function toggle(): void {
    setQuery("");
    setOpen(!isOpen);
  }

  // Used for clicks, and keeps the query, so several matches of one search can be added in a row.
  // Enter clears it instead.
  function add(connectorId: Id): void {
    onAdd(connectorId);
    // The pressed entry is gone with its focus.
    search.current?.focus();
  }

  return (
    <>
      <TextButton
        ref={button}
        id={id}
        expanded={isOpen}
        label={`Add a common connector for ${format.label}`}
        title="Add a connector to this Format's Common connectors"
        onClick={toggle}
      >
        + Add
      </TextButton>
      {isOpen && (
        <PopupMenu
          at={{ under: button }}
          role="dialog"
          label={`Connectors for ${format.label}`}
          onClose={toggle}
        >
          <div className={styles.picker}>
            <TextInput
              ref={search}
              autoFocus
              aria-label={`Search connectors to add to ${format.label}`}
              placeholder="Search connectors"
              value={query}
              onChange={(event) => setQuery(event.target.value)}
              onKeyDown={(event) => {
                // Enter takes the topmost match, the first option of the first group. Without a
                // match the key does nothing here.
                const first = groups[0]?.options[0];
                if (event.key !== "Enter" || !first) return;
                onAdd(first.id);
                setQuery("");
              }}
            />
            <div
              role="listbox"
              tabIndex={-1}
              aria-label={`Connectors to add to ${format.label}`}
              className={styles.choices}
            >
              {groups.length === 0 && <p className={styles.empty}>No connector to add.</p>}
              {groups.map((group) => (
                <div key={group.label}>
                  <MenuHeading>{group.label}</MenuHeading>
                  {group.options.map((connector) => (
                    <button
                      key={connector.id}
                      type="button"
                      role="option"
                      aria-selected={false}
                      className={styles.choice}
                      onClick={() => add(connector.id)}
                    >
                      {connector.label}
                    </button>
                  ))}
                </div>
              ))}
            </div>
          </div>
        </PopupMenu>
      )}
    </>
  );
}
