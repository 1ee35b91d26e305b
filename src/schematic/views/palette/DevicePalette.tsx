/*
 * Shows the devices and wall plates that can be put on a schematic page, as a tree of folders or,
 * while the user searches, as one flat list. The user's library gives the products, the products
 * give the folders, and a single state object goes down unchanged through the nested folders to
 * the rows. Rows and folders don't open dialogs themselves: they send a request up, and the
 * palette shows the dialog for it in the panel's footer. Selecting and placing go straight to the
 * editor store, which sends the selected product back down as a highlighted row.
 */
import { useMemo, useRef, useState } from "react";
import { productMime } from "../../../foundations/model/editing/dragTypes";
import type { Id, Product } from "../../../foundations/model/scene";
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
  type FolderPath,
  productFolderPath,
  productFolderPaths,
} from "../../../library/model/libraryFolders";
import {
  type ProductFolder,
  productModel,
  searchProducts,
} from "../../../library/model/productNames";
import { isBuiltInProductId } from "../../../library/model/products";
import {
  folderProductCount,
  schematicProductFolders,
  schematicProducts,
} from "../../../library/model/schematicProducts";
import { moveProductFolder, moveProductsToFolder } from "../../../library/services/folderMoves";
import { libraryState } from "../../../library/services/libraryState";
import { deleteUserItem } from "../../../library/services/userLibraryEditing";
import { MoveToFolderDialog } from "../../../library/views/FolderDialogs";
import { LibraryItemMenu, LinkLibraryItemDialog } from "../../../library/views/LibraryItemMenu";
import { LibraryMenu } from "../../../library/views/LibraryMenu";
import {
  categoryIcon,
  detailOfOwnItem,
  useUserLibrary,
} from "../../../library/views/libraryControls";
import { editorStore, useEditor } from "../../../store/editorStore";
import { roleIcon } from "../drawing/roleIcons";
import { productPicture } from "./blockPictures";
import { SchematicPlatesPalette } from "./SchematicPlatesPalette";

/** What the user is about to do with something in the palette. */
type Request =
  | { kind: "link" | "moveProduct"; id: Id; name: string }
  | { kind: "moveFolder"; path: FolderPath; name: string };

/**
 * Passed as one object through each folder level, so a deeper tree needs no further props.
 * selectedId is null while no product is selected, and then no row matches it.
 */
interface PaletteState {
  openFolders: OpenFolders;
  selectedId: Id | null;
  onRequest: (request: Request) => void;
}

/**
 * Shared by the button in the header and the one in the note for an empty search, so both do the
 * same. The store is read at the click, and void drops what the action returns.
 */
const newDevice = {
  label: "New device",
  onClick: () => void editorStore.getState().addBlankSchematicDevice(),
};

/** Everything that can be dropped on a schematic page. */
export function DevicePalette() {
  const library = useUserLibrary();
  const openFolders = useOpenFolders("ondrel.ui.schematicPalette.expanded.v2");
  const [text, setText] = useState("");
  // Null means no dialog. As there is just one slot, a new request replaces the one before, and
  // two dialogs can't be open together.
  const [request, setRequest] = useState<Request | null>(null);
  const selectedId = useEditor((state) => state.selectedPaletteProductId);

  // Both read the user's libraries and where he has put things.
  const products = useMemo(() => schematicProducts(library), [library]);
  const folders = useMemo(() => schematicProductFolders(products, library), [products, library]);
  // A keystroke changes the text alone, so it reruns this search but leaves the products and
  // folders above as they were.
  const found = useMemo(() => searchProducts(products, text), [products, text]);
  // Blanks alone don't count as a search: "  " trims to nothing, so the folders stay in view and
  // the result above goes unused.
  const isSearching = text.trim() !== "";

  const state: PaletteState = { openFolders, selectedId, onRequest: setRequest };
  return (
    <PanelLayout
      header={
        <PaletteHead title="Device Library">
          <NewItemButton id="deviceLibraryNew" {...newDevice} />
          <LibraryMenu kind="schematic-products" />
          {!isSearching && <CollapseAllButton onClick={openFolders.closeAll} />}
        </PaletteHead>
      }
      footer={
        request && <RequestDialog {...{ request, products }} onClose={() => setRequest(null)} />
      }
    >
      <SchematicPlatesPalette />
      <SearchField
        id="deviceLibrarySearch"
        placeholder="Search products…"
        value={text}
        onChange={setText}
      />
      {isSearching && found.length === 0 && (
        <PaletteNote>
          No products match. <NewItemButton {...newDevice} />
        </PaletteNote>
      )}
      {isSearching ? (
        <ProductRows products={found} labelOf={fullName} state={state} />
      ) : (
        folders.map((folder) => (
          <SchematicProductFolder
            key={folder.name}
            folder={folder}
            path={[folder.name]}
            state={state}
          />
        ))
      )}
    </PanelLayout>
  );
}

/**
 * Search results come without their folders around them, so they show the full display name. Rows
 * inside a folder are labelled by productModel instead.
 */
const fullName = ({ displayName }: Product) => displayName;

/**
 * Calls itself for each subfolder with the path grown by one name, and lists the folder's own
 * products after the subfolders. The length of the path tells the level: at 1 the folder gets a
 * category icon, above 1 it is drawn as nested.
 */
