const moveCursor = "move";

/** The cursor of a handle that lies in this direction from its box's centre, in screen axes. */
export function resizeCursorForAngle(dx: number, dy: number): string {
  if (dx === 0 && dy === 0) return moveCursor;
  const angle = ((Math.atan2(dy, dx) * 180) / Math.PI + 180) % 180;
  if (angle < 22.5 || angle >= 157.5) return "ew-resize";
  if (angle < 67.5) return "nwse-resize";
  return angle < 112.5 ? "ns-resize" : "nesw-resize";
}

const rotatePicture =
  '<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24">' +
  '<path d="M15.25 6.37A6.5 6.5 0 1 1 8.75 6.37" fill="none" stroke="#111827" stroke-width="2" stroke-linecap="round"/>' +
  '<path d="M6.2 4.6l4.4.2-2 3.8z" fill="#111827"/></svg>';

/** No system brings a cursor for turning. */
export const rotateCursor = `url("data:image/svg+xml,${encodeURIComponent(rotatePicture)}") 12 12, grab`;
