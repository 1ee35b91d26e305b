/*
 * Draws the bar at the top of the project window and a one-line footer, and changes no project
 * data itself. Names, flags and commands come in as props, and a click or a committed name goes
 * back out through a callback. The state kept here is the project name while it is being typed and
 * whether the export menu is open. The header hands its whole props object to that menu, which
 * takes the export commands from it.
 */
import { ChevronDown, FilePlus, FolderOpen, Redo2, Save, Undo2 } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { isMacPlatform, shortcutLabel } from "../../foundations/model/editing/keyboard";
import { registerShowMeReveal } from "../../foundations/services/showMeReveals";
import {
  HelpButton,
  IconButton,
  MenuItemButton,
  pressButtonsWithoutFocus,
  TextButton,
} from "../../foundations/views/controls/buttons";
import { PopupMenu } from "../../foundations/views/controls/PopupMenu";
import { leaveByKey, shownInLine } from "../../foundations/views/fields/propertyRows";
import styles from "./AppHeader.module.css";
import { LogoTile } from "./LogoTile";

interface HeaderExports {
  onExportElevation: () => void;
  onExportSection: () => void;
  onExportPlan: () => void;
  onExportCableSchedule: () => void;
  onExportIpList: () => void;
  onExportSheetPdf: () => void;
  onPrint: () => void;
}

interface AppHeaderProps extends HeaderExports {
  projectName: string;
  /**
   * Null drops the row with the path, and the status badge then follows the name directly.
   */
  pathLabel: string | null;
  fileStatus: "EDITED" | "SAVED" | null;
  canUndo: boolean;
  canRedo: boolean;
  onProjectName: (name: string) => void;
  onNew: () => void;
  onOpen: () => void;
  onSave: () => void;
  onUndo: () => void;
  onRedo: () => void;
}

export function AppHeader(props: AppHeaderProps) {
  const { pathLabel, fileStatus } = props;
  const undoKey = shortcutLabel({ key: "Z", mod: true });
  // Redo is labelled with Shift and Z on macOS and with Y elsewhere. This is only the text of the
  // tooltip; no key is handled here.
  const redoKey = shortcutLabel(
    isMacPlatform() ? { key: "Z", mod: true, shift: true } : { key: "Y", mod: true },
  );
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only for the buttons in it
    <header
      className={`${styles.header} ${dragStripClass()}`}
      onMouseDown={pressButtonsWithoutFocus}
    >
      <LogoTile size={32} />
      <div className={styles.group}>
        <IconButton icon={FilePlus} title="New project" onClick={props.onNew} />
        <IconButton icon={FolderOpen} title="Open project" onClick={props.onOpen} />
        <IconButton icon={Save} title="Save project" onClick={props.onSave} />
      </div>
      <span className={styles.divider} />
      <div className={styles.group}>
        <IconButton
          icon={Undo2}
          title={`Undo (${undoKey})`}
          disabled={!props.canUndo}
          onClick={props.onUndo}
        />
        <IconButton
          icon={Redo2}
          title={`Redo (${redoKey})`}
          disabled={!props.canRedo}
          onClick={props.onRedo}
        />
      </div>
      <span className={styles.divider} />
      <div className={styles.name}>
        <h1 className={styles.heading} aria-label={props.projectName || "Untitled project"}>
          <ProjectNameField name={props.projectName} onName={props.onProjectName} />
        </h1>
        {pathLabel === null ? (
          <FileStatusBadge status={fileStatus} />
        ) : (
          <div className={styles.file}>
            <span className={styles.path} title={pathLabel}>
              {pathLabel}
            </span>
            <FileStatusBadge status={fileStatus} />
          </div>
        )}
      </div>
      <HelpButton topic="export" />
      <ExportMenu {...props} />
    </header>
  );
}

/**
 * On macOS the packaged program has no title bar: its buttons stand in the header, which also
 * moves the window. A browser's window keeps its own bar, so there the header stays as it is.
 */
