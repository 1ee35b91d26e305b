import { oncePerRecord } from "../../../../foundations/model/editing/keptValues";
import type { Box } from "../../../../foundations/model/geometry/boxes";
import { clamp } from "../../../../foundations/model/geometry/clamp";
import type {
  CableLabelPlacement,
  Point,
  SchematicLink,
  SchematicStandards,
} from "../../../../foundations/model/scene";
import { textWidth } from "../../../../foundations/model/text/drawingFont";
import { outwardSign } from "../../geometry/jackSides";
import type { PageGeometry } from "../../geometry/pageGeometry";
import { simplifyRoutePoints } from "../../geometry/routePoints";
import { gridCeil, schematicGrid } from "../../geometry/schematicGrid";
import type { Area } from "../../routing/areas";
import { routeWire } from "../../routing/routeCache";
import { stubObstacles } from "../../routing/routeObstacles";
import type { Side } from "../../wires/connectionRules";
import { type PillPose, placeCableLabel } from "../cableLabels";
import { cablePillWidth, cableText } from "../cableTexts";

/**
 * A flag stands for a wire that is not drawn. Flags with the same letter belong together.
 *
 *   device ●────┬───╲
 *          stub │ A  ▷  body
 *               └───╱
 */

/** The shortest stub; also what the label of a combined flag's wire may overlap. */
export const flagStubMin = 21;
const PILL_MARGIN = 7;
const BODY_HEIGHT = 16;
const POINT_LENGTH = 8;
const MIN_BODY_WIDTH = 28;
const LETTER_MARGIN = 16;
export const flagLetterFont = { size: 11, weight: 700 } as const;

/** Long enough for the cable label that stands on it, in whole grid steps. */
function flagStubLength(text?: string | null): number {
  const length = text ? Math.max(flagStubMin, cablePillWidth(text) + 2 * PILL_MARGIN) : flagStubMin;
  return gridCeil(length);
}

/** What decides on the cable labels of flags */
export interface FlagLabelling {
  placement: CableLabelPlacement;
  standards: SchematicStandards;
}

/** The cable label of a wire drawn as a flag. */
export function tagCableText(
  link: Pick<SchematicLink, "cableId" | "format">,
  { placement, standards }: FlagLabelling,
): string | null {
  return placement === "none" ? null : cableText(link, standards);
}

// ── Body ─────────────────────────────────────────────────────────────────────

interface FlagPlace {
  anchor: Point;
  side: Side;
  label: string;
  cableText?: string | null;
  /** Where the user put the flag; it stands straight out of its jack otherwise. */
  flagAt?: Point | null;
}

export interface FlagLayout {
  /** The length of the stub where nobody moved the flag. */
  stub: number;
  stubEndX: number;
  flagX: number;
  flagW: number;
  flagH: number;
  bodyLeft: number;
  bodyRight: number;
  bodyTop: number;
  bodyBottom: number;
  /** The middle of the lower edge, where the way to the other flag is offered. */
  jumpX: number;
  jumpY: number;
  /** The outline. */
  points: Point[];
  letterX: number;
}

export function flagPointDefault(anchor: Point, side: Side, text?: string | null): Point {
  return { x: anchor.x + outwardSign(side) * flagStubLength(text), y: anchor.y };
}

export function flagLayout({ anchor, side, label, cableText, flagAt }: FlagPlace): FlagLayout {
  const { x, y } = flagAt ?? flagPointDefault(anchor, side, cableText);
  const letterWidth = textWidth(label, flagLetterFont.size, flagLetterFont.weight);
  const width = Math.max(MIN_BODY_WIDTH, letterWidth + LETTER_MARGIN);
  const isRight = side === "right";
  const left = isRight ? x : x - width;
  const right = left + width;
  const top = y - BODY_HEIGHT / 2;
  const bottom = y + BODY_HEIGHT / 2;
  const neckX = isRight ? right - POINT_LENGTH : left + POINT_LENGTH;
  return {
    stub: flagStubLength(cableText),
    stubEndX: x,
    flagX: left,
    flagW: width,
    flagH: BODY_HEIGHT,
    bodyLeft: left,
    bodyRight: right,
    bodyTop: top,
    bodyBottom: bottom,
    jumpX: (left + right) / 2,
    jumpY: bottom,
    points: isRight
      ? [
          { x: left, y: top },
          { x: neckX, y: top },
          { x: right, y },
          { x: neckX, y: bottom },
          { x: left, y: bottom },
        ]
      : [
          { x: neckX, y: top },
          { x: right, y: top },
          { x: right, y: bottom },
          { x: neckX, y: bottom },
          { x: left, y },
        ],
    letterX: (neckX + (isRight ? left : right)) / 2,
  };
}

export function flagArea(flag: FlagLayout): Area {
  return { x0: flag.bodyLeft, y0: flag.bodyTop, x1: flag.bodyRight, y1: flag.bodyBottom };
}

/** The button that jumps to the other flag, in screen pixels, and some slack around it. */
const JUMP_ZONE = { w: 64, h: 28, slack: 4 };

/** Whether the pointer is over the flag or its jump button, so that the button stays open. */
export function flagHitBox(point: Point, flag: FlagLayout, zoom: number): boolean {
  const pixel = 1 / (zoom > 0 ? zoom : 1);
  const slack = JUMP_ZONE.slack * pixel;
  const half = (JUMP_ZONE.w / 2) * pixel;
  return (
    point.x >= Math.min(flag.bodyLeft, flag.jumpX - half) - slack &&
    point.x <= Math.max(flag.bodyRight, flag.jumpX + half) + slack &&
    point.y >= flag.bodyTop - slack &&
    point.y <= flag.jumpY + JUMP_ZONE.h * pixel + slack
  );
}

