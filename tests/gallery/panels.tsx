/*
 * Puts the editing controls together in panels that hold their own state, so that an edit shows at
 * once. One panel edits two items through merged fields, one edits a single item, and the others
 * show versions, menus and icons. Values go down as props and come back through callbacks into the
 * state of the same panel; the panels share no state with each other. Callbacks with an empty body
 * mark commands that have no effect here.
 */
import { useRef, useState } from "react";
import {
  alignEntries,
  distributeEntries,
  orderEntries,
} from "../../src/foundations/model/editing/arrangeMenu";
import {
  type FieldValue,
  mergeSharedFields,
  numberField,
  type PropertyField,
  type PropertyTarget,
  selectField,
  textField,
} from "../../src/foundations/model/editing/propertyFields";
import {
  IconButton,
  MenuItemButton,
  TextButton,
} from "../../src/foundations/views/controls/buttons";
import { CollapsibleSection } from "../../src/foundations/views/controls/CollapsibleSection";
import { PopupMenu, useContextMenu } from "../../src/foundations/views/controls/PopupMenu";
import { VersionMenu } from "../../src/foundations/views/controls/VersionMenu";
import { ColorField } from "../../src/foundations/views/fields/ColorField";
import { MultiSelectionFields } from "../../src/foundations/views/fields/MultiSelectionFields";
import { NumberStepper } from "../../src/foundations/views/fields/NumberStepper";
import { PinnedVersionNote } from "../../src/foundations/views/fields/PinnedVersionNote";
import {
  CheckboxRow,
  FieldError,
  GeometryRow,
  InlineTextField,
  PlaceJumpChips,
  PropertyHeading,
  PropertyRow,
  PropertySection,
  TextArea,
  TextInput,
} from "../../src/foundations/views/fields/propertyRows";
import { ScalePicker } from "../../src/foundations/views/fields/ScalePicker";
import * as toolIcons from "../../src/foundations/views/markup/toolIcons";
import styles from "./gallery.module.css";

/** The controls put together as in an inspector, alive: everything can be edited. */
export function Panels() {
  return (
    <section>
      <h2 className={styles.title}>Panels</h2>
      <div className={styles.panels}>
        <SeveralItems />
        <OneItem />
        <Versions />
        <Menus />
        <Icons />
      </div>
    </section>
  );
}

/**
 * Each key names a property of the items below. Both items use this same list, so merging finds
 * all the fields in common.
 */
const sharedFields: readonly PropertyField[] = [
  textField("maker", "Manufacturer"),
  numberField("textSize", "Text size", { min: 1, max: 400, step: 0.5 }),
  selectField("connector", "Connector", [
    { value: "phoenix", label: "Phoenix" },
    { value: "xlr", label: "XLR" },
  ]),
  { key: "rotation", label: "Rotation", control: { kind: "turn", step: 90 } },
  { key: "hidden", label: "Hide unused", control: { kind: "check" } },
  { key: "stroke", label: "Line", control: { kind: "color" } },
  { key: "scale", label: "Scale", control: { kind: "scale" } },
];

type Item = Record<string, FieldValue>;
/**
 * The two items differ in each property, so all fields start with two different values to merge.
 */
const startItems: readonly Item[] = [
  {
    maker: "Ferrow",
    textSize: 9,
    connector: "xlr",
    rotation: 90,
    hidden: true,
    stroke: "#2f7bff|1",
    scale: "preset:48",
  },
  {
    maker: "Okton",
    textSize: 12,
    connector: "phoenix",
    rotation: 0,
    hidden: false,
    stroke: "#111827|1",
    scale: "preset:96",
  },
];

function SeveralItems() {
  const [items, setItems] = useState(startItems);
  // Built anew on each render, so that read() sees the current item. The position serves as id,
  // which holds because the list is never reordered and keeps its length.
  const targets = items.map(
    (item, index): PropertyTarget => ({
      id: String(index),
      kind: "component",
      fields: sharedFields,
      read: (key) => item[key],
    }),
  );
  // onChange gives all items the same value, while onDelta adds to each item's own value and keeps
  // their difference: a delta of 1 turns the text sizes 9 and 12 into 10 and 13.
  return (
    <div className={styles.panel}>
      <MultiSelectionFields
        count={items.length}
        fields={mergeSharedFields(targets)}
        onChange={(key, value) => setItems(items.map((item) => ({ ...item, [key]: value })))}
        onDelta={(key, delta) =>
          setItems(items.map((item) => ({ ...item, [key]: Number(item[key]) + delta })))
        }
      />
    </div>
  );
}

