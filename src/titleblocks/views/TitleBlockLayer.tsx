import { memo, useMemo } from "react";
import type { TitleBlockTemplate } from "../../foundations/model/scene";
import { capHeightRatio } from "../../foundations/model/text/drawingFont";
import { useStableValue } from "../../foundations/views/controls/stableValue";
import {
  layoutTitleBlockTemplate,
  type SheetBox,
  type TitleBlockLayout,
  type TitleBlockLayoutLine,
} from "../model/templateLayout";
import {
  stripTitleBlockTheme,
  titleBlockInkColor,
  titleBlockPlacement,
  titleBlockStyle,
} from "../model/titleBlockDefaults";
import { type TitleBlockValueSource, titleBlockValues } from "../model/titleBlockValues";
import { validTemplateOf } from "../model/validateTemplate";
import { BottomStripTitleBlock, RightStripTitleBlock } from "./StripTitleBlocks";
import { TraditionalTitleBlock } from "./TraditionalTitleBlock";
import styles from "./titleBlock.module.css";
import {
  BaselineText,
  LogoPicture,
  type SurfaceBox,
  type TitleBlockDrawingProps,
} from "./titleBlockPieces";

interface TitleBlockLayerProps extends TitleBlockDrawingProps {
  /** Marks an empty logo box: on screen, never on paper */
  showPlaceholders: boolean;
}

/** The title block of a sheet: the user's own, or one of the built-in styles. */
export function TitleBlockLayer(props: TitleBlockLayerProps) {
  if (props.titleBlock.show === false) return null;
  return (
    <g className={styles.titleBlock}>
      <ChosenTitleBlock {...props} />
    </g>
  );
}

function ChosenTitleBlock({ showPlaceholders, ...drawing }: TitleBlockLayerProps) {
  const { titleBlock } = drawing;
  const template = validTemplateOf(titleBlock);
  if (template) {
    return (
      <TemplateTitleBlock {...drawing} template={template} showPlaceholders={showPlaceholders} />
    );
  }
  if (titleBlockStyle(titleBlock) === "traditional") return <TraditionalTitleBlock {...drawing} />;
  const Strip =
    titleBlockPlacement(titleBlock) === "right" ? RightStripTitleBlock : BottomStripTitleBlock;
  return <Strip {...drawing} theme={stripTitleBlockTheme(titleBlock)} />;
}

// ── A template ───────────────────────────────────────────────────────────────

const PLACEHOLDER = "#9aa3ad";
/** Surface pixels; thinner lines come and go while the sheet moves. */
const THINNEST_LINE = 0.5;

interface TemplateTitleBlockProps extends TitleBlockDrawingProps {
  template: TitleBlockTemplate;
  showPlaceholders?: boolean;
  /** Shown instead of the values of the sheet */
  values?: TitleBlockValueSource;
}

export function TemplateTitleBlock({
  template,
  titleBlock,
  page,
  pageScreen,
  pxPerInch,
  showPlaceholders = false,
  values,
}: TemplateTitleBlockProps) {
  // At another zoom the same sheet differs by rounding errors.
  const width = roundedInches(pageScreen.width / pxPerInch);
  const height = roundedInches(pageScreen.height / pxPerInch);
  // Every step of a drag on the sheet makes a new page: only what the fields show counts.
  const shown = useStableValue(shownValues(template, values ?? titleBlockValues(titleBlock, page)));
  const layout = useMemo(() => {
    const source = { ...shown, value: (binding: string) => shown.byBinding[binding] ?? "" };
    return layoutTitleBlockTemplate(template, { width, height }, source);
  }, [template, width, height, shown]);
  return (
    <TemplateDrawing
      layout={layout}
      name={template.name}
      logoDataUrl={titleBlock.logoDataUrl}
      {...{ pageScreen, pxPerInch, showPlaceholders }}
    />
  );
}

function roundedInches(length: number): number {
  return Math.round(length * 1e6) / 1e6;
}

function shownValues({ fields }: TitleBlockTemplate, { value, revisions }: TitleBlockValueSource) {
  const byBinding = Object.fromEntries(fields.map(({ bind }) => [bind, value(bind)]));
  return { byBinding, revisions };
}

interface TemplateDrawingProps
  extends Pick<TemplateTitleBlockProps, "pageScreen" | "pxPerInch" | "showPlaceholders"> {
  layout: TitleBlockLayout;
  name: string;
  logoDataUrl: string | undefined;
}

const TemplateDrawing = memo(function TemplateDrawing({
  layout: { border, region, fills, lines, logo, texts },
  name,
  logoDataUrl,
  pageScreen,
  pxPerInch,
  showPlaceholders,
}: TemplateDrawingProps) {
  const x = (inches: number) => pageScreen.x + inches * pxPerInch;
  const y = (inches: number) => pageScreen.y + inches * pxPerInch;
  const boxOnSurface = (box: SheetBox): SurfaceBox => ({
    x: x(box.x),
    y: y(box.y),
    width: Math.max(0, box.width * pxPerInch),
    height: Math.max(0, box.height * pxPerInch),
  });
  const strokeWidth = (inches: number) => Math.max(THINNEST_LINE, inches * pxPerInch);
  const pointsOf = ({ points }: TitleBlockLayoutLine) =>
    points.map((point) => `${x(point[0])},${y(point[1])}`).join(" ");

  return (
    <g data-title-block-template={name}>
      <rect {...boxOnSurface(region)} fill="#ffffff" />
      {border && (
        <rect
          {...boxOnSurface(border)}
          fill="none"
          stroke={titleBlockInkColor}
          strokeWidth={strokeWidth(border.lineWidth)}
        />
      )}
      {fills.map((fill, i) => (
        <rect key={i} {...boxOnSurface(fill)} fill={fill.color} />
      ))}
      <g fill="none" stroke={titleBlockInkColor} strokeLinecap="square" strokeLinejoin="miter">
        {lines.map((line, i) => {
          const Shape = line.closed ? "polygon" : "polyline";
          return (
            <Shape key={i} points={pointsOf(line)} strokeWidth={strokeWidth(line.lineWidth)} />
          );
        })}
      </g>
      {logo && logoDataUrl && <LogoPicture href={logoDataUrl} box={boxOnSurface(logo)} />}
      {logo && !logoDataUrl && showPlaceholders && (
        <LogoPlaceholder box={boxOnSurface(logo)} pxPerInch={pxPerInch} />
      )}
      {texts.map((text, i) => (
        <BaselineText
          key={i}
          x={x(text.x)}
          y={y(text.y)}
          size={text.size * pxPerInch}
          weight={text.weight}
          italic={text.italic}
          anchor={text.anchor}
          fill={titleBlockInkColor}
        >
          {text.text}
        </BaselineText>
      ))}
    </g>
  );
});

function LogoPlaceholder({ box, pxPerInch }: { box: SurfaceBox; pxPerInch: number }) {
  const size = Math.min(0.12 * pxPerInch, 0.3 * box.height);
  return (
    <>
      <rect {...box} fill="none" stroke={PLACEHOLDER} strokeWidth={1} strokeDasharray="4 3" />
      <BaselineText
        x={box.x + box.width / 2}
        y={box.y + box.height / 2 + (size * capHeightRatio) / 2}
        size={size}
        anchor="middle"
        fill={PLACEHOLDER}
      >
        Logo
      </BaselineText>
    </>
  );
}
