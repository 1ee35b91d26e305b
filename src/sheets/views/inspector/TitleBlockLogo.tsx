/*
 * Lets the user upload or clear the logo of the project's title block and keep it as the standard
 * logo. An upload is read as a picture first, then handed to the settings service together with a
 * callback that puts it into the project. The standard logo lives outside the editor store, so it
 * has its own subscription, and failures to save it end up as a user message in that store.
 */
import { useRef, useSyncExternalStore } from "react";
import { errorText } from "../../../foundations/model/text/errorText";
import { readImageFile } from "../../../foundations/services/pageFiles";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { FileInput } from "../../../foundations/views/controls/FileInput";
import { editorStore } from "../../../store/editorStore";
import { standardLogoStatus } from "../../model/standardSheetSettings";
import {
  applyAndSaveStandardLogo,
  cachedStandardLogo,
  saveStandardLogo,
  subscribeStandardLogo,
} from "../../services/standardSettings";
import styles from "./SheetInspector.module.css";

/** The project's logo, and the one that the user's new projects start with. */
export function TitleBlockLogo({
  logo,
  canChange,
}: {
  logo: string | undefined;
  /** Some title blocks have no place for a logo. */
  canChange: boolean;
}) {
  // The text button opens the file dialog by clicking the file input through this ref.
  const chooser = useRef<HTMLInputElement>(null);
  // Read once without a subscription, as the component needs the action and shows nothing from the
  // store itself.
  const update = editorStore.getState().updateSheetTitleBlock;

  async function upload(file: File): Promise<void> {
    // Whatever its name says, a file that can't be drawn is no logo.
    const picture = await readImageFile(file);
    // The service decides when the callback runs. If the file gave no picture, it receives
    // undefined in place of a data URL.
    await tellFailure(
      applyAndSaveStandardLogo(picture?.dataUrl, (logoDataUrl) => update({ logoDataUrl })),
    );
  }

  return (
    <>
      {canChange && (
        <div className={styles.buttons}>
          <TextButton onClick={() => chooser.current?.click()}>Upload logo…</TextButton>
          {logo && (
            <TextButton onClick={() => update({ logoDataUrl: undefined })}>Clear</TextButton>
          )}
          <FileInput
            ref={chooser}
            id="sheet-titleblock-logo"
            accept="image/png,image/jpeg,image/svg+xml,.png,.jpg,.jpeg,.svg"
            onFile={(file) => void upload(file)}
          />
        </div>
      )}
      <StandardLogoAction logo={logo} />
    </>
  );
}

function StandardLogoAction({ logo }: { logo: string | undefined }) {
  // The snapshot must stay the same value between two notifications, or React would render without
  // end.
  const standard = useSyncExternalStore(subscribeStandardLogo, cachedStandardLogo);
  const { action, label } = standardLogoStatus(logo, standard);
  // There are three outcomes: nothing at all, a button that saves the logo, or the label as a
  // plain note.
  if (action === "none") return null;
  if (action !== "save") return <p className={styles.note}>{label}</p>;
  return (
    <div className={styles.buttons}>
      <TextButton onClick={() => void tellFailure(saveStandardLogo(logo))}>{label}</TextButton>
    </div>
  );
}

/**
 * Takes a promise already under way and turns its rejection into a message. Callers may therefore
 * drop the result with void.
 */
async function tellFailure(saving: Promise<void>): Promise<void> {
  try {
    await saving;
  } catch (error) {
    editorStore.setState({ userMessage: errorText(error, "Could not save the standard logo.") });
  }
}
