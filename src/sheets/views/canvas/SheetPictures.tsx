import { useDeferredValue, useMemo } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { Id, Point, SheetPage } from "../../../foundations/model/scene";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { ScaledDrawing } from "../../../foundations/views/shapes/ScaledDrawing";
import { sceneAround } from "../../../store/model/editScope";
import { useReadableState } from "../../../store/views/useReadableState";
import { sheetViewTransform } from "../../model/paperCanvas";
import { SheetPageDrawing, type SheetPageDrawingProps } from "./SheetPageDrawing";
import type { useSheetPresses } from "./useSheetPresses";
import type { SheetView } from "./useSheetView";

/**
 * The sheet as it is worked on. What is being dragged lies in a picture of its own above it: the
 * browser then only moves that one, where it would paint all drawings on the sheet with every step.
 */
export function SheetPictures({
  page,
  view,
  presses,
  selectedIds,
  openId,
}: {
  page: SheetPage;
  view: SheetView;
  presses: ReturnType<typeof useSheetPresses>;
  selectedIds: ReadonlySet<Id>;
  openId: Id | null;
}) {
  const { paper, sheet, transform, size, inside } = view;
  const { dragged } = presses.gesture.feedback;
  const { x = 0, y = 0 } = dragged?.by ?? {};
  const draggedTransform = useMemo(() => {
    const { originX, originY, sheetPxPerInch } = sheet;
    return sheetViewTransform({
      ...sheet,
      originX: originX + x * sheetPxPerInch,
      originY: originY - y * sheetPxPerInch,
    });
  }, [sheet, x, y]);
  // A drag in another pane must not wait until all viewports that show its drawing have followed.
  const scene = useDeferredValue(useReadableState((state) => sceneAround(state.scene, page.id)));
  const drawing = {
    ...{ scene, paper, selectedIds, openId, presses: presses.itemPresses },
    page: dragged?.page ?? page,
    mode: "screen",
    insideId: inside.viewport?.id,
  } as const;
  return (
    <>
      <ScaledDrawing transform={transform}>
        {(drawn) => (
          <NearPicture
            {...drawing}
            transform={drawn}
            without={dragged?.ids}
            live={transform}
            surface={size}
          />
        )}
      </ScaledDrawing>
      {dragged && (
        <ScaledDrawing transform={draggedTransform}>
          {(drawn) => <SheetPageDrawing {...drawing} transform={drawn} only={dragged.ids} />}
        </ScaledDrawing>
      )}
    </>
  );
}

function NearPicture({
  live,
  surface,
  ...drawing
}: SheetPageDrawingProps & {
  /** How the sheet lies at the moment; the picture may still be on its way there. */
  live: ViewTransform;
  surface: FrameSize;
}) {
  const corner = drawing.transform.toScreen(live.toWorld(0, 0));
  // A background is drawn at once as a whole, rows one by one.
  const near = useStableValue(areaInSight(corner, surface, 1));
  const nearRows = useStableValue(areaInSight(corner, surface, 0.5));
  return <SheetPageDrawing {...drawing} {...{ near, nearRows }} />;
}

/** What the user sees of a picture, in steps of this part of the surface: most pans stay within one. */
function areaInSight(corner: Point, { width, height }: FrameSize, part: number): Box {
  const [stepX, stepY] = [part * width, part * height];
  return {
    x: Math.floor(corner.x / stepX) * stepX,
    y: Math.floor(corner.y / stepY) * stepY,
    w: width + stepX,
    h: height + stepY,
  };
}
