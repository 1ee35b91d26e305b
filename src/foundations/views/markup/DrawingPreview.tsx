/*
 * Draws the unfinished shape of a markup tool as SVG: a draft between two corners, or a sequence
 * of points with the cursor after them. Both come in drawing coordinates and pass through
 * `transform.toScreen` before a path is built, so the radius of the start dot stays in screen
 * pixels at each zoom. Either may be null, and with neither the group is empty.
 */
import type { ReactElement } from "react";
import type { ViewTransform } from "../../model/canvas/camera";
import { arcPath } from "../../model/geometry/paths";
import type { MarkupDraft } from "../../model/markup/markupGestures";
import type { Point, UvPoint } from "../../model/scene";
import styles from "./DrawingPreview.module.css";
import type { DrawSequence } from "./useAnnotationDraw";

/** What a markup tool is drawing, over its surface in screen pixels. */
export function DrawingPreview({
  sequence,
  draft,
  transform,
}: {
  sequence: DrawSequence | null;
  draft?: MarkupDraft | null;
  transform: ViewTransform;
}) {
  return (
    <g className={styles.preview}>
      {draft && <DraftShape draft={draft} transform={transform} />}
      {sequence && <SequenceShape sequence={sequence} transform={transform} />}
    </g>
  );
}

function DraftShape({
  draft,
  transform,
}: {
  draft: MarkupDraft;
  transform: ViewTransform;
}): ReactElement | null {
  const [from, to] = [transform.toScreen(draft.from), transform.toScreen(draft.to)];
  // A drag may run in either direction, but a rectangle needs its upper left corner and sizes that
  // are not negative. From (50, 40) to (20, 90) gives the corner (20, 40), width 30 and height 50.
  const [width, height] = [Math.abs(to.x - from.x), Math.abs(to.y - from.y)];
  const corner = { x: Math.min(from.x, to.x), y: Math.min(from.y, to.y) };
  switch (draft.type) {
    case "line":
    case "arrow":
      return <path d={linesPath([from, to])} />;
    case "rect":
    case "cloud":
      return <rect className={styles.face} {...corner} width={width} height={height} />;
    case "ellipse":
      return (
        <ellipse
          className={styles.face}
          cx={corner.x + width / 2}
          cy={corner.y + height / 2}
          rx={Math.max(0.5, width / 2)}
          ry={Math.max(0.5, height / 2)}
        />
      );
    // No drag draws these.
    case "polyline":
    // Listed one by one instead of a default, so that the compiler reports a new draft type
    // without a case.
    case "polygon":
    case "arc":
    case "callout":
    case "text":
    case "graphic":
    case "tag":
    case "tagKey":
      return null;
  }
}

function SequenceShape({
  sequence,
  transform,
}: {
  sequence: DrawSequence;
  transform: ViewTransform;
}) {
  const onScreen = (p: UvPoint) => transform.toScreen(p);
  // A callout has just its tip so far; as a list of one it takes the same path as the other
  // sequences.
  const drawn = sequence.kind === "callout" ? [sequence.tip] : sequence.points;
  const points = drawn.map(onScreen);
  const cursor = sequence.cursor && onScreen(sequence.cursor);
  const [start, end] = points;
  const last = points.at(-1);
  // Needs both ends. With one point the code below draws a straight line to the cursor instead;
  // without a cursor the end serves as the third point.
  if (sequence.kind === "arc" && start && end) {
    return <path className={styles.next} d={arcPath(start, end, cursor ?? end)} />;
  }
  return (
    <>
      {points.length > 1 && <path d={linesPath(points)} />}
      {last && cursor && <path className={styles.next} d={linesPath([last, cursor])} />}
      {start && <circle className={styles.start} cx={start.x} cy={start.y} r={3} />}
    </>
  );
}

/**
 * Points (1, 2) and (3, 4) give "M 1 2 L 3 4". An empty list would give no valid path, so callers
 * pass at least two points.
 */
function linesPath(points: readonly Point[]): string {
  return `M ${points.map(({ x, y }) => `${x} ${y}`).join(" L ")}`;
}
