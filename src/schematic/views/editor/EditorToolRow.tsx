/*
 * Shows the row of tools over a schematic pane: wiring and drawing tools, switches for snapping,
 * unused jacks and forced wiring, and buttons for signals, checks and the filter of wire types.
 * The tool in hand, forced wiring and the checks panel belong to the caller and change through its
 * callbacks. Snapping, hidden jacks and the filter live in the editor store, so these settings are
 * not passed in. The row is memoized and draws again when its props or the snap setting change;
 * the filter button follows its own part of the store.
 */
import { ListFilter, MousePointer2 } from "lucide-react";
import { memo, useRef, useState } from "react";
import {
  drawingToolShortcutLabel,
  isAnnotationTool,
} from "../../../foundations/model/markup/annotationTools";
import type { Id, SchematicDocument, SchematicStandards } from "../../../foundations/model/scene";
import { HelpButton, IconButton, TextButton } from "../../../foundations/views/controls/buttons";
import { PopupMenu } from "../../../foundations/views/controls/PopupMenu";
import { ToolRow } from "../../../foundations/views/controls/ToolRow";
import { CheckBox } from "../../../foundations/views/fields/propertyRows";
import { AnnotationToolList } from "../../../foundations/views/markup/DrawToolbar";
import {
  PortableCableIcon,
  SnapIcon,
  WireToolIcon,
} from "../../../foundations/views/markup/toolIcons";
import { wireTypeGroups } from "../../../signals/model/standards/wireTypes";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { EditorTool } from "../../model/editor/toolMode";
import { SignalsButton } from "../signals/SignalsButton";
import { WireTypePicker } from "../signals/WireTypePicker";
import styles from "./EditorToolRow.module.css";

interface WiresProps {
  page: SchematicDocument;
  standards: SchematicStandards;
}

interface ToolRowProps extends WiresProps {
  /** Ids name the controls for the guide, in the first pane only: they must not repeat. */
  helpIds: boolean;
  tool: EditorTool;
  onTool: (tool: EditorTool) => void;
  /**
   * While set, jacks may be wired whatever way they face.
   */
  force: boolean;
  onForce: (force: boolean) => void;
  /** Of the design checks. */
  errors: number;
  /**
   * Reaches the badge just when there are no errors.
   */
  warnings: number;
  /**
   * Held by the caller; `onChecks` receives the state that is wanted, not a mere toggle.
   */
  checksOpen: boolean;
  onChecks: (open: boolean) => void;
}

/**
 * Each id does three jobs: it is the value given to `onTool`, the key to the shortcut label and
 * the end of the DOM id, as in `sch-tool-wire`. `as const` keeps the ids as literal types, so that
 * they fit EditorTool.
 */
const wiringTools = [
  { tool: "select", title: "Select / move", icon: MousePointer2, side: "bottom-start" },
  { tool: "wire", title: "Wire devices (auto port match)", icon: WireToolIcon, side: "bottom" },
  { tool: "portable", title: "Portable Cable", icon: PortableCableIcon, side: "bottom" },
] as const;

