/*
 * Draws the fields for the line under a drawing, and the buttons that lead from a sheet item to
 * its drawings. The fields keep no copy of the item: an edit goes to the caller as a patch of the
 * changed keys, and the caller stores it. This lets different kinds of item share them. The
 * buttons open a drawing through the store unless the caller passes its own way of opening.
 */
import type { SheetTag } from "../../../foundations/model/scene";
import { HelpButton } from "../../../foundations/views/controls/buttons";
import {
  CheckboxRow,
  jumpChipClass,
  PropertyRow,
} from "../../../foundations/views/fields/propertyRows";
import { ScalePicker } from "../../../foundations/views/fields/ScalePicker";
import type { DocumentRef } from "../../../physical/model/walls/drawingScales";
import { editorStore, useEditor } from "../../../store/editorStore";
import { documentCaption } from "../../model/viewports/documentRefs";
import { TextRow } from "./TextRow";

/** The line under a drawing, which viewports and tags have alike. */
type TagLine = Partial<
  Pick<
    SheetTag,
    "tag" | "title" | "scale" | "scaleCustom" | "showTag" | "showCircle" | "showTitle" | "showScale"
  >
>;

/**
 * The order here is the order of the check boxes. `as const` keeps the keys as literal types, so
 * that item[key] can be checked against TagLine.
 */
const tagLineParts = [
  ["showTag", "Tag"],
  ["showCircle", "Circle"],
  ["showTitle", "Title"],
  ["showScale", "Scale"],
] as const;

/**
 * A part that was never set counts as shown, since just false clears its check box. A scale edit
 * sends scale and scaleCustom together, so that the flag cannot be left over from an earlier
 * scale.
 */
export function ViewportTagFields({
  item,
  titleLabel = "Title",
  onChange,
}: {
  item: TagLine;
  titleLabel?: string;
  /** Gets only what has changed. */
  onChange: (patch: TagLine) => void;
}) {
  return (
    <>
      {tagLineParts.map(([key, label]) => (
        <CheckboxRow
          key={key}
          label={label}
          checked={item[key] !== false}
          onChange={(isShown) => onChange({ [key]: isShown })}
        />
      ))}
      <TextRow
        label="Tag (circle)"
        name="Tag circle"
        placeholder="1"
        maxLength={3}
        capitals
        value={item.tag}
        onChange={(tag) => onChange({ tag })}
      />
      <TextRow label={titleLabel} value={item.title} onChange={(title) => onChange({ title })} />
      <PropertyRow label="Scale" top>
        <ScalePicker
          scale={item.scale ?? null}
          custom={item.scaleCustom === true}
          showLabel={false}
          onChange={(scale, { custom }) => onChange({ scale, scaleCustom: custom })}
        />
      </PropertyRow>
    </>
  );
}

/** One button for each drawing that stands behind an item of a sheet. */
export function JumpToDrawingButtons({
  targets,
  help = false,
  onOpen = ({ kind, id }) => editorStore.getState().openDrawing(kind, id),
}: {
  /**
   * The first button carries the fixed element id, because an id has to be unique in a page. Each
   * caption is made with the whole list at hand, so it can take the other targets into account.
   */
  targets: readonly DocumentRef[];
  help?: boolean;
  onOpen?: (target: DocumentRef) => void;
}) {
  const scene = useEditor((state) => state.scene);
  // An empty list draws nothing, not even the help button.
  if (targets.length === 0) return null;
  return (
    <>
      {targets.map((target, index) => (
        <button
          key={target.id}
          type="button"
          id={index === 0 ? "jump-to-viewport-drawing" : undefined}
          className={jumpChipClass}
          onClick={() => onOpen(target)}
        >
          {documentCaption(scene, target, targets)}
        </button>
      ))}
      {help && <JumpHelp />}
    </>
  );
}

export function JumpHelp() {
  return <HelpButton id="jump-to-viewport-drawing-help" topic="sheets#opening-the-drawing" />;
}
