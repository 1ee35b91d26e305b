import { memo, type PointerEvent, useMemo } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import {
  inertPrimitiveContext,
  type PrimitivePart,
} from "../../../foundations/model/drawing/drawPrimitives";
import type { Box } from "../../../foundations/model/geometry/boxes";
import { tagKeyEntries } from "../../../foundations/model/markup/annotation";
import { drawAnnotation } from "../../../foundations/model/markup/drawAnnotation";
import { printPxPerInch } from "../../../foundations/model/paper/paperSizes";
import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { Id, Scene, SheetAnnotation, SheetPage } from "../../../foundations/model/scene";
import { useStableValue } from "../../../foundations/views/controls/stableValue";
import { PrimitiveLayer } from "../../../foundations/views/shapes/PrimitiveLayer";
import { useEditor } from "../../../store/editorStore";
import { sceneAround } from "../../../store/model/editScope";
import { TitleBlockLayer } from "../../../titleblocks/views/TitleBlockLayer";
import type { ItemBox } from "../../model/itemBoxes";
import { splitSheetDrawOrder } from "../../model/itemEdits";
import {
  fitSheetPage,
  paperRectToScreen,
  paperToScreen,
  type SheetTransform,
  sheetViewTransform,
} from "../../model/paperCanvas";
import { sheetPaperInches } from "../../model/sheetBook";
import { sheetPageOrActive } from "../../model/sheetPages";
import { titleRooms } from "../../model/viewports/titleRooms";
import { sheetTag } from "../../model/viewports/viewportTags";
import { NotesOnSheet } from "./NotesOnSheet";
import styles from "./SheetPageDrawing.module.css";
import { SheetTableOnPage } from "./SheetTableOnPage";
import { ViewportDrawing } from "./ViewportDrawing";
import { ViewportTag } from "./ViewportTag";

type Press = PointerEvent<Element>;

/** What a press on the page does. Keep the record: with another one, the whole page is drawn anew. */
export interface SheetPresses {
  onViewport(event: Press, id: Id): void;
  onTag(event: Press, id: Id): void;
  onTable(event: Press, id: Id): void;
  onMark(event: Press, id: Id, part?: PrimitivePart): void;
  /** On the note that a viewport shows an old version of its drawing */
  onUpdate(event: Press, viewportId: Id): void;
  /** On the note that paper would not show a thing as it is meant */
  onNote(event: Press, item: ItemBox): void;
}

export interface SheetPageDrawingProps {
  page: SheetPage;
  /** The project round the page, for what its viewports show. On screen it may follow later. */
  scene: Scene;
  /** In inches */
  paper: FrameSize;
  /** The unit of the sheet is the inch of paper, with v up. */
  transform: ViewTransform;
  /** On paper there is nothing that only helps the user at work. */
  mode: "screen" | "print";
  selectedIds?: ReadonlySet<Id>;
  /** The viewport that the user looks around in */
  insideId?: Id | null;
  /** The viewport whose items he shows and hides */
  openId?: Id | null;
  /** The part of the surface that can be seen, also after a small pan */
  near?: Box;
  /** The same for the rows of tables */
  nearRows?: Box;
  /** Draws these items alone, without the sheet under them. */
  only?: ReadonlySet<Id>;
  /** Leaves these items out. */
  without?: ReadonlySet<Id>;
  /** Without them the page only shows. */
  presses?: SheetPresses;
}

const nothing: ReadonlySet<Id> = new Set();

