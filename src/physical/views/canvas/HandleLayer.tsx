/*
 * Draws in one overlay the marks for selecting, reshaping, measuring and calibrating that lie
 * above the page's shapes. It keeps no state: page, view and presses come in as props, and most
 * marks depend on what is selected, picked or dragged at the moment. Later children paint over
 * earlier ones, so the background's outline lies lowest and the gesture overlay on top. Grips go
 * out through gesture.start and markup.grabHandle, and the running gesture comes back as feedback.
 */
import { CanvasOverlay } from "../../../foundations/views/canvas/CanvasOverlay";
import { DrawingPreview } from "../../../foundations/views/markup/DrawingPreview";
import { isTruePage, usualRoomScale } from "../../model/plans/planPaper";
import { WallTagDraft } from "../handles/PlanWallTagMarker";
import { SelectionHandles } from "../handles/SelectionHandles";
import { CalibrationPoints } from "../measuring/Calibration";
import { MeasureDraft, SnapMarker } from "../measuring/useMeasureTool";
import { GestureOverlay } from "./CanvasOverlays";
import type { OpenEditor } from "./InPlaceEditors";
import { BackgroundHandles } from "./PlanBackground";
import type { CanvasPage } from "./useCanvasPage";
import type { useCanvasPresses } from "./useCanvasPresses";
import type { CanvasView } from "./useCanvasView";

/** All that lies over the page and keeps its size on screen: handles, previews and guides. */
export function HandleLayer({
  page,
  looking,
  presses,
  openEditor,
}: {
  page: CanvasPage;
  looking: CanvasView;
  presses: ReturnType<typeof useCanvasPresses>;
  /**
   * Any open editor counts as a tool for the background and hides its piece handles; "text" also
   * takes away the selection handles.
   */
  openEditor: OpenEditor["kind"] | undefined;
}) {
  const { units, textScale } = page;
  const { transform, pointAt } = looking;
  const { gesture, picking, markup, background, wallTag, hasTool } = presses;
  // A background drag reports its preview here on each move and changes the store at its end, so
  // the outline has to be drawn from feedback.background to follow the pointer.
  const { feedback } = gesture;
  return (
    <CanvasOverlay>
      {background && (
        <BackgroundHandles
          {...{ background, transform }}
          hasTool={hasTool || openEditor !== undefined}
          preview={feedback.background}
        />
      )}
      {!hasTool && !presses.picksPlaces && openEditor !== "text" && (
        <SelectionHandles
          {...{ page, transform, pointAt }}
          onStart={gesture.start}
          surface={markup.surface}
          angle={feedback.angle}
          onGrip={markup.grabHandle}
        />
      )}
      {wallTag.start && (
        <WallTagDraft
          start={wallTag.start}
          cursor={wallTag.cursor}
          roomScale={page.plan && isTruePage(page.plan) ? usualRoomScale : 1}
          transform={transform}
        />
      )}
      <DrawingPreview sequence={markup.sequence} draft={feedback.draft} transform={transform} />
      <MeasureDraft
        {...{ transform, units, textScale }}
        kind={picking.measureKind}
        points={picking.measure.points}
        cursor={picking.measure.cursor}
      />
      {picking.isCalibrating && (
        <CalibrationPoints cursor={picking.hovered?.at ?? null} transform={transform} />
      )}
      {picking.snap && <SnapMarker snap={picking.snap} transform={transform} />}
      <GestureOverlay {...{ feedback, page, transform }} />
    </CanvasOverlay>
  );
}
