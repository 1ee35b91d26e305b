import { IconButton, pressWithoutFocus } from "../controls/buttons";
import { FrameAllIcon } from "../markup/toolIcons";
import styles from "./FrameButton.module.css";

/** Floats in the upper right corner of a drawing surface and shows its content whole. */
export function FrameButton({
  title,
  onClick,
  id,
}: {
  title: string;
  onClick: () => void;
  /** Only in the first pane: ids must not repeat in the page. */
  id?: string;
}) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the button inside is the control
    <div
      className={styles.frame}
      onMouseDown={pressWithoutFocus}
      // The tool in hand would draw under the button.
      onPointerDown={(event) => event.stopPropagation()}
      onDoubleClick={(event) => event.stopPropagation()}
    >
      <IconButton
        icon={FrameAllIcon}
        title={title}
        id={id}
        surface="panel"
        tooltipSide="bottom-end"
        onClick={onClick}
      />
    </div>
  );
}
