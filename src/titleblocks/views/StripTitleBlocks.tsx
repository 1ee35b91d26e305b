import type { ReactNode } from "react";
import { printPxPerInch } from "../../foundations/model/paper/paperAndScales";
import type { SheetPage, SheetRevision, SheetTitleBlock } from "../../foundations/model/scene";
import { textWidth, truncateToWidth, wrapText } from "../../foundations/model/text/drawingFont";
import { BaselineText } from "../../foundations/views/canvas/BaselineText";
import { rotation } from "../../foundations/views/canvas/SvgText";
import type { TextAnchor } from "../model/templateText";
import { bwTitleBlockInset, type StripTheme } from "../model/titleBlockDefaults";
import { projectLines } from "../model/titleBlockValues";
import { LogoPicture, type SurfaceBox, type TitleBlockDrawingProps } from "./titleBlockPieces";

/**
 * The two built-in strips. Their texts grow with the strip up to sizes in `px`: pixels of the
 * printed page, as they are on this surface.
 */

interface StripProps extends TitleBlockDrawingProps {
  theme: StripTheme;
}

/** Along the bottom edge: logo, project, who drew it, revisions, and the sheet. */
export function BottomStripTitleBlock({
  titleBlock,
  page,
  pageScreen,
  pxPerInch,
  theme,
}: StripProps) {
  const { thickness, inset, pad, accent, line, px } = stripMeasures(titleBlock, theme, pxPerInch);
  const strip: SurfaceBox = {
    x: pageScreen.x + inset,
    y: pageScreen.y + pageScreen.height - inset - thickness,
    width: pageScreen.width - 2 * inset,
    height: thickness,
  };
  const sections = stripSections(strip, "across", { pad, parts: [0.11, 0.32, 0.16, 0.22, 0.19] });
  const [logo, project, quality, revisions, sheet] = sections;
  return (
    <g>
      <StripGround runs="across" {...{ strip, sections, theme, accent, line }} />
      <TitleBlockLogo
        theme={theme}
        logoDataUrl={titleBlock.logoDataUrl}
        box={logo}
        pad={pad}
        accent={accent}
        px={px}
        mark={Math.min(0.55 * thickness, logo.width - pad)}
      />
      <ProjectLinesBlock
        theme={theme}
        px={px}
        lines={projectLines(titleBlock)}
        box={{
          x: project.x + pad / 2,
          y: strip.y + accent,
          width: project.width - pad,
          height: strip.height - accent,
        }}
      />
      <QualityControlBlock {...{ theme, px, titleBlock, pad }} box={quality} />
      <RevisionsBlock {...{ theme, px, pad }} revisions={newestRevisions(page)} box={revisions} />
      <SheetNumberBlock {...{ theme, px, page, pad }} box={sheet} align="end" />
    </g>
  );
}

/** Along the right edge; but for logo and sheet, its sections read from the bottom up. */
export function RightStripTitleBlock({
  titleBlock,
  page,
  pageScreen,
  pxPerInch,
  theme,
}: StripProps) {
  const { thickness, inset, pad, accent, line, px } = stripMeasures(titleBlock, theme, pxPerInch);
  const strip: SurfaceBox = {
    x: pageScreen.x + pageScreen.width - inset - thickness,
    y: pageScreen.y + inset,
    width: thickness,
    height: pageScreen.height - 2 * inset,
  };
  const sections = stripSections(strip, "down", { pad, parts: [0.12, 0.26, 0.18, 0.34, 0.1] });
  const [logo, project, quality, revisions, sheet] = sections;
  return (
    <g>
      <StripGround runs="down" {...{ strip, sections, theme, accent, line }} />
      <TitleBlockLogo
        theme={theme}
        logoDataUrl={titleBlock.logoDataUrl}
        box={logo}
        pad={pad}
        accent={0}
        px={px}
        mark={Math.min(0.5 * thickness, logo.height - pad)}
      />
      <Upwards section={project} shorterBy={2 * pad}>
        {(box) => <ProjectLinesBlock {...{ theme, px, box }} lines={projectLines(titleBlock)} />}
      </Upwards>
      <Upwards section={quality}>
        {(box) => <QualityControlBlock {...{ theme, px, titleBlock, box, pad }} />}
      </Upwards>
      <Upwards section={revisions}>
        {(box) => <RevisionsBlock {...{ theme, px, box, pad }} revisions={newestRevisions(page)} />}
      </Upwards>
      <SheetNumberBlock
        {...{ theme, px, page }}
        box={sheet}
        pad={0.22 * pxPerInch}
        align="middle"
      />
    </g>
  );
}

// ── The strip ────────────────────────────────────────────────────────────────

function stripMeasures(titleBlock: SheetTitleBlock, { bw }: StripTheme, pxPerInch: number) {
  return {
    thickness: Math.max(titleBlock.height ?? 1.5, 0.6) * pxPerInch,
    inset: bw ? bwTitleBlockInset * pxPerInch : 0,
    pad: 0.1 * pxPerInch,
    accent: bw ? 0 : Math.max(2, 0.035 * pxPerInch),
    line: Math.max(1, 0.012 * pxPerInch),
    px: pxPerInch / printPxPerInch,
  };
}

/** How the sections of a strip follow each other */
type StripRun = "across" | "down";

type StripSections = [SurfaceBox, SurfaceBox, SurfaceBox, SurfaceBox, SurfaceBox];

