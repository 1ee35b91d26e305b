/*
 * Shows at most one text field or dialog over the drawing, chosen by the kind of the open editor.
 * The caller owns that state, and the editors here close by handing null back to it. The module
 * banner depends on the page instead, so it stays up whichever editor is open, and its button
 * reports through onDone.
 */
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { Id } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { editorStore } from "../../../store/editorStore";
import { MeasuredLengthEditor } from "../measuring/MeasuredLengthEditor";
import type { EditedBackground } from "./backgroundGestures";
import { CanvasBanner } from "./CanvasOverlays";
import { NoteEditor } from "./canvasMarkup";
import { CreateComponentDialog, ModuleDoneDialog } from "./moduleDialogs";
import { PieceTextEditor } from "./PieceTextEditor";
import { type CanvasPage, openModulePieces } from "./useCanvasPage";

/** What is being typed or asked over the drawing; one thing at a time. */
export type OpenEditor =
  | { kind: "text"; id: Id }
  | { kind: "length"; id: Id }
  | { kind: "pieceText"; piece: number }
  | { kind: "createModule" }
  | { kind: "finishModule" };

export function InPlaceEditors({
  open,
  onOpen,
  page,
  background,
  transform,
}: {
  open: OpenEditor | null;
  onOpen: (editor: OpenEditor | null) => void;
  page: CanvasPage;
  background: EditedBackground | null;
  transform: ViewTransform;
}) {
  const onEnd = () => onOpen(null);
  // Read without subscribing: the actions are needed when a dialog answers, not for drawing.
  const { createDrawingModule, finishModuleEdit } = editorStore.getState();
  // Both module actions return whether they went through. On false the dialog stays open instead
  // of closing on a failed change.
  const endAfter = (isDone: boolean) => {
    if (isDone) onEnd();
  };
  switch (open?.kind) {
    case "text":
      // The id as key mounts a fresh editor when another note is opened directly after this one,
      // so no typed text carries over.
      return <NoteEditor key={open.id} {...{ page, transform, onEnd }} id={open.id} />;
    case "length":
      return <MeasuredLengthEditor key={open.id} {...{ page, transform, onEnd }} id={open.id} />;
    case "pieceText":
      // Pieces belong to a vector background. Without one nothing is drawn, though open still
      // holds this kind until onOpen changes it.
      return (
        background?.vector && (
          <PieceTextEditor
            key={open.piece}
            {...{ transform, onEnd }}
            underlay={background.vector}
            piece={open.piece}
          />
        )
      );
    case "createModule":
      return (
        <CreateComponentDialog
          away={page.view === "section" ? "Width" : "Depth"}
          onCancel={onEnd}
          onCreate={(module) => endAfter(createDrawingModule(module))}
        />
      );
    case "finishModule":
      return (
        <ModuleDoneDialog
          onCancel={onEnd}
          onUpdate={() => endAfter(finishModuleEdit("update"))}
          onCreate={() => endAfter(finishModuleEdit("create"))}
        />
      );
    default:
      return null;
  }
}

/** While a drawing module is open, the way back leads over this button. */
export function OpenModuleBanner({ page, onDone }: { page: CanvasPage; onDone: () => void }) {
  if (!openModulePieces(page)) return null;
  return (
    <CanvasBanner>
      Editing module
      <TextButton tone="primary" onClick={onDone}>
        Done
      </TextButton>
    </CanvasBanner>
  );
}
