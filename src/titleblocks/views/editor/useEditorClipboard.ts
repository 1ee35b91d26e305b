/*
 * Copies, cuts, pastes and duplicates the selected items of a template. Copying puts a clip and
 * its anchor into the shared titleBlockClipboard; pasting reads them there, takes an offset from
 * the pointer and adds the items in one edit that also selects them. The hook itself keeps only
 * the last landing place, so that repeated pastes do not cover each other.
 */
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
  /** Where the items last came to lie, and how many times: each further one lands a step beside it. */
  const spot = useRef({ dx: 0, dy: 0, times: 0 });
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

  // Starts from the document of this moment, not of the copy, since the clip may come from another
  // title block. Pasted samples are spread last and win over those under the same key.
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
    // The originals occupy offset 0, so a first paste there already lands one step aside.
    spot.current = { dx: 0, dy: 0, times: 1 };
    return true;
  }

  return {
    copy,
    cut(): void {
      if (!copy()) return;
      // The cut items leave their place free, so the first paste may land exactly there. This has
      // to follow copy, which sets 1.
      spot.current.times = 0;
      const { template, selection } = editing.now();
      editing.edit({ template: removeTemplateItems(template, selection) }, { select: [] });
    },
    paste(): void {
      const { copied } = titleBlockClipboard;
      if (!copied) return;
      // Without an offset from the pointer the items go back to where they were copied.
      const at = pasteOffsetAtPointer({ plane: "title-block" }, copied.anchor) ?? { dx: 0, dy: 0 };
      const isTaken = at.dx === spot.current.dx && at.dy === spot.current.dy;
      // After a copy, pastes at offset 0 land 1, 2 and 3 steps to the right and down; a new spot
      // starts again at 0.
      const times = isTaken ? spot.current.times : 0;
      spot.current = { ...at, times: times + 1 };
      const beside = times * sheetSnapStep;
      add(copied.clip, { dx: at.dx + beside, dy: at.dy - beside });
    },
    // Leaves the clipboard and the spot alone, so a later paste still brings what was copied
    // before.
    duplicate(): void {
      const { template, selection, samples } = editing.now();
      const clip = copyTemplateItems(template, selection, samples);
      if (clip) add(clip, { dx: sheetSnapStep, dy: -sheetSnapStep });
    },
  };
}
