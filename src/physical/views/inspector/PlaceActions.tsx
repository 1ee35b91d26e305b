/*
 * Shows where else an item is drawn and offers to put it on further drawings. Both the heading's
 * jump chips and the buttons start from the same list of other places, so once an item is on a
 * schematic, its chip can appear and the button for placing it there goes. The buttons first
 * settle on a page and then hand its id to a store action.
 */
import { memo } from "react";
import { physicalViewOr } from "../../../foundations/model/canvas/viewKinds";
import type { Id } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import { PlaceJumpChips, PropertyHeading } from "../../../foundations/views/fields/propertyRows";
import { type EditorStore, editorStore, useEditor } from "../../../store/editorStore";
import { devicePlaces, type PlaceKind } from "../../../store/model/drawingPlaces";
import { sceneInWork } from "../../../store/model/editScope";
import { usePageQuestion } from "../../../store/views/usePageQuestion";
import { useReadableState } from "../../../store/views/useReadableState";
import styles from "./inspector.module.css";

/**
 * Lists the kinds of places other than the view in front. The list is built anew on each run,
 * hence the stable selector.
 */
function useOtherPlaces(componentId: Id): readonly PlaceKind[] {
  return useReadableState(
    useStableSelector((state: EditorStore) => {
      const scene = sceneInWork(state.scene, "front");
      return devicePlaces(scene, scene.view.active, { componentId }).map(({ place }) => place);
    }),
  );
}

/** The name of the item, and a way to each other drawing that shows it. */
export const ItemHeading = memo(function ItemHeading({
  componentId,
  children,
}: {
  componentId: Id;
  children: string;
}) {
  const places = useOtherPlaces(componentId);
  const jump = useEditor((state) => state.openLinkedPlace);
  return (
    <PropertyHeading end={<PlaceJumpChips places={places} onJump={jump} />}>
      {children}
    </PropertyHeading>
  );
});

/**
 * The note and the buttons are separate so that a changing note, such as a height during a drag,
 * leaves the memoized buttons alone.
 */
export function PlaceActions({ componentId, note }: { componentId: Id; note: string | null }) {
  return (
    <div className={styles.line}>
      {note && <span className={styles.height}>{note}</span>}
      <PlaceButtons componentId={componentId} />
    </div>
  );
}

/** Puts the item on other kinds of drawings. With several such drawings, the user picks one. */
const PlaceButtons = memo(function PlaceButtons({ componentId }: { componentId: Id }) {
  // Decides which button is offered: a plan leads to an elevation, and the other physical views
  // lead to a plan.
  const view = useEditor(({ scene }) => physicalViewOr(scene.view.active));
  const isOnSchematic = useOtherPlaces(componentId).includes("schematic");
  // The action waits in a callback until a page is settled. The dialog has to be rendered below,
  // or the user would have no way to answer.
  const { choosePage, dialog } = usePageQuestion();
  const actions = editorStore.getState();
  return (
    <>
      <div className={styles.buttons}>
        {!isOnSchematic && (
          <TextButton
            onClick={() =>
              choosePage("schematic", (id) => actions.placeComponentOnSchematic(componentId, id))
            }
          >
            Place on Schematic
          </TextButton>
        )}
        {view === "plan" ? (
          <TextButton
            onClick={() =>
              choosePage("elevation", (id) => actions.placeComponentOnElevation(componentId, id))
            }
          >
            Place on Elevation
          </TextButton>
        ) : (
          <TextButton
            onClick={() =>
              choosePage("plan", (id) => actions.beginPlaceComponentOnPlan(componentId, id))
            }
          >
            Place on plan…
          </TextButton>
        )}
      </div>
      {dialog}
    </>
  );
});
