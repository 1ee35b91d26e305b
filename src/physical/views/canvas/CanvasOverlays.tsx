/*
 * Draws the extras that go with the drawing on a canvas page: guides, drop slot and marquee of a
 * running gesture, a hint for an empty page, a banner and the paper of a plan. Page coordinates u
 * and v become screen pixels through toScreen of the view transform, directly for single lines and
 * through screenBox or screenPath for boxes and wires. Nothing here keeps state of its own: what
 * is shown follows from the props.
 */
import type { ReactNode } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { Marquee } from "../../../foundations/model/canvas/marquee";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { UvBounds, UvPoint } from "../../../foundations/model/scene";
import { EmptyHint } from "../../../foundations/views/canvas/CanvasOverlay";
import {
  MarqueeFrame,
  MarqueeItemHighlight,
  MarqueeWireHighlight,
} from "../../../foundations/views/canvas/MarqueeHighlights";
import { isPlanDocumentBlank } from "../../model/plans/planDocuments";
import type { RackDropPreview } from "../../model/racks/rackPlacement";
import type { GuideLine } from "../../model/snapping/boxSnapping";
import { marqueeHitOutlines } from "./canvasItems";
import styles from "./PhysicalViewCanvas.module.css";
import type { PageFeedback } from "./pageGestures";
import { type CanvasPage, openModulePieces } from "./useCanvasPage";

/** What a running gesture shows over the drawing. */
export function GestureOverlay({
  feedback: { guides, slot, marquee, marqueePieces = [] },
  page,
  transform,
}: {
  feedback: PageFeedback;
  page: CanvasPage;
  transform: ViewTransform;
}) {
  return (
    <>
      {guides?.map((guide, index) => (
        <Guide key={index} {...{ guide, transform }} />
      ))}
      {slot && <SlotPreview {...{ slot, transform }} />}
      {marquee && (
        <MarqueeShapes {...{ marquee, page, transform }} takesItems={marqueePieces.length === 0} />
      )}
    </>
  );
}

function Guide({
  guide: { from, to },
  transform: { toScreen },
}: {
  guide: GuideLine;
  transform: ViewTransform;
}) {
  const [a, b] = [toScreen(from), toScreen(to)];
  return <line className={styles.guide} x1={a.x} y1={a.y} x2={b.x} y2={b.y} />;
}

function SlotPreview({
  slot: { left, right, bottom, top },
  transform: { toScreen },
}: {
  slot: RackDropPreview;
  transform: ViewTransform;
}) {
  // A slot shows as its lower and upper edge only, each from left to right; its sides stay open.
  return [bottom, top].map((v) => {
    const [a, b] = [toScreen({ u: left, v }), toScreen({ u: right, v })];
    return <line key={v} className={styles.slot} x1={a.x} y1={a.y} x2={b.x} y2={b.y} />;
  });
}

function MarqueeShapes({
  marquee,
  takesItems,
  page,
  transform,
}: {
  marquee: Marquee;
  takesItems: boolean;
  page: CanvasPage;
  transform: ViewTransform;
}) {
  // Once the marquee takes pieces, whole items and wires get no outline, and only the frame is
  // drawn.
  const { items, links } = takesItems
    ? marqueeHitOutlines(page.shapes, marquee, openModulePieces(page))
    : { items: [], links: [] };
  return (
    <>
      <MarqueeFrame leftToRight={marquee.leftToRight} {...screenBox(marquee.box, transform)} />
      {items.map((item) => {
        const { x, y, width: w, height: h } = screenBox(item, transform);
        return <MarqueeItemHighlight key={item.id} id={item.id} {...{ x, y, w, h }} />;
      })}
      {links.map(({ id, points }) => (
        <MarqueeWireHighlight key={id} id={id} path={screenPath(points, transform)} />
      ))}
    </>
  );
}

/**
 * A box starts at its lowest v, a screen rectangle at its top, hence y + h. With x 10, y 20, w 30,
 * h 5 and scale 2, the corner is toScreen of (10, 25) and the size 60 by 10.
 */
function screenBox({ x, y, w, h }: Box, { toScreen, scale }: ViewTransform) {
  return { ...toScreen({ u: x, v: y + h }), width: w * scale, height: h * scale };
}

/**
 * Object.values keeps the order in which toScreen sets its fields, so x has to come before y, with
 * nothing else beside them. Points that land on (0, 0) and (3, 4) give "M 0 0 L 3 4".
 */
export function screenPath(points: readonly UvPoint[], { toScreen }: ViewTransform): string {
  return `M ${points.map((point) => Object.values(toScreen(point)).join(" ")).join(" L ")}`;
}

/** Says what to do on a page that has nothing on it. */
export function EmptyPageHint({ page }: { page: CanvasPage }) {
  const hint = emptyPageHint(page);
  return (
    hint && (
      <EmptyHint left="50%" top="45%">
        {hint}
      </EmptyHint>
    )
  );
}

function emptyPageHint({ view, plan, components, connections }: CanvasPage): string | null {
  if (view === "plan") {
    // The plan document alone decides here; without one the page counts as blank.
    const isBlank = !plan || isPlanDocumentBlank(plan);
    return isBlank ? "Import a drawing, or add parts from the left palette" : null;
  }
  if (components.length > 0 || connections.length > 0) return null;
  return view === "section"
    ? "Add parts from the left palette to build the section"
    : "Add parts from the left palette";
}

/** A sentence over the drawing, with the button that answers it. */
export function CanvasBanner({ children }: { children: ReactNode }) {
  // A press on the banner stops here, so handlers further up don't take it for the start of a
  // gesture.
  return (
    <div className={styles.banner} onPointerDown={(event) => event.stopPropagation()}>
      {children}
    </div>
  );
}

/** The sheet of paper on which a plan lies */
export function PaperSheet({
  bounds: { minU, minV, maxU, maxV },
  transform,
}: {
  bounds: UvBounds;
  transform: ViewTransform;
}) {
  // A sheet from minV -20 to maxV 0 gets y -20 and h 20, which puts its top edge at v 0.
  const box = { x: minU, y: minV, w: maxU - minU, h: maxV - minV };
  return <rect className={styles.paper} {...screenBox(box, transform)} />;
}
