/*
 * Renders the root without a program, then loads the program module once a frame is painted or the
 * time limit has passed, and renders the same root again with it.
 */
import "../foundations/views/look.css";
import { createRoot } from "react-dom/client";
import { AppRoot } from "./views/AppRoot";

/** A hidden window paints no frame, and must start all the same. */
const LONGEST_FRAME_MS = 100;

const page = document.getElementById("root");
if (page) {
  const window = createRoot(page);
  window.render(<AppRoot program={null} />);
  void firstFrame()
    .then(() => import("./program"))
    .then(({ openProgram }) => openProgram())
    .then((program) => window.render(<AppRoot program={program} />));
}

function firstFrame(): Promise<void> {
  return new Promise((painted) => {
    // The timeout inside the frame callback lets the browser paint first. Whichever timer fires
    // first settles the promise.
    requestAnimationFrame(() => setTimeout(painted));
    setTimeout(painted, LONGEST_FRAME_MS);
  });
}
