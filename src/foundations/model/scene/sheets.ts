/*
 * Models the sheets that present the project on paper. A book holds the paper size, one title
 * block and the pages; a page places viewports, tags, tables and markup and lists its revisions.
 * Viewports don't contain drawings but name them by id, so the drawn content is stored elsewhere.
 * The title block may embed a template, whose fields and revision columns name by `bind` the
 * values to print.
 */
import type { SheetAnnotation } from "./annotations";
import type { ColorHex, Id, Orientation, PaperSizeId, UvPoint } from "./values";
import type { ViewKind } from "./views";

export interface CropInsets {
  left: number;
  bottom: number;
  right: number;
  top: number;
}
export interface ViewportDisplayOverride {
  show?: boolean;
  showLabel?: boolean;
  showCenterDim?: boolean;
  showBottomDim?: boolean;
  showRackHeightDim?: boolean;
}
export interface SheetViewport {
  id: Id;
  /**
   * A sheet can't show another sheet, so a switch over this has five cases: schematic, plan,
   * elevation, section and plate. The drawing ids below are optional, and the compiler doesn't tie
   * them to the chosen case.
   */
  view: Exclude<ViewKind, "sheet">;
  x: number;
  y: number;
  scale: number;
  scaleCustom?: boolean;
  planDocumentId?: Id;
  wallElevationId?: Id;
  planWallTagId?: Id;
  /** Takes in the wall from end to end, and not only what has something on it. */
  wholeWall?: boolean;
  /** Is there for all of its drawing, also for what is added or lies beside a plan's paper. */
  wholeDrawing?: boolean;
  schematicDocumentId?: Id;
  wallplateId?: Id;
  pinnedVersionId?: Id;
  frameWidth?: number;
  frameHeight?: number;
  cropInsets?: CropInsets;
  contentCenter?: UvPoint;
  tag?: string;
  title?: string;
  showTag?: boolean;
  showCircle?: boolean;
  showTitle?: boolean;
  showScale?: boolean;
  lineLength?: number;
  showBorder?: boolean;
  borderStyle?: "solid" | "dashed" | "thinDashed" | "centerline";
  borderWidth?: "hairline" | "thin" | "medium" | "heavy";
  borderWidthPx?: number;
  borderColor?: "black" | "graphite" | "gray" | "blue" | "red" | "green" | "violet";
  borderColorHex?: ColorHex;
  cornerRadius?: number;
  fillColor?: ColorHex;
  fillAlpha?: number;
  /** Older files only. */
  fill?: boolean;
  displayOverrides?: Record<Id, ViewportDisplayOverride>;
  formats?: Id[];
  hideUnusedDeviceIds?: Id[];
  groupId?: Id;
}
export interface SheetTag {
  id: Id;
  x: number;
  y: number;
  tag: string;
  title?: string;
  scale?: number;
  scaleCustom?: boolean;
  lineLength?: number;
  showTag?: boolean;
  showCircle?: boolean;
  showTitle?: boolean;
  showScale?: boolean;
  groupId?: Id;
}
/**
 * The type argument can narrow the column names: a sheet index takes just three, an IP list any
 * string. Ascending order is written by leaving `descending` out, as false is not in its type.
 */
export interface TableSort<C extends string = string> {
  column: C;
  descending?: true;
}
/**
 * The first two lists can be null, which is not the same value as an empty list; the device lists
 * can't. A table stores these options as a `Partial`, so there each may also be undefined and
 * needs a default before it can pass as this type.
 */
export interface CableScheduleOptions {
  schematicDocumentIds: Id[] | null;
  formats: Id[] | null;
  fromDeviceIds: Id[];
  toDeviceIds: Id[];
  includePortable: boolean;
  sortBy: string;
  sortDescending?: true;
  keepCombinedTogether: boolean;
  groupByPage: boolean;
  columns?: string[];
}
export interface SheetTable {
  id: Id;
  type?: "sheetIndex" | "cableSchedule" | "ipList";
  title?: string;
  x: number;
  y: number;
  scale?: number;
  groupId?: Id;
  /** Tables of one series share all fields but id, groupId, x, y and this one. */
  instance?: { seriesId: Id; number: number; rows?: number };
  excludedSheetIds?: Id[];
  sheetIndex?: { sort?: TableSort<"order" | "sheetNumber" | "title"> };
  ipList?: { columns?: string[]; sort?: TableSort };
  cableSchedule?: Partial<CableScheduleOptions>;
}
export interface SheetRevision {
  id: Id;
  rev: string;
  date: string;
  description: string;
}
/**
 * What a version keeps of a page. A page's `customValues` lies outside, so it belongs to the page
 * whichever version is current.
 */
