import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { Marquee } from "../../../foundations/model/canvas/marquee";
import type { Id, Point } from "../../../foundations/model/scene";
import { EmptyHint } from "../../../foundations/views/canvas/CanvasOverlay";
import { gridLines } from "../../../foundations/views/canvas/gridLines";
import {
  MarqueeFrame,
  MarqueeItemHighlight,
  MarqueeWireHighlight,
} from "../../../foundations/views/canvas/MarqueeHighlights";
import { moveWithoutLayering } from "../../../foundations/views/shapes/ScaledDrawing";
import { lineColor } from "../../../signals/model/standards/signalLookups";
import { flagTrunk } from "../../model/drawing/flags/flagGroups";
import { flagStubRoute } from "../../model/drawing/flags/flagLayout";
import { linkIdOfElementId } from "../../model/drawing/pieceIds";
import { portableWavePath } from "../../model/drawing/wirePieces";
import {
  orderPortPicks,
  type PortPick,
  type WireStart,
  wireStartPicks,
} from "../../model/editor/portPicks";
import { portAnchor } from "../../model/geometry/jackSides";
import type { PageGeometry } from "../../model/geometry/pageGeometry";
import { schematicGrid } from "../../model/geometry/schematicGrid";
import type { Side } from "../../model/wires/connectionRules";
import { LooseFlag } from "../drawing/TagFlag";
import { PortableCable } from "../drawing/wireParts";
import styles from "./EditorCanvas.module.css";
import type { EditorCamera } from "./useEditorCamera";
import type { PageDrawing } from "./usePageDrawing";
import type { JumpOffer } from "./useReveal";

/** What lies under and over the drawing of a page: guides, previews and notes. */

const GRID_MARGIN = 80;

/** The grid reaches as far as the page and all its devices. */
export function PageGrid({
  drawing: { geometry, boundary },
  transform,
}: {
  drawing: PageDrawing;
  transform: ViewTransform;
}) {
  const { scale, offsetX, offsetY } = transform;
  const blocks = [...geometry.blocks.values()];
  const width = Math.max(1200, boundary.width, ...blocks.map(({ x, w }) => x + w + GRID_MARGIN));
  const height = Math.max(800, boundary.height, ...blocks.map(({ y, h }) => y + h + GRID_MARGIN));
  // On whole pixels of the screen, or the lines would blur.
  const [x, y] = [offsetX, offsetY].map((offset) => {
    return Math.round(offset * devicePixelRatio) / devicePixelRatio;
  });
  const style = {
    ...gridLines(schematicGrid, scale),
    transform: `translate(${x}px, ${y}px)`,
    width: width * scale,
    height: height * scale,
  };
  return <div ref={moveWithoutLayering} className={styles.grid} style={style} />;
}

/** The paper on which the page fits at its scale. */
export function SchematicBoundaryGuide({ width, height }: { width: number; height: number }) {
  return (
    <rect className={styles.boundary} data-schematic-guide="boundary" {...{ width, height }} />
  );
}

// ── What is being drawn, in units of the page ────────────────────────────────

interface WireStartProps {
  drawing: PageDrawing;
  start: WireStart;
  pointer: Point;
}

/** From each picked jack a line to the pointer; together they keep the distances of the jacks. */
export function WireStartPreview({ drawing, start, pointer }: WireStartProps) {
  const { geometry: page } = drawing;
  const anchors = startAnchors(page, start);
  const [first] = anchors;
  if (!first) return null;
  return (
    <>
      <g data-wire-run-preview={anchors.length > 1 ? "" : undefined}>
        {anchors.map(({ x, y }) => (
          <line
            key={`${x} ${y}`}
            className={styles.previewLine}
            x1={x}
            y1={y}
            x2={pointer.x}
            y2={pointer.y + y - first.y}
          />
        ))}
      </g>
      {start.flag && <FlagStartPreview anchors={anchors} side={start.side ?? "right"} />}
    </>
  );
}

/** The picked jacks from top to bottom; for a device as a whole, the middle of its right edge. */
function startAnchors(page: PageGeometry, start: WireStart): Point[] {
  const picks = orderPortPicks(wireStartPicks(start), page);
  const block = page.blocks.get(start.deviceId);
  if (picks.length === 0 && block) return [{ x: block.x + block.w, y: block.y + block.h / 2 }];
  return picks.flatMap((pick) => {
    const device = page.blocks.get(pick.deviceId)?.device;
    return device ? portAnchor(device, pick, page) : [];
  });
}

