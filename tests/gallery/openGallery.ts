import { type BuiltPage, openBuiltPage } from "../fixtures/builtPage";

/** "?shapes=2000" fills its first surface. */
export function openGallery(query = ""): Promise<BuiltPage> {
  return openBuiltPage(import.meta.dirname, { query });
}
