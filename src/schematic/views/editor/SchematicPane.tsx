import { use, useEffect, useRef, useState } from "react";
import type { Id } from "../../../foundations/model/scene";
import { nextFrames } from "../../../foundations/services/frames";
import { ActivePane } from "../../../foundations/views/canvas/paneContext";
import { useEditor } from "../../../store/editorStore";
import type { PaneEditorProps } from "../../../store/views/paneEditorProps";
import { resolveSchematicPage } from "../../model/pages/schematicPages";
import { CanvasNote } from "./CanvasOverlays";
import { mostDrawnDevices } from "./PageInSight";
import { SchematicEditor } from "./SchematicEditor";
import styles from "./SchematicEditor.module.css";

/**
 * The editor, and a word before it falls silent: to lay out a page with hundreds of devices for the
 * first time may take seconds. Until the word is painted, the page before stays, and takes no presses.
 */
export function SchematicPane(props: PaneEditorProps) {
  const { pageId } = props;
  const isActive = use(ActivePane);
  const deviceCount = useEditor(
    ({ scene }) => resolveSchematicPage(scene, pageId)?.devices.length ?? 0,
  );
  const isLarge = deviceCount > mostDrawnDevices;
  const [announced, setAnnounced] = useState<ReadonlySet<Id | null>>(new Set());
  const shown = useRef<PaneEditorProps | null>(null);
  const waits = isLarge && !announced.has(pageId) && shown.current?.pageId !== pageId;
  if (!waits) shown.current = props;

  useEffect(() => {
    if (!waits) return;
    let isWanted = true;
    void nextFrames(2).then(() => {
      if (isWanted) setAnnounced((pages) => new Set([...pages, pageId]));
    });
    return () => {
      isWanted = false;
    };
  }, [waits, pageId]);

  return (
    <>
      <div className={styles.pane} inert={waits}>
        {shown.current && (
          <ActivePane value={isActive && !waits}>
            <SchematicEditor {...shown.current} />
          </ActivePane>
        )}
      </div>
      {waits && <CanvasNote>Drawing the page. Large ones take a moment.</CanvasNote>}
    </>
  );
}
