/*
 * Lays svg shapes over the drawn title block by which its items, its edges and its stretching part
 * can be pressed. Nothing here changes the template: a press is reported with either the key of an
 * item or a grip that says which part was taken. Shapes are placed in sheet inches and turned into
 * pixels by the shared transform, while handles and gaps keep a fixed pixel size at any zoom.
 * Outlines are memoised and split into resting and dragged ones, so that a step of a drag redraws
 * few of them.
 */
import { memo, type PointerEvent, type ReactNode, useMemo } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { spreadPoints } from "../../../foundations/model/markup/markupGestures";
import type {
  Rect4,
  TemplateLine,
  TemplateText,
  TitleBlockTemplate,
} from "../../../foundations/model/scene";
import { type RectSide, stretchBandRect } from "../../model/editing/regionEdits";
import { labelPlaces } from "../../model/editing/templateFields";
import {
  fieldKey,
  findTemplateItem,
  lineKey,
  type TemplateItem,
  type TemplateItemKey,
  textKey,
} from "../../model/editing/templateItems";
import { revisionTableBox } from "../../model/revisionGrid";
import { fieldDisplayName } from "../../model/templateBindings";
import { templateTextBounds } from "../../model/templateText";
import styles from "./TemplateOverlay.module.css";
import type { BandEdge, DraggedItems, TemplateGrip } from "./templateDrags";

/**
 * A press on an outline reports the whole item; a press on a handle or side line reports the part
 * to be pulled.
 */
interface ItemPresses {
  item: (event: PointerEvent<Element>, key: TemplateItemKey) => void;
  grip: (event: PointerEvent<Element>, grip: TemplateGrip) => void;
}

/**
 * The three props left out are made by TemplateOverlay itself, once for the resting and once for
 * the dragged outlines.
 */
interface OverlayProps extends Omit<OutlinesProps, "isShown" | "onPress" | "labels"> {
  /** The one selected item, when it can be taken by its handles */
  handled: TemplateItemKey | null;
  dragged: DraggedItems | undefined;
  presses: ItemPresses;
}

/** Outlines of everything that can be taken hold of, over the drawn title block */
export function TemplateOverlay({ handled, dragged, presses, ...outlines }: OverlayProps) {
  const { template, transform } = outlines;
  // Looked up in the current template, so the handles follow an item while it is dragged. Without
  // a key, or with one that finds nothing, there are no handles.
  const item = handled && findTemplateItem(template, handled);
  const keys = dragged?.keys;
  // Both tests keep their identity as long as the keys do; new functions on each render would
  // defeat the memo of Outlines. With no drag the set is empty, so every item rests.
  const [isDragged, rests] = useMemo(() => {
    const moving = new Set(keys);
    const moves = (key: TemplateItemKey) => moving.has(key);
    return [moves, (key: TemplateItemKey) => !moves(key)];
  }, [keys]);
  // The template from the start of the drag stays the same object while the current one changes,
  // which lets the resting outlines skip their render.
  const resting = dragged?.from ?? template;
  // Taken from the resting template too, so a label that is dragged away from its field keeps its
  // look until the drag ends.
  const labels = useMemo(() => labelPlaces(resting), [resting]);
  const shared = { ...outlines, labels, onPress: presses.item };
  // Later shapes lie on top and get the press first: the band is lowest, then the outlines, the
  // frame and finally the handles. The moving outlines use the current template from the shared
  // props, while the resting ones override it.
  return (
    <g>
      <StretchBand {...{ template, transform, presses }} />
      <Outlines {...shared} template={resting} isShown={rests} />
      {dragged && <Outlines {...shared} isShown={isDragged} />}
      <RegionFrame {...{ template, transform, presses }} />
      {item && <Handles key={handled} {...{ item, itemKey: handled, transform, presses }} />}
    </g>
  );
}

interface OutlinesProps {
  template: TitleBlockTemplate;
  transform: ViewTransform;
  /** Selected, or about to be */
  marked: ReadonlySet<TemplateItemKey>;
  /** Fields that the user is asked to check */
  doubtful: ReadonlySet<string>;
  /** Places of the texts that are labels */
  labels: ReadonlySet<number>;
  isShown: (key: TemplateItemKey) => boolean;
  onPress: ItemPresses["item"];
}

