/*
 * Draws the feedback of a gesture over the page. A marquee takes the place of everything else;
 * otherwise the jacks that fit get a halo, and a wire or portable cable that has been started
 * follows the pointer.
 */
import { useMemo } from "react";
import { useEditor } from "../../../store/editorStore";
import { fittingJacks, wireInHand } from "../../model/editor/fittingJacks";
import { portHitRadius } from "../../model/editor/portPicks";
import { gridSnap } from "../../model/geometry/schematicGrid";
import { MarqueePreview, PortablePreview, WireStartPreview } from "./CanvasOverlays";
import styles from "./EditorCanvas.module.css";
import type { PaneState } from "./useEditorState";

/** What the gesture under way would draw or select, in units of the page. */
export function GesturePreview({ pane }: { pane: PaneState }) {
  const { mode, pointer, drawing, gesture } = pane;
  const snap = useEditor((state) => state.schematicSnap);
  const { marquee, hits } = gesture.feedback;
  if (marquee) {
    // Hits of the kind "jacks" are not passed on as ids, so the marquee is then drawn with an
    // empty set.
    const ids = hits && hits.kind !== "jacks" ? hits.ids : [];
    return <MarqueePreview {...{ drawing, marquee }} hits={new Set(ids)} />;
  }
  return (
    <>
      <FittingJacks pane={pane} />
      {mode.tool === "wire" && mode.start && pointer && (
        <WireStartPreview {...{ drawing, pointer }} start={mode.start} />
      )}
      {mode.tool === "portable" && mode.start && pointer && (
        <PortablePreview drawing={drawing} start={mode.start} pointer={gridSnap(pointer, snap)} />
      )}
    </>
  );
}

/** A halo round every jack where the wire in hand could end. */
function FittingJacks({ pane: { mode, force, drawing } }: { pane: PaneState }) {
  const { geometry, project } = drawing;
  // The pointer is not among the dependencies, so the search isn't repeated for each move of the
  // mouse. With no wire in hand there are no halos.
  const jacks = useMemo(() => {
    const wire = wireInHand(mode, geometry, force);
    return wire ? fittingJacks(wire, geometry, project) : [];
  }, [mode, geometry, project, force]);
  // The side is part of the key, so a port listed on both sides of its device still gives two
  // different keys.
  return jacks.map(({ deviceId, portId, side, at }) => (
    <circle
      key={`${deviceId} ${portId} ${side}`}
      className={styles.fitting}
      cx={at.x}
      cy={at.y}
      r={portHitRadius("wire") - 2}
    />
  ));
}
