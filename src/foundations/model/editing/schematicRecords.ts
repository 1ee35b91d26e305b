import type { Id, Scene, SchematicDevice, SchematicDocument } from "../scene";

/** The fields of a scene in which its schematic pages stand. */
export type SchematicPages = Pick<Scene, "schematic" | "schematicDocuments">;

/** All pages in order, with the open one even where a damaged scene does not list it. */
export function currentSchematicPages(scene: SchematicPages): readonly SchematicDocument[] {
  const pages = scene.schematicDocuments ?? [];
  const open = scene.schematic;
  if (!open || pages.includes(open)) return pages;
  const listed = pages.findIndex((page) => page.id === open.id);
  return listed < 0 ? [open, ...pages] : pages.with(listed, open);
}

export function allSchematicDevices(scene: Scene): SchematicDevice[] {
  return currentSchematicPages(scene).flatMap((page) => page.devices);
}

/** What stands for a device on an elevation and on a plan. */
export function componentIdsOfDevice({
  elevationComponentId,
  planComponentId,
}: SchematicDevice): Id[] {
  return [elevationComponentId, planComponentId].flatMap((id) => id ?? []);
}