/** While some items are dragged, those of all others are not drawn again. */
const Outlines = memo(function Outlines(props: OutlinesProps) {
  const { template, transform, marked, doubtful, labels, isShown, onPress } = props;
  const { fields, texts, lines, logo, revisionTable } = template;
  const tableBox = revisionTableBox(revisionTable);
  // Each outline gets its own yes or no instead of the whole set, so a change of selection redraws
  // only the items whose mark has changed.
  const outline = (itemKey: TemplateItemKey) => ({
    ...{ itemKey, transform, onPress },
    isMarked: marked.has(itemKey),
  });
  return (
    <>
      {tableBox && isShown("table") && (
        <BoxOutline kind="table" box={tableBox} {...outline("table")} />
      )}
      {logo && isShown("logo") && <BoxOutline kind="logo" box={logo.box} {...outline("logo")} />}
      {fields.map((field) => {
        const key = fieldKey(field.id);
        const kind = doubtful.has(field.id) ? "doubtfulField" : "field";
        const hint = fieldDisplayName(field);
        return (
          isShown(key) && (
            <BoxOutline key={key} {...{ kind, hint }} box={field.box} {...outline(key)} />
          )
        );
      })}
      {texts.map((text, place) => {
        // The place counts through all texts, hidden ones included, so keys stay right while some
        // of them are drawn by the other Outlines.
        const key = textKey(place);
        const kind = labels.has(place) ? "label" : "text";
        return isShown(key) && <TextOutline key={key} {...{ kind, text }} {...outline(key)} />;
      })}
      {lines.map((line, place) => {
        const key = lineKey(place);
        return isShown(key) && <LineOutline key={key} line={line} {...outline(key)} />;
      })}
    </>
  );
});

// ── Outlines: an edit changes few of many hundreds, and only those are drawn again ──

interface OutlineProps {
  itemKey: TemplateItemKey;
  transform: ViewTransform;
  isMarked: boolean;
  onPress: ItemPresses["item"];
}

const BoxOutline = memo(function BoxOutline({
  kind,
  box,
  hint,
  itemKey,
  transform,
  isMarked,
  onPress,
}: OutlineProps & {
  kind: "field" | "doubtfulField" | "text" | "label" | "logo" | "table";
  box: Rect4;
  hint?: string;
}) {
  // An unmarked item gets undefined because React would write false out as the text "false", and
  // the attribute would still be there.
  return (
    <rect
      {...boxOnScreen(box, transform)}
      className={styles[kind]}
      data-item={itemKey}
      data-marked={isMarked || undefined}
      onPointerDown={(event) => onPress(event, itemKey)}
    >
      {hint && <title>{hint}</title>}
    </rect>
  );
});

const TextOutline = memo(function TextOutline({
  text,
  ...outline
}: OutlineProps & { kind: "label" | "text"; text: TemplateText }) {
  // The grown box is a new array on each render, so the memo of BoxOutline can't help here; this
  // component’s own memo on the text does.
  return <BoxOutline box={grownTextBox(text)} {...outline} />;
});

const LineOutline = memo(function LineOutline({
  line,
  itemKey,
  transform,
  isMarked,
  onPress,
}: OutlineProps & { line: TemplateLine }) {
  const path = linePath(line, transform);
  // The press is handled on the group, so it works on either path. The marked path is painted
  // first, below the one for reach.
  return (
    <g
      data-item={itemKey}
      data-marked={isMarked || undefined}
      className={styles.line}
      onPointerDown={(event) => onPress(event, itemKey)}
    >
      {isMarked && <path className={styles.markedLine} d={path} />}
      <path className={styles.lineReach} d={path}>
        <title>Line</title>
      </path>
    </g>
  );
});

// ── Places on the screen ─────────────────────────────────────────────────────

