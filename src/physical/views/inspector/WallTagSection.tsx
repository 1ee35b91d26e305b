/*
 * Shows where an elevation view is marked on plans and shown on sheets, with buttons that jump
 * there. The jump buttons can also be used outside of the section, and their element ids depend on
 * which use it is. The guide finds its targets by these ids, and the section opens itself when the
 * guide asks for one of them while it is closed. The ids in the list of targets and on the buttons
 * therefore have to stay the same.
 */
import { useEffect } from "react";
import type { Id, Scene, WallElevation, WallTag } from "../../../foundations/model/scene";
import { registerShowMeReveal } from "../../../foundations/services/showMeReveals";
import { HelpButton } from "../../../foundations/views/controls/buttons";
import {
  CollapsibleSection,
  usePersistentFlag,
} from "../../../foundations/views/controls/CollapsibleSection";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import { jumpChipClass } from "../../../foundations/views/fields/propertyRows";
import { useEditor, useSceneInWork } from "../../../store/editorStore";
import { ShownOnSheetsList } from "../../../store/views/ShownOnSheetsList";
import { wallTagJumpLabel } from "../../model/wallTags/wallTagNames";
import { wallTagsOfElevationView } from "../../model/wallTags/wallTags";
import styles from "./inspector.module.css";

/**
 * Names the remembered open state, which is shared by all elevations and both views.
 */
const sectionKey = "ondrel.ui.right.callout.v1";

/** What the guide may point at inside of the section. */
const revealTargets: readonly string[] = [
  "jump-to-plan-callout",
  "jump-to-plan-callout-help",
  "jump-to-sheet-viewport",
];

/** Where an elevation or its section is marked on plans and shown on sheets. */
export function WallTagSection({
  elevation: { id, tag },
  view,
}: {
  elevation: Pick<WallElevation, "id" | "tag">;
  view: WallTag["viewKind"];
}) {
  const [isOpen, setOpen] = usePersistentFlag(sectionKey, true);
  useEffect(
    () =>
      registerShowMeReveal((targetId) => {
        // Returning true tells that this call has opened the section; false means that it was open
        // already or that the target isn't in it. The effect depends on isOpen, so the handler is
        // registered again after each change and doesn't judge by an old state.
        if (isOpen || !revealTargets.includes(targetId)) return false;
        setOpen(true);
        return true;
      }),
    [isOpen, setOpen],
  );
  return (
    <CollapsibleSection id="callout-section" title="Callout" open={isOpen} onOpenChange={setOpen}>
      <div className={styles.line}>
        <WallTagChip tag={tag} />
        <WallTagJumpButtons wallElevationId={id} viewKind={view} helpId />
      </div>
      <ShownOnSheetsList target={{ kind: view, id }} noun={view} />
    </CollapsibleSection>
  );
}

/**
 * Without a tag, the attribute is left off altogether and only the words "Callout tag" remain.
 */
function WallTagChip({ tag }: { tag: string }) {
  return (
    <span className={styles.tag} data-callout-tag={tag || undefined}>
      Callout tag{tag && <strong> {tag}</strong>}
    </span>
  );
}

/** Leads to the wall tags on plans that open this view of an elevation. */
export function WallTagJumpButtons({
  wallElevationId,
  viewKind,
  tagId,
  helpId = false,
}: {
  wallElevationId: Id;
  viewKind: WallTag["viewKind"];
  /** Only this one */
  tagId?: Id;
  /** These are the buttons that the guide tells of. */
  helpId?: boolean;
}) {
  const openTag = useEditor((state) => state.openPlanCallout);
  const jumps = useSceneInWork(
    useStableSelector((scene: Scene) => {
      // The labels below are worked out against this filtered list. With a tagId it holds at most
      // that one tag, so its label is made without regard to the others.
      const tags = wallTagsOfElevationView(scene, wallElevationId, viewKind).filter(
        ({ id }) => !tagId || id === tagId,
      );
      // New objects are made on each run, which is why the selector is wrapped: a plain comparison
      // by identity would see a change every time.
      return tags.map((tag) => ({
        id: tag.id,
        planId: tag.planDocumentId,
        label: wallTagJumpLabel(scene, tag, tags),
      }));
    }),
  );
  if (jumps.length === 0) return null;
  // Only the first button gets this id, since an id may occur once in a page. The buttons on a
  // viewport use another one, so they don't clash with those in the section that the guide points
  // at.
  const firstId = helpId ? "jump-to-plan-callout" : "jump-to-viewport-plan";
  return (
    <>
      {jumps.map(({ id, planId, label }, index) => (
        <button
          key={id}
          type="button"
          id={index === 0 ? firstId : undefined}
          className={jumpChipClass}
          onClick={(event) => {
            // On a sheet the chips stand on a viewport, which has a click of its own.
            event.stopPropagation();
            // Both ids are passed: the tag to go to and the plan document it stands on.
            openTag(id, planId);
          }}
        >
          {label}
        </button>
      ))}
      {helpId && (
        <HelpButton topic="elevations-and-sections#callout" id="jump-to-plan-callout-help" />
      )}
    </>
  );
}
