/*
 * Starts the program's real window and hangs `window.guide` on it, through which a test steers the
 * program from outside. `openBoardroom` has to run first: it draws the room and keeps the ids that
 * most subjects need. After that, `take` looks a subject up by name, brings up the view it belongs
 * to and selects it through the same store that the window shows.
 */
import "../../src/shell/main";
import { serializeProject } from "../../src/project/model/projectFile";
import { setShellState } from "../../src/shell/services/shellState";
import { editorStore } from "../../src/store/editorStore";
import { type Boardroom, drawBoardroom } from "./boardroom";

/** What the guide explains by pointing at controls that only show for something selected. */
export type GuideSubject =
  | "wire"
  | "tagged wire"
  | "device"
  | "own device"
  | "wall tag"
  | "wall item"
  | "plan background"
  | "blank plan"
  | "wall view"
  | "cable schedule"
  | "IP list"
  | "sheet index"
  | "schedule dialog";

/**
 * Only tells the compiler about the property. The object itself is assigned at the end, when this
 * module runs.
 */
declare global {
  interface Window {
    /** The program's own window, with the boardroom of the guide at hand. */
    guide: {
      /** Leaves the welcome screen. */
      openBoardroom(): void;
      /** Brings the subject up as its user does, and selects it. */
      take(subject: GuideSubject): void;
      /**
       * The getter itself, so a caller writes `window.guide.store()` and gets the state of that
       * moment.
       */
      store: typeof editorStore.getState;
      /** As its file holds it */
      projectText(): string;
    };
  }
}

const store = editorStore.getState;
/**
 * Unset until `openBoardroom` has run. A subject that reads an id from it throws before then.
 */
let room: Boardroom;

/**
 * The type asks for one entry per name, so a new subject does not compile until it is told how to
 * be taken. A subject may be taken many times in one run, so an entry must work from whatever view
 * or selection the last one left.
 */
const subjects: Readonly<Record<GuideSubject, () => void>> = {
  wire: () => onSchematic(() => store().selectSchematicLinks([room.wire])),
  "tagged wire": () => onSchematic(() => store().selectSchematicLinks([room.taggedWire])),
  device: () => onSchematic(() => store().selectSchematic(room.display)),
  "own device": () =>
    onSchematic(() => {
      // Only a product of the user's own can be updated from a device, so the computer is first
      // saved as one and then selected.
      store().saveDeviceAsNewProduct(room.computer, {
        manufacturer: "Northside",
        partNumber: "Room PC",
        category: "Sources",
        subcategory: "Computers",
      });
      store().selectSchematic(room.computer);
    }),
  "wall tag": () => {
    // Its panel lists what some drawing hides.
    store().setPaneView(0, "elevation");
    store().updateComponent(room.wallDisplay, { showOnSection: false });
    store().setPaneView(0, "plan");
    // Named outright, because taking "blank plan" adds another plan document.
    store().setActivePlanDocumentId(room.plan);
    store().selectPlanWallTag(room.wallTag);
  },
  "wall item": () => {
    store().setPaneView(0, "elevation");
    store().select(room.wallDisplay);
  },
  "plan background": () => {
    store().setPaneView(0, "plan");
    store().setActivePlanDocumentId(room.plan);
    // Unlocked here, so that the controls for changing the background can be reached.
    store().updatePlanUnderlay({ locked: false });
  },
  "blank plan": () => {
    store().setPaneView(0, "plan");
    store().addPlanDocument();
  },
  "wall view": () => onSheet("drawings", () => store().selectViewport(room.wallView)),
  "cable schedule": () => onSheet("tables", () => store().selectSheetTable(room.tables.cables)),
  "IP list": () => onSheet("tables", () => store().selectSheetTable(room.tables.addresses)),
  "sheet index": () => onSheet("tables", () => store().selectSheetTable(room.tables.index)),
  "schedule dialog": () => setShellState({ dialog: "cableSchedule" }),
};

/**
 * The view is set before the selection is made, so that the selection is made on the schematic and
 * not in the view left by the last subject.
 */
function onSchematic(select: () => void): void {
  store().setPaneView(0, "schematic");
  select();
}

function onSheet(sheet: keyof Boardroom["sheets"], select: () => void): void {
  store().setPaneView(0, "sheet");
  // The view and the table belong to different pages, so the right page is made active before its
  // item is selected.
  store().setActiveSheetPage(room.sheets[sheet]);
  select();
}

window.guide = {
  openBoardroom() {
    // The welcome screen gives way first, then the room is drawn into the open project.
    setShellState({ projectShown: true });
    room = drawBoardroom();
  },
  take: (subject) => subjects[subject](),
  store,
  // Taken from the scene at the time of the call, so changes made by a subject are in it.
  projectText: () => serializeProject(store().scene),
};
