import { type ReactNode, useState } from "react";
import { drawingLabels } from "../../foundations/model/canvas/viewKinds";
import type { Id } from "../../foundations/model/scene";
import { PageChoiceDialog } from "../../foundations/views/dialogs/PageChoiceDialog";
import { editorStore } from "../editorStore";
import { type DocumentChoice, documentChoices, type PlaceKind } from "../model/drawingPlaces";

interface PageQuestion {
  kind: PlaceKind;
  pages: readonly DocumentChoice[];
  onChoose: (pageId: Id) => void;
}

/**
 * Asks on which drawing of a kind something goes. With a single one there is nothing to ask, and
 * without any the answer is an empty id.
 */
export function usePageQuestion(): {
  choosePage: (kind: PlaceKind, onChoose: (pageId: Id) => void) => void;
  /** To be drawn by the caller */
  dialog: ReactNode;
} {
  const [question, setQuestion] = useState<PageQuestion | null>(null);

  function choosePage(kind: PlaceKind, onChoose: (pageId: Id) => void): void {
    const pages = documentChoices(editorStore.getState().scene, kind);
    if (pages.length > 1) setQuestion({ kind, pages, onChoose });
    else onChoose(pages[0]?.id ?? "");
  }
  const dialog = question && (
    <PageChoiceDialog
      title={drawingLabels[question.kind]}
      pages={question.pages}
      onCancel={() => setQuestion(null)}
      onChoose={(pageId) => {
        setQuestion(null);
        question.onChoose(pageId);
      }}
    />
  );
  return { choosePage, dialog };
}
