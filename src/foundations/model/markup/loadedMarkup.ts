import { isViewKind } from "../canvas/viewKinds";
import { list, namedValues, or, record, uvPoint } from "../files/storedRecords";
import {
  color,
  flag,
  id,
  number,
  numberBetween,
  oneOf,
  picture,
  type Reader,
  scale,
  share,
  size,
  text,
} from "../files/storedValues";
import type {
  Annotation,
  AnnotationCap,
  AnnotationModulePiece,
  AnnotationType,
  LineEndStyle,
  MeasureSpec,
  SheetAnnotation,
} from "../scene";
import { isTextSizeName } from "../text/legacyTextSizes";
import { markupTypes } from "./markupTypes";

/** Markup of all drawings as a project file holds it. */

/** Old files hold names, which are converted once the scale of each drawing is known. */
export const textSize: Reader<number> = (value) =>
  isTextSizeName(value) ? (value as unknown as number) : numberBetween(0.01, 10_000)(value);

const lineEnd = oneOf<LineEndStyle>("arrow", "openArrow", "tick", "dot", "none");
const cap = oneOf<AnnotationCap>("plain", "arrow", "filledDot", "openDot");

const measureSpec = record<MeasureSpec>({
  needed: { kind: oneOf("length", "area") },
  optional: {
    offset: number,
    startEnd: lineEnd,
    endEnd: lineEnd,
    labelAlong: number,
    labelOff: number,
    labelShift: uvPoint,
    labelText: text,
  },
});

/** Without a kind that can be drawn, there is no markup. */
const annotationType = oneOf(...(Object.keys(markupTypes) as AnnotationType[]));

const styleFields = {
  stroke: color,
  strokeStyle: oneOf("solid", "dashed", "thinDashed", "centerline", "none"),
  strokeWidth: numberBetween(0, 1000),
  strokeOpacity: share,
  fill: color,
  fillNone: flag,
  fillOpacity: share,
  text,
  textColor: color,
  textOpacity: share,
  textBold: flag,
  textItalic: flag,
  textUnderline: flag,
  textStrike: flag,
  textAlign: oneOf("left", "center", "right"),
  textVAlign: oneOf("top", "center", "bottom"),
  textAutoSize: flag,
  tagChars: text,
  tagStyle: oneOf("circle", "square", "hex"),
  tagKeyNotes: namedValues(text),
  lockAspect: flag,
  points: list(uvPoint),
  cornerRadius: size,
  leaderEnd: uvPoint,
  leaderAttach: uvPoint,
  leaderElbow: uvPoint,
  startCap: cap,
  endCap: cap,
  leaderCap: cap,
  capScale: scale,
  leaderScale: scale,
  imageDataUrl: picture,
  imageFileName: text,
  imageAspect: scale,
  measure: measureSpec,
} as const;

/** Markup that is a component of a physical view. */
export const annotation = record<Annotation>({
  needed: { annotationType },
  optional: {
    ...styleFields,
    createdInView: (value) => (isViewKind(value) ? value : undefined),
  },
});

const atOrigin = or(number, () => 0);
/** A side may run backwards: drawing puts it right. */
const side = or(number, () => 1);

/** Markup of sheet pages, schematic pages and wall plates. */
export const flatAnnotations: Reader<SheetAnnotation[]> = or(
  list(
    record<SheetAnnotation>({
      needed: { id, annotationType, x: atOrigin, y: atOrigin, w: side, h: side },
      optional: { ...styleFields, textSize, groupId: id },
    }),
  ),
  () => [],
);

export const modulePieces = list(
  record<AnnotationModulePiece>({
    needed: { id, u: atOrigin, v: atOrigin, w: side, h: side, annotation },
    optional: { textSize, rotationDeg: number },
  }),
);
