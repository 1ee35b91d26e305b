import {
  type KeyboardEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import {
  alphaToPercent,
  type ColorAlpha,
  colorToHex,
  fallbackColor,
  type Hsv,
  hexToRgb,
  hsvToRgb,
  parseColorText,
  percentToAlpha,
  rgbToHex,
  rgbToHsv,
  sameColorAlpha,
} from "../../model/editing/colors";
import { clamp } from "../../model/geometry/clamp";
import { useKeys } from "../canvas/useKeys";
import { createFrameThrottle } from "../controls/frameThrottle";
import { PickerArea } from "../controls/PickerArea";
import { renderInPageBody } from "../controls/pageBody";
import { keepFocusInside } from "../dialogs/dialogKeys";
import styles from "./ColorPopover.module.css";
import { PercentSlider } from "./PercentSlider";
import { isOnMenuBar } from "./useClosingField";

const POPOVER = { width: 196, height: 248, gap: 6, margin: 8 };

/** The colour as a code; an opaque one leaves its opacity out. */
export function colorCode({ color, alpha }: ColorAlpha, opaque: boolean): string {
  return colorToHex(color, opaque ? 1 : alpha);
}

function hsvOf(color: string): Hsv {
  const rgb = hexToRgb(color) ?? hexToRgb(fallbackColor);
  return rgb ? rgbToHsv(rgb) : { h: 0, s: 0, v: 0 };
}

interface PickerDrag {
  hsv: Hsv;
  alpha: number;
  /** What the drag changes */
  part: ColorPart;
}

export type ColorPart = keyof ColorAlpha;

/**
 * The picker itself: a code, a square of saturation and brightness, a hue strip and an opacity.
 * A drag shows its colour on every frame and reports it once, at its end.
 */
export function ColorPopover({
  label,
  swatch,
  current,
  shown,
  opaque,
  placeholder,
  onPreview,
  onReport,
  onClose,
}: {
  label: string;
  swatch: RefObject<HTMLButtonElement | null>;
  current: ColorAlpha;
  shown: ColorAlpha;
  opaque: boolean;
  placeholder: boolean;
  onPreview: (value: ColorAlpha | null) => void;
  /** With a part, the other one was not touched. */
  onReport: (value: ColorAlpha, part?: ColorPart) => void;
  onClose: () => void;
}) {
  const popover = useRef<HTMLDivElement>(null);
  /** Kept beside the colour: greys have no hue, and the marker must not jump when one is passed. */
  const [hsv, setHsv] = useState(() => hsvOf(current.color));
  const currentHex = colorCode(current, opaque);
  const [hexText, setHexText] = useState(currentHex);
  const [slidPercent, setSlidPercent] = useState<number | null>(null);
  useSwatchPopover({ popover, swatch, onClose, closeByKey });

  function closeByKey(event: Pick<Event, "preventDefault" | "stopPropagation">): void {
    event.preventDefault();
    event.stopPropagation();
    onClose();
    swatch.current?.focus();
  }

  function show(value: ColorAlpha, nextHsv: Hsv): void {
    onPreview(value);
    setHsv(nextHsv);
    setHexText(colorCode(value, opaque));
  }

  function pick({ hsv: next, alpha }: PickerDrag): ColorAlpha {
    const value = { color: rgbToHex(hsvToRgb(next)), alpha: opaque ? 1 : alpha };
    show(value, next);
    return value;
  }

  // An undo or another field may change the colour while the picker is open.
  const [followedHex, setFollowedHex] = useState(currentHex);
  if (followedHex !== currentHex) {
    setFollowedHex(currentHex);
    if (hexText !== currentHex) {
      setHsv(hsvOf(current.color));
      setHexText(currentHex);
    }
  }

  const handlers = useRef({ pick, onReport });
  handlers.current = { pick, onReport };
  const [drag] = useState(() =>
    createFrameThrottle<PickerDrag>({
      schedule: (run) => requestAnimationFrame(run),
      cancelFrame: cancelAnimationFrame,
      onPreview: (value) => handlers.current.pick(value),
      onCommit: (value) => handlers.current.onReport(handlers.current.pick(value), value.part),
    }),
  );
  useEffect(() => drag.cancel, [drag]);

  function moveColor(next: Hsv): void {
    // Who picks a colour wants to see it.
    drag.move({ hsv: next, alpha: shown.alpha || 1, part: "color" });
  }

  const percent = slidPercent ?? alphaToPercent(shown.alpha);
  const pureHue = rgbToHex(hsvToRgb({ h: hsv.h, s: 1, v: 1 }));
  return renderInPageBody(
    <div
      ref={popover}
      role="dialog"
      aria-label={opaque ? label : `${label} and opacity`}
      data-color-popover=""
      data-ground="raised"
      className={styles.popover}
      onKeyDown={(event) => {
        // The drawing below must not take them for its own: Backspace would delete what is selected.
        event.stopPropagation();
        keepFocusInside(event);
        if (event.key === "Escape") closeByKey(event);
      }}
    >
      <div className={styles.codeRow}>
        <span className={styles.chip}>
          <span style={{ background: colorCode(shown, opaque) }} />
        </span>
        <HexField
          text={hexText}
          current={current}
          opaque={opaque}
          placeholder={placeholder}
          onText={setHexText}
          onPreview={onPreview}
          onShow={(value) => show(value, hsvOf(value.color))}
          onReport={onReport}
        />
      </div>
      <PickerArea
        label="Saturation and brightness"
        valueText={`Saturation ${alphaToPercent(hsv.s)}%, brightness ${alphaToPercent(hsv.v)}%`}
        value={alphaToPercent(hsv.s)}
        className={styles.square}
        background={pureHue}
        marker={{ x: hsv.s, y: 1 - hsv.v }}
        onMove={({ x, y }) => moveColor({ h: hsv.h, s: x, v: 1 - y })}
        onRelease={drag.release}
      />
      <PickerArea
        label="Hue"
        valueText={`${Math.round(hsv.h)}°`}
        value={Math.round((hsv.h / 360) * 100)}
        className={styles.strip}
        marker={{ x: hsv.h / 360, y: 0.5 }}
        onMove={({ x }) => moveColor({ ...hsv, h: x * 360 })}
        onRelease={drag.release}
      />
      {!opaque && (
        <div className={styles.opacity}>
          Opacity
          <PercentSlider
            percent={percent}
            aria-label={`${label} opacity`}
            onPointerDown={(event) => {
              event.currentTarget.setPointerCapture(event.pointerId);
              setSlidPercent(alphaToPercent(shown.alpha));
            }}
            onChange={(event) => {
              const chosen = Number(event.target.value);
              const next = { hsv, alpha: percentToAlpha(chosen), part: "alpha" } as const;
              if (slidPercent === null) {
                onReport(pick(next), next.part);
                return;
              }
              setSlidPercent(chosen);
              drag.move(next);
            }}
            onLostPointerCapture={() => {
              setSlidPercent(null);
              drag.release();
            }}
          />
        </div>
      )}
    </div>,
  );
}

/** Places the picker by its swatch, and closes it on a press elsewhere and on Escape. */
function useSwatchPopover({
  popover,
  swatch,
  onClose,
  closeByKey,
}: {
  popover: RefObject<HTMLDivElement | null>;
  swatch: RefObject<HTMLButtonElement | null>;
  onClose: () => void;
  closeByKey: (event: Event) => void;
}): void {
  const close = useRef(onClose);
  close.current = onClose;
  // Also while the focus is elsewhere, as on the swatch. Its own fields have a use for Escape.
  useKeys("menu", true, (event) => {
    const isElsewhere = !popover.current?.contains(event.target as Node);
    if (event.key === "Escape" && isElsewhere) closeByKey(event);
    return event.key === "Escape" && isElsewhere;
  });

  useLayoutEffect(() => {
    const place = () => {
      if (popover.current && swatch.current) placeBySwatch(popover.current, swatch.current);
    };
    const closeByPress = (event: Event) => {
      const target = event.target as Node;
      if (popover.current?.contains(target) || swatch.current?.contains(target)) return;
      if (isOnMenuBar(target)) return;
      // A colour code that was typed counts when its field is left, and before the press can select
      // another item.
      const focused = document.activeElement;
      if (focused instanceof HTMLElement && popover.current?.contains(focused)) focused.blur();
      close.current();
    };
    place();
    document.addEventListener("pointerdown", closeByPress, true);
    window.addEventListener("resize", place);
    window.addEventListener("scroll", place, true);
    return () => {
      document.removeEventListener("pointerdown", closeByPress, true);
      window.removeEventListener("resize", place);
      window.removeEventListener("scroll", place, true);
    };
  }, [popover, swatch]);
}

function placeBySwatch(popover: HTMLElement, swatch: HTMLElement): void {
  const { width, height, gap, margin } = POPOVER;
  const at = swatch.getBoundingClientRect();
  const below = at.bottom + gap;
  const top = below + height > window.innerHeight ? Math.max(margin, at.top - height - gap) : below;
  const left = clamp(at.left, margin, window.innerWidth - width - margin);
  popover.style.left = `${left}px`;
  popover.style.top = `${top}px`;
}

/** The colour as a code. A whole code shows at once; it is reported on Enter or on leaving. */
function HexField({
  text,
  current,
  opaque,
  placeholder,
  onText,
  onPreview,
  onShow,
  onReport,
}: {
  text: string;
  current: ColorAlpha;
  opaque: boolean;
  placeholder: boolean;
  onText: (text: string) => void;
  onPreview: (value: ColorAlpha | null) => void;
  onShow: (value: ColorAlpha) => void;
  onReport: (value: ColorAlpha) => void;
}) {
  /** Whether something was typed that is not reported yet: passing through changes nothing. */
  const typed = useRef(false);

  function restore(): void {
    typed.current = false;
    onShow(current);
    onPreview(null);
  }

  function commit(code: string): void {
    typed.current = false;
    const value = parseColorText(code, { opaque });
    if (!value) {
      restore();
      return;
    }
    onShow(value);
    onReport(value);
  }

  function edit(next: string, inputType: string | undefined): void {
    typed.current = true;
    onText(next);
    const isWhole = inputType === "insertFromPaste" || inputType === "insertFromDrop";
    const isCode = /^\s*#?([0-9a-f]{6}|[0-9a-f]{8})\s*$/i.test(next);
    const value = isWhole || isCode ? parseColorText(next, { opaque }) : null;
    onPreview(value);
    if (!value || !isWhole) return;
    typed.current = false;
    onShow(value);
    if (placeholder || !sameColorAlpha(value, current, opaque)) onReport(value);
  }

  function handleKey(event: KeyboardEvent<HTMLInputElement>): void {
    if (event.key === "Enter") {
      event.preventDefault();
      commit(event.currentTarget.value);
    }
    if (event.key === "Escape") {
      event.preventDefault();
      restore();
      event.currentTarget.blur();
    }
  }

  return (
    <input
      type="text"
      aria-label="Hex color"
      title={`Hex color. Select it to copy, or paste ${opaque ? "#RGB or #RRGGBB" : "#RGB, #RGBA, #RRGGBB, or #RRGGBBAA"}.`}
      maxLength={64}
      spellCheck={false}
      autoComplete="off"
      autoCapitalize="off"
      autoCorrect="off"
      // biome-ignore lint/a11y/noAutofocus: a code can be typed or pasted as soon as the picker is open
      autoFocus
      className={styles.hex}
      value={text}
      onFocus={(event) => event.target.select()}
      onChange={(event) => edit(event.target.value, (event.nativeEvent as InputEvent).inputType)}
      onBlur={(event) => typed.current && commit(event.target.value)}
      onKeyDown={handleKey}
    />
  );
}
