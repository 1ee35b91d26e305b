/*
 * Draws the panel from which parts are placed on drawings: a tree of folders, or one flat list of
 * matches while the search field holds more than blanks. Rows and folders don't open dialogs
 * themselves. They send a request up through onRequest, and the panel's one request state decides
 * which dialog stands in the footer. Which folders are open is kept apart for the three folder
 * levels and handed down as the folders draw themselves recursively. Placing a part and deleting a
 * user's own part skip the request and go straight to the store or the library service.
 */
import { useMemo, useState } from "react";
import { partMime } from "../../../foundations/model/editing/dragTypes";
import type { Id } from "../../../foundations/model/scene";
import {
  type OpenFolders,
  PanelLayout,
  useOpenFolders,
} from "../../../foundations/views/controls/CollapsibleSection";
import {
  CollapseAllButton,
  NewItemButton,
  PaletteFolder,
  PaletteHead,
  PaletteNote,
  PaletteRow,
  SearchField,
} from "../../../foundations/views/controls/paletteRows";
import { RowWindow } from "../../../foundations/views/controls/RowWindow";
import {
  buildFolderTree,
  elevationPartFolderPath,
  type FolderPath,
  listElevationFolders,
} from "../../../library/model/libraryFolders";
import {
  builtInElevationParts,
  type ElevationPart,
  elevationPartLabel,
  elevationPartMap,
  searchElevationParts,
} from "../../../library/model/parts/elevationParts";
import {
  type FolderOpenKey,
  ownUserParts,
  type PartsFolder,
  partsPanelTree,
} from "../../../library/model/partsPanelTree";
import {
  createElevationFolder,
  moveElevationFolder,
  movePartsToFolder,
} from "../../../library/services/folderMoves";
import { libraryState } from "../../../library/services/libraryState";
import { deleteUserItem } from "../../../library/services/userLibraryEditing";
import { MoveToFolderDialog, NewFolderDialog } from "../../../library/views/FolderDialogs";
import { LibraryItemMenu, LinkLibraryItemDialog } from "../../../library/views/LibraryItemMenu";
import { LibraryMenu } from "../../../library/views/LibraryMenu";
import {
  catalogueCategoryIcon,
  categoryIcon,
  detailOfOwnItem,
  useUserLibrary,
} from "../../../library/views/libraryControls";
import { editorStore } from "../../../store/editorStore";
import { partPicture } from "./partPicture";

/** What the user is about to do with something in the panel. */
type Request =
  | { kind: "link" | "movePart"; id: Id; name: string }
  | { kind: "moveFolder"; path: FolderPath; name: string }
  | { kind: "newFolder"; parent: FolderPath };

type OnRequest = (request: Request) => void;

/**
 * Shared by the head of the panel and the note for an empty search, so both buttons carry the same
 * label and do the same.
 */
const newPart = {
  label: "New part",
  // The void drops what the action gives back, so the click handler returns nothing.
  onClick: () => void editorStore.getState().addBlankComponent(),
};

/** Everything that can be placed on elevations, sections and plans. */
export function PartsPalette() {
  const library = useUserLibrary();
  const openFolders = useOpenPartFolders();
  const [text, setText] = useState("");
  // Null means that no dialog is open. There is one slot, so a new request replaces the one before
  // it.
  const [request, setRequest] = useState<Request | null>(null);
  // Blanks alone don't count as a search: "  " trims to "" and the folders stay. The search itself
  // gets the text untrimmed.
  const isSearching = text.trim() !== "";

  // Both read the user's libraries and where he has put things.
  const folders = useMemo(() => partsPanelTree(library), [library]);
  // Worked out also while nobody searches, but shown only when isSearching is true. The memo keeps
  // other renders, such as opening a dialog, from searching again.
  const found = useMemo(
    () => searchElevationParts(text, builtInElevationParts, ownUserParts(library)),
    [text, library],
  );
  // The empty parent path in the head's menu stands for the top level. Collapsing is not offered
  // during a search, because the flat list has no folders to close.
  return (
    <PanelLayout
      header={
        <PaletteHead title="Device Library">
          <NewItemButton {...newPart} />
          <LibraryMenu
            kind="elevation-parts"
            onNewFolder={() => setRequest({ kind: "newFolder", parent: [] })}
          />
          {!isSearching && <CollapseAllButton onClick={openFolders.closeAll} />}
        </PaletteHead>
      }
      footer={request && <RequestDialog request={request} onClose={() => setRequest(null)} />}
    >
      <SearchField
        id="partLibrarySearch"
        placeholder="Search parts…"
        value={text}
        onChange={setText}
      />
      {isSearching && found.length === 0 && (
        <PaletteNote>
          No parts match. <NewItemButton {...newPart} />
        </PaletteNote>
      )}
      {isSearching ? (
        <PartRows parts={found} withManufacturer onRequest={setRequest} />
      ) : (
        folders.map((folder) => (
          <FolderRow
            key={folder.name}
            folder={folder}
            openFolders={openFolders}
            onRequest={setRequest}
          />
        ))
      )}
    </PanelLayout>
  );
}

