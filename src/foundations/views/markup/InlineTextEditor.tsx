import {
  type CSSProperties,
  type KeyboardEvent,
  type RefObject,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import type { ViewTransform } from "../../model/canvas/camera";
import { textEditKeyAction } from "../../model/markup/annotationTools";
import type { MarkupItem } from "../../model/markup/markupGestures";
import type { MarkupSurface } from "../../model/markup/markupSurfaces";
import {
  annotationTypography,
  measureTextPx,
  notePlaceholder,
  shareAtLeft,
  type Typography,
  textBoxTopPadding,
  textOverflow,
  widthForWords,
} from "../../model/markup/noteText";
import { textLineHeight, wrapText } from "../../model/text/drawingFont";
import { countAsFirstPress } from "../../services/doubleClicks";
import { endTextInPlace, isTextJustPlaced, takeBackPlacedText } from "../../services/typingRun";
import { isOnMenuBar, useClosingField } from "../fields/useClosingField";
import styles from "./InlineTextEditor.module.css";

interface EditorPlace {
  /** Screen pixels inside the surface. */
  x: number;
  y: number;
  width: number;
  height: number;
  rotateDeg?: number;
  /** One line that makes room for itself while it is typed. */
  growRight?: boolean;
  /** The look of the drawn text, which the editor covers exactly. */
  typography?: Typography & { fontFamily?: string };
}

/**
 * Edits a text where it stands in the drawing. A press elsewhere keeps it, Escape does not. A text
 * that was placed for this typing goes again with Escape, or when nobody wrote a word that it needs.
 */
export function InlineTextEditor({
  text,
  onCommit,
  onClose,
  placeholder,
  singleLine = false,
  staysUnwritten = false,
  ...place
}: EditorPlace & {
  text: string;
  /** Stores the text; typing may go on. */
  onCommit: (text: string) => void;
  onClose: () => void;
  placeholder?: string;
  singleLine?: boolean;
  /** It says something without a word of its own. */
  staysUnwritten?: boolean;
}) {
  const area = useRef<HTMLTextAreaElement>(null);
  const [draft, setDraft] = useState(text);
  const isTouched = useRef(false);
  const isFinished = useRef(false);

  /** "keepWritten" keeps a text that was placed for this typing only when it got a word. */
  function finish(end: "keep" | "keepWritten" | "drop"): void {
    if (isFinished.current) return;
    isFinished.current = true;
    const isWritten = staysUnwritten || (isTouched.current && draft.trim() !== "");
    const isUnwanted = end === "drop" || (end === "keepWritten" && !isWritten);
    onClose();
    if (isUnwanted && isTextJustPlaced()) takeBackPlacedText(store);
    else endTextInPlace(() => end !== "drop" && store());
  }

  function store(): void {
    if (draft !== text) onCommit(draft);
  }

  function takeKey(event: KeyboardEvent<HTMLTextAreaElement>): void {
    event.stopPropagation();
    if (event.nativeEvent.isComposing) return;
    const action = textEditKeyAction(event.key, singleLine);
    if (!action) return;
    event.preventDefault();
    finish(action === "commit" ? "keepWritten" : "drop");
  }

  const closing = useClosingField(area, {
    onLeave: () => finish("keep"),
    onSave: () => draft !== text && endTextInPlace(store),
  });
  useFocusKept(area);
  usePressOutside(area, (isForDrawing) => finish(isForDrawing ? "keepWritten" : "keep"));

  return (
    <textarea
      ref={area}
      className={place.typography ? styles.onDrawing : styles.plain}
      style={editorStyle(place, draft || placeholder || "")}
      aria-label="Edit text"
      placeholder={placeholder}
      spellCheck={false}
      value={draft}
      onChange={(event) => {
        isTouched.current = true;
        setDraft(event.target.value);
      }}
      onKeyDown={takeKey}
      {...closing}
      onPointerDown={stop}
      onDoubleClick={stop}
    />
  );
}

/** The editor over the text of a text box or callout. */
export function AnnotationTextEditor({
  item,
  surface: { yDown, textScale },
  transform,
  ...ends
}: {
  item: MarkupItem;
  surface: MarkupSurface;
  transform: ViewTransform;
  onCommit: (text: string) => void;
  onClose: () => void;
}) {
  const { x, y, w, h, text = "", annotationType, rotationDeg = 0 } = item;
  const { scale } = transform;
  const corner = transform.toScreen({ u: x, v: yDown ? y : y + h });
  return (
    <InlineTextEditor
      {...ends}
      {...corner}
      text={text}
      width={w * scale}
      height={h * scale}
      rotateDeg={yDown ? rotationDeg : -rotationDeg}
      placeholder={notePlaceholder(annotationType)}
      // A callout has its arrow, and reads "NOTE".
      staysUnwritten={annotationType === "callout"}
      typography={annotationTypography(item, textScale, scale)}
    />
  );
}

function stop(event: SyntheticEvent): void {
  event.stopPropagation();
}

/** The press that has opened the editor would still give the focus to what lies under it. */
function useFocusKept(area: RefObject<HTMLTextAreaElement | null>): void {
  useLayoutEffect(() => {
    const keepFocus = (event: MouseEvent) => {
      if (event.target !== area.current) event.preventDefault();
    };
    window.addEventListener("mousedown", keepFocus, true);
    return () => window.removeEventListener("mousedown", keepFocus, true);
  }, [area]);
}

/**
 * Tells of presses on the drawing or its tools, and of all others: in a side panel the user may give
 * a text its size before the first word.
 */
function usePressOutside(
  area: RefObject<HTMLTextAreaElement | null>,
  onPress: (isForDrawing: boolean) => void,
): void {
  const finish = useEffectEvent(onPress);
  useEffect(() => {
    const takePress = (event: PointerEvent) => {
      const target = event.target as Element | null;
      if (area.current?.contains(target) || isOnMenuBar(target)) return;
      // A press on the drawing only ends the editing; a press on a button does its work too.
      const isOnButton = Boolean(target?.closest?.("button"));
      const isOnDrawing = !isOnButton && Boolean(target?.closest?.('svg, [role="application"]'));
      if (isOnDrawing) {
        event.stopPropagation();
        countAsFirstPress(event);
      }
      finish(isOnDrawing || Boolean(target?.closest?.('[role="toolbar"]')));
    };
    document.addEventListener("pointerdown", takePress, true);
    return () => document.removeEventListener("pointerdown", takePress, true);
  }, [area]);
}

// ── Standing exactly on the drawn text ──────────────────────────────────────

function editorStyle(place: EditorPlace, shownText: string): CSSProperties {
  const { x, y, width, height, typography, growRight, rotateDeg } = place;
  if (!typography) return { left: x, top: y, width, height };

  const { fontPx, padX, align, fontWeight, italic } = typography;
  const pitch = textLineHeight * fontPx;
  const weight = { weight: fontWeight, italic };
  const room = Math.max(fontPx, width - 2 * padX);
  // The editor grows with its text, as the frame of a note does.
  const lineWidth = growRight
    ? Math.max(room, measureTextPx(shownText, typography) + fontPx)
    : widthForWords(shownText, room, { height: fontPx, weight });
  const lineCount = growRight ? 1 : wrapText(shownText, lineWidth, { size: fontPx, weight }).length;
  const wider = lineWidth - room;
  const before = growRight ? 0 : wider * shareAtLeft[align];
  const { above, below } = textOverflow(lineCount * pitch, height, typography);
  const fullHeight = Math.max(pitch, above + height + below);
  const decoration = [typography.underline && "underline", typography.strike && "line-through"];
  return {
    left: x - before,
    top: y - above,
    width: Math.max(2 * fontPx, width + wider),
    height: fullHeight,
    padding: `${textBoxTopPadding(lineCount, above + height + below, typography)}px ${padX}px 0`,
    color: typography.color,
    fontFamily: typography.fontFamily,
    fontSize: fontPx,
    fontWeight,
    fontStyle: italic ? "italic" : undefined,
    lineHeight: `${pitch}px`,
    textAlign: align,
    textDecoration: decoration.filter(Boolean).join(" ") || undefined,
    whiteSpace: growRight ? "pre" : undefined,
    transform: rotateDeg ? `rotate(${rotateDeg}deg)` : undefined,
    transformOrigin: `${growRight ? padX : before + width / 2}px ${above + height / 2}px`,
  };
}
