import { type ReactNode, useState } from "react";
import { physicalViewOr } from "../../../foundations/model/canvas/viewState";
import type { Id } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { PageChoiceDialog } from "../../../foundations/views/controls/PageChoiceDialog";
import { PlaceJumpChips, PropertyHeading } from "../../../foundations/views/controls/propertyRows";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import { type EditorStore, editorStore, useEditor } from "../../../store/editorStore";
import {
  type DocumentChoice,
  devicePlaces,
  documentChoices,
  type PlaceKind,
  placeLabels,
} from "../../../store/model/drawingPlaces";
import styles from "./inspector.module.css";

function useOtherPlaces(componentId: Id): readonly PlaceKind[] {
  return useEditor(
    useStableSelector(({ scene }: EditorStore) =>
      devicePlaces(scene, scene.view.active, { componentId }).map(({ place }) => place),
    ),
  );
}

/** The name of the item, and a way to each other drawing that shows it. */
export function ItemHeading({ componentId, children }: { componentId: Id; children: ReactNode }) {
  const places = useOtherPlaces(componentId);
  const jump = useEditor((state) => state.openLinkedPlace);
  return (
    <PropertyHeading end={<PlaceJumpChips places={places} onJump={jump} />}>
      {children}
    </PropertyHeading>
  );
}

interface PageQuestion {
  kind: PlaceKind;
  pages: readonly DocumentChoice[];
  onChoose: (pageId: Id) => void;
}

/** Puts the item on other kinds of drawings. With several such drawings, the user picks one. */
export function PlaceActions({ componentId, note }: { componentId: Id; note: string | null }) {
  const view = useEditor(({ scene }) => physicalViewOr(scene.view.active));
  const isOnSchematic = useOtherPlaces(componentId).includes("schematic");
  const [question, setQuestion] = useState<PageQuestion | null>(null);

  function choosePage(kind: PlaceKind, onChoose: (pageId: Id) => void): void {
    const pages = documentChoices(editorStore.getState().scene, kind);
    if (pages.length > 1) setQuestion({ kind, pages, onChoose });
    else onChoose(pages[0]?.id ?? "");
  }
  const actions = editorStore.getState();
  return (
    <div className={styles.line}>
      {note && <span className={styles.height}>{note}</span>}
      <div className={styles.buttons}>
        {!isOnSchematic && (
          <TextButton
            onClick={() =>
              choosePage("schematic", (id) => actions.placeComponentOnSchematic(componentId, id))
            }
          >
            Place on Schematic
          </TextButton>
        )}
        {view === "plan" ? (
          <TextButton
            onClick={() =>
              choosePage("elevation", (id) => actions.placeComponentOnElevation(componentId, id))
            }
          >
            Place on Elevation
          </TextButton>
        ) : (
          <TextButton
            onClick={() =>
              choosePage("plan", (id) => actions.beginPlaceComponentOnPlan(componentId, id))
            }
          >
            Place on plan…
          </TextButton>
        )}
      </div>
      {question && (
        <PageChoiceDialog
          title={placeLabels[question.kind]}
          pages={question.pages}
          onCancel={() => setQuestion(null)}
          onChoose={(pageId) => {
            setQuestion(null);
            question.onChoose(pageId);
          }}
        />
      )}
    </div>
  );
}