interface OpenPartFolders {
  /**
   * Gives the open states of one level, to be asked with the key of a folder on that same level.
   */
  ofLevel: (level: FolderOpenKey["level"]) => OpenFolders;
  closeAll: () => void;
}

/** Folders of different levels may have the same key. */
function useOpenPartFolders(): OpenPartFolders {
  // Three hook calls in a fixed order, as React requires, so they must not move into a condition
  // or a loop of changing length. The property names have to match the level values of
  // FolderOpenKey, since ofLevel looks them up by those.
  const levels = {
    category: useOpenFolders("ondrel.ui.palette.openCats.v2"),
    subcategory: useOpenFolders("ondrel.ui.palette.openSubs.v2"),
    group: useOpenFolders("ondrel.ui.palette.openGroups.v2"),
  };
  return {
    ofLevel: (level) => levels[level],
    closeAll() {
      // Inside the loop, closeAll is the function of one level and hides the method of the same
      // name, so this does not call itself. The functions are called without their object and must
      // not depend on "this".
      for (const { closeAll } of Object.values(levels)) closeAll();
    },
  };
}

/**
 * Shows one folder with its own parts first and its subfolders after them, drawn by this same
 * component. Names serve as React keys, so two folders under one parent must not share a name.
 */
function FolderRow({
  folder,
  openFolders,
  onRequest,
}: {
  folder: PartsFolder;
  openFolders: OpenPartFolders;
  onRequest: OnRequest;
}) {
  const { name, path, openKey, isBuiltIn, parts, children, partCount } = folder;
  // Open states of the folder's own level. Asking another level with this key could find a
  // different folder that happens to have the same key.
  const siblings = openFolders.ofLevel(openKey.level);
  // A path with one name is a top folder: a length of 1 gives it an icon, while a length of 2 or
  // more makes it nested and without one.
  const isTop = path.length === 1;
  const icon = isBuiltIn ? catalogueCategoryIcon(name) : categoryIcon(name);
  // Only a folder that the user has just made tells that it is empty.
  const count = partCount > 0 || (isTop && !isBuiltIn) ? partCount : undefined;
  // A new folder gets this folder's path as its parent, while a move names the folder itself. The
  // note about emptiness needs both lists to be empty, so a folder that holds only subfolders
  // doesn't show it.
  return (
    <LibraryItemMenu
      name={name}
      onNewFolder={() => onRequest({ kind: "newFolder", parent: path })}
      onMove={() => onRequest({ kind: "moveFolder", path, name })}
    >
      <PaletteFolder
        title={name}
        icon={isTop ? icon : undefined}
        count={count}
        nested={!isTop}
        open={siblings.isOpen(openKey.key)}
        onOpenChange={(open) => siblings.setOpen(openKey.key, open)}
      >
        <PartRows parts={parts} onRequest={onRequest} />
        {children.map((child) => (
          <FolderRow key={child.name} folder={child} {...{ openFolders, onRequest }} />
        ))}
        {parts.length + children.length === 0 && <PaletteNote>Nothing here yet.</PaletteNote>}
      </PaletteFolder>
    </LibraryItemMenu>
  );
}

/**
 * RowWindow takes one height for the whole list, so what a PartRow draws has to fit into it
 * whatever the part.
 */