function SchematicProductFolder({
  folder,
  path,
  state,
}: {
  folder: ProductFolder;
  path: FolderPath;
  state: PaletteState;
}) {
  const { name, children, products } = folder;
  // The whole path is the key, not the name alone, so folders of the same name under different
  // parents open and close apart: ["Audio", "Mixers"] gives "Audio/Mixers", ["Video", "Mixers"]
  // gives "Video/Mixers".
  const key = path.join("/");
  return (
    <LibraryItemMenu name={name} onMove={() => state.onRequest({ kind: "moveFolder", path, name })}>
      <PaletteFolder
        title={name}
        icon={path.length === 1 ? categoryIcon(name) : undefined}
        count={folderProductCount(folder)}
        nested={path.length > 1}
        open={state.openFolders.isOpen(key)}
        onOpenChange={(open) => state.openFolders.setOpen(key, open)}
      >
        {children.map((child) => (
          <SchematicProductFolder
            key={child.name}
            folder={child}
            path={[...path, child.name]}
            state={state}
          />
        ))}
        <ProductRows products={products} labelOf={productModel} state={state} />
      </PaletteFolder>
    </LibraryItemMenu>
  );
}

/**
 * One height for all product rows, in folders and search results alike, as both are drawn by
 * ProductRows.
 */
const PRODUCT_ROW_HEIGHT = 36;

function ProductRows({
  products,
  labelOf,
  state,
}: {
  products: readonly Product[];
  labelOf: (product: Product) => string;
  state: PaletteState;
}) {
  return (
    <RowWindow items={products} rowHeight={PRODUCT_ROW_HEIGHT}>
      {(product) => (
        <SchematicProductRow
          key={product.id}
          product={product}
          label={labelOf(product)}
          isSelected={product.id === state.selectedId}
          onRequest={state.onRequest}
        />
      )}
    </RowWindow>
  );
}

function SchematicProductRow({
  product: { id, role, displayName, description = "" },
  label,
  isSelected,
  onRequest,
}: {
  product: Product;
  label: string;
  isSelected: boolean;
  onRequest: PaletteState["onRequest"];
}) {
  // A ref, because nothing drawn depends on it, and because it has to outlast the renders that a
  // change of selection causes between two presses.
  const isPlacedByKey = useRef(false);
  const Icon = roleIcon(role);
  // False for a built-in product, and spreading false adds no props, so its menu gets neither link
  // nor delete. Moving is offered for both sorts. The same value also picks how the row's detail
  // is made from the description.
  const ofUser = !isBuiltInProductId(id) && {
    onLink: () => onRequest({ kind: "link", id, name: label }),
    onDelete: () => deleteUserItem(id, "schematic-products"),
  };
  return (
    <LibraryItemMenu
      name={label}
      onMove={() => onRequest({ kind: "moveProduct", id, name: label })}
      {...ofUser}
    >
      <PaletteRow
        icon={<Icon size={14} strokeWidth={2} />}
        label={label}
        detail={ofUser ? detailOfOwnItem(description) : description}
        title={[displayName, description, "Click to inspect · drag onto the schematic to place"]
          .filter(Boolean)
          .join("\n")}
        drag={{ type: productMime, data: id }}
        picture={productPicture(id)}
        isChosen={isSelected}
        onPlace={({ byKey }) => {
          const { addSchematicDevice, selectPaletteProduct } = editorStore.getState();
          // The pointer places by a drag, for which the keyboard has the second press of Enter. Each
          // further one places another: the new device is selected then, and no longer the product.
          isPlacedByKey.current = byKey && (isSelected || isPlacedByKey.current);
          // First Enter: not selected, flag false, so the product is selected. Second: selected,
          // so the flag turns true and a device is added. Third: no longer selected, but the flag
          // is still true, so another is added. A click has byKey false, which clears the flag and
          // selects again.
          if (isPlacedByKey.current) addSchematicDevice(id);
          else selectPaletteProduct(id);
        }}
      />
    </LibraryItemMenu>
  );
}

/**
 * Turns the pending request into its dialog: linking has one of its own, while moving a product
 * and moving a folder share the other.
 */
function RequestDialog({
  request,
  products,
  onClose,
}: {
  request: Request;
  products: readonly Product[];
  onClose: () => void;
}) {
  const { kind, name } = request;
  if (kind === "link") {
    return <LinkLibraryItemDialog side="schematic" id={request.id} name={name} onClose={onClose} />;
  }
  // A plain call, since a hook such as useUserLibrary may not stand after the early return above.
  const library = libraryState();
  // Stays undefined for a folder, and for a product that is not in the list; the dialog then gets
  // no current folder.
  const moved = kind === "moveProduct" ? products.find(({ id }) => id === request.id) : undefined;
  // Folders are moved by path and need the products for it; a single product goes as a list of one
  // id.
  const move = (target: FolderPath) =>
    kind === "moveFolder"
      ? moveProductFolder(products, request.path, target)
      : moveProductsToFolder([request.id], target);
  return (
    <MoveToFolderDialog
      name={name}
      current={moved && productFolderPath(moved, library)}
      folders={buildFolderTree(productFolderPaths(products, library))}
      movingFolder={kind === "moveFolder" ? request.path : undefined}
      onMove={move}
      onClose={onClose}
    />
  );
}
