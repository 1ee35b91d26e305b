/*
 * Draws the tag of a drawing as SVG, puts a transparent grab area behind it when a press handler
 * is given, and offers a separate handle for the end of its line. The tag and the handle both take
 * their places from viewportTagLayout, so they agree as long as they are given the same tag.
 * Nothing is remembered between renders: a press goes straight out through onPress, and what
 * follows from it is up to the caller.
 */
import type { PointerEvent } from "react";
import {
  defaultInkColor,
  highlightColor,
  highlightTextColor,
} from "../../../foundations/model/drawing/primitiveStyles";
import { BaselineText } from "../../../foundations/views/shapes/BaselineText";
import {
  type DrawnTag,
  type TagLayout,
  tagBandHeight,
  titleSize,
  viewportTagLayout,
  viewportTagTextSize,
} from "../../model/viewports/viewportTags";

/** The tag of a drawing on paper: number, title, line and scale. */
export function ViewportTag({
  tag,
  selected = false,
  onPress,
}: {
  tag: DrawnTag;
  selected?: boolean;
  /** Without it the tag only shows. */
  onPress?: (event: PointerEvent<Element>) => void;
}) {
  // Title and scale are left out only when null; an empty string still gets its element.
  const { zoom, title, scale, showLine } = tag;
  const layout = viewportTagLayout(tag);
  const { lineY, textX, titleY, scaleY } = layout;
  const ink = selected ? highlightColor : defaultInkColor;
  const letters = selected ? highlightTextColor : defaultInkColor;
  // Shared by title and scale. The title sets its own size after spreading this, and the later
  // prop wins; put before the spread, it would be overridden.
  const text = { x: textX, size: viewportTagTextSize * zoom, fill: letters };
  return (
    <g data-viewport-tag="">
      {onPress && <PickArea {...{ tag, layout, onPress }} />}
      <g pointerEvents="none">
        <TagCircle {...{ tag, layout, ink, letters }} />
        {showLine && (
          <line
            data-viewport-tag-line=""
            x1={layout.lineStartX}
            x2={layout.lineEndX}
            y1={lineY}
            y2={lineY}
            stroke={ink}
          />
        )}
        {title !== null && (
          <BaselineText {...text} y={titleY} size={titleSize(tag)} weight={600}>
            {title}
          </BaselineText>
        )}
        {scale !== null && (
          <g data-viewport-tag-scale="">
            <BaselineText {...text} y={scaleY}>
              {scale}
            </BaselineText>
          </g>
        )}
      </g>
    </g>
  );
}

function TagCircle({
  tag: { circle: text, zoom },
  layout,
  ink,
  letters,
}: {
  tag: DrawnTag;
  layout: TagLayout;
  ink: string;
  letters: string;
}) {
  if (text === null) return null;
  // The text is centred by hand, as its y is a baseline. At zoom 2, "A" has size 22 and sits 8
  // below the centre, while "A12" has size 18 and sits 7 below.
  const { x, y, radius } = layout.circle;
  return (
    <>
      <circle cx={x} cy={y} r={radius} fill="#ffffff" stroke={ink} />
      <BaselineText
        x={x}
        y={y + (text.length > 1 ? 3.5 : 4) * zoom}
        size={(text.length === 3 ? 9 : 11) * zoom}
        weight={600}
        anchor="middle"
        fill={letters}
      >
        {text}
      </BaselineText>
    </>
  );
}

const MIN_PICK_WIDTH = 8;

/**
 * Lies beneath the drawn tag, whose group ignores the pointer, so a press on a letter lands here
 * too. The fill is transparent and not "none", because SVG by default lets an unfilled shape miss
 * presses on its inside.
 */
function PickArea({
  tag: { frame, zoom },
  layout: { circle, lineEndX, lineY },
  onPress,
}: {
  tag: DrawnTag;
  layout: TagLayout;
  onPress: (event: PointerEvent<Element>) => void;
}) {
  // Spans whatever reaches furthest on either side. With a frame from 100 to 300, a circle at 110
  // of radius 12 and a line ending at 340, it runs from 98 to 340.
  const left = Math.min(frame.x, circle.x - circle.radius);
  const right = Math.max(lineEndX, frame.x + frame.w);
  const height = tagBandHeight * zoom;
  return (
    <rect
      x={left}
      y={lineY - height / 2}
      width={Math.max(MIN_PICK_WIDTH, right - left)}
      height={height}
      fill="transparent"
      cursor="grab"
      onPointerDown={onPress}
    />
  );
}

/**
 * Not multiplied by the tag's zoom, so the handle keeps its size while the tag grows or shrinks.
 */
const HANDLE_SIDE = 8;
const SNAP_RADIUS = 3;

/** The end of the line of a selected tag, to be dragged. That of a viewport's can catch its frame. */
export function TagLineHandle({
  tag,
  snapsToFrame,
  onPress,
}: {
  tag: DrawnTag;
  snapsToFrame: boolean;
  onPress: (event: PointerEvent<Element>) => void;
}) {
  const { lineEndX, lineY } = viewportTagLayout(tag);
  const frameRightX = tag.frame.x + tag.frame.w;
  const isAtFrame = Math.abs(lineEndX - frameRightX) <= 1;
  const ink = { stroke: highlightColor };
  return (
    <>
      {snapsToFrame && (
        <circle
          data-viewport-tag-snap=""
          cx={frameRightX}
          cy={lineY}
          r={SNAP_RADIUS}
          fill={isAtFrame ? highlightColor : "none"}
          {...ink}
        />
      )}
      <rect
        data-viewport-tag-line-handle=""
        data-grip="line"
        x={lineEndX - HANDLE_SIDE / 2}
        y={lineY - HANDLE_SIDE / 2}
        width={HANDLE_SIDE}
        height={HANDLE_SIDE}
        fill="#ffffff"
        {...ink}
        cursor="ew-resize"
        onPointerDown={onPress}
      />
    </>
  );
}
