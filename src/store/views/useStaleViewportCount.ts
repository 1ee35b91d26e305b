import type { Id } from "../../foundations/model/scene";
import {
  type DrawingOfViewport,
  staleViewportCount,
} from "../../sheets/model/viewports/versionPins";
import { useEditor } from "../editorStore";

/** How many viewports, on all sheets, could show a newer version of the drawing. */
export function useStaleViewportCount(kind: DrawingOfViewport["kind"], id: Id): number {
  return useEditor(({ scene }) => staleViewportCount(scene, { kind, id }));
}
