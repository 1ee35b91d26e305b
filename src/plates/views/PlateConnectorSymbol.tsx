/*
 * Draws what stands at a plate position as SVG pieces: a connector symbol over its hole, the hole
 * alone, or a line sign chosen by the face id. The first two ask plateSymbolSvg for markup at the
 * wanted size and insert it as a string, so they draw nothing when it gives nothing. The sign is
 * put together from small shapes in a 32 by 32 box, with an overlay looked up by pattern in
 * glyphOverlays.
 */
import { memo, type ReactNode } from "react";
import { plateCutoutSymbol, plateSymbolSvg } from "../model/plateSymbols";
import styles from "./PlateConnectorSymbol.module.css";

interface SymbolBox {
  width: number;
  height: number;
}

/** A connector in its hole. Both fill the same box at the origin. */
export const PlateConnectorSymbol = memo(function PlateConnectorSymbol({
  symbolId,
  width,
  height,
  blackShell,
}: SymbolBox & { symbolId: string; blackShell?: boolean }) {
  const markup = plateSymbolSvg(symbolId, { width, height, blackShell });
  // Without markup the hole is left out as well, so the position stays empty and does not look
  // like a free one.
  if (!markup) return null;
  return (
    <>
      <PlateBlankCutout width={width} height={height} />
      <g className={styles.symbol} dangerouslySetInnerHTML={{ __html: markup }} />
    </>
  );
});

/** The hole alone: a connector position that is left free. */
export const PlateBlankCutout = memo(function PlateBlankCutout(box: SymbolBox) {
  const markup = plateSymbolSvg(plateCutoutSymbol, box);
  return markup ? <g dangerouslySetInnerHTML={{ __html: markup }} /> : null;
});

const INK = "#1c2433";

/** A plain sign for an insert that has no drawing of its own. */
export function PlateFaceGlyph({ face, size = 32 }: { face: string; size?: number }) {
  // The outline is common to all faces. The first pattern that matches adds its overlay inside it,
  // and a face that matches none keeps the bare outline.
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 32 32"
      aria-hidden="true"
      fill="none"
      stroke={INK}
      strokeWidth={1.35}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      <Stroke d="M8 7.2H24A8.8 8.8 0 0 1 24 24.8H8A2 2 0 0 1 6 22.8V9.2A2 2 0 0 1 8 7.2Z" />
      {glyphOverlays.find(([faces]) => faces.test(face))?.[1]}
    </svg>
  );
}

/**
 * The line keeps its 1.35 width at any size: at size 64 the shape is twice as large, but its lines
 * are no thicker.
 */
function Stroke({ d }: { d: string }) {
  return <path d={d} vectorEffect="non-scaling-stroke" />;
}

function Ring({ r }: { r: number }) {
  return <circle cx={16} cy={16} r={r} vectorEffect="non-scaling-stroke" />;
}

/**
 * The svg's stroke is turned off here, so r is the full radius of a dot. The position serves as
 * key, so a list must not hold the same point twice.
 */
function Dots({ r, at }: { r: number; at: readonly [x: number, y: number][] }) {
  return at.map(([x, y]) => (
    <circle key={`${x} ${y}`} cx={x} cy={y} r={r} fill={INK} stroke="none" />
  ));
}

/**
 * The anchors decide how much of an id must fit: nl2 and nl4 match but nl8 does not, while any id
 * that starts with usb or xlr- does.
 */
const glyphOverlays: readonly [faces: RegExp, overlay: ReactNode][] = [
  [
    /^xlr-/,
    <>
      <Ring r={5.2} />
      <Dots
        r={0.9}
        at={[
          [16, 13.4],
          [13.8, 17.4],
          [18.2, 17.4],
        ]}
      />
    </>,
  ],
  [
    /^ethercon$|^opticalcon-/,
    <Stroke
      key="network"
      d="M12 12.2H20A.8 .8 0 0 1 20.8 13V19A.8 .8 0 0 1 20 19.8H12A.8 .8 0 0 1 11.2 19V13A.8 .8 0 0 1 12 12.2ZM13 14.2H19.2M13 16H19.2M13 17.8H19.2"
    />,
  ],
  [
    /^nl[24]$/,
    <>
      <Ring r={5.4} />
      <Dots
        r={0.7}
        at={[
          [16, 13.6],
          [18.4, 16],
          [16, 18.4],
          [13.6, 16],
        ]}
      />
    </>,
  ],
  [
    /^hdmi$/,
    <Stroke
      key="hdmi"
      d="M11 13.2H21L22.4 15.4V18.6A1.2 1.2 0 0 1 21.2 19.8H11.8A1.2 1.2 0 0 1 10.6 18.6V15.4Z"
    />,
  ],
  [
    /^usb/,
    <Stroke
      key="usb"
      d="M13.8 13.4H18.2A2.4 2.4 0 0 1 20.6 15.8V16.2A2.4 2.4 0 0 1 18.2 18.6H13.8A2.4 2.4 0 0 1 11.4 16.2V15.8A2.4 2.4 0 0 1 13.8 13.4ZM14.2 16H17.8"
    />,
  ],
  [
    /^rca$/,
    <>
      <Ring r={4.2} />
      <Dots r={1.15} at={[[16, 16]]} />
    </>,
  ],
  [
    /^bnc$/,
    <>
      <Ring r={3.3} />
      <Stroke d="M12.6 14.2L11.1 13.1M19.4 14.2L20.9 13.1M12.6 17.8L11.1 18.9M19.4 17.8L20.9 18.9" />
    </>,
  ],
];