interface SheetContent {
  sheetNumber: string;
  title?: string;
  viewports: SheetViewport[];
  revisions: SheetRevision[];
  annotations: SheetAnnotation[];
  tags: SheetTag[];
  tables: SheetTable[];
  drawOrder?: Id[];
}
interface SheetVersion extends SheetContent {
  id: Id;
  label: string;
  createdAt: number;
}
export interface SheetPage extends SheetContent {
  id: Id;
  customValues?: Record<string, string>;
  versions: SheetVersion[];
  currentVersionId: Id;
}
export interface SheetTitleBlock {
  show: boolean;
  height?: number;
  placement?: "bottom" | "right";
  style?: "strip" | "traditional";
  template?: TitleBlockTemplate;
  bw?: boolean;
  logoDataUrl?: string;
  projectName: string;
  companyName: string;
  client: string;
  location: string;
  drawnBy: string;
  checkedBy: string;
  date: string;
  defaultScaleLabel?: string;
  customValues?: Record<string, string>;
  /** The display units of the whole project. */
  units?: "ftIn" | "mm";
}
export interface SheetBook {
  pageSize: PaperSizeId;
  orientation: Orientation;
  pages: SheetPage[];
  activePageId: Id;
  titleBlock: SheetTitleBlock;
  /** Older files only; dropped when a project is loaded. */
  viewports?: SheetViewport[];
}

/** Title-block templates are measured in paper inches, y up. */
export type Rect4 = [left: number, bottom: number, right: number, top: number];
export type Band = [from: number, to: number];
export type TextAlign = "left" | "center" | "right";
export interface TemplateLine {
  points: [number, number][];
  lineWidth?: number;
  closed?: boolean;
}
export interface TemplateText {
  text: string;
  x: number;
  y: number;
  height: number;
  align?: TextAlign;
  vAlign?: "baseline" | "top" | "middle" | "bottom";
  bold?: boolean;
  boldParagraphs?: number[];
  italic?: boolean;
  wrapWidth?: number;
  maxWidth?: number;
  lineSpacing?: number;
}
export interface TemplateField {
  id: string;
  bind: string;
  /**
   * Edges, not a size: [1, 0.5, 4, 1.5] is 3 inches wide and 1 high.
   */
  box: Rect4;
  height: number;
  label?: string;
  scope?: "project" | "sheet";
  align?: TextAlign;
  lines?: number;
  border?: { sides?: ("top" | "right" | "bottom" | "left")[]; lineWidth?: number };
  fill?: ColorHex;
  bold?: boolean;
  italic?: boolean;
  minPt?: number;
}
/**
 * With `rowHeight` 0.25 and `rows` 5 the rows take 1.25 inches, apart from the header band.
 * Nothing here limits a sheet's revisions to `rows`, so a longer list has to be expected.
 */
export interface TemplateRevisionTable {
  header: Band;
  rowHeight: number;
  rows: number;
  direction: "up" | "down";
  height: number;
  grid?: boolean;
  lineWidth?: number;
  columns: {
    /**
     * Spells out fields of `SheetRevision`. The two aren't linked by type, so renaming a field
     * there needs the same change here.
     */
    bind: "rev" | "description" | "date";
    x0: number;
    x1: number;
    align?: TextAlign;
    label?: string;
  }[];
}
export interface TitleBlockTemplate {
  $schema: string;
  /**
   * A literal type, as is `units`: the compiler accepts no other value, but parsed JSON isn't
   * checked against it at run time.
   */
  lmtb: 1;
  id: string;
  name: string;
  units: "inches";
  designPaper: { width: number; height: number };
  border?: { rect: Rect4; lineWidth?: number };
  region: { anchor: "right" | "bottom" | "bottom-right"; rect: Rect4 };
  stretch: { x: Band; y: Band };
  lines: TemplateLine[];
  texts: TemplateText[];
  fields: TemplateField[];
  revisionTable?: TemplateRevisionTable;
  logo?: { box: Rect4 };
}
