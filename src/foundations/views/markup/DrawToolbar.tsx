/*
 * Builds the row of tool buttons over a drawing from two constant tables, and shows the annotation
 * tools either in that row or as a list with names. DrawToolbar filters each table by the kind of
 * view, and a click hands the button's tool id to `onTool`. No choice is stored here: the caller
 * keeps it and passes it back as `tool`, which decides the lit button. Calibrating and snapping
 * have flags and callbacks of their own, because they are not tool ids.
 */
import {
  ArrowUpFromDot,
  Cable,
  MousePointer2,
  Ruler,
  RulerDimensionLine,
  Table2,
  Tag,
} from "lucide-react";
import {
  type AnnotationToolId,
  annotationTools,
  type CanvasToolId,
  drawingToolShortcutLabel,
  measureToolShortcutLabel,
} from "../../model/markup/annotationTools";
import { type ButtonIcon, IconButton, ToolbarDivider, type TooltipSide } from "../controls/buttons";
import { ToolRow } from "../controls/ToolRow";
import styles from "./DrawToolbar.module.css";
import { annotationToolIcons, ElevationMarkerIcon, MeasureAreaIcon, SnapIcon } from "./toolIcons";

type DrawToolbarKind = "plan" | "elevation" | "section" | "sheet" | "plate";

interface ToolButton {
  tool: CanvasToolId;
  title: string;
  icon: ButtonIcon;
  /** Names the button for the guide. */
  helpId: string;
  /**
   * Views that offer the tool. A button without it, such as "select", shows in each kind of view.
   */
  kinds?: readonly DrawToolbarKind[];
  /**
   * A function, so that the label is looked up at each render and not once when the module loads.
   */
  shortcut?: () => string | undefined;
  tooltipSide?: TooltipSide;
}

/**
 * Shared by the conduit, stub and measuring buttons and by the divider before the measuring group.
 * A "plate" is in none of the lists, so of the two tables it gets only the select button.
 */
const physicalViews: readonly DrawToolbarKind[] = ["plan", "elevation", "section"];

const placingTools: readonly ToolButton[] = [
  {
    tool: "select",
    title: "Select / move",
    icon: MousePointer2,
    helpId: "draw-tool-select",
    shortcut: () => drawingToolShortcutLabel("select"),
    tooltipSide: "bottom-start",
  },
  { tool: "sheetTag", title: "Tag", icon: Tag, helpId: "draw-tool-tag", kinds: ["sheet"] },
  {
    tool: "sheetTable",
    title: "Table",
    icon: Table2,
    helpId: "draw-tool-table",
    kinds: ["sheet"],
  },
  {
    tool: "conduit",
    title: "Add conduit",
    icon: Cable,
    helpId: "draw-tool-conduit",
    kinds: physicalViews,
  },
  {
    tool: "stub",
    title: "Add stub",
    icon: ArrowUpFromDot,
    helpId: "draw-tool-stub",
    kinds: physicalViews,
  },
  {
    tool: "wallTag",
    title: "Place elevation on plan (click two points along the wall)",
    icon: ElevationMarkerIcon,
    helpId: "draw-tool-wall-tag",
    kinds: ["plan"],
    tooltipSide: "bottom-start",
  },
];

/**
 * A table of its own, so that a divider can stand before it. The divider tests `physicalViews`, as
 * both entries do; an entry for another kind of view would show up there without a divider.
 */
const measuringTools: readonly ToolButton[] = [
  {
    tool: "measure",
    title: "Measure length (click points; double-click or Enter to finish)",
    icon: RulerDimensionLine,
    helpId: "draw-tool-measure",
    kinds: physicalViews,
    shortcut: () => measureToolShortcutLabel("measure"),
  },
  {
    tool: "measureArea",
    title: "Measure area and perimeter",
    icon: MeasureAreaIcon,
    helpId: "draw-tool-measure-area",
    kinds: physicalViews,
    shortcut: () => measureToolShortcutLabel("measureArea"),
  },
];

