/*
 * Holds the measured tables of people, wall equipment, touch panels and blank rack panels, and
 * turns them into parts. Tables written as short tuples go through one mapper, which adds the kind
 * and drawing layer that a whole block shares. Blank panels are computed from the rack's opening
 * instead. The results are joined with the other built-in parts elsewhere, where an id that is
 * also a product's id takes the product's size if it has one.
 */
import type { ComponentKind, Id } from "../../../foundations/model/scene";
import type { ElevationPart } from "./elevationParts";
import { rackOpeningInches, rackUnitInches } from "./rackCatalogue";

/** Sizes are width along the wall, depth out of it, height; in inches. */
type Row = [id: Id, make: string, model: string, w: number, d: number, h: number, label?: string];

/** All gang boxes and outlets have the same depth. */
const gangBoxDepth = 2.5;

/**
 * An empty make means that the part has none. The last entry is the label that a placed component
 * takes.
 */
export const personParts: readonly ElevationPart[] = rows("person", "REFERENCE", [
  ["person-male", "", "6 ft", 22.41, 4, 72, "6 ft REF"],
  ["person-female", "", "5 ft 7 in", 17.23, 4, 67, "5 ft 7 in REF"],
]);

/**
 * Ids must differ from those of all other built-in parts, because the id map keeps one part per
 * id. Where an id is the slug of make and model, as chief-as3ld is, a component without a known
 * part id can still be matched to it. Row order matters too: search lists equally close matches in
 * this order.
 */
export const wallParts: readonly ElevationPart[] = [
  ...rows("display", "DISPLAY", [
    ["generic-50", "Generic", '50" Display', 44, 2.5, 25],
    ["generic-60", "Generic", '60" Display', 53, 2.5, 30],
    ["generic-65", "Generic", '65" Display', 57.5, 2.5, 32.5],
    ["generic-75", "Generic", '75" Display', 66, 2.5, 38],
    ["generic-86", "Generic", '86" Display', 76, 3, 43],
    ["generic-98", "Generic", '98" Display', 86.5, 3.5, 49],
    ["generic-108", "Generic", '108" Display', 95, 4, 54],
    ["generic-135", "Generic", '135" Display', 118, 4, 66.5],
    ["sharp-pn-m982", "Sharp", "PN-M982", 86.5, 3.5, 49.2],
    ["samsung-qm85r", "Samsung", "QM85R", 74.8, 2.2, 42.7],
    ["lg-qm75r", "LG", "75UH5F-H", 66.2, 1.6, 37.8],
  ]),
  ...rows("mount", "MOUNT", [
    ["chief-xtm1u", "Chief", "XTM1U", 42.75, 2.5, 24.5],
    ["chief-ltm1u", "Chief", "LTM1U", 34.75, 2, 17],
    ["chief-mtm1u", "Chief", "MTM1U", 25.75, 2, 17.25],
    ["chief-as3ld", "Chief", "AS3LD", 42.03, 1.96, 19.75],
    ["chief-lsm1u", "Chief", "LSM1U", 34, 2, 18],
  ]),
  ...rows("backbox", "BACKBOX", [
    ["chief-pac525", "Chief", "PAC525", 14.25, 3.9, 9],
    ["chief-pac526", "Chief", "PAC526", 14.25, 3.9, 14.25],
    ["fsr-pwb-100", "FSR", "PWB-100", 11, 3.57, 5.25],
    ["fsr-pwb-200", "FSR", "PWB-200", 7.5, 4, 7.5],
    ["fsr-pwb-250", "FSR", "PWB-250", 14.25, 4, 7],
  ]),
  ...rows("gang", "BOXES", [
    ["box-1gang", "", "1-Gang Box", 2.25, gangBoxDepth, 4],
    ["box-2gang", "", "2-Gang Box", 4, gangBoxDepth, 4],
    ["box-3gang", "", "3-Gang Box", 5.8, gangBoxDepth, 4],
    ["box-4gang", "", "4-Gang Box", 7.6, gangBoxDepth, 4],
    ["box-4square", "", "4-Square (Mud Ring)", 4, gangBoxDepth, 4],
  ]),
  ...rows("outlet", "POWER", [
    ["outlet-1gang", "", "Outlet (1-Gang)", 2.25, gangBoxDepth, 4, "Outlet"],
    ["outlet-2gang", "", "Outlet (2-Gang)", 4, gangBoxDepth, 4, "Quad Outlet"],
  ]),
];

/**
 * The touch screen folder picks these by their exact make, "Q-SYS" or "Aurora Multimedia", and
 * keeps their order. A row with another make is not picked up that way.
 */
export const touchPanelParts: readonly ElevationPart[] = rows("touchPanel", "TOUCHPANEL", [
  ["qsys-tsc-50-g3", "Q-SYS", "TSC-50-G3", 5.55, 1.49, 3.2],
  ["qsys-tsc-70-g3", "Q-SYS", "TSC-70-G3", 7.28, 1.54, 4.53],
  ["qsys-tsc-101-g3", "Q-SYS", "TSC-101-G3", 9.97, 1.54, 6.24],
  // The wall swallows half the depth of the following panels.
  ["qsys-tsc-47w-g2", "Q-SYS", "TSC-47w-G2", 5.2, 0.7, 3.1],
  ["qsys-tsc-55w-g2", "Q-SYS", "TSC-55w-G2", 5.85, 0.665, 3.44],
  ["qsys-tsc-80w-g2", "Q-SYS", "TSC-80w-G2", 8.8, 0.7, 5.8],
  ["qsys-tsc-116w-g2", "Q-SYS", "TSC-116w-G2", 12.3, 0.8, 7.9],
  ["aurora-rxt-4wm-g3", "Aurora Multimedia", "RXT-4WM-G3", 4.84, 0.75, 3.43],
  ["aurora-rxt-8wm-g3", "Aurora Multimedia", "RXT-8WM-G3", 8.125, 0.655, 5.63],
  ["aurora-rxt-10wm-g3", "Aurora Multimedia", "RXT-10WM-G3", 10.22, 0.655, 7],
]);

/** Panels without a device behind them; they also stand for devices that have no part. */
export const blankRackParts: readonly ElevationPart[] = [
  blankRackPart("blank-ru", "Full RU", 12),
  blankRackPart("blank-ru-half", "½ RU", 6),
  blankRackPart("blank-ru-third", "⅓ RU", 4),
  blankRackPart("blank-ru-quarter", "¼ RU", 3),
];

/**
 * The rail span counts twelfths of the rack opening: 12 fills it, 6 takes half, 4 a third and 3 a
 * quarter. Height is one rack unit, and the depth is set to the same measure. No make is given,
 * which keeps these panels out of the lookup by make and model.
 */
function blankRackPart(id: Id, model: string, railSpan: number): ElevationPart {
  const size = { w: (rackOpeningInches * railSpan) / 12, d: rackUnitInches, h: rackUnitInches };
  return { id, kind: "rackItem", model, size, defaultLayer: "RACK", ruCount: 1, railSpan };
}

function rows(kind: ComponentKind, defaultLayer: string, list: Row[]): ElevationPart[] {
  // Spreading an empty string or undefined adds no key, so make and defaultLabel are absent rather
  // than empty. For box-1gang both are left out; outlet-1gang gets the label "Outlet" but no make.
  return list.map(([id, make, model, w, d, h, defaultLabel]) => ({
    id,
    kind,
    ...(make && { make }),
    model,
    size: { w, d, h },
    defaultLayer,
    ...(defaultLabel && { defaultLabel }),
  }));
}
