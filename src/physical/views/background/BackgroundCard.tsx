/*
 * Shows the background of a plan and lets the user change it. The underlay comes in as a prop, and
 * changes go straight to the editor store, so the rows keep no copy of their own. Which rows
 * appear depends on the kind of the underlay, on its lock and on whether a calibration is running.
 * The scale row is built by the parent and only placed here.
 */
import { type ReactNode, useMemo, useRef } from "react";
import { paperLabelWithOrientation } from "../../../foundations/model/paper/paperSizes";
import type { DxfUnderlay, PlanUnderlay } from "../../../foundations/model/scene";
import { roundHundredths } from "../../../foundations/model/text/lengths";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { RowWindow } from "../../../foundations/views/controls/RowWindow";
import { NumberStepper } from "../../../foundations/views/fields/NumberStepper";
import { PercentSlider } from "../../../foundations/views/fields/PercentSlider";
import {
  CheckboxRow,
  PropertyRow,
  PropertySection,
} from "../../../foundations/views/fields/propertyRows";
import { useEditor } from "../../../store/editorStore";
import { dxfLayerNames } from "../../model/plans/dxfUnderlay";
import { underlayMedia, underlayNativeBounds } from "../../model/plans/underlays";
import { scanNote } from "./backgroundImport";
import styles from "./PlanBackgroundPanel.module.css";
import { showPlanAlone } from "./useBackgroundImport";

/** The background that a plan has: where it came from, how it looks, and how it is edited. */
export function BackgroundCard({
  underlay,
  scaleRow,
}: {
  underlay: PlanUnderlay;
  scaleRow: ReactNode;
}) {
  const update = useEditor((state) => state.updatePlanUnderlay);
  const clear = useEditor((state) => state.setPlanUnderlay);
  const isCalibrating = useEditor((state) => state.planCalibrateMode);
  // An empty name falls back too, so a nameless drawing is headed "DXF".
  const name = underlay.sourceName || underlay.kind.toUpperCase();
  const media = underlayMedia(underlay);
  // The kind is checked first because only a raster is asked for its scan mark.
  const isScan = underlay.kind === "raster" && underlay.scanned;
  return (
    <div className={styles.card}>
      <h3 className={styles.cardHead} title={name}>
        {name}
      </h3>
      <div className={styles.cardBody}>
        {media?.mediaWidthIn && media.mediaHeightIn && (
          <PropertyRow label="PDF size">
            <span className={styles.fact}>
              {paperLabelWithOrientation(media.mediaWidthIn, media.mediaHeightIn)}
            </span>
          </PropertyRow>
        )}
        {isScan && <p className={styles.note}>This page is a scan. {scanNote}</p>}
        {scaleRow}
        {isCalibrating ? <CalibrationNote /> : <EditButtons underlay={underlay} />}
        <OpacityRow opacity={underlay.opacity} />
        {underlay.kind !== "dxf" && (
          <CheckboxRow
            label="Black and white"
            checked={underlay.grayscale === true}
            onChange={(grayscale) => update({ grayscale })}
          />
        )}
        {!underlay.locked && <PlaceRows underlay={underlay} />}
        {underlay.kind === "dxf" && <LayerRows underlay={underlay} />}
        <div className={styles.buttons}>
          <TextButton id="planRemoveBackground" tone="danger" onClick={() => clear(null)}>
            Remove background
          </TextButton>
        </div>
      </div>
    </div>
  );
}

/**
 * Takes the place of the edit buttons while calibration runs, so that it can't be started twice
 * from here. The number of points picks the text: 0 asks for the first end, 1 for the second, and
 * from 2 on the length is asked for.
 */
function CalibrationNote() {
  const pointCount = useEditor((state) => state.planCalibratePoints.length);
  const cancel = useEditor((state) => state.cancelPlanCalibrate);
  const which = pointCount === 0 ? "first" : "second";
  return (
    <div className={styles.noteWithButton}>
      <p className={styles.note}>
        {pointCount >= 2
          ? "Type the real length in the box on the plan."
          : `Click the ${which} end of a known length on the plan.`}
      </p>
      <TextButton onClick={cancel}>Cancel</TextButton>
    </div>
  );
}

/**
 * Editing has no flag of its own: an unlocked background is one being edited. The first button
 * therefore flips the lock and looks active while the lock is off, which also brings up the rows
 * for moving and rotating.
 */
