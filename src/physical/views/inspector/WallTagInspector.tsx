/*
 * Shows and edits one wall tag of a plan: its two bubble texts, the elevation it is linked to, its
 * bearing and text size, and the wall items hidden around it. The tag is found anew in the scene
 * by its id, and its parts are given the found tag as a prop. Edits go to store actions with the
 * tag's id, and the changed tag comes back through the same lookup. Lists worked out from the
 * scene pass through a stable selector, because they are built afresh on each run.
 */
import { ChevronRight, RefreshCw } from "lucide-react";
import { useState } from "react";
import { sheetNumbersShowing } from "../../../foundations/model/paper/sheetViewports";
import type { Id, WallTag } from "../../../foundations/model/scene";
import { noteTextSize } from "../../../foundations/model/text/textSizes";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { usePersistentFlag } from "../../../foundations/views/controls/CollapsibleSection";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import { StalePinNote } from "../../../foundations/views/fields/PinnedVersionNote";
import {
  CheckboxRow,
  DraftTextInput,
  jumpChipClass,
  PropertyHeading,
  PropertyRow,
  Select,
} from "../../../foundations/views/fields/propertyRows";
import { TextSizeField } from "../../../foundations/views/markup/TextSizeField";
import { type EditorStore, useEditor } from "../../../store/editorStore";
import { documentChoices } from "../../../store/model/drawingPlaces";
import { sceneInWork } from "../../../store/model/editScope";
import { ShownOnSheetsList } from "../../../store/views/ShownOnSheetsList";
import { hiddenWallItems } from "../../model/walls/hiddenWallItems";
import { wallElevationById } from "../../model/walls/wallElevations";
import { newElevationChoice } from "../../model/wallTags/wallTagEdits";
import { defaultTagBottomLabel, tagLabels } from "../../model/wallTags/wallTagGeometry";
import { allWallTags, findWallTag } from "../../model/wallTags/wallTags";
import { NumberRow } from "./fieldPieces";
import styles from "./inspector.module.css";

/** A wall tag selected on a plan: the mark of an elevation or section. */
export function WallTagInspector({ tagId }: { tagId: Id }) {
  // Gives undefined once the tag is gone from the scene, for instance when it is deleted while
  // still selected. The inspector then shows nothing.
  const tag = useEditor((state) => findWallTag(state.scene, tagId)?.tag);
  // This hook has to run before the early return, so it must cope with a tag that wasn't found and
  // passes an undefined id in that case.
  const elevation = useEditor((state) => wallElevationById(state.scene, tag?.wallElevationId));
  const openTag = useEditor((state) => state.openPlanWallTag);
  const updatePin = useEditor((state) => state.acceptElevationVersionUpdate);
  if (!tag) return null;
  const { viewKind, wallElevationId } = tag;
  // The heading and the two text fields share these texts, so they can't disagree. They are the
  // labels as worked out from the tag and its elevation, not the tag's raw fields.
  const texts = tagLabels(tag, elevation?.tag);
  return (
    <>
      <PropertyHeading
        end={
          <button type="button" className={jumpChipClass} onClick={() => openTag(tagId)}>
            {viewKind === "section" ? "Section" : "Elevation"}
          </button>
        }
      >
        Elevation callout · {texts.top} / {texts.bottom}
      </PropertyHeading>
      <ShownOnSheetsList
        target={{ kind: viewKind, id: wallElevationId }}
        noun={viewKind}
        list="callout"
        wallTagId={tagId}
      />
      {elevation && (
        <StalePinNote
          drawing={elevation}
          pinned="link"
          pinnedVersionId={tag.pinnedVersionId}
          onUpdate={() => updatePin({ kind: "planWallTag", id: tagId })}
        />
      )}
      <TagFields tag={tag} texts={texts} />
      <HiddenItems tag={tag} />
    </>
  );
}

/**
 * The bearing is brought into one turn for display only: -90 becomes 270, and 725.26 becomes 5.26
 * and is shown as 5.3. A typed value is stored as it was entered, within -360 to 360, and is
 * wrapped the next time it is shown.
 */
function TagFields({ tag, texts }: { tag: WallTag; texts: { top: string; bottom: string } }) {
  // A tag without a text size of its own is shown with the size used for notes. The default is not
  // written to the tag until a size is chosen.
  const { id, bearingDeg, labelTextSize = noteTextSize, wallElevationId } = tag;
  const update = useEditor((state) => state.updatePlanWallTag);
  // The numbers of the sheets that show the linked elevation, offered as suggestions for the lower
  // text. Another link changes wallElevationId and with it the offers.
  const sheets = useEditor(
    useStableSelector(({ scene }: EditorStore) => sheetNumbersShowing(scene, wallElevationId)),
  );
  return (
    <>
      <BubbleTextRow
        label="View number (upper)"
        value={texts.top}
        onCommit={(labelTop) => update(id, { labelTop })}
      />
      <BubbleTextRow
        label="Sheet ref (lower)"
        // The browser offers sheets only in a field that looks empty.
        value={texts.bottom === defaultTagBottomLabel ? "" : texts.bottom}
        offers={sheets}
        onCommit={(labelBottom) => update(id, { labelBottom })}
      />
      <LinkedElevationRow tag={tag} />
      <NumberRow
        label="Wall bearing (°)"
        name="Wall bearing"
        value={Math.round((((bearingDeg % 360) + 360) % 360) * 10) / 10}
        {...{ min: -360, max: 360 }}
        onCommit={(degrees) => update(id, { bearingDeg: degrees })}
      />
      <TextSizeField
        value={labelTextSize}
        onChange={(size) => update(id, { labelTextSize: size })}
      />
      <MoveAndUpdateRow tag={tag} />
    </>
  );
}

