import type { SheetPage, SheetTitleBlock } from "../../foundations/model/scene";
import { useDrawnPicture } from "../../foundations/views/shapes/SvgPicture";
import styles from "./titleBlock.module.css";

/** A rectangle of the drawing surface, in its pixels */
export interface SurfaceBox {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** What every title block is drawn from. */
export interface TitleBlockDrawingProps {
  titleBlock: SheetTitleBlock;
  page: SheetPage;
  /** Where the sheet lies on the drawing surface */
  pageScreen: SurfaceBox;
  /** Surface pixels for one inch of paper */
  pxPerInch: number;
}

/**
 * The user's logo, whole and in the middle of its box. An SVG image element would stretch logos
 * that are SVG files without a viewBox.
 */
export function LogoPicture({ href, box }: { href: string; box: SurfaceBox }) {
  const picture = useDrawnPicture(href);
  if (!(box.width > 0 && box.height > 0)) return null;
  return (
    <foreignObject {...box}>
      <img className={styles.logo} src={picture} alt="" />
    </foreignObject>
  );
}