// ── Stub ─────────────────────────────────────────────────────────────────────

/** Where the upright part of a moved flag's stub may stand; nothing for a flag beside its jack. */
export function flagTurnRange(
  anchor: Point,
  flagPoint: Point,
  side: Side,
): { min: number; max: number } | null {
  const first = anchor.x + outwardSign(side) * schematicGrid;
  if ((flagPoint.x - first) * outwardSign(side) < 0) return null;
  return { min: Math.min(first, flagPoint.x), max: Math.max(first, flagPoint.x) };
}

interface FlagStub {
  anchor: Point;
  flagPoint: Point;
  side: Side;
  /** The x at which the user had the stub turn. */
  turnX?: number | null;
}

/** The stub as the user laid it; nothing where it can't turn. */
function manualFlagStub({ anchor, flagPoint, side, turnX }: FlagStub): Point[] | null {
  const range = flagTurnRange(anchor, flagPoint, side);
  if (!range || turnX === undefined || turnX === null) return null;
  const x = clamp(turnX, range.min, range.max);
  return simplifyRoutePoints([anchor, { x, y: anchor.y }, { x, y: flagPoint.y }, flagPoint]);
}

interface TurnSegment {
  x: number;
  y0: number;
  y1: number;
}

/** The upright run of a stub that the user can drag. */
export function flagTurnSegment(
  points: readonly Point[],
  { anchor, flagPoint, side }: Omit<FlagStub, "flagPoint"> & { flagPoint?: Point | null },
): TurnSegment | null {
  if (!flagPoint || Math.abs(flagPoint.y - anchor.y) <= 0.5) return null;
  if (!flagTurnRange(anchor, flagPoint, side)) return null;
  let longest: TurnSegment | null = null;
  for (let i = 1; i < points.length; i++) {
    const a = points[i - 1] as Point;
    const b = points[i] as Point;
    const length = Math.abs(a.y - b.y);
    if (Math.abs(a.x - b.x) > 0.5 || length < 0.5) continue;
    if (!longest || length > Math.abs(longest.y1 - longest.y0)) {
      longest = { x: a.x, y0: a.y, y1: b.y };
    }
  }
  return longest;
}

/** From the jack to a flag that the user moved, or to the free end of a portable cable. */
export function flagStubRoute(stub: FlagStub, page: PageGeometry): Point[] {
  const manual = manualFlagStub(stub);
  if (manual && manual.length > 1) return manual;

  const { anchor, flagPoint, side } = stub;
  const level = { x: flagPoint.x, y: anchor.y };
  const isLevel = Math.abs(flagPoint.y - anchor.y) <= 0.5;
  if (isLevel && !crossesBlock(anchor, level, page)) return [anchor, level];
  const route = routeWire({
    ends: {
      from: anchor,
      to: flagPoint,
      fromSide: side,
      toSide: flagPoint.x >= anchor.x ? "left" : "right",
      fromStub: schematicGrid,
      toStub: 0,
    },
    obstacles: obstaclesOn(page),
    snap: true,
  });
  return pinRouteEnds(route, anchor, flagPoint);
}

const obstaclesOn = oncePerRecord((page: PageGeometry): readonly Area[] =>
  page.memory.part(stubObstacles)([...page.blocks.values()]),
);

function crossesBlock(a: Point, b: Point, page: PageGeometry): boolean {
  return [...page.blocks.values()].some(
    (block) =>
      segmentCrossesBox(a, b, block) || (block.label && segmentCrossesBox(a, b, block.label)),
  );
}

/** Whether a level run enters the box: a jack on its edge lies outside. */
function segmentCrossesBox(a: Point, b: Point, box: Box): boolean {
  const margin = 0.51;
  return (
    a.y > box.y + margin &&
    a.y < box.y + box.h - margin &&
    Math.max(a.x, b.x) > box.x + margin &&
    Math.min(a.x, b.x) < box.x + box.w - margin
  );
}

/** The route with its ends exactly at the jack and the flag, which may stand off the grid. */
function pinRouteEnds(route: readonly Point[], anchor: Point, flagPoint: Point): Point[] {
  const pinned = [anchor, ...route.slice(1)];
  const last = pinned.at(-1) as Point;
  const isAtX = Math.abs(last.x - flagPoint.x) <= 0.5;
  const isAtY = Math.abs(last.y - flagPoint.y) <= 0.5;
  if (isAtX && isAtY && pinned.length > 1) return [...pinned.slice(0, -1), flagPoint];
  if (!isAtX && !isAtY) pinned.push({ x: last.x, y: flagPoint.y });
  return [...pinned, flagPoint];
}

// ── Both ─────────────────────────────────────────────────────────────────────

interface PlacedFlag extends FlagPlace {
  turnX?: number | null;
}

export interface FlagGeometry {
  layout: FlagLayout;
  stubPoints: Point[];
  /** The label on the stub. */
  pill: PillPose | null;
}

export function flagGeometry(flag: PlacedFlag, page: PageGeometry): FlagGeometry {
  const { anchor, side, cableText: text, flagAt, turnX } = flag;
  const flagPoint = flagAt ?? flagPointDefault(anchor, side, text);
  const stubPoints = flagAt
    ? flagStubRoute({ anchor, flagPoint, side, turnX }, page)
    : [anchor, flagPoint];
  return {
    layout: flagLayout(flag),
    stubPoints,
    pill: text ? placeCableLabel(stubPoints, text) : null,
  };
}
