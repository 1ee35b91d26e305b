/*
 * Turns stored sheet data into a sheet book whose fields have passed through readers composed at
 * module load from small field readers. The readers change the stored records in place, so
 * readSheetBook returns the very object that it got and often ignores what a reader hands back.
 * Pages get their ids and numbers before their content is read, because a version without a number
 * takes that of its page. The same content reader serves a page and its versions.
 */
import {
  list,
  namedValues,
  or,
  record,
  uvPoint,
} from "../../foundations/model/files/storedRecords";
import {
  color,
  flag,
  id,
  listOf,
  number,
  numberBetween,
  oneOf,
  picture,
  type Reader,
  type StoredRecord,
  scale,
  share,
  size,
  text,
} from "../../foundations/model/files/storedValues";
import { isRecord, recordOf } from "../../foundations/model/files/unknownValues";
import { flatAnnotations } from "../../foundations/model/markup/loadedMarkup";
import type {
  CableScheduleOptions,
  CropInsets,
  PaperSizeId,
  SheetBook,
  SheetPage,
  SheetRevision,
  SheetTable,
  SheetTag,
  SheetTitleBlock,
  SheetViewport,
  TableSort,
  TitleBlockTemplate,
  ViewportDisplayOverride,
} from "../../foundations/model/scene";
import { nextSheetNumber, type SheetItemList } from "../../sheets/model/sheetPages";
import { drawingsWithIds, readVersions } from "./storedDrawings";

/** Sheets as a project file holds them, repaired in place. */

const place = or(number, () => 0);
const drawnScale = or(scale, () => 48);

/**
 * Viewports and tags share these fields. All are optional for both, so an unreadable one is lost
 * alone and its item stays.
 */
const captionFields = {
  title: text,
  scaleCustom: flag,
  lineLength: size,
  showTag: flag,
  showCircle: flag,
  showTitle: flag,
  showScale: flag,
  groupId: id,
} as const;

/**
 * Of the needed fields only the id has no fallback, so an entry without one is dropped, while an
 * unknown view becomes "elevation" and a missing x becomes 0. The four crop insets stand or fall
 * together: with only three readable sides the viewport stays, but without cropInsets.
 */
const viewports = list(
  record<SheetViewport>({
    needed: {
      id,
      view: or(oneOf("schematic", "plan", "elevation", "section", "plate"), () => "elevation"),
      x: place,
      y: place,
      scale: drawnScale,
    },
    optional: {
      ...captionFields,
      planDocumentId: id,
      wallElevationId: id,
      planWallTagId: id,
      wholeWall: flag,
      wholeDrawing: flag,
      schematicDocumentId: id,
      wallplateId: id,
      pinnedVersionId: id,
      frameWidth: size,
      frameHeight: size,
      cropInsets: record<CropInsets>({
        needed: { left: size, bottom: size, right: size, top: size },
        optional: {},
      }),
      contentCenter: uvPoint,
      tag: text,
      showBorder: flag,
      borderStyle: oneOf("solid", "dashed", "thinDashed", "centerline"),
      borderWidth: oneOf("hairline", "thin", "medium", "heavy"),
      borderWidthPx: numberBetween(0, 1000),
      borderColor: oneOf("black", "graphite", "gray", "blue", "red", "green", "violet"),
      borderColorHex: color,
      cornerRadius: size,
      fillColor: color,
      fillAlpha: share,
      fill: flag,
      displayOverrides: namedValues(
        record<ViewportDisplayOverride>({
          needed: {},
          optional: {
            show: flag,
            showLabel: flag,
            showCenterDim: flag,
            showBottomDim: flag,
            showRackHeightDim: flag,
          },
        }),
      ),
      formats: list(id),
      hideUnusedDeviceIds: list(id),
    },
  }),
);

const tags = list(
  record<SheetTag>({
    needed: { id, x: place, y: place, tag: or(text, () => "") },
    optional: { ...captionFields, scale },
  }),
);

const wholeNumber = numberBetween(0, 10_000);

/**
 * A table needs just an id, since its position falls back to 0. Its instance is kept only when
 * both seriesId and number can be read; rows may be missing.
 */
const tables = list(
  record<SheetTable>({
    needed: { id, x: place, y: place },
    optional: {
      type: oneOf("sheetIndex", "cableSchedule", "ipList"),
      title: text,
      scale,
      groupId: id,
      instance: record<NonNullable<SheetTable["instance"]>>({
        needed: { seriesId: id, number: wholeNumber },
        optional: { rows: wholeNumber },
      }),
      excludedSheetIds: list(id),
      // Each kind of table reads its own settings, and stands without them.
      sheetIndex: anyRecord as Reader<NonNullable<SheetTable["sheetIndex"]>>,
      ipList: anyRecord as Reader<{ columns?: string[]; sort?: TableSort }>,
      cableSchedule: anyRecord as Reader<Partial<CableScheduleOptions>>,
    },
  }),
);