function OneItem() {
  const [name, setName] = useState("Boardroom signal flow");
  // Null means that no height is set; the row then prints nothing after "stored:". The start value
  // 12.5 lies between the whole steps, and the printed number lets it be compared with what the
  // stepper shows.
  const [height, setHeight] = useState<number | null>(12.5);
  // The two names match the props of ScalePicker, so the object can be spread into it. They are
  // kept together because one callback delivers both.
  const [scale, setScale] = useState<{ scale: number; custom: boolean }>({
    scale: 48,
    custom: false,
  });
  // Spread into the colour field in the same way; colour and alpha arrive in one callback and are
  // replaced together.
  const [color, setColor] = useState({ color: "#2f7bff", alpha: 0.5 });
  // Starts with the label that the row below treats as taken, so the error is there at first. It
  // goes with the first other text and returns when the field holds "A" again.
  const [flag, setFlag] = useState("A");
  const [ceiling, setCeiling] = useState(true);
  // Steppers with a fixed value and no way to store a new one: the X and Y passed in remain 12 and
  // 48.
  const stepper = (label: string, value: number) => (
    <NumberStepper ariaLabel={label} value={value} min={0} max={999} step={1} onCommit={() => {}} />
  );
  // Name, height, flag, scale, fill and ceiling are driven by the state above. The client and the
  // note are not: the first has no value and the second just a default, so their text lives in the
  // fields. The nested section gets the number 0 as its summary, which a plain truth test would
  // take for a missing one.
  return (
    <div className={styles.panel}>
      <InlineTextField label="Schematic name" value={name} onCommit={setName} />
      <PropertyHeading end={<PlaceJumpChips places={["elevation", "plan"]} onJump={() => {}} />}>
        Device
      </PropertyHeading>
      <PropertyRow label="Height">
        <NumberStepper
          ariaLabel="Height"
          value={height}
          min={0}
          max={240}
          step={1}
          onCommit={setHeight}
        />
        stored: {height}
      </PropertyRow>
      <PropertyRow label="Flag">
        <TextInput
          aria-label="Flag"
          value={flag}
          invalid={flag === "A"}
          onChange={(event) => setFlag(event.target.value)}
        />
        {flag === "A" && <FieldError>Another flag already uses that label.</FieldError>}
      </PropertyRow>
      <PropertyRow label="Scale" top>
        <ScalePicker
          {...scale}
          onChange={(next, { custom }) => setScale({ scale: next, custom })}
          hint="Counts for this viewport only."
        />
      </PropertyRow>
      <ColorField
        label="Fill"
        {...color}
        onChange={(next, alpha) => setColor({ color: next, alpha })}
      />
      <GeometryRow
        pairs={[
          { letter: "X", control: stepper("X", 12) },
          { letter: "Y", control: stepper("Y", 48) },
        ]}
      />
      <div className={styles.bleed}>
        {" "}
        <CollapsibleSection title="Title block" summary="Northgate Boardroom">
          <PropertyRow label="Client">
            <TextInput aria-label="Client" />
          </PropertyRow>
        </CollapsibleSection>
        <CollapsibleSection title="Scene" defaultOpen persistKey="gallery.scene.v1">
          <PropertySection>Ceiling</PropertySection>
          <CheckboxRow label="Ceiling" checked={ceiling} onChange={setCeiling} />
          <PropertyRow label="Note" top>
            <TextArea aria-label="Note" defaultValue={"Two lines\nof text"} />
          </PropertyRow>
          <CollapsibleSection nested title="More" summary={0}>
            Nested content
          </CollapsibleSection>
        </CollapsibleSection>
      </div>
    </div>
  );
}

/**
 * Ids are positions in the list written as text, and the callbacks turn them back with Number().
 * That works because versions are only added at the end or renamed; deleting does nothing here, so
 * no position shifts.
 */
