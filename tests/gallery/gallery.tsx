import { lazy, StrictMode, Suspense, useEffect, useRef } from "react";
import { createRoot } from "react-dom/client";
import "../../src/assets/fonts/drawingFont.css";
import "../../src/foundations/views/look.css";
import { ControlStates } from "./controlStates";
import { forceStates } from "./forcedStates";
import styles from "./gallery.module.css";
import { Panels } from "./panels";

/** The second half of the page: a file that shows drawing surfaces, when there is one. */
const surfaceFiles = import.meta.glob<{ Surfaces: () => React.ReactNode }>("./surfaces.tsx");
const loadSurfaces = surfaceFiles["./surfaces.tsx"];
const Surfaces = loadSurfaces && lazy(async () => ({ default: (await loadSurfaces()).Surfaces }));

function Gallery() {
  const page = useRef<HTMLElement>(null);
  useEffect(() => {
    if (page.current) forceStates(page.current);
  }, []);
  return (
    <main ref={page} className={styles.page}>
      <ControlStates />
      <Panels />
      {Surfaces && (
        <section>
          <h2 className={styles.title}>Surfaces</h2>
          <Suspense>
            <Surfaces />
          </Suspense>
        </section>
      )}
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
