import type { Id, SceneComponent } from "../../../foundations/model/scene";
import { type DisplayUnits, formatLength } from "../../../foundations/model/text/lengths";
import type { ElevationPart } from "./elevationParts";
import { type RackSeries, rackSeriesData } from "./rackModels";

export type { RackSeries } from "./rackModels";

/** Height of one rack unit in inches */
export const rackUnitInches = 1.75;
/** Between the outer edges of the rails; also the width of full-width equipment. */
export const rackOpeningInches = 19;
/** A sectional rack has three zones, numbered from 1 each. Only the centre one varies. */
export const sectionalBaseRu = 4;
export const sectionalTopRu = 3;

interface RackPart extends ElevationPart {
  kind: "rack";
  ruCount: number;
  rackSeries: RackSeries;
}

interface RackSeriesSpec {
  series: RackSeries;
  label: string;
  templatePartId: Id;
  defaultRu: number;
  defaultDepth: number;
  /** Ascending */
  ruOptions: number[];
  configs: { ru: number; depth: number; partId: Id }[];
}

type RackSizing = Pick<SceneComponent, "partId" | "rackSeries" | "ruCount">;

const allSeries = Object.keys(rackSeriesData) as RackSeries[];

export const rackParts: readonly RackPart[] = allSeries.flatMap((series) =>
  rackSeriesData[series].models.map(({ model, ru, height, depth }) => ({
    id: rackPartId(model),
    kind: "rack" as const,
    make: "Middle Atlantic",
    model,
    size: { w: rackSeriesData[series].width, d: depth, h: height },
    defaultLayer: "RACK",
    ruCount: ru,
    rackSeries: series,
  })),
);

export const rackSeriesSpecs = Object.fromEntries(
  allSeries.map((series) => [series, seriesSpec(series)]),
) as Readonly<Record<RackSeries, RackSeriesSpec>>;

/** Parts that stand for a whole series; placed in a drawing, one becomes its default model. */
export const rackSeriesTemplates: readonly RackPart[] = allSeries.map(rackSeriesTemplatePart);

const isWallSeries = (series: RackSeries) => ["sr", "ewr", "dwr"].includes(series);
export const floorRackTemplates = rackSeriesTemplates.filter((p) => !isWallSeries(p.rackSeries));
export const wallRackTemplates = rackSeriesTemplates.filter((p) => isWallSeries(p.rackSeries));

const partsById = new Map([...rackParts, ...rackSeriesTemplates].map((part) => [part.id, part]));

function rackPartId(model: string): Id {
  return `ma-${model.toLowerCase().replace(/[^a-z0-9]+/g, "-")}`;
}

function seriesSpec(series: RackSeries): RackSeriesSpec {
  const { label, templatePartId, defaultRu, defaultDepth, models } = rackSeriesData[series];
  return {
    series,
    label,
    templatePartId,
    defaultRu,
    defaultDepth,
    ruOptions: [...new Set(models.map(({ ru }) => ru))].sort((a, b) => a - b),
    configs: models.map(({ model, ru, depth }) => ({ ru, depth, partId: rackPartId(model) })),
  };
}

function rackSeriesTemplatePart(series: RackSeries): RackPart {
  const { label, templatePartId, defaultRu, defaultDepth } = rackSeriesData[series];
  return { ...rackPartFor(series, defaultRu, defaultDepth), id: templatePartId, model: label };
}

// ── Series of a rack ─────────────────────────────────────────────────────────

export function rackSeriesOf(rack: RackSizing): RackSeries | null {
  const { rackSeries } = rack;
  return isRackSeries(rackSeries) ? rackSeries : rackSeriesOfPart(rack.partId);
}

export function rackSeriesOfPart(partId: Id | undefined): RackSeries | null {
  return rackPart(partId)?.rackSeries ?? null;
}

export function isRackSeriesTemplate(partId: Id | undefined): boolean {
  return rackSeriesTemplates.some(({ id }) => id === partId);
}

/** Small racks that hang on the wall. The sectional ones are fixed to it too, but stand. */
export function isHungSeries(series: RackSeries): boolean {
  return series === "ewr" || series === "dwr";
}

export function isSectionalSeries(series: string | null | undefined): boolean {
  return series === "sr";
}

function isRackSeries(name: string | undefined): name is RackSeries {
  return name !== undefined && Object.hasOwn(rackSeriesData, name);
}

function rackPart(partId: Id | undefined): RackPart | undefined {
  return partId === undefined ? undefined : partsById.get(partId);
}

// ── Sizes of a series ────────────────────────────────────────────────────────

export function depthsForRu(series: RackSeries, ru: number): number[] {
  return rackSeriesData[series].models
    .filter((model) => model.ru === ru)
    .map(({ depth }) => depth)
    .sort((a, b) => a - b);
}

const usualDepths: Partial<Record<RackSeries, number[]>> = {
  erk: [20],
  sr: [28.34],
  ewr: [17.3],
  dwr: [17.3],
};

function defaultRackDepth(series: RackSeries, ru: number): number {
  const offered = depthsForRu(series, ru);
  const usual = (usualDepths[series] ?? [27, 27.625]).find((depth) => offered.includes(depth));
  return usual ?? offered[0] ?? rackSeriesData[series].defaultDepth;
}

/** The model of that height, in that depth if it is made. */
export function rackPartFor(
  series: RackSeries,
  ru: number,
  depth = defaultRackDepth(series, ru),
): RackPart {
  const ofHeight = rackParts.filter((part) => part.rackSeries === series && part.ruCount === ru);
  const part = ofHeight.find(({ size }) => Math.abs(size.d - depth) <= 0.001) ?? ofHeight[0];
  if (!part) throw new Error(`No rack config for ${series} ${ru} RU`);
  return part;
}

/** A depth as the choices of a rack show it */
export function formatRackDepth(inches: number, units: DisplayUnits): string {
  return units === "mm" ? formatLength(inches, units) : `${Math.round(inches * 1000) / 1000}"`;
}

// ── Rack units of a rack ─────────────────────────────────────────────────────

/** The units that the user chose; of a sectional rack those of its centre zone. */
export function rackUnitCount(rack: RackSizing): number {
  return knownRackUnits(rack) ?? 1;
}

/** The units from top to bottom, in all zones. */
export function rackTotalRu(rack: RackSizing & Pick<SceneComponent, "size">): number {
  if (isSectionalSeries(rackSeriesOf(rack))) return sectionalTotalRu(rackUnitCount(rack));
  return knownRackUnits(rack) ?? Math.max(1, Math.round(rack.size.h / rackUnitInches));
}

export function sectionalTotalRu(centerRu: number): number {
  return sectionalBaseRu + centerRu + sectionalTopRu;
}

export function knownRackUnits(rack: RackSizing): number | undefined {
  return rack.ruCount ?? rackPart(rack.partId)?.ruCount;
}
