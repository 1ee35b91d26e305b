import "../assets/fonts/drawingFont.css";
import { preloadDrawingFonts } from "../foundations/model/text/drawingFont";
import { openBrowserUserLibrary, openUserLibrary } from "../library/services/openUserLibrary";
import { installStoreWiring } from "../store/storeWiring";
import * as programWindow from "./views/ProgramWindow";

/**
 * Shell: the window round the drawings, with its menus, panes, dialogs and commands.
 */

/** Readies the program behind the first screen. A drawing already shows the user's own parts. */
export async function openProgram(): Promise<typeof programWindow> {
  installStoreWiring();
  openBrowserUserLibrary();
  // The drawing typeface is needed with the first drawing.
  requestIdleCallback(() => void preloadDrawingFonts(), { timeout: 500 });
  await openUserLibrary().catch((error: unknown) => reportError(error));
  return programWindow;
}
