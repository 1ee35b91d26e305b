/*
 * Draws a whole plate as sheets show it, and lends its outline, its pixel size and its insert
 * parts to other views. PlateViewportSvg opens a window on part of the plate, and PlateFace fills
 * it with the outline, the annotations and then the inserts. An insert is moved into place once by
 * its box, and its body and name are drawn relative to that box. Plates that are not gang plates
 * get two passes over the connections, so that bodies can be clipped and names not.
 */
import { memo, useId } from "react";
import type {
  SchematicStandards,
  UvBounds,
  Wallplate,
  WallplateConnection,
} from "../../foundations/model/scene";
import { AnnotationMarkupLayer } from "../../foundations/views/shapes/PrimitiveLayer";
import { nameColor, signalClassColor } from "../../signals/model/standards/signalLookups";
import {
  defaultNameSize,
  type PlateConnectionBox,
  plateConnectionBox,
} from "../model/connectionPlacement";
import { plateGuideDash, plateLabelPosition } from "../model/plateDrawing";
import {
  blankFaceId,
  faceUsesBlackShell,
  isDecoraInsert,
  plateFaceSymbol,
} from "../model/plateFaces";
import {
  isGangPlateType,
  plateMountingHoles,
  plateOpening,
  platePixelsPerInch,
  plateSize,
  rackPanelGuides,
} from "../model/plateTypes";
import { PlateBlankCutout, PlateConnectorSymbol, PlateFaceGlyph } from "./PlateConnectorSymbol";
import styles from "./PlateFace.module.css";

/** The face of a plate, drawn in plate pixels with y down: 120 for one inch of the plate. */

const PLATE_EDGE = "#2a3550";
/**
 * In plate pixels, so about 0.07 inch.
 */
const GANG_CORNER = 8;

// ── The plate itself ─────────────────────────────────────────────────────────

export function PlateOutline({ plate }: { plate: Wallplate }) {
  const { plateType } = plate;
  const { w, h } = platePixels(plateType);
  const opening = plateOpening(plateType);
  // Shared by the opening and the rack guides. They ignore the pointer, so a press on a dashed
  // line reaches what lies beneath it.
  const behind = {
    stroke: PLATE_EDGE,
    strokeWidth: 1.25,
    strokeDasharray: plateGuideDash,
    pointerEvents: "none",
  } as const;
  // Positions arrive in inches and are scaled one by one, and d is a diameter: a hole of 0.25 inch
  // gets a radius of 15.
  return (
    <g data-plate-outline="">
      <rect
        width={w}
        height={h}
        rx={isGangPlateType(plateType) ? GANG_CORNER : 0}
        fill="#ffffff"
        stroke={PLATE_EDGE}
        strokeWidth={1.25}
      />
      {opening && (
        <rect
          data-plate-opening=""
          x={opening.x * platePixelsPerInch}
          y={opening.y * platePixelsPerInch}
          width={opening.w * platePixelsPerInch}
          height={opening.h * platePixelsPerInch}
          fill="none"
          {...behind}
        />
      )}
      {rackPanelGuides(plateType).map((guide) => {
        // A guide is its distance in inches from the left edge, so 2 gives x = 240. It is also the
        // key, so the values must differ within one plate.
        const x = guide * platePixelsPerInch;
        return <line key={guide} data-plate-guide="" x1={x} y1={0} x2={x} y2={h} {...behind} />;
      })}
      {plateMountingHoles(plate).map(({ x, y, d }) => (
        <circle
          key={`${x} ${y}`}
          data-plate-hole=""
          cx={x * platePixelsPerInch}
          cy={y * platePixelsPerInch}
          r={(d / 2) * platePixelsPerInch}
          fill="#d5dbe6"
          stroke={PLATE_EDGE}
          strokeWidth={1}
        />
      ))}
    </g>
  );
}

/**
 * The outline, the edge clip and the editor's drawing all take their size from here, which keeps
 * them equal. A plate of 2.75 by 4.5 inches gives 330 by 540.
 */
export function platePixels(plateType: string): { w: number; h: number } {
  const { w, h } = plateSize(plateType);
  return { w: w * platePixelsPerInch, h: h * platePixelsPerInch };
}

// ── Inserts ──────────────────────────────────────────────────────────────────

const decoraCornerRadius = (1.6 / 25.4) * platePixelsPerInch;

/** The connector or opening, turned about the middle of its box. */
export function PlateInsertBody({
  connection,
  box: { w, h },
}: {
  connection: WallplateConnection;
  box: PlateConnectionBox;
}) {
  const { rotation, face, shell } = connection;
  // A rotation of 0 or none leaves the attribute out. The angle is in degrees, and the name is not
  // part of this group, so it stays upright when the insert turns.
  return (
    <g transform={rotation ? `rotate(${rotation} ${w / 2} ${h / 2})` : undefined}>
      <InsertShape face={face} shell={shell} width={w} height={h} />
    </g>
  );
}

function InsertShape({
  face,
  shell,
  width,
  height,
}: {
  face: string;
  shell?: string;
  width: number;
  height: number;
}) {
  const symbol = plateFaceSymbol(face);
  // Openings are tested before symbols, so a decora face is a plain rounded rectangle even if a
  // symbol exists for it. Its corner of 1.6 millimetres comes to about 7.56 pixels.
  if (isDecoraInsert(face)) {
    return (
      <rect
        data-plate-cutout="decora"
        width={width}
        height={height}
        rx={decoraCornerRadius}
        fill="#e8edf2"
        stroke="#1c2433"
        strokeWidth={1.35}
      />
    );
  }
  if (symbol) {
    // The wish for a black shell is weighed against the symbol: an nl4 with shell black is drawn
    // without the black shell class.
    const blackShell = faceUsesBlackShell(symbol, shell);
    return <PlateConnectorSymbol symbolId={symbol} {...{ width, height, blackShell }} />;
  }
  // A blank position is reached only when it has no symbol, and then shows just the hole.
  if (face === blankFaceId) return <PlateBlankCutout width={width} height={height} />;
  // The sign is square and takes its side from the width; the height has no effect on it.
  return <PlateFaceGlyph face={face} size={width} />;
}

