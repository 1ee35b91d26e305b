import type { PaperSizeId, SheetTitleBlock } from "../../foundations/model/scene";

/** The title block of a new sheet set, dated today. */
export function defaultTitleBlock(
  projectName: string | undefined,
  pageSize: PaperSizeId = "ARCH-C",
): SheetTitleBlock {
  return {
    show: true,
    height: titleBlockHeightForPaper(pageSize),
    placement: "bottom",
    bw: false,
    projectName: projectName?.trim() || "Untitled Project",
    companyName: "",
    client: "",
    location: "",
    drawnBy: "",
    checkedBy: "",
    date: new Date().toISOString().slice(0, 10),
  };
}

/** Height of a strip title block in paper inches. */
export function titleBlockHeightForPaper(pageSize: PaperSizeId): number {
  switch (pageSize) {
    case "ARCH-E":
    case "ARCH-E1":
    case "ARCH-D":
    case "ARCH-C":
      return 1.5;
    case "ARCH-B":
    case "TABLOID":
      return 1.3;
    default:
      return 1.05;
  }
}

export function titleBlockPlacement(titleBlock: SheetTitleBlock): "bottom" | "right" {
  return titleBlock.placement === "right" ? "right" : "bottom";
}

export function titleBlockStyle(titleBlock: SheetTitleBlock): "strip" | "traditional" {
  return titleBlock.style === "traditional" ? "traditional" : "strip";
}

/** Paper inches that the strip takes from the page: none when it is hidden or of another style. */
export function stripTitleBlockHeight(titleBlock: SheetTitleBlock | undefined): number {
  if (!titleBlock || titleBlock.show === false) return 0;
  if (titleBlockStyle(titleBlock) === "traditional") return 0;
  return titleBlock.height ?? 1.5;
}

export function isBlackAndWhiteTitleBlock(titleBlock: SheetTitleBlock): boolean {
  return titleBlock.bw === true;
}

/** Paper inches between a black-and-white strip and the left, right and bottom paper edges. */
export const bwTitleBlockInset = 0.25;

export interface TitleBlockColors {
  bw: boolean;
  bg: string;
  accent: string;
  text: string;
  muted: string;
  stroke: string;
  logoFill: string;
  logoStroke: string;
}

/** Ink on paper, not colours of the program: they look the same in every theme and in print. */
export function titleBlockColors(titleBlock: SheetTitleBlock): TitleBlockColors {
  return isBlackAndWhiteTitleBlock(titleBlock) ? blackAndWhite : colored;
}

const blackAndWhite: TitleBlockColors = {
  bw: true,
  bg: "none",
  accent: "#000000",
  text: "#111111",
  muted: "#444444",
  stroke: "#000000",
  logoFill: "none",
  logoStroke: "#000000",
};

const colored: TitleBlockColors = {
  bw: false,
  bg: "#1a2332",
  accent: "#2f7bff",
  text: "#e8eef7",
  muted: "#94a3b8",
  stroke: "none",
  logoFill: "#243044",
  logoStroke: "#2f7bff",
};