/** The tools of a schematic pane. A drag on the page draws them not once. */
export const EditorToolRow = memo(function EditorToolRow(props: ToolRowProps) {
  const { helpIds, page, standards, tool, onTool, force, onForce } = props;
  const snap = useEditor((state) => state.schematicSnap);
  // Read without subscribing: the row needs these actions for its clicks, and no change of the
  // store should draw it again on their account.
  const { setSchematicSnap, setSchematicHideUnused } = editorStore.getState();
  const { devices } = page;
  // `every` is true for an empty list, so without the test of the length an empty page would show
  // the box ticked. With three devices of which two hide their jacks, it is not ticked.
  const hidesUnused = devices.length > 0 && devices.every((device) => device.hideUnusedPorts);
  // Undefined leaves the attribute out, so that a second pane doesn't repeat an id in the
  // document.
  const helpId = (id: string) => (helpIds ? id : undefined);
  // Both lists of tools show the one `tool`. While a wiring tool is in hand, the list of drawing
  // tools gets an empty string and so marks none of its own.
  return (
    <ToolRow label="Schematic tools">
      {wiringTools.map(({ tool: id, title, icon, side }) => (
        <IconButton
          key={id}
          id={helpId(`sch-tool-${id}`)}
          shortcut={drawingToolShortcutLabel(id)}
          tooltipSide={side}
          toggle
          active={tool === id}
          onClick={() => onTool(id)}
          {...{ title, icon }}
        />
      ))}
      <span className={styles.divider} />
      <IconButton
        title={snap ? "Snap to grid (on)" : "Snap to grid (off)"}
        icon={SnapIcon}
        tone="soft"
        toggle
        active={snap}
        onClick={() => setSchematicSnap(!snap)}
      />
      <span className={styles.divider} />
      <div className={styles.boxes}>
        <ToolCheckBox
          id={helpId("sch-tool-hide-unused")}
          title="Hide jacks with no wire, on the devices already here. A device you add later still shows every jack."
          checked={hidesUnused}
          onChange={setSchematicHideUnused}
        >
          Hide unused
        </ToolCheckBox>
        <ToolCheckBox
          id={helpId("sch-tool-force-connect")}
          title="Wire any jack to any jack, even two that face the same way. Wires already drawn stay."
          checked={force}
          onChange={onForce}
        >
          Force Connect
        </ToolCheckBox>
      </div>
      <span className={styles.divider} />
      <AnnotationToolList tool={isAnnotationTool(tool) ? tool : ""} onTool={onTool} layout="rail" />
      <span className={styles.divider} />
      <div className={styles.windows}>
        <SignalsButton id={helpId("sch-tool-signals")} />
        <ChecksButton {...props} />
        <WiresButton {...{ page, standards }} id={helpId("sch-tool-wires")} />
      </div>
      {helpIds && <HelpButton topic="wires" />}
    </ToolRow>
  );
});

function ToolCheckBox({
  id,
  title,
  checked,
  onChange,
  children,
}: {
  id?: string;
  title: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
  children: string;
}) {
  // The label encloses the check box, so a click on the text works without an id; panes that get
  // no ids depend on that.
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is the control
    <label className={styles.box} title={title}>
      <CheckBox {...{ id, checked, onChange }} />
      {children}
    </label>
  );
}

/** Shows how many errors there are, or else how many warnings. */
function ChecksButton({ helpIds, errors, warnings, checksOpen, onChecks }: ToolRowProps) {
  // With 2 errors and 5 warnings the badge reads 2 as an error; with none and 3, it reads 3 as a
  // warning. The two are not added up, and at zero of both there is no badge, so the severity then
  // has no effect.
  const severity = errors > 0 ? "error" : "warning";
  return (
    <TextButton
      id={helpIds ? "sch-tool-checks" : undefined}
      title="Design rule checks"
      tone="quiet"
      active={checksOpen}
      onClick={() => onChecks(!checksOpen)}
    >
      Checks
      {errors + warnings > 0 && (
        <span className={styles.badge} data-severity={severity}>
          {errors || warnings}
        </span>
      )}
    </TextButton>
  );
}

/** Which types of wires the pane shows. */
function WiresButton({ page, standards, id }: WiresProps & { id?: string }) {
  // The menu is placed under this button.
  const button = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  // Null shows all wires. An empty list is still a filter: it is truthy, so the button then reads
  // "0 of" the number of types.
  const filter = useEditor((state) => state.schematicClassFilter);
  // The button stays lit while a filter is set, also with the menu closed, as a sign that wires
  // may be hidden. `expanded` follows the menu alone.
  return (
    <>
      <TextButton
        ref={button}
        id={id}
        title="Show only certain wire types"
        tone="quiet"
        active={isOpen || filter !== null}
        expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <ListFilter size={14} strokeWidth={2} />
        {filter ? filterText(filter, { page, standards }) : "All wires"}
      </TextButton>
      {isOpen && (
        <PopupMenu
          at={{ under: button, align: "end" }}
          role="dialog"
          label="Wire types"
          onClose={() => setOpen(false)}
        >
          <div className={styles.wireTypes}>
            <WireTypePicker
              presentation="menu"
              links={page.links}
              standards={standards}
              value={filter}
              onChange={editorStore.getState().setSchematicClassFilter}
            />
            <p className={styles.note}>
              View only — the drawing keeps every wire. Sheet viewports carry their own filter.
            </p>
          </div>
        </PopupMenu>
      )}
    </>
  );
}

/**
 * The total comes from the wires of this page, the first number from the filter as it stands. Two
 * chosen types on a page with five give "2 of 5".
 */
function filterText(filter: readonly Id[], { page, standards }: WiresProps): string {
  const types = wireTypeGroups(page.links, standards).flatMap(({ formats }) => formats);
  return `${filter.length} of ${types.length}`;
}
