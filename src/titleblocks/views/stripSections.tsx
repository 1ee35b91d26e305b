/*
 * Draws the parts of a title block strip as SVG, each from its own box in surface pixels and the
 * scale `px`. Text sizes are the smaller of a limit in `px` and shares of the box, so a small box
 * shrinks its text instead of spilling it. From the sizes each part works out its baselines,
 * counted from the top of the box. Text of unknown length is then cut by `CutText` or wrapped by
 * `revisionLines`. Nothing is kept between drawings: the same props give the same picture.
 */
import type { SheetPage, SheetRevision, SheetTitleBlock } from "../../foundations/model/scene";
import { textWidth, truncateToWidth, wrapText } from "../../foundations/model/text/drawingFont";
import { BaselineText } from "../../foundations/views/shapes/BaselineText";
import type { TextAnchor } from "../model/templateText";
import type { StripTheme } from "../model/titleBlockDefaults";
import { LogoPicture, type SurfaceBox } from "./titleBlockPieces";

/** What stands in a strip, side by side or above each other. */

export function TitleBlockLogo({
  theme,
  px,
  logoDataUrl,
  box,
  pad,
  accent,
  mark,
}: {
  theme: StripTheme;
  px: number;
  logoDataUrl: string | undefined;
  box: SurfaceBox;
  pad: number;
  /** Height of the coloured bar above the logo */
  accent: number;
  /** Side of the mark that stands for a missing logo */
  mark: number;
}) {
  if (logoDataUrl) {
    // The sides get half of `pad` each, top and bottom a whole one, and the bar comes off the top.
    // A box of 100 by 60 with `pad` 8 and `accent` 4 leaves 92 by 40, starting 4 from the left and
    // 12 from the top.
    const room = {
      x: box.x + pad / 2,
      y: box.y + pad + accent,
      width: box.width - pad,
      height: box.height - 2 * pad - accent,
    };
    return <LogoPicture href={logoDataUrl} box={room} />;
  }
  // Written this way round, the test also stops a mark that is not a number.
  if (!(mark > 0)) return null;
  const center = { x: box.x + box.width / 2, y: box.y + box.height / 2 + accent / 4 };
  return (
    <>
      <rect
        x={center.x - mark / 2}
        y={center.y - mark / 2}
        width={mark}
        height={mark}
        rx={(theme.bw ? 2 : 4) * px}
        fill={theme.logoFill}
        stroke={theme.logoStroke}
        strokeWidth={1.5 * px}
      />
      <BaselineText
        x={center.x}
        y={center.y + 0.12 * mark}
        size={0.38 * mark}
        weight={700}
        anchor="middle"
        fill={theme.text}
      >
        AV
      </BaselineText>
    </>
  );
}

/** From edge to edge, with a margin above the first line and below the last one */
function projectLineSlots({ height }: SurfaceBox): { margin: number; slot: number } {
  // A box 100 high has margins of 8 and four slots of 21. A fifth line would have its baseline at
  // 105.65, below the box, so callers should pass four lines at most.
  const margin = 0.08 * height;
  return { margin, slot: (height - 2 * margin) / 4 };
}

/** Text size of the project's name and of the lines below it */
export function projectLineSize(box: SurfaceBox, px: number): number {
  // The tightest of three limits wins: for `px` 1 and a box of 200 by 100 they are 13, 11.55 and
  // 16, so the slot decides.
  return Math.min(13 * px, 0.55 * projectLineSlots(box).slot, 0.08 * box.width);
}

/**
 * The first line is the project's name and has a fallback; an empty line further down still keeps
 * its slot, so the lines after it do not move up.
 */
export function ProjectLinesBlock({
  theme,
  px,
  lines: [name, ...others],
  box,
}: {
  theme: StripTheme;
  px: number;
  lines: readonly string[];
  box: SurfaceBox;
}) {
  const { x, y, width } = box;
  const { margin, slot } = projectLineSlots(box);
  const size = projectLineSize(box, px);
  const baseline = (i: number) => y + margin + (i + 0.65) * slot;
  return (
    <>
      <CutText x={x} y={baseline(0)} width={width} size={size} weight={700} fill={theme.text}>
        {name || "Untitled Project"}
      </CutText>
      {others.map((line, i) => (
        <CutText key={i} x={x} y={baseline(i + 1)} width={width} size={size} fill={theme.muted}>
          {line}
        </CutText>
      ))}
    </>
  );
}

export function QualityControlBlock({
  theme,
  px,
  titleBlock: { drawnBy, checkedBy, date },
  box: { x, y, width, height },
  pad,
}: {
  theme: StripTheme;
  px: number;
  titleBlock: SheetTitleBlock;
  box: SurfaceBox;
  pad: number;
}) {
  // The values start at 40% of the width and may take 55%, which leaves 5% free at the right. A
  // missing value becomes a dash, so the three rows stay where they are.
  const margin = 0.12 * height;
  const row = (height - 2 * margin) / 3;
  const size = Math.min(10 * px, 0.45 * row);
  const rows = [
    { label: "Drawn", value: drawnBy },
    { label: "Checked", value: checkedBy },
    { label: "Date", value: date },
  ];
  return rows.map(({ label, value }, i) => {
    const baseline = y + margin + (i + 0.65) * row;
    return (
      <g key={label}>
        <BaselineText x={x + 0.4 * pad} y={baseline} size={size} fill={theme.muted}>
          {label}
        </BaselineText>
        <CutText
          x={x + 0.4 * width}
          y={baseline}
          width={0.55 * width}
          size={size}
          fill={theme.text}
        >
          {value || "—"}
        </CutText>
      </g>
    );
  });
}

