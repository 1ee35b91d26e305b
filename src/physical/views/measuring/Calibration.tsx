/*
 * Takes a user from picking two points on a plan to typing the real distance between them. The
 * picked points live in the editor store, so the overlay and the dialog follow the same list: one
 * point gives a line that trails the cursor, two points bring up the dialog. The typed text stays
 * local to the dialog until it parses as a positive length, and then goes to the store's apply
 * action. A separate banner offers to start this when the plan's scale is unknown or there is
 * something to say about it.
 */
import { useState } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { UvPoint } from "../../../foundations/model/scene";
import {
  type DisplayUnits,
  formatLength,
  parseLength,
} from "../../../foundations/model/text/lengths";
import { HelpButton, TextButton } from "../../../foundations/views/controls/buttons";
import { CancelAndConfirm, DialogCard } from "../../../foundations/views/dialogs/DialogCard";
import { FieldError, FormField, TextInput } from "../../../foundations/views/fields/propertyRows";
import { editorStore, useEditor } from "../../../store/editorStore";
import { hasKnownScale } from "../../model/plans/planDocuments";
import { unsetScaleText } from "../../model/plans/planPaper";
import { CanvasBanner, screenPath } from "../canvas/CanvasOverlays";
import type { CanvasPage } from "../canvas/useCanvasPage";
import styles from "./Calibration.module.css";

/** The picked ends of a known length, and the line between them. */
export function CalibrationPoints({
  cursor,
  transform,
}: {
  cursor: UvPoint | null;
  transform: ViewTransform;
}) {
  const points = useEditor((state) => state.planCalibratePoints);
  // The cursor stands in for a second point that isn't picked yet. With no points `first` is
  // undefined, so nothing is drawn even while the cursor moves; once two are picked, the cursor no
  // longer matters.
  const [first, second = cursor] = points;
  return (
    <>
      {first && second && (
        <path className={styles.line} d={screenPath([first, second], transform)} />
      )}
      {points.map((point, index) => {
        // The radius below is in screen pixels, since the centre is converted first, so the dots
        // keep their size at any zoom.
        const { x, y } = transform.toScreen(point);
        return <circle key={index} className={styles.point} cx={x} cy={y} r={4} />;
      })}
    </>
  );
}

/** Opens by itself when both points are picked. */
export function CalibrationDialog({ page }: { page: CanvasPage }) {
  const [first, second] = useEditor((state) => state.planCalibratePoints);
  // Returning null here also unmounts the inner dialog, so its text and error start empty for the
  // next pair of points.
  if (!first || !second) return null;
  const { applyPlanCalibrate, cancelPlanCalibrate } = editorStore.getState();
  // The current length is the straight distance between the points: from (0, 0) to (30, 40) it is
  // 50 inches.
  return (
    <CalibrateScaleDialog
      units={page.units}
      currentInches={Math.hypot(second.u - first.u, second.v - first.v)}
      onApply={applyPlanCalibrate}
      onCancel={cancelPlanCalibrate}
    />
  );
}

/**
 * Keyed by the unit type, so the compiler asks for texts when a display unit is added.
 */
const calibrationTexts: Record<DisplayUnits, { example: string; hint: string; error: string }> = {
  ftIn: {
    example: `10'-0"`,
    hint: `A number on its own is feet. You can also type inches (") or mm.`,
    error: `Enter a length such as 10'-0", 10' 6 1/2", 126", or 3048 mm.`,
  },
  mm: {
    example: "3048 mm",
    hint: "A number on its own is millimeters. You can also type m or feet and inches.",
    error: `Enter a length such as 3048 mm, 3.048 m, or 10'-0".`,
  },
};

/** Asks how far apart the two picked points really are. */
function CalibrateScaleDialog({
  units,
  currentInches,
  onApply,
  onCancel,
}: {
  units: DisplayUnits;
  currentInches: number;
  onApply: (inches: number) => void;
  onCancel: () => void;
}) {
  const [text, setText] = useState("");
  // Set by a failed Apply, not while typing, so a half-typed length isn't marked as wrong.
  const [isRefused, setIsRefused] = useState(false);
  const { example, hint, error } = calibrationTexts[units];

  function apply(): void {
    // A number without a unit is read in the display units: "10" is ten feet under ftIn and ten
    // millimeters under mm. The result is in inches either way.
    const length = parseLength(text, units);
    // Zero and negative lengths are refused along with unreadable text, as no scale can follow
    // from them. The dialog doesn't close itself: it goes away when the store no longer holds two
    // points.
    if (length !== null && length > 0) onApply(length);
    else setIsRefused(true);
  }
  return (
    <DialogCard
      title="Calibrate scale"
      titleEnd={<HelpButton topic="measure#calibrate-a-background" />}
      message={`What is the real length between the two points? Right now they measure ${formatLength(currentInches, units)}.`}
      onCancel={onCancel}
      actions={<CancelAndConfirm label="Apply" onCancel={onCancel} onConfirm={apply} />}
    >
      <FormField label="Real length">
        <TextInput
          aria-label="Real length"
          autoFocus
          value={text}
          placeholder={example}
          invalid={isRefused}
          onChange={(event) => {
            setText(event.target.value);
            // The error belongs to the text that was refused, so any change to that text removes
            // it.
            setIsRefused(false);
          }}
        />
        <p className={styles.note}>{hint}</p>
        {isRefused && <FieldError>{error}</FieldError>}
      </FormField>
    </DialogCard>
  );
}

const noScaleText = "This background has no scale yet, so measurements read its paper size.";

/** Lengths on a plan whose background nobody has scaled mean nothing yet, or may be wrong. */
export function UnscaledPlanBanner({ page: { plan } }: { page: CanvasPage }) {
  // Three outcomes: no plan gives null, a plan of unknown scale gets the fixed sentence, and a
  // known scale leaves it to `unsetScaleText`. An empty answer from that means no banner.
  const text = plan && (hasKnownScale(plan) ? unsetScaleText(plan) : noScaleText);
  if (!text) return null;
  return (
    <CanvasBanner>
      {text}
      <TextButton onClick={editorStore.getState().startPlanCalibrate}>Calibrate</TextButton>
    </CanvasBanner>
  );
}
