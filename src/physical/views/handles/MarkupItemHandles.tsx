/*
 * Puts together the handles of one markup item: a knob that turns it, the shared annotation
 * handles and, for a length measurement, a diamond that shifts the dimension line. The knob and
 * the diamond build their own gestures and pass them to onStart, whereas the shared handles report
 * their presses through onGrip. Geometry is worked out in page units and converted with
 * transform.toScreen, but sizes that should hold at any zoom are given in screen pixels.
 */
import type { PointerEvent } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { rotateCursor } from "../../../foundations/model/canvas/cursors";
import { labelRest, pointAtFraction } from "../../../foundations/model/drawing/measurement";
import { type Box, boxCentre } from "../../../foundations/model/geometry/boxes";
import { clamp } from "../../../foundations/model/geometry/clamp";
import { rotateAboutPoint } from "../../../foundations/model/geometry/planeGeometry";
import type { MarkupGrip, MarkupItem } from "../../../foundations/model/markup/markupGestures";
import type { MarkupSurface } from "../../../foundations/model/markup/markupSurfaces";
import { markupTypes } from "../../../foundations/model/markup/markupTypes";
import type { Id } from "../../../foundations/model/scene";
import { AnnotationHandles } from "../../../foundations/views/markup/AnnotationHandles";
import { editorStore, useEditor } from "../../../store/editorStore";
import { snapAngle } from "../../model/solver/boxGeometry";
import { screenPath } from "../canvas/CanvasOverlays";
import type { PageGesture } from "../canvas/pageGestures";
import type { CanvasPage } from "../canvas/useCanvasPage";
import { dimensionLine, dimensionLineDrag, shownMeasurement } from "../measuring/measureGestures";
import styles from "./handles.module.css";

/**
 * What a handle needs to draw itself and to start a gesture. pointAt turns client coordinates into
 * page units; handles subtract its result from the pointer's later positions, so both must be in
 * the same units.
 */
export interface HandleProps {
  page: CanvasPage;
  transform: ViewTransform;
  pointAt: (event: { clientX: number; clientY: number }) => { u: number; v: number };
  onStart: (event: PointerEvent<Element>, gesture: PageGesture) => void;
}

/** The shared handles of a markup item, with those that only the physical views have. */
export function MarkupItemHandles({
  id,
  item,
  surface,
  angle,
  onGrip,
  ...canvas
}: HandleProps & {
  id: Id;
  item: MarkupItem;
  surface: MarkupSurface;
  /** While the item is being turned */
  angle: number | undefined;
  onGrip: (grip: MarkupGrip, event: PointerEvent<Element>) => void;
}) {
  const { transform } = canvas;
  // An item has to be of a type other than box and also carry points to lose the knob. A box type
  // keeps it even with points, and so does another type without them.
  const isDrawnByPoints = markupTypes[item.annotationType].shape !== "box" && item.points;
  return (
    <>
      {!isDrawnByPoints && (
        <RotationKnob {...canvas} {...{ id, angle }} box={item} degrees={item.rotationDeg ?? 0} />
      )}
      <AnnotationHandles {...{ item, surface, transform }} onPress={onGrip} />
      {item.measure?.kind === "length" && <MeasurementHandles {...canvas} id={id} />}
    </>
  );
}

// ── Turning ──────────────────────────────────────────────────────────────────

/**
 * Above the box by this share of its height, but never so near that it covers the box's handles,
 * and from close up not so far that it leaves the pane.
 */
const KNOB_SHARE = 0.2;
/**
 * The least distance in page units; it takes over from the share for boxes lower than 20, as 0.2 ×
 * 20 = 4.
 */
const KNOB_INCHES = 4;
/**
 * Limits in screen pixels, applied after the zoom and therefore stronger than the two values
 * above.
 */
const KNOB_PX = { least: 26, most: 60 };
const LABEL_PX = 14;