export function boxOnScreen([left, bottom, right, top]: Rect4, { toScreen }: ViewTransform) {
  // Sheet coordinates grow upwards and screen ones downwards, so the top left corner becomes the
  // origin of the svg box. Each side is at least 1 pixel: a box 0.05 inches wide at 10 pixels per
  // inch would be 0.5 and is drawn as 1.
  const { x, y } = toScreen({ u: left, v: top });
  const end = toScreen({ u: right, v: bottom });
  return { x, y, width: Math.max(1, end.x - x), height: Math.max(1, end.y - y) };
}

/** Inches round the letters of a text, so that a short one can be hit */
const TEXT_MARGIN = 0.02;

function grownTextBox(text: TemplateText): Rect4 {
  const [left, bottom, right, top] = templateTextBounds(text);
  return [left - TEXT_MARGIN, bottom - TEXT_MARGIN, right + TEXT_MARGIN, top + TEXT_MARGIN];
}

function linePath({ points, closed }: TemplateLine, { toScreen }: ViewTransform): string {
  // Screen points 0 0, 10 0 and 10 5 of a closed line give "M 0 0 L 10 0 L 10 5 Z".
  const places = points.map(([u, v]) => toScreen({ u, v }));
  return `M ${places.map(({ x, y }) => `${x} ${y}`).join(" L ")}${closed ? " Z" : ""}`;
}

// ── The part that stretches ──────────────────────────────────────────────────

function StretchBand({
  template,
  transform,
  presses,
}: Pick<OverlayProps, "template" | "transform" | "presses">) {
  const band = stretchBandRect(template);
  if (!band) return null;
  // A block anchored at the right stretches along its height, any other along its width.
  const axis = template.region.anchor === "right" ? "y" : "x";
  const box = boxOnScreen(band, transform);
  // Sides are numbered as in Rect4: 0 left, 1 bottom, 2 right, 3 top. Along y the band’s end 0 is
  // thus its bottom and end 1 its top.
  const sides: Record<BandEdge["end"], RectSide> = axis === "y" ? { 0: 1, 1: 3 } : { 0: 0, 1: 2 };
  return (
    <g className={styles.band}>
      <rect {...box} />
      <text x={box.x + box.width / 2} y={box.y + box.height / 2}>
        Stretches to fit the sheet
      </text>
      {([0, 1] as const).map((end) => (
        <SideLine
          key={end}
          {...{ box, side: sides[end], presses }}
          name={`band-${axis}${end}`}
          grip={{ kind: "band", axis, end }}
          hint="Drag to change where the title block stretches"
        />
      ))}
    </g>
  );
}

/** Screen pixels between the title block and the lines by which its place is dragged */
const REGION_GAP = 6;
/**
 * The order matters: the index of a name is used as its side number and must match the order of
 * Rect4.
 */
const regionSides = ["left", "bottom", "right", "top"] as const;

/** What the title block takes of the sheet. It stands apart from the drawn lines at its edge. */
function RegionFrame({
  template,
  transform,
  presses,
}: Pick<OverlayProps, "template" | "transform" | "presses">) {
  const { x, y, width, height } = boxOnScreen(template.region.rect, transform);
  // Widened in pixels after the conversion, so the gap is the same at any zoom. A region 100
  // pixels wide gets a frame of 112.
  const box = {
    ...{ x: x - REGION_GAP, y: y - REGION_GAP },
    ...{ width: width + 2 * REGION_GAP, height: height + 2 * REGION_GAP },
  };
  return (
    <g className={styles.region}>
      {regionSides.map((name, side) => (
        <SideLine
          key={name}
          {...{ box, side: side as RectSide, presses }}
          name={`region-${name}`}
          grip={{ kind: "region", side: side as RectSide }}
          hint="Drag to change what the title block takes of the sheet"
        />
      ))}
    </g>
  );
}

/** One side of a rectangle, to be dragged */
function SideLine({
  box: { x, y, width, height },
  side,
  name,
  grip,
  hint,
  presses,
}: {
  box: { x: number; y: number; width: number; height: number };
  side: RectSide;
  name: string;
  grip: TemplateGrip;
  hint: string;
  presses: ItemPresses;
}) {
  // Works in screen coordinates, where y grows downwards: the bottom side therefore lies at y plus
  // height and the top side at y.
  const path = {
    0: `M${x} ${y}v${height}`,
    1: `M${x} ${y + height}h${width}`,
    2: `M${x + width} ${y}v${height}`,
    3: `M${x} ${y}h${width}`,
  }[side];
  return (
    <g
      className={styles.side}
      data-upright={side % 2 === 0 || undefined}
      data-grip={name}
      onPointerDown={(event) => presses.grip(event, grip)}
    >
      <path d={path} />
      <path className={styles.lineReach} d={path}>
        <title>{hint}</title>
      </path>
    </g>
  );
}

