import { type MouseEvent, useEffect, useState } from "react";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { DialogCard } from "../../../foundations/views/dialogs/DialogCard";
import { openHelpTopic, showMe } from "../../commands/showMe";
import { renderMarkdown, slug } from "../../model/guide/guideMarkdown";
import { versionFeatures } from "../../model/guide/guideSearch";
import { parseHash } from "../../model/guide/help_content";
import styles from "./WhatsNewNotice.module.css";

/** Tells what a version brought. After an update that brought nothing new it stays silent. */
export function WhatsNewNotice({
  version,
  afterUpdate,
  onClose,
}: {
  version: string;
  afterUpdate: boolean;
  onClose: () => void;
}) {
  const [notes, setNotes] = useState<string | null>(null);
  useEffect(() => {
    let wanted = true;
    setNotes(null);
    // Without its page the guide has nothing to tell, which is no error worth a message.
    readFeatures(version)
      .catch(() => "")
      .then((html) => {
        if (!wanted) return;
        if (afterUpdate && html === "") onClose();
        else setNotes(html);
      });
    return () => {
      wanted = false;
    };
  }, [version, afterUpdate, onClose]);
  return notes !== null && <WhatsNewDialog version={version} notes={notes} onClose={onClose} />;
}

async function readFeatures(version: string): Promise<string> {
  const answer = await fetch(new URL("help/pages/whats-new.md", document.baseURI));
  const features = answer.ok ? versionFeatures(await answer.text(), version) : "";
  return renderMarkdown(features).html;
}

function WhatsNewDialog({
  version,
  notes,
  onClose,
}: {
  version: string;
  /** Markup made by the guide's renderer, or empty */
  notes: string;
  onClose: () => void;
}) {
  const buttons = (
    <>
      <TextButton size="dialog" onClick={onClose}>
        Not now
      </TextButton>
      <TextButton
        size="dialog"
        tone="primary"
        onClick={() => {
          onClose();
          openHelpTopic("whats-new", slug(version));
        }}
      >
        See what's new
      </TextButton>
    </>
  );
  return (
    <DialogCard title={`What's new in ${version}`} actions={buttons} onCancel={onClose}>
      {notes === "" ? (
        <p className={styles.notes}>
          No new features in this version. See what's new lists its fixes.
        </p>
      ) : (
        // biome-ignore lint/a11y/noStaticElementInteractions: the buttons and links in it are clicked
        // biome-ignore lint/a11y/useKeyWithClickEvents: a key on a button or link is a click too
        <div
          className={styles.notes}
          dangerouslySetInnerHTML={{ __html: notes }}
          onClick={(event) => followNote(event, onClose)}
        />
      )}
    </DialogCard>
  );
}

/** The notes are text of the guide: their buttons and links lead where they lead there. */
function followNote(event: MouseEvent, close: () => void): void {
  const control = (event.target as Element).closest<HTMLElement>(".help-show, a");
  if (!control) return;
  event.preventDefault();
  const address = control.getAttribute("href");
  if (address === null) {
    close();
    const { showMode, showTarget, showLabel } = control.dataset;
    void showMe({ mode: showMode, target: showTarget, label: showLabel });
  } else if (address.startsWith("#")) {
    const { page, anchor } = parseHash(address);
    openHelpTopic(page, anchor);
  } else {
    // The window itself must not leave the drawing.
    window.open(address, "_blank", "noreferrer");
  }
}