/** The name beside an insert; decora openings have none. */
export function PlateInsertName({
  connection: { face, name, nameSide, nameSize = defaultNameSize },
  box,
  color,
}: {
  connection: WallplateConnection;
  box: PlateConnectionBox;
  /** Of its signal */
  color: string;
}) {
  if (isDecoraInsert(face) || name === "") return null;
  // The label is placed against the outline within the box and not against the box itself, and the
  // font size has a part in the distance.
  const { x, y, anchor, baseline } = plateLabelPosition(box.outline, nameSide, nameSize);
  return (
    <text
      className={styles.name}
      x={x}
      y={y}
      textAnchor={anchor}
      dominantBaseline={baseline}
      fontSize={nameSize}
      fontWeight={600}
      fill={nameColor(color)}
    >
      {name}
    </text>
  );
}

interface PlateConnectionGlyphProps {
  plate: Wallplate;
  connection: WallplateConnection;
  standards: SchematicStandards;
  /**
   * Body and name can be drawn in separate passes, so that a clip may hold one without the other.
   */
  part?: "all" | "body" | "name";
}

/** One insert as sheets show it: its name in the colour of its signal class. */
function PlateConnectionGlyph({
  plate,
  connection,
  standards,
  part = "all",
}: PlateConnectionGlyphProps) {
  // Each pass works out the same box from the same plate and connection, so a name drawn apart
  // still lines up with its body.
  const box = plateConnectionBox(plate, connection);
  const color = signalClassColor(connection.signal, standards);
  // The name pass carries no item mark, so an insert drawn in two passes is still found once.
  return (
    <g
      data-plate-item={part === "name" ? undefined : "connection"}
      transform={`translate(${box.x} ${box.y})`}
    >
      {part !== "name" && <PlateInsertBody connection={connection} box={box} />}
      {part !== "body" && <PlateInsertName connection={connection} box={box} color={color} />}
    </g>
  );
}

// ── The whole face ───────────────────────────────────────────────────────────

interface PlateFaceProps {
  plate: Wallplate;
  standards: SchematicStandards;
  /** Inches of the plate for one inch of paper: text keeps its size on paper. */
  printScale?: number;
}

const PlateFace = memo(function PlateFace({ plate, standards, printScale = 1 }: PlateFaceProps) {
  // Several faces can be on one page, and each needs a clip of its own. The colons that useId may
  // put in are removed to keep the id plain within url(#...).
  const clipId = `plate-edge-${useId().replaceAll(":", "")}`;
  const glyphs = (part: PlateConnectionGlyphProps["part"]) =>
    plate.connections.map((connection) => (
      <PlateConnectionGlyph key={connection.id} {...{ plate, connection, standards, part }} />
    ));
  // Text is scaled by printScale on top of the pixels per inch: at 2 inches of plate for one inch
  // of paper the factor is 240. Names of inserts do not take part in this.
  return (
    <g data-plate-face={plate.id}>
      <PlateOutline plate={plate} />
      <AnnotationMarkupLayer
        annotations={plate.annotations}
        textScale={printScale * platePixelsPerInch}
      />
      {isGangPlateType(plate.plateType) ? (
        glyphs("all")
      ) : (
        <>
          <PlateEdgeClip id={clipId} plateType={plate.plateType} />
          <g clipPath={`url(#${clipId})`}>{glyphs("body")}</g>
          {glyphs("name")}
        </>
      )}
    </g>
  );
});

/** On boxes and rack panels an insert at the edge is cut there, but its name stays whole. */
function PlateEdgeClip({ id, plateType }: { id: string; plateType: string }) {
  // The clip has square corners, which fits the outline, because it is used for plates whose
  // corner radius is 0.
  const { w, h } = platePixels(plateType);
  return (
    <clipPath id={id}>
      <rect width={w} height={h} />
    </clipPath>
  );
}

interface PlateViewportProps extends PlateFaceProps {
  /** Where the drawing stands, in the units of the sheet. */
  screen: { x: number; y: number; width: number; height: number };
  /** The part of the plate that is seen, in inches from its lower left corner. */
  bounds: UvBounds;
}

export function PlateViewportSvg({ plate, screen, bounds, ...look }: PlateViewportProps) {
  const { minU, maxU, minV, maxV } = bounds;
  // The bounds count upward from the bottom edge and the viewBox downward from the top, so the
  // first y is the height less maxV. With a height of 4.5 and maxV of 4.9 this is -0.4 * 120 =
  // -48. The lower limits keep width and height above zero, since a viewBox of no size draws
  // nothing and a negative one is an error.
  const viewBox = [
    minU * platePixelsPerInch,
    (plateSize(plate.plateType).h - maxV) * platePixelsPerInch,
    Math.max((maxU - minU) * platePixelsPerInch, 0.001),
    Math.max((maxV - minV) * platePixelsPerInch, 0.001),
  ];
  return (
    <svg
      data-plate-viewport={plate.id}
      x={screen.x}
      y={screen.y}
      width={Math.max(screen.width, 0.01)}
      height={Math.max(screen.height, 0.01)}
      viewBox={viewBox.join(" ")}
      aria-hidden="true"
    >
      <PlateFace plate={plate} {...look} />
    </svg>
  );
}
