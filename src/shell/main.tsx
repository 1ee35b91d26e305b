import "../assets/fonts/drawingFont.css";
import "../foundations/views/look.css";
import { createRoot } from "react-dom/client";
import { preloadDrawingFonts } from "../foundations/model/text/drawingFont";
import { openBrowserUserLibrary, openUserLibrary } from "../library/services/openUserLibrary";
import { installStoreWiring } from "../store/storeWiring";
import { AppRoot } from "./views/AppRoot";

installStoreWiring();

// The first picture already shows the user's own parts, so his libraries come before it.
openBrowserUserLibrary();
void openUserLibrary().finally(() => {
  const page = document.getElementById("root");
  if (page) createRoot(page).render(<AppRoot />);
});

// The drawing typeface is needed with the first drawing, and must not hold up the first screen.
requestIdleCallback(() => void preloadDrawingFonts(), { timeout: 500 });