export function dragStripClass(): string {
  // Other platforms get no class at all. On macOS a plain browser still gets the shared strip
  // class, and only a user agent with "Electron/" adds the header's own one.
  if (!isMacPlatform()) return "";
  const isPackaged = navigator.userAgent.includes("Electron/");
  return `app-drag-strip ${isPackaged ? styles.dragStrip : ""}`;
}

/** Commits when it is left. A name that changes elsewhere, as by Undo, takes the place of a draft. */
function ProjectNameField({ name, onName }: { name: string; onName: (name: string) => void }) {
  // The text being typed. It stays local until the field is left, so typing alone does not call
  // onName.
  const [draft, setDraft] = useState(name);
  const [shownName, setShownName] = useState(name);
  // Runs during render, so React starts over with the new name before the old draft is painted.
  // Storing the name in shownName ends the repetition: on the next pass both are equal. Without
  // this, an Undo from "Hall" to "Foyer" would leave "Hall" in the field.
  if (shownName !== name) {
    setShownName(name);
    setDraft(name);
  }
  return (
    <input
      className={styles.nameField}
      aria-label="Project name"
      placeholder="Untitled project"
      value={draft}
      spellCheck={false}
      autoComplete="off"
      onChange={(event) => setDraft(event.target.value)}
      onBlur={({ target }) => {
        // Reads the element's own text and copies it into the draft, so that both agree once the
        // field is left.
        setDraft(target.value);
        // The comparison is with the name as shownInLine gives it, not with the raw name. Leaving
        // the field with that text unchanged calls nothing.
        if (target.value !== shownInLine(name)) onName(target.value);
      }}
      onKeyDown={(event) => leaveByKey(event, name)}
    />
  );
}

/**
 * A null status draws nothing. The id stays unique because the header renders the badge in just
 * one of its two branches.
 */
function FileStatusBadge({ status }: { status: AppHeaderProps["fileStatus"] }) {
  if (!status) return null;
  const dot = status === "EDITED" ? styles.edited : "";
  return (
    <span id="fileStatus" className={`${styles.status} ${dot}`}>
      {status}
    </span>
  );
}

function ExportMenu(exports: HeaderExports) {
  const [open, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const close = () => setOpen(false);

  useEffect(() => {
    // The guide points at an entry: only a closed menu has to be opened for it.
    return registerShowMeReveal((target) => {
      // True tells that this call opened the menu. The handler reads `open` from its own render,
      // which is why the effect registers again whenever that changes.
      if (target !== "printSheets" || open) return false;
      setOpen(true);
      return true;
    });
  }, [open]);

  // Labels double as React keys, so they must differ. The id "printSheets" has to match the target
  // that the reveal handler above compares with.
  const entries: [label: string, run: () => void, id?: string][] = [
    ["Elevation DXF", exports.onExportElevation],
    ["Section DXF", exports.onExportSection],
    ["Plan DXF", exports.onExportPlan],
    ["Cable schedule CSV", exports.onExportCableSchedule],
    ["IP List CSV", exports.onExportIpList],
    ["PDF Sheet Set", exports.onExportSheetPdf],
    ["Print", exports.onPrint, "printSheets"],
  ];
  return (
    <>
      <TextButton
        ref={button}
        id="exportMenu"
        size="dialog"
        expanded={open}
        onClick={() => setOpen(!open)}
      >
        Export <ChevronDown size={14} aria-hidden="true" />
      </TextButton>
      {open && (
        <PopupMenu
          at={{ under: button, align: "end" }}
          label="Export"
          minWidth="11rem"
          onClose={close}
        >
          {entries.map(([label, run, id]) => (
            <MenuItemButton
              key={label}
              id={id}
              label={label}
              onClick={() => {
                // Closing comes first, so the menu goes away even if the command throws.
                close();
                run();
              }}
            />
          ))}
        </PopupMenu>
      )}
    </>
  );
}

export function StatusFooter({ message }: { message: string }) {
  return <footer className={styles.footer}>{message}</footer>;
}
