import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  LinkEnd,
  Point,
  Scene,
  SchematicDocument,
  SchematicLink,
} from "../../../foundations/model/scene";
import { documentOfDevice, schematicLayoutContext } from "../devices/deviceLookups";
import { networkSubset } from "../drawing/networkSubset";
import { layoutWires } from "../drawing/wireLayout";
import { placedEnd } from "../geometry/jackSides";
import { pageGeometry } from "../geometry/pageGeometry";
import { adjustManualRoute } from "../geometry/routePoints";
import { ensureSchematicPages } from "../pages/schematicPages";
import { clearManualRoute } from "./flagWires";

function hasManualRoute(link: SchematicLink): boolean {
  return (link.customPoints?.length ?? 0) >= 2 || link.customMidX !== undefined;
}

export function setCustomPoints(link: SchematicLink, points: readonly Point[]): void {
  link.manualLineRoute = true;
  link.customPoints = points.map(({ x, y }) => ({ x, y }));
  delete link.customMidX;
}

/** How the schematic is seen while routes are taken from it. */
export interface RouteView {
  snap: boolean;
  /** The wire types that are shown; null for all. */
  formats?: readonly Id[] | null;
}

/** Fixes wires to the routes that they are drawn with. */
export function freezeLinkRoutes(scene: Scene, ids: readonly Id[], view: RouteView): void {
  for (const page of ensureSchematicPages(scene)) {
    const links = page.links.filter(({ id }) => ids.includes(id));
    const automatic = links.filter((link) => !hasManualRoute(link));
    const routes = drawnRoutes(scene, page, { ...view, links: automatic });
    for (const link of links) link.manualLineRoute = true;
    for (const link of automatic) {
      const points = routes.get(link.id);
      if (points) setCustomPoints(link, points);
    }
  }
}

/** Gives wires back to the router. */
export function freeLinkRoutes(scene: Scene, ids: readonly Id[]): void {
  for (const page of ensureSchematicPages(scene)) {
    for (const link of page.links) if (ids.includes(link.id)) clearManualRoute(link);
  }
}

/** The route that a wire is drawn with; nothing for flags and portable cables. */
export function linkRoutePoints(scene: Scene, linkId: Id, view: RouteView): Point[] | undefined {
  for (const page of currentSchematicPages(scene)) {
    const link = page.links.find(({ id }) => id === linkId);
    if (!link?.to || link.portable || link.renderMode === "tag") continue;
    const { manualLineRoute, customPoints = [] } = link;
    if (manualLineRoute && customPoints.length >= 2) return customPoints.map((p) => ({ ...p }));
    const points = drawnRoutes(scene, page, { ...view, links: [link] }).get(linkId);
    if (points) return points;
  }
  return undefined;
}

/** The routes of some wires of one page. */
function drawnRoutes(
  scene: Scene,
  page: SchematicDocument,
  { links: asked, snap, formats }: RouteView & { links: readonly SchematicLink[] },
): Map<Id, Point[]> {
  if (asked.length === 0) return new Map();
  // While other wire types are hidden, routes pass where these would be. A hidden wire is drawn as
  // if all were shown.
  const shown = networkSubset(page, formats);
  const showsAll = asked.every((link) => shown.links.includes(link));
  const { devices, links } = showsAll ? shown : page;
  const { boundaryPageSize, cableLabelPlacement: labelPlacement = "center" } = page;
  const project = schematicLayoutContext(scene);
  const geometry = pageGeometry({ devices, links, boundaryPageSize, ...project });
  const lines = layoutWires(geometry, { snap, labelPlacement }).filter(
    ({ mode, points }) => mode === "line" && points.length >= 2,
  );
  return new Map(lines.map(({ link, points }) => [link.id, points.map((p) => ({ ...p }))]));
}

// ── Routes that follow a moved end ───────────────────────────────────────────

/** The point of the page where a wire end meets its device, as it is drawn. */
export function linkEndpointPoint(scene: Scene, end: LinkEnd): Point | undefined {
  const page = documentOfDevice(scene, end.deviceId);
  if (!page) return undefined;
  const { devices, links } = page;
  const geometry = pageGeometry({ devices, links, ...schematicLayoutContext(scene) });
  const device = geometry.blocks.get(end.deviceId)?.device;
  return device && placedEnd(device, end, geometry).anchor;
}

/** The stored route, bent so that it runs between two other points. */
export function routeThroughPoints(points: readonly Point[], from: Point, to: Point): Point[] {
  return points.length < 2 ? [{ ...from }, { ...to }] : adjustManualRoute(from, to, points);
}