function FlagStartPreview({ anchors, side }: { anchors: readonly Point[]; side: Side }) {
  const trunk = anchors.length > 1 ? flagTrunk(anchors, side) : null;
  const at = trunk?.anchor ?? anchors[0];
  return at && <LooseFlag at={at} side={side} branches={trunk?.branches} />;
}

/** A portable cable on its way from its jack to the pointer. */
export function PortablePreview({
  drawing,
  start,
  pointer,
}: Omit<WireStartProps, "start"> & { start: PortPick }) {
  const { geometry: page, wires, standards } = drawing;
  const device = page.blocks.get(start.deviceId)?.device;
  const port = device?.ports.find(({ id }) => id === start.portId);
  if (!device || !port) return null;
  const anchor = portAnchor(device, start, page);
  const points = flagStubRoute({ anchor, flagPoint: pointer, side: start.side }, page);
  const d = portableWavePath(points, wires.crossed);
  return <PortableCable {...{ points, d }} color={lineColor(port, standards)} />;
}

/** The marquee, and rings round all that it would select. */
export function MarqueePreview({
  drawing: { page, geometry, wires },
  marquee: { box, leftToRight },
  hits,
}: {
  drawing: PageDrawing;
  marquee: Marquee;
  hits: ReadonlySet<Id>;
}) {
  const items = [...geometry.blocks].map(([id, { x, y, w, h }]) => ({ id, x, y, w, h }));
  const marks = page.annotations ?? [];
  return (
    <>
      {[...items, ...marks].map(
        ({ id, x, y, w, h }) =>
          hits.has(id) && <MarqueeItemHighlight key={id} {...{ id, x, y, w, h }} />,
      )}
      {[...wires.paths].map(([id, path]) => {
        const linkId = linkIdOfElementId(id) ?? "";
        return hits.has(linkId) && <MarqueeWireHighlight key={id} id={linkId} path={path} />;
      })}
      {wires.routed.map(({ link: { id }, mode, fromTagAnchor, toTagAnchor }) => {
        if (!hits.has(id) || mode === "line") return null;
        return (
          <g key={id} data-marquee-hit="wire" data-marquee-id={id}>
            {[fromTagAnchor, toTagAnchor].map(({ x, y }) => (
              <circle key={`${x} ${y}`} className={styles.hitEnd} cx={x} cy={y} r={6} />
            ))}
          </g>
        );
      })}
      <MarqueeFrame {...{ leftToRight }} x={box.x} y={box.y} width={box.w} height={box.h} />
    </>
  );
}

// ── What floats over the page ────────────────────────────────────────────────

/** Tells what the next click does, at the foot of the canvas. */
export function CanvasNote(props: { children: string; "data-rewire-hint"?: string }) {
  return <p className={styles.note} role="status" {...props} />;
}

/** Stands under a clicked flag, and leads to the other one of its wire. */
export function JumpButton({
  offer: { layout },
  transform,
  onJump,
}: {
  offer: JumpOffer;
  transform: ViewTransform;
  onJump: () => void;
}) {
  const { x, y } = transform.toScreen({ u: layout.jumpX, v: layout.jumpY });
  return (
    <button
      type="button"
      className={styles.jump}
      style={{ left: x, top: y - 1 }}
      data-jump=""
      onPointerDown={(press) => press.stopPropagation()}
      onClick={onJump}
    >
      Jump
    </button>
  );
}

/** In the middle of what is in sight of the page: at a size to work at, that is one corner. */
export function EmptyPageHint({
  drawing: { boundary },
  camera: { transform, size },
}: {
  drawing: PageDrawing;
  camera: EditorCamera;
}) {
  const start = transform.toScreen({ u: 0, v: 0 });
  const end = transform.toScreen({ u: boundary.width, v: boundary.height });
  const left = middleInSight(start.x, end.x, size.width);
  const top = middleInSight(start.y, end.y, size.height);
  return (
    <EmptyHint {...{ left, top }}>
      Add devices from the left palette, then use Wire to connect them
    </EmptyHint>
  );
}

function middleInSight(start: number, end: number, length: number): number {
  return (Math.max(0, start) + Math.min(length, end)) / 2;
}
