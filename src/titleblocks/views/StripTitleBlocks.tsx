import type { ReactNode } from "react";
import { printPxPerInch } from "../../foundations/model/paper/paperSizes";
import type { SheetTitleBlock } from "../../foundations/model/scene";
import { rotation } from "../../foundations/views/shapes/SvgText";
import { bwTitleBlockInset, type StripTheme } from "../model/titleBlockDefaults";
import { projectLines } from "../model/titleBlockValues";
import {
  newestRevisions,
  ProjectLinesBlock,
  projectLineSize,
  QualityControlBlock,
  RevisionsBlock,
  SheetNumberBlock,
  TitleBlockLogo,
} from "./stripSections";
import type { SurfaceBox, TitleBlockDrawingProps } from "./titleBlockPieces";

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
  const projectBox: SurfaceBox = {
    x: project.x + pad / 2,
    y: strip.y + accent,
    width: project.width - pad,
    height: strip.height - accent,
  };
  const printed = printedCorner(pageScreen, pxPerInch);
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
      <ProjectLinesBlock {...{ theme, px }} lines={projectLines(titleBlock)} box={projectBox} />
      <QualityControlBlock {...{ theme, px, titleBlock, pad }} box={quality} />
      <RevisionsBlock {...{ theme, px, pad }} revisions={newestRevisions(page)} box={revisions} />
      <SheetNumberBlock
        {...{ theme, px, page }}
        box={sheet}
        room={{ left: sheet.x + pad, right: printed.x, bottom: printed.y }}
        largestTitle={projectLineSize(projectBox, px)}
        align="end"
      />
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
  const printed = printedCorner(pageScreen, pxPerInch);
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
        room={{
          left: sheet.x + 1.5 * pad,
          // A thin strip has no place that every plotter prints.
          right: Math.max(printed.x, sheet.x + 0.6 * sheet.width),
          bottom: printed.y,
        }}
        largestTitle={projectLineSize(turned(project, 2 * pad), px)}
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

/** Plotters leave the edges of the paper white. */
const UNPRINTED = 0.5;

/** Up to where the lower right corner of a sheet is printed for certain */
function printedCorner({ x, y, width, height }: SurfaceBox, pxPerInch: number) {
  return { x: x + width - UNPRINTED * pxPerInch, y: y + height - UNPRINTED * pxPerInch };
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
  const box = turned(section, shorterBy);
  const center = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  return <g transform={rotation(-90, center)}>{children(box)}</g>;
}

/** The same section lying on its side, about its middle */
function turned({ x, y, width, height }: SurfaceBox, shorterBy: number): SurfaceBox {
  const length = height - shorterBy;
  return {
    x: x + (width - length) / 2,
    y: y + (height - width) / 2,
    width: length,
    height: width,
  };
}
