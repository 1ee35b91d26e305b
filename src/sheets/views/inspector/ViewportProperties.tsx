/*
 * Draws the inspector's fields for one viewport on a sheet. The components take the viewport from
 * their props and send edits to the editor store as small patches, so they keep no state of their
 * own and a change shows once a new viewport comes down. Patches from the tag fields pass through
 * withFrameAtScale on the way, while those for fill, border and corner radius go straight to the
 * store. Updating stale drawings, opening the drawing, fitting to the crop and resetting the
 * layout are separate store actions.
 */
import { isWallView, viewTitles } from "../../../foundations/model/canvas/viewKinds";
import {
  clampCornerRadius,
  cornerRadiusRange,
} from "../../../foundations/model/markup/annotationGeometry";
import { hasCropInsets } from "../../../foundations/model/paper/viewports";
import type { SheetViewport } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { ColorField } from "../../../foundations/views/fields/ColorField";
import { NumberStepper } from "../../../foundations/views/fields/NumberStepper";
import {
  CheckboxRow,
  PropertyHeading,
  PropertyRow,
  Select,
} from "../../../foundations/views/fields/propertyRows";
import { WallTagJumpButtons } from "../../../physical/views/inspector/WallTagSection";
import { editorStore, useEditor, useSceneInWork } from "../../../store/editorStore";
import type { ViewportPatch } from "../../actions/viewportActions";
import { activeSheetPage } from "../../model/sheetPages";
import { viewportDocumentRef } from "../../model/viewports/documentRefs";
import { isDrawingGone, pageHasStaleViewports } from "../../model/viewports/versionPins";
import {
  borderColorHex,
  borderWidthPx,
  defaultViewportBorder,
  hexColorOrWhite,
  lineStyleOptions,
  viewportFill,
} from "../../model/viewports/viewportStyle";
import { viewportFrame, withFrameAtScale } from "../../model/viewports/viewportViewModel";
import styles from "./SheetInspector.module.css";
import { ShownDrawingFields } from "./ShownDrawingFields";
import { JumpHelp, JumpToDrawingButtons, ViewportTagFields } from "./ViewportTagFields";
import { ViewportVisibility } from "./ViewportVisibilityFields";

interface ViewportProps {
  viewport: SheetViewport;
}

/** A drawing on a sheet: what it shows, and how it stands on the paper. */
export function ViewportProperties({ viewport }: ViewportProps) {
  // ViewportTagFields can change the scale, so its patches go through withFrameAtScale, together
  // with the current viewport, before they are stored. Handing them straight to update would skip
  // that step.
  const update = useViewportUpdate(viewport);
  // The heading shows this even when the viewport has a title of its own. For the title field it
  // is just a fallback: `??` replaces null or undefined, and passes an empty title on as it is.
  const usualTitle = viewTitles[viewport.view];
  return (
    <>
      <StaleSheetButton />
      <PropertyHeading end={<ViewportDrawingLinks viewport={viewport} />}>
        {usualTitle} viewport
      </PropertyHeading>
      <ShownDrawingFields viewport={viewport} />
      <ViewportTagFields
        item={{ ...viewport, title: viewport.title ?? usualTitle }}
        titleLabel="Viewport title"
        onChange={(patch) => update(withFrameAtScale(viewport, patch))}
      />
      <ViewportVisibility viewport={viewport} />
      <FrameFields viewport={viewport} />
      <LayoutButtons viewport={viewport} />
    </>
  );
}

/**
 * Binds the store's action to the viewport's id, so callers give just the fields to change. A key
 * given as undefined is passed along too, which is how callers clear a field such as cropInsets.
 */
function useViewportUpdate({ id }: SheetViewport): (patch: ViewportPatch) => void {
  const update = useEditor((state) => state.updateSheetViewport);
  return (patch) => update(id, patch);
}

function StaleSheetButton() {
  const updateAll = useEditor((state) => state.acceptAllVersionUpdatesOnSheet);
  const isStale = useEditor(({ scene }) => {
    const page = scene.sheet && activeSheetPage(scene.sheet);
    // A scene without a sheet leaves page undefined and counts as not stale, so the button stays
    // away.
    return page !== undefined && pageHasStaleViewports(scene, page);
  });
  if (!isStale) return null;
  return (
    <div className={styles.buttons}>
      <TextButton
        tone="caution"
        wide
        title="Update every old view on this sheet to the current drawing."
        onClick={updateAll}
      >
        Update all stale versions on this sheet
      </TextButton>
    </div>
  );
}

