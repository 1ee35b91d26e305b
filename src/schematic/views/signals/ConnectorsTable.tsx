/*
 * Lets the user search, edit, add and delete the connectors of a project. The table holds just the
 * search text and the group for the next new connector; the connectors come in with the standards,
 * and each edit goes to the editor store by connector id. Group choices are gathered from the
 * connectors themselves, so there is no separate list of groups to keep in step.
 */
import { X } from "lucide-react";
import { useState } from "react";
import type { ConnectorDef, SchematicStandards } from "../../../foundations/model/scene";
import { RowIconButton } from "../../../foundations/views/controls/buttons";
import { DraftTextInput, Select, TextInput } from "../../../foundations/views/fields/propertyRows";
import { editorStore } from "../../../store/editorStore";
import styles from "./signals.module.css";
import { NewEntryField } from "./standardsControls";

const otherGroup = "Other";

/** All connectors of the project. */
export function ConnectorsTable({ standards }: { standards: SchematicStandards }) {
  const [query, setQuery] = useState("");
  const [newGroup, setNewGroup] = useState(otherGroup);
  const { connectors } = standards;
  // The set drops repeats and keeps the order of first use: connectors in Video, Audio, Video give
  // Video, Audio, Other. "Other" is added so that there is a choice even with no connectors. All
  // connectors count here, not just those the search leaves, so a search doesn't shorten the
  // choices.
  const names = new Set([...connectors.map(({ group }) => group), otherGroup]);
  const groups = [...names].map((name) => ({ value: name, label: name }));
  const listed = connectors.filter((connector) => mentions(connector, query));
  return (
    <div className={styles.editor}>
      <div className={styles.head}>
        <TextInput
          className={styles.search}
          aria-label="Search connectors"
          placeholder="Search connectors"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        The physical jacks. A port's Format decides what it wires to; the Connector is the jack
        printed in the schedule.
      </div>
      <div className={styles.scroll}>
        <table id="connectorsTable" className={styles.table}>
          <thead>
            <tr>
              <th>Connector</th>
              <th>Search names</th>
              <th>Group</th>
              <th>Default for</th>
              <th>
                <span className={styles.unseen}>Delete</span>
              </th>
            </tr>
          </thead>
          <tbody>
            {listed.map((connector) => (
              <ConnectorRow key={connector.id} {...{ connector, standards, groups }} />
            ))}
          </tbody>
        </table>
        {listed.length === 0 && <p className={styles.empty}>No connector matches.</p>}
      </div>
      <NewEntryField
        label="New connector label"
        placeholder="New connector, e.g. SFP+"
        button="Add connector"
        buttonId="connectorAdd"
        onAdd={(label) => editorStore.getState().addConnectorDef(label, newGroup)}
      >
        <Select
          className={styles.group}
          label="New connector group"
          value={newGroup}
          options={groups}
          onChange={setNewGroup}
        />
      </NewEntryField>
    </div>
  );
}

/** Looks for the very text: here the user reads the list, and wants to see why an entry is in it. */
function mentions({ label, id, group, aliases = [] }: ConnectorDef, query: string): boolean {
  const text = query.trim().toLowerCase();
  // An empty query is contained in any text, so it lists all connectors. Case is ignored on both
  // sides.
  return [label, id, group, ...aliases].some((name) => name.toLowerCase().includes(text));
}

/**
 * The label field is named for screen readers by the id, which stays the same while the label is
 * being typed; the other controls use the label.
 */
function ConnectorRow({
  connector: { id, label, aliases = [], group },
  standards,
  groups,
}: {
  connector: ConnectorDef;
  standards: SchematicStandards;
  groups: readonly { value: string; label: string }[];
}) {
  const { updateConnectorDef, deleteConnectorDef } = editorStore.getState();
  // The link is stored on the format, so the column is found by looking back from the connector.
  // It is for reading only here.
  const defaultFor = standards.formats.filter(({ defaultConnector }) => defaultConnector === id);
  return (
    <tr>
      <td>
        <TextInput
          aria-label={`${id} label`}
          value={label}
          onChange={({ target }) => updateConnectorDef(id, { label: target.value })}
        />
      </td>
      <td>
        <DraftTextInput
          aria-label={`${label} search names`}
          placeholder="Other names, comma separated"
          title="Other names that find this connector, comma separated"
          value={aliases.join(", ")}
          onCommit={(text) => {
            // An empty piece becomes an empty array, which flatMap drops: "SFP, , LC," gives SFP
            // and LC. This is done on commit, not at each keystroke, where a comma just typed
            // would vanish again.
            const names = text.split(",").flatMap((name) => name.trim() || []);
            // Without names the field is cleared rather than set to an empty list; readers here
            // take a missing list as empty.
            updateConnectorDef(id, { aliases: names.length > 0 ? names : undefined });
          }}
        />
      </td>
      <td>
        <Select
          className={styles.group}
          label={`${label} group`}
          value={group}
          options={groups}
          onChange={(next) => updateConnectorDef(id, { group: next })}
        />
      </td>
      <td className={styles.plain}>{defaultFor.map((format) => format.label).join(", ")}</td>
      <td className={styles.delete}>
        <RowIconButton icon={X} label={`Delete ${label}`} onClick={() => deleteConnectorDef(id)} />
      </td>
    </tr>
  );
}