/** Divides the strip, less a little at both ends, into the given parts. */
function stripSections(
  strip: SurfaceBox,
  runs: StripRun,
  { pad, parts }: { pad: number; parts: readonly [number, number, number, number, number] },
) {
  const isAcross = runs === "across";
  const usable = (isAcross ? strip.width : strip.height) - 2 * pad;
  let next = (isAcross ? strip.x : strip.y) + pad;
  return parts.map((part): SurfaceBox => {
    const start = next;
    next += part * usable;
    return isAcross
      ? { ...strip, x: start, width: part * usable }
      : { ...strip, y: start, height: part * usable };
  }) as StripSections;
}

/** A strip in colour has a bright edge, one in black and white has lines between its sections. */
function StripGround({
  runs,
  strip,
  sections,
  theme,
  accent,
  line,
}: {
  runs: StripRun;
  strip: SurfaceBox;
  sections: readonly SurfaceBox[];
  theme: StripTheme;
  accent: number;
  line: number;
}) {
  const isAcross = runs === "across";
  if (!theme.bw) {
    return (
      <>
        <rect {...strip} fill={theme.bg} stroke={theme.stroke} />
        <rect
          {...strip}
          {...(isAcross ? { height: accent } : { width: accent })}
          fill={theme.accent}
        />
      </>
    );
  }
  const dividers = sections
    .slice(1)
    .map(({ x, y }) =>
      isAcross ? `M${x} ${strip.y}v${strip.height}` : `M${strip.x} ${y}h${strip.width}`,
    );
  return (
    <g stroke={theme.stroke}>
      <rect {...strip} fill={theme.bg} strokeWidth={line} />
      <path d={dividers.join("")} strokeWidth={0.7 * line} />
    </g>
  );
}

/** Turns a section by a quarter: what was drawn from left to right runs from the bottom up. */
function Upwards({
  section,
  shorterBy = 0,
  children,
}: {
  section: SurfaceBox;
  shorterBy?: number;
  children: (box: SurfaceBox) => ReactNode;
}) {
  const center = { x: section.x + section.width / 2, y: section.y + section.height / 2 };
  const width = section.height - shorterBy;
  const box = {
    x: center.x - width / 2,
    y: center.y - section.width / 2,
    width,
    height: section.width,
  };
  return <g transform={rotation(-90, center)}>{children(box)}</g>;
}

// ── Sections ─────────────────────────────────────────────────────────────────

function TitleBlockLogo({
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
    const room = {
      x: box.x + pad / 2,
      y: box.y + pad + accent,
      width: box.width - pad,
      height: box.height - 2 * pad - accent,
    };
    return <LogoPicture href={logoDataUrl} box={room} />;
  }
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

function ProjectLinesBlock({
  theme,
  px,
  lines: [name, ...others],
  box: { x, y, width, height },
}: {
  theme: StripTheme;
  px: number;
  lines: readonly string[];
  box: SurfaceBox;
}) {
  const margin = 0.08 * height;
  const slot = (height - 2 * margin) / 4;
  const size = Math.min(13 * px, 0.55 * slot, 0.08 * width);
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

function QualityControlBlock({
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

function newestRevisions({ revisions }: SheetPage): SheetRevision[] {
  return (revisions ?? []).slice(-5).reverse();
}

function RevisionsBlock({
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

  let next = header + 1.35 * headerSize;
  const lines: { text: string; y: number }[] = [];
  for (const revision of revisions) {
    const entry = revisionLines(revision, Math.max(width - 0.8 * pad, 20 * px), size);
    lines.push(...entry.map((text, i) => ({ text, y: next + i * lineStep })));
    next += entry.length * lineStep + 0.35 * size;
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

function revisionLines(revision: SheetRevision, width: number, size: number): string[] {
  const { rev, date, description } = revision;
  const text = [rev, date, ...(description ? [description] : [])].join(" · ");
  return wrapText(text, width, { size, maxLines: 3, longWords: "ellipsis" });
}

function SheetNumberBlock({
  theme,
  px,
  page,
  box: { x, y, width, height },
  pad,
  align,
}: {
  theme: StripTheme;
  px: number;
  page: SheetPage;
  box: SurfaceBox;
  pad: number;
  align: TextAnchor;
}) {
  const anchorX = {
    start: x + pad / 2,
    middle: x + width / 2,
    end: x + width - pad / 2,
  }[align];
  const usable = Math.max(width - 1.5 * pad, 8 * px);
  const number = page.sheetNumber ?? "";
  const titleSize = 0.7 * Math.min(0.12 * height, 0.18 * usable, 11 * px);
  const gap = Math.max(3 * px, 0.45 * titleSize);
  const fittingSize = number === "" ? 0.5 * usable : usable / textWidth(number, 1, 700);
  const numberSize = Math.max(8 * px, Math.min(0.38 * height, fittingSize));
  const top = y + (height - (titleSize + gap + numberSize)) / 2;
  const titleBaseline = top + 0.85 * titleSize;
  return (
    <>
      <CutText
        x={anchorX}
        y={titleBaseline}
        width={usable}
        size={titleSize}
        anchor={align}
        fill={theme.muted}
      >
        {page.title || "SHEET"}
      </CutText>
      <BaselineText
        x={anchorX}
        y={titleBaseline + gap + 0.85 * numberSize}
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
  return <BaselineText {...text}>{truncateToWidth(children, width, text)}</BaselineText>;
}
