import "../assets/fonts/drawingFont.css";
import "../foundations/views/look.css";
import { createRoot } from "react-dom/client";
import { preloadDrawingFonts } from "../foundations/model/text/drawingFont";
import { installStoreWiring } from "../store/storeWiring";
import { AppRoot } from "./views/AppRoot";

void preloadDrawingFonts();
installStoreWiring();

const page = document.getElementById("root");
if (page) createRoot(page).render(<AppRoot />);
