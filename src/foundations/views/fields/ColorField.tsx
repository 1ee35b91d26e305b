import { type DragEvent, useEffect, useLayoutEffect, useRef, useState } from "react";
import {
  type ColorAlpha,
  normalizeColorAlpha,
  parseColorText,
  sameColorAlpha,
} from "../../model/editing/colors";
import { colorDragType } from "../../model/editing/dragTypes";
import {
  acceptsColorDrop,
  beginColorDrag,
  droppedColorText,
  endColorDrag,
} from "../../services/colorDrag";
import styles from "./ColorField.module.css";
import { type ColorPart, ColorPopover, colorCode } from "./ColorPopover";
import { PropertyRow } from "./propertyRows";

/** A swatch that opens a colour picker, and that colours can be dragged from and dropped on. */
export function ColorField({
  label,
  color,
  alpha,
  disabled = false,
  bare = false,
  showOpacity = true,
  placeholder = false,
  onChange,
  onPart,
  id,
}: {
  label: string;
  color: string;
  alpha: number;
  disabled?: boolean;
  /** Without a row and a label of its own. */
  bare?: boolean;
  showOpacity?: boolean;
  /** Stands for several items that differ: every pick is reported, also the shown colour. */
  placeholder?: boolean;
  onChange: (color: string, alpha: number) => void;
  /** Takes a colour without its opacity, and an opacity without a colour, where only that was set. */
  onPart?: (part: Partial<ColorAlpha>) => void;
  id?: string;
}) {
  const swatch = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  /** A colour that is being picked but not reported yet. */
  const [preview, setPreview] = useState<ColorAlpha | null>(null);
  const opaque = !showOpacity;
  const current = normalizeColorAlpha(color, alpha);
  const shown = preview ?? current;
  const lastReported = useRef(current);

  const currentText = `${color} ${alpha}`;
  useLayoutEffect(() => {
    lastReported.current = current;
    setPreview(null);
  }, [currentText]);

  function report(value: ColorAlpha, part?: ColorPart): void {
    if (!placeholder && sameColorAlpha(lastReported.current, value, opaque)) return;
    lastReported.current = value;
    if (part && onPart) onPart({ [part]: value[part] });
    else onChange(value.color, opaque ? 1 : value.alpha);
  }

  function close(): void {
    setOpen(false);
    setPreview(null);
  }

  const drag = useSwatchDrag({ disabled, opaque, shown, close, report });
  const field = (
    <span {...drag.target} className={styles.drop} data-dropping={drag.isOver || undefined}>
      <button
        {...drag.source}
        ref={swatch}
        type="button"
        id={id}
        className={`${styles.swatch} ${showOpacity ? styles.checker : ""}`}
        aria-label={label}
        aria-haspopup="dialog"
        aria-expanded={open && !disabled}
        title={placeholder ? "Mixed" : colorCode(shown, opaque)}
        disabled={disabled}
        onClick={() => {
          if (drag.justEnded()) return;
          if (open) close();
          else setOpen(true);
        }}
      >
        {placeholder && !preview ? (
          <span className={styles.mixed} />
        ) : (
          <span style={{ background: colorCode(shown, opaque) }} />
        )}
      </button>
      {open && !disabled && (
        <ColorPopover
          label={label}
          swatch={swatch}
          current={current}
          shown={shown}
          opaque={opaque}
          placeholder={placeholder}
          onPreview={setPreview}
          onReport={report}
          onClose={close}
        />
      )}
    </span>
  );
  return bare ? field : <PropertyRow label={label}>{field}</PropertyRow>;
}

/** Copies a colour from one swatch to another, or takes a colour text from elsewhere. */
function useSwatchDrag({
  disabled,
  opaque,
  shown,
  close,
  report,
}: {
  disabled: boolean;
  opaque: boolean;
  shown: ColorAlpha;
  close: () => void;
  report: (value: ColorAlpha) => void;
}) {
  /** Enters less leaves: crossing the swatch inside the target counts one of each. */
  const [depth, setDepth] = useState(0);
  const justDragged = useRef(false);
  // The page hears no end of a drag whose swatch is gone by then.
  useEffect(
    () => () => {
      if (justDragged.current) endColorDrag();
    },
    [],
  );

  const accepts = (event: DragEvent) => !disabled && acceptsColorDrop(event.dataTransfer.types);
  const source = {
    draggable: !disabled,
    onDragStart(event: DragEvent) {
      const text = colorCode(shown, opaque);
      beginColorDrag(text);
      event.dataTransfer.effectAllowed = "copy";
      event.dataTransfer.setData(colorDragType, text);
      event.dataTransfer.setData("text/plain", text);
      justDragged.current = true;
      close();
    },
    onDragEnd() {
      endColorDrag();
      // The click that ends a drag comes first; it must not open the picker.
      setTimeout(() => {
        justDragged.current = false;
      }, 0);
    },
  };
  const target = {
    onDragEnter(event: DragEvent) {
      if (!accepts(event)) return;
      event.preventDefault();
      setDepth((count) => count + 1);
    },
    onDragOver(event: DragEvent) {
      if (!accepts(event)) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = "copy";
    },
    onDragLeave: () => setDepth((count) => Math.max(0, count - 1)),
    onDrop(event: DragEvent) {
      setDepth(0);
      if (!accepts(event)) return;
      event.preventDefault();
      const text = droppedColorText((type) => event.dataTransfer.getData(type));
      const value = parseColorText(text, { opaque });
      if (value) report(value);
    },
  };
  return { source, target, isOver: depth > 0, justEnded: () => justDragged.current };
}