/**
 * Takes the end of the list as the newest: of seven revisions it gives 7, 6, 5, 4, 3. `slice`
 * makes a new array, so `reverse` leaves the page's own list in order.
 */
export function newestRevisions({ revisions }: SheetPage): SheetRevision[] {
  return (revisions ?? []).slice(-5).reverse();
}

export function RevisionsBlock({
  theme,
  px,
  revisions,
  box: { x, y, width, height },
  pad,
}: {
  theme: StripTheme;
  px: number;
  revisions: readonly SheetRevision[];
  box: SurfaceBox;
  pad: number;
}) {
  const headerSize = Math.min(9 * px, 0.12 * height);
  const size = Math.min(9 * px, 0.1 * height);
  const lineStep = 1.25 * size;
  const left = x + 0.3 * pad;
  const header = y + 0.18 * height;

  // `next` is the baseline on which the next entry starts. With `px` 1 and a height of 200 it
  // begins 48.15 below the top; an entry of two lines moves it on by 22.5 and a gap of 3.15.
  let next = header + 1.35 * headerSize;
  const lines: { text: string; y: number }[] = [];
  for (const revision of revisions) {
    // The lower limit keeps the wrapping width above zero in a very narrow box.
    const entry = revisionLines(revision, Math.max(width - 0.8 * pad, 20 * px), size);
    lines.push(...entry.map((text, i) => ({ text, y: next + i * lineStep })));
    next += entry.length * lineStep + 0.35 * size;
    // Tested after an entry is added, so the first one is drawn however low the box is.
    if (next > y + height - size) break;
  }
  return (
    <>
      <BaselineText x={left} y={header} size={headerSize} weight={600} fill={theme.muted}>
        REVISIONS
      </BaselineText>
      {lines.map((line) => (
        <BaselineText key={line.y} x={left} y={line.y} size={size} fill={theme.text}>
          {line.text}
        </BaselineText>
      ))}
      {revisions.length === 0 && (
        <BaselineText x={left} y={next} size={size} fill={theme.muted}>
          —
        </BaselineText>
      )}
    </>
  );
}

/**
 * An empty description is left out together with its separator, so no dot hangs at the end.
 */
function revisionLines(revision: SheetRevision, width: number, size: number): string[] {
  const { rev, date, description } = revision;
  const text = [rev, date, ...(description ? [description] : [])].join(" · ");
  return wrapText(text, width, { size, maxLines: 3, longWords: "ellipsis" });
}

/** Left and right end of a line, and how deep its letters may stand */
interface PrintedRoom {
  left: number;
  right: number;
  bottom: number;
}

export function SheetNumberBlock({
  theme,
  px,
  page,
  box: { y, height },
  room,
  largestTitle,
  align,
}: {
  theme: StripTheme;
  px: number;
  page: SheetPage;
  box: SurfaceBox;
  /** The part of the box that every plotter prints */
  room: PrintedRoom;
  /**
   * Gives way to `smallestTitle` where that is larger.
   */
  largestTitle: number;
  align: "middle" | "end";
}) {
  const usable = Math.max(room.right - room.left, 8 * px);
  const anchorX = align === "end" ? room.right : (room.left + room.right) / 2;
  const title = page.title || "SHEET";
  const number = page.sheetNumber ?? "";
  const smallestTitle = 0.7 * Math.min(0.12 * height, 0.18 * usable, 11 * px);
  // Text width grows in step with size, so the room divided by the width at size 1 is the size
  // that just fits. The lower limit wins over it, and `CutText` then shortens the title.
  const titleSize = Math.max(smallestTitle, Math.min(largestTitle, usable / textWidth(title, 1)));
  const gap = Math.max(3 * px, 0.45 * titleSize);
  // An empty number has no width to divide by. The others are measured at weight 700, as they are
  // drawn.
  const fittingSize = number === "" ? 0.5 * usable : usable / textWidth(number, 1, 700);
  const numberSize = Math.max(8 * px, Math.min(0.38 * height, fittingSize));
  // With a title of 10, a gap of 4.5 and a number of 38, the baselines lie 8.5 and 46.8 below the
  // top of the pair.
  const baselines = { title: 0.85 * titleSize, number: titleSize + gap + 0.85 * numberSize };
  const middle = y + (height - (titleSize + gap + numberSize)) / 2;
  // The pair is centred, then moved up until the number stands above `room.bottom`. Where both
  // limits cannot hold, the gap at the top wins.
  const top = Math.max(y + gap, Math.min(middle, room.bottom - baselines.number));
  return (
    <>
      <CutText
        x={anchorX}
        y={top + baselines.title}
        width={usable}
        size={titleSize}
        anchor={align}
        fill={theme.muted}
      >
        {title}
      </CutText>
      <BaselineText
        x={anchorX}
        y={top + baselines.number}
        size={numberSize}
        weight={700}
        anchor={align}
        fill={theme.text}
      >
        {number}
      </BaselineText>
    </>
  );
}

/** One line that ends in an ellipsis where its room ends */
function CutText({
  width,
  children,
  ...text
}: {
  x: number;
  y: number;
  width: number;
  size: number;
  fill: string;
  weight?: number;
  anchor?: TextAnchor;
  children: string;
}) {
  // `text` still holds size and weight, so the cut is measured in the letters that are drawn.
  return <BaselineText {...text}>{truncateToWidth(children, width, text)}</BaselineText>;
}
