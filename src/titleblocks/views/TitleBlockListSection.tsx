/*
 * Lets the user import, edit, list and unlist a title block template. A chosen file is read into a
 * draft, which opens the editor dialog, and the project stays as it is until that dialog saves.
 * Saving settles which template to store, updates the project, and writes the shared list last, so
 * a list that can't be written doesn't cost the project its template. Importing, saving, removing
 * and copying all report through one message, where a new sentence replaces the old one.
 */
import { useRef, useState } from "react";
import { decodeDxfFile } from "../../foundations/model/dxf/dxfEncoding";
import type { SheetTitleBlock, TitleBlockTemplate } from "../../foundations/model/scene";
import { errorText } from "../../foundations/model/text/errorText";
import { TextButton } from "../../foundations/views/controls/buttons";
import { FileInput } from "../../foundations/views/controls/FileInput";
import { TextArea } from "../../foundations/views/fields/propertyRows";
import { useEditor } from "../../store/editorStore";
import { importTitleBlockDxf } from "../model/analysis/analyzeTitleBlock";
import { draftFromTemplate, type TitleBlockDraft } from "../model/titleBlockDraft";
import { titleBlockPromptText } from "../model/titleBlockPrompt";
import {
  parseTemplateText,
  templateFileExtension,
  templateImportFailureText,
} from "../model/validateTemplate";
import {
  isOnlyInProject,
  mayTitleBlockGo,
  removeTitleBlockFromList,
  saveTitleBlockToList,
  titleBlockForList,
  titleBlockListSnapshot,
  useTitleBlockList,
} from "../services/titleBlockList";
import { TitleBlockEditorDialog } from "./editor/TitleBlockEditorDialog";
import styles from "./TitleBlockListSection.module.css";

interface OpenEditor {
  draft: TitleBlockDraft;
  /** The project's own template, not a new import */
  editing: boolean;
}

/** Brings the user's own title blocks into the project and into the list for all projects. */
export function TitleBlockListSection({ titleBlock }: { titleBlock: SheetTitleBlock }) {
  const list = useTitleBlockList();
  const updateTitleBlock = useEditor((state) => state.updateSheetTitleBlock);
  const [promptShown, setPromptShown] = useState(false);
  const [message, setMessage] = useState("");
  // Null while the dialog is closed.
  const [editor, setEditor] = useState<OpenEditor | null>(null);
  const chooser = useRef<HTMLInputElement>(null);
  const { template } = titleBlock;
  // Matched by id, not by content: an entry that another project has changed since still counts as
  // listed. Removing then works on the entry and names it by the entry's name, which may differ
  // from the project's.
  const listed = template && list.find(({ id }) => id === template.id);

  // A refused file leaves a sentence and opens nothing; a good one clears the last sentence before
  // the dialog opens.
  async function importFile(file: File): Promise<void> {
    const read = await readTitleBlockFile(file);
    if ("failure" in read) return setMessage(read.failure);
    setMessage("");
    setEditor({ draft: read.draft, editing: false });
  }

  // Gives false when a question ends the save, before the project has changed. Gives true once the
  // project holds the template, even if writing the list failed, which the message then tells.
  async function saveEdited(edited: TitleBlockTemplate, { draft, editing }: OpenEditor) {
    // An import takes the place of another template, and if that one is in no list it would be
    // lost, so the user is asked first. An edit goes back over the template it came from and needs
    // no such question.
    const isReplaced = !editing && isOnlyInProject(template);
    if (isReplaced && !(await mayTitleBlockGo(template))) return false;
    // Takes the template as edited and as it was opened. The result can carry another id, for
    // instance when the user keeps both versions, so the steps below use the result.
    const saved = await titleBlockForList(edited, draft.template);
    if (!saved) return false;
    setEditor(null);
    updateTitleBlock({ template: saved });
    // An edit of a template that isn't listed stays in this project, whereas an import always goes
    // on to the list. The snapshot is read now, because the list of this render may be out of date
    // after the questions above.
    if (editing && !titleBlockListSnapshot().some(({ id }) => id === edited.id)) {
      setMessage(`Saved “${saved.name}” on this project.`);
    } else {
      // The same id means that the edit replaces its entry; another id makes a new entry and is
      // reported as added.
      await addToList(saved, editing && saved.id === edited.id ? "Saved changes to" : "Added");
    }
    return true;
  }

  /** The project's own one, which may differ from the one in the list */
  async function addOwnToList(own: TitleBlockTemplate): Promise<void> {
    // Passed twice, as nothing was edited in between.
    const added = await titleBlockForList(own, own);
    if (added) await addToList(added, "Added");
  }

  // Expects the template to be in the project already, which is what the failure sentence tells
  // the user. Errors end here, so callers needn't catch them.
  async function addToList(saved: TitleBlockTemplate, done: "Added" | "Saved changes to") {
    try {
      await saveTitleBlockToList(saved);
      const place = done === "Added" ? " to the title block list" : "";
      setMessage(`${done} “${saved.name}”${place}.`);
    } catch (error) {
      // The sentence below sets its own full stop, so one at the end of the reason is dropped.
      const reason = errorText(error, "the list could not be saved").replace(/\.$/, "");
      setMessage(`“${saved.name}” is on this sheet set but was not saved to the list: ${reason}.`);
    }
  }

  // Touches the list alone. The project's template stays, and with no entry of its id left the
  // button to add it comes back.
  async function removeFromList({ id, name }: TitleBlockTemplate): Promise<void> {
    try {
      await removeTitleBlockFromList(id);
      setMessage(`Removed “${name}” from the list. This project keeps its copy.`);
    } catch (error) {
      setMessage(errorText(error, "Could not save the title block list."));
    }
  }

  return (
    <div className={styles.section}>
      <div className={styles.buttons}>
        <TextButton onClick={() => chooser.current?.click()}>Import title block…</TextButton>
        <TextButton onClick={() => setPromptShown(!promptShown)}>
          {promptShown ? "Hide AI prompt" : "AI prompt"}
        </TextButton>
        {template && (
          <TextButton
            onClick={() => setEditor({ draft: draftFromTemplate(template), editing: true })}
          >
            Edit title block…
          </TextButton>
        )}
        {template && !listed && (
          <TextButton
            title="Other projects can then use it too."
            onClick={() => void addOwnToList(template)}
          >
            Add to my list
          </TextButton>
        )}
        {listed && (
          <TextButton
            title="This drawing keeps its own copy. Other drawings no longer list it."
            onClick={() => void removeFromList(listed)}
          >
            Remove from list
          </TextButton>
        )}
      </div>
      <FileInput
        ref={chooser}
        id="sheet-titleblock-import"
        accept=".dxf,.lmtb.json,.json,application/json"
        onFile={(file) => void importFile(file)}
      />
      {promptShown && <AssistantPrompt onMessage={setMessage} />}
      {message && (
        <p className={styles.note} role="status">
          {message}
        </p>
      )}
      {editor && (
        <TitleBlockEditorDialog
          draft={editor.draft}
          saveLabel={editor.editing ? "Save changes" : "Save to title block list"}
          onCancel={() => setEditor(null)}
          onSave={(edited) => saveEdited(edited, editor)}
        />
      )}
    </div>
  );
}

