/*
 * Turns a picture file chosen by the user into a background on the plan. A draft in the editor
 * store opens the file dialog of a hidden input; the chosen file is read, decoded and, where
 * needed, redrawn at a smaller size, and the resulting data URL goes back to the store with its
 * aspect. A dismissed dialog or a file that can't be decoded cancels the draft instead.
 */
import { useEffect, useRef } from "react";
import { dataUrlByteSize, fitPictureSize } from "../../../foundations/model/files/pictureSizes";
import { newCanvas } from "../../../foundations/services/canvases";
import {
  encodeLargePicture,
  loadPicture,
  pictureSizeLimit,
  readFileAsDataUrl,
} from "../../../foundations/services/pageFiles";
import { editorStore, useEditor } from "../../../store/editorStore";

const LONGEST_SIDE = 2048;

interface PreparedPicture {
  dataUrl: string;
  /** Width by height */
  aspect: number;
}

/** A picture file, made smaller when it is large; null when it is no picture. */
async function preparePicture(file: File): Promise<PreparedPicture | null> {
  const dataUrl = await readFileAsDataUrl(file);
  const picture = dataUrl?.startsWith("data:image/") ? await loadPicture(dataUrl) : null;
  if (!dataUrl || !picture) return null;

  const { naturalWidth, naturalHeight } = picture;
  const aspect = naturalWidth / naturalHeight;
  const { width, height } = fitPictureSize(naturalWidth, naturalHeight, LONGEST_SIDE);
  const keepsSize = width === naturalWidth && height === naturalHeight;
  const isSvg = dataUrl.startsWith("data:image/svg");
  // A small picture goes through untouched. An SVG never takes this exit: it is drawn into pixels
  // below.
  if (!isSvg && keepsSize && file.size <= pictureSizeLimit) return { dataUrl, aspect };

  const surface = newCanvas(width, height);
  if (!surface) return { dataUrl, aspect };
  surface.context.drawImage(picture, 0, 0, width, height);
  const encoded = await encodeLargePicture(surface, dataUrl.startsWith("data:image/jpeg"));
  // Encoding again can make a picture larger; the original is then kept, but only if it already
  // had the right size and is no SVG.
  const isNoGain = !isSvg && keepsSize && dataUrlByteSize(encoded) >= dataUrlByteSize(dataUrl);
  return { dataUrl: isNoGain ? dataUrl : encoded, aspect };
}

/** Asks for a picture as soon as its box was drawn on the plan. Stands in the window all the time. */
export function PlanPictureInput() {
  const input = useRef<HTMLInputElement>(null);
  const draft = useEditor((state) => state.planBackgroundImageDraft);
  const cancel = useEditor((state) => state.cancelPlanBackgroundImage);

  useEffect(() => {
    if (draft) input.current?.click();
  }, [draft]);
  useEffect(() => {
    const element = input.current;
    // Dismissing the dialog fires cancel and no change event, so without this listener the draft
    // would stay.
    element?.addEventListener("cancel", cancel);
    return () => element?.removeEventListener("cancel", cancel);
  }, [cancel]);

  return (
    <input
      ref={input}
      type="file"
      accept="image/*"
      hidden
      aria-label="Picture for the PDF background"
      onChange={(event) => {
        // Taken before the value is cleared, which empties the list of files.
        const file = event.target.files?.[0];
        // The same file can be chosen again.
        event.target.value = "";
        if (file) void placePicture(file);
        else cancel();
      }}
    />
  );
}

async function placePicture(file: File): Promise<void> {
  const picture = await preparePicture(file);
  const { placePlanBackgroundImage, cancelPlanBackgroundImage } = editorStore.getState();
  if (picture) {
    placePlanBackgroundImage(picture.dataUrl, picture.aspect);
    return;
  }
  cancelPlanBackgroundImage();
  editorStore.setState({ userMessage: `Could not read ${file.name} as a picture.` });
}
