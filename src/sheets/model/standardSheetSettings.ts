import {
  isImageDataUrl,
  type StandardSheetLayout,
  type StandardTitleBlockSettings,
} from "../../foundations/model/files/bridgeContract";
import type { SheetBook, SheetTitleBlock } from "../../foundations/model/scene";

/** What a user keeps across projects, and how a new project takes it over. */

/** Kept in this order, which is also how two settings are compared: by their JSON text. */
const standardTitleBlockFields = [
  "show",
  "height",
  "placement",
  "style",
  "bw",
  "companyName",
  "client",
  "location",
  "drawnBy",
  "checkedBy",
  "date",
  "defaultScaleLabel",
] as const satisfies (keyof StandardTitleBlockSettings)[];

export function sheetLayoutOf({ pageSize, orientation }: StandardSheetLayout): StandardSheetLayout {
  return { pageSize, orientation };
}

export function titleBlockSettingsOf(
  titleBlock: Partial<SheetTitleBlock>,
): StandardTitleBlockSettings {
  const fields = standardTitleBlockFields.map((key) => [key, titleBlock[key]] as const);
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined));
}

export function applyStandardSheetLayout(
  book: SheetBook,
  layout: StandardSheetLayout | null,
): SheetBook {
  if (!layout) return book;
  const isSame = book.pageSize === layout.pageSize && book.orientation === layout.orientation;
  return isSame ? book : { ...book, ...sheetLayoutOf(layout) };
}

/** What was built for whom, where and when is another matter in each project. */
export function applyStandardTitleBlockSettings(
  titleBlock: SheetTitleBlock,
  settings: StandardTitleBlockSettings | null,
): SheetTitleBlock {
  if (!settings) return titleBlock;
  const { projectName, logoDataUrl, client, location, date } = titleBlock;
  const own = { projectName, client, location, date, ...(logoDataUrl && { logoDataUrl }) };
  return { ...titleBlock, ...settings, ...own };
}

/** The same title block when the value is no picture, or the logo it has already. */
export function withTitleBlockLogo(titleBlock: SheetTitleBlock, logo: unknown): SheetTitleBlock {
  if (!isImageDataUrl(logo) || logo.trim() === titleBlock.logoDataUrl) return titleBlock;
  return { ...titleBlock, logoDataUrl: logo.trim() };
}

type StandardLogoStatus =
  { action: "save" | "saved" | "ready"; label: string } | { action: "none"; label?: undefined };

/** What the sheet inspector offers or says about the logo of the open project. */
export function standardLogoStatus(
  projectLogo: unknown,
  standardLogo: unknown,
): StandardLogoStatus {
  const own = isImageDataUrl(projectLogo) ? projectLogo.trim() : null;
  const standard = isImageDataUrl(standardLogo) ? standardLogo.trim() : null;
  if (own && own !== standard) return { action: "save", label: "Save as my standard logo" };
  if (own) {
    return {
      action: "saved",
      label: "This is your standard logo. New projects start with it.",
    };
  }
  if (standard) return { action: "ready", label: "New projects start with your standard logo." };
  return { action: "none" };
}