/** The tool row over a plan, elevation, section, sheet or wall plate. */
export function DrawToolbar({
  kind,
  helpIds = false,
  tool,
  onTool,
  calibrating = false,
  onCalibrate,
  snapEnabled,
  onSnap,
}: {
  kind: DrawToolbarKind;
  /** Only in the first pane: ids must not repeat in the page. */
  helpIds?: boolean;
  /**
   * Wider than CanvasToolId: an id that matches no button simply leaves them all unlit.
   */
  tool: string;
  onTool: (tool: CanvasToolId) => void;
  calibrating?: boolean;
  /**
   * Without it the calibrate button is left out even on a plan; on other kinds of view it has no
   * effect.
   */
  onCalibrate?: () => void;
  snapEnabled: boolean;
  onSnap: (on: boolean) => void;
}) {
  // Keeps the order of the table. While calibrating, no button of the tables is lit although
  // `tool` still holds an id: with "select" and `calibrating` true, the calibrate button is lit
  // and the select button is not.
  const toolButtons = (buttons: readonly ToolButton[]) =>
    buttons
      .filter(({ kinds }) => !kinds || kinds.includes(kind))
      .map(({ tool: id, helpId, shortcut, title, icon, tooltipSide }) => (
        <IconButton
          key={id}
          id={helpIds ? helpId : undefined}
          shortcut={shortcut?.()}
          toggle
          active={tool === id && !calibrating}
          onClick={() => onTool(id)}
          {...{ title, icon, tooltipSide }}
        />
      ));
  return (
    <ToolRow label="Drawing tools">
      {toolButtons(placingTools)}
      {physicalViews.includes(kind) && <ToolbarDivider />}
      {toolButtons(measuringTools)}
      {kind === "plan" && onCalibrate && (
        <IconButton
          id={helpIds ? "draw-tool-calibrate" : undefined}
          title="Calibrate background scale (click two ends of a known length)"
          icon={Ruler}
          toggle
          active={calibrating}
          onClick={onCalibrate}
        />
      )}
      <ToolbarDivider />
      <IconButton
        title={snapEnabled ? "Snap on" : "Snap off"}
        icon={SnapIcon}
        tone="soft"
        toggle
        active={snapEnabled}
        onClick={() => onSnap(!snapEnabled)}
      />
      <ToolbarDivider />
      <AnnotationToolList tool={tool} onTool={onTool} layout="rail" />
    </ToolRow>
  );
}

/** The markup tools, as buttons of a tool row or as a list with names. */
export function AnnotationToolList({
  tool,
  onTool,
  layout = "list",
}: {
  tool: string;
  /**
   * Narrower than the handler of DrawToolbar, which can be passed on as it is because it takes
   * these ids too.
   */
  onTool: (tool: AnnotationToolId) => void;
  layout?: "list" | "rail";
}) {
  // The list brings its own wrapper. The rail returns a bare array, so that its buttons stand
  // directly in the tool row beside the others.
  if (layout === "list") {
    return (
      <div className={styles.list}>
        {annotationTools.map(({ id, label }) => (
          <ToolListEntry key={id} {...{ id, label }} chosen={tool === id} onTool={onTool} />
        ))}
      </div>
    );
  }
  return annotationTools.map(({ id, label }) => (
    <IconButton
      key={id}
      title={label}
      icon={annotationToolIcons[id]}
      shortcut={drawingToolShortcutLabel(id)}
      toggle
      active={tool === id}
      onClick={() => onTool(id)}
    />
  ));
}

function ToolListEntry({
  id,
  label,
  chosen,
  onTool,
}: {
  id: AnnotationToolId;
  label: string;
  chosen: boolean;
  onTool: (tool: AnnotationToolId) => void;
}) {
  // JSX reads a lower-case tag as an HTML element, so the icon that was looked up needs a
  // capitalised name.
  const Icon = annotationToolIcons[id];
  return (
    <button type="button" className={styles.entry} aria-pressed={chosen} onClick={() => onTool(id)}>
      <Icon size={14} strokeWidth={2} />
      {label}
    </button>
  );
}