/** To the drawing that the viewport shows, and to where a plan marks it. */
function ViewportDrawingLinks({ viewport }: ViewportProps) {
  const scene = useEditor((state) => state.scene);
  const document = viewportDocumentRef(scene, viewport);
  // With no document, or with its drawing gone, there is nothing to open, and the heading then
  // gets neither buttons nor help.
  if (!document || isDrawingGone(scene, viewport)) return null;
  const { kind, id } = document;
  return (
    <>
      <JumpToDrawingButtons
        targets={[document]}
        onOpen={() => editorStore.getState().openViewportDrawing(viewport.id)}
      />
      {isWallView(kind) && (
        <WallTagJumpButtons wallElevationId={id} viewKind={kind} tagId={viewport.planWallTagId} />
      )}
      <JumpHelp />
    </>
  );
}

// ── Frame ────────────────────────────────────────────────────────────────────

function FrameFields({ viewport }: ViewportProps) {
  // A missing showBorder counts as shown: just an explicit false clears the check box and takes
  // the border fields away.
  const update = useViewportUpdate(viewport);
  // Without a fill the colour field still needs values, so it gets the stored colour at alpha 0,
  // which is fully transparent. An edit writes fillColor and fillAlpha and clears `fill` in the
  // same patch, so that no earlier value of `fill` is left beside them.
  const { color, alpha } = viewportFill(viewport) ?? { color: viewport.fillColor, alpha: 0 };
  return (
    <>
      <CornerRadiusRow viewport={viewport} />
      <ColorField
        label="Fill"
        color={hexColorOrWhite(color)}
        alpha={alpha}
        onChange={(fillColor, fillAlpha) => update({ fillColor, fillAlpha, fill: undefined })}
      />
      <CheckboxRow
        label="Border"
        checked={viewport.showBorder !== false}
        onChange={(showBorder) => update({ showBorder })}
      />
      {viewport.showBorder !== false && <BorderFields viewport={viewport} />}
    </>
  );
}

function CornerRadiusRow({ viewport }: ViewportProps) {
  const update = useViewportUpdate(viewport);
  const scene = useSceneInWork((inWork) => inWork);
  // The visible width and height feed both the stepper's range and the clamp, so the shown and the
  // committed radius obey the same limits. If the frame has become too small for the stored
  // radius, the field shows the clamped one, and the stored one stays until the next commit.
  const { w, h } = viewportFrame(scene, viewport).visible;
  return (
    <PropertyRow label="Corner radius">
      <NumberStepper
        ariaLabel="Corner radius"
        min={0}
        {...cornerRadiusRange(w, h)}
        value={clampCornerRadius(viewport.cornerRadius, w, h)}
        onCommit={(radius) => {
          // A commit of null carries no number, so the stored radius stays.
          if (radius === null) return;
          // A radius that clamps to 0 is stored as undefined, so square corners leave no value in
          // the viewport.
          update({ cornerRadius: clampCornerRadius(radius, w, h) || undefined });
        }}
      />
    </PropertyRow>
  );
}

function BorderFields({ viewport }: ViewportProps) {
  // The thickness is rounded when shown and again when stored. A width of 1.6 reads as 2 but stays
  // 1.6 until a number is committed; a commit of null changes nothing.
  const update = useViewportUpdate(viewport);
  const { borderStyle = defaultViewportBorder.borderStyle } = viewport;
  return (
    <>
      <ColorField
        label="Line"
        color={borderColorHex(viewport)}
        alpha={1}
        showOpacity={false}
        onChange={(color) => update({ borderColorHex: color })}
      />
      <PropertyRow label="Line style">
        <Select
          label="Line style"
          value={borderStyle}
          options={lineStyleOptions}
          onChange={(style) => update({ borderStyle: style as SheetViewport["borderStyle"] })}
        />
      </PropertyRow>
      <PropertyRow label="Thickness">
        <NumberStepper
          ariaLabel="Line weight"
          min={1}
          max={24}
          step={1}
          value={Math.round(borderWidthPx(viewport))}
          onCommit={(width) => width !== null && update({ borderWidthPx: Math.round(width) })}
        />
      </PropertyRow>
    </>
  );
}

/**
 * The crop buttons appear just while there are crop insets. Reset crop is a plain patch that names
 * no field but cropInsets, whereas the full reset has its own store action and is offered without
 * a crop as well.
 */
function LayoutButtons({ viewport }: ViewportProps) {
  const update = useViewportUpdate(viewport);
  const fitToCrop = useEditor((state) => state.fitSheetViewportToCrop);
  const resetLayout = useEditor((state) => state.resetSheetViewportLayout);
  return (
    <div className={styles.buttons}>
      {hasCropInsets(viewport.cropInsets) && (
        <>
          <TextButton
            title="Fit the frame to the cropped view."
            onClick={() => fitToCrop(viewport.id)}
          >
            Fit frame to crop
          </TextButton>
          <TextButton onClick={() => update({ cropInsets: undefined })}>Reset crop</TextButton>
        </>
      )}
      <TextButton
        title="Clear the crop and the frame, and put the scale back."
        onClick={() => resetLayout(viewport.id)}
      >
        Reset layout (frame, crop &amp; scale)
      </TextButton>
    </div>
  );
}
