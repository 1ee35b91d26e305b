/*
 * Mounts the table of control states and the panels below it, with the program's own font and
 * look.
 */
import { StrictMode, useEffect, useRef } from "react";
import { createRoot } from "react-dom/client";
import "../../src/assets/fonts/drawingFont.css";
import "../../src/foundations/views/look.css";
import { ControlStates } from "./controlStates";
import { forceStates } from "./forcedStates";
import styles from "./gallery.module.css";
import { Panels } from "./panels";

function Gallery() {
  const page = useRef<HTMLElement>(null);
  // Waits for the mount, since forceStates marks elements that already exist; what is rendered
  // later stays unmarked.
  useEffect(() => {
    if (page.current) forceStates(page.current);
  }, []);
  return (
    <main ref={page} className={styles.page}>
      <ControlStates />
      <Panels />
    </main>
  );
}

const root = document.getElementById("root");
if (root) {
  createRoot(root).render(
    <StrictMode>
      <Gallery />
    </StrictMode>,
  );
}
