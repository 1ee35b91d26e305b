import { ownEntry } from "../../foundations/model/files/unknownValues";
import type {
  PaperSizeId,
  SheetTitleBlock,
  TitleBlockTemplate,
} from "../../foundations/model/scene";

/** The title block of a new sheet set */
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
    date: dateOfToday(),
  };
}

/** On the user's own calendar: in the world's, an American evening is tomorrow already. */
export function dateOfToday(): string {
  const now = new Date();
  const minutesBehind = now.getTimezoneOffset();
  return new Date(now.getTime() - minutesBehind * 60_000).toISOString().slice(0, 10);
}

/** Of a strip title block, in paper inches */
const stripHeights: Readonly<Record<PaperSizeId, number>> = {
  LETTER: 1.05,
  "ARCH-A": 1.05,
  TABLOID: 1.3,
  "ARCH-B": 1.3,
  "ARCH-C": 1.5,
  "ARCH-D": 1.5,
  "ARCH-E1": 1.5,
  "ARCH-E": 1.5,
};

/** A file from elsewhere may name a paper that nobody here knows: it is drawn as a small sheet. */
export function titleBlockHeightForPaper(pageSize: PaperSizeId): number {
  return ownEntry(stripHeights, pageSize) ?? stripHeights.LETTER;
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

/** The block in the lower right corner, in paper inches; the margin lies between it and the edges. */
export const traditionalTitleBlock = { width: 3.7, height: 1.7, margin: 0.25 } as const;

/** All lines and words of title blocks that are not strips */
export const titleBlockInkColor = "#111111";

/** Paper inches between a black-and-white strip and the left, right and bottom paper edges. */
export const bwTitleBlockInset = 0.25;

export interface StripTheme {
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
export function stripTitleBlockTheme(titleBlock: SheetTitleBlock): StripTheme {
  return titleBlock.bw === true ? blackAndWhite : colored;
}

const blackAndWhite: StripTheme = {
  bw: true,
  bg: "none",
  accent: "#000000",
  text: "#111111",
  muted: "#444444",
  stroke: "#000000",
  logoFill: "none",
  logoStroke: "#000000",
};

const colored: StripTheme = {
  bw: false,
  bg: "#1a2332",
  accent: "#2f7bff",
  text: "#e8eef7",
  muted: "#94a3b8",
  stroke: "none",
  logoFill: "#243044",
  logoStroke: "#2f7bff",
};

// ── The Style choice of the sheet inspector ──────────────────────────────────

export const builtInTitleBlockStyles = [
  { value: "bottom", label: "Strip along the bottom" },
  { value: "right", label: "Strip on the right" },
  { value: "traditional", label: "Traditional (bottom right)" },
] as const;

/** Followed by the id of the template */
const templateChoicePrefix = "template:";

interface TitleBlockTemplateOption {
  value: string;
  label: string;
  template: TitleBlockTemplate;
}

/** The user's own title blocks, and that of the project when it is none of them. */
export function titleBlockTemplateOptions(
  list: readonly TitleBlockTemplate[],
  current: TitleBlockTemplate | undefined,
): TitleBlockTemplateOption[] {
  // The same drawing may have been imported twice.
  const options = list.map((template, i) => {
    const { id, name } = template;
    const before = list.slice(0, i).filter((entry) => entry.name === name).length;
    const label = before > 0 ? `${name} (${before + 1})` : name;
    return { value: templateChoicePrefix + id, label, template };
  });
  if (current && !list.some(({ id }) => id === current.id)) {
    const label = `${current.name} (this project)`;
    options.push({ value: templateChoicePrefix + current.id, label, template: current });
  }
  return options;
}

export function titleBlockStyleValue(titleBlock: SheetTitleBlock): string {
  if (titleBlock.template) return templateChoicePrefix + titleBlock.template.id;
  const style = titleBlockStyle(titleBlock);
  return style === "traditional" ? style : titleBlockPlacement(titleBlock);
}

/** What a choice changes; a project keeps its own copy of a chosen template. */
export function titleBlockStylePatch(
  value: string,
  options: readonly TitleBlockTemplateOption[],
): Partial<SheetTitleBlock> {
  if (value.startsWith(templateChoicePrefix)) {
    const chosen = options.find((option) => option.value === value);
    return chosen ? { template: chosen.template } : {};
  }
  if (value === "traditional") return { style: "traditional", template: undefined };
  const placement = value === "right" ? "right" : "bottom";
  return { style: "strip", placement, template: undefined };
}