/**
 * Checks that the value is a record and passes it on unread, so the casts at its uses promise more
 * than is tested. It must stay a function declaration: the table reader above names it while the
 * module loads, where a const would not be set yet.
 */
function anyRecord(value: unknown): object | undefined {
  return isRecord(value) ? value : undefined;
}

const words = or(text, () => "");
/**
 * A revision with nothing but an id survives, with empty text for its rev, date and description.
 */
const revisions = list(
  record<SheetRevision>({
    needed: { id, rev: words, date: words, description: words },
    optional: {},
  }),
);

/** What is missing here gets the defaults of a new title block. */
const titleBlock = record<Partial<SheetTitleBlock>>({
  needed: {},
  optional: {
    show: flag,
    height: numberBetween(0, 100),
    placement: oneOf("bottom", "right"),
    style: oneOf("strip", "traditional"),
    template: anyRecord as Reader<TitleBlockTemplate>,
    bw: flag,
    logoDataUrl: picture,
    projectName: text,
    companyName: text,
    client: text,
    location: text,
    drawnBy: text,
    checkedBy: text,
    date: text,
    defaultScaleLabel: text,
    customValues: namedValues(text),
    units: oneOf("ftIn", "mm"),
  },
});

/**
 * The mapped type demands a reader for each list that SheetItemList names, so a new kind of item
 * does not compile until it has one here. The keys also tell readVersions which lists a version
 * holds.
 */
const contentLists: { [List in SheetItemList | "revisions"]: Reader<SheetPage[List]> } = {
  viewports: or(viewports, () => []),
  revisions: or(revisions, () => []),
  annotations: flatAnnotations,
  tags: or(tags, () => []),
  tables: or(tables, () => []),
};

/**
 * These fields are settled by readSheetBook and its helpers, so the content reader leaves them
 * out.
 */
type Own = "id" | "sheetNumber" | "customValues" | "versions" | "currentVersionId";
const sheetContent = record<Partial<Omit<SheetPage, Own>>>({
  needed: {},
  optional: { title: text, drawOrder: list(id), ...contentLists },
});

/** The sheet set with only such items on its pages as can be found and drawn. */
export function readSheetBook(value: unknown): SheetBook | undefined {
  if (!isRecord(value)) return undefined;
  const pages = drawingsWithIds(value.pages, "sheet");
  // A cover may go without a number.
  for (const page of pages) page.sheetNumber = text(page.sheetNumber);
  // The loop before has already turned each number into text or undefined, because nextSheetNumber
  // is given the whole list. A number filled in here is in the list before the next page asks for
  // its own.
  for (const page of pages) {
    // Only undefined is filled; an empty text counts as a number and stays.
    page.sheetNumber ??= nextSheetNumber(pages as unknown as SheetPage[]);
    page.customValues = namedValues(text)(page.customValues);
    if (!page.customValues) delete page.customValues;
    readVersions(page, Object.keys(contentLists));
    // The page comes first, then its versions. On a page "A-101", a version without a number
    // becomes "A-101" too.
    for (const content of [page, ...(listOf(page.versions) as StoredRecord[])]) {
      content.sheetNumber = text(content.sheetNumber) ?? page.sheetNumber;
      sheetContent(content);
      dropWhatWasKept(content);
    }
  }
  value.pages = pages;
  value.viewports &&= viewports(value.viewports);
  // What is not a record gives undefined here, so the line that drops the former title blocks goes
  // through recordOf.
  value.titleBlock = titleBlock(value.titleBlock);
  // Sheet sets once held what issued tables and former title blocks had shown.
  delete value.keptRows;
  delete recordOf(value.titleBlock).former;
  // An unknown paper keeps its name: it is drawn as a plain sheet, and may be known elsewhere.
  value.pageSize = text(value.pageSize) ?? ("ARCH-C" satisfies PaperSizeId);
  value.orientation = text(value.orientation) ?? "landscape";
  return value as unknown as SheetBook;
}

/** Sheets once kept the rows of their tables, how their walls were marked, and former scales. */
function dropWhatWasKept({ viewports, tables }: StoredRecord): void {
  // Runs on a page and on each version. The lists are filtered copies, but the records in them are
  // the stored ones, so the deletions reach the sheet.
  for (const viewport of listOf(viewports).filter(isRecord)) {
    for (const key of ["markedWall", "wholeAtScale"]) delete viewport[key];
  }
  for (const table of listOf(tables).filter(isRecord)) delete table.kept;
}