function Versions() {
  const [labels, setLabels] = useState(["Version 1", "Issued for review"]);
  // Position 1 is "Issued for review". Adding a version leaves this as it is: the third label
  // becomes "Version 3", but the second stays current.
  const [current, setCurrent] = useState(1);
  return (
    <div className={styles.panel}>
      <VersionMenu
        rows={labels.map((label, index) => ({
          id: String(index),
          label,
          active: index === current,
        }))}
        currentLabel={labels[current] ?? ""}
        onSelect={(id) => setCurrent(Number(id))}
        onRename={(id, name) =>
          setLabels(labels.map((label, index) => (index === Number(id) ? name : label)))
        }
        onDelete={() => {}}
        onAdd={() => setLabels([...labels, `Version ${labels.length + 1}`])}
        blockedMessage="A schematic keeps one version and it is not deleted."
        staleLabel="Update all sheet links (2)"
        onAcceptStale={() => {}}
      />
      <PinnedVersionNote
        title="v2 available"
        message="This viewport is still on v1. Update to show the current tip, or keep the pin."
        buttonLabel="Update to v2"
        onUpdate={() => {}}
      />
    </div>
  );
}

const {
  WireToolIcon,
  PortableCableIcon,
  SnapIcon,
  FrameAllIcon,
  ElevationMarkerIcon,
  MeasureAreaIcon,
} = toolIcons;

/**
 * The names become both the tooltip and the React key. The spread groups come last, so an entry of
 * theirs with a name already used above would replace that icon.
 */
const icons = {
  Wire: WireToolIcon,
  "Portable cable": PortableCableIcon,
  Snap: SnapIcon,
  "Frame all": FrameAllIcon,
  "Elevation on plan": ElevationMarkerIcon,
  "Measure area": MeasureAreaIcon,
  ...toolIcons.annotationToolIcons,
  ...toolIcons.textStyleIcons,
};

function Icons() {
  return (
    <div className={`${styles.panel} ${styles.icons}`}>
      {Object.entries(icons).map(([name, icon]) => (
        <IconButton key={name} icon={icon} title={name} />
      ))}
    </div>
  );
}

/**
 * Shows a context menu and a menu under a button. Both report the label of the chosen command into
 * the same state, which is printed on the right-click area.
 */
function Menus() {
  const contextMenu = useContextMenu();
  // Gives the popup the element it is placed under.
  const exportButton = useRef<HTMLButtonElement>(null);
  const [exportOpen, setExportOpen] = useState(false);
  const [chosen, setChosen] = useState("nothing yet");
  // Tags each entry with its section before the three lists are joined, since the entry alone
  // would no longer tell where it came from. The second pass swaps the icon's name for the drawn
  // icon and blocks the whole "Distribute" section, with a title that gives the reason.
  const arrange = [
    ...alignEntries.map((entry) => ({ ...entry, section: "Align" })),
    ...distributeEntries.map((entry) => ({ ...entry, section: "Distribute" })),
    ...orderEntries.map((entry) => ({ ...entry, section: "Order" })),
  ].map(({ label, icon, section }) => ({
    label,
    section,
    icon: toolIcons.arrangeIcons[icon],
    disabled: section === "Distribute",
    title: section === "Distribute" ? "Select three or more items" : undefined,
    onClick: () => setChosen(label),
  }));
  // Has no section of its own and is added after the arranged entries when the menu opens.
  const group = { label: "Group", shortcut: "Ctrl+G", onClick: () => setChosen("Group") };

  // The entries for the context menu are handed over at the moment of the right click. The export
  // menu exists just while exportOpen is true, so closing it removes it from the page.
  return (
    <div className={styles.panel}>
      <button
        type="button"
        id="menu-ground"
        className={styles.menuGround}
        onContextMenu={(event) => contextMenu.open(event, [...arrange, group])}
      >
        Right-click here. Chosen: {chosen}
      </button>
      {contextMenu.element}
      <TextButton
        ref={exportButton}
        id="export"
        expanded={exportOpen}
        onClick={() => setExportOpen(!exportOpen)}
      >
        Export
      </TextButton>
      {exportOpen && (
        <PopupMenu
          at={{ under: exportButton, align: "start" }}
          minWidth="11rem"
          onClose={() => setExportOpen(false)}
        >
          {["Elevation DXF", "PDF Sheet Set", "Print"].map((label) => (
            <MenuItemButton
              key={label}
              label={label}
              onClick={() => {
                // React applies both updates in one render: the menu goes and the new label
                // appears together.
                setExportOpen(false);
                setChosen(label);
              }}
            />
          ))}
        </PopupMenu>
      )}
    </div>
  );
}