/** The bubble always has two texts: an emptied field gets its text back. */
function BubbleTextRow({
  label,
  value,
  offers,
  onCommit,
}: {
  label: string;
  value: string;
  offers?: readonly string[];
  /**
   * Receives trimmed text that is never blank, so callers can store it without a check of their
   * own.
   */
  onCommit: (text: string) => void;
}) {
  return (
    <PropertyRow label={label}>
      <DraftTextInput
        aria-label={label}
        placeholder="--"
        value={value}
        offers={offers}
        onCommit={(text) => {
          // Typing " A3 " commits "A3", while a field with nothing but spaces commits nothing and
          // leaves the stored text as it was.
          if (text.trim() !== "") onCommit(text.trim());
        }}
      />
    </PropertyRow>
  );
}

/**
 * Offers the elevations of the scene and, as the last choice, a new one. That last choice goes
 * through the same assign call with a special value in place of an elevation id, so the store
 * action has to tell the two apart.
 */
function LinkedElevationRow({ tag: { id, wallElevationId } }: { tag: WallTag }) {
  const assign = useEditor((state) => state.assignPlanWallTagElevation);
  const options = useEditor(
    useStableSelector(({ scene }: EditorStore) => {
      // The tag itself is left out; otherwise its own elevation would be marked as being on
      // another marker.
      const others = allWallTags(scene).filter((tag) => tag.id !== id);
      return documentChoices(scene, "elevation").map((choice) => {
        // Being on another marker only adds a remark to the label. The elevation can still be
        // chosen, so several tags may lead to the same one.
        const isTaken = others.some((tag) => tag.wallElevationId === choice.id);
        const label = isTaken ? `${choice.label} (also on another marker)` : choice.label;
        return { value: choice.id, label };
      });
    }),
  );
  return (
    <PropertyRow label="Linked elevation">
      <Select
        label="Linked elevation"
        value={wallElevationId}
        options={[...options, { value: newElevationChoice, label: "+ Create new elevation…" }]}
        onChange={(elevationId) => assign(id, elevationId)}
      />
    </PropertyRow>
  );
}

function MoveAndUpdateRow({ tag: { id, moveItemsWithTag } }: { tag: WallTag }) {
  const update = useEditor((state) => state.updatePlanWallTag);
  const syncContents = useEditor((state) => state.syncPlanWallTagContents);
  // The message that the last update returned. It is kept here and not in the scene, stays until
  // the next update or until the row is unmounted, and shows no note while empty.
  const [result, setResult] = useState("");
  return (
    <>
      <div className={styles.line}>
        <CheckboxRow
          label="Move items"
          checked={moveItemsWithTag === true}
          onChange={(moves) => update(id, { moveItemsWithTag: moves })}
        />
        <TextButton id="plan-callout-update" onClick={() => setResult(syncContents(id))}>
          <RefreshCw size={14} strokeWidth={2} aria-hidden />
          Update
        </TextButton>
      </div>
      {result && (
        <p id="plan-callout-update-note" role="status" className={styles.note}>
          {result}
        </p>
      )}
    </>
  );
}

/**
 * The name under which the open state of the list is remembered. It holds no tag id, so opening or
 * closing the list counts for all tags; another name would lose the remembered state.
 */
const hiddenItemsKey = "ondrel.ui.plan.hiddenItems";

/**
 * Lists what is hidden near the tag's wall, with the places it is hidden on joined as "A + B".
 * Restoring goes by component id, and the item leaves the list once the scene no longer counts it
 * as hidden.
 */
function HiddenItems({ tag }: { tag: WallTag }) {
  const [isOpen, setOpen] = usePersistentFlag(hiddenItemsKey, true);
  const restore = useEditor((state) => state.restoreComponentVisibility);
  const items = useEditor(
    useStableSelector(({ scene }: EditorStore) =>
      hiddenWallItems(sceneInWork(scene, "front"), tag),
    ),
  );
  // With nothing hidden, the toggle goes too, so there is never an empty list to open.
  if (items.length === 0) return null;
  return (
    <>
      <button
        type="button"
        id="planCalloutHiddenItems"
        data-hidden-items-menu="true"
        className={styles.toggle}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <ChevronRight size={12} strokeWidth={2.5} aria-hidden />
        Hidden items
      </button>
      {isOpen &&
        items.map(({ id, label, hiddenOn }) => (
          <div key={id} className={styles.line}>
            <span>
              {label} ({hiddenOn.join(" + ")})
            </span>
            <TextButton label={`Restore ${label}`} onClick={() => restore(id)}>
              Restore
            </TextButton>
          </div>
        ))}
    </>
  );
}
