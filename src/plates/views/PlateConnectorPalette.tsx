/*
 * Lists the connectors for a plate in folders by family, or as one flat list while a search is
 * typed. A row hands over the id of its face in two ways: a click passes it to the callback, and a
 * drag carries it as data.
 */
import { Box } from "lucide-react";
import { useState } from "react";
import { plateFaceMime, platePaletteExpandedKey } from "../../foundations/model/editing/dragTypes";
import { PanelLayout, useOpenFolders } from "../../foundations/views/controls/CollapsibleSection";
import {
  CollapseAllButton,
  PaletteFolder,
  PaletteHead,
  PaletteNote,
  PaletteRow,
  SearchField,
} from "../../foundations/views/controls/paletteRows";
import { catalogueCategoryIcon } from "../../library/views/libraryControls";
import { plateInsertGroups } from "../model/plateFaces";
import { ConnectorIcon } from "./ConnectorIcon";

/**
 * The groups depend on no props, so they are worked out once on load.
 */
const families = plateInsertGroups();

/** The connectors that can be put into a plate, by family. */
export function PlateConnectorPalette({ onPlace }: { onPlace: (face: string) => void }) {
  const openFamilies = useOpenFolders(platePaletteExpandedKey);
  const [text, setText] = useState("");
  // Spaces alone count as no search.
  const query = text.trim().toLowerCase();
  const rows = (faces: readonly { id: string; label: string }[]) =>
    faces.map(({ id, label }) => <PlateFaceButton key={id} {...{ id, label, onPlace }} />);

  // Search results have no folders, so there is nothing to collapse while they are shown.
  const header = (
    <PaletteHead title="Connectors">
      {query === "" && <CollapseAllButton onClick={openFamilies.closeAll} />}
    </PaletteHead>
  );
  // Family, label and drawing name are joined, so a query can match one of them or run from the
  // family into the label. An empty query is part of every text: all connectors match then, which
  // keeps the note about no matches away.
  const matches = families.flatMap(({ name, faces }) =>
    // The drawings have the names that others use, such as rj45.
    faces.filter(({ label, symbol = "" }) =>
      `${name} ${label} ${symbol}`.toLowerCase().includes(query),
    ),
  );
  return (
    <PanelLayout header={header}>
      <SearchField placeholder="Search connectors…" value={text} onChange={setText} />
      {query !== "" && rows(matches)}
      {matches.length === 0 && <PaletteNote>No connectors match.</PaletteNote>}
      {query === "" &&
        families.map(({ name, faces }) => (
          <PaletteFolder
            key={name}
            title={name}
            icon={catalogueCategoryIcon(name) ?? Box}
            count={faces.length}
            open={openFamilies.isOpen(name)}
            onOpenChange={(open) => openFamilies.setOpen(name, open)}
          >
            {rows(faces)}
          </PaletteFolder>
        ))}
    </PanelLayout>
  );
}

function PlateFaceButton({
  id,
  label,
  onPlace,
}: {
  id: string;
  label: string;
  onPlace: (face: string) => void;
}) {
  return (
    <PaletteRow
      icon={<ConnectorIcon face={id} />}
      label={label}
      title="Click to place · drag onto the plate"
      drag={{ type: plateFaceMime, data: id }}
      onPlace={() => onPlace(id)}
    />
  );
}
