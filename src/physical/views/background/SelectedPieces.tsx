/*
 * Shows how many pieces of the active plan's vector background are selected and lets the user
 * recolor, reweight, deselect or delete them. The selection comes from the editor store and counts
 * only while it belongs to the vector now shown. From it a style summary is worked out, which
 * decides which fields appear and what they hold. Edits go back through store actions, which get
 * only the changed property and no ids.
 */
import { useMemo } from "react";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { ColorField } from "../../../foundations/views/fields/ColorField";
import { NumberStepper } from "../../../foundations/views/fields/NumberStepper";
import { PropertyRow } from "../../../foundations/views/fields/propertyRows";
import { useEditor } from "../../../store/editorStore";
import { selectionStyleSummary } from "../../model/pdf/pieceEdits";
import { activePlanDocument } from "../../model/plans/planDocuments";
import { isVectorUnderlay } from "../../model/plans/underlays";
import styles from "./PlanBackgroundPanel.module.css";

/** The selected pieces of a vector background that is open for editing. */
export function SelectedPieces() {
  const selection = useEditor(({ planBackgroundSelection, scene }) => {
    const underlay = activePlanDocument(scene)?.underlay;
    const vector = isVectorUnderlay(underlay) ? underlay.pdfVector : null;
    // Compared by identity: a selection that holds another vector object, as after a switch to
    // another plan, counts as none, so its ids are not looked up in the wrong drawing. Without a
    // vector background, a selection of a real vector fails the test too.
    return planBackgroundSelection?.vector === vector ? planBackgroundSelection : null;
  });
  const restyle = useEditor((state) => state.restylePlanBackgroundPieces);
  const select = useEditor((state) => state.selectPlanBackgroundPieces);
  const remove = useEditor((state) => state.deletePlanBackgroundPieces);
  // The selector hands on the store's own object, so the summary is worked out anew only when that
  // object is replaced, not on each render.
  const look = useMemo(
    () => selection && selectionStyleSummary(selection.vector, selection.ids),
    [selection],
  );
  return (
    <div className={styles.card} id="planBackgroundSelection">
      <h3 className={styles.cardHead}>Selected</h3>
      <div className={styles.cardBody}>
        {!selection || !look ? (
          <p className={styles.note}>Nothing selected.</p>
        ) : (
          <>
            <PropertyRow label="Pieces">{selection.ids.length}</PropertyRow>
            {look.hasColor && (
              <PropertyRow label="Color">
                <ColorField
                  bare
                  label="Background line color"
                  showOpacity={false}
                  color={look.color ?? "#000000"}
                  alpha={1}
                  placeholder={look.color === undefined}
                  onChange={(color) => restyle({ color })}
                />
              </PropertyRow>
            )}
            {look.hasLines && (
              <PropertyRow label="Line weight">
                <NumberStepper
                  ariaLabel="Background line weight in points"
                  value={look.width ?? null}
                  placeholder="Mixed"
                  min={0}
                  max={20}
                  step={0.25}
                  onCommit={(width) => {
                    // An emptied field gives null and changes nothing. The test is against null,
                    // as a weight of 0 is allowed and must get through.
                    if (width !== null) restyle({ width });
                  }}
                />
                pt
              </PropertyRow>
            )}
            <div className={styles.buttons}>
              <TextButton onClick={() => select(null)}>Clear selection</TextButton>
              <TextButton tone="danger" onClick={remove}>
                Delete selected
              </TextButton>
            </div>
          </>
        )}
      </div>
    </div>
  );
}
