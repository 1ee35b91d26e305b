/*
 * Puts people on the floor and turns a person component into an image primitive for the drawings.
 * The part id picks one of two SVG texts, and the box gives the height and the middle of the
 * picture. Style values are normalised first, then serve both as the cache key and as the text put
 * into the SVG. The finished data URLs are shared through a map that lives as long as the module.
 */
import man from "../../../assets/figures/man.svg?raw";
import woman from "../../../assets/figures/woman.svg?raw";
import type { ImagePrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import type { Box } from "../../../foundations/model/geometry/boxes";
import { clamp } from "../../../foundations/model/geometry/clamp";
import type { ColorHex, Id, SceneComponent } from "../../../foundations/model/scene";

/** A person stands on the floor, whatever its height. One placed on something else stays there. */
export function placePersonOnFloor(component: SceneComponent): void {
  if (component.kind !== "person" || component.placement.type !== "absolute") return;
  // The position is the centre, so a person 70 high gets z 35. This writes into the existing pos
  // object instead of replacing it.
  component.placement.pos.z = component.size.h / 2;
}

// ── Shape ────────────────────────────────────────────────────────────────────

type FigureSex = "male" | "female";

/** The drawings, with their width as a share of their height. */
const figures: Record<FigureSex, { svg: string; proportion: number }> = {
  male: { svg: man, proportion: 0.31122 },
  female: { svg: woman, proportion: 0.25722 },
};

export function figureSexOfPart(partId: Id | undefined): FigureSex | undefined {
  if (partId === "person-male") return "male";
  return partId === "person-female" ? "female" : undefined;
}

/** As high as the box, in the proportions of the drawing, in the middle of the box. */
export function figureRect({ x, y, w, h }: Box, sex: FigureSex = "male"): Box {
  // The width of the box only serves for centring. A male figure in a box 20 wide and 100 high is
  // 31.122 wide and reaches out 5.561 on either side.
  const width = h * figures[sex].proportion;
  return { x: x + (w - width) / 2, y, w: width, h };
}

export function figureImage(component: SceneComponent, box: Box): ImagePrimitive {
  // A person with another part id, or none, is drawn as the male figure.
  const sex = figureSexOfPart(component.partId) ?? "male";
  return {
    kind: "image",
    id: `person-${component.id}-sil`,
    layer: "REFERENCE",
    ...figureRect(box, sex),
    href: figureDataUrl(sex, component),
    componentId: component.id,
  };
}

// ── Colours ──────────────────────────────────────────────────────────────────

export type FigureType = NonNullable<SceneComponent["figureType"]>;

/**
 * Picked from the component's own fields, so that a component can be passed as its style.
 */
type FigureStyle = Pick<
  SceneComponent,
  "figureType" | "figureFill" | "figureFillOpacity" | "figureStroke" | "figureStrokeOpacity"
>;

export const figureTypeOptions: readonly { value: FigureType; label: string }[] = [
  { value: "filled", label: "Filled" },
  { value: "silhouette", label: "Silhouette" },
  { value: "outline", label: "Outline" },
];

export function normalizeFigureType(type: unknown): FigureType {
  return type === "silhouette" || type === "outline" ? type : "filled";
}

/** These very texts stand in the drawings, once each, on the group of the body and of the lines. */
const FILL = "#ffffff";
const STROKE = "#1a1a1a";

export function figureFillColor(color: unknown): ColorHex {
  return hexColor(color, FILL);
}

export function figureStrokeColor(color: unknown): ColorHex {
  return hexColor(color, STROKE);
}

/**
 * Short forms, colour names and hex with alpha get the fallback. Lower case lets "#FFCC00" and
 * "#ffcc00" share one cached picture.
 */
function hexColor(color: unknown, fallback: ColorHex): ColorHex {
  return typeof color === "string" && /^#[0-9a-f]{6}$/i.test(color)
    ? color.toLowerCase()
    : fallback;
}

export function clampOpacity(opacity: unknown): number {
  // What is missing or not a number counts as fully opaque, but 0 stays 0.
  if (typeof opacity !== "number" || Number.isNaN(opacity)) return 1;
  // Three decimals are kept: 1 / 3 becomes 0.333, so tiny differences don't each make a new
  // picture.
  return Math.round(clamp(opacity, 0, 1) * 1000) / 1000;
}

/** One picture for each choice of colours, however many people stand in the drawings. */
const dataUrls = new Map<string, string>();

export function figureDataUrl(sex: FigureSex, style: FigureStyle): string {
  const normal = {
    figureType: normalizeFigureType(style.figureType),
    figureFill: figureFillColor(style.figureFill),
    figureFillOpacity: clampOpacity(style.figureFillOpacity),
    figureStroke: figureStrokeColor(style.figureStroke),
    figureStrokeOpacity: clampOpacity(style.figureStrokeOpacity),
  };
  // The key holds every value that goes into the SVG. A new style field must be added to normal,
  // or differing pictures would share one URL.
  const key = [sex, ...Object.values(normal)].join("|");
  let url = dataUrls.get(key);
  if (!url) {
    const svg = recolorFigureSvg(figures[sex].svg, normal);
    // Escaping is needed because a bare "#" of a colour would begin the fragment of the URL.
    url = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
    dataUrls.set(key, url);
  }
  return url;
}

/**
 * Expects a normalised style, since its values go into the markup as they are. The quotes belong
 * to the searched text, which lets the opacity follow as an attribute of its own.
 */
function recolorFigureSvg(svg: string, style: Required<FigureStyle>): string {
  const colored = svg
    .replace(`"${FILL}"`, `"${style.figureFill}" fill-opacity="${style.figureFillOpacity}"`)
    .replace(
      `"${STROKE}"`,
      `"${style.figureStroke}" stroke-opacity="${style.figureStrokeOpacity}"`,
    );
  if (style.figureType === "silhouette") return withoutGroup(colored, "figure-line");
  return style.figureType === "outline" ? withoutGroup(colored, "figure-fill") : colored;
}

function withoutGroup(svg: string, name: string): string {
  // The lazy match runs across line breaks and ends at the first closing tag, so the group must
  // not contain another group. Without a match the SVG comes back unchanged.
  return svg.replace(new RegExp(`<g class="${name}"[^]*?</g>\\s*`), "");
}