// ── Handles ──────────────────────────────────────────────────────────────────

const HANDLE_PX = 9;
/** Handles of smaller items stand outside them: the middle stays free for the press that moves. */
const LEAST_SIDE_PX = 3 * HANDLE_PX;

/**
 * The position is in sheet inches; Handles turns it into pixels.
 */
interface PlacedHandle {
  name: string;
  at: [x: number, y: number];
  grip: TemplateGrip;
  hint: string;
}

function Handles({
  item,
  itemKey,
  transform,
  presses,
}: {
  item: TemplateItem;
  itemKey: TemplateItemKey;
  transform: ViewTransform;
  presses: ItemPresses;
}): ReactNode {
  // The least side is turned from pixels into inches, because the handles are placed on the sheet:
  // 27 pixels at a scale of 54 are 0.5 inches.
  return handlesOf(item, itemKey, LEAST_SIDE_PX / transform.scale).map(
    ({ name, at: [u, v], grip, hint }) => {
      const { x, y } = transform.toScreen({ u, v });
      return (
        <rect
          key={name}
          className={`${styles.handle} ${styles[item.kind]}`}
          data-grip={name}
          x={x - HANDLE_PX / 2}
          y={y - HANDLE_PX / 2}
          width={HANDLE_PX}
          height={HANDLE_PX}
          onPointerDown={(event) => presses.grip(event, grip)}
        >
          <title>{hint}</title>
        </rect>
      );
    },
  );
}

/**
 * The least side is in sheet inches. A table gets no handles, and a text gets a single one that
 * changes its size.
 */
function handlesOf(item: TemplateItem, key: TemplateItemKey, leastSide: number): PlacedHandle[] {
  switch (item.kind) {
    case "field":
      return cornerHandles(grownToSide(item.field.box, leastSide), key);
    case "logo":
      return cornerHandles(grownToSide(item.box, leastSide), key);
    case "text": {
      const [, , right, top] = grownTextBox(item.text);
      const grip = { kind: "textSize", place: item.place } as const;
      const hint = "Drag up or down to change the text size";
      return [{ name: "text-size", at: [right, top], grip, hint }];
    }
    case "line": {
      const points = item.line.points.map(([u, v]) => ({ u, v }));
      // The index after spreading is used as the index of the point in the line, so spreadPoints
      // must keep number and order.
      return spreadPoints(points, leastSide).map(({ u, v }, point) => ({
        name: `point-${point}`,
        at: [u, v],
        grip: { kind: "point", line: item.place, point },
        hint: "Drag to move this end",
      }));
    }
    case "table":
      return [];
  }
}

/**
 * Adds half of what is missing at either side, so the middle stays put. With a least side of 0.5,
 * a box 0.2 wide gains 0.15 left and right, and one 2 wide stays as it is. Only the handles use
 * the result; the item keeps its own box.
 */
function grownToSide([left, bottom, right, top]: Rect4, side: number): Rect4 {
  const dx = Math.max(0, side - (right - left)) / 2;
  const dy = Math.max(0, side - (top - bottom)) / 2;
  return [left - dx, bottom - dy, right + dx, top + dy];
}

function cornerHandles([left, bottom, right, top]: Rect4, key: TemplateItemKey): PlacedHandle[] {
  // The upper corners use top, the larger value, as these are still sheet coordinates.
  const corners = { nw: [left, top], ne: [right, top], sw: [left, bottom], se: [right, bottom] };
  return (["nw", "ne", "sw", "se"] as const).map((corner) => ({
    name: corner,
    at: corners[corner] as [number, number],
    grip: { kind: "corner", key, corner },
    hint: "Drag to resize",
  }));
}
