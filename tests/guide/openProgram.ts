import { type BuiltPage, openBuiltPage } from "../fixtures/builtPage";

/** Builds the program's window with the guide's boardroom, and opens it without a desktop. */
export async function openGuideProgram(): Promise<BuiltPage> {
  const opened = await openBuiltPage(import.meta.dirname, {
    viewport: { width: 1440, height: 900 },
  });
  // The welcome screen stands before the program behind it is loaded.
  await opened.page.waitForFunction("window.__lumoraShowHelp");
  return opened;
}
