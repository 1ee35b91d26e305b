import { useMemo } from "react";
import type { TitleBlockTemplate } from "../../foundations/model/scene";
import { useStableValue } from "../../foundations/views/controls/stableValue";
import { layoutTitleBlockTemplate } from "../model/templateLayout";
import {
  stripTitleBlockTheme,
  titleBlockPlacement,
  titleBlockStyle,
} from "../model/titleBlockDefaults";
import { titleBlockValues } from "../model/titleBlockValues";
import { validTemplateOf } from "../model/validateTemplate";
import { BottomStripTitleBlock, RightStripTitleBlock } from "./StripTitleBlocks";
import { TemplateDrawing } from "./TemplateDrawing";
import { TraditionalTitleBlock } from "./TraditionalTitleBlock";
import styles from "./titleBlock.module.css";
import type { TitleBlockDrawingProps } from "./titleBlockPieces";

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

/** The user's own title block, filled in for one sheet. */
function TemplateTitleBlock({
  template,
  titleBlock,
  page,
  pageScreen,
  pxPerInch,
  showPlaceholders,
}: TitleBlockLayerProps & { template: TitleBlockTemplate }) {
  // At another zoom the same sheet differs by rounding errors.
  const width = roundedInches(pageScreen.width / pxPerInch);
  const height = roundedInches(pageScreen.height / pxPerInch);
  // Every step of a drag on the sheet makes a new page: only what the fields show counts.
  const { revisions, values } = useStableValue(shownValues(template, titleBlock, page));
  const layout = useMemo(() => {
    const value = (binding: string) => values[binding] ?? "";
    return layoutTitleBlockTemplate(template, { width, height }, { value, revisions });
  }, [template, width, height, values, revisions]);
  return (
    <g data-title-block-template={template.name}>
      <TemplateDrawing
        layout={layout}
        logoDataUrl={titleBlock.logoDataUrl}
        {...{ pageScreen, pxPerInch, showPlaceholders }}
      />
    </g>
  );
}

function roundedInches(length: number): number {
  return Math.round(length * 1e6) / 1e6;
}

function shownValues(
  { fields }: TitleBlockTemplate,
  titleBlock: TitleBlockDrawingProps["titleBlock"],
  page: TitleBlockDrawingProps["page"],
) {
  const { value, revisions } = titleBlockValues(titleBlock, page);
  return { values: Object.fromEntries(fields.map(({ bind }) => [bind, value(bind)])), revisions };
}
