/** Middle Atlantic's racks. Sizes in inches; `ru` of the sectional series is its centre zone. */
interface RackModel {
  /**
   * Source of the part id, `WRK-40-27` becoming `ma-wrk-40-27`, so it must be unique even after
   * case and punctuation are evened out.
   */
  model: string;
  ru: number;
  height: number;
  /**
   * The exact measure, which the model name may round: WRK-40-27 is 27.625 deep. Nothing reads the
   * depth from the name.
   */
  depth: number;
}

interface RackSeriesData {
  label: string;
  /** Outer width, the same for all models. */
  width: number;
  /**
   * Shares one map with the ids of the models, so it must differ from all of them.
   */
  templatePartId: string;
  /**
   * Must be a height found in `models`; otherwise building the template throws while
   * rackCatalogue.ts loads.
   */
  defaultRu: number;
  defaultDepth: number;
  models: readonly RackModel[];
}

export type RackSeries = "bgr" | "bgr-sa" | "erk" | "wrk" | "sr" | "ewr" | "dwr";

type Row = [model: string, ru: number, height: number, depth: number];

/**
 * Order counts: where a requested depth is not made, the first row of that height is taken.
 */
const bgr: Row[] = [
  ["BGR-1927", 19, 37.375, 27],
  ["BGR-2527", 25, 47.875, 27],
  ["BGR-3827", 38, 70.625, 27],
  ["BGR-4127", 41, 75.875, 27],
  ["BGR-4527", 45, 82.875, 27],
  ["BGR-2532", 25, 47.875, 32],
  ["BGR-3832", 38, 70.625, 32],
  ["BGR-4132", 41, 75.875, 32],
  ["BGR-4532", 45, 82.875, 32],
  ["BGR-4138", 41, 75.875, 38],
  ["BGR-4538", 45, 82.875, 38],
];

const bgrSa: Row[] = [
  ["BGR-19SA-27", 19, 37.375, 27],
  ["BGR-25SA-27", 25, 47.875, 27],
  ["BGR-25SA-32", 25, 47.875, 32],
  ["BGR-38SA-27", 38, 70.625, 27],
  ["BGR-38SA-32", 38, 70.625, 32],
  ["BGR-41SA-27", 41, 75.875, 27],
  ["BGR-41SA-32", 41, 75.875, 32],
  ["BGR-45SA-27", 45, 82.875, 27],
  ["BGR-45SA-32", 45, 82.875, 32],
];

/** This series is made in every height with every depth. */
const erkHeights: [ru: number, height: number][] = [
  [18, 35.63],
  [21, 40.88],
  [27, 51.38],
  [35, 65.38],
  [40, 74.13],
  [44, 81.13],
];
/**
 * Six heights by three depths give 18 rows, from ERK-1820 to ERK-4428. The return type Row keeps
 * each array a tuple; without it TypeScript would infer an array of mixed strings and numbers.
 */
const erk = erkHeights.flatMap(([ru, height]) =>
  [20, 25, 28].map((depth): Row => [`ERK-${ru}${depth}`, ru, height, depth]),
);

const wrk: Row[] = [
  ["WRK-24-27", 24, 48.13, 27.625],
  ["WRK-37-27", 37, 70.88, 27.625],
  ["WRK-40-27", 40, 76.13, 27.625],
  ["WRK-44-27", 44, 83.125, 27.625],
  ["WRK-24-32", 24, 48.13, 32.625],
  ["WRK-37-32", 37, 70.88, 32.625],
  ["WRK-40-32", 40, 76.13, 32.625],
  ["WRK-44-32", 44, 83.125, 32.625],
];

/**
 * The height covers all zones, the units only the centre: SR-24-28 has 4 + 24 + 3 = 31 units,
 * which take 54.25 in, and the other 8.5 in are margins.
 */
const sr: Row[] = [
  ["SR-24-28", 24, 62.75, 28.34],
  ["SR-24-32", 24, 62.75, 32.34],
  ["SR-40-22", 40, 90.75, 22.34],
  ["SR-40-28", 40, 90.75, 28.34],
  ["SR-40-32", 40, 90.75, 32.34],
  ["SR-46-28", 46, 101.25, 28.34],
];

const ewr: Row[] = [
  ["EWR-8-17", 8, 21, 17.3],
  ["EWR-8-22", 8, 21, 22.3],
  ["EWR-10-17", 10, 24.5, 17.3],
  ["EWR-10-22", 10, 24.5, 22.3],
  ["EWR-12-17", 12, 28, 17.3],
  ["EWR-12-22", 12, 28, 22.3],
  ["EWR-16-17", 16, 35, 17.3],
  ["EWR-16-22", 16, 35, 22.3],
];

const dwr: Row[] = [
  ["DWR-10-17", 10, 24.5, 17.3],
  ["DWR-10-22", 10, 24.5, 22.3],
  ["DWR-12-17", 12, 28, 17.3],
  ["DWR-12-22", 12, 28, 22.3],
  ["DWR-12-26", 12, 28, 26.3],
  ["DWR-16-17", 16, 35, 17.3],
  ["DWR-16-22", 16, 35, 22.3],
  ["DWR-18-17", 18, 38.5, 17.3],
  ["DWR-18-22", 18, 38.5, 22.3],
  ["DWR-18-26", 18, 38.5, 26.3],
  ["DWR-21-17", 21, 43.75, 17.3],
  ["DWR-21-22", 21, 43.75, 22.3],
  ["DWR-24-17", 24, 49, 17.3],
  ["DWR-24-22", 24, 49, 22.3],
  ["DWR-24-26", 24, 49, 26.3],
  ["DWR-35-17", 35, 68.25, 17.3],
  ["DWR-35-22", 35, 68.25, 22.3],
  ["DWR-35-26", 35, 68.25, 26.3],
];

/**
 * The catalogue goes through these keys in order, so they also set the order of the parts and of
 * the series templates.
 */
export const rackSeriesData: Readonly<Record<RackSeries, RackSeriesData>> = {
  bgr: {
    label: "BGR",
    width: 23,
    templatePartId: "ma-bgr-series",
    defaultRu: 25,
    defaultDepth: 27,
    models: bgr.map(toModel),
  },
  "bgr-sa": {
    label: "BGR-SA",
    width: 22,
    templatePartId: "ma-bgr-sa-series",
    defaultRu: 25,
    defaultDepth: 27,
    models: bgrSa.map(toModel),
  },
  erk: {
    label: "ERK",
    width: 22,
    templatePartId: "ma-erk-series",
    defaultRu: 44,
    defaultDepth: 20,
    models: erk.map(toModel),
  },
  wrk: {
    label: "WRK",
    width: 24.25,
    templatePartId: "ma-wrk-series",
    defaultRu: 44,
    defaultDepth: 27.625,
    models: wrk.map(toModel),
  },
  sr: {
    label: "SR",
    width: 23.56,
    templatePartId: "ma-sr-series",
    defaultRu: 40,
    defaultDepth: 28.34,
    models: sr.map(toModel),
  },
  ewr: {
    label: "EWR",
    width: 23.4,
    templatePartId: "ma-ewr-series",
    defaultRu: 12,
    defaultDepth: 17.3,
    models: ewr.map(toModel),
  },
  dwr: {
    label: "DWR",
    width: 23.4,
    templatePartId: "ma-dwr-series",
    defaultRu: 18,
    defaultDepth: 17.3,
    models: dwr.map(toModel),
  },
};

/**
 * Names the columns of a row. As a hoisted function it can be used by the table above it.
 */
function toModel([model, ru, height, depth]: Row): RackModel {
  return { model, ru, height, depth };
}