function EditButtons({ underlay: { kind, locked } }: { underlay: PlanUnderlay }) {
  const update = useEditor((state) => state.updatePlanUnderlay);
  const startCalibration = useEditor((state) => state.startPlanCalibrate);
  return (
    <div className={styles.buttons}>
      <TextButton
        id="planBackgroundEdit"
        active={!locked}
        onClick={() => {
          // Needed only on the way into editing; locking again leaves the view as it is.
          if (locked) showPlanAlone();
          update({ locked: !locked });
        }}
      >
        {kind === "dxf" ? "Edit DXF" : "Edit PDF"}
      </TextButton>
      <TextButton
        id="planCalibrate"
        onClick={() => {
          showPlanAlone();
          startCalibration();
        }}
      >
        Calibrate
      </TextButton>
    </div>
  );
}

/**
 * In percent. The slider stops here, at an opacity of 0.1, so a background can't be faded out
 * completely with it.
 */
const FAINTEST = 10;

/** The background follows the slider; one drag is one undo step. */
function OpacityRow({ opacity }: { opacity: number }) {
  const update = useEditor((state) => state.updatePlanUnderlay);
  const fade = useEditor((state) => state.fadePlanBackground);
  const beginChange = useEditor((state) => state.beginChange);
  const endChange = useEditor((state) => state.endChange);
  // A ref, since the handlers must see the new value at once within the same drag and nothing on
  // screen depends on it.
  const isSliding = useRef(false);
  // Rounding hides floating-point remainders: 0.29 × 100 gives 28.999999999999996 and shows as 29.
  const percent = Math.round(opacity * 100);
  return (
    <PropertyRow label="Opacity">
      <PercentSlider
        percent={percent}
        aria-label="Opacity"
        min={FAINTEST}
        onPointerDown={(event) => {
          // With the pointer captured, the drag still ends here when it is released outside the
          // slider.
          event.currentTarget.setPointerCapture(event.pointerId);
          isSliding.current = true;
          beginChange();
        }}
        onLostPointerCapture={() => {
          // Capture is lost on release and also when the browser cancels the pointer, so the
          // change begun on pointer down is closed in both cases.
          isSliding.current = false;
          endChange();
        }}
        onChange={(event) => {
          const chosen = Number(event.target.value) / 100;
          // Within a drag the steps belong to the change that is already open. A change by
          // keyboard comes without a pointer, so it goes through the ordinary update. A slider
          // value of 45 becomes 0.45 either way.
          if (isSliding.current) fade(chosen);
          else update({ opacity: chosen });
        }}
      />
    </PropertyRow>
  );
}

function PlaceRows({ underlay }: { underlay: PlanUnderlay }) {
  const isMoving = useEditor((state) => state.planBackgroundMoveMode);
  const setMoving = useEditor((state) => state.setPlanBackgroundMoveMode);
  const rotate = useEditor((state) => state.rotatePlanBackground);
  // Falls back to the transform of the underlay itself when there are no native bounds to take it
  // from.
  const { transform } = underlayNativeBounds(underlay) ?? underlay;
  return (
    <>
      <hr className={styles.separator} />
      <div className={styles.buttons}>
        <TextButton
          id="planBackgroundMove"
          active={isMoving}
          onClick={() => {
            // Runs when the move mode is switched off as well as on.
            showPlanAlone();
            setMoving(!isMoving);
          }}
        >
          Move background
        </TextButton>
      </div>
      <PropertyRow label="Rotation">
        <NumberStepper
          ariaLabel="Background rotation in degrees"
          value={roundHundredths(transform.rotationDeg)}
          min={-360}
          max={360}
          step={1}
          onCommit={(degrees) => {
            // A commit without a number leaves the rotation alone. The angle passed on is the new
            // total in degrees, not a difference.
            if (degrees !== null) rotate(degrees);
          }}
        />
        °
      </PropertyRow>
    </>
  );
}

/** In pixels, as in the style sheet */
const ROW_HEIGHT = 28;

/**
 * Lists the layers of a DXF with a check box each. The store keeps the hidden ones while the boxes
 * show the visible ones, hence the negation both ways. Without a list of hidden layers every box
 * is checked.
 */
function LayerRows({ underlay: { vectors, hiddenLayers } }: { underlay: DxfUnderlay }) {
  const setHidden = useEditor((state) => state.setPlanUnderlayLayerHidden);
  // Names are collected again only when the vectors are another object, not at each change of
  // opacity or lock.
  const layers = useMemo(() => dxfLayerNames(vectors), [vectors]);
  // Must stay below the hooks, which React needs to run in the same order at every render.
  if (layers.length === 0) return null;
  return (
    <>
      <PropertySection>DXF layers</PropertySection>
      <div className={styles.layers}>
        <RowWindow items={layers} rowHeight={ROW_HEIGHT}>
          {(layer) => (
            <CheckboxRow
              key={layer}
              label={layer}
              checked={!hiddenLayers?.includes(layer)}
              onChange={(isShown) => setHidden(layer, !isShown)}
            />
          )}
        </RowWindow>
      </div>
    </>
  );
}
