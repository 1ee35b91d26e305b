import { useRef } from "react";
import { makeGridSnapper } from "../../../foundations/model/geometry/gridRounding";
import { sheetSnapStep } from "../../../foundations/model/paper/paperGrid";
import type { UvPoint } from "../../../foundations/model/scene";
import { pasteOffsetAtPointer } from "../../../foundations/services/pasteTargets";
import { usePasteTarget } from "../../../foundations/views/canvas/usePasteTarget";
import { useEditor } from "../../../store/editorStore";
import {
  clipAnchor,
  copyTemplateItems,
  pasteTemplateItems,
  removeTemplateItems,
  type TemplateOffset,
  type TitleBlockClip,
} from "../../model/editing/templateEdits";
import { titleBlockClipboard } from "../../services/titleBlockClipboard";
import type { TemplateEditing } from "./useTemplateEditing";

interface PastePlace {
  /** False while the template is shown on other paper */
  enabled: boolean;
  element: () => Element | null;
  pointAt: (pointer: { clientX: number; clientY: number }) => UvPoint;
}

/** Copies items of the template, also from one title block to the next. */
export function useEditorClipboard(editing: TemplateEditing, place: PastePlace) {
  /** Each paste without a pointer lands a step further; a cut leaves the first one in its place. */
  const pastes = useRef(0);
  const snaps = useEditor((state) => state.snapEnabled);
  usePasteTarget(place.enabled, () => ({
    element: place.element(),
    toPage(clientX, clientY) {
      const { u: x, v: y } = place.pointAt({ clientX, clientY });
      return { x, y };
    },
    plane: "title-block",
    snap: snaps ? makeGridSnapper(sheetSnapStep) : null,
  }));

  function add(clip: TitleBlockClip, offset: TemplateOffset): void {
    const now = editing.now();
    const { template, keys, samples } = pasteTemplateItems(now.template, clip, offset);
    editing.edit({ template, samples: { ...now.samples, ...samples } }, { select: keys });
  }

  function copy(): boolean {
    const { template, selection, samples } = editing.now();
    const clip = copyTemplateItems(template, selection, samples);
    if (!clip) return false;
    titleBlockClipboard.copied = { clip, anchor: clipAnchor(clip) };
    pastes.current = 0;
    return true;
  }

  return {
    copy,
    cut(): void {
      if (!copy()) return;
      pastes.current = -1;
      const { template, selection } = editing.now();
      editing.edit({ template: removeTemplateItems(template, selection) }, { select: [] });
    },
    paste(): void {
      const { copied } = titleBlockClipboard;
      if (!copied) return;
      pastes.current += 1;
      const beside = pastes.current * sheetSnapStep;
      const atPointer = pasteOffsetAtPointer({ plane: "title-block" }, copied.anchor);
      add(copied.clip, atPointer ?? { dx: beside, dy: -beside });
    },
    duplicate(): void {
      const { template, selection, samples } = editing.now();
      const clip = copyTemplateItems(template, selection, samples);
      if (clip) add(clip, { dx: sheetSnapStep, dy: -sheetSnapStep });
    },
  };
}
