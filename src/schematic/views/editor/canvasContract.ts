import type { MouseEvent, PointerEvent } from "react";
import type { PrimitivePart } from "../../../foundations/model/drawing/drawPrimitives";
import type { Id, Point } from "../../../foundations/model/scene";
import type { MenuEvent } from "../../../foundations/views/controls/PopupMenu";
import type { DrawnFlag } from "../../model/drawing/flags/flagGroups";
import type { EndName, JackPick } from "../../model/wires/wireEnds";
import type { BlockPresses } from "../drawing/blockPieces";

/**
 * What the canvas and the gestures of the pane agree on: the canvas tells what was pressed, and
 * marks what it is told to mark.
 */

export type Press = PointerEvent<Element>;

/**
 * A press goes to the topmost thing under the pointer. A handler that takes it stops it; otherwise
 * it goes on to what lies below: from a jack to its device, and from there to the page.
 *
 * The canvas always calls the latest handlers, so they need not be kept.
 */
export interface CanvasPresses extends BlockPresses {
  onMarkup(id: Id, press: Press, part?: PrimitivePart): void;
  /**
   * The line of a wire or of a portable cable. Others may lie under the pointer as well: the handler
   * finds out which of them is meant.
   */
  onWire(id: Id, press: Press): void;
  onFlag(flag: DrawnFlag, press: Press): void;
  /** The upright part of a selected flag's stub. */
  onFlagTurn(flag: DrawnFlag, press: Press): void;
  /** The free end of a portable cable. */
  onFreeEnd(linkId: Id, press: Press): void;
  onWireMenu(linkId: Id, event: MenuEvent): void;

  onPage(press: Press): void;
  /** Every move over the canvas, also while something is held. */
  onMove(event: Press): void;
  onRelease(event: Press): void;
  onLeave(event: Press): void;
  onDoubleClick(event: MouseEvent): void;
  onPageMenu(event: MenuEvent): void;
}

/** Keep each of these the same until it changes: what they mark is drawn anew otherwise. */
export interface CanvasHighlights {
  /** Jacks are what the pointer is after: they take it from further away. */
  isWiring: boolean;
  /** Devices, markup and wires. */
  selected: ReadonlySet<Id>;
  /** The group of jacks that is open in the inspector. */
  portGroup?: { deviceId: Id; key: string } | null;
  /**
   * Jacks under the pointer, picked for a wire, or just brought into view. Without a side, both
   * ends of the jack are marked.
   */
  jacks: readonly JackPick[];
  /** The wire end that hangs on the pointer, on its way to another jack. */
  liftedEnd?: LiftedEnd | null;
}

export interface LiftedEnd {
  linkId: Id;
  end: EndName;
  at: Point;
}