const PART_ROW_HEIGHT = 24;
/**
 * Taller, for the search results, whose rows also show a detail.
 */
const ROW_HEIGHT_WITH_MANUFACTURER = 36;

/**
 * Passes the parts through a RowWindow, both for a folder and for the search results. The flag
 * changes the row height and the manufacturer together, and the two have to stay in step.
 */
function PartRows({
  parts,
  withManufacturer = false,
  onRequest,
}: {
  parts: readonly ElevationPart[];
  /** Where no folder tells whose parts they are */
  withManufacturer?: boolean;
  onRequest: OnRequest;
}) {
  return (
    <RowWindow
      items={parts}
      rowHeight={withManufacturer ? ROW_HEIGHT_WITH_MANUFACTURER : PART_ROW_HEIGHT}
    >
      {(part) => (
        <PartRow
          key={part.id}
          part={part}
          manufacturer={withManufacturer ? (part.make ?? "") : undefined}
          onRequest={onRequest}
        />
      )}
    </RowWindow>
  );
}

function PartRow({
  part,
  manufacturer,
  onRequest,
}: {
  part: ElevationPart;
  /**
   * Undefined means that the row shows no manufacturer. An empty string means that it should, but
   * the part has no make. PartRow treats the two differently, so they must not be merged.
   */
  manufacturer: string | undefined;
  onRequest: OnRequest;
}) {
  const { id } = part;
  const name = elevationPartLabel(part);
  // Either false, for a part in the built-in map, or the two extra menu actions for a part of the
  // user's own. Spreading false into the props adds nothing, so built-in parts get neither link
  // nor delete.
  const ofUser = !elevationPartMap.has(id) && {
    onLink: () => onRequest({ kind: "link", id, name }),
    onDelete: () => deleteUserItem(id, "elevation-parts"),
  };
  // Moving is offered for built-in parts as well, since only the link and delete actions hang on
  // ofUser. An own part goes through detailOfOwnItem even when its make is "", because the test is
  // against undefined and not for an empty text. A drag carries just the part's id.
  return (
    <LibraryItemMenu
      name={name}
      onMove={() => onRequest({ kind: "movePart", id, name })}
      {...ofUser}
    >
      <PaletteRow
        label={name}
        detail={ofUser && manufacturer !== undefined ? detailOfOwnItem(manufacturer) : manufacturer}
        title="Click to place in view, or drag onto the drawing"
        drag={{ type: partMime, data: id }}
        picture={partPicture(part)}
        onPlace={() => editorStore.getState().addComponentFromPart(id)}
      />
    </LibraryItemMenu>
  );
}

/**
 * Chooses the dialog by the kind of request. The early returns narrow the type step by step, so
 * their order matters to the code below them.
 */
function RequestDialog({ request, onClose }: { request: Request; onClose: () => void }) {
  // Linking needs no folders, so it leaves before the folder tree is built.
  if (request.kind === "link") {
    return <LinkLibraryItemDialog side="module" {...request} onClose={onClose} />;
  }
  // A plain read at each render, not a hook, so it may stand after the early return above.
  const library = libraryState();
  const folders = buildFolderTree(listElevationFolders(library));
  if (request.kind === "newFolder") {
    // The service gives null when no folder was made, and the dialog hears that as false.
    return (
      <NewFolderDialog
        folders={folders}
        initialParent={request.parent}
        onCreate={(parent, name) => createElevationFolder(parent, name) !== null}
        onClose={onClose}
      />
    );
  }
  // Only the two move requests are left here. TypeScript narrows the request through this
  // constant, which works as long as the request is not reassigned.
  const isFolder = request.kind === "moveFolder";
  const move = (target: FolderPath) =>
    isFolder ? moveElevationFolder(request.path, target) : movePartsToFolder([request.id], target);
  // A folder may go to the top level, but a part has to land in some folder. The dialog gets the
  // present folder only for a part, and the path of the moving folder only for a folder.
  return (
    <MoveToFolderDialog
      name={request.name}
      current={isFolder ? undefined : elevationPartFolderPath(request.id, library)}
      folders={folders}
      movingFolder={isFolder ? request.path : undefined}
      allowRoot={isFolder}
      onMove={move}
      onClose={onClose}
    />
  );
}
