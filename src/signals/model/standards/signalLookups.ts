import type {
  Direction,
  Id,
  PortTemplate,
  SchematicStandards,
  SignalClass,
  SignalFormat,
  SignalLineStyle,
} from "../../../foundations/model/scene";
import { blankFormatId, completeStandards, unknownSignalColor } from "./defaultStandards";

/**
 * What the signal standards say of a class or a format. Without standards of their own, all
 * look-ups read those of the open project. An id that the standards lack has a fixed reading, so
 * that a damaged or foreign drawing still shows.
 */

/** Ports and wires both carry these two ids. */
export interface SignalItem {
  signal: Id;
  format: Id;
}

/** How wires of a signal are drawn, and the letters that start their numbers. */
export interface LineStyle {
  color: string;
  lineStyle: SignalLineStyle;
  lineWeight: number;
  labelPrefix?: string;
}

export function signalClassById(id: Id, standards: SchematicStandards): SignalClass | undefined {
  return completeStandards(standards).signalClasses.find((signalClass) => signalClass.id === id);
}

function signalClassOf(id: Id, standards: SchematicStandards): SignalClass {
  return (
    signalClassById(id, standards) ?? {
      id,
      name: id,
      color: unknownSignalColor,
      lineStyle: "solid",
      lineWeight: 1,
    }
  );
}

export function signalClassColor(id: Id, standards: SchematicStandards): string {
  return signalClassOf(id, standards).color;
}

export function signalClassName(id: Id, standards: SchematicStandards): string {
  return signalClassOf(id, standards).name;
}

export function formatById(id: Id, standards: SchematicStandards): SignalFormat | undefined {
  return completeStandards(standards).formats.find((format) => format.id === id);
}

export function formatLabel(id: Id, standards: SchematicStandards): string {
  if (id === blankFormatId) return "Blank";
  return formatById(id, standards)?.label ?? id.toUpperCase();
}

export function signalOfFormat(
  id: Id,
  standards: SchematicStandards,
  fallback: Id = "control",
): Id {
  return formatById(id, standards)?.signalId ?? fallback;
}

export function formatsOfSignal(signalId: Id, standards: SchematicStandards): SignalFormat[] {
  return completeStandards(standards).formats.filter((format) => format.signalId === signalId);
}

/** "Video · HDMI", or the class alone when its format is called the same. */
export function signalFormatLabel(item: SignalItem, standards: SchematicStandards): string {
  const className = signalClassName(item.signal, standards);
  const format = formatLabel(item.format, standards);
  return className === format ? className : `${className} · ${format}`;
}

/** Whether a wire may join jacks of these formats. An entry on either side is enough. */
export function formatsCompatible(a: Id, b: Id, standards: SchematicStandards): boolean {
  if (a === blankFormatId || b === blankFormatId) return false;
  if (a === b) return true;
  const current = completeStandards(standards);
  const meets = (one: Id, other: Id) =>
    formatById(one, current)?.compatibleWith?.includes(other) ?? false;
  return meets(a, b) || meets(b, a);
}

/** The look of a port or wire: its format's own style, else that of the format's class. */
export function lineStyleOf(item: SignalItem, standards: SchematicStandards): LineStyle {
  const current = completeStandards(standards);
  const format = formatById(item.format, current);
  // The item's own class may be older than a move of its format to another class.
  const signalClass = signalClassOf(format?.signalId ?? item.signal, current);
  const labelPrefix = format?.labelPrefix?.trim() || signalClass.labelPrefix;
  return {
    color: format?.color ?? signalClass.color,
    lineStyle: format?.lineStyle ?? signalClass.lineStyle,
    lineWeight: format?.lineWeight ?? signalClass.lineWeight,
    ...(labelPrefix ? { labelPrefix } : {}),
  };
}

export function lineColor(item: SignalItem, standards: SchematicStandards): string {
  return lineStyleOf(item, standards).color;
}

/** How light a name may be, at most, to be read on this ground. */
const nameLightness = { paper: 0.52, metal: 0.42 };

/** The shade of a signal's colour for names: thin letters need more contrast than lines and dots. */
export function nameColor(color: string, ground: keyof typeof nameLightness = "paper"): string {
  return `oklch(from ${color} min(l, ${nameLightness[ground]}) c h)`;
}

/** Lengths of dashes and gaps along a stroke; nothing for a solid line. */
export function signalDashArray(
  lineStyle: SignalLineStyle,
  strokeWidth: number,
): number[] | undefined {
  // The dashes of a hairline would run together if they shrank with it.
  const width = Math.max(0.75, strokeWidth);
  return dashesByStyle[lineStyle]?.map((length) => length * width);
}

/** In stroke widths. A dot is a very short dash with round ends. */
const dashesByStyle: Partial<Record<SignalLineStyle, number[]>> = {
  dashed: [4, 2.5],
  dotted: [0.1, 2],
  dashDot: [5, 2, 0.1, 2],
};

function portTemplatesOf(standards: SchematicStandards): PortTemplate[] {
  return completeStandards(standards).portTemplates;
}

export function portTemplateOfFormat(
  formatId: Id,
  standards: SchematicStandards,
): PortTemplate | undefined {
  return portTemplatesOf(standards).find((template) => template.formatId === formatId);
}

export function templatePortName(template: PortTemplate, direction: Direction): string {
  return template.names[direction] ?? template.names.in;
}