function AssistantPrompt({ onMessage }: { onMessage: (message: string) => void }) {
  const [prompt] = useState(titleBlockPromptText);

  async function copy(): Promise<void> {
    // Browsers may refuse to write to the clipboard, and offer none at all on insecure pages; both
    // cases end in the catch.
    try {
      await navigator.clipboard.writeText(prompt);
      onMessage("Title block prompt copied.");
    } catch {
      onMessage("Could not copy the prompt.");
    }
  }

  return (
    <>
      <p className={styles.note}>
        A DXF can be imported directly. For a PDF, DWG, or picture, give an AI this prompt with the
        file, save its answer as a {templateFileExtension} file, and import that.
      </p>
      <TextArea aria-label="Title block AI prompt" readOnly rows={6} value={prompt} />
      <div className={styles.buttons}>
        <TextButton onClick={() => void copy()}>Copy</TextButton>
      </div>
    </>
  );
}

/** A chosen file as a draft for the editor, or a sentence that says why it is none. */
async function readTitleBlockFile(
  file: File,
): Promise<{ draft: TitleBlockDraft } | { failure: string }> {
  // The extension alone decides, in upper or lower case; files of other names are read as template
  // JSON.
  const isDxf = /\.dxf$/i.test(file.name);
  try {
    if (isDxf) {
      // Handed over as bytes, since reading the file as text would always decode it as UTF-8.
      // "Acme 36x24.DXF" passes on the name "Acme 36x24".
      const text = decodeDxfFile(await file.arrayBuffer());
      return { draft: importTitleBlockDxf(text, file.name.replace(/\.dxf$/i, "")) };
    }
    // A template that breaks the rules comes back as a list of errors, while a file that can't be
    // read throws; both become a sentence, so the caller needs no catch of its own.
    const result = parseTemplateText(await file.text());
    return result.ok
      ? { draft: draftFromTemplate(result.template) }
      : { failure: templateImportFailureText(result.errors) };
  } catch (error) {
    return isDxf
      ? { failure: `This DXF was not imported: ${errorText(error, "it could not be read")}` }
      : { failure: templateImportFailureText([{ field: "(file)", message: "could not be read" }]) };
  }
}