/** Turns an item by eighths; freely with Shift. */
export function RotationKnob({
  id,
  box,
  degrees,
  angle,
  transform,
  pointAt,
  onStart,
}: HandleProps & { id: Id; box: Box; degrees: number; angle: number | undefined }) {
  const center = boxCentre(box);
  // Converted to pixels for the limits and then back. A box 50 high at scale 2 gives 10 units or
  // 20 px, which is raised to 26 px and so to 13 units.
  const abovePx = Math.max(KNOB_INCHES, KNOB_SHARE * box.h) * transform.scale;
  const above = clamp(abovePx, KNOB_PX.least, KNOB_PX.most) / transform.scale;
  // Placed above the upright box first and then turned about its centre, so that the knob keeps to
  // the same side of the item at every angle.
  const place = rotateAboutPoint(center.u, box.y + box.h + above, center.u, center.v, degrees);
  const [middle, knob] = [transform.toScreen(center), transform.toScreen(place)];

  function turn(event: PointerEvent<Element>): void {
    const directionTo = ({ u, v }: { u: number; v: number }) =>
      (Math.atan2(v - center.v, u - center.u) * 180) / Math.PI;
    // Only the change from this direction counts, so the item does not jump when the knob is
    // grabbed off its middle.
    const before = directionTo(pointAt(event));
    onStart(event, {
      isEdit: true,
      move({ at, shift }) {
        // An item at 30° pressed at 90° and dragged to 130° asks for 70° before snapping. Past the
        // left side atan2 leaps from 180 to -180, which shifts the sum by a full turn: the same
        // direction, but another number.
        const next = snapAngle(degrees + directionTo(at) - before, shift);
        editorStore.getState().setComponentRotationLive(id, next);
        return { angle: next };
      },
    });
  }

  return (
    <>
      <line className={styles.stem} x1={middle.x} y1={middle.y} x2={knob.x} y2={knob.y} />
      <circle
        className={styles.knob}
        data-grip="rotate"
        style={{ cursor: rotateCursor }}
        cx={knob.x}
        cy={knob.y}
        r={7}
        onPointerDown={turn}
      />
      {angle !== undefined && (
        <text className={styles.angle} x={knob.x} y={knob.y - LABEL_PX}>
          {Math.round(angle)}°
        </text>
      )}
    </>
  );
}

// ── Measurements ─────────────────────────────────────────────────────────────

const DIAMOND_PX = 7;

/** The diamond that moves the dimension line, and the run that a typed length changes. */
function MeasurementHandles({ id, page, transform, pointAt, onStart }: HandleProps & { id: Id }) {
  // Null unless the chosen segment belongs to this item. Segment 0 is a valid choice, so the code
  // below compares with null instead of testing for truth.
  const segment = useEditor(({ measureSegment }) =>
    measureSegment?.id === id ? measureSegment.segment : null,
  );
  const shown = shownMeasurement(page, id);
  if (!shown || shown.points.length < 2) return null;
  // dimensionLine works in the measurement's own frame; fromFrame brings its points back to the
  // page.
  const line = dimensionLine(shown).map(shown.fromFrame);
  // In the half of the line where the label is not.
  const { labelAlong = labelRest } = shown.measure;
  const { x, y } = transform.toScreen(pointAtFraction(line, labelAlong < 0.5 ? 0.75 : 0.25).at);
  // Segment n lies between points n and n + 1, so 1 takes points 1 and 2. An index beyond the line
  // leaves fewer than two points, and no run is drawn. Nor is one drawn for a line of just two
  // points, where the run would be the whole line.
  const run = segment === null ? [] : line.slice(segment, segment + 2);
  return (
    <>
      {line.length > 2 && run.length === 2 && (
        <path className={styles.run} d={screenPath(run, transform)} />
      )}
      <path
        className={styles.diamond}
        data-grip="dimensionLine"
        d={`M ${x} ${y - DIAMOND_PX} L ${x + DIAMOND_PX} ${y} L ${x} ${y + DIAMOND_PX} L ${x - DIAMOND_PX} ${y} Z`}
        onPointerDown={(event) => {
          // Without a drag for this item the press starts nothing.
          const drag = dimensionLineDrag(page, id, pointAt(event));
          if (drag) onStart(event, drag);
        }}
      >
        <title>Drag to move the dimension line away from the measured points</title>
      </path>
    </>
  );
}
