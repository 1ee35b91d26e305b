/*
 * Gathers the design issues of all pages in work and adds the gap issues of the page on show, as
 * one sorted list. The checks over all pages rest on stored pages, standards and devices, so the
 * steps of a drag need not run them again. The gap check needs routed wires, and takes those on
 * screen unless the filter hides some.
 */
import { useMemo } from "react";
import type { SchematicDocument } from "../../../foundations/model/scene";
import { useStableSelector, useStableValue } from "../../../foundations/views/controls/stableValue";
import { useEditor } from "../../../store/editorStore";
import { allDesignChecks, gapIssues } from "../../model/checks/designChecks";
import { compareIssues, type DesignCheckIssue } from "../../model/checks/designIssues";
import { layoutWires } from "../../model/drawing/wireLayout";
import { pageGeometry } from "../../model/geometry/pageGeometry";
import { schematicPagesInWork, schematicVersions } from "../../model/pages/schematicPages";
import type { PageDrawing } from "./usePageDrawing";

interface DesignChecks {
  issues: readonly DesignCheckIssue[];
  pages: readonly SchematicDocument[];
}

/** The issues of all pages in work, with the crowded gaps of the page that is shown. */
export function useDesignChecks(drawing: PageDrawing): DesignChecks {
  const { page, project, standards } = drawing;
  const pages = useEditor(useStableSelector(({ scene }) => schematicPagesInWork(scene)));
  const found = useMemo(
    () => allDesignChecks(pages, standards, project.allDevices),
    [pages, standards, project],
  );
  // Hidden wires are drawn on sheets all the same.
  const routed = useAllWires(drawing);
  const isInWork = schematicVersions.isLatest(page);
  const gaps = useStableValue(
    useMemo(() => (isInWork ? gapIssues(page, routed) : []), [isInWork, page, routed]),
  );
  // Sorting works in place, so it gets a new array and leaves the memoised lists alone.
  const issues = useMemo(() => [...found, ...gaps].sort(compareIssues), [found, gaps]);
  return { issues, pages };
}

function useAllWires({ page, project, shown, wires }: PageDrawing) {
  const snap = useEditor((state) => state.schematicSnap);
  // With 9 of 12 links shown, the whole page is laid out again; with 12 of 12, the routes already
  // drawn serve.
  const isFiltered = shown.links.length < page.links.length;
  const whole = useMemo(() => {
    if (!isFiltered) return null;
    const { cableLabelPlacement: labelPlacement } = page;
    // Laid out from the stored page, so these routes do not follow a drag.
    return layoutWires(pageGeometry({ ...page, ...project }), { snap, labelPlacement });
  }, [isFiltered, page, project, snap]);
  return whole ?? wires.routed;
}
