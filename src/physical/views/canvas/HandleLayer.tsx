import { DrawingPreview } from "../../../foundations/views/markup/DrawingPreview";
import { BackgroundHandles } from "./backgroundGestures";
import { CalibrationPoints } from "../measuring/Calibration";
import { EmptyPageHint, GestureOverlay, HoveredFace } from "./CanvasOverlays";
import type { OpenEditor } from "./InPlaceEditors";
import styles from "./PhysicalViewCanvas.module.css";
import { WallTagDraft } from "../handles/PlanWallTagMarker";
import { SelectionHandles } from "../handles/SelectionHandles";
import type { CanvasPage } from "./useCanvasPage";
import type { useCanvasPresses } from "./useCanvasPresses";
import type { CanvasView } from "./useCanvasView";
import { MeasureDraft, SnapMarker } from "../measuring/useMeasureTool";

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
  openEditor: OpenEditor["kind"] | undefined;
}) {
  const { shapes, units, textScale } = page;
  const { transform, pointAt } = looking;
  const { gesture, picking, markup, background, wallTag, hoveredFace, hasTool } = presses;
  const { feedback } = gesture;
  const isTakingPresses = markup.sequence !== null || picking.isPicking || presses.picksPlaces;
  return (
    <svg className={styles.overlay} aria-hidden="true">
      <EmptyPageHint page={page} />
      {hoveredFace && <HoveredFace id={hoveredFace} {...{ shapes, transform }} />}
      {background && (
        <BackgroundHandles
          {...{ background, transform }}
          hasTool={hasTool || openEditor !== undefined}
          preview={feedback.background}
        />
      )}
      {!isTakingPresses && openEditor !== "text" && (
        <SelectionHandles
          {...{ page, transform, pointAt }}
          onStart={gesture.start}
          surface={markup.surface}
          angle={feedback.angle}
          onGrip={(event, { id, item, grip }) => markup.grabHandle(event, id, item, grip)}
        />
      )}
      {wallTag.start && (
        <WallTagDraft start={wallTag.start} cursor={wallTag.cursor} transform={transform} />
      )}
      <DrawingPreview sequence={markup.sequence} draft={markup.draft} transform={transform} />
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
      <GestureOverlay {...{ feedback, shapes, transform }} />
    </svg>
  );
}
