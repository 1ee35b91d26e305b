import "../../src/shell/main";
import { defaultCamera } from "../../src/foundations/model/canvas/camera";
import type { DrawingBridge } from "../../src/foundations/model/files/bridgeContract";
import type { Box } from "../../src/foundations/model/geometry/boxes";
import type {
  Id,
  PhysicalView,
  Point,
  SceneComponent,
  SchematicDevice,
  SheetViewport,
  ViewKind,
  WallplateConnection,
} from "../../src/foundations/model/scene";
import { shownSurfaces } from "../../src/foundations/services/pasteTargets";
import { sceneProjection } from "../../src/physical/model/components/viewAxes";
import { platePixelsPerInch } from "../../src/plates/model/plateTypes";
import { activeWallplate } from "../../src/plates/model/plateVersions";
import { saveProjectCommand } from "../../src/shell/commands/projectCommands";
import { setShellState } from "../../src/shell/services/shellState";
import { editorStore } from "../../src/store/editorStore";
import { surfaceSelection } from "../../src/store/model/selection";
import { surfaceItems, surfaceOfView } from "../../src/store/model/surfaceItems";

export type SurfaceName = ViewKind | "title block";

/** An item as it is seen: where it lies on the screen, and whether it is selected. */
export interface SeenItem extends Point {
  id: Id;
  isSelected: boolean;
}

declare global {
  interface Window {
    hand: {
      /** A new project with an empty drawing of this kind in front. */
      open(view: ViewKind): void;
      /** Puts a piece of equipment under the pointer, as a drop from the library does. */
      place(partId?: Id): void;
      items(): SeenItem[];
      /** As on a desktop: the host writes the file. */
      save(): Promise<boolean>;
      /** What the browser tells the page when the user looks at another window, and comes back */
      leaveWindow(): void;
      store: typeof editorStore.getState;
    };
  }
}

const store = editorStore.getState;
const loudspeaker = "bose-designmax-dm5c";

const pointer = { x: 0, y: 0 };
window.addEventListener("pointermove", ({ clientX: x, clientY: y }) =>
  Object.assign(pointer, { x, y }),
);

window.hand = {
  open(view) {
    setShellState({ projectShown: true });
    store().newProject("Trial");
    store().setPaneView(0, view);
    // At its own size, devices, which lie on whole pixels of their page, follow each pixel of the hand.
    const page = store().scene.schematic?.id;
    store().setViewCamera(`0:schematic:${page}`, defaultCamera);
    if (view === "plate") store().setWallplateType(store().createWallplate(false), "6-gang");
    if (view === "plan") {
      store().addPlanDocument();
      store().applyPlanDrawingScale(12);
    }
    if (store().snapEnabled) store().setSnap(false);
  },

  place(partId = loudspeaker) {
    const { scene } = store();
    const at = shownSurfaces()[0]?.toPage(pointer.x, pointer.y);
    if (!at) throw new Error("No drawing is shown.");
    const view = scene.view.active;
    if (view === "schematic") store().addSchematicDevice(loudspeaker, shifted(at, -1));
    else if (view === "sheet") addSmallViewport(at);
    else if (view === "plate")
      store().addWallplateConnection(activeWallplate(scene)?.id ?? "", "hdmi", at);
    else store().addComponentFromPartAt(partId, { view, u: at.x, v: at.y });
  },

  items: () => templateItems() ?? drawnItems(),

  async save() {
    const saveProjectAs = async () => ({ ok: true, path: "/Hall.lmtr" });
    const others = { get: (host: object, name: string) => Reflect.get(host, name) ?? noAnswer };
    window.ondrel = new Proxy(
      { isDesktop: true, saveProjectAs },
      others,
    ) as unknown as DrawingBridge;
    const isSaved = await saveProjectCommand();
    delete window.ondrel;
    return isSaved;
  },

  leaveWindow() {
    // The field stays the active element meanwhile.
    const field = document.activeElement;
    for (const type of ["blur", "focusout", "focus", "focusin"])
      field?.dispatchEvent(
        new FocusEvent(type, { bubbles: type.startsWith("focus") && type !== "focus" }),
      );
  },

  store,
};

const noAnswer = async () => null;

function addSmallViewport({ x, y }: Point): void {
  const id = store().addSheetViewport("elevation");
  store().updateSheetViewport(id, { x: x - 0.7, y: y - 0.5, frameWidth: 1.4, frameHeight: 1 });
}

/** Those of the title-block editor, when it is open: it keeps them to itself. */
function templateItems(): SeenItem[] | null {
  const outlines = [...document.querySelectorAll<SVGElement>("[data-item]")];
  if (outlines.length === 0) return null;
  return outlines.map((outline) => {
    const { left, top, width, height } = outline.getBoundingClientRect();
    const isLine = outline.matches("g");
    return {
      id: outline.dataset.item ?? "",
      x: left + width / 2,
      // A line is held by its stroke.
      y: isLine ? top + 4 : top + height / 2,
      isSelected: outline.dataset.marked !== undefined,
    };
  });
}

function drawnItems(): SeenItem[] {
  const state = store();
  const surface = surfaceOfView(state.scene.view.active);
  const selected = surfaceSelection(state, surface);
  const items: readonly (PlacedItem & { id: Id })[] = surfaceItems(state.scene, surface);
  return items.map((item) => ({
    id: item.id,
    ...toScreen(middleOf(item)),
    isSelected: selected.includes(item.id),
  }));
}

/** From the corner of a device on a schematic to a place where it can be held, or back */
function shifted({ x, y }: Point, side: 1 | -1): Point {
  return { x: x + 28 * side, y: y + 21 * side };
}

/** In the units in which its surface takes a paste. */
function middleOf({ placement, position, face, x = 0, y = 0, ...size }: PlacedItem): Point {
  const { scene } = store();
  const view = scene.view.active;
  if (position) return shifted(position, 1);
  if (placement?.type === "absolute") {
    const { u, v } = sceneProjection(scene, view as PhysicalView).project(placement.pos);
    return { x: u, y: v };
  }
  const unit = view === "plate" && !face ? platePixelsPerInch : 1;
  const { w = size.frameWidth ?? 0, h = size.frameHeight ?? 0 } = size;
  return { x: (x + w / 2) / unit, y: (y + h / 2) / unit };
}

/** The fields by which the records of all surfaces tell where they are */
type PlacedItem = Partial<
  Pick<SceneComponent, "placement"> &
    Pick<SchematicDevice, "position"> &
    Pick<WallplateConnection, "face"> &
    Pick<SheetViewport, "frameWidth" | "frameHeight"> &
    Box
>;

function toScreen({ x, y }: Point): Point {
  const [surface] = shownSurfaces();
  const origin = surface?.toPage(0, 0);
  const next = surface?.toPage(100, 100);
  if (!origin || !next) throw new Error("No drawing is shown.");
  return {
    x: (100 * (x - origin.x)) / (next.x - origin.x),
    y: (100 * (y - origin.y)) / (next.y - origin.y),
  };
}