/** One page of the sheet set with all that stands on it, for the screen and for paper. */
export const SheetPageDrawing = memo(function SheetPageDrawing({
  page,
  scene,
  paper,
  transform,
  mode,
  selectedIds = nothing,
  insideId = null,
  openId = null,
  near,
  nearRows,
  only,
  without = nothing,
  presses,
}: SheetPageDrawingProps) {
  const titleBlock = useEditor((state) => state.scene.sheet?.titleBlock);
  const isPrint = mode === "print";
  const sheet = useMemo<SheetTransform>(
    () => ({
      originX: transform.offsetX,
      originY: transform.offsetY,
      sheetPxPerInch: transform.scale,
      pageWidth: paper.width,
      pageHeight: paper.height,
    }),
    [transform, paper],
  );
  const pageScreen = useMemo(() => {
    const { w, h, ...corner } = paperRectToScreen(sheet, {
      ...{ x: 0, y: 0 },
      w: sheet.pageWidth,
      h: sheet.pageHeight,
    });
    return { ...corner, width: w, height: h };
  }, [sheet]);
  const { underChrome, overChrome } = useMemo(() => splitSheetDrawOrder(page), [page]);

  const rooms = useMemo(() => titleRooms(scene, page), [scene, page]);

  const isShown = (id: Id) => !without.has(id) && (!only || only.has(id));

  function drawItem(id: Id) {
    if (!isShown(id)) return null;
    const viewport = page.viewports.find((item) => item.id === id);
    if (viewport) {
      const work = id === openId ? "open" : id === insideId ? "inside" : "rest";
      return (
        <ViewportDrawing
          key={id}
          {...{ scene, viewport, sheet, isPrint, work, near }}
          titleRoom={rooms.get(id)}
          isSelected={selectedIds.has(id)}
          onPress={presses?.onViewport}
          onUpdate={presses?.onUpdate}
        />
      );
    }
    const mark = page.annotations.find((item) => item.id === id);
    return mark && <Mark key={id} {...{ mark, page, transform, selectedIds, presses }} />;
  }

  return (
    <>
      {!only && <rect {...pageScreen} className={isPrint ? styles.print : styles.paper} />}
      {underChrome.map(drawItem)}
      {page.tags.map((tag) => {
        if (!isShown(tag.id)) return null;
        const isSelected = selectedIds.has(tag.id);
        const size = { pxPerInch: sheet.sheetPxPerInch, isSelected };
        return (
          <ViewportTag
            key={tag.id}
            tag={sheetTag(tag, paperToScreen(sheet, tag), size)}
            selected={isSelected}
            onPress={presses && ((event) => presses.onTag(event, tag.id))}
          />
        );
      })}
      {titleBlock && !only && (
        <TitleBlockLayer
          {...{ titleBlock, page, pageScreen }}
          pxPerInch={sheet.sheetPxPerInch}
          showPlaceholders={!isPrint}
        />
      )}
      {page.tables.map(
        (table) =>
          isShown(table.id) && (
            <SheetTableOnPage
              key={table.id}
              {...{ table, sheet }}
              near={nearRows}
              isSelected={selectedIds.has(table.id)}
              onPress={presses?.onTable}
            />
          ),
      )}
      {overChrome.map(drawItem)}
      {!isPrint && !only && <NotesOnSheet {...{ scene, page, sheet, without, presses }} />}
    </>
  );
});

// ── Markup ───────────────────────────────────────────────────────────────────

function Mark({
  mark,
  page,
  transform,
  selectedIds,
  presses,
}: {
  mark: SheetAnnotation;
  page: SheetPage;
  transform: ViewTransform;
  selectedIds: ReadonlySet<Id>;
  presses: SheetPresses | undefined;
}) {
  const legendEntries = useStableValue(
    mark.annotationType === "tagKey" ? tagKeyEntries(page.annotations, mark.tagKeyNotes) : null,
  );
  const shapes = useMemo(
    () =>
      drawAnnotation({
        ...mark,
        ownerId: mark.id,
        view: "elevation",
        textScale: 1,
        ...(legendEntries && { legendEntries }),
      }),
    [mark, legendEntries],
  );
  const context = presses && {
    ...inertPrimitiveContext,
    selectedSet: selectedIds,
    onComponentPointerDown: (id: Id, event: Press, part?: PrimitivePart) =>
      presses.onMark(event, id, part),
    onLabelPointerDown: (_owner: unknown, _at: unknown, event: Press) =>
      presses.onMark(event, mark.id),
  };
  return <PrimitiveLayer primitives={shapes} transform={transform} context={context} />;
}

// ── On paper ─────────────────────────────────────────────────────────────────

/**
 * A page as it comes out on paper, exactly as large as that: the surface round it may be hidden or
 * smaller. Without an id it is the active page.
 */
export function PrintedSheetPage({ pageId }: { pageId?: Id | null }) {
  const scene = useEditor((state) => state.scene);
  const { sheet: book } = scene;
  const page = sheetPageOrActive(book, pageId);
  const paper = useStableValue(book ? sheetPaperInches(book) : null);
  const transform = useMemo(() => {
    if (!paper) return null;
    const size = {
      width: paper.width * printPxPerInch,
      height: paper.height * printPxPerInch,
    };
    return { size, view: sheetViewTransform(fitSheetPage(paper, size, 0)) };
  }, [paper]);
  if (!page || !paper || !transform) return null;
  return (
    <svg {...transform.size} className={styles.printedPage} aria-hidden="true">
      <SheetPageDrawing
        {...{ page, paper }}
        scene={sceneAround(scene, page.id)}
        transform={transform.view}
        mode="print"
      />
    </svg>
  );
}
